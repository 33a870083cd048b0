// Lists that are stored with a printer: a value with the number of records and one or more values with the records. Both may
// have been written by others and needn't agree.
#pragma once
#include <algorithm>
#include <cstring>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <vector>
#include "common/Secrets.h"
#include "printerdata/CPrinterData.h"

// Empty: there is none. Unreadable: there is one, or may be; who writes then would lose everybody's entries.
enum class StoredList { Empty, Loaded, Unreadable };

// The first of the values that there is; 0: none. Nothing when that can't be told.
inline std::optional<DWORD> ReadStoredCount(CPrinterData& printerData, std::initializer_list<const char*> valueNames) {
    for (const char* szValueName : valueNames) {
        DWORD dwCount = 0, cbCount = sizeof dwCount;
        if (printerData.GetPrinterRegData(szValueName, &dwCount, &cbCount)) {
            if (cbCount) return dwCount;
        } else if (GetLastError() != ERROR_FILE_NOT_FOUND) {
            return {};
        }
    }
    return 0;
}

template<class Record, template<class> class Allocator = std::allocator>   // no more than there are in the data
std::vector<Record, Allocator<Record>> TakeStoredRecords(std::span<const BYTE> data, DWORD dwCount) {
    std::vector<Record, Allocator<Record>> records(std::min<SIZE_T>(dwCount, data.size() / sizeof(Record)));
    if (!records.empty()) std::memcpy(records.data(), data.data(), records.size() * sizeof(Record));
    return records;
}

// Writes the values of one list. When one of them can't be written, those before it become what they were.
class StoredListWriter {
public:
    explicit StoredListWriter(CPrinterData& printerData) : m_printerData(printerData) {}

    StoredListWriter& Write(const std::string& name, DWORD dwType, const void* pData, SIZE_T cbData);
    StoredListWriter& Write(const std::string& name, DWORD dwNumber) { return Write(name, REG_DWORD, &dwNumber, sizeof dwNumber); }
    // Removes what the new values supersede; on the server of a connection it stays, as others may read it.
    bool Finish(std::initializer_list<const char*> superseded);

private:
    struct Former {
        std::string name;
        DWORD dwType;
        SecretData data;
    };
    CPrinterData& m_printerData;
    std::vector<Former> m_written;
    bool m_bGood = true;
};
