// Numbers that model records, device modes and stored settings share, by the names that code uses.
// Ids that no rule tests by number stand only in the keyword tables of the print ticket.
#pragma once
#include "platform/base.h"

template<class... Values>
constexpr bool IsOneOf(DWORD dwValue, Values... values) {
    return ((dwValue == static_cast<DWORD>(values)) || ...);
}

// ---- printer languages ----------------------------------------------------------------------------------------------
enum PdlId : WORD {
    PDL_PCLXL = 0,
    PDL_PCL5C = 1,
    PDL_PCL5E = 2,
    PDL_VPDL = 3,
    PDL_GLYPHCODE = 4,
    PDL_TIFF = 5,
    PDL_ZIVER = 6,
    PDL_PDF = 7,
    PDL_RASTER8 = 8,   // as default PDL, 8 and 9 switch raster mode on
    PDL_RASTER9 = 9,
    PDL_XPS = 11,   // also the answer when no PDL module is installed
    PDL_MERROW = 13,
};

struct PDL_NAMES {
    PdlId nPDL;
    const WCHAR* szDescription;   // in model descriptions; null: has no name there
    const WCHAR* szPersonality;   // in the device capabilities
    const WCHAR* szSystemInfo;    // in the system report; null: not named there
};
// A name in a model description may hold more than the PDL's own: the first row whose name it contains decides.
inline constexpr PDL_NAMES PDL_NAME_TABLE[] = {
    {PDL_PCLXL, u"PCLXL", u"PCL XL", u"PclXL"},  {PDL_XPS, u"XPS", u"XPS", nullptr},
    {PDL_PCL5C, u"PCL5C", u"PCL 5c", u"Pcl5C"},  {PDL_PCL5E, u"PCL5E", u"PCL 5e", u"Pcl5E"},
    {PDL_VPDL, u"VPDL", u"PostScript", u"Vpdl"}, {PDL_GLYPHCODE, u"GLYPHCODE", u"GLYPHCODE", u"Glyphcode"},
    {PDL_TIFF, u"TIFF", u"TIFF", nullptr},       {PDL_PDF, u"PDF", u"PDF", nullptr},
    {PDL_ZIVER, u"ZIVER", u"Ziver", nullptr},    {PDL_MERROW, nullptr, u"Merrow", u"Merrow"},
};

constexpr DWORD PdlSet(auto... nPDLs) { return ((DWORD{1} << nPDLs) | ...); }
constexpr bool IsInPdlSet(DWORD dwSet, DWORD dwPDL) { return dwPDL < 32 && (dwSet >> dwPDL & 1); }
inline constexpr DWORD PDLSET_UNSPECIFIED =   // know the unspecified media type
    PdlSet(PDL_PCLXL, PDL_PCL5C, PDL_PCL5E, PDL_VPDL, PDL_GLYPHCODE, PDL_PDF, PDL_XPS, PDL_MERROW);
inline constexpr DWORD PDLSET_TONER = PdlSet(PDL_VPDL, PDL_PDF, PDL_XPS);   // save toner by the new scheme

constexpr WORD PdlForModelRecords(WORD wPDL) { return wPDL == PDL_MERROW ? WORD{PDL_PCLXL} : wPDL; }

// ---- papers: dmPaperSize, MD_PAPERSIZE.ValueID ------------------------------------------------------------------------
enum PaperId : WORD {
    PAPER_LETTER = 1,
    PAPER_LEGAL = 5,
    PAPER_A3 = 8,
    PAPER_A4 = 9,
    PAPER_B4 = 12,
    PAPER_B5 = 13,
    PAPER_FOLIO = 14,
    PAPER_DL_ENVELOPE = 27,
    PAPER_CUSTOM = 256,
    PAPER_STOCK_FORM = 266,
    PAPER_OFICIO2 = 281,
    PAPER_LEDGER_FULL = 285,
    PAPER_8K = 286,
    PAPER_16K = 287,
    PAPER_OFICIO_1A = 288,   // 288 to 290 are one paper; each language sees its own or none
    PAPER_OFICIO_1B = 289,
    PAPER_OFICIO_1C = 290,
    PAPER_FOOLSCAP = 292,
    PAPER_A0 = 293,   // 293 to 298: A0, A1, A2, B1, B2, B3
    PAPER_B3 = 298,
    PAPER_SRA3 = 299,
    PAPER_13X19_2 = 303,
    PAPER_13X19 = 304,
    PAPER_STORED_CUSTOM = 541,   // + n: stored custom paper n
};

enum PaperCode : WORD {   // MD_PAPERSIZE.StringID
    PAPERCODE_379 = 379,
    PAPERCODE_LETTER = 380,
    PAPERCODE_A4 = 385,
    PAPERCODE_386 = 386,
    PAPERCODE_389 = 389,
    PAPERCODE_391 = 391,
    PAPERCODE_489 = 489,
    PAPERCODE_LOCALE_DEFAULT = 999,   // only in PD_MAIN
    PAPERCODE_HIDDEN_GROUP = 1995,
};

