// What a settings object knows of its printer is loaded in one order, by the first question for any of it:
//   1. the model's description
//   2. the setup that is stored with the printer
//   3. the device mode: of the program's profile, else the user's default, else the printer's
//   4. what the user has set in place of the setup; the device mode brings some of it
//   5. the registered modules look the device mode over
// Then what has changed is stored, and from there on the getters only answer.
//
// One circle stays. Only modules can convert a device mode of another layout and fill a new one, so they are called in step 3,
// too, and ask for the settings from their hooks. They get what there is by then: the setup as it is stored, and the device
// mode they are called for.
#include <cstring>
#include <utility>
#include "common/DebugLog.h"
#include "common/HostInfo.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/DefaultSetup.h"
#include "printerdata/OwnLogin.h"
#include "printerdata/PrinterLanguages.h"
#include "printerdata/ProfileValues.h"
#include "settings/DriverNotes.h"
#include "settings/ListPositions.h"

namespace {

DEVMODEW* AsDevMode(std::vector<BYTE>& bytes) { return reinterpret_cast<DEVMODEW*>(bytes.data()); }

// As far as this driver knows it: one that a newer driver stored has more behind it.
std::optional<MadeSetup> ReadCurrent(const std::vector<BYTE>& stored) {
    if (!IsCurrentSetup(stored) || reinterpret_cast<const PRINTER_SETUP*>(stored.data())->dwSize < sizeof(PRINTER_SETUP)) return {};
    std::optional<MadeSetup> made(std::in_place);
    made->bWhole = true;
    std::memcpy(&made->setup, stored.data(), sizeof made->setup);
    made->setup.dwSize = sizeof made->setup;
    made->setup.dwVersion = PRINTER_SETUP_VERSION;
    return made;
}

}   // namespace

DEVMODEW* CPrinterData::LoadSettings() try {
    if (m_bLoadingSettings) return nullptr;
    EnsureUpToDate();
    bool bUsable = true;
    StoredSetup setup = StoredSetup::NONE;
    {
        const struct Loading {
            explicit Loading(bool& bLoading) : m_bLoading(bLoading) { m_bLoading = true; }
            ~Loading() { m_bLoading = false; }
            bool& m_bLoading;
        } loading(m_bLoadingSettings);
        GetModelHeader();
        if (!m_pPrinterSetup) setup = LoadPrinterSetup();
        if (!m_pPrinterSetup && m_bSetupUnread) return nullptr;   // the next question loads all of it: the rest goes by the setup
        if (m_pPrinterSetup) ResolveSetup(*this, *m_pPrinterSetup);
        const bool bNewDevMode = !m_pDevmode && m_abDevModeA.empty();
        if (bNewDevMode) bUsable = LoadDevMode();
        if (setup == StoredSetup::CURRENT || setup == StoredSetup::OLD) TakeUserSettings();
        if (bNewDevMode && bUsable) bUsable = VerifyDevMode();
        if (!bUsable) bUsable = CreateDefaultDevMode();
    }
    if (setup != StoredSetup::NONE) KeepLoadedSetup(setup);
    return bUsable ? m_pDevmode : nullptr;
} catch (...) {
    DebugLogPrint(" *** LoadSettings() Caught any exception! \n");
    return nullptr;
}

bool CPrinterData::IsReadWhole() const { return !m_bReadFailed && !HasUnreadSettings() && !(m_pModuleMgr && m_pModuleMgr->HasUnread()); }

// ---- the setup ------------------------------------------------------------------------------------------------------------

CPrinterData::StoredSetup CPrinterData::LoadPrinterSetup() {
    const CTraceScope trace("CPrinterData::GetPrinterSetup() - actual getting of PRINTER_SETUP from registry");
    const std::optional<DWORD> size = GetStoredSetupSize();
    m_bSetupUnread = !size;
    if (size == 0) {
        if (!CreateFirstSetup()) return StoredSetup::NONE;
        // A user who can't store it gets it anew each time: what he has set lies over it as over a stored one.
        return IsThisClient() ? StoredSetup::CURRENT : StoredSetup::FIRST;
    }
    const std::optional<Bytes> stored = size ? ReadStoredSetup() : std::nullopt;
    m_bSetupUnread = !stored;
    if (!stored) return StoredSetup::NONE;
    std::optional<MadeSetup> made = ReadCurrent(*stored);
    const bool bCurrent = made.has_value();
    if (!bCurrent) made = UpgradeSetup(*stored);
    if (!made) return StoredSetup::NONE;
    UsePrinterSetup(made->setup);
    m_bSetupUnread = !made->bWhole;
    return bCurrent ? StoredSetup::CURRENT : StoredSetup::OLD;
}

