/*
 * Translates between the source ids of the model and the ones in the public device mode. Reading
 * goes through the printer's reassignment; writing finds the source's position in the model's list
 * and takes the id given at the same position. Without reassignment both ids are the same.
 */
#include "settings/PaperSourceField.h"
#include "api/CApiPrinterData.h"
#include "modeldata/ModelLookup.h"
#include "settings/ListPositions.h"

namespace {

bool IsReassigned(const PRINTER_SETUP* pSetup) { return pSetup && pSetup->DeviceFlags.bBinReassign; }

WORD GetPublicSource(const Settings& settings, WORD wSource, WORD wIndex) {
    if (!IsReassigned(settings.pSetup)) return wSource;
    const std::vector<BIN_REASSIGN_ENTRY> sources = ReadReassignedSources(*settings.pPrinterData);
    return wIndex < sources.size() ? WORD{sources[wIndex].wBinID} : wSource;
}

}   // namespace

WORD setting::GetPaperSource(CApiPrinterData& printer, const DEVMODEW& devMode) {
    // dmDefaultSource is signed; as a WORD, 0x8000 stays 32768 instead of turning into -32768.
    const WORD wPublic = devMode.dmDefaultSource;
    const DWORD dwReassigned = IsReassigned(printer.ViewPrinterSetup()) ? printer.GetReassignedBin(wPublic) : DWORD{NO_REASSIGNMENT};
    return dwReassigned == NO_REASSIGNMENT ? wPublic : static_cast<WORD>(dwReassigned);
}

double setting::GetPaperSource(const Settings& settings) {
    if (!settings.pPrinterData) return static_cast<WORD>(settings.pDevMode->dmDefaultSource);
    return GetPaperSource(*settings.pPrinterData, *settings.pDevMode);
}

void setting::SetPaperSource(const Settings& settings, double value) {
    const WORD wSource = ToMember<WORD>(value);
    const auto wIndex = FindRecordById<MD_PAPERSOURCE>(*settings.pPrinterData, wSource);
    settings.pDevMode->dmDefaultSource = static_cast<SHORT>(wIndex ? GetPublicSource(settings, wSource, *wIndex) : wSource);
    // A source that the model doesn't list keeps its id in the device mode, while the position
    // falls back to 0.
    if (settings.pMain) settings.pMain->wPaperSourceIndex = wIndex.value_or(0);
}
