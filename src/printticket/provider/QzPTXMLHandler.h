// A Print Schema document, ticket or capabilities: Features with their Options, parameters, Properties and values, found and
// written by name. Wherever a parent may be null, the root element is meant.
#pragma once
#include "printticket/provider/QzXMLHandler.h"

struct SchemaElement {
    ElementPtr pElement;
    ElementKind eKind;
    XmlNameText name;
};

class QzPTXMLHandler : public QzXMLHandler {
public:
    // ---- finding ----
    ElementPtr FindNamedChild(IXMLDOMElement* pParent, const WCHAR* szKind, XmlName name) const;   // direct children only
    ElementPtr FindFeature(IXMLDOMElement* pParent, XmlName name) const { return FindNamedChild(pParent, u"Feature", name); }
    ElementPtr FindOption(IXMLDOMElement* pFeature, XmlName name) const { return FindNamedChild(pFeature, u"Option", name); }
    ElementPtr FindScoredProperty(IXMLDOMElement* pParent, XmlName name) const { return FindNamedChild(pParent, u"ScoredProperty", name); }
    ElementPtr FindProperty(IXMLDOMElement* pParent, XmlName name) const { return FindNamedChild(pParent, u"Property", name); }
    ElementPtr FindParameterInit(XmlName name) const { return FindNamedChild(nullptr, u"ParameterInit", name); }
    ElementPtr FindParameterDef(XmlName name) const { return FindNamedChild(nullptr, u"ParameterDef", name); }
    ElementPtr FindFirstOption(IXMLDOMElement* pFeature, DWORD dwIndex = 0) const {
        return FindChildElement(pFeature, Psf(u"Option"), dwIndex);
    }
    ElementPtr FindParameterRef(IXMLDOMElement* pElement) const { return FindChildElement(pElement, Psf(u"ParameterRef")); }
    std::vector<SchemaElement> ListElements() const;   // those below the root
    ElementPtr FindOptionByScoredPropertyValue(IXMLDOMElement* pFeature, XmlName property, WORD wValue) const;
    ElementPtr FindOptionByScoredPropertyText(IXMLDOMElement* pFeature, XmlName property, std::u16string_view text,
                                              std::u16string_view optionName) const;   // several Options share that name

    // ---- reading; "" and 0 for what isn't there ----
    std::u16string GetValueText(IXMLDOMElement* pElement) const;               // of its Value
    XmlNameText GetValueName(IXMLDOMElement* pElement) const;                  // of a Value that holds a qualified name
    double GetValueNumber(IXMLDOMElement* pElement) const;                     // the number that the text begins with
    bool ClampToParameterRange(XmlName parameterDef, DWORD* pdwValue) const;   // false: the document gives no range

    // ---- writing: Create... appends, Write... replaces one of the same name, unless said otherwise ----
    HRESULT CreateFeature(IXMLDOMElement* pParent, XmlName name, IXMLDOMElement** ppFeature);
    HRESULT CreateOption(IXMLDOMElement* pFeature, XmlName name, IXMLDOMElement** ppOption);   // a name without local part: none
    HRESULT CreateScoredProperty(IXMLDOMElement* pParent, XmlName name, IXMLDOMElement** ppProperty);
    HRESULT CreateValue(IXMLDOMElement* pParent, XmlName type, const WCHAR* szText);
    HRESULT WriteFeature(IXMLDOMElement* pParent, XmlName name, IXMLDOMElement** ppFeature);
    HRESULT CreateProperty(IXMLDOMElement* pParent, XmlName name, XmlName type, const WCHAR* szText, IXMLDOMElement** ppProperty = nullptr);
    HRESULT WriteProperty(IXMLDOMElement* pParent, XmlName name, XmlName type, const WCHAR* szText, IXMLDOMElement** ppProperty = nullptr);
    HRESULT WriteProperty(IXMLDOMElement* pParent, XmlName name, LONG lValue);
    HRESULT WriteProperty(IXMLDOMElement* pParent, XmlName name, XmlName qualifiedValue);   // SelectionType: psk:PickOne
    HRESULT CreateParameterInit(XmlName name, XmlName type, const WCHAR* szText);
    HRESULT WriteScoredPropertyValue(IXMLDOMElement* pParent, XmlName name, XmlName type, const WCHAR* szText);   // appends
    HRESULT WriteScoredPropertyValue(IXMLDOMElement* pParent, XmlName name, LONG lValue);
    HRESULT ReplaceScoredPropertyValue(IXMLDOMElement* pParent, XmlName name, XmlName type, const WCHAR* szText);
    HRESULT WriteScoredPropertyParameterRef(IXMLDOMElement* pParent, XmlName name, const WCHAR* szParameter);   // appends

    struct ParameterDef {   // null: not written, or the usual value
        XmlName name, type;
        const WCHAR* szDefault = nullptr;
        const WCHAR* szMax = nullptr;   // of a text type: its longest and shortest length
        const WCHAR* szMin = nullptr;
        const WCHAR* szMultiple = nullptr;
        const WCHAR* szMandatory = u"Conditional";
        const WCHAR* szUnitType = nullptr;
    };
    HRESULT CreateParameterDef(const ParameterDef& definition);

    // ---- changing whole documents ----
    HRESULT RemoveProperties(IXMLDOMElement* pParent);
    void SetXPathNamespaces();   // makes psf, psk and the private prefix usable in queries as this document declares them
    // Names and types are written anew with the target's prefixes; of the attributes only these two travel.
    HRESULT CopySubtree(QzPTXMLHandler& target, IXMLDOMElement* pSource, IXMLDOMElement* pTargetParent,
                        IXMLDOMElement** ppCopy = nullptr) const;
};
