/*
 * Answers the registry calls that open, create, delete, list and close keys. Each runs its work
 * inside Answer, and the wide and ANSI forms share one helper. Open and Create begin with
 * FindStart, walk the path in the store and end with GiveKey, which checks rights by root before
 * it adds a handle. Handles hold an id, not the key itself, so a key deleted meanwhile is noticed
 * at the next Read.
 */
#include "platform/base/CodePages.h"
#include "platform/kernel/Users.h"
#include "platform/registry.h"
#include "platform/registry/Call.h"
#include "platform/registry/KeyTable.h"
#include "platform/registry/Results.h"

using namespace platform;

namespace {

constexpr REGSAM KEY_CREATE_SUB_KEY = 4, KEY_ENUMERATE_SUB_KEYS = 8, DELETE = 0x10000;
constexpr DWORD REG_CREATED_NEW_KEY = 1, REG_OPENED_EXISTING_KEY = 2;

// A null path counts as empty, and Find then stays at the start key: opening it gives another
// handle to the same key.
std::u16string_view PathOrNone(const WCHAR* path) { return path ? std::u16string_view(path) : std::u16string_view(); }
std::u16string PathOrNone(const char* path) { return path ? FromAnsi(path) : std::u16string(); }

// The Read at the end is needed because Find doesn't look at the start key when the path is empty;
// without it a deleted key could be opened again.
DWORD FindStart(HKEY handle, std::u16string_view path, const HKEY* result, OpenKey* key) {
    if (!result) return ERROR_INVALID_PARAMETER;
    if (path.starts_with(u'\\')) return ERROR_BAD_PATHNAME;
    const DWORD code = FindKey(handle, key);
    if (code != ERROR_SUCCESS) return code;
    return CurrentStore().Read(key->id) ? ERROR_SUCCESS : ERROR_KEY_DELETED;
}

DWORD GiveKey(KeyId id, KeyId root, REGSAM access, HKEY* result) {
    if (!MayUse(root, access)) return ERROR_ACCESS_DENIED;
    *result = AddKey({id, root, access});
    return ERROR_SUCCESS;
}

DWORD Open(HKEY handle, std::u16string_view path, REGSAM access, HKEY* result) {
    OpenKey start;
    const DWORD code = FindStart(handle, path, result, &start);
    if (code != ERROR_SUCCESS) return code;
    const KeyId id = CurrentStore().Find(start.id, path);
    return id ? GiveKey(id, start.root, access, result) : ERROR_FILE_NOT_FOUND;
}

DWORD Create(HKEY handle, std::u16string_view path, REGSAM access, HKEY* result, DWORD* disposition) {
    OpenKey start;
    const DWORD code = FindStart(handle, path, result, &start);
    // FindKey reports ERROR_FILE_NOT_FOUND when there is no current user key. Open passes that on,
    // but creating below it counts as denied.
    if (code != ERROR_SUCCESS) return handle == HKEY_CURRENT_USER && code == ERROR_FILE_NOT_FOUND ? ERROR_ACCESS_DENIED : code;

    KeyId id = CurrentStore().Find(start.id, path);
    const bool isNew = !id;
    if (isNew) {
        // Checked before anything is made. The added bit refuses a caller who asks for no more
        // than KEY_READ below HKEY_LOCAL_MACHINE without being administrator. As access is
        // included too, GiveKey won't refuse the key just made.
        if (!MayUse(start.root, access | KEY_CREATE_SUB_KEY)) return ERROR_ACCESS_DENIED;
        Change change(CurrentStore());
        id = change.Make(start.id, path);
        // The start key was deleted after FindStart; leaving without Commit ends the transaction
        // with a rollback.
        if (!id) return ERROR_KEY_DELETED;
        change.Commit();
    }
    const DWORD given = GiveKey(id, start.root, access, result);
    if (given == ERROR_SUCCESS && disposition) *disposition = isNew ? REG_CREATED_NEW_KEY : REG_OPENED_EXISTING_KEY;
    return given;
}

DWORD DeleteKey(HKEY handle, const WCHAR* path) {
    if (!path) return ERROR_INVALID_PARAMETER;
    OpenKey start;
    const DWORD code = FindKey(handle, &start);
    if (code != ERROR_SUCCESS) return code;
    if (!MayUse(start.root, DELETE)) return ERROR_ACCESS_DENIED;

    Change change(CurrentStore());
    // The change holds the store's lock exclusively until it ends, so reading must go through it;
    // CurrentStore().Read would ask for a lock this thread already has.
    if (!change.Read(start.id)) return ERROR_KEY_DELETED;
    const KeyId id = change.Find(start.id, path);
    if (!id) return ERROR_FILE_NOT_FOUND;
    const KeyPointer key = change.Read(id);
    // With an empty path, id is the handle's own key, which is deleted too if it has no sub-keys.
    // Roots have parent 0 and stay.
    if (!key->subKeys.empty() || !key->parent) return ERROR_ACCESS_DENIED;
    change.Delete(id);
    change.Commit();
    return ERROR_SUCCESS;
}

DWORD EnumerateKeys(HKEY handle, DWORD index, WCHAR* name, DWORD* nameSize) {
    OpenKey open;
    const DWORD code = FindKey(handle, KEY_ENUMERATE_SUB_KEYS, &open);
    if (code != ERROR_SUCCESS) return code;
    const KeyPointer key = CurrentStore().Read(open.id);
    if (!key) return ERROR_KEY_DELETED;
    // The index follows the order of the folded names in the key as it is at this call. Once the
    // sub-key at 0 is deleted, the one from 1 is at 0.
    if (index >= key->subKeys.size()) return ERROR_NO_MORE_ITEMS;
    return CopyName(key->subKeys[index].name, name, nameSize);
}

}   // namespace

