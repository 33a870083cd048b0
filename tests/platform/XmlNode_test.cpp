// Reading: texts, lists, names, and which object stands for which node.
#include <thread>
#include "tests/platform/XmlTest.h"

namespace {

class XmlNode : public XmlTest {};

TEST_F(XmlNode, TextJoinsWhatIsBelow) {
    const std::pair<const char*, const char*> cases[] = {
        {"<a/>", ""},
        {"<a>  one  two\n</a>", "one  two"},
        {"<a><b>1</b><c>2</c></a>", "12"},
        {"<a><b>1</b>\n  <c>2</c></a>", "1 2"},
        {"<a><b><c>1</c> </b><d>2</d></a>", "1 2"},
        {"<a><b>1</b><c> </c><d>2</d></a>", "1 2"},
        {"<a> <b> 1 </b> </a>", "1"},
        {"<a>1 <b>2</b> 3</a>", "1 2 3"},
        {"<a>1<!--no--><?no no?><![CDATA[<2>]]>&lt;3</a>", "1<2><3"},
        {"<a xml:space='preserve'><b>1</b>\n  <c xml:space='default'>2 <d/> <e>3</e></c></a>", "1\n  2  3"},
    };
    for (const auto& [xml, text] : cases) EXPECT_EQ(InnerText(Root(Load(xml))), text) << xml;
}

TEST_F(XmlNode, ListsHoldAllButDroppedBlanks) {
    const Document document = Load("<a> <!--c--> <b/> text <?p q?> <![CDATA[ ]]> </a>");
    const auto children = Children(Root(document));
    std::string all;
    for (LONG lIndex = 0; lIndex < Length(children); ++lIndex) all += "|" + Xml(Item(children, lIndex));
    EXPECT_EQ(all, "|<!--c-->|<b/>| text |<?p q?>| ");
    EXPECT_FALSE(Item(children, 5));
    EXPECT_FALSE(Item(children, -1));
    EXPECT_EQ(Xml(Item(children, 1)), "<b/>");

    Node sibling, none;
    EXPECT_EQ(Item(children, 0)->get_nextSibling(sibling.Out()), S_OK);
    EXPECT_EQ(sibling.Get(), Item(children, 1).Get());
    EXPECT_EQ(sibling->get_firstChild(none.Out()), S_FALSE);
    EXPECT_EQ(Item(children, 4)->get_nextSibling(none.Out()), S_FALSE);
    EXPECT_EQ(Length(Children(sibling)), 0);
}

TEST_F(XmlNode, AttributesIncludeDeclarations) {
    const Element root = Root(Load("<p:a xmlns='d' xmlns:p='u' x='1' p:y=' 2 &amp; &#65; '/>"));
    const auto attributes = Attributes(root);
    std::string all;
    for (LONG lIndex = 0; lIndex < Length(attributes); ++lIndex) {
        const Node attribute = Item(attributes, lIndex);
        all += Xml(attribute) + Text(attribute, &IXMLDOMNode::get_baseName) + "|" + Text(attribute, &IXMLDOMNode::get_namespaceURI) + "\n";
    }
    EXPECT_EQ(all,
              "xmlns=\"d\"xmlns|http://www.w3.org/2000/xmlns/\n"
              "xmlns:p=\"u\"p|http://www.w3.org/2000/xmlns/\n"
              "x=\"1\"x|(none)\n"
              "p:y=\" 2 &amp; A \"y|u\n");
    EXPECT_EQ(InnerText(Attribute(root, u"p:y")), " 2 & A ");
    EXPECT_EQ(InnerText(Attribute(root, u"xmlns:p")), "u");
    const auto valueOf = [&](const WCHAR* szName) {
        VARIANT value;
        const HRESULT hr = root->getAttribute(BStr(szName).Get(), &value);
        const std::string text = value.vt == VT_BSTR ? Utf8FromUtf16({value.bstrVal, SysStringLen(value.bstrVal)}) : "(none)";
        EXPECT_EQ(hr, value.vt == VT_NULL ? S_FALSE : S_OK);
        EXPECT_EQ(VariantClear(&value), S_OK);
        return text;
    };
    EXPECT_EQ(valueOf(u"p:y"), " 2 & A ");
    EXPECT_EQ(valueOf(u"y"), "(none)");
    EXPECT_FALSE(Attribute(root, u"y"));
    EXPECT_FALSE(Attribute(root, u"xmlns:q"));
    EXPECT_EQ(Attribute(root, u"xmlns:p").Get(), Item(attributes, 1).Get());
}

TEST_F(XmlNode, NamesAreReadWithTheirNamespace) {
    const Element root = Root(Load("<p:a xmlns:p='u'><b/></p:a>"));
    EXPECT_EQ(Text(root, &IXMLDOMElement::get_tagName), "p:a");
    EXPECT_EQ(Text(root, &IXMLDOMNode::get_baseName), "a");
    EXPECT_EQ(Text(root, &IXMLDOMNode::get_namespaceURI), "u");
    EXPECT_EQ(Text(Item(Children(root), 0), &IXMLDOMNode::get_namespaceURI), "(none)");
}

TEST_F(XmlNode, WrittenWithTheDeclarationsItNeeds) {
    const Element root = Root(Load("<p:a xmlns:p='u' xmlns:q='v' xmlns='d'><b q:x='1'><p:c/><e xmlns=''/></b></p:a>"));
    EXPECT_EQ(Xml(Item(Children(root), 0)), "<b xmlns=\"d\" xmlns:q=\"v\" q:x=\"1\"><p:c xmlns:p=\"u\"/><e xmlns=\"\"/></b>");
    EXPECT_EQ(Xml(Root(Load("<!--c--><a/><?p q?>"))), "<a/>");
    EXPECT_EQ(Xml(Load("<!--c--> <a/> <?p q?>")), "<!--c-->\n<a/>\n<?p q?>");
    EXPECT_EQ(Xml(root), "<p:a xmlns:p=\"u\" xmlns:q=\"v\" xmlns=\"d\"><b q:x=\"1\"><p:c/><e xmlns=\"\"/></b></p:a>");
}

TEST_F(XmlNode, OneObjectForEachNode) {
    const Document document = Load("<a><!--c-->t</a>");
    const Element root = Root(document);
    const Node comment = Item(Children(root), 0), text = Item(Children(root), 1);
    EXPECT_FALSE(comment.As<IXMLDOMElement>(IID_IXMLDOMElement));
    EXPECT_FALSE(text.As<IXMLDOMElement>(IID_IXMLDOMElement));
    EXPECT_TRUE(text.As<IXMLDOMText>(IID_IXMLDOMText));
    EXPECT_EQ(Item(Children(document), 0).As<IUnknown>(IID_IUnknown).Get(), root.As<IUnknown>(IID_IUnknown).Get());

    Node parent;
    EXPECT_EQ(root->get_parentNode(parent.Out()), S_OK);
    EXPECT_EQ(parent.As<IUnknown>(IID_IUnknown).Get(), document.As<IUnknown>(IID_IUnknown).Get());
    EXPECT_EQ(document->get_parentNode(parent.Out()), S_FALSE);
}

TEST_F(XmlNode, NodesOutliveTheirDocument) {
    Document document = Load("<a><b>1</b></a>");
    const Element root = Root(document);
    EXPECT_EQ(LoadXml(document, "<other/>"), S_OK);
    EXPECT_EQ(Xml(root), "<a><b>1</b></a>");
    document.Reset();
    Node former;
    EXPECT_EQ(root->get_parentNode(former.Out()), S_OK);
    EXPECT_EQ(Xml(former), "<a><b>1</b></a>");
}

TEST_F(XmlNode, ThreadsWorkOnDocumentsOfTheirOwn) {
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([] {
            CoInitialize(nullptr);
            for (int nRound = 0; nRound < 50; ++nRound) {
                const Document document = Load("<a><b>1</b> <c>2</c></a>");
                EXPECT_EQ(InnerText(Root(document)), "1 2");
                EXPECT_EQ(LoadXml(document, "<a"), S_FALSE);
            }
            CoUninitialize();
        });
    for (std::thread& thread : threads) thread.join();
}

}   // namespace
