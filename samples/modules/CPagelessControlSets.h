// Control sets of a module that adds no pages and has no settings of its own. Modules that have some replace what they need.
#pragma once
#include "api/ApiObject.h"
#include "api/CApiCtrlSetCollection.h"

// Remembers the index, the UI manager and the printer data it is given and hands them back, while
// it reports no control sets and does nothing on the other calls. The pointers are only stored:
// nothing here uses or deletes them.
class CPagelessControlSets : public CApiCtrlSetCollection {
public:
    void SetIndex(DWORD dwIndex) override { m_dwIndex = dwIndex; }
    DWORD GetIndex() override { return m_dwIndex; }
    DWORD GetControlSetCount(DWORD) override { return 0; }
    void SetUIManager(CApiUIManager* pUIManager) override { m_pUIManager = pUIManager; }
    // Null fits the count of 0: there is no valid index to ask for.
    CApiControlSet* GetControlSet(DWORD, DWORD) override { return nullptr; }
    CApiUIManager* GetUIManager() override { return m_pUIManager; }
    void SetPrinterData(CApiPrinterData* pPrinterData) override { m_pPrinterData = pPrinterData; }
    CApiPrinterData* GetPrinterData() override { return m_pPrinterData; }
    void VerifyPrivateData(CApiPrinterData*) override {}
    void VerifyPrinterSetup(CApiPrinterData*) override {}
    void DevModeChanged(CApiPrinterData*) override {}
    void Notify(DWORD) override {}
    void Reset() override {}
    void CopyPrivateData(CApiPrinterData*, DEVMODEW*, DEVMODEW*) override {}
    void EndUpdate() override {}

protected:
    // Protected, so code outside can't delete an object through a pointer to this class.
    ~CPagelessControlSets() = default;

private:
    DWORD m_dwIndex = 0;
    CApiUIManager* m_pUIManager = nullptr;
    CApiPrinterData* m_pPrinterData = nullptr;
};
