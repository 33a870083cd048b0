// Who and where this computer is, as texts that are stamped on pages. Empty when the system doesn't tell.
#pragma once
#include <span>
#include <string>
#include "api/CApiPrinterData.h"

namespace machine {

std::u16string GetComputerName();
std::u16string GetUserName();
std::u16string GetIPAddress(CApiPrinterData* pPrinter);   // with a printer also one of the new kind, which its driver's files find
std::u16string GetMACAddress();                           // of the first network card: 00-1B-21-3A-4F-5C

// How the user writes them, not what they are now.
std::u16string GetDateFormat();
std::u16string GetTimeFormat();
std::u16string GetDateTimeFormat();

// ---- parts of the above --------------------------------------------------------------------------------------------------------
std::string ByteToHex(BYTE value);
std::string FormatMACAddress(std::span<const BYTE> address);   // empty unless there are six bytes

}   // namespace machine
