// Tells what the standard page behind a tab is for, while the pointer rests on the tab.
#pragma once
#include <array>
#include "printerdata/CPrinterData.h"
#include "sheet/PageLayout.h"

class CTabTooltip {
public:
    CTabTooltip(HINSTANCE hInstance, CPrinterData& printerData) : m_hInstance(hInstance), m_PrinterData(printerData) {}

    void SetTab(DWORD dwPageID, const RECT& tab);   // where the page's tab was drawn; other pages have no tip
    void UpdateTabTooltip(HWND hwndTabs, LONG y);

private:
    bool Create(HWND hwndTabs, LONG cxTip);

    const HINSTANCE m_hInstance;
    CPrinterData& m_PrinterData;
    HWND m_hwnd = nullptr;   // goes with the tabs
    std::array<RECT, LAST_STANDARD_PAGE_ID - FIRST_STANDARD_PAGE_ID + 1> m_tabs{};
};
