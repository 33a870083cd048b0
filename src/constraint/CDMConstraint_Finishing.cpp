/*
 * Decides which finishing a job may have on this printer and picks the output bin that carries it
 * out. The stapling and punching checks go from model flags over paper, media type and source to
 * the finisher record of the selected bin, and return at the first rule that settles the answer.
 * SelectFinishingOutputBin does the writing: it sets the bin index and the flags derived from it,
 * so it has to run before checks that depend on the bin. Bin searches take a predicate over
 * OutputBin and return 0 when no installed bin fits.
 */
#include <algorithm>
#include "constraint/CDMConstraint.h"
#include "settings/ExtraSheets.h"
#include "settings/Finishing.h"
#include "settings/PagesPerSheet.h"
#include "settings/SettingPapers.h"

// ---- what output bins can do ------------------------------------------------------------------------------------------------------

bool CDMConstraint::Staples(const OutputBin& bin) { return bin.pFinisher && bin.pFinisher->Staple; }
bool CDMConstraint::Stitches(const OutputBin& bin) { return bin.pFinisher && bin.pFinisher->BookletStitch; }
bool CDMConstraint::Punches(const OutputBin& bin) { return bin.pFinisher && bin.pFinisher->Punch; }
bool CDMConstraint::Offsets(const OutputBin& bin) { return bin.pFinisher && bin.pFinisher->Offset; }
bool CDMConstraint::IsRotatePair(const OutputBin& bin) { return IsRotatePairBin(bin.pBin->ValueID, bin.pBin->Direction); }

// An installed 6822, 6823, 9190 or 6811 ends the search and takes along bNoRoughPaper only as far
// as entries before it have set it, so the order of the device options counts. 1060 and 1136 let
// the loop go on. The braced returns fill FinisherOptions by position, so its members can't be
// reordered without changing these lines.
CDMConstraint::FinisherOptions CDMConstraint::GetFinisherOptions() {
    FinisherOptions found{};
    for (const MODEL_OPTION_ENTRY& option : GetDeviceOptions()) {
        if (!option.bInstalled) continue;
        switch (option.pRecord->StringID) {
            case OPTNAME_FINISHER_6822:
            case OPTNAME_FINISHER_6823:
            case OPTNAME_FINISHER_9190:
                return {true, true, found.bNoRoughPaper};
            case OPTNAME_FINISHER_6811:
                return {true, IsModel3_88(m_pBase), found.bNoRoughPaper};
            case OPTNAME_FINISHER_1060:
            case OPTNAME_FINISHER_1136:
                found.bNoRoughPaper = true;
        }
    }
    return found;
}

// ---- stapling --------------------------------------------------------------------------------------------------------------------

bool CDMConstraint::IsStapleAllowed(const Settings& settings) {
    const PD_MAIN& main = *settings.pMain;
    if (!IsStaplePaper(settings)) return false;
    // Mixed binding on an engineering fold is settled here: once the paper has passed, media type,
    // paper source and sorting are no longer asked.
    if (main.Fold2.bEngineeringFold && HasMixedBinding(main)) return true;
    // On models with media types a missing record counts as a refusal; models without them skip
    // the test.
    if (m_pBase->Flags1.MediaTypesPresent) {
        const MD_MEDIATYPE* pMediaType = GetMediaType(settings);
        if (!pMediaType || !pMediaType->Staple || !CanFinishMediaType(*pMediaType)) return false;
    }
    const PD_MAIN_PrintFlags flags = main.PrintFlags;
    if (main.LayoutFeature3.bOn || !GetPaperSource(main.wPaperSourceIndex).bStaple || flags.bRotateSort) return false;

    const MD_OUTPUTBIN* pBin = GetOutputBin(settings);
    if (!pBin || pBin->Sorter || !pBin->Finisher) return false;
    const MD_FINISHING* pFinisher = GetFinisher(pBin);
    // IsStaplePaper has already turned down a bin without a finisher record. A booklet needs the
    // stitcher on top of the ordinary stapler.
    if (pFinisher && (!pFinisher->Staple || (IsBookletMade(main) && !pFinisher->BookletStitch))) return false;
    // Offset sorting rules out staples only in a bin that can really offset; otherwise the wish
    // for it does no harm.
    return !(flags.bOffsetSort && flags.bBinCanOffset);
}

