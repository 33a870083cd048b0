/*
 * Runs a dialog whose side list of four pictures leads to four pages. Selecting a row, by the user
 * or by SelectRow, makes the list notify OnNotify, which calls ShowPage; m_nRow then records the
 * page on view. Close checks that page when OK is pressed, stops all the pages and ends the
 * dialog, and OnDestroy applies the page if m_bChosen was set. The pages have to be created before
 * the first row is selected, because the selection shows one of them at once.
 */
#include "universal/dialogs/CUPDSelectDlg.h"
#include "dialogs/CommonTexts.h"
#include "universal/UniversalTexts.h"
#include "universal/dialogs/CUPDAboutDlg.h"

namespace {

constexpr int RECENT_ROW = 0, SEARCH_ROW = 1;
// The pictures stand in the order of the rows, which is also that of m_pages: 158 goes with the
// recent page, 160 with the search, 156 with the favourites, 157 with the options.
constexpr WORD ICON = 147, PICTURES[] = {158, 160, 156, 157};
constexpr SIZE PICTURE_SIZE{39, 60};
constexpr COLORREF SELECTED_GROUND = RGB(221, 238, 255);

}   // namespace

// m_favourites is declared before the two pages that get a reference to it, so it is constructed
// before them and destroyed after them.
CUPDSelectDlg::CUPDSelectDlg(CPrinterData& printer, HMODULE hResource, DeviceContact& contact)
    : UniversalDlg(printer, hResource, UniversalHelp::About),
      m_favourites(printer, hResource),
      m_search(printer, hResource, m_favourites),
      m_recent(printer, hResource, m_favourites, contact),
      m_options(printer, hResource) {}

bool CUPDSelectDlg::Choose() { return Run(nullptr, m_hResource) != IDCANCEL; }

void CUPDSelectDlg::OnInitDialog() {
    SetDialogTexts({{IDOK, TEXT_OK}, {IDCANCEL, TEXT_CANCEL}, {IDC_ABOUT, TEXT_ABOUT_BUTTON}});
    SetCaption(TEXT_SELECT_PRINTER);
    if (IsPartnerBrand()) {
        OnEnter(IDC_ABOUT);
        Show({IDC_ABOUT});
    } else {
        SendMessageW(GetWindow(), WM_SETICON, ICON_SMALL, reinterpret_cast<LPARAM>(LoadIconW(m_hResource, MakeIntResourceW(ICON))));
    }
    EnableControl(IDC_ABOUT, IsPartnerBrand());
    AdjustLayout(IDD_SELECTION);
    {
        const WaitCursor wait;
        for (UniversalPage* const pPage : std::initializer_list<UniversalPage*>{&m_favourites, &m_search, &m_recent, &m_options})
            pPage->CreateOver(GetWindow());
    }
    FillNavigation();
    // The notification arrives during this call, so m_nRow is no longer -1 when it returns; Close
    // and OnDestroy use it as an index.
    SelectRow(m_recent.HasRecentPrinters() ? RECENT_ROW : SEARCH_ROW);
    SetFocus(GetControl(IDC_NAVIGATION));
}

// ---- the rows ----------------------------------------------------------------------------------------------------------------------

void CUPDSelectDlg::FillNavigation() {
    const HWND hwndList = GetControl(IDC_NAVIGATION);
    RECT client{};
    GetClientRect(hwndList, &client);
    LVCOLUMNW column{};
    column.mask = LVCF_WIDTH;
    // The only column is as wide as the list, so the rectangle that DrawRow gets spans the whole
    // width.
    column.cx = client.right;
    SendMessageW(hwndList, LVM_INSERTCOLUMNW, 0, reinterpret_cast<LPARAM>(&column));
    // The list takes its rows' height from the pictures, and destroys them.
    SendMessageW(hwndList, LVM_SETIMAGELIST, LVSIL_SMALL,
                 reinterpret_cast<LPARAM>(MakeImageList(PICTURE_SIZE, {PICTURES[0], PICTURES[1], PICTURES[2], PICTURES[3]}).release()));
    for (int nRow = 0; nRow < ROWS; ++nRow) {
        // DrawRow paints from these bitmaps; the image list above only gives the rows their
        // height.
        m_pictures[nRow].TakeBitmap(LoadPngBitmap(PICTURES[nRow]).release());
        LVITEMW item{};
        item.mask = LVIF_IMAGE;
        item.iItem = item.iImage = nRow;
        SendMessageW(hwndList, LVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&item));
    }
    // The text depends on the row under the pointer, so it is supplied in OnNotify when the
    // tooltip asks.
    CreateToolTips({{IDC_NAVIGATION, ASKED_TEXT}});
}

void CUPDSelectDlg::SelectRow(int nRow) {
    LVITEMW item{};
    item.state = item.stateMask = LVIS_SELECTED | LVIS_FOCUSED;
    SendDlgItemMessageW(GetWindow(), IDC_NAVIGATION, LVM_SETITEMSTATE, nRow, reinterpret_cast<LPARAM>(&item));
}

// Works from the pointer's present position, since neither the tooltip's request nor a help call
// brings one. The hit test wants client coordinates of the list, hence the conversion.
int CUPDSelectDlg::GetRowUnderPointer() const {
    LVHITTESTINFO test{};
    GetCursorPos(&test.pt);
    ScreenToClient(GetControl(IDC_NAVIGATION), &test.pt);
    return static_cast<int>(SendDlgItemMessageW(GetWindow(), IDC_NAVIGATION, LVM_HITTEST, 0, reinterpret_cast<LPARAM>(&test)));
}

