// Documents and their texts, short enough for tables of cases. Nothing may be left over at a test's end.
#pragma once
#include "common/ComPtr.h"
#include "platform/com.h"
#include "tests/HostTest.h"

class XmlTest : public HostTest {
protected:
    using Document = ComPtr<IXMLDOMDocument2>;
    using Element = ComPtr<IXMLDOMElement>;
    using Node = ComPtr<IXMLDOMNode>;

    void SetUp() override {
        HostTest::SetUp();
        ASSERT_GE(CoInitialize(nullptr), 0);
    }
    void TearDown() override {
        CoUninitialize();
        HostTest::TearDown();
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }

    static Document NewDocument() {
        void* pDocument = nullptr;
        EXPECT_EQ(CoCreateInstance(CLSID_DOMDocument60, nullptr, CLSCTX_INPROC_SERVER, IID_IXMLDOMDocument2, &pDocument), S_OK);
        return Document(static_cast<IXMLDOMDocument2*>(pDocument));
    }
    static HRESULT LoadXml(const Document& document, std::string_view xml) {
        VARIANT_BOOL bLoaded = 7;
        const HRESULT hr = document->loadXML(BStr(Utf16FromUtf8(xml)).Get(), &bLoaded);
        EXPECT_EQ(bLoaded, hr == S_OK ? VARIANT_TRUE : VARIANT_FALSE);
        return hr;
    }
    static Document Load(std::string_view xml) {
        Document document = NewDocument();
        EXPECT_EQ(LoadXml(document, xml), S_OK) << xml << "\n" << Reason(document);
        return document;
    }
    static Element Root(const Document& document) {
        Element root;
        EXPECT_EQ(document->get_documentElement(root.Out()), S_OK);
        return root;
    }
    static std::string Reason(const Document& document) {
        ComPtr<IXMLDOMParseError> error;
        EXPECT_EQ(document->get_parseError(error.Out()), S_OK);
        BStr reason;
        const HRESULT hr = error->get_reason(reason.Out());
        EXPECT_EQ(hr, reason.Get() ? S_OK : S_FALSE);
        return Utf8FromUtf16(reason.View());
    }

    // The answer of a call that fills a BSTR; "(none)" for S_FALSE and null.
    template<class Object, class Owner>
    static std::string Text(const Object& object, HRESULT (Owner::*get)(BSTR*)) {
        BStr text;
        const HRESULT hr = (object.Get()->*get)(text.Out());
        EXPECT_EQ(hr, text.Get() ? S_OK : S_FALSE);
        return text.Get() ? Utf8FromUtf16(text.View()) : "(none)";
    }
    template<class Object>
    static std::string InnerText(const Object& object) {
        return Text(object, &IXMLDOMNode::get_text);
    }
    template<class Object>
    static std::string Xml(const Object& object) {
        return Text(object, &IXMLDOMNode::get_xml);
    }

    static VARIANT Number(LONG lValue) {
        VARIANT value{};
        value.vt = VT_I4;
        value.lVal = lValue;
        return value;
    }
    static VARIANT TextValue(const BStr& text) {
        VARIANT value{};
        value.vt = VT_BSTR;
        value.bstrVal = text.Get();
        return value;
    }
    static VARIANT ObjectValue(IUnknown* pObject) {
        VARIANT value{};
        value.vt = VT_UNKNOWN;
        value.punkVal = pObject;
        return value;
    }

    template<class Object>
    static ComPtr<IXMLDOMNodeList> Children(const Object& parent) {
        ComPtr<IXMLDOMNodeList> children;
        EXPECT_EQ(parent->get_childNodes(children.Out()), S_OK);
        return children;
    }
    template<class List>
    static LONG Length(const List& list) {
        LONG lLength = -1;
        EXPECT_EQ(list->get_length(&lLength), S_OK);
        return lLength;
    }
    template<class List>
    static Node Item(const List& list, LONG lIndex) {
        Node node;
        const HRESULT hr = list->get_item(lIndex, node.Out());
        EXPECT_EQ(hr, node ? S_OK : S_FALSE);
        return node;
    }
    template<class Object>
    static ComPtr<IXMLDOMNamedNodeMap> Attributes(const Object& element) {
        ComPtr<IXMLDOMNamedNodeMap> attributes;
        EXPECT_EQ(element->get_attributes(attributes.Out()), S_OK);
        return attributes;
    }
    template<class Object>
    static Node Attribute(const Object& element, std::u16string_view name) {
        Node node;
        const HRESULT hr = Attributes(element)->getNamedItem(BStr(name).Get(), node.Out());
        EXPECT_EQ(hr, node ? S_OK : S_FALSE);
        return node;
    }
    static Node New(const Document& document, LONG lType, std::u16string_view name, std::u16string_view uri = u"") {
        Node node;
        const HRESULT hr = document->createNode(Number(lType), BStr(name).Get(), BStr(uri).Get(), node.Out());
        EXPECT_EQ(hr, node ? S_OK : E_INVALIDARG);
        return node;
    }
};
