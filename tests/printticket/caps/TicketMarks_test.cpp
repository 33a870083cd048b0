/*
 * Checks which options of a print capabilities document are ruled out, and by what. A mark of
 * "None" means an option is still free, "PrintTicketSettings" that the ticket excludes it, and
 * "DeviceSettings" that the printer's setup does. The first tests pass a ticket through Apply,
 * which builds the capabilities and then adds the ticket's marks. The later ones change the setup,
 * call Build alone and read the marks that building leaves. Both kinds work on the fixture's
 * shared m_pPrinterData and m_Document, so changes to the printer data have to come before the
 * build that should reflect them.
 */
#include <gtest/gtest.h>
#include <algorithm>
#include "api/ModelIds.h"
#include "tests/printticket/caps/CapabilitiesTest.h"

namespace {

class TicketMarks : public CapabilitiesTest {
protected:
    // Builds first and then constrains with the same builder, so each ticket is judged against
    // freshly built capabilities. The HRESULT is that of the constraint step, which lets a test
    // expect a refusal.
    HRESULT Apply(const DocumentPtr& pTicket) {
        IQzPrintCapabilities builder;
        Build(builder);
        return builder.ApplyTicketConstraints(m_pPrinterData.get(), pTicket.Get(), m_Document.GetDocument());
    }
    // Takes the ticket as XML text and expects success. Tests of tickets that fail use the
    // overload above, which hands back the result.
    void Apply(const std::u16string& ticket) { EXPECT_EQ(Apply(ParseSchema(ticket)), S_OK); }
    // Returns the local names of the options that carry the given mark, in the order ListOptions
    // yields them and each followed by a space. Expected strings therefore end in a space and
    // depend on the order: two free options read "Off Rotate ". No match gives an empty string.
    std::string ListMarked(XmlName feature, const std::string& mark = "PrintTicketSettings") const {
        std::string names;
        for (const ElementPtr& pOption : ListOptions(feature))
            if (GetMark(pOption.Get()) == mark) names += Utf8FromUtf16(m_Document.GetNameAttribute(pOption.Get()).local) + " ";
        return names;
    }
    // Does nothing if the block is already in the DEVMODE, so it can be called again. ASSERT_TRUE
    // in a helper only leaves the helper, and the calling test carries on after a failure.
    void AddSecurityPackage() {
        if (FindBlock<PD_SECURITYPACKAGE>(m_pPrinterData->GetDevModeW())) return;
        PD_SECURITYPACKAGE package = {};
        package.Header = {PD_SIGNATURE, PD_ID_SECURITYPACKAGE, 0, PD_VERSION, 0, sizeof package};
        ASSERT_TRUE(m_pPrinterData->PutPrivateBlock(&package.Header, m_pPrinterData->GetDevModeW()));
    }
};

TEST_F(TicketMarks, SeveralPagesOnASheetAreSortedAndNotScaled) {
    Apply(u"");
    // The two lists are joined so that one comparison shows both to be empty: a ticket without
    // choices rules out nothing here.
    EXPECT_EQ(ListMarked(Psk(u"JobCollateAllDocuments")) + ListMarked(Psk(u"PageScaling")), "");
    Apply(
        u"<psf:Feature name='psk:JobNUpAllDocumentsContiguously'><psf:Option><psf:ScoredProperty name='psk:PagesPerSheet'>"
        u"<psf:Value xsi:type='xsd:integer'>4</psf:Value></psf:ScoredProperty></psf:Option></psf:Feature>");
    // With 4 pages per sheet, Uncollated is the option ruled out, so the job has to be collated.
    EXPECT_EQ(ListMarked(Psk(u"JobCollateAllDocuments")), "Uncollated ");
    EXPECT_EQ(GetMark(Psk(u"PageScaling"), Psk(u"None")), "None");
    EXPECT_EQ(GetMark(Psk(u"PageScaling"), Psk(u"Custom")), "PrintTicketSettings");
    // Only the last PagePoster option is looked at, and the ticket has to rule it out.
    EXPECT_EQ(GetMark(ListOptions(Psk(u"PagePoster")).back().Get()), "PrintTicketSettings");
}

TEST_F(TicketMarks, ExtraSheetsLeaveOnePageOnASheet) {
    // Counts the pages-per-sheet options that are still free. The options carry no distinct names
    // to compare here, so the test relies on the number.
    const auto countFree = [&] {
        return std::ranges::count_if(ListOptions(Psk(u"JobNUpAllDocumentsContiguously")),
                                     [&](const ElementPtr& pOption) { return GetMark(pOption.Get()) == "None"; });
    };
    Apply(Feature(u"psk:JobPrimaryCoverFront", u"psk:NoCover"));
    // The baseline: without a cover more than one choice is free, so the counts of 1 below come
    // from the cover and the inserted sheet.
    EXPECT_GT(countFree(), 1);
    Apply(Feature(u"psk:JobPrimaryCoverFront", u"psk:BlankCover"));
    EXPECT_EQ(countFree(), 1);
    Apply(Feature(u"ns0000:JobPageInsert", u"ns0000:BlankPageInsert") + Parameter(u"ns0000:JobPageInsertPageDescription", u"3"));
    EXPECT_EQ(countFree(), 1);
}

TEST_F(TicketMarks, ChoicesRuleOutOthers) {
    const XmlName collate = Psk(u"JobCollateAllDocuments"), duplex = Psk(u"JobDuplexAllDocumentsContiguously"),
                  staple = Psk(u"JobStapleAllDocuments"), punch = Psk(u"JobHolePunch"), insert = Priv(u"JobPageInsert"),
                  interleaving = Priv(u"JobTransparencyInterleaving");
    // These tickets are shared by several rows below. The poster spreads one page over 4 sheets,
    // and the last two combine a feature with a job parameter that belongs to it.
    const std::u16string poster = Feature(u"psk:PagePoster", u"psk:Poster",
                                          u"<psf:ScoredProperty name='psk:SheetsPerPage'><psf:Value>4</psf:Value></psf:ScoredProperty>"),
                         transparency = Feature(u"psk:PageMediaType", u"psk:Transparency"),
                         interleaved = transparency + Feature(u"ns0000:JobTransparencyInterleaving", u"ns0000:BlankInterleaving"),
                         bound = Feature(u"psk:JobBindAllDocuments", u"psk:BindLeft", u"",
                                         Feature(u"ns0000:JobBindAllDocumentsFeedingEdge", u"psk:BindLeft")) +
                                 Parameter(u"ns0000:JobBindAllDocumentsBaseOrientation", u"Portrait"),
                         inserted = Feature(u"ns0000:JobPageInsert", u"ns0000:BlankPageInsert") +
                                    Parameter(u"ns0000:JobPageInsertPageDescription", u"3");
    // Builds a custom media size. The Print Schema measures in microns, so 98000 by 148000 is 98
    // by 148 mm, and 216000 by 279000 is 216 by 279 mm, about the size of Letter.
    const auto freeSize = [](const WCHAR* szWidth, const WCHAR* szLength) {
        return Feature(u"psk:PageMediaSize", u"psk:CustomMediaSize",
                       Property(u"psk:MediaSizeWidth", szWidth) + Property(u"psk:MediaSizeHeight", szLength));
    };
    const std::u16string card = freeSize(u"98000", u"148000"), likeLetter = freeSize(u"216000", u"279000");
    // Each row gives a ticket, one feature to look at and the options that must stay free, in
    // document order. A one-sided ticket, for example, leaves "NoPageInsert BlankPageInsert
    // PrintFront " for inserted pages, while a two-sided one leaves PrintBack and PrintBoth as
    // well. An empty szFree means that no option is free, as for the job name when nothing is
    // stored.
    const struct {
        std::u16string ticket;
        XmlName feature;
        const char* szFree;
    } cases[] = {
        {Feature(u"psk:JobStapleAllDocuments", u"psk:StapleTopLeft"), collate, "Collated "},
        {poster, duplex, "OneSided "},
        {poster, Psk(u"JobBindAllDocuments"), "None BindLeft "},
        {Feature(u"psk:JobBindAllDocuments", u"psk:Booklet"), collate, "Collated "},
        {Feature(u"psk:JobDuplexAllDocumentsContiguously", u"psk:OneSided"), insert, "NoPageInsert BlankPageInsert PrintFront "},
        {Feature(u"psk:JobDuplexAllDocumentsContiguously", u"psk:TwoSidedLongEdge"), insert,
         "NoPageInsert BlankPageInsert PrintFront PrintBack PrintBoth "},
        {Feature(u"psk:JobPrimaryCoverFront", u"psk:BlankCover"), interleaving, "NoInterleaving "},
        {inserted, interleaving, "NoInterleaving "},
        {interleaved, Psk(u"JobPrimaryCoverFront"), "NoCover "},
        {interleaved, insert, "NoPageInsert "},
        {transparency, staple, "None "},
        {transparency, punch, "None "},
        {transparency, duplex, "OneSided "},
        {transparency, interleaving, "NoInterleaving BlankInterleaving PrintBacking "},
        {Feature(u"psk:PageMediaType", u"psk:Plain"), interleaving, "NoInterleaving "},
        {Feature(u"psk:PageMediaSize", u"psk:NorthAmericaNumber10Envelope"), duplex, "OneSided "},
        {card, staple, "None "},
        {card, punch, "None "},
        {likeLetter, staple, "None StapleTopLeft StapleTopRight StapleDualLeft "},
        {likeLetter, punch, "LeftEdge None RightEdge TopEdge BottomEdge On "},
        {Feature(u"ns0000:JobStorage", u"psk:None"), Priv(u"JobJobName"), ""},
        {Feature(u"ns0000:JobStorage", u"ns0000:QuickCopy"), Priv(u"JobJobName"), "ApplicationDefined CustomJobName "},
        {Feature(u"ns0000:JobSeparation", u"ns0000:Offset"), staple, "None "},
        {Feature(u"psk:PageOutputBin", u"ns0000:DestInnerTray"), staple, "None "},
        {Feature(u"psk:PageOutputBin", u"ns0000:DestInnerTray"), punch, "None "},
        {Feature(u"psk:PageOutputBin", u"ns0000:DestMainMultiFinisherFD"), punch, "LeftEdge None RightEdge TopEdge BottomEdge On "},
        {Feature(u"psk:PageOutputBin", u"ns0000:DestInnerTray"), Priv(u"JobSeparation"), "Off Rotate "},
        {Feature(u"psk:PageOutputBin", u"ns0000:DestMainMultiFinisherFD"), Priv(u"JobSeparation"), "Off Offset "},
        {Feature(u"psk:PageOutputColor", u"psk:Color"), Priv(u"JobEdgeSmoothing"), "On "},
        {Feature(u"psk:PageOutputColor", u"psk:Monochrome"), Priv(u"JobColorCorrection"), "None "},
        {bound, Psk(u"PageOrientation"), "Landscape Portrait "},
        {Feature(u"psk:JobBindAllDocuments", u"psk:None", u"", Feature(u"ns0000:JobBindAllDocumentsFeedingEdge", u"psk:BindRight")) +
             Parameter(u"ns0000:JobBindAllDocumentsBaseOrientation", u"Portrait"),
         staple, "None StapleTopRight StapleDualRight StapleBottomRight "},
    };
    // Rows don't build on one another, because Apply rebuilds for each. The small card leaves only
    // "None " for stapling, yet the Letter-like size two rows later has four stapling choices
    // again.
    for (const auto& [ticket, feature, szFree] : cases) {
        Apply(ticket);
        EXPECT_EQ(ListMarked(feature, "None"), szFree) << Utf8FromUtf16(ticket + feature.szLocal);
    }
}

TEST_F(TicketMarks, SourcesRuleOutPapersThatTheyDontFeed) {
    const CPrinterData& printerData = *m_pPrinterData;
    // The stored size is 1000 by 2100 tenths of a millimetre, that is 100 by 210 mm. It is looked
    // up below as CustomPaper000.
    StorePapers({{"Leaflet", 1000, 2100, PAPERUNIT_TENTH_MM, 0}});
    auto* pCassette = const_cast<CPrinterData&>(printerData).GetModelRecord(MD_KIND_PAPERSOURCE, 1);
    auto& cassette = *reinterpret_cast<MD_PAPERSOURCE*>(pCassette);
    // A mask with one bit per paper size record: 0b10 sets bit 1 alone, so this source feeds
    // record 1 but not record 0. The checks of paper(0) and paper(1) follow from that.
    cassette.MediaSize = 0b10;
    cassette.MediaType = 0b1;
    // With both cleared the source takes no custom sizes, which is why CustomPaper000 must end up
    // marked.
    cassette.CustomPaper = cassette.CustomEnvelope = 0;
    // Leaves only one-sided printing from this source, so both two-sided options are expected to
    // be marked.
    cassette.Duplex = 0;
    const XmlName source = GetInputBinKeyword(cassette.ValueID, nullptr);
    // The ticket is text and needs a prefixed name, while the keyword carries a namespace URI. The
    // prefix is chosen from that URI, as a source may have either a standard or a private name.
    const std::u16string name = (std::u16string_view(source.szUri) == PSK_URI ? u"psk:" : u"ns0000:") + std::u16string(source.szLocal);
    Apply(Feature(u"psk:PageInputBin", name));
    // Maps a paper record's index to the mark of its option, by way of the record's ValueID.
    const auto paper = [&](WORD i) {
        const auto* pPaper = reinterpret_cast<MD_PAPERSIZE*>(m_pPrinterData->GetModelRecord(MD_KIND_PAPERSIZE, i));
        return GetMark(Psk(u"PageMediaSize"), GetMediaSizeKeyword(pPaper->ValueID, 0x0409));
    };
    EXPECT_EQ(paper(0), "PrintTicketSettings");
    EXPECT_EQ(paper(1), "None");
    EXPECT_EQ(GetMark(Psk(u"PageMediaSize"), Priv(u"CustomPaper000")), "PrintTicketSettings");
    EXPECT_EQ(ListMarked(Psk(u"JobDuplexAllDocumentsContiguously")), "TwoSidedLongEdge TwoSidedShortEdge ");
    EXPECT_NE(ListMarked(Psk(u"PageMediaType")), "");
}

TEST_F(TicketMarks, NothingButMarksIsChanged) {
    // Both copies are taken before Apply. The ticket's landscape and save choices may show up as
    // marks, but must not reach the DEVMODE or the printer setup.
    const std::vector<BYTE> settings = CopyDevMode(m_pPrinterData->GetDevModeW());
    const PRINTER_SETUP setup = *m_pPrinterData->GetPrinterSetup();
    Apply(Feature(u"ns0000:JobSaveAndPrint", u"ns0000:Save") + Feature(u"psk:PageOrientation", u"psk:Landscape"));
    EXPECT_EQ(CopyDevMode(m_pPrinterData->GetDevModeW()), settings);
    EXPECT_EQ(std::memcmp(m_pPrinterData->GetPrinterSetup(), &setup, sizeof setup), 0);
}

TEST_F(TicketMarks, TicketsThatCantBeReadMarkNothing) {
    Build();
    // Apply builds again before it looks at the ticket, so equal content below also requires that
    // two builds of the same printer data agree.
    const std::string before = GetContent(m_Document.GetDocument());
    EXPECT_EQ(Apply(ParseDocument(u"<Other/>")), E_INVALIDARG);
    EXPECT_EQ(GetContent(m_Document.GetDocument()), before);
    // A null document counts as no ticket: it succeeds and adds no marks, whereas a document with
    // the wrong root element is refused.
    EXPECT_EQ(Apply(DocumentPtr()), S_OK);
    EXPECT_EQ(GetContent(m_Document.GetDocument()), before);
}

// ---- as the printer is set up ---------------------------------------------------------------------------------------------
using SettingsMarks = TicketMarks;

TEST_F(SettingsMarks, AccountsAndLoginsAreChosenForThePrinter) {
    PRINTER_SETUP& setup = *m_pPrinterData->GetPrinterSetup();
    setup.JobFlags.bJobAccounting = 1;
    setup.bFixedAccountCode = 1;
    Build();
    EXPECT_EQ(ListMarked(Priv(u"JobAccounting"), "None"), "UseSpecificID ");
    EXPECT_EQ(ListMarked(Priv(u"JobUserLogin"), "None"), "Off ");
    // bFixedAccountCode stays set, yet only Off may remain: the fixed code matters only while
    // accounting is on.
    setup.JobFlags.bJobAccounting = 0;
    setup.bUserLogin = setup.bAskLogin = 1;
    setup.bLoginList = 0;
    Build();
    EXPECT_EQ(ListMarked(Priv(u"JobAccounting"), "None"), "Off ");
    EXPECT_EQ(ListMarked(Priv(u"JobUserLogin"), "None"), "PromptOnly ");
}

TEST_F(SettingsMarks, JobsAreStoredWhereThereIsRoom) {
    PRINTER_SETUP& setup = *m_pPrinterData->GetPrinterSetup();
    // All the places where jobs could be stored have to go, the three in the setup as well as the
    // built-in disk in the model data. In the check below, the first "None" is the mark and the
    // second is the name of the only free option.
    setup.DeviceFlags.bHardDisk = setup.DeviceFlags.bSSD = setup.DeviceFlags.bRamDisk = 0;
    m_pPrinterData->GetModelHeader()->Flags1.BuiltInHardDisk = 0;
    Build();
    EXPECT_EQ(ListMarked(Priv(u"JobStorage"), "None"), "None ");
    setup.DeviceFlags.bHardDisk = 1;
    Build();
    // A hard disk alone is enough to lift the device's marks from every storage option.
    EXPECT_EQ(ListMarked(Priv(u"JobStorage"), "DeviceSettings"), "");
    const ElementPtr pCollate = m_Document.FindFeature(nullptr, Psk(u"JobCollateAllDocuments"));
    EXPECT_EQ(m_Document.GetValueText(m_Document.FindProperty(pCollate.Get(), Priv(u"DeviceSupport")).Get()), u"True");
}

TEST_F(SettingsMarks, RestrictedPrintersOfferNoColour) {
    m_pPrinterData->GetPrinterSetup()->JobFlags.bColorRestricted = 1;
    Build();
    // Colour correction has to follow the restriction too, leaving only its None option free.
    EXPECT_EQ(ListMarked(Psk(u"PageOutputColor"), "None"), "Monochrome ");
    EXPECT_EQ(ListMarked(Priv(u"JobColorCorrection"), "None"), "None ");
}

TEST_F(SettingsMarks, LockedFeaturesStayAsThePrintersDefaultHasThem) {
    DEVMODEW* const pUsual = m_pPrinterData->GetDevModeW();
    // DMDUP_HORIZONTAL is flipping on the short edge. It differs from plain one-sided printing, so
    // the duplex check shows that the lock keeps the printer's default and not a fixed value.
    pUsual->dmDuplex = DMDUP_HORIZONTAL;
    m_pPrinterData->DevModeChanged();
    // Level 8 of SetPrinter stores the printer's global default DEVMODE, which is what the locked
    // duplex setting is compared with.
    PRINTER_INFO_8W info = {pUsual};
    ASSERT_TRUE(SetPrinterW(m_pPrinterData->GetOwnHandle(), 8, reinterpret_cast<BYTE*>(&info), 0));
    Use(COLOUR);
    // The setup is fetched after Use(COLOUR), so that the locks are set on the printer data that
    // Build then reads.
    PRINTER_SETUP_JobFlags& locks = m_pPrinterData->GetPrinterSetup()->JobFlags;
    locks.bLockDuplex = locks.bLockNup = locks.bLockTonerlite = locks.bLockWatermark = locks.bLockJobTab = 1;
    Build();
    EXPECT_EQ(ListMarked(Psk(u"JobDuplexAllDocumentsContiguously"), "None"), "TwoSidedShortEdge ");
    EXPECT_EQ(ListMarked(Priv(u"JobTonerlite"), "None"), "Off ");
    EXPECT_EQ(ListMarked(Psk(u"PageWatermark"), "None"), "None ");
    EXPECT_EQ(ListMarked(Priv(u"JobStorage"), "None"), "None ");
    // A booklet needs two-sided sheets with several pages on them, so it can't be offered while
    // those features are locked.
    EXPECT_EQ(ListMarked(Psk(u"JobBindAllDocuments"), "None").find("Booklet"), std::string::npos);
    const ElementPtr pSheets = m_Document.FindFeature(nullptr, Psk(u"JobNUpAllDocumentsContiguously"));
    // One page per sheet stays free, while 2 and 4 must be marked as ruled out by the device.
    for (const WORD wPages : {1, 2, 4})
        EXPECT_EQ(GetMark(m_Document.FindOptionByScoredPropertyValue(pSheets.Get(), Psk(u"PagesPerSheet"), wPages).Get()),
                  wPages == 1 ? "None" : "DeviceSettings");
}

TEST_F(SettingsMarks, LockedSecurityLeavesBasicSettings) {
    constexpr struct {
        XmlName feature;
        const char* szFree;
    } CASES[] = {{Psk(u"PageWatermark"), "None "},
                 {Priv(u"JobTonerlite"), "Off "},
                 {Priv(u"JobEdgeSmoothing"), "Off "},
                 {Psk(u"PageColorManagement"), "None "},
                 {Priv(u"JobColorAdjustment"), "None Monochrome "}};
    AddSecurityPackage();
    Build();
    // The security package is present but not locked yet, and none of the features may be
    // restricted. The lock bit set afterwards is thus the only difference between the two builds.
    for (const auto& [feature, szFree] : CASES) EXPECT_EQ(ListMarked(feature, "DeviceSettings"), "");
    EXPECT_NE(ListMarked(Priv(u"JobColorCorrection"), "None").find("ICM"), std::string::npos);
    m_pPrinterData->GetPrinterSetup()->JobFlags.bLockSecurity = 1;
    Build();
    for (const auto& [feature, szFree] : CASES) EXPECT_EQ(ListMarked(feature, "None"), szFree) << Utf8FromUtf16(feature.szLocal);
    EXPECT_EQ(ListMarked(Priv(u"JobColorCorrection"), "None").find("ICM"), std::string::npos);
}

// Runs the same fixture for a printer that is said not to print posters and watermarks.
class MarksWithoutWatermarks : public SettingsMarks {
    bool PrintsPostersAndWatermarks() const override { return false; }
};

TEST_F(MarksWithoutWatermarks, LockedSecurityRefusesTheirWords) {
    AddSecurityPackage();
    m_pPrinterData->GetPrinterSetup()->JobFlags.bLockSecurity = 1;
    Build();
    // Not even the watermark's None option is listed as free here, unlike in the test before,
    // while toner saving is still held at Off.
    EXPECT_EQ(ListMarked(Psk(u"PageWatermark"), "None"), "");
    EXPECT_EQ(ListMarked(Priv(u"JobTonerlite"), "None"), "Off ");
}

TEST_F(SettingsMarks, FinishingNeedsItsDevices) {
    // One bit for each device, combined in dwInstalledOptions: a finisher with a punch unit is
    // 0b110, or 6, which is also the number the trace prints.
    constexpr DWORD FINISHER = 0b10, PUNCH_UNIT = 0b100, FOLDER = 0b1000;
    // The VPDL rows add one device at a time, and each frees one more kind of finishing. The last
    // row has all the devices but another language: folding stays, while stapling, punching,
    // covers and inserted pages go. bCovers stands for both covers and inserts.
    constexpr struct {
        DWORD dwInstalled;
        BYTE bPdlID;
        bool bStaples, bPunches, bFolds, bCovers;
    } CASES[] = {
        {0, PDL_VPDL, false, false, false, true},
        {FINISHER, PDL_VPDL, true, false, false, true},
        {FINISHER | PUNCH_UNIT, PDL_VPDL, true, true, false, true},
        {FINISHER | PUNCH_UNIT | FOLDER, PDL_VPDL, true, true, true, true},
        {FINISHER | PUNCH_UNIT | FOLDER, PDL_PDF, false, false, true, false},
    };
    for (const auto& [dwInstalled, bPdlID, bStaples, bPunches, bFolds, bCovers] : CASES) {
        // bPdlID is a BYTE, which a stream would print as a character, so it is widened to appear
        // as a number.
        SCOPED_TRACE(testing::Message() << dwInstalled << ", language " << DWORD{bPdlID});
        m_pPrinterData->GetPrinterSetup()->dwInstalledOptions = dwInstalled;
        m_pPrinterData->GetPrinterSetup()->bPdlID = bPdlID;
        Build();
        const auto isOffered = [&](XmlName feature, XmlName option) { return GetMark(feature, option) == "None"; };
        EXPECT_EQ(isOffered(Psk(u"JobStapleAllDocuments"), Psk(u"StapleTopLeft")), bStaples);
        EXPECT_EQ(isOffered(Psk(u"JobHolePunch"), Psk(u"LeftEdge")), bPunches);
        EXPECT_EQ(isOffered(Priv(u"JobFold"), Priv(u"BiFold")), bFolds);
        EXPECT_EQ(isOffered(Psk(u"JobPrimaryCoverFront"), Psk(u"BlankCover")), bCovers);
        EXPECT_EQ(isOffered(Priv(u"JobPageInsert"), Priv(u"BlankPageInsert")), bCovers);
    }
}

}   // namespace
