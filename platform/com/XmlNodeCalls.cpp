/*
 * Does the work behind the wrappers' methods on plain xmlNode pointers. NodeOf leads from an
 * object to its node and WrapNode back, reusing the wrapper the tree knows or making one by node
 * type. AppendChild and RemoveChild check first, then relink with Unlink and LinkLast, which keep
 * the marks for dropped blanks in step. After that they call NoteChange, by which an XmlNodeList
 * learns that its saved place is out of date.
 */
#include "platform/com/XmlNodeCalls.h"
#include "platform/com/XmlAttribute.h"
#include "platform/com/XmlAttributeMap.h"
#include "platform/com/XmlAttributes.h"
#include "platform/com/XmlDocument.h"
#include "platform/com/XmlElement.h"
#include "platform/com/XmlNodeList.h"
#include "platform/com/XmlText.h"
#include "platform/com/XmlWriter.h"

namespace {

using XmlTextObject = XmlNode<IXMLDOMText, IID_IXMLDOMText>;
using XmlOtherObject = XmlNode<IXMLDOMNode, IID_IXMLDOMNode>;   // comments and processing instructions

// The constructor enters the new object in the tree, so the next WrapNode for this node finds it.
IXMLDOMNode* NewWrapper(xmlNode* pNode) {
    switch (pNode->type) {
        case XML_DOCUMENT_NODE:
            return new XmlDocument(pNode);
        case XML_ELEMENT_NODE:
            return new XmlElement(pNode);
        case XML_ATTRIBUTE_NODE:
            return new XmlAttribute(pNode);
        case XML_TEXT_NODE:
            return new XmlTextObject(pNode);
        default:
            return new XmlOtherObject(pNode);
    }
}

HRESULT AnswerNothing(BSTR* pText) {
    *pText = nullptr;
    return S_FALSE;
}

// A node counts as within itself, so CanHold also refuses to append a node to itself.
bool IsWithin(const xmlNode* pNode, const xmlNode* pAncestor) {
    while (pNode && pNode != pAncestor) pNode = pNode->parent;
    return pNode;
}

bool CanHold(const xmlNode* pParent, const xmlNode* pChild) {
    // Refuses nodes of another document, and an ancestor as the child of its descendant, which
    // would make a ring.
    if (pChild->doc != pParent->doc || IsWithin(pParent, pChild)) return false;
    if (pChild->type == XML_ATTRIBUTE_NODE || pChild->type == XML_DOCUMENT_NODE) return false;
    if (pParent->type == XML_ELEMENT_NODE) return true;
    if (pParent->type != XML_DOCUMENT_NODE || pChild->type == XML_TEXT_NODE) return false;
    const xmlNode* pRoot = xmlDocGetRootElement(pParent->doc);
    // A document has one root element. A second is refused, but the present root may be appended
    // again, which moves it to the end.
    return pChild->type != XML_ELEMENT_NODE || !pRoot || pRoot == pChild;
}

// Blanks that were dropped stay where they were: the mark passes to what follows.
void Unlink(xmlNode* pChild) {
    if (!pChild->parent) return;
    // In "<a> <b/><c/></a>" b bears the mark. Removing b passes it to c, and removing c as well
    // turns it into XML_BLANK_AT_END on a.
    if (pChild->extra & XML_BLANK_BEFORE) {
        pChild->extra &= ~XML_BLANK_BEFORE;
        if (pChild->next)
            pChild->next->extra |= XML_BLANK_BEFORE;
        else if (pChild->parent->type == XML_ELEMENT_NODE)
            pChild->parent->extra |= XML_BLANK_AT_END;
    }
    xmlUnlinkNode(pChild);
}

// xmlAddChild would melt a text into the one before it and free it under its wrapper.
void LinkLast(xmlNode* pParent, xmlNode* pChild) {
    // The blanks at the parent's end now lie before the new child, so the mark moves from the one
    // to the other.
    if (pParent->type == XML_ELEMENT_NODE && pParent->extra & XML_BLANK_AT_END) {
        pParent->extra &= ~XML_BLANK_AT_END;
        pChild->extra |= XML_BLANK_BEFORE;
    }
    // The child's next isn't set, as it must already be null: the child is either new or has been
    // through Unlink.
    pChild->parent = pParent;
    pChild->prev = pParent->last;
    (pParent->last ? pParent->last->next : pParent->children) = pChild;
    pParent->last = pChild;
}

HRESULT AnswerSame(IXMLDOMNode* pNode, IXMLDOMNode** ppNode) {
    if (!ppNode) return S_OK;
    pNode->AddRef();
    *ppNode = pNode;
    return S_OK;
}

}   // namespace

xmlNode* NodeOf(IUnknown* pObject) {
    void* pNode = nullptr;
    if (pObject) pObject->QueryInterface(IID_XmlNodePointer, &pNode);
    return static_cast<xmlNode*>(pNode);
}