LONG RegOpenKeyExW(HKEY hKey, const WCHAR* szSubKey, DWORD, REGSAM samDesired, HKEY* phResult) {
    return Answer(__func__, [&] { return Open(hKey, PathOrNone(szSubKey), samDesired, phResult); });
}

LONG RegOpenKeyExA(HKEY hKey, const char* szSubKey, DWORD, REGSAM samDesired, HKEY* phResult) {
    return Answer(__func__, [&] { return Open(hKey, PathOrNone(szSubKey), samDesired, phResult); });
}

LONG RegOpenKeyW(HKEY hKey, const WCHAR* szSubKey, HKEY* phResult) {
    return Answer(__func__, [&] {
        const DWORD code = Open(hKey, PathOrNone(szSubKey), KEY_ALL_ACCESS, phResult);
        // KEY_READ has none of the WRITING bits, so MayUse doesn't refuse the second try.
        return code == ERROR_ACCESS_DENIED ? Open(hKey, PathOrNone(szSubKey), KEY_READ, phResult) : code;   // as much as there is
    });
}

LONG RegOpenCurrentUser(REGSAM samDesired, HKEY* phResult) {
    return Answer(__func__, [&] {
        // Tested first, so that no user key is made without a phResult; GiveKey writes through the
        // pointer unchecked.
        return phResult ? GiveKey(EnsureKey(USERS_ROOT, ThreadUser()), USERS_ROOT, samDesired, phResult) : ERROR_INVALID_PARAMETER;
    });
}

LONG RegCreateKeyExW(HKEY hKey, const WCHAR* szSubKey, DWORD, WCHAR*, DWORD, REGSAM samDesired, SECURITY_ATTRIBUTES*, HKEY* phResult,
                     DWORD* pdwDisposition) {
    return Answer(__func__, [&] { return Create(hKey, PathOrNone(szSubKey), samDesired, phResult, pdwDisposition); });
}

LONG RegCreateKeyExA(HKEY hKey, const char* szSubKey, DWORD, char*, DWORD, REGSAM samDesired, SECURITY_ATTRIBUTES*, HKEY* phResult,
                     DWORD* pdwDisposition) {
    return Answer(__func__, [&] { return Create(hKey, PathOrNone(szSubKey), samDesired, phResult, pdwDisposition); });
}

LONG RegCloseKey(HKEY hKey) {
    return Answer(__func__, [&] { return RemoveKey(hKey) ? ERROR_SUCCESS : ERROR_INVALID_HANDLE; });
}

LONG RegDeleteKeyW(HKEY hKey, const WCHAR* szSubKey) {
    return Answer(__func__, [&] { return DeleteKey(hKey, szSubKey); });
}

LONG RegEnumKeyExW(HKEY hKey, DWORD dwIndex, WCHAR* szName, DWORD* pcchName, DWORD*, WCHAR* szClass, DWORD* pcchClass,
                   FILETIME* pLastWrite) {
    return Answer(__func__, [&] {
        const DWORD code = EnumerateKeys(hKey, dwIndex, szName, pcchName);
        if (code != ERROR_SUCCESS) return code;
        // With room for 0 characters not even the terminator may be written.
        if (szClass && pcchClass && *pcchClass) *szClass = 0;   // keys have neither class nor time here
        if (pcchClass) *pcchClass = 0;
        if (pLastWrite) *pLastWrite = {};
        return code;
    });
}
