#pragma once
#include "api/PrivateBlocks.h"

// What such a driver has stored is left alone: its settings have more to say, or more room, than is known here.
inline bool IsOfNewerDriver(DEVMODEW& devMode) {
    const PD_HEADER* const pMain = PrivateBlockChain(&devMode).Find(PD_ID_MAIN, 0);
    return pMain && (pMain->wVersion > PD_VERSION || GetDevModeSize(&devMode) > DEVMODEW_FULL_SIZE);
}
