/*
 * Holds a printer's user boxes in m_entries, passwords included, and moves them from and to its
 * stored values. Load joins the bytes of a list that may lie in one value, in two or in lettered
 * groups, and cuts them into records at the end. Save writes one value, or two when that fails.
 * SetBox writes an entry's texts in the form that the Get functions read.
 */
#include "lists/CUserBoxList.h"
#include <algorithm>
#include <cstdlib>
#include "common/Bytes.h"
#include "common/PrintingUser.h"

namespace {

constexpr char COUNT[] = "ZqUBOXCount", BOXES[] = "ZqUBOXData", MORE_BOXES[] = "ZqUBOXData2";
constexpr DWORD GROUP_SIZE = 1000, MAX_GROUPS = 26;   // of lists that others stored in lettered values

SecretData ReadGroups(StoredListReader& reader, DWORD dwCount) {
    SecretData data;
    // 2500 boxes are looked for in the values ending in A, B and C; the first empty one ends the
    // search.
    for (DWORD i = 0; i * GROUP_SIZE < dwCount && i < MAX_GROUPS; ++i) {
        const SecretData group = reader.Read(std::string(MORE_BOXES) + static_cast<char>('A' + i));
        if (group.empty()) break;
        data.insert(data.end(), group.begin(), group.end());
    }
    return data;
}

template<SIZE_T cbField>
void WriteWideField(void* pField, std::u16string_view text) {
    WCHAR szText[cbField / sizeof(WCHAR)] = {};
    text.copy(szText, std::size(szText) - 1);
    std::memcpy(pField, szText, cbField);
}

}   // namespace

WORD GetBoxNumber(const USER_BOX_ENTRY& entry) {
    // Base 10 reads "0042" as 42, not as octal; a field that holds no number gives 0.
    return static_cast<WORD>(std::strtoul(STORED_TEXT(entry.szBoxNumber).c_str(), nullptr, 10));
}
std::u16string GetBoxName(const USER_BOX_ENTRY& entry) { return STORED_TEXT(entry.wszBoxName); }
std::u16string GetBoxOwner(const USER_BOX_ENTRY& entry) { return STORED_TEXT(entry.wszOwnerName); }
SecretString GetBoxPassword(const USER_BOX_ENTRY& entry) {
    // A password that fills its field has no terminator, so the search for one ends at the field's
    // size.
    const char* const pEnd = entry.szBoxPassword + strnlen(entry.szBoxPassword, sizeof entry.szBoxPassword);
    return SecretString(std::u16string(entry.szBoxPassword, pEnd));   // plain ASCII
}

bool SetBox(USER_BOX_ENTRY& entry, WORD wNumber, std::u16string_view name, std::u16string_view owner, std::u16string_view password) {
    constexpr WORD LARGEST_NUMBER = 9999;
    // Both tests come before the first write, so a refused call leaves the entry unchanged.
    if (wNumber > LARGEST_NUMBER || password.size() >= sizeof entry.szBoxPassword) return false;
    FormatA(entry.szBoxNumber, sizeof entry.szBoxNumber, "%04d", wNumber);
    WriteWideField<sizeof entry.wszBoxName>(&entry.wszBoxName, name);
    WriteWideField<sizeof entry.wszOwnerName>(&entry.wszOwnerName, owner);
    // Clears what a longer former password would leave behind the new one, and supplies the
    // terminator.
    std::memset(entry.szBoxPassword, 0, sizeof entry.szBoxPassword);
    std::ranges::transform(password, entry.szBoxPassword, [](WCHAR ch) { return static_cast<char>(ch); });
    return true;
}

void CUserBoxList::Remove(WORD wNumber) {
    std::erase_if(m_entries, [=](const USER_BOX_ENTRY& entry) { return GetBoxNumber(entry) == wNumber; });
}

StoredList CUserBoxList::Load(CPrinterData& printerData) {
    RemoveAll();
    StoredListReader reader(printerData);
    const std::optional<DWORD> dwCount = reader.ReadCount({COUNT, "UBOXCount"});
    if (!dwCount) return StoredList::Unreadable;
    if (!*dwCount) return StoredList::Empty;
    // In 64 bits, as a large stored count times the entry size could overflow a DWORD.
    const ULONGLONG cbList = ULONGLONG{*dwCount} * sizeof(USER_BOX_ENTRY);
    SecretData data = reader.Read(BOXES);
    if (data.size() < cbList) {   // too long for one value
        const SecretData rest = reader.Read(MORE_BOXES);
        data.insert(data.end(), rest.begin(), rest.end());
    }
    // The groups hold a whole list, so they replace what was read so far instead of following it;
    // without groups the short data are kept.
    if (data.size() < cbList)
        if (SecretData groups = ReadGroups(reader, *dwCount); !groups.empty()) data = std::move(groups);
    if (data.empty()) data = reader.Read("UBOXData");
    m_entries = TakeStoredRecords<USER_BOX_ENTRY, WipingAllocator>(data, *dwCount);
    return EndLoading(reader);
}

// In one value; a spooler that takes only shorter ones gets the second half in another.
bool CUserBoxList::Save(CPrinterData& printerData) const {
    const DWORD dwCount = static_cast<DWORD>(m_entries.size());
    const std::span entries(m_entries);
    const auto save = [&](SIZE_T cFirst) {
        std::vector<NewValue> values{{COUNT, REG_DWORD, AsBytes(dwCount)}};
        if (cFirst) values.push_back({BOXES, REG_BINARY, AsBytes(entries.first(cFirst))});
        if (cFirst < dwCount) values.push_back({MORE_BOXES, REG_BINARY, AsBytes(entries.subspan(cFirst))});
        return SaveStoredList(printerData, {BOXES, MORE_BOXES, COUNT}, {"UBOXCount", "UBOXData"}, values);
    };
    // Of 5 boxes the second attempt puts 2 in the first value and 3 in the other, and Load joins
    // them in that order. A single box can't be split, and an empty list writes the count alone.
    return save(dwCount) || (dwCount > 1 && save(dwCount / 2));
}

const USER_BOX_ENTRY* CUserBoxList::FindBoxByNumber(WORD wNumber) const {
    const auto pEntry = std::ranges::find(m_entries, wNumber, GetBoxNumber);
    return pEntry == m_entries.end() ? nullptr : &*pEntry;
}

std::vector<const USER_BOX_ENTRY*> CUserBoxList::FindOwned(std::u16string_view userName, bool bUnregisteredToo) const {
    // The owner field keeps a place for the terminator, and the sought name is cut as SetBox cuts
    // the stored one.
    constexpr SIZE_T LONGEST_OWNER = sizeof(USER_BOX_ENTRY::wszOwnerName) / sizeof(WCHAR) - 1;
    const std::u16string_view owner = userName.substr(0, LONGEST_OWNER);
    std::vector<const USER_BOX_ENTRY*> boxes;
    for (const USER_BOX_ENTRY& entry : m_entries)
        if ((bUnregisteredToo || entry.bRegistered) && IsSameUser(GetBoxOwner(entry), owner)) boxes.push_back(&entry);
    return boxes;
}

bool CUserBoxList::HasRegisteredBox() const {
    // Any value but 0 counts as registered, as in FindOwned.
    return std::ranges::any_of(m_entries, [](const USER_BOX_ENTRY& entry) { return entry.bRegistered != 0; });
}
