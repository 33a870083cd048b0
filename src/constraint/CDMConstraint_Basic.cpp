#include <algorithm>
#include <cstring>
#include <iterator>
#include "constraint/CDMConstraint.h"
#include "printerdata/CPrinterData.h"
#include "settings/ColorRules.h"
#include "settings/Finishing.h"
#include "settings/Resolution.h"

namespace {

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

void CDMConstraint::SetResolution(DEVMODEW* pDevMode, PD_MAIN& main, WORD wCode) { ::SetResolution(*pDevMode, main, *m_pBase, wCode); }

bool CDMConstraint::SelectResolution(DEVMODEW* pDevMode, DWORD dwDpi, bool bFine) {
    const WORD wCode = FindResolutionCode(dwDpi, bFine);
    PD_MAIN* pMain = HasPrinter() ? FindMain(pDevMode) : nullptr;
    if (!pMain || wCode == NO_RESOLUTION) return false;
    const MD_PDLRESOLUTION* pPDL = GetPDLResolution();
    if (pPDL && !(pPDL->MaskRes >> wCode & 1)) return false;
    SetResolution(pDevMode, *pMain, wCode);
    if (pMain->nQualityMode != QUALITY_CUSTOM) pMain->nQualityMode = FindQualityMode(pMain->nQualityMode, wCode);
    if (pMain->nQualityMode == QUALITY_CUSTOM || wCode == RES_300) pMain->dwCustomQualityResolution = dwDpi;
    if (pMain->nQualityMode == QUALITY_CUSTOM) pMain->bCustomQualityFine = bFine;
    return true;
}

// The former mode when it has the resolution, too.
LONG CDMConstraint::FindQualityMode(LONG nFormerMode, WORD wResolutionCode) {
    const MD_PDLRESOLUTION* pPDL = GetPDLResolution();
    if (!pPDL) return QUALITY_NONE;
    for (const LONG nMode : {nFormerMode, LONG{QUALITY_HIGH}, LONG{QUALITY_STANDARD}, LONG{QUALITY_DRAFT}})
        if (nMode != QUALITY_NONE && GetResolutionCode(*pPDL, nMode) == wResolutionCode) return nMode;
    return IsQualityModeUsable() ? LONG{QUALITY_CUSTOM} : nFormerMode;
}

bool CDMConstraint::IsResolution600(const DEVMODEW* pDevMode, const PD_MAIN& main) {
    if (main.dwResolution != RESOLUTIONS[RES_600].dwDpi || main.Fine.bFineMode) return false;
    if (m_pBase->Flags3.SysJapanese) return main.wResolutionIndex == m_pBase->ResIndex600;
    return pDevMode->dmPrintQuality == 600 && pDevMode->dmYResolution == 600;
}

bool CDMConstraint::IsQualityModeUsable() { return IsQualitySelectorUsable(m_pBase, m_pSetup->bPdlID, GetPDLResolution()); }

// ---- another printer language ----------------------------------------------------------------------------------------------------

bool CDMConstraint::HasResolutionOfPDL(const PD_MAIN& main) {
    const MD_PDLRESOLUTION* pPDL = GetPDLResolution();
    if (!pPDL || pPDL->PDLID != PdlForModelRecords(m_pSetup->bPdlID)) return true;   // the model names none
    if (main.nQualityMode == QUALITY_CUSTOM) return main.wResolutionClass < 16 && pPDL->MaskRes >> main.wResolutionClass & 1;
    return main.wResolutionClass == GetResolutionCode(*pPDL, main.nQualityMode);
}

void CDMConstraint::SelectPDLResolution(DEVMODEW* pDevMode, PD_MAIN& main) {
    const MD_PDLRESOLUTION* pPDL = GetPDLResolution();
    if (!pPDL) return;
    const bool bByQuality = main.dwResolution == static_cast<DWORD>(pDevMode->dmYResolution) || main.dwResolution == 1;
    main.nQualityMode = bByQuality ? LONG{static_cast<SHORT>(pPDL->DefPrintQua)} : LONG{QUALITY_CUSTOM};
    SetResolution(pDevMode, main, GetResolutionCode(*pPDL, main.nQualityMode));
    main.PrintFlags.bEdgeSmoothing = 1;
    main.PrintFlags.nTonerlite = 0;

    main.dwQualityPDL = m_pSetup->bPdlID;
    main.bCustomQualitySmoothing = 1;
    main.bTonerliteLevel = 0;
    if (pPDL->DefResCustom >= std::size(RESOLUTIONS)) return;
    main.dwCustomQualityResolution = RESOLUTIONS[pPDL->DefResCustom].dwDpi;
    main.bCustomQualityFine = RESOLUTIONS[pPDL->DefResCustom].bFine;
}

// ---- basic settings ---------------------------------------------------------------------------------------------------------------

void CDMConstraint::ResetToBasicSettings(DEVMODEW* pDevMode) {
    PD_MAIN* pMain = HasPrinter() ? FindMain(pDevMode) : nullptr;
    if (!pMain) return;
    auto* pWatermark = FindBlock<PD_WATERMARK>(pDevMode);
    if (pWatermark) pWatermark->bWatermarkOn = 0;

    pMain->PrintFlags.bEdgeSmoothing = pMain->PrintFlags.nTonerlite = 0;
    SetResolution(pDevMode, *pMain, RES_600);
    const MD_PDLRESOLUTION* pPDL = GetPDLResolution();
    if (IsQualityModeUsable()) {
        pMain->nQualityMode = QUALITY_CUSTOM;
        pMain->dwCustomQualityResolution = RESOLUTIONS[RES_600].dwDpi;
        pMain->bCustomQualityFine = pMain->bCustomQualitySmoothing = pMain->bTonerliteLevel = 0;
    } else if (pPDL && GetResolutionCode(*pPDL, pMain->nQualityMode) != RES_600) {
        for (LONG nMode = QUALITY_HIGH; nMode <= QUALITY_CUSTOM; ++nMode) {
            if (GetResolutionCode(*pPDL, nMode) != RES_600) continue;
            pMain->nQualityMode = nMode;
            break;
        }
    }

    constexpr DWORD PLAIN_ENTRIES[] = {0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    static_assert(sizeof PLAIN_ENTRIES == sizeof PD_MAIN::dwColorEntries);
    std::memcpy(&pMain->dwColorEntries, PLAIN_ENTRIES, sizeof PLAIN_ENTRIES);
    std::memset(&pMain->dwColorReset5968, 0, sizeof pMain->dwColorReset5968);
    pMain->dwColorReset5984 = pMain->dwColorReset5988 = 0;
    pMain->dwColorAdjustSubKind = 2;
    SetPlainColors(*pMain);
    ResetColorCorrection(*pMain, *m_pBase);
    pDevMode->dmICMMethod = DMICMMETHOD_NONE;
}

bool CDMConstraint::HasBasicSettings(DEVMODEW* pDevMode, const PD_MAIN& main) {
    const auto* pWatermark = FindBlock<PD_WATERMARK>(pDevMode);
    if (pWatermark && pWatermark->bWatermarkOn == 1) return false;
    if (main.PrintFlags.bEdgeSmoothing || main.PrintFlags.nTonerlite || !IsResolution600(pDevMode, main)) return false;
    const bool bCustomQuality = main.nQualityMode == QUALITY_CUSTOM;
    if (bCustomQuality ? main.dwCustomQualityResolution != RESOLUTIONS[RES_600].dwDpi : IsQualityModeUsable()) return false;
    PD_MAIN basic = main;
    SetPlainColors(basic);
    ResetColorCorrection(basic, *m_pBase);
    return IsSame(basic, main);
}

// The security watermarks need basic settings. Whoever leaves these gets the printer's default resolution back, unless
// another one was chosen already; null then.
const PD_MAIN* CDMConstraint::GetDefaultToRestore(const DEVMODEW* pDevMode, const PD_MAIN& main) {
    const bool bCustomQuality = main.nQualityMode == QUALITY_CUSTOM;
    const bool bBasicMode =
        IsQualityModeUsable() ? bCustomQuality && main.dwCustomQualityResolution == RESOLUTIONS[RES_600].dwDpi : !bCustomQuality;
    if (!IsResolution600(pDevMode, main) || main.PrintFlags.bEdgeSmoothing || main.PrintFlags.nTonerlite || !bBasicMode) return nullptr;
    return m_pPrinterData->GetMainPrivateDataFromDevMode(m_pPrinterData->GetDefaultSettingFromRegW());
}

void CDMConstraint::CheckBasicSettings(DEVMODEW* pDevMode, PD_MAIN& main) {
    auto* pBlock = FindBlock<PD_SECUREWATERMARK>(pDevMode);
    if (!pBlock || !pBlock->bOn) return;
    const bool bWholeSize = main.PrintSize.bPrintSizeIsPaperSize || std::min(main.PrintSize.wFitX, main.PrintSize.wFitY) == 100;
    if (HasBasicSettings(pDevMode, main) && main.wPagesPerSheet == 1 && main.PrintFlags.bNoScaleToFit && bWholeSize &&
        main.wPrintSizeScale == 100 && !IsBookletMade(main) && !main.PrintFlags.bPoster)
        return;
    pBlock->bOn = 0;
    const PD_MAIN* pDefault = GetDefaultToRestore(pDevMode, main);
    if (!pDefault) return;
    const LONG nMode = GetQualityMode(*pDefault);
    if (nMode == QUALITY_CUSTOM)
        RestoreResolution(pDevMode, main, *pDefault,
                          {GetCustomResolution(*pDefault), pDefault->bCustomQualitySmoothing, pDefault->bTonerliteLevel});
    else   // the modes stand in the order of their resolutions
        RestoreResolution(pDevMode, main, *pDefault, {static_cast<WORD>(nMode), 1, nMode == QUALITY_DRAFT});
}

void CDMConstraint::CheckBasicSettings2(DEVMODEW* pDevMode, PD_MAIN& main) {
    auto* pBlock = FindBlock<PD_SECURITYPACKAGE>(pDevMode);
    if (!pBlock || !pBlock->bOn || HasBasicSettings(pDevMode, main)) return;
    pBlock->bOn = 0;
    const PD_MAIN* pDefault = GetDefaultToRestore(pDevMode, main);
    const MD_PDLRESOLUTION* pPDL = GetPDLResolution();
    if (!pDefault || !pPDL) return;
    const LONG nMode = GetQualityMode(*pDefault);
    const WORD wCode = nMode == QUALITY_CUSTOM ? GetCustomResolution(*pDefault) : GetResolutionCode(*pPDL, nMode);
    RestoreResolution(pDevMode, main, *pDefault, {wCode, pDefault->PrintFlags.bEdgeSmoothing, pDefault->PrintFlags.nTonerlite});
}

LONG CDMConstraint::GetQualityMode(const PD_MAIN& defaultMain) {
    const MD_PDLRESOLUTION* pPDL = GetPDLResolution();
    return defaultMain.nQualityMode == QUALITY_NONE && pPDL ? LONG{static_cast<SHORT>(pPDL->DefPrintQua)} : LONG{defaultMain.nQualityMode};
}

void CDMConstraint::RestoreResolution(DEVMODEW* pDevMode, PD_MAIN& main, const PD_MAIN& defaultMain, Quality quality) {
    main.nQualityMode = GetQualityMode(defaultMain);
    SetResolution(pDevMode, main, quality.wResolutionCode);
    main.PrintFlags.bEdgeSmoothing = quality.bSmoothing;
    main.PrintFlags.nTonerlite = quality.nTonerlite;
    KeepCustomQuality(main, defaultMain);
}
