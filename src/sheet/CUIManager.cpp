/*
 * Makes the pages of a sheet from the control sets of its modules, and answers what the modules
 * ask about them. CreateUI has to run first, since the lookups by page index read the pages and
 * the sorted control sets that it leaves. Questions go from one control set to the next until one
 * answers; news goes to the collections, through CallModule.
 */
#include "sheet/CUIManager.h"
#include <algorithm>
#include "common/DebugLog.h"
#include "platform/driver.h"

namespace {
constexpr DWORD WIDE_MODE = 2;   // what modules are told of a manager that works with wide texts
constexpr DWORD NO_ANSWER = 0xFFFFFFFF;
constexpr DWORD OTHER_PAGE = 9999;
constexpr DWORD FIRST_OTHER_PAGE = 6000;
}

// The skin gets a reference to m_pages while it is still empty. CreateUI later assigns to that
// same vector, so the skin sees the pages without being told.
CUIManager::CUIManager(HINSTANCE hInstance, CPrinterData& printerData)
    : m_hInstance(hInstance),
      m_PrinterData(printerData),
      m_OverlayClass(hInstance),
      m_modules(printerData, *this),
      m_Skin(hInstance, printerData, m_pages),
      m_About(hInstance, printerData) {}

DWORD CUIManager::GetMode() { return WIDE_MODE; }

// ---- pages -----------------------------------------------------------------------------------------------------------------------
BOOL CUIManager::CreateUI(DWORD dwSheetKind) {
    const CTraceScope trace("CUIManager::CreateUI");
    m_dwSheetKind = dwSheetKind;
    if (!m_modules.Load(dwSheetKind)) return FALSE;
    m_controlSets = SortControlSets(m_modules.GetControlSets());
    m_pages = LayoutPages(m_controlSets.onPages);
    // The navigator of a page has only its SheetPage at hand and reaches TurnSubPage through this
    // pointer.
    for (SheetPage& page : m_pages) page.pManager = this;
    FindPageTitles();
    return TRUE;
}

void CUIManager::FindPageTitles() {
    for (SheetPage& page : m_pages) {
        WCHAR szTitle[400] = {};
        // A negative result means that the printer's texts have no title for this page ID. Then
        // the control sets of the page are asked for their own; when several have one, the last in
        // the list wins.
        if (m_PrinterData.GetString(static_cast<WORD>(page.dwPageID), szTitle, std::size(szTitle), nullptr, FALSE, FALSE) < 0)
            for (CApiControlSet* pControlSet : m_controlSets.onPages)
                if (const WCHAR* szOwn = pControlSet->GetPageTitle(); szOwn && *szOwn && pControlSet->GetPageID() == page.dwPageID)
                    StringCchCopyW(szTitle, std::size(szTitle), szOwn);
        StringCchCopyW(page.szTitle, std::size(page.szTitle), szTitle);   // cut when it must be
    }
}

// Searches only the control sets on pages, never those in dialogs, and keeps their order. An index
// without control sets gives an empty list, which callers can loop over as it is.
std::vector<CApiControlSet*> CUIManager::GetControlSetsOf(DWORD dwPageIndex) {
    std::vector<CApiControlSet*> found;
    std::ranges::copy_if(m_controlSets.onPages, std::back_inserter(found), [&](auto* p) { return p->GetPageIndex() == dwPageIndex; });
    return found;
}

ULONG_PTR CUIManager::GetPageIcon(DWORD dwPageIndex, DWORD, BYTE* pbIsIconHandle) {
    // Cleared first, so that a page without control sets answers 0 with a flag that fits.
    // Otherwise the first control set of the page decides.
    if (pbIsIconHandle) *pbIsIconHandle = FALSE;
    const std::vector<CApiControlSet*> controlSets = GetControlSetsOf(dwPageIndex);
    return controlSets.empty() ? 0 : controlSets.front()->GetTabIcon(pbIsIconHandle);
}

DWORD CUIManager::GetPageIndexFromID(LONG lPageID) {
    const auto page = std::ranges::find(m_pages, static_cast<DWORD>(lPageID), &SheetPage::dwPageID);
    return page == m_pages.end() ? NO_ANSWER : static_cast<DWORD>(page - m_pages.begin());
}

