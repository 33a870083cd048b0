#include "constraint/SettingsGate.h"
#include "constraint/CDMConstraint.h"
#include "constraint/CPublicSettings.h"
#include "constraint/LockedFeatures.h"
#include "settings/ListPositions.h"
#include "settings/Settings.h"

namespace {

bool IsUsable(const Settings& settings) {
    if (!settings.pMain || !settings.pModel) return false;
    return IsReadableVersion(settings.pMain->Header) && !IsOldMain(settings.pMain->Header);
}

}   // namespace

// The security watermarks print with basic settings only, and nobody must switch them off by others.
bool IsQualityLocked(const Settings& settings) {
    return settings.pSetup && settings.pSetup->JobFlags.bLockSecurity && FindBlock<PD_SECURITYPACKAGE>(settings.pDevMode);
}

// What the rules change in the driver's own settings may concern the public fields, and the other way round.
bool MakeValid(CApiPrinterData& printer, DEVMODEW& devMode) {
    constexpr int MOST_ROUNDS = 2;   // a print size that can't be had is replaced anew in each
    if (devMode.dmSize < sizeof(DEVMODEW)) return false;
    const Settings settings(&printer, &devMode);
    if (!IsUsable(settings)) return false;
    ResolvePositions(printer, *settings.pDevMode, *settings.pMain);
    CDMConstraint rules(&printer);
    if (IsQualityLocked(settings)) rules.ResetToBasicSettings(settings);
    CPublicSettings publicSettings(settings);
    LockedFeatures locked(printer, settings.pSetup);
    for (int nRounds = 0; nRounds < MOST_ROUNDS; ++nRounds) {
        locked.Hold(settings);
        publicSettings.BringInStep();
        if (rules.ApplyConstraints(settings) != 0) break;
    }
    NoteIds(printer, *settings.pMain);
    return true;
}
