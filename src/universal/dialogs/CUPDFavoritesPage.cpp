#include "universal/dialogs/CUPDFavoritesPage.h"
#include <algorithm>
#include <utility>
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "common/Languages.h"
#include "common/TypedText.h"
#include "universal/UniversalTexts.h"
#include "universal/search/DeviceList.h"

namespace {

constexpr WORD FOLDER_PICTURE = 199, PRINTER_PICTURE = 200, DRAGGED_PICTURE = 201;

// The search notes a device's address for its port. Once the printer has been set to the device, that is one.
bool IsPortKnown(CPrinterData& printer, const NetworkDevice& device) {
    const auto isUsed = [&](const NetworkDevice& recent) { return recent.port == device.port && IsSameDevice(recent, device); };
    return device.port != device.address || std::ranges::any_of(DeviceList::Load(printer, RECENT_DEVICES).Get(), isUsed);
}

}   // namespace

CUPDFavoritesPage::CUPDFavoritesPage(CPrinterData& printer, HMODULE hResource)
    : UniversalPage(printer, hResource, UniversalHelp::Favourites), m_favourites(printer) {}

void CUPDFavoritesPage::OnInitDialog() {
    SetDialogTexts({{IDC_TREE_HEADING, TEXT_FAVOURITES},
                    {IDC_NEW_FOLDER, TEXT_NEW_FOLDER},
                    {IDC_DELETE_ITEM, TEXT_DELETE},
                    {IDC_DETAILS, TEXT_DETAILS}});
    SetCaption(TEXT_SELECT_PRINTER);
    CreateToolTips({{IDC_NEW_FOLDER, TEXT_NEW_FOLDER_TIP}, {IDC_DELETE_ITEM, TEXT_DELETE_TIP}});
    OnEnter(IDC_NEW_FOLDER);
    OnEnter(IDC_DELETE_ITEM);
    AdjustLayout(IDD_FAVOURITES);

    const HWND hwndTree = GetControl(IDC_TREE);
    if (!IsRightToLeft() && IsWindowsVistaOrLater()) {
        const bool bEastAsian = IsLanguageAmong({LANG_JAPANESE, LANG_KOREAN, LANG_CHINESE_SIMPLIFIED, LANG_CHINESE_TRADITIONAL});
        m_hTreeFont = MakeFont(bEastAsian ? 11 : 10);
        SetFont(IDC_TREE, m_hTreeFont.get());
    }
    m_hImages = MakeImageList({20, 18}, {FOLDER_PICTURE, PRINTER_PICTURE}, RGB(0, 128, 128));
    SendMessageW(hwndTree, TVM_SETIMAGELIST, 0, reinterpret_cast<LPARAM>(m_hImages.get()));
    if (!m_favourites.Load()) DebugLogPrint("CUPDFavoritesPage::OnInitDialog() - favourites can't be read, and won't be saved\n");
    m_tree.Fill(hwndTree, GetPlainString(TEXT_FAVOURITES), m_favourites);
}

// ---- what the other pages and the dialog ask for -----------------------------------------------------------------------------------

void CUPDFavoritesPage::AddFavoritePrinter(const NamedDevice& printer) { m_tree.AddPrinter(printer); }

void CUPDFavoritesPage::SaveFavoriteTree() {
    const auto storedFolders = std::exchange(m_favourites.folders, m_tree.GetFolders());
    const auto storedPrinters = std::exchange(m_favourites.printers, m_tree.GetPrinters());
    if (storedFolders == m_favourites.folders && storedPrinters == m_favourites.printers) return;
    if (m_favourites.Save()) return;
    DebugLogPrint("CUPDFavoritesPage::SaveFavoriteTree() FAILED - %d\n", GetLastError());
    Tell(TEXT_FAVOURITES_NOT_SAVED, TEXT_FAVOURITES_CAPTION, MB_ICONERROR);
}

void CUPDFavoritesPage::Apply() {
    const NetworkDevice* const pDevice = m_tree.FindDevice(m_tree.GetSelected());
    if (pDevice) UseDevice(*pDevice, IsPortKnown(m_printer, *pDevice) ? DeviceAddress::Noted : DeviceAddress::Fresh);
}

// ---- what the user does --------------------------------------------------------------------------------------------------------------

void CUPDFavoritesPage::OnCommand(int nControl, UINT) {
    if (nControl == IDC_NEW_FOLDER) MakeFolder();
    if (nControl == IDC_DELETE_ITEM) DeleteSelected();
}

void CUPDFavoritesPage::OnNotify(NMHDR& notification) {
    if (notification.idFrom != IDC_TREE) return;
    switch (notification.code) {
        case TVN_SELCHANGED:
            return OnSelected();
        case TVN_KEYDOWN:
            return OnKey(reinterpret_cast<const NMTVKEYDOWN&>(notification).wVKey);
        case TVN_BEGINLABELEDIT:
            return OnEditBegins();
        case TVN_ENDLABELEDIT:
            return OnEditEnds(reinterpret_cast<const NMTVDISPINFOW&>(notification).item);
        case TVN_BEGINDRAG:
            return StartDrag(reinterpret_cast<const NMTREEVIEWW&>(notification).itemNew.hItem);
    }
}

