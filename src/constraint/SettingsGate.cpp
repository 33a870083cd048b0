#include "constraint/SettingsGate.h"
#include <cstring>
#include "constraint/CDMConstraint.h"
#include "constraint/CPublicSettings.h"
#include "constraint/LockedFeatures.h"
#include "settings/ListPositions.h"
#include "settings/Settings.h"

namespace {

bool IsUsable(const Settings& settings) {
    if (!settings.pMain || !settings.pModel || settings.pDevMode->dmSize < sizeof(DEVMODEW)) return false;
    return IsReadableVersion(settings.pMain->Header) && !IsOldMain(settings.pMain->Header);
}

}   // namespace

// What the rules change in the driver's own settings may concern the public fields, and the other way round.
bool MakeValid(CApiPrinterData& printer, DEVMODEW& devMode) {
    constexpr int MOST_ROUNDS = 4;
    std::vector<BYTE> valid = CopyDevMode(&devMode), before;
    const Settings settings(&printer, reinterpret_cast<DEVMODEW*>(valid.data()));
    if (!IsUsable(settings)) return false;
    ResolvePositions(printer, *settings.pDevMode, *settings.pMain);
    CDMConstraint rules(&printer);
    // The security watermarks print with basic settings only, and nobody must switch them off by others.
    const bool bBasicOnly = settings.pSetup && settings.pSetup->JobFlags.bLockSecurity;
    if (bBasicOnly && FindBlock<PD_SECURITYPACKAGE>(settings.pDevMode)) rules.ResetToBasicSettings(settings.pDevMode);
    CPublicSettings publicSettings(settings);
    LockedFeatures locked(printer, settings.pSetup);
    for (int nRounds = 0; nRounds < MOST_ROUNDS && before != valid; ++nRounds) {
        before = valid;
        locked.Hold(settings);
        publicSettings.BringInStep();
        rules.ApplyConstraints(settings.pDevMode);
        settings.pDevMode->dmFields |= devMode.dmFields & DM_SCALE;   // the printer has no say in it
    }
    NoteIds(printer, *settings.pMain);
    std::memcpy(&devMode, valid.data(), valid.size());
    return true;
}
