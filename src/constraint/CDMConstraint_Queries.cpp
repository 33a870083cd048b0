/*
 * Answers what the printer, or the printer together with given settings, can do in finishing,
 * stored jobs, duplex, booklets and buffering. Queries without settings look at model flags,
 * installed options and the setup; the overloads with settings ask those first and then add paper,
 * source, media type and page order. The page order helpers compare the order asked for with what
 * the printer does itself, and booklets, duplex and buffering build on that comparison. The
 * settings are only read here.
 */
#include <algorithm>
#include "api/PrinterValues.h"
#include "common/DebugLog.h"
#include "common/SpoolerPorts.h"
#include "constraint/CDMConstraint.h"
#include "printerdata/CPrinterData.h"
#include "settings/ExtraSheets.h"
#include "settings/Finishing.h"
#include "settings/SettingPapers.h"

// ---- finishing that the printer offers ----------------------------------------------------------------------------------------

bool CDMConstraint::IsPunchAvailable() { return m_pBase && m_pBase->Flags1.Punch; }

// Needs an installed bin whose finisher punches, whereas IsPunchAvailable is content with the
// model's flag.
bool CDMConstraint::IsPunchUnitAvailable() { return HasInstalledBin(Punches); }
bool CDMConstraint::IsStapleAvailable() { return HasInstalledBin(Staples); }
bool CDMConstraint::IsFoldAvailable() { return HasInstalledBin(Stitches); }
bool CDMConstraint::HasOffsetBin() { return HasPrinter() && ::HasOffsetBin({m_pPrinterData, nullptr}); }
bool CDMConstraint::IsOffsetAvailable() { return HasInstalledBin(Offsets); }

bool CDMConstraint::HasRotateBin() { return HasPrinter() && ::HasRotateBin({m_pPrinterData, nullptr}); }

bool CDMConstraint::IsRotateAvailable() {
    // Copies are turned by drawing on a pair of bins, so the model's paper rule, storage for the
    // rotation and an installed pair must come together.
    return HasPrinter() && m_pBase->Flags3.RotateCollate_Paper_Size && HasRotationStorage(m_pBase, m_pSetup) &&
           HasInstalledBin(IsRotatePair);
}

// ---- stored jobs -----------------------------------------------------------------------------------------------------------------

bool CDMConstraint::IsJobRetentionSupported() {
    // A RAM disk alone isn't enough; the model must also allow job retention on it.
    return m_pBase && (m_pBase->Flags1.HDD || (m_pBase->Flags1.RAM_Disk && m_pBase->Flags3.Job_Retention_via_RAM_DISK));
}

bool CDMConstraint::IsJobRetentionAvailable() {
    if (!HasPrinter() || !IsJobRetentionSupported() || m_pSetup->bPdlID == PDL_PDF) return false;
    if (m_pBase->Flags3.Job_Retention_via_RAM_DISK && m_pSetup->DeviceFlags.bRamDisk) return true;
    // A built-in hard disk counts without being reported as installed; any other needs a disk flag
    // in the setup.
    return m_pBase->Flags1.HDD && (m_pBase->Flags1.BuiltInHardDisk || HasDisk());
}

bool CDMConstraint::IsJobNameSupported() {
    constexpr DWORD CUSTOMER_WITHOUT_JOB_NAMES = 7;
    return IsJobRetentionSupported() && m_pBase->Flags4.Custom_UI != CUSTOMER_WITHOUT_JOB_NAMES;
}

bool CDMConstraint::IsVirtualMailBoxModel() { return m_pBase && !m_pBase->Flags5.CustomBox; }
bool CDMConstraint::IsUserBoxModel() { return m_pBase && m_pBase->Flags5.CustomBox; }

// Jobs then lie on the RAM disk, which has no boxes.
bool CDMConstraint::IsStorageBlocked() {
    // The pointers are used unchecked, so callers ask HasPrinter first. A print box model with its
    // hard disk installed isn't blocked, even with the RAM disk on.
    if (!m_pBase->Flags3.Job_Retention_via_RAM_DISK || !m_pSetup->DeviceFlags.bRamDisk) return false;
    return !(m_pBase->Flags1.HDD && IsPrintBoxModel(m_pBase) && m_pSetup->DeviceFlags.bHardDisk);
}

