/*
 * Loads, saves and resets two lists of preferred papers, each kept as one binary value of
 * consecutive PAGE_PREF_ENTRY records. Read tells an unreadable value from one that is absent or
 * damaged, and only the latter is filled with defaults. Read and Store use m_pPrinterData
 * unchecked, so the public methods make sure of it first, the two for defaults through an empty
 * result from MakeDefaults.
 */
#include "plugin/CPrintAndPagePreferenceManager.h"
#include <cstring>
#include "api/ModelRecords.h"
#include "api/PrinterValues.h"
#include "modeldata/ModelLookup.h"
#include "platform/registry.h"

namespace {

constexpr char PAGE_SIZE_VALUE[] = "PageSizePreference", PRINT_SIZE_VALUE[] = "PrintSizePreference";

const char* GetValueName(DWORD dwKind) {
    if (dwKind == PREFERENCE_PAGE_SIZE) return PAGE_SIZE_VALUE;
    // Null for an unknown kind, which loads as an empty list and fails to save.
    return dwKind == PREFERENCE_PRINT_SIZE ? PRINT_SIZE_VALUE : nullptr;
}

}   // namespace

std::vector<PAGE_PREF_ENTRY> CPrintAndPagePreferenceManager::LoadPreferences(DWORD dwKind) const {
    const char* szValueName = GetValueName(dwKind);
    if (!m_pPrinterData || !szValueName) return {};
    return Read(szValueName).value_or(std::vector<PAGE_PREF_ENTRY>());
}

BOOL CPrintAndPagePreferenceManager::SavePreferences(std::span<const PAGE_PREF_ENTRY> entries, DWORD dwKind) const {
    const char* szValueName = GetValueName(dwKind);
    if (!m_pPrinterData || !szValueName || entries.empty()) return FALSE;
    const std::optional<std::vector<BYTE>> stored = ReadUserValue(*m_pPrinterData, szValueName).Take();
    if (!stored) return FALSE;
    if (stored->empty()) return TRUE;
    const SIZE_T nStored = stored->size() / sizeof(PAGE_PREF_ENTRY);
    // With 10 entries stored, 12 given are cut to the first 10, while 8 are refused.
    return entries.size() >= nStored && Store(entries.first(nStored), szValueName);
}

std::vector<PAGE_PREF_ENTRY> CPrintAndPagePreferenceManager::MakeDefaults() const {
    std::vector<PAGE_PREF_ENTRY> entries(m_pPrinterData ? m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE) : 0);
    for (SIZE_T i = 0; i < entries.size(); ++i) {
        const MD_RECORD* pRecord = m_pPrinterData->GetModelRecord(MD_KIND_PAPERSIZE, static_cast<WORD>(i));
        // One missing record gives up the whole list, so no incomplete set of defaults is stored.
        if (!pRecord) return {};
        entries[i] = {AsRecord<MD_PAPERSIZE>(pRecord)->ValueID, 0};
    }
    return entries;
}

BOOL CPrintAndPagePreferenceManager::ResetPreferences() const {
    // Made before anything is deleted: a model without papers keeps the lists it has.
    const std::vector<PAGE_PREF_ENTRY> entries = MakeDefaults();
    if (entries.empty()) return FALSE;
    for (const char* szValueName : {PAGE_SIZE_VALUE, PRINT_SIZE_VALUE}) m_pPrinterData->DeleteUserReg(szValueName);   // from both keys
    return Store(entries, PAGE_SIZE_VALUE) && Store(entries, PRINT_SIZE_VALUE);
}

BOOL CPrintAndPagePreferenceManager::CreateDefaultPreferences() const {
    const std::vector<PAGE_PREF_ENTRY> entries = MakeDefaults();
    if (entries.empty()) return FALSE;
    for (const char* szValueName : {PAGE_SIZE_VALUE, PRINT_SIZE_VALUE}) {
        const std::optional<std::vector<PAGE_PREF_ENTRY>> stored = Read(szValueName);
        // An unreadable list is left alone, as it may hold the user's choices.
        if (stored && stored->empty()) Store(entries, szValueName);
    }
    return TRUE;
}

std::optional<std::vector<PAGE_PREF_ENTRY>> CPrintAndPagePreferenceManager::Read(const char* szValueName) const {
    const std::optional<std::vector<BYTE>> stored = ReadUserValue(*m_pPrinterData, szValueName).Take();
    if (!stored) return {};
    // A size that isn't a whole number of records yields no entries, so CreateDefaultPreferences
    // treats the value like an absent one.
    std::vector<PAGE_PREF_ENTRY> entries(stored->size() % sizeof(PAGE_PREF_ENTRY) ? 0 : stored->size() / sizeof(PAGE_PREF_ENTRY));
    if (!entries.empty()) std::memcpy(entries.data(), stored->data(), stored->size());
    return entries;
}

BOOL CPrintAndPagePreferenceManager::Store(std::span<const PAGE_PREF_ENTRY> entries, const char* szValueName) const {
    return m_pPrinterData->SetUserReg(szValueName, entries.data(), REG_BINARY, static_cast<DWORD>(entries.size_bytes()));
}
