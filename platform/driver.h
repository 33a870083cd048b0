// What programs ask a printer driver's module by its exported functions.
#pragma once
#include "platform/controls.h"

// ---- property sheets, and merging device modes without one --------------------------------------------------------------
using PFNCOMPROPSHEET = LONG_PTR (*)(HANDLE hComPropSheet, UINT uFunction, LPARAM lParam1, LPARAM lParam2);
// One function serves the whole life of a sheet, and Reason tells it which step is due. UserData
// lets the driver find its own state again at the next step, and pages are added by calling
// pfnComPropSheet with hComPropSheet.
struct PROPSHEETUI_INFO {
    WORD cbSize, Version, Flags, Reason;
    HANDLE hComPropSheet;
    PFNCOMPROPSHEET pfnComPropSheet;
    LPARAM lParamInit;   // the DOCUMENTPROPERTYHEADER or the DEVICEPROPERTYHEADER
    ULONG_PTR UserData, Result;
};
static_assert(sizeof(PROPSHEETUI_INFO) == 48);

// Filled in for PROPSHEETUI_REASON_GET_INFO_HEADER: the title, icon and flags of the frame around
// the pages.
struct PROPSHEETUI_INFO_HEADER {
    WORD cbSize, Flags;
    const WCHAR* pTitle;
    HWND hWndParent;
    HINSTANCE hInst;
    ULONG_PTR IconID;
};
static_assert(sizeof(PROPSHEETUI_INFO_HEADER) == 40);

// Comes with PROPSHEETUI_REASON_SET_RESULT and carries the result of a page or group of pages,
// which the driver passes on through Result in its PROPSHEETUI_INFO.
struct SETRESULT_INFO {
    WORD cbSize, wReserved;
    HANDLE hSetResult;
    LRESULT Result;
};
static_assert(sizeof(SETRESULT_INFO) == 24);

// IconID is normally a resource's number; with DPF_ICONID_AS_HICON in Flags it is an icon handle
// instead.
struct DLGPAGE {
    WORD cbSize, Flags;
    DLGPROC DlgProc;
    WCHAR* pTabName;
    ULONG_PTR IconID;
    // Flags also decides between these two, a template's resource number and a template in memory.
    union {
        WORD DlgTemplateID;
        HANDLE hDlgTemplate;
    };
};
static_assert(sizeof(DLGPAGE) == 40);

// One line of the settings tree. Level gives its depth, so the order of the array together with
// Level forms the tree; moving an item alone changes its parent.
struct OPTITEM {
    WORD cbSize;
    BYTE Level, DlgPageIdx;
    DWORD Flags;
    ULONG_PTR UserData;
    WCHAR* pName;
    // Which member counts depends on the item's type. Sel covers just the lower 4 of the 8 bytes,
    // so an item that held a number can't be read through pSel.
    union {
        LONG Sel;
        WCHAR* pSel;
    };
    void *pExtChkBox, *pOptType;
    DWORD HelpIndex;
    BYTE DMPubID, UserItemID;
    WORD wReserved;
    void* pOIExt;
    ULONG_PTR dwReserved[3];
};
static_assert(sizeof(OPTITEM) == 88);

// What the callback learns of a user's action: Reason says what happened, pCurItem points to the
// item concerned, and OldSel or pOldSel keeps the selection from before, so that a change can be
// undone.
struct CPSUICBPARAM {
    WORD cbSize, Reason;
    HWND hDlg;
    OPTITEM* pOptItem;
    WORD cOptItem, Flags;
    OPTITEM* pCurItem;
    union {
        LONG OldSel;
        WCHAR* pOldSel;
    };
    ULONG_PTR UserData, Result;
};
static_assert(sizeof(CPSUICBPARAM) == 64);
using CPSUICALLBACK = LONG (*)(CPSUICBPARAM* pParam);

// Describes a set of pages for CPSFUNC_ADD_PCOMPROPSHEETUIW. The arrays are passed by pointer with
// their counts beside them, so they must outlive the pages, as must the texts. UserData comes back
// to the callback in CPSUICBPARAM.
struct COMPROPSHEETUI {
    WORD cbSize, Flags;
    HINSTANCE hInstCaller;
    WCHAR* pCallerName;
    ULONG_PTR UserData;
    WCHAR* pHelpFile;
    CPSUICALLBACK pfnCallBack;
    OPTITEM* pOptItem;
    DLGPAGE* pDlgPage;
    WORD cOptItem, cDlgPage;
    ULONG_PTR IconID;
    WCHAR* pOptItemName;
    WORD CallerVersion, OptItemVersion;
    ULONG_PTR dwReserved[4];
};
static_assert(sizeof(COMPROPSHEETUI) == 128);

