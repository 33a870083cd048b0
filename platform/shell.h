// Known folders and path texts.
#pragma once
#include "platform/base.h"

inline constexpr int CSIDL_LOCAL_APPDATA = 0x1C;
inline constexpr int CSIDL_FLAG_CREATE = 0x8000;

HRESULT SHGetFolderPathW(HWND hwnd, int nFolder, HANDLE hToken, DWORD dwFlags, WCHAR* szPath);   // token -1: the default user's
BOOL PathAppendW(WCHAR* szPath, const WCHAR* szMore);
