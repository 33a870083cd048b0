/*
 * Holds a printer's account entries in m_entries and moves them from and to its stored values.
 * Load reads the count, then looks for the records under the name for this model, under the one
 * for other models, and last in older 8-bit layouts that it converts. Searches and changes touch
 * the memory alone, so a change lasts only once Save has written it. The texts go in and out by
 * copying, because the fields of an entry may be unaligned.
 */
#include "lists/CManageList.h"
#include <string>
#include <utility>
#include "common/Bytes.h"
#include "common/PrintingUser.h"
#include "common/TextConvert.h"

namespace {

constexpr char COUNT[] = "ZqManageListCount";

// Older drivers stored 8-bit texts without users, up to a hundred to a value, or all in one.
constexpr SIZE_T OLD_RECORD_SIZE = 56;
constexpr DWORD OLD_RECORDS_PER_VALUE = 100, MOST_OLD_RECORDS = 1000;
struct OldFormat {
    const char* szValueName;
    SIZE_T cbCode;   // the description follows
};
constexpr OldFormat LETTERED_VALUES[] = {{"ZqManageList2", 9}, {"ZqManageList", 8}};
constexpr OldFormat SINGLE_VALUES[] = {{"ZqManageList2", 9}, {"ZqManageList", 8}, {"ManageList", 8}};

// The two texts share the record's 56 bytes: a code of 9 leaves 47 for the description, one of 8
// leaves 48. These records know no users, so the user names stay zero.
MANAGE_LIST_ENTRY ConvertOldRecord(const BYTE* pRecord, SIZE_T cbCode) {
    MANAGE_LIST_ENTRY entry{};
    WCHAR szCode[std::size(MANAGE_LIST_ENTRY{}.wszManageCode)] = {}, szName[std::size(MANAGE_LIST_ENTRY{}.wszName)] = {};
    const std::string code = StoredText<char>(pRecord, cbCode), name = StoredText<char>(pRecord + cbCode, OLD_RECORD_SIZE - cbCode);
    ConvertText(szCode, std::size(szCode), code.c_str(), GetTextCodePage());
    ConvertText(szName, std::size(szName), name.substr(0, std::size(szName) - 1).c_str(), GetTextCodePage());
    std::memcpy(&entry.wszManageCode, szCode, sizeof szCode);
    std::memcpy(&entry.wszName, szName, sizeof szName);
    return entry;
}

void AppendOldRecords(std::vector<MANAGE_LIST_ENTRY>& entries, const SecretData& data, SIZE_T cbCode, DWORD dwCount) {
    // Data that end early yield the whole records they have: 130 bytes give two, even when dwCount
    // is 100.
    for (SIZE_T i = 0; i < dwCount && (i + 1) * OLD_RECORD_SIZE <= data.size(); ++i)
        entries.push_back(ConvertOldRecord(data.data() + i * OLD_RECORD_SIZE, cbCode));
}

// Zeroes the whole field and copies at most cchField - 1 characters, so a terminator is left
// however long the text is.
template<SIZE_T cchField>
void SetFieldText(void* pField, std::u16string_view text) {
    WCHAR szText[cchField] = {};
    text.copy(szText, cchField - 1);
    std::memcpy(pField, szText, sizeof szText);
}
constexpr SIZE_T CODE_SIZE = std::extent_v<decltype(MANAGE_LIST_ENTRY::wszManageCode)>;
constexpr SIZE_T DESCRIPTION_SIZE = std::extent_v<decltype(MANAGE_LIST_ENTRY::wszName)>;
constexpr SIZE_T USER_COUNT = std::extent_v<decltype(MANAGE_LIST_ENTRY::wszUserNames), 0>;
constexpr SIZE_T USER_SIZE = std::extent_v<decltype(MANAGE_LIST_ENTRY::wszUserNames), 1>;

// Models with longer codes keep their list in a value of its own. The printer may have had another model before.
struct ValueNames {
    explicit ValueNames(CPrinterData& printerData) {
        const MD_BASE* pModel = printerData.GetModelHeader();
        // The defaults suit models without the flag, and a printer without a model header keeps
        // them too.
        if (pModel && pModel->Flags3.JobAccountCodeSupport) std::swap(szOwn, szOther);
    }
    const char *szOwn = "ZqManageListW", *szOther = "ZqManageList2W";
};

}   // namespace

std::u16string GetAccountCode(const MANAGE_LIST_ENTRY& entry) { return STORED_TEXT(entry.wszManageCode); }
std::u16string GetAccountDescription(const MANAGE_LIST_ENTRY& entry) { return STORED_TEXT(entry.wszName); }
std::vector<std::u16string> GetAccountUsers(const MANAGE_LIST_ENTRY& entry) {
    std::vector<std::u16string> users;
    for (SIZE_T i = 0; i < USER_COUNT; ++i) {
        const std::u16string user = STORED_TEXT(entry.wszUserNames[i]);
        if (user.empty()) break;
        users.push_back(user);
    }
    return users;
}

SIZE_T CManageList::GetMostEntries(CPrinterData& printerData) {
    constexpr SIZE_T USUAL = 100;
    const MD_BASE* pModel = printerData.GetModelHeader();
    return pModel && pModel->JobAccountCodeCount ? pModel->JobAccountCodeCount : USUAL;
}

