#include <cstring>
#include "common/DebugLog.h"
#include "common/FileVersion.h"
#include "common/Paths.h"
#include "common/PrinterLock.h"
#include "common/TextConvert.h"
#include "plugin/CModuleMgr.h"

namespace {
constexpr ULONGLONG OLDEST_MODULE = MakeFileVersion(2, 2, 4, 37);
constexpr ULONGLONG FIRST_DRIVER_WITH_WATERMARK_PLUGIN = MakeFileVersion(4, 1, 0, 0);
constexpr ULONGLONG FIRST_DRIVER_WITH_SECURITY_PACKAGE = MakeFileVersion(4, 2, 0, 0);

bool IsMakersModule(std::u16string name) { return std::u16string_view(_wcslwr(name.data())).find(u"qv") != name.npos; }

bool BeginsWith(std::u16string_view fileName, std::u16string_view prefix) {
    return fileName.size() >= prefix.size() && !_wcsnicmp(fileName.data(), prefix.data(), prefix.size());
}
bool IsPlugInFile(const WCHAR* szPath) { return BeginsWith(GetFileName(szPath), u"QVPL"); }
bool IsSWMKPlugInFile(const WCHAR* szPath) { return BeginsWith(GetFileName(szPath), u"QVPLSWMK"); }
}

bool CModuleMgr::IsModuleCompatible(const WCHAR* szModuleName) {
    const DRIVER_INFO_3W* pInfo = GetDriverInfo3W();
    if (!pInfo) return false;
    const ULONGLONG ullDriver = GetFileVersion(pInfo->pConfigFile);
    const auto isDriversOwn = [&](const WCHAR* szKind) { return !_wcsicmp(szModuleName, GetModNameW(szKind)); };
    if (isDriversOwn(u"QVSW60_%s.dll"))
        return ullDriver >= FIRST_DRIVER_WITH_WATERMARK_PLUGIN && GetFileVersion(szModuleName) == ullDriver;
    if (IsPlugInFile(szModuleName)) return IsSWMKPlugInFile(szModuleName) && ullDriver >= FIRST_DRIVER_WITH_WATERMARK_PLUGIN;
    if (isDriversOwn(u"QVSP60_%s.dll"))
        return ullDriver >= FIRST_DRIVER_WITH_SECURITY_PACKAGE && GetFileVersion(szModuleName) == ullDriver;
    return true;
}

DWORD CModuleMgr::LoadQZModule(const WCHAR* szModuleName, ModuleHandle* pModule, PFN_RUNQZMODULECMD* ppfnRunCommand) {
    const CTraceScope trace("CModuleMgr::LoadQZModule");
    if (!szModuleName) return MODULE_REFUSED;
    DebugLogPrintW(u"szModuleName = %s\n", szModuleName);
    if (IsMakersModule(szModuleName) && !IsPlugInFile(szModuleName)) {
        const ULONGLONG ullVersion = GetFileVersion(szModuleName);
        if (!ullVersion) m_bFailed |= !ModuleHandle(LoadLibraryW(szModuleName));   // one that loads is no module of this kind
        if (ullVersion < OLDEST_MODULE) return MODULE_REFUSED;
    }
    if (!IsModuleCompatible(szModuleName)) return MODULE_REFUSED;
    pModule->reset(LoadLibraryW(szModuleName));
    if (!*pModule) {
        m_bFailed |= GetLastError() != ERROR_DLL_INIT_FAILED;   // one that doesn't want to work won't do so later
        DebugLogPrint(" *** CModuleMgr::LoadQZModule() failed LoadLibrary!!! %ls\n", szModuleName);
        return MODULE_REFUSED;
    }
    *ppfnRunCommand = FindExport<PFN_RUNQZMODULECMD>(*pModule, "RunQZModuleCmd");
    return *ppfnRunCommand ? MODULE_DONE : MODULE_REFUSED;
}

DWORD CModuleMgr::RunModuleCommand(const WCHAR* szModuleName, DWORD dwCommand, DWORD dwFlag, void* pData) {
    ModuleHandle module;
    PFN_RUNQZMODULECMD pfnRunCommand = nullptr;
    if (const DWORD dwResult = LoadQZModule(szModuleName, &module, &pfnRunCommand)) return dwResult;
    // Modules look for a free number and take it.
    std::optional<PrinterLock> lock;
    if (dwCommand != MODULE_DESCRIBE && !m_pRegistrations) lock.emplace(m_printerName.c_str());
    // Without its description the model seems to have nothing that they could register for, so they would remove what is there.
    const bool bModelUnread = dwCommand == MODULE_REGISTER && !GetModelHeader();
    if ((lock && !*lock) || bModelUnread) {
        m_bFailed = true;
        return MODULE_NOT_STORED;
    }
    if (!OpenQZPrinter()) return MODULE_NO_PRINTER;
    DWORD dwResult = MODULE_REFUSED;
    m_bEntryUnread = false;
    try {
        dwResult = pfnRunCommand(dwCommand, this, dwFlag, pData);
    } catch (...) {   // here, while the module that threw is still loaded
        DebugLogPrint(" *** CModuleMgr: %ls threw an exception!\n", szModuleName);
    }
    CloseQZPrinter();
    // What it took for missing may be there.
    return std::exchange(m_bEntryUnread, false) && dwResult == MODULE_DONE ? DWORD{MODULE_NO_PRINTER} : dwResult;
}

