#include "host/PrinterList.h"
#include <algorithm>
#include "common/Handles.h"
#include "host/PlatformText.h"

std::vector<std::string> ListPrinters(int* pUnreadable) {
    std::vector<std::string> printers;
    int nUnreadable = 0;
    const RegKey hPrinters = OpenRegKey(HKEY_LOCAL_MACHINE, u"System\\CurrentControlSet\\Control\\Print\\Printers", KEY_READ);
    for (DWORD i = 0; hPrinters; ++i) {
        WCHAR key[256], name[MAX_PATH + 1] = {};
        DWORD keyLength = std::size(key), nameSize = sizeof name - sizeof(WCHAR);
        const LONG result = RegEnumKeyExW(hPrinters.get(), i, key, &keyLength, nullptr, nullptr, nullptr, nullptr);
        if (result == ERROR_NO_MORE_ITEMS) break;
        const RegKey hPrinter = result == ERROR_SUCCESS ? OpenRegKey(hPrinters.get(), key, KEY_READ) : nullptr;
        const LONG read =
            hPrinter ? RegQueryValueExW(hPrinter.get(), u"Name", nullptr, nullptr, reinterpret_cast<BYTE*>(name), &nameSize) : result;
        if (read == ERROR_SUCCESS) printers.push_back(ToUtf8(name));
        if (read != ERROR_SUCCESS && read != ERROR_FILE_NOT_FOUND) ++nUnreadable;   // what is left of a deleted printer has no name
    }
    if (pUnreadable) *pUnreadable = nUnreadable;
    std::ranges::sort(printers);
    return printers;
}
