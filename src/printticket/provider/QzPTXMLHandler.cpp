/*
 * Finds, reads and copies parts of a Print Schema document. Searches pass a test to FindElement
 * and get the first element that the test accepts; readers take the Value below such an element
 * and turn its text into a string, a name or a number. The readers accept null and give an empty
 * result or 0, so a lookup can be passed to them unchecked. CopySubtree reads from this document
 * and writes through the target handler, so that each side uses its own prefixes.
 */
#include "printticket/provider/QzPTXMLHandler.h"
#include <algorithm>
#include <limits>

// ---- finding -----------------------------------------------------------------------------------------------------------
ElementPtr QzPTXMLHandler::FindNamedChild(IXMLDOMElement* pParent, const WCHAR* szKind, XmlName name) const {
    if (!name) return {};
    return FindElement(pParent, [&](IXMLDOMElement* pElement) {   // the name tells siblings apart soonest
        return HasNameAttribute(pElement, name) && IsElement(pElement, Psf(szKind));
    });
}

std::vector<SchemaElement> QzPTXMLHandler::ListElements() const {
    std::vector<SchemaElement> elements;
    FindElement(nullptr, [&](IXMLDOMElement* pElement) {
        const std::u16string local = GetLocalName(pElement);
        // Psf with the element's own local name leaves only the namespace to be tested, so a
        // Feature of a foreign namespace is listed as Other.
        const ElementKind eKind = IsElement(pElement, Psf(local.c_str())) ? GetElementKind(local) : ElementKind::Other;
        elements.push_back({ElementPtr::Share(pElement), eKind, GetNameAttribute(pElement)});
        // Accepting nothing makes the search visit them all.
        return false;
    });
    return elements;
}

ElementPtr QzPTXMLHandler::FindOptionByScoredPropertyValue(IXMLDOMElement* pFeature, XmlName property, WORD wValue) const {
    return FindElement(pFeature, [&](IXMLDOMElement* pElement) {
        const ElementPtr pProperty = FindScoredProperty(pElement, property);
        // The numbers must be exactly equal: 210.5 doesn't match 210. A property whose text is no
        // number reads 0 and so matches 0.
        return pProperty && GetValueNumber(pProperty.Get()) == wValue;
    });
}

ElementPtr QzPTXMLHandler::FindOptionByScoredPropertyText(IXMLDOMElement* pFeature, XmlName property, std::u16string_view text,
                                                          std::u16string_view optionName) const {
    return FindElement(pFeature, [&](IXMLDOMElement* pElement) {
        // Compares the local part only; the namespace of the Option's name doesn't matter.
        if (GetNameAttribute(pElement).local != optionName) return false;
        const ElementPtr pProperty = FindScoredProperty(pElement, property);
        return pProperty && GetValueText(pProperty.Get()) == text;
    });
}

// ---- reading -----------------------------------------------------------------------------------------------------------
std::u16string QzPTXMLHandler::GetValueText(IXMLDOMElement* pElement) const {
    // Null must end here, since FindChildElement would take it for the root.
    if (!pElement) return {};
    const ElementPtr pValue = FindChildElement(pElement, Psf(u"Value"));
    BStr text;
    if (!pValue || FAILED(pValue->get_text(text.Out()))) return {};
    return std::u16string(text.View());
}

XmlNameText QzPTXMLHandler::GetValueName(IXMLDOMElement* pElement) const {
    const std::u16string text = GetValueText(pElement);
    // An empty text would otherwise resolve to the default namespace with an empty local part.
    return text.empty() ? XmlNameText() : ResolveQName(pElement, text);
}

double QzPTXMLHandler::GetValueNumber(IXMLDOMElement* pElement) const { return wcstod(GetValueText(pElement).c_str(), nullptr); }

