/*
 * Lets callers read, set, delete and enumerate the values of a registry key. The exported
 * functions turn a name that may be null into a text and run a helper inside Answer, whose result
 * they return. The helpers first resolve the handle with FindKey, asking for the right they need,
 * and then turn to CurrentStore by the key's id. Readers take the key from there through ReadKey;
 * writers look it up and alter it within one Change, which they must commit. Data is kept as
 * UTF-16 for text types, so the ANSI functions convert on the way in and out.
 */
#include <algorithm>
#include "platform/base/CodePages.h"
#include "platform/registry.h"
#include "platform/registry/Call.h"
#include "platform/registry/KeyTable.h"
#include "platform/registry/Results.h"

using namespace platform;

namespace {

// A null name and an empty one both mean the key's unnamed value.
std::u16string_view NameOrNone(const WCHAR* name) { return name ? std::u16string_view(name) : std::u16string_view(); }
std::u16string NameOrNone(const char* name) { return name ? FromAnsi(name) : std::u16string(); }

std::span<const BYTE> AsBytes(std::string_view text) { return {reinterpret_cast<const BYTE*>(text.data()), text.size()}; }

bool IsText(DWORD type) { return type == REG_SZ || type == REG_EXPAND_SZ || type == REG_MULTI_SZ; }

// Whole UTF-16 units of a text, zeros and all.
std::u16string UnitsOf(std::span<const BYTE> data) {
    // The division drops an odd last byte: 5 bytes give 2 units, of which 4 bytes are copied.
    std::u16string units(data.size() / sizeof(WCHAR), u'\0');
    // Copied as bytes, since stored data need not be aligned for WCHAR.
    std::copy_n(data.begin(), units.size() * sizeof(WCHAR), reinterpret_cast<BYTE*>(units.data()));
    return units;
}

// A handle can outlast its key, so an id that no longer leads to a key becomes ERROR_KEY_DELETED.
// The key is set only when the handle was accepted.
DWORD ReadKey(HKEY handle, KeyPointer* key) {
    OpenKey open;
    const DWORD code = FindKey(handle, KEY_QUERY_VALUE, &open);
    if (code != ERROR_SUCCESS) return code;
    *key = CurrentStore().Read(open.id);
    return *key ? ERROR_SUCCESS : ERROR_KEY_DELETED;
}

DWORD Query(HKEY handle, std::u16string_view name, bool inAnsi, DWORD* type, BYTE* data, DWORD* size) {
    KeyPointer key;
    const DWORD code = ReadKey(handle, &key);
    if (code != ERROR_SUCCESS) return code;
    const Value* value = key->FindValue(name);
    if (!value) return ERROR_FILE_NOT_FOUND;
    // Told before the data is copied, so the caller learns the type even if the buffer turns out
    // too small.
    if (type) *type = value->type;
    // For ANSI callers the size is that of the converted text, not of the stored one. AsBytes only
    // views its text; the temporaries behind it last until CopyData has returned.
    return inAnsi && IsText(value->type) ? CopyData(AsBytes(ToAnsi(UnitsOf(value->data))), data, size) : CopyData(value->data, data, size);
}

DWORD Set(HKEY handle, std::u16string_view name, DWORD type, std::span<const BYTE> data) {
    // A null pointer with a size of 0 is accepted and sets an empty value; only null with a size
    // above 0 is refused.
    if (!data.data() && !data.empty()) return ERROR_INVALID_PARAMETER;
    OpenKey open;
    const DWORD code = FindKey(handle, KEY_SET_VALUE, &open);
    if (code != ERROR_SUCCESS) return code;
    Change change(CurrentStore());
    if (!change.Read(open.id)) return ERROR_KEY_DELETED;
    change.Set(open.id, name, type, data);
    change.Commit();
    return ERROR_SUCCESS;
}

DWORD SetAnsi(HKEY handle, std::u16string_view name, DWORD type, std::span<const BYTE> data) {
    // Other types are stored byte for byte. Null data goes on unconverted, too, so that Set can
    // judge pointer and size together.
    if (!IsText(type) || !data.data()) return Set(handle, name, type, data);
    // The length comes from the caller's count, not from the first zero, as a REG_MULTI_SZ has
    // zeros between its texts.
    const std::u16string text = FromAnsi({reinterpret_cast<const char*>(data.data()), data.size()});
    return Set(handle, name, type, std::span(reinterpret_cast<const BYTE*>(text.data()), text.size() * sizeof(WCHAR)));
}

DWORD Delete(HKEY handle, std::u16string_view name) {
    OpenKey open;
    const DWORD code = FindKey(handle, KEY_SET_VALUE, &open);
    if (code != ERROR_SUCCESS) return code;
    Change change(CurrentStore());
    if (!change.Read(open.id)) return ERROR_KEY_DELETED;
    if (!change.Remove(open.id, name)) return ERROR_FILE_NOT_FOUND;
    change.Commit();
    return ERROR_SUCCESS;
}

// The key is read anew at each call, so an index holds only for the values as they are at that
// moment.
DWORD Enumerate(HKEY handle, DWORD index, WCHAR* name, DWORD* nameSize, DWORD* type, BYTE* data, DWORD* dataSize) {
    KeyPointer key;
    const DWORD code = ReadKey(handle, &key);
    if (code != ERROR_SUCCESS) return code;
    // Checked before the name's pointers, so an index past the end answers ERROR_NO_MORE_ITEMS
    // even without a name buffer.
    if (index >= key->values.size()) return ERROR_NO_MORE_ITEMS;
    const Value& value = key->values[index];
    if (!name || !nameSize) return ERROR_INVALID_PARAMETER;
    // The size counts characters and must leave room for the final zero: "Port" needs 5, and 4
    // gives ERROR_MORE_DATA.
    if (*nameSize <= value.name.size()) return ERROR_MORE_DATA;
    if (type) *type = value.type;
    // The name comes last, so when the data doesn't fit, the name buffer and its size stay as the
    // caller passed them.
    const DWORD copied = CopyData(value.data, data, dataSize);
    return copied == ERROR_SUCCESS ? CopyName(value.name, name, nameSize) : copied;
}

}   // namespace

