// The settings that hold for a printer as a whole, stored as one record with the printer.
#pragma once
#include <span>
#include "platform/base.h"

inline constexpr DWORD PRINTER_SETUP_VERSION = 312;

struct PACKED PRINTER_SETUP_DeviceFlags {
    DWORD bDuplexUnit : 1;   // duplex unit installed (option type 5)
    DWORD bHardDisk : 1;     // hard disk installed (types 3, 6)
    DWORD bRamDisk : 1;      // RAM disk installed (type 4)
    DWORD : 1;
    DWORD bReserved4 : 1;      // always set
    DWORD bJobRetention : 1;   // job retention available
    DWORD bModelSetB : 1;      // model set B
    DWORD bTandemUnit : 1;     // tandem unit installed
    DWORD bBinReassign : 1;    // BinReassign is in force
    DWORD bDisableFaceUpReverse : 1;
    DWORD bMonoConfigured : 1;   // printer set up for monochrome
    DWORD bDisableFaceDownReverse : 1;
    DWORD bIgnoreAppCollate : 1;   // the driver's own collate setting counts
    DWORD bManualDuplexNetwork : 1;
    DWORD bLightControlSets : 1;          // sheets use the light control sets
    DWORD bCombineSourceMedia : 1;        // media types are offered as extra bins
    DWORD bSecurityWatermarkModule : 1;   // allows the "SW" module to be registered in place of qvplswmk.dll
    DWORD bSilentAutoConfig : 1;          // silent auto-configuration allowed
    DWORD bPclxlOptionA : 1;
    DWORD bPclxlOptionC : 1;
    DWORD bVpdlOptionB : 1;
    DWORD bSSD : 1;   // SSD installed (type 43)
    DWORD bVpdlOptionC : 1;
    DWORD bBlankPagePclxl : 1;      // skipped blank pages count when a tab's page is sought, PCL XL
    DWORD bBlankPageVpdl : 1;       // the same, VPDL
    DWORD nSkipBlankPageMode : 2;   // two bits: 0 off, 1, 2
    DWORD : 5;
};

struct PACKED PRINTER_SETUP_JobFlags {
    DWORD : 1;
    DWORD bHideCustomMedia : 1;   // the last eight media types are hidden
    DWORD bJobAccounting : 1;     // job accounting on
    DWORD bFrontPanelMessage : 1;
    DWORD bAskAccountCode : 1;     // ask for the code at print time
    DWORD bColorPageCount : 1;     // colour page count offered
    DWORD bColorPageCountOn : 1;   // colour page count on
    DWORD bColorRestricted : 1;
    DWORD nQuickPrintTab : 2;   // two bits: quick-print tab mode 0, 1, 2
    DWORD bQuickPrintDefault : 1;
    DWORD bAssociateProfile : 1;   // application profiles enabled
    DWORD bAppProfileActive : 1;   // an application profile applies (set at each DEVMODE load)
    DWORD bQuickPrintFlag4 : 1;
    DWORD bLockDuplex : 1;
    DWORD bLockNup : 1;
    DWORD bLockJobTab : 1;
    DWORD bLockAssociateProfile : 1;   // also: application profiles come from printer data
    DWORD bLockSecurity : 1;           // security settings locked
    DWORD bLockTonerlite : 1;
    DWORD bDevModeLoaded : 1;   // set at each DEVMODE load
    DWORD bSendAppName : 1;
    DWORD bGuiPasswordChecked : 1;   // the one-time check for ZUDPassword has run
    DWORD bLockWatermark : 1;
    DWORD bCodeByUserName : 1;   // codes are kept with the Windows user names that used them
    DWORD bHideLowerPane : 1;    // kept equal to QzHideLowerPanel
    DWORD bStartPageOnce2 : 1;
    DWORD : 5;
};

struct PACKED PRINTER_SETUP_RasterFlags {
    DWORD bRasterMode : 1;   // raster (GDI) output
    DWORD : 31;
};

struct PACKED PRINTER_SETUP_PdlFlags {
    DWORD bSet : 1;
    DWORD nVpdlOptionA : 5;
    DWORD : 26;
};

