/*
 * Brings a job's settings into agreement with each other, the printer and its language by changing
 * them in place. ResolveConflicts runs the chain: language and policies first, then paper, bin,
 * duplex and booklet, then staples, holes, page order and buffering, and finally covers, binding
 * and the reductions for the language. Results such as the allowed flags and the bin index are
 * kept in the settings, where later steps pick them up, so moving a step changes the outcome. The
 * corrections for pages per sheet, posters, full bleed and gutter stand outside this chain.
 */
#include "constraint/CDMConstraint.h"
#include "modeldata/ModelLookup.h"
#include "printerdata/CPrinterData.h"
#include "settings/ColorRules.h"
#include "settings/ExtraSheets.h"
#include "settings/Finishing.h"
#include "settings/PagesPerSheet.h"
#include "settings/PrintSize.h"
#include "settings/SettingPapers.h"

// Every step reads what the steps before it wrote.
void CDMConstraint::ResolveConflicts(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    const auto* pSetting = AsWholeBlock<PD_PDLSETTING>(m_pPrinterData->GetPrivateBlock(PD_ID_PDLSETTING, 0));
    // A stored language takes over only if the job was set up for the same one. It comes first
    // because the checks that follow go by the printer's language.
    if (pSetting && pSetting->bPdlID == main.wPDL) m_pPrinterData->OverwritePrinterSetupPDL(pSetting);
    main.Booklet.bBookletAllowed = IsBookletAvailable(settings);   // which decides what other settings may do
    FollowPolicies(settings);
    // Leaves one of the two ways to print both sides: by hand without a duplex unit, by the unit
    // otherwise.
    if (m_pBase->Flags3.DuplexUnitEmpty)
        main.DuplexFlags.bDuplex = 0;
    else
        main.DuplexFlags.bManualDuplex = 0;
    CorrectPaperIndex(settings);
    // Must be settled before the bin is selected, or a rotation that can't happen would still pick
    // a bin pair.
    if (!m_pBase->Flags3.RotateCollate_Paper_Size || !HasRotationStorage(m_pBase, m_pSetup)) main.PrintFlags.bRotateSort = 0;
    // A bin index of 0 after this step leaves SelectFinishingOutputBin free to choose.
    main.wOutputBinIndex = GetInstalledBinIndex(settings);
    SelectFinishingOutputBin(settings);
    CorrectDuplexAndBooklet(settings);

    // Staples and holes are judged only now because both depend on the final bin and on whether a
    // booklet is made.
    main.Staple.bAllowed = IsStapleAllowed(settings);
    if (!main.Staple.bAllowed) main.Staple.bOn = 0;
    main.Punch.bAllowed = IsPunchAllowed(settings);
    if (!main.Punch.bAllowed) main.Punch.bOn = 0;
    if (!IsReverseOrderAllowed(settings)) main.PrintFlags.bReversePageOrder = 0;
    // Compares the page order, so it has to follow the line that may clear it.
    main.PrintFlags.bJobBuffered = IsBufferingReq(settings);
    const bool bTwoSided = main.DuplexFlags.bDuplex || main.DuplexFlags.bManualDuplex;
    const bool bBooklet = IsBookletMade(main);   // two-sided whatever the user wishes beside it
    if (!bBooklet)
        settings.pDevMode->dmDuplex = bTwoSided ? main.Duplex.wDuplex : DMDUP_SIMPLEX;   // also when the driver turns the sheets itself

    // Can turn staples on again for a folding tray, so it has to come after the general check
    // above.
    CorrectBookletStaple(settings);
    CorrectCoversForOutput(settings);
    CorrectBindingMode(settings);
    if (!IsBindingAvailable(settings)) main.Binding.bOn = 0;
    FollowPrinterLanguage(settings);
    // Comes last because the availability check and the reduction to PDF can both still switch
    // binding off, and then the rotation may stay.
    if (main.Binding.bOn) main.PrintFlags.bRotate180 = 0;
}

// ---- what is forced ------------------------------------------------------------------------------------------------------------------

