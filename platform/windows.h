// The little that code without a window asks of the desktop.
#pragma once
#include "platform/base.h"

inline constexpr int SM_CXFULLSCREEN = 16;
inline constexpr int SM_CYFULLSCREEN = 17;
inline constexpr int SM_SERVERR2 = 89;

struct GUITHREADINFO {
    DWORD cbSize, flags;
    HWND hwndActive, hwndFocus, hwndCapture, hwndMenuOwner, hwndMoveSize, hwndCaret;
    RECT rcCaret;
};
static_assert(sizeof(GUITHREADINFO) == 72);

BOOL IsGUIThread(BOOL bConvert);
BOOL GetGUIThreadInfo(DWORD dwThreadId, GUITHREADINFO* pInfo);   // thread 0: the foreground program's
HWND GetForegroundWindow();
HWND GetDesktopWindow();
DWORD GetWindowThreadProcessId(HWND hwnd, DWORD* pdwProcessId);
BOOL GetWindowRect(HWND hwnd, RECT* pRect);
BOOL GetClientRect(HWND hwnd, RECT* pRect);
int GetSystemMetrics(int nIndex);

// ---- message boxes: answered at once by the host ---------------------------------------------------------------------
inline constexpr UINT MB_OK = 0;
inline constexpr UINT MB_OKCANCEL = 1;
inline constexpr UINT MB_YESNO = 4;
inline constexpr UINT MB_ICONEXCLAMATION = 0x30;
inline constexpr UINT MB_TASKMODAL = 0x2000;
inline constexpr UINT MB_SETFOREGROUND = 0x10000;
inline constexpr UINT MB_RIGHT = 0x80000;
inline constexpr UINT MB_RTLREADING = 0x100000;
inline constexpr int IDOK = 1;
inline constexpr int IDCANCEL = 2;
inline constexpr int IDYES = 6;
inline constexpr int IDNO = 7;

int MessageBoxW(HWND hwndOwner, const WCHAR* szText, const WCHAR* szCaption, UINT uType);
