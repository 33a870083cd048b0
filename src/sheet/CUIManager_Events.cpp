/*
 * Hands the events of a page to its control sets and lets a refusal keep the sheet where it is.
 * Activation notes the current page and windows, which the later events and the modules' questions
 * rely on, and backs up the colour data that a reset brings back. Two ways lead to further
 * windows: the About control's command, with the page disabled meanwhile, and the dialog for one
 * group of control sets.
 */
#include <algorithm>
#include "common/DebugLog.h"
#include "dialogs/CommonTexts.h"
#include "printerdata/PrinterTexts.h"
#include "sheet/CControlSetDialog.h"
#include "sheet/CUIManager.h"
#include "sheet/ColorData.h"
#include "sheet/SheetHelp.h"

namespace {

// Notifications that modules know; of all others they are told that something happened.
constexpr DWORD KNOWN_ON_ACTIVATE[] = {5126, 1016, 1017, 1009, 30000};
constexpr DWORD KNOWN_ON_KILL[] = {5126, 1009};

// The list depends on the event: 1016 reaches the control sets as 1016 on activation, but as 0
// when the page is left.
template<SIZE_T nCodes>
DWORD GetKnownCode(DWORD dwCode, const DWORD (&known)[nCodes]) {
    return std::ranges::find(known, dwCode) == std::end(known) ? 0 : dwCode;
}

// The control-set dialog's template is English.
void ShowDialogTexts(HWND hwndDialog, CPrinterData& printerData) {
    constexpr WORD ADVANCED = 6006;
    // A text that comes back empty leaves the one from the template in place.
    for (const auto& [hwnd, wString] :
         {std::pair(hwndDialog, ADVANCED), {GetDlgItem(hwndDialog, IDOK), TEXT_OK}, {GetDlgItem(hwndDialog, IDCANCEL), TEXT_CANCEL}})
        if (const std::u16string text = GetPrinterText(printerData, wString); !text.empty()) SetWindowTextW(hwnd, text.c_str());
}

void ShowFailedPage(HWND hwndSheet, CPrinterData& printerData, const WCHAR* szTitle) {
    constexpr WORD PAGE_FAILED = 6668;   // with the page's title
    WCHAR szText[500];
    FormatW(szText, std::size(szText), GetPrinterText(printerData, PAGE_FAILED).c_str(), szTitle);
    MessageBoxW(hwndSheet, szText, szTitle, MB_ICONEXCLAMATION | GetMessageReading(printerData.GetDialogLanguage()));
}

using PFN_RUNABOUT = void (*)(HWND hwndPage, PD_MAIN* pMain, CApiCtrlSetCollection* pMainControlSets, HMODULE hModule);

}   // namespace

void CUIManager::OnPageActivate(HWND hwndSheet, HWND hwndPage, DWORD dwPageIndex, DWORD dwCode) {
    // Noted before the control sets are called, since they may ask the manager for the current
    // page or its window from within OnSetActive.
    m_hwndSheet = hwndSheet;
    m_hwndCurrentPage = m_hwndActive = hwndPage;
    m_dwCurrentPage = dwPageIndex;
    for (CApiControlSet* pControlSet : GetControlSetsOf(dwPageIndex)) pControlSet->OnSetActive(GetKnownCode(dwCode, KNOWN_ON_ACTIVATE));
    m_hwndActive = hwndPage;   // a control set may have shown a dialog
    // Runs at each activation, but a whole backup that exists already is kept, so moving between
    // pages doesn't replace it.
    BackupColorData(m_PrinterData);
    m_About.Show(true);
}

BYTE CUIManager::OnPageKillActive(DWORD dwPageIndex, DWORD dwCode) {
    const auto mayLeave = [&](CApiControlSet* p) { return p->OnKillActive(GetKnownCode(dwCode, KNOWN_ON_KILL)) != 0; };
    // Stops at the first refusal: control sets before it have been told that the page is left,
    // those after it haven't. A page without control sets can always be left.
    if (!std::ranges::all_of(GetControlSetsOf(dwPageIndex), mayLeave)) return FALSE;
    const SheetPage* pPage = GetPage(dwPageIndex);
    if (pPage && pPage->dwPageID == ABOUT_PAGE_ID) m_About.Show(false);
    return TRUE;
}

