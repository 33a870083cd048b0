#include "constraint/CDMConstraint.h"
#include "printerdata/CPrinterData.h"
#include "settings/ColorRules.h"
#include "settings/ExtraSheets.h"
#include "settings/Finishing.h"
#include "settings/PagesPerSheet.h"
#include "settings/PrintSize.h"

// Every step reads what the steps before it wrote.
void CDMConstraint::ResolveConflicts(DEVMODEW* pDevMode, PD_MAIN& main) {
    const auto* pSetting = AsWholeBlock<PD_PDLSETTING>(m_pPrinterData->GetPrivateBlock(PD_ID_PDLSETTING, 0));
    if (pSetting && pSetting->bPdlID == main.wPDL) m_pPrinterData->OverwritePrinterSetupPDL(pSetting);
    main.Booklet.bBookletAllowed = AllowsBooklet(&main, false);   // which decides what other settings may do
    FollowPolicies(pDevMode, main);
    if (m_pBase->Flags3.DuplexUnitEmpty)
        main.DuplexFlags.bDuplex = 0;
    else
        main.DuplexFlags.bManualDuplex = 0;
    CorrectPaperIndex(pDevMode, main);
    if (!m_pBase->Flags3.RotateCollate_Paper_Size || !HasRotationStorage(m_pBase, m_pSetup)) main.PrintFlags.bRotateSort = 0;
    main.wOutputBinIndex = GetInstalledBinIndex(main);
    SelectFinishingOutputBin(main);
    CorrectDuplexAndBooklet(main);

    main.Staple.bAllowed = IsStapleAllowed(main);
    if (!main.Staple.bAllowed) main.Staple.bOn = 0;
    main.Punch.bAllowed = IsPunchAllowed(main);
    if (!main.Punch.bAllowed) main.Punch.bOn = 0;
    if (!IsReverseOrderAllowed(main)) main.PrintFlags.bReversePageOrder = 0;
    main.PrintFlags.bJobBuffered = IsBufferingReq(main);
    const bool bTwoSided = main.DuplexFlags.bDuplex || main.DuplexFlags.bManualDuplex;
    const bool bBooklet = IsBookletMade(main);                                             // two-sided whatever the user wishes beside it
    if (!bBooklet) pDevMode->dmDuplex = bTwoSided ? main.Duplex.wDuplex : DMDUP_SIMPLEX;   // also when the driver turns the sheets itself

    CorrectBookletStaple(main);
    CorrectCoversForOutput(main);
    CorrectBindingMode(main);
    if (!IsBindingAvailable(main)) main.Binding.bOn = 0;
    CorrectBindingGutter(pDevMode, main);
    FollowPrinterLanguage(pDevMode, main);
    if (main.Binding.bOn) main.PrintFlags.bRotate180 = 0;
}

// ---- what is forced ------------------------------------------------------------------------------------------------------------------

// Like a choice that nobody can change: what can't be done beside other settings, the rules behind it take back.
void CDMConstraint::FollowPolicies(DEVMODEW* pDevMode, PD_MAIN& main) {
    CPrinterData& printer = *ToPrinterData(m_pPrinterData);
    printer.SetMonoPolicy(pDevMode);
    printer.SetTonerlitePolicy(pDevMode);
    const bool bOneSided = !IsBookletMade(main) && !main.DuplexFlags.bDuplex;
    if (main.Qvpm.Force.bForceDuplex && bOneSided && AllowsDuplex(&main, false)) ForceDuplex(main);
    printer.SetCarbonCopyPolicy(pDevMode);
    FollowForcedPagesPerSheet(pDevMode, main);
}

// ---- pages per sheet and paper ------------------------------------------------------------------------------------------------------

void CDMConstraint::FollowForcedPagesPerSheet(DEVMODEW* pDevMode, PD_MAIN& main) {
    if (!ForcePagesPerSheet(main) || !main.bLongPaper) return;
    main.bLongPaper = 0;
    UseDefaultPaper(pDevMode, main);
}

