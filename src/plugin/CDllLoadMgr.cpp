#include "plugin/CDllLoadMgr.h"
#include <algorithm>
#include "common/DebugLog.h"
#include "common/TextConvert.h"

namespace {

CDllLoadMgr g_DllLoadMgr;

// The wide form finds a module whose name the 8-bit call refuses.
HMODULE LoadByName(const std::string& name) {
    if (HMODULE hModule = LoadLibraryA(name.c_str())) return hModule;
    return LoadLibraryW(FromAnsi(name).c_str());
}

}   // namespace

void DLM_Init() { g_DllLoadMgr.init(); }
HMODULE DLM_LoadDll(const char* szName) { return g_DllLoadMgr.LoadDll(szName); }
void DLM_Dispose() { g_DllLoadMgr.dispose(); }

// The module is being loaded, so no other thread is here yet. The lock must stay free under the loader's own, which every
// load takes in the other order; the same goes for the end.
void CDllLoadMgr::init() { m_bReady = true; }

HMODULE CDllLoadMgr::LoadDll(const char* szName) {
    const std::lock_guard lock(m_csLoad);
    if (!m_bReady) {
        DebugLogPrint("DLM returned NULL!");
        return nullptr;
    }
    if (const DLL_CACHE_ENTRY* pEntry = FindEntry(szName)) return pEntry->hModule;

    DebugLogPrint("DLL %s is not loaded. Loading it...\n", szName);
    const HMODULE hModule = LoadByName(szName);
    if (hModule) m_entries.push_back({szName, hModule});
    return hModule;
}

void CDllLoadMgr::dispose() {
    const CTraceScope trace("CDllLoadMgr::dispose()");
    m_bReady = false;   // a module that asks for another while it is being unloaded gets none
    for (const DLL_CACHE_ENTRY& entry : m_entries) {
        char szFileName[MAX_PATH] = "";
        GetModuleFileNameA(entry.hModule, szFileName, MAX_PATH);
        DebugLogPrint("Unloading module: %s\n", szFileName);
        FreeLibrary(entry.hModule);
    }
    m_entries.clear();
}

const CDllLoadMgr::DLL_CACHE_ENTRY* CDllLoadMgr::FindEntry(const char* szName) const {
    auto found = std::ranges::find(m_entries, szName, &DLL_CACHE_ENTRY::name);   // mostly spelled as before
    if (found == m_entries.end())
        found = std::ranges::find_if(m_entries, [&](const DLL_CACHE_ENTRY& entry) { return !_stricmp(entry.name.c_str(), szName); });
    return found == m_entries.end() ? nullptr : &*found;
}
