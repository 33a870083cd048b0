// What a program sets, and is shown as corrected, is what will be printed.
#include "api/ModelIds.h"
#include "constraint/SettingsGate.h"
#include "settings/PrintSize.h"
#include "settings/SettingPapers.h"
#include "tests/constraint/ConstraintTest.h"

namespace {

class PublicSettings : public ConstraintTest {
protected:
    // Record has to be the type that goes with wKind: the cast isn't checked, and ValueID is read
    // through it.
    template<class Record>
    std::vector<WORD> GetIds(WORD wKind) {
        std::vector<WORD> ids;
        for (DWORD n = 0; n < m_pPrinterData->GetModelRecordCount(wKind); ++n)
            ids.push_back(reinterpret_cast<const Record*>(m_pPrinterData->GetModelRecord(wKind, static_cast<WORD>(n)))->ValueID);
        return ids;
    }
    // Merges the request into the printer's settings, copies the result twice and sends one copy
    // through the engine. If that pass changes sides, paper or media type, the program was shown
    // something other than what is printed.
    void ExpectToBePrintedAsShown(WORD wPaper, WORD wMediaType) {
        SCOPED_TRACE(testing::Message() << "paper " << wPaper << ", media type " << wMediaType);
        // There are no private blocks, as from a program that knows just the public fields;
        // dmFields names the three that count.
        TestDevModeW wanted({}, 0);
        wanted->dmFields = DM_PAPERSIZE | DM_MEDIATYPE | DM_DUPLEX;
        wanted->dmPaperSize = wPaper;
        wanted->dmMediaType = wMediaType;
        // Both sides are asked for with each pair, so that rules which take them away have
        // something to correct.
        wanted->dmDuplex = DMDUP_VERTICAL;
        // No output buffer is given; the merged settings are read from the printer's own device
        // mode below.
        ASSERT_TRUE(m_pPrinterData->ProcessDevMode(wanted.Get(), nullptr, 0, DM_IN_BUFFER, FALSE));
        Bytes shown = CopyDevMode(m_pPrinterData->GetDevModeW()), printed = shown;
        const auto* pShown = reinterpret_cast<const DEVMODEW*>(shown.data());
        auto* pPrinted = reinterpret_cast<DEVMODEW*>(printed.data());
        EXPECT_EQ(Engine().ApplyConstraints(SettingsOf(pPrinted)), 0u);
        EXPECT_EQ(pShown->dmDuplex, pPrinted->dmDuplex);
        EXPECT_EQ(pShown->dmPaperSize, pPrinted->dmPaperSize);
        EXPECT_EQ(pShown->dmMediaType, pPrinted->dmMediaType);
        const PD_MAIN* pMain = m_pPrinterData->GetMainPrivateDataFromDevMode(pPrinted);
        // The private switch has to agree with the public field: anything but DMDUP_SIMPLEX goes
        // with bDuplex set.
        EXPECT_EQ(pShown->dmDuplex != DMDUP_SIMPLEX, pMain->DuplexFlags.bDuplex);
    }
};

TEST_F(PublicSettings, AreStoredAsTheyWillBePrinted) {
    for (const WORD wPaper : GetIds<MD_PAPERSIZE>(MD_KIND_PAPERSIZE))
        for (const WORD wMediaType : GetIds<MD_MEDIATYPE>(MD_KIND_MEDIATYPE)) ExpectToBePrintedAsShown(wPaper, wMediaType);
}

// The DMDUP values run from 1 to 3, so 0, 255 and -1 name no way of printing. They have to become
// DMDUP_SIMPLEX without touching the booklet switch.
TEST_F(PublicSettings, TellOneSideWhereAProgramAskedForNoneThatThereIs) {
    for (const WORD bBooklet : {0, 1})
        for (const SHORT nAsked : {0, 255, -1}) {
            StartAgain();
            Main().Booklet.bBooklet = bBooklet;
            m_devMode->dmDuplex = nAsked;
            ASSERT_TRUE(MakeValid(*m_pPrinterData, *m_devMode.Get()));
            EXPECT_EQ(m_devMode->dmDuplex, DMDUP_SIMPLEX) << nAsked << (bBooklet ? " beside a booklet" : "");
            EXPECT_EQ(Main().Booklet.bBooklet, bBooklet);
        }
}

TEST_F(PublicSettings, HaveNoMoreDotsThanThePrintersLanguage) {
    // 1200 stays with PDL_PCLXL and becomes 600 with the other two languages. DMRES_HIGH is
    // negative, a grade instead of a number of dots, and ends as 600 too.
    const struct {
        PdlId nPdl;
        SHORT nAsked, nPrinted;
    } cases[] = {{PDL_PCLXL, 1200, 1200}, {PDL_PCL5C, 1200, 600}, {PDL_PDF, 1200, 600}, {PDL_PDF, DMRES_HIGH, 600}};
    for (const auto& [nPdl, nAsked, nPrinted] : cases) {
        StartAgain();
        m_pSetup->bPdlID = static_cast<BYTE>(nPdl);
        m_devMode->dmPrintQuality = m_devMode->dmYResolution = nAsked;
        ASSERT_TRUE(MakeValid(*m_pPrinterData, *m_devMode.Get()));
        EXPECT_EQ(Main().dwResolution, static_cast<DWORD>(nPrinted)) << nPdl << ' ' << nAsked;
        // A grade may stay as it is in the public field, so for negative requests dwResolution
        // alone has to match.
        EXPECT_TRUE(nAsked < 0 || m_devMode->dmPrintQuality == nPrinted) << nPdl << ' ' << nAsked;
    }
}

// ---- papers that an administrator has stored: their numbers change with the list, and others have other lists -----------------------
class StoredPapers : public PublicSettings {
protected:
    // LABEL shares its name with LARGER_LABEL and its measures with RENAMED_LABEL, so a search by
    // name alone or by size alone would be caught. BANNER is in another unit to bring in the
    // conversion.
    static constexpr CUSTOM_PAPER_ENTRY CARD = {"Card", 1000, 1500, PAPERUNIT_TENTH_MM, 0},
                                        LABEL = {"Label", 1200, 1700, PAPERUNIT_TENTH_MM, 0},
                                        LARGER_LABEL = {"Label", 1500, 2000, PAPERUNIT_TENTH_MM, 0},
                                        RENAMED_LABEL = {"Sticker", 1200, 1700, PAPERUNIT_TENTH_MM, 0},
                                        BANNER = {"Banner", 8000, 12000, PAPERUNIT_MILLI_INCH, 0};
    using Papers = std::vector<CUSTOM_PAPER_ENTRY>;

