// What a reader finds of a stored value: its data, that there is none, or that it can't be read.
#pragma once
#include <cstring>
#include <optional>
#include <span>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>
#include "common/Secrets.h"
#include "platform/kernel.h"
#include "platform/registry.h"

// One that can't be read may hold anything: it is neither taken for absent nor written over. So every way to the data answers
// nothing for it, and says what an absent value counts as.
class StoredValue {
public:
    using Bytes = std::vector<BYTE>;

    static StoredValue Absent() { return StoredValue(State::ABSENT); }
    static StoredValue Unreadable() { return StoredValue(State::UNREADABLE); }
    explicit StoredValue(Bytes data, DWORD dwType = REG_BINARY) : m_state(State::PRESENT), m_dwType(dwType), m_data(std::move(data)) {}

    bool IsAbsent() const { return m_state == State::ABSENT; }
    bool IsUnreadable() const { return m_state == State::UNREADABLE; }
    bool IsPresent() const { return m_state == State::PRESENT; }
    DWORD GetType() const { return m_dwType; }
    const Bytes& GetData() const { return m_data; }   // of one that is present

    std::optional<Bytes> Take() && {   // empty when there is none
        return IsUnreadable() ? std::nullopt : std::optional(std::move(m_data));
    }
    // A number or a packed record. One of another size counts as absent.
    template<class Record>
    std::optional<Record> Get(Record absent = {}) const {
        static_assert(std::is_trivially_copyable_v<Record>);
        if (IsUnreadable()) return {};
        if (m_data.size() == sizeof absent) std::memcpy(&absent, m_data.data(), sizeof absent);
        return absent;
    }
    std::optional<std::u16string> GetText() const {   // stored with its terminator, or without
        if (IsUnreadable()) return {};
        std::u16string text(m_data.size() / sizeof(WCHAR), 0);
        if (!text.empty()) std::memcpy(text.data(), m_data.data(), text.size() * sizeof(WCHAR));
        return text.substr(0, text.find(u'\0'));
    }

private:
    enum class State { PRESENT, ABSENT, UNREADABLE };
    explicit StoredValue(State state) : m_state(state) {}

    State m_state;
    DWORD m_dwType = REG_BINARY;
    Bytes m_data;
};

// query(DWORD* pdwType, BYTE* pData, DWORD* pcbData) asks the system, and answers its code.
template<class Query>
StoredValue ReadWholeValue(Query query) {
    BYTE room[8 * 1024];   // a printer's setup fits, too: few values are asked for twice
    StoredValue::Bytes moreRoom;
    std::span<BYTE> buffer(room);
    for (int nTry = 0; nTry < 4; ++nTry) {   // it may grow between two questions
        DWORD dwType = REG_BINARY, cbData = static_cast<DWORD>(buffer.size());
        const LONG lResult = query(&dwType, buffer.data(), &cbData);
        if (lResult == ERROR_FILE_NOT_FOUND) return StoredValue::Absent();
        if (lResult == ERROR_SUCCESS && cbData <= buffer.size()) {
            StoredValue value(StoredValue::Bytes(buffer.begin(), buffer.begin() + cbData), dwType);
            WipeMemory(buffer.data(), cbData);   // passwords are read here, too
            return value;
        }
        if (lResult != ERROR_MORE_DATA) break;
        moreRoom.resize(cbData);
        buffer = moreRoom;
    }
    return StoredValue::Unreadable();
}

StoredValue ReadRegValue(HKEY hKey, const WCHAR* szValueName);
StoredValue ReadRegValue(HKEY hRoot, const WCHAR* szSubKey, const WCHAR* szValueName,
                         REGSAM samDesired = KEY_READ);   // absent without the key, too
