#include "CModuleRegistration.h"
#include <cstring>
#include "platform/kernel.h"

CModuleRegistration::CModuleRegistration(HMODULE hModule, CApiModuleMgr& manager, const char* szList)
    : m_Manager(manager), m_szList(szList) {
    GetModuleFileNameW(hModule, m_szPath, MAX_PATH);
    const WCHAR* szLastFolder = wcsrchr(m_szPath, u'\\');
    m_Manager.CopyStringAW(m_szFileName, szLastFolder ? szLastFolder + 1 : m_szPath, TRUE);
}

DWORD CModuleRegistration::Run(DWORD dwCommand, std::span<const ModuleRole> roles, void* pData) {
    switch (dwCommand) {
        case MODULE_REGISTER:
            return Register(roles);
        case MODULE_UNREGISTER:
            return Unregister();
        case MODULE_DESCRIBE:
            return Describe(static_cast<MODULE_ATTRIBUTES*>(pData));
    }
    return MODULE_UNKNOWN_COMMAND;
}

CModuleRegistration::ValueName CModuleRegistration::NameOf(DWORD dwNumber) const {
    ValueName name;
    FormatA(name.szText, sizeof(name.szText), "%s%u", m_szList, dwNumber);
    return name;
}

bool CModuleRegistration::Read(DWORD dwNumber, MODULE_REG_ENTRY& entry) {
    return m_Manager.GetModuleRegistryEntry(NameOf(dwNumber).szText, &entry);
}

DWORD CModuleRegistration::FindPlace(DWORD dwPDL) {
    MODULE_REG_ENTRY entry;
    DWORD dwNumber = 1;
    while (Read(dwNumber, entry) && !(IsOwn(entry) && (entry.dwFlags & MODULE_FLAGS_PDL) == dwPDL)) ++dwNumber;
    return dwNumber;
}

DWORD CModuleRegistration::Register(std::span<const ModuleRole> roles) {
    MODULE_REG_ENTRY entry{};
    entry.dwSize = sizeof(entry);
    entry.ullFileVersion = m_Manager.GetFileVersion(m_szPath);
    StringCchCopyA(entry.szModuleFileName, sizeof(entry.szModuleFileName), m_szFileName);
    if (StringCchCopyA(entry.szCoreFileName, sizeof(entry.szCoreFileName), m_szFileName) != S_OK) return MODULE_NOT_STORED;
    for (const ModuleRole& role : roles) {
        StringCchCopyA(entry.szControlSetClassName, sizeof(entry.szControlSetClassName), role.szControlSetClassName);
        entry.dwFlags = MODULE_FLAG_ENABLED | MODULE_FLAG_STANDARD | role.dwPDL;
        entry.wMainID = role.wMainID;
        if (!m_Manager.SetModuleRegistryEntry(NameOf(FindPlace(role.dwPDL)).szText, &entry)) return MODULE_NOT_STORED;
    }
    return MODULE_DONE;
}

DWORD CModuleRegistration::Unregister() {
    MODULE_REG_ENTRY entry;
    DWORD dwResult = MODULE_NOT_FOUND;
    for (DWORD dwNumber = 1; Read(dwNumber, entry);) {
        if (!IsOwn(entry)) {
            ++dwNumber;
            continue;
        }
        if (!m_Manager.RemoveModuleRegistryEntry(m_szList, dwNumber)) return MODULE_NOT_STORED;   // else the next one has its number now
        dwResult = MODULE_DONE;
    }
    return dwResult;
}

DWORD CModuleRegistration::Describe(MODULE_ATTRIBUTES* pAttributes) {
    if (!pAttributes) return MODULE_NOTHING_DONE;
    *pAttributes = {};
    memcpy(pAttributes->szModulePath, m_szPath, sizeof(m_szPath));
    pAttributes->bAddAtInstall = TRUE;
    pAttributes->ullFileVersion = m_Manager.GetFileVersion(m_szPath);
    pAttributes->dwState = MODULE_NOT_REGISTERED;
    MODULE_REG_ENTRY entry;
    for (DWORD dwNumber = 1; Read(dwNumber, entry); ++dwNumber) {
        if (!IsOwn(entry)) continue;
        pAttributes->dwState = entry.dwFlags & MODULE_FLAG_ENABLED ? MODULE_ENABLED : MODULE_DISABLED;
        pAttributes->ullRegisteredVersion = entry.ullFileVersion;
        break;
    }
    return MODULE_DONE;
}
