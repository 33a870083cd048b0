// What the registry's answer says about the key of a user's policies.
#pragma once
#include "platform/registry.h"

// Nobody has made one, or he may not look. After any other failure there may be some.
inline bool MeansNoPolicies(LONG lResult) { return lResult == ERROR_FILE_NOT_FOUND || lResult == ERROR_ACCESS_DENIED; }
