// The virtual mailboxes of a printer, in the order of their numbers.
#pragma once
#include "api/StoredRecords.h"
#include "lists/StoredLists.h"

namespace lists {

inline std::vector<VMB_ENTRY> LoadVirtualMailBoxes(CPrinterData& printerData) {
    std::vector<BYTE> data = printerData.ReadPrinterRegData("ZqVMBData");
    const std::vector<BYTE> rest = printerData.ReadPrinterRegData("ZqVMBData2");
    data.insert(data.end(), rest.begin(), rest.end());
    return TakeStoredRecords<VMB_ENTRY>(data, ReadStoredCount(printerData, {"ZqVMBCount"}).value_or(0));
}

}   // namespace lists
