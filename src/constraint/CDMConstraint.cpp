/*
 * Brings a whole device mode in line with the model, the printer's setup and the installed
 * options. ApplyConstraints repeats ApplyOnce on the same settings until a pass leaves their bytes
 * as it found them. ApplyOnce changes the public fields and the main block in place, in a
 * deliberate order: papers, scaling, conflicts and layout, then collation and finishing, and last
 * the basic settings, which are judged by what the earlier steps left. The small lookups turn
 * indices from the settings into model records; they use the header and the setup unchecked, so
 * HasPrinter or HasRulesFor has to be asked first.
 */
#include "constraint/CDMConstraint.h"
#include <algorithm>
#include "common/HostInfo.h"
#include "modeldata/ModelLookup.h"
#include "printerdata/CPrinterData.h"
#include "settings/DriverNotes.h"
#include "settings/Finishing.h"
#include "settings/PagesPerSheet.h"
#include "settings/PaperSourceField.h"
#include "settings/PrintSize.h"

// Without printer data both pointers stay null, which makes HasPrinter false and so keeps the
// rules off.
CDMConstraint::CDMConstraint(CApiPrinterData* pPrinterData)
    : m_pPrinterData(pPrinterData),
      m_pBase(pPrinterData ? pPrinterData->GetModelHeader() : nullptr),
      m_pSetup(pPrinterData ? pPrinterData->ViewPrinterSetup() : nullptr),
      m_CommonData(pPrinterData) {}

// ---- what the rules stand on -------------------------------------------------------------------------------------------------

bool CDMConstraint::HasRulesFor(const Settings& settings) const {
    return HasPrinter() && settings.pMain && settings.pDevMode->dmSize == sizeof(DEVMODEW);
}

const MD_PAPERSIZE* CDMConstraint::GetPaper(WORD wIndex) { return GetRecord<MD_PAPERSIZE>(*m_pPrinterData, wIndex); }
const MD_MEDIATYPE* CDMConstraint::GetMediaType(const Settings& settings) {
    return GetRecord<MD_MEDIATYPE>(*m_pPrinterData, settings.pMain->wMediaTypeIndex);
}

MEDIASOURCE_TABLE_ENTRY CDMConstraint::GetPaperSource(WORD wIndex) {
    return DecodePaperSource(m_pPrinterData->GetModelRecord(MD_KIND_PAPERSOURCE, wIndex), wIndex);
}

WORD CDMConstraint::GetInstalledBinIndex(const Settings& settings) {
    const MD_ENTRYCODE* pInstalled = m_CommonData.GetEntryCodeRecord();
    const WORD wIndex = settings.pMain->wOutputBinIndex;
    // Bit n of OutputEntryCode stands for bin n: with the value 5, bins 0 and 2 are kept and bin 1
    // becomes 0. The test for 32 comes first because a larger shift would be undefined. Without a
    // record the choice is taken as it is.
    return pInstalled && !(wIndex < 32 && pInstalled->OutputEntryCode >> wIndex & 1) ? 0 : wIndex;
}

const MD_OUTPUTBIN* CDMConstraint::GetOutputBin(const Settings& settings) {
    return GetRecord<MD_OUTPUTBIN>(*m_pPrinterData, GetInstalledBinIndex(settings));
}

// Bins without finisher name the first record, which can do nothing. The list tells the punch unit that is installed.
const MD_FINISHING* CDMConstraint::GetFinisher(const MD_OUTPUTBIN* pBin) {
    const std::span<const MD_FINISHING> finishers = m_CommonData.GetFinishingList();
    return pBin && pBin->Finisher < finishers.size() ? &finishers[pBin->Finisher] : nullptr;
}

std::vector<CDMConstraint::OutputBin> CDMConstraint::GetOutputBins() {
    std::vector<OutputBin> bins;
    for (const MODEL_FLAG_ENTRY& entry : m_CommonData.MarkInstalledBins(m_pSetup->dwInstalledOptions)) {
        const auto* pBin = AsRecord<MD_OUTPUTBIN>(entry.pRecord);
        // The index is the bin's place in the list, so bins that aren't installed must stay in it.
        // Finisher 0 becomes null here, whereas GetFinisher would return the first record.
        bins.push_back({static_cast<WORD>(bins.size()), entry.bFlag != 0, pBin, pBin->Finisher ? GetFinisher(pBin) : nullptr});
    }
    return bins;
}

bool CDMConstraint::HasInstalledBin(BinTest test) {
    return HasPrinter() && std::ranges::any_of(GetOutputBins(), [=](const OutputBin& bin) { return bin.bInstalled && test(bin); });
}

std::span<const MODEL_OPTION_ENTRY> CDMConstraint::GetDeviceOptions() { return m_CommonData.GetDeviceOptionList(); }

bool CDMConstraint::HasStorage() {
    const PRINTER_SETUP_DeviceFlags device = m_pSetup->DeviceFlags;
    return device.bHardDisk || device.bRamDisk || device.bSSD || HasInternalStorage(m_pBase);
}

