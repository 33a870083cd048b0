/*
 * Builds the capabilities document of a printer and reads it back, once for both sample printers
 * against general rules and then for single changes to the model, the settings or the base file.
 * The parameterized tests find the document already built in m_Document; the tests of the builder
 * change something first and then build themselves. What they change belongs to m_pPrinterData or
 * to the base file on disk, so it shows only in a document that is built afterwards. Marks and
 * names are looked up through the handler, and whole documents are compared as text.
 */
#include "printticket/caps/IQzPrintCapabilities.h"
#include <gtest/gtest.h>
#include <filesystem>
#include <fstream>
#include <functional>
#include <set>
#include "api/ModelIds.h"
#include "modeldata/CPrinterCommonData.h"
#include "printticket/caps/BaseDocument.h"
#include "printticket/caps/CapabilitiesWriter.h"
#include "printticket/caps/OptionGroups.h"
#include "tests/printticket/caps/CapabilitiesTest.h"

namespace {

// Runs its tests once for each printer name given at the instantiation. The document is complete
// before a test body starts, so the bodies only read it.
class PrintCapabilities : public CapabilitiesTest, public testing::WithParamInterface<const WCHAR*> {
protected:
    void SetUp() override {
        CapabilitiesTest::SetUp();
        Use(GetParam());
        Build();
    }
};

// A space can stand neither in a URI nor in an XML name, so two different pairs of namespace and
// local name never give the same text. That makes the result fit as a key for the sets below.
std::string Describe(const XmlNameText& name) { return Utf8FromUtf16(name.uri + u" " + name.local); }

// By the public rules: each element in its place, names and values in a namespace, parameters defined, nothing named twice.
void CheckStructure(const QzPTXMLHandler& document) {
    // Names are gathered during the walk and compared after it, because a ParameterRef may stand
    // in the document before the ParameterDef that it refers to.
    std::set<std::string> defined, referred;
    // A std::function, as the walk has to call itself for the children and a plain lambda has no
    // name for itself inside its own body.
    const std::function<void(IXMLDOMElement*)> check = [&](IXMLDOMElement* pParent) {
        const ElementKind eParent = GetElementKind(GetLocalName(pParent));
        // One set per parent: the same name may come again below another one, as psk:DisplayName
        // does in one Option after the other, but not twice among brothers.
        std::set<std::string> siblings;
        // The callback answers false for each child, so the search doesn't stop at a match and
        // passes through all of them. FindElement serves as a loop here and its result is of no
        // use.
        document.FindElement(pParent, [&](IXMLDOMElement* pElement) {
            const ElementKind eKind = GetElementKind(GetLocalName(pElement));
            EXPECT_TRUE(CheckChildKind(eParent, eKind)) << GetXml(pElement);
            const XmlNameText name = document.GetNameAttribute(pElement);
            if (name) {
                EXPECT_FALSE(name.uri.empty()) << GetXml(pElement);
                // The kind of element is part of the key, so a Feature and a ParameterDef may
                // share a name side by side, while two Features of one name may not.
                const std::string id = Utf8FromUtf16(GetLocalName(pElement)) + " " + Describe(name);
                EXPECT_TRUE(siblings.insert(id).second) << id;
            } else {
                // An Option may go without a name when its properties tell what it is, such as the
                // number of pages per sheet. A Value has none at all. Any other element without a
                // name fails.
                EXPECT_TRUE(eKind == ElementKind::Value || eKind == ElementKind::Option) << GetXml(pElement);
            }
            if (eKind == ElementKind::ParameterDef) defined.insert(Describe(name));
            if (eKind == ElementKind::ParameterRef) referred.insert(Describe(name));
            // Both directions in one comparison: an Option must have a mark whose prefix resolves
            // to a namespace, and any other element must have none. For an Option both sides are
            // false, for a Property both are true.
            EXPECT_EQ(document.GetQNameAttribute(pElement, u"constrained").uri.empty(), eKind != ElementKind::Option) << GetXml(pElement);
            if (eKind == ElementKind::Value) {
                // The type is itself a prefixed name, so its prefix is resolved before the
                // comparison; the letters of the prefix don't matter, only the namespace behind
                // them.
                const XmlNameText type = document.GetQNameAttribute(pElement, u"xsi:type");
                EXPECT_EQ(Utf8FromUtf16(type.uri), Utf8FromUtf16(XSD_URI)) << GetXml(pElement);
                // Reads as "if the type is QName, then the value resolves to a namespace"; values
                // of other types pass at once. The value is asked of the parent, which is the
                // element that holds this Value.
                EXPECT_TRUE(!(type == XSD_QNAME) || !document.GetValueName(pParent).uri.empty()) << GetXml(pElement);
            }
            check(pElement);
            return false;
        });
    };
    check(document.GetRootElement());
    // Goes one way only: a reference without a definition fails, a definition that nothing refers
    // to passes.
    for (const std::string& name : referred) EXPECT_TRUE(defined.count(name)) << name;
}

TEST_P(PrintCapabilities, FollowThePublicRules) { CheckStructure(m_Document); }

TEST_P(PrintCapabilities, OfferEverythingThatTheModelHas) {
    // Walks the model's records of one kind and looks up the Option that each should have become.
    // The kind decides how a record is laid out, so wKind and the cast inside getKeyword have to
    // match.
    const auto expectAll = [&](WORD wKind, const WCHAR* szFeature, auto getKeyword) {
        const DWORD dwCount = m_pPrinterData->GetModelRecordCount(wKind);
        // Without this a model with no records of the kind would skip the loop and pass untested.
        EXPECT_GT(dwCount, 0u);
        for (WORD i = 0; i < dwCount; ++i) {
            const XmlName keyword = getKeyword(m_pPrinterData->GetModelRecord(wKind, i));
            const ElementPtr pOption = FindOption(Psk(szFeature), keyword);
            // ASSERT returns from the lambda and not from the test: the remaining records of this
            // kind are skipped, while the calls for the other kinds still run.
            ASSERT_TRUE(pOption) << Utf8FromUtf16(keyword.szLocal);
            EXPECT_NE(m_Document.GetValueText(m_Document.FindProperty(pOption.Get(), Psk(u"DisplayName")).Get()), u"")
                << GetXml(pOption.Get());
        }
    };
    expectAll(MD_KIND_PAPERSIZE, u"PageMediaSize",
              [](MD_RECORD* p) { return GetMediaSizeKeyword(reinterpret_cast<MD_PAPERSIZE*>(p)->ValueID, 0x0409); });
    expectAll(MD_KIND_PAPERSOURCE, u"PageInputBin",
              [](MD_RECORD* p) { return GetInputBinKeyword(reinterpret_cast<MD_PAPERSOURCE*>(p)->ValueID, nullptr); });
    // The table of output bins gives a bare name, so the driver's own namespace is put around it
    // here; the two calls above get a whole keyword.
    expectAll(MD_KIND_OUTPUTBIN, u"PageOutputBin",
              [](MD_RECORD* p) { return Priv(GetOutputBinKeyword(reinterpret_cast<MD_OUTPUTBIN*>(p)->ValueID).szName); });
    // These two aren't compared record by record. For resolutions it is enough that there are
    // some; orientations must be four, portrait and landscape and the reverse of both.
    EXPECT_FALSE(ListOptions(Psk(u"PageResolution")).empty());
    EXPECT_EQ(ListOptions(Psk(u"PageOrientation")).size(), 4u);
}

// The printer names contain a space, which GoogleTest doesn't take in the name of a test, so the
// suffix comes from the index: 0 is Colour and 1 is Mono. The order of the two values and this
// choice belong together.
INSTANTIATE_TEST_SUITE_P(BothSamples, PrintCapabilities, testing::Values(u"Sample Colour", u"Sample Mono"),
                         [](const auto& info) { return info.index ? "Mono" : "Colour"; });

// ---- the builder ------------------------------------------------------------------------------------------------------------
class CapabilitiesBuilder : public CapabilitiesTest {
protected:
    // The base document in the driver's folder, as a path of the machine that runs the tests.
    // Tests below move, remove or overwrite it.
    static std::filesystem::path BaseFile() { return PlatformPath(std::u16string(DRIVER_FOLDER) + u"QVBASE2.xml"); }

