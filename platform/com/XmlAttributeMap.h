// The attributes of an element, as they are at each call.
#pragma once
#include "platform/com/ComObject.h"
#include "platform/com/XmlNodeCalls.h"

class XmlAttributeMap final : public ComObject<IXMLDOMNamedNodeMap, IID_IXMLDOMNamedNodeMap> {
public:
    explicit XmlAttributeMap(xmlNode* pElement) : m_pElement(pElement), m_pHeld(WrapNode(pElement)) {}
    ~XmlAttributeMap() override { m_pHeld->Release(); }
    HRESULT getNamedItem(BSTR name, IXMLDOMNode** ppNode) override;
    HRESULT get_item(LONG lIndex, IXMLDOMNode** ppNode) override;
    HRESULT get_length(LONG* plLength) override;

private:
    xmlNode* m_pElement;
    IXMLDOMNode* m_pHeld;
};
