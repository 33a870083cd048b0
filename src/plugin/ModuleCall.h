// Calls into other people's modules. What one throws is logged and goes no further: the driver and the other modules work on.
#pragma once
#include "common/DebugLog.h"

// False when it threw.
template<class Call>
bool CallModule(const Call& call) try {
    call();
    return true;
} catch (...) {
    DebugLogPrint(" *** CallModule(): a module failed\n");
    return false;
}
template<class Call, class Result>
Result CallModule(const Call& call, Result otherwise) {
    CallModule([&] { otherwise = call(); });
    return otherwise;
}