// Only vellum on the limited models is in question, and there a finisher that sets bSpecial makes
// it possible.
bool CDMConstraint::CanFinishMediaType(const MD_MEDIATYPE& mediaType) {
    return mediaType.ValueID != MEDIA_VELLUM || !IsVellumLimitedModel(m_pBase) || GetFinisherOptions().bSpecial;
}

// ---- punching --------------------------------------------------------------------------------------------------------------------

static bool MakesHoles(WORD wUnit, WORD wCount) {
    // The unit must match the count: a two/three unit makes 2 or 3 holes but not 4, and a pure
    // four-hole unit makes only 4. Counts other than 3 and 4 take the default branch.
    switch (wCount) {
        case 3:
            return wUnit == PUNCHUNIT_TWO_THREE;
        case 4:
            return IsOneOf(wUnit, PUNCHUNIT_TWO_FOUR, PUNCHUNIT_FOUR);
        default:
            return !IsOneOf(wUnit, PUNCHUNIT_NONE, PUNCHUNIT_FOUR);
    }
}

bool CDMConstraint::IsPunchAllowed(const Settings& settings) {
    const PD_MAIN& main = *settings.pMain;
    if (!m_pBase->Flags1.Punch) return false;
    if (m_pBase->Flags6.Feeding_Edge) {
        // Returns before paper, media type and finisher are looked at, so this combination passes
        // whatever they say.
        if (HasFoldUnit() && main.Fold2.bEngineeringFold && HasMixedBinding(main)) return true;
        if (!IsPunchPaper(settings)) return false;
    }
    if (m_pBase->Flags1.MediaTypesPresent) {
        const MD_MEDIATYPE* pMediaType = GetMediaType(settings);
        if (!pMediaType || pMediaType->ValueID == MEDIA_TRANSPARENCY) return false;
        if (m_pBase->Flags6.Feeding_Edge && !IsPunchMediaType(*pMediaType)) return false;
    }
    // Booklets exclude holes only on models with Flags3.Booklet2, while the layout feature and
    // rotated sorting exclude them everywhere.
    if ((IsBookletMade(main) && m_pBase->Flags3.Booklet2) || main.LayoutFeature3.bOn || main.PrintFlags.bRotateSort) return false;
    const MD_FINISHING* pFinisher = GetFinisher(GetOutputBin(settings));
    if (!pFinisher || !MakesHoles(pFinisher->Punch, GetHoles(main.Punch).wCount)) return false;
    if (IsPrintBoxModel(m_pBase) && IsStapledInFold(main)) return false;
    // The edge matters only when binding is on; without it the finisher's hole count has already
    // decided.
    return !main.Binding.bOn || IsPunchEdge(settings);
}

bool CDMConstraint::IsPunchPaper(const Settings& settings) {
    const MD_PAPERSIZE* pPaper = GetJudgedPaper(settings);
    // A folded sheet needs ZPunch besides Punch, but only when a fold unit is there to fold it.
    // Paper without a record is refused.
    return pPaper && pPaper->Punch && (pPaper->ZPunch || !HasFoldUnit() || !settings.pMain->Fold2.bEngineeringFold);
}

bool CDMConstraint::IsPunchMediaType(const MD_MEDIATYPE& mediaType) {
    if (!CanFinishMediaType(mediaType)) return false;
    if (mediaType.ValueID == MEDIA_ROUGH && IsPunchLimitedModel(m_pBase) && GetFinisherOptions().bNoRoughPaper) return false;
    return mediaType.Punch || (HasFoldUnit() && mediaType.ZPunch);
}

