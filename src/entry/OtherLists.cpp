#include <algorithm>
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "entry/DeviceCaps.h"
#include "modeldata/ModelBlock.h"

namespace {

// Hands every record of a kind to "write". 0 when one can't be read.
template<class Record, class Write>
DWORD ListRecords(CPrinterData& printerData, WORD wKind, bool bWrite, Write write) {
    const DWORD dwCount = printerData.GetModelRecordCount(wKind);
    for (DWORD i = 0; bWrite && i < dwCount; ++i) {
        const MD_RECORD* pRecord = printerData.GetModelRecord(wKind, static_cast<WORD>(i));
        if (!pRecord) return 0;
        write(reinterpret_cast<const Record&>(*pRecord));
    }
    return dwCount;
}

}   // namespace

DWORD DCEnumResolutions(CPrinterData& printerData, POINT* pResolutions) {
    constexpr LONG FINE = 1200;
    const PRINTER_SETUP* pSetup = printerData.ViewPrinterSetup();
    if (!pSetup) return 0;
    const bool bWithoutFine = IsInPdlSet(PdlSet(PDL_PCL5C, PDL_PCL5E, PDL_PDF), pSetup->bPdlID);
    std::vector<POINT> resolutions;
    ListRecords<MD_RESOLUTION>(printerData, MD_KIND_RESOLUTION, true, [&](const MD_RESOLUTION& record) {
        const POINT resolution = {record.ResolutionX, record.ResolutionY};
        if (!bWithoutFine || (resolution.x != FINE && resolution.y != FINE)) resolutions.push_back(resolution);
    });
    std::ranges::stable_sort(resolutions, [](POINT a, POINT b) { return a.x > b.x; });
    if (pResolutions) std::ranges::copy(resolutions, pResolutions);
    return static_cast<DWORD>(resolutions.size());
}

DWORD DCPersonality(CPrinterData& printerData, PDL_NAME* pNames) {
    const std::span<const MD_WORD> pdls = GetPDLList(printerData.GetModelHeader());
    for (SIZE_T i = 0; pNames && i < pdls.size(); ++i) {
        const auto pPDL = std::ranges::find_if(PDL_NAME_TABLE, [&](const PDL_NAMES& names) { return names.nPDL == pdls[i].Value; });
        WriteName(pNames[i], pPDL == std::end(PDL_NAME_TABLE) ? u"" : pPDL->szPersonality);
    }
    return static_cast<DWORD>(pdls.size());
}

DWORD DCMediaTypeNames(CPrinterData& printerData, PAPER_NAME* pNames) {
    const CTraceScope trace("ZqNtUI.dll: DrvDeviceCapabilities()DCMediaTypeNames()");
    return ListRecords<MD_MEDIATYPE>(printerData, MD_KIND_MEDIATYPE, pNames, [&](const MD_MEDIATYPE& record) {
        WCHAR szText[400];
        printerData.GetMediaTypeString(record.StringID, szText, std::size(szText));
        WriteName(*pNames++, szText);
    });
}

DWORD DCMediaTypes(CPrinterData& printerData, DWORD* pdwMediaTypeIDs) {
    const CTraceScope trace("ZqNtUI.dll: DrvDeviceCapabilities()DCMediaTypes()");
    return ListRecords<MD_MEDIATYPE>(printerData, MD_KIND_MEDIATYPE, pdwMediaTypeIDs,
                                     [&](const MD_MEDIATYPE& record) { *pdwMediaTypeIDs++ = record.ValueID; });
}

DWORD DCOutBins(CPrinterData& printerData, WORD* pwOutputBinIDs) {
    const CTraceScope trace("ZqNtUI.dll: DrvDeviceCapabilities() DCOutBins()");
    return ListRecords<MD_OUTPUTBIN>(printerData, MD_KIND_OUTPUTBIN, pwOutputBinIDs,
                                     [&](const MD_OUTPUTBIN& record) { *pwOutputBinIDs++ = record.ValueID; });
}
