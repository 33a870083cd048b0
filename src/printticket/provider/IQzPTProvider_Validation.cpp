#include <algorithm>
#include <vector>
#include "common/ComPtr.h"
#include "common/DebugLog.h"
#include "printerdata/CPrinterData.h"
#include "printticket/caps/IQzPrintCapabilities.h"
#include "printticket/provider/IQzDM2PT.h"
#include "printticket/provider/IQzPTProvider.h"
#include "printticket/provider/KeptSetup.h"
#include "printticket/pt2dm/IQzPT2DM.h"

namespace {

// ---- what the printer can't know -----------------------------------------------------------------------------------------
bool IsUnderstood(const QzPTXMLHandler& ticket, const QzPTXMLHandler& capabilities, IXMLDOMElement* pElement, ElementKind eParent) {
    BStr uri;
    pElement->get_namespaceURI(uri.Out());
    if (!capabilities.HasNamespace(std::u16string(uri.View()).c_str())) return false;
    if (!MayHold(eParent, GetElementKind(GetLocalName(pElement)))) return false;
    const XmlNameText name = ticket.GetNameAttribute(pElement);
    return !name || capabilities.HasNamespace(name.uri.c_str());
}

void RemoveUnknownNodes(QzPTXMLHandler& ticket, const QzPTXMLHandler& capabilities, IXMLDOMElement* pParent) {
    const ElementKind eParent = GetElementKind(GetLocalName(pParent));
    ticket.FindElement(pParent, [&](IXMLDOMElement* pElement) {
        if (IsUnderstood(ticket, capabilities, pElement, eParent))
            RemoveUnknownNodes(ticket, capabilities, pElement);
        else
            ticket.RemoveChild(pParent, pElement);
        return false;
    });
}

// ---- what the driver makes of the rest -------------------------------------------------------------------------------------
ComPtr<IXMLDOMDocument2> CreateEmptyTicket() {
    void* pNew = nullptr;
    if (FAILED(CoCreateInstance(CLSID_DOMDocument60, nullptr, CLSCTX_INPROC_SERVER, IID_IXMLDOMDocument2, &pNew))) return {};
    ComPtr<IXMLDOMDocument2> pDocument(static_cast<IXMLDOMDocument2*>(pNew));
    VARIANT_BOOL bLoaded = VARIANT_FALSE;
    pDocument->put_async(VARIANT_FALSE);
    const std::u16string xml =
        u"<?xml version=\"1.0\" encoding=\"UTF-8\"?><psf:PrintTicket xmlns:psf=\"" + std::u16string(PSF_URI) + u"\"/>";
    return pDocument->loadXML(BStr(xml).Get(), &bLoaded) == S_OK ? pDocument : ComPtr<IXMLDOMDocument2>();
}

struct TopLevelElement {
    ElementPtr pElement;
    ElementKind eKind;
    XmlNameText name;
};

std::vector<TopLevelElement> ListElements(const QzPTXMLHandler& document) {
    std::vector<TopLevelElement> elements;
    document.FindElement(nullptr, [&](IXMLDOMElement* pElement) {
        elements.push_back({ElementPtr::Share(pElement), GetElementKind(GetLocalName(pElement)), document.GetNameAttribute(pElement)});
        return false;
    });
    return elements;
}

void ListParameterRefs(const QzPTXMLHandler& document, IXMLDOMElement* pParent, std::vector<XmlNameText>& names) {
    document.FindElement(pParent, [&](IXMLDOMElement* pElement) {
        if (IsElement(pElement, Psf(u"ParameterRef"))) names.push_back(document.GetNameAttribute(pElement));
        ListParameterRefs(document, pElement, names);
        return false;
    });
}

// Everything that the printer has a say in comes from the new ticket; Features that it doesn't write stay as they were, with the
// parameters that they refer to.
HRESULT Merge(QzPTXMLHandler& ticket, const QzPTXMLHandler& capabilities, const QzPTXMLHandler& newTicket) {
    std::vector<TopLevelElement> former = ListElements(ticket);
    const auto removeFormer = [&](ElementKind eKind, const XmlNameText& name) {
        const auto it =
            std::ranges::find_if(former, [&](const TopLevelElement& element) { return element.eKind == eKind && element.name == name; });
        if (!name || it == former.end()) return;
        ticket.RemoveChild(nullptr, it->pElement.Get());
        former.erase(it);
    };
    std::vector<XmlNameText> keptParameters;
    for (const TopLevelElement& element : former)
        if (element.eKind == ElementKind::Feature && !newTicket.FindFeature(nullptr, element.name))
            ListParameterRefs(ticket, element.pElement.Get(), keptParameters);
    for (const TopLevelElement& known : ListElements(capabilities)) {
        if (known.eKind == ElementKind::Feature || std::ranges::find(keptParameters, known.name) != keptParameters.end()) continue;
        removeFormer(known.eKind == ElementKind::ParameterDef ? ElementKind::ParameterInit : known.eKind, known.name);
    }
    HRESULT hr = S_OK;
    for (const TopLevelElement& written : ListElements(newTicket)) {
        removeFormer(written.eKind, written.name);
        if (SUCCEEDED(hr)) hr = newTicket.CopySubtree(ticket, written.pElement.Get(), ticket.GetRootElement());
    }
    return hr;
}

}   // namespace

