// Changing documents: made, moved and removed nodes, attributes, declarations, and queries on the result.
#include "tests/platform/XmlTest.h"

namespace {

class XmlEditing : public XmlTest {
protected:
    template<class Parent>
    static HRESULT Append(const Parent& parent, const Node& child) {
        Node appended;
        const HRESULT hr = parent->appendChild(child.Get(), appended.Out());
        EXPECT_EQ(appended.Get(), hr == S_OK ? child.Get() : nullptr);
        return hr;
    }
    static HRESULT SetAttribute(const Document& document, const Element& element, std::u16string_view name, std::u16string_view value,
                                std::u16string_view uri = u"") {
        const auto attribute = New(document, NODE_ATTRIBUTE, name, uri).As<IXMLDOMAttribute>(IID_IXMLDOMAttribute);
        EXPECT_EQ(attribute->put_value(TextValue(BStr(value))), S_OK);
        return element->setAttributeNode(attribute.Get(), nullptr);
    }
    static Node Select(const Node& node, std::u16string_view query, HRESULT hrExpected = S_OK) {
        Node found;
        EXPECT_EQ(node->selectSingleNode(BStr(query).Get(), found.Out()), hrExpected);
        EXPECT_EQ(static_cast<bool>(found), hrExpected == S_OK);
        return found;
    }
    static Node AsNode(const Document& document) { return document.As<IXMLDOMNode>(IID_IXMLDOMNode); }
};

TEST_F(XmlEditing, ADocumentIsBuiltFromNothing) {
    const Document document = NewDocument();
    EXPECT_EQ(Append(document, New(document, NODE_ELEMENT, u"p:a", u"u")), S_OK);
    EXPECT_EQ(Append(document, New(document, NODE_ELEMENT, u"second")), E_INVALIDARG);
    const Element root = Root(document);
    const Node child = New(document, NODE_ELEMENT, u"p:b", u"u");
    EXPECT_EQ(Append(root, child), S_OK);
    for (const char16_t* value : {u"1 < ", u"2\x01"}) {
        const Node text = New(document, NODE_TEXT, u"");
        EXPECT_EQ(Append(child, text), S_OK);
        EXPECT_EQ(text->put_nodeValue(TextValue(BStr(value))), S_OK);
    }
    EXPECT_EQ(Length(Children(child)), 2);
    EXPECT_EQ(InnerText(child), "1 < 2\xEF\xBF\xBD");
    EXPECT_EQ(Xml(document), "<p:a xmlns:p=\"u\"><p:b>1 &lt; 2\xEF\xBF\xBD</p:b></p:a>");
}

TEST_F(XmlEditing, WhatXmlCannotHoldIsNotMade) {
    const Document document = Load("<a/>");
    EXPECT_FALSE(New(document, NODE_ELEMENT, u""));
    EXPECT_FALSE(New(document, NODE_ELEMENT, u"a b"));
    EXPECT_FALSE(New(document, NODE_ELEMENT, u"p:a"));
    EXPECT_FALSE(New(document, 8, u"a"));

    const Element root = Root(document);
    const Node text = New(document, NODE_TEXT, u""), inner = New(document, NODE_ELEMENT, u"b");
    EXPECT_EQ(Append(text, inner), E_INVALIDARG);
    EXPECT_EQ(Append(inner, AsNode(document)), E_INVALIDARG);
    EXPECT_EQ(Append(root, inner), S_OK);
    EXPECT_EQ(Append(inner, root.As<IXMLDOMNode>(IID_IXMLDOMNode)), E_INVALIDARG);
    EXPECT_EQ(Append(inner, inner), E_INVALIDARG);
    EXPECT_EQ(Append(root, New(document, NODE_ATTRIBUTE, u"x")), E_INVALIDARG);
    EXPECT_EQ(Append(root, New(Load("<other/>"), NODE_ELEMENT, u"b")), E_INVALIDARG);
    EXPECT_EQ(Append(root, Node()), E_INVALIDARG);
    EXPECT_EQ(SetAttribute(document, root, u"xmlns:p", u""), E_INVALIDARG);
    EXPECT_EQ(Xml(document), "<a><b/></a>");
}

TEST_F(XmlEditing, ListsFollowChanges) {
    const Document document = Load("<a><b/><c/><d/></a>");
    const Element root = Root(document);
    const auto children = Children(root);
    const Node first = Item(children, 0), last = Item(children, 2);
    EXPECT_EQ(Append(root, first), S_OK);
    EXPECT_EQ(Xml(root), "<a><c/><d/><b/></a>");
    EXPECT_EQ(Item(children, 2).Get(), first.Get());
    EXPECT_EQ(root->removeChild(last.Get(), nullptr), S_OK);
    EXPECT_EQ(Length(children), 2);
    EXPECT_EQ(Item(children, 1).Get(), first.Get());
    EXPECT_EQ(root->removeChild(last.Get(), nullptr), E_INVALIDARG);
}

TEST_F(XmlEditing, RemovedNodesLiveWhileReferenced) {
    Document document = Load("<a xmlns:p='u'><b xmlns:q='v'><q:c p:x='1'>text</q:c></b><d/></a>");
    Element root = Root(document);
    Node branch = Item(Children(root), 0), leaf = Item(Children(branch), 0), removed;
    EXPECT_EQ(root->removeChild(branch.Get(), removed.Out()), S_OK);
    EXPECT_EQ(removed.Get(), branch.Get());
    removed.Reset();
    branch.Reset();
    root.Reset();
    document.Reset();

    Node parent;
    EXPECT_EQ(leaf->get_parentNode(parent.Out()), S_OK);
    EXPECT_EQ(Xml(parent), "<b xmlns:q=\"v\"><q:c xmlns:p=\"u\" p:x=\"1\">text</q:c></b>");
    EXPECT_EQ(parent->get_parentNode(branch.Out()), S_FALSE);

    // A node that moves on keeps its name when the branch that declared it goes.
    EXPECT_EQ(parent->removeChild(leaf.Get(), nullptr), S_OK);
    parent.Reset();
    EXPECT_EQ(Xml(leaf), "<q:c xmlns:q=\"v\" xmlns:p=\"u\" p:x=\"1\">text</q:c>");
}

TEST_F(XmlEditing, ABranchGoesWithItsLastReference) {
    const Document document = Load("<a><b><c/></b></a>");
    const Element root = Root(document);
    Node branch = Item(Children(root), 0), leaf = Item(Children(branch), 0);
    EXPECT_EQ(root->removeChild(branch.Get(), nullptr), S_OK);
    branch.Reset();
    EXPECT_EQ(Append(root, leaf), S_OK);   // frees the rest of the branch
    EXPECT_EQ(Xml(root), "<a><c/></a>");
}

TEST_F(XmlEditing, DroppedBlanksStayInTheirPlace) {
    const Document document = Load("<a><b>1</b> <c/><d>2</d> </a>");
    const Element root = Root(document);
    const Node middle = Item(Children(root), 1);
    EXPECT_EQ(root->removeChild(middle.Get(), nullptr), S_OK);
    EXPECT_EQ(InnerText(root), "1 2");
    const Node text = New(document, NODE_TEXT, u"");
    EXPECT_EQ(text->put_nodeValue(TextValue(BStr(u"3"))), S_OK);
    EXPECT_EQ(Append(root, text), S_OK);
    EXPECT_EQ(InnerText(root), "1 2 3");
}

TEST_F(XmlEditing, AttributesKeepTheNameGiven) {
    const Document document = Load("<p:a xmlns:p='u' x='old' y='2'/>");
    const Element root = Root(document);
    const Node former = Attribute(root, u"x");
    const auto attribute = New(document, NODE_ATTRIBUTE, u"x", u"u").As<IXMLDOMAttribute>(IID_IXMLDOMAttribute);
    EXPECT_EQ(attribute->put_value(TextValue(BStr(u"a&\"\n"))), S_OK);
    ComPtr<IXMLDOMAttribute> replaced;
    EXPECT_EQ(root->setAttributeNode(attribute.Get(), replaced.Out()), S_OK);
    EXPECT_EQ(replaced.Get(), former.Get());
    EXPECT_EQ(InnerText(former), "old");
    EXPECT_EQ(root->setAttributeNode(attribute.Get(), nullptr), E_INVALIDARG);
    EXPECT_EQ(SetAttribute(document, root, u"p:x", u"3", u"u"), S_OK);
    EXPECT_EQ(SetAttribute(document, root, u"q:x", u"4", u"v"), S_OK);
    EXPECT_EQ(root->removeAttribute(BStr(u"y").Get()), S_OK);
    EXPECT_EQ(root->removeAttribute(BStr(u"y").Get()), S_FALSE);
    EXPECT_EQ(Xml(root), "<p:a xmlns:p=\"u\" xmlns:q=\"v\" x=\"a&amp;&quot;&#10;\" p:x=\"3\" q:x=\"4\"/>");
}

TEST_F(XmlEditing, AttributesAreSetByTheirNameAlone) {
    const Document document = Load("<a x='old'/>");
    const Element root = Root(document);
    EXPECT_EQ(root->setAttribute(BStr(u"x").Get(), TextValue(BStr(u"<"))), S_OK);
    EXPECT_EQ(root->setAttribute(BStr(u"xmlns:p").Get(), TextValue(BStr(u"u"))), S_OK);
    EXPECT_EQ(root->setAttribute(BStr(u"xmlns:q").Get(), TextValue(BStr(u""))), E_INVALIDARG);
    EXPECT_EQ(root->setAttribute(BStr(u"p:y").Get(), TextValue(BStr(u"1"))), E_INVALIDARG);
    EXPECT_EQ(root->setAttribute(BStr(u"y").Get(), VARIANT{}), E_INVALIDARG);
    EXPECT_EQ(Xml(root), "<a xmlns:p=\"u\" x=\"&lt;\"/>");
}

TEST_F(XmlEditing, DeclarationsAreAttributesToo) {
    const Document document = Load("<a><b/></a>");
    const Element root = Root(document);
    EXPECT_EQ(SetAttribute(document, root, u"xmlns:p", u"u"), S_OK);
    EXPECT_EQ(Append(root, New(document, NODE_ELEMENT, u"p:c", u"u")), S_OK);
    EXPECT_EQ(Xml(root), "<a xmlns:p=\"u\"><b/><p:c/></a>");

    const auto declaration = Attribute(root, u"xmlns:p").As<IXMLDOMAttribute>(IID_IXMLDOMAttribute);
    EXPECT_EQ(declaration->put_value(TextValue(BStr(u"v"))), S_OK);
    EXPECT_EQ(InnerText(declaration), "v");
    EXPECT_EQ(root->removeAttribute(BStr(u"xmlns:p").Get()), S_OK);
    EXPECT_FALSE(Attribute(root, u"xmlns:p"));
    EXPECT_EQ(Xml(root), "<a><b/><p:c xmlns:p=\"u\"/></a>");
    EXPECT_EQ(root->setAttributeNode(declaration.Get(), nullptr), S_OK);
    EXPECT_EQ(Attribute(root, u"xmlns:p").Get(), declaration.Get());
}

TEST_F(XmlEditing, QueriesUseThePrefixesOfTheDocumentObject) {
    const Document document = Load("<a xmlns='u'><b n='1'><c/></b><b n='2'><c>deep</c></b></a>");
    Select(AsNode(document), u"//p:c", E_FAIL);
    EXPECT_EQ(document->setProperty(BStr(u"SelectionLanguage").Get(), TextValue(BStr(u"XPath"))), S_OK);
    EXPECT_EQ(document->setProperty(BStr(u"SelectionNamespaces").Get(), TextValue(BStr(u"xmlns:p='u' xmlns:q=\"v\""))), S_OK);
    const Node second = Select(AsNode(document), u"/p:a/p:b[@n='2']");
    EXPECT_EQ(InnerText(Select(second, u"p:c")), "deep");
    EXPECT_EQ(InnerText(Select(second, u"../p:b/@n")), "1");
    Select(second, u"p:b", S_FALSE);
    Select(second, u"namespace::*", S_FALSE);
    Select(second, u"count(p:c)", E_FAIL);
    Select(second, u"p:[", E_FAIL);

    EXPECT_EQ(document->setProperty(BStr(u"SelectionNamespaces").Get(), TextValue(BStr(u"xmlns:p="))), E_INVALIDARG);
    EXPECT_EQ(document->setProperty(BStr(u"Unknown").Get(), TextValue(BStr(u""))), E_INVALIDARG);
    EXPECT_EQ(LoadXml(document, "<a xmlns='u'/>"), S_OK);
    Select(AsNode(document), u"p:a");
}

}   // namespace
