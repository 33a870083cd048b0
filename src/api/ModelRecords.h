// The compiled description of a printer model: records back to back, each opened by an MD_RECORD.
#pragma once
#include "platform/base.h"

inline constexpr DWORD MD_SIGNATURE = 0x5A714D64;   // "ZqMd", first character in the top byte

enum ModelRecordKind : WORD {
    MD_KIND_BASE = 1,
    MD_KIND_DEVICEOPTION = 2,
    MD_KIND_PAPERSIZE = 3,
    MD_KIND_MEDIATYPE = 4,
    MD_KIND_PAPERSOURCE = 5,
    MD_KIND_OUTPUTBIN = 6,
    MD_KIND_RESOLUTION = 7,
    MD_KIND_ENTRYCODE = 8,
    MD_KIND_STRINGTABLE = 10,
    MD_KIND_DRIVERFONT = 11,
    MD_KIND_BINARYTABLE = 12,
    MD_KIND_PDLCOMMAND = 13,
    MD_KIND_COMMANDORDER = 14,
    MD_KIND_MEMORY = 15,
    MD_KIND_FINISHING = 16,
    MD_KIND_MAILBOX = 17,
    MD_KIND_OPTIONTABLE = 18,
    MD_KIND_PDLRESOLUTION = 19,
    MD_KIND_HELPFILE = 20,
    MD_KIND_PAPERAREA = 21,
    MD_KIND_RAMDISK = 22,
    MD_KIND_COUNT = 23,   // length of a table by kind
};

struct PACKED MD_RECORD {
    WORD Kind;    // ModelRecordKind
    WORD Index;   // number within the kind
    DWORD Size;   // whole record, header included
    DWORD Signature;
};
static_assert(sizeof(MD_RECORD) == 12 && offsetof(MD_RECORD, Kind) == 0 && offsetof(MD_RECORD, Index) == 2);
static_assert(offsetof(MD_RECORD, Size) == 4 && offsetof(MD_RECORD, Signature) == 8);

struct PACKED MD_BASE_Flags1 {
    DWORD ColorDevice : 1;   // colour model
    DWORD : 1;
    DWORD Custom_Paper_Size_Support : 1;   // custom paper sizes are accepted
    DWORD MediaTypesPresent : 1;           // the model lists media types
    DWORD CodeJobs : 1;                    // code jobs: Temporary, Permanent, VirtualMailBox, barcode
    DWORD XL_Font_Download_Class : 1;
    DWORD HDD : 1;          // the model can carry a hard disk (job retention)
    DWORD RAM_Disk : 1;     // the model can carry a RAM disk
    DWORD DuplexUnit : 1;   // a duplex unit exists (optional unless bit 16)
    DWORD JobRetention : 1;
    DWORD Resolution600Present : 1;   // a 600 dpi class exists
    DWORD Punch : 1;                  // hole punching
    DWORD JobAccountCodeMax : 1;      // "YES": job-accounting codes
    DWORD Booklet : 1;                // booklet
    DWORD : 2;
    DWORD DuplexStandard : 1;    // "STANDARD": duplex unit built in
    DWORD BuiltInHardDisk : 1;   // internal hard disk
    DWORD BuiltInRAMDisk : 1;    // internal RAM disk
    DWORD FixedPageOrder : 1;
    DWORD SharedDataBox : 1;   // shared data box
    DWORD : 1;
    DWORD VPDLNewVMB : 1;   // virtual mailboxes also with PDL 3
    DWORD : 1;
    DWORD PJLTIMEOUTSupport : 1;
    DWORD FrontPanelSupport : 1;   // front-panel message
    DWORD : 1;
    DWORD OEM_ID : 1;   // partner-brand model
    DWORD : 4;
};

struct PACKED MD_BASE_Flags2 {
    DWORD OEM_Res_ID : 5;              // partner-brand number
    DWORD ThreeDDataType : 4;          // model family
    DWORD ThreeDDataShortNumber : 4;   // model number while ExtGroupIDFlag is clear
    DWORD ColorCorrect : 1;
    DWORD ColorAdjust : 1;
    DWORD HideGDIMode : 1;
    DWORD StandardFeederCassette : 1;
    DWORD DevicePictureVariant : 1;   // device-picture highlight of cassettes 2 and 3
    DWORD : 1;
    DWORD A3_or_A4_Machine : 1;   // A3 machine (clear: A4 only)
    DWORD CategoryLS : 1;
    DWORD NoBarcode : 1;   // no barcode
    DWORD : 4;
    DWORD Color_UI_Type : 4;   // colour class 0 to 6
    DWORD : 1;
    DWORD NoVIR : 1;   // inverted: 1 = no image refinement
};

struct PACKED MD_BASE_Flags3 {
    DWORD HelpSupport : 1;           // help-file table (kind 20) in use
    DWORD NewDeviceSettingsUI : 1;   // default 1
    DWORD DuplexIsCass1 : 1;         // device-picture bit
    DWORD RasterModeDefault : 1;     // raster mode on by default
    DWORD NoVPDLCmd : 1;
    DWORD EnableGDIPCL5e : 2;   // 2: raster mode on by default
    DWORD Booklet2 : 1;         // second copy
    DWORD JobOffsetSupport : 1;
    DWORD DuplexUnitEmpty : 1;       // element present without value: two-sided printing by hand only
    DWORD DisableReverseOrder : 1;   // changes the face-up reverse-order rules
    DWORD DisableAdvMedia : 1;
    DWORD NoGutter_Settings : 1;         // inverted: 1 = element absent or off
    DWORD ContinuousToneDefaultOn : 1;   // "ON" is the starred item
    DWORD DisableAdvMediaType : 1;
    DWORD JobAccountCodeSupport : 1;
    DWORD SupportVACT : 1;   // older auto-configuration tool
    DWORD : 1;
    DWORD Rotate_Collate_f_or_w : 1;   // read by the settings-dependent option marking
    DWORD Custom_PCL5e : 1;
    DWORD New_PDLPrintArea : 1;   // default 1
    DWORD SysJapanese : 1;        // dmPrintQuality holds -4 to -1, no DM_YRESOLUTION
    DWORD MonochromeOnly : 1;     // bMonoConfigured of the setup applies
    DWORD Staple : 1;             // stapling (DC_STAPLE)
    DWORD ModelSetBDeviceConstraint : 1;
    DWORD Job_Retention_via_RAM_DISK : 1;   // stored jobs may lie on the RAM disk
    DWORD JobAccountCodeSupport2 : 1;
    DWORD : 1;
    DWORD PCLXLDuplexIssue : 1;           // default 1
    DWORD RotateCollate_Paper_Size : 1;   // rotate separation possible
    DWORD ExtGroupIDFlag : 1;             // the model number is ThreeDDataNumber, else ThreeDDataShortNumber
    DWORD CompatiblePrintArea : 1;
};

