/*
 * Puts questions to the exported DrvDeviceCapabilities and compares the numbers, lists and names
 * with what the two sample printers have. Ask() makes the bare call for the printer in
 * m_szPrinter, AskList() and AskNames() build on it, and ChangeSetup() stores a changed printer
 * setup that later questions must follow. Tests change the registry, the user's rights or the
 * queue between questions, so the order of their steps matters. Lists for papers, sources and
 * sizes belong together by index, which several tests rely on.
 */
#include "entry/DeviceCaps.h"
#include <map>
#include "api/ModelIds.h"
#include "api/PrinterSetup.h"
#include "plugin/CPrintAndPagePreferenceManager.h"
#include "tests/entry/DriverTest.h"

namespace {

class DeviceCapabilities : public DriverTest {
protected:
    // The device mode and the handle are optional. Without a handle the driver has only the name
    // to go by.
    DWORD Ask(WORD wCapability, void* pOutput = nullptr, DEVMODEW* pDevMode = nullptr, HANDLE hPrinter = nullptr) const {
        const auto pfnAsk = Export<PFN_DRVDEVICECAPABILITIES>("DrvDeviceCapabilities");
        return pfnAsk(hPrinter, const_cast<WCHAR*>(m_szPrinter), wCapability, pOutput, pDevMode);
    }
    // Asks for the number first, then for as many: the buffer has room for no more.
    template<class Entry>
    std::vector<Entry> AskList(WORD wCapability, DEVMODEW* pDevMode = nullptr) const {
        const DWORD dwCount = Ask(wCapability, nullptr, pDevMode);
        // Neither an empty answer nor an error may be taken for a number of entries.
        if (dwCount == 0 || dwCount == DC_ERROR) return {};
        std::vector<Entry> list(dwCount);
        // Entries that the second call fails to write stay 0xEE and spoil the comparison in the
        // test.
        std::memset(static_cast<void*>(list.data()), 0xEE, dwCount * sizeof(Entry));
        EXPECT_EQ(Ask(wCapability, list.data(), pDevMode), dwCount) << wCapability;
        return list;
    }
    template<class Name>
    std::vector<std::string> AskNames(WORD wCapability, DEVMODEW* pDevMode = nullptr) const {
        std::vector<std::string> names;
        for (const Name& name : AskList<Name>(wCapability, pDevMode)) names.push_back(Narrow(name.szText));
        return names;
    }
    // Cuts each UTF-16 unit down to one char, which is enough for the plain ASCII names used here.
    static std::string Narrow(const host::Text& text) { return {text.begin(), text.end()}; }

    // Saves through a printer that is opened and closed within the call, so questions asked
    // afterwards can only see the change in what was stored.
    template<class Change>
    void ChangeSetup(Change change) {
        const PrinterData pPrinterData = Open(m_szPrinter);
        change(*pPrinterData->GetPrinterSetup());
        EXPECT_TRUE(pPrinterData->SavePrinterSetup());
    }

