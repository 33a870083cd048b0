// What a user plug-in draws. The slot order is shared with modules built apart: add, drop or move nothing.
#pragma once
#include "api/ApiForward.h"
#include "api/ModuleRecords.h"
#include "platform/base.h"

// Receives the document and page events and a command, and gets its drawing helper through
// SetHelper, which has to come before any event that draws. The events stand one slot lower than
// in CApiFeatureSet, 6 to 9 instead of 7 to 10, so neither type can be cast to the other. There is
// no deleting slot: GetDeleter gives the function for that.
class CApiPlugInFeatureSet {
public:
    virtual LONG GetSDKVersion() = 0;                                     // 0
    virtual DWORD Reserved1() { return 0; }                               // 1
    virtual DWORD Reserved2() { return 0; }                               // 2
    virtual PFN_PLUGIN_DELETER GetDeleter() = 0;                          // 3
    virtual void SetHelper(CApiPlugInFSHelper_121* pHelper) = 0;          // 4
    virtual DWORD Reserved5() { return 0; }                               // 5
    virtual DWORD OnStartDoc(DWORD dwFlag) = 0;                           // 6
    virtual DWORD OnStartPage(DWORD dwKind, ULONGLONG ullPageData) = 0;   // 7
    virtual DWORD OnEndPage(DWORD dwKind, ULONGLONG ullData) = 0;         // 8
    virtual DWORD OnEndDoc(DWORD dwValue) = 0;                            // 9
    virtual DWORD OnCommand(DWORD a, DWORD b, DWORD c) = 0;               // 10
protected:
    ~CApiPlugInFeatureSet() = default;
};