struct PACKED PRINTER_SETUP_PclxlOptions {
    WORD : 2;
    WORD bSet : 1;
    WORD : 1;
    WORD bPclxlPrintArea : 1;
    WORD : 3;
    WORD nHigh : 8;   // 1 with RasterModeDefault
};

struct PACKED PRINTER_SETUP_PclxlFlags {
    DWORD : 2;
    DWORD bPclxlOptionB : 1;
    DWORD : 29;
};

struct PACKED PRINTER_SETUP_VpdlOptions {
    WORD : 2;
    WORD bVpdlOptionA : 1;
    WORD : 12;
    WORD bForcedNup : 1;   // older drivers' mark, in memory: a policy forces pages per sheet other than 1
};

struct PACKED PRINTER_SETUP_StorageOptions {
    WORD : 1;
    WORD bStorage : 1;     // hard disk, RAM disk or SSD installed
    WORD bNoStorage : 1;   // the opposite
    WORD bSet : 1;
    WORD : 12;
};

struct PACKED PRINTER_SETUP_PdfFlags {
    WORD bPdfFlagA : 1;
    WORD bPdfModeSet : 1;   // wPdfMode holds
    WORD bPdfFlagB : 1;
    WORD : 13;
};

struct PACKED PRINTER_SETUP_PdfSaveFlags {
    WORD bPdfSaveToFile : 1;   // save to file, ask for the file at print time
    WORD : 15;
};

struct PACKED PRINTER_SETUP_PdfTextFlags {
    WORD bPdfText2 : 1;   // szPdfText2 present
    WORD bPdfText1 : 1;   // szPdfText1 present
    WORD : 14;
};

struct PACKED PRINTER_SETUP_PdfFolderFlags {
    BYTE bPdfFixedFolder : 1;   // the file goes into wszPdfFolder, no dialog
    BYTE : 7;
};

struct PACKED PRINTER_SETUP_StateFlags {
    DWORD bDefaultSetup : 1;   // set in a default setup
    DWORD : 2;
    DWORD bStartPageOnce : 1;     // cleared when a sheet has its start page
    DWORD bMonoPresetLogin : 1;   // the preset login for monochrome jobs is in use
    DWORD : 27;
};

struct PACKED PRINTER_SETUP_LockFlags {
    DWORD bMono : 1;               // bColorRestricted
    DWORD bTonerlite : 1;          // bLockTonerlite
    DWORD bDuplex : 1;             // bLockDuplex
    DWORD bNup : 1;                // bLockNup
    DWORD bAssociateProfile : 1;   // bLockAssociateProfile
    DWORD bJobTab : 1;             // bLockJobTab
    DWORD bSecurity : 1;           // bLockSecurity
    DWORD : 1;
    DWORD bWatermark : 1;   // bLockWatermark
    DWORD : 23;
};

struct PACKED PRINTER_SETUP_ProfileFlags {
    DWORD bHideFactoryProfile : 1;
    DWORD bSet : 1;
    DWORD : 30;
};

struct PACKED PRINTER_SETUP_SaveFlags {
    WORD bSaveToFile : 1;     // XPS output to a file
    WORD bSaveToFolder : 1;   // wszSaveFolder is a fixed folder
    WORD : 14;
};

struct PACKED PRINTER_SETUP_HostFlags {
    DWORD bPowerPointColor : 1;   // clear: dmColor is left alone under POWERPNT.EXE
    DWORD : 31;
};

