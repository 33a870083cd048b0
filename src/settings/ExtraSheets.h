// Sheets that the driver puts between the printed ones: covers, inserted pages and sheets between transparencies.
#pragma once
#include "api/PrivateBlocks.h"

inline bool HasExtraSheets(const PD_MAIN& main) {
    return main.Cover.bCover || main.PageInsert.bPageInsert || main.Interleaving.bInterleaving;
}
inline void TurnOffExtraSheets(PD_MAIN& main) { main.Cover.bCover = main.PageInsert.bPageInsert = main.Interleaving.bInterleaving = 0; }
