// The driver's private area behind the public device mode: a chain of blocks, each opened by a PD_HEADER.
// Members may lie at any address: read and write them by name, copy texts with memcpy.
#pragma once
#include <iterator>
#include <vector>
#include "platform/base.h"

inline constexpr DWORD PD_SIGNATURE = 0x5A715064;        // "ZqPd", first character in the top byte
inline constexpr WORD PD_VERSION = 351;                  // of every block made now
inline constexpr WORD PD_FIRST_READABLE_VERSION = 284;   // nothing is taken over from older blocks
inline constexpr WORD PD_FIRST_TRUETYPE_MARK = 327;      // has bTrueTypeAdjusted
inline constexpr WORD PD_FIRST_CURRENT_LAYOUT = 347;     // members of PD_MAIN lie where they do now
inline constexpr WORD PD_AREA_SIZE = 10172;              // private area of a current device mode
inline constexpr DWORD DEVMODEW_FULL_SIZE = sizeof(DEVMODEW) + PD_AREA_SIZE;

enum PrivateBlockId : WORD {
    PD_ID_MAIN = 1,
    PD_ID_PDLSETTING = 1001,
    PD_ID_PROEPI = 10000,
    PD_ID_WATERMARK = 20000,
    PD_ID_PAPERFORM = 40000,   // carried whole, never made here
    PD_ID_PRINTFORMAT = 50000,
    PD_ID_SECUREWATERMARK = 60000,
    PD_ID_PLUGIN = 60001,   // sub id: the user plug-in's number
    PD_ID_SECURITYPACKAGE = 60003,
    PD_ID_TABINSERT = 60004,
};

struct PACKED PD_HEADER {
    DWORD dwSignature;   // ZqPd with the first character in the top byte: 0x5A715064
    WORD wMainID;        // block id
    WORD wSubID;
    WORD wVersion;   // 351 in every block made now
    WORD wReserved;
    DWORD dwSize;   // whole block in bytes, header included
};
static_assert(sizeof(PD_HEADER) == 16 && offsetof(PD_HEADER, dwSignature) == 0 && offsetof(PD_HEADER, wMainID) == 4);
static_assert(offsetof(PD_HEADER, wSubID) == 6 && offsetof(PD_HEADER, wVersion) == 8 && offsetof(PD_HEADER, dwSize) == 12);

struct PACKED PAPER_AREA {
    WORD wPageWidth;
    WORD wPageLength;
    WORD wOffsetPortX;
    WORD wOffsetPortY;
    WORD wPrintablePortX;   // PrintablePort, dots at the reference resolution
    WORD wPrintablePortY;
    WORD wOffsetLandX;
    WORD wOffsetLandY;
    WORD wPrintableLandX;   // PrintableLand, dots
    WORD wPrintableLandY;
};
static_assert(sizeof(PAPER_AREA) == 20 && offsetof(PAPER_AREA, wPageWidth) == 0 && offsetof(PAPER_AREA, wPageLength) == 2);
static_assert(offsetof(PAPER_AREA, wOffsetPortX) == 4 && offsetof(PAPER_AREA, wOffsetPortY) == 6);
static_assert(offsetof(PAPER_AREA, wPrintablePortX) == 8 && offsetof(PAPER_AREA, wPrintablePortY) == 10);
static_assert(offsetof(PAPER_AREA, wOffsetLandX) == 12 && offsetof(PAPER_AREA, wOffsetLandY) == 14);
static_assert(offsetof(PAPER_AREA, wPrintableLandX) == 16 && offsetof(PAPER_AREA, wPrintableLandY) == 18);

struct PACKED COLOR_ADJUST_GROUP {
    DWORD dwValue;   // basic 0
    FLOAT fValue[12];
};
static_assert(sizeof(COLOR_ADJUST_GROUP) == 52 && offsetof(COLOR_ADJUST_GROUP, dwValue) == 0);
static_assert(offsetof(COLOR_ADJUST_GROUP, fValue) == 4);

struct PACKED CARBON_COPY_ENTRY {
    DWORD dwUsed;     // non-zero: entry in use
    DWORD dwValue1;   // stored as given
    DWORD dwValue2;   // stored as given
};
static_assert(sizeof(CARBON_COPY_ENTRY) == 12 && offsetof(CARBON_COPY_ENTRY, dwUsed) == 0 && offsetof(CARBON_COPY_ENTRY, dwValue1) == 4);
static_assert(offsetof(CARBON_COPY_ENTRY, dwValue2) == 8);

struct PACKED SECOND_COPY_ENTRY {
    WCHAR wszName[41];   // text, at most 40 characters + NUL
    WORD wValue[5];      // stored as given
};
static_assert(sizeof(SECOND_COPY_ENTRY) == 92 && offsetof(SECOND_COPY_ENTRY, wszName) == 0 && offsetof(SECOND_COPY_ENTRY, wValue) == 82);

struct PACKED QVPM_AREA_Force {
    DWORD bRestrictPrint : 1;   // printing forbidden
    DWORD bForceMono : 1;
    DWORD bForcePrintSize : 1;
    DWORD bForceNup : 1;
    DWORD bForceQuickPrint : 1;
    DWORD bForceTonerlite : 1;
    DWORD bForceDuplex : 1;
    DWORD bOutlook : 1;              // mail-program rule
    DWORD bRestrictCarbonCopy : 1;   // no carbon copies
    DWORD : 23;
};

struct PACKED QVPM_AREA_Changed {
    DWORD bMono : 1;
    DWORD bTonerlite : 1;
    DWORD bDuplex : 1;
    DWORD bPrintSize : 1;
    DWORD bOutlook : 1;
    DWORD bNup : 1;
    DWORD bCarbonCopy : 1;
    DWORD bJobStorage : 1;
    DWORD bSecondCarbonCopy : 1;
    DWORD : 23;
};

struct PACKED QVPM_AREA {
    WCHAR wszUsernameQvpm[322];   // user name, 321 characters + NUL
    BYTE abData[130];             // job credential, UTF-16 text zero-filled, copied byte for byte
    BYTE abReserved774[2];
    union PACKED {
        DWORD dwForceFlags;
        QVPM_AREA_Force Force;
    };                           // force-flag word
    WORD wPrintSize;             // paper id (ValueID) that bForcePrintSize forces
    BYTE bForcedPagesPerSheet;   // pages per sheet that bForceNup forces
    BYTE bReserved783;
    WORD wOutlookCount;   // mail-program page count (the "Qvpm word")
    BYTE abReserved786[2];
    union PACKED {
        DWORD dwPolicyChange;
        QVPM_AREA_Changed Changed;
    };   // changed-by-policy word: what the policy setters changed
    BYTE abReserved792[4];
};
static_assert(sizeof(QVPM_AREA) == 796 && offsetof(QVPM_AREA, wszUsernameQvpm) == 0 && offsetof(QVPM_AREA, abData) == 644);
static_assert(offsetof(QVPM_AREA, dwForceFlags) == 776 && offsetof(QVPM_AREA, wPrintSize) == 780);
static_assert(offsetof(QVPM_AREA, bForcedPagesPerSheet) == 782 && offsetof(QVPM_AREA, wOutlookCount) == 784);
static_assert(offsetof(QVPM_AREA, dwPolicyChange) == 788);

struct PACKED POLICY_AREA {
    BYTE bDuplex;
    BYTE bTonerlite;
    BYTE bMono;
    BYTE bNup;
    BYTE bPrintSize;
    BYTE bQuickPrint;
    BYTE bOutlook;
    BYTE bReserved7;
    WORD wPrintSize;   // the policy's paper id
    BYTE bPagesPerSheet;
    BYTE bReserved11;
    WORD wOutlookCount;
};
static_assert(sizeof(POLICY_AREA) == 14 && offsetof(POLICY_AREA, bDuplex) == 0 && offsetof(POLICY_AREA, bTonerlite) == 1);
static_assert(offsetof(POLICY_AREA, bMono) == 2 && offsetof(POLICY_AREA, bNup) == 3 && offsetof(POLICY_AREA, bPrintSize) == 4);
static_assert(offsetof(POLICY_AREA, bQuickPrint) == 5 && offsetof(POLICY_AREA, bOutlook) == 6 && offsetof(POLICY_AREA, wPrintSize) == 8);
static_assert(offsetof(POLICY_AREA, bPagesPerSheet) == 10 && offsetof(POLICY_AREA, wOutlookCount) == 12);

// What the main block's positions in the model's lists stand for. They mean nothing in other lists.
struct PACKED CHOSEN_IDS {
    DWORD dwLists;   // stamp of the lists that the positions were made with; 0: not known
    WORD wPaperSource;
    WORD wMediaType;
    WORD wPaperSize;   // of a stored custom paper as in dmPaperSize
    WORD wPrintSize;   // same rule
    WORD wOutputBin;
    WORD wCopySources[16];     // of CarbonCopies
    WORD wReplacedPrintSize;   // what wFittedPrintSize stands in for while it can't be had; 0: nothing is replaced
    WORD wFittedPrintSize;     // when the print size is another one by now, somebody has chosen it since
};
static_assert(sizeof(CHOSEN_IDS) == 50 && offsetof(CHOSEN_IDS, dwLists) == 0 && offsetof(CHOSEN_IDS, wPaperSource) == 4);
static_assert(offsetof(CHOSEN_IDS, wMediaType) == 6 && offsetof(CHOSEN_IDS, wPaperSize) == 8 && offsetof(CHOSEN_IDS, wPrintSize) == 10);
static_assert(offsetof(CHOSEN_IDS, wOutputBin) == 12 && offsetof(CHOSEN_IDS, wCopySources) == 14);
static_assert(offsetof(CHOSEN_IDS, wReplacedPrintSize) == 46 && offsetof(CHOSEN_IDS, wFittedPrintSize) == 48);

