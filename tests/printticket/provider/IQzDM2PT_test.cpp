/*
 * Checks the conversion of a device mode into a print ticket as a whole: which capabilities are
 * copied, which are passed over, and what happens to a ticket that already has content. Most tests
 * go through Convert, which returns the written text; those about an existing ticket or a wrong
 * size call ConvertDevModeToPrintTicket themselves with a document of their own. The capabilities
 * lead the way: what they do not offer is not written, and the output follows their order.
 */
#include "printticket/provider/IQzDM2PT.h"
#include "common/Base64.h"
#include "tests/printticket/TicketPrinterTest.h"

namespace {

class IQzDM2PTTest : public TicketPrinterTest {};

TEST_F(IQzDM2PTTest, CopiesTheChosenOptionWithoutItsRemarks) {
    // SelectionType, the constrained attribute and DisplayName describe the printer, not a choice,
    // so they must not reach the ticket. The scored property is part of the option and goes along
    // with its value and type.
    const std::u16string capabilities =
        u"<psf:Feature name='psk:PageOrientation'><psf:Property name='psf:SelectionType'/>"
        u"<psf:Option name='psk:Portrait' constrained='psk:None'><psf:Property name='psk:DisplayName'/>"
        u"<psf:ScoredProperty name='psk:X'><psf:Value xsi:type='xsd:integer'>5</psf:Value></psf:ScoredProperty></psf:Option>"
        u"<psf:Option name='psk:Landscape'/></psf:Feature>";
    EXPECT_EQ(Convert(capabilities),
              "<psf:Feature name=\"psk:PageOrientation\"><psf:Option name=\"psk:Portrait\"><psf:ScoredProperty name=\"psk:X\">"
              "<psf:Value xsi:type=\"xsd:integer\">5</psf:Value></psf:ScoredProperty></psf:Option></psf:Feature>");
    Settings()->dmOrientation = DMORIENT_LANDSCAPE;
    EXPECT_EQ(Convert(capabilities), Chosen("psk:PageOrientation", "psk:Landscape"));
}

// The second PageOrientation is passed over because the name was already dealt with. The same word
// under ns0000 is another name and unknown, and a known feature without options leaves nothing
// behind. Comments, loose text and elements without a name must not stop the walk.
TEST_F(IQzDM2PTTest, TakesEachNameOnceAndLeavesTheRestAlone) {
    EXPECT_EQ(Convert(Feature(u"psk:PageOrientation", {u"psk:Portrait"}) + u"<!-- note -->" +
                      Feature(u"psk:PageOrientation", {u"psk:Landscape"}) + Feature(u"psk:Unknown", {u"psk:Portrait"}) +
                      Feature(u"ns0000:PageOrientation", {u"psk:Portrait"}) + Feature(u"psk:JobPageOrder", {}) +
                      u"<psf:Feature/><other/>loose text<!-- the end -->"),
              Chosen("psk:PageOrientation", "psk:Portrait"));
}

// Neither 0xFFFF nor 2 equals 1, so a comparison with 1 or TRUE in the writer would fail here.
TEST_F(IQzDM2PTTest, AnyValueButZeroMeansYes) {
    Main()->wOverPrint = 0xFFFF;
    EXPECT_EQ(Convert(Feature(u"ns0000:JobOverPrintMode", {u"psk:Off", u"psk:On"})), Chosen("ns0000:JobOverPrintMode", "psk:On"));
    Main()->bJobNameOverwrite = 2;
    EXPECT_EQ(Convert(Parameter(u"ns0000:JobNameOverwriteMode")), Value("ns0000:JobNameOverwriteMode", "AllowOverwrite", "string"));
}

TEST_F(IQzDM2PTTest, KeepsWhatTheTicketHadAndItsPrefixes) {
    // The ticket binds the two public namespaces to f and k, while the capabilities use psf and
    // psk. Names must therefore be matched by namespace, and new elements must take the ticket's
    // own prefixes.
    const DocumentPtr pTicket = ParseDocument(u"<f:PrintTicket xmlns:f='" + std::u16string(PSF_URI) + u"' xmlns:k='" + PSK_URI +
                                              u"'><f:Feature name='k:PageOrientation'/><f:Feature name='k:Other'/></f:PrintTicket>");
    const DocumentPtr pCapabilities =
        ParseSchema(Feature(u"psk:PageOrientation", {u"psk:Portrait"}) + Feature(u"psk:Other", {}), u"PrintCapabilities");
    const std::vector<BYTE> settings = CopyDevMode(Settings());
    EXPECT_EQ(IQzDM2PT(m_pPrinterData.get())
                  .ConvertDevModeToPrintTicket(static_cast<ULONG>(settings.size()), reinterpret_cast<const DEVMODEW*>(settings.data()),
                                               pTicket.Get(), pCapabilities.Get()),
              S_OK);
    // The old PageOrientation is gone and the new one stands at the end, behind k:Other. Had it
    // been added without removing the old one, the ticket would name the feature twice.
    EXPECT_EQ(GetContent(pTicket.Get()),
              "<f:Feature name=\"k:Other\"/><f:Feature name=\"k:PageOrientation\"><f:Option name=\"k:Portrait\"/></f:Feature>");
    QzPTXMLHandler ticket;
    ticket.AttachDocument(pTicket.Get());
    EXPECT_EQ(ticket.GetNamespacePrefix(PRIVATE_URI), u"ns0000");
}

TEST_F(IQzDM2PTTest, RefusesDeviceModesLargerThanTheirMemory) {
    const DocumentPtr pTicket = ParseSchema(u""), pCapabilities = ParseSchema(u"<psf:ParameterDef name='psk:JobCopiesAllDocuments'/>");
    std::vector<BYTE> settings = CopyDevMode(Settings());
    // The memory now ends 100 bytes behind the public part, while the header still claims the full
    // driver part. Shrinking asks for an allocation of just that size, so that a read past the end
    // has a chance to show up.
    settings.resize(sizeof(DEVMODEW) + 100);
    settings.shrink_to_fit();
    const auto convert = [&](ULONG cbDevMode) {
        return IQzDM2PT(m_pPrinterData.get())
            .ConvertDevModeToPrintTicket(cbDevMode, reinterpret_cast<const DEVMODEW*>(settings.data()), pTicket.Get(), pCapabilities.Get());
    };
    // Two ways to be too short: here the driver part is cut off, and with 100 bytes not even the
    // public DEVMODEW of 220 bytes fits. Both must be refused before anything is written.
    EXPECT_EQ(convert(static_cast<ULONG>(settings.size())), E_INVALIDARG);
    EXPECT_EQ(convert(100), E_INVALIDARG);
    EXPECT_EQ(GetContent(pTicket.Get()), "");
}

TEST_F(IQzDM2PTTest, ConvertsDeviceModesOfApplications) {
    std::vector<BYTE> settings(sizeof(DEVMODEW));
    auto* pDevMode = reinterpret_cast<DEVMODEW*>(settings.data());
    *pDevMode = *Settings();
    // An application may pass the public part alone. Orientation and copies must then come from
    // it, and JobPageOrder, which has no public field, must still get an answer.
    pDevMode->dmDriverExtra = 0;
    pDevMode->dmOrientation = DMORIENT_LANDSCAPE;
    pDevMode->dmCopies = 7;
    EXPECT_EQ(Convert(settings, Feature(u"psk:PageOrientation", {u"psk:Portrait", u"psk:Landscape"}) +
                                    Parameter(u"psk:JobCopiesAllDocuments") + Feature(u"psk:JobPageOrder", {u"psk:Standard"})),
              Chosen("psk:PageOrientation", "psk:Landscape") + Value("psk:JobCopiesAllDocuments", "7") +
                  Chosen("psk:JobPageOrder", "psk:Standard"));
}

TEST_F(IQzDM2PTTest, WritesDefaultsOnlyOfWhatIsMandatory) {
    // Builds a parameter that has a default of 0. The two calls below differ in name and in
    // Mandatory, so only that property can explain why one is written and the other is not.
    const auto definition = [](const std::u16string& name, const std::u16string& mandatory) {
        const auto property = [](const std::u16string& property, const std::u16string& value) {
            return u"<psf:Property name='psf:" + property + u"'><psf:Value>" + value + u"</psf:Value></psf:Property>";
        };
        return u"<psf:ParameterDef name='ns0000:" + name + u"'>" + property(u"DataType", u"xsd:integer") + property(u"DefaultValue", u"0") +
               property(u"Mandatory", mandatory) + u"</psf:ParameterDef>";
    };
    EXPECT_EQ(Convert(definition(u"Must", u"psk:Unconditional") + definition(u"May", u"psk:Conditional")), Value("ns0000:Must", "0"));
}

TEST_F(IQzDM2PTTest, SnapshotHoldsTheWholeDeviceMode) {
    const std::string ticket = Convert(Parameter(u"ns0000:PageDevmodeSnapshot"));
    // 12 is the length of the searched text itself, so start points at the first character of the
    // value.
    const std::size_t start = ticket.find("xsd:string\">") + 12;
    const std::string text = ticket.substr(start, ticket.find("</psf:Value>") - start);
    // Base64 turns 3 bytes into 4 characters: 13856 / 4 * 3 = 10392, the most bytes that this text
    // can hold. The next line compares the decoded bytes, so a cut or padded snapshot fails even
    // if its length fits.
    EXPECT_EQ(text.size(), 13856u);
    EXPECT_EQ(DecodeBase64(Utf16FromUtf8(text)), CopyDevMode(Settings()));
}

TEST_F(IQzDM2PTTest, PoliciesForceOnlyCountsThatExist) {
    const auto option = [](const std::u16string& count) {
        return u"<psf:Option><psf:ScoredProperty name='psk:PagesPerSheet'><psf:Value>" + count +
               u"</psf:Value></psf:ScoredProperty></psf:Option>";
    };
    const std::u16string capabilities = u"<psf:Feature name='psk:JobNUpAllDocumentsContiguously'>" + option(u"1") + option(u"3") +
                                        option(u"6") + Feature(u"ns0000:BorderStyle", {u"psk:None"}) + u"</psf:Feature>";
    m_pPrinterData->GetPrinterSetup()->bPolicyManagerOn = TRUE;
    Main()->Qvpm.Force.bForceNup = 1;
    // Being offered is not enough: 3 is among the options and still falls back to 1, while 6 is
    // taken. A forced 0 leaves the caller's single page.
    const struct {
        BYTE bForced;
        const char* szPages;
    } cases[] = {{0, ">1<"}, {3, ">1<"}, {6, ">6<"}};
    for (const auto& test : cases) {
        Main()->Qvpm.bForcedPagesPerSheet = test.bForced;
        const std::string ticket = Convert(capabilities);
        EXPECT_NE(ticket.find(test.szPages), ticket.npos) << ticket;
        // The closing tag behind BorderStyle shows that it sits inside the feature for pages per
        // sheet and was not moved out next to it.
        EXPECT_NE(ticket.find(Chosen("ns0000:BorderStyle", "psk:None") + "</psf:Feature>"), ticket.npos) << ticket;
        EXPECT_EQ(Main()->wPagesPerSheet, 1);   // the caller's settings stay as they are
    }
}

TEST_F(IQzDM2PTTest, TellsAboutThePrinterAndItsUser) {
    // The last property has the name of a known one but the public namespace, so it must be
    // missing from the expected text.
    const std::u16string capabilities =
        u"<psf:Property name='ns0000:JobPagesPerSheet'/><psf:Property name='ns0000:JobUserName'/>"
        u"<psf:Property name='ns0000:JobNameSize'/><psf:Property name='psk:JobUserName'/>";
    const auto property = [](const std::string& name, const std::string& type, const std::string& value) {
        return "<psf:Property name=\"ns0000:" + name + "\"><psf:Value xsi:type=\"xsd:" + type + "\"" +
               (value.empty() ? "/>" : ">" + value + "</psf:Value>") + "</psf:Property>";
    };
    // A reference to the array, not a pointer, so that sizeof and std::end below still see all 260
    // characters.
    char(&szUserName)[260] = m_pPrinterData->GetPrinterSetup()->szUserName;
    const std::string longName(260, 'x');
    // A name with a quote or a tab is written as an empty value, not with the character removed.
    // The name of 260 letters fills the whole field without a closing zero, and 259 of them are
    // written.
    const struct { std::string name, written; } cases[] = {{"Ann", "Ann"}, {"a\"b", ""}, {"a\tb", ""}, {longName, longName.substr(1)}};
    for (const auto& test : cases) {
        // copy adds no closing zero, and a shorter name would keep the tail of the one before it.
        // Clearing the field first takes care of both.
        std::fill(std::begin(szUserName), std::end(szUserName), '\0');
        test.name.copy(szUserName, sizeof szUserName);
        EXPECT_EQ(Convert(capabilities), property("JobPagesPerSheet", "integer", "1") + property("JobUserName", "string", test.written) +
                                             property("JobNameSize", "integer", "79"));
    }
}

}   // namespace
