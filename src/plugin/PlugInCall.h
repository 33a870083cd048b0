// Calls of a user plug-in's code. It may ask the driver for settings, which would load it again, and it would ask again:
// settings that a thread opens meanwhile do without users' plug-ins.
#pragma once
#include "api/ModuleRecords.h"
#include "platform/kernel.h"

inline bool IsUserPlugIn(const MODULE_REG_ENTRY& entry) { return !(entry.dwFlags & MODULE_FLAG_STANDARD); }

class PlugInCall {
public:
    PlugInCall();
    ~PlugInCall();
    PlugInCall(const PlugInCall&) = delete;
    PlugInCall& operator=(const PlugInCall&) = delete;

    static bool IsRunning();   // in this thread

private:
    const DWORD m_dwThread = GetCurrentThreadId();
    PlugInCall* m_pNext = nullptr;
};