bool CDMConstraint::IsVirtualMailBoxAvailable() {
    if (!HasPrinter() || !IsVirtualMailBoxModel() || IsStorageBlocked()) return false;
    if (m_pSetup->bPdlID == PDL_VPDL && !m_pBase->Flags1.VPDLNewVMB) return false;
    if (!m_pSetup->DeviceFlags.bHardDisk && (IsPrintBoxModel(m_pBase) || m_pBase->Flags1.CodeJobs)) return false;
    // The printer is asked last, after the cheaper tests. A value that can't be read counts as 0
    // boxes and so as unavailable.
    return ReadPrinterValue(*m_pPrinterData, "ZqVMBCount").Get<DWORD>().value_or(0) != 0;
}

bool CDMConstraint::IsUserBoxAvailable() {
    if (!HasPrinter() || !IsUserBoxModel() || IsStorageBlocked()) return false;
    if (m_pSetup->DeviceFlags.bHardDisk) return true;
    // Without a hard disk, only a model with CodeJobs that is no print box model has user boxes,
    // and an SSD takes them away again.
    return !IsPrintBoxModel(m_pBase) && m_pBase->Flags1.CodeJobs && !m_pSetup->DeviceFlags.bSSD;
}

bool CDMConstraint::IsCodeJobAvailable() {
    if (!HasPrinter()) return false;
    if (m_pSetup->DeviceFlags.bHardDisk) return true;
    // Reached without a hard disk: models with CodeJobs and print box models need one, the others
    // don't.
    return !m_pBase->Flags1.CodeJobs && !IsPrintBoxModel(m_pBase);
}

// Doesn't test m_pSetup, so it may only be asked once HasPrinter has succeeded.
bool CDMConstraint::HasDisk() { return m_pSetup->DeviceFlags.bHardDisk || m_pSetup->DeviceFlags.bSSD; }
bool CDMConstraint::IsQuickCopyAvailable() { return HasPrinter() && HasDisk(); }
bool CDMConstraint::IsJobStorageModeAvailable() { return IsQuickCopyAvailable(); }

bool CDMConstraint::IsProofHoldAvailable() {
    if (!HasPrinter()) return false;
    const bool bOnRamDisk = m_pBase->Flags3.Job_Retention_via_RAM_DISK && m_pSetup->DeviceFlags.bRamDisk;
    if (!IsPrintBoxModel(m_pBase)) return HasDisk() || bOnRamDisk;
    // On print box models an SSD counts only while the RAM disk is off. With both on, the answer
    // depends on whether the model can keep jobs on the RAM disk.
    return m_pSetup->DeviceFlags.bHardDisk || bOnRamDisk || (m_pSetup->DeviceFlags.bSSD && !m_pSetup->DeviceFlags.bRamDisk);
}

bool CDMConstraint::IsPrivatePrintAvailable() { return IsProofHoldAvailable(); }

// ---- two-sided printing ------------------------------------------------------------------------------------------------------------

bool CDMConstraint::IsDuplexAvailable() {
    if (!HasPrinter() || m_pSetup->bPdlID == PDL_GLYPHCODE) return false;
    // With a duplex unit the setup decides; without one, only a local printer or the network
    // setting for manual duplex makes it possible.
    if (!m_pBase->Flags3.DuplexUnitEmpty) return HasDuplexUnit(m_pBase, m_pSetup);
    return m_pSetup->DeviceFlags.bManualDuplexNetwork || m_pPrinterData->IsPrinterLocal();   // the user turns the stack
}

bool CDMConstraint::IsDuplexAvailable(const Settings& settings) {
    if (!HasRulesFor(settings) || !IsDuplexAvailable() || settings.pMain->LayoutFeature3.bOn) return false;
    const MEDIASOURCE_TABLE_ENTRY source = GetPaperSource(settings.pMain->wPaperSourceIndex);
    if (m_pBase->Flags3.DuplexUnitEmpty)   // the stack goes back where it came from
        return !IsOneOf(source.dwValueID, 0, SOURCE_MANUAL, SOURCE_AUTO) && !HasExtraSheets(*settings.pMain) &&
               !HasReverseOrderConflict(settings);
    // Source, paper and media type must each allow it. A missing media type record refuses, but
    // only on models that have media types.
    if (!source.bDuplex || !IsDuplexPaper(settings)) return false;
    const MD_MEDIATYPE* pMediaType = GetMediaType(settings);
    return !m_pBase->Flags1.MediaTypesPresent || (pMediaType && pMediaType->Duplex);
}

