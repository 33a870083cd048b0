// Settings name papers, sources, media types, output bins and devices by their positions in the model's lists. Another model has
// other lists, and so has the same one by a newer description. Beside the positions stands what they mean: while the lists are the
// same, the positions lead, as modules write only them; in other lists everything is looked up again.
#pragma once
#include <optional>
#include <span>
#include <vector>
#include "api/CApiPrinterData.h"
#include "api/StoredRecords.h"

inline constexpr WORD NO_ID = 0xFFFF;
inline constexpr WORD STORED_ID = 1000;   // + the id, in place of a position: print sizes and output bins of stored profiles

// Makes the main block's positions those of this printer, and ids in their place, too. What its lists lack becomes the printer's
// default; the public fields of the device mode that the block comes from tell whether positions without a stamp can be believed.
void ResolvePositions(CApiPrinterData& printer, const DEVMODEW& devMode, PD_MAIN& main);
void NotePositions(CApiPrinterData& printer, PD_MAIN& main);   // they were made with this printer's lists
void NoteIds(CApiPrinterData& printer, PD_MAIN& main);         // after a change of positions that are known to be this printer's
WORD GetPaperId(CApiPrinterData& printer, WORD wPosition);     // NO_ID: there is no such paper
std::optional<WORD> FindPaperPosition(CApiPrinterData& printer, WORD wId);
bool HasPositionsOf(CApiPrinterData& printer, const DEVMODEW& devMode, const PD_MAIN& main);
bool AreOfThisPrinter(CApiPrinterData& printer, const DEVMODEW& devMode);   // not of another one, of the same model or not

// Devices that this model doesn't list aren't installed.
void ResolveSetup(CApiPrinterData& printer, PRINTER_SETUP& setup);

// The ids that an administrator has given to the paper sources, for programs that expect others: one for each source of this model,
// in its order. Nothing when there are none.
std::vector<BIN_REASSIGN_ENTRY> ReadReassignedSources(CApiPrinterData& printer);
std::vector<BIN_REASSIGN_ENTRY> ResolveReassignedSources(CApiPrinterData& printer, std::span<const BYTE> stored);
void NoteReassignedSources(CApiPrinterData& printer, PRINTER_SETUP& setup);   // they were given to this model's
