// The values of a printer and of its user, read whole through the interface that modules have, too.
#pragma once
#include "api/CApiPrinterData.h"
#include "common/StoredValue.h"

template<auto pfnRead>
StoredValue ReadValueOf(CApiPrinterData& printer, const char* szValueName) {
    return ReadWholeValue([&](DWORD*, BYTE* pData, DWORD* pcbData) {
        return (printer.*pfnRead)(szValueName, pData, pcbData) ? LONG{ERROR_SUCCESS} : static_cast<LONG>(GetLastError());
    });
}
inline constexpr auto ReadPrinterValue = ReadValueOf<&CApiPrinterData::GetPrinterRegData>;
inline constexpr auto ReadUserValue = ReadValueOf<&CApiPrinterData::GetUserReg>;
