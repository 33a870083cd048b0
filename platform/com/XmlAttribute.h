// An attribute, with the call that other nodes don't have.
#pragma once
#include "platform/com/XmlNode.h"

class XmlAttribute final : public XmlNode<IXMLDOMAttribute, IID_IXMLDOMAttribute> {
public:
    using XmlNode::XmlNode;
    HRESULT put_value(VARIANT value) override { return put_nodeValue(value); }
};