DWORD CModuleMgr::AddModule(const WCHAR* szModuleName, DWORD) {
    const DWORD dwResult = RunModuleCommand(szModuleName, MODULE_REGISTER, 1, nullptr);
    if (dwResult != MODULE_DONE)
        DebugLogPrintW(u" *** STRESS_TEST: CModuleMgr::AddModule() QZModuleFunc failed %s %s\n", szModuleName, m_printerName.c_str());
    return dwResult;
}

DWORD CModuleMgr::RemoveModule(const WCHAR* szModuleName, DWORD) { return RunModuleCommand(szModuleName, MODULE_UNREGISTER, 1, nullptr); }

DWORD CModuleMgr::GetModuleAttr(const WCHAR* szModuleName, MODULE_ATTRIBUTES* pAttributes) {
    const CTraceScope trace("CModuleMgr::GetModuleAttr");
    *pAttributes = {};
    const DWORD dwResult = RunModuleCommand(szModuleName, MODULE_DESCRIBE, 0, pAttributes);
    pAttributes->szModulePath[std::size(pAttributes->szModulePath) - 1] = 0;
    return dwResult;
}

void CModuleMgr::AddDescribedModule(const MODULE_ATTRIBUTES& attributes) {
    const bool bCurrent = attributes.dwState != MODULE_NOT_REGISTERED && attributes.ullRegisteredVersion == attributes.ullFileVersion;
    if (!attributes.bAddAtInstall || bCurrent) return;
    WCHAR szPath[sizeof attributes.szModulePath / sizeof(WCHAR)];
    std::memcpy(szPath, attributes.szModulePath, sizeof szPath);
    AddModule(szPath, 1);
}

bool CModuleMgr::AddDriverModules(const WCHAR* szDirectory, bool bSearched) {
    MODULE_ATTRIBUTES attributes;
    // The core module has the first place: while it can't be registered, no other may take that.
    const std::u16string coreModule = szDirectory + std::u16string(GetModNameW(CORE_MODULE));
    if (GetModuleAttr(coreModule.c_str(), &attributes) == MODULE_DONE) AddDescribedModule(attributes);
    if (TakeFailure() && ReadModuleList(FEATURE_SET_LIST).empty()) return false;
    if (!bSearched) {
        EnumAndAddQZModules(szDirectory, &attributes);
        return !TakeFailure();
    }
    const std::string folder = NarrowName(szDirectory);
    for (BOOL bFound = EnumQZModulesA(folder.c_str(), &attributes); bFound; bFound = EnumQZModulesA(nullptr, &attributes))
        AddDescribedModule(attributes);
    return !TakeFailure();
}

BOOL CModuleMgr::EnumAndAddQZModules(const WCHAR* szDirectory, MODULE_ATTRIBUTES* pAttributes) {
    const CTraceScope trace("CModuleMgr::EnumAndAddQZModules");
    DebugLogPrintW(u"szPName = %s\n", szDirectory);
    const std::vector<std::u16string_view> files = GetDependentFiles();
    if (!pAttributes || files.empty()) return FALSE;
    for (const std::u16string_view text : files) {
        const std::u16string file(text);
        DebugLogPrint("CModuleMgr::EnumAndAddQZModules() - dependent file = %ls\n", file.c_str());
        if (_wcsicmp(file.c_str() + std::min(file.rfind(u'.'), file.size()), u".dll")) continue;
        DebugLogPrint("CModuleMgr::EnumAndAddQZModules() - valid driver module!\n");
        if (GetModuleAttr(file.c_str(), pAttributes) == MODULE_DONE) AddDescribedModule(*pAttributes);
    }
    return TRUE;
}

BOOL CModuleMgr::EnumQZModulesA(const char* szDirectory, MODULE_ATTRIBUTES* pAttributes) {
    if (!pAttributes) return FALSE;
    WIN32_FIND_DATAA found;
    BOOL bFound = FALSE;
    if (szDirectory) {
        m_searchFolder = szDirectory;
        if (!m_searchFolder.ends_with('\\')) m_searchFolder += '\\';
        const HANDLE hSearch = FindFirstFileA((m_searchFolder + "QV??60_*.dll").c_str(), &found);
        bFound = hSearch != INVALID_HANDLE_VALUE;
        m_hModuleSearch.reset(bFound ? hSearch : nullptr);
    } else if (m_hModuleSearch) {
        bFound = FindNextFileA(m_hModuleSearch.get(), &found);
    }
    for (; bFound; bFound = FindNextFileA(m_hModuleSearch.get(), &found))
        if (GetModuleAttr(FromAnsi(m_searchFolder + found.cFileName).c_str(), pAttributes) == MODULE_DONE) return TRUE;
    m_hModuleSearch.reset();
    return FALSE;
}
