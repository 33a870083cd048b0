/*
 * Checks how paper size, media type and paper source of a ticket become the public IDs in DEVMODEW
 * and the matching record indexes in the private main block. Papers are looked for by name, by
 * their measures and among the stored custom papers; where the model allows it, a size that fits
 * none becomes a free one. The tests prepare stored values and model records before they call
 * Read, because the outcome depends on what the printer has. ID and index are often checked
 * together, since they have to name the same paper or source. Many cases run in both element
 * orders, or with and without a snapshot, and must end alike.
 */
#include "api/ModelIds.h"
#include "tests/printticket/pt2dm/ReaderTest.h"

namespace {

// Same number as DMPAPER_A5 of Windows.
constexpr SHORT PAPER_A5 = 11;

class MediaReaderTest : public ReaderTest {
protected:
    // Leads from an index back to the paper's ID, so that a test can compare the private index
    // with the public field. An index without a record gives 0. The cast relies on the index
    // belonging to MD_KIND_PAPERSIZE, whose records are MD_PAPERSIZE.
    WORD PaperAt(WORD wIndex) {
        const MD_RECORD* pRecord = m_pPrinterData->GetModelRecord(MD_KIND_PAPERSIZE, wIndex);
        return pRecord ? reinterpret_cast<const MD_PAPERSIZE*>(pRecord)->ValueID : 0;
    }
    // Stores papers of one and the same size, 200 by 250 mm. They differ only in their names, so a
    // test that tells them apart shows that the number in the option name was used.
    static void StoreCustomPapers(DWORD dwCount) {
        std::vector<CUSTOM_PAPER_ENTRY> papers(dwCount, CUSTOM_PAPER_ENTRY{"", 2000, 2500, PAPERUNIT_TENTH_MM, 0});
        // One letter per paper, from a onwards, which gives distinct letters for up to 26 papers.
        for (DWORD i = 0; i < dwCount; ++i) papers[i].szName[0] = static_cast<char>('a' + i);
        const BYTE* pPapers = reinterpret_cast<const BYTE*>(papers.data());
        WriteValue("ZqCPSData", {pPapers, pPapers + papers.size() * sizeof papers[0]});
        // The count is stored as four bytes with the lowest first. Only that one is filled, so the
        // helper works for up to 255 papers.
        WriteValue("ZqCPSCount", {static_cast<BYTE>(dwCount), 0, 0, 0});
    }
    // Ticket measures are micrometres: 210000 is 210 mm and ends up as 2100 tenths in DEVMODEW.
    static std::u16string Size(const std::u16string& width, const std::u16string& length) {
        return Property(u"psk:MediaSizeWidth", width) + Property(u"psk:MediaSizeHeight", length);
    }
};

TEST_F(MediaReaderTest, PapersOfTheModel) {
    const struct {
        const WCHAR* szOption;
        SHORT nPaperID;
        WORD wPaper;
    } cases[] = {
        {u"psk:ISOA3", PAPER_A3, PAPER_A3},
        {u"psk:NorthAmericaLegal", PAPER_LEGAL, PAPER_LEGAL},
        {u"psk:ISOSRA3", PAPER_SRA3, PAPER_SRA3},
        {u"ns0000:ISOSRA3", PAPER_SRA3, PAPER_SRA3},
        {u"psk:NoSuchPaper", PAPER_A5, PAPER_A5},   // the user's own stays
        {u"ns0000:CustomPaper000", PAPER_A5, PAPER_A5},
    };
    EXPECT_EQ(Read(Feature(u"psk:PageMediaSize", u"psk:ISOA5")), S_OK);
    // A5 becomes the input by way of a Read, so its ID and its indexes fit together. Rows that
    // expect A5 then show that an unknown name changes nothing.
    m_Input = m_Output;
    for (const auto& test : cases) {
        EXPECT_EQ(Read(Feature(u"psk:PageMediaSize", test.szOption)), S_OK);
        EXPECT_EQ(Output().dmPaperSize, test.nPaperID) << Utf8FromUtf16(test.szOption);
        EXPECT_EQ(PaperAt(OutputMain().wPaperSizeIndex), test.wPaper) << Utf8FromUtf16(test.szOption);
        // Without a print size of its own the page is printed on the paper itself, so both indexes
        // move together.
        EXPECT_EQ(OutputMain().wPrintSizeIndex, OutputMain().wPaperSizeIndex);
    }
}

TEST_F(MediaReaderTest, PapersAreKnownByTheirSize) {
    EXPECT_EQ(Read(Feature(u"psk:PageMediaSize", u"psk:ISOA5")), S_OK);
    m_Input = m_Output;
    // Small deviations are accepted: 209.9 by 297.039 mm is still A4. A sheet given the other way
    // round is found too. If one of the two measures is no number, the A5 of the input stays.
    const struct {
        const WCHAR *szWidth, *szLength;
        SHORT nPaperID;
    } cases[] = {{u"210000", u"297000", PAPER_A4},     {u"209900", u"297039", PAPER_A4}, {u"297000", u"210000", PAPER_A4},
                 {u"215900", u"279400", PAPER_LETTER}, {u"297000", u"420000", PAPER_A3}, {u"nonsense", u"297000", PAPER_A5}};
    for (const auto& test : cases)
        for (const WCHAR* szName : {u"", u"o:Paper", u"psk:NoSuchPaper"}) {
            EXPECT_EQ(Read(Feature(u"psk:PageMediaSize", szName, Size(test.szWidth, test.szLength))), S_OK);
            EXPECT_EQ(Output().dmPaperSize, test.nPaperID) << Utf8FromUtf16(test.szWidth);
            EXPECT_EQ(PaperAt(OutputMain().wPaperSizeIndex), test.nPaperID) << Utf8FromUtf16(test.szWidth);
        }
}

// Labels, above all. The measures alone tell them.
TEST_F(MediaReaderTest, PrintersThatTakeFreeSizesAreAskedForThemWithoutAName) {
    // The one stored paper measures 200 by 250 mm, which is what the rows with PAPER_STORED_CUSTOM
    // rely on.
    StoreCustomPapers(1);
    // The sizes lie around the ends of what is accepted: 98 mm of width is taken and 97.9 is not,
    // 450 mm of length is taken and 450.1 is not. Sizes that aren't taken leave Letter, the paper
    // of the input. A stored paper goes before a free size and is found either way round.
    const struct {
        const WCHAR *szWidth, *szLength;
        SHORT nPaperID;
    } cases[] = {
        {u"158750", u"211667", PAPER_CUSTOM},        {u"212000", u"297000", PAPER_CUSTOM}, {u"98000", u"148000", PAPER_CUSTOM},
        {u"320000", u"440000", PAPER_CUSTOM},        {u"300000", u"450000", PAPER_CUSTOM}, {u"97900", u"211667", PAPER_LETTER},
        {u"158750", u"450100", PAPER_LETTER},        {u"158750", u"0", PAPER_LETTER},      {u"200000", u"250000", PAPER_STORED_CUSTOM},
        {u"250000", u"200000", PAPER_STORED_CUSTOM}, {u"420000", u"250000", PAPER_CUSTOM}};
    for (const bool bTakesAny : {true, false}) {
        m_pPrinterData->GetModelHeader()->Flags1.Custom_Paper_Size_Support = bTakesAny;
        for (const auto& test : cases) {
            const std::u16string size = Size(test.szWidth, test.szLength);
            EXPECT_EQ(Read(Feature(u"psk:PageMediaSize", u"", size)), S_OK);
            // Without the model flag none of the rows is taken, not even the one that fits the
            // stored paper.
            EXPECT_EQ(Output().dmPaperSize, bTakesAny ? test.nPaperID : SHORT{PAPER_LETTER}) << Utf8FromUtf16(size);
            // A free size is kept with its narrow side as width: 420 by 250 mm has to give a width
            // of 2500 tenths. The division drops the rest, so 158750 becomes 1587.
            const int nNarrow = std::min(std::stoi(Utf8FromUtf16(test.szWidth)), std::stoi(Utf8FromUtf16(test.szLength)));
            if (Output().dmPaperSize == PAPER_CUSTOM) { EXPECT_EQ(Output().dmPaperWidth, nNarrow / 100); }
            // As soon as the ticket gives a name, even an unknown one, the same measures no longer
            // lead to a free or stored size.
            for (const WCHAR* szName : {u"o:Paper", u"psk:NoSuchPaper"}) {
                EXPECT_EQ(Read(Feature(u"psk:PageMediaSize", szName, size)), S_OK);
                EXPECT_EQ(Output().dmPaperSize, PAPER_LETTER) << Utf8FromUtf16(size);
            }
        }
    }
}

TEST_F(MediaReaderTest, ACustomPaperGivesWayToMeasuresButNotToAName) {
    // The user's own paper is a free size of 200 by 300 mm.
    In(m_Input).dmPaperSize = PAPER_CUSTOM;
    In(m_Input).dmPaperWidth = 2000;
    In(m_Input).dmPaperLength = 3000;
    // Both tickets carry the measures of A4. Without a name they replace the custom paper; with
    // the name psk:ISOA4 the custom paper stays.
    for (const auto& [szName, nPaperID] : {std::pair<const WCHAR*, SHORT>(u"", PAPER_A4), {u"psk:ISOA4", PAPER_CUSTOM}}) {
        EXPECT_EQ(Read(Feature(u"psk:PageMediaSize", szName, Size(u"210000", u"297000"))), S_OK);
        EXPECT_EQ(Output().dmPaperSize, nPaperID);
    }
}

TEST_F(MediaReaderTest, StoredPapersAreFoundWhereverTheyStand) {
    // The second paper is given in thousandths of an inch: 3937 by 8268 is about 100 by 210 mm. A
    // search has to convert units before it compares, or it would miss this one.
    const CUSTOM_PAPER_ENTRY papers[] = {{"Label", 500, 900, PAPERUNIT_TENTH_MM, 0}, {"Leaflet", 3937, 8268, PAPERUNIT_MILLI_INCH, 0}};
    const BYTE* pPapers = reinterpret_cast<const BYTE*>(papers);
    WriteValue("ZqCPSData", {pPapers, pPapers + sizeof papers});
    WriteValue("ZqCPSCount", {2, 0, 0, 0});
    // The number in the name is only a hint, the measures decide. CustomPaper000 with 100 by 210
    // mm leads to the second entry, because that is where this size stands now. CustomPaper001
    // exists, but 120 by 235 mm fits no entry, so the size itself is kept as a free one.
    const struct {
        const WCHAR *szOption, *szWidth, *szLength;
        SHORT nPaperID;
    } cases[] = {{u"CustomPaper000", u"50000", u"90000", PAPER_STORED_CUSTOM},         // there it is
                 {u"CustomPaper000", u"100000", u"210000", PAPER_STORED_CUSTOM + 1},   // moved
                 {u"CustomPaper005", u"100000", u"210000", PAPER_STORED_CUSTOM + 1},
                 {u"CustomPaper001", u"120000", u"235000", PAPER_CUSTOM},   // deleted
                 {u"CustomPaper009", u"120000", u"235000", PAPER_CUSTOM}};
    // The snapshot has the second stored paper selected already. The ticket's paper has to win
    // over it just as it does over the plain input.
    Bytes snapshot = m_Input;
    In(snapshot).dmPaperSize = PAPER_STORED_CUSTOM + 1;
    for (const std::u16string& base : {std::u16string(), Snapshot(snapshot)})
        for (const auto& test : cases) {
            EXPECT_EQ(
                Read(base + Feature(u"psk:PageMediaSize", std::u16string(u"ns0000:") + test.szOption, Size(test.szWidth, test.szLength))),
                S_OK);
            EXPECT_EQ(Output().dmPaperSize, test.nPaperID) << Utf8FromUtf16(test.szOption) << Utf8FromUtf16(test.szWidth);
            // Only a free size carries its measures along: 120000 and 235000 micrometres become
            // 1200 and 2350 tenths.
            if (test.nPaperID != PAPER_CUSTOM) continue;
            EXPECT_EQ(Output().dmPaperWidth, 1200);
            EXPECT_EQ(OutputMain().dwCustomLength, 2350u);
        }
}

TEST_F(MediaReaderTest, FreeSizes) {
    // The measures can also be references to parameters that stand elsewhere in the ticket, before
    // or after the feature.
    const std::u16string byName =
        u"<psf:ScoredProperty name='psk:MediaSizeWidth'><psf:ParameterRef name='psk:PageMediaSizeMediaSizeWidth'/>"
        u"</psf:ScoredProperty><psf:ScoredProperty name='psk:MediaSizeHeight'>"
        u"<psf:ParameterRef name='psk:PageMediaSizeMediaSizeHeight'/></psf:ScoredProperty>";
    const std::u16string parameters =
        Parameter(u"psk:PageMediaSizeMediaSizeWidth", u"200000") + Parameter(u"psk:PageMediaSizeMediaSizeHeight", u"250050");
    const std::u16string own = Feature(u"psk:PageMediaSize", u"psk:CustomMediaSize", Size(u"200000", u"250050")),
                         others =
                             Parameter(u"psk:PageMediaSizeMediaSizeWidth", u"150000") +
                             Parameter(u"psk:PageMediaSizeMediaSizeHeight", u"180000");   // of the ticket that a program merged it into
    // In each of these tickets the paper has to be 200 by 250 mm. Measures within the feature go
    // before the loose parameters, wherever those stand, and references are resolved in both
    // orders. 250050 micrometres are 2500 tenths, the rest is dropped.
    for (const std::u16string& content :
         {own, own + others, Snapshot(m_Input) + others + own, Feature(u"psk:PageMediaSize", u"psk:CustomMediaSize", byName) + parameters,
          parameters + Feature(u"psk:PageMediaSize", u"psk:CustomMediaSize", byName)}) {
        // The new numbers are tenths of a millimetre. If the unit of the input stayed, 2000 would
        // be read as two inches.
        InputMain().CustomUnit.nUnit = PAPERUNIT_MILLI_INCH;
        EXPECT_EQ(Read(content), S_OK);
        EXPECT_EQ(Output().dmPaperSize, PAPER_CUSTOM);
        EXPECT_EQ(Output().dmPaperWidth, 2000);
        EXPECT_EQ(Output().dmPaperLength, 2500);
        EXPECT_EQ(OutputMain().dwCustomWidth, 2000u);
        EXPECT_EQ(OutputMain().CustomUnit.nUnit, DWORD{PAPERUNIT_TENTH_MM});
    }
    // Useless measures must not leave a paper without extent, so both the public width and the
    // private length have to stay above zero.
    for (const WCHAR* szNonsense : {u"0", u"99", u"-5", u"nan", u"1e300", u"wide"}) {
        EXPECT_EQ(Read(Feature(u"psk:PageMediaSize", u"psk:CustomMediaSize", Size(szNonsense, szNonsense))), S_OK);
        EXPECT_GT(Output().dmPaperWidth, 0) << Utf8FromUtf16(szNonsense);
        EXPECT_GT(OutputMain().dwCustomLength, 0u) << Utf8FromUtf16(szNonsense);
    }
    EXPECT_EQ(Read(parameters), S_OK);   // of no use for a standard paper
    EXPECT_NE(OutputMain().dwCustomWidth, 2000u);
}

TEST_F(MediaReaderTest, StoredCustomPapers) {
    StoreCustomPapers(11);
    // Stored papers are counted on after those of the model, so the first of them has the index
    // dwPapers.
    const DWORD dwPapers = m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE);
    // The number in the name is hexadecimal: 00A is 10, the last of the eleven. They are all of
    // one size, so here the number decides.
    EXPECT_EQ(Read(Feature(u"psk:PageMediaSize", u"ns0000:CustomPaper00A", Size(u"200000", u"250000"))), S_OK);
    EXPECT_EQ(Output().dmPaperSize, PAPER_STORED_CUSTOM + 10);
    EXPECT_EQ(OutputMain().wPaperSizeIndex, dwPapers + 10);
    EXPECT_EQ(OutputMain().wCustomPaperIndex, 10);
    // 00B would be the twelfth paper, which isn't there, so the paper of the input stays.
    EXPECT_EQ(Read(Feature(u"psk:PageMediaSize", u"ns0000:CustomPaper00B")), S_OK);
    EXPECT_EQ(Output().dmPaperSize, Input().dmPaperSize);

