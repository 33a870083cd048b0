#include "settings/PaperSourceField.h"
#include "api/CApiPrinterData.h"
#include "modeldata/ModelLookup.h"
#include "settings/ListPositions.h"

namespace {

bool IsReassigned(const Settings& settings) { return settings.pSetup && settings.pSetup->DeviceFlags.bBinReassign; }

WORD GetPublicSource(const Settings& settings, WORD wSource, WORD wIndex) {
    if (!IsReassigned(settings)) return wSource;
    const std::vector<BIN_REASSIGN_ENTRY> sources = ReadReassignedSources(*settings.pPrinterData);
    return wIndex < sources.size() ? WORD{sources[wIndex].wBinID} : wSource;
}

}   // namespace

double setting::GetPaperSource(const Settings& settings) {
    const WORD wPublic = settings.pDevMode->dmDefaultSource;
    const DWORD dwReassigned = IsReassigned(settings) ? settings.pPrinterData->GetReassignedBin(wPublic) : DWORD{NO_REASSIGNMENT};
    return dwReassigned == NO_REASSIGNMENT ? wPublic : static_cast<WORD>(dwReassigned);
}

void setting::SetPaperSource(const Settings& settings, double value) {
    const WORD wSource = ToMember<WORD>(value);
    const auto wIndex = FindRecordById<MD_PAPERSOURCE>(*settings.pPrinterData, wSource);
    settings.pDevMode->dmDefaultSource = static_cast<SHORT>(wIndex ? GetPublicSource(settings, wSource, *wIndex) : wSource);
    if (settings.pMain) settings.pMain->wPaperSourceIndex = wIndex.value_or(0);
}
