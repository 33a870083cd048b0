/*
 * Overwrites locked groups of settings with those of the printer's default. The constructor copies
 * that default if at least one of five locks is set, and Hold then copies group after group from
 * it into the caller's blocks. Duplex and pages per sheet go first, because the booklet and its
 * staples are judged by the outcome. Without a lock the copy stays empty, and Hold leaves the
 * settings alone.
 */
#include "constraint/LockedFeatures.h"
#include <cstddef>
#include <cstring>
#include <span>
#include "api/ModelIds.h"
#include "printerdata/CPrinterData.h"
#include "settings/Finishing.h"

namespace {

struct Member {
    SIZE_T at, size;
};
// Works for whole fields, since offsetof can't take a bit-field; that is why Hold copies
// bAskVirtualMailBox by name.
#define MEMBER(name) \
    { offsetof(PD_MAIN, name), sizeof(PD_MAIN::name) }
constexpr Member NUP[] = {MEMBER(wPagesPerSheet), MEMBER(wNupWord), MEMBER(dwNupFlags), MEMBER(wNupPageOrder)};
constexpr Member JOB_TAB[] = {
    MEMBER(dwJobNameFlags),          MEMBER(szCustomJobName),   MEMBER(szCustomJobNameLong), MEMBER(wJobNameOptions),
    MEMBER(bJobNameOverwrite),       MEMBER(dwJobStorageMode),  MEMBER(szAccessCode),        MEMBER(dwCodeJobMode),
    MEMBER(bVirtualMailBoxListRead), MEMBER(dwBarcodeFlags),    MEMBER(dwVirtualMailBoxes),  MEMBER(wUserBoxMode),
    MEMBER(wUserBoxNumber),          MEMBER(szUserBoxPassword),
};
#undef MEMBER

// Copies raw bytes at the same offsets, so both blocks must have this driver's layout;
// IsOfThisDriver sees to that for a stored default.
void TakeMembers(std::span<const Member> members, PD_MAIN& main, const PD_MAIN& usual) {
    for (const auto& [at, size] : members)
        std::memcpy(reinterpret_cast<BYTE*>(&main) + at, reinterpret_cast<const BYTE*>(&usual) + at, size);
}

// The public field must change too: CPublicSettings derives both duplex flags from dmDuplex and
// would otherwise undo the lock.
void TakeDuplex(const Settings& settings, const PD_MAIN& usual) {
    const bool bTwoSided = usual.DuplexFlags.bDuplex || usual.DuplexFlags.bManualDuplex;
    settings.pDevMode->dmDuplex = bTwoSided ? usual.Duplex.wDuplex : DMDUP_SIMPLEX;
    settings.pMain->DuplexFlags.bDuplex = usual.DuplexFlags.bDuplex;
    settings.pMain->DuplexFlags.bManualDuplex = usual.DuplexFlags.bManualDuplex;
    settings.pMain->Duplex.wDuplex = usual.Duplex.wDuplex;
}

// Booklets, and the staples that make them, need both sides and two pages on each.
void TakeBooklet(PD_MAIN& main, const PD_MAIN& usual) {
    // If both agree on booklet or not, the user's other booklet flags stay.
    if (main.Booklet.bBooklet != usual.Booklet.bBooklet) main.wBookletFlags = usual.wBookletFlags;
    if (!IsStapledInFold(main) || usual.Booklet.bBooklet) return;
    // Fold staples go when the default has no booklet. The default's wStaple is written last, so
    // it has the final say.
    SwitchStaples(main, 0);
    main.wStaple = usual.wStaple;
}

void TakeTonerlite(PD_MAIN& main, const PD_MAIN& usual) {
    main.PrintFlags.nTonerlite = usual.PrintFlags.nTonerlite;
    main.bTonerliteLevel = usual.bTonerliteLevel;
    main.wTonerliteLevel = usual.wTonerliteLevel;
}

bool IsOfThisDriver(DEVMODEW* pDevMode) {
    const auto* pMain = FindBlock<PD_MAIN>(pDevMode);
    return pMain && IsReadableVersion(pMain->Header) && !IsOldMain(pMain->Header);
}

}   // namespace

LockedFeatures::LockedFeatures(CApiPrinterData& printer, const PRINTER_SETUP* pSetup) {
    // No setup counts as no locks.
    const PRINTER_SETUP_JobFlags locks = pSetup ? pSetup->JobFlags : PRINTER_SETUP_JobFlags{};
    if (!locks.bLockDuplex && !locks.bLockNup && !locks.bLockTonerlite && !locks.bLockWatermark && !locks.bLockJobTab) return;
    DEVMODEW* const pDefault = printer.GetPrinterDevMode();
    m_default = IsOfThisDriver(pDefault) ? CopyDevMode(pDefault) : ToPrinterData(&printer)->MakeDefaultDevMode();   // nobody has stored one
}

void LockedFeatures::Hold(const Settings& settings) {
    const Settings usual(settings.pPrinterData, m_default.empty() ? nullptr : reinterpret_cast<DEVMODEW*>(m_default.data()));
    // Must come before the setup is read: without one, the constructor left no default, and pSetup
    // may be null.
    if (!usual.pMain) return;
    const PRINTER_SETUP_JobFlags locks = settings.pSetup->JobFlags;
    PD_MAIN& main = *settings.pMain;
    // A forced duplex, pages per sheet or tonerlite lifts its lock; job settings and watermark
    // stay locked regardless.
    const auto force = main.Qvpm.Force;   // print management has the last word
    const bool bDuplex = locks.bLockDuplex && !force.bForceDuplex, bNup = locks.bLockNup && !force.bForceNup,
               bTonerlite = locks.bLockTonerlite && !force.bForceTonerlite;
    if (bDuplex) TakeDuplex(settings, *usual.pMain);
    if (bNup) TakeMembers(NUP, main, *usual.pMain);
    if (bDuplex || bNup) TakeBooklet(main, *usual.pMain);
    if (bTonerlite) TakeTonerlite(main, *usual.pMain);
    if (locks.bLockJobTab) {
        TakeMembers(JOB_TAB, main, *usual.pMain);
        main.PrintFlags.bAskVirtualMailBox = usual.pMain->PrintFlags.bAskVirtualMailBox;
    }
    if (locks.bLockWatermark && settings.pWatermark && usual.pWatermark)
        std::memcpy(settings.pWatermark, usual.pWatermark, sizeof(PD_WATERMARK));
}