IXMLDOMNode* WrapNode(xmlNode* pNode) {
    IXMLDOMNode* pWrapper = XmlTree::Of(pNode).GetWrapper(pNode);
    if (!pWrapper) return NewWrapper(pNode);
    pWrapper->AddRef();
    return pWrapper;
}

HRESULT AnswerNode(xmlNode* pNode, IXMLDOMNode** ppNode) {
    *ppNode = pNode ? WrapNode(pNode) : nullptr;
    return pNode ? S_OK : S_FALSE;
}

namespace XmlNodeCalls {

HRESULT GetText(xmlNode* pNode, BSTR* pText) {
    // Attributes, comments and processing instructions have a value of their own; elements,
    // documents and texts answer their inner text.
    const bool bHasValue = pNode->type != XML_ELEMENT_NODE && pNode->type != XML_DOCUMENT_NODE && pNode->type != XML_TEXT_NODE;
    return bHasValue ? AnswerText(XmlValue(pNode), pText) : AnswerText(XmlInnerText(pNode), pText);
}

HRESULT GetXml(xmlNode* pNode, BSTR* pXml) { return AnswerText(XmlWriter().Write(pNode), pXml); }

HRESULT GetBaseName(const xmlNode* pNode, BSTR* pName) {
    if (pNode->type != XML_ELEMENT_NODE && pNode->type != XML_ATTRIBUTE_NODE) return AnswerNothing(pName);
    // Without a colon npos + 1 is 0 and the whole name stays: "b" gives "b", "xmlns:a" gives "a".
    const std::string_view name = View(pNode->name);
    return AnswerText(name.substr(name.find(':') + 1), pName);   // a declaration's name holds its prefix
}

HRESULT GetNamespaceUri(const xmlNode* pNode, BSTR* pUri) {
    const std::string_view uri = XmlAttributes::NamespaceUri(pNode);
    return uri.empty() ? AnswerNothing(pUri) : AnswerText(uri, pUri);
}

HRESULT SetValue(xmlNode* pNode, const VARIANT& value) {
    std::string text;
    if (!XmlFromVariant(value, text)) return E_INVALIDARG;
    if (pNode->type == XML_ATTRIBUTE_NODE) return XmlAttributes::SetValue(pNode, text);
    if (pNode->type != XML_TEXT_NODE) return E_FAIL;
    // For a text node libxml2 copies the string as it is, so an & in it needs no escaping. The
    // links stay the same, so NoteChange isn't called.
    xmlNodeSetContent(pNode, XmlChars(text));
    return S_OK;
}

HRESULT GetParent(const xmlNode* pNode, IXMLDOMNode** ppParent) {
    // In libxml2 an attribute's parent is its element and its next the following attribute; to
    // callers it has neither a parent nor siblings.
    return AnswerNode(pNode->type == XML_ATTRIBUTE_NODE ? nullptr : pNode->parent, ppParent);
}

HRESULT GetNextSibling(const xmlNode* pNode, IXMLDOMNode** ppSibling) {
    return AnswerNode(pNode->type == XML_ATTRIBUTE_NODE ? nullptr : pNode->next, ppSibling);
}

HRESULT GetChildNodes(xmlNode* pNode, IXMLDOMNodeList** ppChildren) {
    *ppChildren = new XmlNodeList(pNode);
    return S_OK;
}

HRESULT GetAttributes(xmlNode* pNode, IXMLDOMNamedNodeMap** ppMap) {
    *ppMap = pNode->type == XML_ELEMENT_NODE ? new XmlAttributeMap(pNode) : nullptr;
    return *ppMap ? S_OK : S_FALSE;
}

HRESULT AppendChild(xmlNode* pParent, IXMLDOMNode* pChild, IXMLDOMNode** ppAppended) {
    if (ppAppended) *ppAppended = nullptr;
    xmlNode* pNode = NodeOf(pChild);
    if (!pNode || !CanHold(pParent, pNode)) return E_INVALIDARG;
    XmlTree& tree = XmlTree::Of(pParent);
    xmlNode* pFormerParent = pNode->parent;
    Unlink(pNode);
    LinkLast(pParent, pNode);
    tree.NoteChange();
    // The former parent may belong to a detached piece that nothing needs once this child has left
    // it.
    if (pFormerParent) tree.DropIfUnused(pFormerParent);
    return AnswerSame(pChild, ppAppended);
}

HRESULT RemoveChild(xmlNode* pParent, IXMLDOMNode* pChild, IXMLDOMNode** ppRemoved) {
    if (ppRemoved) *ppRemoved = nullptr;
    xmlNode* pNode = NodeOf(pChild);
    // An attribute of pParent would pass the parent test, so it is excluded by type.
    if (!pNode || pNode->parent != pParent || pNode->type == XML_ATTRIBUTE_NODE) return E_INVALIDARG;
    // Unlinked but not freed: pChild still wraps the node, and its Detach leaves the rest to
    // DropIfUnused.
    Unlink(pNode);
    XmlTree::Of(pParent).NoteChange();
    return AnswerSame(pChild, ppRemoved);
}

}   // namespace XmlNodeCalls