// Like a choice that nobody can change: what can't be done beside other settings, the rules behind it take back.
void CDMConstraint::FollowPolicies(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    CPrinterData& printer = *ToPrinterData(m_pPrinterData);
    printer.SetMonoPolicy(settings.pDevMode);
    printer.SetTonerlitePolicy(settings.pDevMode);
    const bool bOneSided = !IsBookletMade(main) && !main.DuplexFlags.bDuplex;
    // Duplex is forced only where the current paper, source and media type allow it. A booklet
    // counts as two-sided already, manual duplex doesn't.
    if (main.Qvpm.Force.bForceDuplex && bOneSided && IsDuplexAvailable(settings)) ForceDuplex(main);
    printer.SetCarbonCopyPolicy(settings.pDevMode);
    FollowForcedPagesPerSheet(settings);
}

// ---- pages per sheet and paper ------------------------------------------------------------------------------------------------------

void CDMConstraint::FollowForcedPagesPerSheet(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    // The pages per sheet are forced for every paper, as that call comes first in the condition.
    // Only a long paper is then exchanged, since it can't stay beside them.
    if (!ForcePagesPerSheet(main) || !main.bLongPaper) return;
    main.bLongPaper = 0;
    UseDefaultPaper(settings);
}

void CDMConstraint::UseDefaultPaper(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    constexpr LANGID ENGLISH_US = 0x0409;
    constexpr WORD ENVELOPE = 1;   // wDefaultPaper
    // Letter belongs to the US English interface only; every other language, other English ones
    // included, gets A4.
    const SHORT nSheet = m_pPrinterData->GetUILanguage() == ENGLISH_US ? PAPER_LETTER : PAPER_A4;
    settings.pDevMode->dmPaperSize = main.wDefaultPaper == ENVELOPE ? SHORT{PAPER_DL_ENVELOPE} : nSheet;
    main.wPaperSizeIndex = FindPaperIndex(*settings.pDevMode);
    UseDocumentPaper(main);
}

WORD CDMConstraint::FindPaperIndex(const DEVMODEW& devMode) {
    // A paper size unknown to the model ends up at index 0.
    return FindRecordById<MD_PAPERSIZE>(*m_pPrinterData, devMode.dmPaperSize).value_or(0);
}

void CDMConstraint::CorrectPaperIndex(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    if (main.wPrintSizeIndex != main.wPaperSizeIndex) main.PrintSize.bPrintSizeIsPaperSize = 0;
    const SHORT nPaperSize = settings.pDevMode->dmPaperSize;
    // Custom sizes keep their index, because the lookup by paper size would not tell them apart.
    const bool bCustom = nPaperSize == PAPER_CUSTOM || nPaperSize >= PAPER_STORED_CUSTOM;
    if (!main.PrintSize.bPrintSizeIsPaperSize || bCustom) return;
    main.wPaperSizeIndex = FindPaperIndex(*settings.pDevMode);
    // If both indexes were 3 and the device mode's paper is found at 5, the paper index becomes 5
    // and the flag goes off, as the page is still laid out for 3.
    main.PrintSize.bPrintSizeIsPaperSize = main.wPaperSizeIndex == main.wPrintSizeIndex;   // otherwise the next round fits the page
}

// ---- both sides, booklets, covers -------------------------------------------------------------------------------------------------------

void CDMConstraint::CorrectDuplexAndBooklet(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    main.DuplexFlags.bDuplexAllowed = IsDuplexAvailable(settings);
    // Both kinds of duplex go, so the device mode is later set to one-sided unless a booklet is
    // made.
    if (!main.DuplexFlags.bDuplexAllowed) main.DuplexFlags.bDuplex = main.DuplexFlags.bManualDuplex = 0;

    // Asked a second time because paper, bin and duplex may have changed since the first answer.
    main.Booklet.bBookletAllowed = IsBookletAvailable(settings);
    if (IsBookletMade(main) && main.wPagesPerSheet <= 1) ReplacePagesPerSheet(main, 2);
    if (main.Booklet.bBookletAllowed) return;
    if (m_pSetup->bPdlID == PDL_PDF && main.wPagesPerSheet >= 2 && main.Booklet.bBooklet) SetPagesPerSheet(main, 1, {});
    // Only models that prohibit folding and have neither folder nor fold unit end the booklet
    // here; elsewhere this step just leaves it marked as not allowed.
    if (m_pBase->Flags8.Fold_Prohibition && !IsOptionInstalled({OPT_BOOKLET_FOLDER, OPT_FOLD_UNIT})) EndBooklet(main);
}

