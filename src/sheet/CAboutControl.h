// The About control beside the sheet's OK and Cancel: the maker's logo, or a plain button for partner brands.
#pragma once
#include "dialogs/CMaskedBitmap.h"
#include "dialogs/DialogFont.h"
#include "dialogs/WindowSubclass.h"
#include "printerdata/CPrinterData.h"

class CAboutControl {
public:
    CAboutControl(HINSTANCE hInstance, CPrinterData& printerData) : m_hInstance(hInstance), m_PrinterData(printerData) {}

    void Create(HWND hwndSheet);   // once; gives the sheet's buttons the same font
    HWND GetWindow() const { return m_hwnd; }
    void Show(bool bVisible) const;

private:
    struct Place {
        int x, y, cx, cy;
    };
    bool IsLogo() const;
    void CreateButton(HWND hwndSheet, const RECT& cancel, int x);
    void CreateLogo(HWND hwndSheet, const RECT& cancel, int x);
    HWND CreateControl(HWND hwndSheet, const WCHAR* szClass, const WCHAR* szText, DWORD dwStyle, const Place& place) const;
    std::u16string GetCaption() const;

    static LRESULT AboutControlSubclassProc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam);
    void PaintLogo() const;

    const HINSTANCE m_hInstance;
    CPrinterData& m_PrinterData;
    HWND m_hwnd = nullptr;
    Font m_hFont;
    CMaskedBitmap m_Logo;
    WindowSubclass m_LogoWindow;
};
