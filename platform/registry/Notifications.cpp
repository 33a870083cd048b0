/*
 * Lets a caller's event watch the store by comparing the stamp taken at the call with the current
 * one.
 */
#include "platform/kernel/Event.h"
#include "platform/registry.h"
#include "platform/registry/Call.h"
#include "platform/registry/KeyTable.h"

using namespace platform;

LONG RegNotifyChangeKeyValue(HKEY hKey, BOOL, DWORD, HANDLE hEvent, BOOL bAsynchronous) {
    return Answer(__func__, [&]() -> DWORD {
        OpenKey key;
        const DWORD code = FindKey(hKey, KEY_NOTIFY, &key);
        if (code != ERROR_SUCCESS) return code;
        const auto event = std::dynamic_pointer_cast<Event>(FindObject(hEvent));
        if (!event || !bAsynchronous) return ERROR_INVALID_PARAMETER;
        // The stamp covers the whole store, so a change to another key counts as well.
        event->Watch([stamp = CurrentStore().GetStamp()] { return CurrentStore().GetStamp() != stamp; });
        return ERROR_SUCCESS;
    });
}
