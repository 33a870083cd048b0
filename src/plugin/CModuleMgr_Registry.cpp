/*
 * Keeps a printer's numbered lists of modules, one MODULE_REG_ENTRY per value: reads, writes,
 * lists, switches, removes and upgrades them. ReadModuleEntry checks the stored bytes and settles
 * the file names; SetModuleRegistryEntry does the writing. Two maps can stand in for the printer's
 * values: m_pRegistrations answers reads, m_pNewRegistrations collects writes. Numbers start at 1
 * and must have no gaps, as the first absent one ends a list. An unreadable value is kept apart
 * from an absent one, so that its number isn't taken for free.
 */
#include <algorithm>
#include <cstring>
#include "api/PrivateBlocks.h"
#include "common/DebugLog.h"
#include "common/FileVersion.h"
#include "common/Paths.h"
#include "common/TextConvert.h"
#include "platform/registry.h"
#include "plugin/CModuleMgr.h"
#include "plugin/PlugInCall.h"

namespace {
struct ModuleKind {
    const char* szPrefix;   // of the core file's name
    WORD wMainID;           // of the module's private block
    bool bStandard;
};
// The first prefix that fits decides, whatever its case: "qvsw1.dll" gets PD_ID_SECUREWATERMARK
// and isn't standard. A name that fits none gets OTHER_KIND, with block ID 0.
constexpr ModuleKind MODULE_KINDS[] = {
    {"QVFs", PD_ID_MAIN, true},
    {"QVWM", PD_ID_WATERMARK, true},
    {"QVPF", PD_ID_PAPERFORM, true},
    {"QVSW", PD_ID_SECUREWATERMARK, false},
    {"QVSP", PD_ID_SECURITYPACKAGE, false},
    {"QVPE", PD_ID_PROEPI, true},
    {"QVLT", PD_ID_MAIN, true},
    {"QVPO", PD_ID_PRINTFORMAT, true},
};
constexpr ModuleKind OTHER_KIND = {"", 0, true};
constexpr char RENDER_MODULE[] = "QVRF";

bool IsOfKind(const char* szFileName, const char* szPrefix) { return !_strnicmp(szFileName, szPrefix, std::strlen(szPrefix)); }

const ModuleKind& GetModuleKind(const char* szCoreFile) {
    const auto found = std::ranges::find_if(MODULE_KINDS, [&](const ModuleKind& kind) { return IsOfKind(szCoreFile, kind.szPrefix); });
    return found == std::end(MODULE_KINDS) ? OTHER_KIND : *found;
}

// Stored bytes may lack a terminator, so the last byte of each text is cleared before string
// functions see it. One size serves for all four, which therefore have to be equally long.
void Terminate(MODULE_REG_ENTRY* pEntry) {
    for (char* szText : {pEntry->szCoreFileName, pEntry->szModuleClassName, pEntry->szModuleFileName, pEntry->szControlSetClassName})
        szText[sizeof pEntry->szCoreFileName - 1] = 0;
}
}

BOOL CModuleMgr::GetModuleRegistryEntry(const char* szValueName, MODULE_REG_ENTRY* pEntry) {
    if (!szValueName || !pEntry) return FALSE;
    const StoredValue stored = ReadModuleEntry(szValueName, pEntry);
    // FALSE covers both absent and unreadable, so the difference is noted for
    // SetModuleRegistryEntry. A caller that looks for a free number and stops at an unreadable 3
    // would otherwise overwrite the registration there.
    m_bEntryUnread = stored.IsUnreadable();
    return stored.IsPresent();
}

StoredValue CModuleMgr::ReadRegistration(const char* szValueName) {
    if (!m_pRegistrations) return ReadPrinterValue(szValueName);
    const auto found = m_pRegistrations->find(szValueName);
    return found == m_pRegistrations->end() ? StoredValue::Absent() : StoredValue(found->second);
}

