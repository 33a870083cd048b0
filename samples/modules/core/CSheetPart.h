// One part of a page of the property sheet: a window with what the derived class puts into it.
#pragma once
#include <optional>
#include "SheetRows.h"
#include "api/CApiControlSet.h"
#include "platform/windows.h"

class CMainControlSets;

LONG ScaleX(LONG nPixels);   // from 96 dots per inch to the screen's
LONG ScaleY(LONG nPixels);

class CSheetPart : public CApiControlSet {
public:
    CSheetPart(CMainControlSets& module, const SheetPage& page, LONG nOrder) : m_Module(module), m_page(page), m_nOrder(nOrder) {}
    virtual ~CSheetPart();
    CSheetPart(const CSheetPart&) = delete;

    virtual void Refresh() = 0;   // the settings may have changed

    // ---- where it belongs ----
    LONG GetOrder() override { return m_nOrder; }
    DWORD GetPageID() override { return m_page.dwPageID; }
    DWORD GetGroupID() override { return m_page.dwPageID; }   // by which the driver finds the tab's pictures
    const WCHAR* GetPageTitle() override { return u""; }   // the driver knows the titles of these pages
    ULONG_PTR GetTabIcon(BYTE* pbIsIconHandle) override;
    SIZE* GetDialogSize(SIZE* pSize) override { return GetLayoutSize(pSize); }
    void SetPosition(LONG x, LONG y) override { m_position = {x, y}; }
    void SetPage(DWORD dwPageIndex, DWORD dwSubPage) override { m_dwPageIndex = dwPageIndex, m_dwSubPage = dwSubPage; }
    DWORD GetPageIndex() override { return m_dwPageIndex; }
    DWORD GetSubPage() override { return m_dwSubPage; }

    // ---- what happens to it ----
    void Show(HWND hwndParent) override;
    void OnSetActive(DWORD) override { Refresh(); }
    BYTE OnKillActive(DWORD) override { return TRUE; }
    void OnReset() override {}   // the sheet forgets the settings that were changed
    BYTE OnApply() override { return TRUE; }
    void Enable() override { EnableWindow(m_hwnd, TRUE); }
    void Disable() override { EnableWindow(m_hwnd, FALSE); }

    // ---- what this module has no use for ----
    void EndDialog(BYTE) override {}
    BYTE HasPageFlag() override { return FALSE; }
    void SetPageMode(BYTE) override {}
    DWORD Query(ULONG_PTR, ULONG_PTR, ULONG_PTR) override { return NO_ANSWER; }
    DWORD Query2(ULONG_PTR, ULONG_PTR, ULONG_PTR) override { return NO_ANSWER; }

protected:
    static constexpr DWORD NO_ANSWER = 0xFFFFFFFF;

    virtual void MakeControls() {}
    virtual std::optional<LRESULT> OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) = 0;   // nothing: treated as usual
    virtual SIZE GetWindowSize(HWND hwndParent);                                                 // its layout size, or more

    Settings GetSettings() const;
    HWND GetWindow() const { return m_hwnd; }
    HFONT GetFont() const;   // the page's
    POINT GetPosition() const { return m_position; }

    CMainControlSets& m_Module;
    const SheetPage& m_page;

private:
    static LRESULT Procedure(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam);

    const LONG m_nOrder;
    POINT m_position = {};
    DWORD m_dwPageIndex = 0, m_dwSubPage = 0;
    HWND m_hwnd = nullptr;
    WNDPROC m_pfnPrevious = nullptr;
};
