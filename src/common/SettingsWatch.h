// Tells whether anything in the registry, printers and the user's settings among it, changed since the object was made. Make it
// before reading what shall be kept, so that no change is missed. Nobody can tell in the program that prints for many users: it would have
// to keep each one's registry hive open, and it couldn't be unloaded when he logs off.
#pragma once
#include <memory>
#include "platform/kernel.h"
#include "platform/registry.h"

class SettingsWatch {
public:
    SettingsWatch();
    bool IsWatching() const { return m_hChanged != nullptr; }   // false: nobody can tell
    bool IsUnchanged() const;   // false, too, when nobody can tell

private:
    struct HandleCloser {
        void operator()(HANDLE hObject) const { CloseHandle(hObject); }
    };
    std::unique_ptr<void, HandleCloser> m_hChanged;   // signalled by the next change
};