bool QzPTXMLHandler::ClampToParameterRange(XmlName parameterDef, DWORD* pdwValue) const {
    const ElementPtr pDefinition = FindParameterDef(parameterDef);
    if (!pDefinition) return false;
    const ElementPtr pMax = FindProperty(pDefinition.Get(), Psf(u"MaxValue"));
    if (!pMax) return false;
    const auto readBound = [&](const ElementPtr& pBound) {
        // Clamped while still a double, because converting a number outside the range of DWORD is
        // undefined: -5 becomes 0.
        return static_cast<DWORD>(std::clamp<double>(GetValueNumber(pBound.Get()), 0, std::numeric_limits<DWORD>::max()));
    };
    // A missing MinValue reads 0. The upper bound is applied last and wins: with a minimum of 10
    // and a maximum of 5, a value of 7 becomes 10 and then 5.
    const DWORD dwMin = readBound(FindProperty(pDefinition.Get(), Psf(u"MinValue")));
    *pdwValue = std::min(std::max(*pdwValue, dwMin), readBound(pMax));
    return true;
}

// ---- whole documents -----------------------------------------------------------------------------------------------------
HRESULT QzPTXMLHandler::RemoveProperties(IXMLDOMElement* pParent) {
    while (const ElementPtr pProperty = FindChildElement(pParent, Psf(u"Property"))) {
        const HRESULT hr = RemoveChild(pParent, pProperty.Get());
        // Without this return the search would find the same Property for ever.
        if (FAILED(hr)) return hr;
    }
    return S_OK;
}

void QzPTXMLHandler::SetXPathNamespaces() {
    if (!GetDocument()) return;
    std::u16string declarations;
    for (const WCHAR* szUri : {PSF_URI, PSK_URI, PRIVATE_URI}) {
        const std::u16string prefix = GetNamespacePrefix(szUri);
        // Queries need a prefix before the name, and a declaration with an empty one would be
        // malformed.
        if (prefix.empty()) continue;
        if (!declarations.empty()) declarations += u' ';
        declarations += u"xmlns:" + prefix + u"='" + szUri + u"'";
    }
    const auto setProperty = [&](const WCHAR* szName, std::u16string_view text) {
        // value owns the string that the VARIANT only borrows, so it must outlive the call.
        const BStr value(text);
        VARIANT property{};
        property.vt = VT_BSTR;
        property.bstrVal = value.Get();
        GetDocument()->setProperty(BStr(szName).Get(), property);
    };
    setProperty(u"SelectionLanguage", u"XPath");
    setProperty(u"SelectionNamespaces", declarations);
}

HRESULT QzPTXMLHandler::CopySubtree(QzPTXMLHandler& target, IXMLDOMElement* pSource, IXMLDOMElement* pTargetParent,
                                    IXMLDOMElement** ppCopy) const {
    if (ppCopy) *ppCopy = nullptr;
    // Here a null parent isn't taken for the root.
    if (!pSource || !pTargetParent) return E_INVALIDARG;
    // A Value is rebuilt from its type and text, and ppCopy stays null for it.
    if (IsElement(pSource, Psf(u"Value"))) {
        std::u16string xsi;
        GetPrefixForNamespace(pSource, XSI_URI, &xsi);
        BStr text;
        const HRESULT hr = pSource->get_text(text.Out());
        if (FAILED(hr)) return hr;
        return target.CreateValue(pTargetParent, GetQNameAttribute(pSource, (xsi + u":type").c_str()), std::u16string(text.View()).c_str());
    }
    BStr uri;
    pSource->get_namespaceURI(uri.Out());
    const XmlNameText element{std::u16string(uri.View()), GetLocalName(pSource)};
    const XmlNameText name = GetNameAttribute(pSource);
    ElementPtr pCopy;
    // A name without a namespace isn't carried over: the copy then has no name attribute.
    HRESULT hr = target.CreateNamedElement(pTargetParent, element, name.uri.empty() ? XmlName{} : name, pCopy.Out());
    FindElement(pSource, [&](IXMLDOMElement* pChild) {
        // The first failure ends the search; what was copied by then stays in the target.
        if (SUCCEEDED(hr)) hr = CopySubtree(target, pChild, pCopy.Get());
        return FAILED(hr);
    });
    if (ppCopy) *ppCopy = pCopy.Detach();
    return hr;
}
