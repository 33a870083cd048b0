#include "printerdata/PaperPreferences.h"
#include <algorithm>
#include "common/DebugLog.h"
#include "plugin/CPrintAndPagePreferenceManager.h"

void OrderPapersByPreference(CPrinterData& printerData, ModelPapers& papers) {
    const PD_MAIN* pMain = printerData.GetMainPrivateData();
    if (!pMain || !pMain->bUsePaperPreference) return;
    std::vector<PAGE_PREF_ENTRY> preferences = CPrintAndPagePreferenceManager(&printerData).LoadPreferences(PREFERENCE_PAGE_SIZE);
    if (preferences.empty()) return;
    std::ranges::stable_sort(preferences, [](const auto& a, const auto& b) { return a.dwWeight > b.dwWeight; });

    ModelPapers ordered;
    for (const PAGE_PREF_ENTRY& preference : preferences) {
        const auto isPreferred = [&](const MD_PAPERSIZE* pPaper) { return pPaper->ValueID == preference.wPaperID; };
        const auto found = std::find_if(papers.rbegin(), papers.rend(), isPreferred);   // a later record replaces an earlier one
        if (found != papers.rend()) ordered.push_back(*found);
    }
    ordered.resize(papers.size());
    papers = std::move(ordered);
}

BOOL HasPrintAndPageSizePreferences(CPrinterData* pPrinterData) {
    const CPrintAndPagePreferenceManager manager(pPrinterData);
    if (!manager.LoadPreferences(PREFERENCE_PAGE_SIZE).empty() && !manager.LoadPreferences(PREFERENCE_PRINT_SIZE).empty()) return TRUE;
    return manager.CreateDefaultPreferences();
}

void ResetPrintAndPageSizeRegistryData(CPrinterData* pPrinterData) {
    const CTraceScope trace("ResetPrintAndPageSizeRegistryData()");
    CPrintAndPagePreferenceManager(pPrinterData).ResetPreferences();
}
