// Makes, checks and carries the main block of the private settings, and puts its settings on the pages of the property sheets.
#pragma once
#include <memory>
#include <vector>
#include "CPagelessControlSets.h"
#include "CSheetPart.h"

class CMainControlSets final : public CPagelessControlSets {
public:
    void* ScalarDeletingDestructor(unsigned nFlags) override { return DestroyApiObject(this, nFlags); }

    // ---- settings ----
    void VerifyPrivateData(CApiPrinterData* pPrinterData) override;
    void VerifyPrinterSetup(CApiPrinterData* pPrinterData) override;
    void DevModeChanged(CApiPrinterData* pPrinterData) override;
    void CopyPrivateData(CApiPrinterData* pPrinterData, DEVMODEW* pSource, DEVMODEW* pTarget) override;

    // ---- pages: CMainControlSets_Pages.cpp ----
    DWORD GetControlSetCount(DWORD dwSheetKind) override;
    CApiControlSet* GetControlSet(DWORD dwIndex, DWORD dwSheetKind) override;
    void EndUpdate() override;   // all modules know the changed settings
    void SettingsChanged();      // by one of the parts

private:
    void MakeParts(DWORD dwSheetKind);

    std::vector<std::unique_ptr<CSheetPart>> m_parts;
    DWORD m_dwSheetKind = 0;
};
