// The account codes of a printer, each with the Windows users who print with it.
#pragma once
#include <string_view>
#include <vector>
#include "api/StoredRecords.h"
#include "lists/StoredLists.h"

class CManageList : public StoredEntries<MANAGE_LIST_ENTRY> {
public:
    StoredList Load(CPrinterData& printerData);
    bool Save(CPrinterData& printerData) const;   // false: the stored list is as it was

    const MANAGE_LIST_ENTRY* FindCode(std::u16string_view code) const;   // null when there is none; so below
    const MANAGE_LIST_ENTRY* FindUser(std::u16string_view userName) const;
    using StoredEntries::Add;
    // False when the code doesn't fit: a cut one would be another account. Names are cut to their fields.
    bool Add(std::u16string_view code, std::u16string_view description, std::u16string_view userName);
    bool AddUser(std::u16string_view code, std::u16string_view userName);   // false when the entry has no room for him
    void Remove(std::u16string_view code);

    static SIZE_T GetMostEntries(CPrinterData& printerData);   // that the model takes

private:
    void LoadOlderRecords(StoredListReader& reader, DWORD dwCount);
};

// The texts of an entry, which may lie at any address.
std::u16string GetAccountCode(const MANAGE_LIST_ENTRY& entry);
std::u16string GetAccountDescription(const MANAGE_LIST_ENTRY& entry);
std::vector<std::u16string> GetAccountUsers(const MANAGE_LIST_ENTRY& entry);   // up to the first empty place
