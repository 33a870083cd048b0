/*
 * Searches keys already in memory and walks paths through whichever reader it is given. Find folds
 * the path once, NextName cuts it into names, and FindFoldedSubKey looks each one up in a key that
 * Read supplies, so the same walk serves the store and a running change. Values are compared by
 * name one after another.
 */
#include "platform/registry/Key.h"
#include <algorithm>
#include <cstring>
#include "platform/base/SameName.h"

namespace platform {

std::u16string Value::Text() const {
    // An odd last byte is dropped: 5 bytes give 2 characters. Without a zero, find returns npos
    // and min keeps the full length.
    std::u16string text(data.size() / sizeof(WCHAR), u'\0');
    if (!text.empty()) std::memcpy(text.data(), data.data(), text.size() * sizeof(WCHAR));
    text.resize(std::min(text.find(u'\0'), text.size()));
    return text;
}

DWORD Value::Number() const {
    DWORD number = 0;
    if (data.size() == sizeof(number)) std::memcpy(&number, data.data(), sizeof(number));
    return number;
}

const SubKey* Key::FindSubKey(std::u16string_view subKeyName) const { return FindFoldedSubKey(FoldName(subKeyName)); }

const SubKey* Key::FindFoldedSubKey(std::u16string_view fold) const {
    // Needs subKeys in ascending order of fold. The search stops at the first fold that isn't
    // less, which may belong to another name.
    const auto found = std::ranges::lower_bound(subKeys, fold, {}, [](const SubKey& key) -> std::u16string_view { return key.fold; });
    return found != subKeys.end() && std::ranges::equal(found->fold, fold) ? &*found : nullptr;   // == goes letter by letter
}

const Value* Key::FindValue(std::u16string_view valueName) const {
    const auto found = std::ranges::find_if(values, [&](const Value& value) { return IsSameName(value.name, valueName); });
    return found != values.end() ? &*found : nullptr;
}

std::u16string Key::Text(std::u16string_view valueName) const {
    const Value* value = FindValue(valueName);
    return value ? value->Text() : std::u16string();
}

DWORD Key::Number(std::u16string_view valueName, DWORD missing) const {
    const Value* value = FindValue(valueName);
    return value ? value->Number() : missing;
}

std::u16string_view NextName(std::u16string_view& path) {
    path.remove_prefix(std::min(path.find_first_not_of(u'\\'), path.size()));
    const std::u16string_view name = path.substr(0, path.find(u'\\'));
    path.remove_prefix(name.size());
    return name;
}

KeyId KeyReader::Find(KeyId from, std::u16string_view path) {
    const std::u16string fold = FoldName(path);
    // From here path points into fold, which must outlive the walk. An empty path gives back from
    // without a Read, so the result doesn't prove that from exists.
    path = fold;
    KeyId id = from;
    for (std::u16string_view name = NextName(path); !name.empty(); name = NextName(path)) {
        const KeyPointer key = Read(id);
        const SubKey* subKey = key ? key->FindFoldedSubKey(name) : nullptr;
        if (!subKey) return 0;
        id = subKey->id;
    }
    return id;
}

}   // namespace platform
