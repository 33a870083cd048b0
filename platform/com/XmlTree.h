// A parsed document, the wrappers of its nodes, and what has to outlive single nodes. Every wrapper holds the tree.
// Nodes taken out of the document stay in memory as long as a wrapper of theirs exists.
#pragma once
#include <libxml/tree.h>
#include <memory>
#include <string>
#include <string_view>
#include <vector>
#include "platform/com.h"

struct XmlDocFree {
    void operator()(xmlDoc* pDocument) const { xmlFreeDoc(pDocument); }
};
using XmlDocPtr = std::unique_ptr<xmlDoc, XmlDocFree>;

class XmlTree {
public:
    explicit XmlTree(XmlDocPtr document);   // nobody's until the first AddRef
    static XmlTree& Of(const xmlNode* pNode) { return *static_cast<XmlTree*>(pNode->doc->_private); }

    void AddRef() { ++m_references; }
    void Release();

    xmlNode* DocumentNode() const { return reinterpret_cast<xmlNode*>(m_document.get()); }
    IXMLDOMNode* GetWrapper(const xmlNode* pNode) const;   // null while the node has none
    void SetWrapper(xmlNode* pNode, IXMLDOMNode* pWrapper);
    void DropIfUnused(xmlNode* pNode);   // frees the detached piece that the node is in, unless a wrapper needs it

    xmlNs* GetName(std::string_view prefix, std::string_view uri);   // for nodes that are made here; lives as long as the tree

    // ---- declarations of namespaces, which callers see as attributes -------------------------------------------------
    xmlNode* DeclarationNode(xmlNode* pElement, xmlNs* pDeclaration);
    bool Declare(xmlNode* pElement, xmlNode* pAttribute, std::string_view prefix, const std::string& uri);
    void Undeclare(xmlNode* pElement, xmlNs* pDeclaration);

    // ---- what live lists and XPath need --------------------------------------------------------------------------------
    unsigned Changes() const { return m_changes; }   // rises when a node comes or goes
    void NoteChange() { ++m_changes; }
    std::shared_ptr<xmlDoc> m_selectionNames;   // its root declares the prefixes of queries

private:
    ~XmlTree();
    static bool HasWrapper(xmlNode* pTop);
    void RetireDeclarations(xmlNode* pTop);

    XmlDocPtr m_document;
    IXMLDOMNode* m_pDocumentWrapper = nullptr;
    ULONG m_references = 0;
    unsigned m_changes = 0;
    std::vector<xmlNs*> m_names;          // owned; nodes may point to them
    std::vector<xmlNs*> m_shownAsNodes;   // declarations in the tree that have a node of their own in _private
};

// Trees are walked without recursion: one that a program built may be of any depth.
inline xmlNode* FirstChild(const xmlNode* pNode) {
    const bool bHolds = pNode->type == XML_ELEMENT_NODE || pNode->type == XML_DOCUMENT_NODE;
    return bHolds ? pNode->children : nullptr;
}

template<class Enter, class Leave>
void WalkXml(xmlNode* pTop, Enter enter, Leave leave) {
    for (xmlNode* pNode = pTop;;) {
        enter(pNode);
        if (xmlNode* pChild = FirstChild(pNode)) {
            pNode = pChild;
            continue;
        }
        leave(pNode);
        while (pNode != pTop && !pNode->next) {
            pNode = pNode->parent;
            leave(pNode);
        }
        if (pNode == pTop) return;
        pNode = pNode->next;
    }
}

inline xmlNode* NextBelow(const xmlNode* pTop, xmlNode* pNode) {   // in document order; null after the last one
    if (xmlNode* pChild = FirstChild(pNode)) return pChild;
    while (pNode != pTop && !pNode->next) pNode = pNode->parent;
    return pNode == pTop ? nullptr : pNode->next;
}

inline std::string_view View(const xmlChar* text) { return text ? reinterpret_cast<const char*>(text) : std::string_view(); }
inline const xmlChar* XmlChars(const std::string& text) { return reinterpret_cast<const xmlChar*>(text.c_str()); }
inline xmlNode* Attributes(const xmlNode* pElement) { return reinterpret_cast<xmlNode*>(pElement->properties); }
