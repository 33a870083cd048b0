#include "docevent/StartDocPlugIns.h"
#include <algorithm>
#include "api/ApiObject.h"
#include "common/DebugLog.h"
#include "common/Files.h"
#include "common/Secrets.h"
#include "common/SharedSettings.h"
#include "common/TextConvert.h"
#include "docevent/PrivateEscapes.h"
#include "featureset/CPlugInWrapFS.h"
#include "plugin/PlugInCall.h"
#include "printerdata/LentDevMode.h"
#include "printerdata/SavedSetup.h"

namespace {

constexpr char EVENT[] = "DOCUMENTEVENT_STARTDOC (SDK Plugin Hook)";

bool IsEnabledPlugIn(const MODULE_REG_ENTRY& entry) { return IsUserPlugIn(entry) && entry.dwFlags & MODULE_FLAG_ENABLED; }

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
bool RunPlugIn(CPrinterData& printer, HDC hdc, const ModuleHandle& module, PFN_PLUGINSTARTDOCPRE pfnStartDoc) {
    const FormerSettings former(printer);
    try {
        CallPlugIn(printer, FindExport<PFN_GETCLASS>(module, "GetClass"), pfnStartDoc);
    } catch (...) {
        DebugLogPrint("%s: A plug-in threw an exception!\n", EVENT);
        former.Restore();
        return false;
    }
    docevent::ExchangeSettings(hdc, printer);
    return true;
}

}   // namespace

bool StartDocPlugIns::Load(CPrinterData& printer) { return TryToLoad(printer) || TryToLoad(printer); }

bool StartDocPlugIns::TryToLoad(CPrinterData& printer) {
    m_plugIns.clear();
    const std::optional<DWORD> switchedOn = ReadSharedValue(u"PluginSDKHook").Get<DWORD>();
    m_bSwitchedOn = switchedOn == 1;
    if (!m_bSwitchedOn) return switchedOn.has_value();
    CModuleMgr* const pModuleMgr = printer.GetModuleMgr();
    const auto entries = pModuleMgr ? pModuleMgr->ReadWholeModuleList(FEATURE_SET_LIST) : std::nullopt;
    return entries && std::ranges::all_of(*entries, [&](const MODULE_REG_ENTRY& entry) {
               // Without a file name: the registration holds one that leads out of the driver's folder.
               if (!IsEnabledPlugIn(entry) || !entry.szCoreFileName[0]) return true;
               const std::u16string file = WidenName(entry.szCoreFileName);
               return !file.empty() && Add(printer.GetDriverDirectory() + file);
           });
}

bool StartDocPlugIns::Add(const std::u16string& path) {
    ModuleHandle module(LoadLibraryW(path.c_str()));
    // It may have lacked something for once. One that declines again doesn't want to work in this program.
    if (!module && GetLastError() == ERROR_DLL_INIT_FAILED) module.reset(LoadLibraryW(path.c_str()));
    if (!module) {
        const DWORD dwError = GetLastError();
        DebugLogPrint("%s: Could not load %ls! Error #%d\n", EVENT, path.c_str(), dwError);
        return dwError == ERROR_DLL_INIT_FAILED || IsFileGone(path.c_str());
    }
    if (const auto pfnStartDoc = FindExport<PFN_PLUGINSTARTDOCPRE>(module, "PluginStartDocPre"))
        m_plugIns.push_back({std::move(module), pfnStartDoc});
    else
        DebugLogPrint("%s: Could not get PluginStartDocPre() address!\n", EVENT);
    return true;
}

bool StartDocPlugIns::Run(CPrinterData& printer, HDC hdc) const {
    if (!m_bSwitchedOn || !ReclaimDevMode(printer)) return false;
    docevent::FetchSettings(hdc, printer);
    bool bRan = false;
    for (const PlugIn& plugIn : m_plugIns) bRan |= RunPlugIn(printer, hdc, plugIn.module, plugIn.pfnStartDoc);
    return bRan;
}