// ---- booklets ------------------------------------------------------------------------------------------------------------------------

bool CDMConstraint::IsBookletAvailable() {
    if (!HasPrinter() || IsOneOf(m_pSetup->bPdlID, PDL_GLYPHCODE, PDL_PDF)) return false;
    return m_pBase->Flags3.Booklet2 ? HasDuplexUnit(m_pBase, m_pSetup) : m_pBase->Flags1.Booklet;
}

bool CDMConstraint::IsBookletAvailable(const Settings& settings) {
    if (!HasRulesFor(settings) || !IsBookletAvailable()) return false;
    // A reverse order that the user asked for doesn't block the booklet, because
    // IsReverseOrderAllowed then refuses it and ResolveConflicts clears it. A conflict that comes
    // from the printer's own reversing can't be cleared that way and does block.
    const bool bOrderGivesWay = settings.pMain->PrintFlags.bReversePageOrder;
    const bool bNeedsDuplex = m_pBase->Flags3.Booklet2;
    if (bNeedsDuplex && (!IsDuplexAvailable(settings) || (HasReverseOrderConflict(settings) && !bOrderGivesWay))) return false;
    return IsBookletPaper(settings) && !settings.pMain->LayoutFeature3.bOn;
}

bool CDMConstraint::IsBookletPaper(const Settings& settings) {
    constexpr WORD NO_BOOKLET = 1;   // Attribute
    if (!HasRulesFor(settings)) return false;
    const MD_PAPERSIZE* pPaper = GetJudgedPaper(settings);
    // Paper without a record is accepted here, unlike in IsStaplePaper. Full ledger is accepted
    // with a special finisher whatever its record says.
    if (!pPaper || (pPaper->ValueID == PAPER_LEDGER_FULL && GetFinisherOptions().bSpecial)) return true;
    if (m_pBase->Flags3.Booklet2) return pPaper->Duplex && !(pPaper->Attribute & NO_BOOKLET);
    // Models without Flags3.Booklet2 go by this fixed list and not by the duplex data of the
    // paper.
    return IsOneOf(pPaper->StringID, PAPERCODE_LETTER, PAPERCODE_A4, PAPERCODE_386, PAPERCODE_389, PAPERCODE_391, PAPERCODE_489);
}

// ---- papers that can be stapled -------------------------------------------------------------------------------------------------------

// What a finisher with a booklet stitcher can't staple.
static bool IsPaperRefusedByStitcher(const MD_BASE* pBase, WORD wPaperID, bool bBooklet) {
    // Types 6 and 7 refuse their papers for any staple; type 5 and the default refuse only
    // booklets. B5 on type 5 can thus be stapled as loose sheets but not as a booklet.
    switch (pBase->QVStapleType) {
        case 5:
            return bBooklet && wPaperID == PAPER_B5;
        case 6:
            return IsOneOf(wPaperID, PAPER_B5, PAPER_FOLIO, PAPER_OFICIO2, PAPER_8K, PAPER_16K, PAPER_FOOLSCAP);
        case 7:
            return IsOneOf(wPaperID, PAPER_B5, PAPER_FOLIO, PAPER_LEDGER_FULL, PAPER_16K, PAPER_FOOLSCAP);
        default:
            return bBooklet && IsOneOf(wPaperID, PAPER_LEGAL, PAPER_B5);
    }
}

