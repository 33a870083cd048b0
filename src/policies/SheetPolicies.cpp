#include "policies/SheetPolicies.h"
#include <algorithm>
#include "constraint/SettingsGate.h"
#include "policies/GroupPolicies.h"
#include "policies/PolicyClient.h"
#include "printerdata/RecordChanges.h"
#include "settings/DriverNotes.h"

namespace policies {
namespace {

DEVMODEW* DevModeOf(std::vector<BYTE>& bytes) { return bytes.empty() ? nullptr : reinterpret_cast<DEVMODEW*>(bytes.data()); }

}   // namespace

bool SheetPolicies::LayOver(CPrinterData& printer) {
    DEVMODEW* const pDevMode = printer.GetDevModeW();
    const PRINTER_SETUP* const pSetup = printer.ViewPrinterSetup();
    m_chosen = CopyDevMode(pDevMode);
    if (!pSetup || !IsPolicyManagerUsed(*pSetup)) {
        ApplyGroupPolicies(printer, pDevMode, Occasion::Preferences);
    } else {
        if (!LoadQvpmClient(printer, pDevMode)) return false;
        if (const auto* pMain = FindBlock<PD_MAIN>(pDevMode)) KeepConfirmed(printer, *pMain);
    }
    m_forced = CopyDevMode(pDevMode);
    ForgetDriverNotes(printer, DevModeOf(m_forced));
    return true;
}

// The server has every job's user confirm what it changes, so what he has seen here stays. Only the print size is decided anew for each
// document.
void SheetPolicies::KeepConfirmed(CPrinterData& printer, const PD_MAIN& forced) {
    DEVMODEW* const pDevMode = DevModeOf(m_chosen);
    auto* const pMain = FindBlock<PD_MAIN>(pDevMode);
    if (!pMain) return;
    pMain->Qvpm = forced.Qvpm;
    pMain->Qvpm.Force.bForcePrintSize = 0;
    printer.SetPolicies(pDevMode);
    MakeValid(printer, *pDevMode);
    ForgetDriverNotes(printer, pDevMode);
}

void SheetPolicies::TakeOff(CPrinterData& printer) const {
    DEVMODEW* const pDevMode = printer.GetDevModeW();
    std::vector<BYTE> settings = m_chosen, forced = m_forced;
    if (!pDevMode || forced.empty() || settings.size() != GetDevModeSize(pDevMode)) return;
    CarryChanges(printer, *DevModeOf(forced), *pDevMode, *DevModeOf(settings));
    std::ranges::copy(settings, reinterpret_cast<BYTE*>(pDevMode));
}

}   // namespace policies
