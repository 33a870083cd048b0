#include "modeldata/ModelTests.h"
#include <algorithm>
#include "api/ModelIds.h"
#include "common/TextConvert.h"
#include "modeldata/ModelTables.h"
#include "modeldata/ModelText.h"

namespace {
constexpr DWORD CUSTOMER_16 = 16;   // Custom_UI: no device picture, TrueType texts as bitmaps
constexpr DWORD CUSTOMER_22 = 22;   // custom papers without margins
}

MODEL_ID GetModelId(const MD_BASE* pBase) {
    if (!pBase) return {0, 0};
    return {pBase->Flags2.ThreeDDataType, pBase->Flags3.ExtGroupIDFlag ? pBase->ThreeDDataNumber : pBase->Flags2.ThreeDDataShortNumber};
}

MODEL_ID GetPictureModelId(const MD_BASE* pBase) {
    if (pBase && pBase->Flags4.Custom_UI == CUSTOMER_16) return {0, 0};
    return GetModelId(pBase);
}

DWORD GetModelCode(const MD_BASE* pBase) { return pBase ? pBase->ThreeDDataNumber : 0; }
DWORD GetPartnerBrand(const MD_BASE* pBase) { return pBase && pBase->Flags1.OEM_ID ? pBase->Flags2.OEM_Res_ID : 0; }

std::optional<MODEL_ID> GetModelIdFromFileName(std::u16string_view name) {
    name = name.substr(0, name.rfind(u'.'));
    name.remove_prefix(std::min(name.find_first_of(u"0123456789"), name.size()));
    if (name.size() < 2) return {};
    std::u16string_view family = name.substr(1, 1), number = name.substr(2, 2);
    return MODEL_ID{static_cast<DWORD>(NextNumber(&family)), static_cast<DWORD>(NextNumber(&number))};
}

bool IsModelIn(MODEL_ID id, std::span<const MODEL_RANGE> ranges) {
    return std::any_of(ranges.begin(), ranges.end(), [id](const MODEL_RANGE& range) {
        return range.dwFamily == id.dwFamily && range.dwFirst <= id.dwNumber && id.dwNumber <= range.dwLast;
    });
}

// ---- family and number --------------------------------------------------------------------------------------------------
bool IsColorTrueTypeModel(const MD_BASE* pBase) {
    return pBase && pBase->Flags1.ColorDevice &&
           IsModelIn(GetPictureModelId(pBase), {{1, 33, ANY_NUMBER}, {2, 28, ANY_NUMBER}, {3, 30, ANY_NUMBER}, {4, 10, ANY_NUMBER}});
}

bool IsBitmapTrueTypeModel(const MD_BASE* pBase) { return pBase && pBase->Flags4.Custom_UI == CUSTOMER_16; }
bool IsBorderlessCustomModel(const MD_BASE* pBase) { return pBase && pBase->Flags4.Custom_UI == CUSTOMER_22; }

bool IsVectorVpdl(const PRINTER_SETUP* pSetup) { return pSetup && pSetup->bPdlID == PDL_VPDL && !pSetup->RasterFlags.bRasterMode; }

bool IsLateModel(const MD_BASE* pBase) {
    const MODEL_ID id = GetModelId(pBase);
    return IsModelIn(id, {{4, 10, ANY_NUMBER}}) || (id.dwFamily >= 3 && id.dwNumber >= 62);
}

bool IsEmptyCodeModel(const MD_BASE* pBase) {
    const MODEL_ID id = GetModelId(pBase);
    return IsLateModel(pBase) && (id.dwNumber != 70 || id.dwFamily == 4);
}

bool IsLongEmailModel(const MD_BASE* pBase) { return IsModelIn(GetModelId(pBase), {{3, 36}, {3, 42, 43}, {3, 54, 57}}); }

