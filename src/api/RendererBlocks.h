// What the driver's half with the windows and its rendering half tell each other about a job, by escapes on the device context.
#pragma once
#include "api/PrivateBlocks.h"

enum RendererEscape : int {
    QZ_OUTLINE_ESC = 12001,              // in: VESC_PATHDATA
    QZ_CUSTOMBOXINFO_ESC = 0x80000,      // in: VESC_HEADER; out: CUSTOM_BOX_INFO
    QZ_CUSTOMBOXSET_ESC = 0x80001,       // in: CUSTOM_BOX_INFO
    QZ_MAILBOXINFO_ESC = 0x80002,        // out: MAILBOX_INFO
    QZ_DUPLEXINFO_ESC = 0x80003,         // out: DUPLEX_INFO
    QZ_MEDIAINFO_ESC = 0x80004,          // out: MEDIA_INFO
    QZ_MONITORINFO_ESC = 0x80005,        // out: MONITOR_INFO
    QZ_BOOKLETINFO_ESC = 0x80006,        // out: BOOKLET_INFO
    QZ_QVPM_GET_ESC = 0x80007,           // in: VESC_HEADER; out: QVPM_INFO, which begins with it
    QZ_QVPM_SET_ESC = 0x80008,           // in: QVPM_INFO
    QZ_PRIVATEPRINTINFO_ESC = 0x80009,   // out: PRIVATE_PRINT_INFO
    QZ_DEVMODE_ESC = 0x8000A,            // in: nothing or the whole device mode; out: the whole device mode
    QZ_JOBSTORAGEINFO_ESC = 0x8000B,     // out: JOB_STORAGE_INFO
};

enum VescCommand : DWORD {   // the print-management blocks have their escape's own number
    VESC_OUTLINE = 1,
    VESC_CUSTOM_BOX = 2,
};

struct PACKED VESC_HEADER {
    char achMagic[4];   // "VESC"
    DWORD dwSize;       // of an outline block; else 0
    DWORD dwCommand;
};
static_assert(sizeof(VESC_HEADER) == 12 && offsetof(VESC_HEADER, dwSize) == 4 && offsetof(VESC_HEADER, dwCommand) == 8);

constexpr VESC_HEADER MakeVescHeader(DWORD dwCommand, DWORD dwSize = 0) { return {{'V', 'E', 'S', 'C'}, dwSize, dwCommand}; }

enum OutlineKind : DWORD {
    OUTLINE_TEXT = 2,   // a DWORD with the number of points follows, then the points, then their types
    OUTLINE_TABS = 4,   // a zlib stream of TabOutlineRecords follows
};
struct PACKED VESC_PATHDATA {
    VESC_HEADER Header;
    DWORD dwKind;
};
static_assert(sizeof(VESC_PATHDATA) == 16);

struct PACKED TabOutlineRecord {
    DWORD dwPage;
    DWORD dwSize;        // with the outlines, which follow
    DWORD acbLines[3];   // of each text line's: its points, then their types
};
static_assert(sizeof(TabOutlineRecord) == 20);

struct PACKED QVPM_INFO_AccountFlags {
    DWORD bFlag0 : 1;   // AccountState of the main block
    DWORD bFlag1 : 1;
    DWORD bQuotaCheck : 1;
    DWORD bColorRule : 1;
    DWORD : 28;
};

// Who prints, and what print management makes of his settings.
struct PACKED QVPM_INFO {
    VESC_HEADER Header;
    WCHAR wszUsernameQvpm[322];
    BYTE abData[130];
    BYTE abReserved786[2];
    QVPM_AREA_Force Force;
    WORD wPrintSize;
    BYTE bForcedPagesPerSheet;
    BYTE bReserved795;
    WORD wOutlookCount;
    BYTE abReserved798[2];
    DWORD dwPolicyChange;
    POLICY_AREA Policy;
    BYTE bAccountValue;
    BYTE abReserved819[5];
    BYTE abAccountData[48];
    char szAccountText[8];   // a terminator only when it is shorter
    QVPM_INFO_AccountFlags AccountFlags;
    BYTE abReserved884[4];
    double dAccountUsed;
    double dAccountLimit;
    BYTE abAccountRule[6];
    BYTE abReserved910[2];
};
static_assert(sizeof(QVPM_INFO) == 912 && offsetof(QVPM_INFO, abData) == 656 && offsetof(QVPM_INFO, Force) == 788);
static_assert(offsetof(QVPM_INFO, dwPolicyChange) == 800 && offsetof(QVPM_INFO, Policy) == 804 &&
              offsetof(QVPM_INFO, bAccountValue) == 818);
static_assert(offsetof(QVPM_INFO, abAccountData) == 824 && offsetof(QVPM_INFO, AccountFlags) == 880 &&
              offsetof(QVPM_INFO, dAccountUsed) == 888);

struct PACKED CUSTOM_BOX_INFO {
    VESC_HEADER Header;
    BYTE bJobRetention : 1;
    BYTE : 7;
    BYTE bReserved13;
    WORD wJobRetentionMode;
    WORD wUserBoxMode;
    BYTE abRenderer[38];   // its own: goes back as it came
};
static_assert(sizeof(CUSTOM_BOX_INFO) == 56 && offsetof(CUSTOM_BOX_INFO, wJobRetentionMode) == 14);

struct PACKED MAILBOX_INFO {
    BYTE bListRead;
    BYTE bAsk : 1;
    BYTE : 7;
    WORD wJobRetentionMode;
};
struct PACKED DUPLEX_INFO {
    BYTE bManualDuplex : 1;
    BYTE : 7;
    BYTE bInstruction : 1;
    BYTE : 7;
    WORD wDuplex : 14;
    WORD : 2;
};
struct PACKED BOOKLET_INFO {
    WORD bBooklet : 1;
    WORD : 15;
    WORD nEdge : 2;
    WORD : 14;
};
struct PACKED MONITOR_INFO {
    WORD nStatusMonitor : 2;
    WORD : 14;
    WORD nNotify : 2;
    WORD : 14;
};
struct PACKED MEDIA_INFO {
    WORD wMediaTypeIndex;
    WORD wReserved2;
    DWORD dwMediaType;
};
struct PACKED PRIVATE_PRINT_INFO {
    WORD bAskCode : 1;
    WORD : 15;
    BYTE abRenderer[54];
};
struct PACKED JOB_STORAGE_INFO {
    WORD bAskId : 1;
    WORD : 15;
};
static_assert(sizeof(MAILBOX_INFO) == 4 && sizeof(DUPLEX_INFO) == 4 && sizeof(BOOKLET_INFO) == 4 && sizeof(MONITOR_INFO) == 4);
static_assert(sizeof(MEDIA_INFO) == 8 && sizeof(PRIVATE_PRINT_INFO) == 56 && sizeof(JOB_STORAGE_INFO) == 2);