struct PACKED MD_BASE_Flags4 {
    DWORD JobAccounting : 1;   // job accounting and front-panel message offered
    DWORD VPDLBinaryFWSupport : 1;
    DWORD DisableReverseOrderFD : 1;
    DWORD LimitRC : 1;                 // rotate collate and binding only on Letter and A4
    DWORD ModelSetADefaults : 1;       // model set A: fixed defaults
    DWORD ModelSetBDefaults : 1;       // model set B: fixed defaults
    DWORD New_XLCommand : 1;           // default 1
    DWORD Custom_UI : 8;               // customer code
    DWORD TonerliteNotAvailable : 1;   // empty or "NOTAVAILABLE"
    DWORD VPDLLevel : 4;               // level of the "VPDL" language
    DWORD Resolution300Present : 1;    // a 300 dpi class exists
    DWORD DuplexStandard2 : 1;         // second copy
    DWORD New_Tonerlite : 1;           // new toner-saving scheme
    DWORD Staple_Count : 1;            // the model takes a staple count
    DWORD Default_BPP : 8;
};

struct PACKED MD_BASE_Flags5 {
    DWORD Model_Generation : 2;
    DWORD UncheckCollate : 1;
    DWORD CRESOutput : 1;
    DWORD : 1;
    DWORD Support2byteWP : 1;
    DWORD SupportOutputManagement : 1;   // default 1
    DWORD : 1;
    DWORD DisableMediaSource : 1;
    DWORD RC4_Security : 1;
    DWORD DuplexCompatible : 1;
    DWORD UnicodeOutput : 1;            // user names in UTF-8
    DWORD EMFcheckBox : 1;              // DC_EMF_COMPLIANT
    DWORD Print_text_as_black : 1;      // ON/OFF text: the starred word decides
    DWORD Print_graphic_as_black : 1;   // ON/OFF text: the starred word decides
    DWORD Advanced_Media : 1;
    DWORD UncheckAppIgnore : 1;   // application collate is not ignored by default
    DWORD : 1;
    DWORD Interstage : 1;             // red edition label in the About box (string 2003)
    DWORD CUST_FRN_MSG : 1;           // job user name from the registry
    DWORD Driver_Priority_Mode : 1;   // media type and paper source may both be specific
    DWORD Default_PDL : 1;
    DWORD : 1;
    DWORD UserLogin : 1;      // user login supported
    DWORD EMFcheckBox2 : 1;   // second copy
    DWORD QZLITE : 1;
    DWORD JPEGCompSupport : 1;
    DWORD Color_Type_ThreeD : 1;   // colour of the device picture
    DWORD OutputAPICmd : 1;
    DWORD SupportJobLog : 1;   // job user name = logged-on user
    DWORD CustomBox : 1;       // user-box model (clear: virtual-mailbox model)
    DWORD HBPSModel : 1;       // host-based model
};

struct PACKED MD_BASE_Flags6 {
    DWORD HidePoster : 1;   // no poster printing
    DWORD GrayOutMemory : 1;
    DWORD ColorReproductionNoList : 1;   // element present without items
    DWORD HidePanel40 : 1;
    DWORD SUltraFineSupport : 1;
    DWORD FAXMemStandard : 1;
    DWORD HBPS1bpp : 1;
    DWORD ReverseBooklet : 1;   // reverse booklet folder (bin 69)
    DWORD LongEdgeFeedSupport : 1;
    DWORD SkipBlankPage : 1;   // skip-blank-page flag of the setup
    DWORD PCLTonerlite : 1;
    DWORD Cie_Optimization : 1;
    DWORD Spool_and_Print : 1;
    DWORD VPDLNewVMB2 : 1;      // second copy
    DWORD NoGloss_Mode : 1;     // inverted: 1 = no gloss mode
    DWORD OEM_Toner_lite : 1;   // partner brands: string 21 is read as 50
    DWORD : 1;
    DWORD Feeding_Edge : 1;   // binding edge can be chosen
    DWORD DisableAdaptiveCompression : 1;
    DWORD IDTrkShowEmbedCount : 1;
    DWORD SupportVACT2 : 1;            // newer auto-configuration tool (vact2.exe)
    DWORD ColorReproductionMode : 1;   // the list has items
    DWORD Trapping : 1;                // colour trapping
    DWORD SupportSNMPSet : 1;          // SNMP settings option
    DWORD SupportNUPCount : 1;
    DWORD TonerliteLevels : 1;        // toner saving can be chosen
    DWORD Reroz_Irav : 1;             // hue values are written with their stored sign
    DWORD UnspecifiedMediaType : 1;   // an item is named "UNSPECIFIED"
    DWORD DisableRDYMSG : 1;
    DWORD Security_Watermark_Security_Package : 1;
    DWORD SupportHalfSpeedMode : 1;
    DWORD : 1;
};

