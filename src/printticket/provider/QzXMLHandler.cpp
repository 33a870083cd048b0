/*
 * Reads and writes XML elements and attributes by namespace URI and local name, whatever prefixes
 * the document uses. BuildQName turns such a name into prefix:local and ResolveQName goes back;
 * both rest on the MSXML namespace manager, whose answers are kept in m_KnownNamespaces while
 * m_bRootNamespaces allows it. AttachDocument must succeed before anything is created, since nodes
 * come from m_pDocument and a null parent mostly stands for m_pRoot. Missing prefixes are declared
 * on the root while names are written, so adding an element further down can change the root as
 * well.
 */
#include "printticket/provider/QzXMLHandler.h"
#include <algorithm>
#include "common/TextConvert.h"

namespace {

constexpr BStrConstant NAME(u"name");

std::u16string_view ViewOf(const WCHAR* szText) { return szText ? szText : u""; }

BStr NewText(const WCHAR* szText) { return szText ? BStr(szText) : BStr(); }

// The VARIANT only borrows the string: the owner of the BSTR must keep it until the call is over,
// and the VARIANT must not be cleared. A temporary BStr in the same expression lives long enough.
VARIANT AsVariant(BSTR text) {
    VARIANT value{};
    value.vt = VT_BSTR;
    value.bstrVal = text;
    return value;
}

// Nearly every prefix and URI fits at the first try.
template<class Call>
bool ReadNamespaceText(Call call, std::u16string* pText) {
    WCHAR szText[128];
    int cchText = std::size(szText);
    HRESULT hr = call(szText, &cchText);
    if (hr == S_OK) {
        pText->assign(szText, cchText);
        return true;
    }
    // E_INVALIDARG is taken to mean that the buffer is too small, with the needed length in
    // cchText. After other failures pText stays as it was.
    if (hr != E_INVALIDARG) return false;
    // One more for the terminator: a URI of 200 characters gets room for 201 and is cut to 200
    // again below.
    pText->resize(cchText + 1);
    cchText = static_cast<int>(pText->size());
    hr = call(pText->data(), &cchText);
    pText->resize(hr == S_OK ? cchText : 0);
    return hr == S_OK;
}

BStr ReadAttribute(IXMLDOMElement* pElement, BSTR attribute) {   // holds nothing when there is none
    VARIANT value{};
    BStr text;
    // A missing attribute gives S_FALSE and no string. Otherwise the string passes from the
    // VARIANT to text, which then owns it, so the VARIANT must not be cleared.
    if (pElement && pElement->getAttribute(attribute, &value) == S_OK) *text.Out() = value.bstrVal;
    return text;
}

}   // namespace

std::u16string GetLocalName(IXMLDOMNode* pNode) {
    BStr name;
    return SUCCEEDED(pNode->get_baseName(name.Out())) ? std::u16string(name.View()) : std::u16string();
}

bool IsElement(IXMLDOMNode* pNode, XmlName element) {
    BStr name, uri;
    if (pNode->get_baseName(name.Out()) != S_OK || name.View() != ViewOf(element.szLocal)) return false;
    return SUCCEEDED(pNode->get_namespaceURI(uri.Out())) && uri.View() == ViewOf(element.szUri);
}

bool QzXMLHandler::IsElement(IXMLDOMElement* pElement, XmlName element) const {
    // With a known URI the text of the tag usually decides, without a call for the namespace. This
    // needs known prefixes to mean the same in the whole document.
    const Namespace* pKnown = FindKnownUri(element.szUri);
    if (!pKnown) return ::IsElement(pElement, element);
    BStr tag;
    pElement->get_tagName(tag.Out());
    const std::u16string_view qName = tag.View();
    // In psf:Feature the colon is at 3 and the local part starts at 4. Without a colon find gives
    // npos, and npos + 1 is 0, so the whole tag is the local part.
    const SIZE_T cchPrefix = qName.find(u':');
    if (qName.substr(cchPrefix + 1) != ViewOf(element.szLocal)) return false;
    return qName.substr(0, cchPrefix) == pKnown->prefix || ::IsElement(pElement, element);   // a URI may have several prefixes
}

