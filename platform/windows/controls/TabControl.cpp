// The strip of tabs above or, as TCS_VERTICAL, beside the pages of a sheet.
#include <algorithm>
#include <string>
#include <utility>
#include <vector>
#include "platform/windows/controls/Control.h"

namespace platform {

namespace {

// Holds the tabs and which of them is selected; showing the pages is left to the parent. Presses
// and keys go through Choose, which asks and tells the parent, whereas TCM_SETCURSEL goes straight
// to Select and sends no notification. Texts are measured as late as GetPlace, on which painting,
// hit testing and the page area rest.
class TabControl : public Control {
public:
    bool Choose(int index, bool add) override;

protected:
    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) override;
    void Paint(const Painter& painter) override;
    void OnPress(POINT point, HeldKeys) override { Choose(GetTabAt(point), false); }
    void OnKey(WORD key, HeldKeys keys) override;

private:
    struct Tab {
        std::u16string text;
        int image = -1;
        LPARAM data = 0;
        int width = 0;   // of its text; 0: to be measured
    };
    // A negative index turns into a huge WPARAM and so finds nothing; Choose relies on this for
    // -1.
    Tab* Find(WPARAM index) { return index < m_tabs.size() ? &m_tabs[index] : nullptr; }
    LRESULT Insert(WPARAM index, const TCITEMW& item);
    LRESULT GetItem(WPARAM index, TCITEMW& item);
    LRESULT Select(WPARAM index);
    LRESULT SetItemSize(int width, int height);
    LRESULT GetPageArea(RECT& area);

    bool IsVertical() const { return Has(TCS_VERTICAL); }
    int GetWidth(const Tab& tab);
    int GetHeight();
    RECT GetPlace(int index);
    int GetTabAt(POINT point);
    void PaintTab(const Painter& painter, int index);

    std::vector<Tab> m_tabs;
    int m_selected = -1;
    SIZE m_itemSize = {};   // 0: as the texts need
    int m_lineHeight = 0;
};

const RegisterControlClass g_class{WC_TABCONTROL, ControlProcedure<TabControl>};

LRESULT TabControl::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    switch (uMessage) {
        case TCM_INSERTITEMW:
            return Insert(wParam, *reinterpret_cast<const TCITEMW*>(lParam));
        case TCM_GETITEMCOUNT:
            return static_cast<LRESULT>(m_tabs.size());
        case TCM_GETITEMW:
            return GetItem(wParam, *reinterpret_cast<TCITEMW*>(lParam));
        case TCM_GETITEMRECT:
            // GetPlace uses the index unchecked, so it has to be tested here.
            if (!Find(wParam)) return FALSE;
            *reinterpret_cast<RECT*>(lParam) = GetPlace(static_cast<int>(wParam));
            return TRUE;
        case TCM_GETCURSEL:
            return m_selected;
        case TCM_SETCURSEL:
            return Select(wParam);
        case TCM_SETITEMSIZE:
            return SetItemSize(LOWORD(lParam), HIWORD(static_cast<ULONG_PTR>(lParam)));
        case TCM_ADJUSTRECT:
            return GetPageArea(*reinterpret_cast<RECT*>(lParam));
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | DLGC_WANTCHARS;
        case WM_SETFONT:
            m_lineHeight = 0;
            // Marks the widths as unknown; the next GetPlace measures them in the font then set.
            for (Tab& tab : m_tabs) tab.width = 0;
            break;
    }
    return Control::OnMessage(uMessage, wParam, lParam);
}

LRESULT TabControl::Insert(WPARAM index, const TCITEMW& item) {
    // An index beyond the end appends the tab, and the result tells where it really went.
    const std::size_t place = std::min<std::size_t>(index, m_tabs.size());
    Tab tab;
    if (item.mask & TCIF_TEXT && item.pszText) tab.text = item.pszText;
    if (item.mask & TCIF_IMAGE) tab.image = item.iImage;
    if (item.mask & TCIF_PARAM) tab.data = item.lParam;
    m_tabs.insert(m_tabs.begin() + static_cast<std::ptrdiff_t>(place), tab);
    // The first tab becomes the selected one. Later the selection stays with its tab, not its
    // number: with tab 1 selected, an insertion at 1 makes it 2. The parent isn't told, as the
    // page stays the same.
    if (m_selected < 0)
        m_selected = 0;
    else if (m_selected >= static_cast<int>(place))
        ++m_selected;
    Redraw();
    return static_cast<LRESULT>(place);
}

