/*
 * Checks what a ticket says about the page: paper, source, media type, output bin, resolution,
 * scaling, custom sizes and the imageable area. Most tests set public fields, fields of the
 * driver's block or the model header and compare what Convert makes of the offered capabilities.
 * The last one calls WritePageImageableSize directly on an empty document and reads the numbers
 * back from it. Papers are addressed by their index among the model's records, and indexes from
 * the record count on stand for custom papers.
 */
#include "api/ModelIds.h"
#include "printticket/provider/TicketPaper.h"
#include "tests/printticket/TicketPrinterTest.h"

namespace {

class IQzDM2PTPageTest : public TicketPrinterTest {
protected:
    // Gives the index that wPaperSizeIndex and wPrintSizeIndex expect, not the ID. The loop ends
    // at a match and nowhere else, so ask just for a paper that the model has.
    WORD FindPaper(WORD wPaperID) {
        for (WORD i = 0;; ++i)
            if (GetModelPaper(m_pPrinterData.get(), i)->ValueID == wPaperID) return i;
    }
    // The count is also the index of the first custom paper, because the model's own papers take 0
    // up to count - 1.
    DWORD CountPapers() { return m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE); }
};

TEST_F(IQzDM2PTPageTest, NamesThePaper) {
    const std::u16string papers =
        Feature(u"psk:PageMediaSize", {u"psk:ISOA4", u"psk:ISOA3", u"psk:NorthAmericaLetter", u"psk:CustomMediaSize",
                                       u"ns0000:CustomPaper000", u"ns0000:CustomPaper00A", u"ns0000:Ledger"});
    const WORD wA3 = FindPaper(PAPER_A3), wPapers = static_cast<WORD>(CountPapers());
    // A public ID that the printer knows beats the index: ID 4 gives Ledger although the index is
    // 0. Without an ID the index decides. The custom number is the index less the count, as three
    // hexadecimal digits: wPapers + 10 gives 00A, and wPapers gives 000.
    const struct {
        SHORT nPaperID;   // 0: not given
        WORD wIndex;
        const char* szKeyword;
    } cases[] = {{PAPER_A3, wA3, "psk:ISOA3"},
                 {0, wA3, "psk:ISOA3"},
                 {4, 0, "ns0000:Ledger"},
                 {PAPER_CUSTOM, 0, "psk:CustomMediaSize"},
                 {600, static_cast<WORD>(wPapers + 10), "ns0000:CustomPaper00A"},
                 {0, wPapers, "ns0000:CustomPaper000"},
                 {11, 0, "psk:NorthAmericaLetter"},   // the printer has no A5: the user's usual paper
                 {999, 0, "psk:NorthAmericaLetter"}};
    for (const auto& test : cases) {
        // Replaces all field bits, not just this one, so no other public field counts as given
        // here.
        Settings()->dmFields = test.nPaperID ? DM_PAPERSIZE : 0;
        Settings()->dmPaperSize = test.nPaperID;
        Main()->wPaperSizeIndex = Main()->wPrintSizeIndex = test.wIndex;
        EXPECT_EQ(Convert(papers), Chosen("psk:PageMediaSize", test.szKeyword)) << test.nPaperID << ' ' << test.wIndex;
    }
}

TEST_F(IQzDM2PTPageTest, NamesSourceMediaTypeAndBin) {
    Settings()->dmDefaultSource = SOURCE_MANUAL;
    Settings()->dmMediaType = MEDIA_TRANSPARENCY;
    EXPECT_EQ(
        Convert(Feature(u"psk:PageInputBin", {u"psk:Cassette", u"psk:Manual"}) + Feature(u"psk:PageMediaType", {u"psk:Transparency"})),
        Chosen("psk:PageInputBin", "psk:Manual") + Chosen("psk:PageMediaType", "psk:Transparency"));

    // The keyword is looked up from the model's second bin record, so the test holds whatever bin
    // that is. The assertion has to be fatal, because the record is dereferenced below.
    const auto* pBin = reinterpret_cast<const MD_OUTPUTBIN*>(m_pPrinterData->GetModelRecord(MD_KIND_OUTPUTBIN, 1));
    ASSERT_NE(pBin, nullptr);
    Main()->wOutputBinIndex = 1;
    const std::u16string keyword = u"ns0000:" + std::u16string(GetOutputBinKeyword(pBin->ValueID).szName);
    // Other is offered first and still loses to the bin's own name, so the order of the options
    // does not decide.
    EXPECT_EQ(Convert(Feature(u"psk:PageOutputBin", {u"psk:Other", keyword})), Chosen("psk:PageOutputBin", Utf8FromUtf16(keyword)));
    // No record has this index. The feature is then left out altogether, even though a valid
    // keyword is on offer.
    Main()->wOutputBinIndex = 999;
    EXPECT_EQ(Convert(Feature(u"psk:PageOutputBin", {keyword})), "");
}

