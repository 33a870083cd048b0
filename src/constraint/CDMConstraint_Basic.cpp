/*
 * Keeps the resolution, the quality mode and the custom quality fields in step with the printer
 * language, and looks after the basic settings: 600 dpi without smoothing or tonerlite, and plain
 * colours. Resolutions travel as codes, which index RESOLUTIONS and number the bits of MaskRes.
 * ResetToBasicSettings establishes the basic settings and HasBasicSettings recognises them. The
 * two checks switch off a security block whose basic settings are gone; GetDefaultToRestore then
 * decides whether the printer's default quality comes back, and RestoreResolution writes it.
 */
#include <algorithm>
#include <cstring>
#include <iterator>
#include "constraint/CDMConstraint.h"
#include "printerdata/CPrinterData.h"
#include "settings/ColorRules.h"
#include "settings/Finishing.h"
#include "settings/Resolution.h"

namespace {

// Compares raw bytes, so a difference in any field counts, whatever its meaning.
bool IsSame(const PD_MAIN& a, const PD_MAIN& b) { return std::memcmp(&a, &b, sizeof a) == 0; }

// Colours as the document has them, for a monitor with the sRGB primaries.
void SetPlainColors(PD_MAIN& main) {
    constexpr DWORD HSL = 3, KELVIN_6500 = 3;
    main.sMonoBrightness = main.sMonoContrast = 0;
    main.ColorAdjust1 = main.ColorAdjust2 = main.ColorAdjust3 = {};
    main.ColorAdjustMethod.nKind = HSL;
    main.ColorAdjustMethod.nOptions = 0;
    main.dwColorAdjustID = 0;
    main.ColorTemperature.nCode = KELVIN_6500;
    // Chromaticities in thousandths: 640 and 330 are x = 0.640 and y = 0.330, the red of sRGB. The
    // gamma below is in tenths, 22 for 2.2.
    main.dwCIERedX = 640;
    main.dwCIERedY = 330;
    main.dwCIEGreenX = 300;
    main.dwCIEGreenY = 600;
    main.dwCIEBlueX = 150;
    main.dwCIEBlueY = 60;
    main.dwGamma = 22;
    main.InkSimulation.nKind = 1;
    main.MonitorSimulation.nKind = 1;
}

WORD GetCustomResolution(const PD_MAIN& main) { return FindResolutionCode(main.dwCustomQualityResolution, main.bCustomQualityFine); }

void KeepCustomQuality(PD_MAIN& main, const PD_MAIN& from) {
    main.dwCustomQualityResolution = from.dwCustomQualityResolution;
    main.bCustomQualityFine = from.bCustomQualityFine;
    main.bCustomQualitySmoothing = from.bCustomQualitySmoothing;
    main.bTonerliteLevel = from.bTonerliteLevel;
}

}   // namespace

// ---- one resolution in all its forms -------------------------------------------------------------------------------------------

const MD_PDLRESOLUTION* CDMConstraint::GetPDLResolution() { return m_CommonData.GetPDLResolutionRecord(m_pSetup->bPdlID); }

// The leading :: reaches the free function; a plain call would find only this member, which takes
// other arguments.
void CDMConstraint::SetResolution(const Settings& settings, WORD wCode) {
    ::SetResolution(*settings.pDevMode, *settings.pMain, *m_pBase, wCode);
}

bool CDMConstraint::SelectResolution(const Settings& settings, DWORD dwDpi, bool bFine) {
    const WORD wCode = FindResolutionCode(dwDpi, bFine);
    if (!HasRulesFor(settings) || wCode == NO_RESOLUTION) return false;
    const MD_PDLRESOLUTION* pPDL = GetPDLResolution();
    // Code n needs bit n: with MaskRes 6, codes 1 and 2 pass and code 0 is refused. Without a
    // record, each resolution that has a code is accepted.
    if (pPDL && !(pPDL->MaskRes >> wCode & 1)) return false;
    SetResolution(settings, wCode);
    PD_MAIN& main = *settings.pMain;
    // Comes before the two lines below, because they must see the new mode: if no named mode has
    // the resolution, it may just have become QUALITY_CUSTOM, and then the custom fields have to
    // carry the choice.
    if (main.nQualityMode != QUALITY_CUSTOM) main.nQualityMode = FindQualityMode(main.nQualityMode, wCode);
    if (main.nQualityMode == QUALITY_CUSTOM || wCode == RES_300) main.dwCustomQualityResolution = dwDpi;
    if (main.nQualityMode == QUALITY_CUSTOM) main.bCustomQualityFine = bFine;
    return true;
}

