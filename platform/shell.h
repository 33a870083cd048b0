// Known folders, path texts, and opening things by their address.
#pragma once
#include "platform/base.h"

inline constexpr int CSIDL_LOCAL_APPDATA = 0x1C;
inline constexpr int CSIDL_FLAG_CREATE = 0x8000;

HRESULT SHGetFolderPathW(HWND hwnd, int nFolder, HANDLE hToken, DWORD dwFlags, WCHAR* szPath);   // token -1: the default user's
BOOL PathAppendW(WCHAR* szPath, const WCHAR* szMore);

inline constexpr int SW_SHOW = 5;

// With what the person uses for such an address. Above 32: done; else the reason.
HINSTANCE ShellExecuteW(HWND hwnd, const WCHAR* szVerb, const WCHAR* szFile, const WCHAR* szParameters, const WCHAR* szFolder, int nShow);
