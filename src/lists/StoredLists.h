// Lists that are stored with a printer: a value with the number of records and one or more values with the records. Both may
// have been written by others and needn't agree.
#pragma once
#include <algorithm>
#include <cstring>
#include <initializer_list>
#include <vector>
#include "printerdata/CPrinterData.h"

// The first of the values that there is; 0: none.
inline DWORD ReadStoredCount(CPrinterData& printerData, std::initializer_list<const char*> valueNames) {
    for (const char* szValueName : valueNames) {
        DWORD dwCount = 0, cbCount = sizeof dwCount;
        if (printerData.GetPrinterRegData(szValueName, &dwCount, &cbCount) && cbCount) return dwCount;
    }
    return 0;
}

template<class Record>   // no more than there are in the data
std::vector<Record> TakeStoredRecords(const std::vector<BYTE>& data, DWORD dwCount) {
    std::vector<Record> records(std::min<SIZE_T>(dwCount, data.size() / sizeof(Record)));
    if (!records.empty()) std::memcpy(records.data(), data.data(), records.size() * sizeof(Record));
    return records;
}
