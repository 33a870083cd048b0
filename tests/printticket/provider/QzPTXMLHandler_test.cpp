#include "printticket/provider/QzPTXMLHandler.h"
#include "tests/printticket/TicketDocuments.h"

namespace {

class QzPTXMLHandlerTest : public TicketDocumentTest {
protected:
    void TearDown() override {
        m_Ticket = {};
        m_pDocument.Reset();
        TicketDocumentTest::TearDown();
    }
    void Load(const std::u16string& content) {
        m_pDocument = ParseSchema(content);
        ASSERT_EQ(m_Ticket.AttachDocument(m_pDocument.Get()), S_OK);
    }
    std::string Content() const { return GetContent(m_pDocument.Get()); }

    DocumentPtr m_pDocument;
    QzPTXMLHandler m_Ticket;
};

TEST(PrintSchemaTest, KnowsWhatMayHoldWhat) {
    EXPECT_EQ(GetElementKind(u"ParameterInit"), ElementKind::ParameterInit);
    EXPECT_EQ(GetElementKind(u"Features"), ElementKind::Other);
    EXPECT_EQ(GetElementKind(u""), ElementKind::Other);
    EXPECT_TRUE(CheckChildKind(ElementKind::PrintTicket, ElementKind::ParameterInit));
    EXPECT_FALSE(CheckChildKind(ElementKind::PrintCapabilities, ElementKind::ParameterInit));
    EXPECT_FALSE(CheckChildKind(ElementKind::Feature, ElementKind::ParameterInit));
    EXPECT_FALSE(CheckChildKind(ElementKind::Other, ElementKind::Feature));
}

TEST_F(QzPTXMLHandlerTest, FindsByKindNamespaceAndName) {
    Load(
        u"<psf:Property name='psk:A'/>"
        u"<psf:Feature name='ns0000:A'/>"
        u"<psf:Feature name='unknown:A'/>"
        u"<other:Feature xmlns:other='urn:x' name='psk:A'/>"
        u"<psf:Feature name='psk:B'><psf:Feature name='psk:A'/></psf:Feature>"
        u"<f:Feature xmlns:f='" +
        std::u16string(PSF_URI) + u"' xmlns:k='" + PSK_URI +
        u"' name='k:A'>"
        u"<psf:Property name='psk:P'/><psf:Option name='k:One'/><psf:Option/></f:Feature>");
    const ElementPtr pFeature = m_Ticket.FindFeature(nullptr, Psk(u"A"));
    ASSERT_TRUE(pFeature);
    EXPECT_TRUE(m_Ticket.FindOption(pFeature.Get(), Psk(u"One")));
    EXPECT_FALSE(m_Ticket.FindOption(pFeature.Get(), Priv(u"One")));
    EXPECT_EQ(m_Ticket.GetNameAttribute(m_Ticket.FindFirstOption(pFeature.Get()).Get()), Psk(u"One"));
    EXPECT_FALSE(m_Ticket.GetNameAttribute(m_Ticket.FindFirstOption(pFeature.Get(), 1).Get()));
    EXPECT_FALSE(m_Ticket.FindFirstOption(pFeature.Get(), 2));
    EXPECT_TRUE(m_Ticket.FindFeature(m_Ticket.FindFeature(nullptr, Psk(u"B")).Get(), Psk(u"A")));
    EXPECT_FALSE(m_Ticket.FindFeature(nullptr, Psk(u"a")));
}

TEST_F(QzPTXMLHandlerTest, FindsOptionsByWhatTheyHold) {
    const auto option = [](const std::u16string& name, const std::u16string& property, const std::u16string& value) {
        return u"<psf:Option name='" + name + u"'><psf:ScoredProperty name='" + property + u"'><psf:Value>" + value +
               u"</psf:Value></psf:ScoredProperty></psf:Option>";
    };
    Load(u"<psf:Feature name='psk:F'>" + option(u"psk:A", u"psk:X", u"600") + option(u"psk:B", u"psk:X", u" 1200.0 dpi") +
         option(u"psk:C", u"psk:T", u"Off") + option(u"psk:C", u"psk:T", u"On") + option(u"psk:D", u"psk:T", u"On") + u"</psf:Feature>");
    const ElementPtr pFeature = m_Ticket.FindFeature(nullptr, Psk(u"F"));
    EXPECT_EQ(m_Ticket.GetNameAttribute(m_Ticket.FindOptionByScoredPropertyValue(pFeature.Get(), Psk(u"X"), 1200).Get()), Psk(u"B"));
    EXPECT_FALSE(m_Ticket.FindOptionByScoredPropertyValue(pFeature.Get(), Psk(u"X"), 300));

    const ElementPtr pOn = m_Ticket.FindOptionByScoredPropertyText(pFeature.Get(), Psk(u"T"), u"On", u"C");
    ASSERT_TRUE(pOn);
    EXPECT_EQ(m_Ticket.GetNameAttribute(pOn.Get()), Psk(u"C"));
    EXPECT_EQ(m_Ticket.GetValueText(m_Ticket.FindScoredProperty(pOn.Get(), Psk(u"T")).Get()), u"On");
    EXPECT_FALSE(m_Ticket.FindOptionByScoredPropertyText(pFeature.Get(), Psk(u"T"), u"O", u"C"));
}

TEST_F(QzPTXMLHandlerTest, ClampsToTheRangeOfAParameter) {
    const auto definition = [](const std::u16string& name, const std::u16string& bounds) {
        return u"<psf:ParameterDef name='psk:" + name + u"'>" + bounds + u"</psf:ParameterDef>";
    };
    const auto bound = [](const std::u16string& name, const std::u16string& value) {
        return u"<psf:Property name='psf:" + name + u"'><psf:Value>" + value + u"</psf:Value></psf:Property>";
    };
    Load(definition(u"Range", bound(u"MinValue", u"10") + bound(u"MaxValue", u"3000")) + definition(u"Max", bound(u"MaxValue", u"100")) +
         definition(u"Min", bound(u"MinValue", u"10")) + definition(u"Negative", bound(u"MaxValue", u"-5")) +
         definition(u"Huge", bound(u"MaxValue", u"1e300")));
    const struct {
        const WCHAR* szName;
        DWORD dwValue, dwClamped;
        bool bRange;
    } cases[] = {{u"Range", 5000, 3000, true}, {u"Range", 7, 10, true},   {u"Max", 7, 7, true},     {u"Min", 5, 5, false},
                 {u"Negative", 8, 0, true},    {u"Huge", ~0u, ~0u, true}, {u"Missing", 5, 5, false}};
    for (const auto& test : cases) {
        DWORD dwValue = test.dwValue;
        EXPECT_EQ(m_Ticket.ClampToParameterRange(Psk(test.szName), &dwValue), test.bRange) << Utf8FromUtf16(test.szName);
        EXPECT_EQ(dwValue, test.dwClamped) << Utf8FromUtf16(test.szName);
    }
}

TEST_F(QzPTXMLHandlerTest, WritersReplaceTheirNamesake) {
    Load(
        u"<psf:Feature name='psk:F'><psf:Option name='psk:Old'/></psf:Feature>"
        u"<psf:Property name='psk:P'/>");
    ElementPtr pFeature, pOption;
    EXPECT_EQ(m_Ticket.WriteFeature(nullptr, Psk(u"F"), pFeature.Out()), S_OK);
    EXPECT_EQ(m_Ticket.CreateOption(pFeature.Get(), Priv(u"New"), pOption.Out()), S_OK);
    EXPECT_EQ(m_Ticket.WriteScoredPropertyValue(pOption.Get(), Psk(u"S"), 600), S_OK);
    EXPECT_EQ(m_Ticket.ReplaceScoredPropertyValue(pOption.Get(), Psk(u"S"), XSD_STRING, u"<x>"), S_OK);
    EXPECT_EQ(m_Ticket.WriteScoredPropertyParameterRef(pOption.Get(), Psk(u"R"), u"P"), S_OK);
    EXPECT_EQ(m_Ticket.CreateParameterInit(Psk(u"P"), XSD_INTEGER, u"2"), S_OK);
    EXPECT_EQ(m_Ticket.WriteProperty(nullptr, Psk(u"P"), Psk(u"PickOne")), S_OK);
    EXPECT_EQ(Content(),
              "<psf:Feature name=\"psk:F\"><psf:Option name=\"ns0000:New\">"
              "<psf:ScoredProperty name=\"psk:S\"><psf:Value xsi:type=\"xsd:string\">&lt;x&gt;</psf:Value></psf:ScoredProperty>"
              "<psf:ScoredProperty name=\"psk:R\"><psf:ParameterRef name=\"psk:P\"/></psf:ScoredProperty></psf:Option></psf:Feature>"
              "<psf:ParameterInit name=\"psk:P\"><psf:Value xsi:type=\"xsd:integer\">2</psf:Value></psf:ParameterInit>"
              "<psf:Property name=\"psk:P\"><psf:Value xsi:type=\"xsd:QName\">psk:PickOne</psf:Value></psf:Property>");
    EXPECT_EQ(m_Ticket.RemoveProperties(nullptr), S_OK);
    EXPECT_FALSE(m_Ticket.FindProperty(nullptr, Psk(u"P")));
    EXPECT_TRUE(m_Ticket.FindParameterInit(Psk(u"P")));
}

TEST_F(QzPTXMLHandlerTest, DefinesParametersByTheirType) {
    Load(u"");
    EXPECT_EQ(m_Ticket.CreateParameterDef(
                  {.name = Psk(u"N"), .type = XSD_INTEGER, .szDefault = u"1", .szMax = u"9", .szMin = u"0", .szUnitType = u"copies"}),
              S_OK);
    EXPECT_EQ(m_Ticket.CreateParameterDef(
                  {.name = Priv(u"T"), .type = XSD_STRING, .szMax = u"31", .szMin = u"1", .szMandatory = u"Unconditional"}),
              S_OK);
    const auto properties = [&](XmlName name) {
        std::u16string text;
        m_Ticket.FindElement(m_Ticket.FindParameterDef(name).Get(), [&](IXMLDOMElement* pProperty) {
            text += m_Ticket.GetNameAttribute(pProperty).local + u'=' + m_Ticket.GetValueText(pProperty) + u' ';
            return false;
        });
        return Utf8FromUtf16(text);
    };
    EXPECT_EQ(properties(Psk(u"N")),
              "DataType=xsd:integer DefaultValue=1 MaxValue=9 MinValue=0 Multiple=1 Mandatory=psk:Conditional UnitType=copies ");
    EXPECT_EQ(properties(Priv(u"T")), "DataType=xsd:string MaxLength=31 MinLength=1 Mandatory=psk:Unconditional UnitType= ");
}

TEST_F(QzPTXMLHandlerTest, CopiesKeepNamesAndTypesUnderOtherPrefixes) {
    Load(
        u"<psf:Feature name='psk:F' constrained='psk:None'><!--note--><psf:Option name='ns0000:O'>"
        u"<psf:ScoredProperty name='psk:S'><psf:Value xsi:type='xsd:integer'>5</psf:Value></psf:ScoredProperty>"
        u"<psf:ScoredProperty name='gone:R'><psf:Value/></psf:ScoredProperty></psf:Option></psf:Feature>");
    const DocumentPtr pTarget = ParseDocument(u"<PrintTicket xmlns='" + std::u16string(PSF_URI) + u"' xmlns:k='" + PSK_URI + u"'/>");
    QzPTXMLHandler target;
    ASSERT_EQ(target.AttachDocument(pTarget.Get()), S_OK);
    EXPECT_EQ(m_Ticket.CopySubtree(target, m_Ticket.FindFeature(nullptr, Psk(u"F")).Get(), target.GetRootElement()), S_OK);
    EXPECT_EQ(GetContent(pTarget.Get()),
              "<Feature name=\"k:F\"><Option name=\"ns0000:O\">"
              "<ScoredProperty name=\"k:S\"><Value ns0002:type=\"ns0001:integer\">5</Value></ScoredProperty>"
              "<ScoredProperty><Value/></ScoredProperty></Option></Feature>");
    EXPECT_EQ(target.GetNamespacePrefix(PRIVATE_URI), u"ns0000");
}

TEST_F(QzPTXMLHandlerTest, QueriesUseTheDocumentsOwnPrefixes) {
    const DocumentPtr pDocument =
        ParseDocument(u"<f:PrintTicket xmlns:f='" + std::u16string(PSF_URI) + u"'><f:Feature name='x'/></f:PrintTicket>");
    QzPTXMLHandler handler;
    ASSERT_EQ(handler.AttachDocument(pDocument.Get()), S_OK);
    handler.SetXPathNamespaces();
    ComPtr<IXMLDOMNode> pNode;
    EXPECT_EQ(handler.GetRootElement()->selectSingleNode(BStr(u"f:Feature[@name='x']").Get(), pNode.Out()), S_OK);
    EXPECT_TRUE(pNode);
}

}   // namespace