// Whether the unit punches this paper along the edge that is bound.
bool CDMConstraint::IsPunchEdge(const Settings& settings) {
    const PD_MAIN& main = *settings.pMain;
    const MD_PAPERSIZE* pPaper = GetJudgedPaper(settings);
    // Without a paper record both allowances are 0, which the cases below treat as no restriction.
    // ZPunch has a say only while the engineering fold is on.
    const WORD wAllowance = pPaper ? pPaper->Punch : 0;
    const WORD wFoldedAllowance = pPaper && main.Fold2.bEngineeringFold ? pPaper->ZPunch : 0;
    const WORD nEdge = main.Binding.nEdge;
    switch (m_CommonData.GetPunchUnit(*m_pSetup)) {
        case PUNCHUNIT_TWO:
            // Allowance 4 refuses every edge and 3 refuses edges 0 and 1: with 3, edge 0 fails and
            // edge 2 passes.
            return wAllowance != 4 && !(wAllowance == 3 && IsOneOf(nEdge, 0, 1));
        case PUNCHUNIT_FOUR:
            if (wAllowance == 2 || wFoldedAllowance == 2) return false;
            if (!IsOneOf(wAllowance, 1, 3) && wFoldedAllowance != 1) return true;
            // Reached when the allowance is 1 or 3, or the folded one is 1. Edges 2 and 3 then
            // fail if the paper can be turned: allowance 1 with edge 2 fails on turnable paper,
            // but passes on other paper or with edge 0.
            return !IsOneOf(nEdge, 2, 3) || !IsTurnablePaper(settings);
        default:
            return true;
    }
}

// ---- page order and binding ------------------------------------------------------------------------------------------------------------

bool CDMConstraint::IsReverseOrderAllowed(const Settings& settings) {
    const PD_MAIN& main = *settings.pMain;
    const PD_MAIN_PrintFlags flags = main.PrintFlags;
    if (m_pBase->Flags1.FixedPageOrder || flags.bDefaultBin) return false;
    // Extra sheets stand in the way of reversing except in the two PCL 5 languages.
    const bool bSheetsCount = !IsOneOf(m_pSetup->bPdlID, PDL_PCL5C, PDL_PCL5E) && HasExtraSheets(main);
    // When the printer reverses face-up output itself, the reverse order stays allowed even beside
    // booklets, manual duplex or extra sheets.
    return (!IsBookletMade(main) && !main.DuplexFlags.bManualDuplex && !bSheetsCount) || IsReversedByPrinter(settings);
}

bool CDMConstraint::IsBindingAvailable(const Settings& settings) {
    const PD_MAIN& main = *settings.pMain;
    if (m_pSetup->bPdlID == PDL_PDF || !m_pBase->Flags6.Feeding_Edge) return false;
    if (IsStapledInFold(main)) return false;
    if (main.PrintFlags.bRotateSort) return false;
    // Offset sorting gives up binding unless the sheet is folded or the model passes the punch and
    // staple check.
    return !main.PrintFlags.bOffsetSort || main.Fold2.bEngineeringFold || CheckPunchStapleModel(m_pBase);
}

bool CDMConstraint::IsTurnablePaper(const Settings& settings) {
    // Judges by the same table of papers as rotated collating. Both the punch edge and the
    // correction of the binding edge rest on this answer.
    const WORD wPaper = GetJudgedPaperIndex(*m_pPrinterData, *settings.pDevMode, *settings.pMain);
    return IsRotateCollatePaper(m_pBase, GetPaper(wPaper), wPaper);
}

// ---- the output bin --------------------------------------------------------------------------------------------------------------------

static void MakeSaddleStitched(PD_MAIN& main) {
    // Has to be read before BeginBooklet starts the booklet. It notes that the booklet came with
    // the staples: one that was already on without bAdded stays unmarked, and a second call keeps
    // the mark.
    const bool bAdded = !main.Booklet.bBooklet || main.Booklet.bAdded;
    BeginBooklet(main);
    main.Booklet.bAdded = bAdded;
    main.Booklet.nBookletFold = 0;
    if (main.Booklet.nBookletEdge >= 2) main.Booklet.nBookletEdge = 0;
    main.DuplexFlags.bDuplex = 1;
    main.Duplex.wDuplex = DMDUP_HORIZONTAL;
    // 4 and 8 pages per sheet are kept; any other number, such as 1 or 6, becomes 2.
    ReplacePagesPerSheet(main, IsOneOf(main.wPagesPerSheet, 4, 8) ? main.wPagesPerSheet : 2, {});
}

