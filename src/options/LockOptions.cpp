// Passwords and locks of the settings.
#include "modeldata/ModelTests.h"
#include "options/CDriverControl.h"
#include "options/FeatureLocks.h"
#include "options/SettingsPassword.h"
#include "settings/ColorRules.h"

namespace {

// ---- features: locked while both marks are set ---------------------------------------------------------------------------------
#define FEATURE_LOCK(lock, job)                                                                                                        \
    SettingField {                                                                                                                     \
        HasSetup, [](const Settings& settings) -> double { return settings.pSetup->LockFlags.lock && settings.pSetup->JobFlags.job; }, \
            [](const Settings& settings, double value) {                                                                               \
                settings.pSetupToChange->LockFlags.lock = settings.pSetupToChange->JobFlags.job = value != 0;                          \
            }                                                                                                                          \
    }
constexpr SettingField MONO = FEATURE_LOCK(bMono, bColorRestricted), TONERLITE = FEATURE_LOCK(bTonerlite, bLockTonerlite),
                       DUPLEX = FEATURE_LOCK(bDuplex, bLockDuplex), NUP = FEATURE_LOCK(bNup, bLockNup),
                       PROFILES = FEATURE_LOCK(bAssociateProfile, bLockAssociateProfile), JOB_TAB = FEATURE_LOCK(bJobTab, bLockJobTab),
                       SECURITY = FEATURE_LOCK(bSecurity, bLockSecurity), WATERMARK = FEATURE_LOCK(bWatermark, bLockWatermark);

constexpr struct {
    LockedFeature eFeature;
    SettingField field;
} FEATURES[] = {{LOCK_MONO, MONO},         {LOCK_TONERLITE, TONERLITE}, {LOCK_DUPLEX, DUPLEX},    {LOCK_NUP, NUP},
                {LOCK_PROFILES, PROFILES}, {LOCK_JOB_TAB, JOB_TAB},     {LOCK_SECURITY, SECURITY}};

OptionResult SetLockSecuritySettings(const OptionCall& call, DWORD dwFeatures) {
    for (const auto& [eFeature, field] : FEATURES) field.set(call.settings, (dwFeatures & eFeature) != 0);
    return DONE;
}
OptionResult GetLockSecuritySettings(const OptionCall& call, DWORD& dwFeatures) {
    dwFeatures = GetLockedFeatures(call.setup);
    return DONE;
}

// ---- no colour in the user interface --------------------------------------------------------------------------------------------
OptionResult SetMonoUILockdown(const OptionCall& call, DWORD dwOn) {
    if (!IsColorOffered(call.settings)) return REFUSED_SILENTLY;
    call.setup.JobFlags.bColorRestricted = dwOn != 0;
    return DONE;
}
OptionResult GetMonoUILockdown(const OptionCall& call, DWORD& dwOn) {
    dwOn = IsColorOffered(call.settings) && call.setup.JobFlags.bColorRestricted;
    return DONE;
}

// ---- passwords: given once, the text becomes the password; given again, it removes it ------------------------------------------------
OptionResult SetAdminPassword(const OptionCall& call, const char* szText) {
    SettingsPassword password = SettingsPassword::Administrator(call.control.GetStaged());
    if (!password.Fits(szText)) return OPTERR_ARGUMENT;
    if (!password.CanBeRead()) return OPTERR_READ;
    if (!password.IsSet()) return password.Set(szText).empty() ? OPTERR_WRITE : OPTERR_NONE;
    if (!password.Is(szText)) return Answer(FALSE);
    password.Remove();
    return DONE;
}
OptionResult CheckAdminPassword(const OptionCall& call, const char* szText) {
    return Answer(SettingsPassword::Administrator(call.control.GetStaged()).Is(szText));
}
OptionResult TempUnlockAdminSettings(const OptionCall& call, const char* szText) {
    const SettingsPassword password = SettingsPassword::Administrator(call.control.GetStaged());
    if (!password.IsSet()) return DONE;
    if (password.Is(szText)) call.control.UnlockAdminSettings();
    return Answer(call.control.AreAdminSettingsUnlocked());
}

OptionResult SetGuiLockPassword(const OptionCall& call, const char* szText) {
    SettingsPassword password = SettingsPassword::GuiLock(call.control.GetStaged());
    if (!password.Fits(szText)) return OPTERR_ARGUMENT;
    if (!password.CanBeRead()) return OPTERR_READ;
    auto& copy = call.setup.szGuiLockPassword;
    if (password.IsSet()) {
        if (!password.Is(szText)) return Answer(FALSE);
        password.Remove();
        std::memset(copy, 0, sizeof copy);
        return DONE;
    }
    const std::vector<BYTE> image = password.Set(szText);
    if (image.empty()) return OPTERR_WRITE;
    std::memcpy(copy, image.data(), sizeof copy);
    call.setup.JobFlags.bGuiPasswordChecked = 1;
    return DONE;
}
OptionResult CheckGuiLockPassword(const OptionCall& call, const char* szText) {
    return Answer(SettingsPassword::GuiLock(call.control.GetStaged()).Is(szText));
}
OptionResult TempUnlockGUILock(const OptionCall& call, const char* szText) {
    const SettingsPassword password = SettingsPassword::GuiLock(call.control.GetStaged());
    return Answer(!password.IsSet() || password.Is(szText));
}

constexpr OptionRow LockOption(DWORD dwID, const char* szName, SettingField field) {
    return FlagOption(dwID, szName, field).Guarded(GUARD_BOTH);
}

constexpr OptionRow OPTIONS[] = {
    OwnOption<SetMonoUILockdown, GetMonoUILockdown>(3104, "MonoUILockdown", OptionForm::Flag).Guarded(GUARD_BOTH),
    OwnOption<SetAdminPassword, CheckAdminPassword>(3105, "AdminPassword", OptionForm::Text)
        .Guarded(GUARD_WRITE)
        .Named("SetAdminPassword", "CheckAdminPassword"),
    OwnOption<SetLockSecuritySettings, GetLockSecuritySettings>(3107, "LockSecuritySettings", OptionForm::Number).Guarded(GUARD_BOTH),
    OwnOption<SetGuiLockPassword, CheckGuiLockPassword>(3114, "GuiLockPassword", OptionForm::Text)
        .Guarded(GUARD_BOTH)
        .Named("SetGuiLockPassword", "CheckGuiLockPassword"),
    LockOption(3121, "LockSecuritySettings_BlackNWhite", MONO),
    LockOption(3122, "LockSecuritySettings_Tonerlite", TONERLITE),
    LockOption(3123, "LockSecuritySettings_Duplex", DUPLEX),
    LockOption(3124, "LockSecuritySettings_NUP", NUP),
    LockOption(3125, "LockSecuritySettings_AssociateProfile", PROFILES),
    LockOption(3126, "LockSecuritySettings_JobTab", JOB_TAB),
    LockOption(3127, "LockSecuritySettings_Security", SECURITY),
    OwnOption<TempUnlockAdminSettings, nullptr>(3131, "TempUnlockAdminSettings", OptionForm::Text)
        .Named("TempUnlockAdminSettings", nullptr),
    OwnOption<TempUnlockGUILock, nullptr>(3132, "TempUnlockGUILock", OptionForm::Text)
        .Named("TempUnlockGUILock", nullptr)
        .WithoutValue(OPTERR_NOT_READY),
    LockOption(3140, "LockSecuritySettings_Watermark", WATERMARK),
};

}   // namespace

DWORD GetLockedFeatures(const PRINTER_SETUP& setup) {
    Settings settings(nullptr, nullptr);
    settings.pSetup = &setup;
    DWORD dwFeatures = LOCK_NONE;
    for (const auto& [eFeature, field] : FEATURES)
        if (field.get(settings)) dwFeatures |= eFeature;
    return dwFeatures;
}

std::span<const OptionRow> GetLockOptions() { return OPTIONS; }