// What a page gets with WM_INITDIALOG, and the notifications that follow.
struct PROPSHEETPAGEW {
    DWORD dwSize, dwFlags;
    HINSTANCE hInstance;
    const WCHAR *pszTemplate, *pszIcon, *pszTitle;
    DLGPROC pfnDlgProc;
    LPARAM lParam;
    void* pfnCallback;
    UINT* pcRefParent;
    const WCHAR *pszHeaderTitle, *pszHeaderSubTitle;
    HANDLE hActCtx;
    HBITMAP hbmHeader;
};
static_assert(sizeof(PROPSHEETPAGEW) == 104);
// Begins with NMHDR, so a WM_NOTIFY handler can look at hdr.code first and take the larger view
// only for a property sheet's code.
struct PSHNOTIFY {
    NMHDR hdr;
    LPARAM lParam;
};
static_assert(sizeof(PSHNOTIFY) == 32);
// Messages from here on go to the sheet's window, not to the page. They lie above WM_USER, where
// each window class gives the numbers a meaning of its own.
inline constexpr UINT PSM_CHANGED = 1128;
inline constexpr UINT PSM_GETTABCONTROL = 1140;
inline constexpr UINT PSM_GETCURRENTPAGEHWND = 1142;
inline constexpr UINT PSM_RECALCPAGESIZES = 1160;
// The notification code in NMHDR is unsigned, so the negative numbers are cast: -200 becomes
// 0xFFFFFF38. Without the cast, a switch over the code would need a narrowing conversion in its
// labels.
inline constexpr UINT PSN_SETACTIVE = static_cast<UINT>(-200);
inline constexpr UINT PSN_KILLACTIVE = static_cast<UINT>(-201);
inline constexpr UINT PSN_APPLY = static_cast<UINT>(-202);
inline constexpr UINT PSN_RESET = static_cast<UINT>(-203);
inline constexpr UINT PSN_HASHELP = static_cast<UINT>(-204);
inline constexpr UINT PSN_HELP = static_cast<UINT>(-205);
// A page hands these back through DWLP_MSGRESULT; the dialog procedure's own return value only
// says that the message was handled. PSNRET_INVALID after PSN_APPLY keeps the sheet open.
inline constexpr UINT PSNRET_NOERROR = 0, PSNRET_INVALID = 1;

// Values of PROPSHEETUI_INFO::Reason. INIT is 0, so a structure that was merely zeroed reads as a
// request to start.
inline constexpr int PROPSHEETUI_REASON_INIT = 0;
inline constexpr int PROPSHEETUI_REASON_GET_INFO_HEADER = 1;
inline constexpr int PROPSHEETUI_REASON_DESTROY = 2;
inline constexpr int PROPSHEETUI_REASON_SET_RESULT = 3;
inline constexpr int PROPSHEETUI_REASON_GET_ICON = 4;
inline constexpr int CPSFUNC_ADD_PCOMPROPSHEETUIW = 3;
inline constexpr int CPSFUNC_SET_HSTARTPAGE = 7;
inline constexpr int DPF_ICONID_AS_HICON = 1;
// Set in OPTITEM::Flags for a changed item; it lets the code that applies settings pass over
// untouched ones.
inline constexpr int OPTIF_CHANGED = 8;
inline constexpr int CPSUIF_UPDATE_PERMISSION = 1;
inline constexpr int CPSUIF_ABOUT_CALLBACK = 4;
inline constexpr int PSUIHDRF_NOAPPLYNOW = 2;
inline constexpr int PSUIHDRF_PROPTITLE = 4;
// Apply is reported as a Reason, and the callback's return value answers it:
// CPSUICB_ACTION_ITEMS_APPLIED says that the items' present values are now the accepted ones.
inline constexpr int CPSUICB_REASON_APPLYNOW = 6;
inline constexpr int CPSUICB_ACTION_NONE = 0;
inline constexpr int CPSUICB_ACTION_ITEMS_APPLIED = 4;
inline constexpr int CPSUI_CANCEL = 0;
inline constexpr int CPSUI_OK = 1;
inline constexpr int DPS_NOPERMISSION = 1;

// What a program wants of the document settings.
inline constexpr DWORD DM_COPY = 2;
// The same bits as DM_OUT_BUFFER (2) and DM_IN_BUFFER (8) under other names. Joined, 10 asks for
// the input to be merged and the result written out.
inline constexpr DWORD DM_MODIFY = 8;

struct DEVICEPROPERTYHEADER {
    WORD cbSize, Flags;
    HANDLE hPrinter;
    WCHAR* pszPrinterName;
};
static_assert(sizeof(DEVICEPROPERTYHEADER) == 24);

// Carries a request for document settings, with or without a window. pdmIn holds the caller's
// wishes and pdmOut receives the complete result; fMode tells which of the two take part.
struct DOCUMENTPROPERTYHEADER {
    WORD cbSize, Reserved;
    HANDLE hPrinter;
    WCHAR* pszPrinterName;
    DEVMODEW *pdmIn, *pdmOut;
    // cbOut is the room at pdmOut in bytes, private driver data included, so the 220 public bytes
    // alone may not be enough.
    DWORD cbOut, fMode;
};
static_assert(sizeof(DOCUMENTPROPERTYHEADER) == 48);

