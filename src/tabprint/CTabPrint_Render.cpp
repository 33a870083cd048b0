/*
 * Draws the texts of one tab on a sheet of tab paper. RenderTabs remembers the page word from one
 * call, and in a drawing call selects the tab whose turn it is, gets an outline for each line and
 * passes these to TabDrawing. The outlines come from a font, or from a stored stream where the
 * host has no fonts. Which tabs had their turn is kept in arrays set through SetTabHistory, one
 * for tabs and one for outlines; without them every sheet starts a new round.
 */
#include <algorithm>
#include <array>
#include <cstring>
#include "api/ApiRender.h"
#include "api/ModelIds.h"
#include "api/StoredRecords.h"
#include "common/HostInfo.h"
#include "common/Languages.h"
#include "tabprint/CTabPrint.h"
#include "tabprint/TabDrawing.h"

namespace {

constexpr DWORD EVENT_PAGE = 0, EVENT_PAGE_AGAIN = 3;
constexpr DWORD MODE_PAGE_WORD = 1, MODE_DRAW = 2;
constexpr DWORD STORED_TAB_OUTLINES = 4;

// ---- the tabs printed in this round -----------------------------------------------------------------------------------------------

// Works on a copy until it's stored: a tab that is only looked for leaves no trace.
class PrintedTabs {
public:
    PrintedTabs(DWORD* pTabs, DWORD* pcTabs, DWORD cEnabled) : m_pTabs(pTabs), m_pcTabs(pcTabs), m_cEnabled(cEnabled) {
        if (!pTabs || !pcTabs) return;
        // The whole array is read whatever the count says, and Store writes it back whole, so it
        // must have room for MOST_TABS entries.
        std::copy_n(pTabs, m_tabs.size(), m_tabs.begin());
        // Limits a count from outside, so that it can't lead Add past the end of the array.
        m_cTabs = std::min(*pcTabs, static_cast<DWORD>(m_tabs.size()));
    }

    bool Has(DWORD dwIndex) const { return std::ranges::find(m_tabs, Mark(dwIndex)) != m_tabs.end(); }
    bool BeganWithFirst() const { return m_tabs[0] == Mark(0); }
    void Add(DWORD dwIndex) {
        if (m_cTabs < m_tabs.size()) m_tabs[m_cTabs++] = Mark(dwIndex);
        BeginAgainAfterAll();
    }
    void BeginAgainAfterAll() {
        // A round ends when all enabled tabs have had their turn, or when the array is full. With
        // 3 enabled tabs the third Add clears the marks, and the next sheet can take the first tab
        // again; with 60 the round ends after 50.
        if (m_cTabs < std::min(m_cEnabled, static_cast<DWORD>(m_tabs.size()))) return;
        m_tabs.fill(0);
        m_cTabs = 0;
    }
    void Store() const {
        if (!m_pTabs || !m_pcTabs) return;
        std::ranges::copy(m_tabs, m_pTabs);
        *m_pcTabs = m_cTabs;
    }

private:
    static DWORD Mark(DWORD dwIndex) {   // 0 is an unused entry
        // The first tab is stored as 100, as its index would look like an unused entry; tab 7 is
        // stored as 7. Marks are distinct for indexes 0 to 99.
        constexpr DWORD FIRST_TAB = 100;
        return dwIndex ? dwIndex : FIRST_TAB;
    }

