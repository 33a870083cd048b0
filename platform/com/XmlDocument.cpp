#include "platform/com/XmlDocument.h"
#include "platform/com/MemoryStream.h"
#include "platform/com/XmlNodeFactory.h"
#include "platform/com/XmlParseError.h"
#include "platform/com/XmlSelection.h"
#include "platform/com/XmlText.h"
#include "platform/com/XmlWriter.h"

HRESULT CreateXmlDocument(REFIID riid, void** ppObject) {
    auto* pTree = new XmlTree(XmlDocPtr(xmlNewDoc(nullptr)));
    auto* pDocument = new XmlDocument(pTree->DocumentNode());
    const HRESULT hr = pDocument->QueryInterface(riid, ppObject);
    pDocument->Release();
    return hr;
}

HRESULT XmlDocument::QueryInterface(REFIID riid, void** ppObject) {
    if (riid == IID_IStream) {
        *ppObject = static_cast<IStream*>(new MemoryStream(XmlWriter().Write(m_pNode)));
        return S_OK;
    }
    return XmlNode::QueryInterface(riid == IID_IXMLDOMDocument ? IID_IUnknown : riid, ppObject);
}

HRESULT XmlDocument::load(VARIANT source, VARIANT_BOOL* pbLoaded) {
    XmlLoader loader;
    if (source.vt == VT_BSTR)
        return Take(loader.LoadFile({source.bstrVal ? source.bstrVal : u"", SysStringLen(source.bstrVal)}), loader, pbLoaded);

    void* pStream = nullptr;
    if (source.vt != VT_UNKNOWN || !source.punkVal || FAILED(source.punkVal->QueryInterface(IID_IStream, &pStream))) return E_INVALIDARG;
    XmlDocPtr document = loader.LoadStream(static_cast<IStream*>(pStream));
    static_cast<IStream*>(pStream)->Release();
    return Take(std::move(document), loader, pbLoaded);
}

HRESULT XmlDocument::loadXML(BSTR xml, VARIANT_BOOL* pbLoaded) {
    XmlLoader loader;
    return Take(loader.LoadText(xml), loader, pbLoaded);
}

// Nodes of the former content keep that content's tree.
HRESULT XmlDocument::Take(XmlDocPtr document, const XmlLoader& loader, VARIANT_BOOL* pbLoaded) {
    const bool bLoaded = document != nullptr;
    m_reason = loader.Reason();
    if (!bLoaded) document.reset(xmlNewDoc(nullptr));
    auto* pTree = new XmlTree(std::move(document));
    pTree->m_selectionNames = XmlTree::Of(m_pNode).m_selectionNames;
    Detach();
    Attach(pTree->DocumentNode());
    if (pbLoaded) *pbLoaded = bLoaded ? VARIANT_TRUE : VARIANT_FALSE;
    return bLoaded ? S_OK : S_FALSE;
}

HRESULT XmlDocument::createNode(VARIANT type, BSTR name, BSTR namespaceUri, IXMLDOMNode** ppNode) {
    *ppNode = nullptr;
    if (type.vt != VT_I4) return E_INVALIDARG;
    xmlNode* pNode = NewXmlNode(XmlTree::Of(m_pNode), type.lVal, XmlFromBstr(name), XmlFromBstr(namespaceUri));
    return pNode ? AnswerNode(pNode, ppNode) : E_INVALIDARG;
}

HRESULT XmlDocument::get_documentElement(IXMLDOMElement** ppElement) {
    xmlNode* pRoot = xmlDocGetRootElement(m_pNode->doc);
    *ppElement = pRoot ? static_cast<IXMLDOMElement*>(WrapNode(pRoot)) : nullptr;
    return pRoot ? S_OK : S_FALSE;
}

HRESULT XmlDocument::get_parseError(IXMLDOMParseError** ppError) {
    *ppError = new XmlParseError(m_reason);
    return S_OK;
}

HRESULT XmlDocument::setProperty(BSTR name, VARIANT value) {
    std::string text;
    if (!XmlFromVariant(value, text)) return E_INVALIDARG;
    const std::string property = XmlFromBstr(name);
    if (property == "SelectionLanguage") return text == "XPath" ? S_OK : E_INVALIDARG;
    if (property != "SelectionNamespaces") return E_INVALIDARG;
    std::shared_ptr<xmlDoc> names = ParseSelectionNames(value.bstrVal);
    if (!names) return E_INVALIDARG;
    XmlTree::Of(m_pNode).m_selectionNames = std::move(names);
    return S_OK;
}