    // From here on the user's own paper is a stored one. Another stored paper may replace it, a
    // standard paper may not.
    Input().dmPaperSize = PAPER_STORED_CUSTOM + 1;
    EXPECT_EQ(Read(Feature(u"psk:PageMediaSize", u"ns0000:CustomPaper003")), S_OK);
    EXPECT_EQ(Output().dmPaperSize, PAPER_STORED_CUSTOM + 3);
    EXPECT_EQ(Read(Feature(u"psk:PageMediaSize", u"psk:ISOA4")), S_OK);   // no ticket takes a custom paper back
    EXPECT_EQ(Output().dmPaperSize, PAPER_STORED_CUSTOM + 1);
    EXPECT_EQ(OutputMain().wPrintSizeIndex, dwPapers + 1);   // nor is it printed on a standard paper
}

TEST_F(MediaReaderTest, TheFormerPapersSizeGoes) {
    StoreCustomPapers(1);
    // These are the measures of Letter in tenths of a millimetre. They would override dmPaperSize
    // if they were left standing beside the new paper.
    Input().dmPaperWidth = 2159;
    Input().dmPaperLength = 2794;
    for (const WCHAR* szOption : {u"psk:ISOA3", u"ns0000:CustomPaper000"}) {
        EXPECT_EQ(Read(Feature(u"psk:PageMediaSize", szOption)), S_OK);
        EXPECT_EQ(Output().dmPaperWidth, 0);
        EXPECT_EQ(Output().dmPaperLength, 0);
    }
}