StoredList CManageList::Load(CPrinterData& printerData) {
    m_entries.clear();
    const ValueNames names(printerData);
    StoredListReader reader(printerData);
    const std::optional<DWORD> dwCount = reader.ReadCount({COUNT, "ManageListCount"});
    if (!dwCount) return StoredList::Unreadable;
    if (!*dwCount) return StoredList::Empty;
    for (const char* szValueName : {names.szOwn, names.szOther})
        if (m_entries.empty()) m_entries = TakeStoredRecords<MANAGE_LIST_ENTRY>(reader.Read(szValueName), *dwCount);
    // Reached with no entries only when neither wide value gave a record. The cap also keeps the
    // letters in LoadOlderRecords from A to J: 1000 / 100 = 10 values.
    if (m_entries.empty()) LoadOlderRecords(reader, std::min(*dwCount, MOST_OLD_RECORDS));
    return EndLoading(reader);
}

bool CManageList::Save(CPrinterData& printerData) const {
    std::vector<MANAGE_LIST_ENTRY> records = m_entries;
    // Done on a copy, as Save is const; a stored pointer would mean nothing to the next reader.
    for (MANAGE_LIST_ENTRY& record : records) {
        record.dwReserved25684 = 0;
        record.pNext = nullptr;
    }
    const DWORD dwCount = static_cast<DWORD>(records.size());
    const ValueNames names(printerData);
    std::vector<NewValue> values{{COUNT, REG_DWORD, AsBytes(dwCount)}};
    // An empty list is stored as the count 0 alone, which Load reports as Empty without looking
    // for records.
    if (dwCount) values.push_back({names.szOwn, REG_BINARY, AsBytes(records)});
    return SaveStoredList(
        printerData, {names.szOwn, COUNT, names.szOther},
        {"ManageListCount", "ManageList", "ZqManageList", "ZqManageList2", "ZqManageList2A", "ZqManageList2B", "ZqManageList2C",
         "ZqManageList2D", "ZqManageList2E", "ZqManageList2F", "ZqManageList2G", "ZqManageList2H", "ZqManageList2I", "ZqManageList2J"},
        values);
}

// The pointer goes into m_entries and holds until entries are next added, removed or loaded.
const MANAGE_LIST_ENTRY* CManageList::FindCode(std::u16string_view code) const {
    const auto pEntry = std::ranges::find(m_entries, code, GetAccountCode);
    return pEntry == m_entries.end() ? nullptr : &*pEntry;
}

const MANAGE_LIST_ENTRY* CManageList::FindUser(std::u16string_view userName) const {
    // Stored names are cut to USER_SIZE - 1 characters, so the sought one is cut alike; otherwise
    // a longer name would not match its own stored form.
    const std::u16string_view stored = userName.substr(0, USER_SIZE - 1);
    for (const MANAGE_LIST_ENTRY& entry : m_entries)
        for (const std::u16string& user : GetAccountUsers(entry))
            if (IsSameUser(user, stored)) return &entry;
    return nullptr;
}

bool CManageList::Add(std::u16string_view code, std::u16string_view description, std::u16string_view userName) {
    // Tested before an entry is appended, so a refusal leaves the list as it was. A code of
    // exactly CODE_SIZE is refused too, as the terminator needs a place. Duplicates aren't looked
    // for; FindCode returns the first.
    if (code.size() >= CODE_SIZE) return false;
    MANAGE_LIST_ENTRY& entry = m_entries.emplace_back();
    SetFieldText<CODE_SIZE>(&entry.wszManageCode, code);
    SetFieldText<DESCRIPTION_SIZE>(&entry.wszName, description);
    SetFieldText<USER_SIZE>(&entry.wszUserNames[0], userName);
    return true;
}

bool CManageList::AddUser(std::u16string_view code, std::u16string_view userName) {
    const auto pEntry = std::ranges::find(m_entries, code, GetAccountCode);
    if (pEntry == m_entries.end()) return false;
    const std::u16string_view stored = userName.substr(0, USER_SIZE - 1);
    const std::vector<std::u16string> users = GetAccountUsers(*pEntry);
    // Comes before the test for room: a user who is already there counts as added even when all
    // places are taken.
    if (stored.empty() || std::ranges::any_of(users, [&](const auto& user) { return IsSameUser(user, stored); })) return true;
    if (users.size() == USER_COUNT) return false;
    // GetAccountUsers stops at the first empty place, so the number of users is also the index of
    // that place.
    SetFieldText<USER_SIZE>(&pEntry->wszUserNames[users.size()], stored);
    return true;
}

void CManageList::Remove(std::u16string_view code) {
    std::erase_if(m_entries, [&](const MANAGE_LIST_ENTRY& entry) { return GetAccountCode(entry) == code; });
}

void CManageList::LoadOlderRecords(StoredListReader& reader, DWORD dwCount) {
    for (const auto& [szValueName, cbCode] : LETTERED_VALUES) {
        // 250 records lie as 100, 100 and 50 in the values ending in A, B and C.
        for (DWORD dwFirst = 0; dwFirst < dwCount; dwFirst += OLD_RECORDS_PER_VALUE) {
            const std::string name = std::string(szValueName) + static_cast<char>('A' + dwFirst / OLD_RECORDS_PER_VALUE);
            AppendOldRecords(m_entries, reader.Read(name), cbCode, std::min(dwCount - dwFirst, OLD_RECORDS_PER_VALUE));
        }
        // Once a layout has given records the others are left alone, as they split code and
        // description at another place.
        if (!m_entries.empty()) return;
    }
    for (const auto& [szValueName, cbCode] : SINGLE_VALUES)
        if (m_entries.empty()) AppendOldRecords(m_entries, reader.Read(szValueName), cbCode, dwCount);
}
