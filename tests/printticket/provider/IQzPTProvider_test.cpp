/*
 * Drives the print ticket provider through its COM interfaces, from the class factory to binding,
 * capabilities, conversion and validation. A typical test creates a provider bound to a named
 * printer, hands it a parsed ticket fragment or a copy of the printer's device mode, and reads the
 * answer as XML text or through QzPTXMLHandler. Binding has to come first, because capabilities
 * and validation answer E_UNEXPECTED without it. One fixture loads a driver module of its own to
 * see a value that is read once per module, and another builds device modes that this driver did
 * not write.
 */
#include "printticket/provider/IQzPTProvider.h"
#include "api/ModelIds.h"
#include "printticket/provider/Keywords.h"
#include "tests/entry/DriverTest.h"
#include "tests/printerdata/DevModes.h"
#include "tests/printticket/provider/ProviderTest.h"

namespace {

using IQzPTProviderTest = ProviderTest;

TEST_F(IQzPTProviderTest, ServesOneClassAndStaysWhileItIsUsed) {
    // Starts as something other than null, so the null check below shows that a refused request
    // clears the pointer.
    void* pObject = this;
    EXPECT_EQ(DllGetClassObject(IID_IUnknown, IID_IClassFactory, &pObject), CLASS_E_CLASSNOTAVAILABLE);
    EXPECT_EQ(DllGetClassObject(CLSID_QzPTProvider, IID_IStream, &pObject), E_NOINTERFACE);
    EXPECT_EQ(pObject, nullptr);
    ASSERT_EQ(DllGetClassObject(CLSID_QzPTProvider, IID_IUnknown, &pObject), S_OK);
    const ComPtr<IClassFactory> factory(static_cast<IClassFactory*>(pObject));
    // A non-null outer object asks for aggregation. The factory serves only as a handy IUnknown
    // here.
    EXPECT_EQ(factory->CreateInstance(factory.Get(), IID_IPrintTicketProvider, &pObject), CLASS_E_NOAGGREGATION);
    EXPECT_EQ(factory->CreateInstance(nullptr, IID_IStream, &pObject), E_NOINTERFACE);
    // The factory is still held at this point, and two creations have just failed. Neither may
    // keep the module loaded; only a server lock or a living provider does, as the next lines
    // show.
    EXPECT_EQ(DllCanUnloadNow(), S_OK);
    factory->LockServer(TRUE);
    EXPECT_EQ(DllCanUnloadNow(), S_FALSE);
    factory->LockServer(FALSE);
    Provider provider = Create();
    EXPECT_EQ(DllCanUnloadNow(), S_FALSE);
    // Create left one reference, so the count goes to 2 and back to 1. The pair must balance,
    // because the smart pointer gives up the last reference itself.
    EXPECT_EQ(provider->AddRef(), 2u);
    EXPECT_EQ(provider->Release(), 1u);
}

TEST_F(IQzPTProviderTest, BindsToPrintersThatExist) {
    const Provider provider = Create();
    // A handle that no printer was opened for, so the binding itself has to notice.
    EXPECT_EQ(Bind(provider, reinterpret_cast<HANDLE>(0x1234)), E_FAIL);
    m_hPrinter = OpenPrinterByName(COLOUR);
    // The printer is real this time and only the version is wrong. GetSupportedVersions names
    // version 1 and no other.
    EXPECT_EQ(Bind(provider, m_hPrinter.get(), nullptr, 2), E_VERSION_NOT_SUPPORTED);

    DocumentPtr pNothing;
    // Two bindings have failed by now, and neither may leave the provider half bound. The same
    // object must still accept the correct binding further down.
    EXPECT_EQ(provider->GetPrintCapabilities(nullptr, pNothing.Out()), E_UNEXPECTED);   // not bound yet
    EXPECT_EQ(provider->ValidatePrintTicket(ParseSchema(u"").Get()), E_UNEXPECTED);

    DWORD dwFields = 0;
    EXPECT_EQ(Bind(provider, m_hPrinter.get(), &dwFields), S_OK);
    // The low byte is 0x0F, so bit 0x10, which is DM_SCALE, is clear. The top byte 0x03 includes
    // 0x01000000, which is DM_MEDIATYPE.
    EXPECT_EQ(dwFields, 0x0384FF0Fu);   // with media types; no DM_SCALE
}

TEST_F(IQzPTProviderTest, CapabilitiesTellWhatATicketRulesOut) {
    const Provider provider = CreateFor(COLOUR);
    // The option carries no name. Its PagesPerSheet property alone says that four pages share a
    // sheet.
    const DocumentPtr pTicket = ParseSchema(
        u"<psf:Feature name='psk:JobNUpAllDocumentsContiguously'><psf:Option><psf:ScoredProperty "
        u"name='psk:PagesPerSheet'><psf:Value>4</psf:Value></psf:ScoredProperty></psf:Option></psf:Feature>");
    DocumentPtr pCapabilities, pNothing;
    ASSERT_EQ(provider->GetPrintCapabilities(pTicket.Get(), pCapabilities.Out()), S_OK);
    // An option that the ticket excludes stays in the list and is marked. The value
    // PrintTicketSettings puts the cause in the ticket, not in the printer's equipment, for which
    // the mark is DeviceSettings.
    EXPECT_NE(GetContent(pCapabilities.Get()).find("<psf:Option name=\"psk:Uncollated\" constrained=\"psk:PrintTicketSettings\""),
              std::string::npos);
    // Well-formed XML is not enough, as the root has to be that of a ticket. The out pointer stays
    // empty on failure.
    EXPECT_EQ(provider->GetPrintCapabilities(ParseDocument(u"<Other/>").Get(), pNothing.Out()), E_INVALIDARG);
    EXPECT_FALSE(pNothing);
}

TEST_F(IQzPTProviderTest, EachPrinterHasItsOwnCapabilities) {
    const Provider provider = CreateFor(COLOUR);
    const std::string colour = GetContent(GetCapabilities(provider).Get());
    const PrinterHandle hMono = OpenPrinterByName(MONO);
    // Binds the same provider a second time, so whatever it kept about the colour printer has to
    // go. A3 tells the two apart: the colour printer offers it and the other does not.
    ASSERT_EQ(Bind(provider, hMono.get()), S_OK);
    const std::string mono = GetContent(GetCapabilities(provider).Get());
    EXPECT_NE(colour.find("psk:ISOA3"), colour.npos);
    EXPECT_EQ(mono.find("psk:ISOA3"), mono.npos);
}

TEST_F(IQzPTProviderTest, TellsItsVersionAndNamespace) {
    const Provider provider = Create();
    INT *pnVersions = nullptr, cVersions = 0;
    // The handle 1 belongs to no opened printer, so the versions must be answered without asking
    // one. The array is allocated for the caller, who frees it with CoTaskMemFree.
    ASSERT_EQ(provider->GetSupportedVersions(reinterpret_cast<HANDLE>(1), &pnVersions, &cVersions), S_OK);
    EXPECT_EQ(cVersions, 1);
    EXPECT_EQ(*pnVersions, 1);
    CoTaskMemFree(pnVersions);
    BStr uri;
    ASSERT_EQ(provider->QueryDeviceNamespace(uri.Out()), S_OK);
    // Only the end is compared, because the host in front of it can be changed in the registry, as
    // SchemaHost does.
    EXPECT_TRUE(uri.View().ends_with(u"/printers/DuRerevo/v_1_0_"));
}

// The host is read once for the life of the module, so a module of its own is asked.
class SchemaHost : public DriverTest {
protected:
    // Calls PrinterTest's SetUp directly and passes over DriverTest's, so that the steps here
    // decide when the module is loaded in relation to the registry value.
    void SetUp() override {
        PrinterTest::SetUp();
        // Has to be written before the module that is tested reads its host. A later change would
        // go unnoticed for as long as that module stays loaded.
        SetRegistryText(HKEY_LOCAL_MACHINE, DRIVER_KEY, "SchemaHost", "schemas.example.org");
        EXPECT_TRUE(Open()->InstallDriver());
        // Gives up the module used so far and loads it anew, so that its statics start fresh and
        // the host is read with the new value in place.
        FreeLibrary(m_hDriver);
        LoadDriver();
        CoInitialize(nullptr);
    }
    void TearDown() override {
        // Undoes the steps of SetUp in reverse: COM was started last, so it is closed first.
        CoUninitialize();
        DriverTest::TearDown();
    }
};

TEST_F(SchemaHost, NamesTheDriversOwnNamespace) {
    const PrinterHandle hPrinter = OpenPrinterByName(COLOUR);
    void *pFactory = nullptr, *pProvider = nullptr;
    // The other tests call DllGetClassObject directly. This one must go through the export of the
    // freshly loaded module, since a host that was read elsewhere would not show the registry
    // value.
    ASSERT_EQ(Export<decltype(&DllGetClassObject)>("DllGetClassObject")(CLSID_QzPTProvider, IID_IClassFactory, &pFactory), S_OK);
    const ComPtr<IClassFactory> factory(static_cast<IClassFactory*>(pFactory));
    ASSERT_EQ(factory->CreateInstance(nullptr, IID_IPrintTicketProvider, &pProvider), S_OK);
    const ComPtr<IPrintTicketProvider> provider(static_cast<IPrintTicketProvider*>(pProvider));

    DWORD dwOptions = 1, dwFields = 0;
    INT cNamespaces = 0;
    BSTR* pNamespaces = nullptr;
    // Both the capabilities and the tests on them need a bound printer, so this comes before
    // GetPrintCapabilities.
    ASSERT_EQ(provider->BindPrinter(hPrinter.get(), 1, &dwOptions, &dwFields, &cNamespaces, &pNamespaces), S_OK);
    DocumentPtr pCapabilities;
    ASSERT_EQ(provider->GetPrintCapabilities(nullptr, pCapabilities.Out()), S_OK);
    BStr xml, uri;
    ASSERT_EQ(pCapabilities->get_xml(xml.Out()), S_OK);
    ASSERT_EQ(provider->QueryDeviceNamespace(uri.Out()), S_OK);
    // The registry value replaces the host alone; the path behind it stays the same as in
    // TellsItsVersionAndNamespace.
    EXPECT_EQ(uri.View(), u"http://schemas.example.org/printers/DuRerevo/v_1_0_");
    // The prefix in the document must stand for the very namespace that QueryDeviceNamespace
    // reports. If the two differed, a program that builds private names from the reported one
    // would not find them in the capabilities.
    EXPECT_NE(xml.View().find(u"xmlns:ns0000=\"http://schemas.example.org/printers/DuRerevo/v_1_0_\""), xml.View().npos);
    EXPECT_EQ(xml.View().find(u"velmora.example"), xml.View().npos);
}

TEST_F(IQzPTProviderTest, RefusesDeviceModesLargerThanTheirMemory) {
    const Provider provider = CreateFor(COLOUR);
    // The copy is cut to 1000 bytes while its header still announces the full private area.
    // Shrinking the vector is meant to let its memory end there too, so that a memory checker can
    // notice a read beyond it.
    std::vector<BYTE> settings = CopyDevMode(Open()->GetDevModeW());
    settings.resize(1000);
    settings.shrink_to_fit();
    auto* pSettings = reinterpret_cast<DEVMODEW*>(settings.data());
    const DocumentPtr pTicket = ParseSchema(u"");
    ULONG cbOut = 0;
    DEVMODEW* pOut = nullptr;
    // 0 is nothing at all and 100 is less than the 220 bytes of a DEVMODEW. 1000 holds the public
    // part but not the private area that dmDriverExtra promises, so comparing with the structure's
    // size alone would not be enough.
    for (const ULONG cbSettings : {ULONG{0}, ULONG{100}, ULONG{1000}}) {
        EXPECT_EQ(provider->ConvertDevModeToPrintTicket(cbSettings, pSettings, pTicket.Get()), E_INVALIDARG);
        EXPECT_EQ(provider->ConvertPrintTicketToDevMode(pTicket.Get(), cbSettings, pSettings, &cbOut, &pOut), E_INVALIDARG);
    }
    // The ticket went through six refused calls, and none may have written a part of its result
    // into it.
    EXPECT_EQ(GetContent(pTicket.Get()), "");
}

// Programs keep them with their documents when they change the printer, and when its driver is replaced.
class ForeignSettings : public ProviderTest {
protected:
    // Returns five device modes with the same public part. Three have a private area of filler
    // bytes, 0, 500 and PD_AREA_SIZE long, in which there is no block to recognise. Two begin with
    // a main block that has a proper header, in areas of 6000 and PD_AREA_SIZE bytes.
    static std::vector<Bytes> MakeAll() {
        std::vector<Bytes> all;
        for (const WORD cbArea : {WORD{0}, WORD{500}, PD_AREA_SIZE}) all.push_back(Make(Bytes(cbArea, 'x'), cbArea));   // another driver's
        Bytes main = MakeBlock({PD_ID_MAIN}, 5656, 346);
        // Keeps the header, by which the block is recognised, and clears what follows. Apart from
        // one page per sheet, the block then brings no settings of its own.
        std::fill(main.begin() + sizeof(PD_HEADER), main.end(), BYTE{0});
        reinterpret_cast<PD_MAIN*>(main.data())->wPagesPerSheet = 1;
        for (const WORD cbArea : {WORD{6000}, PD_AREA_SIZE}) all.push_back(Make(main, cbArea));   // a former one's
        return all;
    }
    // The reference points into the vector, so it holds only while that vector lives and keeps its
    // size.
    static DEVMODEW& In(Bytes& settings) { return *reinterpret_cast<DEVMODEW*>(settings.data()); }

private:
    // Gives each device mode the same four public settings and names exactly these in dmFields, so
    // the tests know what has to survive. The copy has no bound of its own, so area must not be
    // longer than cbArea.
    static Bytes Make(const Bytes& area, WORD cbArea) {
        TestDevModeW devMode({}, cbArea);
        std::ranges::copy(area, devMode.GetArea());
        devMode->dmFields = DM_PAPERSIZE | DM_COPIES | DM_DUPLEX | DM_ORIENTATION;
        devMode->dmPaperSize = PAPER_A3;
        devMode->dmCopies = 5;
        devMode->dmDuplex = DMDUP_HORIZONTAL;
        devMode->dmOrientation = DMORIENT_LANDSCAPE;
        return devMode.GetBytes();
    }
};

TEST_F(ForeignSettings, BecomeTickets) {
    const Provider provider = CreateFor(COLOUR);
    for (const Bytes& settings : MakeAll()) {
        const std::string content = GetContent(ToTicket(provider, settings).Get());
        // The public part has to be enough for a ticket, whatever lies behind it. DMDUP_HORIZONTAL
        // turns over the short edge, hence TwoSidedShortEdge, and >5< is the number of copies as
        // the text of a value.
        for (const char* szTold : {"\"psk:ISOA3\"", "\"psk:TwoSidedShortEdge\"", "\"psk:Landscape\"", ">5<"})
            EXPECT_NE(content.find(szTold), content.npos) << szTold << " of " << settings.size();
    }
}

TEST_F(ForeignSettings, TakeWhatATicketTells) {
    const Provider provider = CreateFor(COLOUR);
    const DocumentPtr pTicket =
        ParseSchema(Feature(u"psk:PageMediaSize", u"psk:ISOA4") + Feature(u"psk:PageInputBin", u"ns0000:Cassette2") +
                    Feature(u"psk:PageOutputColor", u"psk:Monochrome"));
    for (const Bytes& settings : MakeAll()) {
        Bytes read = ToSettings(provider, settings, pTicket);
        // Whatever size came in, the result has this driver's full size, so a foreign or shorter
        // private area is not simply carried along.
        EXPECT_EQ(read.size(), DEVMODEW_FULL_SIZE);
        // The settings said A3, so A4 can only come from the ticket.
        EXPECT_EQ(In(read).dmPaperSize, PAPER_A4) << settings.size();
        EXPECT_EQ(In(read).dmDefaultSource, SOURCE_CASSETTE2) << settings.size();
        EXPECT_EQ(In(read).dmColor, DMCOLOR_MONOCHROME) << settings.size();
        EXPECT_EQ(In(read).dmDuplex, DMDUP_HORIZONTAL) << settings.size();   // what it doesn't tell stays
    }
}

TEST_F(IQzPTProviderTest, ValidTicketsHoldWhatThePrinterKnows) {
    const Provider provider = CreateFor(COLOUR);
    // Mixes what has to go with what has to stay. The first element bears a known feature's name
    // but belongs to urn:other, so it must not be taken for the real orientation below it. The
    // parameter inside that feature is known to nobody there, while the landscape option beside it
    // has to survive its removal.
    const DocumentPtr pTicket = ParseSchema(
        u"<o:Feature xmlns:o='urn:other' name='psk:PageOrientation'/><o:Feature xmlns:o='urn:other'/>"
        u"<psf:Feature xmlns:o='urn:other' name='o:Secret'><psf:Option name='o:Secret'/></psf:Feature>"
        u"<psf:Feature name='psk:PageOrientation'><psf:ParameterInit name='psk:Misplaced'/><psf:Option name='psk:Landscape'/></psf:Feature>"
        u"<psf:Feature name='psk:SomethingNew'><psf:Option name='psk:Kept'/></psf:Feature>"
        u"<psf:ParameterInit name='psk:JobCopiesAllDocuments'><psf:Value xsi:type='xsd:integer'>4</psf:Value></psf:ParameterInit>");
    // This success code tells the caller that the ticket was changed. Code that compares with S_OK
    // would take it for a failure.
    EXPECT_EQ(provider->ValidatePrintTicket(pTicket.Get()), S_PT_CONFLICT_RESOLVED);
    QzPTXMLHandler ticket;
    ASSERT_EQ(ticket.AttachDocument(pTicket.Get()), S_OK);
    const std::string content = GetContent(pTicket.Get());
    for (const char* szForeign : {"urn:other", "Secret", "Misplaced"}) EXPECT_EQ(content.find(szForeign), content.npos) << szForeign;
    // A name that the driver does not know is kept if it stands in the public keyword namespace;
    // only foreign namespaces are cleared out.
    EXPECT_TRUE(ticket.FindFeature(nullptr, Psk(u"SomethingNew")));
    EXPECT_TRUE(ticket.FindOption(ticket.FindFeature(nullptr, Psk(u"PageOrientation")).Get(), Psk(u"Landscape")));
    EXPECT_EQ(ticket.GetValueText(ticket.FindParameterInit(Psk(u"JobCopiesAllDocuments")).Get()), u"4");
    EXPECT_TRUE(ticket.FindFeature(nullptr, Psk(u"PageMediaSize")));   // what it left out comes from the printer

    // Neither a new document without a ticket nor a null pointer may get as far as the merging.
    EXPECT_EQ(provider->ValidatePrintTicket(NewDocument().Get()), E_INVALIDARG);
    EXPECT_EQ(provider->ValidatePrintTicket(nullptr), E_INVALIDARG);
}

TEST_F(IQzPTProviderTest, EachTicketStartsFromTheUsersSettings) {
    const Provider provider = CreateFor(COLOUR);
    // Parses a new document for each call, so that only something kept in the provider could carry
    // over from one ticket to the next.
    const auto validate = [&](const std::u16string& content) {
        const DocumentPtr pTicket = ParseSchema(content);
        EXPECT_EQ(provider->ValidatePrintTicket(pTicket.Get()), S_PT_CONFLICT_RESOLVED);
        return GetContent(pTicket.Get());
    };
    const std::u16string landscape = Feature(u"psk:PageOrientation", u"psk:Landscape");
    const std::string first = validate(landscape);
    // Changes the tray, the stapling and the pages per sheet. If any of it stayed with the
    // provider, the next landscape ticket would differ from the first.
    validate(Feature(u"psk:PageInputBin", u"ns0000:Cassette2") + Feature(u"psk:JobStapleAllDocuments", u"psk:StapleTopLeft") +
             Feature(u"psk:JobNUpAllDocumentsContiguously", u"", Property(u"psk:PagesPerSheet", u"4")));
    EXPECT_EQ(validate(landscape), first);
    std::vector<BYTE> others = CopyDevMode(Open()->GetDevModeW());
    reinterpret_cast<DEVMODEW*>(others.data())->dmPaperSize = PAPER_A3;
    // Converting somebody's device mode with A3 in it must not move the starting point either.
    ToTicket(provider, others);
    EXPECT_EQ(validate(landscape), first);
}

// Neither in the printer's values nor for the next ticket, whoever asks.
TEST_F(IQzPTProviderTest, ReadingATicketStoresNothing) {
    const Provider provider = CreateFor(COLOUR);
    const std::vector<BYTE> settings = CopyDevMode(Open()->GetDevModeW());
    // A box with a number and a password is something the driver has registry values for, as the
    // names at the end of the loop show. That makes it a good probe for unwanted storing.
    const std::u16string box =
        Feature(u"ns0000:JobStorage", u"ns0000:UserBox", u"", Feature(u"ns0000:JobUserBox", u"ns0000:UseSpecificBox")) +
        Parameter(u"ns0000:JobUserBoxNumber", u"5") + Parameter(u"ns0000:JobUserBoxPassword", u"s3cret");
    const std::u16string saved = Feature(u"ns0000:JobSaveAndPrint", u"ns0000:SaveAndPrint");
    const std::string before = GetContent(ToTicket(provider, settings).Get());
    // The rule must not depend on the program that hosts the provider, so the whole round is run
    // under two program paths.
    for (const WCHAR* szProgram : {u"C:\\Windows\\explorer.exe", u"C:\\Apps\\Editor.exe"}) {
        host::Settings().programPath = szProgram;
        DocumentPtr pCapabilities;
        EXPECT_EQ(provider->GetPrintCapabilities(ParseSchema(box + saved).Get(), pCapabilities.Out()), S_OK);
        std::vector<BYTE> read = ToSettings(provider, settings, ParseSchema(box + saved));
        // The box does travel with the caller's own data: from the ticket into the device mode,
        // and from there back into a ticket. What is forbidden is keeping it anywhere else.
        EXPECT_EQ(FindBlock<PD_MAIN>(reinterpret_cast<DEVMODEW*>(read.data()))->wUserBoxNumber, 5);
        const std::string content = GetContent(ToTicket(provider, read).Get());
        EXPECT_NE(content.find(">5<"), content.npos);
        EXPECT_NE(content.find(">s3cret<"), content.npos);

        // Asks for saving without naming a box. The option has to survive validation, although
        // nothing is saved by it.
        const DocumentPtr pTicket = ParseSchema(saved);
        EXPECT_EQ(provider->ValidatePrintTicket(pTicket.Get()), S_PT_CONFLICT_RESOLVED);
        EXPECT_NE(GetContent(pTicket.Get()).find("\"ns0000:SaveAndPrint\""), std::string::npos);
        // The untouched settings must give the same text as before the loop. A box remembered by
        // the provider would show up here, and one written to the registry in the next line.
        EXPECT_EQ(GetContent(ToTicket(provider, settings).Get()), before);
        for (const char* szValue : {"CustomBoxNumber", "CustomBoxPassword"}) EXPECT_TRUE(ReadValue(szValue).empty()) << szValue;
    }
}

TEST_F(IQzPTProviderTest, ValidTicketsHaveNoFeatureWithoutOption) {
    const Provider provider = CreateFor(COLOUR);
    // Three ways to lose an option: there is none, its name has a prefix outside the public
    // keywords, or it belongs to urn:other. Once foreign options are removed, such a feature would
    // stand empty unless it is filled or dropped.
    const DocumentPtr pTicket =
        ParseSchema(u"<psf:Feature name='psk:PageOutputQuality'/>" + Feature(u"psk:JobOutputBin", u"o:Bin") +
                    u"<psf:Feature xmlns:o='urn:other' name='psk:JobInputBin'><psf:Option name='o:Drawer'/></psf:Feature>");
    ASSERT_EQ(provider->ValidatePrintTicket(pTicket.Get()), S_PT_CONFLICT_RESOLVED);
    QzPTXMLHandler ticket;
    ASSERT_EQ(ticket.AttachDocument(pTicket.Get()), S_OK);
    // Looks at whatever features the ticket ended up with and not just the three above, because
    // validation adds others from the printer's settings.
    for (const SchemaElement& element : ticket.ListElements())
        if (element.eKind == ElementKind::Feature) {
            EXPECT_TRUE(ticket.FindFirstOption(element.pElement.Get())) << Utf8FromUtf16(element.name.local);
        }
}

TEST_F(IQzPTProviderTest, ValidTicketsStayWithinWhatThePrinterCanDo) {
    const Provider provider = CreateFor(COLOUR);
    QzPTXMLHandler ticket, capabilities;
    ASSERT_EQ(capabilities.AttachDocument(GetCapabilities(provider).Get()), S_OK);
    const auto getValue = [&](const WCHAR* szName) {
        return Utf8FromUtf16(ticket.GetValueText(ticket.FindParameterInit(Psk(szName)).Get()));
    };
    // Takes the expected limits from the printer's own capabilities, so the test needs no fixed
    // paper sizes and the two answers have to agree.
    const auto getBound = [&](const WCHAR* szName, const WCHAR* szBound) {
        const ElementPtr pDefinition = capabilities.FindParameterDef(Psk(szName));
        return Utf8FromUtf16(capabilities.GetValueText(capabilities.FindProperty(pDefinition.Get(), Psf(szBound)).Get()));
    };
    // The first case goes over the limits: 5000 copies become 999, and the sides shrink to
    // MaxValue. In the second, 999 copies are just allowed and stay, while 2500 by 4200 microns,
    // or 2.5 by 4.2 mm, grows to MinValue.
    const struct {
        const WCHAR *szCopies, *szWidth, *szLength;
        const char* szValidCopies;
        const WCHAR* szBound;
    } cases[] = {{u"5000", u"900000", u"9000000", "999", u"MaxValue"}, {u"999", u"2500", u"4200", "999", u"MinValue"}};
    for (const auto& test : cases) {
        // The features without a usable option come along, so that values are held within their
        // limits even in a ticket that has to be mended elsewhere.
        const DocumentPtr pTicket =
            ParseSchema(Parameter(u"psk:JobCopiesAllDocuments", test.szCopies) +
                        Feature(u"psk:PageMediaSize", u"psk:CustomMediaSize",
                                Property(u"psk:MediaSizeWidth", test.szWidth) + Property(u"psk:MediaSizeHeight", test.szLength)) +
                        u"<psf:Feature name='psk:PageOutputQuality'/>" + Feature(u"psk:JobOutputBin", u"o:Bin") +
                        u"<psf:Feature xmlns:o='urn:other' name='psk:JobInputBin'><psf:Option name='o:Drawer'/></psf:Feature>");
        ASSERT_EQ(provider->ValidatePrintTicket(pTicket.Get()), S_PT_CONFLICT_RESOLVED);
        // The handler is shared by both cases and captured by getValue, so it has to be attached
        // to the new ticket before any value is read.
        ASSERT_EQ(ticket.AttachDocument(pTicket.Get()), S_OK);
        EXPECT_EQ(getValue(u"JobCopiesAllDocuments"), test.szValidCopies);
        // The size was asked for inside the feature's option, but it comes back as parameters of
        // their own, whose names put the feature in front.
        for (const WCHAR* szSide : {u"PageMediaSizeMediaSizeWidth", u"PageMediaSizeMediaSizeHeight"})
            EXPECT_EQ(getValue(szSide), getBound(szSide, test.szBound)) << Utf8FromUtf16(szSide);
    }
}

// Settings without a scale have no word for it in their tickets, but whoever asks for one is answered.
TEST_F(IQzPTProviderTest, ValidTicketsHaveAScaleThatThePrinterPrints) {
    const Provider provider = CreateFor(COLOUR);
    // 0 and 50000 are scales that cannot be printed. They lead to None and are not pulled to the
    // nearest limit, unlike copies and paper sizes. 70 is kept as CustomSquare.
    const std::pair<const WCHAR*, std::u16string> cases[] = {{u"0", u"None"}, {u"70", u"CustomSquare"}, {u"50000", u"None"}};
    for (const auto& [szScale, option] : cases) {
        const DocumentPtr pTicket =
            ParseSchema(Feature(u"psk:PageScaling", u"psk:CustomSquare") + Parameter(u"psk:PageScalingScale", szScale));
        ASSERT_EQ(provider->ValidatePrintTicket(pTicket.Get()), S_PT_CONFLICT_RESOLVED);
        QzPTXMLHandler ticket;
        ASSERT_EQ(ticket.AttachDocument(pTicket.Get()), S_OK);
        const ElementPtr pScaling = ticket.FindFeature(nullptr, Psk(u"PageScaling"));
        EXPECT_TRUE(ticket.FindOption(pScaling.Get(), Psk(option.c_str()))) << Utf8FromUtf16(szScale);
    }
}

TEST_F(IQzPTProviderTest, FailedValidationLeavesTheDocumentAlone) {
    Provider provider = CreateFor(COLOUR);
    const DocumentPtr pOther = ParseDocument(u"<Other><One/><Two>2</Two></Other>");
    EXPECT_EQ(provider->ValidatePrintTicket(pOther.Get()), E_INVALIDARG);
    EXPECT_EQ(GetContent(pOther.Get()), "<One/><Two>2</Two>");

    const DocumentPtr pTicket = ParseSchema(Feature(u"psk:PageOrientation", u"psk:Landscape"));
    const std::string content = GetContent(pTicket.Get());
    // A fresh provider, bound while the file is still there. The failure then has to come from the
    // validation and not from the binding, and nothing read by the earlier provider can hide it.
    provider = CreateFor(COLOUR);
    std::filesystem::remove(
        PlatformPath(std::u16string(DRIVER_FOLDER) + u"QVBASE2.xml"));   // without it nobody knows what the printer can do
    EXPECT_TRUE(FAILED(provider->ValidatePrintTicket(pTicket.Get())));
    // The caller may go on with its ticket after a failure, so the document must not be touched
    // until nothing can fail any more.
    EXPECT_EQ(GetContent(pTicket.Get()), content);
}

TEST_F(IQzPTProviderTest, OfAFeatureThatStandsTwiceOneRemains) {
    const Provider provider = CreateFor(COLOUR);
    const DocumentPtr pTicket =
        ParseSchema(Feature(u"psk:PageOrientation", u"psk:Landscape") + Feature(u"psk:PageOrientation", u"psk:Portrait"));
    EXPECT_EQ(provider->ValidatePrintTicket(pTicket.Get()), S_PT_CONFLICT_RESOLVED);
    const std::string content = GetContent(pTicket.Get());
    // The first and the last place are the same only if the word stands once. They would also
    // agree if it were missing, which the next check rules out.
    EXPECT_EQ(content.find("PageOrientation"), content.rfind("PageOrientation"));
    // The first of the two wins: Landscape came before Portrait.
    EXPECT_NE(content.find("\"psk:Landscape"), content.npos);
}

TEST_F(IQzPTProviderTest, NewPapersAreKnownAtOnce) {
    const Provider provider = CreateFor(COLOUR);
    std::vector<BYTE> settings = CopyDevMode(Open()->GetDevModeW());
    // Lets the provider fill whatever it keeps about papers before the new one is stored. Without
    // this call, a list that had gone stale would not be noticed.
    ToTicket(provider, settings);
    // 1000 by 2100 tenths of a millimetre, which is 100 by 210 mm.
    const CUSTOM_PAPER_ENTRY paper = {"Leaflet", 1000, 2100, PAPERUNIT_TENTH_MM, 0};
    const BYTE* const pPaper = reinterpret_cast<const BYTE*>(&paper);
    WriteValue("ZqCPSData", {pPaper, pPaper + sizeof paper});
    // The count is 1, written as four bytes with the lowest first.
    WriteValue("ZqCPSCount", {1, 0, 0, 0});
    auto* pSettings = reinterpret_cast<DEVMODEW*>(settings.data());
    pSettings->dmPaperSize = PAPER_STORED_CUSTOM;
    pSettings->dmFields |= DM_PAPERSIZE;
    // The first stored paper has index 0, and the keyword writes it with three digits.
    EXPECT_NE(GetContent(ToTicket(provider, settings).Get()).find("CustomPaper000"), std::string::npos);
}

TEST_F(IQzPTProviderTest, KeepsTheParametersOfFeaturesThatThePrinterLeavesAlone) {
    const Provider provider = CreateFor(COLOUR);
    std::vector<BYTE> settings = CopyDevMode(Open()->GetDevModeW());
    auto* pSettings = reinterpret_cast<DEVMODEW*>(settings.data());
    // The printer does not claim DM_SCALE among its fields, so this setting can reach the ticket
    // only from the device mode itself.
    pSettings->dmFields |= DM_SCALE;   // an application's own wish
    pSettings->dmScale = 50;
    const DocumentPtr pTicket = ToTicket(provider, settings);
    QzPTXMLHandler ticket;
    ASSERT_EQ(ticket.AttachDocument(pTicket.Get()), S_OK);
    EXPECT_TRUE(ticket.FindOption(ticket.FindFeature(nullptr, Psk(u"PageScaling")).Get(), Psk(u"CustomSquare")));
    // The option CustomSquare says nothing about the size, so the feature without this parameter
    // would be worthless.
    EXPECT_EQ(ticket.GetValueText(ticket.FindParameterInit(Psk(u"PageScalingScale")).Get()), u"50");
}

// Every option that a printer offers, put into a ticket, read back and written again.
TEST_F(IQzPTProviderTest, OffersNothingThatTicketsLose) {
    constexpr const WCHAR* FEATURES[] = {u"PageMediaSize",
                                         u"PageInputBin",
                                         u"PageMediaType",
                                         u"PageOrientation",
                                         u"PageOutputBin",
                                         u"PageResolution",
                                         u"JobNUpAllDocumentsContiguously"};
    for (const WCHAR* szPrinter : {COLOUR, MONO}) {
        const Provider provider = CreateFor(szPrinter);
        const std::vector<BYTE> settings = CopyDevMode(Open(szPrinter)->GetDevModeW());
        QzPTXMLHandler capabilities;
        ASSERT_EQ(capabilities.AttachDocument(GetCapabilities(provider).Get()), S_OK);
        for (const WCHAR* szFeature : FEATURES) {
            int cOptions = 0;
            const ElementPtr pFeature = capabilities.FindFeature(nullptr, Psk(szFeature));
            // Used as a walk and not as a search: the callback returns false each time, so no
            // element ends it and each option gets its turn.
            capabilities.FindElement(pFeature.Get(), [&](IXMLDOMElement* pOption) {
                if (!IsElement(pOption, Psf(u"Option"))) return false;
                // The printer cannot do these as it is equipped now, so they need not survive the
                // way through its settings.
                if (capabilities.GetQNameAttribute(pOption, u"constrained") == Psk(u"DeviceSettings")) return false;
                ++cOptions;
                const DocumentPtr pWish = ParseSchema(u"<psf:Feature name='psk:" + std::u16string(szFeature) + u"'/>");
                QzPTXMLHandler wish, result;
                wish.AttachDocument(pWish.Get());
                // Copies the option with its children, because a resolution or a number of pages
                // per sheet is told by scored properties and not by the name alone.
                capabilities.CopySubtree(wish, pOption, wish.FindFeature(nullptr, Psk(szFeature)).Get());
                // The full circle: the wish goes into a device mode, and a new ticket is written
                // from that. An option without a place in the settings would come back as
                // something else.
                result.AttachDocument(ToTicket(provider, ToSettings(provider, settings, pWish)).Get());
                const ElementPtr pResult = result.FindFirstOption(result.FindFeature(nullptr, Psk(szFeature)).Get());
                // Puts the name and the two telling properties into one text. Where an option has
                // neither property, as a paper size does, the name decides.
                const auto identify = [](const QzPTXMLHandler& ticket, IXMLDOMElement* p) {
                    return Utf8FromUtf16(ticket.GetNameAttribute(p).local + u' ' +
                                         ticket.GetValueText(ticket.FindScoredProperty(p, Psk(u"ResolutionX")).Get()) + u' ' +
                                         ticket.GetValueText(ticket.FindScoredProperty(p, Psk(u"PagesPerSheet")).Get()));
                };
                EXPECT_EQ(identify(result, pResult.Get()), identify(capabilities, pOption))
                    << Utf8FromUtf16(szPrinter) << Utf8FromUtf16(szFeature);
                return false;
            });
            // A printer may lack a feature altogether. If it offers one, at least two options must
            // have been compared, or the walk could pass without testing anything.
            EXPECT_TRUE(!pFeature || cOptions >= 2) << Utf8FromUtf16(szFeature);
        }
    }
}

}   // namespace
