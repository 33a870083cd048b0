// The papers that settings name behind the gate: the document's own, and the one that it is printed on.
#pragma once
#include <vector>
#include "api/StoredRecords.h"
#include "settings/Settings.h"

struct SettingPaper {
    const MD_PAPERSIZE* pOfModel;   // null: a free size or a stored paper
    std::u16string name;            // of a stored paper; others have none of their own
    SIZE size;                      // 0.1 mm, upright
};
SIZE GetUsualPaperSize(CApiPrinterData& printer);                                          // where nobody tells one
SIZE CompleteFreeSize(CApiPrinterData& printer, DEVMODEW& devMode, const PD_MAIN& main);   // by the last custom paper
bool IsSameSize(SIZE left, SIZE right);                                                    // programs round those in inches in many ways

// Stored papers are known by their numbers, which change with the list and are others on another printer. Settings tell the name and size
// beside the number: who chose one before goes by these. In the list that it was chosen from, one of them is enough at the former number:
// an administrator has corrected the other.
CUSTOM_PAPER_ENTRY GetStoredPaper(const PD_MAIN& main);
CUSTOM_PAPER_ENTRY GetStoredPrintSize(const PD_MAIN& main);
struct StoredPapers {
    std::vector<CUSTOM_PAPER_ENTRY> papers;
    bool bOfUser;   // a client may have his own in place of the printer's
};
SIZE_T FindStoredPaper(const StoredPapers& stored, SIZE_T nFormer, const CUSTOM_PAPER_ENTRY& chosen, bool bOfThisList);   // past all: gone

SettingPaper GetDocumentPaper(const Settings& settings);
SettingPaper GetPrintedPaper(const Settings& settings);

// Which of the model's papers the one that is printed on counts as by the rules: a free size as the one with its measures, if there is one.
// Null, or an index behind all of them: the rules go by the print size's measures in the main block.
const MD_PAPERSIZE* GetJudgedPaper(const Settings& settings);
WORD GetJudgedPaperIndex(CApiPrinterData& printer, const DEVMODEW& devMode, const PD_MAIN& main);
bool IsDuplexPaper(const Settings& settings);   // the duplex unit can turn it