struct PACKED PRINT_ACCOUNT_AccountState {
    DWORD bFlag0 : 1;
    DWORD bFlag1 : 1;
    DWORD : 30;
};

struct PACKED PRINT_ACCOUNT {
    BYTE bValue;
    BYTE abReserved1[7];
    BYTE abData[48];   // copied byte for byte
    char szText[8];    // 8-bit, at most 8 characters, NUL only when shorter
    union PACKED {
        DWORD dwAccountState;
        PRINT_ACCOUNT_AccountState AccountState;
    };   // bits 0 and 1 copied one by one
    BYTE abReserved68[4];
};
static_assert(sizeof(PRINT_ACCOUNT) == 72 && offsetof(PRINT_ACCOUNT, bValue) == 0 && offsetof(PRINT_ACCOUNT, abData) == 8);
static_assert(offsetof(PRINT_ACCOUNT, szText) == 56 && offsetof(PRINT_ACCOUNT, dwAccountState) == 64);

struct PACKED TabSettings {
    char szFaceName[32];      // font face, ANSI code page, 31 bytes + NUL (byte 31 always 0)
    DWORD dwFontStyle;        // 0 regular, 2 italic, 4 bold, 6 bold italic
    DWORD crText;             // COLORREF, used unless wTextColorMode is 8
    DWORD crCustomText;       // COLORREF used when wTextColorMode is 8
    LONG nCustomColors[16];   // carried, not interpreted
    FLOAT fEdgeShift;
    FLOAT fLineSpacing;
    SHORT nPointSize;      // 1 to 72; 0: nobody has set one
    WORD wDirection;       // 1 to 4
    WORD wAlignment;       // 1 start, 2 centre, 3 end
    WORD wTextColorMode;   // 8 selects crCustomText
    FLOAT fLeadingMargin;
    FLOAT fTabGap;
    FLOAT fTrailingMargin;
    FLOAT fTabLength;   // cm along the paper edge (fixed tab papers)
    FLOAT fStripDepth;
    SHORT nTabsPerBank;   // custom tab paper, 1 to 15
    WORD wBasePaper;      // custom tab paper: 1 Letter, 2 A4
    FLOAT fCarried148;    // carried, not interpreted
    BYTE bNoText;         // non-zero: no text outline is made
    BYTE abReserved153[3];
    DWORD dwTabKind;       // tab paper type 1 to 11
    SHORT nTabCount;       // tab records stored in block 60004, 0 to 50
    BYTE bCustomTabsSet;   // 1 once custom tab values were given
    BYTE bTabInsertOn;     // 1 tab insert on
    BYTE bCarbonCopies;    // 1 carbon copies on
    BYTE abReserved165[3];
};
static_assert(sizeof(TabSettings) == 168 && offsetof(TabSettings, szFaceName) == 0 && offsetof(TabSettings, dwFontStyle) == 32);
static_assert(offsetof(TabSettings, crText) == 36 && offsetof(TabSettings, crCustomText) == 40);
static_assert(offsetof(TabSettings, nCustomColors) == 44 && offsetof(TabSettings, fEdgeShift) == 108);
static_assert(offsetof(TabSettings, fLineSpacing) == 112 && offsetof(TabSettings, nPointSize) == 116);
static_assert(offsetof(TabSettings, wDirection) == 118 && offsetof(TabSettings, wAlignment) == 120);
static_assert(offsetof(TabSettings, wTextColorMode) == 122 && offsetof(TabSettings, fLeadingMargin) == 124);
static_assert(offsetof(TabSettings, fTabGap) == 128 && offsetof(TabSettings, fTrailingMargin) == 132);
static_assert(offsetof(TabSettings, fTabLength) == 136 && offsetof(TabSettings, fStripDepth) == 140);
static_assert(offsetof(TabSettings, nTabsPerBank) == 144 && offsetof(TabSettings, wBasePaper) == 146);
static_assert(offsetof(TabSettings, fCarried148) == 148 && offsetof(TabSettings, bNoText) == 152);
static_assert(offsetof(TabSettings, dwTabKind) == 156 && offsetof(TabSettings, nTabCount) == 160);
static_assert(offsetof(TabSettings, bCustomTabsSet) == 162 && offsetof(TabSettings, bTabInsertOn) == 163);
static_assert(offsetof(TabSettings, bCarbonCopies) == 164);

struct PACKED PD_MAIN_PrintFlags {
    DWORD : 1;
    DWORD bCarried1 : 1;           // copied together with bit 2 from older layouts
    DWORD bRotate180 : 1;          // page turned by 180 degrees
    DWORD bReversePageOrder : 1;   // reverse page order (finishing flag)
    DWORD bEdgeSmoothing : 1;      // edge smoothing
    DWORD bTonerSaving : 1;        // read by the usage report only
    DWORD bRotateSort : 1;         // rotate separation
    DWORD bCollate : 1;            // mirrors dmCollate
    DWORD : 2;
    DWORD bOffsetSort : 1;     // offset separation
    DWORD bBinCanOffset : 1;   // the output bin can offset
    DWORD bFaceUp : 1;         // the output bin delivers face up (finisher or bin direction 2)
    DWORD : 2;
    DWORD bNupCollate : 1;      // set with bCollate by forced N-up
    DWORD bJobBuffered : 1;     // job is collated by buffering in the printer
    DWORD bNoScaleToFit : 1;    // 1 = page not scaled to fit the gutter
    DWORD bNoDeviceFonts : 1;   // no device fonts except with PCL 5
    DWORD bDefaultBin : 1;      // default output bin (bin id 0, kind 0)
    DWORD nTonerlite : 4;       // toner saving: 0 off, 1 on, 2 "Tonerlite75", 3 "Tonerlite50"
    DWORD : 2;
    DWORD bAskVirtualMailBox : 1;   // ask for the virtual mailbox at print time
    DWORD bEmfSpooling : 1;
    DWORD bPoster : 1;   // poster printing on
    DWORD : 1;
    DWORD bGraysWithBlackToner : 1;   // greys in black toner
    DWORD bTrueTypeAdjusted : 1;
};

struct PACKED PD_MAIN_DuplexFlags {
    WORD bDuplex : 1;              // two-sided by the duplex unit
    WORD bManualDuplex : 1;        // manual duplex (models without unit)
    WORD bDuplexInstruction : 1;   // print the instruction page of manual duplex
    WORD bDuplexAllowed : 1;       // two-sided printing allowed
    WORD : 12;
};

struct PACKED PD_MAIN_Duplex {
    WORD wDuplex : 14;   // dmDuplex value: 1, 2 long edge, 3 short edge
    WORD : 2;
};

struct PACKED PD_MAIN_Booklet {
    WORD bBooklet : 1;          // booklet on
    WORD bBookletAllowed : 1;   // set with bit 0 for booklet binding
    WORD nBookletEdge : 2;      // 0 left, 1 right (booklet kind 1, 2)
    WORD bAdded : 1;            // only on because of its staples
    WORD : 7;
    WORD nBookletFold : 2;   // 0 default
    WORD nBookletKind : 2;   // 1 with bBooklet: orientation is not exchanged
};

struct PACKED PD_MAIN_LayoutFeature1 {
    DWORD bOn : 1;
    DWORD : 31;
};

struct PACKED PD_MAIN_LayoutFeature2 {
    DWORD bOn : 1;
    DWORD bOption : 1;
    DWORD : 30;
};

struct PACKED PD_MAIN_LayoutFeature3 {
    DWORD bOn : 1;
    DWORD : 31;
};

struct PACKED PD_MAIN_Cover {
    DWORD bCover : 1;   // covers on
    DWORD bFrontCoverOnly : 1;
    DWORD bFrontAndBackCover : 1;
    DWORD bCoverPrinted : 1;   // derived: any of bits 2 to 5 of dwCoverPrintFlags
    DWORD bFrontAdded : 1;     // only there because of the one at the back
    DWORD bBackAdded : 1;      // only there because the covers are a booklet's
    DWORD : 26;
};

struct PACKED PD_MAIN_CoverMediaType {
    WORD bSelected : 1;
    WORD wId : 15;   // media type id
};

struct PACKED PD_MAIN_CoverSource {
    WORD bSelected : 1;
    WORD wId : 15;   // paper-source id
};

struct PACKED PD_MAIN_CoverPrint {
    DWORD : 1;
    DWORD bReserved1 : 1;      // goes with the back sides
    DWORD bFrontOutside : 1;   // front cover, its front side
    DWORD bFrontInside : 1;    // front cover, its back side
    DWORD bBackOutside : 1;    // back cover, its back side
    DWORD bBackInside : 1;     // back cover, its front side
    DWORD bBackSidePrinted : 1;
    DWORD : 25;
};

struct PACKED PD_MAIN_PageInsert {
    DWORD bPageInsert : 1;   // on
    DWORD bPrintFront : 1;
    DWORD bPrintBack : 1;
    DWORD : 29;
};

struct PACKED PD_MAIN_PageInsertMediaType {
    WORD bPrintBack : 1;   // copy of bit 2 of dwPageInsertFlags
    WORD bSelected : 1;
    WORD wId : 14;   // media type id, 14 bits
};

struct PACKED PD_MAIN_PageInsertSource {
    WORD bSelected : 1;
    WORD wId : 15;   // paper-source id
};

struct PACKED PD_MAIN_Interleaving {
    DWORD bInterleaving : 1;   // on
    DWORD bPrintBacking : 1;   // backing sheets printed
    DWORD : 30;
};