    // Tests set this to choose the printer; it also names the one that ChangeSetup() changes.
    const WCHAR* m_szPrinter = COLOUR;
};

TEST_F(DeviceCapabilities, AnswersWhatIsTheSameForAllWithoutAPrinter) {
    m_szPrinter = u"No such printer";
    const std::pair<WORD, DWORD> answers[] = {{DC_TRUETYPE, 7},     {DC_ORIENTATION, 90}, {DC_BINADJUST, 0},     {DC_COLLATE, 1},
                                              {DC_MANUFACTURER, 0}, {DC_MODEL, 0},        {DC_PRINTRATEUNIT, 1}, {DC_FILEDEPENDENCIES, 0}};
    for (const auto& [wCapability, dwAnswer] : answers) EXPECT_EQ(Ask(wCapability), dwAnswer) << wCapability;
    EXPECT_EQ(AskList<DWORD>(DC_NUP), (std::vector<DWORD>{1, 2, 4, 6, 9, 12, 16, 25}));
    // Starts with a character, so that the empty list of files is seen to be written and not just
    // counted.
    WCHAR szFiles[] = u"x";
    Ask(DC_FILEDEPENDENCIES, szFiles);
    EXPECT_EQ(szFiles[0], 0);
    // These depend on the printer, so an unknown name gives an error and not a default.
    for (const WORD wCapability : {DC_PAPERS, DC_SIZE, DC_COPIES, DC_DUPLEX, DC_MINEXTENT})
        EXPECT_EQ(Ask(wCapability), DC_ERROR) << wCapability;
}

TEST_F(DeviceCapabilities, TellsTheNumbersOfBothSamples) {
    // Capabilities 0, 36 and 1002 must be refused for both printers. Extents have the width in the
    // low word and the length in the high word, in tenths of a millimetre: 980 and 1480 are 98 by
    // 148 mm. Memory is counted in kilobytes, so 2048 * 1024 is 2 GB. DC_SIZE and DC_EXTRA add up
    // to 220 + 10172 = 10392 bytes, the size of a whole device mode.
    const struct {
        WORD wCapability;
        DWORD dwColour, dwMono;
    } answers[] = {
        {0, DC_ERROR, DC_ERROR},
        {DC_MINEXTENT, MAKELONG(980, 1480), MAKELONG(700, 1480)},
        {DC_MAXEXTENT, MAKELONG(3200, 4500), MAKELONG(2160, 3560)},
        {DC_DUPLEX, 1, 0},
        {DC_SIZE, 220, 220},
        {DC_EXTRA, 10172, 10172},
        {DC_VERSION, 0x401, 0x401},
        {DC_DRIVER, 0x103, 0x103},
        {DC_COPIES, 999, 999},
        {DC_EMF_COMPLIANT, 1, 1},
        {DC_DATATYPE_PRODUCED, 0, 0},
        {DC_PRINTRATE, 60, 40},
        {DC_PRINTERMEM, 2048 * 1024, 256 * 1024},
        {DC_STAPLE, 1, 0},
        {DC_PRINTRATEPPM, 60, 40},
        {DC_COLORDEVICE, 1, 0},
        {36, DC_ERROR, DC_ERROR},
        {1002, DC_ERROR, DC_ERROR},
    };
    for (const auto& [wCapability, dwColour, dwMono] : answers) {
        m_szPrinter = COLOUR;
        EXPECT_EQ(Ask(wCapability), dwColour) << wCapability;
        m_szPrinter = MONO;
        EXPECT_EQ(Ask(wCapability), dwMono) << wCapability;
    }
}

using Names = std::vector<std::string>;
using Numbers = std::vector<DWORD>;

// Widens entries to one type, so that expected values can be written as plain numbers.
template<class Entry>
Numbers ToNumbers(const std::vector<Entry>& list) {
    return {list.begin(), list.end()};
}
// Puts x and y one after the other, so two points become four numbers. A braced list of points
// also ends up here, because the template above can't deduce its type from one.
Numbers ToNumbers(const std::vector<POINT>& list) {
    Numbers numbers;
    for (const POINT entry : list) numbers.insert(numbers.end(), {static_cast<DWORD>(entry.x), static_cast<DWORD>(entry.y)});
    return numbers;
}

TEST_F(DeviceCapabilities, ListsWhatASampleHas) {
    m_szPrinter = MONO;
    EXPECT_EQ(ToNumbers(AskList<WORD>(DC_PAPERS)), (Numbers{1, 5, 6, 7, 9, 11, 257, 13, 20, 27, 28, 256}));
    EXPECT_EQ(AskNames<PAPER_NAME>(DC_PAPERNAMES), (Names{"Letter", "Legal", "Statement", "Executive", "A4", "A5", "A6", "B5",
                                                          "Envelope #10", "Envelope DL", "Envelope C5", "Custom"}));
    const std::vector<POINT> sizes = AskList<POINT>(DC_PAPERSIZE);
    ASSERT_EQ(sizes.size(), 12u);
    // Index 4 is A4 and index 11 is the custom paper, as in the lists of numbers and names above.
    EXPECT_EQ(ToNumbers({sizes[4], sizes[11]}), (Numbers{2100, 2970, 2159, 2794}));
    EXPECT_EQ(ToNumbers(AskList<POINT>(DC_ENUMRESOLUTIONS)), (Numbers{600, 600, 300, 300}));
    EXPECT_EQ(AskNames<PDL_NAME>(DC_PERSONALITY), (Names{"PCL XL", "PCL 5e", "PostScript"}));
    EXPECT_EQ(ToNumbers(AskList<WORD>(DC_QZ_OUTBINS)), (Numbers{0, 1}));
    // A printer without media types answers zero, which differs from the error for an unknown
    // question.
    EXPECT_EQ(Ask(DC_MEDIATYPES), 0u);
    m_szPrinter = COLOUR;
    EXPECT_EQ(AskList<DWORD>(DC_MEDIATYPES).size(), 24u);
    EXPECT_EQ(AskNames<PAPER_NAME>(DC_MEDIATYPENAMES).size(), 24u);
}

TEST_F(DeviceCapabilities, ServesAUserWhoMayOnlyPrint) {
    // Taken before the rights are given up, as the measure for the answers that follow.
    const Names papers = AskNames<PAPER_NAME>(DC_PAPERNAMES);
    const Names sources = AskNames<BIN_NAME>(DC_BINNAMES);
    BecomeClient();
    EXPECT_EQ(AskNames<PAPER_NAME>(DC_PAPERNAMES), papers);
    EXPECT_EQ(AskNames<BIN_NAME>(DC_BINNAMES), sources);
    EXPECT_EQ(Ask(DC_COLORDEVICE), 1u);
}

TEST_F(DeviceCapabilities, AreTheSameBeforeAPrinterWasSetUp) {
    // Room for the longest list, as askAll() passes the buffer without asking for the count first.
    constexpr SIZE_T LARGEST_LIST = 100 * sizeof(PAPER_NAME);
    const auto askAll = [&] {
        const PrinterHandle hPrinter = OpenPrinterByName(m_szPrinter);   // for no more than printing
        std::map<WORD, std::pair<DWORD, Bytes>> answers;
        for (WORD wCapability = DC_FIELDS; wCapability <= DC_MEDIATYPES; ++wCapability) {
            auto& [dwAnswer, list] = answers[wCapability];
            // New bytes are zero, so the parts that an answer doesn't touch compare equal between
            // rounds.
            list.resize(LARGEST_LIST);
            dwAnswer = Ask(wCapability, list.data(), nullptr, hPrinter.get());
        }
        return answers;
    };
    for (const WCHAR* szPrinter : {COLOUR, MONO}) {
        m_szPrinter = szPrinter;
        // Kept to undo BecomeClient() later.
        const host::System administrator = host::Settings();
        BecomeClient();
        // The user with few rights asks first, while nothing is stored for the printer. The empty
        // FeatureSet1 shows that these questions stored nothing either.
        const auto toClient = askAll();
        EXPECT_TRUE(ReadValue("FeatureSet1", Narrow(szPrinter)).empty());
        host::Settings() = administrator;
        const auto toAdministrator = askAll();
        EXPECT_TRUE(Export<PFN_DRVPRINTEREVENT>("DrvPrinterEvent")(const_cast<WCHAR*>(szPrinter), PRINTER_EVENT_INITIALIZE, 0, 0));
        // Asked a third time, after the event has set the printer up. Both earlier rounds must
        // match this one, in the numbers as well as in the bytes of the lists.
        for (const auto& [wCapability, answer] : askAll()) {
            EXPECT_TRUE(toAdministrator.at(wCapability) == answer) << wCapability;
            EXPECT_TRUE(toClient.at(wCapability) == answer) << wCapability;
        }
    }
}

TEST_F(DeviceCapabilities, FollowTheInstalledOptionsAndTheModel) {
    m_szPrinter = MONO;
    ChangeSetup([](PRINTER_SETUP& setup) { setup.dwInstalledOptions = 0; });
    // Without the paper feeder, source 3 is missing. With it, the source appears between 14 and 4,
    // and its name "Cassette 2" takes the same place.
    EXPECT_EQ(ToNumbers(AskList<WORD>(DC_BINS)), (Numbers{7, 14, 4}));
    ChangeSetup([](PRINTER_SETUP& setup) {
        setup.dwInstalledOptions = 1;   // the paper feeder
        setup.DeviceFlags.bDuplexUnit = 1;
    });
    EXPECT_EQ(ToNumbers(AskList<WORD>(DC_BINS)), (Numbers{7, 14, 3, 4}));
    EXPECT_EQ(AskNames<BIN_NAME>(DC_BINNAMES), (Names{"Automatic", "Cassette 1", "Cassette 2", "Multi-purpose tray"}));
    EXPECT_EQ(Ask(DC_DUPLEX), 1u);

    // The queue keeps its name but now has the colour driver. The answers must follow the driver:
    // colour, and 17 papers instead of 12.
    host::AddQueue({.name = MONO, .driver = COLOUR, .port = PORT, .server = u""});
    EXPECT_EQ(Ask(DC_COLORDEVICE), 1u);
    EXPECT_EQ(Ask(DC_PAPERS), 17u);
}

TEST_F(DeviceCapabilities, AreReadAnewAfterARefusal) {
    // The refusal strikes after 0 to 19 calls that succeed, so that over the rounds it hits each
    // reading of an opening.
    constexpr int REFUSALS = 20;   // more than one opening reads
    constexpr WORD ASKED[] = {DC_FIELDS, DC_ORIENTATION, DC_BINNAMES, DC_COPIES};
    const PrinterHandle hPrinter = OpenPrinterByName(COLOUR);
    const auto answer = [&] {
        std::vector<DWORD> answers;
        for (const WORD wCapability : ASKED) answers.push_back(Ask(wCapability, nullptr, nullptr, hPrinter.get()));
        return answers;
    };
    // Taken before anything fails.
    const std::vector<DWORD> expected = answer();
    for (const char* szFunction : {"GetPrinterW", "GetPrinterDriverW", "GetPrinterDataW"})
        for (int nSkipped = 0; nSkipped < REFUSALS; ++nSkipped) {
            // A different number each round, as an unchanged registry would let the driver answer
            // from what it has kept and the failure would hit nothing.
            SetRegistryNumber(HKEY_LOCAL_MACHINE, DRIVER_KEY, "Changed", nSkipped);   // all is read again
            host::Fail(szFunction, ERROR_NOT_ENOUGH_MEMORY, nSkipped);
            // May well fail, and its answer is not looked at. What counts is that it leaves
            // nothing half read behind for the questions below.
            Ask(DC_FIELDS, nullptr, nullptr, hPrinter.get());
            // No error code means that the function works again.
            host::Fail(szFunction, 0, 0, 0);
            EXPECT_EQ(answer(), expected) << szFunction << " " << nSkipped;
        }
}

TEST_F(DeviceCapabilities, OfferMediaTypesAsSources) {
    ChangeSetup([](PRINTER_SETUP& setup) { setup.DeviceFlags.bCombineSourceMedia = 1; });
    const std::vector<WORD> sources = AskList<WORD>(DC_BINS);
    const Names names = AskNames<BIN_NAME>(DC_BINNAMES);
    ASSERT_EQ(names.size(), sources.size());
    ASSERT_GT(sources.size(), 20u);
    // Neither the automatic source nor the automatic medium is offered when sources and media are
    // combined.
    EXPECT_EQ(std::ranges::count(sources, SOURCE_AUTO), 0);
    EXPECT_EQ(std::ranges::count(sources, FIRST_MEDIA_SOURCE + MEDIA_AUTO), 0);
    EXPECT_EQ(sources[0], FIRST_MEDIA_SOURCE + MEDIA_PLAIN);
    // Cut off after 23 characters, which with the terminating zero fill the 24 that a source name
    // has in the answer.
    EXPECT_EQ(names[0], "Multi-purpose tray (Pla");
}

TEST_F(DeviceCapabilities, ReportReassignedSources) {
    m_szPrinter = MONO;
    ChangeSetup([](PRINTER_SETUP& setup) { setup.DeviceFlags.bBinReassign = 1; });
    const std::vector<WORD> sources = AskList<WORD>(DC_BINS);
    // The setting alone is not enough: as long as no table is stored, no sources are reported.
    EXPECT_TRUE(sources.empty()) << "without a table";
    const BIN_REASSIGN_ENTRY table[] = {{0, 7}, {1, 300}, {2, 301}, {3, 302}};
    const BYTE* pTable = reinterpret_cast<const BYTE*>(table);
    WriteValue("BinReassign", {pTable, pTable + sizeof table}, REG_BINARY, "Sample Mono");
    // Each entry pairs a position with the number to report. Position 2, the source that needs the
    // paper feeder, is not there, so 301 is left out.
    EXPECT_EQ(ToNumbers(AskList<WORD>(DC_BINS)), (Numbers{7, 300, 302}));
    // A table that is four bytes short is refused as a whole, and its remaining entries are not
    // used.
    WriteValue("BinReassign", {pTable, pTable + sizeof table - 4}, REG_BINARY, "Sample Mono");
    EXPECT_EQ(Ask(DC_BINS), 0u);
}

TEST_F(DeviceCapabilities, ListStoredPapersUnlessTheLanguageTakesNone) {
    CUSTOM_PAPER_ENTRY papers[] = {{"Poster", 8500, 11000, PAPERUNIT_MILLI_INCH, 0}, {"", 1000, 2000, PAPERUNIT_TENTH_MM, 0}};
    // Fills all 32 bytes of the name, so reading it must stop at the end of the field.
    std::memset(papers[1].szName, 'x', sizeof papers[1].szName);   // without an end
    const BYTE* pPapers = reinterpret_cast<const BYTE*>(papers);
    // The count comes first and without data, to show that it adds nothing by itself.
    WriteValue("ZqCPSCount", {2, 0, 0, 0}, REG_DWORD);
    EXPECT_EQ(Ask(DC_PAPERS), 17u) << "counted, but not stored";
    WriteValue("ZqCPSData", {pPapers, pPapers + sizeof papers});
    const std::vector<WORD> ids = AskList<WORD>(DC_PAPERS);
    const Names names = AskNames<PAPER_NAME>(DC_PAPERNAMES);
    const std::vector<POINT> sizes = AskList<POINT>(DC_PAPERSIZE);
    ASSERT_EQ(ids.size(), 19u);
    // Stored papers come after "Custom" and have numbers of their own, 541 and 542.
    EXPECT_EQ(ToNumbers(std::vector(ids.end() - 3, ids.end())), (Numbers{256, 541, 542}));
    EXPECT_EQ(Names(names.end() - 3, names.end()), (Names{"Custom", "Poster", std::string(32, 'x')}));
    // Sizes are reported in tenths of a millimetre. 8500 and 11000 thousandths of an inch are 8.5
    // * 254 = 2159 and 11 * 254 = 2794; the second paper is stored in tenths already and stays as
    // it is.
    EXPECT_EQ(ToNumbers(std::vector(sizes.end() - 2, sizes.end())), (Numbers{2159, 2794, 1000, 2000}));

    // With PDF as the language both stored papers disappear, and 19 becomes 17 again.
    ChangeSetup([](PRINTER_SETUP& setup) { setup.bPdlID = PDL_PDF; });
    EXPECT_EQ(Ask(DC_PAPERS), 17u);
}

TEST_F(DeviceCapabilities, FollowTheUsersOrderOfPapers) {
    m_szPrinter = MONO;
    Bytes settings = Merge({}, DEVMODEW_FULL_SIZE, MONO);
    // The user's order applies only to settings that ask for it with this flag.
    AsWholeBlock<PD_MAIN>(PrivateBlockChain(DevModeOf(settings)).Find(PD_ID_MAIN))->bUsePaperPreference = TRUE;
    const auto askPapers = [&] { return ToNumbers(AskList<WORD>(DC_PAPERS, DevModeOf(settings))); };
    const Numbers modelOrder = ToNumbers(AskList<WORD>(DC_PAPERS));
    EXPECT_EQ(askPapers(), modelOrder) << "no preferences";

    // The second number ranks the paper, higher ones first. Paper 8 has the highest rank but is
    // dropped, 1 and 5 share rank 7 and come next, and 9 with rank 0 is last.
    const PAGE_PREF_ENTRY preferences[] = {{9, 0}, {1, 7}, {8, 9}, {5, 7}};   // the model has no paper 8
    Open(MONO)->SetUserReg("PageSizePreference", preferences, REG_BINARY, sizeof preferences);
    // The count stays at the model's twelve: three preferred papers, eight zeros to fill up, and
    // the custom paper in its last place.
    EXPECT_EQ(askPapers(), (Numbers{1, 5, 9, 0, 0, 0, 0, 0, 0, 0, 0, 256}));
    EXPECT_EQ(AskNames<PAPER_NAME>(DC_PAPERNAMES, DevModeOf(settings)),
              (Names{"Letter", "Legal", "A4", "", "", "", "", "", "", "", "", "Custom"}));
    const std::vector<POINT> sizes = AskList<POINT>(DC_PAPERSIZE, DevModeOf(settings));
    // Index 2 is A4; index 3 is one of the filled places, whose size is zero too.
    EXPECT_EQ(ToNumbers({sizes[2], sizes[3]}), (Numbers{2100, 2970, 0, 0}));
    EXPECT_EQ(ToNumbers(AskList<WORD>(DC_PAPERS)), modelOrder) << "for settings that don't ask for them";

    // Thirteen bytes are no whole number of entries, so the stored order is ignored.
    Open(MONO)->SetUserReg("PageSizePreference", preferences, REG_BINARY, 13);
    EXPECT_EQ(askPapers(), modelOrder);
}

TEST_F(DeviceCapabilities, TellWhichPapersAreReady) {
    Bytes settings = Merge({});
    DevModeOf(settings)->dmDefaultSource = SOURCE_CASSETTE1;
    // Without this bit the source in dmDefaultSource would not count as set.
    DevModeOf(settings)->dmFields |= DM_DEFAULTSOURCE;
    const Names names = AskNames<PAPER_NAME>(DC_MEDIAREADY, DevModeOf(settings));
    ASSERT_EQ(names.size(), 16u);
    // Sixteen places are answered but only eight have a paper; the ninth is already empty.
    EXPECT_EQ(Names(names.begin(), names.begin() + 9), (Names{"Letter", "Legal", "Statement", "Executive", "A4", "A5", "B5", "Folio", ""}));

    // The same cassette under another number.
    constexpr WORD REASSIGNED = 300;
    std::vector<BIN_REASSIGN_ENTRY> table;
    // Goes through the sources in the order the driver lists them, so that n matches their
    // positions, and changes the number of the first cassette only.
    for (WORD n = 0; const WORD wSource : AskList<WORD>(DC_BINS))
        table.push_back({n++, wSource == SOURCE_CASSETTE1 ? REASSIGNED : wSource});
    const BYTE* pTable = reinterpret_cast<const BYTE*>(table.data());
    WriteValue("BinReassign", {pTable, pTable + table.size() * sizeof table[0]});
    ChangeSetup([](PRINTER_SETUP& setup) { setup.DeviceFlags.bBinReassign = 1; });
    DevModeOf(settings)->dmDefaultSource = REASSIGNED;
    // Asking with 300 must lead back to the same cassette and its papers.
    EXPECT_EQ(AskNames<PAPER_NAME>(DC_MEDIAREADY, DevModeOf(settings)), names);

    const char* const szDirectory = "SYSTEM\\CurrentControlSet\\Control\\Print\\Printers\\Sample Colour\\DsDriver";
    // An empty value means that no paper is ready, and the answer is zero.
    SetRegistryValue(HKEY_LOCAL_MACHINE, szDirectory, "printMediaReady", REG_SZ, nullptr, 0);
    EXPECT_EQ(Ask(DC_MEDIAREADY), 0u);
}

TEST_F(DeviceCapabilities, GoByTheUsersSettingsWhenTheGivenOnesAreNotWhole) {
    // From nothing at all to one byte less than the 220 of a whole public part, with 71 and 72 on
    // both sides of the offset of dmFields.
    for (const WORD wSize : {0, 20, 71, 72, 156, 219}) {
        // At least 72 bytes, because dmSize itself has to fit in before it can be written.
        Bytes given(std::max<SIZE_T>(wSize, offsetof(DEVMODEW, dmFields)));   // exactly as large as it says
        DevModeOf(given)->dmSize = wSize;
        // The answer is the full size from the user's settings, not the size that the given ones
        // state.
        EXPECT_EQ(Ask(DC_SIZE, nullptr, DevModeOf(given)), sizeof(DEVMODEW)) << wSize;
    }
}

TEST_F(DeviceCapabilities, DropResolutionsThatTheLanguageLacks) {
    EXPECT_EQ(ToNumbers(AskList<POINT>(DC_ENUMRESOLUTIONS)), (Numbers{1200, 1200, 600, 600}));
    // In PCL 5c the printer loses its 1200 dpi, and the list shrinks from two entries to one.
    ChangeSetup([](PRINTER_SETUP& setup) { setup.bPdlID = PDL_PCL5C; });
    EXPECT_EQ(ToNumbers(AskList<POINT>(DC_ENUMRESOLUTIONS)), (Numbers{600, 600}));
}

}   // namespace
