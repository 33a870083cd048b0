// Colours and toner.
#pragma once
#include "api/ModelIds.h"
#include "settings/ColorRules.h"
#include "settings/SettingFields.h"

namespace setting {

inline bool IsPdl(const Settings& settings, DWORD dwPDLs) { return settings.pSetup && IsInPdlSet(dwPDLs, settings.pSetup->bPdlID); }
inline bool IsColorLeftToPdl(const Settings& settings) { return IsPdl(settings, PdlSet(PDL_GLYPHCODE, PDL_PDF)); }
inline bool IsMonochrome(const Settings& settings) { return settings.pMain->Color.nColorMode == COLORMODE_MONOCHROME; }

// ---- colour modes ------------------------------------------------------------------------------------------------------------
// The public field and the mode always agree: whichever differs later is a new choice.
inline void SetColorMode(const Settings& settings, ColorMode eMode) {
    const bool bChanged = settings.pMain->Color.nColorMode != eMode;
    settings.pMain->Color.nColorMode = eMode;
    if (bChanged) settings.pMain->ColorOptions.bMonoMarker = eMode == COLORMODE_MONOCHROME;
    settings.pDevMode->dmColor = eMode == COLORMODE_MONOCHROME ? DMCOLOR_MONOCHROME : DMCOLOR_COLOR;
    settings.pMain->bAgreedColor = static_cast<BYTE>(settings.pDevMode->dmColor);
}

inline constexpr SettingField OUTPUT_COLOR = {
    HasMainAndModel,
    [](const Settings& settings) -> double { return IsMonochrome(settings) || !MayPrintColor(settings) ? COLORMODE_MONOCHROME : 0; },
    [](const Settings& settings, double value) { SetColorMode(settings, static_cast<ColorMode>(value)); },
};

inline constexpr SettingField COLOR_MODE = {
    [](const Settings& settings) { return settings.pMain && settings.pSetup; },
    [](const Settings& settings) -> double { return settings.pMain->Color.nColorMode; },
    [](const Settings& settings, double value) {
        const PD_MAIN& main = *settings.pMain;
        ColorMode eMode = static_cast<ColorMode>(value);
        if (eMode == COLORMODE_CUSTOM) settings.pMain->ColorOptions.bOption14 = 0;
        if (eMode == COLORMODE_FULL) {   // of its kinds the ticket knows only one
            const bool bBlackGrays = main.PrintFlags.bGraysWithBlackToner && !main.Image.bBlackText;
            if (main.Color.nColorMode == COLORMODE_TWO_COLOR)
                eMode = COLORMODE_TWO_COLOR;
            else if (bBlackGrays)
                eMode = COLORMODE_FULL_BLACK_GRAYS;
        }
        SetColorMode(settings, eMode);
    },
};

// ---- colour correction: one choice out of four ways to correct, each with its own kinds ------------------------------------------
enum Correction : LONG {
    CORRECT_BY_PRINTER = 0x100,
    CORRECT_BY_INK = 0x200,
    CORRECT_BY_MONITOR = 0x300,
    CORRECT_BY_HOST = 0x400,
    CORRECT_NOTHING = 0x500,
    CORRECT_UNKNOWN = 0x600,
};
inline constexpr LONG CORRECTION_KIND = 0xFF;
inline constexpr WORD STYLE_PRINTER_SETTINGS = 0, STYLE_CUSTOM_TABLE = 13, STYLE_PANTONE = 14;
inline constexpr WORD CUSTOM_MONITOR = 6;
inline constexpr WORD STYLE_OF_HOST = 21, STYLE_OF_NOTHING = 100;   // kept by some models while the printer doesn't correct

// What printers know; anything else in stored settings counts as the printer's own choice.
constexpr bool IsKnownCorrection(LONG lCorrection) {
    const LONG lKind = lCorrection & CORRECTION_KIND;
    switch (lCorrection & ~CORRECTION_KIND) {
        case CORRECT_BY_PRINTER:
            return lKind <= 3 || (lKind >= 10 && lKind <= 15);
        case CORRECT_BY_INK:
            return lKind >= 1 && lKind <= 4;
        case CORRECT_BY_MONITOR:
            return lKind >= 1 && lKind <= CUSTOM_MONITOR;
        default:
            return true;
    }
}

inline bool IsColorCorrected(const Settings& settings) {
    const bool bQuick = settings.pMain->Color.nColorMode == COLORMODE_QUICK;
    return MayPrintColor(settings) && !IsColorLeftToPdl(settings) && !IsMonochrome(settings) &&
           !(bQuick && IsOneOf(settings.pModel->Flags2.Color_UI_Type, 2, 4, 5, 6));
}

inline LONG GetCorrection(const Settings& settings) {
    const PD_MAIN& main = *settings.pMain;
    if (!IsColorCorrected(settings) || main.ColorCorrect.bNone) return CORRECT_NOTHING;
    if (main.ColorCorrect.bHostMatching) return CORRECT_BY_HOST;
    LONG lCorrection = CORRECT_BY_PRINTER;
    if (main.ColorCorrect.bStyle)
        lCorrection |= std::min<LONG>(main.wColorCorrectStyle, CORRECTION_KIND);
    else if (main.MonitorSim.bOn)
        lCorrection = CORRECT_BY_MONITOR | main.MonitorSimulation.nKind;
    else if (main.ColorCorrect.bInkSimulation)
        lCorrection = CORRECT_BY_INK | main.InkSimulation.nKind;
    return IsKnownCorrection(lCorrection) ? lCorrection : CORRECT_BY_PRINTER | STYLE_PRINTER_SETTINGS;
}

inline WORD GetUsableStyle(const Settings& settings, WORD wStyle) {
    const bool bUsable = wStyle == STYLE_CUSTOM_TABLE ? settings.pModel->ColorReproductionCustomTables != 0
                                                      : wStyle != STYLE_PANTONE || IsPdl(settings, PdlSet(PDL_VPDL));
    return bUsable ? wStyle : STYLE_PRINTER_SETTINGS;
}

inline void SetCorrectionKind(const Settings& settings, LONG lMethod, WORD wKind) {
    PD_MAIN& main = *settings.pMain;
    const bool bKeepsStyle = IsOneOf(settings.pModel->Flags2.Color_UI_Type, 4, 5, 6) &&
                             IsOneOf(main.wColorCorrectStyle, STYLE_PRINTER_SETTINGS, STYLE_OF_HOST, STYLE_OF_NOTHING);
    if (lMethod == CORRECT_BY_PRINTER) main.wColorCorrectStyle = GetUsableStyle(settings, wKind);
    if (lMethod == CORRECT_BY_INK) main.InkSimulation.nKind = wKind;
    if (lMethod == CORRECT_BY_MONITOR) main.MonitorSimulation.nKind = wKind;
    if (lMethod == CORRECT_BY_HOST && bKeepsStyle) main.wColorCorrectStyle = STYLE_OF_HOST;
    if (lMethod == CORRECT_NOTHING && bKeepsStyle) main.wColorCorrectStyle = STYLE_OF_NOTHING;
}

// A choice that stands already leaves everything alone: the ticket may have chosen another way of colour management, too.
inline void SetCorrection(const Settings& settings, LONG lCorrection) {
    if (IsMonochrome(settings) || lCorrection == GetCorrection(settings)) return;
    PD_MAIN& main = *settings.pMain;
    const LONG lMethod = lCorrection & ~CORRECTION_KIND;
    const bool bKnown = lMethod != CORRECT_UNKNOWN;
    main.ColorCorrect.bStyle = lMethod == CORRECT_BY_PRINTER || !bKnown;
    main.ColorCorrect.bNone = lMethod == CORRECT_NOTHING;
    main.ColorCorrect.bInkSimulation = lMethod == CORRECT_BY_INK;
    main.MonitorSim.bOn = lMethod == CORRECT_BY_MONITOR;
    if (bKnown) {
        main.ColorCorrect.bHostMatching = lMethod == CORRECT_BY_HOST;
        settings.pDevMode->dmICMMethod = lMethod == CORRECT_BY_HOST ? DMICMMETHOD_SYSTEM : DMICMMETHOD_NONE;
        SetCorrectionKind(settings, lMethod, static_cast<WORD>(lCorrection & CORRECTION_KIND));
    } else {
        main.InkSimulation.nKind = main.MonitorSimulation.nKind = 1;
    }
}

inline constexpr SettingField COLOR_CORRECTION = {
    HasMainAndModel,
    [](const Settings& settings) -> double { return GetCorrection(settings); },
    [](const Settings& settings, double value) { SetCorrection(settings, static_cast<LONG>(value)); },
};

// ---- the monitor that somebody described himself ------------------------------------------------------------------------------------
inline bool HasCustomMonitor(const Settings& settings) {
    return settings.pMain->MonitorSim.bOn && settings.pMain->MonitorSimulation.nKind == CUSTOM_MONITOR;
}
inline bool UsesCustomMonitor(const Settings& settings) { return HasCustomMonitor(settings) && !IsMonochrome(settings); }

// Stored in tenths, told in thousandths.
inline constexpr SettingField GAMMA = {
    HasMain,
    [](const Settings& settings) -> double { return settings.pMain->dwGamma * 100.0; },
    [](const Settings& settings, double value) { settings.pMain->dwGamma = static_cast<DWORD>(value / 100); },
};

// ---- colour adjustment ---------------------------------------------------------------------------------------------------------------
enum Adjustment : LONG { ADJUST_NOTHING = 0, ADJUST_RGB = 1, ADJUST_OTHER = 2, ADJUST_HSL = 3, ADJUST_MONOCHROME = 4 };

inline LONG GetAdjustment(const Settings& settings) {
    if (!MayPrintColor(settings)) return ADJUST_MONOCHROME;
    if (IsColorLeftToPdl(settings)) return ADJUST_NOTHING;
    if (IsMonochrome(settings)) return ADJUST_MONOCHROME;
    if (!settings.pMain->dwColorAdjustID) return ADJUST_NOTHING;
    const WORD nKind = settings.pMain->ColorAdjustMethod.nKind;
    return IsOneOf(nKind, ADJUST_RGB, ADJUST_HSL) ? LONG{nKind} : ADJUST_OTHER;
}

inline constexpr SettingField COLOR_ADJUSTMENT = {
    HasMainAndModel,
    [](const Settings& settings) -> double { return GetAdjustment(settings); },
    [](const Settings& settings, double value) {
        const LONG lAdjustment = static_cast<LONG>(value);
        if (lAdjustment == ADJUST_MONOCHROME) return;   // the colour mode says so
        DWORD dwID = settings.pMain->dwColorAdjustID;
        if (lAdjustment != ADJUST_NOTHING) settings.pMain->ColorAdjustMethod.nKind = lAdjustment;
        settings.pMain->dwColorAdjustID = lAdjustment == ADJUST_NOTHING ? 0 : dwID ? dwID : 1;
    },
};

// Models differ in the direction that hues turn to. Adding zero spares texts a "-0.00".
inline double GetHueSign(const Settings& settings) { return settings.pModel->Flags6.Reroz_Irav ? 1 : -1; }
#define HUE_FIELD(member)                                                                                                        \
    SettingField {                                                                                                               \
        HasMainAndModel, [](const Settings& settings) -> double { return GetHueSign(settings) * settings.pMain->member + 0.0; }, \
            [](const Settings& settings, double value) {                                                                         \
                settings.pMain->member = static_cast<FLOAT>(GetHueSign(settings) * value + 0.0);                                 \
            }                                                                                                                    \
    }

// ---- toner ------------------------------------------------------------------------------------------------------------------
enum TonerSaving : WORD { TONER_FULL = 0, TONER_SAVED = 1, TONER_75 = 2, TONER_50 = 3 };

inline void SetTonerSaving(const Settings& settings, WORD wMode) {
    settings.pMain->PrintFlags.nTonerlite = wMode;
    settings.pMain->bTonerliteLevel = static_cast<BYTE>(wMode);
}

inline constexpr SettingField TONER_SAVING = {
    HasMainAndModel,
    [](const Settings& settings) -> double {
        const WORD wMode = settings.pMain->PrintFlags.nTonerlite;
        return settings.pModel->TonerliteMaxLevel && wMode ? WORD{TONER_SAVED} : wMode;
    },
    [](const Settings& settings, double value) {
        WORD wMode = static_cast<WORD>(value);
        if (!settings.pModel->Flags4.New_Tonerlite)
            wMode = std::min<WORD>(wMode, TONER_SAVED);
        else if (wMode == TONER_SAVED)
            wMode = TONER_75;
        SetTonerSaving(settings, wMode);
    },
};
inline constexpr SettingField TONER_SAVING_LEVEL = {
    [](const Settings& settings) { return HasMainAndModel(settings) && settings.pModel->TonerliteMaxLevel; },
    [](const Settings& settings) -> double { return settings.pMain->PrintFlags.nTonerlite; },
    [](const Settings& settings, double value) {
        constexpr WORD MOST = 15;
        SetTonerSaving(settings, static_cast<WORD>(std::min<double>(value, std::min(settings.pModel->TonerliteMaxLevel, MOST))));
    },
};
inline bool IsTonerSaved(const Settings& settings) { return settings.pMain->PrintFlags.nTonerlite; }

// ---- trapping and screens ---------------------------------------------------------------------------------------------------
inline constexpr WORD MOST_TRAPPING = 4;

inline bool HasTrapping(const Settings& settings) { return HasMainAndModel(settings) && settings.pModel->Flags6.Trapping; }
inline bool IsTrapping(const Settings& settings) { return settings.pMain->wTrappingLevel; }

inline constexpr SettingField TRAPPING = {
    HasTrapping,
    [](const Settings& settings) -> double { return IsTrapping(settings); },
    [](const Settings& settings, double value) {   // the level may be told by a parameter, or not at all
        if (value == 0)
            settings.pMain->wTrappingLevel = 0;
        else if (!IsTrapping(settings))
            settings.pMain->wTrappingLevel = std::clamp<WORD>(settings.pModel->TrappingDefault, 1, MOST_TRAPPING);
    },
};

inline bool HasMainAndScreenModes(const Settings& settings) { return settings.pMain && HasScreenModes(settings); }

}   // namespace setting
