// What programs ask a printer driver's module by its exported functions.
#pragma once
#include "platform/base.h"

// ---- merging device modes -------------------------------------------------------------------------------------------------
struct DOCUMENTPROPERTYHEADER {
    WORD cbSize, Reserved;
    HANDLE hPrinter;
    WCHAR* pszPrinterName;
    DEVMODEW *pdmIn, *pdmOut;
    DWORD cbOut, fMode;
};
static_assert(sizeof(DOCUMENTPROPERTYHEADER) == 48);

// ---- capabilities -----------------------------------------------------------------------------------------------------------
inline constexpr int DC_PAPERS = 2;
inline constexpr int DC_BINS = 6;
inline constexpr int DC_BINNAMES = 12;
inline constexpr int DC_ENUMRESOLUTIONS = 13;
inline constexpr int DC_PAPERNAMES = 16;
inline constexpr int DC_COPIES = 18;
inline constexpr int DC_MEDIATYPENAMES = 34;
inline constexpr int DC_MEDIATYPES = 35;

// ---- events ------------------------------------------------------------------------------------------------------------------------
inline constexpr int PRINTER_EVENT_INITIALIZE = 3;   // a printer was made

// ---- the exported functions ----------------------------------------------------------------------------------------------------
struct PROPSHEETUI_INFO;   // null: no window is shown, and lParam is the DOCUMENTPROPERTYHEADER
using PFN_DRVDOCUMENTPROPERTYSHEETS = LONG (*)(PROPSHEETUI_INFO* pInfo, LPARAM lParam);
using PFN_DRVDEVICECAPABILITIES = DWORD (*)(HANDLE hPrinter, WCHAR* szDeviceName, WORD wCapability, void* pOutput, DEVMODEW* pDevMode);
using PFN_DRVPRINTEREVENT = BOOL (*)(WCHAR* szPrinterName, INT nEvent, DWORD dwFlags, LPARAM lParam);