    DWORD *const m_pTabs, *const m_pcTabs;
    const DWORD m_cEnabled;
    std::array<DWORD, CTabPrint::MOST_TABS> m_tabs = {};
    DWORD m_cTabs = 0;
};

bool IsFrontCoverPrinted(const PD_MAIN& main) { return main.CoverPrint.bFrontOutside && main.CoverPrint.bFrontInside; }

bool CountBlankPages(const PRINTER_SETUP* pSetup) {
    if (!pSetup) return false;
    return (pSetup->bPdlID == PDL_VPDL && pSetup->DeviceFlags.bBlankPageVpdl) ||
           (pSetup->bPdlID == PDL_PCLXL && pSetup->DeviceFlags.bBlankPagePclxl);
}

// ---- outlines that another process made -------------------------------------------------------------------------------------------

std::vector<BYTE> FetchOutlines(CApiFeatureSetOwner& owner) {
    // Asked without a buffer first, to learn the size, and then again to fill it.
    std::vector<BYTE> stream(owner.GetStoredData(STORED_TAB_OUTLINES, nullptr));
    if (!stream.empty()) owner.GetStoredData(STORED_TAB_OUTLINES, stream.data());
    return stream;
}

// The sound ones: the first whose sizes don't fit ends them.
std::vector<const TabOutlineRecord*> ListOutlines(std::span<const BYTE> data) {
    // The list points into data, which has to outlive it.
    std::vector<const TabOutlineRecord*> records;
    while (data.size() >= sizeof(TabOutlineRecord)) {
        const auto* const pRecord = reinterpret_cast<const TabOutlineRecord*>(data.data());
        // Summed in 64 bits, so that huge line lengths can't wrap around to a size that seems to
        // fit. A record with lines of 100, 0 and 50 bytes has to give its own size plus 150 as
        // dwSize.
        ULONGLONG cbRecord = sizeof(TabOutlineRecord);
        for (const DWORD cbLine : pRecord->acbLines) cbRecord += cbLine;
        if (cbRecord != pRecord->dwSize || cbRecord > data.size()) break;
        records.push_back(pRecord);
        data = data.subspan(cbRecord);
    }
    return records;
}

TextOutline ReadLine(const TabOutlineRecord& record, DWORD dwLine) {
    const BYTE* pLine = reinterpret_cast<const BYTE*>(&record + 1);
    for (DWORD n = 0; n < dwLine; ++n) pLine += record.acbLines[n];
    return TextOutline::Read({pLine, record.acbLines[dwLine]});
}

// ---- the texts --------------------------------------------------------------------------------------------------------------------

std::u16string GetLine(const TabRecord& tab, DWORD dwLine) {
    const void* const apLines[] = {&tab.wszLine1, &tab.wszLine2, &tab.wszLine3};
    return StoredText<WCHAR>(apLines[dwLine], std::size(tab.wszLine1));
}

// Blank lines between others keep their place: "A", "", "B" count as three lines, but "A", " ", ""
// as one.
DWORD CountTextLines(const TabRecord& tab) {   // up to the last one that isn't blank
    DWORD cLines = TabDrawing::MOST_LINES;
    while (cLines && GetLine(tab, cLines - 1).find_first_not_of(u" \t\u3000") == std::u16string::npos) --cLines;
    return cLines;
}

bool AreLinesReversed(const TabSheet& sheet) {
    switch (sheet.main.Tab.wDirection) {
        case DIRECTION_STACKED:
            return GetLanguage(sheet.printer.GetUILanguage()) == LANG_JAPANESE && !sheet.IsTurned();
        case DIRECTION_ALONG_EDGE:
        case DIRECTION_REVERSED:
            return sheet.IsPortrait() && sheet.IsTurned();
        default:
            return false;
    }
}

// getOutline(line) gives the outline of a line of the tab.
template<class GetOutline>
void PlaceLines(const TabSheet& sheet, DWORD cLines, TabDrawing& drawing, GetOutline getOutline) {
    const auto form = sheet.main.Tab.wDirection == DIRECTION_STACKED ? TabDrawing::Form::Stack : TabDrawing::Form::Line;
    const bool bReversed = AreLinesReversed(sheet);
    // Three reversed lines put texts 2, 1, 0 in places 0, 1, 2. Both sources of outlines come
    // through here, so they are laid out alike.
    for (DWORD dwLine = 0; dwLine < cLines; ++dwLine)
        drawing.PlaceTabLine(dwLine, getOutline(bReversed ? cLines - 1 - dwLine : dwLine), form);
}

void PlaceTexts(const TabSheet& sheet, const TabRecord& tab, DWORD cLines, TabDrawing& drawing) {
    const TabSettings& settings = sheet.main.Tab;
    const OutlinePen pen(GetTabFont(sheet.printer, settings, GetDotsPerInch(sheet.printer, sheet.devMode).y));
    if (settings.bNoText || !pen.IsReady()) return;
    PlaceLines(sheet, cLines, drawing, [&](DWORD dwLine) { return DrawTabText(pen, GetLine(tab, dwLine), settings); });
}

}   // namespace

