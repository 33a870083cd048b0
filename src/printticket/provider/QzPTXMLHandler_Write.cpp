/*
 * Writes Features, Options, parameters, Properties and Values into the document. Elements are
 * appended to their parent as soon as they are made and filled afterwards, so a failure in a later
 * step leaves the unfinished element in the tree. Methods that replace take the old element out
 * first, and the new one goes to the end of its parent's children. Texts are written as given,
 * while names become prefix:local through BuildQName, which may declare a new prefix on the root.
 */
#include "printticket/provider/QzPTXMLHandler.h"

namespace {

struct NumberText {
    // The longest 32-bit number, -2147483648, takes 11 characters and a terminator, so 16 are
    // enough.
    explicit NumberText(LONG lValue) { FormatW(text, std::size(text), u"%d", lValue); }
    WCHAR text[16];
};

}   // namespace

HRESULT QzPTXMLHandler::CreateFeature(IXMLDOMElement* pParent, XmlName name, IXMLDOMElement** ppFeature) {
    return name ? CreateNamedElement(pParent, Psf(u"Feature"), name, ppFeature) : E_INVALIDARG;
}

HRESULT QzPTXMLHandler::CreateOption(IXMLDOMElement* pFeature, XmlName name, IXMLDOMElement** ppOption) {
    // The parent is required, as CreateNamedElement would take null for the root.
    return pFeature ? CreateNamedElement(pFeature, Psf(u"Option"), name, ppOption) : E_INVALIDARG;
}

HRESULT QzPTXMLHandler::CreateScoredProperty(IXMLDOMElement* pParent, XmlName name, IXMLDOMElement** ppProperty) {
    return pParent && name ? CreateNamedElement(pParent, Psf(u"ScoredProperty"), name, ppProperty) : E_INVALIDARG;
}

HRESULT QzPTXMLHandler::CreateValue(IXMLDOMElement* pParent, XmlName type, const WCHAR* szText) {
    if (!pParent || !szText) return E_INVALIDARG;
    ElementPtr pValue;
    std::u16string attribute, typeName;
    HRESULT hr = CreateChildElement(pParent, Psf(u"Value"), pValue.Out());
    if (SUCCEEDED(hr) && type) {
        // The Value is in the tree by now, so BuildQName can find the prefixes declared above it.
        hr = BuildQName(pValue.Get(), type, &typeName);
        if (SUCCEEDED(hr)) hr = BuildQName(pValue.Get(), {XSI_URI, u"type"}, &attribute);
        // For XSD_INTEGER in a document with the usual prefixes, the attribute is xsi:type and its
        // text xsd:integer.
        if (SUCCEEDED(hr)) hr = SetAttribute(pValue.Get(), attribute.c_str(), XSI_URI, typeName.c_str());
    }
    return SUCCEEDED(hr) ? SetElementText(pValue.Get(), szText) : hr;
}

HRESULT QzPTXMLHandler::WriteFeature(IXMLDOMElement* pParent, XmlName name, IXMLDOMElement** ppFeature) {
    if (const ElementPtr pOld = FindFeature(pParent, name)) {
        const HRESULT hr = RemoveChild(pParent, pOld.Get());
        // If the old one can't be removed, nothing is added, or two Features would share the name.
        if (FAILED(hr)) return hr;
    }
    return CreateFeature(pParent, name, ppFeature);
}

HRESULT QzPTXMLHandler::WriteProperty(IXMLDOMElement* pParent, XmlName name, XmlName type, const WCHAR* szText,
                                      IXMLDOMElement** ppProperty) {
    if (const ElementPtr pOld = FindProperty(pParent, name)) RemoveChild(pParent, pOld.Get());
    return CreateProperty(pParent, name, type, szText, ppProperty);
}

HRESULT QzPTXMLHandler::CreateProperty(IXMLDOMElement* pParent, XmlName name, XmlName type, const WCHAR* szText,
                                       IXMLDOMElement** ppProperty) {
    if (ppProperty) *ppProperty = nullptr;
    if (!name) return E_INVALIDARG;
    ElementPtr pProperty;
    HRESULT hr = CreateNamedElement(pParent, Psf(u"Property"), name, pProperty.Out());
    // A null szText makes a Property without a Value of its own.
    if (SUCCEEDED(hr) && szText) hr = CreateValue(pProperty.Get(), type, szText);
    if (SUCCEEDED(hr) && ppProperty) *ppProperty = pProperty.Detach();
    return hr;
}

HRESULT QzPTXMLHandler::WriteProperty(IXMLDOMElement* pParent, XmlName name, LONG lValue) {
    // The temporary lives until the call returns, so its text can be passed by pointer.
    return WriteProperty(pParent, name, XSD_INTEGER, NumberText(lValue).text);
}

