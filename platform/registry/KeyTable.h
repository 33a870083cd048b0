// What the callers' key handles stand for.
#pragma once
#include <string>
#include <vector>
#include "platform/registry.h"
#include "platform/registry/Store.h"

namespace platform {

struct OpenKey {
    KeyId id, root;
    REGSAM access;
};

DWORD FindKey(HKEY handle, OpenKey* key);                        // 0, or the code for the caller
DWORD FindKey(HKEY handle, REGSAM neededAccess, OpenKey* key);   // refused when the handle doesn't allow it
bool MayUse(KeyId root, REGSAM access);                          // whether this process may have that access below a root
HKEY AddKey(const OpenKey& key);
bool RemoveKey(HKEY handle);                // also true for the predefined keys, which stay
std::vector<std::string> RemoveAllKeys();   // a line for each key left open

KeyId EnsureKey(KeyId from, std::u16string_view path);   // made when missing

}   // namespace platform