// Only the pointers are kept. What they point to has to live as long as sheets are rendered, and
// is changed by that.
void CTabPrint::SetTabHistory(DWORD* pDrawn, DWORD* pcDrawn, DWORD* pOutlines, DWORD* pcOutlines) {
    m_drawn = {pDrawn, pcDrawn};
    m_outlines = {pOutlines, pcOutlines};
}

DWORD CTabPrint::RenderTabs(DWORD dwEvent, CApiRenderDevice* pPage, CApiFeatureSetOwner* pOwner, DWORD dwMode, RECT, DWORD,
                            const TAB_PAGE_WORD* pPageWord, DWORD dwSheetIndex) {
    // The page word comes in a call of its own, before the one that draws, and is taken whatever
    // the event is.
    if (pPageWord && dwMode == MODE_PAGE_WORD) m_pageWord = *pPageWord;
    if (!IsOneOf(dwEvent, EVENT_PAGE, EVENT_PAGE_AGAIN) || !pOwner) return TRUE;
    CApiPrinterData* const pPrinter = pOwner->GetPrinterData();
    const DEVMODEW* const pDevMode = pPrinter ? pPrinter->GetDevModeW() : nullptr;
    const PD_MAIN* const pMain = pPrinter ? pPrinter->GetMainPrivateData() : nullptr;
    if (!pDevMode || !pMain || !pMain->Tab.bTabInsertOn || !(m_pageWord.dwFlags & TAB_SHEET)) return TRUE;
    if (dwMode != MODE_DRAW || (pPage && !pPage->IsDrawingEnabled())) return TRUE;

    // Without a page number the sheet's place counts: index 4 is page 5.
    const DWORD dwPage = m_pageWord.dwPageNumber ? DWORD{m_pageWord.dwPageNumber} : dwSheetIndex + 1;
    // Selecting a tab uses up its turn, so this follows the checks above: a call that draws
    // nothing for them mustn't advance the round.
    const TabRecord* const pTab = SelectTabForPage(dwPage, *pMain, pPrinter->ViewPrinterSetup());
    if (!pTab) return FALSE;
    const bool bHasOutlines = IsHostSplWow64();   // it has no fonts: the program that prints has sent the outlines
    const std::vector<BYTE> stream = bHasOutlines ? FetchOutlines(*pOwner) : std::vector<BYTE>();
    if (bHasOutlines && stream.empty()) return TRUE;
    // pOutlines points into these bytes, so they have to stay until the lines are placed. A stream
    // that can't be decompressed leaves them empty, and no outline is found.
    const std::vector<BYTE> data = Decompress(stream).value_or(std::vector<BYTE>());
    const TabOutlineRecord* const pOutlines = bHasOutlines ? FindTabOutlineForPage(dwPage, *pMain, data) : nullptr;
    const DWORD cLines = CountTextLines(*pTab);
    if ((bHasOutlines && !pOutlines) || !cLines) return FALSE;

    const TabSheet sheet = {*pPrinter, *pMain, *pDevMode};
    TabDrawing drawing(sheet, *pOwner, pPage, pTab->nTabPosition, cLines);
    if (pOutlines)
        PlaceLines(sheet, cLines, drawing, [&](DWORD dwLine) { return ReadLine(*pOutlines, dwLine); });
    else
        PlaceTexts(sheet, *pTab, cLines, drawing);
    drawing.DrawTabLines();
    if (pPage) pPage->EndDrawing();
    return TRUE;
}

// ---- which tab --------------------------------------------------------------------------------------------------------------------

DWORD CTabPrint::CountEnabledTabs() const {
    return static_cast<DWORD>(std::ranges::count_if(m_tabs, [](const TabRecord& tab) { return tab.bEnabled != 0; }));
}

