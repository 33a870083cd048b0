/*
 * Sends settings through both converters and checks what comes back. Write turns a DEVMODEW into a
 * ticket, Read turns a ticket into settings, and the tests replace Options or parameters in
 * between. The result is compared by the Option that the driver names in its next ticket, by a
 * short text about the layout, or field by field. Options, limits and definitions come from the
 * capabilities in m_Document, so a test has to call Build before it converts. Later tests take the
 * snapshot of all settings out of the ticket, so that the keywords alone have to carry them.
 */
#include <gtest/gtest.h>
#include <algorithm>
#include <cstring>
#include <map>
#include <ranges>
#include "api/ModelIds.h"
#include "constraint/SettingsGate.h"
#include "printticket/provider/IQzDM2PT.h"
#include "printticket/provider/KeptSettings.h"
#include "printticket/pt2dm/IQzPT2DM.h"
#include "settings/ColorFields.h"
#include "settings/PagesPerSheet.h"
#include "tests/platform/TinyFont.h"
#include "tests/printticket/caps/CapabilitiesTest.h"

namespace {

// Choose starts from the printer's present settings and answers with the name of the Option that
// comes back. ChooseInWindow takes settings and returns settings, so several choices can follow
// one another.
class RoundTrip : public CapabilitiesTest {
protected:
    DocumentPtr Write(const std::vector<BYTE>& settings) {
        // Made from the printer's data before the lines below overwrite its settings, and alive
        // until the ticket is written. It has to stay the first statement.
        const KeptSettings kept(*m_pPrinterData);
        // The bytes are copied only when the sizes agree, as the block can't grow. References that
        // tests took to it, such as main and devMode, stay valid because its address doesn't
        // change.
        if (m_pPrinterData->GetDevModeSizeW() == settings.size())
            std::memcpy(m_pPrinterData->GetDevModeW(), settings.data(), settings.size());   // in place: tests hold on to it
        // An empty ticket for the converter to fill; the capabilities go along as the last
        // argument, so Write needs a built m_Document.
        DocumentPtr pTicket = ParseSchema(u"");
        EXPECT_EQ(IQzDM2PT(m_pPrinterData.get())
                      .ConvertDevModeToPrintTicket(static_cast<ULONG>(settings.size()), reinterpret_cast<const DEVMODEW*>(settings.data()),
                                                   pTicket.Get(), m_Document.GetDocument()),
                  S_OK);
        return pTicket;
    }
    // The settings come in by value: the caller's bytes stay as they are, while this copy is both
    // input and output buffer of the conversion.
    std::vector<BYTE> Read(const DocumentPtr& pTicket, std::vector<BYTE> settings) {
        ULONG cbOut = static_cast<ULONG>(settings.size());
        auto* pDevMode = reinterpret_cast<DEVMODEW*>(settings.data());
        EXPECT_EQ(IQzPT2DM(m_pPrinterData.get()).ConvertPrintTicketToDevMode(pTicket.Get(), cbOut, pDevMode, &cbOut, &pDevMode), S_OK);
        return settings;
    }

    void ReplaceOption(QzPTXMLHandler& ticket, XmlName feature, IXMLDOMElement* pOption) {
        ElementPtr pFeature;
        // WriteFeature hands out the Feature that takes the new Option. The Option is copied from
        // the capabilities with all that lies below it, so its properties and references to
        // parameters come along.
        EXPECT_EQ(ticket.WriteFeature(nullptr, feature, pFeature.Out()), S_OK);
        EXPECT_EQ(m_Document.CopySubtree(ticket, pOption, pFeature.Get()), S_OK);
    }
    // In a print window that works with tickets: the user's settings come back with the one choice.
    std::vector<BYTE> ChooseInWindow(const std::vector<BYTE>& settings, XmlName feature, IXMLDOMElement* pOption) {
        const DocumentPtr pTicket = Write(settings);
        QzPTXMLHandler ticket;
        ticket.AttachDocument(pTicket.Get());
        ReplaceOption(ticket, feature, pOption);
        // The ticket is read over the printer's own settings and not over the ones that the caller
        // passed in.
        return Read(pTicket, CopyDevMode(m_pPrinterData->GetDevModeW()));
    }
    std::vector<BYTE> ChooseInWindow(const std::vector<BYTE>& settings, XmlName feature, XmlName option) {
        return ChooseInWindow(settings, feature, FindOption(feature, option).Get());
    }

    // What a program does that knows nothing of the driver: it replaces one Option of the user's ticket, with its parameters.
    // Where an element stands makes no difference.
    std::string Choose(XmlName feature, IXMLDOMElement* pOption, const std::map<std::u16string, const WCHAR*>& values = {}) {
        std::vector<BYTE> settings = CopyDevMode(m_pPrinterData->GetDevModeW());
        const DocumentPtr pTicket = Write(settings);
        QzPTXMLHandler ticket;
        ticket.AttachDocument(pTicket.Get());
        ReplaceOption(ticket, feature, pOption);
        for (const auto& [name, szValue] : values) {
            // A ticket may already have a value for this parameter. It goes first, so that there
            // aren't two values under one name.
            if (const ElementPtr pFormer = ticket.FindParameterInit(Psk(name.c_str()))) ticket.RemoveChild(nullptr, pFormer.Get());
            EXPECT_EQ(ticket.CreateParameterInit(Psk(name.c_str()), XSD_INTEGER, szValue), S_OK);
        }
        const std::string answer = ReadAndDescribe(pTicket, settings, feature);
        // The list is complete before anything moves, since moving elements during a search would
        // upset it.
        const std::vector<SchemaElement> elements = ticket.ListElements();
        // Appending an element that is already in the tree moves it to the end. Taken from last to
        // first this turns the order round: A B C becomes A C B with B, then C B A with A. The
        // answer must stay the same.
        for (const SchemaElement& element : elements | std::views::reverse)
            ticket.GetRootElement()->appendChild(element.pElement.Get(), nullptr);
        EXPECT_EQ(ReadAndDescribe(pTicket, settings, feature), answer) << "turned round";
        return answer;
    }
    // Reads the ticket, writes the result as a ticket again and tells which Option that one has.
    // The driver's own second ticket is the judge, so a choice that was read but then changed by
    // other settings is noticed.
    std::string ReadAndDescribe(const DocumentPtr& pTicket, const std::vector<BYTE>& settings, XmlName feature) {
        std::vector<BYTE> chosen = Read(pTicket, settings);
        const DocumentPtr pAnswer = Write(chosen);
        QzPTXMLHandler answer;
        answer.AttachDocument(pAnswer.Get());
        // Every ticket that a choice leads to is checked here as well, so parameters out of range
        // fail in tests that are about something else.
        CheckParameters(answer);
        const ElementPtr pWritten = answer.FindFeature(nullptr, feature);
        // "nothing" means that the whole Feature is missing, "no option" that it is there and
        // empty.
        return pWritten ? Describe(answer, answer.FindFirstOption(pWritten.Get()).Get()) : "nothing";
    }