struct PACKED PRINTER_SETUP {
    DWORD dwSize;      // record size
    DWORD dwVersion;   // layout version
    union PACKED {
        DWORD dwDeviceFlags;
        PRINTER_SETUP_DeviceFlags DeviceFlags;
    };
    WORD wPunchUnit;   // installed hole-punch unit, 0 to 4
    BYTE abReserved14[2];
    union PACKED {
        DWORD dwJobFlags;
        PRINTER_SETUP_JobFlags JobFlags;
    };
    BYTE bFixedAccountCode;   // 1: szAccountCode is used without asking
    BYTE bAccountList;
    char szAccountCode[10];      // job-accounting code, digits
    DWORD dwFrontPanelMessage;   // kind 0 to 2, valid with bFrontPanelMessage
    DWORD dwInstalledOptions;    // bit n: device option n of the model is installed
    DWORD dwMemorySize;          // installed memory, MB
    DWORD dwRamDiskSize;         // RAM-disk size, MB
    union PACKED {
        DWORD dwRasterFlags;
        PRINTER_SETUP_RasterFlags RasterFlags;
    };   // output mode
    BYTE abReserved52[40];
    union PACKED {
        DWORD dwPdlFlags;
        PRINTER_SETUP_PdlFlags PdlFlags;
    };
    char szOldUserName[32];     // user name of records before version 306
    char szOldDepartment[32];   // department of records before version 306
    char szReserved160[32];
    BYTE bPdlEntry;   // number n of the PDL%d registration in use
    BYTE bPdlID;
    BYTE abReserved194[2];
    DWORD dwReserved196;
    BYTE bRenderEntry;   // number n of the Render%d registration in use
    BYTE abReserved201[3];
    DWORD dwPdlOptionMask;   // bits 0, 1, 9, 26 cleared in raster mode
    union PACKED {
        WORD wPclxlOptions;
        PRINTER_SETUP_PclxlOptions PclxlOptions;
    };
    BYTE abReserved210[2];
    union PACKED {
        DWORD dwPclxlFlags;
        PRINTER_SETUP_PclxlFlags PclxlFlags;
    };
    WORD wPdlGroup2Options;   // second PDL option group
    BYTE abReserved218[2];
    DWORD dwPdlGroup2Flags;
    WORD wPdlGroup3Options;   // third PDL option group
    BYTE abReserved226[2];
    DWORD dwPdlGroup3Flags;
    union PACKED {
        WORD wVpdlOptions;
        PRINTER_SETUP_VpdlOptions VpdlOptions;
    };
    WORD wUnits;   // measurement units: 0 inch, 2 metric
    WORD wReserved236;
    WORD wReserved238;
    WORD wReserved240;
    BYTE bReserved242;
    BYTE abReserved243[9];
    BYTE bLanguageOverride;   // not 0: dwLanguageID replaces the UI language
    BYTE abReserved253[3];
    DWORD dwLanguageID;   // language id in the low 16 bits
    WORD wUILanguage;     // UI language when the record was made or upgraded
    BYTE abReserved262[106];
    union PACKED {
        WORD wStorageOptions;
        PRINTER_SETUP_StorageOptions StorageOptions;
    };
    BYTE abReserved370[6];
    BYTE abReserved376[32];
    DWORD dwReserved408;
    union PACKED {
        WORD wPdfFlags;
        PRINTER_SETUP_PdfFlags PdfFlags;
    };
    WORD wPdfFlagBValue;   // 2 when bPdfFlagB was set by the option interface, else 1
    union PACKED {
        WORD wPdfSaveFlags;
        PRINTER_SETUP_PdfSaveFlags PdfSaveFlags;
    };
    WORD wPdfMode;   // 1, 2, 3 or 5
    union PACKED {
        WORD wPdfTextFlags;
        PRINTER_SETUP_PdfTextFlags PdfTextFlags;
    };                     // bits 2 to 5 carried
    char szPdfText1[32];   // SECRET
    char szPdfText2[32];   // SECRET
    BYTE abReserved486[2];
    DWORD dwReserved488;
    BYTE bPdfSaveMode;         // 0 save only, 2 print as well
    BYTE bPdfAppendDateTime;   // not 0: date and time go into the file name, no in-use test
    union PACKED {
        BYTE bPdfFolderFlags;
        PRINTER_SETUP_PdfFolderFlags PdfFolderFlags;
    };
    BYTE abReserved495[3];
    WCHAR wszPdfFolder[260];   // PDF output folder
    BYTE abReserved1018[2];
    BYTE bUserLogin;   // user login on
    BYTE bLoginList;
    BYTE bAskLogin;       // ask for the login at print time
    char szLoginID[17];   // UTF-8
    char szLoginPassword[17];
    char szReserved1057[129];
    char szReserved1186[65];
    char szReserved1251[65];
    union PACKED {
        DWORD dwStateFlags;
        PRINTER_SETUP_StateFlags StateFlags;
    };
    BYTE abReserved1320[4];
    char szGuiLockPassword[32];   // same 32 scrambled bytes as ZUDPassword, SECRET
    BYTE abReserved1356[40];
    WCHAR wszReserved1396[260];
    BYTE abReserved1916[4];
    union PACKED {
        DWORD dwLockFlags;
        PRINTER_SETUP_LockFlags LockFlags;
    };
    char szLongLoginID[129];
    BYTE abReserved2053[129];
    char szDomainLoginID[644];
    BYTE abReserved2826[6];
    BYTE bPolicyManagerInstalled;         // print-management client installed
    BYTE bPolicyManagerOn;                // print management in use
    WCHAR wszPolicyManagerUser[322];      // user ID for the print-management server
    WCHAR wszPolicyManagerPassword[65];   // SECRET
    WCHAR wszPolicyManagerServer[261];
    WCHAR szPolicyManagerPort[17];   // wide text of digits
    BYTE bPrintRestricted;           // group policy forbids printing (in memory)
    BYTE bPolicyNotify;
    BYTE abReserved4166[2];
    DWORD dwPolicyNotifyMode;   // 0 silent, 1 inform and cancel the job
    DWORD dwPolicyAuthMode;     // 0 sign in with user ID and password, 1 without
    DWORD dwSaveDate;           // save stamp, high word: year << 16, month << 8, day (UTC)
    DWORD dwSaveTime;           // save stamp, low word: hour << 24, minute << 16, second << 8
    BYTE bEmailNotify;          // job e-mail notification on
    BYTE bEmailFixedAddress;    // use the stored address
    BYTE bEmailAskAddress;      // ask for the address at print time
    BYTE bReserved4187;
    WCHAR wszEmailAddress[129];   // notification address
    WORD wReplacedSum;            // in memory: of everybody's language, while a user's own lies over it
    union PACKED {
        DWORD dwProfileFlags;
        PRINTER_SETUP_ProfileFlags ProfileFlags;
    };
    BYTE bShowUserAccountInfo;   // show the user's account information
    BYTE bCustomMediaNames;      // names of CustomMediaName are in use
    BYTE abReserved4454[2];
    union PACKED {
        WORD wSaveFlags;
        PRINTER_SETUP_SaveFlags SaveFlags;
    };   // XPS output
    BYTE abReserved4458[2];
    BYTE bSaveMode;             // 0 save only, 1 save and print, other values print only
    BYTE bSaveAppendDateTime;   // date and time go into the file name
    BYTE abReserved4462[2];
    WCHAR wszSaveFolder[260];     // XPS output folder
    BYTE bAutoDetectSiteServer;   // handed to the print-management client at sign-in
    BYTE bSuspendMode;            // suspend mode on (with bEmailNotify)
    char szUserName[260];         // user name sent with jobs
    char szDepartment[260];
    WCHAR wszLongEmailAddress[257];   // notification address of long-address models
    DWORD dwReserved6020;
    BYTE bAskUserName;   // ask for the job's user name at print time
    BYTE abReserved6025[3];
    WORD wOptionNames[32];         // StringID of the model's device options, for which the bits of dwInstalledOptions stand; 0: not known
    WORD wReassignedSources[32];   // ValueID of the model's paper sources, in the order of BinReassign; 0: not known
    BYTE abReserved6156[514];
    BYTE bReserved6670;
    BYTE abReserved6671[261];
    union PACKED {
        DWORD dwHostFlags;
        PRINTER_SETUP_HostFlags HostFlags;
    };
    BYTE bPunchFourOnly;   // punch unit reported with the one kind "4 holes"
    BYTE bPunchUnitTold;   // wPunchUnit was reported or set: else two holes only mean that nobody has told them
    BYTE abReserved6938[2];
    char szLongLoginPassword[1025];
    BYTE abReserved7965[7];
};
static_assert(sizeof(PRINTER_SETUP) == 7972 && offsetof(PRINTER_SETUP, dwSize) == 0 && offsetof(PRINTER_SETUP, dwVersion) == 4);
static_assert(offsetof(PRINTER_SETUP, dwDeviceFlags) == 8 && offsetof(PRINTER_SETUP, wPunchUnit) == 12);
static_assert(offsetof(PRINTER_SETUP, dwJobFlags) == 16 && offsetof(PRINTER_SETUP, bFixedAccountCode) == 20);
static_assert(offsetof(PRINTER_SETUP, bAccountList) == 21 && offsetof(PRINTER_SETUP, szAccountCode) == 22);
static_assert(offsetof(PRINTER_SETUP, dwFrontPanelMessage) == 32 && offsetof(PRINTER_SETUP, dwInstalledOptions) == 36);
static_assert(offsetof(PRINTER_SETUP, dwMemorySize) == 40 && offsetof(PRINTER_SETUP, dwRamDiskSize) == 44);
static_assert(offsetof(PRINTER_SETUP, dwRasterFlags) == 48 && offsetof(PRINTER_SETUP, dwPdlFlags) == 92);
static_assert(offsetof(PRINTER_SETUP, szOldUserName) == 96 && offsetof(PRINTER_SETUP, szOldDepartment) == 128);
static_assert(offsetof(PRINTER_SETUP, szReserved160) == 160 && offsetof(PRINTER_SETUP, bPdlEntry) == 192);
static_assert(offsetof(PRINTER_SETUP, bPdlID) == 193 && offsetof(PRINTER_SETUP, bRenderEntry) == 200);
static_assert(offsetof(PRINTER_SETUP, dwPdlOptionMask) == 204 && offsetof(PRINTER_SETUP, wPclxlOptions) == 208);
static_assert(offsetof(PRINTER_SETUP, dwPclxlFlags) == 212 && offsetof(PRINTER_SETUP, wPdlGroup2Options) == 216);
static_assert(offsetof(PRINTER_SETUP, dwPdlGroup2Flags) == 220 && offsetof(PRINTER_SETUP, wPdlGroup3Options) == 224);
static_assert(offsetof(PRINTER_SETUP, dwPdlGroup3Flags) == 228 && offsetof(PRINTER_SETUP, wVpdlOptions) == 232);
static_assert(offsetof(PRINTER_SETUP, wUnits) == 234 && offsetof(PRINTER_SETUP, bLanguageOverride) == 252);
static_assert(offsetof(PRINTER_SETUP, dwLanguageID) == 256 && offsetof(PRINTER_SETUP, wUILanguage) == 260);
static_assert(offsetof(PRINTER_SETUP, wStorageOptions) == 368 && offsetof(PRINTER_SETUP, wPdfFlags) == 412);
static_assert(offsetof(PRINTER_SETUP, wPdfFlagBValue) == 414 && offsetof(PRINTER_SETUP, wPdfSaveFlags) == 416);
static_assert(offsetof(PRINTER_SETUP, wPdfMode) == 418 && offsetof(PRINTER_SETUP, wPdfTextFlags) == 420);
static_assert(offsetof(PRINTER_SETUP, szPdfText1) == 422 && offsetof(PRINTER_SETUP, szPdfText2) == 454);
static_assert(offsetof(PRINTER_SETUP, bPdfSaveMode) == 492 && offsetof(PRINTER_SETUP, bPdfAppendDateTime) == 493);
static_assert(offsetof(PRINTER_SETUP, bPdfFolderFlags) == 494 && offsetof(PRINTER_SETUP, wszPdfFolder) == 498);
static_assert(offsetof(PRINTER_SETUP, bUserLogin) == 1020 && offsetof(PRINTER_SETUP, bLoginList) == 1021);
static_assert(offsetof(PRINTER_SETUP, bAskLogin) == 1022 && offsetof(PRINTER_SETUP, szLoginID) == 1023);
static_assert(offsetof(PRINTER_SETUP, szLoginPassword) == 1040 && offsetof(PRINTER_SETUP, szReserved1057) == 1057);
static_assert(offsetof(PRINTER_SETUP, szReserved1186) == 1186 && offsetof(PRINTER_SETUP, szReserved1251) == 1251);
static_assert(offsetof(PRINTER_SETUP, dwStateFlags) == 1316 && offsetof(PRINTER_SETUP, szGuiLockPassword) == 1324);
static_assert(offsetof(PRINTER_SETUP, wszReserved1396) == 1396 && offsetof(PRINTER_SETUP, dwLockFlags) == 1920);
static_assert(offsetof(PRINTER_SETUP, szLongLoginID) == 1924 && offsetof(PRINTER_SETUP, szDomainLoginID) == 2182);
static_assert(offsetof(PRINTER_SETUP, bPolicyManagerInstalled) == 2832 && offsetof(PRINTER_SETUP, bPolicyManagerOn) == 2833);
static_assert(offsetof(PRINTER_SETUP, wszPolicyManagerUser) == 2834 && offsetof(PRINTER_SETUP, wszPolicyManagerPassword) == 3478);
static_assert(offsetof(PRINTER_SETUP, wszPolicyManagerServer) == 3608 && offsetof(PRINTER_SETUP, szPolicyManagerPort) == 4130);
static_assert(offsetof(PRINTER_SETUP, bPrintRestricted) == 4164 && offsetof(PRINTER_SETUP, bPolicyNotify) == 4165);
static_assert(offsetof(PRINTER_SETUP, dwPolicyNotifyMode) == 4168 && offsetof(PRINTER_SETUP, dwPolicyAuthMode) == 4172);
static_assert(offsetof(PRINTER_SETUP, dwSaveDate) == 4176 && offsetof(PRINTER_SETUP, dwSaveTime) == 4180);
static_assert(offsetof(PRINTER_SETUP, bEmailNotify) == 4184 && offsetof(PRINTER_SETUP, bEmailFixedAddress) == 4185);
static_assert(offsetof(PRINTER_SETUP, bEmailAskAddress) == 4186 && offsetof(PRINTER_SETUP, wszEmailAddress) == 4188);
static_assert(offsetof(PRINTER_SETUP, wReplacedSum) == 4446);
static_assert(offsetof(PRINTER_SETUP, dwProfileFlags) == 4448 && offsetof(PRINTER_SETUP, bShowUserAccountInfo) == 4452);
static_assert(offsetof(PRINTER_SETUP, bCustomMediaNames) == 4453 && offsetof(PRINTER_SETUP, wSaveFlags) == 4456);
static_assert(offsetof(PRINTER_SETUP, bSaveMode) == 4460 && offsetof(PRINTER_SETUP, bSaveAppendDateTime) == 4461);
static_assert(offsetof(PRINTER_SETUP, wszSaveFolder) == 4464 && offsetof(PRINTER_SETUP, bAutoDetectSiteServer) == 4984);
static_assert(offsetof(PRINTER_SETUP, bSuspendMode) == 4985 && offsetof(PRINTER_SETUP, szUserName) == 4986);
static_assert(offsetof(PRINTER_SETUP, szDepartment) == 5246 && offsetof(PRINTER_SETUP, wszLongEmailAddress) == 5506);
static_assert(offsetof(PRINTER_SETUP, bAskUserName) == 6024 && offsetof(PRINTER_SETUP, wOptionNames) == 6028);
static_assert(offsetof(PRINTER_SETUP, wReassignedSources) == 6092);
static_assert(offsetof(PRINTER_SETUP, dwHostFlags) == 6932);
static_assert(offsetof(PRINTER_SETUP, bPunchFourOnly) == 6936 && offsetof(PRINTER_SETUP, szLongLoginPassword) == 6940);

// As stored: whole, and of this driver or a newer one.
inline bool IsCurrentSetup(std::span<const BYTE> stored) {
    return stored.size() >= sizeof(PRINTER_SETUP) &&
           reinterpret_cast<const PRINTER_SETUP*>(stored.data())->dwVersion >= PRINTER_SETUP_VERSION;
}
