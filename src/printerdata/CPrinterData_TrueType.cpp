#include "modeldata/ModelTests.h"
#include "printerdata/CPrinterData.h"

namespace {
constexpr WORD SMALLEST_AREA = 2048;        // a smaller private area isn't the driver's
constexpr WORD VERSION_WITH_MARKER = 327;   // older main blocks have no bit for it: the area's last byte counts

// Remembers in a device mode that its TrueType option was corrected, so that what the user chooses afterwards stays.
class CTrueTypeMarker {
public:
    CTrueTypeMarker(DEVMODEW* pDevMode, PD_MAIN* pMain)
        : m_pMain(pMain),
          m_pLastByte(pMain->Header.wVersion < VERSION_WITH_MARKER
                          ? reinterpret_cast<BYTE*>(pDevMode) + pDevMode->dmSize + pDevMode->dmDriverExtra - 1
                          : nullptr) {}
    bool IsSet() const { return m_pLastByte ? *m_pLastByte != 0 : m_pMain->PrintFlags.bTrueTypeAdjusted; }
    void Set() {
        m_pMain->PrintFlags.bTrueTypeAdjusted = 1;
        if (m_pLastByte) *m_pLastByte = 1;
    }

private:
    PD_MAIN* m_pMain;
    BYTE* m_pLastByte;
};
}

void CPrinterData::AdjustTrueTypeOption(DEVMODEW* pDevMode, bool bMaySetOption) {
    const MD_BASE* pBase = GetModelHeader();
    const bool bBitmaps = IsBitmapTrueTypeModel(pBase);
    if (!bBitmaps && !IsColorTrueTypeModel(pBase)) return;
    PD_MAIN* pMain = pDevMode->dmDriverExtra >= SMALLEST_AREA ? GetMainPrivateDataFromDevMode(pDevMode) : nullptr;
    if (!pMain || pMain->Header.dwSize < offsetof(PD_MAIN, abReserved20)) return;

    if (!bBitmaps) {
        const PRINTER_SETUP* pSetup = GetPrinterSetup();
        if (!pSetup) return;
        if (pSetup->bPdlID != PDL_VPDL || pSetup->RasterFlags.bRasterMode) {
            pMain->PrintFlags.bTrueTypeAdjusted = 0;
            return;
        }
    }
    CTrueTypeMarker marker(pDevMode, pMain);
    if (!bMaySetOption || marker.IsSet()) return;
    pDevMode->dmTTOption = bBitmaps ? DMTT_BITMAP : DMTT_SUBDEV;
    if (!bBitmaps) pMain->PrintFlags.bNoDeviceFonts = 0;
    marker.Set();
}

void CPrinterData::AdjustUniversalTrueTypeOption(DEVMODEW* pDevMode) {
    if (pDevMode->dmTTOption != DMTT_DOWNLOAD && pDevMode->dmTTOption != DMTT_DOWNLOAD_OUTLINE) return;
    if (wcsstr(GetDriverName(), u"Universal") && !GetUniversalVelmoraDevice()) pDevMode->dmTTOption = DMTT_BITMAP;
}
