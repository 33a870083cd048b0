// The report on printer, driver and computer that module DLLs show. Most texts end in a line feed.
#pragma once
#include "platform/base.h"

struct DRIVER_SYSTEM_INFO {
    WCHAR szOSVersion[260], szServicePack[260], szUserLanguage[260], szResourceText[260], szDeviceName[260];
    DWORD bServer, bWorkstation;
    WCHAR szTotalMemory[260], szFreeMemory[260], szBrowserVersion[260];
    DWORD bVersion3Driver, bNotVersion3Driver;
    WCHAR szPort[260], szPDL[260];
    DWORD bRasterMode, bSideFeeder, bMultiFinisher, bHardDisk, bRamDisk, bJobAccounting;
    WCHAR szAccountingMode[260], szSourcePaper[260], szDestPaper[260], szOrientation[260];
    DWORD bRotate180;
    WCHAR szPaperSource[260], szMediaType[260];
    WORD wPagesPerSheet, wPrintSizeScale;
    DWORD bDuplex, bBooklet;
    float fGutter, fGutterY;
    DWORD bScaleToFit;
    LONG nYResolution;
    DWORD bTrueTypeDownload, bTrueTypeBitmap, bTrueTypeNative, bNoDeviceFonts, bBlackText, bNegative, bMirror;
    WORD wCopies;
    DWORD bCollate, bReversePageOrder, bWatermark, bPrologueEpilogue, bSSD;
};
static_assert(sizeof(DRIVER_SYSTEM_INFO) == 8444);

class CPrinterData;
BOOL FillSystemInfo(CPrinterData& printerData, DRIVER_SYSTEM_INFO* pInfo);   // FALSE when the printer has no settings to report
