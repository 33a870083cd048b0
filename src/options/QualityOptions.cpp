// Print quality, toner, and how images and halftones are made.
#include <algorithm>
#include <optional>
#include "api/ModelIds.h"
#include "options/CDriverControl.h"
#include "settings/ColorFields.h"
#include "settings/Resolution.h"

namespace {

// ---- print quality: one of the model's, or the user's own -------------------------------------------------------------------------
struct QualityPreset {
    WORD wResolutionCode = NO_RESOLUTION;
    bool bSmoothing = false;
    BYTE bTonerliteLevel = 0;
};

// What secure watermarks leave of the qualities.
struct WatermarkLimits {
    explicit WatermarkLimits(const OptionCall& call, const MD_PDLRESOLUTION& pdl) {
        const auto* pWatermark = FindBlock<PD_SECUREWATERMARK>(&call.devMode);
        const auto* pPackage = FindBlock<PD_SECURITYPACKAGE>(&call.devMode);
        const bool bOneResolution =
            (call.model.Flags2.NoVIR || call.setup.bPdlID == PDL_XPS) && call.model.Flags4.TonerliteNotAvailable && pdl.NumRes == 1;
        const bool bWatermark = pWatermark && pWatermark->bOn;
        bPlain = (bWatermark || (pPackage && pPackage->bOn)) && bOneResolution;
        bOnly600 = (bWatermark && !bOneResolution) || call.setup.JobFlags.bLockSecurity;
    }
    bool bPlain, bOnly600;
};

QualityPreset GetPreset(const OptionCall& call, const MD_PDLRESOLUTION& pdl, DWORD dwMode) {
    const bool bPlain = WatermarkLimits(call, pdl).bPlain;
    return {GetResolutionCode(pdl, static_cast<LONG>(dwMode)), !bPlain, static_cast<BYTE>(dwMode == QUALITY_DRAFT && !bPlain)};
}

// The user's own quality, as far as the printer language has it. It is kept while a preset is in use.
void LimitCustomQuality(const OptionCall& call, const MD_PDLRESOLUTION& pdl) {
    constexpr WORD GROUP_WITH_FINE_600 = 3;
    PD_MAIN& main = call.main;
    const bool b600 = WatermarkLimits(call, pdl).bOnly600 || IsOneOf(call.setup.bPdlID, PDL_PDF, PDL_PCL5C, PDL_PCL5E);
    if (b600 || main.dwCustomQualityResolution <= 1) main.dwCustomQualityResolution = RESOLUTIONS[RES_600].dwDpi;
    const bool bMayBeFine =
        pdl.DefResCustom <= RES_600_FINE || (pdl.DefResCustom == RES_600 && call.model.NewResolutionGroupID == GROUP_WITH_FINE_600);
    if (b600 || !bMayBeFine) main.bCustomQualityFine = 0;
    if (call.setup.JobFlags.bLockSecurity) main.bCustomQualitySmoothing = main.bTonerliteLevel = 0;
}

const MD_PDLRESOLUTION* GetPdlResolution(const OptionCall& call) {
    return call.control.GetModel().FindPDLResolutionRecord(PdlForModelRecords(call.setup.bPdlID));
}

// The resolution as the printer language prints it; nothing when that has other dots.
std::optional<WORD> FitToPdl(const OptionCall& call, WORD wCode) {
    if (wCode >= NO_RESOLUTION) return {};
    const LONG lDpi = static_cast<LONG>(RESOLUTIONS[wCode].dwDpi);
    if (GetPrintedDpi(call.setup.bPdlID, lDpi) != lDpi) return {};
    return call.setup.bPdlID == PDL_PDF && wCode == RES_600_FINE ? WORD{RES_600} : wCode;
}

OptionResult ApplyPrintQualityPreset(const OptionCall& call, const MD_PDLRESOLUTION& pdl, DWORD dwMode) {
    const QualityPreset preset = GetPreset(call, pdl, dwMode);
    const std::optional<WORD> wCode = FitToPdl(call, preset.wResolutionCode);
    if (!wCode) return OPTERR_NOT_AVAILABLE;
    LimitCustomQuality(call, pdl);
    call.main.nQualityMode = static_cast<LONG>(dwMode);
    SetResolution(call.devMode, call.main, call.model, *wCode);
    call.main.PrintFlags.bEdgeSmoothing = preset.bSmoothing;
    call.main.PrintFlags.nTonerlite = preset.bTonerliteLevel;
    return DONE;
}

void SetTonerliteLevel(const OptionCall& call, BYTE bLevel) {
    PD_MAIN& main = call.main;
    const bool bScheme = call.model.Flags4.New_Tonerlite && !call.model.Flags4.TonerliteNotAvailable;
    if (!bLevel || call.model.TonerliteMaxLevel)
        main.wTonerliteLevel = bLevel;
    else if (!bScheme)
        bLevel = 1;
    setting::SetTonerSaving(call.settings, bLevel);
    if (bLevel) main.ColorOptions.bGloss = 0;
}

OptionResult SetCustomQuality(const OptionCall& call, const PRINT_QUALITY_OPTION& value) {
    constexpr LONG MOST_LEVELS = 5;
    if (value.dwResolutionCode >= NO_RESOLUTION || value.lTonerliteLevel < 0 || value.lTonerliteLevel > MOST_LEVELS)
        return REFUSED_SILENTLY;
    const CMDXData& model = call.control.GetModel();
    const std::optional<WORD> wCode = FitToPdl(call, static_cast<WORD>(value.dwResolutionCode));
    if (!wCode || !model.IsPDLResolutionSupported(call.setup.bPdlID, *wCode)) return OPTERR_NOT_AVAILABLE;
    const auto& [dwDpi, bFine] = RESOLUTIONS[*wCode];
    SetTonerliteLevel(call, static_cast<BYTE>(value.lTonerliteLevel));
    PD_MAIN& main = call.main;
    main.nQualityMode = QUALITY_CUSTOM;
    main.dwCustomQualityResolution = dwDpi;
    main.bCustomQualityFine = static_cast<BYTE>(bFine);
    SetResolution(call.devMode, main, call.model, *wCode);
    main.PrintFlags.bEdgeSmoothing = static_cast<BYTE>(value.dwSmoothing) != 0;
    return DONE;
}

// With a preset the caller's record may end behind the mode.
OptionResult SetPrintQuality(const OptionCall& call, const PRINT_QUALITY_OPTION* pValue) {
    const MD_PDLRESOLUTION* pPdl = GetPdlResolution(call);
    const DWORD dwMode = pValue->dwMode;
    if (!pPdl || dwMode > QUALITY_CUSTOM || !(pPdl->MaskPrintQua >> dwMode & 1)) return OPTERR_NOT_AVAILABLE;
    return dwMode == QUALITY_CUSTOM ? SetCustomQuality(call, *pValue) : ApplyPrintQualityPreset(call, *pPdl, dwMode);
}

OptionResult GetPrintQuality(const OptionCall& call, PRINT_QUALITY_OPTION& value) {
    constexpr LONG LEVEL_OF_OLD_SCHEME = 3;
    const PD_MAIN& main = call.main;
    if (main.nQualityMode >= 0 && main.nQualityMode <= QUALITY_CUSTOM) value.dwMode = static_cast<DWORD>(main.nQualityMode);
    value.dwResolutionCode = value.dwSmoothing = 0;
    value.lTonerliteLevel = 0;
    const bool bFine = main.nQualityMode == QUALITY_CUSTOM ? main.bCustomQualityFine != 0 : main.Fine.bFineMode;
    const DWORD dwDpi = static_cast<DWORD>(GetDotsPerInch(call.printer, call.devMode).x);
    const WORD wCode = FindResolutionCode(dwDpi, dwDpi == RESOLUTIONS[RES_600].dwDpi && bFine);
    if (wCode == NO_RESOLUTION) return DONE;
    value.dwResolutionCode = wCode;
    value.dwSmoothing = main.PrintFlags.bEdgeSmoothing;
    const LONG lLevel = main.PrintFlags.nTonerlite;
    value.lTonerliteLevel = call.model.Flags4.New_Tonerlite || !lLevel ? lLevel : LEVEL_OF_OLD_SCHEME;
    return DONE;
}

// ---- what only VPDL prints: other languages leave it as it is ---------------------------------------------------------------------------
// The main block follows the setup with the next job only.
bool IsVpdl(const Settings& settings) { return settings.pSetup->bPdlID == PDL_VPDL; }
bool IsMonochromeModel(const Settings& settings) { return !IsColorModel(settings); }
bool HasOwnScreen(const Settings& settings) { return IsVpdl(settings) && !settings.pMain->Screen.bDefaultHalftone; }

#define FIELD_WHILE(condition, exists, member)                                                                                          \
    SettingField {                                                                                                                      \
        exists, [](const Settings& settings) -> double { return settings.pMain->member; }, [](const Settings& settings, double value) { \
            if (condition(settings)) settings.pMain->member = ToMember<WORD>(value);                                                    \
        }                                                                                                                               \
    }

OptionResult SetTrueType(const OptionCall& call, DWORD dwOption) {
    constexpr DWORD VPDL_FONTS = 257;
    if (!IsOneOf(dwOption, DMTT_BITMAP, DMTT_DOWNLOAD, DMTT_SUBDEV, VPDL_FONTS)) return REFUSED_SILENTLY;
    if (dwOption != VPDL_FONTS || IsVpdl(call.settings)) call.devMode.dmTTOption = static_cast<SHORT>(dwOption);
    return DONE;
}
OptionResult GetTrueType(const OptionCall& call, LONG& lOption) {
    lOption = call.devMode.dmTTOption;
    return DONE;
}

constexpr DWORD BLACK_TEXT = 1, BLACK_GRAPHICS = 2, NEGATIVE = 4, MIRROR = 8;
constexpr SettingField IMAGE_OPTION = {HasMain,
                                       [](const Settings& settings) -> double {
                                           const PD_MAIN_Image image = settings.pMain->Image;
                                           return (image.bBlackText ? BLACK_TEXT : 0) | (image.bBlackGraphics ? BLACK_GRAPHICS : 0) |
                                                  (image.bNegative ? NEGATIVE : 0) | (image.bMirror ? MIRROR : 0);
                                       },
                                       [](const Settings& settings, double value) {
                                           const DWORD dwBits = ToMember<DWORD>(value);
                                           PD_MAIN_Image& image = settings.pMain->Image;
                                           image.bBlackText = (dwBits & BLACK_TEXT) != 0;
                                           image.bBlackGraphics = (dwBits & BLACK_GRAPHICS) != 0;
                                           if (!IsVpdl(settings)) return;
                                           image.bNegative = (dwBits & NEGATIVE) != 0;
                                           image.bMirror = (dwBits & MIRROR) != 0;
                                       }};

OptionResult SetScreen(const OptionCall& call, const SCREEN_OPTION& value) {
    const auto isIn = [](FLOAT number, FLOAT smallest, FLOAT largest) { return number >= smallest && number <= largest; };
    if (!IsMonochromeModel(call.settings) || !isIn(value.fFrequency, 2, 999.9F) || !isIn(value.fAngle, 0, 1800)) return REFUSED_SILENTLY;
    if (!IsOneOf(static_cast<DWORD>(value.lScreenFlag), 0, 1) || !IsOneOf(static_cast<DWORD>(value.lShape), 0, 1, 2))
        return REFUSED_SILENTLY;
    if (!HasOwnScreen(call.settings)) return DONE;
    call.main.wScreenFrequency = static_cast<WORD>(value.fFrequency * 10);
    call.main.wScreenAngle = static_cast<WORD>(value.fAngle * 10);
    call.main.Screen.bScreenFlag = static_cast<DWORD>(value.lScreenFlag);
    call.main.Screen.nShape = static_cast<DWORD>(value.lShape);
    return DONE;
}
OptionResult GetScreen(const OptionCall& call, SCREEN_OPTION& value) {
    if (!IsMonochromeModel(call.settings)) return REFUSED_SILENTLY;
    const PD_MAIN_Screen screen = call.main.Screen;
    value = {static_cast<FLOAT>(call.main.wScreenFrequency) / 10, static_cast<LONG>(screen.bScreenFlag),
             static_cast<FLOAT>(call.main.wScreenAngle) / 10, static_cast<LONG>(screen.nShape)};
    return DONE;
}

OptionResult SetThinLine(const OptionCall& call, DWORD dwValue) {
    if (dwValue > 3) return OPTERR_ARGUMENT;
    if (call.setup.bPdlID == PDL_XPS) return OPTERR_NOT_AVAILABLE;
    call.main.ThinLine.nValue = static_cast<WORD>(dwValue);
    return DONE;
}
OptionResult GetThinLine(const OptionCall& call, DWORD& dwValue) {
    if (call.setup.bPdlID == PDL_XPS) return OPTERR_NOT_AVAILABLE;
    dwValue = call.main.ThinLine.nValue;
    return DONE;
}

OptionResult SetGrayscale(const OptionCall& call, const GRAYSCALE_OPTION& value) {
    const auto isLevel = [](LONG lLevel) { return lLevel >= -100 && lLevel <= 100; };
    if (!isLevel(value.lBrightness) || !isLevel(value.lContrast)) return REFUSED_SILENTLY;
    call.main.sMonoBrightness = static_cast<SHORT>(value.lBrightness);
    call.main.sMonoContrast = static_cast<SHORT>(value.lContrast);
    return DONE;
}
OptionResult GetGrayscale(const OptionCall& call, GRAYSCALE_OPTION& value) {
    value = {call.main.sMonoBrightness, call.main.sMonoContrast};
    return DONE;
}

// Numbers that mean nothing count as 0, stored ones too.
#define FIELD_UP_TO(most, member)                                                                                                \
    SettingField {                                                                                                               \
        HasMain, [](const Settings& settings) -> double { return settings.pMain->member <= most ? settings.pMain->member : 0; }, \
            [](const Settings& settings, double value) {                                                                         \
                settings.pMain->member = value >= 0 && value <= most ? static_cast<WORD>(value) : 0;                             \
            }                                                                                                                    \
    }

constexpr OptionRow OPTIONS[] = {
    OwnOption<SetPrintQuality, GetPrintQuality>(40, "PrintQuality").LockedBy(LOCK_TONERLITE),
    OwnOption<SetGrayscale, GetGrayscale>(41, "Grayscale").WithoutValue(REFUSED_SILENTLY),
    OwnOption<SetTrueType, GetTrueType>(42, "ImageFont", OptionForm::Number),
    NumberOption(43, "ImageOptimization", FIELD_WHILE(IsVpdl, HasMain, Image.nOptimization), {0, 1}),
    NumberOption(44, "ImageOption", IMAGE_OPTION, {0, 16}),
    FlagOption(45, "HalftoneUseDefault", FIELD_WHILE(IsVpdl, IsMonochromeModel, Screen.bDefaultHalftone)),
    OwnOption<SetScreen, GetScreen>(46, "ScreenSettings").WithoutValue(REFUSED_SILENTLY),
    FlagOption(47, "AccurateScreen", FIELD_WHILE(HasOwnScreen, IsMonochromeModel, Screen.bAccurateScreen)),
    FlagOption(48, "SameShape", FIELD_WHILE(HasOwnScreen, IsMonochromeModel, Screen.bSameShape)),
    OwnOption<SetThinLine, GetThinLine>(49, "ThinLine", OptionForm::Number),
    NumberOption(54, "Trapping", FIELD_UP_TO(setting::MOST_TRAPPING, wTrappingLevel)),
    NumberOption(55, "PatternScaling", FIELD_UP_TO(3, Image.nPatternScaling)),
    FlagOption(56, "CIEoption", MAIN_FIELD(CIE.bCIE)).WithoutValue(REFUSED_SILENTLY, OPTERR_ARGUMENT),
    FlagOption(57, "ImageCompression", MAIN_FIELD(bImageCompression)).WithoutValue(REFUSED_SILENTLY, OPTERR_ARGUMENT),
};

}   // namespace

std::span<const OptionRow> GetQualityOptions() { return OPTIONS; }
