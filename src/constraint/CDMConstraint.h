// Keeps settings to what the printer can do: corrects whole device modes, and answers what the model, the printer's setup and
// the installed options allow. Made for a few calls; must not outlive the model data that the printer data hold.
// Device modes may be null or another driver's: questions then answer false and corrections do nothing.
#pragma once
#include <span>
#include <vector>
#include "api/CApiPrinterData.h"
#include "api/PrivateBlocks.h"
#include "modeldata/CPrinterCommonData.h"
#include "modeldata/ModelTests.h"

class CDMConstraint {
public:
    explicit CDMConstraint(CApiPrinterData* pPrinterData);

    // ---- whole device modes ----
    DWORD ApplyConstraints(DEVMODEW* pDevMode);   // 0: done; 1: nothing to do, as for what the last call left
    void ResetToBasicSettings(DEVMODEW* pDevMode);
    bool SelectResolution(DEVMODEW* pDevMode, DWORD dwDpi, bool bFine);   // and the quality mode that stands for it; false: none such

    // ---- paper: CDMConstraint_Paper.cpp ----
    // The percentage that fits the document's paper to another one; across and down separately for who asks.
    DWORD GetPageScaling(DEVMODEW* pDevMode, DWORD dwPaperIndex, DWORD* pdwX, DWORD* pdwY, BYTE bPhysical);
    bool CheckLongPaper();   // of the printer data's current device mode, which keeps the answer
    bool IsSizeInRange(DWORD dwSourceIndex, DWORD dwWidth, DWORD dwLength, DWORD dwUnit);

    // ---- what settings allow: CDMConstraint_Queries.cpp ----
    // With bPrinterOnly a device mode isn't needed: the model and the setup decide alone when there is none.
    bool IsDuplexAvailable(DEVMODEW* pDevMode, BYTE bPrinterOnly);
    bool IsBookletAvailable(DEVMODEW* pDevMode, BYTE bPrinterOnly);
    bool IsDuplexPaperSize(DEVMODEW* pDevMode);
    bool IsBookletPaper(DEVMODEW* pDevMode);
    bool IsStaplePaper(DEVMODEW* pDevMode);
    bool IsHeldBack(DEVMODEW* pDevMode);   // the driver must hold the whole job before it sends it

    // ---- what the printer allows: "Has" and "Supported" go by the model, "Available" also by what is installed ----
    bool IsPunchAvailable();
    bool IsPunchUnitAvailable();   // and a bin for what it has punched
    bool IsStapleAvailable();
    bool IsFoldAvailable();
    bool HasOffsetBin();
    bool IsOffsetAvailable();
    bool HasRotateBin();
    bool IsRotateAvailable();
    bool IsJobRetentionSupported();
    bool IsJobRetentionAvailable();
    bool IsJobNameSupported();
    bool IsVirtualMailBoxModel();
    bool IsUserBoxModel();
    bool IsVirtualMailBoxAvailable();
    bool IsUserBoxAvailable();
    bool IsCodeJobAvailable();
    bool IsQuickCopyAvailable();
    bool IsJobStorageModeAvailable();
    bool IsProofHoldAvailable();
    bool IsPrivatePrintAvailable();

private:
    struct OutputBin {
        WORD wIndex;
        bool bInstalled;
        const MD_OUTPUTBIN* pBin;
        const MD_FINISHING* pFinisher;   // null: delivers without one
    };
    struct FinisherOptions {
        bool bSpecial;        // one that also takes difficult papers
        bool bLargeSheets;    // and staples the largest ones
        bool bNoRoughPaper;   // punches no rough paper
    };
    using BinTest = bool (*)(const OutputBin& bin);

    // ---- what the rules stand on: CDMConstraint.cpp ----
    bool HasPrinter();                           // brings m_pSetup up to date; false: no rule can be applied
    PD_MAIN* FindMain(DEVMODEW* pDevMode);       // null: another driver's; only after HasPrinter
    const MD_PAPERSIZE* GetPaper(WORD wIndex);   // null: a custom paper
    WORD GetPrintedPaperIndex(const PD_MAIN& main);
    const MD_PAPERSIZE* GetPrintedPaper(const PD_MAIN& main) { return GetPaper(GetPrintedPaperIndex(main)); }
    const MD_MEDIATYPE* GetMediaType(const PD_MAIN& main);
    MEDIASOURCE_TABLE_ENTRY GetPaperSource(WORD wIndex);   // all 0 when the model has no such source
    WORD GetInstalledBinIndex(const PD_MAIN& main);        // the chosen one, else the printer's default
    const MD_OUTPUTBIN* GetOutputBin(const PD_MAIN& main);
    const MD_FINISHING* GetFinisher(const MD_OUTPUTBIN* pBin);
    std::span<const MODEL_OPTION_ENTRY> GetDeviceOptions();
    bool HasStorage();   // for jobs that are collated in the printer
    std::vector<OutputBin> GetOutputBins();
    bool HasInstalledBin(BinTest test);
    bool IsOptionInstalled(std::initializer_list<DeviceOptionType> types);
    FinisherOptions GetFinisherOptions();
    bool HasFoldUnit() { return m_pBase->Flags8.FoldZ || m_pBase->Flags8.FoldHalfZ; }
    static bool HasMixedBinding(const PD_MAIN& main) { return main.Binding.bOn && main.Binding.nEdge == EDGE_MIXED; }

    // ---- the pass over a whole device mode: CDMConstraint.cpp ----
    void ApplyOnce(DEVMODEW* pDevMode, PD_MAIN& main);
    bool IsDestPaperAllowedForSource(const DEVMODEW* pDevMode, const PD_MAIN& main);
    void SelectPapers(DEVMODEW* pDevMode, PD_MAIN& main);
    void UpdateCollation(DEVMODEW* pDevMode, PD_MAIN& main);
    void CorrectFinishing(PD_MAIN& main);