// A control set that refuses says why; for one that fails the driver does.
BYTE CUIManager::OnPageApply(DWORD dwPageIndex) try {
    // Control sets before the one that refuses or throws have applied their settings already;
    // nothing here takes that back.
    return std::ranges::all_of(GetControlSetsOf(dwPageIndex), [](CApiControlSet* p) { return p->OnApply() != 0; });
} catch (...) {
    DebugLogPrint(" *** CUIManager::OnPageApply(): page %d failed\n", dwPageIndex);
    const SheetPage* pPage = GetPage(dwPageIndex);
    if (pPage) ShowFailedPage(m_hwndSheet, m_PrinterData, pPage->szTitle);
    return FALSE;
}

void CUIManager::OnPageReset(DWORD dwPageIndex) {
    for (CApiControlSet* pControlSet : GetControlSetsOf(dwPageIndex)) pControlSet->OnReset();
    // After the control sets, so that the backup has the last word over what they may store in
    // OnReset.
    RestoreColorData(m_PrinterData);
}

void CUIManager::OnHelp(DWORD dwPageIndex) {
    const SheetPage* pPage = GetPage(dwPageIndex);
    ShowSheetHelp(m_PrinterData, pPage ? pPage->dwPageID : 0, m_modules.AreLight());
}

// ---- commands ------------------------------------------------------------------------------------------------------------------------
void CUIManager::ProcessCommand(HWND hwndPage, HWND hwndControl) {
    // The About control has no window until a page was set up. Without the test for null, a
    // command that comes without a control would match it.
    if (!hwndControl || hwndControl != m_About.GetWindow()) return;
    // Kept, so that the page enabled afterwards is the one that was disabled, even if
    // m_dwCurrentPage changes while About runs.
    const DWORD dwPage = m_dwCurrentPage;
    m_bRunningAbout = TRUE;
    EnablePage(dwPage, FALSE);
    CallModule([&] { RunAbout(hwndPage); });
    EnablePage(dwPage, TRUE);
    m_bRunningAbout = FALSE;
}

void CUIManager::RunAbout(HWND hwndPage) {
    CModuleMgr* const pModuleMgr = m_PrinterData.GetModuleMgr();
    // Finds the module only if it is loaded already, and adds no reference that would have to be
    // given back.
    const HMODULE hModule = pModuleMgr ? GetModuleHandleW(pModuleMgr->GetModNameW(CORE_MODULE)) : nullptr;
    const auto pfnGetClass = FindExport<PFN_GETCLASS>(hModule, "GetClass");
    if (!pfnGetClass) {
        DebugLogPrint("CUIManager::RunAbout(): Could not get GetClass() address!\n");
        return;
    }
    const ApiPtr<CApiCtrlSetCollection> pMainControlSets(
        static_cast<CApiCtrlSetCollection*>(pfnGetClass("CMainControlSets", MODULE_INTERFACE_VERSION)));
    const auto pfnRunAbout = FindExport<PFN_RUNABOUT>(hModule, "RunAbout");
    if (!pMainControlSets || !pfnRunAbout) return;
    // The module's function gets the collection ready for use, so the manager and the settings are
    // set before the call. The collection itself lives only until this method returns.
    pMainControlSets->SetUIManager(this);
    pMainControlSets->SetPrinterData(&m_PrinterData);
    pfnRunAbout(hwndPage, m_PrinterData.GetMainPrivateData(), pMainControlSets.get(), hModule);
}

BOOL CUIManager::ShowControlSetDialog(HWND hwndParent, DWORD dwGroupID) {
    // The search works by halves and needs inDialogs sorted by group ID. Among groups 3, 5, 5, 8,
    // asking for 5 gives the middle two; an unknown group gives an empty range.
    const auto group = std::ranges::equal_range(m_controlSets.inDialogs, dwGroupID, {}, [](CApiControlSet* p) { return p->GetGroupID(); });
    // Put back once the dialog is closed, so that modules asking for the active window get the
    // earlier one again.
    const HWND hwndBefore = m_hwndActive;
    const auto opened = [this](HWND hwndDialog) {
        m_hwndActive = hwndDialog;
        ShowDialogTexts(hwndDialog, m_PrinterData);
    };
    const bool bShown = CControlSetDialog(m_hInstance, group, opened).Run(hwndParent);
    m_hwndActive = hwndBefore;
    return bShown;
}