// A value that no registration can be counts as absent.
StoredValue CModuleMgr::ReadModuleEntry(const char* szValueName, MODULE_REG_ENTRY* pEntry) {
    const CTraceScope trace("CModuleMgr::GetModuleRegistryEntry");
    *pEntry = {};
    StoredValue stored = ReadRegistration(szValueName);
    if (!stored.IsPresent()) return stored;
    const std::span<const BYTE> data = stored.GetData();
    // A shorter value is accepted: the entry was cleared above, so the fields beyond the stored
    // bytes are 0.
    if (data.empty() || data.size() > sizeof *pEntry) return StoredValue::Absent();
    std::memcpy(pEntry, data.data(), data.size());

    Terminate(pEntry);
    const bool bOneFile = std::strcmp(pEntry->szModuleFileName, pEntry->szCoreFileName) == 0;
    // Two equal names of a driver DLL stay as they are. Otherwise each is resolved by itself, and
    // one that isn't a bare file name or doesn't fit its field is emptied.
    if (!bOneFile || !IsDriverDll(pEntry->szCoreFileName))   // mostly one that is spelled as the driver has it
        for (char* szFile : {pEntry->szModuleFileName, pEntry->szCoreFileName}) {
            const std::u16string name = ResolveDllName(WidenName(szFile));
            const bool bUsable =
                IsBareFileName(name) && SUCCEEDED(StringCchCopyA(szFile, sizeof pEntry->szModuleFileName, ToAnsi(name).c_str()));
            // The entry still counts as present, so its number stays taken and the list goes on
            // behind it.
            if (!bUsable) szFile[0] = 0;
        }
    if (IsOfKind(pEntry->szModuleFileName, RENDER_MODULE)) {
        StringCchCopyA(pEntry->szModuleClassName, sizeof pEntry->szModuleClassName, "CRndrF");
        StringCchCopyA(pEntry->szControlSetClassName, sizeof pEntry->szControlSetClassName, "CRndrFControlSets");
    }
    return stored;
}

BOOL CModuleMgr::SetModuleRegistryEntry(const char* szValueName, const MODULE_REG_ENTRY* pEntry) {
    const CTraceScope trace("CModuleMgr::SetModuleRegistryEntry");
    DebugLogPrint(" szEntryName - %s, szCoreFileName - %s\n", szValueName ? szValueName : "blank",
                  pEntry ? pEntry->szCoreFileName : "blank!!!");
    // The mark stops one write and is cleared by it. A null argument returns first and leaves it
    // standing.
    if (!szValueName || !pEntry || std::exchange(m_bEntryUnread, false)) return FALSE;
    if (m_pNewRegistrations) {
        const auto* const pBytes = reinterpret_cast<const BYTE*>(pEntry);
        (*m_pNewRegistrations)[szValueName] = {pBytes, pBytes + sizeof *pEntry};
        return TRUE;
    }
    // With registrations from a map and no map for new ones, the call fails rather than change the
    // printer.
    if (!m_pRegistrations && SetPrinterRegData(szValueName, REG_BINARY, pEntry, sizeof *pEntry)) return TRUE;
    DebugLogPrint("CModuleMgr::SetModuleRegistryEntry(): Registry Entry %s not set\n", szValueName);
    return FALSE;
}

// The entries behind move down before the last value goes: a write that fails on the way loses no module.
BOOL CModuleMgr::RemoveModuleRegistryEntry(const char* szListPrefix, DWORD dwNumber) {
    MODULE_REG_ENTRY entry;
    // Removing 2 of 4 copies 3 to 2 and 4 to 3; 5 is absent, so dwNumber ends at 4, whose value is
    // then deleted. A failure halfway leaves an entry twice, not a gap that would cut the list
    // short.
    for (;; ++dwNumber) {
        const StoredValue next = ReadModuleEntry(GetModuleValueName(szListPrefix, dwNumber + 1).c_str(), &entry);
        if (next.IsAbsent()) break;
        if (next.IsUnreadable() || !SetModuleRegistryEntry(GetModuleValueName(szListPrefix, dwNumber).c_str(), &entry)) return FALSE;
    }
    const std::string valueName = GetModuleValueName(szListPrefix, dwNumber);
    // A name that the map lacks gives FALSE, whereas on the printer a value that is already gone
    // counts as removed.
    if (m_pRegistrations) return m_pNewRegistrations && m_pNewRegistrations->erase(valueName);
    const DWORD dwResult = DeletePrinterDataW(m_hPrinter, WidenByValue(valueName).data());
    return dwResult == ERROR_SUCCESS || dwResult == ERROR_FILE_NOT_FOUND;
}

std::optional<std::vector<MODULE_REG_ENTRY>> CModuleMgr::ReadWholeModuleList(const char* szListPrefix) {
    std::vector<MODULE_REG_ENTRY> entries;
    for (;;) {
        MODULE_REG_ENTRY entry;
        const StoredValue stored = ReadModuleEntry(GetModuleValueName(szListPrefix, entries.size() + 1).c_str(), &entry);
        if (stored.IsAbsent()) return entries;
        // No list at all, so that the entries before the unreadable one can't pass for the whole.
        if (stored.IsUnreadable()) return {};
        entries.push_back(entry);
    }
}

