#include <algorithm>
#include "api/CApiPrinterData.h"
#include "api/ModelIds.h"
#include "printticket/caps/CapabilitiesWriter.h"
#include "settings/ColorRules.h"

namespace {

// ---- what a model can do ------------------------------------------------------------------------------------------------------
constexpr int HAS_NO_SIMULATIONS_FROM = 3, HAS_STYLES_FROM = 4;   // of the colour user interfaces

bool HasStyles(const Settings& settings) {
    return !settings.pModel->Flags6.ColorReproductionNoList && settings.pModel->Flags2.Color_UI_Type >= HAS_STYLES_FROM;
}
bool HasGraphStyle(const Settings& settings) { return HasStyles(settings) && !settings.pModel->Flags6.ColorReproductionMode; }
bool HasSimulations(const Settings& settings) { return settings.pModel->Flags2.Color_UI_Type < HAS_NO_SIMULATIONS_FROM; }
bool HasPantone(const Settings& settings) { return settings.pSetup && settings.pSetup->bPdlID == PDL_VPDL; }
bool HasCustomTables(const Settings& settings) { return settings.pModel->ColorReproductionCustomTables; }

bool HasGlossMode(const Settings& settings) { return !settings.pModel->Flags6.NoGloss_Mode; }
bool HasOverprint(const Settings& settings) { return settings.pModel->Flags7.Overprint; }
bool HasTrapping(const Settings& settings) { return settings.pModel->Flags6.Trapping; }
bool HasEdgeSmoothing(const Settings& settings) {
    const MD_BASE& model = *settings.pModel;
    if (!settings.pSetup || settings.pSetup->bPdlID == PDL_XPS || model.Flags2.NoVIR) return false;
    return !model.Flags1.ColorDevice || (!model.Flags4.New_Tonerlite && model.Flags2.Color_UI_Type != 4);
}

// With levels there are no other ways to save toner than "On".
bool SavesTonerByLevel(const Settings& settings) { return settings.pModel->TonerliteMaxLevel; }
bool IsTonerSavingOffered(const Settings& settings) { return !settings.pModel->Flags4.New_Tonerlite; }
bool AreTonerModesOffered(const Settings& settings) { return settings.pModel->Flags4.New_Tonerlite && !SavesTonerByLevel(settings); }

// ---- definitions of parameters ----------------------------------------------------------------------------------------------------
using ParameterDef = QzPTXMLHandler::ParameterDef;

constexpr ParameterDef Integer(const WCHAR* szName, const WCHAR* szDefault, const WCHAR* szMin, const WCHAR* szMax,
                               const WCHAR* szUnit = u"value", const WCHAR* szMultiple = u"1") {
    return {.name = Priv(szName),
            .type = XSD_INTEGER,
            .szDefault = szDefault,
            .szMax = szMax,
            .szMin = szMin,
            .szMultiple = szMultiple,
            .szUnitType = szUnit};
}
constexpr ParameterDef Chromaticity(const WCHAR* szName, const WCHAR* szDefault) {
    return Integer(szName, szDefault, u"0", u"1000", u"1 over 1000");
}
constexpr OfferedParameter Level(const WCHAR* szName) {
    return {{.name = Priv(szName),
             .type = XSD_DECIMAL,
             .szDefault = u"0.00",
             .szMax = u"10.00",
             .szMin = u"-10.00",
             .szMultiple = u"0.01",
             .szUnitType = u"value"},
            IsColorModel};
}

constexpr OfferedParameter OUTPUT_COLOR_PARAMETERS[] = {{DefineText(u"PageOutputColorMode", u"CMYK", u"1", u"32"), IsColorModel}};
constexpr OfferedParameter CORRECTION_PARAMETERS[] = {
    {DefineText(u"JobColorTemperature", u"6500", u"4", u"4")},
    {Chromaticity(u"JobCIEChromaticityRedX", u"640")},
    {Chromaticity(u"JobCIEChromatocityRedY", u"330")},
    {Chromaticity(u"JobCIEChromaticityGreenX", u"300")},
    {Chromaticity(u"JobCIEChromaticityGreenY", u"600")},
    {Chromaticity(u"JobCIEChromaticityBlueX", u"150")},
    {Chromaticity(u"JobCIEChromaticityBlueY", u"60")},
    {Integer(u"JobGammaAdjustment", u"2200", u"1000", u"3000", u"1 over 1000", u"100")},
};
constexpr OfferedParameter ADJUSTMENT_PARAMETERS[] = {
    {Integer(u"JobMonochromeBrightness", u"0", u"-100", u"100")},
    {Integer(u"JobMonochromeContrast", u"0", u"-100", u"100")},
    {Integer(u"JobColorAdjustmentID", u"0", u"0", u"3", u"ID"), IsColorModel},
    Level(u"JobRedLevel"),
    Level(u"JobGreenLevel"),
    Level(u"JobBlueLevel"),
    {Integer(u"JobHueMaster", u"0", u"-180", u"180"), IsColorModel},
    Level(u"JobHueRed"),
    Level(u"JobHueGreen"),
    Level(u"JobHueBlue"),
    Level(u"JobHueCyan"),
    Level(u"JobHueMagenta"),
    Level(u"JobHueYellow"),
    Level(u"JobSaturation"),
    Level(u"JobLightness"),
    Level(u"JobContrast"),
};

// ---- parameters of Options -------------------------------------------------------------------------------------------------------------
constexpr OptionParameter COLOR_MODE[] = {{Priv(u"ColorMode"), u"PageOutputColorMode"}};
constexpr OptionParameter TONER_LEVEL[] = {{Priv(u"TonerliteLevel"), u"JobTonerliteLevel"}};
constexpr OptionParameter TRAPPING_LEVEL[] = {{Priv(u"ColorTrappingLevel"), u"PageColorTrappingLevel"}};
constexpr OptionParameter MONOCHROME_ADJUSTMENT[] = {{Priv(u"Brightness"), u"JobMonochromeBrightness"},
                                                     {Priv(u"Contrast"), u"JobMonochromeContrast"}};
constexpr OptionParameter RGB_ADJUSTMENT[] = {{Priv(u"ColorAdjustmentID"), u"JobColorAdjustmentID"},
                                              {Priv(u"RedLevel"), u"JobRedLevel"},
                                              {Priv(u"GreenLevel"), u"JobGreenLevel"},
                                              {Priv(u"BlueLevel"), u"JobBlueLevel"}};
constexpr OptionParameter HSL_ADJUSTMENT[] = {
    {Priv(u"ColorAdjustmentID"), u"JobColorAdjustmentID"},
    {Priv(u"HueMaster"), u"JobHueMaster"},
    {Priv(u"HueRed"), u"JobHueRed"},
    {Priv(u"HueGreen"), u"JobHueGreen"},
    {Priv(u"HueBlue"), u"JobHueBlue"},
    {Priv(u"HueCyan"), u"JobHueCyan"},
    {Priv(u"HueMagenta"), u"JobHueMagenta"},
    {Priv(u"HueYellow"), u"JobHueYellow"},
    {Priv(u"Saturation"), u"JobSaturation"},
    {Priv(u"Lightness"), u"JobLightness"},
    {Priv(u"Contrast"), u"JobContrast"},
};

// ---- Options ----------------------------------------------------------------------------------------------------------------
constexpr OfferedOption OUTPUT_COLORS[] = {{Psk(u"Monochrome"), {6427}}, {Psk(u"Color"), {6410}, IsColorModel, COLOR_MODE}};
constexpr OfferedOption TONER_SAVINGS[] = {{Psk(u"Off"), {562}},
                                           {Psk(u"On"), {561}, IsTonerSavingOffered},
                                           {Priv(u"Tonerlite75"), {1500}, AreTonerModesOffered},
                                           {Priv(u"Tonerlite50"), {1501}, AreTonerModesOffered}};
constexpr OfferedOption TONER_SAVING_LEVELS[] = {{Psk(u"Off"), {562}}, {Psk(u"On"), {561}, IsTonerSavingOffered, TONER_LEVEL}};
constexpr OfferedOption TRAPPING[] = {{Psk(u"Off"), {562}}, {Psk(u"On"), {561}, nullptr, TRAPPING_LEVEL}};
constexpr OfferedOption PATTERN_SCALINGS[] = {
    {Priv(u"Auto"), {4260}}, {Priv(u"Coarse"), {4257}}, {Priv(u"Medium"), {4258}}, {Priv(u"Fine"), {4259}}};
constexpr OfferedOption SCREEN_MODES[] = {
    {Priv(u"Normal"), {4262}}, {Priv(u"Gradation"), {4263}}, {Priv(u"Resolution"), {4264}}, {Priv(u"HighDefinition"), {4265}}};
constexpr OfferedOption OPTIMIZATIONS[] = {{Psk(u"OptimizeForSpeed"), {131}}, {Psk(u"OptimizeForPortability"), {132}}};
constexpr OfferedOption ADJUSTMENTS[] = {
    {Psk(u"None"), {294}},
    {Priv(u"Monochrome"), {6427}, nullptr, MONOCHROME_ADJUSTMENT},
    {Priv(u"RGB"), {545}, IsColorModel, RGB_ADJUSTMENT},
    {Priv(u"HSL"), {544}, IsColorModel, HSL_ADJUSTMENT},
};
constexpr WORD MONITOR = 6447, INK = 6448;
constexpr OfferedOption CORRECTIONS[] = {
    {Psk(u"None"), {6446}},
    {Priv(u"PrinterSettings"), {1180}, HasStyles},
    {Priv(u"TextGraphics"), {1181}, HasStyles},
    {Priv(u"TextPhotos"), {1182}, HasStyles},
    {Priv(u"VividColors"), {1183}, HasStyles},
    {Priv(u"Publications"), {9194}, HasStyles},
    {Priv(u"LineArt"), {1185}, HasStyles},
    {Priv(u"Graph"), {1166}, HasGraphStyle},
    {Priv(u"ICM"), {6444}},
    {Priv(u"MonitorSimulationRGBHDTV"), {MONITOR, 295}, HasSimulations},
    {Priv(u"MonitorSimulationSMPTE240M"), {MONITOR, 296}, HasSimulations},
    {Priv(u"MonitorSimulationSonyTrinitron"), {MONITOR, 297}, HasSimulations},
    {Priv(u"MonitorSimulationAppleRGB"), {MONITOR, 298}, HasSimulations},
    {Priv(u"MonitorSimulationNTSC"), {MONITOR, 299}, HasSimulations},
    {Priv(u"MonitorSimulationCustom"), {MONITOR, 398}, HasSimulations},
    {Priv(u"InkSimulationEuroscalePress"), {INK, 311}, HasSimulations},
    {Priv(u"InkSimulationSWOPPress"), {INK, 312}, HasSimulations},
    {Priv(u"InkSimulationTOYO"), {INK, 313}, HasSimulations},
    {Priv(u"InkSimulationDIC"), {INK, 314}, HasSimulations},
    {Priv(u"Pantone"), {6472}, HasPantone},
    {Priv(u"CustomTable"), {6471}, HasCustomTables},
    {Priv(u"ChinaRed"), {1184}},
};

// ---- Features: the colour mode stands before what depends on it -----------------------------------------------------------------------
constexpr OfferedFeature FEATURES[] = {
    {Psk(u"PageOutputColor"), 6411, OUTPUT_COLORS, nullptr, OUTPUT_COLOR_PARAMETERS},
    {Priv(u"JobTonerlite"), 21, TONER_SAVINGS, [](const Settings& settings) { return !SavesTonerByLevel(settings); }},
    {Priv(u"JobTonerlite"), 21, TONER_SAVING_LEVELS, SavesTonerByLevel},
    {Priv(u"JobGlossMode"), 6417, ON_OFF_OPTIONS, HasGlossMode},
    {Priv(u"JobBlackText"), 6415, ON_OFF_OPTIONS},
    {Priv(u"JobBlackGraphics"), 6416, ON_OFF_OPTIONS},
    {Priv(u"JobPrintGraysWithBlackToner"), 6405, ON_OFF_OPTIONS, IsColorModel},
    {Priv(u"JobEdgeSmoothing"), 22, ON_OFF_OPTIONS, HasEdgeSmoothing},
    {Priv(u"PagePatternScaling"), 4256, PATTERN_SCALINGS},
    {Priv(u"JobColorCorrection"), 6441, CORRECTIONS, IsColorModel, CORRECTION_PARAMETERS},
    {Priv(u"JobColorAdjustment"), 6434, ADJUSTMENTS, nullptr, ADJUSTMENT_PARAMETERS},
    {Priv(u"PageColorTrapping"), 6424, TRAPPING, HasTrapping},
    {Psk(u"JobOutputOptimization"), 130, OPTIMIZATIONS},
    {Priv(u"JobScreenMode"), 4256, SCREEN_MODES, HasScreenModes},
    {Priv(u"JobOverPrintMode"), 8985, ON_OFF_OPTIONS, HasOverprint},
};

}   // namespace

HRESULT CapabilitiesWriter::WriteColorFeatures() {
    HRESULT hrFirst = S_OK;
    const auto keepFirst = [&](HRESULT hr) { KeepFirstFailure(hrFirst, hr); };
    for (const OfferedFeature& feature : FEATURES) keepFirst(WriteOfferedFeature(feature));

    WCHAR szNumber[12];
    if (HasTrapping(m_Settings)) {
        FormatW(szNumber, std::size(szNumber), u"%d", std::max<WORD>(m_pModel->TrappingDefault, 1));
        keepFirst(m_Capabilities.CreateParameterDef(Integer(u"PageColorTrappingLevel", szNumber, u"1", u"4", u"level")));
    }
    if (SavesTonerByLevel(m_Settings)) {
        FormatW(szNumber, std::size(szNumber), u"%d", m_pModel->TonerliteMaxLevel);
        const WCHAR* szDefault = m_pModel->TonerliteMaxLevel < 3 ? szNumber : u"3";
        keepFirst(m_Capabilities.CreateParameterDef(Integer(u"JobTonerliteLevel", szDefault, u"1", szNumber, u"number")));
    }
    return hrFirst;
}