// ---- document --------------------------------------------------------------------------------------------------------
HRESULT QzXMLHandler::AttachDocument(IXMLDOMDocument2* pDocument) {
    // Everything of the former document goes first, so a failure below leaves nothing attached.
    // Known prefixes must not survive, as another document may use them for other URIs.
    m_pRoot.Reset();
    m_pDocument.Reset();
    m_dwNextPrefix = 0;
    m_bRootNamespaces = false;
    m_KnownNamespaces.clear();
    if (!pDocument) return E_INVALIDARG;
    if (!m_pNamespaces) {
        void* pNamespaces = nullptr;
        const HRESULT hr =
            CoCreateInstance(CLSID_MXNamespaceManager60, nullptr, CLSCTX_INPROC_SERVER, IID_IMXNamespaceManager, &pNamespaces);
        if (FAILED(hr)) return hr;
        m_pNamespaces = ComPtr<IMXNamespaceManager>(static_cast<IMXNamespaceManager*>(pNamespaces));
    }
    const HRESULT hr = pDocument->get_documentElement(m_pRoot.Out());
    // A document without a root element gives S_FALSE: no error code, yet nothing is attached, so
    // S_OK is the result to test for.
    if (hr != S_OK) return hr;
    m_pDocument = ComPtr<IXMLDOMDocument2>::Share(pDocument);
    // Remember keeps prefixes only if this is true. A kept prefix is used for elements anywhere,
    // so the declarations must sit on the root, where DeclareNamespacePrefix puts its own.
    m_bRootNamespaces = IsEmpty();   // what this object adds declares nothing of its own
    return S_OK;
}

// ---- elements ----------------------------------------------------------------------------------------------------------
HRESULT QzXMLHandler::CreateNode(DOMNodeType type, const WCHAR* szQName, const WCHAR* szUri, IXMLDOMNode** ppNode) const {
    VARIANT typeValue{};
    typeValue.vt = VT_I4;
    typeValue.lVal = type;
    const Namespace* pKnown = FindKnownUri(szUri);
    const BStr name = NewText(szQName), uri = NewText(pKnown ? nullptr : szUri);
    return m_pDocument->createNode(typeValue, name.Get(), pKnown ? pKnown->uri.Get() : uri.Get(), ppNode);
}

HRESULT QzXMLHandler::CreateChildElement(IXMLDOMElement* pParent, XmlName element, IXMLDOMElement** ppElement) {
    if (ppElement) *ppElement = nullptr;
    pParent = OrRoot(pParent);
    if (!pParent || !element) return E_INVALIDARG;
    std::u16string qName;
    ComPtr<IXMLDOMNode> pNode;
    HRESULT hr = BuildQName(pParent, element, &qName);
    if (SUCCEEDED(hr)) hr = CreateNode(NODE_ELEMENT, qName.c_str(), element.szUri, pNode.Out());
    if (SUCCEEDED(hr)) hr = pParent->appendChild(pNode.Get(), nullptr);
    if (SUCCEEDED(hr) && ppElement) *ppElement = pNode.As<IXMLDOMElement>(IID_IXMLDOMElement).Detach();
    return hr;
}

HRESULT QzXMLHandler::CreateNamedElement(IXMLDOMElement* pParent, XmlName element, XmlName name, IXMLDOMElement** ppElement) {
    if (ppElement) *ppElement = nullptr;
    ElementPtr pElement;
    HRESULT hr = CreateChildElement(pParent, element, pElement.Out());
    std::u16string qName;
    // The element is in the tree by now, so the prefixes above it can be found. If naming fails,
    // it stays there without a name, and ppElement stays null.
    if (SUCCEEDED(hr) && name) hr = BuildQName(pElement.Get(), name, &qName);
    if (SUCCEEDED(hr) && name) hr = pElement->setAttribute(NAME.Get(), AsVariant(BStr(qName).Get()));
    if (SUCCEEDED(hr) && ppElement) *ppElement = pElement.Detach();
    return hr;
}

HRESULT QzXMLHandler::RemoveChild(IXMLDOMElement* pParent, IXMLDOMNode* pChild) {
    pParent = OrRoot(pParent);
    return pParent && pChild ? pParent->removeChild(pChild, nullptr) : E_INVALIDARG;
}

HRESULT QzXMLHandler::SetElementText(IXMLDOMElement* pElement, const WCHAR* szText) {
    if (!pElement || !szText) return E_INVALIDARG;
    // The text is appended to what the element holds and replaces nothing, so an empty one needs
    // no node.
    if (!*szText) return S_OK;
    ComPtr<IXMLDOMNode> pText;
    HRESULT hr = CreateNode(NODE_TEXT, nullptr, nullptr, pText.Out());
    if (SUCCEEDED(hr)) hr = pText->put_nodeValue(AsVariant(BStr(szText).Get()));
    if (SUCCEEDED(hr)) hr = pElement->appendChild(pText.Get(), nullptr);
    return hr;
}

ElementPtr QzXMLHandler::FindChildElement(IXMLDOMElement* pParent, XmlName element, DWORD dwIndex) const {
    // Only matching elements count, since && reaches the decrement for them alone: with dwIndex 1
    // the first match makes it 0 and the second is returned.
    return FindElement(pParent, [&](IXMLDOMElement* pElement) { return IsElement(pElement, element) && dwIndex-- == 0; });
}

