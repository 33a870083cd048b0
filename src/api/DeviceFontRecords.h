// Device-font files (".fdf"): the fonts that are built into a printer.
#pragma once
#include "platform/base.h"

struct FDF_FILE {   // the offsets of FontCount fonts follow
    DWORD FontCount;
    DWORD Unused4[3];
    DWORD GlyphSets[5];   // offsets here count from the start of the file
    DWORD FileBlock;
};
struct FDF_FONT {   // offsets here count from the start of the font
    DWORD Unused0;
    DWORD Metrics;   // FDF_METRICS
    DWORD Unused8;
    DWORD Block3;
    DWORD Unused16;
    DWORD StyleName;   // UTF-16, terminated
    DWORD Unused24;
    DWORD FaceName;
    DWORD Unused32;
    DWORD Block9;
    DWORD Unused40;
    WORD Word22, Unused46;
    DWORD Tag;   // 8-bit text, terminated when shorter than 16 characters
    DWORD Unused52;
    DWORD Block14;
    DWORD Unused60;
    DWORD Block16;
    WORD Word34, Unused70;
    DWORD Block18;
    DWORD Block19;
    DWORD Widths;   // a WORD for each glyph
    WORD Word42, Unused86;
    LONG GlyphSet;   // index in FDF_FILE.GlyphSets
};
struct FDF_METRICS {   // begins as the platform's font metrics do
    BYTE Unused0[44];
    BYTE CharSet, PitchAndFamily;
    BYTE Unused46[6];
    WORD Selection;
};
struct PACKED FDF_GLYPHSET {
    DWORD Size;   // of the whole set
    DWORD Flags;
    DWORD GlyphCount;
};
static_assert(sizeof(FDF_FILE) == 40 && offsetof(FDF_FILE, FileBlock) == 36);
static_assert(sizeof(FDF_FONT) == 92 && offsetof(FDF_FONT, FaceName) == 28 && offsetof(FDF_FONT, Tag) == 48);
static_assert(offsetof(FDF_FONT, Block18) == 72 && offsetof(FDF_FONT, GlyphSet) == 88);
static_assert(sizeof(FDF_METRICS) == 54 && offsetof(FDF_METRICS, CharSet) == 44 && offsetof(FDF_METRICS, Selection) == 52);
