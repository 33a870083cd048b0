/*
 * Builds capabilities documents for a printer and marks the options that settings or a ticket rule
 * out. WriteDocument fills a base document with features and keeps its XML text in m_text, so
 * later calls need only parse it. Lists and marks are added afterwards to the document in hand and
 * stay out of that text. GetTicketDocument holds one more document, lists included, until its
 * watch reports a change.
 */
#include "printticket/caps/IQzPrintCapabilities.h"
#include "common/XmlDocuments.h"
#include "printticket/caps/BaseDocument.h"
#include "printticket/caps/CapabilitiesWriter.h"
#include "printticket/caps/MarkRules.h"
#include "printticket/provider/KeptSettings.h"
#include "printticket/provider/TicketPaper.h"
#include "printticket/pt2dm/IQzPT2DM.h"

namespace {

// Both steps add to features that must already exist, so the document has to come from GetDocument
// or be just as complete.
void WriteLists(QzPTXMLHandler& document, CApiPrinterData* pPrinterData) {
    CapabilitiesWriter writer(document, pPrinterData);
    writer.WriteCustomPaperOptions();
    writer.WriteStoredLists();
}

}   // namespace

HRESULT IQzPrintCapabilities::BuildPrintCapabilities(HANDLE hPrinter, CApiPrinterData* pPrinterData, IXMLDOMDocument2** ppCapabilities,
                                                     DEVMODEW* pDevMode) {
    // Checked first, because the pointer is cleared next; failures after that leave the caller
    // with null.
    if (!ppCapabilities) return E_INVALIDARG;
    *ppCapabilities = nullptr;
    if (!hPrinter || !pPrinterData) return E_INVALIDARG;
    const ComScope com;
    QzPTXMLHandler document;
    const HRESULT hr = GetDocument(pPrinterData, document);
    // S_FALSE also ends here, so S_OK is the one result that comes with a document.
    if (hr != S_OK) return hr;
    OptionMarks(document).MarkStaplePositions(pPrinterData, ConstraintLevel::PrintTicketSettings, pDevMode);
    WritePageImageableSize(pPrinterData, document, pDevMode ? pDevMode : pPrinterData->GetDevModeW());
    *ppCapabilities = ComPtr<IXMLDOMDocument2>::Share(document.GetDocument()).Detach();
    return S_OK;
}

const QzPTXMLHandler* IQzPrintCapabilities::GetTicketDocument(CPrinterData* pPrinterData) {
    // The pointer belongs to this object and is valid until a later call finds a change and drops
    // the document.
    if (m_pTicketDocument && m_pTicketDocument->watch.IsUnchanged()) return &m_pTicketDocument->document;
    m_pTicketDocument.reset();
    auto pNew = std::make_unique<TicketDocument>();
    // The new document is stored only once it is complete; on failure nothing is held and the next
    // call builds again.
    if (GetDocument(pPrinterData, pNew->document) != S_OK) return nullptr;
    WriteLists(pNew->document, pPrinterData);
    m_pTicketDocument = std::move(pNew);
    return &m_pTicketDocument->document;
}

HRESULT IQzPrintCapabilities::GetDocument(CApiPrinterData* pPrinterData, QzPTXMLHandler& document) {
    ComPtr<IXMLDOMDocument2> pDocument;
    HRESULT hr = m_text.Get() ? LoadXmlText(m_text, &pDocument) : WriteDocument(pPrinterData, &pDocument);
    // With a document in hand, a failure from WriteDocument is replaced by the result of attaching
    // it, so a partial document still counts as success.
    if (!pDocument) return hr;
    hr = document.AttachDocument(pDocument.Get());
    document.UseRootNamespaces();
    return hr;
}

// A document that lacks something is good enough for this call; the next one tries again.
HRESULT IQzPrintCapabilities::WriteDocument(CApiPrinterData* pPrinterData, ComPtr<IXMLDOMDocument2>* ppDocument) {
    ComPtr<IXMLDOMDocument2> pDocument;
    QzPTXMLHandler document;
    HRESULT hr = LoadBaseDocument(pPrinterData, &pDocument);
    if (hr == S_OK) hr = document.AttachDocument(pDocument.Get());
    document.UseRootNamespaces();
    if (hr == S_OK) hr = CapabilitiesWriter(document, pPrinterData).WriteFeatures();
    if (!document.GetDocument() || hr == S_FALSE) return hr;
    // Only a complete document is kept as text. This must come before the move, which empties
    // pDocument.
    if (hr == S_OK) pDocument->get_xml(m_text.Out());
    *ppDocument = std::move(pDocument);
    return hr;
}

HRESULT IQzPrintCapabilities::MarkConstrainedOptions(QzPTXMLHandler* pCapabilities, CApiPrinterData* pPrinterData) {
    if (!pCapabilities || !pPrinterData) return E_INVALIDARG;
    // Lists come first, so that their options are present when the marks are set.
    WriteLists(*pCapabilities, pPrinterData);
    MarkBySettings(*pCapabilities, pPrinterData);
    return S_OK;
}

HRESULT IQzPrintCapabilities::ApplyTicketConstraints(CApiPrinterData* pPrinterData, IXMLDOMDocument2* pTicket,
                                                     IXMLDOMDocument2* pCapabilities) {
    // Without a ticket nothing is constrained, so this is success even if the other arguments are
    // null.
    if (!pTicket) return S_OK;
    if (!pPrinterData || !pCapabilities) return E_INVALIDARG;
    QzPTXMLHandler ticket, capabilities;
    HRESULT hr = ticket.AttachDocument(pTicket);
    if (hr == S_OK) hr = capabilities.AttachDocument(pCapabilities);
    if (hr != S_OK) return hr;

    // The conversion writes into this copy, not into the printer's own DEVMODE. The marks then
    // follow from the ticket and the converted settings together.
    std::vector<BYTE> settings = CopyDevMode(pPrinterData->GetDevModeW());
    if (settings.empty()) return S_FALSE;
    auto* pSettings = reinterpret_cast<DEVMODEW*>(settings.data());
    ULONG cbSettings = static_cast<ULONG>(settings.size());
    const KeptSettings kept(*ToPrinterData(pPrinterData));
    hr = IQzPT2DM(pPrinterData).ConvertPrintTicketToDevMode(pTicket, cbSettings, pSettings, &cbSettings, &pSettings);
    if (FAILED(hr)) return hr;
    MarkByTicket(capabilities, ticket, Settings(pPrinterData, pSettings));
    return S_OK;
}
