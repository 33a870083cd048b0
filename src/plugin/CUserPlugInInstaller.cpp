/*
 * Carries out the commands by which a user plug-in registers, removes or describes itself in a
 * printer's feature set list. RunCommand checks the plug-in's SDK version and finds its path, then
 * passes the command on. Register and Unregister hold the printer's lock from the search for a
 * number to the change, since numbers can move or be taken in between; Describe writes no
 * registration and takes no lock.
 */
#include "plugin/CUserPlugInInstaller.h"
#include <cstring>
#include <string>
#include "api/CApiModuleMgr.h"
#include "api/ModuleExports.h"
#include "api/PrivateBlocks.h"
#include "common/Files.h"
#include "common/ModuleHandle.h"
#include "common/Paths.h"
#include "common/PrinterLock.h"
#include "common/TextConvert.h"
#include "platform/windows.h"
#include "plugin/PlugInCall.h"

namespace {
// Both searches start here, so number 1 is neither examined nor given to a plug-in.
constexpr DWORD FIRST_PLUGIN_NUMBER = 2;

std::string GetValueName(DWORD dwNumber) { return GetModuleValueName(FEATURE_SET_LIST, dwNumber); }

// Stops at the plug-in's registration or, without one, at the first free number: false, with the entry empty.
bool FindRegistration(CApiModuleMgr* pModuleMgr, DWORD dwPlugInID, DWORD* pdwNumber, MODULE_REG_ENTRY* pEntry) {
    // The ID alone isn't enough: the entry must also be that of a user plug-in. The search relies
    // on numbers without gaps.
    for (*pdwNumber = FIRST_PLUGIN_NUMBER; pModuleMgr->GetModuleRegistryEntry(GetValueName(*pdwNumber).c_str(), pEntry); ++*pdwNumber)
        if (pEntry->dwModuleID == dwPlugInID && IsUserPlugIn(*pEntry)) return true;
    *pEntry = {};
    return false;
}

bool UsesBlock(const MODULE_REG_ENTRY& entry, WORD wSubID, std::u16string_view folder) {
    // Sub ID 0 means no block, so there is nothing to share.
    if (!wSubID || entry.wMainID != PD_ID_PLUGIN || entry.wSubID != wSubID) return false;
    // A registration whose file is gone from the folder doesn't stand in the way. The name is
    // appended directly, so the folder has to end with its separator.
    return !IsFileGone((std::u16string(folder) + WidenName(entry.szCoreFileName)).c_str());
}

// Its former number, else the first free one. 0: another one keeps its settings in the same block.
DWORD FindPlace(CApiModuleMgr* pModuleMgr, const PlugInDescriptor& descriptor, std::u16string_view folder) {
    MODULE_REG_ENTRY other;
    DWORD dwFormer = 0, dwNumber = FIRST_PLUGIN_NUMBER;
    for (; pModuleMgr->GetModuleRegistryEntry(GetValueName(dwNumber).c_str(), &other); ++dwNumber) {
        if (!IsUserPlugIn(other)) continue;
        if (other.dwModuleID == descriptor.dwPlugInID) {
            // The search goes on after a match, because a later plug-in may still claim the same
            // block. With this one at 3 and others at 2 and 4, the loop ends at 5 and the answer
            // is 3; if it isn't registered and 2 and 3 are taken, the answer is 4.
            if (!dwFormer) dwFormer = dwNumber;
        } else if (UsesBlock(other, descriptor.wSubID, folder)) {
            return 0;
        }
    }
    return dwFormer ? dwFormer : dwNumber;
}

DWORD Register(CApiModuleMgr* pModuleMgr, const PlugInDescriptor& descriptor, const WCHAR* szPath) {
    if (!pModuleMgr->IsPluginSupport()) return MODULE_PLUGINS_OFF;
    MODULE_REG_ENTRY entry = {};
    entry.dwSize = sizeof entry;
    const WCHAR* const szName = GetFileName(szPath).data();
    const BOOL bFits = ConvertText(entry.szCoreFileName, sizeof entry.szCoreFileName, szName, CP_ACP, Conversion::Forced);
    // The entry holds the name in the computer's code page, so it is converted back and compared:
    // a letter replaced on the way would make the entry name another file.
    if (!bFits || FromAnsi(entry.szCoreFileName) != szName) {
        const WCHAR* const szReason = bFits ? u"The file name has letters that this computer's code page lacks."
                                            : u"Too long file name. It should be shorter than 32 bytes.";
        MessageBoxW(nullptr, szReason, u"PlugIn Manager", MB_OK);
        return MODULE_NOT_STORED;
    }
    StringCchCopyA(entry.szModuleFileName, sizeof entry.szModuleFileName, entry.szCoreFileName);
    StringCchCopyA(entry.szModuleClassName, sizeof entry.szModuleClassName, "CApiPlugInFeatureSet");
    StringCchCopyA(entry.szControlSetClassName, sizeof entry.szControlSetClassName, "CApiPlugInModule");
    entry.dwModuleID = descriptor.dwPlugInID;
    // Assigned afresh, so registering again enables a plug-in that was disabled.
    entry.dwFlags = MODULE_FLAG_ENABLED;
    entry.ullFileVersion = pModuleMgr->GetFileVersion(szPath);
    entry.wMainID = PD_ID_PLUGIN;
    entry.wSubID = descriptor.wSubID;

    // Taken after the message box, so the lock isn't held while the user reads it.
    const PrinterLock lock(pModuleMgr->GetPrinterName());
    if (!lock) return MODULE_NOT_STORED;
    const DWORD dwNumber = FindPlace(pModuleMgr, descriptor, GetFolder(szPath));
    if (!dwNumber) return MODULE_REFUSED;
    return pModuleMgr->SetModuleRegistryEntry(GetValueName(dwNumber).c_str(), &entry) ? MODULE_DONE : MODULE_NOT_STORED;
}

DWORD Unregister(CApiModuleMgr* pModuleMgr, const PlugInDescriptor& descriptor) {
    DWORD dwNumber;
    MODULE_REG_ENTRY entry;
    const PrinterLock lock(pModuleMgr->GetPrinterName());
    if (!lock) return MODULE_NOT_STORED;
    // The number is looked up under the lock, as another removal could have moved the entry down.
    if (!FindRegistration(pModuleMgr, descriptor.dwPlugInID, &dwNumber, &entry)) return MODULE_NOT_FOUND;
    return pModuleMgr->RemoveModuleRegistryEntry(FEATURE_SET_LIST, dwNumber) ? MODULE_DONE : MODULE_NOT_STORED;
}

DWORD Describe(CApiModuleMgr* pModuleMgr, const PlugInDescriptor& descriptor, const std::u16string& path, MODULE_ATTRIBUTES* pAttributes) {
    if (!pAttributes) return MODULE_NOTHING_DONE;
    DWORD dwNumber;
    MODULE_REG_ENTRY entry;
    const bool bRegistered = FindRegistration(pModuleMgr, descriptor.dwPlugInID, &dwNumber, &entry);
    // The terminator is copied too. The path comes from a buffer of MAX_PATH characters, and
    // szModulePath must have room for as many.
    std::memcpy(pAttributes->szModulePath, path.c_str(), (path.size() + 1) * sizeof(WCHAR));
    pAttributes->bAddAtInstall = FALSE;
    pAttributes->ullFileVersion = pModuleMgr->GetFileVersion(path.c_str());
    pAttributes->dwState = !bRegistered ? MODULE_NOT_REGISTERED : entry.dwFlags & MODULE_FLAG_ENABLED ? MODULE_ENABLED : MODULE_DISABLED;
    // Without a registration FindRegistration leaves the entry empty, so this version is 0.
    pAttributes->ullRegisteredVersion = entry.ullFileVersion;
    return MODULE_DONE;
}
}

