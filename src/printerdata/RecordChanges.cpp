/*
 * Carries what differs between two states of a record, before and after, into a third one that may
 * have changed on its own meanwhile; what is the same in both stays as the third has it. Each
 * record goes through three passes: groups of members that are chosen together, single members
 * taken whole, then the remaining differences bit by bit. Fields that must not travel are first
 * set back to their former value in a copy of the later state, so that no pass sees a difference.
 * Device modes are split into public fields and main block, joined for the passes and written
 * back; other private blocks go over whole.
 */
#include "printerdata/RecordChanges.h"
#include <cstring>
#include <span>
#include "common/Bytes.h"
#include "common/Secrets.h"
#include "settings/PrintSize.h"

namespace {

// ---- what is chosen at one stroke ---------------------------------------------------------------------------------------------------
// A row sets all bits of its members in an empty record. What has a control of its own in the property sheet has a row of its own: who
// changes one control has not chosen the others, which a policy may force just now.
template<class Record>
using Choice = void (*)(Record& all);
// Counting down from 0 wraps to all ones, whatever the width: a field of 3 bits becomes 7. That
// holds only once per row, since a member named twice would lose its lowest bit.
#define NUMBER(member) --all.member   // also those of a few bits
// For arrays and floating point numbers: a float counted down from 0 would be -1.0, whose bits
// aren't all set.
#define WHOLE(member) std::memset(&all.member, 0xFF, sizeof all.member)

// The members become one comma expression in a function without captures, so that a row is a plain
// function pointer.
#define CHOICE(...) [](PRINTER_SETUP& all) { __VA_ARGS__; }
// The lock and the flag of the job that belongs to it go over as a pair.
#define FEATURE_LOCK(lock, job) CHOICE(NUMBER(LockFlags.lock), NUMBER(JobFlags.job))
constexpr Choice<PRINTER_SETUP> SETUP_CHOICES[] = {
    // accounts, logins, e-mails, messages
    CHOICE(NUMBER(JobFlags.bJobAccounting), NUMBER(bFixedAccountCode), NUMBER(JobFlags.bAskAccountCode), NUMBER(bAccountList),
           NUMBER(JobFlags.bCodeByUserName)),
    CHOICE(NUMBER(bUserLogin), NUMBER(bLoginList), NUMBER(bAskLogin)),
    CHOICE(NUMBER(bEmailNotify), NUMBER(bEmailFixedAddress), NUMBER(bEmailAskAddress)),
    CHOICE(NUMBER(JobFlags.bFrontPanelMessage), NUMBER(dwFrontPanelMessage)),
    CHOICE(NUMBER(bPolicyNotify), NUMBER(dwPolicyNotifyMode)),
    // the user interface
    CHOICE(NUMBER(JobFlags.nQuickPrintTab), NUMBER(JobFlags.bQuickPrintDefault), NUMBER(JobFlags.bQuickPrintFlag4)),
    CHOICE(NUMBER(bLanguageOverride), NUMBER(dwLanguageID)),
    FEATURE_LOCK(bMono, bColorRestricted),
    FEATURE_LOCK(bTonerlite, bLockTonerlite),
    FEATURE_LOCK(bDuplex, bLockDuplex),
    FEATURE_LOCK(bNup, bLockNup),
    FEATURE_LOCK(bAssociateProfile, bLockAssociateProfile),
    FEATURE_LOCK(bJobTab, bLockJobTab),
    FEATURE_LOCK(bSecurity, bLockSecurity),
    FEATURE_LOCK(bWatermark, bLockWatermark),
    // printer languages
    CHOICE(NUMBER(bPdlEntry), NUMBER(bPdlID)),
    CHOICE(NUMBER(DeviceFlags.nSkipBlankPageMode), NUMBER(DeviceFlags.bBlankPagePclxl), NUMBER(DeviceFlags.bBlankPageVpdl)),
    CHOICE(NUMBER(PdlFlags.nVpdlOptionA)),
    CHOICE(NUMBER(PclxlOptions.nHigh)),
    CHOICE(NUMBER(wPdfFlags), NUMBER(wPdfFlagBValue), NUMBER(wPdfMode), NUMBER(wPdfTextFlags), WHOLE(szPdfText1), WHOLE(szPdfText2),
           NUMBER(wPdfSaveFlags), NUMBER(bPdfSaveMode), NUMBER(bPdfFolderFlags), NUMBER(bPdfAppendDateTime), WHOLE(wszPdfFolder)),
    CHOICE(NUMBER(wSaveFlags), NUMBER(bSaveMode), NUMBER(bSaveAppendDateTime), WHOLE(wszSaveFolder)),
};
#undef FEATURE_LOCK
#undef CHOICE

// Public fields and main block in one record, so that a row can span both, as dmPaperSize and
// wPaperSizeIndex need it.
struct PACKED JobSettings {
    DEVMODEW devMode;
    PD_MAIN main;
};
#define CHOICE(...) [](JobSettings& all) { __VA_ARGS__; }
// Marks only the named flags: the rest of dmFields belongs to other choices and is left to the
// pass over single bits.
#define PUBLIC_FLAGS(flags) all.devMode.dmFields |= flags
// A row for each channel: changing channel 0 leaves what the target has for the other three.
#define COLOR_BALANCE(channel)                                                                                               \
    CHOICE(NUMBER(main.nColorBalance1[channel]), NUMBER(main.nColorBalance2[channel]), NUMBER(main.nColorBalance3[channel]), \
           NUMBER(main.nColorBalance4[channel]))
// Has a name because CarryChanges also needs it by itself, to take back a print size that wasn't
// really chosen anew.
constexpr Choice<JobSettings> PRINT_SIZE = CHOICE(
    NUMBER(main.PrintSize.bPrintSizeIsPaperSize), NUMBER(main.bPrintSizeLocked), NUMBER(main.wPrintSizeIndex),
    NUMBER(main.Chosen.wPrintSize), NUMBER(main.Chosen.wReplacedPrintSize), NUMBER(main.Chosen.wFittedPrintSize),
    NUMBER(main.dwPrintCustomWidth), NUMBER(main.dwPrintCustomLength), NUMBER(main.dwPrintCustomUnit), WHOLE(main.szPrintCustomName));
// A member belongs in the row of the choice it depends on. If the paper row lacked dmFormName, for
// instance, a new dmPaperSize could end up beside the form name of a paper that was chosen
// elsewhere.
constexpr Choice<JobSettings> JOB_CHOICES[] = {
    // papers and where they come from; positions go with what they mean
    CHOICE(NUMBER(devMode.dmPaperSize), NUMBER(devMode.dmPaperLength), NUMBER(devMode.dmPaperWidth), WHOLE(devMode.dmFormName),
           PUBLIC_FLAGS(DM_PAPERSIZE | DM_PAPERLENGTH | DM_PAPERWIDTH | DM_FORMNAME), NUMBER(main.wPaperSizeIndex),
           NUMBER(main.Chosen.wPaperSize), NUMBER(main.wCustomPaperIndex), NUMBER(main.dwCustomWidth), NUMBER(main.dwCustomLength),
           NUMBER(main.dwCustomUnit), WHOLE(main.szCustomName)),
    PRINT_SIZE,
    CHOICE(NUMBER(main.PrintSize.wFitX), NUMBER(main.PrintSize.wFitY), NUMBER(main.wFitScale)),
    CHOICE(NUMBER(main.wPrintSizeScale), WHOLE(main.fScale)),
    CHOICE(NUMBER(devMode.dmDefaultSource), NUMBER(main.wPaperSourceIndex), NUMBER(main.Chosen.wPaperSource)),
    CHOICE(NUMBER(devMode.dmMediaType), NUMBER(main.wMediaTypeIndex), NUMBER(main.Chosen.wMediaType)),
    // pages on sheets
    CHOICE(NUMBER(main.wPagesPerSheet), NUMBER(main.wNupWord), NUMBER(main.Nup.nCleared), NUMBER(main.Nup.bTurned),
           NUMBER(main.Nup.nOwnPages)),
    CHOICE(NUMBER(main.Booklet.bBooklet), NUMBER(main.Booklet.nBookletEdge), NUMBER(main.Booklet.nBookletFold),
           NUMBER(main.Booklet.nBookletKind), NUMBER(main.Booklet.bAdded)),
    CHOICE(WHOLE(main.dGutter), WHOLE(main.dGutterY), NUMBER(main.PrintFlags.bNoScaleToFit), NUMBER(main.dwGutterOptions)),
    CHOICE(NUMBER(main.wFullBleed)),
    // extra sheets
    CHOICE(NUMBER(main.dwCoverFlags), NUMBER(main.dwCoverPrintFlags), NUMBER(main.wCoverMediaType), NUMBER(main.wCoverSource),
           NUMBER(main.wBackCoverMediaType), NUMBER(main.wBackCoverSource)),
    CHOICE(NUMBER(main.dwPageInsertFlags), NUMBER(main.wPageInsertMediaType), NUMBER(main.wPageInsertSource), WHOLE(main.wPageInsertPages)),
    CHOICE(NUMBER(main.dwInterleavingFlags), NUMBER(main.wInterleavingMediaType), NUMBER(main.wInterleavingSource)),
    CHOICE(NUMBER(main.dwChapterInsertFlags), WHOLE(main.wChapterPages)),
    CHOICE(NUMBER(main.Tab.bCarbonCopies), WHOLE(main.CarbonCopies), WHOLE(main.Chosen.wCopySources)),
    CHOICE(WHOLE(main.Tab.szFaceName), NUMBER(main.Tab.dwFontStyle), NUMBER(main.Tab.crText), NUMBER(main.Tab.wTextColorMode),
           NUMBER(main.Tab.nPointSize), NUMBER(main.Tab.wDirection), NUMBER(main.Tab.wAlignment), WHOLE(main.Tab.fEdgeShift),
           WHOLE(main.Tab.fLineSpacing)),
    CHOICE(NUMBER(main.Tab.nTabsPerBank), NUMBER(main.Tab.wBasePaper), WHOLE(main.Tab.fLeadingMargin), WHOLE(main.Tab.fTabGap),
           WHOLE(main.Tab.fTrailingMargin), WHOLE(main.Tab.fStripDepth)),
    // quality
    CHOICE(NUMBER(main.nQualityMode), NUMBER(devMode.dmPrintQuality), NUMBER(devMode.dmYResolution), NUMBER(main.wResolutionIndex),
           NUMBER(main.wResolutionClass), NUMBER(main.dwResolution), NUMBER(main.dwFineFlags), NUMBER(main.dwCustomQualityResolution),
           NUMBER(main.bCustomQualityFine), NUMBER(main.dwQualityPDL)),
    CHOICE(NUMBER(main.PrintFlags.bEdgeSmoothing), NUMBER(main.bCustomQualitySmoothing)),
    CHOICE(NUMBER(main.PrintFlags.nTonerlite), NUMBER(main.wTonerliteLevel), NUMBER(main.bTonerliteLevel)),
    CHOICE(NUMBER(main.sMonoBrightness), NUMBER(main.sMonoContrast)),
    CHOICE(NUMBER(main.Screen.nShape), NUMBER(main.Screen.bScreenFlag), NUMBER(main.wScreenFrequency), NUMBER(main.wScreenAngle)),
    CHOICE(NUMBER(main.Image.nOptimization)),
    CHOICE(NUMBER(main.Image.nPatternScaling)),
    CHOICE(NUMBER(main.Image.nCarried)),
    // colours
    CHOICE(NUMBER(devMode.dmColor), NUMBER(main.wColorMode), NUMBER(main.bAgreedColor), NUMBER(main.PrintFlags.bGraysWithBlackToner),
           NUMBER(main.nTwoColorFlags)),
    CHOICE(NUMBER(main.dwColorCorrectFlags), NUMBER(devMode.dmICMMethod), NUMBER(devMode.dmICMIntent)),
    CHOICE(WHOLE(main.abTwoColorOn), NUMBER(main.wTwoColorSet), NUMBER(main.wTwoColorValue1), NUMBER(main.wTwoColorValue2)),
    COLOR_BALANCE(0),
    COLOR_BALANCE(1),
    COLOR_BALANCE(2),
    COLOR_BALANCE(3),
    // finishing
    CHOICE(NUMBER(main.wOutputBinIndex), NUMBER(main.Chosen.wOutputBin), NUMBER(main.PrintFlags.bFaceUp),
           NUMBER(main.PrintFlags.bBinCanOffset), NUMBER(main.PrintFlags.bDefaultBin), NUMBER(main.Mailbox.bMailboxBin)),
    CHOICE(NUMBER(main.Mailbox.bMailboxOn), NUMBER(main.Mailbox.wNumber)),
    CHOICE(NUMBER(main.PrintFlags.bRotateSort), NUMBER(main.PrintFlags.bOffsetSort)),
    CHOICE(NUMBER(devMode.dmCollate), NUMBER(main.PrintFlags.bCollate)),
    CHOICE(NUMBER(main.Staple.bOn), NUMBER(main.Staple.nPosition), NUMBER(main.Staple.nCount), NUMBER(main.wStapleCount)),
    CHOICE(NUMBER(main.Punch.bOn), NUMBER(main.Punch.nCode)),
    CHOICE(NUMBER(main.Binding.bOn), NUMBER(main.Binding.nEdge), NUMBER(main.Binding.nShortPortrait), NUMBER(main.Binding.nShortLandscape),
           NUMBER(main.wBindingEdgeLong)),
    CHOICE(NUMBER(main.Binding.nBaseOrientation)),
    CHOICE(NUMBER(main.dwFoldFlags), NUMBER(main.dwBiFoldFlags)),
    // what becomes of the job
    CHOICE(NUMBER(main.dwJobStorageMode), NUMBER(main.dwCodeJobMode), WHOLE(main.szAccessCode), NUMBER(main.wPrivatePrintFlags),
           NUMBER(main.Notify.bAskJobStorageId), NUMBER(main.wUserBoxMode), NUMBER(main.wUserBoxNumber), WHOLE(main.szUserBoxPassword),
           NUMBER(main.PrintFlags.bAskVirtualMailBox), WHOLE(main.dwVirtualMailBoxes), NUMBER(main.bVirtualMailBoxListRead)),
    CHOICE(WHOLE(main.szCustomJobName), WHOLE(main.szCustomJobNameLong)),
    CHOICE(NUMBER(main.Barcode.nPlacement), NUMBER(main.Barcode.nPosition), NUMBER(main.Barcode.bVertical)),
    CHOICE(NUMBER(main.Notify.nMode)),
};
#undef COLOR_BALANCE
#undef PUBLIC_FLAGS
#undef CHOICE
#undef WHOLE
#undef NUMBER

// ---- carrying them ------------------------------------------------------------------------------------------------------------------
template<class Record>
class Changes {
public:
    // Keeps references only, so the three records must outlive the object. The methods are const
    // and still write to the target.
    Changes(const Record& before, const Record& after, Record& target) : m_before(before), m_after(after), m_target(target) {}

