// What the XPS document converter asks about the page before it prints.
#include "api/Exports.h"
#include "api/ModelIds.h"
#include "common/DebugLog.h"
#include "common/Handles.h"
#include "entry/PrinterDataHolder.h"
#include "printerdata/DocumentPaper.h"

namespace {

// Of the upright page, in micrometres.
PaperExtent GetDeviceExtent(const MD_PAPERAREA& area, const MD_BASE* pModel) {
    constexpr int TENTHS_PER_INCH = 254;
    if (!pModel || !pModel->RefResolutionX || !pModel->RefResolutionY) return {};
    return {MulDiv(area.PrintablePortWidth * 100, TENTHS_PER_INCH, pModel->RefResolutionX),
            MulDiv(area.PrintablePortLength * 100, TENTHS_PER_INCH, pModel->RefResolutionY)};
}

RECT GetPaperArea(const Settings& settings, const MD_PAPERSIZE& paper) {
    const LONG lWidth = paper.PageSizeWidth * 100, lLength = paper.PageSizeLength * 100;
    const WORD wPDL = PdlForModelRecords(settings.pSetup ? settings.pSetup->bPdlID : WORD{PDL_XPS});
    const MD_PAPERAREA* pArea = ToPrinterData(settings.pPrinterData)->FindPaperArea(settings.pDevMode->dmPaperSize, wPDL);
    const LONG lLeft = (pArea ? pArea->PageOffsetPortX : paper.PageOffsetPortX) * 100;
    const LONG lTop = (pArea ? pArea->PageOffsetPortY : paper.PageOffsetPortY) * 100;
    const PaperExtent extent = pArea ? GetDeviceExtent(*pArea, settings.pModel) : PaperExtent{};
    if (!extent) return {lLeft, lTop, lWidth - lLeft, lLength - lTop};
    return {lLeft, lTop, lLeft + extent.lWidth, lTop + extent.lLength};
}

RECT GetImageableArea(const Settings& settings) {
    const MD_PAPERSIZE* pPaper = IsCustomPaper(settings) ? nullptr : GetModelPaper(settings.pPrinterData, settings.pMain->wPaperSizeIndex);
    if (pPaper) return GetPaperArea(settings, *pPaper);
    const PaperExtent extent = GetCustomExtent(settings);
    if (!extent) return {};
    return {CUSTOM_MARGIN, CUSTOM_MARGIN, extent.lWidth - CUSTOM_MARGIN, extent.lLength - CUSTOM_MARGIN};
}

void FillProperty(const Settings& settings, std::u16string_view name, PrintPropertyValue& property) {
    if (name == u"MxdcImageableArea") {
        auto& buffer = property.value.propertyBlob;
        const bool bTooSmall = property.ePropertyType == PRINT_PROPERTY_BUFFER && buffer.cbBuf && buffer.cbBuf < sizeof(RECT);
        property.ePropertyType = PRINT_PROPERTY_BUFFER;
        buffer.cbBuf = sizeof(RECT);   // also tells who has no room how much it takes
        if (!buffer.pBuf || bTooSmall) return;
        const RECT area = GetImageableArea(settings);
        std::memcpy(buffer.pBuf, &area, sizeof area);
        DebugLogPrintUnknown("MxdcGetPDEVAdjustment() - MxdcImageableArea - %d, %d, %d, %d\n", area.left, area.top, area.right,
                             area.bottom);
    } else if (name == u"MxdcDotsPerInch") {
        property.ePropertyType = PRINT_PROPERTY_INT32;
        property.value.propertyInt32 = static_cast<INT>(settings.pMain->dwResolution);
        DebugLogPrintUnknown("MxdcGetPDEVAdjustment() - MxdcDotsPerInch\n");
    }
}

}   // namespace

HRESULT MxdcGetPDEVAdjustment(HANDLE hPrinter, ULONG cbDevMode, const DEVMODEW* pDevMode, ULONG, const void*, ULONG cbNotZero,
                              PrintPropertiesCollection* pProperties) try {
    const CTraceScope trace("MxdcGetPDEVAdjustment()");
    if (!cbNotZero || !pProperties || !pProperties->propertiesCollection || !hPrinter) return E_FAIL;
    if (!pDevMode || cbDevMode < sizeof(DEVMODEW) || cbDevMode < GetDevModeSize(pDevMode)) return E_FAIL;
    if (pDevMode->dmSize < sizeof(DEVMODEW)) return E_FAIL;

    PrinterDataHolder printerData;
    const std::u16string name = GetPrinterName(hPrinter);
    if (name.empty() || !printerData || !printerData->Setup(hPrinter, name.c_str(), DRIVER_PLATFORM, TRUE, TRUE, nullptr)) return E_FAIL;
    std::vector<BYTE> devMode = CopyDevMode(pDevMode);
    const Settings settings(printerData.Get(), reinterpret_cast<DEVMODEW*>(devMode.data()));
    if (!settings.pMain) return E_FAIL;
    DebugLogPrintUnknown("MxdcGetPDEVAdjustment() - idx: %d\n", settings.pMain->wPaperSizeIndex);
    DebugLogPrintUnknown("MxdcGetPDEVAdjustment() - dmPaperSize: %d\n", settings.pDevMode->dmPaperSize);

    for (ULONG n = 0; n < pProperties->numberOfProperties; ++n) {
        PrintNamedProperty& property = pProperties->propertiesCollection[n];
        if (property.propertyName) FillProperty(settings, property.propertyName, property.propertyValue);
    }
    return S_OK;
} catch (...) { return E_FAIL; }