HRESULT QzPTXMLHandler::WriteProperty(IXMLDOMElement* pParent, XmlName name, XmlName qualifiedValue) {
    std::u16string value;
    // BuildQName refuses null, so the root is put in here. A prefix found or declared at the
    // parent holds for the new Property, too.
    const HRESULT hr = BuildQName(pParent ? pParent : GetRootElement(), qualifiedValue, &value);
    return SUCCEEDED(hr) ? WriteProperty(pParent, name, XSD_QNAME, value.c_str()) : hr;
}

HRESULT QzPTXMLHandler::CreateParameterInit(XmlName name, XmlName type, const WCHAR* szText) {
    ElementPtr pParameter;
    const HRESULT hr = CreateNamedElement(nullptr, Psf(u"ParameterInit"), name, pParameter.Out());
    return SUCCEEDED(hr) ? CreateValue(pParameter.Get(), type, szText) : hr;
}

HRESULT QzPTXMLHandler::WriteScoredPropertyValue(IXMLDOMElement* pParent, XmlName name, XmlName type, const WCHAR* szText) {
    ElementPtr pProperty;
    const HRESULT hr = CreateScoredProperty(pParent, name, pProperty.Out());
    return SUCCEEDED(hr) ? CreateValue(pProperty.Get(), type, szText) : hr;
}

HRESULT QzPTXMLHandler::WriteScoredPropertyValue(IXMLDOMElement* pParent, XmlName name, LONG lValue) {
    return WriteScoredPropertyValue(pParent, name, XSD_INTEGER, NumberText(lValue).text);
}

HRESULT QzPTXMLHandler::ReplaceScoredPropertyValue(IXMLDOMElement* pParent, XmlName name, XmlName type, const WCHAR* szText) {
    if (const ElementPtr pOld = FindScoredProperty(pParent, name)) RemoveChild(pParent, pOld.Get());
    return WriteScoredPropertyValue(pParent, name, type, szText);
}

HRESULT QzPTXMLHandler::WriteScoredPropertyParameterRef(IXMLDOMElement* pParent, XmlName name, const WCHAR* szParameter) {
    ElementPtr pProperty;
    const HRESULT hr = CreateScoredProperty(pParent, name, pProperty.Out());
    // The parameter takes the namespace of the property's name: a private property refers to a
    // private parameter.
    return SUCCEEDED(hr) ? CreateNamedElement(pProperty.Get(), Psf(u"ParameterRef"), {name.szUri, szParameter}, nullptr) : hr;
}

HRESULT QzPTXMLHandler::CreateParameterDef(const ParameterDef& definition) {
    ElementPtr pDefinition;
    HRESULT hr = definition.name ? CreateNamedElement(nullptr, Psf(u"ParameterDef"), definition.name, pDefinition.Out()) : E_INVALIDARG;
    IXMLDOMElement* pParent = pDefinition.Get();
    const auto write = [&](const WCHAR* szName, XmlName type, const WCHAR* szText) {
        // Once hr has failed, nothing more is written. This matters most if the definition itself
        // wasn't made: pParent is null then, and CreateProperty would write to the root.
        if (SUCCEEDED(hr)) hr = CreateProperty(pParent, Psf(szName), type, szText);
    };
    const auto writeName = [&](const WCHAR* szName, XmlName value) {
        if (SUCCEEDED(hr)) hr = WriteProperty(pParent, Psf(szName), value);
    };

    writeName(u"DataType", definition.type);
    if (definition.szDefault) write(u"DefaultValue", definition.type, definition.szDefault);
    // A type counts as text if its local name contains "string", as XSD_STRING does; its limits
    // are lengths and so integers, while those of other types are written in the type itself. The
    // type must have a local name, which is read here even after a failure.
    if (wcsstr(definition.type.szLocal, u"string")) {
        write(u"MaxLength", XSD_INTEGER, definition.szMax);
        write(u"MinLength", XSD_INTEGER, definition.szMin);
    } else {
        // One bound alone isn't written. Without MaxValue, ClampToParameterRange reports no range.
        if (definition.szMax && definition.szMin) {
            write(u"MaxValue", definition.type, definition.szMax);
            write(u"MinValue", definition.type, definition.szMin);
        }
        write(u"Multiple", definition.type, definition.szMultiple ? definition.szMultiple : u"1");
    }
    writeName(u"Mandatory", Psk(definition.szMandatory));
    write(u"UnitType", XSD_STRING, definition.szUnitType);
    return hr;
}