    // Members of a fixture live until its destructor, which runs after TearDown. They are let go
    // here by hand, so that no builder or document outlives what the base class takes down.
    void TearDown() override {
        m_pBuilder.reset();
        m_pFirst.Reset();
        m_pSecond.Reset();
        CapabilitiesTest::TearDown();
    }

    // One builder for a whole test: what it keeps from one build to the next is the very thing
    // that several of these tests look at.
    std::unique_ptr<IQzPrintCapabilities> m_pBuilder = std::make_unique<IQzPrintCapabilities>();
    DocumentPtr m_pFirst, m_pSecond;
};

// The first document is altered and the base file removed before the second build. That one can
// equal the first only if the builder kept a document of its own and gave out a copy.
TEST_F(CapabilitiesBuilder, HandsOutCopies) {
    ASSERT_EQ(TryBuild(*m_pBuilder, &m_pFirst), S_OK);
    const std::string content = GetContent(m_pFirst.Get());
    // Attaching makes no copy: the RemoveChild below alters the document that m_pFirst holds, as a
    // caller might. The text to compare with was therefore taken before.
    m_Document.AttachDocument(m_pFirst.Get());
    m_Document.RemoveChild(nullptr, m_Document.FindFeature(nullptr, Psk(u"PageMediaSize")).Get());
    std::filesystem::remove(BaseFile());   // and doesn't need it any more
    ASSERT_EQ(TryBuild(*m_pBuilder, &m_pSecond), S_OK);
    EXPECT_EQ(GetContent(m_pSecond.Get()), content);
}

// Three failures in a row on the same builder, then a success. A missing file gives E_NOTIMPL; a
// broken file and unusable settings give S_FALSE without a document. None of them may be
// remembered.
TEST_F(CapabilitiesBuilder, TriesAgainAfterAFailure) {
    const std::filesystem::path away = BaseFile().string() + ".away";
    std::filesystem::rename(BaseFile(), away);
    EXPECT_EQ(TryBuild(*m_pBuilder, &m_pFirst), E_NOTIMPL);
    // A start tag that is never closed, so the file exists but can't be parsed. The temporary
    // stream closes at the end of the statement, which puts the text on disk before the next build
    // reads it.
    std::ofstream(BaseFile()) << "<psf:PrintCapabilities";
    EXPECT_EQ(TryBuild(*m_pBuilder, &m_pFirst), S_FALSE);
    EXPECT_FALSE(m_pFirst);
    // Renaming replaces the broken file at the target. With the base file whole again, the next
    // failure can come only from the changed id in the settings.
    std::filesystem::rename(away, BaseFile());
    PD_HEADER& header = m_pPrinterData->GetMainPrivateData()->Header;
    header.wMainID = 999;
    EXPECT_EQ(TryBuild(*m_pBuilder, &m_pFirst), S_FALSE);
    EXPECT_FALSE(m_pFirst);
    header.wMainID = PD_ID_MAIN;
    Build(*m_pBuilder);
    EXPECT_FALSE(ListOptions(Psk(u"PageMediaSize")).empty());
}

TEST_F(CapabilitiesBuilder, TellsWhoTurnsTheSheets) {
    // Builds anew at each call, since the flag of the model is read while the document is made.
    // The answer is the local name of the DuplexMode property, without its namespace.
    const auto getMode = [&] {
        Build();
        const ElementPtr pOption = FindOption(Psk(u"JobDuplexAllDocumentsContiguously"), Psk(u"TwoSidedLongEdge"));
        return Utf8FromUtf16(m_Document.GetValueName(m_Document.FindScoredProperty(pOption.Get(), Psk(u"DuplexMode")).Get()).local);
    };
    EXPECT_EQ(getMode(), "Automatic");
    m_pPrinterData->GetModelHeader()->Flags3.DuplexUnitEmpty = 1;
    EXPECT_EQ(getMode(), "Manual");
}

TEST_F(CapabilitiesBuilder, MarksStaplesForEachDeviceModeAnew) {
    // The pointers below lead into this buffer, so it mustn't grow or go away while they are in
    // use. The printer's own settings stay untouched.
    std::vector<BYTE> settings = CopyDevMode(m_pPrinterData->GetDevModeW());
    auto* pDevMode = reinterpret_cast<DEVMODEW*>(settings.data());
    PD_MAIN& main = *FindBlock<PD_MAIN>(pDevMode);
    main.Staple.bOn = TRUE;
    main.Staple.nPosition = STAPLE_SADDLE;
    const OptionGroup& staples = option_groups::STAPLE;
    Build(*m_pBuilder, pDevMode);
    EXPECT_EQ(GetMark(staples.otherFeature, Psk(u"SaddleStitch")), "None");
    // The order counts: with saddle stitching on first, a mark left over from the earlier build
    // would still read None here and be noticed.
    main.Staple.bOn = FALSE;
    Build(*m_pBuilder, pDevMode);
    EXPECT_EQ(GetMark(staples.otherFeature, Psk(u"SaddleStitch")), "PrintTicketSettings");
}

TEST_F(CapabilitiesBuilder, LeavesOutWhatTheModelLacks) {
    Build();
    // Shows that the unchanged model does offer posters; only then does their absence further down
    // say something about the flags.
    EXPECT_TRUE(m_Document.FindFeature(nullptr, Psk(u"PagePoster")));
    MD_BASE& model = *m_pPrinterData->GetModelHeader();
    model.Flags6.HidePoster = TRUE;
    model.Flags6.Feeding_Edge = FALSE;
    model.Flags1.MediaTypesPresent = FALSE;
    Build();
    EXPECT_FALSE(m_Document.FindFeature(nullptr, Psk(u"PagePoster")));
    EXPECT_FALSE(m_Document.FindFeature(nullptr, Psk(u"PageMediaType")));
    // The feeding edge is a Feature inside of this one, so the search starts here. With nullptr,
    // as in the other calls, it would start at the root.
    const ElementPtr pBinding = m_Document.FindFeature(nullptr, Psk(u"JobBindAllDocuments"));
    EXPECT_FALSE(m_Document.FindFeature(pBinding.Get(), Priv(u"JobBindAllDocumentsFeedingEdge")));
}

// Whatever its theme, at the root as well as inside of a Feature that has no row.
TEST_F(CapabilitiesBuilder, OffersEachKeywordOnce) {
    static constexpr TicketKeyword WORDS[] = {{0, Psk(u"Off"), {562}}, {1, Psk(u"On"), {561}}};
    // One added Feature stands at the root, the other one inside of PagePoster. The parameters
    // below likewise go once with a Feature that is added here and once with PageMediaSize.
    static constexpr TicketRow FEATURES[] = {
        {.name = Priv(u"NewPage"), .words = WORDS, .field = {}, .isOffered = Always},
        {.name = Priv(u"NewInPoster"), .words = WORDS, .field = {}, .isOffered = Always, .feature = Psk(u"PagePoster")}};
    static constexpr TicketRow PARAMETERS[] = {{.name = Priv(u"NewOfPage"),
                                                .type = XSD_INTEGER,
                                                .field = {},
                                                .isOffered = Always,
                                                .feature = Priv(u"NewPage"),
                                                .range = {u"1", u"0", u"2"}},
                                               {.name = Priv(u"NewOfPapers"),
                                                .type = XSD_INTEGER,
                                                .field = {},
                                                .isOffered = Always,
                                                .feature = Psk(u"PageMediaSize"),
                                                .range = {u"1"}}};
    static constexpr TicketRowSet ADDED = {FEATURES, PARAMETERS};
    // A copy of the list of themes, so that the added rows are seen by this test alone. The list
    // holds pointers, hence the rows themselves are static.
    std::vector<const TicketRowSet*> themes(GetAllTicketRows().begin(), GetAllTicketRows().end());
    themes.push_back(&ADDED);
    // Calls the writer directly on a fresh base document, because that is where the list of themes
    // can be handed in.
    ASSERT_EQ(LoadBaseDocument(m_pPrinterData.get(), &m_pFirst), S_OK);
    ASSERT_EQ(m_Document.AttachDocument(m_pFirst.Get()), S_OK);
    ASSERT_EQ(CapabilitiesWriter(m_Document, m_pPrinterData.get()).WriteFeatures(themes), S_OK);

    const Settings settings(m_pPrinterData.get(), m_pPrinterData->GetDevModeW());
    const std::string content = GetContent(m_pFirst.Get());
    // Counts start tags in the text, so it relies on the prefixes psk and ns0000 and on the name
    // as the first attribute. The closing quote is part of the pattern; without it NewPage would
    // also count a longer name that begins alike.
    const auto count = [&](const std::string& kind, XmlName name) {
        const std::string prefix = name.szUri == PRIVATE_URI ? "ns0000:" : "psk:";
        const std::string element = "<psf:" + kind + " name=\"" + prefix + Utf8FromUtf16(name.szLocal) + "\"";
        int cElements = 0;
        for (std::size_t at = content.find(element); at != content.npos; at = content.find(element, at + 1)) ++cElements;
        return cElements;
    };
    for (const TicketRowSet* pRows : themes)
        for (const auto& [rows, kind] : {std::pair(pRows->features, "Feature"), {pRows->parameters, "ParameterDef"}})
            for (const TicketRow& row : rows) {
                // A row is expected if it has a condition, the condition holds for these settings,
                // and the Feature that it belongs to, if any, is in the document. Rows that fail
                // one of these aren't checked at all.
                const bool bOffered = row.isOffered && row.isOffered(settings) && (!row.feature || count("Feature", row.feature));
                if (bOffered) { EXPECT_EQ(count(kind, row.name), 1) << Utf8FromUtf16(row.name.szLocal); }
            }
}

// Also where nobody has translated them, and they are marked as in English.
TEST_F(CapabilitiesBuilder, NamesHaveNoAccessKeys) {
    for (const LANGID wLanguage : {0x0401, 0x0404, 0x0409, 0x040D, 0x0411, 0x0412, 0x0804}) {
        host::Settings().userLanguage = wLanguage;
        Use(COLOUR);
        Build();
        const std::string content = GetContent(m_Document.GetDocument());
        // Shows that the names are there and that this one has nothing before or behind its
        // letters. An ampersand within a text is written as an entity in XML, so the next line
        // finds an access key in any name.
        EXPECT_NE(content.find(">Landscape<"), content.npos) << wLanguage;
        EXPECT_EQ(content.find("&amp;"), content.npos) << wLanguage;
    }
}

TEST_F(CapabilitiesBuilder, OffersAsManyCopiesAsTheModelMakes) {
    // The model's number is offered up to 999: 99 and 999 come through as they are, 9999 is cut to
    // 999.
    for (const auto& [wMost, szOffered] : {std::pair(WORD{99}, u"99"), {WORD{999}, u"999"}, {WORD{9999}, u"999"}}) {
        m_pPrinterData->GetModelHeader()->Max_Copy = wMost;
        Build();
        const ElementPtr pCopies = m_Document.FindParameterDef(Psk(u"JobCopiesAllDocuments"));
        ASSERT_TRUE(pCopies);
        EXPECT_EQ(m_Document.GetValueText(m_Document.FindProperty(pCopies.Get(), Psf(u"MaxValue")).Get()), szOffered);
    }
}

TEST_F(CapabilitiesBuilder, OffersStoredPapersInMicrometres) {
    // The units differ on purpose. 1000 tenths of a millimetre are 100 mm or 100000 micrometres;
    // 2000 thousandths of an inch are 2 inches, 50.8 mm or 50800 micrometres.
    StorePapers({{"Leaflet", 1000, 2100, PAPERUNIT_TENTH_MM, 0}, {"Ticket", 2000, 5000, PAPERUNIT_MILLI_INCH, 0}});
    Build();
    const auto getSize = [&](const WCHAR* szName) {
        const ElementPtr pOption = FindOption(Psk(u"PageMediaSize"), Priv(szName));
        const auto read = [&](const WCHAR* szProperty) {
            return Utf8FromUtf16(m_Document.GetValueText(m_Document.FindScoredProperty(pOption.Get(), Psk(szProperty)).Get()));
        };
        return pOption ? read(u"MediaSizeWidth") + " x " + read(u"MediaSizeHeight") : "not offered";
    };
    EXPECT_EQ(getSize(u"CustomPaper000"), "100000 x 210000");
    EXPECT_EQ(getSize(u"CustomPaper001"), "50800 x 127000");
    // With PDF the stored papers drop out, while the general custom size and its parameters
    // remain, and a reversed portrait gets marked. The document has to be built again for this.
    m_pPrinterData->GetPrinterSetup()->bPdlID = PDL_PDF;
    Build();
    EXPECT_EQ(getSize(u"CustomPaper000"), "not offered");
    EXPECT_TRUE(FindOption(Psk(u"PageMediaSize"), Psk(u"CustomMediaSize")));
    EXPECT_TRUE(m_Document.FindParameterDef(Psk(u"PageMediaSizeMediaSizeWidth")));
    EXPECT_EQ(GetMark(Psk(u"PageOrientation"), Psk(u"ReversePortrait")), "DeviceSettings");
}

TEST_F(CapabilitiesBuilder, DescribesResolutionsByTheModelsGroup) {
    // The same entry means different things by group: 1 is a fast 1200 in the first group listed
    // with it and a real 1200 in the last. The order of the entries is kept, so {2, 1} puts 600
    // first.
    const struct {
        WORD wGroup;
        std::vector<WORD> entries;
        const char* szOptions;   // name, dots per inch, quality, conversion, bits per pixel
    } CASES[] = {
        {6, {0, 2, 3}, "Resolution1200Fine 1200 High On 1, Resolution600 600 Normal Off 1, Resolution300 300 Draft Off 1, "},
        {1, {2, 1}, "Resolution600 600 High  4, Resolution1200Fast 600 Normal  4, "},
        {0, {7}, "Resolution600 600 Other  8, "},
        {4, {1, 3}, "Resolution1200 1200 High On 8, Resolution300 300 Draft On 8, "},
    };
    m_pPrinterData->GetPrinterSetup()->bPdlID = PDL_PCLXL;
    // The record lies in the model's data and is overwritten in place for each case. It must be
    // the one of the language set in the line above, or the builder would read another.
    MD_PDLRESOLUTION* pRecord = CPrinterCommonData(m_pPrinterData.get()).GetPDLResolutionRecord(PDL_PCLXL);
    for (const auto& [wGroup, entries, szOptions] : CASES) {
        m_pPrinterData->GetModelHeader()->NewResolutionGroupID = wGroup;
        // Number and list are changed together, since entries of a longer case before this one
        // stay behind in the array.
        pRecord->NumRes = static_cast<WORD>(entries.size());
        std::memcpy(pRecord->RangeRes, entries.data(), entries.size() * sizeof(WORD));
        Build();
        std::string options;
        for (const ElementPtr& pOption : ListOptions(Psk(u"PageResolution"))) {
            options += Utf8FromUtf16(m_Document.GetNameAttribute(pOption.Get()).local);
            // A missing property still adds its space, so the two spaces in "High  4" say that
            // there is no conversion.
            for (const XmlName& property :
                 {Psk(u"ResolutionX"), Psk(u"QualitativeResolution"), Priv(u"ResolutionConversion"), Priv(u"BitsPerPixel")})
                options += " " + Utf8FromUtf16(m_Document.GetValueText(m_Document.FindScoredProperty(pOption.Get(), property).Get()));
            options += ", ";
        }
        EXPECT_EQ(options, szOptions);
    }
}

}   // namespace
