#include "policies/SheetPolicies.h"
#include <algorithm>
#include "constraint/SettingsGate.h"
#include "policies/GroupPolicies.h"
#include "policies/PolicyClient.h"
#include "printerdata/RecordChanges.h"
#include "settings/DriverNotes.h"

namespace policies {
namespace {

DEVMODEW* DevModeOf(SecretData& bytes) { return bytes.empty() ? nullptr : reinterpret_cast<DEVMODEW*>(bytes.data()); }

// While it is open, the sheet leaves it to the gate to force what policies ask for.
void Force(CPrinterData& printer, const QVPM_AREA& forced, DEVMODEW& devMode) {
    if (auto* const pMain = FindBlock<PD_MAIN>(&devMode)) pMain->Qvpm = forced;
    MakeValid(printer, devMode);
    ForgetDriverNotes(printer, &devMode);
}

// Who has chosen the edge at which sheets are turned has chosen both sides, whatever is forced.
void KeepChosenEdge(DEVMODEW* pDevMode, DEVMODEW* pFormer) {
    const auto* const pMain = FindBlock<PD_MAIN>(pDevMode);
    auto* const pFormerMain = FindBlock<PD_MAIN>(pFormer);
    if (!pMain || !pFormerMain || pMain->Duplex.wDuplex == pFormerMain->Duplex.wDuplex) return;
    pFormer->dmDuplex = pDevMode->dmDuplex;
    pFormerMain->DuplexFlags = pMain->DuplexFlags;
}

struct Difference {
    SIZE_T nFirst, nEnd;
};
Difference FindDifference(const SecretData& one, const SecretData& other, SIZE_T nFrom) {
    const auto isSame = [&](SIZE_T n) { return one[n] == other[n]; };
    while (nFrom < one.size() && isSame(nFrom)) ++nFrom;
    SIZE_T nEnd = nFrom;
    while (nEnd < one.size() && !isSame(nEnd)) ++nEnd;
    return {nFrom, nEnd};
}

// With what was chosen together.
SecretData PutBack(CPrinterData& printer, Difference difference, SecretData former, SecretData settings) {
    SecretData changed = former;
    std::copy(settings.begin() + difference.nFirst, settings.begin() + difference.nEnd, changed.begin() + difference.nFirst);
    CarryChanges(printer, *DevModeOf(changed), *DevModeOf(former), *DevModeOf(settings));
    return settings;
}

// A policy may force more once something else was chosen, as other paper. That is nobody's choice: each change is put back if the sheet
// would show the same without it.
void LeaveOutForced(CPrinterData& printer, const QVPM_AREA& forced, SecretData former, SecretData& settings) {
    KeepChosenEdge(DevModeOf(settings), DevModeOf(former));
    const auto show = [&](SecretData copy) {
        Force(printer, forced, *DevModeOf(copy));
        return copy;
    };
    const SecretData shown = show(settings);
    bool bLeftOut = true;
    while (bLeftOut) {   // some only go after others
        bLeftOut = false;
        for (Difference next = FindDifference(settings, former, 0); next.nFirst < settings.size();
             next = FindDifference(settings, former, next.nEnd)) {
            const SecretData without = PutBack(printer, next, former, settings);
            if (without == settings || show(without) != shown) continue;
            settings = without;
            bLeftOut = true;
        }
    }
}

}   // namespace

bool SheetPolicies::LayOver(CPrinterData& printer) {
    DEVMODEW* const pDevMode = printer.GetDevModeW();
    const PRINTER_SETUP* const pSetup = printer.ViewPrinterSetup();
    m_chosen = TakeSecret(CopyDevMode(pDevMode));
    m_bConfirmed = pSetup && IsPolicyManagerUsed(*pSetup);
    if (!m_bConfirmed) {
        ApplyGroupPolicies(printer, pDevMode, Occasion::Preferences);
    } else {
        if (!LoadQvpmClient(printer, pDevMode)) return false;
        if (const auto* pMain = FindBlock<PD_MAIN>(pDevMode)) KeepConfirmed(printer, pMain->Qvpm);
    }
    NoteForced(printer);
    printer.TellWhenProfileIsPutIn([this, &printer] { LayOverProfile(printer); });
    return true;
}

void SheetPolicies::NoteForced(CPrinterData& printer) {
    m_forced = TakeSecret(CopyDevMode(printer.GetDevModeW()));
    ForgetDriverNotes(printer, DevModeOf(m_forced));
}

// Whoever puts one into the open sheet has chosen all of it. What is forced stands there already.
void SheetPolicies::LayOverProfile(CPrinterData& printer) {
    DEVMODEW* const pDevMode = printer.GetDevModeW();
    const auto* const pMain = FindBlock<PD_MAIN>(pDevMode);
    if (!pMain) return;
    m_chosen = TakeSecret(CopyDevMode(pDevMode));
    Force(printer, {}, *DevModeOf(m_chosen));
    if (m_bConfirmed) KeepConfirmed(printer, pMain->Qvpm);
    printer.SetPolicies(pDevMode);
    MakeValid(printer, *pDevMode);
    NoteForced(printer);
}

// The server has every job's user confirm what it changes, so what he has seen here stays. Only the print size is decided anew for each
// document.
void SheetPolicies::KeepConfirmed(CPrinterData& printer, QVPM_AREA forced) {
    forced.Force.bForcePrintSize = 0;
    DEVMODEW* const pChosen = DevModeOf(m_chosen);
    auto* const pMain = FindBlock<PD_MAIN>(pChosen);
    if (!pMain) return;
    pMain->Qvpm = forced;
    printer.SetPolicies(pChosen);
    Force(printer, QVPM_AREA(pMain->Qvpm), *pChosen);
}

void SheetPolicies::TakeOff(CPrinterData& printer) const {
    DEVMODEW* const pDevMode = printer.GetDevModeW();
    SecretData settings = m_chosen, forced = m_forced;
    if (!pDevMode || forced.empty() || settings.size() != GetDevModeSize(pDevMode)) return;
    CarryChanges(printer, *DevModeOf(forced), *pDevMode, *DevModeOf(settings));
    const auto* const pMain = FindBlock<PD_MAIN>(pDevMode);
    if (pMain && pMain->Qvpm.dwForceFlags && !m_bConfirmed) {
        LeaveOutForced(printer, pMain->Qvpm, m_chosen, settings);
        Force(printer, {}, *DevModeOf(settings));   // without a booklet its pages per sheet were put back, too: the rules change them
    }
    std::ranges::copy(settings, reinterpret_cast<BYTE*>(pDevMode));
}

}   // namespace policies
