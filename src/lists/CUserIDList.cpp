/*
 * Holds a printer's logins in m_entries, with texts in UTF-8, and moves them from and to its
 * stored values. Stored records come in several sizes, so Append recognises the form by whether
 * record size times count equals the size of the data, then copies the fields one after another
 * and converts texts that aren't UTF-8. Load tries the whole list in one value before it goes
 * through the lettered parts; Save writes today's form. Searches decode the stored fields before
 * they compare.
 */
#include "lists/CUserIDList.h"
#include <string>
#include "common/Bytes.h"
#include "common/PrintingUser.h"
#include "common/Secrets.h"
#include "common/TextConvert.h"
#include "platform/surrogates.h"

namespace {

// The record sizes that drivers have written. ID, password and user name follow each other.
struct Format {
    SIZE_T cbRecord, cbLoginID, cbPassword, cbUserName;
};
// The first row that matches is taken. In the older rows the three fields fill the record without
// gaps, as in 322 + 1025 + 141 = 1488.
constexpr Format FORMATS[] = {
    {sizeof(USER_ID_ENTRY), 643, 1025, 129},
    {1488, 322, 1025, 141},
    {1232, 65, 1025, 142},
    {2080, 1025, 1025, 30},
    {272, 65, 65, 142},
    {64, 17, 17, 30},
};

constexpr char COUNT[] = "ZqManageUserIDListCount", SUPPORT[] = "ZqManageUserIDSupport";
constexpr DWORD PER_VALUE = 50, OLD_PER_VALUE = 100;
std::string GetValueName(DWORD dwValue) { return std::string("ZqManageUserIDList") + static_cast<char>('A' + dwValue); }

// A stored text may fill its field.
template<SIZE_T cbField>
SecretString ReadField(const char (&field)[cbField]) {
    // One place more than the field, for the terminator that a full field lacks. UTF-8 never gives
    // more UTF-16 units than it has bytes, so the same count does for both.
    SecretText<char, cbField + 1> utf8;
    SecretText<WCHAR, cbField + 1> wide;
    std::memcpy(static_cast<char*>(utf8), field, cbField);
    ConvertText(wide, cbField + 1, utf8, CP_UTF8);
    return SecretString(static_cast<const WCHAR*>(wide));
}

template<SIZE_T cbField>
bool SetField(char (&field)[cbField], std::u16string_view text) {
    std::memset(field, 0, cbField);
    return text.empty() || ConvertText(field, cbField, std::u16string(text).c_str(), CP_UTF8);
}

// The name only tells whose login it is: a long one counts by its beginning.
template<SIZE_T cbField>
std::u16string CutToField(std::u16string_view text) {
    char szField[cbField];
    // Shortens from the end until the UTF-8 form fits, taking both halves of a surrogate pair
    // together. It ends at the latest with an empty text, which SetField accepts.
    while (!SetField(szField, text)) {
        const bool bPair = text.size() > 1 && IsSecondHalf(text.back());
        text.remove_suffix(bPair ? 2 : 1);
    }
    return std::u16string(text);
}
constexpr SIZE_T USER_NAME_SIZE = sizeof(USER_ID_ENTRY::szUserName);

template<SIZE_T cbTarget>
const BYTE* CopyField(char (&target)[cbTarget], const BYTE* pField, SIZE_T cbField) {
    SIZE_T cbText = strnlen(reinterpret_cast<const char*>(pField), cbField);
    const auto continuesCharacter = [&](SIZE_T n) { return n < cbField && (pField[n] & 0xC0) == 0x80; };
    // Cuts between characters: for a target of 5 bytes, "abcé!" has 6 and is cut to 4, where the
    // second byte of é stands, so it goes back to 3 and copies "abc".
    if (cbText >= cbTarget)
        for (cbText = cbTarget - 1; cbText && continuesCharacter(cbText); --cbText) {}
    std::memcpy(target, pField, cbText);
    return pField + cbField;
}

// Former drivers wrote the system's code page.
template<SIZE_T cbField>
void MakeUtf8(char (&field)[cbField]) {
    if (IsUtf8({field, strnlen(field, cbField)})) return;
    SecretText<char, cbField + 1> ansi;
    SecretText<WCHAR, cbField + 1> wide;
    // SetField clears the field before it writes, so the old bytes are kept here to be put back if
    // conversion fails.
    std::memcpy(static_cast<char*>(ansi), field, cbField);
    if (!ConvertText(wide, cbField + 1, ansi, CP_ACP, Conversion::Forced) || !SetField(field, static_cast<const WCHAR*>(wide)))
        std::memcpy(field, static_cast<const char*>(ansi), cbField);   // an empty password would let everybody in
}

}   // namespace

std::u16string GetLoginID(const USER_ID_ENTRY& entry) { return ReadField(entry.szLoginID).Get(); }
SecretString GetLoginPassword(const USER_ID_ENTRY& entry) { return ReadField(entry.szPassword); }

bool CUserIDList::Append(const SecretData& data, DWORD dwCount) {
    const auto pFormat = std::ranges::find_if(FORMATS, [&](const Format& format) { return format.cbRecord * dwCount == data.size(); });
    // No data with a count of 0 would match the first row, hence the test for emptiness. A refusal
    // comes before anything is appended, so the caller can try the next value.
    if (data.empty() || pFormat == std::end(FORMATS)) return false;
    for (DWORD i = 0; i < dwCount; ++i) {
        USER_ID_ENTRY& entry = m_entries.emplace_back();
        const BYTE* pField = data.data() + i * pFormat->cbRecord;
        pField = CopyField(entry.szLoginID, pField, pFormat->cbLoginID);
        pField = CopyField(entry.szPassword, pField, pFormat->cbPassword);
        CopyField(entry.szUserName, pField, pFormat->cbUserName);
        MakeUtf8(entry.szLoginID);
        MakeUtf8(entry.szPassword);
        MakeUtf8(entry.szUserName);
    }
    return true;
}