DWORD CUIManager::GetCurrentPageID() {
    const SheetPage* pPage = GetPage(m_dwCurrentPage);
    // Pages that modules bring are numbered by their place in the sheet: the one at index 2 is
    // 6002. An index beyond the pages is answered the same way.
    return pPage && (IsStandardPage(pPage->dwPageID) || pPage->dwPageID == ABOUT_PAGE_ID) ? pPage->dwPageID
                                                                                          : FIRST_OTHER_PAGE + m_dwCurrentPage;
}

DWORD CUIManager::GetCurrentStdPageID() {
    const SheetPage* pPage = GetPage(m_dwCurrentPage);
    return pPage && IsStandardPage(pPage->dwPageID) ? pPage->dwPageID : OTHER_PAGE;
}

void CUIManager::SetPageChanged() {
    // Posted, so the module that calls isn't held up while the sheet enables its Apply button.
    // Before a page has been activated there is no window to name, and nothing is sent.
    if (m_hwndSheet && m_hwndCurrentPage) PostMessageW(m_hwndSheet, PSM_CHANGED, reinterpret_cast<WPARAM>(m_hwndCurrentPage), 0);
}

void CUIManager::EnablePage(DWORD dwPage, BYTE bEnable) {
    for (CApiControlSet* pControlSet : m_modules.GetControlSets()) {
        const DWORD dwPageID = pControlSet->GetPageID();
        // dwPage may be a page index or a page ID, and a control set that fits either way is
        // switched. The index of one in a dialog isn't looked at; it is reached only when dwPage
        // is DIALOG_PAGE_ID itself.
        const bool bOnPage = dwPageID != DIALOG_PAGE_ID && pControlSet->GetPageIndex() == dwPage;
        if (!bOnPage && dwPageID != dwPage) continue;
        if (bEnable)
            pControlSet->Enable();
        else
            pControlSet->Disable();
    }
}

// ---- questions and news between modules ----------------------------------------------------------------------------------------------
template<class Ask>
DWORD CUIManager::GetFirstAnswer(Ask ask) {
    // Just 0xFFFFFFFF passes the question on. 0 is an answer like others and ends the search, so
    // the order of the control sets matters.
    for (CApiControlSet* pControlSet : m_modules.GetControlSets())
        if (const DWORD dwAnswer = ask(pControlSet); dwAnswer != NO_ANSWER) return dwAnswer;
    return NO_ANSWER;
}

DWORD CUIManager::QueryControlSets(ULONG_PTR a, ULONG_PTR b, ULONG_PTR c) {
    return GetFirstAnswer([&](CApiControlSet* p) { return p->Query(a, b, c); });
}
DWORD CUIManager::QueryControlSets2(ULONG_PTR a, ULONG_PTR b, ULONG_PTR c) {
    return GetFirstAnswer([&](CApiControlSet* p) { return p->Query2(a, b, c); });
}

void CUIManager::UpdateCollections() {
    for (LONG i = 0; i < m_modules.GetCollections().GetCount(); ++i) {
        // Each collection hears of the changed settings and ends its update before the next one
        // has its turn.
        CApiCtrlSetCollection* const pCollection = m_modules.GetCollections()[i];
        CallModule([&] { pCollection->DevModeChanged(&m_PrinterData); });
        CallModule([&] { pCollection->EndUpdate(); });
    }
}

void CUIManager::NotifyCollections(DWORD dwMessage, CApiCtrlSetCollection* pSender) {
    for (LONG i = 0; i < m_modules.GetCollections().GetCount(); ++i)
        if (CApiCtrlSetCollection* const pCollection = m_modules.GetCollections()[i]; pCollection != pSender)
            CallModule([&] { pCollection->Notify(dwMessage); });
}

void CUIManager::ResetCollections() {
    for (LONG i = 0; i < m_modules.GetCollections().GetCount(); ++i) CallModule([&] { m_modules.GetCollections()[i]->Reset(); });
}
