// Logins and codes of users who may not change the printer's data: kept with the user, for this printer.
#pragma once
#include <span>
#include <string>
#include <vector>
#include "common/CPasswordScrambler.h"
#include "common/PrinterKeys.h"
#include "printerdata/CPrinterData.h"

// Those for print management lie in a key of their own; its client reads them, too.
inline bool WritePolicyUserValue(const CPrinterData& printer, const WCHAR* szValueName, DWORD dwType, std::span<const BYTE> data) {
    std::vector<std::u16string> paths = printer.GetUserKeyNames();
    for (std::u16string& path : paths) path += POLICY_MANAGER_KEY;
    const RegKey hKey = OpenUserKeyToWrite(paths, szValueName, "WritePolicyUserValue()");
    return hKey && RegSetValueExW(hKey.get(), szValueName, 0, dwType, data.data(), static_cast<DWORD>(data.size())) == ERROR_SUCCESS;
}

// Empty when it couldn't be scrambled.
inline std::vector<BYTE> ScrambleText(const char* szText, SIZE_T cbImage) {
    std::vector<BYTE> image(cbImage);
    if (CPasswordScrambler().ScramblePassword(image, szText) < 0) image.clear();
    return image;
}
