#include <cstring>
#include "api/Exports.h"
#include "common/DebugLog.h"
#include "constraint/SettingsGate.h"
#include "entry/InstallationRecords.h"
#include "entry/PrinterDataHolder.h"
#include "modeldata/ModelTests.h"
#include "printerdata/PublicFields.h"

namespace {

constexpr LONG FULL_SIZE = DEVMODEW_FULL_SIZE;

BOOL Refuse(DWORD dwError) {
    SetLastError(dwError);
    return FALSE;
}

BOOL AskForRoom(LONG* pcbNeeded, LONG cbDevMode) {
    *pcbNeeded = cbDevMode;
    return Refuse(ERROR_INSUFFICIENT_BUFFER);
}

// Settings that hold defaults for what couldn't be read would be stored in place of the user's.
bool IsReadWhole(PrinterDataHolder& printerData) { return printerData->IsReadWhole() || Refuse(ERROR_INVALID_DATA); }

// The spooler may ask before anybody has used the printer: the driver then registers its modules first.
bool Bind(PrinterDataHolder& printerData, const WCHAR* szPrinterName) {
    if (!printerData) return Refuse(ERROR_NOT_ENOUGH_MEMORY);
    SetLastError(ERROR_SUCCESS);
    if (!printerData->ZqSetup(nullptr, szPrinterName, DRIVER_PLATFORM, TRUE, TRUE, nullptr))
        return Refuse(GetLastError() ? GetLastError() : ERROR_INVALID_PRINTER_NAME);
    EnsureDriverInstalled(*printerData.Get());
    printerData->GetDevModeW();
    if (!IsReadWhole(printerData)) return false;
    printerData->FreeDevModeW();   // the user's own: what a document doesn't say is as the printer's default has it
    return true;
}

BOOL Process(PrinterDataHolder& printerData, DEVMODEW* pDevIn, DEVMODEW* pDevOut, DWORD cbOut) {
    const DWORD dwMode = DM_OUT_BUFFER | (pDevIn ? DM_IN_BUFFER : 0);
    if (!printerData->ProcessDevMode(pDevIn, pDevOut, cbOut, dwMode, FALSE)) return Refuse(ERROR_INVALID_DATA);
    return IsReadWhole(printerData);
}

BOOL Convert(const WCHAR* szPrinterName, DEVMODEW* pDevIn, DEVMODEW* pDevOut, LONG* pcbNeeded) {
    DebugLogPrint("DrvConvertDevMode(): fMode = CDM_CONVERT\n");
    if (!pDevOut || *pcbNeeded < FULL_SIZE || GetDevModeSize(pDevOut) != DEVMODEW_FULL_SIZE) return AskForRoom(pcbNeeded, FULL_SIZE);
    PrinterDataHolder printerData;
    if (!Bind(printerData, szPrinterName)) return FALSE;
    DWORD cbDevMode = *pcbNeeded;
    const DWORD dwError = printerData->ZqCDMConvertDevMode(pDevIn, pDevOut, &cbDevMode);
    *pcbNeeded = static_cast<LONG>(cbDevMode);
    if (dwError != ERROR_SUCCESS) {
        DebugLogPrint("ZqCDMConvertDevMode(): ERROR - %d\n", dwError);
        return Refuse(dwError);
    }
    // The output is still empty when there was nothing private to convert; the public part counts all the same.
    if (!HasConvertibleBlocks(pDevIn)) return Process(printerData, pDevIn, pDevOut, cbDevMode);
    MakeValid(*printerData.Get(), *pDevOut);
    return IsReadWhole(printerData);
}

BOOL ConvertToAnySize(const WCHAR* szPrinterName, DEVMODEW* pDevIn, DEVMODEW* pDevOut, LONG* pcbNeeded) {
    DebugLogPrint("DrvConvertDevMode(): fMode = CDM_CONVERT351\n");
    PrinterDataHolder printerData;
    if (!Bind(printerData, szPrinterName)) return FALSE;
    const LONG cbDefault = static_cast<LONG>(printerData->GetDefaultDevModeSize());
    if (!cbDefault) return Refuse(ERROR_INVALID_DATA);
    if (!pDevOut || *pcbNeeded < cbDefault) return AskForRoom(pcbNeeded, cbDefault);
    return Process(printerData, pDevIn, pDevOut, static_cast<DWORD>(*pcbNeeded));
}

// What an administrator stored as the printer's factory settings, in today's layout. FALSE: there is nothing that could be used.
BOOL WriteStoredDefault(PrinterDataHolder& printerData, DEVMODEW* pDevOut) {
    const std::vector<BYTE> stored =
        printerData->ConvertStoredDevMode(printerData->ReadPrinterValue("QZP_0000_Default DevMode").Take().value_or(std::vector<BYTE>()));
    if (stored.size() != DEVMODEW_FULL_SIZE) return FALSE;
    std::memcpy(pDevOut, stored.data(), stored.size());
    CorrectPublicFields(*pDevOut);
    pDevOut->dmTTOption = IsBitmapFontLanguage(printerData->GetUILanguage()) ? DMTT_BITMAP : DMTT_DOWNLOAD;
    return TRUE;
}

BOOL GetDriverDefault(const WCHAR* szPrinterName, DEVMODEW* pDevOut, LONG* pcbNeeded) {
    DebugLogPrint("DrvConvertDevMode(): fMode = CDM_DRIVER_DEFAULT\n");
    if (!pDevOut || *pcbNeeded < FULL_SIZE) {
        DebugLogPrint("DrvConvertDevMode():CDM_DRIVER_DEFAULT - buffer size check");
        return AskForRoom(pcbNeeded, FULL_SIZE);
    }
    DebugLogPrint("DrvConvertDevMode():CDM_DRIVER_DEFAULT - The buffer is large enough\n");
    PrinterDataHolder printerData;
    if (!Bind(printerData, szPrinterName)) return FALSE;
    if (!WriteStoredDefault(printerData, pDevOut)) {
        printerData->FreeDevModeW();   // it may be the user's own: the default is made where there is none
        if (!printerData->CreateDefaultDevMode() || !Process(printerData, nullptr, pDevOut, DEVMODEW_FULL_SIZE))
            return Refuse(ERROR_INVALID_DATA);
    }
    MakeValid(*printerData.Get(), *pDevOut);   // also what was stored before the printer changed
    if (!IsReadWhole(printerData)) return FALSE;
    SetLastError(ERROR_SUCCESS);
    return TRUE;
}

}   // namespace

BOOL DrvConvertDevMode(WCHAR* szPrinterName, DEVMODEW* pDevIn, DEVMODEW* pDevOut, LONG* pcbNeeded, DWORD dwMode) try {
    const CTraceScope trace("ZqNtUI.dll: DrvConvertDevMode", " fMode = %d", dwMode);
    if (!pcbNeeded) {
        DebugLogPrint("DrvConvertDevMode() - pcbNeeded is NULL!!!\n");
        return Refuse(ERROR_INVALID_PARAMETER);
    }
    switch (dwMode) {
        case CDM_CONVERT:
            return Convert(szPrinterName, pDevIn, pDevOut, pcbNeeded);
        case CDM_CONVERT351:
            return ConvertToAnySize(szPrinterName, pDevIn, pDevOut, pcbNeeded);
        case CDM_DRIVER_DEFAULT:
            return GetDriverDefault(szPrinterName, pDevOut, pcbNeeded);
    }
    return Refuse(ERROR_INVALID_PARAMETER);
} catch (...) { return Refuse(ERROR_NOT_ENOUGH_MEMORY); }
