// What a module adds to the driver: its control sets and its part of the settings. The slot order is shared with modules built apart: add,
// drop or move nothing.
#pragma once
#include "api/ApiForward.h"
#include "platform/base.h"

// Hands the driver a module's control sets and lets the module look after its part of the
// settings. The driver gives it the UI manager and the settings object, asks how many sets there
// are for certain page flags and fetches them by index. The calls that verify or copy settings get
// the settings object as an argument as well, so it need not be the stored one. The protected
// destructor rules out delete from outside, which leaves slot 0 for ending the object.
class CApiCtrlSetCollection {
public:
    virtual void* ScalarDeletingDestructor(unsigned nFlags) = 0;                                             // 0
    virtual void SetIndex(DWORD dwIndex) = 0;                                                                // 1
    virtual DWORD GetIndex() = 0;                                                                            // 2
    // Takes the same flags as GetControlSet, so a count belongs to the flags it was asked with.
    // When the flags change, ask again before using an index.
    virtual DWORD GetControlSetCount(DWORD dwPageFlags) = 0;                                                 // 3
    virtual void SetUIManager(CApiUIManager* pUIManager) = 0;                                                // 4
    virtual CApiControlSet* GetControlSet(DWORD dwIndex, DWORD dwPageFlags) = 0;                             // 5
    virtual CApiUIManager* GetUIManager() = 0;                                                               // 6
    virtual void SetPrinterData(CApiPrinterData* pPrinterData) = 0;                                          // 7
    virtual CApiPrinterData* GetPrinterData() = 0;                                                           // 8
    virtual void VerifyPrivateData(CApiPrinterData* pPrinterData) = 0;                                       // 9
    virtual DWORD Reserved10() { return 0; }                                                                 // 10
    virtual void VerifyPrinterSetup(CApiPrinterData* pPrinterData) = 0;                                      // 11
    virtual void DevModeChanged(CApiPrinterData* pPrinterData) = 0;                                          // 12
    virtual void Notify(DWORD dwMessage) = 0;                                                                // 13
    virtual void Reset() = 0;                                                                                // 14
    virtual DWORD Reserved15() { return 0; }                                                                 // 15
    virtual DWORD Reserved16() { return 0; }                                                                 // 16
    // Source comes before target, and both are plain DEVMODEW pointers: swapped arguments compile
    // and would copy the wrong way.
    virtual void CopyPrivateData(CApiPrinterData* pPrinterData, DEVMODEW* pSource, DEVMODEW* pTarget) = 0;   // 17
    virtual void EndUpdate() = 0;                                                                            // 18
    virtual DWORD Reserved19() { return 0; }                                                                 // 19
protected:
    ~CApiCtrlSetCollection() = default;
};