struct PACKED PD_MAIN_InterleavingMediaType {
    WORD bSelected : 1;
    WORD wId : 15;   // media type id
};

struct PACKED PD_MAIN_InterleavingSource {
    WORD bSelected : 1;
    WORD wId : 15;   // paper-source id
};

struct PACKED PD_MAIN_JobName {
    DWORD bCustomJobName : 1;   // 1 custom name, 0 the application's
    DWORD : 31;
};

struct PACKED PD_MAIN_JobStorage {
    DWORD wJobRetentionMode : 20;   // mode
    DWORD bJobRetention : 1;        // storage on (job-retention models)
    DWORD bUseAccessCode : 1;       // mode 2 only
    DWORD : 10;
};

struct PACKED PD_MAIN_CodeJob {
    DWORD dwCodeMode : 30;   // 5, 6 or 7, as wJobRetentionMode
    DWORD bCodeJob : 1;      // storage on (other models)
    DWORD : 1;
};

struct PACKED PD_MAIN_CustomUnit {
    DWORD nUnit : 4;
    DWORD : 28;
};

struct PACKED PD_MAIN_PrintCustomUnit {
    DWORD nUnit : 4;
    DWORD : 28;
};

struct PACKED PD_MAIN_PrintSize {
    DWORD : 7;
    DWORD wFitX : 12;                  // horizontal fit, percent
    DWORD wFitY : 12;                  // vertical fit, percent
    DWORD bPrintSizeIsPaperSize : 1;   // for now; whether it was chosen tells bPrintSizeLocked
};

struct PACKED PD_MAIN_Mailbox {
    WORD wNumber : 12;   // mailbox number less 1 (output bins 61 and 62)
    WORD bMailboxOn : 1;
    WORD bMailboxBin : 1;   // the output bin is a mailbox
    WORD : 2;
};

struct PACKED PD_MAIN_Color {
    WORD nColorMode : 3;
    WORD : 13;
};

struct PACKED PD_MAIN_ColorCorrect {
    DWORD bStyle : 1;   // wColorCorrectStyle in use
    DWORD bNone : 1;    // no correction
    DWORD bInkSimulation : 1;
    DWORD bHostMatching : 1;   // ICM
    DWORD : 28;
};

struct PACKED PD_MAIN_InkSimulation {
    WORD nKind : 3;   // 1 Euroscale, 2 SWOP, 3 TOYO, 4 DIC
    WORD : 13;
};

struct PACKED PD_MAIN_MonitorSim {
    DWORD bOn : 1;   // monitor simulation (colour calibration) on
    DWORD : 31;
};

struct PACKED PD_MAIN_MonitorSimulation {
    WORD nKind : 4;
    WORD : 12;
};

struct PACKED PD_MAIN_ColorOptions {
    WORD : 3;
    WORD bOption3 : 1;      // cleared by forced monochrome
    WORD bDevice4Bpp : 1;   // device bit depth 4
    WORD bGloss : 1;        // gloss mode
    WORD bMonoMarker : 1;   // monochrome marker
    WORD bOption7 : 1;      // cleared by forced monochrome
    WORD : 4;
    WORD bDevice4Bpp2 : 1;   // set with bit 4
    WORD bGloss2 : 1;        // set with bit 5 by the option interface
    WORD bOption14 : 1;      // cleared by colour mode 3
    WORD : 1;
};

struct PACKED PD_MAIN_Staple {
    WORD nPosition : 8;   // StaplePosition in ModelIds.h
    WORD bAllowed : 1;    // valid
    WORD bOn : 1;
    WORD nCount : 6;   // staple count on models without Max_Staple_Count
};

struct PACKED PD_MAIN_Punch {
    WORD nCode : 14;   // PunchCode in ModelIds.h
    WORD bAllowed : 1;
    WORD bOn : 1;
};

struct PACKED PD_MAIN_Barcode {
    DWORD bOn : 1;
    DWORD bAllPages : 1;   // else the first only
    DWORD bPrintId : 1;
    DWORD nPlacement : 4;   // from position and direction: horizontal 4, 3, 7, 0
    DWORD nPosition : 2;    // 0 upper left, 1 upper right, 2 lower left, 3 lower right
    DWORD bVertical : 1;
    DWORD : 22;
};

struct PACKED PD_MAIN_Nup {
    DWORD bBorder : 1;    // border line
    DWORD nCleared : 2;   // cleared at reset
    DWORD bTurned : 1;
    DWORD nOwnPages : 5;   // the user's, while a booklet or extra sheets need another wPagesPerSheet; 0: it is his own
    DWORD : 23;
};

struct PACKED PD_MAIN_Fine {
    DWORD bFineMode : 1;   // 600 dpi with the fine rendering
    DWORD : 31;
};

struct PACKED PD_MAIN_ColorAdjustMethod {
    DWORD nKind : 2;   // 1 RGB levels, 3 HSL
    DWORD nOptions : 3;
    DWORD : 27;
};

struct PACKED PD_MAIN_ColorTemperature {
    WORD : 4;
    WORD nCode : 4;   // 0 5000 K, 1 5500, 2 6000, 3 6500, 4 7500, 5 9300
    WORD : 8;
};

struct PACKED PD_MAIN_Image {
    WORD bBlackText : 1;
    WORD bNegative : 1;
    WORD bMirror : 1;
    WORD : 3;
    WORD nOptimization : 4;   // 0 speed, 1 portability
    WORD bBlackGraphics : 1;
    WORD nPatternScaling : 3;   // 0 auto, 1 coarse, 2 medium, 3 fine
    WORD nCarried : 2;          // copied from older layouts
};

struct PACKED PD_MAIN_Screen {
    DWORD bDefaultHalftone : 1;
    DWORD bAccurateScreen : 1;
    DWORD bSameShape : 1;
    DWORD bScreenFlag : 1;
    DWORD nShape : 4;
    DWORD : 24;
};

struct PACKED PD_MAIN_GutterOptions {
    DWORD nOption : 4;
    DWORD : 28;
};

struct PACKED PD_MAIN_CIE {
    WORD bCIE : 1;
    WORD : 15;
};

struct PACKED PD_MAIN_JobNameOptions {
    WORD bNoApplicationName : 1;   // leave the application's name out
    WORD : 15;
};

struct PACKED PD_MAIN_Binding {
    WORD nEdge : 8;   // edge code
    WORD bAllowed : 1;
    WORD bOn : 1;
    WORD nBaseOrientation : 2;   // 1 portrait, 2 landscape
    WORD nShortPortrait : 2;     // mixed feeding: edge on the short edge, portrait
    WORD nShortLandscape : 2;    // the same, landscape
};

struct PACKED PD_MAIN_BindingLong {
    WORD nLongPortrait : 2;    // mixed feeding: edge on the long edge, portrait
    WORD nLongLandscape : 2;   // the same, landscape
    WORD : 12;
};

struct PACKED PD_MAIN_StatusMonitor {
    WORD nMode : 2;   // 0 off, 1 on, 2 as printer data "StatusMonitor", 3 off
    WORD : 14;
};

struct PACKED PD_MAIN_FullBleed {
    WORD bFullBleed : 1;   // on
    WORD nMode : 4;        // 0 to 2
    WORD nCarried : 11;    // copied from older layouts
};

struct PACKED PD_MAIN_Fold {
    DWORD bBiFold : 1;
    DWORD bTriFold : 1;
    DWORD nBiFoldSheets : 6;
    DWORD nFoldSheets : 6;      // tri-fold and Z-fold
    DWORD bLeftUp : 1;          // tri-fold order left-up
    DWORD bTriFoldInside : 1;   // tri-fold face inside
    DWORD : 16;
};

struct PACKED PD_MAIN_StapleCount {
    WORD nCount : 8;   // staple count on models with Max_Staple_Count
    WORD : 8;
};

struct PACKED PD_MAIN_ThinLine {
    WORD nValue : 4;
    WORD : 12;
};

struct PACKED PD_MAIN_PrivatePrint {
    WORD bAskCode : 1;   // private-print prompt at print time
    WORD : 15;
};

struct PACKED PD_MAIN_Notify {
    WORD nMode : 2;              // print-notify mode, values as StatusMonitor.nMode ("PrintNotify")
    WORD bAskJobStorageId : 1;   // job-storage prompt at print time
    WORD : 13;
};

struct PACKED PD_MAIN_ScreenMode {
    WORD nMode : 4;   // 0 normal, 1 gradation, 2 resolution, 3 high definition
    WORD : 12;
};

struct PACKED PD_MAIN_AccountFlags {
    DWORD bQuotaCheck : 1;
    DWORD bColorRule : 1;
    DWORD : 30;
};

struct PACKED PD_MAIN_ChapterInsert {
    DWORD bChapterInsert : 1;   // on
    DWORD : 31;
};

struct PACKED PD_MAIN_BackCoverMediaType {
    WORD bSelected : 1;
    WORD wId : 15;   // media type id
};

struct PACKED PD_MAIN_BackCoverSource {
    WORD bSelected : 1;
    WORD wId : 15;   // paper-source id
};

struct PACKED PD_MAIN_Fold2 {
    DWORD bBiFoldInside : 1;   // bi-fold face inside
    DWORD bZFold : 1;
    DWORD bEngineeringFold : 1;
    DWORD : 29;
};