BOOL CPrinterData::CreateFirstSetup() {
    DebugLogPrint("CPrinterData::GetPrinterSetup() - not in registry yet!\n");
    const bool bRenderingConnection = static_cast<LONG>(GetRenderingMode()) > 0;
    if (bRenderingConnection) return FALSE;   // the printer that it belongs to has one
    // The default names a registered printer language. A failure that passes may have left out the model's own: then they are
    // registered once more.
    const auto hasNoLanguages = [this] {
        const auto languages = PrinterLanguages::Read(GetModuleMgr());
        return languages && languages->IsEmpty();
    };
    if (!IsThisClient() && GetModuleMgr() && hasNoLanguages() && !InstallStdModules()) InstallStdModules();
    if (!CreateDefaultSetup()) {
        DebugLogPrint(" *** CPrinterData::GetPrinterSetup(): Error - Could not create the default printer setup!\n");
        return FALSE;
    }
    LockByGuiPassword(*m_pPrinterSetup);
    ResolveSetup(*this, *m_pPrinterSetup);
    SavePrinterSetup();
    return TRUE;
}

std::optional<PRINTER_SETUP> CPrinterData::ReadSetupNow() {
    const std::optional<Bytes> stored = ReadStoredSetup();
    if (!stored) return {};
    std::optional<MadeSetup> made = ReadCurrent(*stored);
    if (!made) made = UpgradeSetup(*stored);
    if (!made || !made->bWhole) return {};
    ResolveSetup(*this, made->setup);
    return made->setup;
}

void CPrinterData::KeepLoadedSetup(StoredSetup setup) {
    const bool bFirst = setup == StoredSetup::FIRST;
    if (bFirst)
        SavePrinterSetupPDLToPrivateData();   // there was no device mode yet when it was stored
    else if (LockByGuiPassword(*m_pPrinterSetup) || setup == StoredSetup::OLD)
        SavePrinterSetup();
    m_pSavedPrinterSetup = std::make_unique<PRINTER_SETUP>(*m_pPrinterSetup);
}

void CPrinterData::TakeUserSettings() {
    m_bUserSettingsUnread = false;
    if (IsPrinterWideSettings()) return;
    const auto read = [this](const char* szValueName) {
        StoredValue value = ReadUserValue(szValueName);
        m_bUserSettingsUnread |= value.IsUnreadable();
        return value;
    };
    const auto isSet = [](const PD_PDLSETTING* pSetting) { return pSetting && pSetting->bPdlEntry; };
    const bool bClient = IsThisClient();
    const StoredValue changed = bClient ? read("IsUserSetChange") : StoredValue::Absent();
    if (changed.IsPresent()) {
        const DWORD dwLanguageID = read("UserLangID").Get<DWORD>().value_or(0);
        LayOverPrinterSetup([&](PRINTER_SETUP& setup) {
            setup.bLanguageOverride = changed.Get<DWORD>().value_or(0) != 0;
            setup.dwLanguageID = dwLanguageID;
        });
    }

    const auto* pOfDevMode = AsWholeBlock<PD_PDLSETTING>(GetPrivateBlock(PD_ID_PDLSETTING, 0));
    if (isSet(pOfDevMode)) OverwritePrinterSetupPDL(pOfDevMode);
    const auto ofUser = read("PdlSetting").Get<PD_PDLSETTING>();
    if (ofUser && isSet(&*ofUser)) OverwritePrinterSetupPDL(&*ofUser);

    if (bClient) m_bUserSettingsUnread |= !LayOwnLoginOver(*this);
    const StoredValue userName = bClient || HasServerName() ? read("UserName") : StoredValue::Absent();
    if (userName.IsPresent()) {
        const std::u16string name = userName.GetText().value_or(u"");
        LayOverPrinterSetup([&](PRINTER_SETUP& setup) {
            std::memset(setup.szUserName, 0, sizeof setup.szUserName);
            CopyStringAW(setup.szUserName, sizeof setup.szUserName, name.c_str(), FALSE);
        });
    }
}

