// The user boxes of a printer that its administrators and users registered: one list for all users.
#pragma once
#include <vector>
#include "api/StoredRecords.h"

class CPrinterData;

namespace lists {

std::vector<USER_BOX_ENTRY> ReadUserBoxEntries(CPrinterData& printerData);

}   // namespace lists
