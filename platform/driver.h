// What programs ask a printer driver's module by its exported functions.
#pragma once
#include "platform/base.h"

// ---- property sheets, and merging device modes without one --------------------------------------------------------------
using PFNCOMPROPSHEET = LONG_PTR (*)(HANDLE hComPropSheet, UINT uFunction, LPARAM lParam1, LPARAM lParam2);
struct PROPSHEETUI_INFO {
    WORD cbSize, Version, Flags, Reason;
    HANDLE hComPropSheet;
    PFNCOMPROPSHEET pfnComPropSheet;
    LPARAM lParamInit;   // the DOCUMENTPROPERTYHEADER or the DEVICEPROPERTYHEADER
    ULONG_PTR UserData, Result;
};
static_assert(sizeof(PROPSHEETUI_INFO) == 48);

struct DEVICEPROPERTYHEADER {
    WORD cbSize, Flags;
    HANDLE hPrinter;
    WCHAR* pszPrinterName;
};
static_assert(sizeof(DEVICEPROPERTYHEADER) == 24);

struct DOCUMENTPROPERTYHEADER {
    WORD cbSize, Reserved;
    HANDLE hPrinter;
    WCHAR* pszPrinterName;
    DEVMODEW *pdmIn, *pdmOut;
    DWORD cbOut, fMode;
};
static_assert(sizeof(DOCUMENTPROPERTYHEADER) == 48);

// Modes of a conversion.
inline constexpr DWORD CDM_CONVERT = 1;
inline constexpr DWORD CDM_CONVERT351 = 2;
inline constexpr DWORD CDM_DRIVER_DEFAULT = 4;

// ---- capabilities -----------------------------------------------------------------------------------------------------------
inline constexpr int DC_FIELDS = 1;
inline constexpr int DC_PAPERS = 2;
inline constexpr int DC_PAPERSIZE = 3;
inline constexpr int DC_MINEXTENT = 4;
inline constexpr int DC_MAXEXTENT = 5;
inline constexpr int DC_BINS = 6;
inline constexpr int DC_DUPLEX = 7;
inline constexpr int DC_SIZE = 8;
inline constexpr int DC_EXTRA = 9;
inline constexpr int DC_VERSION = 10;
inline constexpr int DC_DRIVER = 11;
inline constexpr int DC_BINNAMES = 12;
inline constexpr int DC_ENUMRESOLUTIONS = 13;
inline constexpr int DC_FILEDEPENDENCIES = 14;
inline constexpr int DC_TRUETYPE = 15;
inline constexpr int DC_PAPERNAMES = 16;
inline constexpr int DC_ORIENTATION = 17;
inline constexpr int DC_COPIES = 18;
inline constexpr int DC_BINADJUST = 19;
inline constexpr int DC_EMF_COMPLIANT = 20;
inline constexpr int DC_DATATYPE_PRODUCED = 21;
inline constexpr int DC_COLLATE = 22;
inline constexpr int DC_MANUFACTURER = 23;
inline constexpr int DC_MODEL = 24;
inline constexpr int DC_PERSONALITY = 25;
inline constexpr int DC_PRINTRATE = 26;
inline constexpr int DC_PRINTRATEUNIT = 27;
inline constexpr int DC_PRINTERMEM = 28;
inline constexpr int DC_MEDIAREADY = 29;
inline constexpr int DC_STAPLE = 30;
inline constexpr int DC_PRINTRATEPPM = 31;
inline constexpr int DC_COLORDEVICE = 32;
inline constexpr int DC_NUP = 33;
inline constexpr int DC_MEDIATYPENAMES = 34;
inline constexpr int DC_MEDIATYPES = 35;
inline constexpr DWORD DC_ERROR = 0xFFFFFFFF;   // the answer to a question that can't be answered
inline constexpr int PRINTRATEUNIT_PPM = 1;

// ---- events ------------------------------------------------------------------------------------------------------------------------
inline constexpr int PRINTER_EVENT_CONFIGURATION_CHANGE = 0;
inline constexpr int PRINTER_EVENT_ADD_CONNECTION = 1;
inline constexpr int PRINTER_EVENT_DELETE_CONNECTION = 2;
inline constexpr int PRINTER_EVENT_INITIALIZE = 3;   // a printer was made
inline constexpr int PRINTER_EVENT_DELETE = 4;
inline constexpr int PRINTER_EVENT_CACHE_REFRESH = 5;   // what a computer keeps of a connection's server
inline constexpr int PRINTER_EVENT_CACHE_DELETE = 6;
inline constexpr int PRINTER_EVENT_ATTRIBUTES_CHANGED = 7;
inline constexpr int PRINTER_EVENT_CONFIGURATION_UPDATE = 8;

inline constexpr int DRIVER_EVENT_INITIALIZE = 1;   // the driver was installed
inline constexpr int DRIVER_EVENT_DELETE = 2;

