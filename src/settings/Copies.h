// How many copies a job can have.
#pragma once
#include <algorithm>
#include "api/ModelRecords.h"

inline WORD GetMostCopies(const MD_BASE& model) {
    constexpr WORD MOST = 999;
    return std::clamp<WORD>(model.Max_Copy, 1, MOST);
}