    // One changed bit within a row takes the whole row, unchanged members included. If bPdlEntry
    // goes from 1 to 2 while bPdlID stays 5, a target with 3 and 7 gets 2 and 5, not the mixture 2
    // and 7.
    void CarryTogether(std::span<const Choice<Record>> choices) const {
        for (const Choice<Record> choice : choices) {
            Record all = {};
            choice(all);
            const auto bits = AsBytes(all), before = AsBytes(m_before), after = AsBytes(m_after);
            bool bChanged = false;
            // Differences outside the row's mask don't count here; they are found by their own row
            // or by a later pass.
            for (SIZE_T n = 0; n < sizeof(Record); ++n) bChanged |= ((before[n] ^ after[n]) & bits[n]) != 0;
            if (bChanged) Take(choice);
        }
    }
    // Used directly, it copies a row from m_after without comparing anything.
    void Take(Choice<Record> choice) const {   // also when it is the same
        Record all = {};
        choice(all);
        for (SIZE_T n = 0; n < sizeof(Record); ++n) TakeBits(n, AsBytes(all)[n]);
    }
    // For numbers and texts, which bits would spoil: if a number goes from 1 to 2 while the target
    // has 4, taking the changed bits alone would give 6, which nobody chose. Here the target gets
    // 2. Pointers to members can't name bit fields, so those are left to the rows and to
    // CarryBits.
    template<class... Member>
    void CarryEach(Member Record::*... members) const {
        // Compares and copies the bytes of the whole member, so arrays and structures work as
        // well. What lies behind the end of a text counts, too.
        const auto carry = [this](auto member) {
            constexpr SIZE_T cbMember = sizeof(m_after.*member);
            if (std::memcmp(&(m_before.*member), &(m_after.*member), cbMember))
                std::memcpy(static_cast<void*>(&(m_target.*member)), &(m_after.*member), cbMember);
        };
        (carry(members), ...);
    }
    // Right for flags, where each bit stands for itself: if 0001 becomes 0011 and the target has
    // 0101, it gets 0111 and keeps the flag that was set elsewhere. Members already carried by the
    // other passes don't change again, as their differing bits already have the new value.
    void CarryBits() const {
        const auto before = AsBytes(m_before), after = AsBytes(m_after);
        for (SIZE_T n = 0; n < sizeof(Record); ++n) TakeBits(n, before[n] ^ after[n]);
    }

private:
    // Bits set in bBits come from m_after, the others stay the target's. The caller keeps n below
    // the size of the record.
    void TakeBits(SIZE_T n, int bBits) const {
        BYTE& target = reinterpret_cast<BYTE*>(&m_target)[n];
        target = static_cast<BYTE>((target & ~bBits) | (AsBytes(m_after)[n] & bBits));
    }