DWORD CUserPlugInInstaller::RunCommand(DWORD dwCommand, CApiModuleMgr* pModuleMgr, const PlugInDescriptor* pDescriptor, HMODULE hPlugIn,
                                       DWORD, void* pData) {
    const auto pfnGetSDKVersion = FindExport<PFN_GETQZPSDKVERSION>(hPlugIn, "GetQzpSDKVersion");
    // Applies to every command, removal included: a plug-in without the export or built for a
    // newer SDK is refused.
    if (!pfnGetSDKVersion || pfnGetSDKVersion() > NEWEST_SDK_VERSION) return MODULE_REFUSED;
    WCHAR szPath[MAX_PATH] = {};
    GetModuleFileNameW(hPlugIn, szPath, MAX_PATH);
    // The three known commands dereference pDescriptor, so it must not be null for them; pData
    // matters to MODULE_DESCRIBE alone.
    switch (dwCommand) {
        case MODULE_REGISTER:
            return Register(pModuleMgr, *pDescriptor, szPath);
        case MODULE_UNREGISTER:
            return Unregister(pModuleMgr, *pDescriptor);
        case MODULE_DESCRIBE:
            return Describe(pModuleMgr, *pDescriptor, szPath, static_cast<MODULE_ATTRIBUTES*>(pData));
        default:
            return MODULE_UNKNOWN_COMMAND;
    }
}