    static void Store(const Papers& papers, const std::string& printerKey = "Sample Colour") {
        // An empty list works: nothing is read through papers[0], which stands inside sizeof, and
        // both ends of the range are the same.
        const auto* const pPapers = reinterpret_cast<const BYTE*>(papers.data());
        // The count is a little-endian DWORD of which the lowest byte alone is filled, enough for
        // 255 papers.
        WriteValue("ZqCPSCount", {static_cast<BYTE>(papers.size()), 0, 0, 0}, REG_DWORD, printerKey);
        WriteValue("ZqCPSData", {pPapers, pPapers + papers.size() * sizeof papers[0]}, REG_BINARY, printerKey);
    }
    struct Printed {
        std::string name;
        LONG lWidth, lLength;
        bool operator==(const Printed&) const = default;
    };
    static Printed GetPrinted(CPrinterData& printer, DEVMODEW* pDevMode) {
        const SettingPaper paper = GetPrintedPaper(Settings(&printer, pDevMode));
        return {Utf8FromUtf16(paper.name), paper.size.cx, paper.size.cy};
    }
    // MakeValid() writes into m_devMode, so a second call starts from what the first one settled.
    Printed Print() {
        EXPECT_TRUE(MakeValid(*m_pPrinterData, *m_devMode.Get()));
        return GetPrinted(*m_pPrinterData, m_devMode.Get());
    }
    // The second one of the list.
    Bytes ChooseLabel(bool bAsPrintSize) {
        Store({CARD, LABEL, BANNER});
        StartAgain();
        // Stored papers are numbered from PAPER_STORED_CUSTOM, so + 1 is LABEL. For the other way
        // the document stays on A4.
        m_devMode->dmPaperSize = bAsPrintSize ? PAPER_A4 : PAPER_STORED_CUSTOM + 1;
        // Print sizes go by record index, where stored papers follow those of the model: the count
        // itself is CARD, one more is LABEL.
        if (bAsPrintSize) ChoosePrintSize(Main(), static_cast<WORD>(m_pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE) + 1));
        EXPECT_EQ(Print(), (Printed{"Label", 1200, 1700}));
        return m_devMode.GetBytes();
    }
};