    const Record &m_before, &m_after;
    Record& m_target;
};

}   // namespace

// Texts and numbers that stand by themselves are named here; of what is left, each bit does.
void CarryChanges(const PRINTER_SETUP& before, const PRINTER_SETUP& after, PRINTER_SETUP& setup) {
    // A copy, as the caller's record must stay as it is. Whatever is set back to its former value
    // below counts as unchanged, and the target keeps its own.
    PRINTER_SETUP changed = after;
    // Size and version describe how a record is laid out, so the target's must stay with the
    // target.
    changed.dwSize = before.dwSize;
    changed.dwVersion = before.dwVersion;
    // What is worked out for the settings in use only holds in memory.
    changed.JobFlags.bDevModeLoaded = before.JobFlags.bDevModeLoaded;
    changed.JobFlags.bAppProfileActive = before.JobFlags.bAppProfileActive;
    changed.VpdlOptions.bForcedNup = before.VpdlOptions.bForcedNup;
    changed.StateFlags.bMonoPresetLogin = before.StateFlags.bMonoPresetLogin;
    changed.bPrintRestricted = before.bPrintRestricted;

    using R = PRINTER_SETUP;
    // Compares with the adjusted copy, not with after itself; otherwise the fields set back above
    // would be carried all the same.
    const Changes changes(before, changed, setup);
    changes.CarryTogether(SETUP_CHOICES);
    // A new number or text that belongs to no row has to be added here. Left to CarryBits, it
    // could be mixed from two values.
    changes.CarryEach(&R::wPunchUnit, &R::szAccountCode, &R::dwMemorySize, &R::dwRamDiskSize, &R::szOldUserName, &R::szOldDepartment,
                      &R::szReserved160, &R::dwReserved196, &R::bRenderEntry, &R::wPdlGroup2Options, &R::dwPdlGroup2Flags,
                      &R::wPdlGroup3Options, &R::dwPdlGroup3Flags, &R::wUnits, &R::wReserved236, &R::wReserved238, &R::wReserved240,
                      &R::bReserved242, &R::wUILanguage, &R::dwReserved408, &R::dwReserved488, &R::szLoginID, &R::szLoginPassword,
                      &R::szReserved1057, &R::szReserved1186, &R::szReserved1251, &R::szGuiLockPassword, &R::wszReserved1396,
                      &R::szLongLoginID, &R::szDomainLoginID, &R::bPolicyManagerInstalled, &R::bPolicyManagerOn, &R::wszPolicyManagerUser,
                      &R::wszPolicyManagerPassword, &R::wszPolicyManagerServer, &R::szPolicyManagerPort, &R::bPrintRestricted,
                      &R::dwPolicyAuthMode, &R::dwSaveDate, &R::dwSaveTime, &R::bReserved4187, &R::wszEmailAddress,
                      &R::bShowUserAccountInfo, &R::bCustomMediaNames, &R::bAutoDetectSiteServer, &R::bSuspendMode, &R::szUserName,
                      &R::szDepartment, &R::wszLongEmailAddress, &R::dwReserved6020, &R::bAskUserName, &R::wOptionNames,
                      &R::wReassignedSources, &R::bReserved6670, &R::bPunchFourOnly, &R::szLongLoginPassword);
    // What is left are flags that may change one by one.
    changes.CarryBits();
    // The copy holds logins and passwords, which shouldn't stay behind on the stack.
    WipeMemory(&changed, sizeof changed);
}

