#include "lists/CManageList.h"
#include <string>
#include "common/TextConvert.h"
#include "lists/StoredLists.h"

namespace {

constexpr DWORD MAX_ENTRIES = 1000;

// Older drivers stored 8-bit texts without users, up to a hundred to a value, or all in one.
constexpr SIZE_T OLD_RECORD_SIZE = 56;
constexpr DWORD OLD_RECORDS_PER_VALUE = 100;
struct OldFormat {
    const char* szValueName;
    SIZE_T cbCode;   // the description follows
};
constexpr OldFormat LETTERED_VALUES[] = {{"ZqManageList2", 9}, {"ZqManageList", 8}};
constexpr OldFormat SINGLE_VALUES[] = {{"ZqManageList2", 9}, {"ZqManageList", 8}, {"ManageList", 8}};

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

void AppendOldRecords(std::vector<MANAGE_LIST_ENTRY>& entries, const std::vector<BYTE>& data, SIZE_T cbCode, DWORD dwCount) {
    for (SIZE_T i = 0; i < dwCount && (i + 1) * OLD_RECORD_SIZE <= data.size(); ++i)
        entries.push_back(ConvertOldRecord(data.data() + i * OLD_RECORD_SIZE, cbCode));
}

}   // namespace

bool CManageList::Load(CPrinterData& printerData) {
    m_entries.clear();
    const DWORD dwCount = std::min(ReadStoredCount(printerData, {"ZqManageListCount", "ManageListCount"}), MAX_ENTRIES);
    if (!dwCount) return false;
    const MD_BASE* pModel = printerData.GetModelHeader();
    const bool bLongCodes = pModel && pModel->Flags3.JobAccountCodeSupport;
    for (const char* szValueName : {bLongCodes ? "ZqManageList2W" : "ZqManageListW", bLongCodes ? "ZqManageListW" : "ZqManageList2W"})
        if (m_entries.empty()) m_entries = TakeStoredRecords<MANAGE_LIST_ENTRY>(printerData.ReadPrinterRegData(szValueName), dwCount);
    if (m_entries.empty()) LoadOlderRecords(printerData, dwCount);
    return !m_entries.empty();
}

void CManageList::LoadOlderRecords(CPrinterData& printerData, DWORD dwCount) {
    for (const auto& [szValueName, cbCode] : LETTERED_VALUES) {
        for (DWORD dwFirst = 0; dwFirst < dwCount; dwFirst += OLD_RECORDS_PER_VALUE) {
            const std::string name = std::string(szValueName) + static_cast<char>('A' + dwFirst / OLD_RECORDS_PER_VALUE);
            AppendOldRecords(m_entries, printerData.ReadPrinterRegData(name.c_str()), cbCode,
                             std::min(dwCount - dwFirst, OLD_RECORDS_PER_VALUE));
        }
        if (!m_entries.empty()) return;
    }
    for (const auto& [szValueName, cbCode] : SINGLE_VALUES)
        if (m_entries.empty()) AppendOldRecords(m_entries, printerData.ReadPrinterRegData(szValueName), cbCode, dwCount);
}
