// Makes, checks and carries the main block of the private settings, and puts its settings on the pages of the property sheets.
#pragma once
#include <memory>
#include <vector>
#include "CPagelessControlSets.h"
#include "CSheetPart.h"
#include "ControlChoice.h"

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
    // A person's choice in a control of one of the parts. Nothing: what stands there is no value yet.
    void Choose(HWND hwndControl, const SettingField& field, std::optional<LONG> value);
    bool CanChoose(HWND hwndControl, const SettingField& field, LONG lValue);
    void ForgetChoice() { m_choice = {}; }   // its control is gone

private:
    void MakeParts(DWORD dwSheetKind);

    ControlChoice m_choice;   // the last one
    std::vector<std::unique_ptr<CSheetPart>> m_parts;
    DWORD m_dwSheetKind = 0;
};