LRESULT TabControl::GetItem(WPARAM index, TCITEMW& item) {
    const Tab* const tab = Find(index);
    if (!tab) return FALSE;
    if (item.mask & TCIF_TEXT) CopyText(tab->text, item.pszText, item.cchTextMax);
    if (item.mask & TCIF_IMAGE) item.iImage = tab->image;
    if (item.mask & TCIF_PARAM) item.lParam = tab->data;
    return TRUE;
}

LRESULT TabControl::Select(WPARAM index) {
    const int previous = m_selected;
    // An unknown index leaves the selection as it was; the result is the former selection either
    // way.
    if (Find(index)) m_selected = static_cast<int>(index);
    Redraw();
    return previous;
}

LRESULT TabControl::SetItemSize(int width, int height) {
    // From here on cx is the extent across the screen and cy the one down. A vertical strip given
    // 25 by 100 stores 100 by 25, so its tabs are 100 wide and 25 high; the former size is swapped
    // back for the result.
    if (IsVertical()) std::swap(width, height);   // of a strip that lies on its side
    const SIZE previous = std::exchange(m_itemSize, {width, height});
    Redraw();
    return IsVertical() ? MAKELONG(static_cast<WORD>(previous.cy), static_cast<WORD>(previous.cx))
                        : MAKELONG(static_cast<WORD>(previous.cx), static_cast<WORD>(previous.cy));
}

// Returns false only for a tab that doesn't exist. A selected tab counts as chosen without any
// notification, and so does one that the parent refuses to change to.
bool TabControl::Choose(int index, bool) {
    if (!Find(static_cast<WPARAM>(index))) return false;
    if (index == m_selected) return true;
    NMHDR notification = {};
    if (NotifyParent(notification, TCN_SELCHANGING)) return true;   // the page isn't ready to be left
    // Selected before the parent hears of it, so that a TCM_GETCURSEL sent in answer to
    // TCN_SELCHANGE already gives the new tab.
    Select(index);
    NotifyParent(notification, TCN_SELCHANGE);
    return true;
}

// The arrows stop at both ends: one step before the first tab or past the last names no tab, and
// Choose leaves things as they are. The same holds for the End key in an empty strip.
void TabControl::OnKey(WORD key, HeldKeys) {
    if (key == (IsVertical() ? VK_UP : VK_LEFT)) Choose(m_selected - 1, false);
    if (key == (IsVertical() ? VK_DOWN : VK_RIGHT)) Choose(m_selected + 1, false);
    if (key == VK_HOME) Choose(0, false);
    if (key == VK_END) Choose(static_cast<int>(m_tabs.size()) - 1, false);
}

int TabControl::GetWidth(const Tab& tab) {
    // In a horizontal strip a set width counts only with TCS_FIXEDWIDTH; otherwise each tab is as
    // wide as its text needs. The text's width must have been measured by then, which GetPlace
    // sees to.
    if (m_itemSize.cx > 0 && (IsVertical() || Has(TCS_FIXEDWIDTH))) return m_itemSize.cx;
    return tab.width + Scale(18);
}

int TabControl::GetHeight() { return m_itemSize.cy > 0 ? m_itemSize.cy : m_lineHeight + Scale(8); }

