#include "docevent/TextOutlines.h"
#include <algorithm>
#include "api/ModelIds.h"
#include "api/RendererBlocks.h"
#include "api/StoredRecords.h"
#include "common/HostInfo.h"
#include "settings/Resolution.h"
#include "tabprint/CTabPrint.h"
#include "tabprint/TabDrawing.h"

namespace {

template<class Record>
void Append(std::vector<BYTE>& block, const Record& record) {
    const BYTE* const pRecord = reinterpret_cast<const BYTE*>(&record);
    block.insert(block.end(), pRecord, pRecord + sizeof record);
}

void SendOutlines(HDC hdc, OutlineKind kind, const std::vector<BYTE>& data) {
    const DWORD cbBlock = static_cast<DWORD>(sizeof(VESC_PATHDATA) + data.size());
    std::vector<BYTE> block;
    Append(block, VESC_PATHDATA{.Header = MakeVescHeader(VESC_OUTLINE, cbBlock), .dwKind = kind});
    block.insert(block.end(), data.begin(), data.end());
    ExtEscape(hdc, QZ_OUTLINE_ESC, static_cast<int>(cbBlock), block.data(), 0, nullptr);
}

void SendWatermarkOutline(CApiPrinterData& printer, HDC hdc) {
    constexpr LONG HEIGHT = 500;   // the renderer scales it
    const auto* const pWatermark = AsWholeBlock<PD_WATERMARK>(printer.GetPrivateBlock(PD_ID_WATERMARK, 0));
    if (!pWatermark || !pWatermark->bWatermarkOn) return;
    const std::u16string text = STORED_TEXT(pWatermark->wszText);
    if (text.empty() && pWatermark->bBitmapWatermark) return;
    const OutlinePen pen({.face = STORED_TEXT(pWatermark->szFontName), .lHeight = HEIGHT, .lStyle = pWatermark->nFontStyle});
    const auto outline = pen.IsReady() ? pen.DrawCentred(text) : std::nullopt;
    if (!outline) return;
    std::vector<BYTE> data;
    Append(data, static_cast<DWORD>(outline->points.size()));
    outline->AppendTo(data);
    SendOutlines(hdc, OUTLINE_TEXT, data);
}

// ---- texts of tabs ----------------------------------------------------------------------------------------------------------------

void AppendTab(std::vector<BYTE>& outlines, const TabRecord& tab, const OutlinePen& pen, const TabSettings& settings) {
    TabOutlineRecord record = {.dwPage = tab.wPage, .dwSize = sizeof record, .acbLines = {}};
    std::vector<BYTE> lines;
    const std::u16string texts[] = {STORED_TEXT(tab.wszLine1), STORED_TEXT(tab.wszLine2), STORED_TEXT(tab.wszLine3)};
    for (SIZE_T n = 0; n < std::size(texts); ++n) {
        const TextOutline outline = DrawTabText(pen, texts[n], settings);
        outline.AppendTo(lines);
        record.acbLines[n] = static_cast<DWORD>(outline.GetSize());
    }
    record.dwSize += static_cast<DWORD>(lines.size());
    Append(outlines, record);
    outlines.insert(outlines.end(), lines.begin(), lines.end());
}

// For a renderer without fonts.
void SendTabOutlines(CApiPrinterData& printer, HDC hdc, const DEVMODEW& devMode) {
    const PD_MAIN* const pMain = printer.GetMainPrivateData();
    if (!pMain || !pMain->Tab.bTabInsertOn) return;
    const OutlinePen pen(GetTabFont(printer, pMain->Tab, GetDotsPerInch(printer, devMode).y));
    if (!pen.IsReady()) return;
    std::vector<TabRecord> tabs = CTabPrint::LoadTabsFromDevMode(printer);
    tabs.resize(std::min<SIZE_T>(tabs.size(), CTabPrint::MOST_TABS));
    std::vector<BYTE> outlines;
    for (const TabRecord& tab : tabs)
        if (tab.bEnabled) AppendTab(outlines, tab, pen, pMain->Tab);
    if (const auto stream = CTabPrint::Compress(outlines)) SendOutlines(hdc, OUTLINE_TABS, *stream);
}

}   // namespace

void SendTextOutlines(CApiPrinterData& printer, HDC hdc, const DEVMODEW* pDevMode) {
    SendWatermarkOutline(printer, hdc);
    if (pDevMode && IsHostSplWow64()) SendTabOutlines(printer, hdc, *pDevMode);
}