static void CarryChanges(const JobSettings& before, const JobSettings& after, JobSettings& settings) {
    JobSettings changed = after;
    // Versions and sizes tell how the target's own memory is laid out. Another dmDriverExtra, for
    // example, would announce a private area of the wrong length.
    changed.devMode.dmSpecVersion = before.devMode.dmSpecVersion;
    changed.devMode.dmDriverVersion = before.devMode.dmDriverVersion;
    changed.devMode.dmSize = before.devMode.dmSize;
    changed.devMode.dmDriverExtra = before.devMode.dmDriverExtra;
    changed.main.Header = before.main.Header;
    changed.main.Chosen.dwLists = before.main.Chosen.dwLists;   // others' positions may be of other lists; with the ids all are found again
    // What the driver itself notes there holds only where it was written (DriverNotes.h).
    changed.main.Qvpm = before.main.Qvpm;
    changed.main.Policy = before.main.Policy;
    changed.main.bColorAllowed = before.main.bColorAllowed;
    // The members of the print size may differ although the same one is chosen. Its whole row is
    // then set back to the former state, so that the row finds no change and doesn't overwrite the
    // target's choice.
    if (GetChosenPrintSize(before.main) == GetChosenPrintSize(after.main))   // others may have chosen one since
        Changes(before, before, changed).Take(PRINT_SIZE);

    const Changes changes(before, changed, settings);
    // The rows see public fields and main block at once; a change in either takes both sides of
    // the row.
    changes.CarryTogether(JOB_CHOICES);
    using D = DEVMODEW;
    // A pointer to a member can't reach into a nested structure, so the public fields, the main
    // block and its tab settings each get an object of their own over the same records.
    Changes(before.devMode, changed.devMode, settings.devMode)
        .CarryEach(&D::dmDeviceName, &D::dmOrientation, &D::dmScale, &D::dmCopies, &D::dmDuplex, &D::dmTTOption, &D::dmLogPixels,
                   &D::dmBitsPerPel, &D::dmPelsWidth, &D::dmPelsHeight, &D::dmDisplayFlags, &D::dmDisplayFrequency, &D::dmDitherType,
                   &D::dmReserved1, &D::dmReserved2, &D::dmPanningWidth, &D::dmPanningHeight);
    using M = PD_MAIN;
    Changes(before.main, changed.main, settings.main)
        .CarryEach(&M::DestPaper, &M::SourcePaper, &M::wDuplexMode, &M::wDefaultPaper, &M::bReserved411, &M::wInkSimulation,
                   &M::wMonitorSimulation, &M::wCopies, &M::bReserved476, &M::fScaleOffsetX, &M::fScaleOffsetY, &M::bReserved551,
                   &M::dwColorAdjustMethod, &M::dwColorAdjustSubKind, &M::nHueMaster, &M::fHueRed, &M::fHueYellow, &M::fHueGreen,
                   &M::fHueCyan, &M::fHueBlue, &M::fHueMagenta, &M::fLightness, &M::fContrast, &M::fSaturation, &M::fRedLevel,
                   &M::fGreenLevel, &M::fBlueLevel, &M::ColorAdjust1, &M::ColorAdjust2, &M::ColorAdjust3, &M::dwColorAdjustID,
                   &M::wColorTemperature, &M::dwCIERedX, &M::dwCIERedY, &M::dwCIEGreenX, &M::dwCIEGreenY, &M::dwCIEBlueX, &M::dwCIEBlueY,
                   &M::dwGamma, &M::wPDL, &M::wColorCorrectStyle, &M::wNupPageOrder, &M::szProfileName, &M::bJobNameOverwrite,
                   &M::bReserved2131, &M::wTrappingLevel, &M::dwWatermarkWidth, &M::dwWatermarkHeight, &M::wPaperCode, &M::abKept2148,
                   &M::bImageCompression, &M::bPrintPreview, &M::wStatusMonitor, &M::bLongPaper, &M::bReserved2221, &M::wThinLine,
                   &M::Account, &M::wCarbonCopyWord, &M::wScreenMode, &M::wOverPrint, &M::bCarried3856, &M::dAccountUsed, &M::dAccountLimit,
                   &M::abAccountRule, &M::bSecondCarbonCopy, &M::bSecondCarbonCopyFlag, &M::dwSecondCopyCount, &M::wszSecondCopyText,
                   &M::SecondCopies, &M::bUsageReport1, &M::bUsageReport2, &M::bCustomPaperPerUser, &M::bProfilesPerUser,
                   &M::bUsePaperPreference, &M::bReserved5831, &M::wNoPoster, &M::wCarried5834, &M::dwColorBalanceChannel,
                   &M::dwColorEntries, &M::dwColorReset5968, &M::dwColorReset5984, &M::dwColorReset5988, &M::bReserved6005);
    using T = TabSettings;
    // The members of Tab that are in no row. Without this pass the numbers among them would be
    // carried bit by bit.
    Changes(before.main.Tab, changed.main.Tab, settings.main.Tab)
        .CarryEach(&T::crCustomText, &T::nCustomColors, &T::fTabLength, &T::fCarried148, &T::bNoText, &T::dwTabKind, &T::nTabCount,
                   &T::bCustomTabsSet, &T::bTabInsertOn);
    // Covers the whole joined record again, public flags in dmFields included.
    changes.CarryBits();
    // This copy, too, holds secrets, such as szAccessCode and szUserBoxPassword.
    WipeMemory(&changed, sizeof changed);
}

