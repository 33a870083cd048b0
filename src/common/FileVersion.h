// Versions of module files, as one number that compares as the version does.
#pragma once
#include "platform/kernel.h"

constexpr ULONGLONG MakeFileVersion(WORD a, WORD b, WORD c, WORD d) {
    return ULONGLONG{a} << 48 | ULONGLONG{b} << 32 | ULONGLONG{c} << 16 | d;
}

ULONGLONG GetFileVersion64(const WCHAR* szPath);   // 0 for a missing file and for one without a version