// A bin that the user chose stays. Stapled copies can be told apart as they are, so they aren't separated.
void CDMConstraint::SelectFinishingOutputBin(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    PD_MAIN_PrintFlags& flags = main.PrintFlags;
    // Relies on bBookletAllowed from earlier in ResolveConflicts. Staples in the fold go off
    // first, so that they can't pull in a bin below.
    if (IsStapledInFold(main) && !main.Booklet.bBookletAllowed) SwitchStaples(main, 0);
    if (!main.Staple.bOn && !main.Punch.bOn && !flags.bOffsetSort && !flags.bRotateSort) return;
    if (!IsStapleAvailable() && !IsPunchAvailable() && !HasOffsetBin() && !m_pBase->Flags3.RotateCollate_Paper_Size) return;

    // Must be taken before the searches, because they write the same index and 0 would no longer
    // mean that nothing was chosen.
    const bool bChosen = main.wOutputBinIndex != 0;
    if (main.Staple.bOn) {
        flags.bOffsetSort = flags.bRotateSort = 0;
        if (IsStapledInFold(main)) MakeSaddleStitched(main);
        if (!bChosen) main.wOutputBinIndex = IsBookletMade(main) ? FindStitcherBin(settings) : FindOutputBin(Staples);
    }
    // Asks the index and not bChosen, so a bin just found for staples is kept, while a failed
    // staple search still leaves room for a punching bin.
    if (main.Punch.bOn && main.wOutputBinIndex == 0) main.wOutputBinIndex = FindPunchBin();
    if (!bChosen && (flags.bOffsetSort || flags.bRotateSort)) {
        // Offsetting wins over rotating when both are on. A hit replaces a bin found for punching,
        // and 0 leaves that bin in place.
        const WORD wSeparating = FindOutputBin(flags.bOffsetSort ? Offsets : IsRotatePair);
        if (wSeparating) main.wOutputBinIndex = wSeparating;
    }

    const MD_OUTPUTBIN* pBin = GetOutputBin(settings);
    const MD_FINISHING* pFinisher = GetFinisher(pBin);
    constexpr WORD FACE_UP = 2;
    // The finisher's direction counts before the bin's own. Reverse order and buffering are worked
    // out from this flag later.
    flags.bFaceUp = pBin && (pBin->Finisher && pFinisher ? pFinisher->Direction : pBin->Direction) == FACE_UP;
    flags.bDefaultBin = pBin && pBin->ValueID == BIN_PRINTER_DEFAULT && pBin->Direction == 0;
}

WORD CDMConstraint::FindOutputBin(BinTest test) {
    for (const OutputBin& bin : GetOutputBins())
        if (bin.bInstalled && test(bin)) return bin.wIndex;
    return 0;
}

WORD CDMConstraint::FindPunchBin() {
    // A bin that staples as well is preferred; one that only punches is the fallback.
    const WORD wStaples = FindOutputBin([](const OutputBin& bin) { return Staples(bin) && Punches(bin); });
    return wStaples ? wStaples : FindOutputBin(Punches);
}

// Models with folding trays may have several; the last one that takes the job is the one for booklets.
WORD CDMConstraint::FindStitcherBin(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    if (!IsLimitedFolderModel(m_pBase)) return FindOutputBin(Stitches);
    const WORD wChosen = main.wOutputBinIndex;
    WORD wFound = 0;
    for (const OutputBin& bin : GetOutputBins()) {
        if (!bin.bInstalled || !Stitches(bin)) continue;
        // IsStapleAllowed judges the bin that the settings name, so each candidate is written
        // there for the trial. The chosen index has to be put back after the loop.
        main.wOutputBinIndex = bin.wIndex;
        if (!IsStapleAllowed(settings)) continue;
        wFound = bin.wIndex;
        // Ends the search at the known last tray; without it the last bin in the list that takes
        // the job wins.
        if (bin.pBin->StringID == STRING_LAST_FOLDING_BIN) break;
    }
    main.wOutputBinIndex = wChosen;
    return wFound;
}
