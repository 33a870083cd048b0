// Settings that print management or the domain forces on users. Every setter notes in Qvpm.Changed what it really changed.
#include <algorithm>
#include "common/DebugLog.h"
#include "common/Handles.h"
#include "common/HostInfo.h"
#include "common/UserRoot.h"
#include "modeldata/CPrinterCommonData.h"
#include "modeldata/ModelLookup.h"
#include "modeldata/ModelTests.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/PolicyKey.h"
#include "settings/ColorRules.h"
#include "settings/Finishing.h"
#include "settings/JobRules.h"
#include "settings/PagesPerSheet.h"
#include "settings/PrintSize.h"
#include "settings/SettingPapers.h"

namespace {

constexpr WCHAR POLICY_KEY[] = u"SOFTWARE\\Policies\\Velmora Drun\\Print Settings";
constexpr WORD MOST_PAGES_PER_SHEET = 25;

bool IsReducible(WORD wPaperID) { return wPaperID == PAPER_A3 || wPaperID == PAPER_B4; }

void SetMonoOptions(PD_MAIN_ColorOptions& options, const MD_BASE& base) {
    switch (base.Flags2.Color_UI_Type) {
        case 2:
        case 4:
        case 6:
            options.bOption3 = options.bDevice4Bpp = options.bDevice4Bpp2 = options.bGloss = 0;
            break;
        case 5:
            options.bOption3 = options.bGloss = 0;
            options.bDevice4Bpp = !base.Flags7.ContinuousToneNotOffered;
            options.bDevice4Bpp2 = 1;
            break;
        default:
            options.bOption7 = 0;
    }
    options.bMonoMarker = 1;
}

// The page keeps its proportions and stands in the middle of the side that leaves room.
void SetPrintSizeScale(PD_MAIN& main, DWORD dwScaleX, DWORD dwScaleY) {
    constexpr DWORD LEAST_ZOOM = 20, LARGEST_FIT = (1 << 12) - 1;
    const DWORD dwZoom = std::clamp(std::min(dwScaleX, dwScaleY), LEAST_ZOOM, LARGEST_FIT);
    const auto getOffset = [=](DWORD dwScale) { return dwScale > dwZoom ? (1 - static_cast<FLOAT>(dwZoom) / dwScale) * 50 : 0.0F; };
    main.PrintSize.wFitX = std::min(dwScaleX, LARGEST_FIT);
    main.PrintSize.wFitY = std::min(dwScaleY, LARGEST_FIT);
    main.PrintSize.bPrintSizeIsPaperSize = main.wPaperSizeIndex == main.wPrintSizeIndex;
    main.wFitScale = static_cast<WORD>(dwZoom);
    main.fScale = static_cast<FLOAT>(dwZoom) * main.wPrintSizeScale / 10000;
    main.fScaleOffsetX = getOffset(dwScaleX);
    main.fScaleOffsetY = getOffset(dwScaleY);
}

}   // namespace

// ---- all of them ----------------------------------------------------------------------------------------------------------

void CPrinterData::SetPolicies(DEVMODEW* pDevMode) {
    SetMonoPolicy(pDevMode);
    SetNupPolicy(pDevMode);
    SetPrintSizePolicy(pDevMode);
    SetTonerlitePolicy(pDevMode);
    SetDuplexPolicy(pDevMode);
    SetCarbonCopyPolicy(pDevMode);
    SetJobStoragePolicy(pDevMode);
}

