// The default device mode that the driver stores as profile 0, and the layout of the profiles that users saved beside it.
#include <cstring>
#include "common/DebugLog.h"
#include "printerdata/CStoredSetupUse.h"
#include "printerdata/ProfileValues.h"

namespace {

constexpr DWORD KEEP_CURRENT = 0, CONVERT_ALL = 2;   // modes; every other discards the current device mode
constexpr char RECORD_VALUE[] = "QZP_0000", PROFILE_LIST_VALUE[] = "QzProfileData";

// An installer of former drivers left them behind, and would start again.
void DeleteInstallerFiles() {
    WCHAR szFolder[MAX_PATH];
    if (!GetWindowsDirectoryW(szFolder, MAX_PATH)) return;
    for (const WCHAR* szFile : {u"\\ZqInst32.dll", u"\\Setup.ini"}) {
        const std::u16string path = std::u16string(szFolder) + szFile;
        SetFileAttributesW(path.c_str(), FILE_ATTRIBUTE_NORMAL);
        DeleteFileW(path.c_str());
    }
}

void TakeResolution(DEVMODEW* pFrom, DEVMODEW* pTo) {
    const auto* pFromMain = FindBlock<PD_MAIN>(pFrom);
    auto* pToMain = FindBlock<PD_MAIN>(pTo);
    if (!pFromMain || !pToMain) return;
    pToMain->wResolutionClass = pFromMain->wResolutionClass;
    pToMain->Fine.bFineMode = pFromMain->Fine.bFineMode;
}

}   // namespace

BOOL CPrinterData::ProfileSaveDefaultDevMode(DWORD dwMode) try {
    const CTraceScope trace("CPrinterData::ProfileSaveDefaultDevMode()");
    if (m_bLoadingControlSets) return FALSE;   // they make the default's blocks
    DeleteInstallerFiles();
    const bool bAdjusted = IsUniversalDriver() && IsTrueTypeOptionAdjusted(m_pDevmode);
    if (dwMode != KEEP_CURRENT) {
        FreeDevModeW();
        FreeDevModeA();
    }
    const bool bPerUser = IsThisClient() && !IsPrinterWideSettings();
    std::optional<CStoredSetupUse> storedSetup;
    if (!bPerUser && storedSetup.emplace(*this).IsUnread()) return FALSE;   // the default depends on it
    Bytes defaultDevMode = MakeDefaultDevMode();
    auto* pDefault = reinterpret_cast<DEVMODEW*>(defaultDevMode.data());
    if (defaultDevMode.empty() || !PrivateBlockChain(pDefault).GetUsedSize()) return TRUE;
    if (m_bSetupUnread) return FALSE;
    if (bAdjusted) SetTrueTypeOptionAdjusted(pDefault);

    ConvertProfiles(bPerUser, dwMode == CONVERT_ALL, pDefault);
    return StoreDefaultProfile(bPerUser, defaultDevMode);
} catch (...) {
    DebugLogPrint(" *** CPrinterData::ProfileSaveDefaultDevMode() - Caught an exception! \n");
    return FALSE;
}

// Each goes back to where it was read.
void CPrinterData::ConvertProfiles(bool bPerUser, bool bAll, DEVMODEW* pDefault) {
    const DWORD dwCount = m_dwPlatform == DRIVER_IN_SYSTEM_FOLDER && !bPerUser ? 1 : PROFILE_COUNT;
    for (DWORD dwProfile = 0; dwProfile < dwCount; ++dwProfile) {
        const ProfileValueName valueName(dwProfile);
        Bytes stored = ReadSetting(valueName, bPerUser).Take().value_or(Bytes());
        Bytes converted = ConvertStoredDevMode(stored, bAll);
        if (converted.empty() || converted == stored || IsOfNewerDriver(*reinterpret_cast<DEVMODEW*>(stored.data()))) continue;
        if (dwProfile == 0) TakeResolution(pDefault, reinterpret_cast<DEVMODEW*>(converted.data()));
        const DWORD cbConverted = static_cast<DWORD>(converted.size());
        const BOOL bStored = WriteSetting(valueName, converted.data(), cbConverted, bPerUser);
        DebugLogPrint(bStored ? "Convert %s, %ld\n" : "*** %s, %ld\n", valueName.szName, cbConverted);
    }
}

BOOL CPrinterData::StoreDefaultProfile(bool bPerUser, const Bytes& defaultDevMode) {
    const auto isStored = [&](const char* szValueName) -> std::optional<bool> {
        const std::optional<Bytes> stored = ReadSetting(szValueName, bPerUser).Take();
        return stored ? std::optional(!stored->empty()) : std::nullopt;
    };
    const std::optional<bool> hasRecord = isStored(RECORD_VALUE), hasList = isStored(PROFILE_LIST_VALUE);
    if (!hasRecord || !hasList) return FALSE;
    if (!bPerUser && *hasRecord) {
        DebugLogPrint("Value already exists.\n");
        return TRUE;
    }
    const ProfileValueName valueName(0);
    const DWORD cbDefault = static_cast<DWORD>(defaultDevMode.size());
    const PROFILE_RECORD record = {"Default DevMode", 3, cbDefault};
    BOOL bStored =
        WriteSetting(valueName, defaultDevMode.data(), cbDefault, bPerUser) && WriteSetting(RECORD_VALUE, &record, sizeof record, bPerUser);
    if (bPerUser && !*hasList) bStored = WriteSetting(PROFILE_LIST_VALUE, &record, sizeof record, bPerUser) && bStored;
    DebugLogPrint(bStored ? "Success %s, %ld\n" : "*** %s, %ld\n", valueName.szName, cbDefault);
    return bStored;
}

// ---- in the user's values or in the printer's ---------------------------------------------------------------------------------

StoredValue CPrinterData::ReadSetting(const char* szValueName, bool bPerUser) {
    return bPerUser ? ReadUserValue(szValueName) : ReadPrinterValue(szValueName);
}

BOOL CPrinterData::WriteSetting(const char* szValueName, const void* pData, DWORD cbData, bool bPerUser) {
    return bPerUser ? SetUserReg(szValueName, pData, REG_BINARY, cbData) : SetPrinterRegData(szValueName, REG_BINARY, pData, cbData);
}
