#include "lists/StoredLists.h"

bool SaveStoredList(CPrinterData& printerData, std::vector<std::string> names, std::initializer_list<const char*> olderNames,
                    std::span<const NewValue> values) {
    if (!printerData.IsPrinterConnection()) names.insert(names.end(), olderNames.begin(), olderNames.end());
    return ReplaceJointValues(ValueStore(printerData, false), names, values);
}
