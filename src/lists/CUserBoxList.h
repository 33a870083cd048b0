// The user boxes that a printer's prompts offer: where jobs wait on its storage until their owner prints them.
#pragma once
#include <string_view>
#include <vector>
#include "api/StoredRecords.h"
#include "common/Secrets.h"
#include "lists/StoredLists.h"

class CUserBoxList : public StoredEntries<USER_BOX_ENTRY, WipingAllocator> {
public:
    StoredList Load(CPrinterData& printerData);
    bool Save(CPrinterData& printerData) const;   // false: the stored list is as it was

    const USER_BOX_ENTRY* FindBoxByNumber(WORD wNumber) const;   // null when there is none
    std::vector<const USER_BOX_ENTRY*> FindOwned(std::u16string_view userName, bool bUnregisteredToo) const;
    bool HasRegisteredBox() const;
    void Remove(WORD wNumber);

    static constexpr SIZE_T MOST_ENTRIES = 1000;
};

// The texts of an entry, which may lie at any address and fill their fields.
WORD GetBoxNumber(const USER_BOX_ENTRY& entry);
std::u16string GetBoxName(const USER_BOX_ENTRY& entry);
std::u16string GetBoxOwner(const USER_BOX_ENTRY& entry);
SecretString GetBoxPassword(const USER_BOX_ENTRY& entry);
// Cuts names to their fields. A password is never cut: false when it doesn't fit.
bool SetBox(USER_BOX_ENTRY& entry, WORD wNumber, std::u16string_view name, std::u16string_view owner, std::u16string_view password);