HRESULT IQzPTProvider::ValidatePrintTicket(IXMLDOMDocument2* pTicket) {
    const CTraceScope trace("IQzPTProvider::ValidatePrintTicket");
    if (!pTicket) return E_INVALIDARG;
    if (!m_pPrinterData) return E_UNEXPECTED;
    try {
        const ComScope com;
        ElementPtr pRoot;
        if (pTicket->get_documentElement(pRoot.Out()) != S_OK) return E_INVALIDARG;
        QzPTXMLHandler capabilities;
        if (BuildCapabilities(nullptr, capabilities) == S_OK) CorrectPrintTicket(pTicket, capabilities);
        return S_PT_CONFLICT_RESOLVED;
    } catch (const std::bad_alloc&) { return E_OUTOFMEMORY; }
}

void IQzPTProvider::CorrectPrintTicket(IXMLDOMDocument2* pTicket, const QzPTXMLHandler& capabilities) {
    QzPTXMLHandler ticket;
    if (ticket.AttachDocument(pTicket) != S_OK) return;
    RemoveUnknownNodes(ticket, capabilities, ticket.GetRootElement());
    RebuildPrintTicket(ticket, capabilities);
}

// From the ticket into the printer's current settings, which correct it, and back.
HRESULT IQzPTProvider::RebuildPrintTicket(QzPTXMLHandler& ticket, const QzPTXMLHandler& capabilities) {
    std::vector<BYTE> settings = CopyDevMode(m_pPrinterData->GetDevModeW());
    if (settings.empty()) return S_FALSE;
    const KeptSetup kept(m_pPrinterData.get());
    auto* pSettings = reinterpret_cast<DEVMODEW*>(settings.data());
    ULONG cbSettings = static_cast<ULONG>(settings.size());
    HRESULT hr =
        IQzPT2DM(m_pPrinterData.get()).ConvertPrintTicketToDevMode(ticket.GetDocument(), cbSettings, pSettings, &cbSettings, &pSettings);
    if (hr != S_OK) return hr;
    m_pPrinterData->SetCurrentDevMode(pSettings);

    QzPTXMLHandler newTicket;
    hr = newTicket.AttachDocument(CreateEmptyTicket().Get());
    if (hr != S_OK) return hr;
    newTicket.SetQualifiedAttribute(nullptr, u"version", {nullptr, u"1"});
    hr = IQzDM2PT(m_pPrinterData.get())
             .ConvertDevModeToPrintTicket(cbSettings, pSettings, newTicket.GetDocument(), capabilities.GetDocument());
    return SUCCEEDED(hr) ? Merge(ticket, capabilities, newTicket) : hr;
}
