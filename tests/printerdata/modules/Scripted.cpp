/*
 * Makes up a test module whose control sets pass the driver's calls on to hooks. GetClass creates
 * the object, and GetScript hands out the one g_script that all objects of the module share, so a
 * test can fill in its hooks from outside.
 */
#include <cstring>
#include "CPagelessControlSets.h"
#include "tests/printerdata/modules/Script.h"

namespace {

Script g_script;

template<class Hook, class... Args>
void Run(const Hook& hook, Args... args) {
    // Calling an empty std::function throws, so a hook that the test left unset is skipped.
    if (hook) hook(args...);
}

class CScriptedControlSets final : public CPagelessControlSets {
public:
    // The base class is still whole at this point, so the hook can be given its printer data.
    ~CScriptedControlSets() { Run(g_script.Destroyed, GetPrinterData()); }
    void* ScalarDeletingDestructor(unsigned nFlags) override { return DestroyApiObject(this, nFlags); }
    void SetPrinterData(CApiPrinterData* pPrinterData) override {
        // The base class goes first, so that the hook finds the object already set up; SetIndex
        // keeps the same order.
        CPagelessControlSets::SetPrinterData(pPrinterData);
        Run(g_script.SetPrinterData, pPrinterData);
    }
    void SetIndex(DWORD dwIndex) override {
        CPagelessControlSets::SetIndex(dwIndex);
        Run(g_script.SetIndex, GetPrinterData());
    }
    void VerifyPrivateData(CApiPrinterData* pPrinterData) override { Run(g_script.VerifyPrivateData, pPrinterData); }
    void VerifyPrinterSetup(CApiPrinterData* pPrinterData) override { Run(g_script.VerifyPrinterSetup, pPrinterData); }
    void DevModeChanged(CApiPrinterData* pPrinterData) override { Run(g_script.DevModeChanged, pPrinterData); }
    void CopyPrivateData(CApiPrinterData* pPrinterData, DEVMODEW* pSource, DEVMODEW* pTarget) override {
        Run(g_script.CopyPrivateData, pPrinterData, pSource, pTarget);
    }
};

}   // namespace

EXPORTED Script* GetScript() { return &g_script; }
EXPORTED void* GetClass(const char* szClassName, DWORD) {
    // strcmp gives 0 for equal texts, so any other class name gets a null pointer.
    return strcmp(szClassName, "CScriptedControlSets") ? nullptr : new CScriptedControlSets;
}
