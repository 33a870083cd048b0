#include <algorithm>
#include <cstring>
#include "common/HostInfo.h"
#include "common/Secrets.h"
#include "modeldata/ModelIds.h"
#include "printerdata/CPrinterData.h"

BOOL CPrinterData::SavePdlSetting(BYTE) {
    auto* pSetting = AsWholeBlock<PD_PDLSETTING>(GetPrivateBlock(PD_ID_PDLSETTING, 0));
    if (!pSetting || !IsHostSettingsProgram()) return TRUE;
    SYSTEMTIME now;
    GetSystemTime(&now);
    pSetting->dwSaveDate = DWORD{now.wYear} << 16 | now.wMonth << 8 | now.wDay;
    pSetting->dwSaveTime = DWORD{now.wHour} << 24 | now.wMinute << 16 | now.wSecond << 8;
    if (IsThisClient()) return TRUE;
    SetUserReg("PdlSetting", pSetting, REG_BINARY, sizeof *pSetting);
    OverwritePrinterSetupPDL(pSetting);
    SavePdlPartOfSetup();
    return TRUE;
}

void CPrinterData::SavePdlPartOfSetup() {
    struct Part {
        DWORD dwFirst, dwEnd;
    };
    static constexpr Part PDL_PARTS[] = {
        {offsetof(PRINTER_SETUP, dwDeviceFlags), offsetof(PRINTER_SETUP, dwJobFlags)},
        {offsetof(PRINTER_SETUP, dwRasterFlags), offsetof(PRINTER_SETUP, szOldUserName)},
        {offsetof(PRINTER_SETUP, bPdlEntry), offsetof(PRINTER_SETUP, bRenderEntry)},
        {offsetof(PRINTER_SETUP, wPclxlOptions), offsetof(PRINTER_SETUP, wUnits)},
        {offsetof(PRINTER_SETUP, wPdfFlags), offsetof(PRINTER_SETUP, bUserLogin)},
        {offsetof(PRINTER_SETUP, dwSaveDate), offsetof(PRINTER_SETUP, bEmailNotify)},
        {offsetof(PRINTER_SETUP, wSaveFlags), offsetof(PRINTER_SETUP, bAutoDetectSiteServer)},
    };
    const PRINTER_SETUP* pCurrent = GetPrinterSetup();
    PRINTER_SETUP stored = {};
    DWORD cbStored = sizeof stored;
    if (!pCurrent || !GetPrinterRegData("Setup", &stored, &cbStored) || cbStored < offsetof(PRINTER_SETUP, dwDeviceFlags)) return;
    for (const Part& part : PDL_PARTS)
        std::memcpy(reinterpret_cast<BYTE*>(&stored) + part.dwFirst, reinterpret_cast<const BYTE*>(pCurrent) + part.dwFirst,
                    part.dwEnd - part.dwFirst);
    if (stored.bPdlID == PDL_VPDL) {
        constexpr DWORD ALL_OPTIONS = 0x1F;
        stored.PdlFlags.bSet = 1;
        stored.PdlFlags.nVpdlOptionA = stored.VpdlOptions.bVpdlOptionA ? ALL_OPTIONS : 0;
    }
    stored.dwSize = std::min(DWORD{stored.dwSize}, cbStored);
    SetPrinterRegData("Setup", REG_BINARY, &stored, cbStored);
    if (cbStored == sizeof stored) SetPrinterRegData("Setup_Copy", REG_BINARY, &stored, cbStored);   // completes a shorter one
    WipeMemory(&stored, sizeof stored);
}
