// What the driver itself notes in settings for as long as it works on them: what policies and print management force on their user,
// and how he signed in there. From outside it is never believed, and nobody gets it but the renderer of a job.
#pragma once
#include "api/CApiPrinterData.h"
#include "api/PrivateBlocks.h"

// What only came along with a booklet or extra sheets is noted in bits that other builds may fill with something else: only notes that
// the settings bear out stay.
void CorrectLayoutNotes(PD_MAIN& main);

// bColorAllowed, which makes an exception from restricted colour, only counts when the printer's default has it, too.
void ForgetDriverNotes(CApiPrinterData& printer, const PrivateBlockChain& blocks);
inline void ForgetDriverNotes(CApiPrinterData& printer, DEVMODEW* pDevMode) { ForgetDriverNotes(printer, PrivateBlockChain(pDevMode)); }
