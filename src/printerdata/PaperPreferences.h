// The order in which a user wants to see the papers of a printer.
#pragma once
#include <vector>
#include "api/ModelRecords.h"
#include "printerdata/CPrinterData.h"

using ModelPapers = std::vector<const MD_PAPERSIZE*>;   // null: an entry that stays empty

// Puts the preferred papers first and empty entries in place of the others. Without preferences the papers stay as they are.
void OrderPapersByPreference(CPrinterData& printerData, ModelPapers& papers);

BOOL HasPrintAndPageSizePreferences(CPrinterData* pPrinterData);   // creates those that are missing; TRUE, too, where they can't be stored
void ResetPrintAndPageSizeRegistryData(CPrinterData* pPrinterData);