    // ---- scaling: CDMConstraint_Paper.cpp ----
    void UpdatePageScaling(DEVMODEW* pDevMode, PD_MAIN& main);
    bool IsLongCustomPaper(const PD_MAIN& main);

    // ---- combinations of settings: CDMConstraint_Resolve.cpp ----
    void ResolveConflicts(DEVMODEW* pDevMode, PD_MAIN& main);
    void FollowPolicies(DEVMODEW* pDevMode, PD_MAIN& main);
    void FollowForcedPagesPerSheet(DEVMODEW* pDevMode, PD_MAIN& main);
    void CorrectPaperIndex(const DEVMODEW* pDevMode, PD_MAIN& main);
    void CorrectDuplexAndBooklet(PD_MAIN& main);
    void FollowPrinterLanguage(DEVMODEW* pDevMode, PD_MAIN& main);
    void ReduceToPdf(DEVMODEW* pDevMode, PD_MAIN& main);
    void CorrectNupAndCovers(PD_MAIN& main);
    void CorrectPosterMode(DEVMODEW* pDevMode, PD_MAIN& main);
    void CorrectFullBleed(DEVMODEW* pDevMode, PD_MAIN& main);
    void CorrectCoversForOutput(PD_MAIN& main);
    void CorrectBookletStaple(PD_MAIN& main);
    void CorrectBindingMode(PD_MAIN& main);
    void CorrectBindingGutter(const DEVMODEW* pDevMode, PD_MAIN& main);
    void UseDefaultPaper(DEVMODEW* pDevMode, PD_MAIN& main);
    WORD FindPaperIndex(const DEVMODEW* pDevMode);

    // ---- resolution and basic settings: CDMConstraint_Basic.cpp ----
    struct Quality {
        WORD wResolutionCode;
        DWORD bSmoothing, nTonerlite;
    };
    const MD_PDLRESOLUTION* GetPDLResolution();   // of the language in force
    bool HasResolutionOfPDL(const PD_MAIN& main);
    void SelectPDLResolution(DEVMODEW* pDevMode, PD_MAIN& main);
    void SetResolution(DEVMODEW* pDevMode, PD_MAIN& main, WORD wCode);
    LONG FindQualityMode(LONG nFormerMode, WORD wResolutionCode);
    bool IsResolution600(const DEVMODEW* pDevMode, const PD_MAIN& main);
    bool IsQualityModeUsable();
    bool HasBasicSettings(DEVMODEW* pDevMode, const PD_MAIN& main);
    void CheckBasicSettings(DEVMODEW* pDevMode, PD_MAIN& main);
    void CheckBasicSettings2(DEVMODEW* pDevMode, PD_MAIN& main);
    const PD_MAIN* GetDefaultToRestore(const DEVMODEW* pDevMode, const PD_MAIN& main);
    LONG GetQualityMode(const PD_MAIN& defaultMain);
    void RestoreResolution(DEVMODEW* pDevMode, PD_MAIN& main, const PD_MAIN& defaultMain, Quality quality);

    // ---- page order and buffering: CDMConstraint_Queries.cpp ----
    bool AllowsDuplex(const PD_MAIN* pMain, bool bPrinterOnly);
    bool AllowsBooklet(const PD_MAIN* pMain, bool bPrinterOnly);
    bool IsBookletPaper(const PD_MAIN& main);
    bool IsStaplePaper(const PD_MAIN& main);
    bool AllowsManualDuplex(const PD_MAIN* pMain);
    bool IsReversedByPrinter(const PD_MAIN& main);
    bool HasReverseOrderConflict(const PD_MAIN& main);
    bool CheckBufferingReq(const PD_MAIN& main);   // the driver must hold the whole job before it sends it
    bool IsBufferingReq(const PD_MAIN& main);
    bool IsStorageBlocked();
    bool HasDisk();

    // ---- finishing: CDMConstraint_Finishing.cpp ----
    static bool Staples(const OutputBin& bin);
    static bool Stitches(const OutputBin& bin);   // booklets
    static bool Punches(const OutputBin& bin);
    static bool Offsets(const OutputBin& bin);
    static bool IsRotatePair(const OutputBin& bin);
    bool IsStapleAllowed(const PD_MAIN& main);
    bool IsPunchAllowed(const PD_MAIN& main);
    bool IsPunchPaper(const PD_MAIN& main);
    bool IsPunchMediaType(const MD_MEDIATYPE& mediaType);
    bool IsPunchEdge(const PD_MAIN& main);
    bool CanFinishMediaType(const MD_MEDIATYPE& mediaType);
    bool IsReverseOrderAllowed(const PD_MAIN& main);
    bool IsBindingAvailable(const PD_MAIN& main);
    bool IsTurnablePaper(const PD_MAIN& main);
    void SelectFinishingOutputBin(PD_MAIN& main);
    WORD FindOutputBin(BinTest test);   // the first installed one; 0, the printer's default, when there is none
    WORD FindPunchBin();                // one that staples, too, if possible
    WORD FindStitcherBin(PD_MAIN& main);
    void MakeSaddleStitched(PD_MAIN& main);

    CApiPrinterData* const m_pPrinterData;
    const MD_BASE* const m_pBase;
    const PRINTER_SETUP* m_pSetup = nullptr;
    DEVMODEW* m_pDevMode = nullptr;   // that the rules are applied to: FindMain notes it
    CPrinterCommonData m_CommonData;
    std::vector<BYTE> m_before;   // the settings as the last pass found them: while they are the same, the rules are content
};
