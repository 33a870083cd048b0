// The logins that a printer accepts, each with the Windows user who has it.
#pragma once
#include <span>
#include <string_view>
#include <vector>
#include "api/StoredRecords.h"
#include "common/Secrets.h"
#include "lists/StoredLists.h"

class CUserIDList {
public:
    static constexpr DWORD MOST_ENTRIES = 1000;

    StoredList Load(CPrinterData& printerData);
    bool Save(CPrinterData& printerData) const;   // false: the stored list is as it was
    void RemoveAll() { m_entries = {}; }

    std::span<const USER_ID_ENTRY> GetEntries() const { return m_entries; }
    std::span<USER_ID_ENTRY> EditEntries() { return m_entries; }           // in place: their number stays
    const USER_ID_ENTRY* FindLoginID(std::u16string_view loginID) const;   // null when there is none; so below
    const USER_ID_ENTRY* FindUser(std::u16string_view userName) const;
    static bool CheckPassword(const USER_ID_ENTRY& entry, std::u16string_view password);

    // Takes the place of the entry with this login, if there is one. False when a text doesn't fit: a cut login would be another one.
    bool Set(std::u16string_view loginID, std::u16string_view password, std::u16string_view userName);
    bool Remove(std::u16string_view loginID);

private:
    bool Append(const SecretData& data, DWORD dwCount);

    SecretVector<USER_ID_ENTRY> m_entries;
};

std::u16string GetLoginID(const USER_ID_ENTRY& entry);
SecretString GetLoginPassword(const USER_ID_ENTRY& entry);
