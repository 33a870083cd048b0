// Texts that are printed on the tabs of tab paper.
#include <algorithm>
#include <cmath>
#include <cstring>
#include "api/ModelIds.h"
#include "options/CDriverControl.h"
#include "options/OptionTexts.h"
#include "tabprint/CTabPrint.h"
#include "tabprint/TabPlace.h"

namespace {

// ---- the kinds of tab paper, with the places for tabs that they have ------------------------------------------------------------------
constexpr struct {
    DWORD dwTabKind;
    SHORT nPlaces;
} KINDS[] = {{1, 0}, {2, 5}, {3, 8}, {6, 5}, {11, 10}};   // the first has as many as the user says
constexpr DWORD CUSTOM_TABS = 1;

constexpr SIZE_T LINES = 3;
constexpr SIZE_T GIVEN_LINES[LINES] = {offsetof(TAB_INSERT_ENTRY, wszLine1), offsetof(TAB_INSERT_ENTRY, wszLine2),
                                       offsetof(TAB_INSERT_ENTRY, wszLine3)};
constexpr SIZE_T STORED_LINES[LINES] = {offsetof(TabRecord, wszLine1), offsetof(TabRecord, wszLine2), offsetof(TabRecord, wszLine3)};
constexpr SIZE_T GIVEN_SIZE = sizeof(TAB_INSERT_ENTRY::wszLine1), GIVEN_LENGTH = GIVEN_SIZE / sizeof(WCHAR);
constexpr SIZE_T STORED_SIZE = sizeof(TabRecord::wszLine1), STORED_LENGTH = STORED_SIZE / sizeof(WCHAR);

// Nothing when a text is too long.
std::optional<TabRecord> MakeTab(const TAB_INSERT_ENTRY& entry, DWORD dwPlaces) {
    TabRecord tab = {};
    for (SIZE_T n = 0; n < LINES; ++n) {
        const std::u16string line = StoredText<WCHAR>(reinterpret_cast<const BYTE*>(&entry) + GIVEN_LINES[n], GIVEN_LENGTH);
        if (line.size() >= STORED_LENGTH) return {};
        StoreText(reinterpret_cast<BYTE*>(&tab) + STORED_LINES[n], STORED_SIZE, line);
    }
    tab.wPage = static_cast<WORD>(entry.dwPage);
    tab.nValueA = static_cast<SHORT>(entry.lValueA);
    tab.nTabPosition = static_cast<SHORT>(entry.dwTabPosition <= dwPlaces ? entry.dwTabPosition : 0);
    tab.bNoPosition = !tab.nTabPosition;
    tab.bEnabled = 1;
    return tab;
}

bool StoreTabs(const OptionCall& call, const std::vector<TabRecord>& tabs) {
    CTabPrint list;
    for (const TabRecord& tab : tabs) list.AddTab(&tab);
    list.SaveTabsToDevMode(call.control.GetOwner());
    const std::vector<TabRecord> stored = CTabPrint::LoadTabsFromDevMode(call.printer);   // the former ones where there is no room
    return stored.size() == tabs.size() && !std::memcmp(stored.data(), tabs.data(), tabs.size() * sizeof(TabRecord));
}

OptionResult SetTabInsert(const OptionCall& call, const TAB_INSERT_OPTION* pValue) {
    const DWORD dwKind = pValue->dwKind, dwCount = std::min<DWORD>(pValue->dwCount, CTabPrint::MOST_TABS);
    if (!call.control.GetOwner()) return OPTERR_NOT_READY;
    const bool bKnown = dwKind >= 1 && dwKind <= std::size(KINDS);
    const SHORT nPlaces = !bKnown ? SHORT{0} : dwKind == CUSTOM_TABS ? call.main.Tab.nTabsPerBank : KINDS[dwKind - 1].nPlaces;
    const auto* const pEntries = reinterpret_cast<const TAB_INSERT_ENTRY*>(pValue + 1);
    std::vector<TabRecord> tabs;
    for (DWORD n = 0; n < dwCount; ++n) {
        const std::optional<TabRecord> tab = MakeTab(pEntries[n], static_cast<DWORD>(std::max<SHORT>(nPlaces, 0)));
        if (!tab) return OPTERR_ARGUMENT;
        tabs.push_back(*tab);
    }
    if (dwCount) {
        const std::vector<TabRecord> former = CTabPrint::LoadTabsFromDevMode(call.printer);
        if (!StoreTabs(call, tabs)) {
            StoreTabs(call, former);
            return OPTERR_TABS;
        }
    }
    PD_MAIN* const pMain = call.printer.GetMainPrivateData();   // storing the tabs may have moved it
    if (!pMain) return OPTERR_NOT_READY;
    if (dwCount) pMain->Tab.nTabCount = static_cast<SHORT>(dwCount);
    if (bKnown) pMain->Tab.dwTabKind = KINDS[dwKind - 1].dwTabKind;
    if (bKnown || !dwKind) pMain->Tab.bTabInsertOn = bKnown;
    return DONE;
}

OptionResult GetTabInsert(const OptionCall& call, TAB_INSERT_OPTION* pValue) {
    if (!call.control.GetOwner()) return OPTERR_NOT_READY;
    const TabSettings& settings = call.main.Tab;
    const auto* const pKind = std::ranges::find(KINDS, settings.dwTabKind, [](const auto& kind) { return kind.dwTabKind; });
    if (!settings.bTabInsertOn)
        pValue->dwKind = 0;
    else if (pKind != std::end(KINDS))
        pValue->dwKind = static_cast<DWORD>(pKind - KINDS) + 1;
    if (!pValue->dwCount) return DONE;

    const std::vector<TabRecord> tabs = CTabPrint::LoadTabsFromDevMode(call.printer);
    auto* const pEntries = reinterpret_cast<TAB_INSERT_ENTRY*>(pValue + 1);
    for (DWORD n = 0; n < pValue->dwCount; ++n) {
        std::memset(static_cast<void*>(&pEntries[n]), 0, sizeof pEntries[n]);
        if (n >= tabs.size()) continue;
        pEntries[n].dwPage = tabs[n].wPage;
        pEntries[n].lValueA = tabs[n].nValueA;
        pEntries[n].dwTabPosition = static_cast<WORD>(tabs[n].nTabPosition);
        for (SIZE_T nLine = 0; nLine < LINES; ++nLine)
            StoreText(reinterpret_cast<BYTE*>(&pEntries[n]) + GIVEN_LINES[nLine], GIVEN_SIZE,
                      StoredText<WCHAR>(reinterpret_cast<const BYTE*>(&tabs[n]) + STORED_LINES[nLine], STORED_LENGTH));
    }
    return DONE;
}

// ---- how the texts look: what can't be is limited, not refused ----
FLOAT Limit(FLOAT value, FLOAT smallest, FLOAT largest) { return std::isnan(value) ? smallest : std::clamp(value, smallest, largest); }

constexpr DWORD ALIGN_CENTRE = 2;
bool IsFontStyle(DWORD dwStyle) { return IsOneOf(dwStyle, FONTSTYLE_REGULAR, FONTSTYLE_ITALIC, FONTSTYLE_BOLD, FONTSTYLE_BOLD_ITALIC); }
bool IsDirection(DWORD dwDirection) { return dwDirection >= DIRECTION_ALONG_EDGE && dwDirection <= DIRECTION_REVERSED; }
bool IsAlignment(DWORD dwAlignment) { return IsOneOf(dwAlignment, ALIGN_START, ALIGN_CENTRE, ALIGN_END); }

OptionResult SetTabInsertCustomSettings(const OptionCall& call, const TAB_STYLE_OPTION& value) {
    constexpr FLOAT WIDEST_MARGIN = 0.4F;
    TabSettings& tab = call.main.Tab;
    std::memcpy(&tab.szFaceName, &value.szFaceName, sizeof tab.szFaceName);
    tab.szFaceName[sizeof tab.szFaceName - 1] = 0;
    tab.dwFontStyle = IsFontStyle(value.dwFontStyle) ? value.dwFontStyle : DWORD{FONTSTYLE_REGULAR};
    tab.crText = value.crText;
    tab.nPointSize = value.dwPointSize ? std::clamp<SHORT>(static_cast<SHORT>(value.dwPointSize), 1, 72) : SHORT{0};
    tab.wDirection = static_cast<WORD>(IsDirection(value.dwDirection) ? value.dwDirection : DWORD{DIRECTION_ALONG_EDGE});
    tab.wAlignment = static_cast<WORD>(IsAlignment(value.dwAlignment) ? value.dwAlignment : ALIGN_CENTRE);
    tab.fEdgeShift = Limit(value.fEdgeShift, 0, WIDEST_MARGIN);
    tab.fLineSpacing = Limit(value.fLineSpacing, 0, WIDEST_MARGIN);
    return DONE;
}
OptionResult GetTabInsertCustomSettings(const OptionCall& call, TAB_STYLE_OPTION& value) {
    const TabSettings& tab = call.main.Tab;
    std::memcpy(&value.szFaceName, &tab.szFaceName, sizeof value.szFaceName);
    if (IsFontStyle(tab.dwFontStyle)) value.dwFontStyle = tab.dwFontStyle;
    value.crText = tab.crText;
    value.dwPointSize = static_cast<DWORD>(tab.nPointSize);
    if (IsDirection(tab.wDirection)) value.dwDirection = tab.wDirection;
    if (IsAlignment(tab.wAlignment)) value.dwAlignment = tab.wAlignment;
    value.fEdgeShift = tab.fEdgeShift;
    value.fLineSpacing = tab.fLineSpacing;
    return DONE;
}

// ---- tab paper of one's own: callers measure it in inches, the settings in millimetres ----
constexpr WORD ON_LETTER = 1, ON_A4 = 2;
constexpr FLOAT MILLIMETRES_PER_INCH = 25.4F;

OptionResult SetTabInsertCustomTabs(const OptionCall& call, const CUSTOM_TABS_OPTION& value) {
    constexpr FLOAT WIDEST = 2, NARROWEST_STRIP = 0.1F;
    const auto toMillimetres = [](FLOAT inches, FLOAT smallest) { return Limit(inches, smallest, WIDEST) * MILLIMETRES_PER_INCH; };
    TabSettings& tab = call.main.Tab;
    tab.nTabsPerBank = std::clamp<SHORT>(static_cast<SHORT>(value.dwTabsPerBank), 1, 15);
    tab.wBasePaper = value.dwBasePaper == DMPAPER_A4 ? ON_A4 : ON_LETTER;
    tab.fLeadingMargin = toMillimetres(value.fLeadingMargin, 0);
    tab.fTabGap = toMillimetres(value.fTabGap, 0);
    tab.fTrailingMargin = toMillimetres(value.fTrailingMargin, 0);
    tab.fStripDepth = toMillimetres(value.fStripDepth, NARROWEST_STRIP);
    tab.bCustomTabsSet = 1;
    tab.dwTabKind = CUSTOM_TABS;
    return DONE;
}
OptionResult GetTabInsertCustomTabs(const OptionCall& call, CUSTOM_TABS_OPTION& value) {
    const TabSettings& tab = call.main.Tab;
    if (tab.dwTabKind != CUSTOM_TABS) return OPTERR_NO_CUSTOM_TABS;
    value = {static_cast<DWORD>(tab.nTabsPerBank),       tab.wBasePaper == ON_A4 ? DWORD{DMPAPER_A4} : DWORD{DMPAPER_LETTER},
             tab.fLeadingMargin / MILLIMETRES_PER_INCH,  tab.fTabGap / MILLIMETRES_PER_INCH,
             tab.fTrailingMargin / MILLIMETRES_PER_INCH, tab.fStripDepth / MILLIMETRES_PER_INCH};
    return DONE;
}

constexpr OptionRow OPTIONS[] = {
    OwnOption<SetTabInsert, GetTabInsert>(12, "TabInsert"),
    OwnOption<SetTabInsertCustomSettings, GetTabInsertCustomSettings>(13, "TabInsertCustomSettings"),
    OwnOption<SetTabInsertCustomTabs, GetTabInsertCustomTabs>(14, "TabInsertCustomTabs"),
};

}   // namespace

std::span<const OptionRow> GetTabOptions() { return OPTIONS; }