TEST_F(MediaReaderTest, PapersThatThePrinterCannotTake) {
    // Has to come before the Read, since the papers on offer depend on the model. This one can't
    // take A3, so Letter stays.
    Use(MONO);
    EXPECT_EQ(Read(Feature(u"psk:PageMediaSize", u"psk:ISOA3")), S_OK);
    EXPECT_EQ(PaperAt(OutputMain().wPaperSizeIndex), PAPER_LETTER);
}

// Models that can't have both print from the source that was chosen.
TEST_F(MediaReaderTest, MediaTypeAndSource) {
    const std::u16string thick = Feature(u"psk:PageMediaType", u"ns0000:Thick"), cassette = Feature(u"psk:PageInputBin", u"psk:Cassette"),
                         anySource = Feature(u"psk:PageInputBin", u"psk:AutoSelect");
    for (const bool bBoth : {true, false}) {
        // With this flag the model can combine a media type with a chosen source, so both are
        // kept. Without it the cassette wins and the type goes back to MEDIA_AUTO, in whichever
        // order the two stand.
        m_pPrinterData->GetModelHeader()->Flags5.Driver_Priority_Mode = bBoth;
        for (const std::u16string& content : {thick + cassette, cassette + thick}) {
            EXPECT_EQ(Read(content), S_OK);
            EXPECT_EQ(Output().dmMediaType, bBoth ? 288u : DWORD{MEDIA_AUTO});
            EXPECT_EQ(Output().dmDefaultSource, SOURCE_CASSETTE1);
            EXPECT_EQ(OutputMain().wPaperSourceIndex, 1);
        }
        // An automatic source is no conflict, so the type is kept with and without the flag.
        for (const std::u16string& content : {thick + anySource, anySource + thick}) {
            EXPECT_EQ(Read(content), S_OK);
            EXPECT_EQ(Output().dmMediaType, 288u);
            EXPECT_EQ(OutputMain().wMediaTypeIndex, 14);
            EXPECT_EQ(Output().dmDefaultSource, SOURCE_AUTO);
        }
    }
}

