// Keeps settings to what the printer can do: corrects whole device modes, and answers what the model, the printer's setup and
// the installed options allow. Made for a few calls; must not outlive the model data and the setup that the printer data hold.
// The device mode of settings may be null or another driver's: questions then answer false and corrections do nothing.
#pragma once
#include <span>
#include <vector>
#include "api/CApiPrinterData.h"
#include "modeldata/CPrinterCommonData.h"
#include "modeldata/ModelTests.h"
#include "settings/Settings.h"

class CDMConstraint {
public:
    explicit CDMConstraint(CApiPrinterData* pPrinterData);

    // ---- whole device modes ----
    DWORD ApplyConstraints(const Settings& settings);   // 0: done; 1: nothing to do, as for what the last call left
    void ResetToBasicSettings(const Settings& settings);
    bool SelectResolution(const Settings& settings, DWORD dwDpi, bool bFine);   // and the quality mode that stands for it; false: none such

    // ---- paper: CDMConstraint_Paper.cpp ----
    // The percentage that fits the document's paper to another one; across and down separately for who asks.
    DWORD GetPageScaling(const Settings& settings, DWORD dwPaperIndex, DWORD* pdwX, DWORD* pdwY, BYTE bPhysical);
    bool CheckLongPaper();   // of the printer data's current device mode, which keeps the answer
    bool IsSizeInRange(DWORD dwSourceIndex, DWORD dwWidth, DWORD dwLength, DWORD dwUnit);

    // ---- what settings allow: CDMConstraint_Queries.cpp ----
    bool IsDuplexAvailable(const Settings& settings);
    bool IsBookletAvailable(const Settings& settings);
    bool IsBookletPaper(const Settings& settings);
    bool IsStaplePaper(const Settings& settings);
    bool IsHeldBack(const Settings& settings);   // the driver must hold the whole job before it sends it

    // ---- what the printer allows: "Has" and "Supported" go by the model, "Available" also by what is installed ----
    bool IsDuplexAvailable();
    bool IsBookletAvailable();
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
    bool HasPrinter() const { return m_pBase && m_pSetup; }
    bool HasRulesFor(const Settings& settings) const;   // false: another driver's, or no printer
    const MD_PAPERSIZE* GetPaper(WORD wIndex);          // null: a custom paper
    const MD_MEDIATYPE* GetMediaType(const Settings& settings);
    MEDIASOURCE_TABLE_ENTRY GetPaperSource(WORD wIndex);   // all 0 when the model has no such source
    WORD GetInstalledBinIndex(const Settings& settings);   // the chosen one, else the printer's default
    const MD_OUTPUTBIN* GetOutputBin(const Settings& settings);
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
    void ApplyOnce(const Settings& settings);
    bool IsDestPaperAllowedForSource(const Settings& settings);
    void SelectPapers(const Settings& settings);
    void UpdateCollation(const Settings& settings);
    void CorrectFinishing(const Settings& settings);

    // ---- scaling: CDMConstraint_Paper.cpp ----
    void UpdatePageScaling(const Settings& settings);
    bool IsLongCustomPaper(const Settings& settings);

    // ---- combinations of settings: CDMConstraint_Resolve.cpp ----
    void ResolveConflicts(const Settings& settings);
    void FollowPolicies(const Settings& settings);
    void FollowForcedPagesPerSheet(const Settings& settings);
    void CorrectPaperIndex(const Settings& settings);
    void CorrectDuplexAndBooklet(const Settings& settings);
    void FollowPrinterLanguage(const Settings& settings);
    void ReduceToPdf(const Settings& settings);
    void CorrectNupAndCovers(const Settings& settings);
    void CorrectPosterMode(const Settings& settings);
    void CorrectFullBleed(const Settings& settings);
    void CorrectCoversForOutput(const Settings& settings);
    void CorrectBookletStaple(const Settings& settings);
    void CorrectBindingMode(const Settings& settings);
    void CorrectBindingGutter(const Settings& settings);
    void UseDefaultPaper(const Settings& settings);
    WORD FindPaperIndex(const DEVMODEW& devMode);

    // ---- resolution and basic settings: CDMConstraint_Basic.cpp ----
    struct Quality {
        WORD wResolutionCode;
        DWORD bSmoothing, nTonerlite;
    };
    const MD_PDLRESOLUTION* GetPDLResolution();   // of the language in force
    bool HasResolutionOfPDL(const Settings& settings);
    void SelectPDLResolution(const Settings& settings);
    void SetResolution(const Settings& settings, WORD wCode);
    LONG FindQualityMode(LONG nFormerMode, WORD wResolutionCode);
    bool IsResolution600(const Settings& settings);
    bool IsQualityModeUsable();
    bool HasBasicSettings(const Settings& settings);
    void CheckBasicSettings(const Settings& settings);
    void CheckBasicSettings2(const Settings& settings);
    const PD_MAIN* GetDefaultToRestore(const Settings& settings);
    LONG GetQualityMode(const PD_MAIN& defaultMain);
    void RestoreResolution(const Settings& settings, const PD_MAIN& defaultMain, Quality quality);

    // ---- page order and buffering: CDMConstraint_Queries.cpp ----
    bool IsReversedByPrinter(const Settings& settings);
    bool HasReverseOrderConflict(const Settings& settings);
    bool IsBufferingReq(const Settings& settings);
    bool IsStorageBlocked();
    bool HasDisk();

    // ---- finishing: CDMConstraint_Finishing.cpp ----
    static bool Staples(const OutputBin& bin);
    static bool Stitches(const OutputBin& bin);   // booklets
    static bool Punches(const OutputBin& bin);
    static bool Offsets(const OutputBin& bin);
    static bool IsRotatePair(const OutputBin& bin);
    bool IsStapleAllowed(const Settings& settings);
    bool IsPunchAllowed(const Settings& settings);
    bool IsPunchPaper(const Settings& settings);
    bool IsPunchMediaType(const MD_MEDIATYPE& mediaType);
    bool IsPunchEdge(const Settings& settings);
    bool CanFinishMediaType(const MD_MEDIATYPE& mediaType);
    bool IsReverseOrderAllowed(const Settings& settings);
    bool IsBindingAvailable(const Settings& settings);
    bool IsTurnablePaper(const Settings& settings);
    void SelectFinishingOutputBin(const Settings& settings);
    WORD FindOutputBin(BinTest test);   // the first installed one; 0, the printer's default, when there is none
    WORD FindPunchBin();                // one that staples, too, if possible
    WORD FindStitcherBin(const Settings& settings);

    CApiPrinterData* const m_pPrinterData;
    const MD_BASE* const m_pBase;
    const PRINTER_SETUP* const m_pSetup;
    CPrinterCommonData m_CommonData;
    std::vector<BYTE> m_before;   // the settings as the last pass found them: while they are the same, the rules are content
};
