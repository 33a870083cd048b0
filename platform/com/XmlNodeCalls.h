// What the calls of every kind of node do.
#pragma once
#include "platform/com/XmlTree.h"

// Asked for by this layer alone: answers the xmlNode itself, without a reference.
inline constexpr GUID IID_XmlNodePointer{0x2C6E6B0E, 0x57A1, 0x4B5D, {0x9A, 0x0C, 0x3D, 0x41, 0x8E, 0x6F, 0x22, 0x97}};

xmlNode* NodeOf(IUnknown* pObject);                         // null for null and for objects of others
IXMLDOMNode* WrapNode(xmlNode* pNode);                      // the node's object with a new reference
HRESULT AnswerNode(xmlNode* pNode, IXMLDOMNode** ppNode);   // no node: S_FALSE and null

namespace XmlNodeCalls {

HRESULT GetText(xmlNode* pNode, BSTR* pText);
HRESULT GetXml(xmlNode* pNode, BSTR* pXml);
HRESULT GetBaseName(const xmlNode* pNode, BSTR* pName);
HRESULT GetNamespaceUri(const xmlNode* pNode, BSTR* pUri);
HRESULT SetValue(xmlNode* pNode, const VARIANT& value);

HRESULT GetParent(const xmlNode* pNode, IXMLDOMNode** ppParent);
HRESULT GetNextSibling(const xmlNode* pNode, IXMLDOMNode** ppSibling);
HRESULT GetChildNodes(xmlNode* pNode, IXMLDOMNodeList** ppChildren);
HRESULT GetAttributes(xmlNode* pNode, IXMLDOMNamedNodeMap** ppMap);
HRESULT Select(xmlNode* pNode, BSTR query, IXMLDOMNode** ppNode);

HRESULT AppendChild(xmlNode* pParent, IXMLDOMNode* pChild, IXMLDOMNode** ppAppended);
HRESULT RemoveChild(xmlNode* pParent, IXMLDOMNode* pChild, IXMLDOMNode** ppRemoved);

}   // namespace XmlNodeCalls