// The former mode when it has the resolution, too.
LONG CDMConstraint::FindQualityMode(LONG nFormerMode, WORD wResolutionCode) {
    const MD_PDLRESOLUTION* pPDL = GetPDLResolution();
    if (!pPDL) return QUALITY_NONE;
    // The former mode stands first, so that it is kept when several modes share the resolution.
    // After it, the better quality wins.
    for (const LONG nMode : {nFormerMode, LONG{QUALITY_HIGH}, LONG{QUALITY_STANDARD}, LONG{QUALITY_DRAFT}})
        if (nMode != QUALITY_NONE && GetResolutionCode(*pPDL, nMode) == wResolutionCode) return nMode;
    // Without a usable selector there is no custom mode to fall back on, so the former mode stays
    // although it stands for another resolution.
    return IsQualityModeUsable() ? LONG{QUALITY_CUSTOM} : nFormerMode;
}

bool CDMConstraint::IsResolution600(const Settings& settings) {
    const PD_MAIN& main = *settings.pMain;
    if (main.dwResolution != RESOLUTIONS[RES_600].dwDpi || main.Fine.bFineMode) return false;
    // Japanese models are judged by the index of the resolution, others by the public fields,
    // where both directions must be 600.
    if (m_pBase->Flags3.SysJapanese) return main.wResolutionIndex == m_pBase->ResIndex600;
    return settings.pDevMode->dmPrintQuality == 600 && settings.pDevMode->dmYResolution == 600;
}

bool CDMConstraint::IsQualityModeUsable() { return IsQualitySelectorUsable(m_pBase, m_pSetup->bPdlID, GetPDLResolution()); }

// ---- another printer language ----------------------------------------------------------------------------------------------------

bool CDMConstraint::HasResolutionOfPDL(const Settings& settings) {
    const PD_MAIN& main = *settings.pMain;
    const MD_PDLRESOLUTION* pPDL = GetPDLResolution();
    if (!pPDL || pPDL->PDLID != PdlForModelRecords(m_pSetup->bPdlID)) return true;   // the model names none
    // A custom quality may use any resolution in the language's mask; a named mode must have
    // exactly the one the record gives it. The limit of 16 keeps the shift within the mask's bits.
    if (main.nQualityMode == QUALITY_CUSTOM) return main.wResolutionClass < 16 && pPDL->MaskRes >> main.wResolutionClass & 1;
    return main.wResolutionClass == GetResolutionCode(*pPDL, main.nQualityMode);
}

void CDMConstraint::SelectPDLResolution(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    const MD_PDLRESOLUTION* pPDL = GetPDLResolution();
    if (!pPDL) return;
    // Has to be settled before SetResolution below, which rewrites the resolution that is compared
    // here.
    const bool bByQuality = main.dwResolution == static_cast<DWORD>(settings.pDevMode->dmYResolution) || main.dwResolution == 1;
    main.nQualityMode = bByQuality ? LONG{static_cast<SHORT>(pPDL->DefPrintQua)} : LONG{QUALITY_CUSTOM};
    SetResolution(settings, GetResolutionCode(*pPDL, main.nQualityMode));
    main.PrintFlags.bEdgeSmoothing = 1;
    main.PrintFlags.nTonerlite = 0;

    main.dwQualityPDL = m_pSetup->bPdlID;
    main.bCustomQualitySmoothing = 1;
    main.bTonerliteLevel = 0;
    // A default outside the table leaves the custom resolution and its fine flag as they were;
    // smoothing and tonerlite have already been reset.
    if (pPDL->DefResCustom >= std::size(RESOLUTIONS)) return;
    main.dwCustomQualityResolution = RESOLUTIONS[pPDL->DefResCustom].dwDpi;
    main.bCustomQualityFine = RESOLUTIONS[pPDL->DefResCustom].bFine;
}

