#include <filesystem>
#include "platform/base/HostParts.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/shell.h"

namespace {

const HANDLE DEFAULT_USER = reinterpret_cast<HANDLE>(std::intptr_t{-1});

HRESULT FailureFrom(DWORD dwError) { return static_cast<HRESULT>(0x80070000 | dwError); }

HRESULT FindFolder(const host::Text& folder, bool create) {
    DWORD dwError;
    if (platform::TakeFault("SHGetFolderPathW", &dwError)) return FailureFrom(dwError);
    if (folder.size() >= MAX_PATH) return E_INVALIDARG;
    const std::string path = PlatformPath(folder);
    std::error_code error;
    if (create) std::filesystem::create_directories(path, error);
    if (error) return FailureFrom(ERROR_ACCESS_DENIED);
    return std::filesystem::is_directory(path, error) ? S_OK : FailureFrom(ERROR_PATH_NOT_FOUND);
}

}   // namespace

HRESULT SHGetFolderPathW(HWND, int nFolder, HANDLE hToken, DWORD, WCHAR* szPath) {
    *szPath = 0;
    if ((nFolder & ~CSIDL_FLAG_CREATE) != CSIDL_LOCAL_APPDATA) return E_INVALIDARG;
    const host::Text user = hToken == DEFAULT_USER ? u"Default" : host::Settings().user;
    const host::Text folder = u"C:\\Users\\" + user + u"\\AppData\\Local";
    const HRESULT result = FindFolder(folder, nFolder & CSIDL_FLAG_CREATE);
    return SUCCEEDED(result) ? StringCchCopyW(szPath, MAX_PATH, folder.c_str()) : result;
}

BOOL PathAppendW(WCHAR* szPath, const WCHAR* szMore) {
    host::Text path = szPath;
    while (path.ends_with(u'\\')) path.pop_back();
    while (*szMore == u'\\') ++szMore;
    if (!path.empty()) path += u'\\';
    path += szMore;
    if (path.size() >= MAX_PATH) return FALSE;
    return SUCCEEDED(StringCchCopyW(szPath, MAX_PATH, path.c_str()));
}