TEST_F(MediaReaderTest, Cassettes) {
    // Gives a source record of the model another ID, so that one model can stand for printers with
    // other trays.
    const auto replace = [&](WORD wIndex, WORD wSource) {
        reinterpret_cast<MD_PAPERSOURCE*>(m_pPrinterData->GetModelRecord(MD_KIND_PAPERSOURCE, wIndex))->ValueID = wSource;
    };
    replace(3, SOURCE_CASSETTE5);
    replace(4, SOURCE_SIDE_DECK);
    // Cassette99 leads to no source here, and psk:Cassette2 has the right name in the wrong
    // namespace. Both leave the automatic source.
    const struct {
        const WCHAR* szOption;
        SHORT nSource;
    } cases[] = {{u"ns0000:Cassette2", SOURCE_CASSETTE2},
                 {u"ns0000:Cassette5", SOURCE_CASSETTE5},
                 {u"ns0000:Cassette99", SOURCE_AUTO},
                 {u"psk:Cassette2", SOURCE_AUTO},
                 {u"ns0000:SideDeck", SOURCE_SIDE_DECK}};
    for (const auto& test : cases) {
        EXPECT_EQ(Read(Feature(u"psk:JobInputBin", test.szOption)), S_OK);
        EXPECT_EQ(Output().dmDefaultSource, test.nSource) << Utf8FromUtf16(test.szOption);
    }
    MD_BASE& model = *m_pPrinterData->GetModelHeader();
    // With these values in the model header the same keyword means another tray: Cassette5, which
    // led to SOURCE_CASSETTE5 above, now leads to the side deck.
    model.Flags2.ThreeDDataType = 2;
    model.Flags3.ExtGroupIDFlag = 1;
    model.ThreeDDataNumber = 44;
    EXPECT_EQ(Read(Feature(u"psk:JobInputBin", u"ns0000:Cassette5")), S_OK);
    EXPECT_EQ(Output().dmDefaultSource, SOURCE_SIDE_DECK);
    // What Cassette2 means also depends on the records the printer has. This record now offers the
    // universal feeder, and the name follows it.
    replace(2, SOURCE_UNIVERSAL_FEEDER2);
    EXPECT_EQ(Read(Feature(u"psk:JobInputBin", u"ns0000:Cassette2")), S_OK);
    EXPECT_EQ(Output().dmDefaultSource, SOURCE_UNIVERSAL_FEEDER2);
}

