// The binary model database: a record file with sections that all models share, and a model index file that names each
// model's records. Most records hold the fields of a model record as they stand behind its MD_RECORD; the others are here.
#pragma once
#include "api/ModelRecords.h"

inline constexpr char UDM_SIGNATURE[4] = {'U', 'D', 'M', 'V'};

// Sections have the numbers of the record kinds that they become. These two add the codes of MD_KIND_ENTRYCODE.
enum UdmSection : DWORD { UDM_INPUT_CODES = 254, UDM_OUTPUT_CODES = 255 };
inline constexpr WORD UDM_VERSION_CODE_TABLES = 1000;   // database version from which they take the place of whole records

// ---- record file --------------------------------------------------------------------------------------------------------
struct PACKED UDM_FILE {
    char Signature[4];
    DWORD SectionMask;   // one bit for each UDM_SECTION that follows
    DWORD Unused8;
};
struct PACKED UDM_SECTION {
    DWORD ID;
    WORD RecordCount, Unused6;
    DWORD AreasStart;   // paper sizes only: their UDM_PAPERAREAs, counted from the section's data
    DWORD DataOffset;   // 0: the section is empty
    DWORD AreasEnd;
};

// ---- model index file -----------------------------------------------------------------------------------------------------
struct PACKED UDM_INDEX {
    char Signature[4];
    DWORD ModelCount;
};
struct PACKED UDM_MODEL {
    char Name[12];   // 11 characters count
    DWORD Size;      // with the UDM_LISTs that follow
};
struct PACKED UDM_LIST {
    DWORD SectionID;
    WORD RecordCount, Unused6;   // UDM_RECORDNUMBERs follow
};
struct PACKED UDM_RECORDNUMBER {
    WORD Number, Unused2;
};
static_assert(sizeof(UDM_FILE) == 12 && sizeof(UDM_SECTION) == 20 && sizeof(UDM_INDEX) == 8 && sizeof(UDM_MODEL) == 16);
static_assert(sizeof(UDM_LIST) == 8 && sizeof(UDM_RECORDNUMBER) == 4);

// ---- records with a layout of their own ---------------------------------------------------------------------------------------
struct PACKED UDM_BASE {   // each array holds the fields of MD_BASE from the named one on
    DWORD LanguageLevel2 : 1;
    DWORD LanguageLevel3 : 1;
    DWORD : 30;
    BYTE FromReserved12[42];
    WORD PDLCount;   // as many WORDs follow the record
    BYTE FromChromaRed[120];
    BYTE FromMax_Copy[14];
    BYTE Unused182[2];
    DWORD Flags[8];
    BYTE Unused216[4];
    BYTE FromMax_Sheet_Booklet[94];
    BYTE Unused314[118];
};
// Where the flags of a database header stand in MD_BASE, whose nine flag words are numbered from 0 here.
struct UDM_FLAGS {
    BYTE nSource, nSourceBit, cBits, nTarget, nTargetBit;
};
inline constexpr UDM_FLAGS UDM_FLAG_TABLE[] = {
    {0, 0, 28, 0, 0},  {1, 0, 32, 1, 0}, {2, 0, 32, 2, 0}, {3, 0, 32, 3, 0},  {4, 0, 32, 4, 0},  {5, 0, 22, 5, 0}, {5, 22, 1, 7, 8},
    {5, 23, 9, 5, 22}, {6, 0, 1, 5, 31}, {6, 1, 27, 6, 0}, {6, 29, 1, 6, 28}, {6, 31, 1, 6, 30}, {7, 0, 1, 6, 31}, {7, 1, 1, 7, 0},
};

struct PACKED UDM_DEVICEOPTION {
    WORD Description, StringID, Path;
    WORD Changes;   // bit 0: what is installed of the paper sources; bit 1: of the output bins
    DWORD Confliction, Requirement;
};
struct PACKED UDM_PAPERSIZE {
    WORD StringID, Description;
    DWORD BitMapID;
    WORD Attribute, PageSizeWidth, PageSizeLength;
    WORD Duplex : 1;
    WORD Staple : 1;
    WORD : 14;
    WORD Punch, Fold;
    WORD AreaCount, Unused22;   // UDM_AREANUMBERs follow, one for each PDL; the first also gives the paper's own area
};
struct PACKED UDM_AREANUMBER {
    DWORD Number;
};
struct PACKED UDM_PAPERAREA {
    WORD PDLID, ValueID;
    WORD Area[8];   // MD_PAPERSIZE and MD_PAPERAREA from PageOffsetPortX on
};
struct PACKED UDM_PAPERSOURCE {
    WORD StringID, ValueID;
    DWORD Unused4;
    BYTE FromMediaSize[30];
    WORD Unused38;
};
struct PACKED UDM_FINISHING {
    BYTE FromSort[10];
    WORD Unused10;
    DWORD MediaSize_FD, MediaSize_FU;
    BYTE StapleCount, Unused21;
    WORD MAXStapleA, MAXStapleB, Unused26;
};
struct PACKED UDM_CODE {
    DWORD Code;
};
struct PACKED UDM_BINARYTABLE {   // DataSize bytes follow
    DWORD Columns, Rows;
    WORD ByteSize, Unused10;
    DWORD UsedEntries, DataSize;
};
struct PACKED UDM_COMMANDORDER {   // WORDs follow
    WORD EntryCount, Unused2;
};
// Tables with texts. Their texts are found by offsets from the start of the record.
struct PACKED UDM_STRINGTABLE {   // MD_TEXTENTRYs follow
    DWORD Size;
    WORD Value, EntryCount;
};
struct PACKED UDM_DRIVERFONT {   // MD_TEXTENTRYs follow
    DWORD Size;
    WORD EntryCount, Unused6;
};
struct PACKED UDM_PDLCOMMAND {   // MD_COMMANDENTRYs follow
    DWORD Size;
    WORD PdlID, TypeID;
    DWORD CommandCount;
};
static_assert(sizeof(UDM_BASE) == 432 && offsetof(UDM_BASE, PDLCount) == 46 && offsetof(UDM_BASE, Flags) == 184);
static_assert(sizeof(UDM_DEVICEOPTION) == 16 && sizeof(UDM_PAPERSIZE) == 24 && sizeof(UDM_PAPERAREA) == 20);
static_assert(sizeof(UDM_PAPERSOURCE) == 40 && sizeof(UDM_FINISHING) == 28 && sizeof(UDM_BINARYTABLE) == 20);
static_assert(sizeof(UDM_STRINGTABLE) == 8 && sizeof(UDM_DRIVERFONT) == 8 && sizeof(UDM_PDLCOMMAND) == 12);