// Needs a valid index. A single unmeasured tab, such as one just inserted, makes it measure all of
// them again.
RECT TabControl::GetPlace(int index) {
    if (m_lineHeight == 0 || std::any_of(m_tabs.begin(), m_tabs.end(), [](const Tab& tab) { return tab.width == 0; })) {
        const MeasuringPainter painter(GetFont());
        m_lineHeight = painter->GetLineHeight();
        // An empty text counts as 1 wide, because 0 would mean unmeasured and cause a new
        // measurement at each call.
        for (Tab& tab : m_tabs) tab.width = std::max(painter->GetLabelWidth(tab.text), 1);
    }
    const int height = GetHeight();
    if (IsVertical()) return {0, index * height, GetWidth(m_tabs[index]), (index + 1) * height};
    int left = 0;
    // Tabs may differ in width, so the left edge is the sum of those before: after widths of 60
    // and 80, the third tab begins at 140.
    for (int before = 0; before < index; ++before) left += GetWidth(m_tabs[before]);
    return {left, 0, left + GetWidth(m_tabs[index]), height};
}

int TabControl::GetTabAt(POINT point) {
    for (int index = 0; index < static_cast<int>(m_tabs.size()); ++index)
        if (Contains(GetPlace(index), point)) return index;
    return -1;
}

// What a window of the area's size leaves to the page.
LRESULT TabControl::GetPageArea(RECT& area) {
    if (m_tabs.empty()) return 0;
    const RECT tab = GetPlace(0);
    // The first tab stands for the whole strip: a horizontal one 24 high moves the area's top down
    // by 24, then the page's border comes off.
    IsVertical() ? area.left += tab.right : area.top += tab.bottom;
    area = Shrunk(area, 1, 1);
    return 0;
}

void TabControl::Paint(const Painter& painter) {
    if (m_tabs.empty()) return;
    const int count = static_cast<int>(m_tabs.size());
    if (Has(TCS_OWNERDRAWFIXED)) {
        const UINT selected = ODS_SELECTED | (HasFocus() ? ODS_FOCUS : 0);
        // The parent draws the tabs entirely, and the page's ground and border are left out as
        // well.
        for (int index = 0; index < count; ++index)
            AskForDrawing(painter, ODT_TAB, index, index == m_selected ? selected : 0, GetPlace(index), m_tabs[index].data);
        return;
    }
    RECT page = GetClient();
    const RECT first = GetPlace(0);
    // The page begins on the tabs' last pixel, so that the two borders fall on one line.
    IsVertical() ? page.left = first.right - 1 : page.top = first.bottom - 1;
    painter.Fill(page, look::FACE);
    painter.Frame(page, look::LIGHT_BORDER);
    for (int index = 0; index < count; ++index) PaintTab(painter, index);
}

void TabControl::PaintTab(const Painter& painter, int index) {
    const bool isSelected = index == m_selected;
    const RECT place = GetPlace(index);
    // Tabs that aren't selected start a little lower in a horizontal strip, which makes the
    // selected one stand out. The extra pixel at the right lets neighbours share a border.
    const RECT tab = {place.left, place.top + (isSelected || IsVertical() ? 0 : Scale(2)), place.right + 1, place.bottom};
    painter.Fill(tab, isSelected ? look::FACE : look::DISABLED_FACE);
    painter.Frame(tab, look::LIGHT_BORDER);
    if (isSelected) {   // open towards its page
        // Wipes out the border between tab and page. A vertical strip needs two columns, since the
        // tab reaches one pixel beyond its place and the page begins one pixel before the end of
        // it; in a horizontal one both borders lie in a single row.
        IsVertical() ? painter.Fill({tab.right - 2, tab.top + 1, tab.right, tab.bottom - 1}, look::FACE)
                     : painter.Fill({tab.left + 1, tab.bottom - 1, tab.right - 1, tab.bottom}, look::FACE);
        painter.Fill({tab.left, tab.top, IsVertical() ? tab.left + Scale(2) : tab.right, IsVertical() ? tab.bottom : tab.top + Scale(2)},
                     look::HIGHLIGHT);
    }
    painter.Label(tab, m_tabs[index].text, GetTextColor(), DT_CENTER);
    const RECT focus = Shrunk(tab, Scale(4), Scale(4));
    // Comes last, because DrawFocusRect inverts what is already there.
    if (isSelected && HasFocus()) DrawFocusRect(painter.GetContext(), &focus);
}

}   // namespace

}   // namespace platform
