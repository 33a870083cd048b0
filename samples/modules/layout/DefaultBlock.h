// What a printer begins with. Each module has one.
#pragma once
#include "api/PrivateBlocks.h"

extern const PD_HEADER* const DEFAULT_BLOCK;

template<class Block>
constexpr PD_HEADER MakeHeader(WORD wMainID) {
    return {PD_SIGNATURE, wMainID, 0, PD_VERSION, 0, sizeof(Block)};
}