struct PACKED PD_MAIN {
    PD_HEADER Header;   // id 1, sub id 0, version 351, size 6,016
    union PACKED {
        DWORD dwPrintFlags;
        PD_MAIN_PrintFlags PrintFlags;
    };   // main flag word
    BYTE abReserved20[2];
    PAPER_AREA DestPaper;     // paper printed on
    PAPER_AREA SourcePaper;   // the document's paper
    BYTE abReserved62[2];
    union PACKED {
        WORD wDuplexFlags;
        PD_MAIN_DuplexFlags DuplexFlags;
    };   // duplex word
    union PACKED {
        WORD wDuplexMode;
        PD_MAIN_Duplex Duplex;
    };   // Duplex.wDuplex
    union PACKED {
        WORD wBookletFlags;
        PD_MAIN_Booklet Booklet;
    };   // booklet word, Booklet.bBooklet
    BYTE abReserved70[6];
    union PACKED {
        DWORD dwLayoutFeature1;
        PD_MAIN_LayoutFeature1 LayoutFeature1;
    };   // the module's
    BYTE abReserved80[8];
    union PACKED {
        DWORD dwLayoutFeature2;
        PD_MAIN_LayoutFeature2 LayoutFeature2;
    };   // the module's
    BYTE abReserved92[16];
    union PACKED {
        DWORD dwLayoutFeature3;
        PD_MAIN_LayoutFeature3 LayoutFeature3;
    };   // the module's
    BYTE abReserved112[4];
    union PACKED {
        DWORD dwCoverFlags;
        PD_MAIN_Cover Cover;
    };   // cover word
    union PACKED {
        WORD wCoverMediaType;
        PD_MAIN_CoverMediaType CoverMediaType;
    };   // selector pair with wCoverSource
    union PACKED {
        WORD wCoverSource;
        PD_MAIN_CoverSource CoverSource;
    };
    union PACKED {
        DWORD dwCoverPrintFlags;
        PD_MAIN_CoverPrint CoverPrint;
    };   // cover print word
    union PACKED {
        DWORD dwPageInsertFlags;
        PD_MAIN_PageInsert PageInsert;
    };   // page-insert word
    BYTE abReserved132[12];
    union PACKED {
        WORD wPageInsertMediaType;
        PD_MAIN_PageInsertMediaType PageInsertMediaType;
    };   // selector pair with wPageInsertSource
    union PACKED {
        WORD wPageInsertSource;
        PD_MAIN_PageInsertSource PageInsertSource;
    };
    union PACKED {
        DWORD dwInterleavingFlags;
        PD_MAIN_Interleaving Interleaving;
    };   // transparency interleaving (transparency insert)
    union PACKED {
        WORD wInterleavingMediaType;
        PD_MAIN_InterleavingMediaType InterleavingMediaType;
    };   // selector pair with wInterleavingSource
    union PACKED {
        WORD wInterleavingSource;
        PD_MAIN_InterleavingSource InterleavingSource;
    };
    union PACKED {
        DWORD dwJobNameFlags;
        PD_MAIN_JobName JobName;
    };
    char szCustomJobName[80];   // UTF-8, NUL-terminated
    union PACKED {
        DWORD dwJobStorageMode;
        PD_MAIN_JobStorage JobStorage;
    };   // job-storage word
    char szAccessCode[8];
    union PACKED {
        DWORD dwCodeJobMode;
        PD_MAIN_CodeJob CodeJob;
    };
    BYTE abReserved256[16];
    DWORD dwCustomWidth;   // custom source paper, unit of dwCustomUnit
    DWORD dwCustomLength;
    WORD wCustomPaperIndex;   // entry of "ZqCPSData" in use
    BYTE abReserved282[2];
    union PACKED {
        DWORD dwCustomUnit;
        PD_MAIN_CustomUnit CustomUnit;
    };                          // code as CUSTOM_PAPER_ENTRY.dwUnit
    char szCustomName[32];      // custom source paper name, 8-bit, 31 + NUL
    DWORD dwPrintCustomWidth;   // custom destination paper (print size), unit of dwPrintCustomUnit
    DWORD dwPrintCustomLength;
    BYTE abReserved328[4];
    union PACKED {
        DWORD dwPrintCustomUnit;
        PD_MAIN_PrintCustomUnit PrintCustomUnit;
    };                            // as dwCustomUnit
    char szPrintCustomName[32];   // custom destination paper name, as szCustomName
    WORD wPaperSourceIndex;       // record index, kind 5, of dmDefaultSource
    WORD wMediaTypeIndex;         // record index, kind 4, of dmMediaType
    WORD wPaperSizeIndex;         // source paper: record index, kind 3
    BYTE abReserved374[2];
    WORD wPrintSizeIndex;   // destination paper (print size), same rule
    BYTE abReserved378[2];
    union PACKED {
        DWORD dwPrintSizeFlags;
        PD_MAIN_PrintSize PrintSize;
    };   // print-size word
    WORD wFitScale;
    WORD wPrintSizeScale;   // zoom percent chosen by the user, 20 to 500
    BYTE abReserved388[12];
    WORD wDefaultPaper;
    union PACKED {
        WORD wMailboxNumber;
        PD_MAIN_Mailbox Mailbox;
    };                       // mailbox word
    WORD wOutputBinIndex;    // record index, kind 6
    WORD wResolutionIndex;   // record index, kind 7 (resolution id of MD_BASE)
    union PACKED {
        WORD wColorMode;
        PD_MAIN_Color Color;
    };
    BYTE bAgreedColor;   // dmColor when it last agreed with nColorMode; 0 not known
    BYTE bReserved411;
    union PACKED {
        DWORD dwColorCorrectFlags;
        PD_MAIN_ColorCorrect ColorCorrect;
    };   // colour-correction word
    union PACKED {
        WORD wInkSimulation;
        PD_MAIN_InkSimulation InkSimulation;
    };   // basic 1
    BYTE abReserved418[2];
    union PACKED {
        DWORD dwMonitorSimFlags;
        PD_MAIN_MonitorSim MonitorSim;
    };
    union PACKED {
        WORD wMonitorSimulation;
        PD_MAIN_MonitorSimulation MonitorSimulation;
    };   // basic 1
    BYTE abReserved426[2];
    union PACKED {
        WORD wColorModeFlags;
        PD_MAIN_ColorOptions ColorOptions;
    };   // colour flag word (colour option word)
    union PACKED {
        WORD wStaple;
        PD_MAIN_Staple Staple;
    };   // staple word
    union PACKED {
        WORD wPunch;
        PD_MAIN_Punch Punch;
    };   // punch word
    BYTE abReserved434[2];
    WORD wCopies;   // copy count, read by reports only
    BYTE abReserved438[6];
    DWORD dwVirtualMailBoxes[8];
    BYTE bReserved476;
    BYTE bVirtualMailBoxListRead;   // 1 when a mailbox is selected or a mailbox list was read
    BYTE abReserved478[2];
    union PACKED {
        DWORD dwBarcodeFlags;
        PD_MAIN_Barcode Barcode;
    };
    BYTE abReserved484[2];
    SHORT sMonoBrightness;   // -100 to 100, basic 0
    SHORT sMonoContrast;     // -100 to 100, basic 0
    BYTE abReserved490[10];
    WORD wPagesPerSheet;   // N-up: 1 off
    WORD wNupWord;         // 30 when N-up is reset by a ticket, 0 by the option interface
    union PACKED {
        DWORD dwNupFlags;
        PD_MAIN_Nup Nup;
    };                    // N-up word
    WORD wNupPageOrder;   // 0 to 12, 12 = automatic and booklet
    BYTE abReserved510[2];
    FLOAT fScale;          // effective zoom factor = wFitScale x wPrintSizeScale / 10,000
    FLOAT fScaleOffsetX;   // centring of a scaled page, percent
    FLOAT fScaleOffsetY;
    WORD wResolutionClass;
    BYTE abReserved526[2];
    union PACKED {
        DWORD dwFineFlags;
        PD_MAIN_Fine Fine;
    };
    DWORD dwResolution;                // dpi: 1200, 600, 300
    DWORD dwCustomQualityResolution;   // dpi kept for quality mode 3
    LONG nQualityMode;
    DWORD dwQualityPDL;             // PDL id the resolution was chosen for
    BYTE bCustomQualityFine;        // bFineMode kept for quality mode 3
    BYTE bCustomQualitySmoothing;   // bEdgeSmoothing kept for quality mode 3
    BYTE bTonerliteLevel;           // toner-saving level kept for quality mode 3
    BYTE bReserved551;
    union PACKED {
        DWORD dwColorAdjustMethod;
        PD_MAIN_ColorAdjustMethod ColorAdjustMethod;
    };                            // basic: kind 3, bits 2 to 4 clear
    DWORD dwColorAdjustSubKind;   // basic 2
    LONG nHueMaster;              // -180 to 180
    FLOAT fHueRed;
    FLOAT fHueYellow;
    FLOAT fHueGreen;
    FLOAT fHueCyan;
    FLOAT fHueBlue;
    FLOAT fHueMagenta;
    FLOAT fLightness;
    FLOAT fContrast;
    FLOAT fSaturation;
    BYTE abReserved600[4];
    FLOAT fRedLevel;
    FLOAT fGreenLevel;
    FLOAT fBlueLevel;
    BYTE abReserved616[8];
    COLOR_ADJUST_GROUP ColorAdjust1;
    BYTE abReserved676[8];
    COLOR_ADJUST_GROUP ColorAdjust2;
    BYTE abReserved736[8];
    COLOR_ADJUST_GROUP ColorAdjust3;
    BYTE abReserved796[16];
    DWORD dwColorAdjustID;   // 0 none, 1 to 3
    union PACKED {
        WORD wColorTemperature;
        PD_MAIN_ColorTemperature ColorTemperature;
    };   // basic 3
    BYTE abReserved818[2];
    DWORD dwCIERedX;     // thousandths, 0 to 1000 (all six)
    DWORD dwCIERedY;     // basic 330
    DWORD dwCIEGreenX;   // basic 300
    DWORD dwCIEGreenY;   // basic 600
    DWORD dwCIEBlueX;    // basic 150
    DWORD dwCIEBlueY;    // basic 60
    DWORD dwGamma;       // tenths, 10 to 30
    union PACKED {
        WORD wImageFlags;
        PD_MAIN_Image Image;
    };   // image (option) word
    BYTE abReserved850[2];
    union PACKED {
        DWORD dwScreenFlags;
        PD_MAIN_Screen Screen;
    };                       // halftone screen
    WORD wScreenFrequency;   // tenths
    WORD wScreenAngle;       // tenths
    BYTE abReserved860[12];
    union PACKED {
        DWORD dwGutterOptions;
        PD_MAIN_GutterOptions GutterOptions;
    };           // carried with the gutters
    WORD wPDL;   // PDL id the settings were last made for
    WORD wColorCorrectStyle;
    BYTE abReserved880[144];
    double dGutter;
    double dGutterY;   // vertical gutter, same.
    BYTE abReserved1040[8];
    union PACKED {
        WORD wCIEFlags;
        PD_MAIN_CIE CIE;
    };
    WORD wUserBoxMode;
    WORD wUserBoxNumber;          // number of the specific box, 0 none
    char szUserBoxPassword[17];   // ANSI, 16 + NUL, in clear
    BYTE abReserved1071[1019];
    union PACKED {
        WORD wJobNameOptions;
        PD_MAIN_JobNameOptions JobNameOptions;
    };
    BYTE abReserved2092[2];
    union PACKED {
        WORD wBindingEdge;
        PD_MAIN_Binding Binding;
    };   // binding word
    union PACKED {
        WORD wBindingEdgeLong;
        PD_MAIN_BindingLong BindingLong;
    };
    char szProfileName[32];   // application-profile name, 8-bit, 31 + NUL
    BYTE bJobNameOverwrite;
    BYTE bReserved2131;
    WORD wTrappingLevel;   // 0 off, 1 to 4
    BYTE abReserved2134[2];
    DWORD dwWatermarkWidth;   // measured watermark text, 1/960 inch
    DWORD dwWatermarkHeight;
    BYTE abReserved2144[2];
    WORD wPaperCode;
    BYTE abKept2148[40];      // kept across a profile load, not interpreted
    BYTE bImageCompression;   // 0, 1
    BYTE bPrintPreview;       // 0, 1
    union PACKED {
        WORD wStatusMonitor;
        PD_MAIN_StatusMonitor StatusMonitor;
    };
    BYTE bColorAllowed;   // non-zero: colour although the printer setup restricts colour
    BYTE abReserved2193[3];
    WORD wTonerliteLevel;   // toner-saving level on models with levels (quality-level copy)
    BYTE abReserved2198[22];
    BYTE bLongPaper;   // 1 long custom paper
    BYTE bReserved2221;
    union PACKED {
        WORD wFullBleed;
        PD_MAIN_FullBleed FullBleed;
    };
    union PACKED {
        DWORD dwFoldFlags;
        PD_MAIN_Fold Fold;
    };   // fold word
    union PACKED {
        WORD wStapleCount;
        PD_MAIN_StapleCount StapleCount;
    };
    union PACKED {
        WORD wThinLine;
        PD_MAIN_ThinLine ThinLine;
    };
    QVPM_AREA Qvpm;       // 796 bytes, 2232 to 3027
    POLICY_AREA Policy;   // 3028 to 3041
    BYTE abReserved3042[2];
    CHOSEN_IDS Chosen;   // 3044 to 3093
    BYTE abReserved3094[110];
    union PACKED {
        WORD wPrivatePrintFlags;
        PD_MAIN_PrivatePrint PrivatePrint;
    };
    BYTE abReserved3206[6];
    union PACKED {
        WORD wNotifyFlags;
        PD_MAIN_Notify Notify;
    };
    BYTE abReserved3214[2];
    PRINT_ACCOUNT Account;   // 3216 to 3287
    BYTE abReserved3288[100];
    WORD wPageInsertPages[50];            // page numbers in list order, 0 after the last
    TabSettings Tab;                      // 3488 to 3655
    CARBON_COPY_ENTRY CarbonCopies[16];   // one for each paper source, at most 16
    WORD wCarbonCopyWord;                 // carried with the carbon copies
    BYTE abReserved3850[2];
    union PACKED {
        WORD wScreenMode;
        PD_MAIN_ScreenMode ScreenMode;
    };
    WORD wOverPrint;     // 1 on, 0 off
    BYTE bCarried3856;   // carried, not interpreted
    BYTE abReserved3857[7];
    union PACKED {
        DWORD dwAccountFlags;
        PD_MAIN_AccountFlags AccountFlags;
    };
    BYTE abReserved3868[4];
    double dAccountUsed;     // answer of client code 23
    double dAccountLimit;    // answer of client code 24.
    BYTE abAccountRule[6];   // answers 25 to 30: two triples (on, kind, value)
    BYTE abReserved3894[2];
    union PACKED {
        DWORD dwChapterInsertFlags;
        PD_MAIN_ChapterInsert ChapterInsert;
    };
    WORD wChapterPages[100];      // 1 to 999, 0 after the last
    BYTE bSecondCarbonCopy;       // second carbon-copy option on
    BYTE bSecondCarbonCopyFlag;   // carried with it
    BYTE abReserved4102[2];
    DWORD dwSecondCopyCount;              // entries in use of the next but one field, 0 to 10
    WCHAR wszSecondCopyText[260];         // 259 characters + NUL
    SECOND_COPY_ENTRY SecondCopies[10];   // room for 10: an 11th entry would run into szCustomJobNameLong
    char szCustomJobNameLong[260];        // UTF-8, 259 bytes + NUL
    BYTE bUsageReport1;                   // usage reports are sent only when both bytes are set
    BYTE bUsageReport2;
    BYTE abReserved5810[2];
    LONG nTwoColorFlags;   // two-colour flags as given by the option interface
    BYTE abReserved5816[12];
    BYTE bCustomPaperPerUser;   // the numbers of stored papers are those of a user's own list, or another printer's
    BYTE bProfilesPerUser;      // application profiles of a client are kept per user
    BYTE bUsePaperPreference;   // paper lists follow the stored page-size preferences
    BYTE bReserved5831;
    WORD wNoPoster;      // 1 rules out poster printing
    WORD wCarried5834;   // carried, not interpreted
    union PACKED {
        WORD wBackCoverMediaType;
        PD_MAIN_BackCoverMediaType BackCoverMediaType;
    };   // selector pair with wBackCoverSource, on models of IsLateModel
    union PACKED {
        WORD wBackCoverSource;
        PD_MAIN_BackCoverSource BackCoverSource;
    };
    union PACKED {
        DWORD dwBiFoldFlags;
        PD_MAIN_Fold2 Fold2;
    };   // second fold word
    BYTE abReserved5844[3];
    BYTE bPrintSizeLocked;   // non-zero: the print size was chosen and does not follow a new paper
    LONG nColorBalance2[4];
    LONG nColorBalance3[4];        // third value
    LONG nColorBalance4[4];        // fourth value
    LONG nColorBalance1[4];        // first value (it lies last)
    DWORD dwColorBalanceChannel;   // last channel set, 0 to 3
    BYTE abReserved5916[4];
    DWORD dwColorEntries[12];    // three entries of four words
    DWORD dwColorReset5968[4];   // basic 0
    DWORD dwColorReset5984;      // basic 0
    DWORD dwColorReset5988;      // basic 0
    WORD wTwoColorValue1;        // option record word at 28
    BYTE abReserved5994[2];
    WORD wTwoColorValue2;   // option record word at 30
    BYTE abTwoColorOn[7];   // 0 or 1 each, values 0 to 6
    BYTE bReserved6005;
    WORD wTwoColorSet;   // 1 when any of values 1 to 6 is set
    BYTE abReserved6008[8];
};
static_assert(sizeof(PD_MAIN) == 6016 && offsetof(PD_MAIN, Header) == 0 && offsetof(PD_MAIN, dwPrintFlags) == 16);
static_assert(offsetof(PD_MAIN, DestPaper) == 22 && offsetof(PD_MAIN, SourcePaper) == 42 && offsetof(PD_MAIN, wDuplexFlags) == 64);
static_assert(offsetof(PD_MAIN, wDuplexMode) == 66 && offsetof(PD_MAIN, wBookletFlags) == 68);
static_assert(offsetof(PD_MAIN, dwLayoutFeature1) == 76 && offsetof(PD_MAIN, dwLayoutFeature2) == 88);
static_assert(offsetof(PD_MAIN, dwLayoutFeature3) == 108 && offsetof(PD_MAIN, dwCoverFlags) == 116);
static_assert(offsetof(PD_MAIN, wCoverMediaType) == 120 && offsetof(PD_MAIN, wCoverSource) == 122);
static_assert(offsetof(PD_MAIN, dwCoverPrintFlags) == 124 && offsetof(PD_MAIN, dwPageInsertFlags) == 128);
static_assert(offsetof(PD_MAIN, wPageInsertMediaType) == 144 && offsetof(PD_MAIN, wPageInsertSource) == 146);
static_assert(offsetof(PD_MAIN, dwInterleavingFlags) == 148 && offsetof(PD_MAIN, wInterleavingMediaType) == 152);
static_assert(offsetof(PD_MAIN, wInterleavingSource) == 154 && offsetof(PD_MAIN, dwJobNameFlags) == 156);
static_assert(offsetof(PD_MAIN, szCustomJobName) == 160 && offsetof(PD_MAIN, dwJobStorageMode) == 240);
static_assert(offsetof(PD_MAIN, szAccessCode) == 244 && offsetof(PD_MAIN, dwCodeJobMode) == 252);
static_assert(offsetof(PD_MAIN, dwCustomWidth) == 272 && offsetof(PD_MAIN, dwCustomLength) == 276);
static_assert(offsetof(PD_MAIN, wCustomPaperIndex) == 280 && offsetof(PD_MAIN, dwCustomUnit) == 284);
static_assert(offsetof(PD_MAIN, szCustomName) == 288 && offsetof(PD_MAIN, dwPrintCustomWidth) == 320);
static_assert(offsetof(PD_MAIN, dwPrintCustomLength) == 324 && offsetof(PD_MAIN, dwPrintCustomUnit) == 332);
static_assert(offsetof(PD_MAIN, szPrintCustomName) == 336 && offsetof(PD_MAIN, wPaperSourceIndex) == 368);
static_assert(offsetof(PD_MAIN, wMediaTypeIndex) == 370 && offsetof(PD_MAIN, wPaperSizeIndex) == 372);
static_assert(offsetof(PD_MAIN, wPrintSizeIndex) == 376 && offsetof(PD_MAIN, dwPrintSizeFlags) == 380);
static_assert(offsetof(PD_MAIN, wFitScale) == 384 && offsetof(PD_MAIN, wPrintSizeScale) == 386);
static_assert(offsetof(PD_MAIN, wDefaultPaper) == 400 && offsetof(PD_MAIN, wMailboxNumber) == 402);
static_assert(offsetof(PD_MAIN, wOutputBinIndex) == 404 && offsetof(PD_MAIN, wResolutionIndex) == 406);
static_assert(offsetof(PD_MAIN, wColorMode) == 408 && offsetof(PD_MAIN, dwColorCorrectFlags) == 412);
static_assert(offsetof(PD_MAIN, wInkSimulation) == 416 && offsetof(PD_MAIN, dwMonitorSimFlags) == 420);
static_assert(offsetof(PD_MAIN, wMonitorSimulation) == 424 && offsetof(PD_MAIN, wColorModeFlags) == 428);
static_assert(offsetof(PD_MAIN, wStaple) == 430 && offsetof(PD_MAIN, wPunch) == 432 && offsetof(PD_MAIN, wCopies) == 436);
static_assert(offsetof(PD_MAIN, dwVirtualMailBoxes) == 444 && offsetof(PD_MAIN, bVirtualMailBoxListRead) == 477);
static_assert(offsetof(PD_MAIN, dwBarcodeFlags) == 480 && offsetof(PD_MAIN, sMonoBrightness) == 486);
static_assert(offsetof(PD_MAIN, sMonoContrast) == 488 && offsetof(PD_MAIN, wPagesPerSheet) == 500 && offsetof(PD_MAIN, wNupWord) == 502);
static_assert(offsetof(PD_MAIN, dwNupFlags) == 504 && offsetof(PD_MAIN, wNupPageOrder) == 508 && offsetof(PD_MAIN, fScale) == 512);
static_assert(offsetof(PD_MAIN, fScaleOffsetX) == 516 && offsetof(PD_MAIN, fScaleOffsetY) == 520);
static_assert(offsetof(PD_MAIN, wResolutionClass) == 524 && offsetof(PD_MAIN, dwFineFlags) == 528);
static_assert(offsetof(PD_MAIN, dwResolution) == 532 && offsetof(PD_MAIN, dwCustomQualityResolution) == 536);
static_assert(offsetof(PD_MAIN, nQualityMode) == 540 && offsetof(PD_MAIN, dwQualityPDL) == 544);
static_assert(offsetof(PD_MAIN, bCustomQualityFine) == 548 && offsetof(PD_MAIN, bCustomQualitySmoothing) == 549);
static_assert(offsetof(PD_MAIN, bTonerliteLevel) == 550 && offsetof(PD_MAIN, dwColorAdjustMethod) == 552);
static_assert(offsetof(PD_MAIN, dwColorAdjustSubKind) == 556 && offsetof(PD_MAIN, nHueMaster) == 560);
static_assert(offsetof(PD_MAIN, fHueRed) == 564 && offsetof(PD_MAIN, fHueYellow) == 568 && offsetof(PD_MAIN, fHueGreen) == 572);
static_assert(offsetof(PD_MAIN, fHueCyan) == 576 && offsetof(PD_MAIN, fHueBlue) == 580 && offsetof(PD_MAIN, fHueMagenta) == 584);
static_assert(offsetof(PD_MAIN, fLightness) == 588 && offsetof(PD_MAIN, fContrast) == 592 && offsetof(PD_MAIN, fSaturation) == 596);
static_assert(offsetof(PD_MAIN, fRedLevel) == 604 && offsetof(PD_MAIN, fGreenLevel) == 608 && offsetof(PD_MAIN, fBlueLevel) == 612);
static_assert(offsetof(PD_MAIN, ColorAdjust1) == 624 && offsetof(PD_MAIN, ColorAdjust2) == 684 && offsetof(PD_MAIN, ColorAdjust3) == 744);
static_assert(offsetof(PD_MAIN, dwColorAdjustID) == 812 && offsetof(PD_MAIN, wColorTemperature) == 816);
static_assert(offsetof(PD_MAIN, dwCIERedX) == 820 && offsetof(PD_MAIN, dwCIERedY) == 824 && offsetof(PD_MAIN, dwCIEGreenX) == 828);
static_assert(offsetof(PD_MAIN, dwCIEGreenY) == 832 && offsetof(PD_MAIN, dwCIEBlueX) == 836 && offsetof(PD_MAIN, dwCIEBlueY) == 840);
static_assert(offsetof(PD_MAIN, dwGamma) == 844 && offsetof(PD_MAIN, wImageFlags) == 848 && offsetof(PD_MAIN, dwScreenFlags) == 852);
static_assert(offsetof(PD_MAIN, wScreenFrequency) == 856 && offsetof(PD_MAIN, wScreenAngle) == 858);
static_assert(offsetof(PD_MAIN, dwGutterOptions) == 872 && offsetof(PD_MAIN, wPDL) == 876);
static_assert(offsetof(PD_MAIN, wColorCorrectStyle) == 878 && offsetof(PD_MAIN, dGutter) == 1024 && offsetof(PD_MAIN, dGutterY) == 1032);
static_assert(offsetof(PD_MAIN, wCIEFlags) == 1048 && offsetof(PD_MAIN, wUserBoxMode) == 1050);
static_assert(offsetof(PD_MAIN, wUserBoxNumber) == 1052 && offsetof(PD_MAIN, szUserBoxPassword) == 1054);
static_assert(offsetof(PD_MAIN, wJobNameOptions) == 2090 && offsetof(PD_MAIN, wBindingEdge) == 2094);
static_assert(offsetof(PD_MAIN, wBindingEdgeLong) == 2096 && offsetof(PD_MAIN, szProfileName) == 2098);
static_assert(offsetof(PD_MAIN, bJobNameOverwrite) == 2130 && offsetof(PD_MAIN, wTrappingLevel) == 2132);
static_assert(offsetof(PD_MAIN, dwWatermarkWidth) == 2136 && offsetof(PD_MAIN, dwWatermarkHeight) == 2140);
static_assert(offsetof(PD_MAIN, wPaperCode) == 2146 && offsetof(PD_MAIN, abKept2148) == 2148);
static_assert(offsetof(PD_MAIN, bImageCompression) == 2188 && offsetof(PD_MAIN, bPrintPreview) == 2189);
static_assert(offsetof(PD_MAIN, wStatusMonitor) == 2190 && offsetof(PD_MAIN, bColorAllowed) == 2192);
static_assert(offsetof(PD_MAIN, wTonerliteLevel) == 2196 && offsetof(PD_MAIN, bLongPaper) == 2220);
static_assert(offsetof(PD_MAIN, wFullBleed) == 2222 && offsetof(PD_MAIN, dwFoldFlags) == 2224 && offsetof(PD_MAIN, wStapleCount) == 2228);
static_assert(offsetof(PD_MAIN, wThinLine) == 2230 && offsetof(PD_MAIN, Qvpm) == 2232 && offsetof(PD_MAIN, Policy) == 3028);
static_assert(offsetof(PD_MAIN, Chosen) == 3044);
static_assert(offsetof(PD_MAIN, wPrivatePrintFlags) == 3204 && offsetof(PD_MAIN, wNotifyFlags) == 3212);
static_assert(offsetof(PD_MAIN, Account) == 3216 && offsetof(PD_MAIN, wPageInsertPages) == 3388 && offsetof(PD_MAIN, Tab) == 3488);
static_assert(offsetof(PD_MAIN, CarbonCopies) == 3656 && offsetof(PD_MAIN, wCarbonCopyWord) == 3848);
static_assert(offsetof(PD_MAIN, wScreenMode) == 3852 && offsetof(PD_MAIN, wOverPrint) == 3854 && offsetof(PD_MAIN, bCarried3856) == 3856);
static_assert(offsetof(PD_MAIN, dwAccountFlags) == 3864 && offsetof(PD_MAIN, dAccountUsed) == 3872);
static_assert(offsetof(PD_MAIN, dAccountLimit) == 3880 && offsetof(PD_MAIN, abAccountRule) == 3888);
static_assert(offsetof(PD_MAIN, dwChapterInsertFlags) == 3896 && offsetof(PD_MAIN, wChapterPages) == 3900);
static_assert(offsetof(PD_MAIN, bSecondCarbonCopy) == 4100 && offsetof(PD_MAIN, bSecondCarbonCopyFlag) == 4101);
static_assert(offsetof(PD_MAIN, dwSecondCopyCount) == 4104 && offsetof(PD_MAIN, wszSecondCopyText) == 4108);
static_assert(offsetof(PD_MAIN, SecondCopies) == 4628 && offsetof(PD_MAIN, szCustomJobNameLong) == 5548);
static_assert(offsetof(PD_MAIN, bUsageReport1) == 5808 && offsetof(PD_MAIN, bUsageReport2) == 5809);
static_assert(offsetof(PD_MAIN, nTwoColorFlags) == 5812 && offsetof(PD_MAIN, bCustomPaperPerUser) == 5828);
static_assert(offsetof(PD_MAIN, bProfilesPerUser) == 5829 && offsetof(PD_MAIN, bUsePaperPreference) == 5830);
static_assert(offsetof(PD_MAIN, wNoPoster) == 5832 && offsetof(PD_MAIN, wCarried5834) == 5834);
static_assert(offsetof(PD_MAIN, wBackCoverMediaType) == 5836 && offsetof(PD_MAIN, wBackCoverSource) == 5838);
static_assert(offsetof(PD_MAIN, dwBiFoldFlags) == 5840 && offsetof(PD_MAIN, bPrintSizeLocked) == 5847);
static_assert(offsetof(PD_MAIN, nColorBalance2) == 5848 && offsetof(PD_MAIN, nColorBalance3) == 5864);
static_assert(offsetof(PD_MAIN, nColorBalance4) == 5880 && offsetof(PD_MAIN, nColorBalance1) == 5896);
static_assert(offsetof(PD_MAIN, dwColorBalanceChannel) == 5912 && offsetof(PD_MAIN, dwColorEntries) == 5920);
static_assert(offsetof(PD_MAIN, dwColorReset5968) == 5968 && offsetof(PD_MAIN, dwColorReset5984) == 5984);
static_assert(offsetof(PD_MAIN, dwColorReset5988) == 5988 && offsetof(PD_MAIN, wTwoColorValue1) == 5992);
static_assert(offsetof(PD_MAIN, wTwoColorValue2) == 5996 && offsetof(PD_MAIN, abTwoColorOn) == 5998);
static_assert(offsetof(PD_MAIN, wTwoColorSet) == 6006);

