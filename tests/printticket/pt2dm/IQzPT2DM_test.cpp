/*
 * Checks the ground rules of turning a ticket into a DEVMODEW: which documents and callers are
 * accepted, which of several elements counts, and what a snapshot of the settings inside the
 * ticket is worth. The settings passed in are the base; a usable snapshot takes their place, and
 * the ticket's keywords go on top of whichever it is. Locks and the printer's abilities limit the
 * result in the end. A ticket with content gives S_OK, an empty one S_FALSE with the settings
 * kept, and an unusable document or argument gives E_INVALIDARG.
 */
#include "printticket/provider/IQzDM2PT.h"
#include "tests/printticket/pt2dm/ReaderTest.h"

namespace {

class TicketReaderTest : public ReaderTest {
protected:
    static std::u16string Orientation(const std::u16string& option) { return Feature(u"psk:PageOrientation", option); }
};

// ---- documents ------------------------------------------------------------------------------------------------------------------
TEST_F(TicketReaderTest, WhatATicketDoesNotTellStays) {
    Input().dmCopies = 7;
    InputMain().wPrintSizeScale = 80;
    EXPECT_EQ(Read(Orientation(u"psk:Landscape")), S_OK);
    EXPECT_EQ(Output().dmOrientation, DMORIENT_LANDSCAPE);
    EXPECT_EQ(Output().dmCopies, 1);   // copies are the ticket's own affair
    EXPECT_EQ(OutputMain().wPrintSizeScale, 80);
    // The result goes to a buffer of its own, so the input must still be upright.
    EXPECT_EQ(Input().dmOrientation, DMORIENT_PORTRAIT);
}

TEST_F(TicketReaderTest, TicketsOfOthersAreRead) {
    const std::u16string landscape = Orientation(u"psk:Landscape");
    // These elements ask for portrait, but in namespaces where the name has no meaning. They stand
    // in front of the real feature too, where they would win if they were counted, as the first
    // one does.
    const std::u16string others = u"<o:Feature xmlns:o='urn:other' name='o:PageOrientation'><o:Option name='o:Portrait'/></o:Feature>" +
                                  Feature(u"o:PageOrientation", u"o:Portrait") + Feature(u"ns0000:PageOrientation", u"psk:Portrait") +
                                  Feature(u"", u"");
    // A ticket without elements gives S_FALSE, and comments don't count as content. Once there is
    // an element the answer is S_OK, even if nothing in it can be used.
    const struct {
        const char* szCase;
        std::u16string content;
        HRESULT hr;
        SHORT nOrientation;
    } cases[] = {
        {"empty", u"", S_FALSE, DMORIENT_PORTRAIT},
        {"only a comment", u"<!-- nothing -->", S_FALSE, DMORIENT_PORTRAIT},
        {"comments around", u"<!-- a -->" + landscape + u"<!-- b -->", S_OK, DMORIENT_LANDSCAPE},
        {"unknown namespaces", others + landscape + others, S_OK, DMORIENT_LANDSCAPE},
        {"the first one counts", landscape + Orientation(u"psk:Portrait"), S_OK, DMORIENT_LANDSCAPE},
        {"no Option", u"<psf:Feature name='psk:PageOrientation'/>", S_OK, DMORIENT_PORTRAIT},
        {"no name", u"<psf:Feature><psf:Option name='psk:Landscape'/></psf:Feature>", S_OK, DMORIENT_PORTRAIT},
        {"undeclared prefix", Orientation(u"what:Landscape"), S_OK, DMORIENT_PORTRAIT},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(Read(test.content), test.hr) << test.szCase;
        EXPECT_EQ(Output().dmOrientation, test.nOrientation) << test.szCase;
    }
    // Here the schema is the default namespace and the keywords have the prefix k. Names have to
    // be compared by the URI behind the prefix, not by the prefix itself.
    const std::u16string otherPrefixes = std::u16string(u"<PrintTicket xmlns='") + PSF_URI + u"' xmlns:k='" + PSK_URI +
                                         u"'><Feature name='k:PageOrientation'><Option name='k:Landscape'/></Feature></PrintTicket>";
    EXPECT_EQ(Read(ParseDocument(otherPrefixes)), S_OK);
    EXPECT_EQ(Output().dmOrientation, DMORIENT_LANDSCAPE);
}

TEST_F(TicketReaderTest, OtherDocumentsAreRefused) {
    // The content would be fine, but the root belongs to another kind of document. The next line
    // has the right root name without its namespace, which is refused as well.
    EXPECT_EQ(Read(ParseSchema(Orientation(u"psk:Landscape"), u"PrintCapabilities")), E_INVALIDARG);
    EXPECT_EQ(Read(ParseDocument(u"<PrintTicket/>")), E_INVALIDARG);
    EXPECT_EQ(Read(NewDocument()), S_FALSE);   // no root element: the settings as they were
    EXPECT_EQ(Output().dmPaperSize, Input().dmPaperSize);
}

TEST_F(TicketReaderTest, NonsenseLeavesSoundSettings) {
    // Empty, negative, zero, not a number, beyond the range of integers, and a text of 100000
    // digits that would overrun a fixed buffer.
    const std::u16string nonsense[] = {u"", u"-1", u"0", u"nan", u"-1e300", u"99999999999999999999", std::u16string(100000, u'7')};
    const std::pair<const WCHAR*, const WCHAR*> properties[] = {
        {u"psk:PageMediaSize", u"psk:MediaSizeWidth"}, {u"psk:PageMediaSize", u"psk:MediaSizeHeight"},
        {u"psk:PageResolution", u"psk:ResolutionX"},   {u"psk:DocumentNUp", u"psk:PagesPerSheet"},
        {u"psk:JobOutputBin", u"psk:BinValue"},        {u"psk:JobOutputBin", u"psk:BinType"},
        {u"psk:DocumentDuplex", u"psk:DuplexMode"}};
    const WCHAR* parameters[] = {u"psk:JobCopiesAllDocuments", u"psk:PageMediaSizeMediaSizeWidth", u"psk:PageMediaSizeMediaSizeHeight",
                                 u"psk:PageScalingScale",      u"ns0000:PageScalingValue",         u"ns0000:JobScaleToFit",
                                 u"ns0000:PageDevmodeSnapshot"};
    for (const std::u16string& text : nonsense) {
        std::u16string content;
        // One text goes into all properties and parameters at once, so the limits have to hold for
        // them together. The option is always CustomMediaSize, which makes the measures count for
        // the paper.
        for (const auto& [szFeature, szProperty] : properties)
            content += Feature(szFeature, u"psk:CustomMediaSize", Property(szProperty, text));
        for (const WCHAR* szParameter : parameters) content += Parameter(szParameter, text);
        // Nonsense in a ticket is no error: it is passed over and the values checked below stay
        // usable.
        EXPECT_EQ(Read(content), S_OK);
        EXPECT_GE(Output().dmPaperWidth, 0);
        EXPECT_GE(Output().dmPaperLength, 0);
        EXPECT_EQ(Output().dmPrintQuality, Input().dmPrintQuality);
        EXPECT_EQ(OutputMain().wPagesPerSheet, 1);
        EXPECT_EQ(OutputMain().wPrintSizeScale, 100);
        // The private blocks must still form an unbroken chain, or later readers of the device
        // mode couldn't find them.
        EXPECT_FALSE(PrivateBlockChain(&Output()).IsDamaged());
    }
}

// ---- callers ----------------------------------------------------------------------------------------------------------------------
TEST_F(TicketReaderTest, RefusesWhatItCannotUse) {
    const DocumentPtr pTicket = ParseSchema(u"");
    const ULONG cbInput = static_cast<ULONG>(m_Input.size());
    ULONG cbOut = 0;
    DEVMODEW* pOut = nullptr;
    const auto convert = [&](IXMLDOMDocument2* pDocument, ULONG cbIn, DEVMODEW* pIn, ULONG* pcbOut, DEVMODEW** ppOut) {
        return IQzPT2DM(m_pPrinterData.get()).ConvertPrintTicketToDevMode(pDocument, cbIn, pIn, pcbOut, ppOut);
    };
    EXPECT_EQ(convert(nullptr, cbInput, &Input(), &cbOut, &pOut), E_INVALIDARG);
    EXPECT_EQ(convert(pTicket.Get(), cbInput, nullptr, &cbOut, &pOut), E_INVALIDARG);
    EXPECT_EQ(convert(pTicket.Get(), cbInput, &Input(), nullptr, &pOut), E_INVALIDARG);
    EXPECT_EQ(convert(pTicket.Get(), cbInput, &Input(), &cbOut, nullptr), E_INVALIDARG);
    // Sizes that are too small: nothing, part of the public part, one byte less than the 220 of a
    // DEVMODEW, and one byte less than the whole.
    for (const ULONG cbIn : {0u, 70u, 219u, cbInput - 1}) {
        // The buffer is just as long as the size that is passed on, so nothing of the full input
        // lies behind it.
        Bytes part(m_Input.begin(), m_Input.begin() + cbIn);
        // An empty vector may have no memory at all; this gives In an address to refer to in the
        // case of 0.
        part.reserve(1);
        EXPECT_EQ(convert(pTicket.Get(), cbIn, &In(part), &cbOut, &pOut), E_INVALIDARG) << cbIn;
    }
    Input().dmSize = sizeof(DEVMODEW) - 4;
    EXPECT_EQ(convert(pTicket.Get(), cbInput, &Input(), &cbOut, &pOut), E_INVALIDARG);
    // Set right again, so that the failed allocation is the only reason left for the next call to
    // fail.
    Input().dmSize = sizeof(DEVMODEW);
    // Lets the next allocation fail. The output pointer and the size must then stay null and 0, so
    // that the caller doesn't free or read anything.
    host::Fail("GlobalAlloc", 0);
    EXPECT_EQ(convert(pTicket.Get(), cbInput, &Input(), &cbOut, &pOut), E_OUTOFMEMORY);
    EXPECT_EQ(pOut, nullptr);
    EXPECT_EQ(cbOut, 0u);
}

TEST_F(TicketReaderTest, ConvertsInPlace) {
    ULONG cbOut = 0;
    // A pointer that is already set names the buffer to write to. In the test before it is null,
    // which makes the converter allocate one.
    DEVMODEW* pOut = &Input();
    EXPECT_EQ(IQzPT2DM(m_pPrinterData.get())
                  .ConvertPrintTicketToDevMode(ParseSchema(Orientation(u"psk:Landscape")).Get(), static_cast<ULONG>(m_Input.size()),
                                               &Input(), &cbOut, &pOut),
              S_OK);
    EXPECT_EQ(pOut, &Input());
    // cbOut goes in as 0 and comes back with the size that was written.
    EXPECT_EQ(cbOut, m_Input.size());
    EXPECT_EQ(Input().dmOrientation, DMORIENT_LANDSCAPE);
}

TEST_F(TicketReaderTest, ReadsIntoDeviceModesWithoutPrivatePart) {
    // Only the public part is left, with dmDriverExtra at 0 to match. Such device modes come from
    // programs that know nothing of the driver's private settings.
    m_Input.resize(sizeof(DEVMODEW));
    Input().dmDriverExtra = 0;
    Input().dmPaperSize = DMPAPER_LETTER;
    Input().dmPaperLength = Input().dmPaperWidth = 0;
    // The fields are marked as valid while both measures are 0, so the converter has to fill them.
    Input().dmFields = DM_PAPERLENGTH | DM_PAPERWIDTH;
    EXPECT_EQ(Read(Orientation(u"psk:Landscape") + Feature(u"psk:PageMediaSize", u"psk:ISOA3") +
                   Feature(u"psk:DocumentDuplex", u"psk:TwoSidedShortEdge") +
                   Feature(u"psk:DocumentNUp", u"x", Property(u"psk:PagesPerSheet", u"4"))),
              S_OK);
    EXPECT_EQ(Output().dmOrientation, DMORIENT_LANDSCAPE);
    EXPECT_EQ(Output().dmDuplex, DMDUP_HORIZONTAL);
    // Orientation and duplex are taken, the paper of the ticket is not. Letter stays, and its 8.5
    // by 11 inches are filled in as 2159 by 2794 tenths of a millimetre. The pages per sheet have
    // no public field and do no harm.
    EXPECT_EQ(Output().dmPaperSize, DMPAPER_LETTER);
    EXPECT_EQ(Output().dmPaperLength, 2794);
    EXPECT_EQ(Output().dmPaperWidth, 2159);
}

TEST_F(TicketReaderTest, LockedSecurityKeepsBasicSettings) {
    PD_SECURITYPACKAGE package = {};
    package.Header = {PD_SIGNATURE, PD_ID_SECURITYPACKAGE, 0, PD_VERSION, 0, sizeof package};
    // The block has to be part of the input before the Read, and the test makes no sense without
    // it.
    ASSERT_TRUE(m_pPrinterData->PutPrivateBlock(&package.Header, &Input()));
    InputMain().PrintFlags.nTonerlite = 1;
    EXPECT_EQ(Read(Orientation(u"psk:Landscape")), S_OK);
    EXPECT_EQ(OutputMain().PrintFlags.nTonerlite, 1u);
    // The same ticket is read with the lock off and on, so the difference can only come from the
    // lock. It resets toner saving in the output, while the input keeps its 1.
    m_pPrinterData->GetPrinterSetup()->JobFlags.bLockSecurity = 1;
    EXPECT_EQ(Read(Orientation(u"psk:Landscape")), S_OK);
    EXPECT_EQ(OutputMain().PrintFlags.nTonerlite, 0u);
    EXPECT_EQ(InputMain().PrintFlags.nTonerlite, 1u);
    // A snapshot must not be a way around the lock: it brings the toner saving along and loses it
    // just the same.
    EXPECT_EQ(Read(Snapshot(m_Input)), S_OK);
    EXPECT_EQ(OutputMain().PrintFlags.nTonerlite, 0u);
}

TEST_F(TicketReaderTest, SnapshotsChangeNothingLocked) {
    // The snapshot differs from the input in the booklet, the stored job and the job name, which
    // the ticket doesn't mention by keyword.
    Bytes snapshot = m_Input;
    PD_MAIN& changed = MainIn(snapshot);
    changed.Booklet.bBooklet = changed.Booklet.bBookletAllowed = 1;
    changed.JobStorage.bJobRetention = 1;
    changed.JobStorage.wJobRetentionMode = STORAGE_QUICK_COPY;
    changed.JobName.bCustomJobName = 1;
    changed.szCustomJobName[0] = 'x';
    auto& flags = m_pPrinterData->GetPrinterSetup()->JobFlags;
    // The unlocked round shows that these settings do arrive by snapshot. Without it the locked
    // round would prove nothing.
    for (const bool bLocked : {false, true}) {
        flags.bLockDuplex = flags.bLockJobTab = bLocked;
        EXPECT_EQ(Read(Snapshot(snapshot)), S_OK);
        // Reads as: set exactly when not locked.
        EXPECT_NE(OutputMain().Booklet.bBooklet, bLocked);
        EXPECT_NE(OutputMain().JobStorage.bJobRetention, bLocked);
        EXPECT_NE(OutputMain().JobName.bCustomJobName, bLocked);
        // When locked, the letter from the snapshot must not turn up; when not locked, the name
        // must not be empty.
        EXPECT_NE(OutputMain().szCustomJobName[0], bLocked ? 'x' : '\0');
    }
}

TEST_F(TicketReaderTest, WhatSettingsClaimToBeForcedOrAllowedDoesNotCount) {
    const Bytes honest = m_Input;
    InputMain().Qvpm.Force.bForceNup = InputMain().Policy.bDuplex = InputMain().bColorAllowed = 1;
    // Takes the changed settings out and puts the honest ones back in one step.
    const Bytes claiming = std::exchange(m_Input, honest);
    for (const bool bInTicket : {false, true}) {
        // The claims come once with the input and once in a snapshot, and the other one is honest
        // each time. In both cases the converter must work out these flags by itself instead of
        // believing them.
        m_Input = bInTicket ? honest : claiming;
        EXPECT_EQ(Read(Orientation(u"psk:Landscape") + (bInTicket ? Snapshot(claiming) : u"")), S_OK);
        EXPECT_EQ(OutputMain().Qvpm.dwForceFlags, 0u);
        EXPECT_EQ(OutputMain().Policy.bDuplex, 0);
        EXPECT_EQ(OutputMain().bColorAllowed, 0);
    }
}

// ---- several names for one setting -----------------------------------------------------------------------------------------------------
TEST_F(TicketReaderTest, TheNarrowestFeatureCounts) {
    const std::u16string job = Feature(u"psk:JobInputBin", u"psk:Manual"), document = Feature(u"psk:DocumentInputBin", u"ns0000:Cassette2"),
                         page = Feature(u"psk:PageInputBin", u"psk:Cassette");
    // The page goes before the document and the document before the job, wherever they stand. 4 is
    // the manual feed, 3 the second cassette and 14 the cassette.
    const struct {
        std::u16string content;
        SHORT nSource;
    } cases[] = {{job, 4}, {job + document, 3}, {document + job, 3}, {job + page, 14}, {page + job, 14}, {page + document + job, 14}};
    for (const auto& test : cases) {
        EXPECT_EQ(Read(test.content), S_OK);
        EXPECT_EQ(Output().dmDefaultSource, test.nSource) << Utf8FromUtf16(test.content);
    }
}

TEST_F(TicketReaderTest, TheWidestNumberOfCopiesCounts) {
    const std::u16string job = Parameter(u"psk:JobCopiesAllDocuments", u"3"), page = Parameter(u"psk:PageCopies", u"5");
    // For copies it is the other way round: the job's 3 goes before the page's 5.
    for (const std::u16string& content : {job + page, page + job}) {
        EXPECT_EQ(Read(content), S_OK);
        EXPECT_EQ(Output().dmCopies, 3);
    }
    // 65539 would become 3 if it were cut to 16 bits. Such values count as one copy.
    for (const WCHAR* szNonsense : {u"0", u"-2", u"65539", u"many"}) {
        EXPECT_EQ(Read(Parameter(u"psk:JobCopiesAllDocuments", szNonsense)), S_OK);
        EXPECT_EQ(Output().dmCopies, 1) << Utf8FromUtf16(szNonsense);
    }
}

// ---- order -----------------------------------------------------------------------------------------------------------------------------
TEST_F(TicketReaderTest, WhereAnElementStandsMakesNoDifference) {
    const std::u16string box =
        Feature(u"ns0000:JobStorage", u"ns0000:UserBox", u"", Feature(u"ns0000:JobUserBox", u"ns0000:UseSpecificBox"));
    // Each pair splits one setting in two: the first part chooses something, the second gives a
    // detail of it or changes how it is understood. A reader that went through the elements just
    // once, in the order of the document, would miss the detail when it comes first.
    const std::pair<std::u16string, std::u16string> cases[] = {
        {Feature(u"ns0000:JobStorage", u"ns0000:QuillonPrintBox"), Parameter(u"ns0000:JobStorageQPBSelection", u"042")},
        {box, Parameter(u"ns0000:JobUserBoxNumber", u"5")},
        {Feature(u"ns0000:JobJobName", u"ns0000:CustomJobName"), Parameter(u"ns0000:JobNameCustomName", u"Mine")},
        {Feature(u"ns0000:JobColorAdjustment", u"ns0000:RGB"), Parameter(u"ns0000:JobRedLevel", u"3")},
        {Feature(u"psk:PageOutputColor", u"psk:Monochrome"), Parameter(u"ns0000:JobMonochromeBrightness", u"30")},
        {Feature(u"psk:PagePoster", u"", Property(u"psk:SheetsPerPage", u"4"), Feature(u"ns0000:OverlapEdges", u"psk:On")),
         Parameter(u"ns0000:PagePosterOverlapEdgesSize", u"5000")},
        {Feature(u"psk:JobNUpAllDocumentsContiguously", u"", Property(u"psk:PagesPerSheet", u"2"),
                 Feature(u"psk:PresentationDirection", u"psk:LeftTop")),
         Orientation(u"psk:Landscape")},
        {Feature(u"ns0000:JobSaveAndPrint", u"ns0000:Save") + Parameter(u"ns0000:JobSavePathType", u"Folder"),
         Parameter(u"ns0000:JobSavePath", u"C:\\Jobs")},
    };
    // The clock is fixed so that records with a time in them don't differ between two Reads.
    host::Settings().clock = 1 << 30;   // some records tell when they were made
    for (const auto& [one, other] : cases) {
        EXPECT_EQ(Read(one), S_OK);
        const Bytes without = m_Output;
        EXPECT_EQ(Read(one + other), S_OK);
        const Bytes whole = m_Output;
        // Makes sure that the second part has an effect. If it were ignored, both orders would
        // agree and the next check would pass for nothing.
        EXPECT_TRUE(whole != without) << Utf8FromUtf16(other);
        EXPECT_EQ(Read(other + one), S_OK);
        EXPECT_EQ(m_Output, whole) << Utf8FromUtf16(one + other);
    }
}

// A program that takes back what another one chose leaves the parameters in the ticket.
TEST_F(TicketReaderTest, ParametersThatTheOptionHasNoUseForDoNotCount) {
    const std::pair<std::u16string, std::u16string> cases[] = {
        {Feature(u"ns0000:JobColorAdjustment", u"psk:None"), Parameter(u"ns0000:JobColorAdjustmentID", u"2")},
        {Feature(u"ns0000:PageColorTrapping", u"psk:Off"), Parameter(u"ns0000:PageColorTrappingLevel", u"3")},
        {Feature(u"psk:JobBindAllDocuments", u"psk:None"),
         Parameter(u"psk:JobBindAllDocumentsGutter", u"20000") + Parameter(u"ns0000:JobBindAllDocumentsGutterY", u"20000")},
        {Feature(u"psk:PageScaling", u"psk:None"),
         Parameter(u"psk:PageScalingScale", u"50") + Parameter(u"ns0000:PageScalingValue", u"50")},
    };
    for (const auto& [off, parameters] : cases) {
        // The option that switches the setting off gives the measure of comparison; its
        // parameters, added in front, must not change a single byte.
        EXPECT_EQ(Read(off), S_OK);
        const Bytes whole = m_Output;
        EXPECT_EQ(Read(parameters + off), S_OK);
        EXPECT_EQ(m_Output, whole) << Utf8FromUtf16(parameters);
    }
}

// ---- snapshots -------------------------------------------------------------------------------------------------------------------------
TEST_F(TicketReaderTest, OfAnotherModelOnlyTheKeywordsCount) {
    Bytes snapshot = CopyDevMode(Open(MONO)->GetDevModeW());
    // Something that no keyword of the ticket tells, so it would show if the snapshot were used.
    MainIn(snapshot).wPagesPerSheet = 4;
    EXPECT_EQ(Read(Feature(u"psk:PageMediaSize", u"psk:ISOA5") + Snapshot(snapshot)), S_OK);
    // The rest of the ticket still counts: A5 comes from the keyword, whereas the four pages per
    // sheet of the other model's snapshot are dropped.
    EXPECT_EQ(Output().dmPaperSize, 11);
    EXPECT_EQ(OutputMain().wPagesPerSheet, 1);
}

TEST_F(TicketReaderTest, SnapshotsAreTheBaseOfTheTicket) {
    Bytes snapshot = m_Input;
    In(snapshot).dmOrientation = DMORIENT_LANDSCAPE;
    MainIn(snapshot).wPrintSizeScale = 55;
    // The snapshot stands last and says landscape, yet the keyword before it wins. So it has to be
    // read before anything else, and what no keyword mentions, like the zoom of 55, comes from it.
    EXPECT_EQ(Read(Feature(u"psk:DocumentCollate", u"psk:Collated") + Orientation(u"psk:Portrait") + Snapshot(snapshot)), S_OK);
    EXPECT_EQ(Output().dmOrientation, DMORIENT_PORTRAIT);
    EXPECT_EQ(OutputMain().wPrintSizeScale, 55);

    // Others write it anew with a prefix of their own.
    EXPECT_EQ(
        Read(Orientation(u"psk:Portrait") + u"<psf:ParameterInit xmlns:p='" + PRIVATE_URI + u"' name='p:PageDevmodeSnapshot'><psf:Value>" +
             EncodeBase64(snapshot) + u"</psf:Value></psf:ParameterInit>" + Parameter(u"ns0000:PageScalingValue", u"60")),
        S_OK);
    EXPECT_EQ(Output().dmOrientation, DMORIENT_PORTRAIT);
    // A keyword wins over the snapshot here too: 60 instead of its 55.
    EXPECT_EQ(OutputMain().wPrintSizeScale, 60);
}

TEST_F(TicketReaderTest, SettingsWithoutKeywordComeBackByTheSnapshot) {
    const Bytes usual = m_Input;
    // These values are settings that the ticket's keywords don't cover, so only the snapshot can
    // bring them back.
    InputMain().dGutter = 0.5;
    InputMain().sMonoBrightness = 12;
    Input().dmOrientation = DMORIENT_LANDSCAPE;
    // An empty ticket runs the settings through the checks alone. Comparing with this output, and
    // not with the raw input, keeps corrections made on the way from looking like losses.
    ASSERT_EQ(Read(u""), S_FALSE);   // as the printer can do it
    Bytes settings = m_Output;

    const DocumentPtr pTicket = ParseSchema(u"");
    // The capabilities name the parameters that the ticket may have. The snapshot has to be among
    // them for the settings to be written into it.
    const DocumentPtr pCapabilities = ParseSchema(
        u"<psf:ParameterDef name='ns0000:PageDevmodeSnapshot'/><psf:ParameterDef name='psk:JobCopiesAllDocuments'/>", u"PrintCapabilities");
    EXPECT_EQ(IQzDM2PT(m_pPrinterData.get())
                  .ConvertDevModeToPrintTicket(static_cast<ULONG>(settings.size()), &In(settings), pTicket.Get(), pCapabilities.Get()),
              S_OK);
    // The input is set back, so what comes out can't have been taken from it. The next line makes
    // sure that the two do differ.
    m_Input = usual;
    ASSERT_NE(m_Input, settings);
    EXPECT_EQ(Read(pTicket), S_OK);
    EXPECT_EQ(m_Output, settings);
}

TEST_F(TicketReaderTest, BlocksMayLieElsewhereInSnapshots) {
    Bytes snapshot = m_Input;
    BYTE* const pArea = snapshot.data() + sizeof(DEVMODEW);
    const PrivateBlockChain chain(&In(snapshot));
    const DWORD cbMain = MainIn(snapshot).Header.dwSize;
    // Moves the main block behind the others and leaves the unused rest of the area alone. The
    // block sizes don't change, so the chain stays whole and only the order is new.
    std::rotate(pArea, pArea + cbMain, pArea + chain.GetUsedSize());
    // There must be another block to come first, or the rotation would have changed nothing.
    ASSERT_NE((*chain.begin())->wMainID, PD_ID_MAIN);
    EXPECT_EQ(Read(Snapshot(snapshot) + Parameter(u"ns0000:PageScalingValue", u"60")), S_OK);
    EXPECT_EQ(OutputMain().wPrintSizeScale, 60);
    // The order of the snapshot is kept in the output, so nobody may take the main block to be the
    // first one.
    EXPECT_EQ((*PrivateBlockChain(&Output()).begin())->wMainID, (*chain.begin())->wMainID);
}

TEST_F(TicketReaderTest, UnsoundSnapshotsAreIgnored) {
    const auto damage = [&](auto change) {
        Bytes snapshot = m_Input;
        // Landscape is the mark: if a damaged snapshot were used after all, the output would no
        // longer be upright.
        In(snapshot).dmOrientation = DMORIENT_LANDSCAPE;
        change(snapshot);
        return snapshot;
    };
    const struct {
        const char* szCase;
        Bytes snapshot;
    } cases[] = {
        {"empty", {}},
        {"cut", damage([](Bytes& bytes) { bytes.resize(bytes.size() - 1); })},
        {"other sizes of the same sum", damage([](Bytes& bytes) {
             // The sum of both sizes still equals the length of the data, so a check of the total
             // alone would let this one through.
             In(bytes).dmSize += 100;
             In(bytes).dmDriverExtra -= 100;
         })},
        {"smaller", damage([](Bytes& bytes) {
             // Here the sizes and the length agree with each other, but not with those of the
             // current driver.
             In(bytes).dmDriverExtra -= 100;
             bytes.resize(bytes.size() - 100);
         })},
        {"without signature", damage([](Bytes& bytes) { MainIn(bytes).Header.dwSignature = 1; })},
        {"short main block", damage([](Bytes& bytes) { MainIn(bytes).Header.dwSize = 100; })},
        {"block past the end", damage([](Bytes& bytes) {
             PD_HEADER* pLast = nullptr;
             // Walks to the last block, whose size is then so large that adding it to an offset
             // would wrap around in 32 bits.
             for (PD_HEADER* pBlock : PrivateBlockChain(&In(bytes))) pLast = pBlock;
             pLast->dwSize = 0xFFFFFFF0;
         })},
        {"of an old driver", damage([](Bytes& bytes) { MainIn(bytes).Header.wVersion = 300; })},
    };
    for (const auto& test : cases) {
        // An unusable snapshot is no error. The input becomes the base again, and the keywords
        // still count, as the two copies show.
        EXPECT_EQ(Read(Snapshot(test.snapshot) + Parameter(u"psk:JobCopiesAllDocuments", u"2")), S_OK) << test.szCase;
        EXPECT_EQ(Output().dmOrientation, DMORIENT_PORTRAIT) << test.szCase;
        EXPECT_EQ(Output().dmCopies, 2) << test.szCase;
    }
}

}   // namespace