    // Each one that an Option refers to is there, and none lies outside of its definition.
    void CheckParameters(const QzPTXMLHandler& ticket) {
        for (const SchemaElement& element : ticket.ListElements()) {
            if (element.eKind == ElementKind::Feature) CheckReferences(ticket, element.pElement.Get());
            // The definition comes from the capabilities and the value from the ticket. A
            // parameter that the capabilities don't define has no limits to compare with and is
            // passed over.
            const ElementPtr pDefinition = m_Document.FindParameterDef(element.name);
            if (element.eKind != ElementKind::ParameterInit || !pDefinition) continue;
            const double value = ticket.GetValueNumber(element.pElement.Get());
            const std::string name = Utf8FromUtf16(element.name.local);
            // Either limit may be missing, as with a text, so each is looked at by itself.
            if (const ElementPtr pMin = m_Document.FindProperty(pDefinition.Get(), Psf(u"MinValue"))) {
                EXPECT_GE(value, m_Document.GetValueNumber(pMin.Get())) << name;
            }
            if (const ElementPtr pMax = m_Document.FindProperty(pDefinition.Get(), Psf(u"MaxValue"))) {
                EXPECT_LE(value, m_Document.GetValueNumber(pMax.Get())) << name;
            }
        }
    }
    // Goes down through all levels, because a reference lies below a property of an Option and not
    // directly in the Feature.
    void CheckReferences(const QzPTXMLHandler& ticket, IXMLDOMElement* pParent) {
        ticket.FindElement(pParent, [&](IXMLDOMElement* pElement) {
            const XmlNameText name = ticket.GetNameAttribute(pElement);
            if (IsElement(pElement, Psf(u"ParameterRef"))) { EXPECT_TRUE(ticket.FindParameterInit(name)) << Utf8FromUtf16(name.local); }
            CheckReferences(ticket, pElement);
            return false;
        });
    }

