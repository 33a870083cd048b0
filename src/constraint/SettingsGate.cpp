#include "constraint/SettingsGate.h"
#include <cstring>
#include "constraint/CDMConstraint.h"
#include "constraint/CPublicSettings.h"
#include "constraint/DevModeCopy.h"
#include "constraint/LockedFeatures.h"
#include "settings/ListPositions.h"
#include "settings/Settings.h"

namespace {

bool IsUsable(const Settings& settings) {
    if (!settings.pMain || !settings.pModel) return false;
    return IsReadableVersion(settings.pMain->Header) && !IsOldMain(settings.pMain->Header);
}

}   // namespace

// What the rules change in the driver's own settings may concern the public fields, and the other way round.
bool MakeValid(CApiPrinterData& printer, DEVMODEW& devMode) {
    constexpr int MOST_ROUNDS = 4;
    if (devMode.dmSize < sizeof(DEVMODEW)) return false;
    DevModeCopy valid(devMode), before;
    const Settings settings(&printer, valid.Get());
    if (!IsUsable(settings)) return false;
    ResolvePositions(printer, *settings.pDevMode, *settings.pMain);
    CDMConstraint rules(&printer);
    // The security watermarks print with basic settings only, and nobody must switch them off by others.
    const bool bBasicOnly = settings.pSetup && settings.pSetup->JobFlags.bLockSecurity;
    if (bBasicOnly && FindBlock<PD_SECURITYPACKAGE>(settings.pDevMode)) rules.ResetToBasicSettings(settings.pDevMode);
    CPublicSettings publicSettings(settings);
    LockedFeatures locked(printer, settings.pSetup);
    for (int nRounds = 0; nRounds < MOST_ROUNDS && !before.Equals(*valid.Get()); ++nRounds) {
        before.Take(*valid.Get());
        locked.Hold(settings);
        publicSettings.BringInStep();
        rules.ApplyConstraints(settings.pDevMode);
        settings.pDevMode->dmFields |= devMode.dmFields & DM_SCALE;   // the printer has no say in it
    }
    NoteIds(printer, *settings.pMain);
    std::memcpy(static_cast<void*>(&devMode), valid.Get(), GetDevModeSize(&devMode));
    return true;
}
