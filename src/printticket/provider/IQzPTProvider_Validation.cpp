/*
 * Rebuilds a ticket so that it says what the driver makes of it. The ticket is converted into a
 * copy of the current device mode, and that is written into a new, empty ticket. Merge then puts
 * the new elements into the old ticket, takes out those that they replace and prunes the rest to
 * what the capabilities understand. The caller's document is edited in place, and only from Merge
 * on.
 */
#include <algorithm>
#include <vector>
#include "common/XmlDocuments.h"
#include "printerdata/CPrinterData.h"
#include "printticket/provider/IQzDM2PT.h"
#include "printticket/provider/IQzPTProvider.h"
#include "printticket/provider/KeptSettings.h"
#include "printticket/pt2dm/IQzPT2DM.h"

namespace {

// ---- what the printer can't know -----------------------------------------------------------------------------------------
bool IsUnderstood(const QzPTXMLHandler& ticket, const QzPTXMLHandler& capabilities, IXMLDOMElement* pElement, ElementKind eParent) {
    BStr uri;
    pElement->get_namespaceURI(uri.Out());
    // Three things have to hold: the capabilities use the element's namespace, its kind may stand
    // below the parent's, and the namespace of its name attribute, if it has one, is used as well.
    // The names themselves aren't compared, so an unknown name in a known namespace passes.
    if (!capabilities.HasNamespace(std::u16string(uri.View()).c_str())) return false;
    if (!CheckChildKind(eParent, GetElementKind(GetLocalName(pElement)))) return false;
    const XmlNameText name = ticket.GetNameAttribute(pElement);
    return !name || capabilities.HasNamespace(name.uri.c_str());
}

// Whether anything remains of it: a Feature without any Option chooses nothing.
bool KeepKnownNodes(QzPTXMLHandler& ticket, const QzPTXMLHandler& capabilities, IXMLDOMElement* pElement, ElementKind eParent) {
    if (!IsUnderstood(ticket, capabilities, pElement, eParent)) return false;
    const ElementKind eKind = GetElementKind(GetLocalName(pElement));
    // Children are pruned before their parent is judged. The callback returns false so that the
    // search goes on to the next child; nothing is being looked for.
    ticket.FindElement(pElement, [&](IXMLDOMElement* pChild) {
        if (!KeepKnownNodes(ticket, capabilities, pChild, eKind)) ticket.RemoveChild(pElement, pChild);
        return false;
    });
    // A Feature whose only Option was just removed gives false here, and the caller then removes
    // the Feature itself.
    return eKind != ElementKind::Feature || ticket.FindFirstOption(pElement);
}

// ---- what the driver makes of the rest -------------------------------------------------------------------------------------
ComPtr<IXMLDOMDocument2> CreateEmptyTicket() {
    ComPtr<IXMLDOMDocument2> pTicket;
    const std::u16string xml =
        u"<?xml version=\"1.0\" encoding=\"UTF-8\"?><psf:PrintTicket xmlns:psf=\"" + std::u16string(PSF_URI) + u"\"/>";
    LoadXmlText(BStr(xml), &pTicket);
    return pTicket;
}

void ListParameterRefs(const QzPTXMLHandler& document, IXMLDOMElement* pParent, std::vector<XmlNameText>& names) {
    // Collects at every depth, since references can stand deep inside Options; false keeps the
    // search going.
    document.FindElement(pParent, [&](IXMLDOMElement* pElement) {
        if (IsElement(pElement, Psf(u"ParameterRef"))) names.push_back(document.GetNameAttribute(pElement));
        ListParameterRefs(document, pElement, names);
        return false;
    });
}

// By any of its names.
bool Tell(std::span<const SchemaElement> elements, ElementKind eKind, const IQzPT2DM::SettingNames& setting) {
    return std::ranges::any_of(elements,
                               [&](const SchemaElement& element) { return element.eKind == eKind && setting.Include(element.name); });
}

HRESULT AppendAll(QzPTXMLHandler& ticket, const QzPTXMLHandler& newTicket, std::span<const SchemaElement> written) {
    std::vector<ElementPtr> copies;
    for (const SchemaElement& element : written) {
        // Each copy is noted as it is made. If the third fails, the loop below takes the first two
        // out again.
        const HRESULT hr = newTicket.CopySubtree(ticket, element.pElement.Get(), ticket.GetRootElement(), copies.emplace_back().Out());
        if (SUCCEEDED(hr)) continue;
        for (const ElementPtr& pCopy : copies) ticket.RemoveChild(nullptr, pCopy.Get());
        return hr;
    }
    return S_OK;
}

// Everything that the printer has a say in comes from the new ticket; Features that it doesn't write stay as they were, with the
// parameters that they refer to. The ticket stays whole when that fails.
HRESULT Merge(QzPTXMLHandler& ticket, const QzPTXMLHandler& capabilities, const QzPTXMLHandler& newTicket) {
    // Listed before anything is appended; otherwise the new elements would count as former ones
    // and be removed as their own predecessors.
    std::vector<SchemaElement> former = ticket.ListElements();
    const std::vector<SchemaElement> written = newTicket.ListElements();
    const HRESULT hr = AppendAll(ticket, newTicket, written);
    if (FAILED(hr)) return hr;

    const auto remove = [&](const SchemaElement& element) { ticket.RemoveChild(nullptr, element.pElement.Get()); };
    std::erase_if(former, [&](const SchemaElement& element) {
        // Names are compared as a set, so an old element also goes when the new ticket writes the
        // same setting under another of its names.
        const bool bWritten = Tell(written, element.eKind, IQzPT2DM::GetNamesOf(element.eKind, element.name));
        if (bWritten) remove(element);
        return bWritten;
    });
    if (former.empty()) return S_OK;
    std::vector<XmlNameText> keptParameters;
    // Only Features that are still in the list count: a parameter that only a replaced Feature
    // referred to isn't kept for its sake.
    for (const SchemaElement& element : former)
        if (element.eKind == ElementKind::Feature) ListParameterRefs(ticket, element.pElement.Get(), keptParameters);
    const std::vector<SchemaElement> known = capabilities.ListElements();
    for (const SchemaElement& element : former) {
        // Tickets give a parameter's value in a ParameterInit, capabilities describe it in a
        // ParameterDef, so the kind is exchanged before comparing.
        const ElementKind eKnown = element.eKind == ElementKind::ParameterInit ? ElementKind::ParameterDef : element.eKind;
        // True for an element other than a Feature that the printer knows but didn't write, and
        // that no remaining Feature refers to. A known ParameterInit without a reference goes;
        // with one it stays, as long as KeepKnownNodes accepts it.
        const bool bSaysNothing = element.eKind != ElementKind::Feature &&
                                  Tell(known, eKnown, IQzPT2DM::GetNamesOf(element.eKind, element.name)) &&
                                  std::ranges::find(keptParameters, element.name) == keptParameters.end();
        if (bSaysNothing || !KeepKnownNodes(ticket, capabilities, element.pElement.Get(), ElementKind::PrintTicket)) remove(element);
    }
    return S_OK;
}

}   // namespace

