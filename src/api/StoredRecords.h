// Records inside printer-data values and per-user values. Counts and sizes that come with them are checked by their readers.
#pragma once
#include <algorithm>
#include <cstring>
#include <string>
#include "platform/base.h"

// A text from a foreign field: it ends with its terminator or with the field.
template<class Character>
std::basic_string<Character> StoredText(const void* pField, SIZE_T cchField) {   // the members lie at any address
    std::basic_string<Character> text(cchField, Character{});
    if (cchField) std::memcpy(text.data(), pField, cchField * sizeof(Character));   // an empty value may have no memory
    text.resize(std::min(text.find(Character{}), text.size()));
    return text;
}
#define STORED_TEXT(member) StoredText<std::remove_cvref_t<decltype((member)[0])>>(&(member), std::size(member))

struct PACKED BIN_REASSIGN_ENTRY {
    WORD wPosition;   // index of the paper-source record
    WORD wBinID;      // bin id assigned to that source
};
static_assert(sizeof(BIN_REASSIGN_ENTRY) == 4 && offsetof(BIN_REASSIGN_ENTRY, wPosition) == 0);
static_assert(offsetof(BIN_REASSIGN_ENTRY, wBinID) == 2);
inline constexpr char REASSIGNED_SOURCES[] = "BinReassign";
inline constexpr DWORD NO_REASSIGNMENT = 0xFFFFFFFF;   // there is no table of them

inline constexpr DWORD MAX_CUSTOM_PAPERS = 20;
enum PaperUnit : DWORD { PAPERUNIT_MILLI_INCH = 0, PAPERUNIT_TENTH_MM = 2 };   // no other is written
constexpr bool IsMetricPaperUnit(DWORD dwUnit) { return dwUnit != PAPERUNIT_MILLI_INCH; }
constexpr DWORD GetPaperTenthsMM(DWORD dwLength, DWORD dwUnit) {
    return IsMetricPaperUnit(dwUnit) ? dwLength : static_cast<DWORD>((ULONGLONG{dwLength} * 254 + 500) / 1000);
}

struct PACKED CUSTOM_PAPER_ENTRY {
    char szName[32];   // unique, compared with case
    DWORD dwWidth;
    DWORD dwLength;
    DWORD dwUnit;   // PaperUnit
    DWORD dwReserved44;
};
static_assert(sizeof(CUSTOM_PAPER_ENTRY) == 48 && offsetof(CUSTOM_PAPER_ENTRY, szName) == 0);
static_assert(offsetof(CUSTOM_PAPER_ENTRY, dwWidth) == 32 && offsetof(CUSTOM_PAPER_ENTRY, dwLength) == 36);
static_assert(offsetof(CUSTOM_PAPER_ENTRY, dwUnit) == 40);

inline SIZE GetStoredSize(const CUSTOM_PAPER_ENTRY& paper) {   // tenths of a millimetre, no more than a device mode can say
    const auto toTenths = [&](DWORD dwLength) {
        return static_cast<LONG>(std::min<DWORD>(GetPaperTenthsMM(dwLength, paper.dwUnit), 0xFFFF));
    };
    return {toTenths(paper.dwWidth), toTenths(paper.dwLength)};
}

struct PACKED PAGE_PREF_ENTRY {
    WORD wPaperID;    // paper id of the model's record
    DWORD dwWeight;   // higher first
};
static_assert(sizeof(PAGE_PREF_ENTRY) == 6 && offsetof(PAGE_PREF_ENTRY, wPaperID) == 0 && offsetof(PAGE_PREF_ENTRY, dwWeight) == 2);

struct PACKED FONT_SUB_RECORD {
    WCHAR wszFaceName[32];      // TrueType face
    WCHAR wszPrinterFont[32];   // printer font
};
static_assert(sizeof(FONT_SUB_RECORD) == 128 && offsetof(FONT_SUB_RECORD, wszFaceName) == 0);
static_assert(offsetof(FONT_SUB_RECORD, wszPrinterFont) == 64);

struct PACKED PROFILE_RECORD {
    char szName[260];   // Default DevMode
    DWORD dwType;
    DWORD dwSize;   // size of the profile's DEVMODE
};
static_assert(sizeof(PROFILE_RECORD) == 268 && offsetof(PROFILE_RECORD, szName) == 0 && offsetof(PROFILE_RECORD, dwType) == 260);
static_assert(offsetof(PROFILE_RECORD, dwSize) == 264);

