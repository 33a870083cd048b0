// How pages lie on their sheets: direction, order, copies, scale, several pages on one sheet; their fonts.
#pragma once
#include "api/ModelIds.h"
#include "modeldata/ModelTests.h"
#include "settings/CPTPCSupport.h"
#include "settings/PagesPerSheet.h"
#include "settings/SettingFields.h"

inline constexpr SHORT DMTT_NATIVE = 257;   // dmTTOption: a value of this driver's own

namespace setting {

// The direction of the paper and a turn by 180 degrees are one choice.
inline constexpr LONG TURNED = 0x100;
inline constexpr SettingField ORIENTATION = {
    HasDevMode,
    [](const Settings& settings) -> double {
        return settings.pDevMode->dmOrientation | (settings.pMain && settings.pMain->PrintFlags.bRotate180 ? TURNED : 0);
    },
    [](const Settings& settings, double value) {
        const LONG lValue = ToMember<LONG>(value);
        settings.pDevMode->dmOrientation = static_cast<SHORT>(lValue & ~TURNED);
        if (settings.pMain) settings.pMain->PrintFlags.bRotate180 = (lValue & TURNED) != 0;
    },
};

// The driver's own mark decides when the application's wish doesn't count.
inline constexpr SettingField COLLATE = {
    HasDevMode,
    [](const Settings& settings) -> double {
        if (!settings.pSetup || !settings.pSetup->DeviceFlags.bIgnoreAppCollate) return settings.pDevMode->dmCollate != 0;
        return !settings.pMain || settings.pMain->PrintFlags.bCollate;
    },
    [](const Settings& settings, double value) {
        settings.pDevMode->dmCollate = value != 0;
        if (settings.pMain) settings.pMain->PrintFlags.bCollate = value != 0;
    },
};

// Where the second page of a sheet lies, and where the sheet is filled from there. With two pages only one of both counts.
enum PageOrder : LONG {
    DOWN_RIGHT = 4,
    DOWN_LEFT = 5,
    UP_RIGHT = 6,
    UP_LEFT = 7,
    RIGHT_DOWN = 8,
    RIGHT_UP = 9,
    LEFT_DOWN = 10,
    LEFT_UP = 11
};
inline constexpr SettingField PAGE_ORDER_ON_SHEET = {
    HasMain,
    [](const Settings& settings) -> double { return settings.pMain->wNupPageOrder; },
    [](const Settings& settings, double value) {
        LONG lOrder = ToMember<LONG>(value);
        if (settings.pMain->wPagesPerSheet == 2 && lOrder != NUP_ORDER_AUTOMATIC) {
            if (settings.pDevMode->dmOrientation == DMORIENT_PORTRAIT)
                lOrder = IsOneOf(lOrder, RIGHT_DOWN, DOWN_RIGHT, RIGHT_UP, UP_RIGHT) ? 0 : 1;
            else
                lOrder = IsOneOf(lOrder, RIGHT_DOWN, DOWN_RIGHT, LEFT_DOWN, DOWN_LEFT) ? 2 : 3;
        }
        settings.pMain->wNupPageOrder = static_cast<WORD>(lOrder);
    },
};

// The public field says by its flag whether somebody chose a scale; tickets tell neither of both without it.
inline constexpr SettingField SCALE = {HasDevMode, [](const Settings& settings) -> double { return settings.pDevMode->dmScale; },
                                       [](const Settings& settings, double value) {
                                           settings.pDevMode->dmScale = ToMember<SHORT>(value);
                                           settings.pDevMode->dmFields |= DM_SCALE;
                                       }};
inline constexpr SettingField ZOOM = {HasMain, [](const Settings& settings) -> double { return settings.pMain->wPrintSizeScale; },
                                      [](const Settings& settings, double value) {
                                          settings.pMain->wPrintSizeScale = ToMember<WORD>(value);
                                          settings.pDevMode->dmFields |= DM_SCALE;
                                      }};

inline bool IsScaled(const Settings& settings) { return settings.pDevMode->dmFields & DM_SCALE && settings.pDevMode->dmScale != 100; }
inline bool IsScaledOrZoomed(const Settings& settings) {
    return settings.pDevMode->dmFields & DM_SCALE && (settings.pDevMode->dmScale != 100 || settings.pMain->wPrintSizeScale != 100);
}

// ---- posters: one page on several sheets ------------------------------------------------------------------------------------------
inline bool HasFormat(const Settings& settings) { return settings.pFormat; }
#define FORMAT_FIELD(member) FIELD_OF(HasFormat, pFormat, member)

inline constexpr SettingField OVERLAP = {
    HasFormat,
    [](const Settings& settings) -> double { return settings.pFormat->dwOverlapEdges != 0; },
    [](const Settings& settings, double value) {
        settings.pFormat->dwOverlapEdges = value != 0;
        if (value == 0) settings.pFormat->dwOverlapSize = 0;
    },
};
inline bool IsOverlapping(const Settings& settings) { return settings.pFormat->dwOverlapEdges; }
inline bool IsPosterOverlapping(const Settings& settings) {
    return settings.pMain && settings.pMain->PrintFlags.bPoster && IsOverlapping(settings);
}

// ---- fonts ------------------------------------------------------------------------------------------------------------------
inline constexpr SettingField FONT_MODE = {
    HasDevMode,
    [](const Settings& settings) -> double {
        const SHORT nMode = settings.pDevMode->dmTTOption;
        if (IsOneOf(nMode, DMTT_SUBDEV, DMTT_BITMAP)) return DMTT_BITMAP;
        if (IsOneOf(nMode, DMTT_DOWNLOAD_OUTLINE, DMTT_DOWNLOAD)) return DMTT_DOWNLOAD;
        if (nMode == DMTT_NATIVE) return nMode;
        return IsBitmapFontLanguage(CPTPCSupport::GetUILanguage()) ? DMTT_BITMAP : DMTT_DOWNLOAD;
    },
    [](const Settings& settings, double value) { settings.pDevMode->dmTTOption = static_cast<SHORT>(value); },
};

}   // namespace setting