struct PACKED MD_BASE_Flags7 {
    DWORD PaperSizeInfo : 1;
    DWORD SupportDP : 1;            // device-picture bit
    DWORD DefaultOverprintSW : 1;   // security package: overprint switch on
    DWORD DefSharedBoxOn : 1;
    DWORD SupportImageCompMode : 1;
    DWORD CMYK_Processing_or_Color_Conversion : 1;
    DWORD RemoveGlyphcode : 1;
    DWORD HidePublishing : 1;
    DWORD HideProEpi : 1;
    DWORD DriverFontsAbsent : 1;
    DWORD HideNativeDownload : 1;
    DWORD HidePDLDisplay : 1;
    DWORD Print_grays_with_black_toner : 1;
    DWORD Fold2 : 1;   // "2FOLD": bi-fold
    DWORD Fold3 : 1;   // "3FOLD": tri-fold
    DWORD SupportFullBleed : 1;
    DWORD Print_Completed_STM : 1;   // status monitor notifies when printed
    DWORD Support_ThinLine_Device : 1;
    DWORD Print_Completed_Email : 1;   // e-mail notification
    DWORD Index_tab_dividers : 1;
    DWORD Screen_Settings_New_Halftone : 1;   // screen modes
    DWORD Overprint : 1;                      // overprint options
    DWORD Envelope_Mode : 1;                  // envelope prompt
    DWORD SilentMode : 1;
    DWORD PrintSuspendEmail : 1;          // suspend mode
    DWORD ContinuousToneNotOffered : 1;   // 1 when the element is absent or offers neither ON nor OFF
    DWORD SSD8GB : 1;
    DWORD Chapter_page_insert : 1;
    DWORD SupportHalftoneScreen : 1;
    DWORD TwoColorDevice : 1;   // "2-COLOR"
    DWORD CheckCorrectFineLine : 1;
    DWORD Job_Storage_AlphaNumeric : 1;   // job ids of up to 32 letters and digits
};

struct PACKED MD_BASE_Flags8 {
    DWORD Moire_Prevention : 1;
    DWORD Group_Staple : 1;   // stapling does not force collation
    DWORD AI_Solution : 1;
    DWORD Gray_Compensation : 1;
    DWORD FoldZ : 1;           // "ZFOLD": Z-fold
    DWORD FoldHalfZ : 1;       // "HALFZFOLD": engineering fold
    DWORD Color_Balance : 1;   // colour balance option
    DWORD Sharpness : 1;
    DWORD New_Imaging : 1;
    DWORD Adjustment_Method : 1;
    DWORD Mono_mode_HT : 1;
    DWORD Fold_Prohibition : 1;   // booklet is switched off without a folder (option types 28, 46)
    DWORD SupportHashMode : 1;    // job-password models 62 to 65
    DWORD HideCorrectFineLine : 1;
    DWORD Dummies162 : 18;   // element N at bit N - 148
};

struct PACKED MD_BASE_Flags9 {
    DWORD Dummies180 : 20;   // element N at bit N - 180
    DWORD : 12;
};

