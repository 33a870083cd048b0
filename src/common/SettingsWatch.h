// Tells whether anything in the registry, printers and the user's settings among it, changed since the object was made. Make it
// before reading what shall be kept, so that no change is missed.
#pragma once
#include <memory>
#include "common/UserRoot.h"
#include "platform/kernel.h"

class SettingsWatch {
public:
    SettingsWatch();
    bool IsUnchanged() const;   // false, too, when nobody can tell

private:
    struct HandleCloser {
        void operator()(HANDLE hObject) const { CloseHandle(hObject); }
    };
    UserRoot m_user;                                  // closing it would tell of a change
    std::unique_ptr<void, HandleCloser> m_hChanged;   // signalled by the next change
};
