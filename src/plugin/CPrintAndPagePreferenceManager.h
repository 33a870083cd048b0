// The papers that a user prefers for a printer: one list for pages, one for what they are printed on.
#pragma once
#include <optional>
#include <span>
#include <vector>
#include "api/CApiPrinterData.h"
#include "api/StoredRecords.h"

enum PagePreferenceKind : DWORD { PREFERENCE_PAGE_SIZE = 1, PREFERENCE_PRINT_SIZE = 2 };

class CPrintAndPagePreferenceManager {
public:
    explicit CPrintAndPagePreferenceManager(CApiPrinterData* pPrinterData) : m_pPrinterData(pPrinterData) {}   // may be null

    std::vector<PAGE_PREF_ENTRY> LoadPreferences(DWORD dwKind) const;   // empty: nothing usable is stored
    // Replaces a stored list, which keeps its length: entries beyond it are left out. Where none is stored there is nothing to do.
    BOOL SavePreferences(std::span<const PAGE_PREF_ENTRY> entries, DWORD dwKind) const;
    // Lists that are absent or damaged: the model's papers in the model's order. Who can't store them goes without. FALSE: it has none.
    BOOL CreateDefaultPreferences() const;
    BOOL ResetPreferences() const;           // both, whatever is stored

private:
    std::vector<PAGE_PREF_ENTRY> MakeDefaults() const;
    std::optional<std::vector<PAGE_PREF_ENTRY>> Read(const char* szValueName) const;   // empty: nothing usable; nothing: unreadable
    BOOL Store(std::span<const PAGE_PREF_ENTRY> entries, const char* szValueName) const;

    CApiPrinterData* const m_pPrinterData;
};