// What only came with a booklet or covers goes with them.
void CDMConstraint::CorrectNupAndCovers(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    if (IsBookletMade(main)) return;
    // CorrectCoversForOutput turns a front cover into front and back for a booklet and leaves this
    // mark; here the front cover alone comes back.
    if (main.Cover.bBackAdded) {
        main.Cover.bFrontCoverOnly = 1;
        main.Cover.bFrontAndBackCover = 0;
    }
    // A forced number of pages per sheet must survive, so neither branch below may touch it.
    if (main.Qvpm.Force.bForceNup) return;
    // Extra sheets allow only one page per sheet. Without them the earlier number returns, unless
    // the booklet is still switched on.
    if (HasExtraSheets(main))
        ReplacePagesPerSheet(main, 1);
    else if (!main.Booklet.bBooklet)
        RestorePagesPerSheet(main);
}

void CDMConstraint::CorrectCoversForOutput(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    if (!m_pBase->Flags1.FixedPageOrder && IsOneOf(m_pSetup->bPdlID, PDL_PCL5C, PDL_PCL5E)) return;
    const bool bManual = m_pBase->Flags3.DuplexUnitEmpty;
    // Without a duplex unit only manual duplex calls for a correction; with one, only models with
    // Flags3.Booklet2 do.
    if (bManual ? !main.DuplexFlags.bManualDuplex : !m_pBase->Flags3.Booklet2) return;
    // Sheets turned by hand, or coming out in the wrong order, leave no place where inserted
    // sheets would fall correctly, so all of them go.
    if (bManual || HasReverseOrderConflict(settings)) {
        TurnOffExtraSheets(main);
    } else if (IsBookletMade(main)) {
        // Has to be noted before the next line clears the flag, as it is what later tells an added
        // back cover from a chosen one.
        if (main.Cover.bFrontCoverOnly) main.Cover.bBackAdded = 1;
        main.Cover.bFrontCoverOnly = 0;
        main.Cover.bFrontAndBackCover = 1;
        main.PageInsert.bPageInsert = main.PageInsert.bPrintFront = main.PageInsert.bPrintBack = 0;
        main.LayoutFeature2.bOn = main.LayoutFeature2.bOption = 0;
        main.Interleaving.bInterleaving = main.Interleaving.bPrintBacking = 0;
    } else if (main.DuplexFlags.bDuplex) {
        // Duplex keeps covers and inserts and loses only the interleaved sheets.
        main.Interleaving.bInterleaving = main.Interleaving.bPrintBacking = 0;
    } else {
        // One-sided output can't print the second side of a cover or an insert, so just those
        // sides are cleared.
        main.CoverPrint.bReserved1 = main.CoverPrint.bFrontInside = main.CoverPrint.bBackOutside = 0;
        main.PageInsert.bPrintBack = 0;
    }
}

void CDMConstraint::CorrectPosterMode(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    const PD_PRINTFORMAT* pFormat = settings.pFormat;
    if (!pFormat || pFormat->dwPosterLayout == POSTER_OFF) return;
    // Duplex counts against a poster only if it is allowed, so a leftover wish doesn't end the
    // poster.
    const bool bTwoSided = main.DuplexFlags.bDuplexAllowed && (main.DuplexFlags.bDuplex || main.DuplexFlags.bManualDuplex);
    // The poster stays only if every one of these holds; a scale of 90 percent or any gutter is
    // enough to end it.
    if (main.wPagesPerSheet == 1 && main.wPrintSizeScale == 100 && !bTwoSided && !IsBookletMade(main) && !HasExtraSheets(main) &&
        !main.Binding.bOn && main.wNoPoster != 1 && main.dGutter == 0 && main.dGutterY == 0)
        return;
    EndPoster(settings);
}

