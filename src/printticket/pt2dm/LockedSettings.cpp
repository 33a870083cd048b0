/*
 * Puts back the settings that the printer's setup locks after a ticket has been applied. The
 * constructor copies the device mode, and must therefore run before anything is written; Restore
 * then copies the locked groups back out of it. If nothing is locked, the copy is empty and
 * Restore does nothing.
 */
#include "printticket/pt2dm/LockedSettings.h"
#include <cstddef>
#include <cstring>
#include "api/ModelIds.h"

namespace {

// Place and size in bytes within PD_MAIN, so that one loop can copy numbers and whole texts alike.
struct Member {
    SIZE_T at, size;
};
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

void RestoreMembers(std::span<const Member> members, PD_MAIN& main, const PD_MAIN& former) {
    for (const auto& [at, size] : members)
        std::memcpy(reinterpret_cast<BYTE*>(&main) + at, reinterpret_cast<const BYTE*>(&former) + at, size);
}

// Must know each lock that Restore handles: one that is missing here would get no copy if it were
// the only one set, and so have no effect.
bool IsAnythingLocked(const Settings& settings) {
    if (!settings.pSetup || !settings.pMain) return false;
    const PRINTER_SETUP_JobFlags flags = settings.pSetup->JobFlags;
    return flags.bLockDuplex || flags.bLockNup || flags.bLockTonerlite || flags.bLockWatermark || flags.bLockJobTab;
}

void RestoreDuplex(const Settings& settings, const Settings& former) {
    // Only a change between one side, two sides and two by hand is undone, and then flags, mode
    // and the public field go back together.
    const PD_MAIN_DuplexFlags flags = settings.pMain->DuplexFlags, formerFlags = former.pMain->DuplexFlags;
    if (flags.bDuplex == formerFlags.bDuplex && flags.bManualDuplex == formerFlags.bManualDuplex) return;   // the edge to turn at is free
    settings.pMain->wDuplexFlags = former.pMain->wDuplexFlags;
    settings.pMain->wDuplexMode = former.pMain->wDuplexMode;
    settings.pDevMode->dmDuplex = former.pDevMode->dmDuplex;
}

// Booklets, and the staples that make them, need both sides and two pages on each.
void RestoreBooklet(PD_MAIN& main, const PD_MAIN& former) {
    // Other changes to a booklet are left alone as long as it stays on or off as before.
    if (main.Booklet.bBooklet != former.Booklet.bBooklet) main.wBookletFlags = former.wBookletFlags;
    if (main.Staple.bOn && main.Staple.nPosition == STAPLE_SADDLE) main.wStaple = former.wStaple;
}

void RestoreTonerlite(PD_MAIN& main, const PD_MAIN& former) {
    main.PrintFlags.nTonerlite = former.PrintFlags.nTonerlite;
    main.bTonerliteLevel = former.bTonerliteLevel;
    main.wTonerliteLevel = former.wTonerliteLevel;
}

}   // namespace

// Saves the whole device mode, private part included, as the locked values lie in both.
LockedSettings::LockedSettings(const Settings& settings) {
    if (IsAnythingLocked(settings)) m_Former = CopyDevMode(settings.pDevMode);
}

void LockedSettings::Restore(const Settings& settings) {
    if (m_Former.empty()) return;
    const Settings former(settings.pPrinterData, reinterpret_cast<DEVMODEW*>(m_Former.data()));
    // pSetup isn't checked here: a copy exists only if the constructor found it, so both must be
    // given the same settings.
    const PRINTER_SETUP_JobFlags flags = settings.pSetup->JobFlags;
    if (flags.bLockDuplex) RestoreDuplex(settings, former);
    if (flags.bLockNup) RestoreMembers(NUP, *settings.pMain, *former.pMain);
    // Either lock is enough, since a booklet touches the sides as well as the pages.
    if (flags.bLockDuplex || flags.bLockNup) RestoreBooklet(*settings.pMain, *former.pMain);
    if (flags.bLockJobTab) {
        RestoreMembers(JOB_TAB, *settings.pMain, *former.pMain);
        // Shares PrintFlags with flags that have nothing to do with the job tab, so it is copied
        // alone and not through the table.
        settings.pMain->PrintFlags.bAskVirtualMailBox = former.pMain->PrintFlags.bAskVirtualMailBox;
    }
    if (flags.bLockTonerlite) RestoreTonerlite(*settings.pMain, *former.pMain);
    if (flags.bLockWatermark && settings.pWatermark && former.pWatermark)
        std::memcpy(settings.pWatermark, former.pWatermark, sizeof(PD_WATERMARK));
}
