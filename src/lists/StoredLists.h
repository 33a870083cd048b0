// Lists that are stored with a printer: a value with the number of records and one or more values with the records. Who wrote them
// may have ended in between, so they needn't agree: the number tells whether there is a list, the values what is in it.
#pragma once
#include <algorithm>
#include <cstring>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>
#include "common/Bytes.h"
#include "common/PrinterLock.h"
#include "common/Secrets.h"
#include "printerdata/CPrinterData.h"

// Empty: there is none. Unreadable: there is one, or may be; who writes then would lose everybody's entries.
enum class StoredList { Empty, Loaded, Unreadable };

// The first of the values that there is; 0: none. Nothing when that can't be told.
inline std::optional<DWORD> ReadStoredCount(CPrinterData& printerData, std::initializer_list<const char*> valueNames) {
    for (const char* szValueName : valueNames) {
        const StoredValue value = printerData.ReadPrinterValue(szValueName);
        if (!value.IsAbsent()) return value.Get<DWORD>();
    }
    return 0;
}

// Reads the values of one list.
class StoredListReader {
public:
    explicit StoredListReader(CPrinterData& printerData) : m_printerData(printerData) {}

    SecretData Read(const std::string& name) {   // empty when there is none
        std::optional<StoredValue::Bytes> data = m_printerData.ReadPrinterValue(name.c_str()).Take();
        m_bWhole &= data.has_value();
        return data ? TakeSecret(std::move(*data)) : SecretData();
    }
    bool IsWhole() const { return m_bWhole; }   // nothing was left out because it couldn't be read

private:
    CPrinterData& m_printerData;
    bool m_bWhole = true;
};

template<class Record, template<class> class Allocator = std::allocator>   // all whole ones, unless there is no list
std::vector<Record, Allocator<Record>> TakeStoredRecords(std::span<const BYTE> data, DWORD dwCount) {
    std::vector<Record, Allocator<Record>> records(dwCount ? data.size() / sizeof(Record) : 0);
    if (!records.empty()) std::memcpy(records.data(), data.data(), records.size() * sizeof(Record));
    return records;
}

// The entries of one list, in their order.
template<class Entry, template<class> class Allocator = std::allocator>
class StoredEntries {
public:
    std::span<const Entry> GetEntries() const { return m_entries; }
    std::span<Entry> EditEntries() { return m_entries; }   // in place: their number stays
    void Add(const Entry& entry) { m_entries.push_back(entry); }
    void RemoveAll() { m_entries = {}; }

protected:
    StoredList EndLoading(const StoredListReader& reader) {   // a part of a list would pass for the whole
        if (!reader.IsWhole()) RemoveAll();
        return m_entries.empty() ? StoredList::Unreadable : StoredList::Loaded;
    }

    std::vector<Entry, Allocator<Entry>> m_entries;
};

// Writes the values of one list. When one of them can't be written, those before it become what they were. Whoever reads between
// two writes must find a list: of an empty one only the number is written.
class StoredListWriter {
public:
    explicit StoredListWriter(CPrinterData& printerData) : m_printerData(printerData) {}

    StoredListWriter& Write(const std::string& name, DWORD dwType, std::span<const BYTE> data);
    StoredListWriter& Write(const std::string& name, DWORD dwNumber) { return Write(name, REG_DWORD, AsBytes(dwNumber)); }
    // Removes what the new values supersede; on the server of a connection it stays, as others may read it.
    bool Finish(std::initializer_list<const char*> superseded);
    bool IsUnread() const { return m_bUnread; }   // a former value couldn't be read, so nothing may take its place

private:
    struct Former {
        std::string name;
        DWORD dwType;
        std::optional<SecretData> data;   // nothing when there was none
    };
    bool Restore(const Former& value);

    CPrinterData& m_printerData;
    std::vector<Former> m_written;
    std::vector<std::string> m_emptied;
    bool m_bGood = true, m_bUnread = false;
};

// The one way to change a stored list: as it is now, whoever has changed it meanwhile. False: it is as it was.
template<class List, class Change>
bool ChangeStoredList(CPrinterData& printerData, Change change) {
    const PrinterLock lock(printerData.GetFullPrinterName());
    List list;
    return lock && list.Load(printerData) != StoredList::Unreadable && change(list) && list.Save(printerData);
}