void CPrinterData::UpdatePolicies(DEVMODEW* pDevMode) {
    const PRINTER_SETUP* pSetup = ViewPrinterSetup();
    const MD_BASE* pBase = GetModelHeader();
    PD_MAIN* pMain = GetMainPrivateDataFromDevMode(pDevMode);
    if (!pSetup || !pBase || !pMain) return;
    const POLICY_AREA policy = pMain->Policy;
    QVPM_AREA_Force& force = pMain->Qvpm.Force;
    if (policy.bMono || policy.bOutlook || !pBase->Flags1.ColorDevice) force.bForceMono = 1;
    if (policy.bTonerlite) force.bForceTonerlite = 1;
    if (!IsTonerForceAllowed(pBase, pSetup->bPdlID)) force.bForceTonerlite = 0;
    if (policy.bDuplex) force.bForceDuplex = 1;
    if (!IsDuplexForceAllowed(pBase, pSetup)) force.bForceDuplex = 0;
    if (policy.bQuickPrint) force.bForceQuickPrint = 1;
    if (policy.bPrintSize) {
        force.bForcePrintSize = 1;
        pMain->Qvpm.wPrintSize = policy.wPrintSize;
    }
    if (policy.bNup) {
        force.bForceNup = 1;
        pMain->Qvpm.bForcedPagesPerSheet = policy.bPagesPerSheet;
    }
    if (policy.bOutlook) {
        force.bOutlook = 1;
        pMain->Qvpm.wOutlookCount = policy.wOutlookCount;
    }
    SetPolicies(pDevMode);
}

// Empty only when there are none. One that can't be made or opened for the moment is left to its readers.
void CPrinterData::GetPolicyKeyPath(WCHAR* szKeyPath) {
    HKEY hOpened = nullptr;
    const LONG lResult =
        RegCreateKeyExW(UserRoot("CPrinterData::GetPolicyKeyPath()"), POLICY_KEY, 0, nullptr, 0, KEY_READ, nullptr, &hOpened, nullptr);
    const RegKey hKey(hOpened);
    StringCchCopyW(szKeyPath, MAX_PATH, MeansNoPolicies(lResult) ? u"" : POLICY_KEY);
}

// ---- colour and toner --------------------------------------------------------------------------------------------------------

void CPrinterData::SetMonoPolicy(DEVMODEW* pDevMode) {
    PD_MAIN* pMain = GetMainPrivateDataFromDevMode(pDevMode);
    const MD_BASE* pBase = GetModelHeader();
    if (!pMain || !pBase || !pMain->Qvpm.Force.bForceMono) return;
    if (pMain->Color.nColorMode != COLORMODE_MONOCHROME) pMain->Qvpm.Changed.bMono = 1;
    pMain->Color.nColorMode = COLORMODE_MONOCHROME;
    SetMonoOptions(pMain->ColorOptions, *pBase);
    if (pMain->ColorCorrect.bHostMatching) ResetColorCorrection(*pMain, *pBase);
    if (pBase->Flags1.ColorDevice) SetDevModeColor(pDevMode, pMain->Color.nColorMode);
}

// PowerPoint takes a monochrome device mode for a wish of the user's and turns its slides grey.
void CPrinterData::SetDevModeColor(DEVMODEW* pDevMode, WORD wColorMode) {
    const PRINTER_SETUP* pSetup = ViewPrinterSetup();
    if (IsProgramAmong(m_szAppPath, {u"powerpnt.exe"}) && !(pSetup && pSetup->HostFlags.bPowerPointColor)) return;
    pDevMode->dmColor = wColorMode == COLORMODE_MONOCHROME ? DMCOLOR_MONOCHROME : DMCOLOR_COLOR;
}

void CPrinterData::SetTonerlitePolicy(DEVMODEW* pDevMode) {
    constexpr BYTE ON = 1, STRONGEST = 3;
    PD_MAIN* pMain = GetMainPrivateDataFromDevMode(pDevMode);
    const MD_BASE* pBase = GetModelHeader();
    if (!pMain || !pBase || !pMain->Qvpm.Force.bForceTonerlite) return;
    const bool bWasOff = pMain->PrintFlags.nTonerlite == 0;
    const bool bLevels = pBase->TonerliteMaxLevel;
    if (bWasOff) pMain->Qvpm.Changed.bTonerlite = 1;
    if (bWasOff && bLevels) pMain->wTonerliteLevel = STRONGEST;
    if (!bLevels && (pBase->Flags4.TonerliteNotAvailable || !pBase->Flags4.New_Tonerlite))
        pMain->PrintFlags.nTonerlite = pMain->bTonerliteLevel = ON;
    else if (bWasOff)
        pMain->PrintFlags.nTonerlite = pMain->bTonerliteLevel = STRONGEST;
    pMain->nQualityMode = QUALITY_CUSTOM;
    pMain->ColorOptions.bGloss = 0;
    if (auto* pPackage = FindBlock<PD_SECURITYPACKAGE>(pDevMode)) pPackage->bOn = 0;
}

