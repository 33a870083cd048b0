#include "tabprint/TabPlace.h"
#include <algorithm>
#include <cmath>
#include "api/ModelIds.h"

namespace {

enum TabKind : DWORD { TAB_CUSTOM = 1, TAB_LETTER_5 = 2, TAB_LETTER_8 = 3, TAB_A4_5 = 6, TAB_A4_10 = 11 };
enum BasePaper : WORD { BASE_LETTER = 1, BASE_A4 = 2 };

// Lengths in millimetres. The tabs follow each other along an edge of the paper, on a strip of its depth.
struct TabBank {
    double fLeadingMargin, fGap, fTrailingMargin, fTabLength, fStripDepth;
};
constexpr TabBank KNOWN_BANKS[] = {
    // from TAB_LETTER_5 on, by kind
    {12.7, 0, 12.7, 50.8, 12.7}, {12.7, 0, 12.7, 31.75, 12.7}, {33, 9, 33, 39, 12}, {32, 8.25, 32, 40, 12}, {0, 0, 0, 59.1, 14},
    {0, 0, 0, 59.4, 30},         {0, 0, 0, 49.5, 30},          {0, 0, 0, 29.7, 30}, {0, 0, 0, 24.75, 30},   {0, 0, 0, 29.55, 15},
};

bool IsCustomA4(const TabSettings& tab) { return tab.dwTabKind == TAB_CUSTOM && tab.wBasePaper == BASE_A4; }

TabBank GetBank(const TabSettings& tab, double fPaperLength) {
    constexpr double SHORTEST_TAB = 2.5;
    if (tab.dwTabKind >= TAB_LETTER_5 && tab.dwTabKind <= TAB_A4_10) return KNOWN_BANKS[tab.dwTabKind - TAB_LETTER_5];
    const int cTabs = std::max<int>(tab.nTabsPerBank, 1);
    TabBank bank = {tab.fLeadingMargin, tab.fTabGap, tab.fTrailingMargin, 0, tab.fStripDepth};
    bank.fTabLength = std::max((fPaperLength - bank.fLeadingMargin - bank.fTrailingMargin - (cTabs - 1) * bank.fGap) / cTabs, SHORTEST_TAB);
    if (IsCustomA4(tab)) bank.fTabLength -= 3.0 / (2 * cTabs);
    if (tab.dwTabKind == TAB_CUSTOM && !IsOneOf(tab.wBasePaper, BASE_LETTER, BASE_A4)) bank.fStripDepth = 0;
    return bank;
}

RECT ToRect(const TabSheet& sheet, double fLeft, double fTop, double fWidth, double fHeight) {
    const LONG left = ToDot(sheet.GetDots(fLeft)), top = ToDot(sheet.GetDots(fTop));
    return {left, top, left + ToDot(sheet.GetDots(fWidth)), top + ToDot(sheet.GetDots(fHeight))};
}

}   // namespace

LONG ToDot(double value) {
    constexpr double FARTHEST = 1 << 24;   // leaves room for sums
    return std::isnan(value) ? 0 : static_cast<LONG>(std::clamp(value, -FARTHEST, FARTHEST));
}

double TabSheet::GetDots(double millimetres) const { return millimetres * 10 * GetDotsPerInch(printer, devMode).x / 254; }
double TabSheet::GetMillimetres(LONG lDots) const { return lDots * 25.4 / GetDotsPerInch(printer, devMode).x; }

std::optional<RECT> ComputeTabRect(const TabSheet& sheet, SHORT nPosition) {
    SIZE page;
    POINT corner;
    if (nPosition < 1 || !sheet.printer.GetPhysicalPageSize(&page, 0) || !sheet.printer.GetImageableOrigin(&corner, 0)) return {};
    const TabSettings& tab = sheet.main.Tab;
    const bool bPortrait = sheet.IsPortrait(), bToTheEdge = IsOneOf(tab.dwTabKind, TAB_A4_5, TAB_A4_10) || IsCustomA4(tab);
    const double fWidth = sheet.GetMillimetres(bPortrait ? page.cx : page.cy),
                 fLength = sheet.GetMillimetres(bPortrait ? page.cy : page.cx);
    const double x = sheet.GetMillimetres(corner.x), y = bToTheEdge ? 2 : sheet.GetMillimetres(corner.y);
    const TabBank bank = GetBank(tab, fLength);

    const double fMargin = bPortrait ? y : x;
    double fStart = bank.fLeadingMargin + (nPosition - 1) * (bank.fTabLength + bank.fGap);
    if (sheet.IsTurned())
        fStart -= fMargin * 1.5;
    else if (!bToTheEdge || tab.wAlignment != ALIGN_START)
        fStart -= fMargin;

    if (bPortrait) return ToRect(sheet, sheet.IsTurned() ? -x : fWidth - x - bank.fStripDepth, fStart, bank.fStripDepth, bank.fTabLength);
    const double fTop = sheet.IsTurned() ? fWidth - y - bank.fStripDepth : -sheet.GetMillimetres(corner.y);
    return ToRect(sheet, fStart, fTop, bank.fTabLength, bank.fStripDepth);
}

POINT GetTabCentre(const TabSheet& sheet, const RECT& tab) {
    const auto half = [](LONG lLength) { return static_cast<LONG>(std::lround(lLength / 2.0)); };
    POINT centre = {tab.left + half(tab.right - tab.left), tab.top + half(tab.bottom - tab.top)};
    POINT corner;
    if (sheet.IsPortrait() && sheet.printer.GetImageableOrigin(&corner, 0)) centre.x -= corner.x / 2;
    return centre;
}
