// Loading, above all of documents that mean harm.
#include <cstring>
#include "tests/platform/XmlTest.h"

namespace {

class XmlLoader : public XmlTest {
protected:
    static HRESULT LoadFile(const Document& document, std::u16string_view path) {
        VARIANT_BOOL bLoaded = 7;
        const BStr name(path);
        const HRESULT hr = document->load(TextValue(name), &bLoaded);
        EXPECT_EQ(bLoaded, hr == S_OK ? VARIANT_TRUE : VARIANT_FALSE);
        return hr;
    }
    static void ExpectRefused(const Document& document, HRESULT hr) {
        EXPECT_EQ(hr, S_FALSE);
        EXPECT_NE(Reason(document), "");
        Element root;
        EXPECT_EQ(document->get_documentElement(root.Out()), S_FALSE);
        EXPECT_FALSE(root);
    }

    static std::string Repeat(std::string_view text, int nTimes) {
        std::string all;
        while (nTimes-- > 0) all += text;
        return all;
    }
};

TEST_F(XmlLoader, FilesInTheirOwnEncoding) {
    const std::string utf16 = std::string("\xFF\xFE") + std::string("<\0a\0>\0\xE4\0<\0/\0a\0>\0", 16);
    const std::pair<std::string, std::string> files[] = {
        {"<a>\xC3\xA4</a>", "\xC3\xA4"},
        {"\xEF\xBB\xBF<a>x</a>", "x"},
        {"<?xml version='1.0' encoding='windows-1252'?><a>\xE4</a>", "\xC3\xA4"},
        {utf16, "\xC3\xA4"},
    };
    for (const auto& [content, text] : files) {
        Put(u"C:\\Windows\\Temp\\Model.XML", content);
        const Document document = NewDocument();
        EXPECT_EQ(LoadFile(document, u"C:\\Windows\\Temp\\model.xml"), S_OK) << Reason(document);
        EXPECT_EQ(InnerText(Root(document)), text);
    }
}

TEST_F(XmlLoader, TheEncodingNamedInATextDoesNotMatter) {
    EXPECT_EQ(InnerText(Root(Load("<?xml version='1.0' encoding='UTF-16'?><a>\xC3\xA4</a>"))), "\xC3\xA4");
}

TEST_F(XmlLoader, AFailedLoadEmptiesTheDocument) {
    const Document document = Load("<a/>");
    ExpectRefused(document, LoadFile(document, u"C:\\Windows\\Temp\\missing.xml"));
    ExpectRefused(document, LoadFile(document, u"C:\\Windows"));
    ExpectRefused(document, LoadFile(document, u""));
    EXPECT_EQ(LoadXml(document, "<a/>"), S_OK);
    EXPECT_EQ(Reason(document), "");
    EXPECT_EQ(document->load(Number(1), nullptr), E_INVALIDARG);
}

TEST_F(XmlLoader, HarmfulDocumentsAreRefused) {
    Put(u"C:\\Windows\\Temp\\secret.txt", "secret");
    const std::string secret = PlatformPath(u"C:\\Windows\\Temp\\secret.txt");
    std::string laughs = "<!DOCTYPE a [<!ENTITY l0 'lol'>";
    for (int i = 1; i < 30; ++i) {
        const std::string inner = "&l" + std::to_string(i - 1) + ";";
        laughs += "<!ENTITY l" + std::to_string(i) + " '" + Repeat(inner, 10) + "'>";
    }
    const std::string harmful[] = {
        "",
        "text",
        "<a><b></a>",
        "<a><b>",
        "<a x='1' x='2'/>",
        "<p:a/>",
        "<a p:x='1'/>",
        "<a>&undefined;</a>",
        laughs + "]><a>&l29;</a>",
        laughs + "]><a x='&l29;'/>",
        "<!DOCTYPE a [<!ENTITY s SYSTEM 'file://" + secret + "'>]><a>&s;</a>",
        "<!DOCTYPE a [<!ENTITY % s SYSTEM 'file://" + secret + "'> %s;]><a/>",
        "<!DOCTYPE a SYSTEM 'file://" + secret + "'><a>&s;</a>",
        "<!DOCTYPE a [<!ATTLIST b xmlns CDATA '" + Repeat("long", 1000) + "'>]><a>" + Repeat("<b/>", 1000) + "</a>",
        Repeat("<a>", 100'000) + Repeat("</a>", 100'000),
    };
    for (const std::string& xml : harmful) {
        SCOPED_TRACE(xml.substr(0, 80));
        const Document document = Load("<before/>");
        ExpectRefused(document, LoadXml(document, xml));
    }
}

TEST_F(XmlLoader, ADocumentTypeAloneIsNoHarm) {
    EXPECT_EQ(Xml(Load("<!DOCTYPE a SYSTEM 'http://host.invalid/a.dtd' [<!ELEMENT a ANY>]><a/>")), "<a/>");
}

TEST_F(XmlLoader, AnyTextNamesANamespace) {
    for (const char* szUri : {"http://host.invalid/Some Class Driver/10.0/", "relative/name", "http://[", "100%", "\xC3\xA4 {1}", " "}) {
        const std::string uri = szUri, usual = "<a xmlns=\"" + uri + "\"/>", prefixed = "<p:a xmlns:p=\"" + uri + "\" p:x=\"1\"/>";
        for (const std::string& xml : {usual, prefixed}) {
            const Document document = Load(xml);
            EXPECT_EQ(Text(Root(document), &IXMLDOMNode::get_namespaceURI), uri);
            EXPECT_EQ(Xml(document), xml);
        }
        const Document document = NewDocument();
        ExpectRefused(document, LoadXml(document, "<a><q:b/><b xmlns:p='" + uri + "'/></a>"));
        EXPECT_NE(Reason(document).find("prefix q"), std::string::npos) << Reason(document);
    }
}

TEST_F(XmlLoader, EveryTruncationIsRefused) {
    const std::string whole = "<?xml version='1.0'?><!-- c --><p:a xmlns:p='u' x='&#65;'><![CDATA[t]]>\xC3\xA4<p:b/></p:a>";
    const Document document = Load(whole);
    for (std::size_t length = 0; length < whole.size(); ++length) {
        Put(u"C:\\Windows\\Temp\\cut.xml", whole.substr(0, length));
        ExpectRefused(document, LoadFile(document, u"C:\\Windows\\Temp\\cut.xml"));
    }
}

TEST_F(XmlLoader, ADocumentWithoutEndIsRefused) {
    class Endless : public IStream {
    public:
        HRESULT QueryInterface(REFIID, void** ppObject) override {
            *ppObject = this;
            return S_OK;
        }
        ULONG AddRef() override { return 1; }
        ULONG Release() override { return 1; }
        HRESULT Read(void* pBuffer, ULONG cbBuffer, ULONG* pcbRead) override {
            std::memset(pBuffer, ' ', *pcbRead = cbBuffer);
            return S_OK;
        }
    } endless;
    const Document document = NewDocument();
    ExpectRefused(document, document->load(ObjectValue(&endless), nullptr));
}

TEST_F(XmlLoader, TheStreamOfADocumentMakesADeepCopy) {
    const char* xml =
        "<?xml version=\"1.0\"?>\n<p:a xmlns:p=\"u\" x=\"&lt;&#10;\xC3\xA4\"><!--c--><p:b>1 &amp; \xF0\x9F\x98\x80</p:b></p:a>";
    const Document source = Load(xml), copy = NewDocument();
    VARIANT_BOOL bLoaded = VARIANT_FALSE;
    EXPECT_EQ(copy->load(ObjectValue(source.As<IStream>(IID_IStream).Get()), &bLoaded), S_OK);
    EXPECT_EQ(bLoaded, VARIANT_TRUE);
    EXPECT_EQ(Xml(copy), xml);
    EXPECT_EQ(copy->load(ObjectValue(source.Get()), &bLoaded), S_OK);

    Node child;
    ASSERT_EQ(Root(copy)->get_firstChild(child.Out()), S_OK);
    EXPECT_EQ(Root(copy)->removeChild(child.Get(), nullptr), S_OK);
    EXPECT_EQ(Xml(source), xml);
}

}   // namespace
