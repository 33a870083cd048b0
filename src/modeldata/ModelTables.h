// Flat tables made of model records and handed to plug-ins and the option interface. Unused bytes are zero.
#pragma once
#include "api/ModelRecords.h"

struct PACKED MODEL_FLAG_ENTRY {   // paper sizes: available; sources and bins: installed
    MD_RECORD* pRecord;
    BYTE bFlag, bUnused;
};
struct PACKED MODEL_OPTION_ENTRY {
    MD_DEVICEOPTION* pRecord;
    BYTE bInstalled, bUnused;
    WORD wState;   // belongs to whoever asked for the list
};
struct PACKED DEVICE_OPTION_INFO {
    DWORD dwDescription, dwStringID, dwPath, dwConfliction, dwRequirement;
};
struct PACKED MEDIA_TABLE_ENTRY {   // millimetres
    DWORD dwValueID;
    float fWidth, fLength;
};
struct PACKED MEDIA_TABLE_ENTRY_EX {
    DWORD dwValueID, dwStringID;
    float fWidth, fLength;
};
struct PACKED OUTPUTBIN_TABLE_ENTRY {
    DWORD dwIndex, dwValueID, dwFlags;
    WORD wInstalled, wUnused;
};
struct PACKED OUTPUTBIN_TABLE_ENTRY_EX {
    DWORD dwIndex, dwStringID, dwValueID, dwFlags;
    WORD wInstalled, wUnused;
};
struct PACKED MEDIASOURCE_TABLE_ENTRY {
    DWORD dwPosition, dwValueID, dwStringID, dwUnused;
    ULONGLONG ullMediaSize;
    DWORD dwMediaType, dwMediaFeed;
    WORD wMaxLength, wMinLength, wMaxWidth, wMinWidth;   // 0.1 mm
    BYTE bCustomPaper, bCustomEnvelope, bEnvSizeSupport, bStdSizeSupport, bDuplex, bStaple;
    WORD wUnused;
};
static_assert(sizeof(MODEL_FLAG_ENTRY) == 10 && sizeof(MODEL_OPTION_ENTRY) == 12 && sizeof(DEVICE_OPTION_INFO) == 20);
static_assert(sizeof(MEDIA_TABLE_ENTRY) == 12 && sizeof(MEDIA_TABLE_ENTRY_EX) == 16 && sizeof(MEDIASOURCE_TABLE_ENTRY) == 48);
static_assert(sizeof(OUTPUTBIN_TABLE_ENTRY) == 16 && sizeof(OUTPUTBIN_TABLE_ENTRY_EX) == 20);

enum OutputBinFlags : DWORD {   // dwFlags of the output-bin tables
    BINFLAG_STAPLE = 1,
    BINFLAG_OFFSET = 2,
    BINFLAG_PUNCH = 4,
    BINFLAG_BOOKLET = 8,
    BINFLAG_MAILBOX = 16,
    BINFLAG_FACE_UP = 32,
};

// Paper sources have two layouts, an older and shorter one among them; everybody reads them through here.
// A record too short for either gives an entry of zeros.
MEDIASOURCE_TABLE_ENTRY DecodePaperSource(const MD_RECORD* pSource, DWORD dwPosition);
