// The object that callers hold for a node of a tree: a pointer and a count. A node has at most one at a time, so the same
// node always gives the same object. What the calls do stands in XmlNodeCalls.
#pragma once
#include "platform/com/ComObject.h"
#include "platform/com/XmlNodeCalls.h"
#include "platform/com/XmlTree.h"

// Ties a COM object to one node of a tree for as long as the object lives. Attach takes a
// reference to the tree and enters the object as the node's wrapper; Detach takes the entry out,
// lets the tree drop the node if it is unused, and only then releases the tree, since the node may
// go with it. Between the two, m_pNode is borrowed from the tree. The interface methods pass it on
// to shared functions and keep no state here.
template<class Interface, const GUID& OwnId>
class XmlNode : public ComObject<Interface, OwnId> {
public:
    explicit XmlNode(xmlNode* pNode) { Attach(pNode); }
    ~XmlNode() override { Detach(); }

    HRESULT QueryInterface(REFIID riid, void** ppObject) override {
        // NodeOf asks with this id to get from an object to its node. The pointer is good only
        // while something holds the tree.
        if (riid == IID_XmlNodePointer) {
            *ppObject = m_pNode;
            return S_OK;
        }
        // ComObject is given OwnId alone, so a request for the base interface is passed on as one
        // for IUnknown. This relies on both being the same pointer.
        return ComObject<Interface, OwnId>::QueryInterface(riid == IID_IXMLDOMNode ? IID_IUnknown : riid, ppObject);
    }

    HRESULT get_text(BSTR* pText) override { return XmlNodeCalls::GetText(m_pNode, pText); }
    HRESULT get_firstChild(IXMLDOMNode** ppChild) override { return AnswerNode(FirstChild(m_pNode), ppChild); }
    HRESULT get_nextSibling(IXMLDOMNode** ppSibling) override { return XmlNodeCalls::GetNextSibling(m_pNode, ppSibling); }
    HRESULT get_childNodes(IXMLDOMNodeList** ppChildren) override { return XmlNodeCalls::GetChildNodes(m_pNode, ppChildren); }
    HRESULT get_attributes(IXMLDOMNamedNodeMap** ppMap) override { return XmlNodeCalls::GetAttributes(m_pNode, ppMap); }
    HRESULT get_xml(BSTR* pXml) override { return XmlNodeCalls::GetXml(m_pNode, pXml); }
    HRESULT get_parentNode(IXMLDOMNode** ppParent) override { return XmlNodeCalls::GetParent(m_pNode, ppParent); }
    HRESULT get_baseName(BSTR* pName) override { return XmlNodeCalls::GetBaseName(m_pNode, pName); }
    HRESULT get_namespaceURI(BSTR* pUri) override { return XmlNodeCalls::GetNamespaceUri(m_pNode, pUri); }
    HRESULT put_nodeValue(VARIANT value) override { return XmlNodeCalls::SetValue(m_pNode, value); }
    HRESULT appendChild(IXMLDOMNode* pChild, IXMLDOMNode** ppAppended) override {
        return XmlNodeCalls::AppendChild(m_pNode, pChild, ppAppended);
    }
    HRESULT removeChild(IXMLDOMNode* pChild, IXMLDOMNode** ppRemoved) override {
        return XmlNodeCalls::RemoveChild(m_pNode, pChild, ppRemoved);
    }
    HRESULT selectSingleNode(BSTR query, IXMLDOMNode** ppNode) override { return XmlNodeCalls::Select(m_pNode, query, ppNode); }

protected:
    void Attach(xmlNode* pNode) {
        m_pNode = pNode;
        XmlTree& tree = XmlTree::Of(pNode);
        tree.AddRef();
        tree.SetWrapper(pNode, this);
    }
    void Detach() {
        XmlTree& tree = XmlTree::Of(m_pNode);
        // Must come before DropIfUnused, for which a node with a wrapper would still be in use.
        tree.SetWrapper(m_pNode, nullptr);
        tree.DropIfUnused(m_pNode);
        tree.Release();
    }

    xmlNode* m_pNode = nullptr;
};
