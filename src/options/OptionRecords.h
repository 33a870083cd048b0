// The values that plug-ins and tools hand over with an option's number. Their layouts are fixed for those built apart; a list stands
// directly behind its head.
#pragma once
#include "api/PrivateBlocks.h"
#include "api/StoredRecords.h"
#include "modeldata/ModelTables.h"

// ---- page
struct PACKED PAGE_SIZE_OPTION {
    DWORD dwPaperID;
    LONG lLength, lWidth /*0.1 mm, low 16 bits; only with 256*/;
};
struct PACKED CUSTOM_PAPER_REQUEST {
    char szName[32], szWidth[16], szLength[16];
};
struct PACKED EXTRA_SHEET_OPTION {
    DWORD dwFlags /*1 on*/, dwKind /*0 media type, 1 paper source*/, dwID;
};
struct PACKED PAGE_INSERT_OPTION {
    DWORD dwFlags;
    WORD wPages[50];
    DWORD dwKind, dwID;
};
struct PACKED CARBON_COPY_OPTION {
    DWORD dwOn /*bit 0*/, dwCount;
    CARBON_COPY_ENTRY Entries[16];
};
struct PACKED TAB_INSERT_OPTION {
    DWORD dwKind;
    BYTE abUnused[8];
    DWORD dwCount;
};   // dwCount x TAB_INSERT_ENTRY follow
struct PACKED TAB_INSERT_ENTRY {
    DWORD dwPage;
    LONG lValueA;
    DWORD dwTabPosition;
    WCHAR wszLine1[281], wszLine2[281], wszLine3[281];
    WORD wUnused;
};
struct PACKED TAB_STYLE_OPTION {
    char szFaceName[32];
    DWORD dwFontStyle, crText, dwPointSize, dwDirection, dwAlignment;
    FLOAT fEdgeShift, fLineSpacing;
};
struct PACKED CUSTOM_TABS_OPTION {
    DWORD dwTabsPerBank, dwBasePaper;
    FLOAT fLeadingMargin, fTabGap, fTrailingMargin, fStripDepth;
};
struct PACKED CHAPTER_OPTION {
    DWORD dwOn;
    WORD wPages[100];
};
struct PACKED NUP_OPTION {
    DWORD dwPagesPerSheet, bBorder, dwPageOrder /*low 16 bits*/;
};
struct PACKED GUTTER_OPTION {
    FLOAT fGutter, fGutterY /*inches*/;
    DWORD bScaleToFit;
};
struct PACKED POSTER_OPTION {
    WORD wColumns, wRows;
    DWORD dwMarks /*1 crop, 2 assembly*/, dwPrintFormat /*low 16 bits*/, dwOverlapSize;
};
// ---- quality
struct PACKED PRINT_QUALITY_OPTION {
    DWORD dwMode, dwResolutionCode, dwSmoothing;
    LONG lTonerliteLevel;
};   // the last three only with mode 3
struct PACKED GRAYSCALE_OPTION {
    LONG lBrightness, lContrast;
};
struct PACKED SCREEN_OPTION {
    FLOAT fFrequency;
    LONG lScreenFlag;
    FLOAT fAngle;
    LONG lShape;
};
struct PACKED COLOR_MODE_OPTION {
    LONG lMode;
    DWORD dwFlags;
};
struct PACKED COLOR_CORRECT_OPTION {
    LONG lCorrection, lIntent;
};
struct PACKED TWO_COLOR_OPTION {
    LONG lOn[7];
    WORD wValue1, wValue2;
};
struct PACKED COLOR_BALANCE_OPTION {
    DWORD dwChannel;
    LONG lValues[4];
};
// ---- output, job
struct PACKED SWITCH_OPTION {
    DWORD bOn, dwValue;
};
struct PACKED FINISH_OPTION {
    DWORD bCollate;
    LONG lSeparation /*1 rotate, 2 offset*/;
    DWORD bReversePageOrder;
};
struct PACKED FOLD_OPTION {
    DWORD bOn, dwSheets, bFlag /*67 face inside, 71 left-up*/;
};
struct PACKED TRIFOLD_OPTION {
    DWORD bOn, dwSheets, bInside, bLeftUp;
};
struct PACKED JOB_STORAGE_OPTION {
    DWORD dwMode;
    BYTE bAskCode, bUnused;
    WCHAR wszJobID[33];
};
struct PACKED CUSTOM_BOX_OPTION {
    WORD wMode, wBoxNumber;
    char szPassword[17];
};   // SECRET
struct PACKED WATERMARK_OPTION {
    DWORD dwFlags /*1 on, 2 second flag*/, dwNumber;
    char szName[80], szText[80];
};
// ---- model data
struct PACKED DEVICE_CAPS_BLOCK {
    DWORD dwFlags /*1 always, 2 ColorDevice, 4 Booklet*/;
    char szPrinterName[260], szDriverName[260];
};
struct PACKED PDL_RASTER_OPTION {
    DWORD dwPdlID, dwRasterMode;
};
struct PACKED LOCALIZED_STRING_OPTION {
    DWORD dwLanguageID, dwStringID, cchText;
};   // cchText x WCHAR follow, written by the Get
struct PACKED COUNTED_LIST {
    DWORD dwCount;
};   // items follow. Set: their number. Get: capacity in, number out
struct PACKED PDL_LIST_ENTRY {
    DWORD dwModuleID, dwPdlID /*low byte of the registration's flags*/;
};
struct PACKED LANGUAGE_LIST_ENTRY {
    DWORD dwLocaleID, dwStringID;
};
// ---- devices
struct PACKED DEVICE_INFO_OPTION {
    DWORD dwIndex /*in, low 16 bits*/;
    DEVICE_OPTION_INFO Info;
};
struct PACKED DEVICE_TABLE_OPTION {
    DWORD dwInstalledOptions, dwCount /*capacity in; 3013 also number out*/;
};   // items follow
struct PACKED DEVICE_STATE_OPTION {
    DWORD dwDescription, dwStringID, dwState;
};
struct PACKED BOX_ITEM_OPTION {
    DWORD dwIndex;
    USER_BOX_ENTRY Box;
};   // SECRET
// ---- accounts
struct PACKED USER_LOGIN_OPTION {
    DWORD dwMode;
};   // mode 1: ID, its zero, one byte skipped, password, its zero follow. SECRET
struct PACKED JOB_ACCOUNTING_OPTION {
    DWORD dwMode;
    LONG lAccountNumber;
};
struct PACKED JOB_ACCOUNTING_ITEM {
    WCHAR wszCode[9], wszName[33];
    BYTE abUnused[12];
};
struct PACKED JOB_ACCOUNTING_ITEM_REQUEST {
    DWORD dwIndex, dwUnused;
    JOB_ACCOUNTING_ITEM Item;
};
struct PACKED JOB_ACCOUNTING_USER_NAMES {
    WCHAR wszCode[10];
    DWORD dwCount;
};   // dwCount x WCHAR[128] follow
struct PACKED USER_LOGIN_ITEM {
    char szLoginID[322], szPassword[1025], szUserName[141];
};   // SECRET
struct PACKED USER_LOGIN_ITEM_REQUEST {
    DWORD dwIndex, dwUnused;
    USER_LOGIN_ITEM Item;
};
struct PACKED SNMP_SETTINGS {
    DWORD dwVersion /*1 v1 and v2c, 2 v3*/;
    WCHAR wszReadCommunity[33], wszWriteCommunity[33], wszUserName[33], wszPassword[33];
    DWORD dwAuthentication /*0 off, 1 MD5, 2 SHA1*/, dwPrivacy /*0 off, 1 DES, 2 AES*/;
};   // SECRET
// ---- PDL
struct PACKED PDL_OPTIONS {
    DWORD dwPdlID, cbBody;
};   // PDL 0 and 3: PDL_SWITCHES follow, 7: PDF_OPTIONS
struct PACKED PDL_SWITCHES {
    DWORD dwOptionA, dwOptionB, dwOptionC;
};
struct PACKED PDF_OPTIONS {
    DWORD bFlagA, bFlagB, dwMode;
    char szText1[32], szText2[32];
    DWORD dwSave /*0 no, 1 save only, 2 save and print*/, dwFolder /*0 ask, 1 fixed, 2 fixed, with date and time*/;
    WCHAR wszFolder[260];
};   // SECRET
struct PACKED SKIP_BLANK_OPTION {
    LONG lMode;
    DWORD dwSavedPclxlRaster, dwSavedVpdlRaster, dwSavedVpdlOptionA /*low byte of each*/;
};