bool IsJobPasswordModel(const MD_BASE* pBase) {
    const MODEL_ID id = GetModelId(pBase);
    if (id.dwFamily != 3 && id.dwFamily != 4) return false;
    const DWORD n = id.dwNumber;
    return (10 <= n && n <= 13) || (88 <= n && n <= 94) || (97 <= n && n <= 99) || (62 <= n && n <= 65 && pBase->Flags8.SupportHashMode);
}

bool IsQvpmCredentialModel(const MD_BASE* pBase) { return IsModelIn(GetModelId(pBase), {{2, 18}, {2, 21}}); }

bool IsFullInnerFinisherModel(const MD_BASE* pBase) {
    return IsModelIn(GetModelId(pBase), {{2, 94, 95}, {3, 34}, {3, 51, 52}, {3, 61, 65}});
}

bool IsPunchLimitedModel(const MD_BASE* pBase) { return IsFullInnerFinisherModel(pBase) || IsModelIn(GetModelId(pBase), {{3, 79}}); }

bool IsCassette5SwapModel(const MD_BASE* pBase) {
    return IsModelIn(GetModelId(pBase), {{2, 53, 56}, {2, 92, 95}, {3, 34}, {3, 51, 52}, {3, 58, 59}, {3, 61, 65}});
}

bool IsSideDeckCassette5Model(const MD_BASE* pBase) {
    return IsCassette5SwapModel(pBase) || IsModelIn(GetModelId(pBase), {{1, 46}, {2, 39}, {2, 42, 44}});
}

bool IsSideDeckOptionModel(const MD_BASE* pBase) {
    return IsSideDeckCassette5Model(pBase) || IsModelIn(GetModelId(pBase), {{2, 96}, {4, 10, ANY_NUMBER}});
}

bool IsPairedFeederModel(const MD_BASE* pBase) { return IsModelIn(GetModelId(pBase), {{1, 18}, {2, 16}}); }
bool NeedsOption3ForFinisher(const MD_BASE* pBase) { return IsModelIn(GetModelId(pBase), {{2, 25}, {2, 28}}); }
bool IsStackedFeederModel(const MD_BASE* pBase) { return IsModelIn(GetModelId(pBase), {{1, 33, 35}, {1, 40}, {2, 40}}); }
bool IsRightTrayModel(const MD_BASE* pBase) { return IsModelIn(GetModelId(pBase), {{2, 39}, {2, 44}}); }
bool IsSideFeederModel(const MD_BASE* pBase) { return IsSideDeckOptionModel(pBase) || IsModel3_88(pBase); }
bool IsFinisherAddOnFreeModel(const MD_BASE* pBase) {
    const MODEL_ID id = GetModelId(pBase);
    return id.dwFamily > 2 && id.dwNumber >= 62;
}
bool IsOptionsByLanguageModel(const MD_BASE* pBase) {
    return pBase && pBase->Flags2.ThreeDDataType == 2 && GetModelCode(pBase) == 19 && pBase->PrintSpeed == 20;
}
bool IsModel3_88(const MD_BASE* pBase) { return IsModelIn(GetModelId(pBase), {{3, 88, 89}}); }
bool IsVellumLimitedModel(const MD_BASE* pBase) { return IsModelIn(GetModelId(pBase), {{2, 93}}); }

// ---- attributes -------------------------------------------------------------------------------------------------------------
bool HasInternalStorage(const MD_BASE* pBase) { return pBase && (pBase->Flags1.BuiltInHardDisk || pBase->Flags1.BuiltInRAMDisk); }

bool HasRotationStorage(const MD_BASE* pBase, const PRINTER_SETUP* pSetup) {
    if (!pBase) return false;
    if (HasInternalStorage(pBase)) return true;
    if (!pSetup) return false;
    const auto& device = pSetup->DeviceFlags;
    return device.bHardDisk || device.bSSD || (device.bRamDisk && pSetup->dwMemorySize >= pBase->MinRAMMemory);
}

