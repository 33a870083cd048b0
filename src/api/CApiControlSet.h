// One group of controls that a module puts on a page. The slot order is shared with modules built apart: add, drop or move nothing.
#pragma once
#include "api/ApiForward.h"
#include "platform/base.h"

// Joins a page's host and the module behind the controls through virtual calls alone; the class
// holds no state. The host asks for order, page and sizes, sets the position and page, and passes
// on showing, activation, reset and apply. Reserved slots return 0, so the slots after them keep
// their numbers and a module need not write them. The destructor is protected and not virtual: it
// takes no slot, and delete through this pointer doesn't compile.
class CApiControlSet {
public:
    virtual DWORD Reserved0() { return 0; }                            // 0
    virtual DWORD Reserved1() { return 0; }                            // 1
    virtual LONG GetOrder() = 0;                                       // 2
    virtual DWORD GetPageID() = 0;                                     // 3
    virtual DWORD GetGroupID() = 0;                                    // 4
    virtual const WCHAR* GetPageTitle() = 0;                           // 5
    virtual SIZE* GetLayoutSize(SIZE* pSize) = 0;                      // 6
    virtual SIZE* GetDialogSize(SIZE* pSize) = 0;                      // 7
    virtual void SetPosition(LONG x, LONG y) = 0;                      // 8
    virtual void SetPage(DWORD dwPageIndex, DWORD dwSubPage) = 0;      // 9
    virtual DWORD GetPageIndex() = 0;                                  // 10
    virtual DWORD GetSubPage() = 0;                                    // 11
    // The result is as wide as a pointer, so a handle fits on 64-bit Windows too. The byte behind
    // pbIsIconHandle tells how to read it, so look at both.
    virtual ULONG_PTR GetTabIcon(BYTE* pbIsIconHandle) = 0;            // 12
    virtual void EndDialog(BYTE bOK) = 0;                              // 13
    virtual DWORD Reserved14() { return 0; }                           // 14
    virtual void Show(HWND hwndParent) = 0;                            // 15
    virtual void OnSetActive(DWORD dwCode) = 0;                        // 16
    // Unlike OnSetActive this gives an answer, and it is one byte wide: an implementation that
    // returned a BOOL or nothing would no longer match callers built apart.
    virtual BYTE OnKillActive(DWORD dwCode) = 0;                       // 17
    virtual void OnReset() = 0;                                        // 18
    virtual BYTE OnApply() = 0;                                        // 19
    virtual DWORD Reserved20() { return 0; }                           // 20
    virtual DWORD Reserved21() { return 0; }                           // 21
    virtual DWORD Reserved22() { return 0; }                           // 22
    virtual DWORD Reserved23() { return 0; }                           // 23
    virtual BYTE HasPageFlag() = 0;                                    // 24
    virtual void SetPageMode(BYTE bPageMode) = 0;                      // 25
    virtual DWORD Reserved26() { return 0; }                           // 26
    virtual DWORD Query(ULONG_PTR a, ULONG_PTR b, ULONG_PTR c) = 0;    // 27
    virtual DWORD Query2(ULONG_PTR a, ULONG_PTR b, ULONG_PTR c) = 0;   // 28
    virtual DWORD Reserved29() { return 0; }                           // 29
    virtual DWORD Reserved30() { return 0; }                           // 30
    virtual void Enable() = 0;                                         // 31
    virtual void Disable() = 0;                                        // 32
protected:
    ~CApiControlSet() = default;
};
