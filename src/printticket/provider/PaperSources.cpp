#include "printticket/provider/PaperSources.h"
#include <algorithm>
#include "modeldata/CPrinterCommonData.h"

namespace {

bool IsPaperSourceInstalled(CPrinterCommonData& commonData, const PRINTER_SETUP* pSetup, DWORD dwSourceID) {
    if (!pSetup) return false;
    const std::span<const MODEL_FLAG_ENTRY> sources = commonData.MarkInstalledSources(pSetup->dwInstalledOptions);
    const auto source = std::ranges::find_if(
        sources, [=](const MODEL_FLAG_ENTRY& each) { return DecodePaperSource(each.pRecord, 0).dwValueID == dwSourceID; });
    return source != sources.end() && source->bFlag;
}

SHORT GetCassette5ID(CPrinterCommonData& commonData, const MD_BASE* pModel) {
    const bool bCassette5 = std::ranges::any_of(commonData.GetDeviceOptionList(), [](const MODEL_OPTION_ENTRY& option) {
        return option.bInstalled && IsOneOf(option.pRecord->Description, OPT_CASSETTE5_39, OPT_CASSETTE5_40);
    });
    return !bCassette5 && IsSideDeckCassette5Model(pModel) ? SOURCE_SIDE_DECK : SOURCE_CASSETTE5;
}

}   // namespace

// Cassettes 2 to 5 are universal feeders on some printers.
SHORT GetPaperSourceID(const Settings& settings, const XmlName& keyword) {
    constexpr struct {
        PaperSourceId cassette, feeder;
    } FEEDERS[] = {{SOURCE_CASSETTE2, SOURCE_UNIVERSAL_FEEDER2},
                   {SOURCE_CASSETTE3, SOURCE_UNIVERSAL_FEEDER3},
                   {SOURCE_CASSETTE4, SOURCE_UNIVERSAL_FEEDER4},
                   {SOURCE_CASSETTE5, SOURCE_UNIVERSAL_FEEDER5}};
    const TicketKeyword* pKeyword = FindByName(INPUT_BIN_KEYWORDS, keyword);
    if (!pKeyword) return SOURCE_AUTO;
    CPrinterCommonData commonData(settings.pPrinterData);
    for (const auto& pair : FEEDERS)
        if (pKeyword->lValue == pair.cassette && IsPaperSourceInstalled(commonData, settings.pSetup, pair.feeder)) return pair.feeder;
    return pKeyword->lValue == SOURCE_CASSETTE5 ? GetCassette5ID(commonData, settings.pModel) : static_cast<SHORT>(pKeyword->lValue);
}