void CUPDSelectDlg::DrawRow(const DRAWITEMSTRUCT& request) const {
    // itemID is unsigned, so an itemID of -1, which stands for no item, is turned away here too.
    if (request.itemID >= ROWS) return;
    const RECT& place = request.rcItem;
    const Brush hSelected(CreateSolidBrush(SELECTED_GROUND));
    // A system colour's index plus one serves as a brush for FillRect; it isn't a created object
    // and must not be deleted.
    const HBRUSH hWindow = reinterpret_cast<HBRUSH>(ULONG_PTR{COLOR_WINDOW + 1});
    FillRect(request.hDC, &place, request.itemState & ODS_SELECTED ? hSelected.get() : hWindow);
    // Centred across, flush with the top: in a row from 0 to 99 the picture of width 39 starts at
    // (0 + 99 - 39) / 2 = 30.
    m_pictures[request.itemID].Draw(request.hDC, {(place.left + place.right - PICTURE_SIZE.cx) / 2, place.top});
}

void CUPDSelectDlg::OnNotify(NMHDR& notification) {
    if (notification.code == TTN_GETDISPINFOW) {
        const int nRow = GetRowUnderPointer();
        // The tooltip reads the text through a pointer after this method has returned, so a member
        // holds it. The page names must be numbered consecutively from TEXT_FIRST_PAGE in the
        // order of the rows.
        m_rowName = nRow < 0 ? u"" : GetPlainString(static_cast<WORD>(TEXT_FIRST_PAGE + nRow));
        reinterpret_cast<NMTTDISPINFOW&>(notification).lpszText = m_rowName.data();
    }
    if (notification.code != LVN_ITEMCHANGED || notification.idFrom != IDC_NAVIGATION) return;
    const auto& change = reinterpret_cast<const NMLISTVIEW&>(notification);
    // Reacts only when the selected bit (2) is newly set: from 1 to 3 shows the page, from 3 to 1
    // is the old row losing its selection, and a mere change of focus is ignored.
    if (change.uNewState & ~change.uOldState & LVIS_SELECTED) ShowPage(change.iItem);
}

void CUPDSelectDlg::ShowPage(int nRow) {
    if (m_nRow == nRow) return;
    if (m_nRow >= 0) m_pages[m_nRow]->Hide();
    m_nRow = nRow;
    // The option is carried to the search page at each change of page, so a change made on the
    // options page takes effect as soon as the user leaves it.
    m_search.ShowAllModels(m_options.GetSearchOption() != 0);
    m_pages[nRow]->Show();
}

// ---- the end -----------------------------------------------------------------------------------------------------------------------

void CUPDSelectDlg::OnCommand(int nControl, UINT) {
    if (nControl == IDOK || nControl == IDCANCEL) return Close(nControl);
    if (nControl == IDC_ABOUT || nControl == IDC_LOGO) CUPDAboutDlg(m_printer, m_hResource).ShowOver(GetWindow());
}

void CUPDSelectDlg::Close(int nButton) {
    // Only the page on view is checked. If it refuses, the dialog stays open and nothing has been
    // stopped; Cancel skips the check.
    if (nButton == IDOK && !m_pages[m_nRow]->Check()) return;
    {
        const WaitCursor wait;
        // Pages that aren't on view are stopped as well. The favourites are saved after either
        // button, as they don't depend on the choice of a device.
        for (UniversalPage* const pPage : m_pages) pPage->Stop();
        m_favourites.SaveFavoriteTree();
    }
    // Has to be set before End, because OnDestroy reads it.
    m_bChosen = nButton == IDOK;
    End(nButton);
}

void CUPDSelectDlg::OnDestroy() {
    if (m_bChosen) m_pages[m_nRow]->Apply();
}

// ---- help, logo --------------------------------------------------------------------------------------------------------------------

const char* CUPDSelectDlg::GetHelpTopic(int nControl) const {
    if (nControl == IDC_ABOUT || nControl == IDC_LOGO) return UniversalDlg::GetHelpTopic(nControl);
    if (nControl != IDC_NAVIGATION) return nullptr;
    const int nRow = GetRowUnderPointer();
    // With the pointer beside the rows, the help is that of the page on view. The cast needs
    // UniversalHelp to number the pages as the rows are numbered.
    return FindHelpTopic(static_cast<UniversalHelp>(nRow < 0 ? m_nRow : nRow), nControl);
}

INT_PTR CUPDSelectDlg::OnOther(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    switch (uMessage) {
        case WM_DRAWITEM:
            DrawRow(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam));
            return TRUE;
        case WM_SETCURSOR:
            if (IsPartnerBrand() || reinterpret_cast<HWND>(wParam) != GetControl(IDC_LOGO)) return FALSE;
            SetCursor(LoadCursorW(nullptr, MakeIntResourceW(IDC_HAND)));
            // A dialog procedure returns this message's result through DWLP_MSGRESULT; TRUE keeps
            // the hand from being replaced by the default cursor.
            SetWindowLongPtrW(GetWindow(), DWLP_MSGRESULT, TRUE);
            return TRUE;
        case WM_ACTIVATEAPP:   // nothing owns the dialog: it would stay behind the program's other windows
            // While a modal dialog is open over this one, this window is disabled and must not
            // take the activation from it.
            if (wParam && IsWindowEnabled(GetWindow())) SetActiveWindow(GetWindow());
            return FALSE;
    }
    return FALSE;
}
