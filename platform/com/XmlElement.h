// An element, with the calls that other nodes don't have.
#pragma once
#include "platform/com/XmlNode.h"

class XmlElement final : public XmlNode<IXMLDOMElement, IID_IXMLDOMElement> {
public:
    using XmlNode::XmlNode;
    HRESULT get_tagName(BSTR* pName) override;
    HRESULT getAttribute(BSTR name, VARIANT* pValue) override;
    HRESULT setAttribute(BSTR name, VARIANT value) override;
    HRESULT removeAttribute(BSTR name) override;
    HRESULT setAttributeNode(IXMLDOMAttribute* pAttribute, IXMLDOMAttribute** ppReplaced) override;
};
