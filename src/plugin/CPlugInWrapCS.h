// The control sets of a user plug-in: it adds no pages, but keeps a private block of its own in the settings.
#pragma once
#include <memory>
#include <optional>
#include "api/CApiCtrlSetCollection.h"
#include "api/CApiPlugInModule.h"
#include "plugin/ModuleCall.h"
#include "plugin/PlugInCall.h"

struct PlugInDeleter {   // a plug-in's objects go back to its own allocator
    // unique_ptr calls this for non-null pointers alone, so pPlugIn needs no check.
    void operator()(CApiPlugInModule* pPlugIn) const {
        const PlugInCall call;
        CallModule([&] {
            // Without a deleter from the plug-in the object is left as it is; deleting it here
            // would use the wrong allocator.
            if (const PFN_PLUGIN_DELETER pfnDelete = pPlugIn->GetDeleter()) pfnDelete(pPlugIn);
        });
    }
};
using PlugInModulePtr = std::unique_ptr<CApiPlugInModule, PlugInDeleter>;

// Takes over the plug-in and hands it back through PlugInDeleter when destroyed. With no control
// sets to show, the calls about setup, changes and updates have nothing to do; the work lies in
// the two methods for private data.
class CPlugInWrapCS final : public CApiCtrlSetCollection {
public:
    explicit CPlugInWrapCS(PlugInModulePtr pPlugIn) : m_pPlugIn(std::move(pPlugIn)) {}

    void* ScalarDeletingDestructor(unsigned nFlags) override;
    void SetIndex(DWORD dwIndex) override { m_dwIndex = dwIndex; }
    DWORD GetIndex() override { return m_dwIndex; }
    // A count of 0 goes with GetControlSet, which returns null for whatever index.
    DWORD GetControlSetCount(DWORD) override { return 0; }
    void SetUIManager(CApiUIManager* pUIManager) override { m_pUIManager = pUIManager; }
    CApiControlSet* GetControlSet(DWORD, DWORD) override { return nullptr; }
    CApiUIManager* GetUIManager() override { return m_pUIManager; }
    void SetPrinterData(CApiPrinterData* pPrinterData) override { m_pPrinterData = pPrinterData; }
    CApiPrinterData* GetPrinterData() override { return m_pPrinterData; }
    void VerifyPrivateData(CApiPrinterData* pPrinterData) override;
    void VerifyPrinterSetup(CApiPrinterData*) override {}
    void DevModeChanged(CApiPrinterData*) override {}
    void Notify(DWORD) override {}
    void Reset() override {}
    void CopyPrivateData(CApiPrinterData* pPrinterData, DEVMODEW* pSource, DEVMODEW* pTarget) override;
    void EndUpdate() override {}

private:
    std::optional<PlugInDataInfo> GetDataInfo() const;   // empty where it keeps none

    PlugInModulePtr m_pPlugIn;
    CApiUIManager* m_pUIManager = nullptr;
    // Kept for GetPrinterData alone: VerifyPrivateData and CopyPrivateData work on the object
    // passed to them. Like the UI manager, it isn't owned.
    CApiPrinterData* m_pPrinterData = nullptr;
    DWORD m_dwIndex = 0;
};