    // Gives the offsets of the bytes that differ, up to the end of the shorter buffer. Offsets say
    // more than a mere "not equal": they lead to the field.
    static std::string ListDifferences(const std::vector<BYTE>& left, const std::vector<BYTE>& right) {
        std::string offsets;
        for (SIZE_T i = 0; i < left.size() && i < right.size(); ++i)
            if (left[i] != right[i]) offsets += std::to_string(i) + " ";
        return offsets;
    }
    // Options without a name differ in what they say.
    static std::string Describe(const QzPTXMLHandler& document, IXMLDOMElement* pOption) {
        if (!pOption) return "no option";
        const XmlNameText name = document.GetNameAttribute(pOption);
        // A missing property adds nothing, so a named Option gives its name and one without a name
        // gives its number: "BlankCover" for a cover, "4" for four pages on a sheet.
        return Utf8FromUtf16(name.local + document.GetValueText(document.FindScoredProperty(pOption, Psk(u"PagesPerSheet")).Get()) +
                             document.GetValueText(document.FindScoredProperty(pOption, Psk(u"SheetsPerPage")).Get()));
    }
};

TEST_F(RoundTrip, EveryOptionOfferedComesBack) {
    constexpr XmlName LEFT_OUT[] = {
        // The printer's setup decides about these.
        Priv(u"JobAccounting"),
        Priv(u"JobUserLogin"),
        Priv(u"JobEmailNotification"),
        Priv(u"JobSuspendMode"),
        Priv(u"JobColorPageCount"),
        // These need more than an Option: see below.
        Psk(u"PageScaling"),
        Psk(u"JobBindAllDocuments"),
        Psk(u"PageWatermark"),
        Psk(u"JobPrimaryCoverFront"),
        Psk(u"JobPrimaryCoverBack"),
        Priv(u"JobPageInsert"),
        Priv(u"JobTransparencyInterleaving"),
        Psk(u"PageDeviceFontSubstitution"),
        Priv(u"PageWatermarkPageSelection"),
    };
    // Stored for both printers before either one is used, so that each document offers a custom
    // paper too.
    for (const char* szKey : {"Sample Colour", "Sample Mono"}) StorePapers({{"Leaflet", 1000, 2100, PAPERUNIT_TENTH_MM, 0}}, szKey);
    for (const WCHAR* szPrinter : {COLOUR, MONO}) {
        Use(szPrinter);
        Build();
        // Marked Options are skipped below; this makes sure that the stored paper isn't one of
        // them and really gets its turn.
        EXPECT_EQ(GetMark(Psk(u"PageMediaSize"), Priv(u"CustomPaper000")), "None");
        for (const SchemaElement& element : m_Document.ListElements()) {
            const XmlName feature = element.name;
            if (element.eKind != ElementKind::Feature) continue;
            if (std::ranges::any_of(LEFT_OUT, [&](const XmlName& name) { return IsSameName(name, feature); })) continue;
            for (const ElementPtr& pOption : ListOptions(feature)) {
                const std::string name = Describe(m_Document, pOption.Get());
                // A marked Option conflicts with the present settings, so the driver may change it
                // again on the way. Only free ones have to come back unchanged.
                if (GetMark(pOption.Get()) != "None") continue;
                // Without an adjustment the colour mode tells which of the two it is.
                if (IsSameName(feature, Priv(u"JobColorAdjustment")) && (name == "None" || name == "Monochrome")) continue;
                // This printer punches three edges only; the fourth one is punched when the sheet is bound there.
                if (IsSameName(feature, Psk(u"JobHolePunch")) && (name == "BottomEdge" || name == "On")) continue;
                // Chooses the Option by itself, starting from the printer's settings, and expects
                // the driver to name the same one.
                EXPECT_EQ(Choose(feature, pOption.Get()), name) << Utf8FromUtf16(szPrinter) << ", " << Utf8FromUtf16(feature.szLocal);
            }
        }
    }
}

// What 1200 dpi are depends on the model.
TEST_F(RoundTrip, EveryResolutionOfferedComesBack) {
    const struct {
        WORD wGroup;
        std::vector<WORD> codes;
        // Most cases use this model. One list of group 3 comes twice, the second time with another
        // model, because the group alone doesn't settle what 1200 dpi are.
        MODEL_ID model = {1, 12};
    } cases[] = {{0, {RES_1200, RES_600_FINE, RES_600, RES_300}},
                 {2, {RES_1200, RES_600}},
                 {3, {RES_600_FINE, RES_600}},
                 {3, {RES_600_FINE, RES_600}, {2, 91}},
                 {4, {RES_1200, RES_600}},
                 {4, {RES_600_FINE, RES_600}},
                 {4, {RES_1200, RES_600_FINE, RES_600}},   // fast and real ones
                 {5, {RES_1200, RES_600}},
                 {5, {RES_600_FINE, RES_600}},
                 {6, {RES_1200, RES_600_FINE, RES_600}}};
    // Both references lead into the loaded model data, so each case changes it in place and the
    // next Build sees the change.
    MD_BASE& model = *m_pPrinterData->GetModelHeader();
    MD_PDLRESOLUTION& resolutions = *CPrinterCommonData(m_pPrinterData.get()).GetPDLResolutionRecord(PDL_PCLXL);
    for (const auto& [wGroup, codes, id] : cases) {
        model.NewResolutionGroupID = wGroup;
        // The number of a model is spread over two fields, the family and the number within it;
        // changing just one would name a different model.
        model.Flags2.ThreeDDataType = id.dwFamily;
        model.ThreeDDataNumber = static_cast<WORD>(id.dwNumber);
        resolutions.NumRes = static_cast<WORD>(codes.size());
        // The mask has one bit per code and says the same as the list beside it. It starts at 0,
        // or the bits of the case before would still be on.
        resolutions.MaskRes = 0;
        for (SIZE_T n = 0; n < codes.size(); ++n) {
            resolutions.RangeRes[n] = codes[n];
            resolutions.MaskRes |= 1 << codes[n];
        }
        Build();
        const std::vector<ElementPtr> options = ListOptions(Psk(u"PageResolution"));
        // The Options come in the order of the codes, one for each. Later lines pair options[n]
        // with codes[n], so the test can't go on with another count.
        ASSERT_EQ(options.size(), codes.size());
        for (SIZE_T n = 0; n < codes.size(); ++n) {
            if (codes[n] == RES_300) continue;   // the sample has no such record
            const std::string name = Describe(m_Document, options[n].Get());
            EXPECT_EQ(Choose(Psk(u"PageResolution"), options[n].Get()), name) << wGroup;
        }
    }
}

// Some Options are there only together with other settings.
TEST_F(RoundTrip, OptionsReplaceWhatWasChosenBefore) {
    // Two-sided printing stands in three places: a flag and a code in the private part and
    // dmDuplex in the public one. They are set together so that they don't contradict each other.
    const auto printBothSides = [](DEVMODEW& devMode, PD_MAIN& main) {
        main.DuplexFlags.bDuplex = 1;
        devMode.dmDuplex = main.Duplex.wDuplex = DMDUP_VERTICAL;
    };
    // One letter each for the font, the text and the path of the picture, so that a text watermark
    // and a bitmap watermark both have something that isn't empty.
    const auto haveWatermark = [](DEVMODEW& devMode, PD_MAIN&) {
        PD_WATERMARK& watermark = *FindBlock<PD_WATERMARK>(&devMode);
        watermark.bWatermarkOn = 1;
        watermark.szFontName[0] = 'x';
        watermark.wszText[0] = watermark.wszBitmapPath[0] = u'x';
    };
    // Each case brings settings under which the Options of its Feature mean something, or a former
    // choice that the new one has to replace, such as four pages on a sheet before another number
    // is chosen.
    const struct {
        XmlName feature;
        void (*prepare)(DEVMODEW& devMode, PD_MAIN& main);
    } cases[] = {
        {Psk(u"JobPrimaryCoverFront"), printBothSides},
        {Psk(u"JobPrimaryCoverBack"), printBothSides},
        {Priv(u"JobPageInsert"), printBothSides},
        {Priv(u"JobTransparencyInterleaving"),
         [](DEVMODEW& devMode, PD_MAIN& main) {
             devMode.dmMediaType = MEDIA_TRANSPARENCY;
             main.wMediaTypeIndex = 2;
         }},
        {Psk(u"JobBindAllDocuments"), [](DEVMODEW&, PD_MAIN& main) { main.dGutter = 0.5; }},
        {Psk(u"JobBindAllDocuments"),
         [](DEVMODEW&, PD_MAIN& main) {
             main.dGutter = main.dGutterY = 0.5;   // one of both falls away with the side that booklets turn at
             main.Booklet.bBooklet = main.Booklet.bBookletAllowed = 1;
         }},
        {Psk(u"JobNUpAllDocumentsContiguously"), [](DEVMODEW&, PD_MAIN& main) { main.wPagesPerSheet = 4; }},
        {Psk(u"PageMediaSize"),
         [](DEVMODEW& devMode, PD_MAIN&) {
             devMode.dmPaperSize = PAPER_CUSTOM;
             devMode.dmPaperWidth = 1500;
             devMode.dmPaperLength = 2500;
         }},
        {Psk(u"PageDeviceFontSubstitution"), [](DEVMODEW& devMode, PD_MAIN&) { devMode.dmTTOption = DMTT_BITMAP; }},
        {Psk(u"PageWatermark"), haveWatermark},
        {Priv(u"PageWatermarkPageSelection"), haveWatermark},
        {Psk(u"PageMediaType"), [](DEVMODEW& devMode, PD_MAIN&) { devMode.dmDefaultSource = SOURCE_CASSETTE2; }},
        {Psk(u"PageInputBin"), [](DEVMODEW& devMode, PD_MAIN&) { devMode.dmMediaType = MEDIA_PLAIN; }},
    };
    Build();
    for (const auto& test : cases) {
        // Kept for the end of the round, where the same bytes go back in place. Without that the
        // preparations would pile up, and a watermark, say, would still be on in the cases after
        // it.
        const std::vector<BYTE> before = CopyDevMode(m_pPrinterData->GetDevModeW());
        // Changes the printer's own settings, since Choose begins with these. The Options were
        // listed before, by the single Build above the loop, so marks don't follow the
        // preparation.
        test.prepare(*m_pPrinterData->GetDevModeW(), *m_pPrinterData->GetMainPrivateData());
        for (const ElementPtr& pOption : ListOptions(test.feature)) {
            const std::string name = Describe(m_Document, pOption.Get());
            if (GetMark(pOption.Get()) != "None") continue;
            // Whether there is a watermark tells its own Feature.
            if (IsSameName(test.feature, Priv(u"PageWatermarkPageSelection")) && name == "None") continue;
            EXPECT_EQ(Choose(test.feature, pOption.Get()), name) << Utf8FromUtf16(test.feature.szLocal);
        }
        std::memcpy(m_pPrinterData->GetDevModeW(), before.data(), before.size());
    }
}

TEST_F(RoundTrip, ScalesComeBack) {
    const struct {
        // CustomSquare has one scale for both directions, Custom has one for the width and one for
        // the height, and None has no parameter.
        const WCHAR* szOption;
        std::map<std::u16string, const WCHAR*> values;
    } cases[] = {
        {u"CustomSquare", {{u"PageScalingScale", u"50"}}},
        {u"Custom", {{u"PageScalingScaleWidth", u"80"}, {u"PageScalingScaleHeight", u"80"}}},
        {u"None", {}},
    };
    Build();
    PD_MAIN& main = *m_pPrinterData->GetMainPrivateData();
    DEVMODEW& devMode = *m_pPrinterData->GetDevModeW();
    // With 70 there is a former zoom that must give way: None has to come back as None, and 50 or
    // 80 mustn't be mixed with it. DM_SCALE says that the public scale is meant to count.
    for (const WORD wFormerZoom : {100, 70}) {
        main.wPrintSizeScale = wFormerZoom;
        devMode.dmFields |= DM_SCALE;
        for (const auto& [szOption, values] : cases)
            EXPECT_EQ(Choose(Psk(u"PageScaling"), FindOption(Psk(u"PageScaling"), Psk(szOption)).Get(), values), Utf8FromUtf16(szOption));
    }
    // From here on the paper printed on differs from that of the document, so fitting to the paper
    // is a choice of its own. Both Options are tried from the same settings.
    main.wPrintSizeIndex = 2;   // another paper than the document's
    main.PrintSize.bPrintSizeIsPaperSize = 0;
    for (const WCHAR* szOption : {u"FitApplicationMediaSizeToPageMediaSize", u"None"})
        EXPECT_EQ(Choose(Psk(u"PageScaling"), FindOption(Psk(u"PageScaling"), Psk(szOption)).Get()), Utf8FromUtf16(szOption));
}

TEST_F(RoundTrip, EachGutterOfferedComesBack) {
    constexpr XmlName BINDING = Psk(u"JobBindAllDocuments");
    Build();
    // The values to try are read from the definition itself, so the test follows the limits that
    // this document offers instead of repeating numbers.
    const ElementPtr pDefinition = m_Document.FindParameterDef(Psk(u"JobBindAllDocumentsGutter"));
    DEVMODEW& devMode = *m_pPrinterData->GetDevModeW();
    for (const SHORT nDuplex : {DMDUP_SIMPLEX, DMDUP_VERTICAL})
        for (const WCHAR* szFormer : {u"None", u"Booklet"}) {
            devMode.dmDuplex = nDuplex;
            // The former binding is made by a ticket, not by single fields, so all that comes with
            // a booklet is there too. It is then copied over the printer's settings, where Choose
            // starts.
            const std::vector<BYTE> former = ChooseInWindow(CopyDevMode(&devMode), BINDING, Psk(szFormer));
            std::memcpy(&devMode, former.data(), former.size());
            for (const WCHAR* szProperty : {u"DefaultValue", u"MinValue", u"MaxValue"}) {
                const std::u16string gutter = m_Document.GetValueText(m_Document.FindProperty(pDefinition.Get(), Psf(szProperty)).Get());
                // Four starting points and three gutters make twelve choices. A gutter of the
                // smallest size must still leave the pages bound at the left and not read as no
                // binding.
                EXPECT_EQ(Choose(BINDING, FindOption(BINDING, Psk(u"BindLeft")).Get(), {{u"JobBindAllDocumentsGutter", gutter.c_str()}}),
                          "BindLeft")
                    << Utf8FromUtf16(gutter) << " in place of " << Utf8FromUtf16(szFormer) << ", sides " << nDuplex;
            }
        }
}

TEST_F(RoundTrip, TheUsersOwnTicketChangesNothing) {
    for (const WCHAR* szPrinter : {COLOUR, MONO}) {
        Use(szPrinter);
        Build();
        std::vector<BYTE> settings = CopyDevMode(m_pPrinterData->GetDevModeW());
        // Takes the bytes by reference, because the block that it looks at lies in them, and
        // returns the number as a copy.
        const auto getQuality = [](std::vector<BYTE>& bytes) {
            return LONG{FindBlock<PD_MAIN>(reinterpret_cast<DEVMODEW*>(bytes.data()))->nQualityMode};
        };
        // After the first trip only the quality is compared, since reading may put other fields in
        // order. From then on nothing may move, so the second trip is compared byte by byte.
        std::vector<BYTE> read = Read(Write(settings), settings);
        EXPECT_EQ(getQuality(read), getQuality(settings)) << Utf8FromUtf16(szPrinter);
        EXPECT_EQ(ListDifferences(Read(Write(read), read), read), "") << Utf8FromUtf16(szPrinter);
    }
}

// In black and white, and in some quick modes, there is no correction to tell.
TEST_F(RoundTrip, OneDocumentInColorIsCorrectedAsOthers) {
    Build();
    MD_BASE& model = *m_pPrinterData->GetModelHeader();
    // The settings in colour, with their correction, are the measure for each mode in the loop.
    const std::vector<BYTE> usual = CopyDevMode(m_pPrinterData->GetDevModeW());
    const auto getCorrection = [&](std::vector<BYTE> settings) {
        return setting::GetCorrection({m_pPrinterData.get(), reinterpret_cast<DEVMODEW*>(settings.data())});
    };
    // If the usual settings had no correction, the comparison at the end would hold without
    // anything having been restored.
    ASSERT_NE(getCorrection(usual), setting::CORRECT_NOTHING);
    model.Flags2.Color_UI_Type = 4;
    for (const ColorMode eMode : {COLORMODE_MONOCHROME, COLORMODE_QUICK}) {
        std::vector<BYTE> settings = usual;
        setting::COLOR_MODE.set({m_pPrinterData.get(), reinterpret_cast<DEVMODEW*>(settings.data())}, eMode);
        // In these modes the settings themselves answer that nothing is corrected, so the
        // correction expected later has to be found anew when the ticket asks for colour.
        EXPECT_EQ(getCorrection(settings), setting::CORRECT_NOTHING);
        const DocumentPtr pTicket = Write(settings);
        QzPTXMLHandler ticket;
        ticket.AttachDocument(pTicket.Get());
        // Turns a ticket of the quick or the black and white mode into one in colour. The mode
        // stands in an Option and in a private parameter, and both are replaced, as otherwise they
        // would disagree.
        ReplaceOption(ticket, Psk(u"PageOutputColor"), FindOption(Psk(u"PageOutputColor"), Psk(u"Color")).Get());
        if (const ElementPtr pFormer = ticket.FindParameterInit(Priv(u"PageOutputColorMode"))) ticket.RemoveChild(nullptr, pFormer.Get());
        EXPECT_EQ(ticket.CreateParameterInit(Priv(u"PageOutputColorMode"), XSD_STRING, u"CMYK"), S_OK);
        // Read over the settings without colour, so the old mode is present in the ticket and in
        // the settings below it, and still the correction must be the usual one.
        EXPECT_EQ(getCorrection(Read(pTicket, settings)), getCorrection(usual)) << eMode;
    }
}

TEST_F(RoundTrip, ColorsAreCorrectedAsBeforeAfterBlackAndWhite) {
    constexpr XmlName COLOR = Psk(u"PageOutputColor");
    Build();
    for (const LONG lCorrection : {setting::CORRECT_BY_PRINTER, setting::CORRECT_BY_HOST, setting::CORRECT_NOTHING}) {
        std::vector<BYTE> own = CopyDevMode(m_pPrinterData->GetDevModeW());
        // Gives a view into the bytes and no copy, so the vector has to stay alive and keep its
        // size while the view is used.
        const auto getSettings = [&](std::vector<BYTE>& bytes) {
            return Settings{m_pPrinterData.get(), reinterpret_cast<DEVMODEW*>(bytes.data())};
        };
        setting::COLOR_CORRECTION.set(getSettings(own), lCorrection);
        // The correction may not go with other settings as they are. Made valid first, a later
        // difference comes from the trip and not from the constraints.
        ASSERT_TRUE(MakeValid(*m_pPrinterData, *getSettings(own).pDevMode));
        std::vector<BYTE> gray = ChooseInWindow(own, COLOR, Psk(u"Monochrome"));
        EXPECT_TRUE(setting::IsMonochrome(getSettings(gray)));
        // This ticket is written and read again without a word about colour. The correction to
        // return to must survive it, even though it has no effect while printing is black and
        // white.
        gray = Read(Write(gray), gray);   // with another choice in between
        std::vector<BYTE> colored = ChooseInWindow(gray, COLOR, Psk(u"Color"));
        EXPECT_FALSE(setting::IsMonochrome(getSettings(colored)));
        EXPECT_EQ(setting::GetCorrection(getSettings(colored)), setting::GetCorrection(getSettings(own))) << lCorrection;
    }
}

// Puts into words just the settings that make up the layout, so that two of them can be compared
// without regard to the rest. Simple settings give "1 side, 1 pages", a booklet may give "1 side,
// 2 pages, booklet".
static std::string DescribeLayout(std::vector<BYTE> settings) {
    const auto* pDevMode = reinterpret_cast<DEVMODEW*>(settings.data());
    const PD_MAIN& main = *FindBlock<PD_MAIN>(const_cast<DEVMODEW*>(pDevMode));
    // The code of the binding side is added for two-sided printing, so turning at the long edge
    // and turning at the short edge give different texts.
    std::string layout = pDevMode->dmDuplex == DMDUP_SIMPLEX ? "1 side, " : "both sides " + std::to_string(pDevMode->dmDuplex) + ", ";
    layout += std::to_string(main.wPagesPerSheet) + " pages";
    if (main.PrintFlags.bReversePageOrder) layout += ", reverse";
    if (main.Cover.bCover)
        layout += std::string(main.Cover.bFrontAndBackCover ? ", covers " : ", cover ") + std::to_string(main.dwCoverPrintFlags);
    return layout + (main.Booklet.bBooklet ? ", booklet" : "");
}

// Some choices bring other settings along, as a booklet brings its pages. If the choice is given
// up, the layout must be the user's own again, whatever that was: five layouts are tried with
// three choices.
TEST_F(RoundTrip, WhatOnlyCameWithAChoiceGoesWithIt) {
    using Prepare = void (*)(DEVMODEW & devMode, PD_MAIN & main);
    constexpr Prepare OWN_LAYOUTS[] = {
        [](DEVMODEW&, PD_MAIN&) {},
        [](DEVMODEW&, PD_MAIN& main) { main.wPagesPerSheet = 2; },
        [](DEVMODEW&, PD_MAIN& main) { main.wPagesPerSheet = 4; },
        [](DEVMODEW& devMode, PD_MAIN&) { devMode.dmDuplex = DMDUP_VERTICAL; },
        [](DEVMODEW&, PD_MAIN& main) { main.Cover.bCover = main.Cover.bFrontCoverOnly = 1; },
    };
    const struct {
        XmlName feature, chosen, givenUp;
    } choices[] = {
        {Psk(u"JobBindAllDocuments"), Psk(u"Booklet"), Psk(u"None")},
        {Psk(u"JobPrimaryCoverBack"), Psk(u"BlankCover"), Psk(u"NoCover")},
        {Psk(u"JobStapleAllDocuments"), Psk(u"SaddleStitch"), Psk(u"None")},
    };
    Build();
    const std::vector<BYTE> usual = CopyDevMode(m_pPrinterData->GetDevModeW());
    for (const Prepare prepare : OWN_LAYOUTS)
        for (const auto& choice : choices) {
            std::vector<BYTE> own = usual;
            auto* const pDevMode = reinterpret_cast<DEVMODEW*>(own.data());
            prepare(*pDevMode, *FindBlock<PD_MAIN>(pDevMode));
            // The layout to return to must be one that the driver leaves as it is; otherwise its
            // corrections would look like a failure to restore.
            ASSERT_TRUE(MakeValid(*m_pPrinterData, *pDevMode));
            const std::vector<BYTE> chosen = ChooseInWindow(own, choice.feature, choice.chosen);
            // The choice has to change the layout, or giving it up again would prove nothing.
            EXPECT_NE(DescribeLayout(chosen), DescribeLayout(own));
            // Works on the settings from the first choice alone. What the user had before must
            // therefore be found in those, not in the variable own.
            EXPECT_EQ(DescribeLayout(ChooseInWindow(chosen, choice.feature, choice.givenUp)), DescribeLayout(own))
                << Utf8FromUtf16(choice.chosen.szLocal);
        }
    std::vector<BYTE> booklet = usual;   // of a program that notes nothing
    PD_MAIN& main = *FindBlock<PD_MAIN>(reinterpret_cast<DEVMODEW*>(booklet.data()));
    // Sets the booklet and its two pages but none of the notes about what came along. Giving the
    // booklet up must still lead to the usual layout, so the two pages are taken as part of it.
    main.Booklet.bBooklet = main.Booklet.bBookletAllowed = 1;
    main.wPagesPerSheet = 2;
    EXPECT_EQ(DescribeLayout(ChooseInWindow(booklet, Psk(u"JobBindAllDocuments"), Psk(u"None"))), DescribeLayout(usual));
}

// Other builds have something else where this one notes what only came along.
TEST_F(RoundTrip, SettingsOfAnotherBuildKeepTheirLayout) {
    using Prepare = void (*)(PD_MAIN & main);
    constexpr Prepare LAYOUTS[] = {
        [](PD_MAIN&) {},
        [](PD_MAIN& main) { main.wPagesPerSheet = 4; },
        [](PD_MAIN& main) { main.Booklet.bBooklet = main.Booklet.bBookletAllowed = 1; },
        [](PD_MAIN& main) { main.Cover.bCover = main.Cover.bFrontAndBackCover = 1; },
    };
    Build();
    const std::vector<BYTE> usual = CopyDevMode(m_pPrinterData->GetDevModeW());
    for (const Prepare prepare : LAYOUTS) {
        std::vector<BYTE> settings = usual;
        auto* const pDevMode = reinterpret_cast<DEVMODEW*>(settings.data());
        PD_MAIN& main = *FindBlock<PD_MAIN>(pDevMode);
        prepare(main);
        ASSERT_TRUE(MakeValid(*m_pPrinterData, *pDevMode));
        // Set after MakeValid, so that the constraints can't tidy them away. By these fields a
        // booklet, a back cover and two own pages would have something to undo; the layout must
        // stay, four pages included.
        main.Booklet.bAdded = main.Cover.bBackAdded = 1;
        main.Nup.nOwnPages = 2;
        EXPECT_EQ(DescribeLayout(Read(Write(settings), usual)), DescribeLayout(settings)) << &prepare - LAYOUTS;
    }
}

// A window shows nothing of it but its pages, which can be given up there.
TEST_F(RoundTrip, BookletsThatCantBeMadeStayForLater) {
    Build();
    std::vector<BYTE> settings = CopyDevMode(m_pPrinterData->GetDevModeW());
    auto* const pDevMode = reinterpret_cast<DEVMODEW*>(settings.data());
    PD_MAIN& main = *FindBlock<PD_MAIN>(pDevMode);
    // Six pages are set first and two put in their place after the booklet is on, so the block
    // knows of both numbers. The order of the three lines makes this state.
    SetPagesPerSheet(main, 6);
    main.Booklet.bBooklet = 1;
    ReplacePagesPerSheet(main, 2);
    // A booklet isn't made on this envelope. It stays switched on even after MakeValid, as the
    // next line shows, and the trip through a ticket must keep it too.
    pDevMode->dmPaperSize = PAPER_DL_ENVELOPE;
    ASSERT_TRUE(MakeValid(*m_pPrinterData, *pDevMode));
    EXPECT_EQ(DescribeLayout(settings), "1 side, 2 pages, booklet");
    EXPECT_EQ(DescribeLayout(Read(Write(settings), CopyDevMode(m_pPrinterData->GetDevModeW()))), "1 side, 2 pages, booklet");
    constexpr XmlName PAGES = Psk(u"JobNUpAllDocumentsContiguously"), PAPER = Psk(u"PageMediaSize");
    const ElementPtr pPages = m_Document.FindFeature(nullptr, PAGES);
    // Choosing 2 confirms the number that the window shows, so the booklet comes into force on
    // Letter paper. Choosing 1 gives its pages up, and the booklet goes with them.
    for (const WORD wPages : {2, 1}) {
        // These Options have no name, so the right one is found by its number of pages.
        const ElementPtr pOption = m_Document.FindOptionByScoredPropertyValue(pPages.Get(), Psk(u"PagesPerSheet"), wPages);
        const std::vector<BYTE> chosen = ChooseInWindow(settings, PAGES, pOption.Get());
        EXPECT_EQ(DescribeLayout(ChooseInWindow(chosen, PAPER, Psk(u"NorthAmericaLetter"))),
                  wPages == 1 ? "1 side, 1 pages" : "1 side, 2 pages, booklet");
    }
}

// What a ticket gave is merged and converted before it prints: nothing of it may get lost on that way.
TEST_F(RoundTrip, MergingAndConvertingKeepWhatATicketGave) {
    Build();
    const std::vector<BYTE> defaults = CopyDevMode(m_pPrinterData->GetDevModeW());
    // Starts from the defaults as the output buffer and either converts the given settings into it
    // or merges them. Both calls get the same input, so their results can be compared by one text.
    const auto process = [&](std::vector<BYTE> settings, bool bConvert) {
        std::vector<BYTE> result = defaults;
        auto* pIn = reinterpret_cast<DEVMODEW*>(settings.data());
        auto* pOut = reinterpret_cast<DEVMODEW*>(result.data());
        DWORD cbResult = static_cast<DWORD>(result.size());
        if (bConvert)
            EXPECT_EQ(m_pPrinterData->ZqCDMConvertDevMode(pIn, pOut, &cbResult), ERROR_SUCCESS);
        else
            EXPECT_TRUE(m_pPrinterData->ProcessDevMode(pIn, pOut, cbResult, DM_IN_BUFFER | DM_OUT_BUFFER, FALSE));
        return result;
    };
    // 3 sides, 3 numbers of pages, 2 orders, 3 covers and 2 bindings make 108 tickets, each read
    // over the same defaults so that none depends on the one before.
    for (const WCHAR* szSides : {u"OneSided", u"TwoSidedLongEdge", u"TwoSidedShortEdge"})
        for (const WCHAR* szPages : {u"1", u"2", u"4"})
            for (const WCHAR* szOrder : {u"Standard", u"Reverse"})
                for (const WCHAR* szCover : {u"NoCover", u"BlankCover", u"PrintBoth"})
                    for (const WCHAR* szBinding : {u"None", u"Booklet"}) {
                        const auto psk = [](const WCHAR* szName) { return std::u16string(u"psk:") + szName; };
                        const std::u16string content =
                            Feature(u"psk:JobDuplexAllDocumentsContiguously", psk(szSides)) +
                            Feature(u"psk:JobNUpAllDocumentsContiguously", u"", Property(u"psk:PagesPerSheet", szPages)) +
                            Feature(u"psk:JobPageOrder", psk(szOrder)) + Feature(u"psk:JobPrimaryCoverFront", psk(szCover)) +
                            Feature(u"psk:JobBindAllDocuments", psk(szBinding));
                        // Adds the text of the ticket to any failure in this round. Without it the
                        // message wouldn't tell which of the combinations was meant.
                        const testing::ScopedTrace trace(__FILE__, __LINE__, Utf8FromUtf16(content));
                        const std::vector<BYTE> given = Read(ParseSchema(content), defaults);
                        const std::string layout = DescribeLayout(given);
                        // A string_view makes this a comparison of texts. Comparing the two
                        // pointers would ask for the same address.
                        const bool bBooklet = szBinding == std::u16string_view(u"Booklet");
                        const bool bTwoSided = szSides != std::u16string_view(u"OneSided");
                        EXPECT_EQ(layout.find("booklet") != layout.npos, bBooklet) << layout;
                        // Left out for booklets, as one may be told with one side in its layout
                        // whatever the ticket asked for.
                        if (!bBooklet) { EXPECT_EQ(layout.starts_with("1 side"), !bTwoSided) << layout; }
                        const std::vector<BYTE> merged = process(given, false);
                        EXPECT_EQ(DescribeLayout(merged), layout);
                        // Converts the merged settings and not the given ones, so both steps come
                        // one after the other as they do before printing.
                        EXPECT_EQ(DescribeLayout(process(merged, true)), layout);
                        // The ticket that the driver writes of these settings must bring the same
                        // layout when it is read over the defaults.
                        EXPECT_EQ(DescribeLayout(Read(Write(given), defaults)), layout) << "by the user's own ticket";
                    }
}

// Tickets tell these settings without the driver's own copy of all of them.
TEST_F(RoundTrip, FinishingIsToldByKeywords) {
    using Prepare = void (*)(PD_MAIN & main);
    constexpr Prepare CASES[] = {
        [](PD_MAIN& main) {   // staples and holes along an edge
            // Binding, staples and holes have a flag for being allowed beside the one for being
            // on. Both are set, since the constraints are applied before anything is written.
            main.Binding.bOn = main.Binding.bAllowed = main.Staple.bOn = main.Staple.bAllowed = main.Punch.bOn = main.Punch.bAllowed = 1;
            main.Binding.nEdge = EDGE_PORTRAIT_RIGHT;
            main.Staple.nPosition = STAPLE_TOP_RIGHT;
            main.StapleCount.nCount = 65;
            main.Punch.nCode = PUNCH_THREE_TOP;
        },
        [](PD_MAIN& main) {
            main.Staple.bOn = main.Staple.bAllowed = 1;
            main.Staple.nPosition = STAPLE_DUAL_TOP;
            main.PrintFlags.bNoScaleToFit = 1;
            main.dGutter = 0.1;
        },
        [](PD_MAIN& main) {
            main.Binding.bOn = main.Binding.bAllowed = 1;
            // A mixed edge leaves the side open in this field. The two lines below name it, the
            // top for a short edge in portrait and the right for a long edge in landscape.
            main.Binding.nEdge = EDGE_MIXED;
            main.Binding.nShortPortrait = EDGE_PORTRAIT_TOP;
            main.BindingLong.nLongLandscape = EDGE_LANDSCAPE_RIGHT;
            main.dGutterY = 0.3937;
        },
        [](PD_MAIN& main) {
            main.Fold.bTriFold = main.Fold.bTriFoldInside = main.Fold.bLeftUp = 1;
            main.Fold.nFoldSheets = 63;
        },
        [](PD_MAIN& main) {
            main.Fold.bBiFold = main.Fold2.bBiFoldInside = 1;
            main.Fold.nBiFoldSheets = 5;
        },
        [](PD_MAIN& main) {
            main.Cover.bCover = main.Cover.bFrontAndBackCover = main.CoverPrint.bFrontOutside = 1;
            main.CoverSource.bSelected = main.BackCoverMediaType.bSelected = 1;
            main.CoverSource.wId = SOURCE_MANUAL;
            // The number is looked up in the table of keywords, so it is certain to have a name by
            // which a ticket can tell it.
            main.BackCoverMediaType.wId = static_cast<WORD>(FindByName(MEDIA_TYPE_KEYWORDS, Priv(u"Thin"))->lValue);
        },
        [](PD_MAIN& main) {
            main.PageInsert.bPageInsert = main.PageInsert.bPrintFront = main.PageInsertSource.bSelected = 1;
            main.PageInsertSource.wId = SOURCE_CASSETTE2;
            // Fills the whole list with different numbers from 65535 downwards. A list cut short,
            // a page in the wrong place or a number that doesn't fit would change the second
            // ticket.
            for (WORD n = 0; n < std::size(main.wPageInsertPages); ++n) main.wPageInsertPages[n] = static_cast<WORD>(65535 - n);
            main.ChapterInsert.bChapterInsert = 1;
            main.wChapterPages[0] = 999;
        },
    };
    // Set before Build, because what can be punched belongs to what the document offers.
    m_pPrinterData->GetPrinterSetup()->wPunchUnit = PUNCHUNIT_TWO_THREE;
    Build();
    const std::vector<BYTE> defaults = CopyDevMode(m_pPrinterData->GetDevModeW());
    // Writes the ticket and takes the snapshot of all settings out of it. Whatever is read from
    // the rest has come by its keywords.
    const auto write = [&](std::vector<BYTE> settings) {
        const DocumentPtr pTicket = Write(settings);
        QzPTXMLHandler ticket;
        ticket.AttachDocument(pTicket.Get());
        ticket.RemoveChild(nullptr, ticket.FindParameterInit(Priv(u"PageDevmodeSnapshot")).Get());
        return pTicket;
    };
    const std::string usual = GetContent(write(defaults).Get());
    for (const Prepare prepare : CASES) {
        std::vector<BYTE> settings = defaults;
        auto* pDevMode = reinterpret_cast<DEVMODEW*>(settings.data());
        prepare(*FindBlock<PD_MAIN>(pDevMode));
        // Settings that go against each other would be changed on reading, and the second ticket
        // would differ for that reason. After this step they are as the driver wants them.
        CDMConstraint(m_pPrinterData.get()).ApplyConstraints({m_pPrinterData.get(), pDevMode});
        const DocumentPtr pTicket = write(settings);
        const std::string content = GetContent(pTicket.Get());
        // The case must leave a trace in the ticket at all; two equal tickets below would
        // otherwise prove nothing.
        EXPECT_NE(content, usual);
        // Compares tickets instead of settings: what the keywords can't tell is outside of this
        // test, and what they do tell must come through unchanged.
        EXPECT_EQ(GetContent(write(Read(pTicket, defaults)).Get()), content);
    }
}

// Another printer's settings of the same user, say, have no use for the private part of these.
TEST_F(RoundTrip, JobSettingsComeBackByTheirKeywordsAlone) {
    Build();
    const std::vector<BYTE> before = CopyDevMode(m_pPrinterData->GetDevModeW());
    const auto getMain = [](std::vector<BYTE>& settings) { return FindBlock<PD_MAIN>(reinterpret_cast<DEVMODEW*>(settings.data())); };
    // Takes a copy of the settings, writes them without the snapshot and reads the result over the
    // settings from before. A value set below can reach the result through keywords alone.
    const auto bring = [&](std::vector<BYTE> settings) {
        const DocumentPtr pTicket = Write(settings);
        QzPTXMLHandler ticket;
        ticket.AttachDocument(pTicket.Get());
        ticket.RemoveChild(nullptr, ticket.FindParameterInit(Priv(u"PageDevmodeSnapshot")).Get());
        return Read(pTicket, before);
    };
    std::vector<BYTE> boxed = before;
    PD_MAIN& main = *getMain(boxed);
    main.JobStorage.bJobRetention = 1;
    main.JobStorage.wJobRetentionMode = STORAGE_USER_BOX;
    main.wUserBoxMode = main.wUserBoxNumber = 1;
    // Copies six letters and the zero that ends them; with one byte less the text would run on
    // into whatever the field held. The name of the job further down is copied the same way.
    std::memcpy(main.szUserBoxPassword, "s3cret", 7);
    main.JobName.bCustomJobName = 1;
    std::memcpy(main.szCustomJobName, "Report", 7);
    main.bJobNameOverwrite = 1;
    std::vector<BYTE> read = bring(boxed);
    EXPECT_EQ(getMain(read)->dwJobStorageMode, main.dwJobStorageMode);
    EXPECT_EQ(getMain(read)->wUserBoxNumber, 1);
    EXPECT_STREQ(getMain(read)->szUserBoxPassword, "s3cret");
    EXPECT_STREQ(getMain(read)->szCustomJobName, "Report");
    EXPECT_EQ(getMain(read)->bJobNameOverwrite, 1);

    // The reference still leads into boxed, since bring worked on a copy. The second round thus
    // changes the first one's settings: another way of storing, and a job name made by rule
    // instead of the user's own.
    main.JobStorage.wJobRetentionMode = STORAGE_JOB_STORAGE;
    main.JobStorage.bUseAccessCode = 1;
    main.JobName.bCustomJobName = 0;
    main.JobNameOptions.bNoApplicationName = 1;
    read = bring(boxed);
    EXPECT_EQ(getMain(read)->dwJobStorageMode, main.dwJobStorageMode);
    EXPECT_TRUE(getMain(read)->JobNameOptions.bNoApplicationName);
}

// Without the snapshot only the keywords carry them.
struct SettingsByKeyword : RoundTrip {
    void SetUp() override {
        RoundTrip::SetUp();
        Build();
        m_settings = m_defaults = CopyDevMode(m_pPrinterData->GetDevModeW());
    }
    // Works without printer data, for its users here look only at the blocks within the bytes. The
    // pointers hold as long as the vector isn't assigned anew.
    static Settings In(std::vector<BYTE>& bytes) { return Settings(nullptr, reinterpret_cast<DEVMODEW*>(bytes.data())); }
    // Changes made through this stay for the next Convert in the same test.
    PD_MAIN& Main() { return *In(m_settings).pMain; }