struct PACKED MD_BASE {
    MD_RECORD Header;   // kind 1, index 0
    BYTE Reserved12[2];
    WORD DefNameID;             // no reader
    WORD DatabaseVersion;       // version of the model database
    SHORT DefPrinterSetup;      // no reader
    SHORT DefEntryCode;         // no reader
    SHORT DefMediaSize;         // record index of the default paper size (source and destination)
    SHORT DefMediaType;         // record index of the default media type
    SHORT DefMediaSource;       // record index of the default paper source
    SHORT DefOutputBin;         // record index of the default output bin
    WORD ResIndexDefault;       // index (kind 7) of the default resolution
    WORD ResIndexHighQua;       // index (kind 7) reported as dmPrintQuality -4 (DMRES_HIGH)
    WORD ResIndexProof;         // the same for -3 (DMRES_MEDIUM)
    WORD ResIndexDraft;         // the same for -2 (DMRES_LOW)
    WORD ResIndexCustom;        // the same for -1 (DMRES_DRAFT)
    WORD ResIndexFine;          // index (kind 7) for resolution code 0 (1200 dpi)
    WORD ResIndexFast;          // index for code 1 (600 dpi, fine)
    WORD ResIndex600;           // index for code 2 (600 dpi)
    WORD ResIndex300;           // index for code 3 (300 dpi)
    WORD RefResolutionX;        // reference dpi across
    WORD RefResolutionY;        // reference dpi down
    WORD MinRAMMemory;          // MB
    LONG ChromaRed[3];          // value x 10000
    LONG ChromaGreen[3];        // as above
    LONG ChromaBlue[3];         // as above
    LONG ChromaCyan[3];         // as above
    LONG ChromaMagenta[3];      // as above
    LONG ChromaYellow[3];       // as above
    LONG ChromaAlignWhite[3];   // as above
    LONG GammaRed;              // value x 10000
    LONG GammaGreen;            // value x 10000
    LONG GammaBlue;             // value x 10000
    LONG MagentaInCyan;         // value x 10000
    LONG YellowInCyan;          // value x 10000
    LONG CyanInMagenta;         // value x 10000
    LONG YellowInMagenta;       // value x 10000
    LONG CyanInYellow;          // value x 10000
    LONG MagentaInYellow;       // value x 10000
    WORD PDLCount;              // entries of PDLList
    WORD Max_Copy;              // most copies (DC_COPIES)
    WORD PCLXLVersion;
    DWORD SizeConstraint;       // no reader
    WORD QVStapleType;          // staple/punch class of the device
    WORD MaxPageInsert;         // no reader
    WORD RAMDiskSizeDeducted;   // MB
    union PACKED {
        DWORD dwFlags1;
        MD_BASE_Flags1 Flags1;
    };
    union PACKED {
        DWORD dwFlags2;
        MD_BASE_Flags2 Flags2;
    };
    union PACKED {
        DWORD dwFlags3;
        MD_BASE_Flags3 Flags3;
    };
    union PACKED {
        DWORD dwFlags4;
        MD_BASE_Flags4 Flags4;
    };
    union PACKED {
        DWORD dwFlags5;
        MD_BASE_Flags5 Flags5;
    };
    union PACKED {
        DWORD dwFlags6;
        MD_BASE_Flags6 Flags6;
    };
    union PACKED {
        DWORD dwFlags7;
        MD_BASE_Flags7 Flags7;
    };
    union PACKED {
        DWORD dwFlags8;
        MD_BASE_Flags8 Flags8;
    };
    union PACKED {
        DWORD dwFlags9;
        MD_BASE_Flags9 Flags9;
    };
    WORD Max_Sheet_Booklet;   // no reader
    WORD PrintSpeed;          // pages a minute (the number after "/" when there is one)
    WORD DuplexMPTray1;       // smallest width of custom paper for duplex, 1/100 mm
    WORD DuplexMPTray2;       // smallest length, 1/100 mm
    WORD DuplexMPTray3;       // largest width, 1/100 mm
    WORD DuplexMPTray4;       // largest length, 1/100 mm
    char DateTag[4];          // the bytes 44 41 54 45 ("DATE")
    DWORD DateStamp;          // u16 0x0802 at 242, u16 0x2013 at 244 (as one u32: 0x20130802)
    WORD StorageKind;
    WORD JobAccountCodeCount;   // most records of the stored manage list
    WORD ThreeDDataNumber;      // model number
    WORD Custom_Dev_Option;     // default installed-option mask
    WORD RAM_Default_Size;      // MB
    WORD DefaultPDLID;          // PDL id
    WORD ExtUserLogin;
    WORD SpoolerVerMajor;     // no reader
    WORD SpoolerVerMinor;     // no reader
    WORD SWMKBaseDensity;     // no reader
    WORD SWMKShadingMethod;   // flag value as a whole word
    WORD SWMKTextContrast;    // 1 to 9 = default contrast level + 1 of the security watermark
    WORD EnableRCSizeLower;
    WORD EnableRCSizeUpper;   // the same, bit n = paper index 16 + n
    BYTE Reserved274[2];
    WORD IDTrkThresholdVal;               // no reader
    WORD Select_ThreeD_Color;             // colour of the device picture
    WORD TrappingDefault;                 // position, from 0, of the item marked "*"
    WORD StatusMonitorType;               // 0 none
    WORD SWMKBaseDensityCyan;             // no reader
    WORD SWMKBaseDensityMagenta;          // no reader
    WORD JobNameSize;                     // longest job name
    WORD FAXCapability;                   // no reader
    WORD ColorReproductionCustomTables;   // number of custom colour tables
    WORD OutputToPDF;
    WORD TonerliteMaxLevel;   // highest toner-saving level
    WORD UserLoginDomains;    // longest login ID of a multi-domain model
    WORD Max_Sheet_Fold;      // no reader
    WORD Max_Staple_Count;
    WORD Time_Out_STM;                    // seconds
    WORD PrintBoxNum;                     // no reader
    WORD NewResolutionGroupID;            // resolution group 0 to 6
    WORD TrayA_to_Mailbox;                // no reader
    WORD JPUserLogin;                     // not 0: CJK characters allowed in login IDs
    WORD LineThinningDefault;             // no reader
    WORD Job_Storage_AlphaNumericValue;   // number copy of the flag
    WORD EnergyStarV3;                    // not 0: two-sided default rules apply
    WORD ExtDummy[59];                    // element N at index N - 41
};
static_assert(sizeof(MD_BASE) == 438 && offsetof(MD_BASE, Header) == 0 && offsetof(MD_BASE, Reserved12) == 12);
static_assert(offsetof(MD_BASE, DefNameID) == 14 && offsetof(MD_BASE, DatabaseVersion) == 16 && offsetof(MD_BASE, DefPrinterSetup) == 18);
static_assert(offsetof(MD_BASE, DefEntryCode) == 20 && offsetof(MD_BASE, DefMediaSize) == 22 && offsetof(MD_BASE, DefMediaType) == 24);
static_assert(offsetof(MD_BASE, DefMediaSource) == 26 && offsetof(MD_BASE, DefOutputBin) == 28);
static_assert(offsetof(MD_BASE, ResIndexDefault) == 30 && offsetof(MD_BASE, ResIndexHighQua) == 32);
static_assert(offsetof(MD_BASE, ResIndexProof) == 34 && offsetof(MD_BASE, ResIndexDraft) == 36);
static_assert(offsetof(MD_BASE, ResIndexCustom) == 38 && offsetof(MD_BASE, ResIndexFine) == 40 && offsetof(MD_BASE, ResIndexFast) == 42);
static_assert(offsetof(MD_BASE, ResIndex600) == 44 && offsetof(MD_BASE, ResIndex300) == 46 && offsetof(MD_BASE, RefResolutionX) == 48);
static_assert(offsetof(MD_BASE, RefResolutionY) == 50 && offsetof(MD_BASE, MinRAMMemory) == 52 && offsetof(MD_BASE, ChromaRed) == 54);
static_assert(offsetof(MD_BASE, ChromaGreen) == 66 && offsetof(MD_BASE, ChromaBlue) == 78 && offsetof(MD_BASE, ChromaCyan) == 90);
static_assert(offsetof(MD_BASE, ChromaMagenta) == 102 && offsetof(MD_BASE, ChromaYellow) == 114);
static_assert(offsetof(MD_BASE, ChromaAlignWhite) == 126 && offsetof(MD_BASE, GammaRed) == 138 && offsetof(MD_BASE, GammaGreen) == 142);
static_assert(offsetof(MD_BASE, GammaBlue) == 146 && offsetof(MD_BASE, MagentaInCyan) == 150 && offsetof(MD_BASE, YellowInCyan) == 154);
static_assert(offsetof(MD_BASE, CyanInMagenta) == 158 && offsetof(MD_BASE, YellowInMagenta) == 162);
static_assert(offsetof(MD_BASE, CyanInYellow) == 166 && offsetof(MD_BASE, MagentaInYellow) == 170 && offsetof(MD_BASE, PDLCount) == 174);
static_assert(offsetof(MD_BASE, Max_Copy) == 176 && offsetof(MD_BASE, PCLXLVersion) == 178 && offsetof(MD_BASE, SizeConstraint) == 180);
static_assert(offsetof(MD_BASE, QVStapleType) == 184 && offsetof(MD_BASE, MaxPageInsert) == 186);
static_assert(offsetof(MD_BASE, RAMDiskSizeDeducted) == 188 && offsetof(MD_BASE, dwFlags1) == 190 && offsetof(MD_BASE, dwFlags2) == 194);
static_assert(offsetof(MD_BASE, dwFlags3) == 198 && offsetof(MD_BASE, dwFlags4) == 202 && offsetof(MD_BASE, dwFlags5) == 206);
static_assert(offsetof(MD_BASE, dwFlags6) == 210 && offsetof(MD_BASE, dwFlags7) == 214 && offsetof(MD_BASE, dwFlags8) == 218);
static_assert(offsetof(MD_BASE, dwFlags9) == 222 && offsetof(MD_BASE, Max_Sheet_Booklet) == 226 && offsetof(MD_BASE, PrintSpeed) == 228);
static_assert(offsetof(MD_BASE, DuplexMPTray1) == 230 && offsetof(MD_BASE, DuplexMPTray2) == 232);
static_assert(offsetof(MD_BASE, DuplexMPTray3) == 234 && offsetof(MD_BASE, DuplexMPTray4) == 236 && offsetof(MD_BASE, DateTag) == 238);
static_assert(offsetof(MD_BASE, DateStamp) == 242 && offsetof(MD_BASE, StorageKind) == 246);
static_assert(offsetof(MD_BASE, JobAccountCodeCount) == 248 && offsetof(MD_BASE, ThreeDDataNumber) == 250);
static_assert(offsetof(MD_BASE, Custom_Dev_Option) == 252 && offsetof(MD_BASE, RAM_Default_Size) == 254);
static_assert(offsetof(MD_BASE, DefaultPDLID) == 256 && offsetof(MD_BASE, ExtUserLogin) == 258);
static_assert(offsetof(MD_BASE, SpoolerVerMajor) == 260 && offsetof(MD_BASE, SpoolerVerMinor) == 262);
static_assert(offsetof(MD_BASE, SWMKBaseDensity) == 264 && offsetof(MD_BASE, SWMKShadingMethod) == 266);
static_assert(offsetof(MD_BASE, SWMKTextContrast) == 268 && offsetof(MD_BASE, EnableRCSizeLower) == 270);
static_assert(offsetof(MD_BASE, EnableRCSizeUpper) == 272 && offsetof(MD_BASE, Reserved274) == 274);
static_assert(offsetof(MD_BASE, IDTrkThresholdVal) == 276 && offsetof(MD_BASE, Select_ThreeD_Color) == 278);
static_assert(offsetof(MD_BASE, TrappingDefault) == 280 && offsetof(MD_BASE, StatusMonitorType) == 282);
static_assert(offsetof(MD_BASE, SWMKBaseDensityCyan) == 284 && offsetof(MD_BASE, SWMKBaseDensityMagenta) == 286);
static_assert(offsetof(MD_BASE, JobNameSize) == 288 && offsetof(MD_BASE, FAXCapability) == 290);
static_assert(offsetof(MD_BASE, ColorReproductionCustomTables) == 292 && offsetof(MD_BASE, OutputToPDF) == 294);
static_assert(offsetof(MD_BASE, TonerliteMaxLevel) == 296 && offsetof(MD_BASE, UserLoginDomains) == 298);
static_assert(offsetof(MD_BASE, Max_Sheet_Fold) == 300 && offsetof(MD_BASE, Max_Staple_Count) == 302);
static_assert(offsetof(MD_BASE, Time_Out_STM) == 304 && offsetof(MD_BASE, PrintBoxNum) == 306);
static_assert(offsetof(MD_BASE, NewResolutionGroupID) == 308 && offsetof(MD_BASE, TrayA_to_Mailbox) == 310);
static_assert(offsetof(MD_BASE, JPUserLogin) == 312 && offsetof(MD_BASE, LineThinningDefault) == 314);
static_assert(offsetof(MD_BASE, Job_Storage_AlphaNumericValue) == 316 && offsetof(MD_BASE, EnergyStarV3) == 318);
static_assert(offsetof(MD_BASE, ExtDummy) == 320);

