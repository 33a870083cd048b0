// Punch units that are device options of their own, named after the holes that they make.
#pragma once
#include "api/ModelIds.h"
#include "api/PrinterSetup.h"

constexpr PunchUnit GetNamedPunchUnit(DWORD dwOptionName) {   // PUNCHUNIT_NONE: the option is none of them
    switch (dwOptionName) {
        case OPTNAME_PUNCH_TWO:
            return PUNCHUNIT_TWO;
        case OPTNAME_PUNCH_TWO_THREE:
            return PUNCHUNIT_TWO_THREE;
        case OPTNAME_PUNCH_TWO_FOUR:
            return PUNCHUNIT_TWO_FOUR;
        default:
            return PUNCHUNIT_NONE;
    }
}

// The setup tells the holes: a device that reports others counts from then on.
inline void NotePunchUnit(PRINTER_SETUP& setup, DWORD dwNameOfNewOption) {
    if (const PunchUnit unit = GetNamedPunchUnit(dwNameOfNewOption)) setup.wPunchUnit = unit;
}
