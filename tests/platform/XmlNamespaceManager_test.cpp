#include "tests/platform/XmlTest.h"

namespace {

class XmlNamespaceManager : public XmlTest {
protected:
    void SetUp() override {
        XmlTest::SetUp();
        void* pManager = nullptr;
        ASSERT_EQ(CoCreateInstance(CLSID_MXNamespaceManager60, nullptr, CLSCTX_INPROC_SERVER, IID_IMXNamespaceManager, &pManager), S_OK);
        m_manager = ComPtr<IMXNamespaceManager>(static_cast<IMXNamespaceManager*>(pManager));
    }
    void TearDown() override {
        m_manager.Reset();
        XmlTest::TearDown();
    }

    // Asks for the length, then for the text, as callers do; "(none)" when it isn't known.
    template<class Ask>
    static std::string Text(Ask ask, HRESULT hrUnknown) {
        int cch = 0;
        const HRESULT hr = ask(nullptr, &cch);
        if (hr != S_OK) {
            EXPECT_EQ(hr, hrUnknown);
            return "(none)";
        }
        std::u16string text(cch, u'\0');
        int cchRoom = cch;
        EXPECT_EQ(ask(text.data(), &cchRoom), E_INVALIDARG);
        cchRoom = cch + 1;
        EXPECT_EQ(ask(text.data(), &cchRoom), S_OK);
        EXPECT_EQ(cchRoom, cch);
        return Utf8FromUtf16(text);
    }
    std::string Prefix(const WCHAR* szUri, LONG lIndex = 0) {
        return Text([&](WCHAR* szText, int* pcch) { return m_manager->getPrefix(szUri, lIndex, szText, pcch); }, E_FAIL);
    }
    std::string Uri(const WCHAR* szPrefix, const Node& node = {}) {
        return Text([&](WCHAR* szText, int* pcch) { return m_manager->getURI(szPrefix, node.Get(), szText, pcch); }, S_FALSE);
    }

    ComPtr<IMXNamespaceManager> m_manager;
};

TEST_F(XmlNamespaceManager, LooksInThePushedNodeThenInTheBase) {
    const Document document = Load("<a xmlns:p='u' xmlns:q='v' xmlns='d'><b xmlns:p='w' xmlns:r='v'/></a>");
    const Node inner = Item(Children(Root(document)), 0);
    EXPECT_EQ(m_manager->declarePrefix(u"base", u"z"), S_OK);

    EXPECT_EQ(m_manager->pushNodeContext(inner.Get(), VARIANT_FALSE), S_OK);
    EXPECT_EQ(Uri(u"p"), "w");
    EXPECT_EQ(Uri(u"q"), "(none)");
    EXPECT_EQ(m_manager->popContext(), S_OK);

    EXPECT_EQ(m_manager->pushNodeContext(inner.Get(), VARIANT_TRUE), S_OK);
    EXPECT_EQ(Uri(u"q"), "v");
    EXPECT_EQ(Uri(u""), "d");
    EXPECT_EQ(Uri(u"base"), "z");
    EXPECT_EQ(Prefix(u"d"), "");
    EXPECT_EQ(Prefix(u"v"), "r");
    EXPECT_EQ(Prefix(u"v", 1), "q");
    EXPECT_EQ(Prefix(u"v", 2), "(none)");
    EXPECT_EQ(Prefix(u"u"), "(none)");   // hidden by the inner declaration
    EXPECT_EQ(Prefix(u"z"), "base");
    EXPECT_EQ(m_manager->declarePrefix(u"own", u"y"), S_OK);
    EXPECT_EQ(Uri(u"own"), "y");
    EXPECT_EQ(m_manager->popContext(), S_OK);

    EXPECT_EQ(Uri(u"own"), "(none)");
    EXPECT_EQ(Uri(u"p"), "(none)");
    EXPECT_EQ(Uri(u"base"), "z");
    EXPECT_EQ(Uri(u"p", inner), "w");
    EXPECT_EQ(Uri(u"base", inner), "(none)");
    EXPECT_EQ(m_manager->popContext(), E_FAIL);
}

TEST_F(XmlNamespaceManager, SeesNewDeclarationsAtOnce) {
    const Document document = Load("<a><b/></a>");
    const Element root = Root(document);
    EXPECT_EQ(m_manager->pushNodeContext(Item(Children(root), 0).Get(), VARIANT_TRUE), S_OK);
    const auto declaration = New(document, NODE_ATTRIBUTE, u"xmlns:p").As<IXMLDOMAttribute>(IID_IXMLDOMAttribute);
    EXPECT_EQ(declaration->put_value(TextValue(BStr(u"u"))), S_OK);
    EXPECT_EQ(root->setAttributeNode(declaration.Get(), nullptr), S_OK);
    EXPECT_EQ(Prefix(u"u"), "p");
}

}   // namespace
