#include "printticket/pt2dm/LockedSettings.h"
#include <cstring>

namespace {

bool IsAnythingLocked(const TicketSettings& settings) {
    if (!settings.pSetup || !settings.pMain) return false;
    const PRINTER_SETUP_JobFlags flags = settings.pSetup->JobFlags;
    return flags.bLockDuplex || flags.bLockNup || flags.bLockTonerlite || flags.bLockWatermark;
}

void RestoreDuplex(const TicketSettings& settings, const TicketSettings& former) {
    if (settings.pMain->DuplexFlags.bDuplex == former.pMain->DuplexFlags.bDuplex) return;   // the edge to turn at is free
    settings.pMain->wDuplexFlags = former.pMain->wDuplexFlags;
    settings.pMain->wDuplexMode = former.pMain->wDuplexMode;
    settings.pDevMode->dmDuplex = former.pDevMode->dmDuplex;
}

void RestoreNup(PD_MAIN& main, const PD_MAIN& former) {
    main.wPagesPerSheet = former.wPagesPerSheet;
    main.wNupWord = former.wNupWord;
    main.dwNupFlags = former.dwNupFlags;
    main.wNupPageOrder = former.wNupPageOrder;
}

void RestoreTonerlite(PD_MAIN& main, const PD_MAIN& former) {
    main.PrintFlags.nTonerlite = former.PrintFlags.nTonerlite;
    main.bTonerliteLevel = former.bTonerliteLevel;
    main.wTonerliteLevel = former.wTonerliteLevel;
}

}   // namespace

LockedSettings::LockedSettings(const TicketSettings& settings) {
    if (IsAnythingLocked(settings)) m_Former = CopyDevMode(settings.pDevMode);
}

void LockedSettings::Restore(const TicketSettings& settings) {
    if (m_Former.empty()) return;
    const TicketSettings former(settings.pPrinterData, reinterpret_cast<DEVMODEW*>(m_Former.data()));
    const PRINTER_SETUP_JobFlags flags = settings.pSetup->JobFlags;
    if (flags.bLockDuplex) RestoreDuplex(settings, former);
    if (flags.bLockNup) RestoreNup(*settings.pMain, *former.pMain);
    if (flags.bLockTonerlite) RestoreTonerlite(*settings.pMain, *former.pMain);
    if (flags.bLockWatermark && settings.pWatermark && former.pWatermark)
        std::memcpy(settings.pWatermark, former.pWatermark, sizeof(PD_WATERMARK));
}