// The printer has two of one name: who chose the other one keeps it.
TEST_F(MediaReaderTest, ASourceStaysWhereTheTicketTellsItsName) {
    reinterpret_cast<MD_PAPERSOURCE*>(m_pPrinterData->GetModelRecord(MD_KIND_PAPERSOURCE, 3))->ValueID = SOURCE_UNIVERSAL_FEEDER2;
    const std::u16string ticket = Feature(u"psk:PageInputBin", u"ns0000:Cassette2") +
                                  Parameter(u"psk:JobPrimaryCoverFrontSource", u"Cassette2") +
                                  Parameter(u"ns0000:JobPageInsertMedia", u"Cassette2");
    for (const PaperSourceId source : {SOURCE_AUTO, SOURCE_CASSETTE1, SOURCE_CASSETTE2, SOURCE_UNIVERSAL_FEEDER2}) {
        // Cassette2 fits both SOURCE_CASSETTE2 and SOURCE_UNIVERSAL_FEEDER2. If SOURCE_CASSETTE2
        // is set already, it stays; from any other source in the list the name leads to the
        // feeder.
        const WORD wExpected = source == SOURCE_CASSETTE2 ? source : SOURCE_UNIVERSAL_FEEDER2;
        Bytes snapshot = m_Input;
        // The input and the snapshot get the same source, so the ticket has to give the same
        // result whichever of them is the base.
        for (Bytes* pSettings : {&m_Input, &snapshot}) {
            In(*pSettings).dmDefaultSource = source;
            PD_MAIN& main = MainIn(*pSettings);
            // Cover and inserted pages have sources of their own, which follow the same rule as
            // the main one.
            main.CoverSource.bSelected = main.PageInsertSource.bSelected = 1;
            main.CoverSource.wId = main.PageInsertSource.wId = source;
        }
        for (const std::u16string& base : {std::u16string(), Snapshot(snapshot)}) {
            EXPECT_EQ(Read(base + ticket), S_OK);
            EXPECT_EQ(Output().dmDefaultSource, wExpected) << source;
            EXPECT_EQ(OutputMain().CoverSource.wId, wExpected) << source;
            EXPECT_EQ(OutputMain().PageInsertSource.wId, wExpected) << source;
        }
    }
}