struct DRIVER_UPGRADE_INFO_1 {
    WCHAR *pPrinterName, *pOldDriverDirectory;
};

// ---- jobs ----------------------------------------------------------------------------------------------------------------------------
struct DEVQUERYPRINT_INFO {
    WORD cbSize, Level;
    HANDLE hPrinter;
    DEVMODEW* pDevMode;
    WCHAR* pszErrorStr;
    DWORD cchErrorStr, cchNeeded;
};
static_assert(sizeof(DEVQUERYPRINT_INFO) == 40);

inline constexpr int DOCUMENTEVENT_UNSUPPORTED = 0;
inline constexpr int DOCUMENTEVENT_SUCCESS = 1;
inline constexpr int DOCUMENTEVENT_CREATEDCPRE = 1;
inline constexpr int DOCUMENTEVENT_CREATEDCPOST = 2;
inline constexpr int DOCUMENTEVENT_RESETDCPRE = 3;
inline constexpr int DOCUMENTEVENT_RESETDCPOST = 4;
inline constexpr int DOCUMENTEVENT_STARTDOC = 5;
inline constexpr int DOCUMENTEVENT_STARTPAGE = 6;
inline constexpr int DOCUMENTEVENT_ENDPAGE = 7;
inline constexpr int DOCUMENTEVENT_ENDDOC = 8;
inline constexpr int DOCUMENTEVENT_ABORTDOC = 9;
inline constexpr int DOCUMENTEVENT_DELETEDC = 10;
inline constexpr int DOCUMENTEVENT_ESCAPE = 11;
inline constexpr int DOCUMENTEVENT_ENDDOCPOST = 12;
inline constexpr int DOCUMENTEVENT_STARTDOCPOST = 13;
inline constexpr int DOCUMENTEVENT_QUERYFILTER = 14;

struct DOCEVENT_FILTER {
    UINT cbSize, cElementsAllocated, cElementsNeeded, cElementsReturned;
    DWORD aDocEventCall[1];   // as many as allocated
};
static_assert(sizeof(DOCEVENT_FILTER) == 20);

// ---- the XPS document converter ---------------------------------------------------------------------------------------------------
// It asks for properties by name; the driver fills in their values.
inline constexpr INT PRINT_PROPERTY_INT32 = 2;
inline constexpr INT PRINT_PROPERTY_BUFFER = 10;
struct PrintPropertyValue {
    INT ePropertyType;
    union {
        INT propertyInt32;
        struct {
            DWORD cbBuf;
            void* pBuf;
        } propertyBlob;
    } value;
};
struct PrintNamedProperty {
    WCHAR* propertyName;
    PrintPropertyValue propertyValue;
};
struct PrintPropertiesCollection {
    ULONG numberOfProperties;
    PrintNamedProperty* propertiesCollection;
};
static_assert(sizeof(PrintPropertyValue) == 24 && sizeof(PrintNamedProperty) == 32 && sizeof(PrintPropertiesCollection) == 16);

// ---- the exported functions ----------------------------------------------------------------------------------------------------
// Without a PROPSHEETUI_INFO no window is shown, and lParam is the DOCUMENTPROPERTYHEADER.
using PFN_DRVDOCUMENTPROPERTYSHEETS = LONG (*)(PROPSHEETUI_INFO* pInfo, LPARAM lParam);
using PFN_DRVDEVICECAPABILITIES = DWORD (*)(HANDLE hPrinter, WCHAR* szDeviceName, WORD wCapability, void* pOutput, DEVMODEW* pDevMode);
using PFN_DRVPRINTEREVENT = BOOL (*)(WCHAR* szPrinterName, INT nEvent, DWORD dwFlags, LPARAM lParam);
using PFN_DRVDRIVEREVENT = BOOL (*)(DWORD dwEvent, DWORD dwLevel, BYTE* pDriverInfo, LPARAM lParam);
using PFN_DRVUPGRADEPRINTER = BOOL (*)(DWORD dwLevel, BYTE* pUpgradeInfo);
using PFN_DRVCONVERTDEVMODE = BOOL (*)(WCHAR* szPrinterName, DEVMODEW* pDevIn, DEVMODEW* pDevOut, LONG* pcbNeeded, DWORD dwMode);
using PFN_DEVQUERYPRINTEX = BOOL (*)(DEVQUERYPRINT_INFO* pInfo);
using PFN_DRVDOCUMENTEVENT = INT (*)(HANDLE hPrinter, HDC hdc, INT nEscape, ULONG cbIn, void* pIn, ULONG cbOut, void* pOut);
using PFN_MXDCGETPDEVADJUSTMENT = HRESULT (*)(HANDLE hPrinter, ULONG cbDevMode, const DEVMODEW* pDevMode, ULONG cbUnused,
                                              const void* pUnused, ULONG cbNotZero, PrintPropertiesCollection* pProperties);
