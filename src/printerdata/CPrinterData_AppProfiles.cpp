// Settings that a user bound to a program.
#include <algorithm>
#include <cstring>
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "printerdata/CPrinterData.h"
#include "settings/ListPositions.h"

namespace {

// Older watermark blocks counted one of their settings the other way round.
void TurnOldWatermarkSetting(DEVMODEW* pDevMode) {
    constexpr WORD FIRST_CURRENT_ORDER = 307;
    constexpr DWORD LAST_SETTING = 3;
    auto* pWatermark = reinterpret_cast<PD_WATERMARK*>(PrivateBlockChain(pDevMode).Find(PD_ID_WATERMARK, 0));
    if (!pWatermark || pWatermark->Header.dwSize < offsetof(PD_WATERMARK, wszText)) return;   // they were shorter, too
    if (pWatermark->Header.wVersion >= FIRST_CURRENT_ORDER || pWatermark->dwSetting152 > LAST_SETTING) return;
    pWatermark->dwSetting152 = LAST_SETTING - pWatermark->dwSetting152;
    pWatermark->Header.wVersion = PD_VERSION;
}

void SwitchOffWhatPdfLacks(DEVMODEW* pDevMode) {
    if (auto* pProEpi = FindBlock<PD_PROEPI>(pDevMode)) pProEpi->dwEnable = 0;
    if (auto* pSecure = FindBlock<PD_SECUREWATERMARK>(pDevMode)) pSecure->bOn = 0;
    if (auto* pPackage = FindBlock<PD_SECURITYPACKAGE>(pDevMode)) pPackage->bOn = 0;
}

}   // namespace

// ---- finding ------------------------------------------------------------------------------------------------------------

BOOL CPrinterData::UsesPerUserProfiles() {
    const PD_MAIN* pMain = GetMainPrivateData();
    return pMain && pMain->bProfilesPerUser;
}

bool CPrinterData::AreAppProfilesPerUser() {
    const bool bLocked = m_pPrinterSetup && m_pPrinterSetup->JobFlags.bLockAssociateProfile;
    return IsThisClient() && !bLocked && UsesPerUserProfiles();
}

BOOL CPrinterData::FindAppProfile(const char* szProcessPath) {
    if (!szProcessPath) return FALSE;
    const bool bPerUser = AreAppProfilesPerUser();
    const std::optional<DWORD> count = ReadSetting("QzProfileAppCount", bPerUser).Get<DWORD>();
    if (count == 0) return FALSE;
    const std::optional<Bytes> data = count ? ReadSetting("QzProfileAppData", bPerUser).Take() : std::nullopt;
    m_bDevModeUnread |= !data;   // this program may have a profile
    if (!data) return FALSE;
    const std::span records(reinterpret_cast<const APP_PROFILE_RECORD*>(data->data()),
                            std::min<SIZE_T>(*count, data->size() / sizeof(APP_PROFILE_RECORD)));
    const std::u16string processPath = WidenText(szProcessPath);   // 8-bit text has no letter case of its own in every language
    const auto record = std::ranges::find_if(records, [&](const APP_PROFILE_RECORD& candidate) {
        char szAppName[sizeof candidate.szAppName + 1] = {};   // the stored text may lack its end
        std::memcpy(szAppName, candidate.szAppName, sizeof candidate.szAppName);
        std::u16string appName = WidenText(szAppName);
        return processPath.find(_wcslwr(appName.data())) != processPath.npos;
    });
    if (record == records.end()) return FALSE;
    if (m_pPrinterSetup && m_pPrinterSetup->ProfileFlags.bHideFactoryProfile && record->dwProfile == 0) return FALSE;

    m_dwAppProfile = record->dwProfile;
    std::memcpy(m_szAppProfileName, record->szProfileName, sizeof m_szAppProfileName - 1);
    if (m_pPrinterSetup) m_pPrinterSetup->JobFlags.bAppProfileActive = record->dwFlags & 1;
    return TRUE;
}

// ---- loading ------------------------------------------------------------------------------------------------------------

BOOL CPrinterData::LoadDevModeFromProfileReg(const char* szValueName) {
    std::optional<Bytes> stored = ReadSetting(szValueName, AreAppProfilesPerUser()).Take();
    m_bDevModeUnread |= !stored;
    if (!stored || stored->size() < sizeof(DEVMODEW)) return FALSE;
    if (GetDevModeSize(reinterpret_cast<DEVMODEW*>(stored->data())) > stored->size()) return FALSE;
    TurnOldWatermarkSetting(reinterpret_cast<DEVMODEW*>(stored->data()));
    Bytes profile = ConvertStoredDevMode(*std::move(stored));
    if (profile.empty()) return FALSE;
    auto* pProfile = reinterpret_cast<DEVMODEW*>(profile.data());
    PD_MAIN* pMain = GetMainPrivateDataFromDevMode(pProfile);
    if (pMain) ResolvePositions(*this, *pProfile, *pMain);
    RestorePlugInsProfile(pProfile);
    if (const PD_MAIN* pFormer = GetMainPrivateData(); pMain && pFormer)
        std::memcpy(pMain->abKept2148, pFormer->abKept2148, sizeof pMain->abKept2148);
    return TakeDevMode(profile);
}

void CPrinterData::RestorePlugInsProfile(DEVMODEW* pDevMode) {
    PD_MAIN* pMain = GetMainPrivateDataFromDevMode(pDevMode);
    if (!pMain) return;
    const PRINTER_SETUP* pSetup = ViewPrinterSetup();
    if (pSetup && pSetup->bPdlID == PDL_PDF) SwitchOffWhatPdfLacks(pDevMode);
    std::memcpy(pMain->szProfileName, m_szAppProfileName, sizeof pMain->szProfileName);
    const bool bTwoSided = pMain->DuplexFlags.bDuplex || pMain->DuplexFlags.bManualDuplex;
    if (m_dwAppProfile && !bTwoSided && pMain->Duplex.wDuplex != DMDUP_SIMPLEX) pDevMode->dmDuplex = DMDUP_SIMPLEX;
}
