// Covers, inserted sheets and those between transparencies.
#pragma once
#include "settings/ExtraSheets.h"
#include "settings/SettingFields.h"

namespace setting {

// ---- what is printed on extra sheets -----------------------------------------------------------------------------------------
enum SheetSides : LONG { NO_SHEET = 0, BLANK_SHEET = 1, PRINT_FRONT = 2, PRINT_BACK = 4 };
// A sheet printed on both sides gives 1 | 2 | 4 = 7, one printed on the front 3. Without a sheet
// the result is 0, whatever the print bits say.
constexpr LONG GetSheet(bool bSheet, bool bFront, bool bBack) {
    return bSheet ? BLANK_SHEET | (bFront ? PRINT_FRONT : 0) | (bBack ? PRINT_BACK : 0) : NO_SHEET;
}
// Takes apart what GetSheet puts together. Any value but zero means a sheet, so 2 without
// BLANK_SHEET is also one with a printed front.
struct Sheet {
    explicit Sheet(double value)
        : bOn(value != 0), bFront(ToMember<LONG>(value) & PRINT_FRONT), bBack(ToMember<LONG>(value) & PRINT_BACK) {}
    bool bOn, bFront, bBack;
};

// ---- covers: there is none at the back without one at the front --------------------------------------------------------------
inline bool HasBackCover(const Settings& settings) { return settings.pMain->Cover.bCover && settings.pMain->Cover.bFrontAndBackCover; }
// A back cover implies one at the front, even if that was only added for its sake.
inline bool HasFrontCover(const Settings& settings) {
    return HasBackCover(settings) || (settings.pMain->Cover.bCover && settings.pMain->Cover.bFrontCoverOnly);
}

// The covers that were asked for, which may be fewer than the settings turn on.
struct Covers {
    bool bFront, bBack;
};
inline Covers GetChosenCovers(const Settings& settings) {
    const PD_MAIN_Cover cover = settings.pMain->Cover;
    if (!HasBackCover(settings)) return {HasFrontCover(settings), false};   // covers that are off still tell which they were
    // With both covers on, one of them may only have been added; the notes tell which, and it
    // doesn't count as chosen.
    return {!cover.bFrontAdded, !cover.bBackAdded};
}
// If only the back is chosen, both covers are turned on and bFrontAdded is set, from which
// GetChosenCovers gets back {false, true}. If none is chosen, the flags of all covers are cleared.
inline void SetCovers(PD_MAIN& main, Covers chosen) {
    PD_MAIN_Cover& cover = main.Cover;
    cover.bCover = chosen.bFront || chosen.bBack;
    cover.bFrontCoverOnly = chosen.bFront && !chosen.bBack;
    cover.bFrontAndBackCover = chosen.bBack;
    cover.bFrontAdded = chosen.bBack && !chosen.bFront;
    cover.bBackAdded = 0;
    // One that is added is blank.
    if (!chosen.bFront) main.CoverPrint.bFrontOutside = main.CoverPrint.bFrontInside = 0;
    if (!chosen.bBack) main.CoverPrint.bBackOutside = main.CoverPrint.bBackInside = 0;
}

inline constexpr SettingField FRONT_COVER = {
    HasMain,
    [](const Settings& settings) -> double {
        const PD_MAIN_CoverPrint print = settings.pMain->CoverPrint;
        // A front cover that was only added reads as BLANK_SHEET, since it will be there.
        return GetSheet(HasFrontCover(settings), print.bFrontOutside, print.bFrontInside);
    },
    [](const Settings& settings, double value) {
        const Sheet sheet(value);
        // The back cover is passed on as chosen, so that it survives the change. The print bits
        // must be written afterwards, because SetCovers clears those of a cover that isn't chosen.
        SetCovers(*settings.pMain, {sheet.bOn, GetChosenCovers(settings).bBack});
        settings.pMain->CoverPrint.bFrontOutside = sheet.bFront;
        settings.pMain->CoverPrint.bFrontInside = sheet.bBack;
    },
};
inline constexpr SettingField BACK_COVER = {
    HasMain,
    [](const Settings& settings) -> double {
        const PD_MAIN_CoverPrint print = settings.pMain->CoverPrint;
        // The back cover lies the other way round: its inside is the front of the sheet, its
        // outside the back.
        return GetSheet(HasBackCover(settings), print.bBackInside, print.bBackOutside);
    },
    [](const Settings& settings, double value) {
        const Sheet sheet(value);
        // Asking for the chosen front, not the present one, keeps an added front cover from
        // turning into a chosen one.
        SetCovers(*settings.pMain, {GetChosenCovers(settings).bFront, sheet.bOn});
        settings.pMain->CoverPrint.bBackInside = sheet.bFront;
        settings.pMain->CoverPrint.bBackOutside = sheet.bBack;
    },
};

// ---- sheets between the pages ------------------------------------------------------------------------------------------------
inline constexpr SettingField PAGE_INSERT = {
    HasMain,
    [](const Settings& settings) -> double {
        const PD_MAIN_PageInsert insert = settings.pMain->PageInsert;
        return GetSheet(insert.bPageInsert, insert.bPrintFront, insert.bPrintBack);
    },
    [](const Settings& settings, double value) {
        const Sheet sheet(value);
        PD_MAIN_PageInsert& insert = settings.pMain->PageInsert;
        insert.bPageInsert = sheet.bOn;
        // The print bits stay as they were; without a sheet the getter returns 0 all the same.
        if (!sheet.bOn) return;
        insert.bPrintFront = sheet.bFront;
        // Printing on the back is kept in two places, which have to agree.
        insert.bPrintBack = settings.pMain->PageInsertMediaType.bPrintBack = sheet.bBack;
    },
};
inline constexpr SettingField INTERLEAVING = {
    HasMain,
    [](const Settings& settings) -> double {
        // These sheets have no printed back: the getter never reports PRINT_BACK, and the setter
        // ignores it.
        return GetSheet(settings.pMain->Interleaving.bInterleaving, settings.pMain->Interleaving.bPrintBacking, false);
    },
    [](const Settings& settings, double value) {
        const Sheet sheet(value);
        settings.pMain->Interleaving.bInterleaving = sheet.bOn;
        if (sheet.bOn) settings.pMain->Interleaving.bPrintBacking = sheet.bFront;
    },
};
inline bool InsertsPages(const Settings& settings) { return settings.pMain->PageInsert.bPageInsert; }
inline bool InsertsChapters(const Settings& settings) { return settings.pMain->ChapterInsert.bChapterInsert; }
inline bool InsertsBacking(const Settings& settings) { return settings.pMain->Interleaving.bInterleaving; }

}   // namespace setting