void CDMConstraint::UseDefaultPaper(DEVMODEW* pDevMode, PD_MAIN& main) {
    constexpr LANGID ENGLISH_US = 0x0409;
    constexpr WORD ENVELOPE = 1;   // wDefaultPaper
    const SHORT nSheet = m_pPrinterData->GetUILanguage() == ENGLISH_US ? PAPER_LETTER : PAPER_A4;
    pDevMode->dmPaperSize = main.wDefaultPaper == ENVELOPE ? SHORT{PAPER_DL_ENVELOPE} : nSheet;
    main.wPaperSizeIndex = FindPaperIndex(pDevMode);
    UseDocumentPaper(main);
}

WORD CDMConstraint::FindPaperIndex(const DEVMODEW* pDevMode) {
    for (WORD n = 0; const MD_PAPERSIZE* pPaper = GetPaper(n); ++n)
        if (pPaper->ValueID == pDevMode->dmPaperSize) return n;
    return 0;
}

void CDMConstraint::CorrectPaperIndex(const DEVMODEW* pDevMode, PD_MAIN& main) {
    if (main.wPrintSizeIndex != main.wPaperSizeIndex) main.PrintSize.bPrintSizeIsPaperSize = 0;
    const bool bCustom = pDevMode->dmPaperSize == PAPER_CUSTOM || pDevMode->dmPaperSize >= PAPER_STORED_CUSTOM;
    if (!main.PrintSize.bPrintSizeIsPaperSize || bCustom) return;
    main.wPaperSizeIndex = FindPaperIndex(pDevMode);
    main.PrintSize.bPrintSizeIsPaperSize = main.wPaperSizeIndex == main.wPrintSizeIndex;   // otherwise the next round fits the page
}

// ---- both sides, booklets, covers -------------------------------------------------------------------------------------------------------

void CDMConstraint::CorrectDuplexAndBooklet(PD_MAIN& main) {
    main.DuplexFlags.bDuplexAllowed = AllowsDuplex(&main, false);
    if (!main.DuplexFlags.bDuplexAllowed) main.DuplexFlags.bDuplex = main.DuplexFlags.bManualDuplex = 0;

    main.Booklet.bBookletAllowed = AllowsBooklet(&main, false);
    if (IsBookletMade(main) && main.wPagesPerSheet <= 1) SetPagesPerSheet(main, 2);
    if (main.Booklet.bBookletAllowed) return;
    if (m_pSetup->bPdlID == PDL_PDF && main.wPagesPerSheet >= 2 && main.Booklet.bBooklet) {
        SetPagesPerSheet(main, 1);
        main.wNupPageOrder = NUP_ORDER_AUTOMATIC;
        main.Nup.bBorder = 0;
    }
    if (m_pBase->Flags8.Fold_Prohibition && !IsOptionInstalled({OPT_BOOKLET_FOLDER, OPT_FOLD_UNIT})) main.Booklet.bBooklet = 0;
}

void CDMConstraint::CorrectNupAndCovers(PD_MAIN& main) {
    if (main.Qvpm.Force.bForceNup || IsBookletMade(main) || !HasExtraSheets(main)) return;
    SetPagesPerSheet(main, 1);
}

