// The logins that a printer accepts, each with the Windows user who has it.
#pragma once
#include <string_view>
#include "api/StoredRecords.h"
#include "common/Secrets.h"
#include "lists/StoredLists.h"

class CUserIDList : public StoredEntries<USER_ID_ENTRY, WipingAllocator> {
public:
    static constexpr DWORD MOST_ENTRIES = 1000;

    StoredList Load(CPrinterData& printerData);
    bool Save(CPrinterData& printerData) const;   // false: the stored list is as it was

    const USER_ID_ENTRY* FindLoginID(std::u16string_view loginID) const;   // null when there is none; so below
    const USER_ID_ENTRY* FindUser(std::u16string_view userName) const;
    static bool CheckPassword(const USER_ID_ENTRY& entry, std::u16string_view password);

    // Takes the place of the entry with this login, if there is one. False when a text doesn't fit: a cut login would be another one.
    bool Set(std::u16string_view loginID, std::u16string_view password, std::u16string_view userName);
    bool Remove(std::u16string_view loginID);

private:
    bool Append(const SecretData& data, DWORD dwCount);   // false when the data aren't so many records of any form
    bool AppendWhole(const SecretData& data);             // as many as there are in today's form
};

std::u16string GetLoginID(const USER_ID_ENTRY& entry);
SecretString GetLoginPassword(const USER_ID_ENTRY& entry);
