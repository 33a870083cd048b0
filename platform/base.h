// What every file may use of the platform: types, errors, text, memory and the printer's device mode.
#pragma once
#include "platform/devmode.h"
#include "platform/errors.h"
#include "platform/format.h"
#include "platform/text.h"
#include "platform/types.h"

// ---- the last error of the calling thread ------------------------------------------------------------------------
DWORD GetLastError();
void SetLastError(DWORD dwError);

// ---- movable and fixed memory ------------------------------------------------------------------------------------
inline constexpr UINT GMEM_FIXED = 0;
inline constexpr UINT GMEM_MOVEABLE = 2;
inline constexpr UINT GMEM_ZEROINIT = 0x40;

HGLOBAL GlobalAlloc(UINT uFlags, SIZE_T cbBytes);
void* GlobalLock(HGLOBAL hMemory);
BOOL GlobalUnlock(HGLOBAL hMemory);
HGLOBAL GlobalFree(HGLOBAL hMemory);
SIZE_T GlobalSize(HGLOBAL hMemory);   // 0 for what is no block
HGLOBAL GlobalHandle(const void* pMemory);   // the handle of a locked block, from its address alone

// ---- diagnostics: one call is one record of the host's log; PLATFORM_LOG=1 also sends it to stderr ----------------
void OutputDebugStringA(const char* szText);
void OutputDebugStringW(const WCHAR* szText);

int MulDiv(int nNumber, int nNumerator, int nDenominator);   // rounded to nearest; -1 when it can't be told
