// Users' settings profiles: whole device modes among the printer's values or the user's.
#pragma once
#include "platform/format.h"
#include "platform/types.h"

inline constexpr DWORD PROFILE_COUNT = 25;   // the first one is the driver's own default

struct ProfileValueName {
    char szName[64];
    explicit ProfileValueName(DWORD dwProfile) { FormatA(szName, sizeof szName, "QZP_%04d_Default DevMode", dwProfile); }
    operator const char*() const { return szName; }
};
