// Sheets that the driver puts between the printed ones: covers, inserted pages and sheets between transparencies.
#pragma once
#include "api/PrivateBlocks.h"

inline bool HasExtraSheets(const PD_MAIN& main) {
    return main.Cover.bCover || main.PageInsert.bPageInsert || main.Interleaving.bInterleaving;
}
inline void TurnOffExtraSheets(PD_MAIN& main) { main.Cover.bCover = main.PageInsert.bPageInsert = main.Interleaving.bInterleaving = 0; }

// Print management may limit the pages of a mail; the sheets that the driver adds come on top.
inline void CountMailPages(PD_MAIN& main) {
    WORD wCount = main.Qvpm.wOutlookCount;
    if (main.Interleaving.bInterleaving) wCount *= 2;
    if (main.DuplexFlags.bManualDuplex && main.DuplexFlags.bDuplexInstruction) ++wCount;
    main.Qvpm.wOutlookCount = wCount;
}