    // The one trip that all tests of this fixture make: write m_settings, drop the snapshot, read
    // over the defaults. The answer points into m_result, which the next call overwrites, so a
    // test that needs a block for longer copies it.
    Settings Convert() {
        const DocumentPtr pTicket = Write(m_settings);
        QzPTXMLHandler ticket;
        ticket.AttachDocument(pTicket.Get());
        // Checked, because a snapshot that stayed in the ticket would bring back every setting and
        // the tests would pass without any keyword.
        EXPECT_EQ(ticket.RemoveChild(nullptr, ticket.FindParameterInit(Priv(u"PageDevmodeSnapshot")).Get()), S_OK);
        m_result = Read(pTicket, m_defaults);
        return In(m_result);
    }

    std::vector<BYTE> m_settings, m_defaults, m_result;
};

TEST_F(SettingsByKeyword, ColorAdjustment) {
    Main().dwColorAdjustID = 2;
    Main().ColorAdjustMethod.nKind = 3;
    Main().nHueMaster = -30;
    Main().fHueRed = 2.5f;
    Main().fSaturation = -1.25f;
    PD_MAIN main = *Convert().pMain;
    EXPECT_EQ(main.dwColorAdjustID, 2u);
    EXPECT_EQ(main.ColorAdjustMethod.nKind, 3u);
    EXPECT_EQ(main.nHueMaster, -30);
    // Compared exactly: 2.5 and -1.25 have no rounding in binary. 9.99 further down does have
    // some, so its text in the ticket needs enough digits to give the same float again.
    EXPECT_EQ(main.fHueRed, 2.5f);
    EXPECT_EQ(main.fSaturation, -1.25f);

    Main().ColorAdjustMethod.nKind = 1;
    Main().fBlueLevel = 9.99f;
    main = *Convert().pMain;
    EXPECT_EQ(main.ColorAdjustMethod.nKind, 1u);
    EXPECT_EQ(main.fBlueLevel, 9.99f);
    // The hue of -30 is still in the settings to send, but it belongs to the other kind of
    // adjustment. It isn't told now, and the default stands in the result.
    EXPECT_EQ(main.nHueMaster, In(m_defaults).pMain->nHueMaster);
}

TEST_F(SettingsByKeyword, CustomMonitor) {
    // Both sets get the same custom monitor, so the result has it in any case. What is left to
    // test are the three numbers below, which stand in the settings to send and not in the
    // defaults.
    for (PD_MAIN* pMain : {In(m_settings).pMain, In(m_defaults).pMain}) {
        pMain->ColorCorrect.bStyle = 0;
        pMain->MonitorSim.bOn = 1;
        pMain->MonitorSimulation.nKind = 6;
    }
    Main().ColorTemperature.nCode = 5;
    Main().dwCIERedY = 331;
    Main().dwGamma = 18;
    const PD_MAIN main = *Convert().pMain;
    EXPECT_EQ(main.ColorTemperature.nCode, 5);
    EXPECT_EQ(main.dwCIERedY, 331u);
    EXPECT_EQ(main.dwGamma, 18u);
}

TEST_F(SettingsByKeyword, Monochrome) {
    // Only the private mode is changed. The public dmColor must follow it in the result, where
    // programs look that don't know the private part.
    Main().Color.nColorMode = COLORMODE_MONOCHROME;
    Main().sMonoBrightness = -100;
    const Settings result = Convert();
    EXPECT_EQ(result.pDevMode->dmColor, DMCOLOR_MONOCHROME);
    EXPECT_EQ(result.pMain->Color.nColorMode, COLORMODE_MONOCHROME);
    EXPECT_EQ(result.pMain->sMonoBrightness, -100);
}

TEST_F(SettingsByKeyword, Poster) {
    // Holds pointers into m_settings, so the assignments below change what Convert writes.
    const Settings settings = In(m_settings);
    settings.pDevMode->dmOrientation = DMORIENT_LANDSCAPE;   // told behind the poster
    settings.pMain->PrintFlags.bPoster = 1;
    settings.pFormat->dwPosterLayout = 0x10002;
    settings.pFormat->dwSheetsPerPage = 2;
    settings.pFormat->wPrintFormat = 2;
    settings.pFormat->dwOverlapEdges = settings.pFormat->dwAssemblyMarks = 1;
    settings.pFormat->dwOverlapSize = 5000;
    const Settings result = Convert();
    EXPECT_EQ(result.pMain->PrintFlags.bPoster, 1u);
    // A copy of the whole block, taken after the flag for the poster has shown that the poster
    // itself came back.
    const PD_PRINTFORMAT format = *result.pFormat;
    EXPECT_EQ(format.dwPosterLayout, 0x10002u);
    EXPECT_EQ(format.dwSheetsPerPage, 2u);
    EXPECT_EQ(format.wPrintFormat, 2);
    // Nobody asked for crop marks. The 0 shows that they aren't confused with the assembly marks,
    // which are on.
    EXPECT_EQ(format.dwCropMarks, 0u);
    EXPECT_EQ(format.dwAssemblyMarks, 1u);
    EXPECT_EQ(format.dwOverlapSize, 5000u);
}

TEST_F(SettingsByKeyword, TextWatermark) {
    // The font is put on disk and made known before the conversion, since the watermark names it
    // as Tiny and has to find it.
    Put(u"C:\\tiny.ttf", MakeTinyFont());
    host::AddFont({.face = u"Tiny", .file = PlatformPath(u"C:\\tiny.ttf")});
    // Starts from the block in the settings, which is the same as in the defaults. Bytes that no
    // line below touches, such as the rest of a text field, are therefore equal on both sides of
    // the comparison.
    PD_WATERMARK watermark = *In(m_settings).pWatermark;
    watermark.bWatermarkOn = 1;
    watermark.dwPageSelection = 3;
    std::strcpy(watermark.szPageRange, "1,4-6");
    SetWideFieldText(&watermark.wszText, sizeof watermark.wszText, u"ABBA");
    std::strcpy(watermark.szFontName, "Tiny");
    watermark.crTextColor = 0x0000FF;
    watermark.nFontStyle = FONTSTYLE_BOLD;
    watermark.nFontSize = 72;
    watermark.nOriginX = 12;
    watermark.nOriginY = -40;
    watermark.nAngle = -45;
    watermark.nTextCount = 3;
    watermark.nTextCountSize = 20;
    watermark.dwDensity = 50;
    *In(m_settings).pWatermark = watermark;
    const PD_WATERMARK result = *Convert().pWatermark;
    // Covers the whole block at once, unused bytes included. The lines after it look at single
    // fields again, so that a failure says more than that something differs.
    EXPECT_EQ(std::memcmp(&result, &watermark, sizeof result), 0);
    EXPECT_EQ(result.nOriginX, 12);
    EXPECT_EQ(result.nOriginY, -40);
    EXPECT_STREQ(result.szPageRange, "1,4-6");
}

TEST_F(SettingsByKeyword, BitmapWatermark) {
    PD_WATERMARK watermark = *In(m_settings).pWatermark;
    watermark.bWatermarkOn = watermark.bBitmapWatermark = 1;
    // The size of the literal includes the zero at its end. The picture itself isn't put on disk
    // in this test; what has to come back is the path.
    std::memcpy(watermark.wszBitmapPath, u"C:\\logo.bmp", sizeof u"C:\\logo.bmp");
    watermark.nOriginX = 300;
    watermark.bBitmapColor = 1;
    // Scale, density and the place on the page have values of their own, so that two of them
    // changed for each other would show in the comparison of the bytes.
    watermark.dwBitmapScale = 250;
    watermark.dwDensity = 30;
    *In(m_settings).pWatermark = watermark;
    const PD_WATERMARK result = *Convert().pWatermark;
    EXPECT_EQ(std::memcmp(&result, &watermark, sizeof result), 0);
    EXPECT_EQ(result.dwDensity, 30u);
}

}   // namespace
