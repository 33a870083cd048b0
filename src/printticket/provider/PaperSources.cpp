/*
 * Turns an input bin keyword of a ticket into the ID of a paper source on one printer. The keyword
 * table gives one usual ID, which the installed sources and options then correct; a candidate from
 * the printer's list counts only if it is installed and this model gives it the same keyword.
 * Without setup data there are no sources to check, so the usual ID is returned with at most the
 * correction for cassette 5.
 */
#include "printticket/provider/PaperSources.h"
#include <algorithm>
#include "modeldata/CPrinterCommonData.h"

namespace {

using Sources = std::span<const MODEL_FLAG_ENTRY>;

DWORD GetID(const MODEL_FLAG_ENTRY& source) { return DecodePaperSource(source.pRecord, 0).dwValueID; }

bool IsInstalled(Sources sources, DWORD dwSourceID) {
    const auto source = std::ranges::find(sources, dwSourceID, GetID);
    return source != sources.end() && source->bFlag;
}

SHORT GetCassette5ID(CPrinterCommonData& commonData, const MD_BASE* pModel) {
    const bool bCassette5 = std::ranges::any_of(commonData.GetDeviceOptionList(), [](const MODEL_OPTION_ENTRY& option) {
        return option.bInstalled && IsOneOf(option.pRecord->Description, OPT_CASSETTE5_39, OPT_CASSETTE5_40);
    });
    // The side deck stands in only on a model of that kind that has no cassette 5 option
    // installed.
    return !bCassette5 && IsSideDeckCassette5Model(pModel) ? SOURCE_SIDE_DECK : SOURCE_CASSETTE5;
}

// Cassettes 2 to 5 are universal feeders on some printers.
SHORT GetUsualSourceID(const MD_BASE* pModel, CPrinterCommonData& commonData, Sources sources, LONG lSourceID) {
    constexpr struct {
        PaperSourceId cassette, feeder;
    } FEEDERS[] = {{SOURCE_CASSETTE2, SOURCE_UNIVERSAL_FEEDER2},
                   {SOURCE_CASSETTE3, SOURCE_UNIVERSAL_FEEDER3},
                   {SOURCE_CASSETTE4, SOURCE_UNIVERSAL_FEEDER4},
                   {SOURCE_CASSETTE5, SOURCE_UNIVERSAL_FEEDER5}};
    // An installed feeder goes before the cassette, so the side deck comes into question only when
    // universal feeder 5 isn't installed.
    for (const auto& pair : FEEDERS)
        if (lSourceID == pair.cassette && IsInstalled(sources, pair.feeder)) return pair.feeder;
    return lSourceID == SOURCE_CASSETTE5 ? GetCassette5ID(commonData, pModel) : static_cast<SHORT>(lSourceID);
}

}   // namespace

SHORT GetPaperSourceID(const Settings& settings, const XmlName& keyword, WORD wFormerID) {
    const TicketKeyword* pKeyword = FindByName(INPUT_BIN_KEYWORDS, keyword);
    if (!pKeyword) return SOURCE_AUTO;
    CPrinterCommonData commonData(settings.pPrinterData);
    const Sources sources = settings.pSetup ? commonData.MarkInstalledSources(settings.pSetup->dwInstalledOptions) : Sources();
    const SHORT nUsual = GetUsualSourceID(settings.pModel, commonData, sources, pKeyword->lValue);
    const auto isNamed = [&](DWORD dwSourceID) {
        // A source that the keyword table doesn't hold never matches, whatever GetInputBinKeyword
        // returns for it.
        return FindByValue(INPUT_BIN_KEYWORDS, dwSourceID) && IsSameName(GetInputBinKeyword(dwSourceID, settings.pModel), keyword);
    };
    for (const SHORT nSource : {static_cast<SHORT>(wFormerID), nUsual})
        if (IsInstalled(sources, nSource) && isNamed(nSource)) return nSource;
    const auto isOffered = [&](const MODEL_FLAG_ENTRY& source) { return source.bFlag && isNamed(GetID(source)); };
    const auto offered = std::ranges::find_if(sources, isOffered);   // the printer's own one of that name
    // With no match at all the usual ID is returned, even if it isn't installed.
    return offered != sources.end() ? static_cast<SHORT>(GetID(*offered)) : nUsual;
}
