#include <algorithm>
#include "common/DebugLog.h"
#include "common/Paths.h"
#include "common/TextConvert.h"
#include "plugin/CModuleMgr.h"

namespace {
constexpr SIZE_T KIND_LENGTH = 4;   // "QV" and two letters: what a module does for the driver

struct Stand {   // serves when the driver has no module of the kind asked for
    const WCHAR *szKind, *szInstead;
};
constexpr Stand STAND_INS[] = {{u"QVRG", u"QVRF"}, {u"QVSW", u"QVSP"}};

bool IsSameName(std::u16string_view left, std::u16string_view right) {
    return left.size() == right.size() && !_wcsnicmp(left.data(), right.data(), left.size());
}
bool IsSameKind(std::u16string_view left, std::u16string_view right) {
    return IsSameName(left.substr(0, KIND_LENGTH), right.substr(0, KIND_LENGTH));
}
bool HasEnding(std::u16string_view path, std::u16string_view ending) {
    return path.size() >= ending.size() && IsSameName(path.substr(path.size() - ending.size()), ending);
}
}

const std::vector<std::u16string_view>& CModuleMgr::GetDependentFiles() {
    const DRIVER_INFO_3W* pInfo = m_dependentFiles.empty() ? GetDriverInfo3W() : nullptr;
    if (!pInfo || !pInfo->pDependentFiles) return m_dependentFiles;
    for (const WCHAR* szFile = pInfo->pDependentFiles; *szFile; szFile += m_dependentFiles.back().size() + 1)
        m_dependentFiles.emplace_back(szFile);
    return m_dependentFiles;
}

BOOL CModuleMgr::EnvRegReadDependentFiles() {
    const CTraceScope trace("CModuleMgr::EnvRegReadDependentFiles()");
    const DRIVER_INFO_3W* pInfo = GetDriverInfo3W();
    if (!pInfo) {
        DebugLogPrint(" *** GetDriverInfo(3) call returned dwSize == 0!\n");
        return TRUE;
    }
    m_driverDlls = {GetFileName(pInfo->pConfigFile), GetFileName(pInfo->pDriverPath)};
    for (const std::u16string_view file : GetDependentFiles()) {
        const std::u16string_view name = GetFileName(file);
        if (HasEnding(name, u"DLL")) m_driverDlls.push_back(name);
    }
    return TRUE;
}

BOOL CModuleMgr::GetFileNameFromPath(const WCHAR* szPath, WCHAR* szName, DWORD cchName) {
    StringCchCopyW(szName, cchName, GetFileName(szPath).data());
    return TRUE;
}

// ---- names of modules -----------------------------------------------------------------------------------------------
const std::vector<std::u16string_view>& CModuleMgr::GetDriverDlls() {
    if (m_driverDlls.empty()) EnvRegReadDependentFiles();
    return m_driverDlls;
}

bool CModuleMgr::IsDriverDll(std::string_view fileName) {
    return std::ranges::any_of(GetDriverDlls(), [=](std::u16string_view name) { return std::ranges::equal(name, fileName); });
}

std::u16string_view CModuleMgr::FindDriverDll(std::u16string_view pattern) {
    const auto& dlls = GetDriverDlls();
    auto found = std::ranges::find_if(dlls, [&](std::u16string_view name) { return IsSameName(name, pattern); });
    if (found == dlls.end()) found = std::ranges::find_if(dlls, [&](std::u16string_view name) { return IsSameKind(name, pattern); });
    return found == dlls.end() ? std::u16string_view() : *found;
}

std::u16string CModuleMgr::ResolveDllName(std::u16string_view pattern) {
    if (const std::u16string_view name = FindDriverDll(pattern); !name.empty()) return std::u16string(name);
    for (const Stand& stand : STAND_INS) {
        if (!IsSameKind(pattern, stand.szKind)) continue;
        if (const std::u16string_view name = FindDriverDll(stand.szInstead); !name.empty()) return std::u16string(name);
    }
    if (pattern.find(u"%s") == pattern.npos) return std::u16string(pattern);
    std::u16string name(m_driverDlls.empty() ? std::u16string_view() : m_driverDlls.front());
    return name.replace(0, KIND_LENGTH, pattern.substr(0, KIND_LENGTH));
}