struct PACKED APP_PROFILE_RECORD {
    char szProfileName[576];   // 31 characters used
    char szAppName[32];        // part of the process path
    DWORD dwProfile;           // number n of QZP_%04d_Default DevMode
    DWORD dwFlags;             // bit 0 goes to bAppProfileActive
};
static_assert(sizeof(APP_PROFILE_RECORD) == 616 && offsetof(APP_PROFILE_RECORD, szProfileName) == 0);
static_assert(offsetof(APP_PROFILE_RECORD, szAppName) == 576 && offsetof(APP_PROFILE_RECORD, dwProfile) == 608);
static_assert(offsetof(APP_PROFILE_RECORD, dwFlags) == 612);

struct PACKED WMARK_RECORD {
    WCHAR wszName[40];   // display name, the key, compared without case
    WCHAR wszText[40];
    DWORD dwTextID;   // string id of a predefined text
    char szFaceName[40];
    DWORD crColor;   // COLORREF
    WCHAR wszColorName[38];
    DWORD dwColorNameID;
    DWORD dwFontSize;
    DWORD dwMode292;   // predefined: 0, 2, 4, 4
    DWORD dwMode296;   // new: 2
    BYTE bState;       // 0 after loading
    BYTE abReserved301[3];
    DWORD dwReserved304;
    DWORD dwReserved308;
    BYTE bAngleFromPaper;   // 1: take the angle from the paper at the next load
    BYTE abReserved313[3];
    LONG lAngle;   // degrees
    BYTE bReserved320;
    BYTE abReserved321[3];
    DWORD dwReserved324;
    DWORD dwReserved328;
    WORD wReserved332;
    BYTE bReserved334;
    BYTE bReserved335;
    DWORD dwReserved336;
    DWORD crColor2;        // copy of crColor
    DWORD acrCustom[16];   // new: all 0x00FFFFFF
    BYTE bBitmap;          // the watermark is an image
    BYTE bReserved409;
    WCHAR wszBitmapPath[260];
    WORD wReserved930;
    DWORD dwBitmapColor;   // 0 black, else colour
    DWORD dwBitmapScale;
    BYTE bBitmapAutoFit;
    BYTE abReserved941[3];
    DWORD dwBitmapDensity;
};
static_assert(sizeof(WMARK_RECORD) == 948 && offsetof(WMARK_RECORD, wszName) == 0 && offsetof(WMARK_RECORD, wszText) == 80);
static_assert(offsetof(WMARK_RECORD, dwTextID) == 160 && offsetof(WMARK_RECORD, szFaceName) == 164);
static_assert(offsetof(WMARK_RECORD, crColor) == 204 && offsetof(WMARK_RECORD, wszColorName) == 208);
static_assert(offsetof(WMARK_RECORD, dwColorNameID) == 284 && offsetof(WMARK_RECORD, dwFontSize) == 288);
static_assert(offsetof(WMARK_RECORD, dwMode292) == 292 && offsetof(WMARK_RECORD, dwMode296) == 296);
static_assert(offsetof(WMARK_RECORD, bState) == 300 && offsetof(WMARK_RECORD, bAngleFromPaper) == 312);
static_assert(offsetof(WMARK_RECORD, lAngle) == 316 && offsetof(WMARK_RECORD, crColor2) == 340);
static_assert(offsetof(WMARK_RECORD, acrCustom) == 344 && offsetof(WMARK_RECORD, bBitmap) == 408);
static_assert(offsetof(WMARK_RECORD, wszBitmapPath) == 410 && offsetof(WMARK_RECORD, dwBitmapColor) == 932);
static_assert(offsetof(WMARK_RECORD, dwBitmapScale) == 936 && offsetof(WMARK_RECORD, bBitmapAutoFit) == 940);
static_assert(offsetof(WMARK_RECORD, dwBitmapDensity) == 944);

struct PACKED SECURITY_PKG_RECORD {
    WCHAR wszText1[40];
    DWORD dwTextID;   // 8016 marks the list to be cut
    BYTE abModuleData[1448];
};
static_assert(sizeof(SECURITY_PKG_RECORD) == 1532 && offsetof(SECURITY_PKG_RECORD, wszText1) == 0);
static_assert(offsetof(SECURITY_PKG_RECORD, dwTextID) == 80 && offsetof(SECURITY_PKG_RECORD, abModuleData) == 84);

struct PACKED COLOR_DATA2 {
    DWORD dwSelected;    // selected entry
    DWORD dwSelected2;   // copied over dwSelected when a sheet opens
    BYTE abModuleData[1456];
    DWORD adwColorMode[66];   // colour-mode code of each entry
};
static_assert(sizeof(COLOR_DATA2) == 1728 && offsetof(COLOR_DATA2, dwSelected) == 0 && offsetof(COLOR_DATA2, dwSelected2) == 4);
static_assert(offsetof(COLOR_DATA2, abModuleData) == 8 && offsetof(COLOR_DATA2, adwColorMode) == 1464);

