// The logins that a printer accepts, each with the Windows user who has it.
#pragma once
#include <vector>
#include "api/StoredRecords.h"

class CPrinterData;

class CUserIDList {
public:
    CUserIDList() = default;
    ~CUserIDList() { RemoveAll(); }
    CUserIDList(const CUserIDList&) = delete;
    CUserIDList& operator=(const CUserIDList&) = delete;

    bool Load(CPrinterData& printerData);   // false: there is none, or a part of it can't be read
    void RemoveAll();                       // wipes the passwords

    const std::vector<USER_ID_ENTRY>& GetEntries() const { return m_entries; }

private:
    bool Append(const std::vector<BYTE>& data, DWORD dwCount);

    std::vector<USER_ID_ENTRY> m_entries;
};
