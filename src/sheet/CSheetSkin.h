// The look of the driver's sheets: vertical tabs with pictures on a ground of their own, and a tip for each tab.
#pragma once
#include "common/GdiHandles.h"
#include "dialogs/WindowSubclass.h"
#include "printerdata/CPrinterData.h"
#include "sheet/CTabTooltip.h"
#include "sheet/PageLayout.h"

class CSheetSkin {
public:
    CSheetSkin(HINSTANCE hInstance, CPrinterData& printerData, const std::vector<SheetPage>& pages);

    void Attach(HWND hwndSheet);   // once, when the first page of the sheet opens

private:
    void ArrangeTabs(HWND hwndSheet, HWND hwndTabs);
    void BuildSheetBackground();
    void PaintGround(HDC hdc, HWND hwndTarget) const;
    void DrawPicture(HDC hdc, WORD wPicture, HMODULE hModule, const RECT& target) const;

    void OnDrawTabItem(const DRAWITEMSTRUCT& item);
    void DrawTabGround(const DRAWITEMSTRUCT& item) const;
    LONG DrawTabIcon(HDC hdc, const RECT& tab, DWORD dwIcon) const;   // its width; 0 without one
    void DrawTabTitle(const DRAWITEMSTRUCT& item, RECT text, const WCHAR* szTitle, bool bIcon) const;

    static LRESULT SheetSubclassProc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam);
    static LRESULT TabSubclassProc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam);

    const HINSTANCE m_hInstance;
    CPrinterData& m_PrinterData;
    const std::vector<SheetPage>& m_pages;   // made after this object
    CTabTooltip m_Tooltip;

    Bitmap m_hGround;   // of the whole sheet: what lies behind its tabs and around its pages
    MemoryDC m_hdcGround;
    SIZE m_ground{};
    WindowSubclass m_Sheet, m_Tabs;   // last, so that the windows are let go first
};
