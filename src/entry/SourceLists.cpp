#include "api/ModelIds.h"
#include "entry/DeviceCaps.h"
#include "modeldata/CPrinterCommonData.h"
#include "modeldata/ModelLookup.h"
#include "settings/ListPositions.h"

namespace {

struct Source {
    DWORD dwIndex;   // among the model's sources, or its media types
    WORD wSourceID, wStringID;
    bool bMedia;   // the multi-purpose tray with one media type in it
};

void AddMediaSources(CPrinterData& printerData, BYTE bPdlID, std::vector<Source>& sources) {
    const DWORD dwCount = printerData.GetModelRecordCount(MD_KIND_MEDIATYPE);
    for (DWORD i = 0; i < dwCount; ++i) {
        const auto* pMedia = GetRecord<MD_MEDIATYPE>(printerData, i);
        if (!pMedia) return;
        if (pMedia->ValueID == MEDIA_AUTO || (pMedia->ValueID == MEDIA_UNSPECIFIED && !IsInPdlSet(PDLSET_UNSPECIFIED, bPdlID))) continue;
        sources.push_back({i, static_cast<WORD>(FIRST_MEDIA_SOURCE + pMedia->ValueID), pMedia->StringID, true});
    }
}

// Those that are installed. Media types that are offered as sources come first, and take the place of the automatic one.
std::vector<Source> ListSources(CPrinterData& printerData) {
    const PRINTER_SETUP* pSetup = printerData.ViewPrinterSetup();
    CPrinterCommonData* pModel = printerData.GetPrinterCommonData();
    if (!pSetup || !pModel) return {};
    std::vector<Source> sources;
    const bool bMediaSources = pSetup->DeviceFlags.bCombineSourceMedia;
    if (bMediaSources) AddMediaSources(printerData, pSetup->bPdlID, sources);
    const MD_ENTRYCODE* pInstalled = pModel->GetEntryCodeRecord();
    const DWORD dwCount = printerData.GetModelRecordCount(MD_KIND_PAPERSOURCE);
    for (DWORD i = 0; i < dwCount; ++i) {
        if (pInstalled && (i >= 32 || !(pInstalled->InputEntryCode >> i & 1))) continue;
        const auto* pSource = GetRecord<MD_PAPERSOURCE>(printerData, i);
        if (!pSource) return {};
        if (!bMediaSources || pSource->ValueID != SOURCE_AUTO) sources.push_back({i, pSource->ValueID, pSource->StringID, false});
    }
    return sources;
}

// FALSE when the stored table isn't one for this model.
BOOL ReassignSources(CPrinterData& printerData, std::vector<Source>& sources) {
    const std::vector<BIN_REASSIGN_ENTRY> entries = ReadReassignedSources(printerData);
    if (entries.empty() || entries.size() != printerData.GetModelRecordCount(MD_KIND_PAPERSOURCE)) return FALSE;
    for (Source& source : sources)
        if (!source.bMedia) source.wSourceID = entries[source.dwIndex].wBinID;
    return TRUE;
}

void WriteSourceName(CPrinterData& printerData, const Source& source, BIN_NAME& name) {
    WCHAR szText[400] = {};
    if (source.bMedia) {
        WCHAR szMedia[400] = {}, szTray[400] = {};
        printerData.GetMediaTypeString(source.wStringID, szMedia, std::size(szMedia));
        printerData.GetString(STRING_MULTI_PURPOSE_TRAY, szTray, std::size(szTray), nullptr, FALSE, 0);
        FormatW(szText, std::size(szText), u"%s (%s)", szTray, szMedia);
    } else {
        printerData.GetString(source.wStringID, szText, std::size(szText), nullptr, FALSE, 0);
    }
    WriteName(name, szText);
}

}   // namespace

DWORD DCBins(CPrinterData& printerData, WORD* pwSourceIDs) {
    std::vector<Source> sources = ListSources(printerData);
    const PRINTER_SETUP* pSetup = printerData.ViewPrinterSetup();
    if (pSetup && pSetup->DeviceFlags.bBinReassign && !ReassignSources(printerData, sources)) return 0;
    if (pwSourceIDs)
        for (const Source& source : sources) *pwSourceIDs++ = source.wSourceID;
    return static_cast<DWORD>(sources.size());
}

DWORD DCBinNames(CPrinterData& printerData, BIN_NAME* pNames) {
    const std::vector<Source> sources = ListSources(printerData);
    if (pNames)
        for (const Source& source : sources) WriteSourceName(printerData, source, *pNames++);
    return static_cast<DWORD>(sources.size());
}
