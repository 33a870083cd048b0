#include "dialogs/ListRows.h"
#include "common/GdiHandles.h"

void AddListColumn(HWND hwndList, int nColumn, std::u16string title, int nWidth) {
    LVCOLUMNW column{};
    column.mask = LVCF_FMT | LVCF_WIDTH | LVCF_TEXT | LVCF_SUBITEM;
    column.cx = MulDiv(nWidth, GetScreenDpi(), 96);
    column.pszText = title.data();
    column.iSubItem = nColumn;
    SendMessageW(hwndList, LVM_INSERTCOLUMNW, nColumn, reinterpret_cast<LPARAM>(&column));
}

void AddListRow(HWND hwndList, int nRow, std::span<std::u16string> texts, LPARAM lData, int nPicture) {
    LVITEMW item{};
    item.mask = LVIF_TEXT | LVIF_PARAM | (nPicture == NO_PICTURE ? 0 : LVIF_IMAGE);
    item.iItem = nRow;
    item.iImage = nPicture;
    item.lParam = lData;
    for (std::u16string& text : texts) {
        item.pszText = text.data();
        SendMessageW(hwndList, item.iSubItem == 0 ? LVM_INSERTITEMW : LVM_SETITEMW, 0, reinterpret_cast<LPARAM>(&item));
        item.mask = LVIF_TEXT;   // the rest belongs to the whole row
        ++item.iSubItem;
    }
}