struct PACKED USER_BOX_ENTRY {
    WCHAR wszBoxName[65];
    WCHAR wszOwnerName[129];   // Windows user name
    char szBoxNumber[5];       // four digits
    char szBoxPassword[17];    // SECRET
    BYTE bPasswordRequired;
    BYTE bRegistered;   // box is in use
    BYTE bAddedByPrompt;
    BYTE bReserved413;
};
static_assert(sizeof(USER_BOX_ENTRY) == 414 && offsetof(USER_BOX_ENTRY, wszBoxName) == 0);
static_assert(offsetof(USER_BOX_ENTRY, wszOwnerName) == 130 && offsetof(USER_BOX_ENTRY, szBoxNumber) == 388);
static_assert(offsetof(USER_BOX_ENTRY, szBoxPassword) == 393 && offsetof(USER_BOX_ENTRY, bPasswordRequired) == 410);
static_assert(offsetof(USER_BOX_ENTRY, bRegistered) == 411 && offsetof(USER_BOX_ENTRY, bAddedByPrompt) == 412);

struct PACKED VMB_ENTRY {
    WCHAR wszName[32];   // display name
    char szTrayName[34];
};
static_assert(sizeof(VMB_ENTRY) == 98 && offsetof(VMB_ENTRY, wszName) == 0 && offsetof(VMB_ENTRY, szTrayName) == 64);

struct PACKED MANAGE_LIST_ENTRY {
    WCHAR wszManageCode[9];         // account code
    WCHAR wszName[33];              // description
    WCHAR wszUserNames[100][128];   // Windows users of the code
    DWORD dwReserved25684;
    MANAGE_LIST_ENTRY* pNext;   // link in memory
};
static_assert(sizeof(MANAGE_LIST_ENTRY) == 25696 && offsetof(MANAGE_LIST_ENTRY, wszManageCode) == 0);
static_assert(offsetof(MANAGE_LIST_ENTRY, wszName) == 18 && offsetof(MANAGE_LIST_ENTRY, wszUserNames) == 84);
static_assert(offsetof(MANAGE_LIST_ENTRY, pNext) == 25688);

struct PACKED USER_ID_ENTRY {
    char szLoginID[643];     // UTF-8
    char szPassword[1025];   // UTF-8, SECRET
    char szUserName[129];    // UTF-8 Windows user name, cut at a whole character
    BYTE abReserved1797[387];
    USER_ID_ENTRY* pNext;   // stored as 0
};
static_assert(sizeof(USER_ID_ENTRY) == 2192 && offsetof(USER_ID_ENTRY, szLoginID) == 0 && offsetof(USER_ID_ENTRY, szPassword) == 643);
static_assert(offsetof(USER_ID_ENTRY, szUserName) == 1668 && offsetof(USER_ID_ENTRY, pNext) == 2184);

struct PACKED TPH_CACHED_INFO {
    WCHAR wszUserName[322];
    BYTE abLoginPassword[130];   // SECRET, scrambled
    BYTE abJobCredential[130];   // SECRET, scrambled
    BYTE bLoginMode;             // 0 with password, 1 without
    BYTE abReserved905[3];
    DWORD dwPolicyFlags;   // bits as Force of PD_MAIN
    WORD wPrintSize;
    BYTE bPagesPerSheet;
    BYTE bReserved915;
    WORD wOutlookCount;
    WORD wReserved918;
    DWORD dwAccountFlags;   // bits 0, 1
    DWORD dwReserved924;
    double dAccount1;         // written 0
    double dAccount2;         // written 0
    BYTE abAccountRules[6];   // written 0
    WORD wReserved950;
    FILETIME ftExpiry;   // UTC
    BYTE abReserved960[784];
};
static_assert(sizeof(TPH_CACHED_INFO) == 1744 && offsetof(TPH_CACHED_INFO, wszUserName) == 0);
static_assert(offsetof(TPH_CACHED_INFO, abLoginPassword) == 644 && offsetof(TPH_CACHED_INFO, abJobCredential) == 774);
static_assert(offsetof(TPH_CACHED_INFO, bLoginMode) == 904 && offsetof(TPH_CACHED_INFO, dwPolicyFlags) == 908);
static_assert(offsetof(TPH_CACHED_INFO, wPrintSize) == 912 && offsetof(TPH_CACHED_INFO, bPagesPerSheet) == 914);
static_assert(offsetof(TPH_CACHED_INFO, wOutlookCount) == 916 && offsetof(TPH_CACHED_INFO, dwAccountFlags) == 920);
static_assert(offsetof(TPH_CACHED_INFO, dAccount1) == 928 && offsetof(TPH_CACHED_INFO, dAccount2) == 936);
static_assert(offsetof(TPH_CACHED_INFO, abAccountRules) == 944 && offsetof(TPH_CACHED_INFO, ftExpiry) == 952);