// Only one page as large as its sheet reaches the edge, in a language that can.
void CDMConstraint::CorrectFullBleed(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    const bool bPoster = settings.pFormat && settings.pFormat->dwPosterLayout != POSTER_OFF;
    if (main.wPagesPerSheet >= 2 || main.wPrintSizeScale != 100 || bPoster || IsOneOf(m_pSetup->bPdlID, PDL_PDF, PDL_XPS))
        main.FullBleed.bFullBleed = 0;
}

// ---- staples, binding and gutter -----------------------------------------------------------------------------------------------------

static bool IsStapledAtCorner(const MD_BASE* pBase, SHORT nPaperSize) {   // as booklet, too
    // The list depends on the stitcher type: Legal moves to the corner only in the default case,
    // Folio only for types 6 and 7.
    switch (pBase->QVStapleType) {
        case 5:
            return nPaperSize == PAPER_B5;
        case 6:
        case 7:
            return IsOneOf(nPaperSize, PAPER_B5, PAPER_FOLIO, PAPER_FOOLSCAP);
        default:
            return IsOneOf(nPaperSize, PAPER_LEGAL, PAPER_B5);
    }
}

void CDMConstraint::CorrectBookletStaple(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    const MD_OUTPUTBIN* pBin = GetOutputBin(settings);
    const MD_FINISHING* pFinisher = GetFinisher(pBin);
    if (!pFinisher) {
        // Without a finisher record nothing can stitch the fold, so a booklet falls back to the
        // corner position.
        if (IsBookletMade(main) && main.Staple.nPosition == STAPLE_SADDLE) main.Staple.nPosition = STAPLE_TOP_LEFT;
        return;
    }
    if (GetDeviceOptions().empty() || !pFinisher->BookletStitch) return;
    // The second tray code counts as a folding tray only on the limited folder models.
    const bool bFoldingTray = pBin->ValueID == BIN_FOLDING_TRAY || (pBin->ValueID == BIN_FOLDING_TRAY_34 && IsLimitedFolderModel(m_pBase));
    const bool bOnlyStitches = !m_pBase->Flags7.Fold2 && !m_pBase->Flags7.Fold3;
    const bool bUnfoldedBooklet = IsBookletMade(main) && main.Booklet.nBookletFold == 0;
    // Such a tray stitches what it receives, so the settings are made to say so, provided that
    // stapling is allowed. With other folds on the model, only a booklet with fold 0 qualifies.
    if (bFoldingTray && (bOnlyStitches || bUnfoldedBooklet) && IsStapleAllowed(settings)) {
        main.Staple.bOn = 1;
        main.Staple.nPosition = STAPLE_SADDLE;
    }
    // Applies to the position alone, whether or not staples are on, and so also catches one that
    // was stored earlier.
    const MD_PAPERSIZE* pPaper = GetJudgedPaper(settings);
    if (IsBookletMade(main) && main.Staple.nPosition == STAPLE_SADDLE && pPaper && IsStapledAtCorner(m_pBase, pPaper->ValueID))
        main.Staple.nPosition = STAPLE_TOP_LEFT;
}

void CDMConstraint::CorrectBindingMode(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    // Edges 0 and 1 need paper that can be turned. With other paper edge 0 becomes 2, while 2 and
    // 3 are left alone.
    if (m_pBase->Flags6.Feeding_Edge && main.Binding.bOn && IsOneOf(main.Binding.nEdge, 0, 1) && !IsTurnablePaper(settings))
        main.Binding.nEdge = 2;
}

