// Public tickets know most settings by several names. Whichever a program uses: what a valid ticket tells is what it does.
#include <random>
#include "printticket/pt2dm/IQzPT2DM.h"
#include "tests/printticket/provider/ProviderTest.h"

namespace {

class SettingNames : public ProviderTest {
protected:
    using Bytes = std::vector<BYTE>;

    void SetUp() override {
        ProviderTest::SetUp();
        m_provider = CreateFor(COLOUR);
        m_settings = CopyDevMode(Open()->GetDevModeW());
        ASSERT_EQ(m_capabilities.AttachDocument(GetCapabilities(m_provider).Get()), S_OK);
    }
    void TearDown() override {
        m_capabilities = {};
        m_provider.Reset();
        ProviderTest::TearDown();
    }

    // ---- choices: an Option of the capabilities, or the value of a parameter ----
    DocumentPtr MakeChoice(XmlName name, IXMLDOMElement* pOption) const {
        DocumentPtr pChoice = ParseSchema(u"");
        QzPTXMLHandler choice;
        ElementPtr pFeature;
        choice.AttachDocument(pChoice.Get());
        EXPECT_EQ(choice.CreateFeature(nullptr, name, pFeature.Out()), S_OK);
        EXPECT_EQ(m_capabilities.CopySubtree(choice, pOption, pFeature.Get()), S_OK);
        return pChoice;
    }
    static DocumentPtr MakeChoice(XmlName name, const WCHAR* szValue) {
        DocumentPtr pChoice = ParseSchema(u"");
        QzPTXMLHandler choice;
        choice.AttachDocument(pChoice.Get());
        EXPECT_EQ(choice.CreateParameterInit(name, XSD_STRING, szValue), S_OK);
        return pChoice;
    }

    // ---- tickets ----
    static void Add(const DocumentPtr& pTicket, const DocumentPtr& pChoice, bool bFirst = false) {
        QzPTXMLHandler ticket, choice;
        ticket.AttachDocument(pTicket.Get());
        choice.AttachDocument(pChoice.Get());
        const std::vector<SchemaElement> former = ticket.ListElements();
        for (const SchemaElement& element : choice.ListElements())
            EXPECT_EQ(choice.CopySubtree(ticket, element.pElement.Get(), ticket.GetRootElement()), S_OK);
        for (const SchemaElement& element : former)
            if (bFirst) ticket.GetRootElement()->appendChild(element.pElement.Get(), nullptr);
    }
    static void Replace(const DocumentPtr& pTicket, const DocumentPtr& pChoice) {
        QzPTXMLHandler ticket, choice;
        ticket.AttachDocument(pTicket.Get());
        choice.AttachDocument(pChoice.Get());
        for (const SchemaElement& element : choice.ListElements())
            for (const SchemaElement& former : ticket.ListElements())
                if (former.name == element.name) ticket.RemoveChild(nullptr, former.pElement.Get());
        Add(pTicket, pChoice);
    }
    Bytes Read(const DocumentPtr& pTicket) const { return ToSettings(m_provider, m_settings, pTicket); }

    // By all names that the ticket has for the setting; parameters beside them belong to the choice.
    static std::string Describe(const DocumentPtr& pTicket, const IQzPT2DM::SettingNames& names) {
        QzPTXMLHandler ticket;
        ticket.AttachDocument(pTicket.Get());
        std::string description;
        for (const SchemaElement& element : ticket.ListElements())
            if (names.Include(element.name)) description += GetXml(element.pElement.Get());
        return description;
    }
    std::string Describe(const Bytes& settings, const IQzPT2DM::SettingNames& names) const {
        return Describe(ToTicket(m_provider, settings), names);
    }