// Some names stand for several sources: that of this printer counts.
TEST_F(MediaReaderTest, SourcesAreThePrintersOwn) {
    for (const PaperSourceId source : {SOURCE_CASSETTE, SOURCE_CASSETTE1, SOURCE_SIDE_DECK_267, SOURCE_SIDE_DECK, SOURCE_CASSETTE2}) {
        reinterpret_cast<MD_PAPERSOURCE*>(m_pPrinterData->GetModelRecord(MD_KIND_PAPERSOURCE, 1))->ValueID = source;
        // The keyword is asked for and then read back: a source has to survive the way through its
        // name, even when another source shares that name. The record must be replaced before,
        // since it decides which one is meant.
        const XmlName keyword = GetInputBinKeyword(source, m_pPrinterData->GetModelHeader());
        // The prefix has to follow the keyword's namespace, because the local name alone isn't
        // enough to find a source.
        const std::u16string prefix = keyword.szUri == PRIVATE_URI ? u"ns0000:" : u"psk:";
        EXPECT_EQ(Read(Feature(u"psk:JobInputBin", prefix + keyword.szLocal)), S_OK);
        EXPECT_EQ(Output().dmDefaultSource, source);
        EXPECT_EQ(OutputMain().wPaperSourceIndex, 1) << source;
    }
}

}   // namespace
