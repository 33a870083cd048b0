#include "printticket/caps/IQzPrintCapabilities.h"
#include "constraint/CDMConstraint.h"
#include "printticket/caps/BaseDocument.h"
#include "printticket/caps/CapabilitiesWriter.h"
#include "printticket/provider/TicketPaper.h"

namespace {

HRESULT LoadDocument(const BStr& text, ComPtr<IXMLDOMDocument2>* ppDocument) {
    void* pNew = nullptr;
    HRESULT hr = CoCreateInstance(CLSID_DOMDocument60, nullptr, CLSCTX_INPROC_SERVER, IID_IXMLDOMDocument2, &pNew);
    if (FAILED(hr)) return hr;
    ComPtr<IXMLDOMDocument2> pDocument(static_cast<IXMLDOMDocument2*>(pNew));
    pDocument->put_async(VARIANT_FALSE);
    VARIANT_BOOL bLoaded = VARIANT_FALSE;
    hr = pDocument->loadXML(text.Get(), &bLoaded);
    if (hr == S_OK) *ppDocument = std::move(pDocument);
    return hr;
}

}   // namespace

HRESULT IQzPrintCapabilities::BuildPrintCapabilities(HANDLE hPrinter, CApiPrinterData* pPrinterData, IXMLDOMDocument2** ppCapabilities,
                                                     DEVMODEW* pDevMode) {
    if (!ppCapabilities) return E_INVALIDARG;
    *ppCapabilities = nullptr;
    if (!hPrinter || !pPrinterData) return E_INVALIDARG;
    const ComScope com;
    ComPtr<IXMLDOMDocument2> pDocument;
    HRESULT hr = m_text.Get() ? LoadDocument(m_text, &pDocument) : WriteDocument(pPrinterData, &pDocument);
    if (!pDocument) return hr;

    QzPTXMLHandler document;
    hr = document.AttachDocument(pDocument.Get());
    if (hr != S_OK) return hr;
    OptionMarks(document).MarkStaplePositions(pPrinterData, ConstraintLevel::PrintTicketSettings, pDevMode);
    WritePageImageableSize(pPrinterData, document, pDevMode ? pDevMode : pPrinterData->GetDevModeW());
    *ppCapabilities = pDocument.Detach();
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
    if (hr == S_OK) pDocument->get_xml(m_text.Out());
    *ppDocument = std::move(pDocument);
    return hr;
}

HRESULT IQzPrintCapabilities::MarkConstrainedOptions(QzPTXMLHandler* pCapabilities, CApiPrinterData* pPrinterData) {
    if (!pCapabilities || !pPrinterData) return E_INVALIDARG;
    constexpr ConstraintLevel LEVEL = ConstraintLevel::DeviceSettings;
    OptionMarks marks(*pCapabilities);
    CDMConstraint constraint(pPrinterData);
    CapabilitiesWriter writer(*pCapabilities, pPrinterData);
    writer.WriteCustomPaperOptions();
    writer.WriteStoredLists();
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
