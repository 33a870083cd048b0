// Lists that are stored with a printer: a value with the number of records and one or more values with the records. Other programs
// write them, too, so they needn't agree: the number tells whether there is a list, the values what is in it.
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
#include "printerdata/JointValues.h"

// Broken: there is one that nobody can read any more, so it may only be replaced. Unreadable: at this moment; who writes then would lose
// everybody's entries.
enum class StoredList { Empty, Loaded, Broken, Unreadable };
constexpr bool IsKnown(StoredList eState) { return eState == StoredList::Empty || eState == StoredList::Loaded; }

// Reads the values of one list as they belong together. Keeps writers waiting as long as it lives.
class StoredListReader {
public:
    explicit StoredListReader(CPrinterData& printerData) : m_values(ValueStore(printerData, false)) {}

    // The first of the values that there is; 0: none. Nothing when that can't be told.
    std::optional<DWORD> ReadCount(std::initializer_list<const char*> valueNames) const {
        for (const char* szValueName : valueNames) {
            const StoredValue value = m_values.Read(szValueName);
            if (!value.IsAbsent()) return value.Get<DWORD>();
        }
        return 0;
    }
    SecretData Read(const std::string& name) {   // empty when there is none
        std::optional<StoredValue::Bytes> data = m_values.Read(name).Take();
        m_bWhole &= data.has_value();
        return data ? TakeSecret(std::move(*data)) : SecretData();
    }
    bool IsWhole() const { return m_bWhole; }   // nothing was left out because it couldn't be read

private:
    const JointValuesReader m_values;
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
        if (!reader.IsWhole()) return RemoveAll(), StoredList::Unreadable;
        return m_entries.empty() ? StoredList::Broken : StoredList::Loaded;
    }

    std::vector<Entry, Allocator<Entry>> m_entries;
};

// Of an empty list only the number is written. What older drivers have left goes; on the server of a connection it stays, as others may
// read it.
bool SaveStoredList(CPrinterData& printerData, std::vector<std::string> names, std::initializer_list<const char*> olderNames,
                    std::span<const NewValue> values);

// The one way to change a stored list: as it is now, whoever has changed it meanwhile. False: it is as it was.
template<class List, class Change>
bool ChangeStoredList(CPrinterData& printerData, Change change, bool bMayBeBroken = false) {
    const PrinterLock lock(printerData.GetFullPrinterName());
    List list;
    const StoredList eState = lock ? list.Load(printerData) : StoredList::Unreadable;
    return (IsKnown(eState) || (bMayBeBroken && eState == StoredList::Broken)) && change(list) && list.Save(printerData);
}
