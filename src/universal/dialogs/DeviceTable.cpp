/*
 * Holds the found printers in m_rows in the order of their arrival and shows them in a list view
 * that may be sorted differently. Each list item carries its row's index in m_rows, and selection
 * and comparison go by that index, not by the place in the list. Sorting therefore moves only the
 * items, and an index stays valid until Clear.
 */
#include "universal/dialogs/DeviceTable.h"
#include <algorithm>
#include <utility>
#include "common/ModuleHandle.h"
#include "dialogs/DialogFont.h"
#include "dialogs/ListRows.h"

namespace {

constexpr WORD UP_PICTURE = 138, DOWN_PICTURE = 137;

// From version 6 on, the headings draw sort arrows themselves. If the version can't be asked, the
// library counts as older and the pictures are used.
bool IsCommonControls6() {
    constexpr DWORD SINCE = 6;
    const ModuleHandle hControls(LoadLibraryW(u"comctl32.dll"));
    const auto pfnGetVersion = FindExport<decltype(&DllGetVersion)>(hControls, "DllGetVersion");
    DLLVERSIONINFO version{};
    version.cbSize = sizeof version;
    return pfnGetVersion && SUCCEEDED(pfnGetVersion(&version)) && version.dwMajorVersion >= SINCE;
}

Bitmap LoadArrow(HMODULE hResource, WORD wPicture) {
    return Bitmap(static_cast<HBITMAP>(LoadImageW(hResource, MakeIntResourceW(wPicture), IMAGE_BITMAP, 0, 0, LR_LOADMAP3DCOLORS)));
}

// Only the letters A to Z are the same in both cases.
std::u16string Fold(std::u16string text) {
    // Setting bit 0x20 turns A (0x41) into a (0x61). Other letters, such as those with accents,
    // stay as they are.
    for (WCHAR& ch : text)
        if (u'A' <= ch && ch <= u'Z') ch |= 0x20;
    return text;
}

}   // namespace

void DeviceTable::Fill(HWND hwndList, HMODULE hResource, std::array<std::u16string, 3> headings) {
    constexpr int MODEL_WIDTH = 100, NAME_WIDTH = 150, SCROLL_BAR = 17, USUAL_DPI = 96;
    RECT client{};
    GetClientRect(hwndList, &client);
    // Converts the width to 96 DPI, the unit of the fixed widths. At 192 DPI, 800 pixels become
    // 400, which leaves 400 - 100 - 150 - 17 = 133 for the third column.
    const int nWidth = MulDiv(client.right, USUAL_DPI, GetScreenDpi());
    const int widths[] = {MODEL_WIDTH, NAME_WIDTH, nWidth - MODEL_WIDTH - NAME_WIDTH - SCROLL_BAR};
    m_hwndList = hwndList;
    SendMessageW(hwndList, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_FULLROWSELECT);
    for (int nColumn = 0; nColumn < 3; ++nColumn) AddListColumn(hwndList, nColumn, headings[nColumn], widths[nColumn]);
    // Leaving m_hUp empty is what tells SetSortIndicator to use the headings' own arrows.
    if (IsCommonControls6()) return;
    m_hUp = LoadArrow(hResource, UP_PICTURE);
    m_hDown = LoadArrow(hResource, DOWN_PICTURE);
}

void DeviceTable::Add(DeviceRow newRow) {
    const LPARAM nRow = static_cast<LPARAM>(m_rows.size());
    // The row must be stored before FindPlace runs, since that compares it by its index.
    DeviceRow& row = m_rows.emplace_back(std::move(newRow));
    AddListRow(m_hwndList, FindPlace(nRow), row.texts, nRow);
}

// The sort column and direction survive, so the rows of a next search are put in the same order.
void DeviceTable::Clear() {
    SendMessageW(m_hwndList, LVM_DELETEALLITEMS, 0, 0);
    m_rows.clear();
    m_nSelected = NONE;
}

void DeviceTable::Deselect() {
    LVITEMW item{};
    item.stateMask = LVIS_SELECTED | LVIS_FOCUSED;
    // The index -1 addresses all items; the mask without any state clears both bits.
    SendMessageW(m_hwndList, LVM_SETITEMSTATE, static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(&item));
}