BOOL CPrinterData::IsGenericDriver() { return wcsstr(m_szDriverName, u"Generic") != nullptr; }

BOOL CPrinterData::IsTonerliteAvailable(DEVMODEW* pDevMode) {
    const PRINTER_SETUP* pSetup = ViewPrinterSetup();
    const PD_MAIN* pMain = GetMainPrivateDataFromDevMode(pDevMode);
    const MD_BASE* pBase = GetModelHeader();
    if (!pSetup || !pMain || !pBase || pSetup->LockFlags.bSecurity) return FALSE;
    if (pBase->Flags4.New_Tonerlite) return IsInPdlSet(PDLSET_TONER, pSetup->bPdlID);
    if (!pBase->Flags1.ColorDevice || pBase->Flags6.TonerliteLevels) return TRUE;
    if (pBase->Flags2.Color_UI_Type == 4) return FALSE;
    const WORD wColorMode = pMain->Color.nColorMode;
    return wColorMode == COLORMODE_MONOCHROME || (wColorMode == COLORMODE_CUSTOM && pMain->ColorOptions.bMonoMarker);
}

// ---- paper and layout ----------------------------------------------------------------------------------------------------------

void CPrinterData::SetPrintSizePolicy(DEVMODEW* pDevMode) {
    PD_MAIN* pMain = GetMainPrivateDataFromDevMode(pDevMode);
    if (!pMain || !pMain->Qvpm.Force.bForcePrintSize || !pMain->Qvpm.wPrintSize) return;
    const auto getPaper = [this](WORD wIndex) { return GetRecord<MD_PAPERSIZE>(*this, wIndex); };
    const bool bPhoto = IsHostPhotoProgram();
    const MD_PAPERSIZE* pDocumentPaper = getPaper(bPhoto ? pMain->wPrintSizeIndex : pMain->wPaperSizeIndex);
    if (!pDocumentPaper || !IsReducible(pDocumentPaper->ValueID) || !(bPhoto || IsReducible(pDevMode->dmPaperSize))) return;

    WORD wIndex = 0;
    const MD_PAPERSIZE* pForced = getPaper(0);
    while (pForced && pForced->ValueID != pMain->Qvpm.wPrintSize) pForced = getPaper(++wIndex);
    DWORD dwScaleX = 0, dwScaleY = 0;
    const DWORD dwScale = pForced ? GetPrintSizeScale(pDevMode, wIndex, &dwScaleX, &dwScaleY, FALSE) : 0;
    if (!dwScale) return;
    DebugLogPrint("ZqNtUI.dll: CPrinterData::SetPrintSizePolicy() pdMain->Qvpm.wPrintSize = %d!!!!\n", WORD{pMain->Qvpm.wPrintSize});
    ReplacePrintSize(*this, *pMain, wIndex);
    pMain->Qvpm.Changed.bPrintSize = IsPrintSizeReplaced(*pMain) && pMain->Chosen.wReplacedPrintSize != pMain->Qvpm.wPrintSize;
    if (IsUniversalDriver()) pMain->wPaperCode = pForced->StringID;
    SetPrintSizeScale(*pMain, dwScaleX, dwScaleY);
}

void CPrinterData::SetNupPolicy(DEVMODEW* pDevMode) {
    PD_MAIN* pMain = GetMainPrivateDataFromDevMode(pDevMode);
    if (!pMain || !GetModelHeader() || !pMain->Qvpm.Force.bForceNup) return;
    if (pMain->wPagesPerSheet == 1) {
        const WORD wForced = pMain->Qvpm.bForcedPagesPerSheet;
        pMain->Qvpm.Changed.bNup = 1;
        SetPagesPerSheet(*pMain, wForced >= 2 && wForced <= MOST_PAGES_PER_SHEET ? wForced : 2);   // whatever it says, it's more than one
    }
    ReplacePagesPerSheet(*pMain, pMain->wPagesPerSheet, {.bBorder = pMain->Nup.bBorder != 0});
    ApplyNupSettings(pDevMode);
}

