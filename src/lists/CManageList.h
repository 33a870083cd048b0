// The account codes of a printer, each with the Windows users who print with it.
#pragma once
#include <vector>
#include "api/StoredRecords.h"

class CPrinterData;

class CManageList {
public:
    bool Load(CPrinterData& printerData);   // false: there is none, and the list is empty

    const std::vector<MANAGE_LIST_ENTRY>& GetEntries() const { return m_entries; }

private:
    void LoadOlderRecords(CPrinterData& printerData, DWORD dwCount);

    std::vector<MANAGE_LIST_ENTRY> m_entries;
};
