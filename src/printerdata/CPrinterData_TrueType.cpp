#include "modeldata/ModelTests.h"
#include "printerdata/CPrinterData.h"

namespace {
// Remembers in a device mode that its TrueType option was corrected, so that what the user chooses afterwards stays.
class CTrueTypeMarker {
public:
    template<class DevMode>
    explicit CTrueTypeMarker(DevMode* pDevMode) {
        constexpr DWORD SMALLEST_AREA = 2048;   // a smaller private area isn't the driver's
        const PrivateBlockChain chain(pDevMode);
        PD_HEADER* pMain = chain.Find(PD_ID_MAIN, 0);   // may be shorter than now: the flags lie at the same place in all versions
        if (!pMain || pMain->dwSize < offsetof(PD_MAIN, abReserved20) || chain.GetAreaSize() < SMALLEST_AREA) return;
        m_pMain = reinterpret_cast<PD_MAIN*>(pMain);
        if (pMain->wVersion < PD_FIRST_TRUETYPE_MARK) m_pLastByte = chain.GetArea() + chain.GetAreaSize() - 1;
    }
    explicit operator bool() const { return m_pMain; }
    PD_MAIN* operator->() const { return m_pMain; }

    bool IsSet() const { return m_pLastByte ? *m_pLastByte != 0 : m_pMain->PrintFlags.bTrueTypeAdjusted; }
    void Set() {
        m_pMain->PrintFlags.bTrueTypeAdjusted = 1;
        if (m_pLastByte) *m_pLastByte = 1;
    }

private:
    PD_MAIN* m_pMain = nullptr;
    BYTE* m_pLastByte = nullptr;   // counts in main blocks that don't have the flag yet
};
}

template<class DevMode>
void CPrinterData::AdjustTrueTypeOption(DevMode* pDevMode, bool bMaySetOption) {
    const MD_BASE* pBase = GetModelHeader();
    const bool bBitmaps = IsBitmapTrueTypeModel(pBase);
    if (!bBitmaps && !IsColorTrueTypeModel(pBase)) return;
    CTrueTypeMarker marker(pDevMode);
    if (!marker) return;

    if (!bBitmaps) {
        const PRINTER_SETUP* pSetup = ViewPrinterSetup();
        if (!pSetup) return;
        if (!IsVectorVpdl(pSetup)) {
            marker->PrintFlags.bTrueTypeAdjusted = 0;
            return;
        }
    }
    if (!bMaySetOption || marker.IsSet()) return;
    pDevMode->dmTTOption = bBitmaps ? DMTT_BITMAP : DMTT_SUBDEV;
    if (!bBitmaps) marker->PrintFlags.bNoDeviceFonts = 0;
    marker.Set();
}
template void CPrinterData::AdjustTrueTypeOption(DEVMODEW*, bool);
template void CPrinterData::AdjustTrueTypeOption(DEVMODEA*, bool);

bool CPrinterData::IsTrueTypeOptionAdjusted(DEVMODEW* pDevMode) {
    const CTrueTypeMarker marker(pDevMode);
    return marker && marker.IsSet();
}

void CPrinterData::SetTrueTypeOptionAdjusted(DEVMODEW* pDevMode) {
    if (CTrueTypeMarker marker(pDevMode); marker) marker.Set();
}

void CPrinterData::AdjustUniversalTrueTypeOption(DEVMODEW* pDevMode) {
    if (pDevMode->dmTTOption != DMTT_DOWNLOAD && pDevMode->dmTTOption != DMTT_DOWNLOAD_OUTLINE) return;
    if (IsUniversalDriverName(GetDriverName()) && !GetUniversalVelmoraDevice()) pDevMode->dmTTOption = DMTT_BITMAP;
}
