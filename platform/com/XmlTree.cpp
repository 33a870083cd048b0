/*
 * Owns a libxml2 document and ties its nodes to their wrappers through the _private fields. The
 * document's own _private leads back to the tree, so its wrapper sits in a member instead. A
 * detached piece is freed once nothing in it has a wrapper, but its namespace declarations move to
 * m_names first and live as long as the tree. Declarations are shown as attribute nodes, which
 * hang on the declaration's _private and are listed in m_shownAsNodes.
 */
#include "platform/com/XmlTree.h"
#include <algorithm>
#include <utility>
#include "platform/com/LiveObjects.h"

XmlTree::XmlTree(XmlDocPtr document) : m_document(std::move(document)) {
    m_document->_private = this;
    ++platform::g_liveObjects.documents;
}

XmlTree::~XmlTree() {
    // libxml2 doesn't follow _private, so these nodes are freed here, while their declarations
    // still exist. The names go after the document, as its nodes may point to them.
    for (xmlNs* pDeclaration : m_shownAsNodes) xmlFreeNode(static_cast<xmlNode*>(pDeclaration->_private));
    m_document.reset();
    for (xmlNs* pName : m_names) xmlFreeNs(pName);
    --platform::g_liveObjects.documents;
}

void XmlTree::Release() {
    if (--m_references == 0) delete this;
}

IXMLDOMNode* XmlTree::GetWrapper(const xmlNode* pNode) const {
    return pNode == DocumentNode() ? m_pDocumentWrapper : static_cast<IXMLDOMNode*>(pNode->_private);
}

void XmlTree::SetWrapper(xmlNode* pNode, IXMLDOMNode* pWrapper) {
    if (pNode == DocumentNode())
        m_pDocumentWrapper = pWrapper;
    else
        pNode->_private = pWrapper;
}

void XmlTree::DropIfUnused(xmlNode* pNode) {
    xmlNode* pTop = pNode;
    while (pTop->parent) pTop = pTop->parent;
    if (pTop == DocumentNode() || HasWrapper(pTop)) return;
    // Has to come first, since xmlFreeNode would free the declarations together with the element.
    if (pTop->type == XML_ELEMENT_NODE) RetireDeclarations(pTop);
    xmlFreeNode(pTop);
}

bool XmlTree::HasWrapper(xmlNode* pTop) {
    const auto isWrapped = [](const xmlNode* pNode) {
        if (pNode->_private) return true;
        if (pNode->type != XML_ELEMENT_NODE) return false;
        // NextBelow visits neither attributes nor declarations, so each element's own are checked
        // here.
        for (const xmlNode* pAttribute = Attributes(pNode); pAttribute; pAttribute = pAttribute->next)
            if (pAttribute->_private) return true;
        for (const xmlNs* pDeclaration = pNode->nsDef; pDeclaration; pDeclaration = pDeclaration->next) {
            const auto* pShown = static_cast<const xmlNode*>(pDeclaration->_private);
            if (pShown && pShown->_private) return true;
        }
        return false;
    };
    for (xmlNode* pNode = pTop; pNode; pNode = NextBelow(pTop, pNode))
        if (isWrapped(pNode)) return true;
    return false;
}

// Nodes that were moved elsewhere may still be named by these declarations.
void XmlTree::RetireDeclarations(xmlNode* pTop) {
    // Undeclare unlinks the head of the list each time, which is what ends the inner loop.
    for (xmlNode* pNode = pTop; pNode; pNode = NextBelow(pTop, pNode))
        while (pNode->type == XML_ELEMENT_NODE && pNode->nsDef) Undeclare(pNode, pNode->nsDef);
}

xmlNs* XmlTree::GetName(std::string_view prefix, std::string_view uri) {
    // View turns a null prefix into an empty one, so the default namespace is found as "".
    for (xmlNs* pName : m_names)
        if (View(pName->prefix) == prefix && View(pName->href) == uri) return pName;
    const std::string sPrefix(prefix), sUri(uri);
    xmlNs* pName = xmlNewNs(nullptr, XmlChars(sUri), prefix.empty() ? nullptr : XmlChars(sPrefix));
    if (pName) m_names.push_back(pName);
    return pName;
}

xmlNode* XmlTree::DeclarationNode(xmlNode* pElement, xmlNs* pDeclaration) {
    if (pDeclaration->_private) return static_cast<xmlNode*>(pDeclaration->_private);
    const std::string name = pDeclaration->prefix ? "xmlns:" + std::string(View(pDeclaration->prefix)) : "xmlns";
    auto* pNode = reinterpret_cast<xmlNode*>(xmlNewDocProp(m_document.get(), XmlChars(name), nullptr));
    if (!pNode) return nullptr;
    pNode->children = pNode->last = xmlNewDocText(m_document.get(), pDeclaration->href);
    if (pNode->children) pNode->children->parent = pNode;
    // The parent is set, yet the element's attribute list doesn't hold this node. DropIfUnused can
    // thus climb from it to the top of its piece.
    pNode->parent = pElement;
    pDeclaration->_private = pNode;
    m_shownAsNodes.push_back(pDeclaration);
    return pNode;
}

bool XmlTree::Declare(xmlNode* pElement, xmlNode* pAttribute, std::string_view prefix, const std::string& uri) {
    const std::string sPrefix(prefix);
    // xmlNewNs gives null if the element already declares this prefix; the attribute is then left
    // untouched.
    xmlNs* pDeclaration = xmlNewNs(pElement, XmlChars(uri), prefix.empty() ? nullptr : XmlChars(sPrefix));
    if (!pDeclaration) return false;
    pDeclaration->_private = pAttribute;
    pAttribute->parent = pElement;
    m_shownAsNodes.push_back(pDeclaration);
    return true;
}

// The declaration must be in the element's list, since the search ends only there. It is kept in
// m_names, as nodes may still use it.
void XmlTree::Undeclare(xmlNode* pElement, xmlNs* pDeclaration) {
    xmlNs** ppLink = &pElement->nsDef;
    while (*ppLink != pDeclaration) ppLink = &(*ppLink)->next;
    *ppLink = pDeclaration->next;
    pDeclaration->next = nullptr;
    m_names.push_back(pDeclaration);
    auto* pShown = static_cast<xmlNode*>(std::exchange(pDeclaration->_private, nullptr));
    if (!pShown) return;
    std::erase(m_shownAsNodes, pDeclaration);
    // Without a parent the shown node is a piece of its own: DropIfUnused frees it, or leaves it
    // to its wrapper.
    pShown->parent = nullptr;
    DropIfUnused(pShown);
}
