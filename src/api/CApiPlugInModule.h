// The first object that every user plug-in gives. The slot order is shared with modules built apart: add, drop or move nothing.
#pragma once
#include "api/ApiForward.h"
#include "api/ModuleRecords.h"
#include "platform/base.h"

class CApiPlugInModule {
public:
    virtual LONG GetSDKVersion() = 0;                            // 0
    virtual PFN_PLUGIN_DELETER GetDeleter() = 0;                 // 1
    virtual DWORD Reserved2() { return 0; }                      // 2
    virtual DWORD Reserved3() { return 0; }                      // 3
    virtual DWORD Reserved4() { return 0; }                      // 4
    virtual DWORD Reserved5() { return 0; }                      // 5
    virtual DWORD Reserved6() { return 0; }                      // 6
    virtual BYTE GetPlugInDataInfo(PlugInDataInfo* pInfo) = 0;   // 7
protected:
    ~CApiPlugInModule() = default;
};