bool IsPrintBoxModel(const MD_BASE* pBase) { return IsEdgePunchModel(pBase) && pBase->Flags1.BuiltInHardDisk; }
bool IsEdgePunchModel(const MD_BASE* pBase) { return pBase && IsOneOf(pBase->QVStapleType, 3, 5); }
bool IsLimitedFolderModel(const MD_BASE* pBase) { return pBase && IsOneOf(pBase->QVStapleType, 3, 4, 5); }

bool CheckPunchStapleModel(const MD_BASE* pBase) {
    return pBase && !pBase->Flags2.A3_or_A4_Machine && (pBase->Flags1.Punch || pBase->Flags3.Staple);
}

bool IsSetToMonochrome(const MD_BASE* pBase, const PRINTER_SETUP* pSetup) {
    return pBase && pSetup && pBase->Flags3.MonochromeOnly && pSetup->DeviceFlags.bMonoConfigured;
}

bool IsEnvelopePromptModel(const MD_BASE* pBase) {
    return pBase && (pBase->StatusMonitorType == 2 || (pBase->StatusMonitorType >= 4 && pBase->Flags7.Envelope_Mode));
}

bool HasDuplexUnit(const MD_BASE* pBase, const PRINTER_SETUP* pSetup) {
    return pBase && (pBase->Flags1.DuplexStandard || (pBase->Flags1.DuplexUnit && pSetup && pSetup->DeviceFlags.bDuplexUnit));
}

bool IsDuplexForceAllowed(const MD_BASE* pBase, const PRINTER_SETUP* pSetup) {
    return HasDuplexUnit(pBase, pSetup) && !pBase->Flags3.DuplexUnitEmpty;
}

bool IsTonerForceAllowed(const MD_BASE* pBase, DWORD dwPDL) {
    if (!pBase) return false;
    if (pBase->Flags4.New_Tonerlite && !IsInPdlSet(PDLSET_TONER, dwPDL)) return false;
    return !(pBase->Flags1.ColorDevice && pBase->Flags2.Color_UI_Type == 4);
}

bool IsQualitySelectorUsable(const MD_BASE* pBase, DWORD dwPDL, const MD_PDLRESOLUTION* pResolution) {
    if (!pBase) return false;
    const bool bNoRefinement = pBase->Flags2.NoVIR || dwPDL == PDL_XPS;
    return !(bNoRefinement && pBase->Flags4.TonerliteNotAvailable && pResolution && pResolution->NumRes == 1);
}

// ---- papers, media and bins -----------------------------------------------------------------------------------------------------
bool IsPaperAvailable(const MD_BASE* pBase, DWORD dwPaperID, bool bForcePrintSize) {
    if (!pBase || dwPaperID == PAPER_STOCK_FORM || (PAPER_A0 <= dwPaperID && dwPaperID <= PAPER_B3)) return false;
    const bool bLarge = dwPaperID == PAPER_A3 || dwPaperID == PAPER_B4;
    return !bLarge || (pBase->Flags2.A3_or_A4_Machine && !bForcePrintSize);
}

bool IsRotateCollatePaper(const MD_BASE* pBase, const MD_PAPERSIZE* pPaper, DWORD dwIndex) {
    if (!pBase || !pPaper) return false;
    if (pBase->Flags4.LimitRC) return IsOneOf(pPaper->StringID, PAPERCODE_LETTER, PAPERCODE_A4);
    const DWORD dwMask = MAKELONG(pBase->EnableRCSizeLower, pBase->EnableRCSizeUpper);
    if (!dwMask) return IsOneOf(pPaper->StringID, PAPERCODE_379, PAPERCODE_LETTER, PAPERCODE_A4, PAPERCODE_389);
    return dwIndex < 32 && (dwMask >> dwIndex & 1);
}