// Only the edge that is bound, or that the sheet is turned around, has a gutter.
void CDMConstraint::CorrectBindingGutter(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    // Some numbers of pages per sheet turn the sheet, which swaps the orientation: a portrait page
    // on a turned sheet is handled as landscape.
    const bool bPortrait = (settings.pDevMode->dmOrientation == DMORIENT_PORTRAIT) != IsSheetTurned(main.wPagesPerSheet);
    main.Binding.nBaseOrientation = bPortrait ? BASE_PORTRAIT : BASE_LANDSCAPE;

    bool bAcross;   // codes 2 and 3, in either orientation
    if (m_pBase->Flags6.Feeding_Edge && main.Binding.bOn) {
        const WORD nMixedEdge = bPortrait ? main.Binding.nShortPortrait : main.Binding.nShortLandscape;
        // For mixed binding the edge code comes from the field for the current orientation;
        // otherwise the chosen edge is used directly.
        bAcross = IsOneOf(main.Binding.nEdge == EDGE_MIXED ? nMixedEdge : WORD{main.Binding.nEdge}, 2, 3);
    } else if (main.DuplexFlags.bDuplex || main.DuplexFlags.bManualDuplex) {
        // Without binding, the edge that the sheet is turned around takes the place of the bound
        // edge. One-sided unbound jobs return below and keep both gutters.
        bAcross = main.Duplex.wDuplex != DMDUP_VERTICAL;
    } else {
        return;
    }
    // In portrait, edge 2 clears dGutter and keeps dGutterY, while edge 0 does the reverse.
    // Landscape swaps the two.
    if (bAcross == bPortrait)
        main.dGutter = 0;
    else
        main.dGutterY = 0;
}

// ---- the printer's language -----------------------------------------------------------------------------------------

void CDMConstraint::FollowPrinterLanguage(const Settings& settings) {
    PD_MAIN& main = *settings.pMain;
    if (main.wPDL != m_pSetup->bPdlID) {
        // A resolution that the new language also has is kept; another is selected only when it
        // doesn't. The job then takes over the language, so the next run skips this.
        if (!HasResolutionOfPDL(settings)) SelectPDLResolution(settings);
        main.wPDL = m_pSetup->bPdlID;
    }
    if (main.wPDL == PDL_PDF) ReduceToPdf(settings);
}

void CDMConstraint::ReduceToPdf(const Settings& settings) {
    DEVMODEW* const pDevMode = settings.pDevMode;
    PD_MAIN& main = *settings.pMain;
    main.PrintFlags.bRotate180 = main.PrintFlags.bNoDeviceFonts = 0;
    // Device font substitution isn't kept for PDF; the dialog language decides between bitmaps and
    // downloaded fonts.
    if (pDevMode->dmTTOption == DMTT_SUBDEV)
        pDevMode->dmTTOption = IsBitmapFontLanguage(ToPrinterData(m_pPrinterData)->GetDialogLanguage()) ? DMTT_BITMAP : DMTT_DOWNLOAD;
    if (main.ColorCorrect.bHostMatching) ResetColorCorrection(main, *m_pBase);

    TurnOffExtraSheets(main);
    main.JobStorage.bJobRetention = main.CodeJob.bCodeJob = 0;
    // These blocks are optional in a device mode, so each is switched off only if it is found.
    if (auto* pProEpi = FindBlock<PD_PROEPI>(pDevMode)) pProEpi->dwEnable = 0;
    if (auto* pWatermark = FindBlock<PD_SECUREWATERMARK>(pDevMode)) pWatermark->bOn = 0;
    if (auto* pPackage = FindBlock<PD_SECURITYPACKAGE>(pDevMode)) pPackage->bOn = 0;

    main.wStaple = main.wPunch = 0;
    main.Staple.nPosition = STAPLE_TOP_LEFT;
    main.StapleCount.nCount = 0;
    main.Punch.nCode = PUNCH_TWO;
    main.PrintFlags.bRotateSort = main.PrintFlags.bOffsetSort = main.PrintFlags.bBinCanOffset = 0;
    // Clears binding after the chain has already judged it, which is why ResolveConflicts looks at
    // bOn once more after this step.
    main.Binding.bAllowed = main.Binding.bOn = 0;
    // A print size index without a paper record can't be used here, so the default paper takes its
    // place.
    if (!GetPaper(main.wPrintSizeIndex)) UseDefaultPaper(settings);
}