// __func__ stands outside the lambda, as inside it would name the lambda's call operator instead
// of this function.
LONG RegQueryValueExW(HKEY hKey, const WCHAR* szValueName, DWORD*, DWORD* pdwType, BYTE* pData, DWORD* pcbData) {
    return Answer(__func__, [&] { return Query(hKey, NameOrNone(szValueName), false, pdwType, pData, pcbData); });
}

LONG RegQueryValueExA(HKEY hKey, const char* szValueName, DWORD*, DWORD* pdwType, BYTE* pData, DWORD* pcbData) {
    return Answer(__func__, [&] { return Query(hKey, NameOrNone(szValueName), true, pdwType, pData, pcbData); });
}

LONG RegSetValueExW(HKEY hKey, const WCHAR* szValueName, DWORD, DWORD dwType, const BYTE* pData, DWORD cbData) {
    return Answer(__func__, [&] { return Set(hKey, NameOrNone(szValueName), dwType, {pData, cbData}); });
}

LONG RegSetValueExA(HKEY hKey, const char* szValueName, DWORD, DWORD dwType, const BYTE* pData, DWORD cbData) {
    return Answer(__func__, [&] { return SetAnsi(hKey, NameOrNone(szValueName), dwType, {pData, cbData}); });
}

LONG RegDeleteValueW(HKEY hKey, const WCHAR* szValueName) {
    return Answer(__func__, [&] { return Delete(hKey, NameOrNone(szValueName)); });
}

LONG RegEnumValueW(HKEY hKey, DWORD dwIndex, WCHAR* szValueName, DWORD* pcchValueName, DWORD*, DWORD* pdwType, BYTE* pData,
                   DWORD* pcbData) {
    return Answer(__func__, [&] { return Enumerate(hKey, dwIndex, szValueName, pcchValueName, pdwType, pData, pcbData); });
}
