/*
 * Carries a caller's changes into the printer's stored default, and hands locked colours and
 * quality from that default to other device modes. ChangePrinterDefault reads the default afresh
 * under a lock and applies just the difference between before and after, so that what others have
 * stored meanwhile survives. GetLockedParts says what is locked, and TakeFromDefault copies those
 * parts.
 */
#include "constraint/PrinterDefault.h"
#include "common/PrinterLock.h"
#include "constraint/CDMConstraint.h"
#include "constraint/SettingsGate.h"
#include "printerdata/RecordChanges.h"
#include "printerdata/SpoolerInfo.h"
#include "printerdata/UnlockedSetup.h"
#include "settings/ColorRules.h"

namespace {

// The printer's default for all users; level 9 would be the current user's own. It must match
// PRINTER_INFO_8W below.
constexpr DWORD DEFAULT_LEVEL = 8;

// Without one, that with which the caller started, if it was the printer's. Nothing: it can't be read.
std::vector<BYTE> ReadDefaultNow(CPrinterData& printer, const DEVMODEW* pStart) {
    const std::vector<BYTE> info = ReadSpoolerInfo<PRINTER_INFO_2W>(printer);
    if (info.empty()) return {};
    const DEVMODEW* pStored = reinterpret_cast<const PRINTER_INFO_2W*>(info.data())->pDevMode;
    if (!pStored) return pStart ? CopyDevMode(pStart) : printer.MakeDefaultDevMode();
    // pStored points into info, so it is copied before that buffer goes.
    std::vector<BYTE> stored = CopyDevMode(pStored);
    if (stored.empty() || IsOfNewerDriver(*reinterpret_cast<DEVMODEW*>(stored.data()))) return stored;
    return printer.ConvertStoredDevMode(std::move(stored));
}

}   // namespace

bool ChangePrinterDefault(CPrinterData& printer, DEVMODEW& before, DEVMODEW& after, bool bOfPrinter) {
    // Held from reading to writing, or two callers could overwrite each other's changes. Without
    // the lock nothing is changed and the result is false.
    const PrinterLock lock(printer.GetLockName());
    std::vector<BYTE> stored = lock ? ReadDefaultNow(printer, bOfPrinter ? &before : nullptr) : std::vector<BYTE>();
    if (stored.empty()) return false;
    const std::vector<BYTE> former = stored;
    auto& devMode = *reinterpret_cast<DEVMODEW*>(stored.data());
    CarryChanges(printer, before, after, devMode, PD_ID_PDLSETTING);
    // A newer driver's default isn't written back. That counts as success if the changes left it
    // as it was.
    if (IsOfNewerDriver(devMode)) return stored == former;
    printer.KeepAsPrinterDefault(&devMode);   // locks hold what others have set by now
    if (FindBlock<PD_PDLSETTING>(&after) && !printer.PutStoredPdlSetting(&devMode)) return false;
    // Must live until MakeValid has run.
    const UnlockedSetup unlocked(printer);   // its own colours and quality are valid
    if (!MakeValid(printer, devMode)) return stored == former;
    PRINTER_INFO_8W info = {&devMode};
    return printer.SetPrinterInfo(DEFAULT_LEVEL, &info, 0);
}

// ---- what it keeps while it is locked -----------------------------------------------------------------------------------------------

// Secure watermarks need basic quality: whoever has chosen one has chosen that.
static bool HasSecureWatermark(DEVMODEW* pDevMode) {
    const auto* const pWatermark = FindBlock<PD_SECUREWATERMARK>(pDevMode);
    const auto* const pPackage = FindBlock<PD_SECURITYPACKAGE>(pDevMode);
    return (pWatermark && pWatermark->bOn) || (pPackage && pPackage->bOn);
}

LockedParts GetLockedParts(CPrinterData& printer) {
    const Settings settings(&printer, printer.GetDevModeW());
    return {IsColorRestricted(settings), IsQualityLocked(settings) && !HasSecureWatermark(settings.pDevMode)};
}

// bAgreedColor goes along because AlignColor tells by it which side changed last. If either main
// block is missing, nothing is copied.
static void TakeColors(DEVMODEW* pFrom, DEVMODEW* pDevMode) {
    const auto* const pOwn = FindBlock<PD_MAIN>(pFrom);
    auto* const pMain = FindBlock<PD_MAIN>(pDevMode);
    if (!pOwn || !pMain) return;
    pDevMode->dmColor = pFrom->dmColor;
    pMain->wColorMode = pOwn->wColorMode;
    pMain->wColorModeFlags = pOwn->wColorModeFlags;
    pMain->bAgreedColor = pOwn->bAgreedColor;
}

// All that basic settings would change.
static void TakeQuality(CPrinterData& printer, DEVMODEW* pFrom, DEVMODEW* pDevMode) {
    // A copy of the default is reset to basic settings, and its differences from the default are
    // carried over. If the reset turns 1200 dpi into 600, the target gets 1200; what the reset
    // leaves alone stays as the target has it.
    std::vector<BYTE> bytes = CopyDevMode(pFrom);
    if (bytes.empty() || !pDevMode) return;
    auto& basic = *reinterpret_cast<DEVMODEW*>(bytes.data());
    CDMConstraint(&printer).ResetToBasicSettings({&printer, &basic});
    CarryChanges(printer, basic, *pFrom, *pDevMode);
}

void TakeFromDefault(CPrinterData& printer, LockedParts parts, DEVMODEW* pDevMode) {
    if (!parts.bColor && !parts.bQuality) return;   // mostly: the spooler needn't be asked
    DEVMODEW* const pDefault = printer.GetPrinterDevMode();
    if (parts.bColor) TakeColors(pDefault, pDevMode);
    if (parts.bQuality) TakeQuality(printer, pDefault, pDevMode);
}