// ---- media types: dmMediaType, MD_MEDIATYPE.ValueID ---------------------------------------------------------------------
enum MediaTypeId : WORD {
    MEDIA_PLAIN = 1,
    MEDIA_TRANSPARENCY = 2,
    MEDIA_VELLUM = 259,
    MEDIA_ROUGH = 260,
    MEDIA_ENVELOPE = 264,
    MEDIA_CUSTOM1 = 266,
    MEDIA_CUSTOM8 = 273,
    MEDIA_AUTO = 284,   // AUTO and UNSPECIFIED both mean: no specific media type
    MEDIA_UNSPECIFIED = 290,
    MEDIA_AS_BIN = 10000,   // + media type id: the media type offered as a bin
};
inline constexpr DWORD CUSTOM_MEDIA_TYPES = 8;      // the last ones of every list of media types
inline constexpr WORD STRING_CUSTOM_MEDIA1 = 364;   // names of MEDIA_CUSTOM1 to 8: 364 to 371
inline constexpr WORD STRING_CUSTOM_MEDIA8 = 371;

// ---- paper sources: dmDefaultSource, MD_PAPERSOURCE.ValueID ---------------------------------------------------------------
enum PaperSourceId : WORD {
    SOURCE_CASSETTE = 1,
    SOURCE_CASSETTE3 = 2,
    SOURCE_CASSETTE2 = 3,
    SOURCE_MANUAL = 4,
    SOURCE_ENVELOPE = 5,
    SOURCE_AUTO = 7,
    SOURCE_LARGE_CAPACITY_TRAY = 11,
    SOURCE_CASSETTE1 = 14,
    SOURCE_AUTO_15 = 15,
    SOURCE_CASSETTE4 = 257,
    SOURCE_CASSETTE5 = 258,
    SOURCE_CASSETTE6 = 259,
    SOURCE_260 = 260,   // only in the device picture
    SOURCE_SIDE_DECK = 261,
    SOURCE_BULK_FEEDER = 262,
    SOURCE_LARGE_CAPACITY_FEEDER = 263,
    SOURCE_LARGE_CAPACITY1 = 264,
    SOURCE_LARGE_CAPACITY2 = 265,
    SOURCE_LARGE_CAPACITY3 = 266,
    SOURCE_SIDE_DECK_267 = 267,
    SOURCE_UNIVERSAL_FEEDER2 = 268,
    SOURCE_UNIVERSAL_FEEDER3 = 269,
    SOURCE_UNIVERSAL_FEEDER4 = 270,
    SOURCE_UNIVERSAL_FEEDER5 = 271,
    SOURCE_CASSETTE7 = 272,
    SOURCE_LARGE_CAPACITY3_QL316 = 273,
    SOURCE_LARGE_CAPACITY4 = 274,
    SOURCE_LARGE_CAPACITY6 = 275,
    SOURCE_LARGE_CAPACITY7 = 276,
    SOURCE_INSERTER1 = 279,
    SOURCE_INSERTER2 = 280,
};
inline constexpr WORD STRING_MULTI_PURPOSE_TRAY = 2820;

// ---- output bins: MD_OUTPUTBIN.ValueID --------------------------------------------------------------------------------------
enum OutputBinId : WORD {
    BIN_PRINTER_DEFAULT = 0,
    BIN_TOP_TRAY = 1,
    BIN_MAILBOX = 18,
    BIN_INNER_TRAY = 20,
    BIN_MAIN_MULTI_FINISHER_FD = 29,
    BIN_FOLDING_TRAY_34 = 34,
    BIN_SIDE_TRAY2_FU = 45,
    BIN_SIDE_TRAY2_FD = 46,
    BIN_MAIN_MULTI_FINISHER_FD2 = 59,
    BIN_MAILBOX2_FU = 61,   // 61 and 62: mailbox numbers 0 to 6 have keywords of their own
    BIN_MAILBOX2_FD = 62,
    BIN_FOLDING_TRAY = 69,
    BIN_FINISHER_TOP_FD = 74,   // answers for BIN_TOP_TRAY in the option interface
};
inline constexpr WORD STRING_LAST_FOLDING_BIN = 649;   // MD_OUTPUTBIN.StringID that ends the search for a folding bin

