// The settings that stand twice: in the public device mode, which every program knows, and in the main block, which the driver
// goes by. The public fields lead. Where they ask for something that the model doesn't have, they take the main block's choice.
#pragma once
#include <optional>
#include "api/CApiPrinterData.h"
#include "modeldata/CPrinterCommonData.h"
#include "settings/Settings.h"

class CPublicSettings {
public:
    explicit CPublicSettings(const Settings& settings);   // the main block and the model header must be there

    void BringInStep();

private:
    void AlignPaper();
    void AlignPrintSize(WORD wFormer);   // the id of the one that was chosen before, 0 for none
    void TakeStoredPrintSize(WORD wFormer);
    void AlignSource();
    void AlignMediaType();
    void AlignResolution();
    void AlignColor();
    void AlignDuplex();
    void AlignCopies();

    // The record with that id; else the one chosen before, or the model's default.
    struct Choice {
        WORD wIndex;
        DWORD dwValueID;
    };
    template<class Record>
    Choice Choose(DWORD dwValueID, WORD wIndex, WORD wDefaultIndex) const;

    void KeepWithinLimits();
    void KeepMeasuresOf(SIZE paper);   // a named one: its own, or none
    bool TakeStoredPaper();            // false: there is none
    bool IsSourceInstalled(WORD wIndex);
    std::optional<WORD> FindResolution(LONG lDpi) const;
    void LimitResolutionToLanguage();   // it may have fewer dots than the model

    CApiPrinterData& m_Printer;
    const MD_BASE& m_Model;
    const PRINTER_SETUP* m_pSetup;
    DEVMODEW& m_DevMode;
    PD_MAIN& m_Main;
    const Settings& m_Settings;
    const bool m_bNumbersOfPrinter;   // of stored papers: not a user's, nor another printer's
    CPrinterCommonData m_CommonData;
};
