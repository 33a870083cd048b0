// The system's time as one number.
#pragma once
#include "platform/kernel.h"

inline ULONGLONG GetSystemTicks() {   // of 100 nanoseconds
    FILETIME now;
    GetSystemTimeAsFileTime(&now);
    return ULONGLONG{now.dwHighDateTime} << 32 | now.dwLowDateTime;
}