TEST_F(StoredPapers, StayChosenWhateverBecomesOfTheList) {
    // Sizes are in tenths of a millimetre: 8000 thousandths of an inch are 8 inches, or 2032, and
    // 12000 are 3048. Without a name only the measures are left.
    const Printed label = {"Label", 1200, 1700}, banner = {"Banner", 2032, 3048}, sizeOfLabel = {"", 1200, 1700},
                  document = {"", 2100, 2970};
    // An entry with the same name and size wins wherever it stands. Failing that, an entry at the
    // old place counts as the same paper corrected if it shares name or size, as "Label" of 1500 x
    // 2000 in second place does. In first place it doesn't: the document then keeps the bare 1200
    // x 1700, and a print size gives way to the document's A4.
    const struct {
        Papers papers;
        Printed printed, asPrintSize;
    } cases[] = {{{CARD, LABEL, BANNER}, label, label},
                 {{LABEL, BANNER}, label, label},
                 {{BANNER, CARD, LARGER_LABEL, LABEL}, label, label},
                 {{CARD, BANNER}, sizeOfLabel, document},
                 {{CARD, LARGER_LABEL, BANNER}, {"Label", 1500, 2000}, {"Label", 1500, 2000}},   // as an administrator corrects it
                 {{CARD, RENAMED_LABEL}, {"Sticker", 1200, 1700}, {"Sticker", 1200, 1700}},
                 {{CARD, LARGER_LABEL, LABEL}, label, label},
                 {{LARGER_LABEL, CARD}, sizeOfLabel, document},
                 {{}, sizeOfLabel, document}};
    for (const bool bAsPrintSize : {false, true}) {
        const Bytes chosen = ChooseLabel(bAsPrintSize);
        for (const auto& c : cases) {
            SCOPED_TRACE(testing::Message() << "list " << &c - cases << (bAsPrintSize ? ", print size" : ""));
            Store(c.papers);
            // Each list meets the choice as it was made, not as the list before has left it.
            m_devMode.GetBytes() = chosen;
            EXPECT_EQ(Print(), bAsPrintSize ? c.asPrintSize : c.printed);
            EXPECT_EQ(Print(), bAsPrintSize ? c.asPrintSize : c.printed) << "the next time";
            // Choosing the second paper below needs a list that has one.
            if (c.papers.size() < 2) continue;
            m_devMode->dmPaperSize = PAPER_A4;   // whoever chooses one anew goes by the list as it is
            UseDocumentPaper(Main());
            // Settling on A4 parts the new choice from the old. The second number right after the
            // label could still be taken for the label, which is what the cases above rely on.
            Print();
            m_devMode->dmPaperSize = PAPER_STORED_CUSTOM + 1;
            EXPECT_EQ(Print().name, STORED_TEXT(c.papers[1].szName));
        }
        Store({CARD, LABEL, BANNER});
        m_devMode.GetBytes() = chosen;
        // The list is again the one the label was chosen from, but the number is now another, so
        // this is a new choice and not a paper that has moved.
        m_devMode->dmPaperSize = PAPER_STORED_CUSTOM + 2;
        // A chosen print size still decides what is printed, whatever the document's paper.
        if (bAsPrintSize) continue;
        EXPECT_EQ(Print(), banner);
    }
}

// Their "Label" is another paper.
TEST_F(StoredPapers, OfOtherListsAreTakenByNameAndSizeTogether) {
    constexpr char16_t SECOND[] = u"Sample Colour 2";
    host::AddQueue({.name = SECOND, .driver = COLOUR, .port = PORT, .server = u""});
    const Bytes asPaper = ChooseLabel(false), asPrintSize = ChooseLabel(true);
    const Printed label = {"Label", 1200, 1700}, sizeOfLabel = {"", 1200, 1700}, document = {"", 2100, 2970};
    // Takes the bytes by value, because the calls get a writable device mode. Both ways of taking
    // over foreign settings, merging and converting, have to end with the same paper.
    const auto merge = [](CPrinterData& printer, Bytes given) {
        auto* const pGiven = reinterpret_cast<DEVMODEW*>(given.data());
        EXPECT_TRUE(printer.ProcessDevMode(pGiven, nullptr, 0, DM_IN_BUFFER, FALSE));
        const Printed merged = GetPrinted(printer, printer.GetDevModeW());
        Bytes converted = CopyDevMode(printer.GetDevModeW());
        auto* const pConverted = reinterpret_cast<DEVMODEW*>(converted.data());
        // Passed by address with the room there is, so it is set anew for each call.
        DWORD cbConverted = DEVMODEW_FULL_SIZE;
        EXPECT_EQ(printer.ZqCDMConvertDevMode(pGiven, pConverted, &cbConverted), DWORD{ERROR_SUCCESS});
        EXPECT_EQ(GetPrinted(printer, pConverted), merged);
        return merged;
    };
    for (const auto& [szPrinter, printerKey] : {std::pair{SECOND, "Sample Colour 2"}, {MONO, "Sample Mono"}}) {
        SCOPED_TRACE(printerKey);
        Open(szPrinter)->GetDevModeW();
        Store({CARD, LARGER_LABEL}, printerKey);
        // "Label" stands in second place here too, but with 1500 x 2000. In the printer's own list
        // that would be a correction; in another list it is a different paper, so only the size is
        // taken over.
        EXPECT_EQ(merge(*Open(szPrinter), asPaper), sizeOfLabel);
        EXPECT_EQ(merge(*Open(szPrinter), asPrintSize), document);
        // Now name and size fit, though in first place instead of second: the place doesn't count
        // between lists.
        Store({LABEL, LARGER_LABEL}, printerKey);
        for (const Bytes& chosen : {asPaper, asPrintSize}) EXPECT_EQ(merge(*Open(szPrinter), chosen), label);
    }

    BecomeClient();   // with papers of his own
    const Papers own = {CARD, LARGER_LABEL};
    const DWORD dwCount = 2;
    EXPECT_TRUE(Open()->SetUserReg("ZqCPSCount", &dwCount, REG_DWORD, sizeof dwCount));
    EXPECT_TRUE(Open()->SetUserReg("ZqCPSData", own.data(), REG_BINARY, sizeof own[0] * dwCount));
    // The same outcome as with another printer's list: the user's "Label" has the name and the
    // place, but not the size.
    EXPECT_EQ(merge(*Open(), asPaper), sizeOfLabel);
    EXPECT_EQ(merge(*Open(), asPrintSize), document);
}

}   // namespace