// ---- attributes ----------------------------------------------------------------------------------------------------------
HRESULT QzXMLHandler::SetAttribute(IXMLDOMElement* pElement, const WCHAR* szQName, const WCHAR* szUri, const WCHAR* szValue) {
    if (!pElement || !szQName || !szValue) return E_INVALIDARG;
    // Attributes without a namespace, xmlns declarations among them, are set directly. The others
    // need a node of their own, because setAttribute can't be given a URI.
    if (!szUri) return pElement->setAttribute(BStr(szQName).Get(), AsVariant(BStr(szValue).Get()));
    ComPtr<IXMLDOMNode> pNode;
    const HRESULT hr = CreateNode(NODE_ATTRIBUTE, szQName, szUri, pNode.Out());
    if (FAILED(hr)) return hr;
    const auto pAttribute = pNode.As<IXMLDOMAttribute>(IID_IXMLDOMAttribute);
    if (!pAttribute) return E_NOINTERFACE;
    const HRESULT hrValue = pAttribute->put_value(AsVariant(BStr(szValue).Get()));
    return SUCCEEDED(hrValue) ? pElement->setAttributeNode(pAttribute.Get(), nullptr) : hrValue;
}

HRESULT QzXMLHandler::SetQualifiedAttribute(IXMLDOMElement* pElement, const WCHAR* szAttribute, XmlName value) {
    pElement = OrRoot(pElement);
    std::u16string qName;
    const HRESULT hr = BuildQName(pElement, value, &qName);
    return SUCCEEDED(hr) ? SetAttribute(pElement, szAttribute, nullptr, qName.c_str()) : hr;
}

HRESULT QzXMLHandler::RemoveAttribute(IXMLDOMElement* pElement, const WCHAR* szQName) {
    return pElement ? pElement->removeAttribute(BStr(szQName).Get()) : S_FALSE;
}

XmlNameText QzXMLHandler::GetQNameAttribute(IXMLDOMElement* pElement, const WCHAR* szAttribute) const {
    const BStr value = ReadAttribute(pElement, BStr(szAttribute).Get());
    return value.Get() ? ResolveQName(pElement, value.View()) : XmlNameText();
}

XmlNameText QzXMLHandler::GetNameAttribute(IXMLDOMElement* pElement) const {
    const BStr value = ReadAttribute(pElement, NAME.Get());
    return value.Get() ? ResolveQName(pElement, value.View()) : XmlNameText();
}

// Looks up the prefix only where the local part fits.
bool QzXMLHandler::HasNameAttribute(IXMLDOMElement* pElement, XmlName name) const {
    const BStr value = ReadAttribute(pElement, NAME.Get());
    const std::u16string_view qName = value.View();
    return value.Get() && qName.substr(qName.find(u':') + 1) == ViewOf(name.szLocal) && ResolveQName(pElement, qName) == name;
}

// ---- namespaces ------------------------------------------------------------------------------------------------------------
XmlNameText QzXMLHandler::ResolveQName(IXMLDOMElement* pElement, std::u16string_view qName) const {
    const SIZE_T cchPrefix = qName.find(u':');
    // Without a prefix the default namespace applies, also to names in attributes and values.
    if (cchPrefix == qName.npos) return {FindUri(pElement, u""), std::u16string(qName)};
    const std::u16string_view prefix = qName.substr(0, cchPrefix), local = qName.substr(cchPrefix + 1);
    const auto pKnown = std::ranges::find(m_KnownNamespaces, prefix, &Namespace::prefix);
    // Carries szKnownUri along, so that IsSameName can compare addresses. A prefix met for the
    // first time goes through FindUri, which may remember it for the next name.
    if (pKnown != m_KnownNamespaces.end()) return {std::u16string(pKnown->uri.View()), std::u16string(local), pKnown->szKnownUri};
    return {FindUri(pElement, std::u16string(prefix).c_str()), std::u16string(local)};
}

const QzXMLHandler::Namespace* QzXMLHandler::FindKnownUri(const WCHAR* szUri) const {
    // Null must not reach the search: it would match an entry whose URI FindSchemaUri didn't know,
    // as its szKnownUri is null.
    if (m_KnownNamespaces.empty() || !szUri) return nullptr;
    auto pKnown = std::ranges::find(m_KnownNamespaces, szUri, &Namespace::szKnownUri);   // most are constants
    if (pKnown == m_KnownNamespaces.end())
        pKnown = std::ranges::find(m_KnownNamespaces, ViewOf(szUri), [](const Namespace& known) { return known.uri.View(); });
    return pKnown != m_KnownNamespaces.end() ? &*pKnown : nullptr;
}

