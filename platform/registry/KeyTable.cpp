/*
 * Turns key handles into a key id, its root and the access granted. Predefined handles are worked
 * out anew at each FindKey; the others come from a table that AddKey fills and RemoveKey empties.
 * The root stays with a handle because MayUse judges rights by it. RemoveAllKeys reads key names
 * for its lines, so the store must still exist then.
 */
#include "platform/registry/KeyTable.h"
#include "platform/host.h"
#include "platform/registry/HandleTable.h"

namespace platform {
namespace {

constexpr REGSAM WRITING = 0xD0026;   // set value, create sub-key, create link, delete, change rights or owner

HandleTable<OpenKey>& Keys() {
    static auto& keys = *new HandleTable<OpenKey>(1);   // modules may still ask while the process ends
    return keys;
}

std::string PathOf(KeyId id) {
    const KeyPointer key = CurrentStore().Read(id);
    if (!key) return "(deleted)";
    const std::string name = Utf8FromUtf16(key->name);
    // A parent of 0 marks a root and ends the recursion.
    return key->parent ? PathOf(key->parent) + "\\" + name : name;
}

}   // namespace

bool MayUse(KeyId root, REGSAM access) { return root != MACHINE_ROOT || !(access & WRITING) || host::Settings().administrator; }

DWORD FindKey(HKEY handle, OpenKey* key) {
    KeyId root = USERS_ROOT, id = USERS_ROOT;
    if (handle == HKEY_LOCAL_MACHINE) {
        root = id = MACHINE_ROOT;
    } else if (handle == HKEY_CURRENT_USER) {
        if (!host::Settings().currentUserKey) return ERROR_FILE_NOT_FOUND;
        // The user's key is made when it is missing, so even this lookup can write to the store.
        id = EnsureKey(USERS_ROOT, host::Settings().user);
    } else if (handle != HKEY_USERS) {
        const std::optional<OpenKey> found = Keys().Find(handle);
        if (!found) return ERROR_INVALID_HANDLE;
        *key = *found;
        return ERROR_SUCCESS;
    }
    *key = {id, root, MayUse(root, KEY_ALL_ACCESS) ? DWORD{KEY_ALL_ACCESS} : DWORD{KEY_READ}};
    return ERROR_SUCCESS;
}

DWORD FindKey(HKEY handle, REGSAM neededAccess, OpenKey* key) {
    const DWORD code = FindKey(handle, key);
    if (code != ERROR_SUCCESS) return code;
    // One missing bit is enough: a handle with KEY_READ fails when KEY_SET_VALUE is needed.
    return neededAccess & ~key->access ? ERROR_ACCESS_DENIED : ERROR_SUCCESS;
}

HKEY AddKey(const OpenKey& key) { return static_cast<HKEY>(Keys().Add(key)); }

bool RemoveKey(HKEY handle) {
    if (handle == HKEY_LOCAL_MACHINE || handle == HKEY_CURRENT_USER || handle == HKEY_USERS) return true;
    return Keys().Remove(handle).has_value();
}

std::vector<std::string> RemoveAllKeys() {
    std::vector<std::string> lines;
    for (const OpenKey& key : Keys().RemoveAll()) lines.push_back("registry key left open: " + PathOf(key.id));
    return lines;
}

KeyId EnsureKey(KeyId from, std::u16string_view path) {
    // Looked up first because a Change locks the store and begins a write transaction. Make looks
    // again under that lock, so a key made in the meantime is used, not doubled.
    const KeyId id = CurrentStore().Find(from, path);
    if (id) return id;
    Change change(CurrentStore());
    const KeyId made = change.Make(from, path);
    change.Commit();
    return made;
}

}   // namespace platform