// ---- stapling, punching, binding -----------------------------------------------------------------------------------------------
enum StaplePosition : BYTE {
    STAPLE_SADDLE = 1,
    STAPLE_TOP_LEFT = 2,
    STAPLE_DUAL = 3,   // on the binding side
    STAPLE_TOP_RIGHT = 4,
    STAPLE_DUAL_LEFT = 5,   // 5 to 7: models with edge-specific codes
    STAPLE_DUAL_RIGHT = 6,
    STAPLE_DUAL_TOP = 7,
    STAPLE_BOTTOM_LEFT = 8,
    STAPLE_BOTTOM_RIGHT = 9,
};
enum PunchCode : WORD {   // the plain codes punch on the binding side
    PUNCH_TWO = 2,
    PUNCH_THREE = 3,
    PUNCH_FOUR = 4,
    PUNCH_TWO_LEFT = 5,   // 5 to 13: models with edge-specific codes
    PUNCH_TWO_RIGHT = 6,
    PUNCH_TWO_TOP = 7,
    PUNCH_THREE_LEFT = 8,
    PUNCH_THREE_RIGHT = 9,
    PUNCH_THREE_TOP = 10,
    PUNCH_FOUR_LEFT = 11,
    PUNCH_FOUR_RIGHT = 12,
    PUNCH_FOUR_TOP = 13,
};
enum PunchUnit : WORD { PUNCHUNIT_NONE = 0, PUNCHUNIT_TWO = 1, PUNCHUNIT_TWO_THREE = 2, PUNCHUNIT_TWO_FOUR = 3, PUNCHUNIT_FOUR = 4 };
enum BaseOrientation : WORD { BASE_PORTRAIT = 1, BASE_LANDSCAPE = 2 };
enum BindingEdge : BYTE {   // codes of the two base orientations
    EDGE_PORTRAIT_LEFT = 0,
    EDGE_PORTRAIT_RIGHT = 1,
    EDGE_PORTRAIT_TOP = 2,
    EDGE_PORTRAIT_BOTTOM = 3,
    EDGE_LANDSCAPE_TOP = 0,
    EDGE_LANDSCAPE_BOTTOM = 1,
    EDGE_LANDSCAPE_LEFT = 2,
    EDGE_LANDSCAPE_RIGHT = 3,
    EDGE_MIXED = 4,   // each orientation and feeding direction has an edge of its own
};

// ---- device options: MD_DEVICEOPTION.Description ------------------------------------------------------------------------------------
enum DeviceOptionType : WORD {
    OPT_DUPLEX_OUTPUT = 2,
    OPT_HARD_DISK = 3,
    OPT_RAM_DISK = 4,
    OPT_DUPLEX_UNIT = 5,
    OPT_STORAGE = 6,
    OPT_PUNCH_UNIT = 7,
    OPT_MAILBOX_AND_PUNCH = 8,
    OPT_BOOKLET_STITCHER = 9,
    OPT_DOCUMENT_FINISHER = 10,
    OPT_OFFSET_STACKER = 11,
    OPT_SORTER_STACKER = 12,
    OPT_INTERNAL_FINISHER = 13,
    OPT_JOB_SEPARATOR = 14,
    OPT_SIDE_DECK = 15,
    OPT_TANDEM_UNIT = 20,
    OPT_INTERNAL_FINISHER_2 = 21,
    OPT_TOPMOUNT_SORTER = 24,
    OPT_MULTI_FINISHER = 25,
    OPT_SIMPLE_FINISHER = 26,
    OPT_MULTI_TRAY = 27,
    OPT_BOOKLET_FOLDER = 28,
    OPT_SIMPLE_FINISHER_31 = 31,
    OPT_FEEDER_33 = 33,
    OPT_FEEDER_34 = 34,
    OPT_SIMPLE_FINISHER_35 = 35,
    OPT_RIGHT_TRAY = 36,
    OPT_FEEDER_38 = 38,
    OPT_CASSETTE5_39 = 39,
    OPT_CASSETTE5_40 = 40,
    OPT_SIMPLE_FINISHER_42 = 42,
    OPT_SSD = 43,
    OPT_MAILBOX_TOP = 44,
    OPT_FINISHER_ADDON = 45,   // needs an internal finisher
    OPT_FOLD_UNIT = 46,
};

enum DeviceOptionPath : WORD {   // MD_DEVICEOPTION.Path
    OPTPATH_INPUT = 1,
    OPTPATH_OUTPUT = 2,
    OPTPATH_INTERNAL = 3,
};