// From the ticket into the printer's current settings, which correct it, and back.
HRESULT IQzPTProvider::RebuildPrintTicket(IXMLDOMDocument2* pTicket, const QzPTXMLHandler& capabilities) {
    QzPTXMLHandler ticket, newTicket;
    HRESULT hr = ticket.AttachDocument(pTicket);
    // A success code other than S_OK means that there is no usable ticket, which would otherwise
    // pass for a success.
    if (hr != S_OK) return FAILED(hr) ? hr : E_INVALIDARG;
    const KeptSettings kept(*m_pPrinterData);
    // A copy, so that the conversion below doesn't write into the printer data's own device mode.
    std::vector<BYTE> settings = CopyDevMode(m_pPrinterData->GetDevModeW());
    if (settings.empty()) return E_FAIL;
    auto* pSettings = reinterpret_cast<DEVMODEW*>(settings.data());
    ULONG cbSettings = static_cast<ULONG>(settings.size());
    // The same buffer is input and output, and size and pointer are updated for the steps that
    // follow.
    hr = IQzPT2DM(m_pPrinterData.get()).ConvertPrintTicketToDevMode(pTicket, cbSettings, pSettings, &cbSettings, &pSettings);
    if (hr != S_OK) return hr;   // a ticket that tells nothing is fine
    // The writer below gets the same printer data, so these have to hold the corrected settings
    // first.
    m_pPrinterData->SetCurrentDevMode(pSettings);

    hr = newTicket.AttachDocument(CreateEmptyTicket().Get());
    if (hr != S_OK) return FAILED(hr) ? hr : E_FAIL;
    // The root from CreateEmptyTicket has only its namespace, so the version is added here.
    newTicket.SetQualifiedAttribute(nullptr, u"version", {nullptr, u"1"});
    hr = IQzDM2PT(m_pPrinterData.get())
             .ConvertDevModeToPrintTicket(cbSettings, pSettings, newTicket.GetDocument(), capabilities.GetDocument());
    // The old ticket is only touched once the new one has been written successfully.
    return SUCCEEDED(hr) ? Merge(ticket, capabilities, newTicket) : hr;
}
