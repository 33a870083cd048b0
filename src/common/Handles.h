// Registry keys, printers and other objects, closed at the end of their scope. Each is empty when it could not be opened.
#pragma once
#include <memory>
#include <string>
#include <vector>
#include "platform/kernel.h"
#include "platform/registry.h"
#include "platform/spooler.h"

struct RegKeyCloser {
    void operator()(HKEY hKey) const { RegCloseKey(hKey); }
};
using RegKey = std::unique_ptr<HKEY__, RegKeyCloser>;
RegKey OpenRegKey(HKEY hRoot, const WCHAR* szPath, REGSAM samDesired);
RegKey CreateRegKey(HKEY hRoot, const WCHAR* szPath, REGSAM samDesired = KEY_ALL_ACCESS);   // opens an existing one

struct PrinterCloser {
    void operator()(HANDLE hPrinter) const { ClosePrinter(hPrinter); }
};
using PrinterHandle = std::unique_ptr<void, PrinterCloser>;
template<class Read>
std::vector<BYTE> ReadWholeInfo(Read read) {   // asks for its size first
    DWORD cbInfo = 0;
    read(nullptr, 0, &cbInfo);
    std::vector<BYTE> info(cbInfo);
    if (info.empty() || !read(info.data(), cbInfo, &cbInfo)) return {};
    return info;
}
std::vector<BYTE> ReadPrinterInfo(HANDLE hPrinter, DWORD dwLevel);                 // as it is now; empty when the spooler doesn't tell
std::u16string GetPrinterName(HANDLE hPrinter);                                    // empty when the spooler doesn't know the handle
PrinterHandle OpenPrinterByName(const WCHAR* szPrinterName, DWORD dwAccess = 0);   // 0: what the spooler gives everyone

struct SystemHandleCloser {
    void operator()(HANDLE hObject) const { CloseHandle(hObject); }
};
using SystemHandle = std::unique_ptr<void, SystemHandleCloser>;   // of a process, for one