struct PACKED MD_DEVICEOPTION {
    MD_RECORD Header;
    WORD Description;    // option type
    WORD StringID;       // string id of its name
    WORD Path;           // 1 input, 2 output, 3 internal
    DWORD Confliction;   // bit n: excludes option n
    DWORD Requirement;   // bit n: needs option n
};
static_assert(sizeof(MD_DEVICEOPTION) == 26 && offsetof(MD_DEVICEOPTION, Header) == 0 && offsetof(MD_DEVICEOPTION, Description) == 12);
static_assert(offsetof(MD_DEVICEOPTION, StringID) == 14 && offsetof(MD_DEVICEOPTION, Path) == 16);
static_assert(offsetof(MD_DEVICEOPTION, Confliction) == 18 && offsetof(MD_DEVICEOPTION, Requirement) == 22);

struct PACKED MD_PAPERSIZE {
    MD_RECORD Header;
    WORD StringID;      // string id of its name
    WORD Description;   // no reader
    WORD ValueID;       // paper id = dmPaperSize
    DWORD BitMapID;     // no reader
    WORD Attribute;     // bit 0: no booklet on this paper (models with Booklet2)
    WORD PageSizeWidth;
    WORD PageSizeLength;
    WORD PageOffsetPortX;
    WORD PageOffsetPortY;
    WORD PrintablePortWidth;    // portrait printable width, dots at the reference resolution
    WORD PrintablePortLength;   // portrait printable length, dots
    WORD PageOffsetLandX;       // landscape, as 28
    WORD PageOffsetLandY;       // landscape, as 30
    WORD PrintableLandWidth;    // landscape printable width, dots
    WORD PrintableLandLength;   // landscape printable length, dots
    BYTE Staple;                // 1 = may be stapled
    BYTE Duplex;                // 1 = two-sided and booklet allowed
    WORD Punch;                 // punch allowance 0 to 4
    WORD Fold;                  // no reader
    WORD FoldZ;                 // no reader
    WORD ZFold;                 // no reader
    WORD ZPunch;                // punch allowance with engineering fold
    BYTE ZStaple;               // 1 = may be stapled with engineering fold
    BYTE Reserved57;
    WORD SEPunch;   // no reader
};
static_assert(sizeof(MD_PAPERSIZE) == 60 && offsetof(MD_PAPERSIZE, Header) == 0 && offsetof(MD_PAPERSIZE, StringID) == 12);
static_assert(offsetof(MD_PAPERSIZE, Description) == 14 && offsetof(MD_PAPERSIZE, ValueID) == 16);
static_assert(offsetof(MD_PAPERSIZE, BitMapID) == 18 && offsetof(MD_PAPERSIZE, Attribute) == 22);
static_assert(offsetof(MD_PAPERSIZE, PageSizeWidth) == 24 && offsetof(MD_PAPERSIZE, PageSizeLength) == 26);
static_assert(offsetof(MD_PAPERSIZE, PageOffsetPortX) == 28 && offsetof(MD_PAPERSIZE, PageOffsetPortY) == 30);
static_assert(offsetof(MD_PAPERSIZE, PrintablePortWidth) == 32 && offsetof(MD_PAPERSIZE, PrintablePortLength) == 34);
static_assert(offsetof(MD_PAPERSIZE, PageOffsetLandX) == 36 && offsetof(MD_PAPERSIZE, PageOffsetLandY) == 38);
static_assert(offsetof(MD_PAPERSIZE, PrintableLandWidth) == 40 && offsetof(MD_PAPERSIZE, PrintableLandLength) == 42);
static_assert(offsetof(MD_PAPERSIZE, Staple) == 44 && offsetof(MD_PAPERSIZE, Duplex) == 45 && offsetof(MD_PAPERSIZE, Punch) == 46);
static_assert(offsetof(MD_PAPERSIZE, Fold) == 48 && offsetof(MD_PAPERSIZE, FoldZ) == 50 && offsetof(MD_PAPERSIZE, ZFold) == 52);
static_assert(offsetof(MD_PAPERSIZE, ZPunch) == 54 && offsetof(MD_PAPERSIZE, ZStaple) == 56 && offsetof(MD_PAPERSIZE, Reserved57) == 57);
static_assert(offsetof(MD_PAPERSIZE, SEPunch) == 58);

