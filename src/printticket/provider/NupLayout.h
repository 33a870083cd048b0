// Several pages on a sheet, as tickets know them.
#pragma once
#include "printticket/provider/Keywords.h"

struct NupGrid {
    int cColumns = 1, cRows = 1;
};
NupGrid GetNupGrid(const TicketSettings& settings);

// Print management may demand several pages on a sheet of everyone who prints one. Counts that no printer knows are ignored.
void ForcePagesPerSheet(const TicketSettings& settings);