static_assert(sizeof(PAGE_SIZE_OPTION) == 12 && sizeof(CUSTOM_PAPER_REQUEST) == 64 && sizeof(EXTRA_SHEET_OPTION) == 12 &&
              sizeof(PAGE_INSERT_OPTION) == 112);
static_assert(sizeof(CARBON_COPY_OPTION) == 200 && sizeof(TAB_INSERT_OPTION) == 16 && sizeof(TAB_INSERT_ENTRY) == 1700 &&
              sizeof(TAB_STYLE_OPTION) == 60);
static_assert(sizeof(CUSTOM_TABS_OPTION) == 24 && sizeof(CHAPTER_OPTION) == 204 && sizeof(POSTER_OPTION) == 16 &&
              sizeof(PRINT_QUALITY_OPTION) == 16);
static_assert(sizeof(TWO_COLOR_OPTION) == 32 && sizeof(COLOR_BALANCE_OPTION) == 20 && sizeof(JOB_STORAGE_OPTION) == 72 &&
              sizeof(CUSTOM_BOX_OPTION) == 21);
static_assert(sizeof(WATERMARK_OPTION) == 168 && sizeof(DEVICE_CAPS_BLOCK) == 524 && sizeof(DEVICE_INFO_OPTION) == 24 &&
              sizeof(BOX_ITEM_OPTION) == 418);
static_assert(sizeof(JOB_ACCOUNTING_ITEM) == 96 && sizeof(JOB_ACCOUNTING_ITEM_REQUEST) == 104 && sizeof(JOB_ACCOUNTING_USER_NAMES) == 24);
static_assert(sizeof(USER_LOGIN_ITEM) == 1488 && sizeof(USER_LOGIN_ITEM_REQUEST) == 1496 && sizeof(SNMP_SETTINGS) == 276 &&
              sizeof(PDF_OPTIONS) == 604);
