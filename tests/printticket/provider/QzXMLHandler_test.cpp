#include "printticket/provider/QzXMLHandler.h"
#include "tests/printticket/TicketDocuments.h"

namespace {

class QzXMLHandlerTest : public TicketDocumentTest {};

TEST_F(QzXMLHandlerTest, HoldsADocumentOnlyWhenItHasARoot) {
    QzXMLHandler handler;
    EXPECT_EQ(handler.AttachDocument(nullptr), E_INVALIDARG);
    EXPECT_EQ(handler.AttachDocument(NewDocument().Get()), S_FALSE);
    EXPECT_EQ(handler.GetDocument(), nullptr);
    EXPECT_FALSE(handler.FindChildElement(nullptr, Psf(u"Feature")));
    EXPECT_EQ(handler.CreateChildElement(nullptr, Psf(u"Feature"), nullptr), E_INVALIDARG);

    EXPECT_EQ(handler.AttachDocument(ParseDocument(u"<a><b/></a>").Get()), S_OK);   // it alone keeps the document alive
    EXPECT_TRUE(handler.FindChildElement(nullptr, {nullptr, u"b"}));
}

TEST_F(QzXMLHandlerTest, FindsTheNthChildOfAName) {
    const DocumentPtr pDocument =
        ParseDocument(u"<a xmlns:p='urn:p' xmlns:q='urn:p'>text<p:x i='0'/><!-- x --><x i='no'/><y><p:x i='no'/></y><q:x i='1'/></a>");
    QzXMLHandler handler;
    ASSERT_EQ(handler.AttachDocument(pDocument.Get()), S_OK);
    const XmlName name{u"urn:p", u"x"};
    EXPECT_EQ(handler.GetQNameAttribute(handler.FindChildElement(nullptr, name).Get(), u"i").local, u"0");
    EXPECT_EQ(handler.GetQNameAttribute(handler.FindChildElement(nullptr, name, 1).Get(), u"i").local, u"1");
    EXPECT_FALSE(handler.FindChildElement(nullptr, name, 2));
}

TEST_F(QzXMLHandlerTest, ReadsNamesThroughTheNearestDeclarations) {
    const DocumentPtr pDocument = ParseDocument(
        u"<a xmlns:p='urn:outer' name='p:One'><b xmlns:p='urn:inner' name='p:Two'/><c xmlns='urn:default' name='Three'/>"
        u"<d name='q:Four'/><e/></a>");
    QzXMLHandler handler;
    ASSERT_EQ(handler.AttachDocument(pDocument.Get()), S_OK);
    const auto nameOf = [&](const WCHAR* szUri, const WCHAR* szLocal) {
        return handler.GetQNameAttribute(handler.FindChildElement(nullptr, {szUri, szLocal}).Get(), u"name");
    };
    EXPECT_EQ(handler.GetQNameAttribute(handler.GetRootElement(), u"name"), (XmlName{u"urn:outer", u"One"}));
    EXPECT_EQ(nameOf(nullptr, u"b"), (XmlName{u"urn:inner", u"Two"}));
    EXPECT_EQ(nameOf(u"urn:default", u"c"), (XmlName{u"urn:default", u"Three"}));
    EXPECT_EQ(nameOf(nullptr, u"d"), (XmlName{nullptr, u"Four"}));
    EXPECT_FALSE(nameOf(nullptr, u"e"));
}

TEST_F(QzXMLHandlerTest, DeclaresNamespacesOnTheRootWithPrefixesNobodyUses) {
    const DocumentPtr pDocument = ParseDocument(u"<a xmlns:ns0000='urn:taken'><b xmlns:ns0001='urn:inside'/></a>");
    QzXMLHandler handler;
    ASSERT_EQ(handler.AttachDocument(pDocument.Get()), S_OK);
    const ElementPtr pInner = handler.FindChildElement(nullptr, {nullptr, u"b"});

    std::u16string qName;
    EXPECT_EQ(handler.BuildQName(pInner.Get(), {u"urn:new", u"x"}, &qName), S_OK);
    EXPECT_EQ(qName, u"ns0002:x");
    EXPECT_EQ(handler.GetNamespacePrefix(u"urn:new"), u"ns0002");
    EXPECT_EQ(handler.BuildQName(handler.GetRootElement(), {u"urn:new", u"y"}, &qName), S_OK);
    EXPECT_EQ(qName, u"ns0002:y");

    EXPECT_EQ(handler.DeclareNamespace(u"urn:wish", u"wish"), S_OK);
    EXPECT_EQ(handler.GetNamespacePrefix(u"urn:wish"), u"wish");
    EXPECT_EQ(handler.DeclareNamespace(u"urn:other", u"wish"), S_OK);   // taken
    EXPECT_EQ(handler.GetNamespacePrefix(u"urn:other"), u"ns0003");
    EXPECT_EQ(handler.GetNamespacePrefix(u"urn:wish"), u"wish");
}

TEST_F(QzXMLHandlerTest, EachDocumentGetsItsOwnDeclarations) {
    const DocumentPtr pFirst = ParseDocument(u"<a/>"), pSecond = ParseDocument(u"<a/>");
    QzXMLHandler handler;
    for (const DocumentPtr& pDocument : {pFirst, pSecond}) {
        ASSERT_EQ(handler.AttachDocument(pDocument.Get()), S_OK);
        EXPECT_FALSE(handler.HasNamespace(u"urn:x"));
        EXPECT_EQ(handler.CreateNamedElement(nullptr, {u"urn:x", u"b"}, {u"urn:y", u"c"}, nullptr), S_OK);
        EXPECT_EQ(GetXml(handler.GetRootElement()), "<a xmlns:ns0000=\"urn:x\" xmlns:ns0001=\"urn:y\"><ns0000:b name=\"ns0001:c\"/></a>");
    }
}

TEST_F(QzXMLHandlerTest, RunsOutOfPrefixesWithAFailure) {
    const DocumentPtr pDocument = ParseDocument(u"<a/>");
    QzXMLHandler handler;
    ASSERT_EQ(handler.AttachDocument(pDocument.Get()), S_OK);
    std::u16string known;
    HRESULT hr = S_OK;
    for (int i = 0; i < 0xFFFF && SUCCEEDED(hr); ++i) {
        // Taken away again, or the look-ups would grow too slow for a test.
        hr = handler.BuildQName(handler.GetRootElement(), {u"urn:x", u"x"}, &known);
        handler.RemoveAttribute(handler.GetRootElement(), (u"xmlns:" + known.substr(0, known.find(u':'))).c_str());
    }
    EXPECT_EQ(hr, S_OK);
    EXPECT_EQ(known, u"nsFFFE:x");
    EXPECT_EQ(handler.BuildQName(handler.GetRootElement(), {u"urn:x", u"x"}, &known), E_FAIL);
}

TEST_F(QzXMLHandlerTest, AttributesKeepTheirNameAndReplaceTheirNamesake) {
    const DocumentPtr pDocument = ParseDocument(u"<a xmlns:p='urn:p'/>");
    QzXMLHandler handler;
    ASSERT_EQ(handler.AttachDocument(pDocument.Get()), S_OK);
    EXPECT_EQ(handler.SetQualifiedAttribute(nullptr, u"x", {u"urn:p", u"One"}), S_OK);
    EXPECT_EQ(handler.SetQualifiedAttribute(nullptr, u"x", {u"urn:p", u"Two"}), S_OK);
    EXPECT_EQ(handler.SetQualifiedAttribute(nullptr, u"version", {nullptr, u"1"}), S_OK);
    EXPECT_EQ(handler.SetElementText(handler.GetRootElement(), u"a<"), S_OK);
    EXPECT_EQ(handler.SetElementText(handler.GetRootElement(), u"b"), S_OK);
    EXPECT_EQ(GetXml(handler.GetRootElement()), "<a xmlns:p=\"urn:p\" x=\"p:Two\" version=\"1\">a&lt;b</a>");
    EXPECT_EQ(handler.RemoveAttribute(handler.GetRootElement(), u"x"), S_OK);
    EXPECT_FALSE(handler.GetQNameAttribute(handler.GetRootElement(), u"x"));
}

}   // namespace
