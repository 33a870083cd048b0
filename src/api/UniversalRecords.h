// What the universal driver remembers of devices, and what the configuration tool answers about one.
#pragma once
#include "platform/base.h"

inline constexpr SIZE_T CCH_DEVICE_TEXT = 260;   // of every text below, with its terminator

struct PACKED UPD_PRINTER_ENTRY {
    WCHAR wszAddress[CCH_DEVICE_TEXT];
    WCHAR wszHostName[CCH_DEVICE_TEXT];
    WCHAR wszModel[CCH_DEVICE_TEXT];
    WCHAR wszContact[CCH_DEVICE_TEXT];
    WCHAR wszLocation[CCH_DEVICE_TEXT];
    WCHAR wszSerial[CCH_DEVICE_TEXT];
    WCHAR wszType[CCH_DEVICE_TEXT];
    WCHAR wszStatus[CCH_DEVICE_TEXT];   // in memory only; stored as zeros
    WCHAR wszPort[CCH_DEVICE_TEXT];
};
static_assert(sizeof(UPD_PRINTER_ENTRY) == 4680 && offsetof(UPD_PRINTER_ENTRY, wszSerial) == 2600);
static_assert(offsetof(UPD_PRINTER_ENTRY, wszStatus) == 3640 && offsetof(UPD_PRINTER_ENTRY, wszPort) == 4160);

struct PACKED TOOL_RETURN_VAL {
    BYTE abReserved0[16];
    BYTE bDuplexUnit;
    BYTE bHardDisk;
    BYTE bRamDiskState;   // RAMDISK_ON
    BYTE bReserved19;
    WORD wRamDiskSize;
    WORD wReserved22;
    DWORD dwMemorySize;   // MB
    BYTE abReserved28[76];
    WORD wIntrayCount;
    BYTE abReserved106[6];
    WORD wOuttrayCount;
    BYTE abReserved114[138];
    DWORD dwMonochrome;   // 1: a monochrome device
    BYTE abReserved256[52];
    DWORD dwPunchKinds;   // how many
    DWORD dwPunchKind1;   // holes: 2, 3 or 4
    DWORD dwPunchKind2;
    BYTE bBookletFolder;
    BYTE bSSD;
    WORD wReserved322;
    DWORD dwStorageSize;
    BYTE bFoldUnit;
    BYTE abReserved329[3];
};
inline constexpr BYTE RAMDISK_ON = 3;
static_assert(sizeof(TOOL_RETURN_VAL) == 332 && offsetof(TOOL_RETURN_VAL, bDuplexUnit) == 16);
static_assert(offsetof(TOOL_RETURN_VAL, wRamDiskSize) == 20 && offsetof(TOOL_RETURN_VAL, dwMemorySize) == 24);
static_assert(offsetof(TOOL_RETURN_VAL, wIntrayCount) == 104 && offsetof(TOOL_RETURN_VAL, wOuttrayCount) == 112);
static_assert(offsetof(TOOL_RETURN_VAL, dwMonochrome) == 252 && offsetof(TOOL_RETURN_VAL, dwPunchKinds) == 308);
static_assert(offsetof(TOOL_RETURN_VAL, bBookletFolder) == 320 && offsetof(TOOL_RETURN_VAL, dwStorageSize) == 324);
static_assert(offsetof(TOOL_RETURN_VAL, bFoldUnit) == 328);

// Trays and what else paper goes through, one record each.
struct PACKED TOOL_INTRAY {
    char szName[176];   // more may follow the name
};
struct PACKED TOOL_OUTTRAY {
    char szName[112];
};
static_assert(sizeof(TOOL_INTRAY) == 176 && sizeof(TOOL_OUTTRAY) == 112);