    // ---- what must hold for two choices of a setting, the second one by another name ----
    template<class Value>
    void Check(const IQzPT2DM::SettingNames& names, XmlName offered, XmlName other, Value former, Value chosen) {
        const DocumentPtr pFormer = MakeChoice(offered, former), pChosen = MakeChoice(other, chosen);
        SCOPED_TRACE(GetContent(pFormer.Get()) + ", then " + GetContent(pChosen.Get()));
        const DocumentPtr pOwn = ToTicket(m_provider, m_settings);
        Replace(pOwn, pFormer);
        const Bytes before = Read(pOwn);

        const DocumentPtr pExpected = ToTicket(m_provider, before);
        Replace(pExpected, MakeChoice(offered, chosen));
        const std::string expected = Describe(Read(pExpected), names);
        for (const bool bFirst : {false, true}) {
            SCOPED_TRACE(bFirst ? "in front" : "behind");
            const DocumentPtr pTicket = ToTicket(m_provider, before);
            Add(pTicket, pChosen, bFirst);
            EXPECT_EQ(Describe(Read(pTicket), names), expected) << "over the user's ticket";
            CheckValid(pTicket, names, expected);

            const DocumentPtr pForeign = ParseSchema(m_needed);
            Add(pForeign, pFormer);
            Add(pForeign, pChosen, bFirst);
            CheckValid(pForeign, names, Describe(Read(pForeign), names));
        }

        // Settings that are written into a ticket replace what it told, by whatever name.
        const DocumentPtr pFilled = ParseSchema(u"");
        Add(pFilled, pChosen);
        Bytes settings = before;
        EXPECT_EQ(m_provider->ConvertDevModeToPrintTicket(static_cast<ULONG>(settings.size()), reinterpret_cast<DEVMODEW*>(settings.data()),
                                                          pFilled.Get()),
                  S_OK);
        EXPECT_EQ(Describe(pFilled, names), Describe(before, names)) << "written into a ticket";
        EXPECT_EQ(Describe(Read(pFilled), names), Describe(before, names)) << "written into a ticket and read";
    }

    struct Offer {   // a Feature whose setting has other names, too
        XmlNameText name;
        IQzPT2DM::SettingNames names;
        std::vector<ElementPtr> options;
    };
    std::vector<Offer> ListOffers() const {
        std::vector<Offer> offers;
        for (const SchemaElement& feature : m_capabilities.ListElements()) {
            const IQzPT2DM::SettingNames names = IQzPT2DM::GetNamesOf(feature.eKind, feature.name);
            if (feature.eKind != ElementKind::Feature || !names.all[1]) continue;
            offers.push_back({feature.name, names, {}});
            m_capabilities.FindElement(feature.pElement.Get(), [&](IXMLDOMElement* pElement) {
                if (IsElement(pElement, Psf(u"Option"))) offers.back().options.push_back(ElementPtr::Share(pElement));
                return false;
            });
        }
        EXPECT_EQ(offers.size(), 11u);
        return offers;
    }

    void CheckValid(const DocumentPtr& pTicket, const IQzPT2DM::SettingNames& names, const std::string& expected) const {
        EXPECT_EQ(m_provider->ValidatePrintTicket(pTicket.Get()), S_PT_CONFLICT_RESOLVED);
        EXPECT_EQ(Describe(pTicket, names), expected) << "validated";
        EXPECT_EQ(Describe(Read(pTicket), names), expected) << "validated and read";
    }