bool CDMConstraint::IsOptionInstalled(std::initializer_list<DeviceOptionType> types) {
    return std::ranges::any_of(GetDeviceOptions(), [&](const MODEL_OPTION_ENTRY& option) {
        return option.bInstalled && std::ranges::find(types, option.pRecord->Description) != types.end();
    });
}

// ---- the pass over a whole device mode --------------------------------------------------------------------------------------------

// Without the room behind the last block.
static std::span<const BYTE> GetUsedBytes(DEVMODEW& devMode) {
    return {reinterpret_cast<const BYTE*>(&devMode), devMode.dmSize + PrivateBlockChain(&devMode).GetUsedSize()};
}

// What one rule changes may concern a rule before it, so the rules are applied until all of them are content.
DWORD CDMConstraint::ApplyConstraints(const Settings& settings) {
    constexpr int MOST_ROUNDS = 8;
    if (!HasRulesFor(settings)) return 1;
    int nRounds = 0;
    // m_before is filled before each pass, so equality means that the last pass changed nothing.
    // If one pass settles everything, a second one confirms it, and the third comparison ends the
    // loop with nRounds at 2. The limit stops rules that keep undoing each other.
    for (; nRounds < MOST_ROUNDS && !std::ranges::equal(m_before, GetUsedBytes(*settings.pDevMode)); ++nRounds) {
        const std::span<const BYTE> bytes = GetUsedBytes(*settings.pDevMode);
        m_before.assign(bytes.begin(), bytes.end());
        ApplyOnce(settings);
    }
    // No round at all means that the settings are still those the previous call ended with.
    return nRounds == 0;
}

void CDMConstraint::ApplyOnce(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    // Has to be read before the next line, which builds dmFields anew from the printer's own
    // fields.
    const DWORD dwScale = settings.pDevMode->dmFields & DM_SCALE;   // the printer has no say in it
    settings.pDevMode->dmFields = ToPrinterData(m_pPrinterData)->GetDevModeFields() | DM_PAPERLENGTH | DM_PAPERWIDTH | dwScale;
    SelectPapers(settings);
    UpdatePageScaling(settings);
    ResolveConflicts(settings);
    CorrectNupAndCovers(settings);
    ReplacePagesPerSheet(main, main.wPagesPerSheet);   // programs may have changed nothing but the number
    CorrectLayoutNotes(main);
    CorrectBindingGutter(settings);   // which goes by the pages per sheet
    CorrectPosterMode(settings);
    CorrectFullBleed(settings);
    // Interleaving sheets survive only with transparencies, or on models without media types or
    // with a fixed page order.
    if (m_pBase->Flags1.MediaTypesPresent && settings.pDevMode->dmMediaType != MEDIA_TRANSPARENCY && !m_pBase->Flags1.FixedPageOrder)
        main.Interleaving.bInterleaving = main.Interleaving.bPrintBacking = 0;
    UpdateCollation(settings);
    constexpr DWORD GLOSS_ON_ONE_SIDE = 2;   // Color_UI_Type
    if (m_pBase->Flags2.Color_UI_Type == GLOSS_ON_ONE_SIDE && main.DuplexFlags.bDuplex) main.ColorOptions.bGloss = 0;
    CorrectFinishing(settings);
    // Both checks read pages per sheet, scaling, booklet and poster mode or the resolution, so
    // they have to follow the steps that correct these.
    CheckBasicSettings(settings);
    CheckBasicSettings2(settings);

    PD_MAIN_CoverPrint& print = main.CoverPrint;
    main.Cover.bCoverPrinted = print.bFrontOutside || print.bFrontInside || print.bBackOutside || print.bBackInside;
    // Which back cover counts depends on the booklet: with bBackInside alone set, the flag becomes
    // 1 for a booklet and 0 otherwise. bCoverPrinted is 1 in both cases.
    print.bBackSidePrinted = print.bFrontInside || (IsBookletMade(main) ? print.bBackInside : print.bBackOutside);
    if (main.JobName.bCustomJobName) main.JobNameOptions.bNoApplicationName = 0;
}

void CDMConstraint::SelectPapers(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    const SHORT nPaperSize = settings.pDevMode->dmPaperSize;
    WORD wPaper = main.wPaperSizeIndex;
    // Stored custom papers are numbered behind the model's own records: with 40 records,
    // PAPER_STORED_CUSTOM + 2 gives index 42. An unlocked print size that follows the paper size
    // goes before dmPaperSize.
    if (main.PrintSize.bPrintSizeIsPaperSize && !main.bPrintSizeLocked)
        wPaper = main.wPrintSizeIndex;
    else if (nPaperSize >= PAPER_STORED_CUSTOM)
        wPaper = static_cast<WORD>(m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE) + nPaperSize - PAPER_STORED_CUSTOM);
    // The photo programs choose the paper of their pages themselves.
    if (wPaper != main.wPaperSizeIndex && !IsHostPhotoProgram()) main.wPaperSizeIndex = wPaper;
    ToPrinterData(m_pPrinterData)->SetPrintSizePolicy(settings.pDevMode);
    if (!IsDestPaperAllowedForSource(settings)) ReplacePrintSize(*m_pPrinterData, main, 0);
    // Worked out last, since both indices may have changed above. Full bleed rules it out even
    // when they are equal.
    main.PrintSize.bPrintSizeIsPaperSize = main.wPaperSizeIndex == main.wPrintSizeIndex && !main.FullBleed.bFullBleed;
}

