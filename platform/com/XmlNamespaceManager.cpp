/*
 * Translates between prefixes and URIs by searching a stack of contexts. The base context has no
 * node and is never popped; each pushed one holds a node and can get declarations of its own.
 * Search visits the declarations of the top context, then those of its node, then those of the
 * base, and passes over the contexts between. The visitor given to it decides where to stop, and
 * Answer copies the result to the caller's buffer.
 */
#include "platform/com/XmlNamespaceManager.h"
#include <algorithm>
#include <cstring>
#include <utility>
#include "platform/com/LiveObjects.h"
#include "platform/com/XmlText.h"

namespace {

const char* Chars(const xmlChar* szText) { return szText ? reinterpret_cast<const char*>(szText) : ""; }

// Nearest declaration first. Ends, and answers true, when the visitor answers true.
template<class Visit>
bool SearchNode(const xmlNode* pNode, bool bDeep, Visit visit) {
    // Without bDeep only the node itself is asked. The walk ends at the document, and a start node
    // that is no element finds nothing.
    for (; pNode && pNode->type == XML_ELEMENT_NODE; pNode = bDeep ? pNode->parent : nullptr)
        for (const xmlNs* pDeclaration = pNode->nsDef; pDeclaration; pDeclaration = pDeclaration->next)
            if (visit(Chars(pDeclaration->prefix), Chars(pDeclaration->href))) return true;
    return false;
}

// On entry *pcchText is the room including the final zero, afterwards the length without it. For
// "xs" it becomes 2: room for 3 is enough, room for 2 gives E_INVALIDARG. Without a buffer only
// the length is answered.
HRESULT Answer(std::string_view text, WCHAR* szText, int* pcchText) {
    const std::u16string wide = Utf16FromUtf8(text);
    const int cchRoom = std::exchange(*pcchText, static_cast<int>(wide.size()));
    if (!szText) return S_OK;
    if (cchRoom <= *pcchText) return E_INVALIDARG;
    std::copy_n(wide.c_str(), wide.size() + 1, szText);
    return S_OK;
}

}   // namespace

HRESULT CreateXmlNamespaceManager(REFIID riid, void** ppObject) {
    auto* pManager = new XmlNamespaceManager;
    const HRESULT hr = pManager->QueryInterface(riid, ppObject);
    pManager->Release();
    return hr;
}

XmlNamespaceManager::XmlNamespaceManager() { ++platform::g_liveObjects.namespaceManagers; }

XmlNamespaceManager::~XmlNamespaceManager() {
    // Releases the nodes still held; popContext fails once only the base is left, which ends the
    // loop.
    while (popContext() == S_OK) {}
    --platform::g_liveObjects.namespaceManagers;
}

HRESULT XmlNamespaceManager::pushNodeContext(IXMLDOMNode* pNode, VARIANT_BOOL bDeep) {
    if (!NodeOf(pNode)) return E_INVALIDARG;
    pNode->AddRef();
    m_contexts.push_back({pNode, bDeep != VARIANT_FALSE, {}});
    return S_OK;
}

HRESULT XmlNamespaceManager::popContext() {
    if (m_contexts.size() == 1) return E_FAIL;
    m_contexts.back().pHeld->Release();
    m_contexts.pop_back();
    return S_OK;
}

HRESULT XmlNamespaceManager::declarePrefix(const WCHAR* szPrefix, const WCHAR* szUri) {
    if (!szUri) return E_INVALIDARG;
    std::vector<Binding>& declared = m_contexts.back().declared;
    std::string prefix = Utf8FromUtf16(szPrefix ? szPrefix : u"");
    // A context has one binding for each prefix: a new one replaces the old and goes to the end of
    // the search order. A null prefix counts as the empty one.
    std::erase_if(declared, [&](const Binding& known) { return known.prefix == prefix; });
    declared.push_back({std::move(prefix), Utf8FromUtf16(szUri)});
    return S_OK;
}

template<class Visit>
bool XmlNamespaceManager::Search(Visit visit) const {
    const auto searchDeclared = [&](const Context& context) {
        return std::any_of(context.declared.begin(), context.declared.end(),
                           [&](const Binding& binding) { return visit(binding.prefix.c_str(), binding.uri.c_str()); });
    };
    const Context& top = m_contexts.back();
    if (searchDeclared(top)) return true;
    // The top is the base itself here, and searching it twice would upset the index in getPrefix.
    if (!top.pHeld) return false;
    return SearchNode(NodeOf(top.pHeld), top.bDeep, visit) || searchDeclared(m_contexts.front());
}

const char* XmlNamespaceManager::FindUri(const char* szPrefix) const {
    const char* szFound = nullptr;
    Search([&](const char* szDeclared, const char* szUri) {
        // Overwritten at each step, so it is right only if the search stops at a match. That is
        // certain for a prefix Search has just visited.
        szFound = szUri;
        return std::strcmp(szDeclared, szPrefix) == 0;
    });
    return szFound;
}

HRESULT XmlNamespaceManager::getPrefix(const WCHAR* szUri, LONG lIndex, WCHAR* szPrefix, int* pcchPrefix) {
    if (!szUri || !pcchPrefix) return E_INVALIDARG;
    const std::string wanted = Utf8FromUtf16(szUri);
    const char* szFound = nullptr;
    const bool bFound = Search([&](const char* szDeclared, const char* szDeclaredUri) {
        if (std::strcmp(szDeclaredUri, wanted.c_str()) != 0) return false;
        // The pointers are compared, not the texts, to tell one declaration from another. If a
        // child binds a to u1 and its parent binds a to u2, asking for u2 meets the parent's a,
        // but FindUri gives the child's u1.
        if (FindUri(szDeclared) != szDeclaredUri) return false;   // hidden by a nearer declaration of the same prefix
        szFound = szDeclared;
        // Index 0 stops at the first match; index 1 lets one pass and stops at the second.
        return lIndex-- == 0;
    });
    return bFound ? Answer(szFound, szPrefix, pcchPrefix) : E_FAIL;
}

HRESULT XmlNamespaceManager::getURI(const WCHAR* szPrefix, IXMLDOMNode* pContext, WCHAR* szUri, int* pcchUri) {
    if (!pcchUri) return E_INVALIDARG;
    const std::string wanted = Utf8FromUtf16(szPrefix ? szPrefix : u"");
    const char* szFound = "";
    const auto visit = [&](const char* szDeclared, const char* szDeclaredUri) {
        szFound = szDeclaredUri;
        return std::strcmp(szDeclared, wanted.c_str()) == 0;
    };
    // A context node given by the caller replaces the stack altogether, and its ancestors are
    // always searched.
    const bool bFound = pContext ? SearchNode(NodeOf(pContext), true, visit) : Search(visit);
    // An empty URI, as from xmlns="", takes a declaration back and so counts as not found.
    return bFound && *szFound ? Answer(szFound, szUri, pcchUri) : S_FALSE;
}