bool DeviceTable::OnNotify(const NMHDR& notification) {
    if (notification.hwndFrom != m_hwndList) return false;
    const auto& change = reinterpret_cast<const NMLISTVIEW&>(notification);
    if (notification.code == LVN_COLUMNCLICK) SortBy(change.iSubItem);
    // Moving from one row to another is reported twice: the old row's loss sets NONE, then the new
    // row's gain sets its index. Changes of focus alone return false.
    if (notification.code != LVN_ITEMCHANGED || !((change.uNewState ^ change.uOldState) & LVIS_SELECTED)) return false;
    m_nSelected = change.uNewState & LVIS_SELECTED ? static_cast<SIZE_T>(change.lParam) : NONE;
    return true;
}

// ---- the order ---------------------------------------------------------------------------------------------------------------------

void DeviceTable::SortBy(int nColumn) {
    // The exchange returns the previous column. A first click on column 1 sorts ascending, a
    // second finds 1 again and sorts descending, a third ascending; another column starts
    // ascending.
    m_bDescending = nColumn == std::exchange(m_nSortColumn, nColumn) && !m_bDescending;
    SendMessageW(m_hwndList, LVM_SORTITEMS, reinterpret_cast<WPARAM>(this), reinterpret_cast<LPARAM>(&CompareRows));
    SetSortIndicator();
}

// Rows that come after a click on a heading keep to its order.
int DeviceTable::FindPlace(LPARAM nNewRow) const {
    int nPlace = 0;
    // Counts the rows that belong before the new one or equal it, which is its place in the sorted
    // list: with b, d, a present, c gets place 2, behind a and b. Equal rows stay in order of
    // arrival, and without sorting the new row goes to the end.
    for (LPARAM nRow = 0; nRow < nNewRow; ++nRow)
        if (m_nSortColumn < 0 || CompareRows(nRow, nNewRow, reinterpret_cast<LPARAM>(this)) <= 0) ++nPlace;
    return nPlace;
}

// Also called by the list itself while sorting, with the items' indexes and the table's address. A
// sort column must be set, as it is used as an index. Texts compare by character code, not by the
// rules of a language.
int DeviceTable::CompareRows(LPARAM nLeft, LPARAM nRight, LPARAM pThis) {
    const auto& table = *reinterpret_cast<const DeviceTable*>(pThis);
    const auto getText = [&](LPARAM nRow) { return Fold(table.m_rows[nRow].texts[table.m_nSortColumn]); };
    const int nOrder = getText(nLeft).compare(getText(nRight));
    return table.m_bDescending ? -nOrder : nOrder;
}

void DeviceTable::SetSortIndicator() const {
    const HWND hwndHeader = reinterpret_cast<HWND>(SendMessageW(m_hwndList, LVM_GETHEADER, 0, 0));
    for (int nColumn = 0; nColumn < 3; ++nColumn) {
        const bool bSorted = nColumn == m_nSortColumn;
        HDITEMW item{};
        item.mask = HDI_FORMAT;
        // The format is read first so that its other bits, such as the alignment, survive the
        // change.
        SendMessageW(hwndHeader, HDM_GETITEMW, nColumn, reinterpret_cast<LPARAM>(&item));
        item.fmt &= ~(HDF_SORTUP | HDF_SORTDOWN | HDF_BITMAP | HDF_BITMAP_ON_RIGHT);
        if (bSorted && !m_hUp) item.fmt |= m_bDescending ? HDF_SORTDOWN : HDF_SORTUP;
        if (bSorted && m_hUp) {
            item.mask |= HDI_BITMAP;
            item.fmt |= HDF_BITMAP | HDF_BITMAP_ON_RIGHT;
            // The heading only borrows the bitmap, which remains the table's.
            item.hbm = (m_bDescending ? m_hDown : m_hUp).get();
        }
        SendMessageW(hwndHeader, HDM_SETITEMW, nColumn, reinterpret_cast<LPARAM>(&item));
    }
}
