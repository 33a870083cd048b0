/*
 * Keeps a module's entries in a numbered registry list and changes or reports them as Run is told.
 * A walk through the list begins at 1 and ends at the first number that can't be read. An entry
 * belongs to the module if its core file name is the module's file name, whatever the folder or
 * case. Register writes an entry for each role and then removes the module's others; Describe
 * compares the entries with the roles.
 */
#include "CModuleRegistration.h"
#include <algorithm>
#include <cstring>
#include <ranges>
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
            return Describe(roles, static_cast<MODULE_ATTRIBUTES*>(pData));
    }
    return MODULE_UNKNOWN_COMMAND;
}

CModuleRegistration::ValueName CModuleRegistration::NameOf(DWORD dwNumber) const {
    ValueName name;
    // The list "PDL" and the number 3 give "PDL3".
    FormatA(name.szText, sizeof(name.szText), "%s%u", m_szList, dwNumber);
    return name;
}

bool CModuleRegistration::Read(DWORD dwNumber, MODULE_REG_ENTRY& entry) {
    return m_Manager.GetModuleRegistryEntry(NameOf(dwNumber).szText, &entry);
}

// If 1 and 3 belong to other modules and 2 is its own for another PDL, the result is 4. The number
// alone doesn't tell a found entry from a free place, so callers have to check.
DWORD CModuleRegistration::FindPlace(DWORD dwPDL) {
    MODULE_REG_ENTRY entry;
    DWORD dwNumber = 1;
    while (Read(dwNumber, entry) && !(IsOwn(entry) && (entry.dwFlags & MODULE_FLAGS_PDL) == dwPDL)) ++dwNumber;
    return dwNumber;
}

CModuleRegistration::Numbers CModuleRegistration::FindOwn() {
    Numbers numbers;
    MODULE_REG_ENTRY entry;
    for (DWORD dwNumber = 1; Read(dwNumber, entry); ++dwNumber)
        if (IsOwn(entry)) numbers.Add(dwNumber);
    return numbers;
}

// Over what stands there already, so that nothing is missing meanwhile. What was switched off stays so.
DWORD CModuleRegistration::Register(std::span<const ModuleRole> roles) {
    MODULE_REG_ENTRY entry{};
    entry.dwSize = sizeof(entry);
    entry.ullFileVersion = m_Manager.GetFileVersion(m_szPath);
    StringCchCopyA(entry.szModuleFileName, sizeof(entry.szModuleFileName), m_szFileName);
    // IsOwn compares this name, so a shortened one would never be recognised again.
    if (StringCchCopyA(entry.szCoreFileName, sizeof(entry.szCoreFileName), m_szFileName) != S_OK) return MODULE_NOT_STORED;
    Numbers numbers;
    for (const ModuleRole& role : roles) {
        // Searched afresh for each role, since the entry written before may have taken the first
        // free place. Two roles with the same PDL id would share one entry.
        const DWORD dwNumber = FindPlace(role.dwPDL);
        numbers.Add(dwNumber);
        MODULE_REG_ENTRY former;
        const bool bFormer = Read(dwNumber, former);
        if (bFormer && !IsOwn(former)) return MODULE_NOT_STORED;   // it couldn't be read before
        const DWORD dwEnabled = bFormer ? former.dwFlags & MODULE_FLAG_ENABLED : DWORD{MODULE_FLAG_ENABLED};
        StringCchCopyA(entry.szControlSetClassName, sizeof(entry.szControlSetClassName), role.szControlSetClassName);
        entry.dwFlags = dwEnabled | MODULE_FLAG_STANDARD | role.dwPDL;
        entry.wMainID = role.wMainID;
        if (!m_Manager.SetModuleRegistryEntry(NameOf(dwNumber).szText, &entry)) return MODULE_NOT_STORED;
    }
    return RemoveOwnBut(numbers.Get()) ? MODULE_DONE : MODULE_NOT_STORED;
}

// From the last one on: those behind a removed entry move.
bool CModuleRegistration::RemoveOwnBut(std::span<const DWORD> numbers) {
    const Numbers own = FindOwn();
    // With own entries 2, 4 and 5 and only 4 to keep, 5 goes first and then 2, after which the
    // kept one stands at 3.
    for (const DWORD dwNumber : std::views::reverse(own.Get()))
        if (std::ranges::find(numbers, dwNumber) == numbers.end() && !m_Manager.RemoveModuleRegistryEntry(m_szList, dwNumber)) return false;
    return true;
}

DWORD CModuleRegistration::Unregister() {
    if (FindOwn().Get().empty()) return MODULE_NOT_FOUND;
    return RemoveOwnBut({}) ? MODULE_DONE : MODULE_NOT_STORED;
}

// Registered is only what stands there with all its roles and no other.
DWORD CModuleRegistration::Describe(std::span<const ModuleRole> roles, MODULE_ATTRIBUTES* pAttributes) {
    if (!pAttributes) return MODULE_NOTHING_DONE;
    *pAttributes = {};
    // Copies the whole buffer, so szModulePath needs room for MAX_PATH characters.
    memcpy(pAttributes->szModulePath, m_szPath, sizeof(m_szPath));
    pAttributes->bAddAtInstall = TRUE;
    pAttributes->ullFileVersion = m_Manager.GetFileVersion(m_szPath);
    pAttributes->dwState = MODULE_NOT_REGISTERED;
    const Numbers own = FindOwn();
    const std::span<const DWORD> numbers = own.Get();
    // The count rules out extra entries and the search missing ones: for a missing role FindPlace
    // gives a free number, which isn't among its own.
    const bool bWhole = numbers.size() == roles.size() && std::ranges::all_of(roles, [&](const ModuleRole& role) {
                            return std::ranges::find(numbers, FindPlace(role.dwPDL)) != numbers.end();
                        });
    MODULE_REG_ENTRY entry;
    // Not being registered is an answer and no failure; dwState already says so.
    if (numbers.empty() || !bWhole || !Read(numbers.front(), entry)) return MODULE_DONE;
    // The first entry's flag stands for the whole module.
    pAttributes->dwState = entry.dwFlags & MODULE_FLAG_ENABLED ? MODULE_ENABLED : MODULE_DISABLED;
    pAttributes->ullRegisteredVersion = entry.ullFileVersion;
    for (const DWORD dwNumber : numbers)   // one that an upgrade didn't reach tells for all
        if (Read(dwNumber, entry) && entry.ullFileVersion != pAttributes->ullFileVersion)
            pAttributes->ullRegisteredVersion = entry.ullFileVersion;
    return MODULE_DONE;
}
