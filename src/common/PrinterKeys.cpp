#include "common/PrinterKeys.h"
#include <algorithm>
#include "common/DebugLog.h"
#include "common/HostInfo.h"

namespace {

const std::u16string USER_KEYS = u"SOFTWARE\\Velmora Drun\\";

RegKey OpenUserRoot(const char* szCaller) {
    if (!IsHostIsolated()) return nullptr;
    WCHAR szProgram[MAX_PATH];
    GetHostProgramPath(szProgram, MAX_PATH);
    DebugLogPrint("%s - wszModuleName: %s\n", szCaller, szProgram);
    HKEY hRoot = nullptr;
    return RegKey(RegOpenCurrentUser(KEY_ALL_ACCESS, &hRoot) == ERROR_SUCCESS ? hRoot : nullptr);
}

}   // namespace

std::u16string GetPrinterKeyName(const WCHAR* szPrinterName) {
    std::u16string name = szPrinterName;
    std::ranges::replace(name, u'\\', u',');
    return name;
}

std::u16string GetPrinterKeyPath(const std::u16string& keyName) {
    return u"System\\CurrentControlSet\\Control\\Print\\Printers\\" + keyName;
}
std::u16string GetPrinterDataPath(const std::u16string& keyName) { return GetPrinterKeyPath(keyName) + u"\\PrinterDriverData"; }

RegKey OpenUserKey(const std::u16string& path, REGSAM samDesired, const char* szCaller) {
    const std::u16string fullPath = USER_KEYS + path;
    if (RegKey hKey = OpenRegKey(HKEY_CURRENT_USER, fullPath.c_str(), samDesired)) return hKey;
    const RegKey hRoot = OpenUserRoot(szCaller);
    return hRoot ? OpenRegKey(hRoot.get(), fullPath.c_str(), samDesired | KEY_WOW64_64KEY) : nullptr;
}

RegKey CreateUserKey(const std::u16string& path, const char* szCaller) {
    const std::u16string fullPath = USER_KEYS + path;
    if (RegKey hKey = CreateRegKey(HKEY_CURRENT_USER, fullPath.c_str())) return hKey;
    const RegKey hRoot = OpenUserRoot(szCaller);
    return hRoot ? CreateRegKey(hRoot.get(), fullPath.c_str(), KEY_ALL_ACCESS | KEY_WOW64_64KEY) : nullptr;
}

StoredValue ReadUserKeyValue(const std::u16string& path, const WCHAR* szValueName, const char* szCaller) {
    const std::u16string fullPath = USER_KEYS + path;
    HKEY hOpened = nullptr;
    const LONG lResult = RegOpenKeyExW(HKEY_CURRENT_USER, fullPath.c_str(), 0, KEY_READ, &hOpened);
    const RegKey hKey(hOpened);
    if (lResult == ERROR_SUCCESS) return ReadRegValue(hKey.get(), szValueName);
    if (const RegKey hRoot = OpenUserRoot(szCaller))
        return ReadRegValue(hRoot.get(), fullPath.c_str(), szValueName, KEY_READ | KEY_WOW64_64KEY);
    return lResult == ERROR_FILE_NOT_FOUND && !IsHostIsolated() ? StoredValue::Absent() : StoredValue::Unreadable();
}

RegKey OpenUserKeyToWrite(const std::vector<std::u16string>& paths, const WCHAR* szValueName, const char* szCaller) {
    for (const std::u16string& path : paths) {
        if (RegKey hKey = OpenUserKey(path, KEY_ALL_ACCESS, szCaller)) return hKey;
        // One that only can't be opened just now would hide what stands in the next.
        if (!ReadUserKeyValue(path, szValueName, szCaller).IsAbsent()) return CreateUserKey(path, szCaller);
    }
    return paths.empty() ? nullptr : CreateUserKey(paths.back(), szCaller);
}
