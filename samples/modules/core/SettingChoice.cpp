/*
 * Tries out a value by setting it, letting the driver's rules run and looking whether it is still
 * there. Choose does this on the settings it is given; IsPossible runs Choose on a copy of the
 * device mode and puts the printer's setup back afterwards.
 */
#include "SettingChoice.h"
#include <vector>
#include "api/CApiModuleMgr.h"
#include "api/ModuleExports.h"
#include "settings/PrintSize.h"

namespace {

// The rules put pages on another paper when the source doesn't take theirs.
bool IsOnAnotherPaper(const Settings& settings) { return settings.pMain && IsPrintSizeReplaced(*settings.pMain); }

}   // namespace

// The rules are the driver's: it has loaded this module.
void Correct(CApiPrinterData& printer, DEVMODEW& devMode) {
    CApiModuleMgr* const pModuleMgr = printer.GetModuleMgr();
    // Takes no reference on the driver, so there is nothing to release. When it isn't found, the
    // settings stay uncorrected.
    const HMODULE hDriver = pModuleMgr ? GetModuleHandleW(pModuleMgr->GetModNameW(u"QVUU60_%s.dll")) : nullptr;
    void* const pApply = hDriver ? reinterpret_cast<void*>(GetProcAddress(hDriver, "ApplyConstraints")) : nullptr;
    if (pApply) reinterpret_cast<PFN_APPLYCONSTRAINTS>(pApply)(&printer, &devMode);
}

bool Choose(CApiPrinterData& printer, DEVMODEW& devMode, const SettingField& field, LONG lValue, DEVMODEW* pShown) {
    Settings settings(&printer, &devMode);
    settings.pShown = pShown;
    settings.pSetupToChange = printer.GetPrinterSetup();
    if (!field.exists(settings)) return false;
    // Noted before the change: a paper that was already replaced earlier isn't held against the
    // new value.
    const bool bOnAnotherPaper = IsOnAnotherPaper(settings);
    field.set(settings, lValue);
    Correct(printer, devMode);
    return field.get(settings) == lValue && (bOnAnotherPaper || !IsOnAnotherPaper(settings));
}

bool IsPossible(CApiPrinterData& printer, const DEVMODEW& devMode, const SettingField& field, LONG lValue) {
    const BYTE* const pBytes = reinterpret_cast<const BYTE*>(&devMode);
    // The private settings lie right behind the public part, so both sizes are needed for a full
    // copy.
    std::vector<BYTE> copy(pBytes, pBytes + devMode.dmSize + devMode.dmDriverExtra);
    PRINTER_SETUP *const pSetup = printer.GetPrinterSetup(), *const pAsRead = printer.GetSavedPrinterSetup();
    if (!pSetup || !pAsRead) return false;
    // Both setups are copied before the trial, because the copied device mode doesn't cover them.
    const PRINTER_SETUP before = *pSetup, asRead = *pAsRead;   // devices are chosen there
    const bool bPossible = Choose(printer, *reinterpret_cast<DEVMODEW*>(copy.data()), field, lValue);
    *pSetup = before;
    *pAsRead = asRead;
    return bPossible;
}
