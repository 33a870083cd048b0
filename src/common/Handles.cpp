#include "common/Handles.h"
#include <vector>

RegKey OpenRegKey(HKEY hRoot, const WCHAR* szPath, REGSAM samDesired) {
    HKEY hKey = nullptr;
    return RegKey(RegOpenKeyExW(hRoot, szPath, 0, samDesired, &hKey) == ERROR_SUCCESS ? hKey : nullptr);
}

RegKey CreateRegKey(HKEY hRoot, const WCHAR* szPath, REGSAM samDesired) {
    HKEY hKey = nullptr;
    const LONG lResult = RegCreateKeyExW(hRoot, szPath, 0, nullptr, 0, samDesired, nullptr, &hKey, nullptr);
    return RegKey(lResult == ERROR_SUCCESS ? hKey : nullptr);
}

std::vector<BYTE> ReadPrinterInfo(HANDLE hPrinter, DWORD dwLevel) {
    return ReadWholeInfo(
        [=](BYTE* pInfo, DWORD cbInfo, DWORD* pcbNeeded) { return GetPrinterW(hPrinter, dwLevel, pInfo, cbInfo, pcbNeeded); });
}

std::u16string GetPrinterName(HANDLE hPrinter) {
    const std::vector<BYTE> info = ReadPrinterInfo(hPrinter, 4);
    if (info.empty()) return {};
    const WCHAR* szName = reinterpret_cast<const PRINTER_INFO_4W*>(info.data())->pPrinterName;
    return szName ? szName : u"";
}

PrinterHandle OpenPrinterByName(const WCHAR* szPrinterName, DWORD dwAccess) {
    PRINTER_DEFAULTSW defaults{nullptr, nullptr, dwAccess};
    HANDLE hPrinter = nullptr;
    const BOOL bOpened = OpenPrinterW(const_cast<WCHAR*>(szPrinterName), &hPrinter, dwAccess ? &defaults : nullptr);
    return PrinterHandle(bOpened ? hPrinter : nullptr);
}
