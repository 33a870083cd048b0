// The functions that the spooler, the property-sheet host and applications find in the module by name.
#pragma once
#include "api/ApiForward.h"
#include "platform/driver.h"

EXPORTED BOOL DllMain(HMODULE hModule, DWORD dwReason, void* pReserved);

// ---- settings ---------------------------------------------------------------------------------------------------------------
EXPORTED LONG DrvDocumentPropertySheets(PROPSHEETUI_INFO* pInfo, LPARAM lParam);
EXPORTED LONG DrvDevicePropertySheets(PROPSHEETUI_INFO* pInfo, LPARAM lParam);
EXPORTED BOOL DrvConvertDevMode(WCHAR* szPrinterName, DEVMODEW* pDevIn, DEVMODEW* pDevOut, LONG* pcbNeeded, DWORD dwMode);
EXPORTED DWORD DrvDeviceCapabilities(HANDLE hPrinter, WCHAR* szDeviceName, WORD wCapability, void* pOutput, DEVMODEW* pDevMode);

// ---- jobs -------------------------------------------------------------------------------------------------------------------
EXPORTED BOOL DevQueryPrintEx(DEVQUERYPRINT_INFO* pInfo);
EXPORTED INT DrvDocumentEvent(HANDLE hPrinter, HDC hdc, INT nEscape, ULONG cbIn, void* pIn, ULONG cbOut, void* pOut);
EXPORTED HRESULT MxdcGetPDEVAdjustment(HANDLE hPrinter, ULONG cbDevMode, const DEVMODEW* pDevMode, ULONG cbUnused, const void* pUnused,
                                       ULONG cbNotZero, PrintPropertiesCollection* pProperties);
// A program wants to know who prints, or on whose account. 0: nothing was to be asked; 2: the user doesn't say.
EXPORTED DWORD OnManageCodeDlgForCal(HANDLE hPrinter, CApiPrinterData* pPrinterData, char* szAccountCode);

// ---- printers and drivers that come, change and go ---------------------------------------------------------------------------
EXPORTED BOOL DrvPrinterEvent(WCHAR* szPrinterName, INT nEvent, DWORD dwFlags, LPARAM lParam);
EXPORTED BOOL DrvDriverEvent(DWORD dwEvent, DWORD dwLevel, BYTE* pDriverInfo, LPARAM lParam);
EXPORTED BOOL DrvUpgradePrinter(DWORD dwLevel, BYTE* pUpgradeInfo);

// ---- a printer's settings by option numbers: src/options/ ---------------------------------------------------------------------
class CDriverControl;
EXPORTED CDriverControl* OpenDriverControl(const WCHAR* szPrinterName, DWORD dwClientVersion);   // null: no such printer; so below
EXPORTED CDriverControl* OpenDriverControlByHandle(HANDLE hPrinter, DWORD dwClientVersion);
EXPORTED DWORD DestroyDriverControl(CDriverControl* pControl);
EXPORTED DWORD SetOption(CDriverControl* pControl, DWORD dwOptionID, void* pValue);   // 1: done
EXPORTED DWORD GetOption(CDriverControl* pControl, DWORD dwOptionID, void* pValue);
EXPORTED DWORD GetDriverLastError(CDriverControl* pControl);   // an OptionError
EXPORTED DWORD SaveSettingsAsDefault(CDriverControl* pControl);
EXPORTED DWORD LoadPrinterDefaultsDevmode(CDriverControl* pControl);
EXPORTED DWORD LoadFactoryDefaultDevmode(CDriverControl* pControl);
EXPORTED DWORD SaveToPrinterDefaultsDevmode(CDriverControl* pControl);
EXPORTED DWORD SaveToFactoryDefaultDevmode(CDriverControl* pControl);

// ---- the printer's own modules ------------------------------------------------------------------------------------------------
EXPORTED BOOL ApplyConstraints(CApiPrinterData* pPrinterData, DEVMODEW* pDevMode);   // keeps settings to what goes together

// ---- print tickets: an in-process server of one class -------------------------------------------------------------------------
EXPORTED HRESULT DllGetClassObject(REFCLSID rclsid, REFIID riid, void** ppObject);
EXPORTED HRESULT DllCanUnloadNow();