bool CDMConstraint::IsDestPaperAllowedForSource(const Settings& settings) {
    const PD_MAIN& main = *settings.pMain;
    if (settings.pDevMode->dmPaperSize == PAPER_CUSTOM && !main.bPrintSizeLocked) return true;   // kept to what the printer takes
    const WORD wSourceID = setting::GetPaperSource(*m_pPrinterData, *settings.pDevMode);
    // A source that the model doesn't list is judged as record 0.
    const WORD wSource = FindRecordById<MD_PAPERSOURCE>(*m_pPrinterData, wSourceID).value_or(0);
    const MD_PAPERSIZE* pPaper = GetPaper(main.wPrintSizeIndex);
    if (!pPaper && main.bPrintSizeLocked && m_pSetup->bPdlID == PDL_PDF) return false;   // it knows no stored papers
    // A custom paper has no record, so its stored width and length are compared with the range of
    // the source.
    if (!pPaper) return IsSizeInRange(wSource, main.dwPrintCustomWidth, main.dwPrintCustomLength, main.PrintCustomUnit.nUnit);
    const bool bAnyPaper = GetPaperSource(wSource).ullMediaSize == 0;   // the model doesn't tell
    const bool bTaken = bAnyPaper || SourceTakesPaper(GetRecord<MD_PAPERSOURCE>(*m_pPrinterData, wSource), main.wPrintSizeIndex);
    return bTaken && IsPaperAvailable(m_pBase, pPaper->ValueID, main.Qvpm.Force.bForcePrintSize);
}

void CDMConstraint::UpdateCollation(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    PD_MAIN_PrintFlags& flags = main.PrintFlags;
    const bool bBuffered = IsHeldBack(settings);
    const bool bStapledCopies = main.Staple.bOn && !m_pBase->Flags8.Group_Staple;
    // These can't be done with uncollated copies, so they switch collation on. Stapling does so
    // only on models without Group_Staple. Nothing here switches it off again.
    if (bBuffered || bStapledCopies || flags.bRotateSort || flags.bOffsetSort) flags.bCollate = 1;
    settings.pDevMode->dmCollate = flags.bCollate;
    // Uncollated jobs are buffered exactly when the driver must hold them back. Collated ones are
    // buffered by the driver when the printer has no storage to collate in; with storage the flag
    // is left as it is.
    if (!flags.bCollate)
        flags.bJobBuffered = bBuffered;
    else if (!HasStorage())
        flags.bJobBuffered = 1;
}

// What the output bin can't do.
void CDMConstraint::CorrectFinishing(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    // A fold needs the fold option to be available and also its own model flag, Fold2 or Fold3, so
    // one of them may go while the other stays.
    const bool bCanFold = (main.Fold.bBiFold || main.Fold.bTriFold) && IsFoldAvailable();
    if (!bCanFold || !m_pBase->Flags7.Fold2) main.Fold.bBiFold = 0;
    if (!bCanFold || !m_pBase->Flags7.Fold3) main.Fold.bTriFold = 0;
    if (main.PrintFlags.bOffsetSort && !IsOffsetAvailable()) main.PrintFlags.bOffsetSort = 0;
    const MD_OUTPUTBIN* pBin = GetOutputBin(settings);
    // A bin without finisher still gets here with the first record and loses staple, punch and
    // offset. The block is skipped only for an unknown bin or a finisher number beyond the list.
    if (const MD_FINISHING* pFinisher = GetFinisher(pBin)) {
        const bool bBooklet = IsBookletMade(main),
                   bNeedsFolder = bBooklet && IsOptionInstalled({OPT_MULTI_FINISHER, OPT_BOOKLET_FOLDER, OPT_FOLD_UNIT});
        const bool bFolder =
            IsOneOf(pBin->ValueID, BIN_FOLDING_TRAY_34, BIN_FOLDING_TRAY, BIN_MAIN_MULTI_FINISHER_FD2, BIN_MAIN_MULTI_FINISHER_FD);
        // A stapled booklet needs a finisher that stitches. If one of the three folding options is
        // installed, the bin must also be one of the four listed: with OPT_FOLD_UNIT, any other
        // bin loses the staple even if its finisher stitches.
        const bool bCantStitch = bBooklet && !pFinisher->BookletStitch, bFolderMissing = bNeedsFolder && !bFolder;
        if (!pFinisher->Staple || bCantStitch || bFolderMissing) main.Staple.bAllowed = main.Staple.bOn = 0;
        if (!pFinisher->Punch) main.Punch.bOn = 0;
        if (!pFinisher->Offset) main.PrintFlags.bOffsetSort = 0;
    }
    // Stands outside the block above because it depends on the pair of bins and the paper, not on
    // a finisher. Without a bin it is cleared.
    if (!pBin || !IsRotatePairBin(pBin->ValueID, pBin->Direction) || !IsTurnablePaper(settings)) main.PrintFlags.bRotateSort = 0;
}
