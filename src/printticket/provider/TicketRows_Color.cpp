#include "api/ModelIds.h"
#include "printticket/provider/TicketRows.h"
#include "settings/ColorFields.h"
#include "settings/ColorRules.h"
#include "settings/LayoutFields.h"

namespace {

using namespace setting;

bool IsColorModeWritten(const Settings& settings) { return !IsMonochrome(settings) && !IsColorRestricted(settings); }

constexpr TicketKeyword CORRECTIONS[] = {
    {CORRECT_UNKNOWN, Priv(u"")},   // never written; read for this driver's words that nobody knows
    {CORRECT_NOTHING, Psk(u"None")},
    {CORRECT_BY_PRINTER | STYLE_PRINTER_SETTINGS, Priv(u"PrinterSettings")},
    {CORRECT_BY_PRINTER | 1, Priv(u"TextGraphics")},
    {CORRECT_BY_PRINTER | 2, Priv(u"TextPhotos")},
    {CORRECT_BY_PRINTER | 3, Priv(u"VividColors")},
    {CORRECT_BY_PRINTER | 10, Priv(u"Publications")},
    {CORRECT_BY_PRINTER | 11, Priv(u"LineArt")},
    {CORRECT_BY_PRINTER | 12, Priv(u"Graph")},
    {CORRECT_BY_PRINTER | STYLE_CUSTOM_TABLE, Priv(u"CustomTable")},
    {CORRECT_BY_PRINTER | STYLE_PANTONE, Priv(u"Pantone")},
    {CORRECT_BY_PRINTER | 15, Priv(u"ChinaRed")},
    {CORRECT_BY_HOST, Priv(u"ICM")},
    {CORRECT_BY_MONITOR | 1, Priv(u"MonitorSimulationRGBHDTV")},
    {CORRECT_BY_MONITOR | 2, Priv(u"MonitorSimulationSMPTE240M")},
    {CORRECT_BY_MONITOR | 3, Priv(u"MonitorSimulationSonyTrinitron")},
    {CORRECT_BY_MONITOR | 4, Priv(u"MonitorSimulationAppleRGB")},
    {CORRECT_BY_MONITOR | 5, Priv(u"MonitorSimulationNTSC")},
    {CORRECT_BY_MONITOR | CUSTOM_MONITOR, Priv(u"MonitorSimulationCustom")},
    {CORRECT_BY_INK | 1, Priv(u"InkSimulationEuroscalePress")},
    {CORRECT_BY_INK | 2, Priv(u"InkSimulationSWOPPress")},
    {CORRECT_BY_INK | 3, Priv(u"InkSimulationTOYO")},
    {CORRECT_BY_INK | 4, Priv(u"InkSimulationDIC")},
};

bool HasKnownAdjustment(const Settings& settings) { return GetAdjustment(settings) != ADJUST_OTHER; }
bool IsRGBWritten(const Settings& settings) { return GetAdjustment(settings) == ADJUST_RGB; }
bool IsHSLWritten(const Settings& settings) { return GetAdjustment(settings) == ADJUST_HSL; }
bool IsAdjustmentWritten(const Settings& settings) { return IsRGBWritten(settings) || IsHSLWritten(settings); }
bool IsRGBRead(const Settings& settings) {
    return settings.pMain->dwColorAdjustID && settings.pMain->ColorAdjustMethod.nKind == ADJUST_RGB;
}
bool IsHSLRead(const Settings& settings) {
    return settings.pMain->dwColorAdjustID && settings.pMain->ColorAdjustMethod.nKind == ADJUST_HSL;
}
bool IsAdjusted(const Settings& settings) { return settings.pMain->dwColorAdjustID; }
bool IsMonochromeOutput(const Settings& settings) { return IsMonochrome(settings) || !MayPrintColor(settings); }

bool HasKnownScreenMode(const Settings& settings) { return settings.pMain->ScreenMode.nMode <= 3; }
bool HasKnownOptimization(const Settings& settings) { return settings.pMain->Image.nOptimization <= 1; }

// ---- words ------------------------------------------------------------------------------------------------------------------
constexpr TicketKeyword OUTPUT_COLORS[] = {
    {COLORMODE_MONOCHROME, Psk(u"Monochrome")}, {COLORMODE_MONOCHROME, Psk(u"Grayscale")}, {COLORMODE_FULL, Psk(u"Color")}};
constexpr TicketKeyword COLOR_MODES[] = {
    {COLORMODE_FULL, Priv(u"CMYK")}, {COLORMODE_QUICK, Priv(u"QuickCMY")}, {COLORMODE_CUSTOM, Priv(u"Custom")}};
constexpr TicketKeyword RENDERING_INTENTS[] = {{DMICM_COLORIMETRIC, Psk(u"RelativeColorimetric")},
                                               {DMICM_SATURATE, Psk(u"BusinessGraphics")},
                                               {DMICM_CONTRAST, Psk(u"Photographs")},
                                               {DMICM_ABS_COLORIMETRIC, Psk(u"AbsoluteColorimetric")}};
constexpr TicketKeyword COLOR_MANAGEMENTS[] = {{DMICMMETHOD_NONE, Psk(u"None")},
                                               {DMICMMETHOD_SYSTEM, Psk(u"System")},
                                               {DMICMMETHOD_DRIVER, Psk(u"Driver")},
                                               {DMICMMETHOD_DEVICE, Psk(u"Device")}};
constexpr TicketKeyword FONT_MODES[] = {{DMTT_DOWNLOAD, Psk(u"DownloadAsOutlineFont")},
                                        {DMTT_BITMAP, Psk(u"DownloadAsRasterFont")},
                                        {DMTT_NATIVE, Psk(u"DownloadAsNativeTrueTypeFont")}};
constexpr TicketKeyword FONT_SUBSTITUTIONS[] = {{0, Psk(u"Off")}, {DMTT_SUBDEV, Psk(u"On")}};
constexpr TicketKeyword OPTIMIZATIONS[] = {{0, Psk(u"OptimizeForSpeed")}, {1, Psk(u"OptimizeForPortability")}};
constexpr TicketKeyword PATTERN_SCALINGS[] = {{0, Priv(u"Auto")}, {1, Priv(u"Coarse")}, {2, Priv(u"Medium")}, {3, Priv(u"Fine")}};
constexpr TicketKeyword SCREEN_MODES[] = {
    {0, Priv(u"Normal")}, {1, Priv(u"Gradation")}, {2, Priv(u"Resolution")}, {3, Priv(u"HighDefinition")}};
constexpr TicketKeyword TONER_SAVINGS[] = {
    {TONER_FULL, Psk(u"Off")}, {TONER_SAVED, Psk(u"On")}, {TONER_75, Priv(u"Tonerlite75")}, {TONER_50, Priv(u"Tonerlite50")}};
constexpr TicketKeyword ADJUSTMENTS[] = {
    {ADJUST_NOTHING, Psk(u"None")}, {ADJUST_MONOCHROME, Priv(u"Monochrome")}, {ADJUST_RGB, Priv(u"RGB")}, {ADJUST_HSL, Priv(u"HSL")}};
constexpr TicketKeyword TEMPERATURES[] = {{3, Priv(u"6500")}, {0, Priv(u"5000")}, {1, Priv(u"5500")},
                                          {2, Priv(u"6000")}, {4, Priv(u"7500")}, {5, Priv(u"9300")}};

// ---- rows -------------------------------------------------------------------------------------------------------------------
constexpr TicketRow OnOff(const WCHAR* szName, SettingField field) {
    return {.name = Priv(szName), .words = ON_OFF_WORDS, .field = field, .bResets = true};
}

constexpr TicketRow FEATURES[] = {
    {.name = Psk(u"PageOutputColor"), .words = OUTPUT_COLORS, .field = OUTPUT_COLOR},
    {.name = Psk(u"PageICMRenderingIntent"), .words = RENDERING_INTENTS, .field = DEVMODE_FIELD(dmICMIntent)},
    {.name = Psk(u"PageColorManagement"), .words = COLOR_MANAGEMENTS, .field = DEVMODE_FIELD(dmICMMethod)},
    {.name = Psk(u"PageTrueTypeFontMode"), .words = FONT_MODES, .field = FONT_MODE},
    {.name = Psk(u"PageDeviceFontSubstitution"),
     .words = FONT_SUBSTITUTIONS,
     .field = DEVMODE_FIELD(dmTTOption),
     .bReadByItsFeature = true},
    {.name = Psk(u"JobOutputOptimization"),
     .words = OPTIMIZATIONS,
     .field = MAIN_FIELD(Image.nOptimization),
     .isWritten = HasKnownOptimization,
     .bKeepsUnknown = true},
    {.name = Priv(u"JobColorCorrection"), .words = CORRECTIONS, .field = COLOR_CORRECTION},
    {.name = Priv(u"JobColorAdjustment"),
     .words = ADJUSTMENTS,
     .field = COLOR_ADJUSTMENT,
     .isWritten = HasKnownAdjustment,
     .bKeepsUnknown = true},
    {.name = Priv(u"JobTonerlite"), .words = TONER_SAVINGS, .field = TONER_SAVING, .bResets = true},
    OnOff(u"JobGlossMode", MAIN_FIELD(ColorOptions.bGloss)),
    OnOff(u"JobBlackText", MAIN_FIELD(Image.bBlackText)),
    OnOff(u"JobBlackGraphics", MAIN_FIELD(Image.bBlackGraphics)),
    OnOff(u"JobPrintGraysWithBlackToner", MAIN_FIELD(PrintFlags.bGraysWithBlackToner)),
    OnOff(u"JobEdgeSmoothing", MAIN_FIELD(PrintFlags.bEdgeSmoothing)),
    OnOff(u"JobOverPrintMode", FLAG_OF(HasMain, pMain, wOverPrint)),
    OnOff(u"PageColorTrapping", TRAPPING),
    {.name = Priv(u"JobPatternScaling"), .words = PATTERN_SCALINGS, .field = MAIN_FIELD(Image.nPatternScaling), .bResets = true},
    {.name = Priv(u"PagePatternScaling"), .words = PATTERN_SCALINGS, .field = MAIN_FIELD(Image.nPatternScaling), .bResets = true},
    {.name = Priv(u"JobScreenMode"),
     .words = SCREEN_MODES,
     .field = FIELD_OF(HasMainAndScreenModes, pMain, ScreenMode.nMode),
     .isWritten = HasKnownScreenMode,
     .bResets = true},
};

constexpr TicketRow Chromaticity(const WCHAR* szName, SettingField field) {
    return {.name = Priv(szName),
            .type = XSD_INTEGER,
            .field = field,
            .isWritten = HasCustomMonitor,
            .isRead = UsesCustomMonitor,
            .lMin = 0,
            .lMax = 1000};
}
constexpr TicketRow Level(const WCHAR* szName, SettingField field) {
    return {
        .name = Priv(szName), .type = XSD_DECIMAL, .field = field, .isWritten = IsRGBWritten, .isRead = IsRGBRead, .lMin = -10, .lMax = 10};
}
constexpr TicketRow Hue(const WCHAR* szName, SettingField field) {
    return {
        .name = Priv(szName), .type = XSD_DECIMAL, .field = field, .isWritten = IsHSLWritten, .isRead = IsHSLRead, .lMin = -10, .lMax = 10};
}
constexpr TicketRow Monochrome(const WCHAR* szName, SettingField field) {
    return {.name = Priv(szName),
            .type = XSD_INTEGER,
            .field = field,
            .isWritten = IsMonochromeOutput,
            .isRead = IsMonochrome,
            .lMin = -100,
            .lMax = 100};
}

constexpr TicketRow PARAMETERS[] = {
    {.name = Priv(u"PageOutputColorMode"),
     .type = XSD_STRING,
     .words = COLOR_MODES,
     .field = COLOR_MODE,
     .isWritten = IsColorModeWritten,
     .bResets = true,
     .bReadByItsFeature = true},
    {.name = Priv(u"JobColorTemperature"),
     .type = XSD_STRING,
     .words = TEMPERATURES,
     .field = MAIN_FIELD(ColorTemperature.nCode),
     .isWritten = HasCustomMonitor,
     .isRead = UsesCustomMonitor,
     .bResets = true},
    Chromaticity(u"JobCIEChromaticityRedX", MAIN_FIELD(dwCIERedX)),
    Chromaticity(u"JobCIEChromatocityRedY", MAIN_FIELD(dwCIERedY)),   // spelt so in tickets
    Chromaticity(u"JobCIEChromaticityGreenX", MAIN_FIELD(dwCIEGreenX)),
    Chromaticity(u"JobCIEChromaticityGreenY", MAIN_FIELD(dwCIEGreenY)),
    Chromaticity(u"JobCIEChromaticityBlueX", MAIN_FIELD(dwCIEBlueX)),
    Chromaticity(u"JobCIEChromaticityBlueY", MAIN_FIELD(dwCIEBlueY)),
    {.name = Priv(u"JobGammaAdjustment"),
     .type = XSD_INTEGER,
     .field = GAMMA,
     .isWritten = HasCustomMonitor,
     .isRead = UsesCustomMonitor,
     .lMin = 1000,
     .lMax = 3099},
    {.name = Priv(u"JobColorAdjustmentID"),
     .type = XSD_INTEGER,
     .field = MAIN_FIELD(dwColorAdjustID),
     .isWritten = IsAdjustmentWritten,
     .isRead = IsAdjusted,
     .lMin = 1,
     .lMax = 3},
    Level(u"JobRedLevel", MAIN_FIELD(fRedLevel)),
    Level(u"JobGreenLevel", MAIN_FIELD(fGreenLevel)),
    Level(u"JobBlueLevel", MAIN_FIELD(fBlueLevel)),
    {.name = Priv(u"JobHueMaster"),
     .type = XSD_INTEGER,
     .field = MAIN_FIELD(nHueMaster),
     .isWritten = IsHSLWritten,
     .isRead = IsHSLRead,
     .lMin = -180,
     .lMax = 180},
    Hue(u"JobHueRed", HUE_FIELD(fHueRed)),
    Hue(u"JobHueGreen", HUE_FIELD(fHueGreen)),
    Hue(u"JobHueBlue", HUE_FIELD(fHueBlue)),
    Hue(u"JobHueCyan", HUE_FIELD(fHueCyan)),
    Hue(u"JobHueMagenta", HUE_FIELD(fHueMagenta)),
    Hue(u"JobHueYellow", HUE_FIELD(fHueYellow)),
    Hue(u"JobSaturation", MAIN_FIELD(fSaturation)),
    Hue(u"JobLightness", MAIN_FIELD(fLightness)),
    Hue(u"JobContrast", MAIN_FIELD(fContrast)),
    Monochrome(u"JobMonochromeBrightness", MAIN_FIELD(sMonoBrightness)),
    Monochrome(u"JobMonochromeContrast", MAIN_FIELD(sMonoContrast)),
    {.name = Priv(u"PageColorTrappingLevel"),
     .type = XSD_INTEGER,
     .field = FIELD_OF(HasTrapping, pMain, wTrappingLevel),
     .isWritten = IsTrapping,
     .isRead = IsTrapping,
     .lMin = 1,
     .lMax = MOST_TRAPPING},
    {.name = Priv(u"JobTonerliteLevel"),
     .type = XSD_INTEGER,
     .field = TONER_SAVING_LEVEL,
     .isWritten = IsTonerSaved,
     .bReadByItsFeature = true,
     .lMin = 0},
};

}   // namespace

constinit const TicketRowSet COLOR_ROWS = {FEATURES, PARAMETERS};
