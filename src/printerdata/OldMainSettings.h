// Main blocks of older drivers (versions below 347): the same settings at other places, in one of two layouts.
#pragma once
#include "api/PrivateBlocks.h"

enum class OldMainLayout { A, B };
OldMainLayout GetOldMainLayout(const PD_HEADER& old);

// Carries the user's choices into a current block, group by group; a group that the old block is too short for stays as it is.
// The old block may be shorter than the record: only its own size is read.
void CarryOldMainSettings(const PD_HEADER& old, OldMainLayout layout, bool bFeedingEdgeModel, PD_MAIN& current);
