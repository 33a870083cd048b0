/*
 * Maps colour settings to the words and parameters of a print ticket and back, almost wholly by
 * constant tables. A keyword pairs a stored value with a ticket word and may name a condition for
 * offering it and the parameters that go with it. A row joins a ticket name to a settings field,
 * with its words or limits and its conditions. The small predicates at the top fill those
 * condition slots. Options, parameters and features refer to each other by name, so the strings
 * must agree across the tables. Only COLOR_ROWS is visible outside.
 */
#include <algorithm>
#include "api/CApiPrinterData.h"
#include "api/ModelIds.h"
#include "printticket/provider/TicketRows.h"
#include "settings/ColorFields.h"
#include "settings/ColorRules.h"
#include "settings/LayoutFields.h"

namespace {

using namespace setting;

// ---- what a model can do ------------------------------------------------------------------------------------------------------
constexpr int HAS_NO_SIMULATIONS_FROM = 3, HAS_STYLES_FROM = 4;   // of the colour user interfaces

// Both tests must hold, and the two bounds leave a gap: types 0 to 2 have simulations, type 3 has
// neither simulations nor styles, and styles begin at type 4. A model therefore never offers both
// groups.
bool HasStyles(const Settings& settings) {
    return !settings.pModel->Flags6.ColorReproductionNoList && settings.pModel->Flags2.Color_UI_Type >= HAS_STYLES_FROM;
}
// Narrower than HasStyles, so the graph style is never offered without the other styles, though
// they may be offered without it.
bool HasGraphStyle(const Settings& settings) { return HasStyles(settings) && !settings.pModel->Flags6.ColorReproductionMode; }
bool HasSimulations(const Settings& settings) { return settings.pModel->Flags2.Color_UI_Type < HAS_NO_SIMULATIONS_FROM; }
// The setup may be null, which counts as no Pantone. The other conditions in this group follow
// pModel without a test, so they may only be called for settings that have a model.
bool HasPantone(const Settings& settings) { return settings.pSetup && settings.pSetup->bPdlID == PDL_VPDL; }
bool HasCustomTables(const Settings& settings) { return settings.pModel->ColorReproductionCustomTables; }

bool HasGlossMode(const Settings& settings) { return !settings.pModel->Flags6.NoGloss_Mode; }
bool HasOverprint(const Settings& settings) { return settings.pModel->Flags7.Overprint; }

// Used as the default of PageColorTrappingLevel, whose lowest value is 1. A model whose default is
// 0 therefore gives 1, while a default of 3 stays 3. Naming WORD makes std::max compare the member
// and the int literal as one type.
DWORD GetUsualTrapping(const Settings& settings) { return std::max<WORD>(settings.pModel->TrappingDefault, 1); }

// With levels there are no other ways to save toner than "On".
bool SavesTonerByLevel(const Settings& settings) { return settings.pModel->TonerliteMaxLevel; }
bool IsTonerSavingOffered(const Settings& settings) { return !settings.pModel->Flags4.New_Tonerlite; }
// Excludes the plain "On": that one needs New_Tonerlite clear, these modes need it set and a
// highest level of 0.
bool AreTonerModesOffered(const Settings& settings) { return settings.pModel->Flags4.New_Tonerlite && !SavesTonerByLevel(settings); }

// ---- what its settings tell ----------------------------------------------------------------------------------------------------
bool IsColorModeWritten(const Settings& settings) { return !IsMonochrome(settings) && !IsColorRestricted(settings); }
// ADJUST_OTHER has no entry in ADJUSTMENTS, so there would be no word to write for it. The row of
// JobColorAdjustment uses this to stay silent then.
bool HasKnownAdjustment(const Settings& settings) { return GetAdjustment(settings) != ADJUST_OTHER; }
// Writing and reading ask different things. The conditions for writing go by what GetAdjustment
// concludes, those for reading look at the stored ID and kind themselves.
bool IsRGBWritten(const Settings& settings) { return GetAdjustment(settings) == ADJUST_RGB; }
bool IsHSLWritten(const Settings& settings) { return GetAdjustment(settings) == ADJUST_HSL; }
bool IsAdjustmentWritten(const Settings& settings) { return IsRGBWritten(settings) || IsHSLWritten(settings); }
// Needs a nonzero ID as well as the kind: an ID of 0 means that no levels are read, even if the
// kind still says RGB from an earlier choice.
bool IsRGBRead(const Settings& settings) {
    return settings.pMain->dwColorAdjustID && settings.pMain->ColorAdjustMethod.nKind == ADJUST_RGB;
}
bool IsHSLRead(const Settings& settings) {
    return settings.pMain->dwColorAdjustID && settings.pMain->ColorAdjustMethod.nKind == ADJUST_HSL;
}
// Tests the same field that JobColorAdjustmentID is stored in. As that row's condition for
// reading, it lets a ticket replace an ID that is set already, but not bring one in where the
// field is 0.
bool IsAdjusted(const Settings& settings) { return settings.pMain->dwColorAdjustID; }
// Wider than IsMonochrome, as it also holds for colour settings that may not print in colour. The
// monochrome parameters are written under this condition but read only under IsMonochrome.
bool IsMonochromeOutput(const Settings& settings) { return IsMonochrome(settings) || !MayPrintColor(settings); }

// The bound is the last value in SCREEN_MODES, whose words cover 0 to 3. A stored 4 has no word
// and is not written. Whoever adds a word there must raise the bound here.
bool HasKnownScreenMode(const Settings& settings) { return settings.pMain->ScreenMode.nMode <= 3; }
// Tied to OPTIMIZATIONS in the same way: only 0 and 1 have words.
bool HasKnownOptimization(const Settings& settings) { return settings.pMain->Image.nOptimization <= 1; }

// ---- parameters of Options ---------------------------------------------------------------------------------------------------
constexpr OptionParameter TOLD_MODE[] = {{Priv(u"ColorMode"), u"PageOutputColorMode"}};
// The second string of each pair must be spelt exactly like the name of a row in PARAMETERS, since
// nothing but the text connects the two. Renaming a parameter means changing it in both places.
constexpr OptionParameter TOLD_TONER_LEVEL[] = {{Priv(u"TonerliteLevel"), u"JobTonerliteLevel"}};
constexpr OptionParameter TOLD_TRAPPING[] = {{Priv(u"ColorTrappingLevel"), u"PageColorTrappingLevel"}};
constexpr OptionParameter MONOCHROME_ADJUSTMENT[] = {{Priv(u"Brightness"), u"JobMonochromeBrightness"},
                                                     {Priv(u"Contrast"), u"JobMonochromeContrast"}};
// The ID leads this list and the HSL one, which is why its row is written under
// IsAdjustmentWritten, the union of both conditions, while each level has the condition of its own
// kind.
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

// ---- words ------------------------------------------------------------------------------------------------------------------
constexpr TicketKeyword OUTPUT_COLORS[] = {{COLORMODE_MONOCHROME, Psk(u"Monochrome"), {6427}},
                                           {.lValue = COLORMODE_MONOCHROME, .name = Psk(u"Grayscale"), .bOnlyRead = true},
                                           {COLORMODE_FULL, Psk(u"Color"), {6410}, IsColorModel, TOLD_MODE}};
// COLORMODE_FULL is "Color" in OUTPUT_COLORS and "CMYK" here. The feature tells whether there is
// colour at all and this parameter tells which kind, so monochrome needs no word in this table;
// IsColorModeWritten keeps it away.
constexpr TicketKeyword COLOR_MODES[] = {
    {COLORMODE_FULL, Priv(u"CMYK")}, {COLORMODE_QUICK, Priv(u"QuickCMY")}, {COLORMODE_CUSTOM, Priv(u"Custom")}};
// The values are those of dmICMIntent in Windows. Saturation suits charts, hence BusinessGraphics,
// and contrast, which is the perceptual intent, suits Photographs.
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
// The DMTT values of Windows begin at 1, so 0 is none of them. "Off" thus says only that device
// fonts are not substituted, not how the fonts are sent; the words for that stand in FONT_MODES.
constexpr TicketKeyword FONT_SUBSTITUTIONS[] = {{0, Psk(u"Off")}, {DMTT_SUBDEV, Psk(u"On")}};
constexpr TicketKeyword OPTIMIZATIONS[] = {{0, Psk(u"OptimizeForSpeed"), {131}}, {1, Psk(u"OptimizeForPortability"), {132}}};
// Serves two rows, JobPatternScaling and PagePatternScaling, which store into the same field. Only
// the page row has a condition for offering and a string of its own; the job row is a second name
// for the same setting.
constexpr TicketKeyword PATTERN_SCALINGS[] = {
    {0, Priv(u"Auto"), {4260}}, {1, Priv(u"Coarse"), {4257}}, {2, Priv(u"Medium"), {4258}}, {3, Priv(u"Fine"), {4259}}};
constexpr TicketKeyword SCREEN_MODES[] = {
    {0, Priv(u"Normal"), {4262}}, {1, Priv(u"Gradation"), {4263}}, {2, Priv(u"Resolution"), {4264}}, {3, Priv(u"HighDefinition"), {4265}}};
// "Off" has no condition, as it must be there for every model. Only "On" carries the level
// parameter, since the two private modes are themselves the amount.
constexpr TicketKeyword TONER_SAVINGS[] = {{TONER_FULL, Psk(u"Off"), {562}},
                                           {TONER_SAVED, Psk(u"On"), {561}, IsTonerSavingOffered, TOLD_TONER_LEVEL},
                                           {TONER_75, Priv(u"Tonerlite75"), {1500}, AreTonerModesOffered},
                                           {TONER_50, Priv(u"Tonerlite50"), {1501}, AreTonerModesOffered}};
// The words only tell whether there is trapping. How much there is stands in
// PageColorTrappingLevel, which "On" names as its parameter and which is written and read only
// while IsTrapping holds.
constexpr TicketKeyword TRAPPINGS[] = {{0, Psk(u"Off"), {562}}, {1, Psk(u"On"), {561}, nullptr, TOLD_TRAPPING}};
// Each kind names just the parameters that matter to it, and "None" names none. Monochrome needs
// no colour model, whereas RGB and HSL are offered only for one.
constexpr TicketKeyword ADJUSTMENTS[] = {{ADJUST_NOTHING, Psk(u"None"), {294}},
                                         {ADJUST_MONOCHROME, Priv(u"Monochrome"), {6427}, nullptr, MONOCHROME_ADJUSTMENT},
                                         {ADJUST_RGB, Priv(u"RGB"), {545}, IsColorModel, RGB_ADJUSTMENT},
                                         {ADJUST_HSL, Priv(u"HSL"), {544}, IsColorModel, HSL_ADJUSTMENT}};
// First string IDs of the two groups of simulations. The second ID tells the members of a group
// apart: the NTSC monitor has 6447 and 299, the SWOP ink 6448 and 312.
constexpr WORD MONITOR = 6447, INK = 6448;
// A value joins the kind of correction and a number within that kind by OR. The number alone is
// ambiguous: 1 is TextGraphics with CORRECT_BY_PRINTER, MonitorSimulationRGBHDTV with
// CORRECT_BY_MONITOR and InkSimulationEuroscalePress with CORRECT_BY_INK. A new number must
// therefore be free within its kind and must not touch the bits that mark the kind.
constexpr TicketKeyword CORRECTIONS[] = {
    {.lValue = CORRECT_UNKNOWN, .name = Priv(u""), .bOnlyRead = true},   // this driver's words that nobody knows
    {CORRECT_NOTHING, Psk(u"None"), {6446}},
    {CORRECT_BY_PRINTER | STYLE_PRINTER_SETTINGS, Priv(u"PrinterSettings"), {1180}, HasStyles},
    {CORRECT_BY_PRINTER | 1, Priv(u"TextGraphics"), {1181}, HasStyles},
    {CORRECT_BY_PRINTER | 2, Priv(u"TextPhotos"), {1182}, HasStyles},
    {CORRECT_BY_PRINTER | 3, Priv(u"VividColors"), {1183}, HasStyles},
    {CORRECT_BY_PRINTER | 10, Priv(u"Publications"), {9194}, HasStyles},
    {CORRECT_BY_PRINTER | 11, Priv(u"LineArt"), {1185}, HasStyles},
    {CORRECT_BY_PRINTER | 12, Priv(u"Graph"), {1166}, HasGraphStyle},
    {CORRECT_BY_HOST, Priv(u"ICM"), {6444}},
    {CORRECT_BY_MONITOR | 1, Priv(u"MonitorSimulationRGBHDTV"), {MONITOR, 295}, HasSimulations},
    {CORRECT_BY_MONITOR | 2, Priv(u"MonitorSimulationSMPTE240M"), {MONITOR, 296}, HasSimulations},
    {CORRECT_BY_MONITOR | 3, Priv(u"MonitorSimulationSonyTrinitron"), {MONITOR, 297}, HasSimulations},
    {CORRECT_BY_MONITOR | 4, Priv(u"MonitorSimulationAppleRGB"), {MONITOR, 298}, HasSimulations},
    {CORRECT_BY_MONITOR | 5, Priv(u"MonitorSimulationNTSC"), {MONITOR, 299}, HasSimulations},
    {CORRECT_BY_MONITOR | CUSTOM_MONITOR, Priv(u"MonitorSimulationCustom"), {MONITOR, 398}, HasSimulations},
    {CORRECT_BY_INK | 1, Priv(u"InkSimulationEuroscalePress"), {INK, 311}, HasSimulations},
    {CORRECT_BY_INK | 2, Priv(u"InkSimulationSWOPPress"), {INK, 312}, HasSimulations},
    {CORRECT_BY_INK | 3, Priv(u"InkSimulationTOYO"), {INK, 313}, HasSimulations},
    {CORRECT_BY_INK | 4, Priv(u"InkSimulationDIC"), {INK, 314}, HasSimulations},
    {CORRECT_BY_PRINTER | STYLE_PANTONE, Priv(u"Pantone"), {6472}, HasPantone},
    {CORRECT_BY_PRINTER | STYLE_CUSTOM_TABLE, Priv(u"CustomTable"), {6471}, HasCustomTables},
    {CORRECT_BY_PRINTER | 15, Priv(u"ChinaRed"), {1184}},
};
// The stored codes rise with the temperature, from 0 for 5000 to 5 for 9300, but the entries do
// not stand in that order: 6500, the default of the row, comes first with code 3. Each word has
// four characters, and the row gives 4 as both the shortest and the longest length, so a word of
// another length would need a new range.
constexpr TicketKeyword TEMPERATURES[] = {{3, Priv(u"6500")}, {0, Priv(u"5000")}, {1, Priv(u"5500")},
                                          {2, Priv(u"6000")}, {4, Priv(u"7500")}, {5, Priv(u"9300")}};

// ---- rows -------------------------------------------------------------------------------------------------------------------
constexpr TicketRow OnOff(const WCHAR* szName, SettingField field, WORD wStringID, SettingCondition isOffered) {
    // Members that are not named here keep their defaults, so these switches have no condition for
    // being written or read. The only condition a caller gives is the one for offering the switch.
    return {.name = Priv(szName), .words = ON_OFF_WORDS, .field = field, .bResets = true, .isOffered = isOffered, .wStringID = wStringID};
}

// The colour mode stands before what depends on it.
constexpr TicketRow FEATURES[] = {
    {.name = Psk(u"PageOutputColor"), .words = OUTPUT_COLORS, .field = OUTPUT_COLOR, .isOffered = Always, .wStringID = 6411},
    {.name = Psk(u"PageICMRenderingIntent"), .words = RENDERING_INTENTS, .field = DEVMODE_FIELD(dmICMIntent)},
    {.name = Psk(u"PageColorManagement"), .words = COLOR_MANAGEMENTS, .field = DEVMODE_FIELD(dmICMMethod)},
    {.name = Psk(u"PageTrueTypeFontMode"), .words = FONT_MODES, .field = FONT_MODE},
    {.name = Psk(u"PageDeviceFontSubstitution"),
     .words = FONT_SUBSTITUTIONS,
     .field = DEVMODE_FIELD(dmTTOption),
     .bReadByItsFeature = true},
    {.name = Priv(u"JobTonerlite"), .words = TONER_SAVINGS, .field = TONER_SAVING, .bResets = true, .isOffered = Always, .wStringID = 21},
    OnOff(u"JobGlossMode", MAIN_FIELD(ColorOptions.bGloss), 6417, HasGlossMode),
    OnOff(u"JobBlackText", MAIN_FIELD(Image.bBlackText), 6415, Always),
    OnOff(u"JobBlackGraphics", MAIN_FIELD(Image.bBlackGraphics), 6416, Always),
    OnOff(u"JobPrintGraysWithBlackToner", MAIN_FIELD(PrintFlags.bGraysWithBlackToner), 6405, IsColorModel),
    OnOff(u"JobEdgeSmoothing", MAIN_FIELD(PrintFlags.bEdgeSmoothing), 22, HasEdgeSmoothing),
    {.name = Priv(u"JobPatternScaling"), .words = PATTERN_SCALINGS, .field = MAIN_FIELD(Image.nPatternScaling), .bResets = true},
    {.name = Priv(u"PagePatternScaling"),
     .words = PATTERN_SCALINGS,
     .field = MAIN_FIELD(Image.nPatternScaling),
     .bResets = true,
     .isOffered = Always,
     .wStringID = 4256},
    {.name = Priv(u"JobColorCorrection"), .words = CORRECTIONS, .field = COLOR_CORRECTION, .isOffered = IsColorModel, .wStringID = 6441},
    {.name = Priv(u"JobColorAdjustment"),
     .words = ADJUSTMENTS,
     .field = COLOR_ADJUSTMENT,
     .isWritten = HasKnownAdjustment,
     .bKeepsUnknown = true,
     .isOffered = Always,
     .wStringID = 6434},
    {.name = Priv(u"PageColorTrapping"),
     .words = TRAPPINGS,
     .field = TRAPPING,
     .bResets = true,
     .isOffered = HasTrapping,
     .wStringID = 6424},
    {.name = Psk(u"JobOutputOptimization"),
     .words = OPTIMIZATIONS,
     .field = MAIN_FIELD(Image.nOptimization),
     .isWritten = HasKnownOptimization,
     .bKeepsUnknown = true,
     .isOffered = Always,
     .wStringID = 130},
    {.name = Priv(u"JobScreenMode"),
     .words = SCREEN_MODES,
     .field = FIELD_OF(HasMainAndScreenModes, pMain, ScreenMode.nMode),
     .isWritten = HasKnownScreenMode,
     .bResets = true,
     .isOffered = HasScreenModes,
     .wStringID = 4256},
    OnOff(u"JobOverPrintMode", FLAG_OF(HasMain, pMain, wOverPrint), 8985, HasOverprint),
};

// These must equal the names of two rows in FEATURES, because a parameter is tied to its feature
// by name. Sharing the constants keeps the many parameter rows from drifting apart.
constexpr XmlName CORRECTION = Priv(u"JobColorCorrection"), ADJUSTMENT = Priv(u"JobColorAdjustment");

// Coordinates are whole thousandths: 640 stands for 0.640, and 1000 is the full 1. The defaults
// passed in are the sRGB primaries, red 0.640 and 0.330, green 0.300 and 0.600, blue 0.150 and
// 0.060. The limits stand twice, as numbers for the value and as text for the offered range, and
// must be changed together.
constexpr TicketRow Chromaticity(const WCHAR* szName, SettingField field, const WCHAR* szDefault) {
    return {.name = Priv(szName),
            .type = XSD_INTEGER,
            .field = field,
            .isWritten = HasCustomMonitor,
            .isRead = UsesCustomMonitor,
            .lMin = 0,
            .lMax = 1000,
            .isOffered = Always,
            .feature = CORRECTION,
            .range = {szDefault, u"0", u"1000", u"1 over 1000", u"1"}};
}
constexpr TicketRow Level(const WCHAR* szName, SettingField field, SettingCondition isWritten, SettingCondition isRead) {
    return {.name = Priv(szName),
            .type = XSD_DECIMAL,
            .field = field,
            .isWritten = isWritten,
            .isRead = isRead,
            .lMin = -10,
            .lMax = 10,
            .isOffered = IsColorModel,
            .feature = ADJUSTMENT,
            .range = {u"0.00", u"-10.00", u"10.00", u"value", u"0.01"}};
}
constexpr TicketRow RGB(const WCHAR* szName, SettingField field) { return Level(szName, field, IsRGBWritten, IsRGBRead); }
// Also serves the six single hues, which are shifts from -10 to 10. JobHueMaster can't use it:
// that one is a whole number from -180 to 180 and so has a row written out in full.
constexpr TicketRow HSL(const WCHAR* szName, SettingField field) { return Level(szName, field, IsHSLWritten, IsHSLRead); }
constexpr TicketRow Monochrome(const WCHAR* szName, SettingField field) {
    return {.name = Priv(szName),
            .type = XSD_INTEGER,
            .field = field,
            .isWritten = IsMonochromeOutput,
            .isRead = IsMonochrome,
            .lMin = -100,
            .lMax = 100,
            .isOffered = Always,
            .feature = ADJUSTMENT,
            .range = {u"0", u"-100", u"100", u"value", u"1"}};
}

// For strings the range gives the default and the shortest and longest length, for numbers the
// default, the lowest and highest value, the unit and the step. The numeric limits need not equal
// the offered ones: gamma is offered up to 3000 but its limit is 3099, and the toner level is
// offered from 1 but its limit is 0. Where the model decides, functions take the place of texts:
// the default toner level is the smaller of the model's highest level and 3, so 5 gives 3 and 2
// gives 2.
constexpr TicketRow PARAMETERS[] = {
    {.name = Priv(u"PageOutputColorMode"),
     .type = XSD_STRING,
     .words = COLOR_MODES,
     .field = COLOR_MODE,
     .isWritten = IsColorModeWritten,
     .bResets = true,
     .bReadByItsFeature = true,
     .isOffered = IsColorModel,
     .feature = Psk(u"PageOutputColor"),
     .range = {u"CMYK", u"1", u"32"}},
    {.name = Priv(u"JobColorTemperature"),
     .type = XSD_STRING,
     .words = TEMPERATURES,
     .field = MAIN_FIELD(ColorTemperature.nCode),
     .isWritten = HasCustomMonitor,
     .isRead = UsesCustomMonitor,
     .bResets = true,
     .isOffered = Always,
     .feature = CORRECTION,
     .range = {u"6500", u"4", u"4"}},
    Chromaticity(u"JobCIEChromaticityRedX", MAIN_FIELD(dwCIERedX), u"640"),
    Chromaticity(u"JobCIEChromatocityRedY", MAIN_FIELD(dwCIERedY), u"330"),   // spelt so in tickets
    Chromaticity(u"JobCIEChromaticityGreenX", MAIN_FIELD(dwCIEGreenX), u"300"),
    Chromaticity(u"JobCIEChromaticityGreenY", MAIN_FIELD(dwCIEGreenY), u"600"),
    Chromaticity(u"JobCIEChromaticityBlueX", MAIN_FIELD(dwCIEBlueX), u"150"),
    Chromaticity(u"JobCIEChromaticityBlueY", MAIN_FIELD(dwCIEBlueY), u"60"),
    {.name = Priv(u"JobGammaAdjustment"),
     .type = XSD_INTEGER,
     .field = GAMMA,
     .isWritten = HasCustomMonitor,
     .isRead = UsesCustomMonitor,
     .lMin = 1000,
     .lMax = 3099,
     .isOffered = Always,
     .feature = CORRECTION,
     .range = {u"2200", u"1000", u"3000", u"1 over 1000", u"100"}},
    Monochrome(u"JobMonochromeBrightness", MAIN_FIELD(sMonoBrightness)),
    Monochrome(u"JobMonochromeContrast", MAIN_FIELD(sMonoContrast)),
    {.name = Priv(u"JobColorAdjustmentID"),
     .type = XSD_INTEGER,
     .field = MAIN_FIELD(dwColorAdjustID),
     .isWritten = IsAdjustmentWritten,
     .isRead = IsAdjusted,
     .lMin = 1,
     .lMax = 3,
     .isOffered = IsColorModel,
     .feature = ADJUSTMENT,
     .range = {u"0", u"0", u"3", u"ID", u"1"}},
    RGB(u"JobRedLevel", MAIN_FIELD(fRedLevel)),
    RGB(u"JobGreenLevel", MAIN_FIELD(fGreenLevel)),
    RGB(u"JobBlueLevel", MAIN_FIELD(fBlueLevel)),
    {.name = Priv(u"JobHueMaster"),
     .type = XSD_INTEGER,
     .field = MAIN_FIELD(nHueMaster),
     .isWritten = IsHSLWritten,
     .isRead = IsHSLRead,
     .lMin = -180,
     .lMax = 180,
     .isOffered = IsColorModel,
     .feature = ADJUSTMENT,
     .range = {u"0", u"-180", u"180", u"value", u"1"}},
    HSL(u"JobHueRed", HUE_FIELD(fHueRed)),
    HSL(u"JobHueGreen", HUE_FIELD(fHueGreen)),
    HSL(u"JobHueBlue", HUE_FIELD(fHueBlue)),
    HSL(u"JobHueCyan", HUE_FIELD(fHueCyan)),
    HSL(u"JobHueMagenta", HUE_FIELD(fHueMagenta)),
    HSL(u"JobHueYellow", HUE_FIELD(fHueYellow)),
    HSL(u"JobSaturation", MAIN_FIELD(fSaturation)),
    HSL(u"JobLightness", MAIN_FIELD(fLightness)),
    HSL(u"JobContrast", MAIN_FIELD(fContrast)),
    {.name = Priv(u"PageColorTrappingLevel"),
     .type = XSD_INTEGER,
     .field = FIELD_OF(HasTrapping, pMain, wTrappingLevel),
     .isWritten = IsTrapping,
     .isRead = IsTrapping,
     .lMin = 1,
     .lMax = MOST_TRAPPING,
     .isOffered = Always,
     .feature = Priv(u"PageColorTrapping"),
     .range = {.szMin = u"1", .szMax = u"4", .szUnit = u"level", .szMultiple = u"1", .getDefault = GetUsualTrapping}},
    {.name = Priv(u"JobTonerliteLevel"),
     .type = XSD_INTEGER,
     .field = TONER_SAVING_LEVEL,
     .isWritten = IsTonerSaved,
     .bReadByItsFeature = true,
     .lMin = 0,
     .isOffered = SavesTonerByLevel,
     .feature = Priv(u"JobTonerlite"),
     .range = {.szMin = u"1",
               .szUnit = u"number",
               .szMultiple = u"1",
               .getDefault = [](const Settings& settings) { return std::min<DWORD>(settings.pModel->TonerliteMaxLevel, 3); },
               .getMax = [](const Settings& settings) { return DWORD{settings.pModel->TonerliteMaxLevel}; }}},
};

}   // namespace

// constinit makes the build fail if the tables ever need code at start-up, so other static objects
// may use them whatever the order of initialisation. It does not imply const, which is why both
// words stand here.
constinit const TicketRowSet COLOR_ROWS = {FEATURES, PARAMETERS};
