// Known folders, path texts, and opening things by their address.
#pragma once
#include "platform/windows.h"

inline constexpr int CSIDL_LOCAL_APPDATA = 0x1C;
inline constexpr int CSIDL_FLAG_DONT_VERIFY = 0x4000;   // answers also for a folder that doesn't exist
inline constexpr int CSIDL_FLAG_CREATE = 0x8000;

HRESULT SHGetFolderPathW(HWND hwnd, int nFolder, HANDLE hToken, DWORD dwFlags, WCHAR* szPath);   // token -1: the default user's
BOOL PathAppendW(WCHAR* szPath, const WCHAR* szMore);

inline constexpr DWORD URL_DONT_ESCAPE_EXTRA_INFO = 0x2000000;
inline constexpr DWORD URL_ESCAPE_SPACES_ONLY = 0x4000000;
// Blanks before the first "#" or "?" become "%20", with both flags only. Too small: E_POINTER and the size needed.
HRESULT UrlEscapeA(const char* szUrl, char* szEscaped, DWORD* pcchEscaped, DWORD dwFlags);

// With what the person uses for such an address. Above 32: done; else the reason.
HINSTANCE ShellExecuteW(HWND hwnd, const WCHAR* szVerb, const WCHAR* szFile, const WCHAR* szParameters, const WCHAR* szFolder, int nShow);

// ---- help and choosing a file -------------------------------------------------------------------------------------------------
inline constexpr UINT HH_DISPLAY_TOPIC = 0;
inline constexpr UINT HH_HELP_CONTEXT = 15;
inline constexpr UINT HELP_CONTEXT = 1;
inline constexpr UINT HELP_CONTEXTMENU = 10;
HWND HtmlHelpA(HWND hwnd, const char* szFile, UINT uCommand, ULONG_PTR nData);   // null when there is no such file
BOOL WinHelpA(HWND hwnd, const char* szFile, UINT uCommand, ULONG_PTR nData);

inline constexpr DWORD OFN_PATHMUSTEXIST = 0x800;
inline constexpr DWORD OFN_NOREADONLYRETURN = 0x8000;
inline constexpr DWORD OFN_LONGNAMES = 0x200000;
struct OPENFILENAMEW {
    DWORD lStructSize;
    HWND hwndOwner;
    HINSTANCE hInstance;
    const WCHAR* lpstrFilter;
    WCHAR* lpstrCustomFilter;
    DWORD nMaxCustFilter, nFilterIndex;
    WCHAR* lpstrFile;
    DWORD nMaxFile;
    WCHAR* lpstrFileTitle;
    DWORD nMaxFileTitle;
    const WCHAR *lpstrInitialDir, *lpstrTitle;
    DWORD Flags;
    WORD nFileOffset, nFileExtension;
    const WCHAR* lpstrDefExt;
    LPARAM lCustData;
    void* lpfnHook;
    const WCHAR* lpTemplateName;
    void* pvReserved;
    DWORD dwReserved, FlagsEx;
};
static_assert(sizeof(OPENFILENAMEW) == 152);
BOOL GetSaveFileNameW(OPENFILENAMEW* pFile);
DWORD CommDlgExtendedError();   // 0 after Cancel
