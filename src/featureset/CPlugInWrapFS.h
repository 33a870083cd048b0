// A plug-in's feature set, told of a document's events by the rendering side. Whatever the plug-in throws ends here.
#pragma once
#include <memory>
#include "api/CApiFeatureSet.h"
#include "api/CApiPlugInFeatureSet.h"
#include "featureset/CPlugInFSHelper.h"

struct PlugInFeatureSetDeleter {   // a plug-in's objects go back to its own allocator
    void operator()(CApiPlugInFeatureSet* pPlugIn) const;
};
using PlugInFeatureSetPtr = std::unique_ptr<CApiPlugInFeatureSet, PlugInFeatureSetDeleter>;

class CPlugInWrapFS final : public CApiPlugInWrapFS {
public:
    void* ScalarDeletingDestructor(unsigned nFlags) override;

    void SetPlugInFeatureSet(PlugInFeatureSetPtr pPlugIn);   // which gets the helper
    CPlugInUtil* SetPrinterData(CApiPrinterData* pPrinter) { return m_helper.SetPrinterData(pPrinter); }

    CApiPrinterData* SetOwner(CApiFeatureSetOwner* pOwner) override { return m_helper.SetOwner(pOwner); }
    CApiPrinterData* RebindUtil() override { return m_helper.RebindUtil(); }
    void SetId(DWORD dwID) override { m_dwID = dwID; }
    DWORD GetId() override { return m_dwID; }
    const DWORD* GetLimitTable() override;
    BOOL IsFeatureSetType(LONG lType) override;

    // The plug-in's answers; 0 without one. An extra page that it left open ends with the event.
    DWORD OnStartDoc(DWORD dwFlag) override;   // what it changes in the settings is undone
    DWORD OnStartPage(DWORD dwKind, ULONGLONG ullPageData) override;
    DWORD OnEndPage(DWORD dwKind, ULONGLONG ullData) override;
    DWORD OnEndDoc(DWORD dwValue) override;
    DWORD ForwardCommand(DWORD a, ULONG_PTR uUnused, DWORD b, DWORD c) override;

private:
    template<class Function>
    DWORD Call(Function call);
    template<class Function>
    DWORD TellEvent(Function call);

    CPlugInFSHelper m_helper;   // outlives the plug-in, which may call it to the last
    PlugInFeatureSetPtr m_pPlugIn;
    DWORD m_dwID = 0;
};