struct PACKED PD_PDLSETTING {
    PD_HEADER Header;     // id 1001, sub id 0, version 351, size 1,252
    BYTE abSetup48[44];   // 48 to 91
    DWORD dwPdlFlags;
    BYTE bPdlEntry;
    BYTE bPdlID;          // 193: applied only when 0, 1, 2, 3, 7, 11 or 13
    BYTE abSetup194[6];   // 194 to 199
    DWORD dwDeviceFlags;
    BYTE abSetup12[4];     // 12 to 15
    BYTE abSetup208[24];   // 208 to 231: three groups of 8 bytes
    WORD wVpdlOptions;
    WORD wReplacedSum;      // of the printer's own choice, in whose place this one counts; 0: the newer one does
    BYTE abSetup412[80];    // 412 to 491: PDF options
    BYTE abSetup492[528];   // 492 to 1019: PDF output options and folder
    DWORD dwSaveDate;       // 4176: save stamp
    DWORD dwSaveTime;
    BYTE abSetup4456[528];   // 4456 to 4983: save-to-file options and folder
};
static_assert(sizeof(PD_PDLSETTING) == 1252 && offsetof(PD_PDLSETTING, Header) == 0 && offsetof(PD_PDLSETTING, abSetup48) == 16);
static_assert(offsetof(PD_PDLSETTING, dwPdlFlags) == 60 && offsetof(PD_PDLSETTING, bPdlEntry) == 64);
static_assert(offsetof(PD_PDLSETTING, bPdlID) == 65 && offsetof(PD_PDLSETTING, abSetup194) == 66);
static_assert(offsetof(PD_PDLSETTING, dwDeviceFlags) == 72 && offsetof(PD_PDLSETTING, abSetup12) == 76);
static_assert(offsetof(PD_PDLSETTING, abSetup208) == 80 && offsetof(PD_PDLSETTING, wVpdlOptions) == 104);
static_assert(offsetof(PD_PDLSETTING, abSetup412) == 108 && offsetof(PD_PDLSETTING, abSetup492) == 188);
static_assert(offsetof(PD_PDLSETTING, dwSaveDate) == 716 && offsetof(PD_PDLSETTING, dwSaveTime) == 720);
static_assert(offsetof(PD_PDLSETTING, abSetup4456) == 724);

