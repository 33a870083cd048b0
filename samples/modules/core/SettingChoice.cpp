#include "SettingChoice.h"
#include <vector>
#include "CPublicSettings.h"
#include "api/CApiModuleMgr.h"
#include "api/ModuleExports.h"

namespace {

// The rules are the driver's: it has loaded this module.
void ApplyDriverRules(CApiPrinterData& printer, DEVMODEW& devMode) {
    CApiModuleMgr* const pModuleMgr = printer.GetModuleMgr();
    const HMODULE hDriver = pModuleMgr ? GetModuleHandleW(pModuleMgr->GetModNameW(u"QVUU60_%s.dll")) : nullptr;
    void* const pApply = hDriver ? reinterpret_cast<void*>(GetProcAddress(hDriver, "ApplyConstraints")) : nullptr;
    if (pApply) reinterpret_cast<PFN_APPLYCONSTRAINTS>(pApply)(&printer, &devMode);
}

// The rules put pages on another paper when the source doesn't take theirs.
bool HasOwnPaper(const Settings& settings) { return settings.pMain && settings.pMain->PrintSize.bPrintSizeIsPaperSize; }

}   // namespace

void Correct(CApiPrinterData& printer, DEVMODEW& devMode) {
    const Settings settings(&printer, &devMode);
    if (settings.pMain && settings.pModel) CPublicSettings(printer, devMode, *settings.pMain).BringInStep();
    ApplyDriverRules(printer, devMode);
    // Of jobs that the driver holds back, the public field says that they have one side: the driver turns the sheets itself.
    // Chosen settings aren't a job yet.
    if (settings.pMain && settings.pMain->DuplexFlags.bDuplex) devMode.dmDuplex = settings.pMain->Duplex.wDuplex;
}

bool Choose(CApiPrinterData& printer, DEVMODEW& devMode, const SettingField& field, LONG lValue) {
    const Settings settings(&printer, &devMode);
    if (!field.exists(settings)) return false;
    const bool bOwnPaper = HasOwnPaper(settings);
    field.set(settings, lValue);
    Correct(printer, devMode);
    return field.get(settings) == lValue && HasOwnPaper(settings) == bOwnPaper;
}

bool IsPossible(CApiPrinterData& printer, const DEVMODEW& devMode, const SettingField& field, LONG lValue) {
    const BYTE* const pBytes = reinterpret_cast<const BYTE*>(&devMode);
    std::vector<BYTE> copy(pBytes, pBytes + devMode.dmSize + devMode.dmDriverExtra);
    PRINTER_SETUP* const pSetup = printer.GetPrinterSetup();   // the rules write into it, too
    if (!pSetup) return false;
    const PRINTER_SETUP before = *pSetup;
    const bool bPossible = Choose(printer, *reinterpret_cast<DEVMODEW*>(copy.data()), field, lValue);
    *pSetup = before;
    return bPossible;
}
