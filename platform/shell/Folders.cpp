/*
 * Finds the local application data folder of a user, creating it on request, and joins path texts.
 * SHGetFolderPathW builds the Windows path from the user's name, lets FindFolder decide by the
 * flags whether it may be given out, and copies it only after success.
 */
#include <filesystem>
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/Paths.h"
#include "platform/shell.h"

namespace {

const HANDLE DEFAULT_USER = reinterpret_cast<HANDLE>(std::intptr_t{-1});

// Wraps a Win32 code as an HRESULT: ERROR_PATH_NOT_FOUND, 3, becomes 0x80070003.
HRESULT FailureFrom(DWORD dwError) { return static_cast<HRESULT>(0x80070000 | dwError); }

HRESULT FindFolder(const host::Text& folder, int flags) {
    DWORD dwError;
    if (platform::TakeFault("SHGetFolderPathW", &dwError)) return FailureFrom(dwError);
    if (folder.size() >= MAX_PATH) return E_INVALIDARG;
    // Stands before any look at the disk, so together with CSIDL_FLAG_CREATE it wins and nothing
    // is created.
    if (flags & CSIDL_FLAG_DONT_VERIFY) return S_OK;
    const platform::FileLocation location = platform::LocateFile(folder);
    if (S_ISDIR(location.status.st_mode)) return S_OK;
    // Something that exists here is no folder, so it can't be created over and counts as a missing
    // path.
    if (!(flags & CSIDL_FLAG_CREATE) || location.Exists()) return FailureFrom(ERROR_PATH_NOT_FOUND);
    std::error_code error;
    std::filesystem::create_directories(location.file, error);
    return error ? FailureFrom(ERROR_ACCESS_DENIED) : S_OK;
}

}   // namespace

HRESULT SHGetFolderPathW(HWND, int nFolder, HANDLE hToken, DWORD, WCHAR* szPath) {
    *szPath = 0;
    constexpr int FLAGS = CSIDL_FLAG_CREATE | CSIDL_FLAG_DONT_VERIFY;
    if ((nFolder & ~FLAGS) != CSIDL_LOCAL_APPDATA) return E_INVALIDARG;
    const host::Text user = hToken == DEFAULT_USER ? u"Default" : host::Settings().user;
    const host::Text folder = u"C:\\Users\\" + user + u"\\AppData\\Local";
    const HRESULT result = FindFolder(folder, nFolder & FLAGS);
    return SUCCEEDED(result) ? StringCchCopyW(szPath, MAX_PATH, folder.c_str()) : result;
}

// Works on a copy, so a result that is too long leaves szPath as it was. "C:\Data\" and "\a.txt"
// give "C:\Data\a.txt".
BOOL PathAppendW(WCHAR* szPath, const WCHAR* szMore) {
    host::Text path = szPath;
    while (path.ends_with(u'\\')) path.pop_back();
    while (*szMore == u'\\') ++szMore;
    // An empty path gets no backslash, which would turn a relative name into one from the root.
    if (!path.empty()) path += u'\\';
    path += szMore;
    if (path.size() >= MAX_PATH) return FALSE;
    return SUCCEEDED(StringCchCopyW(szPath, MAX_PATH, path.c_str()));
}