INT_PTR CUPDFavoritesPage::OnOther(UINT uMessage, WPARAM wParam, LPARAM) {
    if (!m_pDrag) return FALSE;
    switch (uMessage) {
        case WM_MOUSEMOVE:
            m_pDrag->FollowPointer();
            return TRUE;
        case WM_TIMER:
            m_pDrag->OnTimer(wParam);
            return TRUE;
        case WM_LBUTTONUP:
            Drop();
            return TRUE;
        case WM_CAPTURECHANGED:   // another window took the pointer
            m_pDrag.reset();
            return TRUE;
    }
    return FALSE;
}

void CUPDFavoritesPage::OnSelected() {
    const HTREEITEM hItem = m_tree.GetSelected();
    const bool bChangeable = hItem && hItem != m_tree.GetRoot();
    const DWORD dwStyle = static_cast<DWORD>(GetWindowLongPtrW(GetControl(IDC_TREE), GWL_STYLE));
    SetWindowLongPtrW(GetControl(IDC_TREE), GWL_STYLE, bChangeable ? dwStyle | TVS_EDITLABELS : dwStyle & ~TVS_EDITLABELS);
    EnableControl(IDC_DELETE_ITEM, bChangeable);

    ClearDetails();
    if (const NetworkDevice* const pDevice = m_tree.FindDevice(hItem)) ShowDetails(*pDevice, u"", FirstLine::Port);
    UpdateOK();
}

void CUPDFavoritesPage::OnKey(WORD wKey) {
    if (wKey == VK_F2) EditLabel(m_tree.GetSelected());
    if (wKey == VK_DELETE) DeleteSelected();
}

void CUPDFavoritesPage::MakeFolder() {
    const HTREEITEM hFolder = m_tree.AddFolder(GetPlainString(TEXT_NEW_FOLDER));
    m_tree.Select(hFolder);
    SetFocus(m_tree.GetWindow());
    EditLabel(hFolder);
}

// ---- typing a label --------------------------------------------------------------------------------------------------------------------

void CUPDFavoritesPage::EditLabel(HTREEITEM hItem) { SendMessageW(m_tree.GetWindow(), TVM_EDITLABELW, 0, reinterpret_cast<LPARAM>(hItem)); }

void CUPDFavoritesPage::OnEditBegins() {
    constexpr WPARAM LONGEST_LABEL = 64;
    const auto hwndEdit = reinterpret_cast<HWND>(SendMessageW(m_tree.GetWindow(), TVM_GETEDITCONTROL, 0, 0));
    SendMessageW(hwndEdit, EM_SETLIMITTEXT, LONGEST_LABEL, 0);
    m_pTabKey = std::make_unique<KeyAction>(hwndEdit, VK_TAB, [this] { LeaveLabel(); });
    EnableControl(IDC_NEW_FOLDER, false);
    EnableControl(IDC_DELETE_ITEM, false);
}

void CUPDFavoritesPage::OnEditEnds(const TVITEMW& typed) {
    if (typed.pszText) TakeLabel(typed.hItem, typed.pszText);
    EnableControl(IDC_NEW_FOLDER, true);
    EnableControl(IDC_DELETE_ITEM, true);
}

void CUPDFavoritesPage::TakeLabel(HTREEITEM hItem, const std::u16string& typed) {
    if (typed.empty()) return Tell(TEXT_NAME_IS_MISSING, TEXT_FAVOURITES_CAPTION, MB_ICONERROR);
    const std::u16string name = TrimSpaces(typed, Spaces::Plain);
    if (!name.empty() && !m_tree.Rename(hItem, name)) Tell(TEXT_NAME_IS_TAKEN, TEXT_FAVOURITES_CAPTION, MB_ICONERROR);
}

void CUPDFavoritesPage::LeaveLabel() {
    SendMessageW(m_tree.GetWindow(), TVM_ENDEDITLABELNOW, FALSE, 0);   // the label is taken
    SendMessageW(GetDialog(), WM_NEXTDLGCTL, GetKeyState(VK_SHIFT) < 0, FALSE);
}

// ---- dragging a printer ----------------------------------------------------------------------------------------------------------------

void CUPDFavoritesPage::StartDrag(HTREEITEM hItem) {
    if (!m_tree.FindDevice(hItem)) return;   // folders stay where they are
    ImageList hPicture = MakeImageList({75, 73}, {DRAGGED_PICTURE}, RGB(255, 255, 255));
    m_pDrag = std::make_unique<FavouriteDrag>(GetWindow(), m_tree, hItem, std::move(hPicture));
}

void CUPDFavoritesPage::Drop() {
    const HTREEITEM hPrinter = m_pDrag->GetPrinter(), hFolder = m_pDrag->FindTarget();
    m_pDrag.reset();
    if (!m_tree.FindDevice(hPrinter)) return;   // deleted meanwhile
    if (hFolder && hFolder != m_tree.GetFolder(hPrinter) && !m_tree.Move(hPrinter, hFolder))
        Tell(TEXT_NAME_IS_TAKEN, TEXT_FAVOURITES_CAPTION, MB_ICONERROR);
}
