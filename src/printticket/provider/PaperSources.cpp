#include "printticket/provider/PaperSources.h"
#include <algorithm>
#include "modeldata/CPrinterCommonData.h"

namespace {

bool IsPaperSourceInstalled(CPrinterCommonData& commonData, const PRINTER_SETUP* pSetup, DWORD dwSourceID) {
    MODEL_FLAG_ENTRY* pSources = nullptr;
    DWORD nSources = 0;
    if (!pSetup || !commonData.GetMediaSourceList(&pSources, &nSources)) return false;
    commonData.SetMediaSourceInstallFlag(pSources, nSources, pSetup->dwInstalledOptions);
    const auto* pSource = std::find_if(pSources, pSources + nSources, [=](const MODEL_FLAG_ENTRY& source) {
        return DecodePaperSource(source.pRecord, 0).dwValueID == dwSourceID;
    });
    return pSource != pSources + nSources && pSource->bFlag;
}

SHORT GetCassette5ID(CPrinterCommonData& commonData, const MD_BASE* pModel) {
    MODEL_OPTION_ENTRY* pOptions = nullptr;
    DWORD nOptions = 0;
    commonData.GetDeviceOptionList(&pOptions, &nOptions);
    const bool bCassette5 = std::any_of(pOptions, pOptions + nOptions, [](const MODEL_OPTION_ENTRY& option) {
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
