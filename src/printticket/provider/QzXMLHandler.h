// One XML document: its elements, attributes, texts and namespaces. Holds the document for as long as it lives.
// Searches answer an empty pointer for "not there". Everything that changes the document answers an HRESULT; what was
// written before a failure stays. Elements handed out carry a reference; where one is asked for, null is allowed when
// nobody wants it.
#pragma once
#include <vector>
#include "common/ComPtr.h"
#include "printticket/provider/PrintSchema.h"

using ElementPtr = ComPtr<IXMLDOMElement>;

class QzXMLHandler {
public:
    // ---- document ----
    HRESULT AttachDocument(IXMLDOMDocument2* pDocument);   // S_FALSE: it has no root element, and nothing is attached
    IXMLDOMDocument2* GetDocument() const { return m_pDocument.Get(); }
    IXMLDOMElement* GetRootElement() const { return m_pRoot.Get(); }
    bool IsEmpty() const {
        return !FindElement(nullptr, [](IXMLDOMElement*) { return true; });
    }

    // ---- elements; a null parent is the root element ----
    HRESULT CreateChildElement(IXMLDOMElement* pParent, XmlName element, IXMLDOMElement** ppElement);
    HRESULT CreateNamedElement(IXMLDOMElement* pParent, XmlName element, XmlName name,
                               IXMLDOMElement** ppElement);   // no name: none written
    HRESULT RemoveChild(IXMLDOMElement* pParent, IXMLDOMNode* pChild);
    HRESULT SetElementText(IXMLDOMElement* pElement, const WCHAR* szText);   // behind the text that is there
    bool IsElement(IXMLDOMElement* pElement, XmlName element) const;
    ElementPtr FindChildElement(IXMLDOMElement* pParent, XmlName element, DWORD dwIndex = 0) const;

    // The child elements in their order, passing over texts and comments. The visitor may remove the one it is given;
    // it ends the walk by answering true.
    template<class Visit>
    ElementPtr FindElement(IXMLDOMElement* pParent, Visit visit) const;

    // ---- attributes ----
    HRESULT SetAttribute(IXMLDOMElement* pElement, const WCHAR* szQName, const WCHAR* szUri, const WCHAR* szValue);
    HRESULT SetQualifiedAttribute(IXMLDOMElement* pElement, const WCHAR* szAttribute, XmlName value);   // constrained="psk:None"
    HRESULT RemoveAttribute(IXMLDOMElement* pElement, const WCHAR* szQName);
    XmlNameText GetQNameAttribute(IXMLDOMElement* pElement, const WCHAR* szAttribute) const;
    XmlNameText GetNameAttribute(IXMLDOMElement* pElement) const;   // the one called "name"
    bool HasNameAttribute(IXMLDOMElement* pElement, XmlName name) const;

    // ---- namespaces ----
    XmlNameText ResolveQName(IXMLDOMElement* pElement, std::u16string_view qName) const;   // by the declarations around the element
    bool HasNamespace(const WCHAR* szUri) const;                                           // does the root element declare it?
    std::u16string GetNamespacePrefix(const WCHAR* szUri) const;   // as the root element declares it; empty when it doesn't
    HRESULT DeclareNamespace(const WCHAR* szUri, const WCHAR* szPreferredPrefix);         // another prefix when that one is taken
    HRESULT BuildQName(IXMLDOMElement* pElement, XmlName name, std::u16string* pQName);   // declares the namespace when needed
    void UseRootNamespaces() { m_bRootNamespaces = true; }   // only the root declares any: then each is looked up once

protected:
    bool GetPrefixForNamespace(IXMLDOMNode* pNode, const WCHAR* szUri,
                               std::u16string* pPrefix) const;   // declared on the node or around it

private:
    struct Namespace {
        std::u16string prefix;
        BStr uri;
        const WCHAR* szKnownUri;   // as in XmlNameText
    };
    const Namespace* FindKnownUri(const WCHAR* szUri) const;
    void Remember(std::u16string_view prefix, std::u16string_view uri) const;
    std::u16string FindUri(IXMLDOMNode* pNode, const WCHAR* szPrefix) const;
    HRESULT DeclareNamespacePrefix(IXMLDOMElement* pElement, const WCHAR* szUri, std::u16string* pPrefix);
    HRESULT CreateNode(DOMNodeType type, const WCHAR* szQName, const WCHAR* szUri, IXMLDOMNode** ppNode) const;
    IXMLDOMElement* OrRoot(IXMLDOMElement* pElement) const { return pElement ? pElement : m_pRoot.Get(); }

    ComPtr<IXMLDOMDocument2> m_pDocument;
    ElementPtr m_pRoot;
    ComPtr<IMXNamespaceManager> m_pNamespaces;
    DWORD m_dwNextPrefix = 0;
    bool m_bRootNamespaces = false;
    mutable std::vector<Namespace> m_KnownNamespaces;   // of the root; empty when others may declare some
};

bool IsElement(IXMLDOMNode* pNode, XmlName element);
std::u16string GetLocalName(IXMLDOMNode* pNode);

template<class Visit>
ElementPtr QzXMLHandler::FindElement(IXMLDOMElement* pParent, Visit visit) const {
    ComPtr<IXMLDOMNode> pNode, pNext;
    if (pParent = OrRoot(pParent); pParent) pParent->get_firstChild(pNode.Out());
    for (; pNode; pNode = std::move(pNext)) {
        pNode->get_nextSibling(pNext.Out());
        ElementPtr pElement = pNode.As<IXMLDOMElement>(IID_IXMLDOMElement);
        if (pElement && visit(pElement.Get())) return pElement;
    }
    return {};
}
