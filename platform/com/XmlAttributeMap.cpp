#include "platform/com/XmlAttributeMap.h"
#include "platform/com/XmlAttributes.h"
#include "platform/com/XmlText.h"

HRESULT XmlAttributeMap::getNamedItem(BSTR name, IXMLDOMNode** ppNode) {
    return AnswerNode(XmlAttributes::Find(m_pElement, XmlFromBstr(name)), ppNode);
}

HRESULT XmlAttributeMap::get_item(LONG lIndex, IXMLDOMNode** ppNode) { return AnswerNode(XmlAttributes::At(m_pElement, lIndex), ppNode); }

HRESULT XmlAttributeMap::get_length(LONG* plLength) {
    *plLength = XmlAttributes::Count(m_pElement);
    return S_OK;
}
