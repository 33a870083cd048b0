// How many dots of the printer an inch has.
#pragma once
#include "api/ModelIds.h"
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

// ---- the resolutions that models know, by ResolutionCode ---------------------------------------------------------------------------
inline constexpr struct { DWORD dwDpi, bFine; } RESOLUTIONS[] = {{1200, 0}, {600, 1}, {600, 0}, {300, 0}};
inline constexpr WORD NO_RESOLUTION = std::size(RESOLUTIONS);

constexpr WORD FindResolutionCode(DWORD dwDpi, DWORD bFine) {   // NO_RESOLUTION: there is none
    WORD wCode = 0;
    while (wCode < NO_RESOLUTION && !(RESOLUTIONS[wCode].dwDpi == dwDpi && RESOLUTIONS[wCode].bFine == bFine)) ++wCode;
    return wCode;
}
// What a printer language prints where so many dots are asked for.
constexpr LONG GetPrintedDpi(DWORD dwPdl, LONG lDpi) {
    constexpr LONG MIDDLE_DPI = 600;   // the most that PCL 5 prints, and the one that PDF does
    if (dwPdl == PDL_PDF) return MIDDLE_DPI;
    return IsOneOf(dwPdl, PDL_PCL5C, PDL_PCL5E) && lDpi > MIDDLE_DPI ? MIDDLE_DPI : lDpi;
}

// The index for one of the DMRES_ names; for others the default's. wCurrent: the one that goes with the name until now.
WORD GetQualityResolution(const MD_BASE& model, SHORT nQuality, WORD wCurrent);
WORD GetResolutionCode(const MD_PDLRESOLUTION& pdl, LONG nQualityMode);

// One resolution in all its forms. A code that there isn't changes nothing.
void SetResolution(DEVMODEW& devMode, PD_MAIN& main, const MD_BASE& model, WORD wCode);