template<class Element, class Convert>
BOOL CModuleMgr::ListModules(Element* pElements, DWORD* pcElements, Convert convert) {
    std::vector<Element> elements;
    for (const char* szList : MODULE_LISTS) std::ranges::transform(ReadModuleList(szList), std::back_inserter(elements), convert);
    // The count needed is reported whether or not the elements fit, so a caller can ask with a
    // null pointer first, which gives FALSE. A buffer that is too small receives nothing.
    const bool bFits = pElements && *pcElements >= elements.size();
    if (bFits) std::ranges::copy(elements, pElements);
    *pcElements = static_cast<DWORD>(elements.size());
    return bFits;
}

BOOL CModuleMgr::GetModuleIDList(DWORD* pIDs, DWORD* pcIDs) {
    // The main ID goes to the upper word: main 2 and sub 5 give 0x00020005.
    return ListModules(pIDs, pcIDs, [](const MODULE_REG_ENTRY& entry) { return MAKELONG(entry.wSubID, entry.wMainID); });
}

BOOL CModuleMgr::GetModuleInfoList(MODULE_INFO_ENTRY* pInfos, DWORD* pcInfos) {
    return ListModules(pInfos, pcInfos, [](const MODULE_REG_ENTRY& entry) {
        MODULE_INFO_ENTRY info = {.szCoreFile = {},
                                  .bPlugIn = IsUserPlugIn(entry),
                                  .bEnabled = (entry.dwFlags & MODULE_FLAG_ENABLED) != 0,
                                  .ullFileVersion = entry.ullFileVersion};
        StringCchCopyW(info.szCoreFile, std::size(info.szCoreFile), WidenName(entry.szCoreFileName).c_str());
        return info;
    });
}

DWORD CModuleMgr::EnableModule(const WCHAR* szCoreFile, DWORD, DWORD dwCommand) {
    const std::string name = NarrowName(szCoreFile);
    for (const char* szList : MODULE_LISTS) {
        std::vector<MODULE_REG_ENTRY> entries = ReadModuleList(szList);
        const auto found = std::ranges::find_if(entries, [&](const auto& entry) { return !_stricmp(entry.szCoreFileName, name.c_str()); });
        if (found == entries.end()) continue;
        // The command must name the state that the module isn't in, so the XOR below can simply
        // flip the flag. Any other command changes nothing.
        if (dwCommand != (found->dwFlags & MODULE_FLAG_ENABLED ? MODULE_DISABLED : MODULE_ENABLED)) return MODULE_NOTHING_DONE;
        found->dwFlags ^= MODULE_FLAG_ENABLED;
        const std::string valueName = GetModuleValueName(szList, found - entries.begin() + 1);
        return SetModuleRegistryEntry(valueName.c_str(), &*found) ? MODULE_DONE : MODULE_NOTHING_DONE;
    }
    return MODULE_NOT_FOUND;
}

void CModuleMgr::CheckModRegEntries() {
    const auto first = ReadPrinterValue(GetModuleValueName(FEATURE_SET_LIST, 1).c_str()).Take();
    // The first feature set speaks for all lists: only a value shorter than the present structure
    // starts the upgrade.
    if (!first || first->empty() || first->size() >= sizeof(MODULE_REG_ENTRY)) return;
    std::ranges::for_each(MODULE_LISTS, [this](const char* szList) { FixModRegEntry(szList); });
}

void CModuleMgr::FixModRegEntry(const char* szListPrefix) {
    const CTraceScope trace("CModuleMgr::FixModRegEntry()");
    const std::u16string folder = GetDriverDirectory();
    if (folder.empty()) return;
    DWORD dwNumber = 0;
    for (MODULE_REG_ENTRY& entry : ReadModuleList(szListPrefix)) {
        // Counted before the skip, so that the number keeps in step with the entry's place in the
        // list.
        ++dwNumber;
        if (entry.dwSize == sizeof entry) continue;
        const ModuleKind& kind = GetModuleKind(entry.szCoreFileName);
        entry.dwSize = sizeof entry;
        entry.dwFlags |= MODULE_FLAG_ENABLED | MODULE_FLAG_STANDARD;
        // The stored flags may already hold this bit, so it is cleared and not merely left unset.
        if (!kind.bStandard) entry.dwFlags &= ~MODULE_FLAG_STANDARD;
        entry.ullFileVersion = GetFileVersion64((folder + WidenName(entry.szCoreFileName)).c_str());
        entry.wMainID = kind.wMainID;
        entry.wSubID = 0;
        SetModuleRegistryEntry(GetModuleValueName(szListPrefix, dwNumber).c_str(), &entry);
    }
}