BOOL CModuleMgr::GetDLLNameFromEnvRegistryW(const WCHAR* szPattern, WCHAR* szName, DWORD cchName) {
    const CTraceScope trace("CModuleMgr::GetDLLNameFromEnvRegistry(Wide)");
    return SUCCEEDED(StringCchCopyW(szName, cchName, ResolveDllName(szPattern).c_str()));
}

BOOL CModuleMgr::GetDLLNameFromEnvRegistryA(const char* szPattern, char* szName, DWORD cchName) {
    const CTraceScope trace("CModuleMgr::GetDLLNameFromEnvRegistry()");
    return SUCCEEDED(StringCchCopyA(szName, cchName, ToAnsi(ResolveDllName(WidenName(szPattern))).c_str()));
}

const WCHAR* CModuleMgr::GetModNameW(const WCHAR* szPattern) {
    const CTraceScope trace("CModuleMgr::GetModNameW");
    const std::u16string name = ResolveDllName(std::u16string_view(szPattern).substr(0, KIND_LENGTH));
    StringCchCopyW(m_szModNameW, std::size(m_szModNameW), name.c_str());
    return m_szModNameW;
}

const char* CModuleMgr::GetModNameA(const char* szPattern) {
    const CTraceScope trace("CModuleMgr::GetModNameA");
    const std::u16string name = ResolveDllName(WidenName(szPattern).substr(0, KIND_LENGTH));
    StringCchCopyA(m_szModNameA, std::size(m_szModNameA), ToAnsi(name).c_str());
    return m_szModNameA;
}

const WCHAR* CModuleMgr::GetModuleFileTagW() {
    const CTraceScope trace("CModuleMgr::GetModuleFileTagW");
    if (m_moduleFileTag.empty()) {
        const DRIVER_INFO_3W* pInfo = GetDriverInfo3W();
        if (!pInfo) return nullptr;
        const std::u16string_view name = GetFileName(pInfo->pConfigFile);
        m_moduleFileTag = name.substr(std::min(KIND_LENGTH, name.size()));
        m_moduleFileTag.resize(std::min(m_moduleFileTag.find(u'.'), m_moduleFileTag.size()));
    }
    return m_moduleFileTag.c_str();
}

// ---- names of data files --------------------------------------------------------------------------------------------
const CModuleMgr::FileName& CModuleMgr::GetDataFileName(DataFileKind kind) {
    static constexpr std::u16string_view ENDINGS[DATA_FILE_KINDS] = {u"BIN", u"MDU", u"DAT", u"XMU"};
    FileName& known = m_dataFiles[kind];
    if (!known.wide.empty()) return known;
    for (const std::u16string_view file : GetDependentFiles())
        if (HasEnding(file, ENDINGS[kind])) known = {std::u16string(GetFileName(file)), ToAnsi(GetFileName(file))};
    return known;
}
const WCHAR* CModuleMgr::GetBinFileNameW() { return GetDataFileName(BIN_FILE).wide.c_str(); }
const WCHAR* CModuleMgr::GetMduFileNameW() { return GetDataFileName(MDU_FILE).wide.c_str(); }
const WCHAR* CModuleMgr::GetDatFileNameW() { return GetDataFileName(DAT_FILE).wide.c_str(); }
const char* CModuleMgr::GetBinFileNameA() { return GetDataFileName(BIN_FILE).narrow.c_str(); }
const char* CModuleMgr::GetMduFileNameA() { return GetDataFileName(MDU_FILE).narrow.c_str(); }
const char* CModuleMgr::GetDatFileNameA() { return GetDataFileName(DAT_FILE).narrow.c_str(); }
const char* CModuleMgr::GetXmuFileNameA() { return GetDataFileName(XMU_FILE).narrow.c_str(); }