struct PACKED PD_PROEPI {
    PD_HEADER Header;   // id 10000
    DWORD dwEnable;     // prologue/epilogue on (0, 1)
    BYTE abReserved20[4];
};
static_assert(sizeof(PD_PROEPI) == 24 && offsetof(PD_PROEPI, Header) == 0 && offsetof(PD_PROEPI, dwEnable) == 16);

struct PACKED PD_WATERMARK {
    PD_HEADER Header;   // id 20000
    DWORD dwPageSelection;
    DWORD bWatermarkOn;     // 1 on, 0 off
    WCHAR wszName[40];      // 39 + NUL
    char szPageRange[44];   // 8-bit, 43 + NUL
    DWORD bPrintOnCover;    // printed on covers too
    DWORD dwSetting152;     // 0 to 3
    WCHAR wszText[40];      // 39 + NUL
    char szFontName[32];    // code page of the UI language, 31 + NUL
    BYTE abReserved268[8];
    DWORD crTextColor;   // COLORREF 0x00BBGGRR
    LONG nFontStyle;     // 0 regular, 2 italic, 4 bold, 6 bold italic
    SHORT nFontSize;     // points
    SHORT nOriginX;
    SHORT nOriginY;   // the same downwards
    SHORT nAngle;     // degrees
    SHORT nTextCount;
    SHORT nTextCountSize;
    BYTE abReserved296[2];
    BYTE bBitmapWatermark;   // 0 text, 1 bitmap
    BYTE bReserved299;
    WCHAR wszBitmapPath[260];   // 259 + NUL
    DWORD bBitmapColor;         // 0 black, 1 colour
    DWORD dwBitmapScale;        // percent
    BYTE bBitmapAutoFit;        // 1 fit automatically, 0 by dwBitmapScale
    BYTE abReserved829[3];
    DWORD dwDensity;   // 100 minus the transparency
};
static_assert(sizeof(PD_WATERMARK) == 836 && offsetof(PD_WATERMARK, Header) == 0 && offsetof(PD_WATERMARK, dwPageSelection) == 16);
static_assert(offsetof(PD_WATERMARK, bWatermarkOn) == 20 && offsetof(PD_WATERMARK, wszName) == 24);
static_assert(offsetof(PD_WATERMARK, szPageRange) == 104 && offsetof(PD_WATERMARK, bPrintOnCover) == 148);
static_assert(offsetof(PD_WATERMARK, dwSetting152) == 152 && offsetof(PD_WATERMARK, wszText) == 156);
static_assert(offsetof(PD_WATERMARK, szFontName) == 236 && offsetof(PD_WATERMARK, crTextColor) == 276);
static_assert(offsetof(PD_WATERMARK, nFontStyle) == 280 && offsetof(PD_WATERMARK, nFontSize) == 284);
static_assert(offsetof(PD_WATERMARK, nOriginX) == 286 && offsetof(PD_WATERMARK, nOriginY) == 288);
static_assert(offsetof(PD_WATERMARK, nAngle) == 290 && offsetof(PD_WATERMARK, nTextCount) == 292);
static_assert(offsetof(PD_WATERMARK, nTextCountSize) == 294 && offsetof(PD_WATERMARK, bBitmapWatermark) == 298);
static_assert(offsetof(PD_WATERMARK, wszBitmapPath) == 300 && offsetof(PD_WATERMARK, bBitmapColor) == 820);
static_assert(offsetof(PD_WATERMARK, dwBitmapScale) == 824 && offsetof(PD_WATERMARK, bBitmapAutoFit) == 828);
static_assert(offsetof(PD_WATERMARK, dwDensity) == 832);

