// How many dots of the printer an inch has.
#pragma once
#include "modeldata/ModelLookup.h"

struct DotsPerInch {
    LONG x, y;
};

// A device mode may name a quality in place of a number; then the model's resolution counts.
inline DotsPerInch GetDotsPerInch(CApiPrinterData& printer, const DEVMODEW& devMode) {
    constexpr DotsPerInch FALLBACK = {300, 300};
    if (devMode.dmPrintQuality > 0 && devMode.dmYResolution > 0) return {devMode.dmPrintQuality, devMode.dmYResolution};
    const auto* const pResolution = AsRecord<MD_RESOLUTION>(printer.GetCurrentResolutionRecord());
    if (!pResolution || !pResolution->ResolutionX || !pResolution->ResolutionY) return FALLBACK;
    return {pResolution->ResolutionX, pResolution->ResolutionY};
}
