// A document: loads, makes nodes, and hands out its text as a stream.
#pragma once
#include "platform/com/XmlLoader.h"
#include "platform/com/XmlNode.h"

class XmlDocument final : public XmlNode<IXMLDOMDocument2, IID_IXMLDOMDocument2> {
public:
    using XmlNode::XmlNode;
    HRESULT QueryInterface(REFIID riid, void** ppObject) override;

    // Loading is always synchronous, without validation and without anything from outside.
    HRESULT put_async(VARIANT_BOOL) override { return S_OK; }
    HRESULT put_validateOnParse(VARIANT_BOOL) override { return S_OK; }
    HRESULT put_resolveExternals(VARIANT_BOOL) override { return S_OK; }

    HRESULT load(VARIANT source, VARIANT_BOOL* pbLoaded) override;
    HRESULT loadXML(BSTR xml, VARIANT_BOOL* pbLoaded) override;
    HRESULT createNode(VARIANT type, BSTR name, BSTR namespaceUri, IXMLDOMNode** ppNode) override;
    HRESULT get_documentElement(IXMLDOMElement** ppElement) override;
    HRESULT get_parseError(IXMLDOMParseError** ppError) override;
    HRESULT setProperty(BSTR name, VARIANT value) override;

private:
    HRESULT Take(XmlDocPtr document, const XmlLoader& loader, VARIANT_BOOL* pbLoaded);

    std::string m_reason;
};

HRESULT CreateXmlDocument(REFIID riid, void** ppObject);