struct PACKED MD_MEDIATYPE {
    MD_RECORD Header;
    WORD StringID;
    WORD ValueID;   // media type id = dmMediaType
    BYTE Staple;    // 1 = may be stapled
    BYTE Duplex;    // 1 = two-sided allowed
    BYTE Punch;     // 1 = may be punched
    BYTE Reserved19;
    WORD Fold;      // no reader
    WORD FoldZ;     // no reader
    WORD ZFold;     // no reader
    BYTE ZPunch;    // 1 = may be punched with a fold unit
    BYTE ZStaple;   // no reader
};
static_assert(sizeof(MD_MEDIATYPE) == 28 && offsetof(MD_MEDIATYPE, Header) == 0 && offsetof(MD_MEDIATYPE, StringID) == 12);
static_assert(offsetof(MD_MEDIATYPE, ValueID) == 14 && offsetof(MD_MEDIATYPE, Staple) == 16 && offsetof(MD_MEDIATYPE, Duplex) == 17);
static_assert(offsetof(MD_MEDIATYPE, Punch) == 18 && offsetof(MD_MEDIATYPE, Reserved19) == 19 && offsetof(MD_MEDIATYPE, Fold) == 20);
static_assert(offsetof(MD_MEDIATYPE, FoldZ) == 22 && offsetof(MD_MEDIATYPE, ZFold) == 24 && offsetof(MD_MEDIATYPE, ZPunch) == 26);
static_assert(offsetof(MD_MEDIATYPE, ZStaple) == 27);

struct PACKED MD_PAPERSOURCE {
    MD_RECORD Header;
    WORD StringID;   // string id of its name
    WORD ValueID;    // source id = dmDefaultSource
    ULONGLONG MediaSize;
    DWORD MediaType;   // bit n: takes media type n
    DWORD MediaFeed;   // handed to plug-ins unread
    WORD MaxPageSizeLength;
    WORD MinPageSizeLength;   // smallest custom length
    WORD MaxPageSizeWidth;    // largest custom width
    WORD MinPageSizeWidth;    // smallest custom width
    BYTE CustomPaper;         // 1 = takes custom sizes
    BYTE CustomEnvelope;      // 1 = takes custom envelopes
    BYTE EnvSizeSupport;      // handed to plug-ins unread
    BYTE StdSizeSupport;      // handed to plug-ins unread
    BYTE Duplex;              // 1 = two-sided from this source
    BYTE Staple;              // 1 = stapling from this source
};
static_assert(sizeof(MD_PAPERSOURCE) == 46 && offsetof(MD_PAPERSOURCE, Header) == 0 && offsetof(MD_PAPERSOURCE, StringID) == 12);
static_assert(offsetof(MD_PAPERSOURCE, ValueID) == 14 && offsetof(MD_PAPERSOURCE, MediaSize) == 16);
static_assert(offsetof(MD_PAPERSOURCE, MediaType) == 24 && offsetof(MD_PAPERSOURCE, MediaFeed) == 28);
static_assert(offsetof(MD_PAPERSOURCE, MaxPageSizeLength) == 32 && offsetof(MD_PAPERSOURCE, MinPageSizeLength) == 34);
static_assert(offsetof(MD_PAPERSOURCE, MaxPageSizeWidth) == 36 && offsetof(MD_PAPERSOURCE, MinPageSizeWidth) == 38);
static_assert(offsetof(MD_PAPERSOURCE, CustomPaper) == 40 && offsetof(MD_PAPERSOURCE, CustomEnvelope) == 41);
static_assert(offsetof(MD_PAPERSOURCE, EnvSizeSupport) == 42 && offsetof(MD_PAPERSOURCE, StdSizeSupport) == 43);
static_assert(offsetof(MD_PAPERSOURCE, Duplex) == 44 && offsetof(MD_PAPERSOURCE, Staple) == 45);

struct PACKED MD_OUTPUTBIN {
    MD_RECORD Header;
    WORD StringID;    // string id of its name
    WORD ValueID;     // output-bin id
    WORD Finisher;    // index of its finishing record (kind 16)
    WORD Direction;   // 1, 4, 5 face down
    BYTE Sorter;
    BYTE Reserved21;
    WORD Mailbox;   // not 0 = mailbox bin
};
static_assert(sizeof(MD_OUTPUTBIN) == 24 && offsetof(MD_OUTPUTBIN, Header) == 0 && offsetof(MD_OUTPUTBIN, StringID) == 12);
static_assert(offsetof(MD_OUTPUTBIN, ValueID) == 14 && offsetof(MD_OUTPUTBIN, Finisher) == 16 && offsetof(MD_OUTPUTBIN, Direction) == 18);
static_assert(offsetof(MD_OUTPUTBIN, Sorter) == 20 && offsetof(MD_OUTPUTBIN, Reserved21) == 21 && offsetof(MD_OUTPUTBIN, Mailbox) == 22);

