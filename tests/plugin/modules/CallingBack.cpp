// A feature set that answers every call with calls of its own, also before it is ready and while it is being deleted.
#include <cstring>
#include "CPagelessControlSets.h"
#include "api/CApiPrinterData.h"
#include "platform/base.h"

namespace {

class CallingBack final : public CPagelessControlSets {
public:
    void* ScalarDeletingDestructor(unsigned nFlags) override {
        CallBack("deleted", GetPrinterData());
        return DestroyApiObject(this, nFlags);
    }
    void SetPrinterData(CApiPrinterData* pPrinterData) override {
        CPagelessControlSets::SetPrinterData(pPrinterData);
        CallBack("given the printer", pPrinterData);
    }
    void VerifyPrivateData(CApiPrinterData* pPrinterData) override { CallBack("verify data", pPrinterData); }
    void VerifyPrinterSetup(CApiPrinterData* pPrinterData) override { CallBack("verify setup", pPrinterData); }
    void DevModeChanged(CApiPrinterData* pPrinterData) override { CallBack("changed", pPrinterData); }

private:
    static void CallBack(const char* szOccasion, CApiPrinterData* pPrinterData) {
        OutputDebugStringA(szOccasion);
        pPrinterData->DevModeChanged();
        pPrinterData->MarkDevModeChanged();
        pPrinterData->VerifyPrivateDevModeData();
        pPrinterData->GetDevModeW();
        pPrinterData->GetModuleMgr();
    }
};

}   // namespace

EXPORTED void* GetClass(const char* szClassName, DWORD) { return std::strcmp(szClassName, "CallingBack") ? nullptr : new CallingBack; }
