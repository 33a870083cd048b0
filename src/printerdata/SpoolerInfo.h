// What the spooler tells of a printer and its driver, asked for by the type of the record.
#pragma once
#include "api/CApiPrinterData.h"
#include "common/Handles.h"

template<class Info>
inline constexpr DWORD PRINTER_LEVEL = 0;
template<>
inline constexpr DWORD PRINTER_LEVEL<PRINTER_INFO_2W> = 2;
template<>
inline constexpr DWORD PRINTER_LEVEL<PRINTER_INFO_4W> = 4;
template<>
inline constexpr DWORD PRINTER_LEVEL<PRINTER_INFO_5W> = 5;
template<>
inline constexpr DWORD PRINTER_LEVEL<PRINTER_INFO_8W> = 8;
template<>
inline constexpr DWORD PRINTER_LEVEL<PRINTER_INFO_9W> = 9;

template<class Info>
inline constexpr DWORD DRIVER_LEVEL = 0;
template<>
inline constexpr DWORD DRIVER_LEVEL<DRIVER_INFO_3W> = 3;   // tells all that the lower ones do

// Null when the spooler doesn't tell. The record stays the printer data's own, until it is asked for again.
template<class Info>
Info* GetSpoolerInfo(CApiPrinterData& printer) {
    static_assert(PRINTER_LEVEL<Info> || DRIVER_LEVEL<Info>, "the spooler has no such record");
    void* const pInfo = PRINTER_LEVEL<Info> ? printer.GetPrinterInfoW(PRINTER_LEVEL<Info>) : printer.GetDriverInfoW(DRIVER_LEVEL<Info>);
    return static_cast<Info*>(pInfo);
}

// The record as it is now, with what it points to; empty when the spooler doesn't tell.
template<class Info>
std::vector<BYTE> ReadSpoolerInfo(CApiPrinterData& printer) {
    return ReadWholeInfo([&](BYTE* pInfo, DWORD cbInfo, DWORD* pcbNeeded) {   // opens the printer anew where a module has closed it
        return printer.GetPrinterInfo(PRINTER_LEVEL<Info>, pInfo, cbInfo, pcbNeeded);
    });
}
