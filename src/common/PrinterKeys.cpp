#include "common/PrinterKeys.h"
#include <algorithm>
#include "common/UserRoot.h"

namespace {

const std::u16string USER_KEYS = u"SOFTWARE\\Velmora Drun\\";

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
    return OpenRegKey(UserRoot(szCaller), (USER_KEYS + path).c_str(), samDesired);
}

RegKey CreateUserKey(const std::u16string& path, const char* szCaller) {
    return CreateRegKey(UserRoot(szCaller), (USER_KEYS + path).c_str());
}

StoredValue ReadUserKeyValue(const std::u16string& path, const WCHAR* szValueName, const char* szCaller) {
    return ReadRegValue(UserRoot(szCaller), (USER_KEYS + path).c_str(), szValueName);
}

RegKey OpenProgramOrUserKey(const std::u16string& path, REGSAM samDesired, const char* szCaller) {
    if (RegKey hKey = OpenRegKey(HKEY_CURRENT_USER, (USER_KEYS + path).c_str(), samDesired)) return hKey;
    return OpenUserKey(path, samDesired, szCaller);
}

StoredValue ReadProgramKeyValue(const std::u16string& path, const WCHAR* szValueName, const char*) {
    return ReadRegValue(HKEY_CURRENT_USER, (USER_KEYS + path).c_str(), szValueName);
}

RegKey OpenUserKeyToWrite(const std::vector<std::u16string>& paths, const WCHAR* szValueName, const char* szCaller) {
    for (const std::u16string& path : paths) {
        if (RegKey hKey = OpenUserKey(path, KEY_ALL_ACCESS, szCaller)) return hKey;
        // One that only can't be opened just now would hide what stands in the next.
        if (!ReadUserKeyValue(path, szValueName, szCaller).IsAbsent()) return CreateUserKey(path, szCaller);
    }
    return paths.empty() ? nullptr : CreateUserKey(paths.back(), szCaller);
}
