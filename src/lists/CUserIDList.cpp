#include "lists/CUserIDList.h"
#include <string>
#include "common/Secrets.h"
#include "lists/StoredLists.h"

namespace {

constexpr DWORD MAX_ENTRIES = 1000;

// The record sizes that drivers have written. ID, password and user name follow each other.
struct Format {
    SIZE_T cbRecord, cbLoginID, cbPassword, cbUserName;
};
constexpr Format FORMATS[] = {
    {sizeof(USER_ID_ENTRY), 643, 1025, 129},
    {1488, 322, 1025, 141},
    {1232, 65, 1025, 142},
    {2080, 1025, 1025, 30},
    {272, 65, 65, 142},
    {64, 17, 17, 30},
};

template<SIZE_T cbTarget>
const BYTE* CopyField(char (&target)[cbTarget], const BYTE* pField, SIZE_T cbField) {
    SIZE_T cbText = strnlen(reinterpret_cast<const char*>(pField), cbField);
    const auto continuesCharacter = [&](SIZE_T n) { return n < cbField && (pField[n] & 0xC0) == 0x80; };
    if (cbText >= cbTarget)
        for (cbText = cbTarget - 1; cbText && continuesCharacter(cbText); --cbText) {}
    std::memcpy(target, pField, cbText);
    return pField + cbField;
}

}   // namespace

void CUserIDList::RemoveAll() {
    if (!m_entries.empty()) WipeMemory(m_entries.data(), m_entries.size() * sizeof(USER_ID_ENTRY));
    m_entries.clear();
}

bool CUserIDList::Append(const std::vector<BYTE>& data, DWORD dwCount) {
    const auto pFormat = std::ranges::find_if(FORMATS, [&](const Format& format) { return format.cbRecord * dwCount == data.size(); });
    if (data.empty() || pFormat == std::end(FORMATS)) return false;
    for (DWORD i = 0; i < dwCount; ++i) {
        USER_ID_ENTRY& entry = m_entries.emplace_back();
        const BYTE* pField = data.data() + i * pFormat->cbRecord;
        pField = CopyField(entry.szLoginID, pField, pFormat->cbLoginID);
        pField = CopyField(entry.szPassword, pField, pFormat->cbPassword);
        CopyField(entry.szUserName, pField, pFormat->cbUserName);
    }
    return true;
}

bool CUserIDList::Load(CPrinterData& printerData) {
    RemoveAll();
    const DWORD dwCount = std::min(ReadStoredCount(printerData, {"ZqManageUserIDListCount", "ManageUserIDListCount"}), MAX_ENTRIES);
    if (!dwCount) return false;
    m_entries.reserve(dwCount);   // no copies of passwords are left behind
    DWORD dwSupport = 0, cbSupport = sizeof dwSupport;
    const DWORD dwPerValue = printerData.GetPrinterRegData("ZqManageUserIDSupport", &dwSupport, &cbSupport) ? 50 : 100;
    for (const char* szWholeList : {"ZqManageUserIDListA", "ZqManageUserIDList", "ManageUserIDList"})
        if (Append(printerData.ReadPrinterRegData(szWholeList), dwCount)) return true;
    for (DWORD dwFirst = 0; dwFirst < dwCount; dwFirst += dwPerValue) {
        const std::string name = std::string("ZqManageUserIDList") + static_cast<char>('A' + dwFirst / dwPerValue);
        if (!Append(printerData.ReadPrinterRegData(name.c_str()), std::min(dwCount - dwFirst, dwPerValue))) return false;
    }
    return true;
}