bool CDMConstraint::IsStaplePaper(const Settings& settings) {
    if (!HasRulesFor(settings)) return false;
    const PD_MAIN& main = *settings.pMain;
    const MD_PAPERSIZE* pPaper = GetJudgedPaper(settings);
    const MD_FINISHING* pFinisher = GetFinisher(GetOutputBin(settings));
    if (!pPaper || !pFinisher) return false;
    const FinisherOptions options = GetFinisherOptions();
    const WORD wPaperID = pPaper->ValueID;
    // Has to come before the stitcher's list, which refuses full ledger for type 7 and would hide
    // the exception for special finishers.
    if (m_pBase->QVStapleType == 7 && wPaperID == PAPER_LEDGER_FULL) {
        if (options.bSpecial) return true;
        if (IsFullInnerFinisherModel(m_pBase) && IsOptionInstalled({OPT_INTERNAL_FINISHER_2})) return false;
    }
    if (pFinisher->BookletStitch && IsPaperRefusedByStitcher(m_pBase, wPaperID, IsBookletMade(main))) return false;

    // For folded sheets ZStaple replaces Staple entirely, and mixed binding passes without it.
    if (HasFoldUnit() && main.Fold2.bEngineeringFold) return HasMixedBinding(main) || pPaper->ZStaple;
    return pPaper->Staple || (options.bLargeSheets && IsOneOf(wPaperID, PAPER_SRA3, PAPER_13X19_2, PAPER_13X19));
}

// ---- page order and buffering -----------------------------------------------------------------------------------------------------------

bool CDMConstraint::IsReversedByPrinter(const Settings& settings) {
    // True only for face-up output on a model that doesn't rule reversing out and with the setup
    // flag on.
    return settings.pMain->PrintFlags.bFaceUp && !m_pBase->Flags3.DisableReverseOrder && m_pSetup->DeviceFlags.bDisableFaceUpReverse;
}

// The printer's own page order, and the one that is asked for, don't come out right together with other settings.
bool CDMConstraint::HasReverseOrderConflict(const Settings& settings) {
    const PD_MAIN_PrintFlags flags = settings.pMain->PrintFlags;
    // Asking for reverse order while the printer doesn't reverse is a conflict, and so is the
    // opposite; if both agree there is none. The printer's default bin never conflicts.
    return !flags.bDefaultBin && flags.bReversePageOrder != IsReversedByPrinter(settings);
}

bool CDMConstraint::IsHeldBack(const Settings& settings) {
    if (!HasRulesFor(settings)) return false;
    const PD_MAIN& main = *settings.pMain;
    DebugLogPrint("CDMConstraint::CheckBufferingReq()\n");
    if (m_pBase->Flags1.FixedPageOrder) return false;
    const bool bBacking = main.Interleaving.bInterleaving && main.Interleaving.bPrintBacking;
    const bool bExtraSheets =
        main.Cover.bCover || main.PageInsert.bPageInsert || main.Tab.bTabInsertOn || main.ChapterInsert.bChapterInsert || bBacking;
    const bool bBooklet = IsBookletMade(main) && m_pBase->Flags3.Booklet2;
    // Each of these needs held pages whatever the output order is, so the order is compared only
    // when none applies.
    if (bExtraSheets || main.DuplexFlags.bManualDuplex || bBooklet || main.wPagesPerSheet >= 2) return true;

    const PD_MAIN_PrintFlags flags = main.PrintFlags;
    if (flags.bDefaultBin) return false;
    // For face-up output this is the opposite of IsReversedByPrinter. Such a bin needs reversing,
    // so a job in normal order is held back, while one asked for in reverse order comes out right
    // as it is.
    const bool bNeedsReversing = flags.bFaceUp && (m_pBase->Flags3.DisableReverseOrder || !m_pSetup->DeviceFlags.bDisableFaceUpReverse);
    return flags.bReversePageOrder != bNeedsReversing;
}

bool CDMConstraint::IsBufferingReq(const Settings& settings) {
    const PD_MAIN& main = *settings.pMain;
    const MD_OUTPUTBIN* pBin = GetOutputBin(settings);
    const bool bIntoMailbox = !main.Mailbox.bMailboxOn && pBin && pBin->ValueID == BIN_MAILBOX;
    // Collated copies without printer storage have to be buffered. With storage, without
    // collating, or on the way into a mailbox bin, only the page order and the layout decide.
    if (!main.PrintFlags.bCollate || HasStorage() || bIntoMailbox) return IsHeldBack(settings);
    DebugLogPrint("CDMConstraint::IsBufferingReq(): true \n");
    return true;
}
