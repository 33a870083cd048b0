// Records that describe module DLLs to the driver and the driver's settings to them.
#pragma once
#include <string>
#include "platform/base.h"

inline constexpr DWORD MODULE_FLAG_ENABLED = 0x100;
inline constexpr DWORD MODULE_FLAG_STANDARD = 0x200;   // one of the driver's own, not a plug-in
inline constexpr DWORD MODULE_FLAGS_PDL = 0xFF;        // in the registration of a PDL module: its PDL id

// A printer's registrations: values "<list><number>", from 1 on without a gap.
inline constexpr char FEATURE_SET_LIST[] = "FeatureSet";   // number 1 is the driver's core module
inline constexpr char PDL_LIST[] = "PDL";
inline constexpr char RENDER_LIST[] = "Render";
inline constexpr const char* MODULE_LISTS[] = {FEATURE_SET_LIST, PDL_LIST, RENDER_LIST};

inline constexpr WCHAR CORE_MODULE[] = u"QVFs60_%s.dll";   // for GetModNameW

inline std::string GetModuleValueName(const char* szList, SIZE_T nNumber) { return szList + std::to_string(nNumber); }

struct PACKED MODULE_REG_ENTRY {
    DWORD dwSize;
    char szCoreFileName[32];          // file name or pattern such as QVFs60_%s.dll
    char szModuleClassName[32];       // CRndrF, CApiPlugInFeatureSet
    char szModuleFileName[32];        // DLL to load
    char szControlSetClassName[32];   // class asked from GetClass
    DWORD dwModuleID;                 // id of a user plug-in
    DWORD dwFlags;                    // MODULE_FLAG_...
    DWORD dwReserved140;
    ULONGLONG ullFileVersion;   // a << 48, b << 32, c << 16, d
    WORD wMainID;               // main id of the module's private block, 0 none
    WORD wSubID;                // its sub id
    DWORD dwReserved156;
};
static_assert(sizeof(MODULE_REG_ENTRY) == 160 && offsetof(MODULE_REG_ENTRY, dwSize) == 0);
static_assert(offsetof(MODULE_REG_ENTRY, szCoreFileName) == 4 && offsetof(MODULE_REG_ENTRY, szModuleClassName) == 36);
static_assert(offsetof(MODULE_REG_ENTRY, szModuleFileName) == 68 && offsetof(MODULE_REG_ENTRY, szControlSetClassName) == 100);
static_assert(offsetof(MODULE_REG_ENTRY, dwModuleID) == 132 && offsetof(MODULE_REG_ENTRY, dwFlags) == 136);
static_assert(offsetof(MODULE_REG_ENTRY, ullFileVersion) == 144 && offsetof(MODULE_REG_ENTRY, wMainID) == 152);
static_assert(offsetof(MODULE_REG_ENTRY, wSubID) == 154);

struct PACKED PlugInDataInfo {
    WORD wSubID;
    WORD wSize;
};

struct PACKED PlugInDescriptor {
    WORD wSubID;
    WORD wGap;
    DWORD dwPlugInID;
};

struct PACKED PlugInPaperInfo {
    float fWidth, fLength, fLeft, fTop;
    WORD wPrintableWidth, wPrintableHeight;
};

struct PACKED PlugInTextRecord {
    const char* szText;
    const char* szFaceName;
    LONG x, y;
    DWORD crText;
    DWORD dwGap;
    double dPoints;
    LONG lStyle;   // 2 italic, 4 bold, 6 both
    LONG lAngle;
};

struct PACKED PlugInBitmapRecord {
    HBITMAP hBitmap;
    LONG x, y, cx, cy, lAngle;
    DWORD dwValue;
};

enum ModuleState : DWORD {
    MODULE_ENABLED = 901,
    MODULE_DISABLED = 902,
    MODULE_NOT_REGISTERED = 903,
};

struct PACKED MODULE_ATTRIBUTES {
    WCHAR szModulePath[260];
    BYTE bAddAtInstall;   // the module is to be registered with the driver's standard modules
    BYTE abGap1[7];
    ULONGLONG ullFileVersion;
    DWORD dwState;   // ModuleState
    DWORD dwGap2;
    ULONGLONG ullRegisteredVersion;
};

struct MODULE_INFO_ENTRY {
    WCHAR szCoreFile[32];
    BYTE bPlugIn, bEnabled;
    ULONGLONG ullFileVersion;
};
static_assert(sizeof(MODULE_INFO_ENTRY) == 80);

struct PACKED TAB_PAGE_WORD {
    DWORD dwPageNumber;
    DWORD dwFlags;   // 0x2000 tab sheet
};

static_assert(sizeof(PlugInDataInfo) == 4 && sizeof(PlugInDescriptor) == 8 && sizeof(PlugInPaperInfo) == 20 &&
              sizeof(PlugInTextRecord) == 48);
static_assert(sizeof(PlugInBitmapRecord) == 32 && sizeof(MODULE_ATTRIBUTES) == 552 && sizeof(TAB_PAGE_WORD) == 8);