struct PACKED MD_RESOLUTION {
    MD_RECORD Header;
    WORD StringID;
    WORD ResolutionX;         // dpi across
    WORD ResolutionY;         // dpi down
    WORD DitherCOThresh;      // default 65535
    WORD DitherDOThresh;      // default 65535
    WORD DitherCOTransfer;    // default 65535
    WORD DitherDOTransfer;    // default 65535
    WORD ErrorDiffTransfer;   // default 65535
    BYTE ColorFormat;         // 2 colour model, 1 monochrome (text file: its key, default 1)
    BYTE Reserved29;
};
static_assert(sizeof(MD_RESOLUTION) == 30 && offsetof(MD_RESOLUTION, Header) == 0 && offsetof(MD_RESOLUTION, StringID) == 12);
static_assert(offsetof(MD_RESOLUTION, ResolutionX) == 14 && offsetof(MD_RESOLUTION, ResolutionY) == 16);
static_assert(offsetof(MD_RESOLUTION, DitherCOThresh) == 18 && offsetof(MD_RESOLUTION, DitherDOThresh) == 20);
static_assert(offsetof(MD_RESOLUTION, DitherCOTransfer) == 22 && offsetof(MD_RESOLUTION, DitherDOTransfer) == 24);
static_assert(offsetof(MD_RESOLUTION, ErrorDiffTransfer) == 26 && offsetof(MD_RESOLUTION, ColorFormat) == 28);
static_assert(offsetof(MD_RESOLUTION, Reserved29) == 29);

struct PACKED MD_ENTRYCODE {
    MD_RECORD Header;
    DWORD OptionMask;
    DWORD InputEntryCode;    // bit n: paper source n installed
    DWORD OutputEntryCode;   // bit n: output bin n installed
};
static_assert(sizeof(MD_ENTRYCODE) == 24 && offsetof(MD_ENTRYCODE, Header) == 0 && offsetof(MD_ENTRYCODE, OptionMask) == 12);
static_assert(offsetof(MD_ENTRYCODE, InputEntryCode) == 16 && offsetof(MD_ENTRYCODE, OutputEntryCode) == 20);

struct PACKED MD_FINISHING {
    MD_RECORD Header;
    BYTE Sort;            // 0/1
    BYTE Staple;          // 1 = staples
    BYTE Collate;         // 0/1
    BYTE BulkMailbox;     // 0/1
    WORD Punch;           // punch unit 0 to 4
    BYTE Offset;          // 1 = offsets jobs
    BYTE BookletStitch;   // 1 = booklet (saddle) stitcher
    WORD Direction;       // 2 = face up
    DWORD MediaSize_FD;   // no reader
    DWORD MediaSize_FU;   // no reader
    BYTE StapleCount;     // 1 = staple capacities given, staple count taken
    BYTE Reserved31;
    WORD MAXStapleA;   // sheets on A4, B5, Letter
    WORD MAXStapleB;   // sheets on other papers
};
static_assert(sizeof(MD_FINISHING) == 36 && offsetof(MD_FINISHING, Header) == 0 && offsetof(MD_FINISHING, Sort) == 12);
static_assert(offsetof(MD_FINISHING, Staple) == 13 && offsetof(MD_FINISHING, Collate) == 14 && offsetof(MD_FINISHING, BulkMailbox) == 15);
static_assert(offsetof(MD_FINISHING, Punch) == 16 && offsetof(MD_FINISHING, Offset) == 18 && offsetof(MD_FINISHING, BookletStitch) == 19);
static_assert(offsetof(MD_FINISHING, Direction) == 20 && offsetof(MD_FINISHING, MediaSize_FD) == 22);
static_assert(offsetof(MD_FINISHING, MediaSize_FU) == 26 && offsetof(MD_FINISHING, StapleCount) == 30);
static_assert(offsetof(MD_FINISHING, Reserved31) == 31 && offsetof(MD_FINISHING, MAXStapleA) == 32);
static_assert(offsetof(MD_FINISHING, MAXStapleB) == 34);

struct PACKED MD_MAILBOX {
    MD_RECORD Header;
    WORD StringID;   // string id of its name
    WORD ValueID;
};
static_assert(sizeof(MD_MAILBOX) == 16 && offsetof(MD_MAILBOX, Header) == 0 && offsetof(MD_MAILBOX, StringID) == 12);
static_assert(offsetof(MD_MAILBOX, ValueID) == 14);

struct PACKED MD_OPTIONTABLE {
    MD_RECORD Header;
    WORD Value;         // no reader
    BYTE Entries[56];   // 7 entries {u32, u16, u16}
};
static_assert(sizeof(MD_OPTIONTABLE) == 70 && offsetof(MD_OPTIONTABLE, Header) == 0 && offsetof(MD_OPTIONTABLE, Value) == 12);
static_assert(offsetof(MD_OPTIONTABLE, Entries) == 14);

struct PACKED MD_PDLRESOLUTION {
    MD_RECORD Header;
    WORD PDLID;         // PDL id
    WORD NumRes;        // entries used in RangeRes (at most 8)
    WORD RangeRes[8];   // resolution codes offered
    WORD MaskPrintQua;
    WORD MaskRes;         // bit n: resolution code n offered
    WORD DefPrintQua;     // default quality mode
    WORD DefResHighQua;   // resolution code of mode 0
    WORD DefResProof;     // resolution code of mode 1
    WORD DefResDraft;     // resolution code of mode 2
    WORD DefResCustom;    // resolution code of mode 3
};
static_assert(sizeof(MD_PDLRESOLUTION) == 46 && offsetof(MD_PDLRESOLUTION, Header) == 0 && offsetof(MD_PDLRESOLUTION, PDLID) == 12);
static_assert(offsetof(MD_PDLRESOLUTION, NumRes) == 14 && offsetof(MD_PDLRESOLUTION, RangeRes) == 16);
static_assert(offsetof(MD_PDLRESOLUTION, MaskPrintQua) == 32 && offsetof(MD_PDLRESOLUTION, MaskRes) == 34);
static_assert(offsetof(MD_PDLRESOLUTION, DefPrintQua) == 36 && offsetof(MD_PDLRESOLUTION, DefResHighQua) == 38);
static_assert(offsetof(MD_PDLRESOLUTION, DefResProof) == 40 && offsetof(MD_PDLRESOLUTION, DefResDraft) == 42);
static_assert(offsetof(MD_PDLRESOLUTION, DefResCustom) == 44);