// What doesn't go with several pages on a sheet is switched off.
void CPrinterData::ApplyNupSettings(DEVMODEW* pDevMode) {
    PD_MAIN* pMain = GetMainPrivateDataFromDevMode(pDevMode);
    if (!pMain || pMain->wPagesPerSheet <= 1) return;
    pMain->wPrintSizeScale = 100;
    pMain->fScale = pMain->wFitScale / 100.0F;
    EndPoster({this, pDevMode});
    if (pMain->wPagesPerSheet != 2 && !IsStapledInFold(*pMain)) EndBooklet(*pMain);   // stapled ones may have more
    if (pMain->Booklet.bBooklet)
        pMain->CoverPrint.bBackSidePrinted = pMain->CoverPrint.bFrontInside || pMain->CoverPrint.bBackInside;
    else
        pMain->Cover.bCover = pMain->PageInsert.bPageInsert = pMain->Interleaving.bInterleaving = 0;
    pMain->FullBleed.bFullBleed = 0;
    if (auto* pPackage = FindBlock<PD_SECURITYPACKAGE>(pDevMode)) pPackage->dwNumber = 0;
    pMain->PrintFlags.bCollate = pMain->PrintFlags.bNupCollate = 1;
    pDevMode->dmCollate = DMCOLLATE_TRUE;
}

// ---- two-sided printing ---------------------------------------------------------------------------------------------------------

void CPrinterData::SetDuplexPolicy(DEVMODEW* pDevMode) {
    PD_MAIN* pMain = GetMainPrivateDataFromDevMode(pDevMode);
    const MD_BASE* pBase = GetModelHeader();
    if (!pMain || !pBase || pBase->Flags3.DuplexUnitEmpty) return;   // the user turns what no duplex unit can
    const auto* pMediaType = GetRecord<MD_MEDIATYPE>(*this, pMain->wMediaTypeIndex);
    const auto* pSource = GetRecord<MD_PAPERSOURCE>(*this, pMain->wPaperSourceIndex);
    if (pMediaType && pSource && !(pMediaType->Duplex && pSource->Duplex && IsDuplexPaper({this, pDevMode}))) {
        pDevMode->dmDuplex = DMDUP_SIMPLEX;
        pMain->DuplexFlags.bDuplex = pMain->DuplexFlags.bDuplexAllowed = 0;
        return;
    }
    if (!pMain->Qvpm.Force.bForceDuplex || pMain->DuplexFlags.bDuplex) return;
    pMain->Qvpm.Changed.bDuplex = 1;
    ForceDuplex(*pMain);
    if (pDevMode->dmDuplex != DMDUP_HORIZONTAL) pDevMode->dmDuplex = pMain->Duplex.wDuplex;   // beside a booklet the edge stands only there
    EndPoster({this, pDevMode});
}

// ---- copies and stored jobs -----------------------------------------------------------------------------------------------------

void CPrinterData::SetCarbonCopyPolicy(DEVMODEW* pDevMode) {
    PD_MAIN* pMain = GetMainPrivateDataFromDevMode(pDevMode);
    const PRINTER_SETUP* pSetup = ViewPrinterSetup();
    if (!pMain || !pMain->Qvpm.Force.bRestrictCarbonCopy || (pSetup && pSetup->bPdlID == PDL_XPS)) return;
    if (pMain->Tab.bCarbonCopies) pMain->Qvpm.Changed.bCarbonCopy = 1;
    if (pMain->bSecondCarbonCopy) pMain->Qvpm.Changed.bSecondCarbonCopy = 1;
    pMain->Tab.bCarbonCopies = pMain->bSecondCarbonCopy = 0;
}

void CPrinterData::SetJobStoragePolicy(DEVMODEW* pDevMode) {
    PD_MAIN* pMain = GetMainPrivateDataFromDevMode(pDevMode);
    const PRINTER_SETUP* pSetup = ViewPrinterSetup();
    if (!pMain || !pSetup || !IsPolicyManagerUsed(*pSetup) || !pMain->JobStorage.bJobRetention) return;
    pMain->JobStorage.bJobRetention = 0;
    pMain->Qvpm.Changed.bJobStorage = 1;
}