// Works in place on device modes with a public part of full size, since whole DEVMODEWs are read
// and written.
void CarryChanges(DEVMODEW& before, DEVMODEW& after, DEVMODEW& devMode) {
    const auto *pBefore = FindBlock<PD_MAIN>(&before), *pAfter = FindBlock<PD_MAIN>(&after);
    auto* const pMain = FindBlock<PD_MAIN>(&devMode);
    // The main block takes part only if all three have one. Otherwise empty ones stand in on every
    // side: they show no difference, and only public fields are carried.
    const bool bMain = pBefore && pAfter && pMain;
    const auto join = [=](const DEVMODEW& publicFields, const PD_MAIN* pBlock) {
        return JobSettings{publicFields, bMain ? *pBlock : PD_MAIN{}};
    };
    // The target's current state, which the passes then change; what they don't touch goes back
    // below as it was.
    JobSettings settings = join(devMode, pMain);
    CarryChanges(join(before, pBefore), join(after, pAfter), settings);
    // Writes the public part only. The private area behind it doesn't move, so pMain still points
    // to the block.
    devMode = settings.devMode;
    if (bMain) *pMain = settings.main;
}

// A missing block is never the same, so one that is new counts as changed. Sizes are compared
// first, which keeps the comparison of bytes within both blocks.
static bool IsSameBlock(const PD_HEADER* pOne, const PD_HEADER* pOther) {
    return pOne && pOther && pOne->dwSize == pOther->dwSize && !std::memcmp(pOne, pOther, pOne->dwSize);
}