struct PACKED PD_PRINTFORMAT {
    PD_HEADER Header;        // id 50000
    DWORD dwOverlapEdges;    // 1 on
    DWORD dwCropMarks;       // 1 on (poster flag A)
    DWORD dwAssemblyMarks;   // 1 on (poster flag B)
    DWORD dwPosterLayout;    // sheets across in the low word, down in the high word
    WORD wPrintFormat;       // 0 poster pages, 1 proof sheet, 2 both (poster value)
    BYTE abCleared34[3];     // cleared whenever the option interface sets the poster
    BYTE abReserved37[259];
    DWORD dwOverlapSize;     // 0 when overlap is off (poster option)
    DWORD dwSheetsPerPage;   // across x down, 1 when off
};
static_assert(sizeof(PD_PRINTFORMAT) == 304 && offsetof(PD_PRINTFORMAT, Header) == 0 && offsetof(PD_PRINTFORMAT, dwOverlapEdges) == 16);
static_assert(offsetof(PD_PRINTFORMAT, dwCropMarks) == 20 && offsetof(PD_PRINTFORMAT, dwAssemblyMarks) == 24);
static_assert(offsetof(PD_PRINTFORMAT, dwPosterLayout) == 28 && offsetof(PD_PRINTFORMAT, wPrintFormat) == 32);
static_assert(offsetof(PD_PRINTFORMAT, abCleared34) == 34 && offsetof(PD_PRINTFORMAT, dwOverlapSize) == 296);
static_assert(offsetof(PD_PRINTFORMAT, dwSheetsPerPage) == 300);