void QzXMLHandler::Remember(std::u16string_view prefix, std::u16string_view uri) const {
    // A prefix without a URI isn't kept: DeclareNamespacePrefix asks whether a prefix is free just
    // before declaring it, and a stored empty answer would hide the declaration from ResolveQName.
    if (m_bRootNamespaces && !prefix.empty() && !uri.empty())
        m_KnownNamespaces.push_back({std::u16string(prefix), BStr(uri), FindSchemaUri(uri)});
}

bool QzXMLHandler::GetPrefixForNamespace(IXMLDOMNode* pNode, const WCHAR* szUri, std::u16string* pPrefix) const {
    if (const Namespace* pKnown = FindKnownUri(szUri)) {
        *pPrefix = pKnown->prefix;
        return true;
    }
    // pushNodeContext loads the declarations in scope at pNode, those of its ancestors included.
    // Each successful push needs its popContext, also when no prefix is found.
    if (!m_pNamespaces || !pNode || FAILED(m_pNamespaces->pushNodeContext(pNode, VARIANT_TRUE))) return false;
    const bool bFound = ReadNamespaceText(
        [&](WCHAR* szPrefix, int* pcchPrefix) { return m_pNamespaces->getPrefix(szUri, 0, szPrefix, pcchPrefix); }, pPrefix);
    m_pNamespaces->popContext();
    if (bFound) Remember(*pPrefix, szUri);
    return bFound;
}

std::u16string QzXMLHandler::FindUri(IXMLDOMNode* pNode, const WCHAR* szPrefix) const {
    std::u16string uri;
    if (m_pNamespaces)
        ReadNamespaceText([&](WCHAR* szUri, int* pcchUri) { return m_pNamespaces->getURI(szPrefix, pNode, szUri, pcchUri); }, &uri);
    Remember(szPrefix, uri);
    return uri;
}

bool QzXMLHandler::HasNamespace(const WCHAR* szUri) const {
    std::u16string prefix;
    return GetPrefixForNamespace(m_pRoot.Get(), szUri, &prefix);
}

std::u16string QzXMLHandler::GetNamespacePrefix(const WCHAR* szUri) const {
    std::u16string prefix;
    GetPrefixForNamespace(m_pRoot.Get(), szUri, &prefix);
    return prefix;
}

HRESULT QzXMLHandler::DeclareNamespace(const WCHAR* szUri, const WCHAR* szPreferredPrefix) {
    if (!m_pRoot || !szUri || !szPreferredPrefix || !*szPreferredPrefix) return E_INVALIDARG;
    std::u16string prefix = szPreferredPrefix;
    return DeclareNamespacePrefix(m_pRoot.Get(), szUri, &prefix);
}

// In: the wish, or nothing. Out: the prefix that now stands for the URI.
HRESULT QzXMLHandler::DeclareNamespacePrefix(IXMLDOMElement* pElement, const WCHAR* szUri, std::u16string* pPrefix) {
    // Tries the wish first, then ns0000, ns0001 and so on. The test is made at pElement, where the
    // name is used, as a nearer declaration could hide one on the root.
    while (pPrefix->empty() || !FindUri(pElement, pPrefix->c_str()).empty()) {
        // Keeps the number to four hex digits: nsFFFE is the last one and takes 7 of the 8
        // characters with its terminator.
        if (m_dwNextPrefix >= 0xFFFF) return E_FAIL;
        WCHAR szPrefix[8];
        FormatW(szPrefix, std::size(szPrefix), u"ns%.4X", m_dwNextPrefix++);
        *pPrefix = szPrefix;
    }
    // Declared on the root and not on pElement, so that the prefix can serve the whole document,
    // as m_KnownNamespaces assumes.
    return SetAttribute(m_pRoot.Get(), (u"xmlns:" + *pPrefix).c_str(), nullptr, szUri);
}

HRESULT QzXMLHandler::BuildQName(IXMLDOMElement* pElement, XmlName name, std::u16string* pQName) {
    if (!pElement || !name) return E_INVALIDARG;
    if (ViewOf(name.szUri).empty()) {
        *pQName = name.szLocal;
        return S_OK;
    }
    std::u16string prefix;
    if (!GetPrefixForNamespace(pElement, name.szUri, &prefix)) {
        // No prefix was found, so the wish is empty and a numbered one is made up.
        const HRESULT hr = DeclareNamespacePrefix(pElement, name.szUri, &prefix);
        if (FAILED(hr)) return hr;
    }
    // PickOne of PSK_URI becomes psk:PickOne where psk is the declared prefix; with an empty
    // prefix the local part stands alone.
    if (!prefix.empty()) prefix += u':';
    *pQName = prefix + name.szLocal;
    return S_OK;
}
