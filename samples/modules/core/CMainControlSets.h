// Makes, checks and carries the main block of the private settings.
#pragma once
#include "CPagelessControlSets.h"

class CMainControlSets final : public CPagelessControlSets {
public:
    void* ScalarDeletingDestructor(unsigned nFlags) override { return DestroyApiObject(this, nFlags); }
    void VerifyPrivateData(CApiPrinterData* pPrinterData) override;
    void VerifyPrinterSetup(CApiPrinterData* pPrinterData) override;
    void DevModeChanged(CApiPrinterData* pPrinterData) override;
    void CopyPrivateData(CApiPrinterData* pPrinterData, DEVMODEW* pSource, DEVMODEW* pTarget) override;
};