bool CUserIDList::AppendWhole(const SecretData& data) {
    return data.size() % sizeof(USER_ID_ENTRY) == 0 && Append(data, static_cast<DWORD>(data.size() / sizeof(USER_ID_ENTRY)));
}

StoredList CUserIDList::Load(CPrinterData& printerData) {
    RemoveAll();
    StoredListReader reader(printerData);
    const std::optional<DWORD> dwStored = reader.ReadCount({COUNT, "ManageUserIDListCount"});
    if (!dwStored) return StoredList::Unreadable;
    const DWORD dwCount = std::min(*dwStored, MOST_ENTRIES);
    if (!dwCount) return StoredList::Empty;
    // The presence of this value matters, not its content. With it 120 logins lie as 50, 50 and
    // 20; without it as 100 and 20.
    const DWORD dwPerValue = reader.Read(SUPPORT).empty() ? OLD_PER_VALUE : PER_VALUE;
    for (const char* szWholeList : {"ZqManageUserIDListA", "ZqManageUserIDList", "ManageUserIDList"})
        if (Append(reader.Read(szWholeList), dwCount)) return EndLoading(reader);
    for (DWORD dwFirst = 0; dwFirst < dwCount; dwFirst += dwPerValue) {
        const SecretData data = reader.Read(GetValueName(dwFirst / dwPerValue));
        if (Append(data, std::min(dwCount - dwFirst, dwPerValue)) || AppendWhole(data)) continue;
        // One part that can't be read discards the earlier ones too, instead of leaving a list
        // with a gap.
        RemoveAll();
        break;
    }
    return EndLoading(reader);
}

bool CUserIDList::Save(CPrinterData& printerData) const {
    constexpr DWORD IS_SUPPORTED = 1;
    const DWORD dwCount = static_cast<DWORD>(m_entries.size());
    std::vector<std::string> names;
    std::vector<NewValue> values{{SUPPORT, REG_DWORD, AsBytes(IS_SUPPORTED)}, {COUNT, REG_DWORD, AsBytes(dwCount)}};
    // Runs to the limit, not to the count, so all 20 possible names are passed on. For 120 logins
    // A, B and C get data, and D to T are named without any.
    for (DWORD dwFirst = 0; dwFirst < MOST_ENTRIES; dwFirst += PER_VALUE) {
        names.push_back(GetValueName(dwFirst / PER_VALUE));
        if (dwFirst >= dwCount) continue;
        const std::span entries = std::span(m_entries).subspan(dwFirst, std::min(dwCount - dwFirst, PER_VALUE));
        values.push_back({names.back(), REG_BINARY, AsBytes(entries)});
    }
    names.insert(names.end(), {SUPPORT, COUNT});
    return SaveStoredList(printerData, names, {"ManageUserIDListCount", "ManageUserIDList", "ZqManageUserIDList"}, values);
}

const USER_ID_ENTRY* CUserIDList::FindLoginID(std::u16string_view loginID) const {
    // Compares exactly, case included, whereas FindUser leaves the comparison to IsSameUser.
    const auto pEntry = std::ranges::find_if(m_entries, [&](const USER_ID_ENTRY& entry) { return GetLoginID(entry) == loginID; });
    return pEntry == m_entries.end() ? nullptr : &*pEntry;
}

const USER_ID_ENTRY* CUserIDList::FindUser(std::u16string_view userName) const {
    const std::u16string stored = CutToField<USER_NAME_SIZE>(userName);
    for (const USER_ID_ENTRY& entry : m_entries) {
        WCHAR szUser[USER_NAME_SIZE] = {};
        ConvertText(szUser, USER_NAME_SIZE, entry.szUserName, CP_UTF8);
        if (IsSameUser(szUser, stored)) return &entry;
    }
    return nullptr;
}

bool CUserIDList::CheckPassword(const USER_ID_ENTRY& entry, std::u16string_view password) {
    return GetLoginPassword(entry).Get() == password;
}

bool CUserIDList::Set(std::u16string_view loginID, std::u16string_view password, std::u16string_view userName) {
    // Built apart from the list: if the login or the password doesn't fit, no entry changes.
    USER_ID_ENTRY entry{};
    const bool bFits = SetField(entry.szLoginID, loginID) && SetField(entry.szPassword, password) &&
                       SetField(entry.szUserName, CutToField<USER_NAME_SIZE>(userName));
    if (bFits) {
        const USER_ID_ENTRY* const pFormer = FindLoginID(loginID);
        (pFormer ? m_entries[pFormer - m_entries.data()] : m_entries.emplace_back()) = entry;
    }
    // The local copy holds the password in plain form, so it is wiped on success and failure
    // alike.
    WipeMemory(&entry, sizeof entry);
    return bFits;
}

bool CUserIDList::Remove(std::u16string_view loginID) {
    return std::erase_if(m_entries, [&](const USER_ID_ENTRY& entry) { return GetLoginID(entry) == loginID; }) != 0;
}
