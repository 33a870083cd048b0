#include "featureset/CPlugInWrapFS.h"
#include "api/ApiObject.h"
#include "common/DebugLog.h"

namespace {

constexpr DWORD LIMITS[16][3] = {{5000, 1000, 5000}, {5000, 1000, 5000}, {5000, 1000, 5000}, {9999, 1000, 1}};

// Events around a page come in two kinds: about the sheet, and about what is drawn on it.
enum PageEvent : DWORD { PAGE_SHEET = 0, PAGE_DRAWING = 2 };

void LogException() { DebugLogPrint(" *** CPlugInWrapFS: a plug-in threw an exception!\n"); }

}   // namespace

void PlugInFeatureSetDeleter::operator()(CApiPlugInFeatureSet* pPlugIn) const try {
    if (const PFN_PLUGIN_DELETER pfnDelete = pPlugIn->GetDeleter()) pfnDelete(pPlugIn);
} catch (...) { LogException(); }

void* CPlugInWrapFS::ScalarDeletingDestructor(unsigned nFlags) { return DestroyApiObject(this, nFlags); }

void CPlugInWrapFS::SetPlugInFeatureSet(PlugInFeatureSetPtr pPlugIn) {
    m_pPlugIn = std::move(pPlugIn);
    Call([this](CApiPlugInFeatureSet& plugIn) { return plugIn.SetHelper(&m_helper), DWORD{0}; });
}

const DWORD* CPlugInWrapFS::GetLimitTable() { return LIMITS[0]; }

BOOL CPlugInWrapFS::IsFeatureSetType(LONG lType) {
    constexpr LONG FEATURE_SET = 10;
    return lType == FEATURE_SET;
}

template<class Function>
DWORD CPlugInWrapFS::Call(Function call) try {
    return m_pPlugIn ? call(*m_pPlugIn) : 0;
} catch (...) {
    LogException();
    return 0;
}

template<class Function>
DWORD CPlugInWrapFS::TellEvent(Function call) {
    const DWORD dwAnswer = Call(call);
    m_helper.EndExtraPage();
    return dwAnswer;
}

DWORD CPlugInWrapFS::OnStartDoc(DWORD dwFlag) {
    m_helper.Allow(dwFlag != 0, false);
    const std::optional<SavedDevMode> devMode = m_helper.SaveDevMode();
    const DWORD dwAnswer = TellEvent([=](CApiPlugInFeatureSet& plugIn) { return plugIn.OnStartDoc(dwFlag); });
    if (devMode) m_helper.RestoreDevMode(*devMode);
    return dwAnswer;
}

DWORD CPlugInWrapFS::OnStartPage(DWORD dwKind, ULONGLONG ullPageData) {
    constexpr ULONGLONG HAS_NUMBER = 1ull << (32 + 7);
    m_helper.Allow(dwKind == PAGE_SHEET, dwKind == PAGE_DRAWING);
    DWORD& dwPageNumber = *m_helper.GetPageNumber();
    if (dwKind == PAGE_SHEET) dwPageNumber = ullPageData & HAS_NUMBER ? static_cast<DWORD>(ullPageData) : dwPageNumber + 1;
    return TellEvent([=](CApiPlugInFeatureSet& plugIn) { return plugIn.OnStartPage(dwKind, ullPageData); });
}

DWORD CPlugInWrapFS::OnEndPage(DWORD dwKind, ULONGLONG ullData) {
    m_helper.Allow(dwKind == PAGE_DRAWING, dwKind == PAGE_SHEET);
    return TellEvent([=](CApiPlugInFeatureSet& plugIn) { return plugIn.OnEndPage(dwKind, ullData); });
}

DWORD CPlugInWrapFS::OnEndDoc(DWORD dwValue) {
    m_helper.Allow(true, false);
    return TellEvent([=](CApiPlugInFeatureSet& plugIn) { return plugIn.OnEndDoc(dwValue); });
}

DWORD CPlugInWrapFS::ForwardCommand(DWORD a, ULONG_PTR, DWORD b, DWORD c) {
    constexpr LONG FIRST_WITH_COMMANDS = 111;
    Call([=](CApiPlugInFeatureSet& plugIn) { return plugIn.GetSDKVersion() >= FIRST_WITH_COMMANDS ? plugIn.OnCommand(a, b, c) : 0; });
    return TRUE;
}