// Settings that are made together lie in one block; only the main one has those of all themes.
void CarryChanges(CPrinterData& printer, DEVMODEW& before, DEVMODEW& after, DEVMODEW& devMode, WORD wLeftOutID) {
    // Before the other blocks, as pointers into the private area aren't kept from this call while
    // blocks are put into it.
    CarryChanges(before, after, devMode);
    // The later state needs no test: the loop meets a main block only if that state has one.
    const bool bMainCarried = FindBlock<PD_MAIN>(&before) && FindBlock<PD_MAIN>(&devMode);
    const PrivateBlockChain formerBlocks(&before);
    // Goes through the later state only. A block that is missing there isn't removed from the
    // target.
    for (const PD_HEADER* pBlock : PrivateBlockChain(&after)) {
        const PD_HEADER* pFormer = formerBlocks.Find(pBlock->wMainID, pBlock->wSubID);
        // A main block that was merged above must not be put again, or it would replace the merged
        // one with the later state as a whole. If it couldn't be merged, it is treated like the
        // other blocks. The caller can name one more kind to leave out.
        const bool bLeftOut = pBlock->wMainID == (bMainCarried ? PD_ID_MAIN : 0) || pBlock->wMainID == wLeftOutID;
        // Taken whole: if a single setting in a block has changed, the others in it go along, even
        // where the target had different ones.
        if (!bLeftOut && !IsSameBlock(pBlock, pFormer)) printer.PutPrivateBlock(pBlock, &devMode);
    }
}