const TabRecord* CTabPrint::FindEnabledTab(DWORD dwPage, bool bLast) const {
    const TabRecord* pFound = nullptr;
    for (const TabRecord& tab : m_tabs)
        if (tab.bEnabled && tab.wPage == dwPage && (bLast || !pFound)) pFound = &tab;
    return pFound;
}

// Tabs of the same page take turns. A printed front cover takes the place of the first two pages.
const TabRecord* CTabPrint::SelectTabForPage(DWORD dwPage, const PD_MAIN& main, const PRINTER_SETUP* pSetup) {
    PrintedTabs printed(m_drawn.pTabs, m_drawn.pcTabs, CountEnabledTabs());
    const bool bCover = IsFrontCoverPrinted(main), bBlankPagesCount = CountBlankPages(pSetup);
    // Page 1 asked for again goes on with page 2. With tabs for pages 1 and 2, the first call
    // takes tab 0, and the second finds its mark at the start of the round and takes tab 1.
    if (bCover && dwPage == 1 && printed.BeganWithFirst()) dwPage = 2;
    DWORD dwIndex = 0;
    for (const TabRecord& tab : m_tabs) {
        const DWORD dwTab = dwIndex++;
        if (printed.Has(dwTab)) continue;
        // This takes the first waiting tab for this page or a later one: on page 3, with tabs for
        // pages 2 and 5, the tab for 5 is printed.
        if (tab.bEnabled && bBlankPagesCount) dwPage = std::max<DWORD>(dwPage, tab.wPage);   // pages before it were skipped
        if (tab.bEnabled && tab.wPage == dwPage) {
            printed.Add(dwTab);
            printed.Store();
            return &tab;
        }
        // Matters when the history handed in is already full for the tabs enabled now: the round
        // starts anew, and the tabs further down the list can match.
        printed.BeginAgainAfterAll();
    }
    // No tab was waiting for the cover, so one is repeated: the first of page 1, or else the last
    // of page 2. Nothing is stored, so this takes no turn.
    if (dwPage == 1 && bCover) {
        const TabRecord* const pFirst = FindEnabledTab(1, false);
        return pFirst ? pFirst : FindEnabledTab(2, true);
    }
    // Even without a tab for this page, the loop may have begun a new round.
    printed.Store();
    return nullptr;
}

// The records follow the enabled tabs.
const TabOutlineRecord* CTabPrint::FindTabOutlineForPage(DWORD dwPage, const PD_MAIN& main, std::span<const BYTE> outlines) {
    const std::vector<const TabOutlineRecord*> records = ListOutlines(outlines);
    // Outlines have a history of their own, because SelectTabForPage has already marked this
    // sheet's tab in the other one.
    PrintedTabs printed(m_outlines.pTabs, m_outlines.pcTabs, CountEnabledTabs());
    const TabOutlineRecord *pFirstPage = nullptr, *pSecondPage = nullptr;
    auto record = records.begin();
    DWORD dwIndex = 0;
    for (const TabRecord& tab : m_tabs) {
        const DWORD dwTab = dwIndex++;
        if (record == records.end()) break;
        // Each enabled tab uses up one record, even if it is for another page, to keep the two
        // lists in step. If the second of three tabs is disabled, the third gets the second
        // record.
        const TabOutlineRecord* const pRecord = tab.bEnabled ? *record++ : nullptr;
        // A record made for another page than its tab's isn't used.
        const bool bSamePage = pRecord && pRecord->dwPage == tab.wPage;
        // The first for page 1 and the last for page 2, the same choice that SelectTabForPage
        // makes for a cover.
        if (bSamePage && tab.wPage == 1 && !pFirstPage) pFirstPage = pRecord;
        if (bSamePage && tab.wPage == 2) pSecondPage = pRecord;
        if (!bSamePage || tab.wPage != dwPage) {
            printed.BeginAgainAfterAll();
            continue;
        }
        if (printed.Has(dwTab)) continue;
        printed.Add(dwTab);
        printed.Store();
        return pRecord;
    }
    if (dwPage == 1 && IsFrontCoverPrinted(main)) return pFirstPage ? pFirstPage : pSecondPage;
    printed.Store();
    return nullptr;
}