// Modes of a conversion.
inline constexpr DWORD CDM_CONVERT = 1;
// The modes are alternatives, not flags to be joined. Each produces a device mode of a particular
// format, and the size it needs goes back through pcbNeeded.
inline constexpr DWORD CDM_CONVERT351 = 2;
inline constexpr DWORD CDM_DRIVER_DEFAULT = 4;

// ---- capabilities -----------------------------------------------------------------------------------------------------------
inline constexpr int DC_FIELDS = 1;
// For lists like this one, a call without an output buffer answers the number of entries and a
// second call fills them. DC_PAPERS, DC_PAPERSIZE and DC_PAPERNAMES must keep the same order,
// since callers match them by index.
inline constexpr int DC_PAPERS = 2;
inline constexpr int DC_PAPERSIZE = 3;
inline constexpr int DC_MINEXTENT = 4;
inline constexpr int DC_MAXEXTENT = 5;
inline constexpr int DC_BINS = 6;
inline constexpr int DC_DUPLEX = 7;
inline constexpr int DC_SIZE = 8;
// Counts only the private bytes. Together with the answer to DC_SIZE it gives the whole length:
// 220 + 100 private bytes make 320.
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
// Equals -1 when read as a signed number. 0 can't serve here, because it is a valid answer, such
// as "no duplex".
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

// The numbers overlap with the printer events: 1 is also PRINTER_EVENT_ADD_CONNECTION. They go to
// different exported functions, so they must not share one switch.
inline constexpr int DRIVER_EVENT_INITIALIZE = 1;   // the driver was installed
inline constexpr int DRIVER_EVENT_DELETE = 2;

// The layout for level 1. The exported function receives it as BYTE*, so the level has to be
// checked before the cast.
struct DRIVER_UPGRADE_INFO_1 {
    WCHAR *pPrinterName, *pOldDriverDirectory;
};

// ---- jobs ----------------------------------------------------------------------------------------------------------------------------
struct DEVQUERYPRINT_INFO {
    WORD cbSize, Level;
    HANDLE hPrinter;
    DEVMODEW* pDevMode;
    // The caller owns this buffer. cchErrorStr is its size and cchNeeded the size required, both
    // in characters, not bytes.
    WCHAR* pszErrorStr;
    DWORD cchErrorStr, cchNeeded;
};
static_assert(sizeof(DEVQUERYPRINT_INFO) == 40);

inline constexpr int DOCUMENTEVENT_UNSUPPORTED = 0;
inline constexpr int DOCUMENTEVENT_SUCCESS = 1;
// Events start at 1 and so share numbers with the results above: 1 is both SUCCESS and
// CREATEDCPRE. One is passed in as nEscape, the other comes back.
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

// Negative, so the result must stay signed; a test for nonzero would take a failure for success.
inline constexpr int DOCUMENTEVENT_FAILURE = -1;
inline constexpr int CHECKJPEGFORMAT = 4119;

// The input of DOCUMENTEVENT_CREATEDCPRE. bIC tells a context made only to ask for information
// from one that will print.
struct DOCEVENT_CREATEDCPRE {
    WCHAR *pszDriver, *pszDevice;
    DEVMODEW* pdm;
    BOOL bIC;
};
static_assert(sizeof(DOCEVENT_CREATEDCPRE) == 32);
// The input of DOCUMENTEVENT_ESCAPE. cjInput is the length in bytes of the data at pvInData, not
// of this structure.
struct DOCEVENT_ESCAPE {
    int iEscape, cjInput;
    void* pvInData;
};
static_assert(sizeof(DOCEVENT_ESCAPE) == 16);
struct DOCINFOW {
    int cbSize;
    const WCHAR *lpszDocName, *lpszOutput, *lpszDatatype;
    DWORD fwType;
};
static_assert(sizeof(DOCINFOW) == 40);
// Lets the driver name the events it wants. The array runs past the declared end: n entries take
// 16 + 4n bytes, so 14 events need 72. When cElementsNeeded exceeds cElementsAllocated, the list
// didn't fit.
struct DOCEVENT_FILTER {
    UINT cbSize, cElementsAllocated, cElementsNeeded, cElementsReturned;
    DWORD aDocEventCall[1];   // as many as allocated
};
static_assert(sizeof(DOCEVENT_FILTER) == 20);

// ---- the XPS document converter ---------------------------------------------------------------------------------------------------
// It asks for properties by name; the driver fills in their values.
inline constexpr INT PRINT_PROPERTY_INT32 = 2;
inline constexpr INT PRINT_PROPERTY_BUFFER = 10;
// ePropertyType decides which member is valid and has to be set together with it. A number lies in
// the value itself, whereas a buffer is only pointed to and has its length in cbBuf.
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
