// The virtual mailboxes of a printer, in the order of their numbers.
#pragma once
#include "printerdata/StoredLists.h"
#include "printerdata/StoredRecords.h"

namespace docevent {

inline std::vector<VMB_ENTRY> ReadVirtualMailBoxes(CPrinterData& printerData) {
    std::vector<BYTE> data = printerData.ReadPrinterRegData("ZqVMBData");
    const std::vector<BYTE> rest = printerData.ReadPrinterRegData("ZqVMBData2");
    data.insert(data.end(), rest.begin(), rest.end());
    return TakeStoredRecords<VMB_ENTRY>(data, ReadStoredCount(printerData, {"ZqVMBCount"}));
}

}   // namespace docevent
