// The property sheet, as the controls on its pages see it. The slot order is shared with modules built apart: add, drop or move nothing.
#pragma once
#include "api/ApiForward.h"
#include "platform/base.h"

template<class Object>
class COwnedPtrArray;

class CApiUIManager {
public:
    virtual void* ScalarDeletingDestructor(unsigned nFlags) = 0;                                     // 0
    virtual void InitPropertyPage(HWND hwndPage, DWORD dwPageIndex, BYTE bPageMode) = 0;             // 1
    virtual void SetPageChanged() = 0;                                                               // 2
    virtual void UpdateCollections() = 0;                                                            // 3
    virtual void NotifyCollections(DWORD dwMessage, CApiCtrlSetCollection* pSender) = 0;             // 4
    virtual void ResetCollections() = 0;                                                             // 5
    virtual BOOL ValidatePages() = 0;                                                                // 6
    virtual BOOL ShowControlSetDialog(HWND hwndParent, DWORD dwGroupID) = 0;                         // 7
    virtual CApiPrinterData* GetPrinterData() = 0;                                                   // 8
    virtual ULONG_PTR GetPageIcon(DWORD dwPageIndex, DWORD dwSheetKind, BYTE* pbIsIconHandle) = 0;   // 9
    virtual HWND GetSheetWindow() = 0;                                                               // 10
    virtual void* GetReservedHandle1() = 0;                                                          // 11
    virtual HWND GetActivePageWindow() = 0;                                                          // 12
    virtual void* GetReservedHandle2() = 0;                                                          // 13
    virtual BYTE GetModuleFlag() = 0;                                                                // 14
    virtual void SetModuleFlag(BYTE bFlag) = 0;                                                      // 15
    virtual DWORD GetCurrentPageID() = 0;                                                            // 16
    virtual DWORD GetCurrentStdPageID() = 0;                                                         // 17
    virtual HWND GetCurrentPageReserved() = 0;                                                       // 18
    virtual HWND GetCurrentPageAboutButton() = 0;                                                    // 19
    virtual HWND GetCurrentPageReservedEx() = 0;                                                     // 20
    virtual HWND GetCurrentPageAboutButtonEx() = 0;                                                  // 21
    virtual BYTE IsRunningAbout() = 0;                                                               // 22
    virtual HANDLE GetPrinterHandle() = 0;                                                           // 23
    virtual DWORD GetMode() = 0;                                                                     // 24
    virtual void SetModuleFlag2(BYTE bFlag) = 0;                                                     // 25
    virtual BYTE GetPageModeFlag() = 0;                                                              // 26
    virtual DWORD GetCreateFlags() = 0;                                                              // 27
    virtual DWORD GetPageIndexFromID(LONG lPageID) = 0;                                              // 28
    virtual DWORD QueryControlSets(ULONG_PTR a, ULONG_PTR b, ULONG_PTR c) = 0;                       // 29
    virtual DWORD QueryControlSets2(ULONG_PTR a, ULONG_PTR b, ULONG_PTR c) = 0;                      // 30
    virtual void EnablePage(DWORD dwPage, BYTE bEnable) = 0;                                         // 31
    virtual DWORD GetCollectionCount() = 0;                                                          // 32
    virtual COwnedPtrArray<CApiCtrlSetCollection>* GetCollections() = 0;                             // 33
    virtual BYTE IsPrinterDataOwner() = 0;                                                           // 34
    virtual BYTE GetAutoConfigDone() = 0;                                                            // 35
    virtual void SetAutoConfigDone(BYTE bDone) = 0;                                                  // 36
protected:
    ~CApiUIManager() = default;
};