bool IsRotatePairBin(DWORD dwValueID, DWORD dwDirection) {
    switch (dwValueID) {
        case BIN_PRINTER_DEFAULT:
            return dwDirection == 0;
        case BIN_TOP_TRAY:
        case BIN_INNER_TRAY:
        case BIN_SIDE_TRAY2_FD:
            return dwDirection == 1;
        case BIN_SIDE_TRAY2_FU:
            return dwDirection == 2;
        default:
            return false;
    }
}

bool IsBitmapFontLanguage(LANGID language) {
    return IsOneOf(static_cast<BYTE>(language), 4, 17, 18, 192, 193);   // Chinese, Japanese, Korean; the driver's codes for Chinese
}

bool SourceTakesPaper(const MD_PAPERSOURCE* pSource, DWORD dwPaperIndex) {
    constexpr DWORD PAPERS_IN_MASK = 64;   // nothing is known of further ones
    return pSource && (dwPaperIndex >= PAPERS_IN_MASK || DecodePaperSource(&pSource->Header, 0).ullMediaSize >> dwPaperIndex & 1);
}

WORD GetFallbackMediaType(const MD_BASE* pBase, const PRINTER_SETUP* pSetup) {
    const bool bUnspecified = pBase && pSetup && pBase->Flags6.UnspecifiedMediaType && IsInPdlSet(PDLSET_UNSPECIFIED, pSetup->bPdlID);
    return bUnspecified ? MEDIA_UNSPECIFIED : MEDIA_AUTO;
}

// ---- login --------------------------------------------------------------------------------------------------------------------------
#define SETUP_FIELD(name) \
    LOGIN_FIELD { offsetof(PRINTER_SETUP, name), sizeof(PRINTER_SETUP::name) }

bool HasTextLogins(const MD_BASE* pBase) { return pBase && pBase->ExtUserLogin == LOGIN_TEXT; }

LOGIN_FIELDS GetLoginFields(const MD_BASE* pBase) {
    const WORD wKind = pBase ? WORD{pBase->ExtUserLogin} : WORD{LOGIN_DIGITS};
    if (pBase && pBase->UserLoginDomains)
        return {SETUP_FIELD(szDomainLoginID), wKind == LOGIN_DIGITS ? SETUP_FIELD(szLoginPassword) : SETUP_FIELD(szLongLoginPassword)};
    if (wKind == LOGIN_DIGITS) return {SETUP_FIELD(szLoginID), SETUP_FIELD(szLoginPassword)};
    if (wKind == LOGIN_TEXT) return {SETUP_FIELD(szLongLoginID), SETUP_FIELD(szLongLoginPassword)};
    return {};
}
#undef SETUP_FIELD

// ---- universal driver ------------------------------------------------------------------------------------------------------------------
static constexpr const char* UNIVERSAL_FILES[][2] = {
    {"QVUPD10.MDX", "QVUPD20.MDX"},   // the maker's own, and every other partner brand
    {"QVUPD50.MDX", "QVUPD60.MDX"},   // partner brands 1 and 2
    {"QVUPD30.MDX", "QVUPD40.MDX"},
};

const char* GetUniversalModelFileName(DWORD dwBrand, bool bColour) {
    return UNIVERSAL_FILES[dwBrand < std::size(UNIVERSAL_FILES) ? dwBrand : 0][bColour];
}

bool IsUniversalDriverName(const WCHAR* szDriverName) { return szDriverName && wcsstr(szDriverName, u"Universal"); }

DWORD GetUniversalFileBrand(std::u16string_view path) {
    const std::string name = NarrowName(std::u16string(path.substr(path.find_last_of(u"\\/") + 1)).c_str());
    for (DWORD dwBrand = 0; dwBrand < std::size(UNIVERSAL_FILES); ++dwBrand)
        for (const char* szFile : UNIVERSAL_FILES[dwBrand])
            if (_stricmp(szFile, name.c_str()) == 0) return dwBrand;
    return UNKNOWN_BRAND;
}
