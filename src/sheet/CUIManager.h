// One open property sheet: its pages, made of the control sets that the printer's modules bring, and what the modules see of it.
// Works on the thread of its sheet; sheets of several threads share nothing.
#pragma once
#include <vector>
#include "sheet/CAboutControl.h"
#include "sheet/CSheetModules.h"
#include "sheet/CSheetSkin.h"
#include "sheet/OverlayWindow.h"
#include "sheet/PageLayout.h"

class CUIManager final : public CApiUIManager {
public:
    CUIManager(HINSTANCE hInstance, CPrinterData& printerData);   // the settings object must outlive the sheet

    BOOL CreateUI(DWORD dwSheetKind);   // loads the modules and lays out their pages; once, before the sheet opens
    std::vector<SheetPage>& GetPages() { return m_pages; }

    // ---- what the sheet tells its pages, by page index: CUIManager_Events.cpp ----
    void OnPageActivate(HWND hwndSheet, HWND hwndPage, DWORD dwPageIndex, DWORD dwCode);
    BYTE OnPageKillActive(DWORD dwPageIndex, DWORD dwCode);   // FALSE: the page can't be left yet
    BYTE OnPageApply(DWORD dwPageIndex);                      // FALSE: the sheet stays open at this page
    void OnPageReset(DWORD dwPageIndex);
    void OnHelp(DWORD dwPageIndex);
    void ProcessCommand(HWND hwndPage, HWND hwndControl);
    void TurnSubPage(SheetPage& page, int nStep);   // CUIManager_PageSetup.cpp

    // ---- what modules call ----
    void* ScalarDeletingDestructor(unsigned nFlags) override { return DestroyApiObject(this, nFlags); }
    void InitPropertyPage(HWND hwndPage, DWORD dwPageIndex, BYTE bPageMode) override;   // CUIManager_PageSetup.cpp
    BOOL ShowControlSetDialog(HWND hwndParent, DWORD dwGroupID) override;               // CUIManager_Events.cpp

    void SetPageChanged() override;
    void UpdateCollections() override;
    void NotifyCollections(DWORD dwMessage, CApiCtrlSetCollection* pSender) override;
    void ResetCollections() override;
    BOOL ValidatePages() override { return TRUE; }
    DWORD GetCollectionCount() override { return static_cast<DWORD>(m_modules.GetCollections().GetCount()); }
    COwnedPtrArray<CApiCtrlSetCollection>* GetCollections() override { return &m_modules.GetCollections(); }

    DWORD GetPageIndexFromID(LONG lPageID) override;
    ULONG_PTR GetPageIcon(DWORD dwPageIndex, DWORD dwSheetKind, BYTE* pbIsIconHandle) override;
    DWORD QueryControlSets(ULONG_PTR a, ULONG_PTR b, ULONG_PTR c) override;
    DWORD QueryControlSets2(ULONG_PTR a, ULONG_PTR b, ULONG_PTR c) override;
    void EnablePage(DWORD dwPage, BYTE bEnable) override;

    DWORD GetCurrentPageID() override;
    DWORD GetCurrentStdPageID() override;
    HWND GetCurrentPageReserved() override { return nullptr; }
    HWND GetCurrentPageReservedEx() override { return nullptr; }
    HWND GetCurrentPageAboutButton() override { return m_About.GetWindow(); }
    HWND GetCurrentPageAboutButtonEx() override { return m_About.GetWindow(); }

    CPrinterData* GetPrinterData() override { return &m_PrinterData; }
    BYTE IsPrinterDataOwner() override { return FALSE; }
    HANDLE GetPrinterHandle() override { return nullptr; }
    HWND GetSheetWindow() override { return m_hwndSheet; }
    HWND GetActivePageWindow() override { return m_hwndActive; }
    void* GetReservedHandle1() override { return nullptr; }
    void* GetReservedHandle2() override { return nullptr; }
    DWORD GetMode() override;
    DWORD GetCreateFlags() override { return m_dwSheetKind; }
    BYTE GetPageModeFlag() override { return m_bPageMode; }
    BYTE IsRunningAbout() override { return m_bRunningAbout; }
    BYTE GetModuleFlag() override { return m_bModuleFlag; }
    void SetModuleFlag(BYTE bFlag) override { m_bModuleFlag = bFlag; }
    void SetModuleFlag2(BYTE) override {}
    BYTE GetAutoConfigDone() override { return m_bAutoConfigDone; }
    void SetAutoConfigDone(BYTE bDone) override { m_bAutoConfigDone = bDone; }

private:
    void FindPageTitles();
    SheetPage* GetPage(DWORD dwPageIndex) { return dwPageIndex < m_pages.size() ? &m_pages[dwPageIndex] : nullptr; }
    std::vector<CApiControlSet*> GetControlSetsOf(DWORD dwPageIndex);
    template<class Ask>
    DWORD GetFirstAnswer(Ask ask);

    void OpenNavigator(SheetPage& page, HWND hwndPage);
    void ShowSubPage(const SheetPage& page);
    void RunAbout(HWND hwndPage);

    const HINSTANCE m_hInstance;
    CPrinterData& m_PrinterData;
    const OverlayWindowClass m_OverlayClass;
    CSheetModules m_modules;
    ControlSetOrder m_controlSets;
    std::vector<SheetPage> m_pages;
    CSheetSkin m_Skin;
    CAboutControl m_About;

    DWORD m_dwSheetKind = 0;
    DWORD m_dwCurrentPage = 0;
    HWND m_hwndSheet = nullptr;
    HWND m_hwndCurrentPage = nullptr;   // null while none is in front
    HWND m_hwndActive = nullptr;        // the sheet, a page, or the control-set dialog
    BYTE m_bPageMode = 0;
    BYTE m_bRunningAbout = 0;
    BYTE m_bModuleFlag = 0;
    BYTE m_bAutoConfigDone = 0;
};