    Provider m_provider;
    Bytes m_settings;
    std::u16string m_needed;   // by the setting, in every ticket
    QzPTXMLHandler m_capabilities;
};

TEST_F(SettingNames, OfFeaturesTellWhatIsPrinted) {
    for (const auto& [name, names, options] : ListOffers())
        for (const XmlName& other : names.all) {
            if (!other || name == other) continue;
            Check<IXMLDOMElement*>(names, name, other, options[0].Get(), options[1].Get());
            Check<IXMLDOMElement*>(names, name, other, options.back().Get(), options[0].Get());
        }
}

TEST_F(SettingNames, AGutterIsHeardWithItsParameter) {
    const IQzPT2DM::SettingNames names = IQzPT2DM::GetNamesOf(ElementKind::Feature, Psk(u"JobBindAllDocuments"));
    for (const auto& [option, told] : {std::pair(u"BindLeft", "BindLeft"), {u"None", "None"}})
        for (const bool bFirst : {false, true}) {
            const DocumentPtr pTicket = ToTicket(m_provider, m_settings);
            Add(pTicket, ParseSchema(Feature(u"psk:DocumentBinding", std::u16string(u"psk:") + option)), bFirst);
            Replace(pTicket, MakeChoice(Psk(u"JobBindAllDocumentsGutter"), u"17780"));
            EXPECT_NE(Describe(Read(pTicket), names).find(told), std::string::npos) << told << bFirst;
        }
}

// Some are possible by others only.
TEST_F(SettingNames, SeveralChoicesAreHeardByOtherNamesAsByTheOfferedOnes) {
    constexpr int CASES = 60, CHOICES = 3;
    const std::vector<Offer> offers = ListOffers();
    std::minstd_rand random(31);
    const auto pick = [&](const auto& list) -> const auto& { return list[random() % std::size(list)]; };
    const auto tell = [](const DocumentPtr& pTicket) {
        QzPTXMLHandler ticket;
        ticket.AttachDocument(pTicket.Get());
        ticket.RemoveChild(nullptr, ticket.FindParameterInit(Priv(u"PageDevmodeSnapshot")).Get());
        return GetContent(pTicket.Get());
    };
    Bytes settings = m_settings;
    for (int n = 0; n < CASES; ++n) {
        const DocumentPtr pOffered = ToTicket(m_provider, settings), pOther = ToTicket(m_provider, settings);
        std::string choices;
        for (int i = 0; i < CHOICES; ++i) {
            const Offer& offer = pick(offers);
            XmlName other = pick(offer.names.all);
            while (!other || offer.name == other) other = pick(offer.names.all);
            IXMLDOMElement* const pOption = pick(offer.options).Get();
            const DocumentPtr pChoice = MakeChoice(other, pOption);
            if (choices.find(Utf8FromUtf16(offer.name.local)) != choices.npos) continue;
            choices += Utf8FromUtf16(offer.name.local) + ": " + GetContent(pChoice.Get());
            Replace(pOffered, MakeChoice(offer.name, pOption));
            Add(pOther, pChoice, random() % 2);
        }
        settings = Read(pOffered);
        ASSERT_EQ(tell(ToTicket(m_provider, Read(pOther))), tell(ToTicket(m_provider, settings))) << n << ": " << choices;
    }
}

TEST_F(SettingNames, OfParametersTellWhatIsPrinted) {
    const struct {
        XmlName offered, other;
        const WCHAR *szOne, *szAnother;
    } CASES[] = {
        {Psk(u"JobCopiesAllDocuments"), Psk(u"DocumentCopiesAllPages"), u"1", u"7"},
        {Psk(u"JobCopiesAllDocuments"), Psk(u"PageCopies"), u"1", u"7"},
        {Psk(u"JobPrimaryCoverFrontSource"), Psk(u"DocumentCoverFrontSource"), u"Cassette", u"Manual"},
        {Psk(u"JobPrimaryCoverBackSource"), Psk(u"DocumentCoverBackSource"), u"Cassette", u"Manual"},
    };
    m_needed = Feature(u"psk:JobPrimaryCoverFront", u"psk:BlankCover") + Feature(u"psk:JobPrimaryCoverBack", u"psk:BlankCover");
    m_settings = Read(ParseSchema(m_needed));
    for (const auto& [offered, other, szOne, szAnother] : CASES) {
        const IQzPT2DM::SettingNames names = IQzPT2DM::GetNamesOf(ElementKind::ParameterInit, offered);
        Check(names, offered, other, szOne, szAnother);
        Check(names, offered, other, szAnother, szOne);
    }
}

}   // namespace