struct PACKED PD_SECUREWATERMARK {
    PD_HEADER Header;    // id 60000
    DWORD dwNumber;      // watermark number
    DWORD bOn;           // on-flag
    WCHAR wszName[40];   // 39 + NUL
    char szText[44];     // 8-bit, 43 + NUL
    DWORD bSecondFlag;
    BYTE abReserved152[44];
};
static_assert(sizeof(PD_SECUREWATERMARK) == 196 && offsetof(PD_SECUREWATERMARK, Header) == 0);
static_assert(offsetof(PD_SECUREWATERMARK, dwNumber) == 16 && offsetof(PD_SECUREWATERMARK, bOn) == 20);
static_assert(offsetof(PD_SECUREWATERMARK, wszName) == 24 && offsetof(PD_SECUREWATERMARK, szText) == 104);
static_assert(offsetof(PD_SECUREWATERMARK, bSecondFlag) == 148);

struct PACKED PD_SECURITYPACKAGE {
    PD_HEADER Header;    // id 60003
    DWORD dwNumber;      // watermark number
    DWORD bOn;           // on-flag, as in 60000
    WCHAR wszName[40];   // 39 + NUL
    char szText[44];     // 8-bit, 43 + NUL
    BYTE abReserved148[40];
    DWORD bSecondFlag;
    BYTE abReserved192[12];
};
static_assert(sizeof(PD_SECURITYPACKAGE) == 204 && offsetof(PD_SECURITYPACKAGE, Header) == 0);
static_assert(offsetof(PD_SECURITYPACKAGE, dwNumber) == 16 && offsetof(PD_SECURITYPACKAGE, bOn) == 20);
static_assert(offsetof(PD_SECURITYPACKAGE, wszName) == 24 && offsetof(PD_SECURITYPACKAGE, szText) == 104);
static_assert(offsetof(PD_SECURITYPACKAGE, bSecondFlag) == 188);

struct PACKED TabRecord {
    WCHAR wszLine1[261];   // 260 + NUL, unit 260 always 0
    WCHAR wszLine2[261];   // same
    WCHAR wszLine3[261];   // same
    SHORT nValueA;         // passed through
    SHORT nTabPosition;    // 1-based place in the bank, 0 none
    WORD wPage;            // 1-based page of the tab sheet
    BYTE abReserved1572[98];
    BYTE bEnabled;
    BYTE bNoPosition;   // 1 when nTabPosition is 0
};
static_assert(sizeof(TabRecord) == 1672 && offsetof(TabRecord, wszLine1) == 0 && offsetof(TabRecord, wszLine2) == 522);
static_assert(offsetof(TabRecord, wszLine3) == 1044 && offsetof(TabRecord, nValueA) == 1566 && offsetof(TabRecord, nTabPosition) == 1568);
static_assert(offsetof(TabRecord, wPage) == 1570 && offsetof(TabRecord, bEnabled) == 1670 && offsetof(TabRecord, bNoPosition) == 1671);

// ---- reading an area ------------------------------------------------------------------------------------------------
// The sound blocks of an area in their order:
//     for (PD_HEADER* pBlock : PrivateBlockChain(pDevMode)) ...
// The first header that isn't one ends the chain, and so does a block that doesn't end before the area does: the area's
// last byte is no block's. Only the sizes that the device mode itself gives count; null has no blocks.
class PrivateBlockChain {
public:
    class Iterator {
    public:
        Iterator(BYTE* pBlock, DWORD cbLeft) : m_pBlock(pBlock), m_cbLeft(cbLeft) {}
        PD_HEADER* operator*() const { return reinterpret_cast<PD_HEADER*>(m_pBlock); }
        Iterator& operator++();
        bool operator==(std::default_sentinel_t) const { return !IsAtBlock(); }
        bool IsAtDamage() const;   // not at a block, at unused room or at a block that reaches the area's last byte

    private:
        bool HasHeader() const { return m_cbLeft > sizeof(PD_HEADER); }
        bool IsAtBlock() const;

        BYTE* m_pBlock;
        DWORD m_cbLeft;
    };

    PrivateBlockChain(void* pArea, DWORD cbArea) : m_pArea(static_cast<BYTE*>(pArea)), m_cbArea(pArea ? cbArea : 0) {}
    explicit PrivateBlockChain(DEVMODEW* pDevMode) : PrivateBlockChain(AreaOf(pDevMode)) {}
    explicit PrivateBlockChain(DEVMODEA* pDevMode) : PrivateBlockChain(AreaOf(pDevMode)) {}

    Iterator begin() const { return {m_pArea, m_cbArea}; }
    std::default_sentinel_t end() const { return {}; }

    BYTE* GetArea() const { return m_pArea; }
    DWORD GetAreaSize() const { return m_cbArea; }
    DWORD GetUsedSize() const;   // of all blocks together: where the next one goes
    bool IsDamaged() const;      // a broken header ends the chain

    PD_HEADER* Find(WORD wMainID) const;   // the first one, whatever its sub id
    PD_HEADER* Find(WORD wMainID, WORD wSubID) const;

private:
    template<class DevMode>
    static PrivateBlockChain AreaOf(DevMode* pDevMode) {
        if (!pDevMode) return {nullptr, 0};
        return {reinterpret_cast<BYTE*>(pDevMode) + pDevMode->dmSize, pDevMode->dmDriverExtra};
    }

    BYTE* m_pArea;
    DWORD m_cbArea;
};

PD_HEADER* FindPrivateBlockInArea(void* pArea, DWORD cbArea, WORD wMainID, WORD wSubID);

// A block as the record of its id; null when it is too short, as in device modes of older drivers.
template<class Record>
Record* AsWholeBlock(PD_HEADER* pBlock) {
    return pBlock && pBlock->dwSize >= sizeof(Record) ? reinterpret_cast<Record*>(pBlock) : nullptr;
}

template<class Record>
inline constexpr WORD PRIVATE_BLOCK_ID = 0;
template<>
inline constexpr WORD PRIVATE_BLOCK_ID<PD_MAIN> = PD_ID_MAIN;
template<>
inline constexpr WORD PRIVATE_BLOCK_ID<PD_PDLSETTING> = PD_ID_PDLSETTING;
template<>
inline constexpr WORD PRIVATE_BLOCK_ID<PD_WATERMARK> = PD_ID_WATERMARK;
template<>
inline constexpr WORD PRIVATE_BLOCK_ID<PD_PRINTFORMAT> = PD_ID_PRINTFORMAT;
template<>
inline constexpr WORD PRIVATE_BLOCK_ID<PD_PROEPI> = PD_ID_PROEPI;
template<>
inline constexpr WORD PRIVATE_BLOCK_ID<PD_SECUREWATERMARK> = PD_ID_SECUREWATERMARK;
template<>
inline constexpr WORD PRIVATE_BLOCK_ID<PD_SECURITYPACKAGE> = PD_ID_SECURITYPACKAGE;

template<class Record>   // null also when the block is too short for its record
Record* FindBlock(DEVMODEW* pDevMode) {
    static_assert(PRIVATE_BLOCK_ID<Record> != 0);
    return AsWholeBlock<Record>(PrivateBlockChain(pDevMode).Find(PRIVATE_BLOCK_ID<Record>, 0));
}

// ---- whole device modes, as large as they themselves say ---------------------------------------------------------------
template<class DevMode>
DWORD GetDevModeSize(const DevMode* pDevMode) {
    return pDevMode ? DWORD{pDevMode->dmSize} + pDevMode->dmDriverExtra : 0;
}
inline bool HasCurrentSizes(const DEVMODEW* pDevMode) {
    return pDevMode && pDevMode->dmSize == sizeof(DEVMODEW) && pDevMode->dmDriverExtra == PD_AREA_SIZE;
}
inline std::vector<BYTE> CopyDevMode(const DEVMODEW* pDevMode) {   // empty for one too short to hold its own sizes
    if (!pDevMode || pDevMode->dmSize < offsetof(DEVMODEW, dmFields)) return {};
    const BYTE* pBytes = reinterpret_cast<const BYTE*>(pDevMode);
    return {pBytes, pBytes + GetDevModeSize(pDevMode)};
}

// ---- versions of blocks ------------------------------------------------------------------------------------------------
inline bool IsReadableVersion(const PD_HEADER& block) {
    return block.wVersion >= PD_FIRST_READABLE_VERSION && block.wVersion <= PD_VERSION;
}
inline bool IsOldMain(const PD_HEADER& block) {   // its members lie elsewhere
    return block.wMainID == PD_ID_MAIN && IsReadableVersion(block) && block.wVersion < PD_FIRST_CURRENT_LAYOUT;
}
// What such a driver has stored is left alone: its settings have more to say, or more room, than is known here.
inline bool IsOfNewerDriver(DEVMODEW& devMode) {
    const PD_HEADER* const pMain = PrivateBlockChain(&devMode).Find(PD_ID_MAIN, 0);
    return pMain && (pMain->wVersion > PD_VERSION || GetDevModeSize(&devMode) > DEVMODEW_FULL_SIZE);
}
inline PD_HEADER* GetFirstHeader(DEVMODEW* pDevMode) {   // of whatever the private area begins with; null when it's too short
    if (pDevMode->dmDriverExtra < sizeof(PD_HEADER)) return nullptr;
    return reinterpret_cast<PD_HEADER*>(reinterpret_cast<BYTE*>(pDevMode) + pDevMode->dmSize);
}
// Older and foreign device modes have no private data that a conversion could carry over.
inline bool HasConvertibleBlocks(DEVMODEW* pDevMode) {
    const PD_HEADER* pFirst = GetFirstHeader(pDevMode);
    return pFirst && pFirst->dwSignature == PD_SIGNATURE && pFirst->wVersion >= PD_FIRST_READABLE_VERSION;
}
