// Rendering features of a module. The slot order is shared with modules built apart: add, drop or move nothing.
#pragma once
#include "api/ApiForward.h"
#include "api/ModuleRecords.h"
#include "platform/base.h"

// Splits rendering features into a shared base and two branches: one gets the document and page
// events, the other draws tabs. Slots 0 to 6 mean the same in both, but slot 7 is OnStartDoc in
// one and RenderTabs in the other. A base pointer therefore has to be told apart before it is
// cast, and IsFeatureSetType can be asked on the base for that. After a wrong cast the other
// branch's function would run with arguments that aren't its own.
class CApiCommonFeatureSet {
public:
    virtual void* ScalarDeletingDestructor(unsigned nFlags) = 0;          // 0
    virtual CApiPrinterData* SetOwner(CApiFeatureSetOwner* pOwner) = 0;   // 1
    virtual CApiPrinterData* RebindUtil() = 0;                            // 2
    virtual void SetId(DWORD dwID) = 0;                                   // 3
    virtual DWORD GetId() = 0;                                            // 4
    virtual const DWORD* GetLimitTable() = 0;                             // 5
    virtual BOOL IsFeatureSetType(LONG lType) = 0;                        // 6
protected:
    ~CApiCommonFeatureSet() = default;
};

// The reserved slots 11 to 24 are part of the layout: because of them CApiPlugInWrapFS begins at
// 25.
class CApiFeatureSet : public CApiCommonFeatureSet {
public:
    virtual DWORD OnStartDoc(DWORD dwFlag) = 0;                           // 7
    virtual DWORD OnStartPage(DWORD dwKind, ULONGLONG ullPageData) = 0;   // 8
    virtual DWORD OnEndPage(DWORD dwKind, ULONGLONG ullData) = 0;         // 9
    virtual DWORD OnEndDoc(DWORD dwValue) = 0;                            // 10
    virtual DWORD Reserved11() { return 0; }                              // 11
    virtual DWORD Reserved12() { return 0; }                              // 12
    virtual DWORD Reserved13() { return 0; }                              // 13
    virtual DWORD Reserved14() { return 0; }                              // 14
    virtual DWORD Reserved15() { return 0; }                              // 15
    virtual DWORD Reserved16() { return 0; }                              // 16
    virtual DWORD Reserved17() { return 0; }                              // 17
    virtual DWORD Reserved18() { return 0; }                              // 18
    virtual DWORD Reserved19() { return 0; }                              // 19
    virtual DWORD Reserved20() { return 0; }                              // 20
    virtual DWORD Reserved21() { return 0; }                              // 21
    virtual DWORD Reserved22() { return 0; }                              // 22
    virtual DWORD Reserved23() { return 0; }                              // 23
    virtual DWORD Reserved24() { return 0; }                              // 24
protected:
    ~CApiFeatureSet() = default;
};

class CApiPlugInWrapFS : public CApiFeatureSet {
public:
    // uUnused stands between a and b, whereas OnCommand of CApiPlugInFeatureSet takes just three
    // DWORDs. Callers still have to pass it, or b and c would arrive in the wrong places.
    virtual DWORD ForwardCommand(DWORD a, ULONG_PTR uUnused, DWORD b, DWORD c) = 0;   // 25
protected:
    ~CApiPlugInWrapFS() = default;
};

class CApiTabPrint : public CApiCommonFeatureSet {
public:
    // rcPage goes by value, so the callee works on its own copy of the four LONGs, 16 bytes.
    // Making it a pointer would change how the arguments are passed, and modules built apart would
    // read wrong ones.
    virtual DWORD RenderTabs(DWORD dwEvent, CApiRenderDevice* pPage, CApiFeatureSetOwner* pOwner, DWORD dwMode, RECT rcPage, DWORD dwUnused,
                             const TAB_PAGE_WORD* pPageWord, DWORD dwSheetIndex) = 0;                     // 7
    virtual void SetTabHistory(DWORD* pDrawn, DWORD* pcDrawn, DWORD* pOutlines, DWORD* pcOutlines) = 0;   // 8
protected:
    ~CApiTabPrint() = default;
};
