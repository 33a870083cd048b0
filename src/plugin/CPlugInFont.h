// The font in which plug-ins write from top to bottom on a printer's page.
#pragma once
#include "api/CApiPrinterData.h"
#include "common/GdiHandles.h"

class CPlugInFont {
public:
    // The device mode, the face's name and the printer outlive the font. Styles are those of FontStyle.
    CPlugInFont(CApiPrinterData& printer, const DEVMODEW* pDevMode, const char* szFace, DWORD dwStyle, double fPoints)
        : m_pDevMode(pDevMode), m_szFace(szFace), m_fPoints(fPoints), m_dwStyle(dwStyle), m_printer(printer) {}
    virtual ~CPlugInFont() { Deselect(); }
    CPlugInFont(const CPlugInFont&) = delete;

    BOOL BuildLogFont(LOGFONTA* pFont) const;   // TRUE
    HGDIOBJ SelectIntoDC(HDC hdc);              // the font that was selected before
    void Deselect();                            // selects that one again

    static constexpr DWORD SwapBytes32(DWORD dwValue) {
        return dwValue << 24 | (dwValue & 0xFF00) << 8 | (dwValue >> 8 & 0xFF00) | dwValue >> 24;
    }
    static BYTE CodePageToCharSet(UINT uCodePage);   // DEFAULT_CHARSET for one that has none of its own

private:
    void Select(const LOGFONTA& font);

    HDC m_hdc = nullptr;
    HGDIOBJ m_hPrevious = nullptr;
    Font m_font;
    const DEVMODEW* m_pDevMode;
    const char* m_szFace;
    double m_fPoints;
    DWORD m_dwStyle;
    CApiPrinterData& m_printer;
};
