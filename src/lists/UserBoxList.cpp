#include "lists/UserBoxList.h"
#include <string>
#include "lists/StoredLists.h"

namespace lists {

namespace {

constexpr DWORD GROUP_SIZE = 1000;   // of lists that others stored in lettered values
constexpr DWORD MAX_GROUPS = 26;

std::vector<BYTE> ReadGroups(CPrinterData& printerData, DWORD dwCount) {
    std::vector<BYTE> data;
    for (DWORD i = 0; i * GROUP_SIZE < dwCount && i < MAX_GROUPS; ++i) {
        const std::vector<BYTE> group = printerData.ReadPrinterRegData((std::string("ZqUBOXData2") + static_cast<char>('A' + i)).c_str());
        if (group.empty()) break;
        data.insert(data.end(), group.begin(), group.end());
    }
    return data;
}

}   // namespace

std::vector<USER_BOX_ENTRY> ReadUserBoxEntries(CPrinterData& printerData) {
    const DWORD dwCount = ReadStoredCount(printerData, {"ZqUBOXCount", "UBOXCount"}).value_or(0);
    if (!dwCount) return {};
    const ULONGLONG cbList = ULONGLONG{dwCount} * sizeof(USER_BOX_ENTRY);
    std::vector<BYTE> data = printerData.ReadPrinterRegData("ZqUBOXData");
    if (data.size() < cbList) {   // too long for one value
        const std::vector<BYTE> rest = printerData.ReadPrinterRegData("ZqUBOXData2");
        data.insert(data.end(), rest.begin(), rest.end());
    }
    if (data.size() < cbList)
        if (std::vector<BYTE> groups = ReadGroups(printerData, dwCount); !groups.empty()) data = std::move(groups);
    if (data.empty()) data = printerData.ReadPrinterRegData("UBOXData");
    return TakeStoredRecords<USER_BOX_ENTRY>(data, dwCount);
}

}   // namespace lists
