#include "host/PrinterList.h"
#include <algorithm>
#include "common/Handles.h"
#include "host/PlatformText.h"

std::vector<std::string> ListPrinters() {
    std::vector<std::string> printers;
    const RegKey hPrinters = OpenRegKey(HKEY_LOCAL_MACHINE, u"System\\CurrentControlSet\\Control\\Print\\Printers", KEY_READ);
    for (DWORD i = 0; hPrinters; ++i) {
        WCHAR key[256], name[256] = {};
        DWORD keyLength = std::size(key), nameSize = sizeof name - sizeof(WCHAR);
        if (RegEnumKeyExW(hPrinters.get(), i, key, &keyLength, nullptr, nullptr, nullptr, nullptr) != ERROR_SUCCESS) break;
        const RegKey hPrinter = OpenRegKey(hPrinters.get(), key, KEY_READ);
        if (hPrinter &&
            RegQueryValueExW(hPrinter.get(), u"Name", nullptr, nullptr, reinterpret_cast<BYTE*>(name), &nameSize) == ERROR_SUCCESS)
            printers.push_back(ToUtf8(name));
    }
    std::ranges::sort(printers);
    return printers;
}