// ---- basic settings ---------------------------------------------------------------------------------------------------------------

void CDMConstraint::ResetToBasicSettings(const Settings& settings) {
    if (!HasRulesFor(settings)) return;
    PD_MAIN& main = *settings.pMain;
    if (settings.pWatermark) settings.pWatermark->bWatermarkOn = 0;

    main.PrintFlags.bEdgeSmoothing = main.PrintFlags.nTonerlite = 0;
    SetResolution(settings, RES_600);
    const MD_PDLRESOLUTION* pPDL = GetPDLResolution();
    // With a usable selector, 600 dpi is expressed as a custom quality. Otherwise a named mode
    // that already means 600 dpi is kept, and else the first one that does is taken; if none does,
    // the mode stays.
    if (IsQualityModeUsable()) {
        main.nQualityMode = QUALITY_CUSTOM;
        main.dwCustomQualityResolution = RESOLUTIONS[RES_600].dwDpi;
        main.bCustomQualityFine = main.bCustomQualitySmoothing = main.bTonerliteLevel = 0;
    } else if (pPDL && GetResolutionCode(*pPDL, main.nQualityMode) != RES_600) {
        for (LONG nMode = QUALITY_HIGH; nMode <= QUALITY_CUSTOM; ++nMode) {
            if (GetResolutionCode(*pPDL, nMode) != RES_600) continue;
            main.nQualityMode = nMode;
            break;
        }
    }

    constexpr DWORD PLAIN_ENTRIES[] = {0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    // The copy below takes its length from the local table, so a change in the size of the field
    // must stop the build.
    static_assert(sizeof PLAIN_ENTRIES == sizeof PD_MAIN::dwColorEntries);
    std::memcpy(&main.dwColorEntries, PLAIN_ENTRIES, sizeof PLAIN_ENTRIES);
    std::memset(&main.dwColorReset5968, 0, sizeof main.dwColorReset5968);
    main.dwColorReset5984 = main.dwColorReset5988 = 0;
    main.dwColorAdjustSubKind = 2;
    // HasBasicSettings runs this call and the next on a copy. A plain value added to either is
    // therefore also tested there.
    SetPlainColors(main);
    ResetColorCorrection(main, *m_pBase);
    settings.pDevMode->dmICMMethod = DMICMMETHOD_NONE;
}

bool CDMConstraint::HasBasicSettings(const Settings& settings) {
    const PD_MAIN& main = *settings.pMain;
    if (settings.pWatermark && settings.pWatermark->bWatermarkOn == 1) return false;
    if (main.PrintFlags.bEdgeSmoothing || main.PrintFlags.nTonerlite || !IsResolution600(settings)) return false;
    const bool bCustomQuality = main.nQualityMode == QUALITY_CUSTOM;
    // A custom quality must be at 600 dpi. A named mode counts as basic only where the selector
    // can't be used, just as ResetToBasicSettings leaves it.
    if (bCustomQuality ? main.dwCustomQualityResolution != RESOLUTIONS[RES_600].dwDpi : IsQualityModeUsable()) return false;
    // Making a copy plain and comparing it shows whether the colours were plain already: if the
    // two calls change nothing, they were.
    PD_MAIN basic = main;
    SetPlainColors(basic);
    ResetColorCorrection(basic, *m_pBase);
    return IsSame(basic, main);
}

// The security watermarks need basic settings. Whoever leaves these gets the printer's default resolution back, unless
// another one was chosen already; null then.
const PD_MAIN* CDMConstraint::GetDefaultToRestore(const Settings& settings) {
    const PD_MAIN& main = *settings.pMain;
    const bool bCustomQuality = main.nQualityMode == QUALITY_CUSTOM;
    const bool bBasicMode =
        IsQualityModeUsable() ? bCustomQuality && main.dwCustomQualityResolution == RESOLUTIONS[RES_600].dwDpi : !bCustomQuality;
    // Colours aren't asked about, only resolution and quality. Somebody who has moved on to 1200
    // dpi, say, fails the first test and keeps that choice.
    if (!IsResolution600(settings) || main.PrintFlags.bEdgeSmoothing || main.PrintFlags.nTonerlite || !bBasicMode) return nullptr;
    return m_pPrinterData->GetMainPrivateDataFromDevMode(m_pPrinterData->GetDefaultSettingFromRegW());
}

void CDMConstraint::CheckBasicSettings(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    auto* pBlock = FindBlock<PD_SECUREWATERMARK>(settings.pDevMode);
    if (!pBlock || !pBlock->bOn) return;
    // The smaller fit decides: 100 by 120 counts as whole size, 100 by 90 doesn't.
    const bool bWholeSize = main.PrintSize.bPrintSizeIsPaperSize || std::min(main.PrintSize.wFitX, main.PrintSize.wFitY) == 100;
    if (HasBasicSettings(settings) && main.wPagesPerSheet == 1 && main.PrintFlags.bNoScaleToFit && bWholeSize &&
        main.wPrintSizeScale == 100 && !IsBookletMade(main) && !main.PrintFlags.bPoster)
        return;
    // The watermark gives way, not the settings that conflict with it. It goes off even if no
    // default is restored afterwards.
    pBlock->bOn = 0;
    const PD_MAIN* pDefault = GetDefaultToRestore(settings);
    if (!pDefault) return;
    const LONG nMode = GetQualityMode(*pDefault);
    // A named mode is used directly as the resolution code here, with smoothing on and tonerlite
    // only for draft. A custom one brings its own three values.
    if (nMode == QUALITY_CUSTOM)
        RestoreResolution(settings, *pDefault,
                          {GetCustomResolution(*pDefault), pDefault->bCustomQualitySmoothing, pDefault->bTonerliteLevel});
    else   // the modes stand in the order of their resolutions
        RestoreResolution(settings, *pDefault, {static_cast<WORD>(nMode), 1, nMode == QUALITY_DRAFT});
}

void CDMConstraint::CheckBasicSettings2(const Settings& settings) {
    auto* pBlock = FindBlock<PD_SECURITYPACKAGE>(settings.pDevMode);
    // Unlike the check before, this one doesn't look at layout or scaling. If that check has just
    // restored a default other than the basic settings, this block goes off as well, and a
    // resolution other than 600 dpi then isn't restored twice.
    if (!pBlock || !pBlock->bOn || HasBasicSettings(settings)) return;
    pBlock->bOn = 0;
    const PD_MAIN* pDefault = GetDefaultToRestore(settings);
    const MD_PDLRESOLUTION* pPDL = GetPDLResolution();
    if (!pDefault || !pPDL) return;
    const LONG nMode = GetQualityMode(*pDefault);
    const WORD wCode = nMode == QUALITY_CUSTOM ? GetCustomResolution(*pDefault) : GetResolutionCode(*pPDL, nMode);
    RestoreResolution(settings, *pDefault, {wCode, pDefault->PrintFlags.bEdgeSmoothing, pDefault->PrintFlags.nTonerlite});
}

LONG CDMConstraint::GetQualityMode(const PD_MAIN& defaultMain) {
    const MD_PDLRESOLUTION* pPDL = GetPDLResolution();
    // The record's default is read as a signed 16-bit number, so 0xFFFF would become -1 and not
    // 65535. Without a record, QUALITY_NONE is passed on.
    return defaultMain.nQualityMode == QUALITY_NONE && pPDL ? LONG{static_cast<SHORT>(pPDL->DefPrintQua)} : LONG{defaultMain.nQualityMode};
}

void CDMConstraint::RestoreResolution(const Settings& settings, const PD_MAIN& defaultMain, Quality quality) {
    PD_MAIN& main = *settings.pMain;
    main.nQualityMode = GetQualityMode(defaultMain);
    SetResolution(settings, quality.wResolutionCode);
    main.PrintFlags.bEdgeSmoothing = quality.bSmoothing;
    main.PrintFlags.nTonerlite = quality.nTonerlite;
    // The custom fields come from the default even for a named mode, so that a later switch to
    // custom quality starts from the printer's values.
    KeepCustomQuality(main, defaultMain);
}