enum DeviceOptionName : WORD {   // MD_DEVICEOPTION.StringID where it tells options of one type apart
    OPTNAME_STORAGE_GLYPHCODE = 216,
    OPTNAME_BULK_FEEDER = 330,
    OPTNAME_ENVELOPE_FEEDER = 1002,
    OPTNAME_HARD_DISK = 1023,
    OPTNAME_RAM_DISK = 1024,
    OPTNAME_FEEDER_CASSETTE2 = 1032,
    OPTNAME_FEEDER_CASSETTE3 = 1033,
    OPTNAME_FEEDER_CASSETTE4 = 1034,
    OPTNAME_FEEDER_CASSETTES34 = 1036,
    OPTNAME_FEEDER_ABOVE4 = 1037,
    OPTNAME_FEEDER_CASSETTE5 = 1049,
    OPTNAME_FINISHER_1060 = 1060,   // 1060 and 1136 can't punch rough paper on some models
    OPTNAME_PUNCH = 1075,
    OPTNAME_LARGE_CAPACITY_TRAY = 1080,
    OPTNAME_PUNCH_TWO = 1083,
    OPTNAME_PUNCH_TWO_THREE = 1084,
    OPTNAME_PUNCH_TWO_FOUR = 1085,
    OPTNAME_EXTRA_TRAY = 1088,
    OPTNAME_JOB_SEPARATOR = 1089,
    OPTNAME_FINISHER_1136 = 1136,
    OPTNAME_FEEDER_CASSETTE2_6802 = 6802,
    OPTNAME_FEEDER_CASSETTE3_6803 = 6803,
    OPTNAME_FEEDER_CASSETTE4_6804 = 6804,
    OPTNAME_FEEDER_CASSETTE5_6805 = 6805,
    OPTNAME_FEEDER_ABOVE4_6806 = 6806,
    OPTNAME_FEEDER_CASSETTE3_6807 = 6807,
    OPTNAME_FEEDER_ABOVE4_6808 = 6808,
    OPTNAME_FINISHER_6811 = 6811,
    OPTNAME_SIDE_FEEDER_6812 = 6812,
    OPTNAME_HARD_DISK_6813 = 6813,   // a solid-state disk on models with SSD8GB
    OPTNAME_SSD = 6814,
    OPTNAME_INNER_SHIFT_TRAY = 6817,
    OPTNAME_INSERTER = 6818,
    OPTNAME_FOLD_UNIT = 6819,
    OPTNAME_FINISHER_6822 = 6822,   // 6822, 6823 and 9190 staple 100 or 38 sheets
    OPTNAME_FINISHER_6823 = 6823,
    OPTNAME_HARD_DISK_7021 = 7021,
    OPTNAME_SIDE_DECK_9170 = 9170,
    OPTNAME_FINISHER_9190 = 9190,
};

// ---- resolutions and quality modes: MD_PDLRESOLUTION
enum ResolutionCode : WORD { RES_1200 = 0, RES_600_FINE = 1, RES_600 = 2, RES_300 = 3 };
enum ResolutionFormat : BYTE { FORMAT_MONOCHROME = 1, FORMAT_COLOR = 2 };   // MD_RESOLUTION.ColorFormat
enum QualityMode : SHORT { QUALITY_NONE = -1, QUALITY_HIGH = 0, QUALITY_STANDARD = 1, QUALITY_DRAFT = 2, QUALITY_CUSTOM = 3 };

// ---- colour modes: Color.nColorMode of PD_MAIN
enum ColorMode : WORD {
    COLORMODE_FULL = 0,
    COLORMODE_QUICK = 1,
    COLORMODE_MONOCHROME = 2,
    COLORMODE_CUSTOM = 3,
    COLORMODE_FULL_BLACK_GRAYS = 4,   // greys in black toner
    COLORMODE_TWO_COLOR = 5,
};

// ---- styles of fonts: nFontStyle of PD_WATERMARK, dwFontStyle of TabSettings
enum FontStyle : LONG { FONTSTYLE_REGULAR = 0, FONTSTYLE_ITALIC = 2, FONTSTYLE_BOLD = 4, FONTSTYLE_BOLD_ITALIC = 6 };

// ---- job storage: wJobRetentionMode of PD_MAIN
enum JobStorageMode : WORD {
    STORAGE_QUICK_COPY = 0,
    STORAGE_PROOF_HOLD = 1,
    STORAGE_JOB_STORAGE = 2,
    STORAGE_PRIVATE_PRINT = 3,
    STORAGE_NONE = 4,
    STORAGE_TEMPORARY = 5,   // 5 to 7 also stand in dwCodeMode
    STORAGE_PERMANENT = 6,
    STORAGE_VIRTUAL_MAILBOX = 7,
    STORAGE_PRINT_BOX = 8,
    STORAGE_VIDE_ZEDIZOZ = 9,
    STORAGE_USER_BOX = 10,
};

// ---- which user box takes the job: wUserBoxMode of PD_MAIN
enum UserBoxMode : WORD { BOX_PROMPT, BOX_SPECIFIC, BOX_LIST, BOX_OF_USER };
inline constexpr WORD LARGEST_BOX_NUMBER = 1000;

// ---- what users log in with: ExtUserLogin of the model
enum LoginKind : WORD { LOGIN_DIGITS, LOGIN_TEXT };