void CDMConstraint::CorrectCoversForOutput(PD_MAIN& main) {
    if (!m_pBase->Flags1.FixedPageOrder && IsOneOf(m_pSetup->bPdlID, PDL_PCL5C, PDL_PCL5E)) return;
    const bool bManual = m_pBase->Flags3.DuplexUnitEmpty;
    if (bManual ? !main.DuplexFlags.bManualDuplex : !m_pBase->Flags3.Booklet2) return;
    if (bManual || HasReverseOrderConflict(main)) {
        TurnOffExtraSheets(main);
    } else if (IsBookletMade(main)) {
        main.Cover.bFrontCoverOnly = 0;
        main.Cover.bFrontAndBackCover = 1;
        main.PageInsert.bPageInsert = main.PageInsert.bPrintFront = main.PageInsert.bPrintBack = 0;
        main.LayoutFeature2.bOn = main.LayoutFeature2.bOption = 0;
        main.Interleaving.bInterleaving = main.Interleaving.bPrintBacking = 0;
    } else if (main.DuplexFlags.bDuplex) {
        main.Interleaving.bInterleaving = main.Interleaving.bPrintBacking = 0;
    } else {
        main.CoverPrint.bReserved1 = main.CoverPrint.bFrontInside = main.CoverPrint.bBackOutside = 0;
        main.PageInsert.bPrintBack = 0;
    }
}

void CDMConstraint::CorrectPosterMode(DEVMODEW* pDevMode, PD_MAIN& main) {
    auto* pFormat = FindBlock<PD_PRINTFORMAT>(pDevMode);
    if (!pFormat || pFormat->dwPosterLayout == POSTER_OFF) return;
    const bool bTwoSided = main.DuplexFlags.bDuplexAllowed && (main.DuplexFlags.bDuplex || main.DuplexFlags.bManualDuplex);
    if (main.wPagesPerSheet == 1 && main.wPrintSizeScale == 100 && !bTwoSided && !IsBookletMade(main) && !HasExtraSheets(main) &&
        !main.Binding.bOn && main.wNoPoster != 1 && main.dGutter == 0 && main.dGutterY == 0)
        return;
    main.PrintFlags.bPoster = 0;
    pFormat->dwPosterLayout = POSTER_OFF;
}

// Only one page as large as its sheet reaches the edge, in a language that can.
void CDMConstraint::CorrectFullBleed(DEVMODEW* pDevMode, PD_MAIN& main) {
    const auto* pFormat = FindBlock<PD_PRINTFORMAT>(pDevMode);
    const bool bPoster = pFormat && pFormat->dwPosterLayout != POSTER_OFF;
    if (main.wPagesPerSheet >= 2 || main.wPrintSizeScale != 100 || bPoster || IsOneOf(m_pSetup->bPdlID, PDL_PDF, PDL_XPS))
        main.FullBleed.bFullBleed = 0;
}

// ---- staples, binding and gutter -----------------------------------------------------------------------------------------------------