// ---- the device mode --------------------------------------------------------------------------------------------------------

BOOL CPrinterData::LoadDevMode() {
    m_bDevModeUnread = !EnsurePrinterHandle() || !GetModelHeader();
    if (m_bDevModeUnread) return FALSE;
    // Whose profiles count is written in the main block, so there is a device mode before they are looked up.
    const BOOL bStored = LoadStoredDevMode();
    if (!bStored && !CreateDefaultDevMode()) return FALSE;
    return (!IsPrinterWideSettings() && LoadAppProfileDevMode()) || bStored;
}

BOOL CPrinterData::VerifyDevMode() { return IsPrivateDataUsable() || FixDevmode(); }

BOOL CPrinterData::LoadStoredDevMode() {
    const auto read = [this](DWORD dwLevel) {
        const std::optional<Bytes> devMode = ReadDefaultDevMode(dwLevel);
        m_bDevModeUnread |= !devMode;
        return devMode.value_or(Bytes());
    };
    m_bDevModeUnread = false;
    Bytes stored = IsPrinterWideSettings() ? Bytes() : read(USER_DEFAULT_LEVEL);
    const bool bOfUser = !stored.empty();
    if (!bOfUser) stored = read(PRINTER_DEFAULT_LEVEL);
    if (stored.empty()) {
        DebugLogPrint("CPrinterData::LoadDevMode(): Error! Could get PRINTER_INFO_2, but PRINTER_INFO_2->pDevMode is NULL!\n");
        return FALSE;
    }
    ForgetDriverNotes(*this, AsDevMode(stored));
    const bool bAdjusted = IsUniversalDriver() && IsTrueTypeOptionAdjusted(AsDevMode(stored));
    // A shorter main block is completed now: it tells whose profiles count.
    const PD_HEADER* const pMain = PrivateBlockChain(AsDevMode(stored)).Find(PD_ID_MAIN, 0);
    const bool bShortMain = pMain && pMain->dwSize < sizeof(PD_MAIN);
    m_bUsesOldSettings = !bOfUser && pMain && pMain->wVersion < PD_VERSION;
    if (HasCurrentSizes(AsDevMode(stored)) && !bShortMain) {
        if (!ReplaceDevMode(stored)) return FALSE;
    } else {
        DebugLogPrint("CPrinterData::LoadDevMode() - not same size; need to process DEVMODE!\n");
        if (!ConvertIntoDefaultDevMode(stored)) {
            DebugLogPrint("CPrinterData::LoadDevMode() - ZqCDMConvertDevMode failed!\n");
            return FALSE;
        }
    }
    if (bAdjusted) SetTrueTypeOptionAdjusted(m_pDevmode);
    AdjustTrueTypeOption(m_pDevmode);
    return TRUE;
}

BOOL CPrinterData::LoadAppProfileDevMode() {
    PRINTER_SETUP* pSetup = GetSetupToChange();
    if (!pSetup) return FALSE;
    pSetup->JobFlags.bDevModeLoaded = 1;
    pSetup->JobFlags.bAppProfileActive = 0;
    if (!pSetup->JobFlags.bAssociateProfile ||
        IsProgramAmong(m_szAppPath, {u"explorer.exe", u"printui.exe", u"mmc.exe", u"windowsphotogallery.exe"}))
        return FALSE;

    char szAppPath[MAX_PATH];
    if (!FindAppProfile(CopyStringAW(szAppPath, std::size(szAppPath), m_szAppPath, FALSE))) return FALSE;
    if (!LoadDevModeFromProfileReg(ProfileValueName(m_dwAppProfile))) {
        pSetup->JobFlags.bAppProfileActive = 0;
        return FALSE;
    }
    m_bAppProfileDevMode = TRUE;
    MoveMainPrivateBlockFirst(m_pDevmode);
    AdjustTrueTypeOption(m_pDevmode);
    AdjustUniversalTrueTypeOption(m_pDevmode);
    return TRUE;
}