struct PACKED MD_HELPFILE {
    MD_RECORD Header;
    WCHAR FileName[32];   // help file name, UTF-16, 32 units, terminated only when shorter
    WORD LocaleID;        // LCID of the file
};
static_assert(sizeof(MD_HELPFILE) == 78 && offsetof(MD_HELPFILE, Header) == 0 && offsetof(MD_HELPFILE, FileName) == 12);
static_assert(offsetof(MD_HELPFILE, LocaleID) == 76);

struct PACKED MD_PAPERAREA {
    MD_RECORD Header;
    WORD PDLID;     // PDLList[k]
    WORD ValueID;   // paper id
    WORD PageOffsetPortX;
    WORD PageOffsetPortY;
    WORD PrintablePortWidth;    // dots
    WORD PrintablePortLength;   // dots
    WORD PageOffsetLandX;
    WORD PageOffsetLandY;
    WORD PrintableLandWidth;    // dots
    WORD PrintableLandLength;   // dots
};
static_assert(sizeof(MD_PAPERAREA) == 32 && offsetof(MD_PAPERAREA, Header) == 0 && offsetof(MD_PAPERAREA, PDLID) == 12);
static_assert(offsetof(MD_PAPERAREA, ValueID) == 14 && offsetof(MD_PAPERAREA, PageOffsetPortX) == 16);
static_assert(offsetof(MD_PAPERAREA, PageOffsetPortY) == 18 && offsetof(MD_PAPERAREA, PrintablePortWidth) == 20);
static_assert(offsetof(MD_PAPERAREA, PrintablePortLength) == 22 && offsetof(MD_PAPERAREA, PageOffsetLandX) == 24);
static_assert(offsetof(MD_PAPERAREA, PageOffsetLandY) == 26 && offsetof(MD_PAPERAREA, PrintableLandWidth) == 28);
static_assert(offsetof(MD_PAPERAREA, PrintableLandLength) == 30);

struct PACKED MD_STRINGTABLE {
    MD_RECORD Header;
    WORD Value;        // no reader
    WORD EntryCount;   // number of MD_TEXTENTRY that follow
};
static_assert(sizeof(MD_STRINGTABLE) == 16 && offsetof(MD_STRINGTABLE, Header) == 0 && offsetof(MD_STRINGTABLE, Value) == 12);
static_assert(offsetof(MD_STRINGTABLE, EntryCount) == 14);

struct PACKED MD_DRIVERFONT {
    MD_RECORD Header;
    WORD EntryCount;   // number of MD_TEXTENTRY that follow
};
static_assert(sizeof(MD_DRIVERFONT) == 14 && offsetof(MD_DRIVERFONT, Header) == 0 && offsetof(MD_DRIVERFONT, EntryCount) == 12);

struct PACKED MD_TEXTENTRY {
    WORD Number;    // string id
    DWORD Offset;   // text, counted from the record's start
};
static_assert(sizeof(MD_TEXTENTRY) == 6 && offsetof(MD_TEXTENTRY, Number) == 0 && offsetof(MD_TEXTENTRY, Offset) == 2);

struct PACKED MD_BINARYTABLE {
    MD_RECORD Header;
    DWORD Columns;       // "SizeXY" 1st, default 1
    DWORD Rows;          // "SizeXY" 2nd, default 1
    WORD ByteSize;       // 1, 2 or 4
    DWORD UsedEntries;   // at most Columns x Rows
    DWORD DataSize;      // ByteSize x Columns x Rows, in 64 bits when computed
};
static_assert(sizeof(MD_BINARYTABLE) == 30 && offsetof(MD_BINARYTABLE, Header) == 0 && offsetof(MD_BINARYTABLE, Columns) == 12);
static_assert(offsetof(MD_BINARYTABLE, Rows) == 16 && offsetof(MD_BINARYTABLE, ByteSize) == 20);
static_assert(offsetof(MD_BINARYTABLE, UsedEntries) == 22 && offsetof(MD_BINARYTABLE, DataSize) == 26);

struct PACKED MD_PDLCOMMAND {
    MD_RECORD Header;
    WORD PdlID;
    WORD TypeID;
    WORD CommandCount;   // number of MD_COMMANDENTRY that follow
};
static_assert(sizeof(MD_PDLCOMMAND) == 18 && offsetof(MD_PDLCOMMAND, Header) == 0 && offsetof(MD_PDLCOMMAND, PdlID) == 12);
static_assert(offsetof(MD_PDLCOMMAND, TypeID) == 14 && offsetof(MD_PDLCOMMAND, CommandCount) == 16);

struct PACKED MD_COMMANDENTRY {
    LONG CommandID;
    DWORD Value;   // a number, or with MD_COMMAND_IS_TEXT the offset of an 8-bit text from the record's start
};
inline constexpr DWORD MD_COMMAND_IS_TEXT = 0x80000000;
static_assert(sizeof(MD_COMMANDENTRY) == 8 && offsetof(MD_COMMANDENTRY, CommandID) == 0 && offsetof(MD_COMMANDENTRY, Value) == 4);

struct PACKED MD_COMMANDORDER {
    MD_RECORD Header;
    WORD EntryCount;   // number of WORDs that follow: bits 0-14 number, bit 15 flag
};
static_assert(sizeof(MD_COMMANDORDER) == 14 && offsetof(MD_COMMANDORDER, Header) == 0 && offsetof(MD_COMMANDORDER, EntryCount) == 12);

struct PACKED MD_MEMORY {
    MD_RECORD Header;
    WORD SizeCount;   // number of WORDs that follow: MB, ascending
};
static_assert(sizeof(MD_MEMORY) == 14 && offsetof(MD_MEMORY, Header) == 0 && offsetof(MD_MEMORY, SizeCount) == 12);

struct PACKED MD_WORD {   // the entries of such lists
    WORD Value;
};