TEST_F(IQzDM2PTPageTest, ChoosesAmongTheNamesOfAResolution) {
    const auto option = [](const std::u16string& name, const std::u16string& dpi, const std::u16string& conversion) {
        return u"<psf:Option name='ns0000:" + name + u"'><psf:ScoredProperty name='psk:ResolutionX'><psf:Value>" + dpi +
               u"</psf:Value></psf:ScoredProperty><psf:ScoredProperty name='ns0000:ResolutionConversion'><psf:Value>" + conversion +
               u"</psf:Value></psf:ScoredProperty></psf:Option>";
    };
    // Names and dots per inch are not unique here. Resolution600 appears twice and differs only in
    // the conversion, and both kinds of Resolution1200 claim 600 dpi, so the writer has to weigh
    // name, dpi and conversion together.
    const std::u16string resolutions = u"<psf:Feature name='psk:PageResolution'>" + option(u"R300", u"300", u"Off") +
                                       option(u"Resolution600", u"600", u"Off") + option(u"Resolution600", u"600", u"On") +
                                       option(u"Resolution1200Fast", u"600", u"Off") + option(u"Resolution1200", u"600", u"On") +
                                       option(u"R1200", u"1200", u"Off") + u"</psf:Feature>";
    // The group of the model decides how 600 dpi is called. In group 0 fine mode leads to
    // Resolution1200Fast without conversion, in group 3 to Resolution1200 with it. Group 2 takes
    // the second Resolution600, the one with conversion On.
    const struct {
        WORD wGroup;
        DWORD dwResolution, bFine;
        const char *szOption, *szConversion;
    } cases[] = {{0, 300, 0, "R300", "Off"},          {0, 600, 0, "Resolution600", "Off"}, {0, 600, 1, "Resolution1200Fast", "Off"},
                 {2, 600, 0, "Resolution600", "On"},  {3, 600, 0, "Resolution600", "Off"}, {3, 600, 1, "Resolution1200", "On"},
                 {5, 600, 1, "Resolution600", "Off"},   // none is called so: the first of 600 dpi
                 {6, 1200, 0, "R1200", "Off"}};
    for (const auto& test : cases) {
        m_pPrinterData->GetModelHeader()->NewResolutionGroupID = test.wGroup;
        Main()->dwResolution = test.dwResolution;
        Main()->Fine.bFineMode = test.bFine;
        const std::string ticket = Convert(resolutions);
        // The closing quote belongs to the search: without it Resolution1200 would also be found
        // in Resolution1200Fast.
        EXPECT_NE(ticket.find("ns0000:" + std::string(test.szOption) + "\""), ticket.npos) << test.wGroup << ticket;
        EXPECT_NE(ticket.find(">" + std::string(test.szConversion) + "<"), ticket.npos) << test.wGroup << ticket;
    }
}

TEST_F(IQzDM2PTPageTest, TellsHowPagesAreScaled) {
    const std::u16string capabilities =
        Feature(u"psk:PageScaling", {u"psk:None", u"psk:FitApplicationMediaSizeToPageMediaSize", u"psk:Custom", u"psk:CustomSquare"}) +
        Parameter(u"psk:PageScalingScaleWidth") + Parameter(u"psk:PageScalingScale") + Parameter(u"ns0000:PageScalingValue");
    const auto scaled = [](const char* szOption) { return Chosen("psk:PageScaling", "psk:" + std::string(szOption)); };
    // The fields are read together. Without DM_SCALE nothing is written, whatever 70 and 80 say. A
    // zoom of 80 gives Custom, a public scale of 70 gives CustomSquare, and with both at 100 the
    // paper flag chooses between None and Fit. PageScalingValue follows the zoom, not the public
    // scale: it is 100 in the last row, where dmScale is 70.
    const struct {
        DWORD dwFields;
        SHORT nScale;
        WORD wZoom;
        DWORD bPaperIsPrintSize;
        std::string ticket;
    } cases[] = {
        {0, 70, 80, 1, ""},
        {DM_SCALE, 100, 100, 1, scaled("None")},
        {DM_SCALE, 100, 100, 0, scaled("FitApplicationMediaSizeToPageMediaSize")},
        {DM_SCALE, 100, 80, 1, scaled("Custom") + Value("psk:PageScalingScaleWidth", "80") + Value("ns0000:PageScalingValue", "80")},
        {DM_SCALE, 70, 100, 1,
         scaled("CustomSquare") + Value("psk:PageScalingScaleWidth", "100") + Value("psk:PageScalingScale", "70") +
             Value("ns0000:PageScalingValue", "100")},
    };
    for (const auto& test : cases) {
        Settings()->dmFields = test.dwFields;
        Settings()->dmScale = test.nScale;
        Main()->wPrintSizeScale = test.wZoom;
        Main()->PrintSize.bPrintSizeIsPaperSize = test.bPaperIsPrintSize;
        EXPECT_EQ(Convert(capabilities), test.ticket);
    }
    // The last case left DM_SCALE set and the paper flag at 1, which with 100 and 100 would give
    // None. So the lock alone causes the answer below.
    Settings()->dmScale = Main()->wPrintSizeScale = 100;
    Main()->bPrintSizeLocked = 1;   // although this page has that paper
    EXPECT_EQ(Convert(capabilities), scaled("FitApplicationMediaSizeToPageMediaSize"));
}

