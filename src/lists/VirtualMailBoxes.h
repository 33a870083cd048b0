// The virtual mailboxes of a printer, in the order of their numbers.
#pragma once
#include "api/StoredRecords.h"
#include "lists/StoredLists.h"

namespace lists {

inline std::vector<VMB_ENTRY> LoadVirtualMailBoxes(CPrinterData& printerData) {
    StoredListReader reader(printerData);
    SecretData data = reader.Read("ZqVMBData");
    const SecretData rest = reader.Read("ZqVMBData2");
    data.insert(data.end(), rest.begin(), rest.end());
    if (!reader.IsWhole()) return {};
    return TakeStoredRecords<VMB_ENTRY>(data, reader.ReadCount({"ZqVMBCount"}).value_or(0));
}

}   // namespace lists
