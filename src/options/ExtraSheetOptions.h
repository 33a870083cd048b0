// Sheets between the printed ones, as other options switch them off.
#pragma once
#include "options/OptionTable.h"

void ClearInsertions(const OptionCall& call);   // covers and inserted sheets; on transparencies also those between them

inline void RecalcJobBuffered(PD_MAIN& main) { main.PrintFlags.bJobBuffered = main.PrintFlags.bCollate; }
