// Queues in the store and the printers that callers have open.
#pragma once
#include <memory>
#include "platform/registry/Call.h"
#include "platform/registry/Store.h"
#include "platform/spooler.h"
#include "platform/spooler/Names.h"

namespace platform {

inline constexpr std::u16string_view PRINT_KEY = u"SYSTEM\\CurrentControlSet\\Control\\Print\\";
inline constexpr std::u16string_view DATA_KEY = u"PrinterDriverData";

struct OpenPrinter {
    ObjectName object;
    KeyId key;   // of a queue
    DWORD access;
};

// The queue behind a handle: 0, or the code for the caller when it isn't one, is gone or was opened with less access.
DWORD FindPrinter(HANDLE handle, DWORD neededAccess, std::shared_ptr<const OpenPrinter>* printer, KeyPointer* queue);

// The monitor or port behind a handle; null when it isn't one.
std::shared_ptr<const OpenPrinter> FindMonitorOrPort(HANDLE handle);

DWORD ServerAccess();   // that the thread's user has to the print server
bool HasQueue(KeyReader& store, const std::u16string& name);
KeyId MakeQueue(Change& change, const std::u16string& name);   // with what every new one has; one that exists stays
HANDLE OpenQueue(const std::u16string& keyName, KeyId key, DWORD access);

std::u16string HostKey(std::u16string_view queueKeyName);   // below HOST_ROOT: what isn't for the registry

inline BOOL Report(DWORD code) {   // for calls that answer with the last error
    if (code != ERROR_SUCCESS) SetLastError(code);
    return code == ERROR_SUCCESS;
}

}   // namespace platform
