/*
 * Turns quality names and quality modes into the model's resolutions, and writes a chosen
 * resolution to the members that express it. SetResolution takes a code, which is a position in
 * RESOLUTIONS, and derives the dots per inch, the fine mode, the model's index and the public
 * fields from it.
 */
#include "settings/Resolution.h"
#include <algorithm>

WORD GetQualityResolution(const MD_BASE& model, SHORT nQuality, WORD wCurrent) {
    switch (nQuality) {
        case DMRES_HIGH:   // models that name their qualities say so by default, too
            return model.Flags3.SysJapanese && wCurrent != model.ResIndexHighQua ? model.ResIndexDefault : model.ResIndexHighQua;
        case DMRES_MEDIUM:
            return model.ResIndexProof;
        case DMRES_LOW:
            return model.ResIndexDraft;
        case DMRES_DRAFT:
            return model.Flags3.SysJapanese ? model.ResIndexCustom : model.ResIndexDraft;   // those have a fourth quality
        default:
            return model.ResIndexDefault;
    }
}

WORD GetResolutionCode(const MD_PDLRESOLUTION& pdl, LONG nQualityMode) {
    switch (nQualityMode) {
        case QUALITY_STANDARD:
            return pdl.DefResProof;
        case QUALITY_DRAFT:
            return pdl.DefResDraft;
        case QUALITY_CUSTOM:
            return pdl.DefResCustom;
        default:
            return pdl.DefResHighQua;
    }
}

void SetResolution(DEVMODEW& devMode, PD_MAIN& main, const MD_BASE& model, WORD wCode) {
    // In the order of RESOLUTIONS: code 1 is 600 dpi with fine mode and takes ResIndexFast.
    const WORD wIndexes[] = {model.ResIndexFine, model.ResIndexFast, model.ResIndex600, model.ResIndex300};
    // NO_RESOLUTION is 4, so the result of a failed FindResolutionCode ends here.
    if (wCode >= std::size(wIndexes)) return;
    main.wResolutionClass = wCode;
    main.dwResolution = RESOLUTIONS[wCode].dwDpi;
    main.Fine.bFineMode = RESOLUTIONS[wCode].bFine;
    main.wResolutionIndex = wIndexes[wCode];
    devMode.dmYResolution = static_cast<SHORT>(RESOLUTIONS[wCode].dwDpi);
    if (!model.Flags3.SysJapanese) {
        devMode.dmPrintQuality = devMode.dmYResolution;
        return;
    }
    const struct {
        WORD wIndex;
        SHORT nQuality;
    } qualities[] = {{model.ResIndexCustom, DMRES_DRAFT},
                     {model.ResIndexHighQua, DMRES_HIGH},
                     {model.ResIndexProof, DMRES_MEDIUM},
                     {model.ResIndexDraft, DMRES_LOW}};
    // The first match wins when qualities share an index; without a match dmPrintQuality stays.
    // The names are negative numbers, so GetDotsPerInch goes by the model's record once one is
    // set.
    const auto* pQuality = std::ranges::find(qualities, wIndexes[wCode], [](const auto& quality) { return quality.wIndex; });
    if (pQuality != std::end(qualities)) devMode.dmPrintQuality = pQuality->nQuality;
}
