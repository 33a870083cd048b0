// A key of the store as it was at one moment, and the way to a key by its path.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>
#include "platform/base.h"

namespace platform {

using KeyId = std::int64_t;   // never used again after a key's deletion; 0: no key

// The roots. HOST_ROOT keeps what the registry doesn't show: rights, job counts, local ports.
inline constexpr KeyId MACHINE_ROOT = 1, USERS_ROOT = 2, HOST_ROOT = 3;

struct Value {
    std::int64_t place;   // in the store
    std::u16string name;
    DWORD type;
    std::vector<BYTE> data;

    std::u16string Text() const;   // up to the first zero; stored texts may lack it
    DWORD Number() const;          // 0 unless four bytes are there
};

struct SubKey {
    std::u16string name, fold;
    KeyId id;
};

struct Key {
    KeyId parent;
    std::u16string name;
    std::vector<SubKey> subKeys;   // sorted by fold
    std::vector<Value> values;     // in the order they were made

    const SubKey* FindSubKey(std::u16string_view subKeyName) const;
    const SubKey* FindFoldedSubKey(std::u16string_view fold) const;
    const Value* FindValue(std::u16string_view valueName) const;
    std::u16string Text(std::u16string_view valueName) const;   // "" without the value
    DWORD Number(std::u16string_view valueName, DWORD missing = 0) const;
};
using KeyPointer = std::shared_ptr<const Key>;

// Cuts the next name off a path; repeated and trailing backslashes don't count. "" at the end.
std::u16string_view NextName(std::u16string_view& path);

class KeyReader {
public:
    virtual KeyPointer Read(KeyId id) = 0;              // null: there is no such key (any more)
    KeyId Find(KeyId from, std::u16string_view path);   // 0: missing
    KeyPointer Get(KeyId from, std::u16string_view path) { return Read(Find(from, path)); }

protected:
    ~KeyReader() = default;
};

}   // namespace platform