static bool IsStapledAtCorner(const MD_BASE* pBase, SHORT nPaperSize) {   // as booklet, too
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

void CDMConstraint::CorrectBookletStaple(PD_MAIN& main) {
    const MD_OUTPUTBIN* pBin = GetOutputBin(main);
    const MD_FINISHING* pFinisher = GetFinisher(pBin);
    if (!pFinisher) {
        if (IsBookletMade(main) && main.Staple.nPosition == STAPLE_SADDLE) main.Staple.nPosition = STAPLE_TOP_LEFT;
        return;
    }
    if (GetDeviceOptions().empty() || !pFinisher->BookletStitch) return;
    const bool bFoldingTray = pBin->ValueID == BIN_FOLDING_TRAY || (pBin->ValueID == BIN_FOLDING_TRAY_34 && IsLimitedFolderModel(m_pBase));
    const bool bOnlyStitches = !m_pBase->Flags7.Fold2 && !m_pBase->Flags7.Fold3;
    const bool bUnfoldedBooklet = IsBookletMade(main) && main.Booklet.nBookletFold == 0;
    if (bFoldingTray && (bOnlyStitches || bUnfoldedBooklet) && IsStapleAllowed(main)) {
        main.Staple.bOn = 1;
        main.Staple.nPosition = STAPLE_SADDLE;
    }
    const MD_PAPERSIZE* pPaper = GetPrintedPaper(main);
    if (IsBookletMade(main) && main.Staple.nPosition == STAPLE_SADDLE && pPaper && IsStapledAtCorner(m_pBase, pPaper->ValueID))
        main.Staple.nPosition = STAPLE_TOP_LEFT;
}

void CDMConstraint::CorrectBindingMode(PD_MAIN& main) {
    if (m_pBase->Flags6.Feeding_Edge && main.Binding.bOn && IsOneOf(main.Binding.nEdge, 0, 1) && !IsTurnablePaper(main))
        main.Binding.nEdge = 2;
}

// Only the edge that is bound, or that the sheet is turned around, has a gutter.
void CDMConstraint::CorrectBindingGutter(const DEVMODEW* pDevMode, PD_MAIN& main) {
    const bool bPortrait = (pDevMode->dmOrientation == DMORIENT_PORTRAIT) != IsSheetTurned(main.wPagesPerSheet);
    main.Binding.nBaseOrientation = bPortrait ? BASE_PORTRAIT : BASE_LANDSCAPE;

    bool bAcross;   // codes 2 and 3, in either orientation
    if (m_pBase->Flags6.Feeding_Edge && main.Binding.bOn) {
        const WORD nMixedEdge = bPortrait ? main.Binding.nShortPortrait : main.Binding.nShortLandscape;
        bAcross = IsOneOf(main.Binding.nEdge == EDGE_MIXED ? nMixedEdge : WORD{main.Binding.nEdge}, 2, 3);
    } else if (main.DuplexFlags.bDuplex || main.DuplexFlags.bManualDuplex) {
        bAcross = main.Duplex.wDuplex != DMDUP_VERTICAL;
    } else {
        return;
    }
    if (bAcross == bPortrait)
        main.dGutter = 0;
    else
        main.dGutterY = 0;
}

// ---- the printer's language -----------------------------------------------------------------------------------------

void CDMConstraint::FollowPrinterLanguage(DEVMODEW* pDevMode, PD_MAIN& main) {
    if (main.wPDL != m_pSetup->bPdlID) {
        if (!HasResolutionOfPDL(main)) SelectPDLResolution(pDevMode, main);
        main.wPDL = m_pSetup->bPdlID;
    }
    if (main.wPDL == PDL_PDF) ReduceToPdf(pDevMode, main);
}

void CDMConstraint::ReduceToPdf(DEVMODEW* pDevMode, PD_MAIN& main) {
    main.PrintFlags.bRotate180 = main.PrintFlags.bNoDeviceFonts = 0;
    if (pDevMode->dmTTOption == DMTT_SUBDEV)
        pDevMode->dmTTOption = IsBitmapFontLanguage(ToPrinterData(m_pPrinterData)->GetDialogLanguage()) ? DMTT_BITMAP : DMTT_DOWNLOAD;
    if (main.ColorCorrect.bHostMatching) ResetColorCorrection(main, *m_pBase);

    TurnOffExtraSheets(main);
    main.JobStorage.bJobRetention = main.CodeJob.bCodeJob = 0;
    if (auto* pProEpi = FindBlock<PD_PROEPI>(pDevMode)) pProEpi->dwEnable = 0;
    if (auto* pWatermark = FindBlock<PD_SECUREWATERMARK>(pDevMode)) pWatermark->bOn = 0;
    if (auto* pPackage = FindBlock<PD_SECURITYPACKAGE>(pDevMode)) pPackage->bOn = 0;

    main.wStaple = main.wPunch = 0;
    main.Staple.nPosition = STAPLE_TOP_LEFT;
    main.StapleCount.nCount = 0;
    main.Punch.nCode = PUNCH_TWO;
    main.PrintFlags.bRotateSort = main.PrintFlags.bOffsetSort = main.PrintFlags.bBinCanOffset = 0;
    main.Binding.bAllowed = main.Binding.bOn = 0;
    if (!GetPaper(main.wPrintSizeIndex)) UseDefaultPaper(pDevMode, main);
}
