#include "printticket/caps/IQzPrintCapabilities.h"
#include "constraint/CDMConstraint.h"
#include "printticket/caps/BaseDocument.h"
#include "printticket/caps/CapabilitiesWriter.h"
#include "printticket/provider/TicketPaper.h"

IQzPrintCapabilities::~IQzPrintCapabilities() {
    const ComScope com;
    m_pDocument.Reset();
}

HRESULT IQzPrintCapabilities::BuildPrintCapabilities(HANDLE hPrinter, CApiPrinterData* pPrinterData, IXMLDOMDocument2** ppCapabilities,
                                                     DEVMODEW* pDevMode) {
    if (!ppCapabilities) return E_INVALIDARG;
    *ppCapabilities = nullptr;
    if (!hPrinter || !pPrinterData) return E_INVALIDARG;
    const ComScope com;
    ComPtr<IXMLDOMDocument2> pDocument = m_pDocument;
    HRESULT hr = pDocument ? S_OK : WriteDocument(pPrinterData, &pDocument);
    if (!pDocument) return hr;

    QzPTXMLHandler document, copy;
    ComPtr<IXMLDOMDocument2> pCopy;
    hr = document.AttachDocument(pDocument.Get());
    if (hr == S_OK) hr = document.CloneDocument(pCopy.Out());
    if (hr == S_OK) hr = copy.AttachDocument(pCopy.Get());
    if (hr != S_OK) return hr;
    OptionMarks(copy).MarkStaplePositions(pPrinterData, ConstraintLevel::PrintTicketSettings, pDevMode);
    WritePageImageableSize(pPrinterData, copy, pDevMode ? pDevMode : pPrinterData->GetDevModeW());
    *ppCapabilities = pCopy.Detach();
    return S_OK;
}

// A document that lacks something is good enough for this call; the next one tries again.
HRESULT IQzPrintCapabilities::WriteDocument(CApiPrinterData* pPrinterData, ComPtr<IXMLDOMDocument2>* ppDocument) {
    ComPtr<IXMLDOMDocument2> pDocument;
    QzPTXMLHandler document;
    HRESULT hr = LoadBaseDocument(pPrinterData, &pDocument);
    if (hr == S_OK) hr = document.AttachDocument(pDocument.Get());
    if (hr == S_OK) hr = CapabilitiesWriter(document, pPrinterData).WriteFeatures();
    if (!document.GetDocument() || hr == S_FALSE) return hr;
    if (hr == S_OK) m_pDocument = pDocument;
    *ppDocument = std::move(pDocument);
    return hr;
}

HRESULT IQzPrintCapabilities::MarkConstrainedOptions(QzPTXMLHandler* pCapabilities, CApiPrinterData* pPrinterData) {
    if (!pCapabilities || !pPrinterData) return E_INVALIDARG;
    constexpr ConstraintLevel LEVEL = ConstraintLevel::DeviceSettings;
    OptionMarks marks(*pCapabilities);
    CDMConstraint constraint(pPrinterData);
    CapabilitiesWriter(*pCapabilities, pPrinterData).WriteCustomPaperOptions();
    if (!constraint.IsDuplexAvailable(static_cast<DEVMODEW*>(nullptr), TRUE)) marks.Constrain(option_groups::DUPLEX, LEVEL);
    if (!constraint.IsBookletAvailable(static_cast<DEVMODEW*>(nullptr), TRUE)) marks.Constrain(option_groups::BOOKLET, LEVEL);
    marks.ConstrainResolutionOptions(pPrinterData, LEVEL);

    const PRINTER_SETUP* pSetup = pPrinterData->GetPrinterSetup();
    if (!pSetup) return S_OK;
    if (!IsOneOf(pSetup->bPdlID, PDL_VPDL, PDL_XPS)) {
        marks.Constrain(option_groups::MIRROR_IMAGE, LEVEL);
        marks.Constrain(option_groups::NEGATIVE_IMAGE, LEVEL);
    }
    if (pSetup->bPdlID == PDL_PDF) marks.Constrain(option_groups::REVERSE_ORIENTATION, LEVEL);
    return S_OK;
}
