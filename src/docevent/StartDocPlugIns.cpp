#include "docevent/StartDocPlugIns.h"
#include "api/ApiObject.h"
#include "api/ModuleExports.h"
#include "common/DebugLog.h"
#include "common/ModuleHandle.h"
#include "common/Secrets.h"
#include "common/SharedSettings.h"
#include "common/TextConvert.h"
#include "docevent/PrivateEscapes.h"
#include "featureset/CPlugInWrapFS.h"
#include "printerdata/LentDevMode.h"
#include "printerdata/SavedSetup.h"

namespace {

constexpr char EVENT[] = "DOCUMENTEVENT_STARTDOC (SDK Plugin Hook)";

bool IsSwitchedOn() { return ReadSharedSetting(u"PluginSDKHook").value_or(0) == 1; }

bool IsEnabledPlugIn(const MODULE_REG_ENTRY& entry) {
    return (entry.dwFlags & (MODULE_FLAG_ENABLED | MODULE_FLAG_STANDARD)) == MODULE_FLAG_ENABLED;
}

// A plug-in that is newer than this driver gets no help from it, but its chance all the same.
void CallPlugIn(CPrinterData& printer, PFN_GETCLASS pfnGetClass, PFN_PLUGINSTARTDOCPRE pfnStartDoc) {
    PlugInFeatureSetPtr pFeatureSet(
        pfnGetClass ? static_cast<CApiPlugInFeatureSet*>(pfnGetClass("CApiPlugInFeatureSet", MODULE_INTERFACE_VERSION)) : nullptr);
    CApiPlugInFeatureSet* const pCalled = pFeatureSet.get();
    const ApiPtr<CPlugInWrapFS> wrapper(pCalled && pCalled->GetSDKVersion() <= NEWEST_SDK_VERSION ? new CPlugInWrapFS : nullptr);
    if (wrapper) {
        wrapper->SetPlugInFeatureSet(std::move(pFeatureSet));
        wrapper->SetPrinterData(&printer);
    }
    pfnStartDoc(pCalled);
}

class FormerSettings {
public:
    explicit FormerSettings(CPrinterData& printer) : m_printer(printer), m_devMode(printer), m_setup(printer) {}
    FormerSettings(const FormerSettings&) = delete;

    void Restore() const {
        m_devMode.Restore(m_printer);
        m_setup.Restore(m_printer);
    }

private:
    CPrinterData& m_printer;
    SavedDevMode m_devMode;
    SavedSetup m_setup;
};

// One that fails has changed nothing.
bool RunPlugIn(CPrinterData& printer, HDC hdc, const std::u16string& path) {
    const ModuleHandle module(LoadLibraryW(path.c_str()));
    if (!module) {
        DebugLogPrint("%s: Could not load %ls! Error #%d\n", EVENT, path.c_str(), GetLastError());
        return false;
    }
    const auto pfnStartDoc = FindExport<PFN_PLUGINSTARTDOCPRE>(module, "PluginStartDocPre");
    if (!pfnStartDoc) {
        DebugLogPrint("%s: Could not get PluginStartDocPre() address!\n", EVENT);
        return false;
    }
    const FormerSettings former(printer);
    try {
        CallPlugIn(printer, FindExport<PFN_GETCLASS>(module, "GetClass"), pfnStartDoc);
    } catch (...) {   // here, while the module that threw is still loaded
        DebugLogPrint("%s: %ls threw an exception!\n", EVENT, path.c_str());
        former.Restore();
        return false;
    }
    docevent::ExchangeSettings(hdc, printer);
    return true;
}

}   // namespace

bool RunStartDocPlugIns(CPrinterData& printer, HDC hdc) {
    if (!IsSwitchedOn() || !ReclaimDevMode(printer)) return false;
    docevent::FetchSettings(hdc, printer);
    bool bRan = false;
    MODULE_REG_ENTRY entry;
    for (SIZE_T n = 1; printer.GetModuleRegistryEntry(GetModuleValueName(FEATURE_SET_LIST, n).c_str(), &entry); ++n)
        // Without a file name: the registration holds one that leads out of the driver's folder.
        if (IsEnabledPlugIn(entry) && entry.szCoreFileName[0])
            bRan |= RunPlugIn(printer, hdc, printer.GetDriverDirectory() + WidenName(entry.szCoreFileName));
    return bRan;
}
