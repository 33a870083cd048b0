// What the driver asks of the computer that it runs on.
#pragma once
#include "api/CApiPrinterData.h"

constexpr WORD STATUS_MONITOR_V5 = 4;   // first kind that comes with the newer program

// ---- programs -----------------------------------------------------------------------------------------------------------------
// In lower case. The spooler and its helpers print for the program in the foreground.
void GetPrintingProgramPath(WCHAR* szPath, DWORD cchPath);

// ---- status monitor -----------------------------------------------------------------------------------------------------------
BOOL IsSupportedPort(CApiPrinterData* pPrinterData);   // also for a port that the spooler doesn't list
BOOL IsStatusMonitorInstalled(CApiPrinterData* pPrinterData);

// ---- files and fonts ----------------------------------------------------------------------------------------------------------
BOOL IsDriverFilePresent(const char* szFileName, CApiPrinterData* pPrinterData);
DWORD GetFileMajorVersion(const WCHAR* szPath);                       // 0 for a missing file and for one without a version
DWORD CreateDefaultFontSubstitution(CApiPrinterData* pPrinterData);   // 0, 1 without a printer, or an error code

// ---- screen -------------------------------------------------------------------------------------------------------------------
LONG GetDesktopWidth();
LONG GetDesktopHeight();

// ---- texts --------------------------------------------------------------------------------------------------------------------
// Replaces each occurrence of the first character of szSearch. FALSE when the result doesn't fit: the text is then as it was.
[[nodiscard]] BOOL ReplaceCharInString(WCHAR* szText, SIZE_T cchText, const WCHAR* szSearch, const WCHAR* szReplacement);
