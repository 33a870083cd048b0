/*
 * Reads and changes an element's attributes by qualified name. Finding and linking are left to
 * XmlAttributes; the methods here convert the arguments and choose the answer: S_FALSE for a
 * missing attribute, E_INVALIDARG for a value, name or node that can't be used. A new attribute is
 * complete before it is linked to the element.
 */
#include "platform/com/XmlElement.h"
#include "platform/com/XmlAttributes.h"
#include "platform/com/XmlNodeFactory.h"
#include "platform/com/XmlText.h"

HRESULT XmlElement::get_tagName(BSTR* pName) { return AnswerText(XmlAttributes::QualifiedName(m_pNode), pName); }

HRESULT XmlElement::getAttribute(BSTR name, VARIANT* pValue) {
    *pValue = {};
    // Stays VT_NULL unless a string has really been made, so a missing attribute never looks like
    // an empty one.
    pValue->vt = VT_NULL;
    const xmlNode* pAttribute = XmlAttributes::Find(m_pNode, XmlFromBstr(name));
    if (!pAttribute) return S_FALSE;
    const HRESULT hr = AnswerText(XmlValue(pAttribute), &pValue->bstrVal);
    if (SUCCEEDED(hr)) pValue->vt = VT_BSTR;
    return hr;
}

HRESULT XmlElement::setAttribute(BSTR name, VARIANT value) {
    std::string text;
    if (!XmlFromVariant(value, text)) return E_INVALIDARG;
    xmlNode* pNew = NewXmlNode(XmlTree::Of(m_pNode), NODE_ATTRIBUTE, XmlFromBstr(name), {});
    if (!pNew) return E_INVALIDARG;
    HRESULT hr = XmlAttributes::SetValue(pNew, text);
    if (SUCCEEDED(hr)) hr = XmlAttributes::Set(m_pNode, pNew);
    if (FAILED(hr)) XmlTree::Of(m_pNode).DropIfUnused(pNew);
    return hr;
}

HRESULT XmlElement::removeAttribute(BSTR name) {
    xmlNode* pAttribute = XmlAttributes::Find(m_pNode, XmlFromBstr(name));
    if (!pAttribute) return S_FALSE;
    XmlAttributes::Remove(m_pNode, pAttribute);
    return S_OK;
}

HRESULT XmlElement::setAttributeNode(IXMLDOMAttribute* pAttribute, IXMLDOMAttribute** ppReplaced) {
    if (ppReplaced) *ppReplaced = nullptr;
    xmlNode* pNew = NodeOf(pAttribute);
    if (!pNew || pNew->type != XML_ATTRIBUTE_NODE || pNew->parent || pNew->doc != m_pNode->doc) return E_INVALIDARG;

    // The former attribute is looked up only if the caller wants it, and wrapped while still
    // linked. Its reference passes to the caller, or is released when Set fails.
    xmlNode* pFormer = ppReplaced ? XmlAttributes::Find(m_pNode, XmlAttributes::QualifiedName(pNew)) : nullptr;
    IXMLDOMNode* pWrapper = pFormer ? WrapNode(pFormer) : nullptr;
    const HRESULT hr = XmlAttributes::Set(m_pNode, pNew);
    if (pWrapper && SUCCEEDED(hr))
        *ppReplaced = static_cast<IXMLDOMAttribute*>(pWrapper);
    else if (pWrapper)
        pWrapper->Release();
    return hr;
}