TEST_F(IQzDM2PTPageTest, MeasuresCustomPapers) {
    const std::u16string capabilities = Parameter(u"psk:PageMediaSizeMediaSizeWidth") + Parameter(u"psk:PageMediaSizeMediaSizeHeight");
    EXPECT_EQ(Convert(capabilities), "");   // a paper of the model
    const auto size = [](const char* szWidth, const char* szHeight) {
        return Value("psk:PageMediaSizeMediaSizeWidth", szWidth) + Value("psk:PageMediaSizeMediaSizeHeight", szHeight);
    };
    // Public sizes count tenths of a millimetre and the ticket counts microns, hence the factor
    // 100: 2100 becomes 210000, which is 210 mm.
    Settings()->dmPaperSize = PAPER_CUSTOM;
    Settings()->dmPaperWidth = 2100;
    Settings()->dmPaperLength = 3000;
    EXPECT_EQ(Convert(capabilities), size("210000", "300000"));
    Settings()->dmFields &= ~DM_PAPERSIZE;   // then the driver's own paper counts
    EXPECT_EQ(Convert(capabilities), "");
    Settings()->dmFields |= DM_PAPERSIZE;

    // Now the driver's own size must win over the 2100 by 3000 that the public fields still hold.
    // A thousandth of an inch is 25.4 microns: 8500 * 25.4 = 215900 and 11000 * 25.4 = 279400.
    Settings()->dmPaperSize = PAPER_STORED_CUSTOM;
    Main()->wPaperSizeIndex = static_cast<WORD>(CountPapers());
    Main()->dwCustomWidth = 8500;
    Main()->dwCustomLength = 11000;
    Main()->CustomUnit.nUnit = PAPERUNIT_MILLI_INCH;
    EXPECT_EQ(Convert(capabilities), size("215900", "279400"));
}

TEST_F(IQzDM2PTPageTest, TellsTheImageableSizeWhenItIsKnown) {
    const DocumentPtr pDocument = ParseSchema(u"");
    QzPTXMLHandler document;
    ASSERT_EQ(document.AttachDocument(pDocument.Get()), S_OK);
    const auto write = [&] { return WritePageImageableSize(m_pPrinterData.get(), document, Settings()); };
    // Walks down from the top of the document, one name per step; the null pointer at the start
    // stands for the root. A path must therefore list all the properties on the way.
    const auto number = [&](std::initializer_list<const WCHAR*> path) {
        ElementPtr pProperty;
        for (const WCHAR* szName : path) pProperty = document.FindProperty(pProperty.Get(), Psk(szName));
        return document.GetValueNumber(pProperty.Get());
    };
    Settings()->dmPaperSize = PAPER_STORED_CUSTOM;
    Main()->wPaperSizeIndex = static_cast<WORD>(CountPapers());
    // With the driver's size and the public size both at 0 there is nothing to measure. The answer
    // is then S_FALSE, and the document must stay empty rather than hold half a property.
    Main()->dwCustomWidth = Main()->dwCustomLength = 0;
    Settings()->dmPaperWidth = Settings()->dmPaperLength = 0;
    EXPECT_EQ(write(), S_FALSE);
    EXPECT_EQ(GetContent(pDocument.Get()), "");

    CUSTOM_PAPER_ENTRY entry = {"Mine", 8500, 11000, PAPERUNIT_MILLI_INCH, 0};
    const BYTE* pEntry = reinterpret_cast<const BYTE*>(&entry);
    // The count goes in as the four bytes of a little-endian 1, and the data as the raw bytes of
    // the entry. Main() still holds sizes of 0, so the numbers below come from this stored paper.
    WriteValue("ZqCPSCount", {1, 0, 0, 0}, REG_DWORD);
    WriteValue("ZqCPSData", {pEntry, pEntry + sizeof entry});
    Settings()->dmOrientation = DMORIENT_LANDSCAPE;
    EXPECT_EQ(write(), S_OK);
    // Landscape swaps the sides, so the width is the long one, 11000 * 25.4 = 279400. The extents
    // leave 4200 free on both sides: 279400 - 8400 = 271000 and 215900 - 8400 = 207500.
    EXPECT_EQ(number({u"PageImageableSize", u"ImageableSizeWidth"}), 279400);
    EXPECT_EQ(number({u"PageImageableSize", u"ImageableArea", u"OriginWidth"}), 4200);
    EXPECT_EQ(number({u"PageImageableSize", u"ImageableArea", u"ExtentWidth"}), 271000);
    EXPECT_EQ(number({u"PageImageableSize", u"ImageableArea", u"ExtentHeight"}), 207500);
}

}   // namespace
