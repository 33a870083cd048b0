#include "common/Handles.h"

RegKey OpenRegKey(HKEY hRoot, const WCHAR* szPath, REGSAM samDesired) {
    HKEY hKey = nullptr;
    return RegKey(RegOpenKeyExW(hRoot, szPath, 0, samDesired, &hKey) == ERROR_SUCCESS ? hKey : nullptr);
}

RegKey CreateRegKey(HKEY hRoot, const WCHAR* szPath, REGSAM samDesired) {
    HKEY hKey = nullptr;
    const LONG lResult = RegCreateKeyExW(hRoot, szPath, 0, nullptr, 0, samDesired, nullptr, &hKey, nullptr);
    return RegKey(lResult == ERROR_SUCCESS ? hKey : nullptr);
}

PrinterHandle OpenPrinterByName(const WCHAR* szPrinterName, DWORD dwAccess) {
    PRINTER_DEFAULTSW defaults{nullptr, nullptr, dwAccess};
    HANDLE hPrinter = nullptr;
    const BOOL bOpened = OpenPrinterW(const_cast<WCHAR*>(szPrinterName), &hPrinter, dwAccess ? &defaults : nullptr);
    return PrinterHandle(bOpened ? hPrinter : nullptr);
}
