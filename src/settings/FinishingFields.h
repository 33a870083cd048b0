// What is done with the printed sheets: staples, holes, binding, separation, folds.
#pragma once
#include "settings/Finishing.h"
#include "settings/PagesPerSheet.h"
#include "settings/SettingFields.h"

namespace setting {

// ---- staples and holes -------------------------------------------------------------------------------------------------------
inline constexpr SettingField STAPLES = {HasMain, [](const Settings& settings) -> double { return GetStaples(settings); },
                                         [](const Settings& settings, double value) { SetStaples(settings, ToMember<LONG>(value)); }};

inline bool HasLargeStapleCount(const Settings& settings) { return settings.pModel && settings.pModel->Max_Staple_Count; }
inline constexpr SettingField STAPLE_COUNT = {
    HasMain,
    [](const Settings& settings) -> double {
        return HasLargeStapleCount(settings) ? settings.pMain->StapleCount.nCount : settings.pMain->Staple.nCount;
    },
    [](const Settings& settings, double value) {
        constexpr double LARGEST = 255, LARGEST_OF_OTHERS = 63;
        if (HasLargeStapleCount(settings))
            settings.pMain->StapleCount.nCount = ToMember<BYTE>(std::min(value, LARGEST));
        else
            settings.pMain->Staple.nCount = ToMember<BYTE>(std::min(value, LARGEST_OF_OTHERS));
    },
};
inline bool CountsStapledSheets(const Settings& settings) {
    const PD_MAIN_Staple staple = settings.pMain->Staple;
    return staple.bOn && staple.bAllowed && staple.nPosition != STAPLE_SADDLE && settings.pModel && settings.pModel->Flags4.Staple_Count;
}

enum PunchEdge : LONG { PUNCH_OFF, PUNCH_LEFT, PUNCH_RIGHT, PUNCH_TOP, PUNCH_BOTTOM, PUNCH_BOUND };   // as Side, but for the last
inline Holes GetPunchedHoles(const Settings& settings) {
    const PD_MAIN_Punch punch = settings.pMain->Punch;
    return punch.bOn && punch.bAllowed ? GetHoles(punch) : Holes{};
}
inline constexpr SettingField PUNCH = {
    HasMain,
    [](const Settings& settings) -> double {
        const Holes holes = GetPunchedHoles(settings);
        if (!holes.wCount) return PUNCH_OFF;
        if (holes.eSide != Side::None) return static_cast<LONG>(holes.eSide);
        if (!HasBoundEdge(settings)) return PUNCH_BOUND;
        const Side eSide = GetFedSide(settings.pMain->Binding);
        return eSide == Side::None || eSide == Side::Mixed ? PUNCH_LEFT : static_cast<LONG>(eSide);
    },
    [](const Settings& settings, double value) {
        const LONG lEdge = ToMember<LONG>(value);
        PD_MAIN_Punch& punch = settings.pMain->Punch;
        punch.bOn = punch.bAllowed = lEdge != PUNCH_OFF;
        const Side eSide = lEdge == PUNCH_BOUND ? Side::Left : static_cast<Side>(lEdge);
        if (lEdge != PUNCH_OFF) punch.nCode = GetPunchCode(settings, {eSide, GetUsualHoleCount(settings)});
    },
};
inline constexpr SettingField HOLE_COUNT = {
    HasMain, [](const Settings& settings) -> double { return GetPunchedHoles(settings).wCount; },
    [](const Settings& settings, double value) {
        const WORD wCount = ToMember<WORD>(value);
        if (wCount) settings.pMain->Punch.nCode = GetPunchCode(settings, {GetHoles(settings.pMain->Punch).eSide, wCount});
    }};

// ---- binding -----------------------------------------------------------------------------------------------------------------
inline bool IsBooklet(const Settings& settings) { return IsBookletMade(*settings.pMain); }
inline bool HasBindingGutter(const Settings& settings) {   // without an edge that the printer binds
    if (!settings.pModel || (settings.pMain->dGutter == 0 && settings.pMain->dGutterY == 0)) return false;
    return settings.pModel->Flags6.Feeding_Edge ? !settings.pMain->Binding.bOn : !settings.pModel->Flags3.NoGutter_Settings;
}
inline bool IsBound(const Settings& settings) { return settings.pMain->Binding.bOn; }

inline constexpr LONG BINDING_NONE = 0, BINDING_GUTTER = 1, BINDING_BOOKLET = 2;
inline constexpr SettingField BINDING = {
    HasMain,
    [](const Settings& settings) -> double {
        if (IsBooklet(settings)) return BINDING_BOOKLET;
        return HasBindingGutter(settings) ? BINDING_GUTTER : BINDING_NONE;
    },
    // A parameter tells the gutter. Most tickets say "None" without meaning the user's booklet.
    [](const Settings& settings, double value) {
        PD_MAIN& main = *settings.pMain;
        if (value != BINDING_BOOKLET || !MayMakeBooklets(settings)) return;
        BeginBooklet(main);
        main.Booklet.bBookletAllowed = 1;
    },
};

inline constexpr SettingField FEEDING_EDGE = {
    HasMain,
    [](const Settings& settings) -> double { return static_cast<LONG>(GetFedSide(settings.pMain->Binding)); },
    [](const Settings& settings, double value) {
        PD_MAIN_Binding& binding = settings.pMain->Binding;
        const Side eSide = static_cast<Side>(ToMember<LONG>(value));
        binding.bOn = eSide != Side::None;
        if (!binding.bOn) return;
        binding.bAllowed = 1;
        binding.nEdge = GetEdge(eSide, binding.nBaseOrientation == BASE_PORTRAIT);
    },
};
inline constexpr SettingField BASE_ORIENTATION = {
    HasMain,
    [](const Settings& settings) -> double {
        return settings.pMain->Binding.nBaseOrientation == BASE_PORTRAIT ? BASE_PORTRAIT : BASE_LANDSCAPE;
    },
    [](const Settings& settings, double value) { settings.pMain->Binding.nBaseOrientation = ToMember<WORD>(value); },
};

inline bool HasMixedEdges(const Settings& settings) { return IsBound(settings) && settings.pMain->Binding.nEdge == EDGE_MIXED; }

// Tickets count from the paper's edge in micrometres, the settings in inches from where the printer starts to print.
inline constexpr double MICROMETRES_PER_INCH = 25400, UNPRINTED_INCHES = 0.2;
inline double ToMicrometres(double gutter) { return std::round((gutter + UNPRINTED_INCHES) * MICROMETRES_PER_INCH); }
inline double ToGutter(double micrometres) {
    return micrometres >= 0 ? (micrometres - UNPRINTED_INCHES * MICROMETRES_PER_INCH) / MICROMETRES_PER_INCH : 0;
}
#define GUTTER_FIELD(member)                                                                         \
    SettingField {                                                                                   \
        HasMain, [](const Settings& settings) { return ToMicrometres(settings.pMain->member); },     \
            [](const Settings& settings, double value) { settings.pMain->member = ToGutter(value); } \
    }

// ---- separation and folds ----------------------------------------------------------------------------------------------------
inline constexpr LONG SEPARATION_OFF = 0, SEPARATION_OFFSET = 1, SEPARATION_ROTATE = 2;
inline constexpr SettingField SEPARATION = {
    HasMain,
    [](const Settings& settings) -> double {
        const PD_MAIN_PrintFlags flags = settings.pMain->PrintFlags;
        return flags.bOffsetSort ? SEPARATION_OFFSET : flags.bRotateSort ? SEPARATION_ROTATE : SEPARATION_OFF;
    },
    [](const Settings& settings, double value) {
        settings.pMain->PrintFlags.bOffsetSort = value == SEPARATION_OFFSET;
        settings.pMain->PrintFlags.bRotateSort = value == SEPARATION_ROTATE;
    },
};

inline constexpr LONG FOLD_OFF = 0, FOLD_BI = 1, FOLD_TRI = 2;
inline bool HasFolder(const Settings& settings) {
    return settings.pModel && (settings.pModel->Flags7.Fold2 || settings.pModel->Flags7.Fold3);
}
inline LONG GetFold(const Settings& settings) {
    if (settings.pModel && settings.pModel->Flags7.Fold2 && settings.pMain->Fold.bBiFold) return FOLD_BI;
    return settings.pModel && settings.pModel->Flags7.Fold3 && settings.pMain->Fold.bTriFold ? FOLD_TRI : FOLD_OFF;
}
inline constexpr SettingField FOLD = {HasMain, [](const Settings& settings) -> double { return GetFold(settings); },
                                      [](const Settings& settings, double value) {
                                          settings.pMain->Fold.bBiFold = value == FOLD_BI;
                                          settings.pMain->Fold.bTriFold = value == FOLD_TRI;
                                          if (value != FOLD_OFF) settings.pMain->Fold2.bZFold = settings.pMain->Fold2.bEngineeringFold = 0;
                                      }};

inline bool IsFolded(const Settings& settings) {
    return HasFolder(settings) && (settings.pMain->Fold.bBiFold || settings.pMain->Fold.bTriFold);
}
inline constexpr LONG FACE_OFF = 0, FACE_OUTSIDE = 1, FACE_INSIDE = 2;
inline constexpr SettingField FOLD_FACE = {
    HasMain,
    [](const Settings& settings) -> double {
        if (!IsFolded(settings)) return FACE_OFF;
        const PD_MAIN_Fold fold = settings.pMain->Fold;
        return (fold.bTriFold ? fold.bTriFoldInside : settings.pMain->Fold2.bBiFoldInside) ? FACE_INSIDE : FACE_OUTSIDE;
    },
    [](const Settings& settings, double value) {
        if (value == FACE_OFF) return;
        settings.pMain->Fold2.bBiFoldInside = value == FACE_INSIDE && settings.pMain->Fold.bBiFold;
        settings.pMain->Fold.bTriFoldInside = value == FACE_INSIDE && settings.pMain->Fold.bTriFold;
    },
};
inline constexpr LONG ORDER_OFF = 0, ORDER_RIGHT_UP = 1, ORDER_LEFT_UP = 2;
inline constexpr SettingField FOLD_ORDER = {
    HasMain,
    [](const Settings& settings) -> double {
        if (!settings.pMain->Fold.bTriFold) return ORDER_OFF;
        return settings.pMain->Fold.bLeftUp ? ORDER_LEFT_UP : ORDER_RIGHT_UP;
    },
    [](const Settings& settings, double value) {
        if (value != ORDER_OFF) settings.pMain->Fold.bLeftUp = value == ORDER_LEFT_UP;
    },
};

inline constexpr LONG ANY_SHEETS = -1, ANY_SHEETS_STORED = 63;   // all bits of the member
inline constexpr SettingField FOLDED_SHEETS = {
    HasMain,
    [](const Settings& settings) -> double {
        const PD_MAIN_Fold fold = settings.pMain->Fold;
        const LONG lSheets = fold.bTriFold ? fold.nFoldSheets : fold.nBiFoldSheets;
        return lSheets == ANY_SHEETS_STORED ? ANY_SHEETS : lSheets;
    },
    [](const Settings& settings, double value) {
        const DWORD dwSheets = value == ANY_SHEETS ? ANY_SHEETS_STORED : ToMember<DWORD>(value);
        PD_MAIN_Fold& fold = settings.pMain->Fold;
        if (fold.bTriFold)
            fold.nFoldSheets = dwSheets;
        else
            fold.nBiFoldSheets = dwSheets;
    },
};
inline constexpr SettingField GUTTER = GUTTER_FIELD(dGutter), GUTTER_Y = GUTTER_FIELD(dGutterY);
#undef GUTTER_FIELD

}   // namespace setting
