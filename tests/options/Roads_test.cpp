// One choice, whichever way it comes: in a program's device mode, with a ticket or by an option's number.
#include <algorithm>
#include <cstring>
#include <random>
#include "api/ModelIds.h"
#include "host/PlatformText.h"
#include "host/PrinterOptions.h"
#include "host/TicketProvider.h"
#include "modeldata/ModelLookup.h"
#include "printerdata/PdlSetting.h"
#include "printticket/provider/QzPTXMLHandler.h"
#include "settings/Finishing.h"
#include "settings/PagesPerSheet.h"
#include "settings/SettingPapers.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

// Gives each test a driver object and the ways by which a choice reaches it: Correct for a merged
// device mode, SendByTicket for a trip through a ticket and SetOptions for options by number. The
// tests put the same choice on several of these roads and expect the same outcome.
class Roads : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        Use(COLOUR);
    }
    void TearDown() override {
        // The driver goes before the base fixture is taken down, the reverse of SetUp, so it lives
        // only while that fixture is up.
        m_pDriver.reset();
        PrinterTest::TearDown();
    }
    void Use(const WCHAR* szPrinter) {
        // make_unique runs before the assignment lets go of the old object. Without this reset two
        // drivers would exist for a moment, the old one with what it had open.
        m_pDriver.reset();
        m_pDriver = std::make_unique<PrinterDriver>(ToUtf8(szPrinter));
    }

    // The reference points into the buffer of the settings, so it ends with them and must be
    // fetched again once they are assigned anew. The block has to be there: a bare DEVMODEW needs
    // a pass through Correct first.
    static PD_MAIN& MainOf(DeviceMode& settings) { return *FindBlock<PD_MAIN>(settings.Get()); }
    // What only the driver may write there: everything forced, a sign-in at print management and colour for who may not have it.
    static void NoteRights(PD_MAIN& main) {
        // The whole areas are filled before single members get their values, since the fill would
        // wipe those out. The pattern is nonzero, so even one byte that gets through shows up in
        // HasRights.
        std::memset(&main.Qvpm, 0x5A, sizeof main.Qvpm);
        std::memset(&main.Policy, 1, sizeof main.Policy);
        main.Qvpm.dwForceFlags = 0xFFFFFFFF;
        main.Qvpm.bForcedPagesPerSheet = 4;
        main.bColorAllowed = 1;
    }
    static bool HasRights(const PD_MAIN& main) {
        // One page per sheet is the resting value of the forced number, not zero. A block that was
        // cleared to zero throughout would therefore count as having rights.
        constexpr QVPM_AREA NONE{.bForcedPagesPerSheet = 1};
        constexpr POLICY_AREA NO_POLICY{};
        return std::memcmp(&main.Qvpm, &NONE, sizeof NONE) != 0 || std::memcmp(&main.Policy, &NO_POLICY, sizeof NO_POLICY) != 0 ||
               main.bColorAllowed;
    }
    // The settings serve twice, as the source of the ticket and as the settings that it is read
    // with. A test that needs different ones there calls the provider itself, as
    // AreTheSameWhenATicketChanges does.
    DeviceMode SendByTicket(DeviceMode settings) {
        TicketProvider provider(*m_pDriver);
        return provider.ReadTicket(*provider.GetTicket(settings).Get(), settings);
    }
    // Works on what is stored for the printer, not on a DeviceMode in hand, so callers fetch
    // GetUserSettings again afterwards. One PrinterOptions takes the whole list in order, and
    // later entries meet what earlier ones did. If Change throws, the rest of the list is left out
    // and the exception reaches the test.
    void SetOptions(std::initializer_list<std::pair<DWORD, const char*>> options) {
        PrinterOptions control(*m_pDriver, ToUtf8(m_pDriver->GetName()));
        for (const auto& [dwID, szValue] : options) control.Change(*FindOption(dwID), "", szValue);
    }

    std::unique_ptr<PrinterDriver> m_pDriver;
};

// The driver turns the sheets of these jobs itself, which is nothing that the settings tell.
TEST_F(Roads, BothSidesStayWhileTheDriverDoesTheWork) {
    constexpr void (*CASES[])(PD_MAIN&) = {
        [](PD_MAIN& main) { SetPagesPerSheet(main, 4); },
        [](PD_MAIN& main) { main.Cover.bCover = main.Cover.bFrontCoverOnly = main.CoverSource.bSelected = 1; },
        [](PD_MAIN& main) { main.PrintFlags.bReversePageOrder = 1; },
    };
    // Takes and returns the settings by value so that the checks can be chained. The public
    // dmDuplex and the private bDuplex are both looked at, since either could be lost alone.
    const auto expectBothSides = [](DeviceMode settings, const char* szRoad) {
        EXPECT_EQ(settings->dmDuplex, DMDUP_HORIZONTAL) << szRoad;
        EXPECT_TRUE(MainOf(settings).DuplexFlags.bDuplex) << szRoad;
        return settings;
    };
    for (const auto prepare : CASES) {
        SCOPED_TRACE(&prepare - CASES);
        DeviceMode settings = m_pDriver->GetUserSettings();
        settings->dmDuplex = DMDUP_HORIZONTAL;
        prepare(MainOf(settings));
        // Each road starts from what the one before returned. Both sides that are lost on the way
        // into the ticket can't come back by the last merge unnoticed.
        settings = expectBothSides(m_pDriver->Correct(settings), "merged");
        settings = expectBothSides(SendByTicket(settings), "by ticket");
        expectBothSides(m_pDriver->Correct(settings), "merged after a ticket");
    }
    // The same by number: 22 gives the two sides and 8 the cover. The cover is checked as well,
    // because otherwise the test would pass without the case that it is about.
    SetOptions({{22, "3"}, {8, "1,0,1"}});
    DeviceMode settings = expectBothSides(m_pDriver->GetUserSettings(), "by option");
    EXPECT_TRUE(MainOf(settings).Cover.bCover);
}

TEST_F(Roads, DocumentsArePrintedOnTheirPaperUnlessAnotherIsChosen) {
    // Tells whether a document of this paper ends up on another one: the index of the printed size
    // then differs from that of the paper. It starts from the stored settings on each call and so
    // follows the last SetOptions.
    const auto isFitted = [&](SHORT nPaper) {
        DeviceMode settings = m_pDriver->GetUserSettings();
        settings->dmPaperSize = nPaper;
        settings = m_pDriver->Correct(settings);
        return MainOf(settings).wPrintSizeIndex != MainOf(settings).wPaperSizeIndex;
    };
    // Option 1 alone sets the usual paper. It must not count as a choice of print size, so A3 and
    // Letter documents still go on their own paper.
    SetOptions({{1, "9"}});
    EXPECT_EQ(m_pDriver->GetUserSettings()->dmPaperSize, PAPER_A4);
    for (const SHORT nPaper : {PAPER_A4, PAPER_A3, PAPER_LETTER}) EXPECT_FALSE(isFitted(nPaper)) << nPaper;
    // Option 2 chooses the print size between two changes of option 1. The second change must not
    // take that choice along, so an A3 document is still fitted to it.
    SetOptions({{1, "11"}, {2, "9"}, {1, "8"}});
    EXPECT_TRUE(isFitted(PAPER_A3));
}

// ---- what one page needs is nobody's choice ----

struct PrintedPage {
    // What a program can change from one page to the next: dmPaperSize and dmDefaultSource.
    SHORT nPaper, nSource;
};

class PrintedPages : public Roads {
protected:
    static constexpr SHORT C5_ENVELOPE = 28;

    // Asks for one page as a program does and returns the corrected settings, which may be passed
    // in again for the next page. What one page leaves in them is what these tests look for.
    DeviceMode Print(DeviceMode settings, PrintedPage page) {
        const bool bFree = page.nPaper == PAPER_CUSTOM;
        settings->dmPaperSize = page.nPaper;
        // Device modes measure in tenths of a millimetre, so a free page is 200 by 300 mm. For a
        // named paper the measures are set to zero, or those of a free page before it would still
        // be there.
        settings->dmPaperWidth = bFree ? 2000 : 0;
        settings->dmPaperLength = bFree ? 3000 : 0;
        settings->dmDefaultSource = page.nSource;
        return m_pDriver->Correct(settings);
    }
    // The paper that it is printed on, and how large.
    static std::pair<WORD, FLOAT> GetPrint(DeviceMode settings) {
        const PD_MAIN& main = MainOf(settings);
        // Hands out copies, because main points into the parameter, which is gone after the call.
        return {WORD{main.Chosen.wPrintSize}, FLOAT{main.fScale}};
    }
    // Opens the options anew for each reading, so the answer comes from what is stored and not
    // from an object that made the change.
    std::string ReadOption(DWORD dwID) {
        PrinterOptions control(*m_pDriver, ToUtf8(m_pDriver->GetName()));
        return control.Read(*FindOption(dwID));
    }
};

TEST_F(PrintedPages, LeaveNothingBehind) {
    constexpr PrintedPage ENVELOPE = {C5_ENVELOPE, SOURCE_CASSETTE1};   // which doesn't take it
    DeviceMode settings = m_pDriver->GetUserSettings();
    // Cassette 1 has no such envelope and the page falls back to Letter. This fallback belongs to
    // that one page.
    EXPECT_EQ(GetPrint(Print(settings, ENVELOPE)).first, PAPER_LETTER);
    // A4 at exactly full size. Had the envelope left its mark, the next page would come out on
    // Letter or with a scale other than 1.
    const std::pair<WORD, FLOAT> whole = {PAPER_A4, 1.0F};
    EXPECT_EQ(GetPrint(Print(Print(settings, ENVELOPE), {PAPER_A4, SOURCE_AUTO})), whole);
    EXPECT_EQ(GetPrint(SendByTicket(Print(Print(settings, ENVELOPE), {PAPER_A4, SOURCE_AUTO}))), whole);
}

TEST_F(PrintedPages, AreAlwaysPrintedAsTheFirstOne) {
    // A fixed seed gives the same walk on every run, so a failure can be repeated. Another draw in
    // between shifts all that follow.
    std::mt19937 random{20260101};
    std::vector<NamedValue> papers = m_pDriver->GetPapers(), sources = m_pDriver->GetSources();
    // Print gives this entry its own measures, so free sizes take part in the walk beside the
    // papers that the driver lists.
    papers.push_back({"free", PAPER_CUSTOM});
    const auto pick = [&](const std::vector<NamedValue>& values) { return static_cast<SHORT>(values[random() % values.size()].value); };
    std::vector<std::pair<WORD, DeviceMode>> users;   // with the print size that each has chosen
    // 0 stands for no chosen print size and has to come first, as users[0] is used below for the
    // user without a choice. The plus turns the constants into int, which gives the list one type.
    for (const WORD wPrintSize : {0, +PAPER_A4, +PAPER_A3}) {
        SetOptions({{2, std::to_string(wPrintSize).c_str()}});
        users.emplace_back(wPrintSize, m_pDriver->GetUserSettings());
    }
    for (const auto& [wChosen, first] : users) {
        DeviceMode settings = first;
        // Walks from page to page with the settings of the page before. It stops at the first
        // failure, because the following pages would start from settings that are already wrong.
        for (int n = 0; n < 80 && !HasFailure(); ++n) {
            const PrintedPage page = {pick(papers), pick(sources)};
            SCOPED_TRACE(testing::Message() << "print size " << wChosen << ", paper " << page.nPaper << " from " << page.nSource);
            settings = Print(settings, page);
            // The heart of the test: a page after many others is printed like the same page
            // straight from the user's settings.
            EXPECT_EQ(GetPrint(settings), GetPrint(Print(first, page)));
            // Finds out whether this source can give the chosen size at all, by asking for it as
            // the document's own paper for the user without a choice. Only if it comes back
            // unchanged must the choice hold for the page. With 0 chosen the answer isn't used.
            const auto usual = GetPrint(Print(users[0].second, {static_cast<SHORT>(wChosen), page.nSource}));
            const bool bHasChosen = wChosen && usual.first == wChosen;
            EXPECT_TRUE(!bHasChosen || GetPrint(settings).first == wChosen);
            // Three rounds out of four go on here. In the fourth the settings are stored and read
            // back, so that a page's needs can't slip into the user's settings either.
            if (random() % 4) continue;   // by preferences
            m_pDriver->StoreUserSettings(settings);
            settings = m_pDriver->GetUserSettings();
        }
    }
}

TEST_F(PrintedPages, KeepTheChosenPrintSizeUntilItIsTakenBack) {
    const auto getPrintSize = [&](SHORT nPaper) { return GetPrint(Print(m_pDriver->GetUserSettings(), {nPaper, SOURCE_AUTO})).first; };
    // The print size equals the paper here and must still be kept as a choice. If it were dropped
    // as no difference, the A3 document below would go on A3.
    SetOptions({{1, "9"}, {2, "9"}});
    EXPECT_EQ(ReadOption(2), "9");
    EXPECT_EQ(getPrintSize(PAPER_A3), PAPER_A4);
    // The choice has to get through a ticket too, and then hold for a document that comes after
    // it.
    DeviceMode settings = SendByTicket(m_pDriver->GetUserSettings());
    EXPECT_EQ(GetPrint(Print(settings, {PAPER_A3, SOURCE_AUTO})).first, PAPER_A4);

    // 0 takes the choice back, and the A3 document gets its own paper again. The paper of option 1
    // stays A4 and has no part in this.
    SetOptions({{2, "0"}});
    EXPECT_EQ(ReadOption(2), "0");
    EXPECT_EQ(getPrintSize(PAPER_A3), PAPER_A3);
}

// A program may change one thing in a user's settings, or the same thing in their ticket.
TEST_F(PrintedPages, AreTheSameWhenATicketChanges) {
    // Pairs a feature of the ticket with the device mode change that means the same. Functions
    // that don't need the other page leave it unnamed, so that one signature fits the whole list.
    constexpr std::pair<XmlName, void (*)(DEVMODEW&, PrintedPage)> CHANGES[] = {
        {Psk(u"PageMediaSize"), [](DEVMODEW& settings, PrintedPage other) { settings.dmPaperSize = other.nPaper; }},
        {Psk(u"PageInputBin"), [](DEVMODEW& settings, PrintedPage other) { settings.dmDefaultSource = other.nSource; }},
        {Psk(u"PageOrientation"), [](DEVMODEW& settings, PrintedPage) { settings.dmOrientation = DMORIENT_LANDSCAPE; }},
        {Psk(u"JobDuplexAllDocumentsContiguously"), [](DEVMODEW& settings, PrintedPage) { settings.dmDuplex = DMDUP_HORIZONTAL; }}};
    constexpr WORD ZOOMS[] = {100, 60};
    std::mt19937 random{20260102};
    // decltype(auto) hands out a reference to the element instead of a copy, which the binding of
    // feature and change below then uses. The list has to outlive it.
    const auto pick = [&](const auto& list) -> decltype(auto) { return list[random() % std::size(list)]; };
    const std::vector<NamedValue> papers = m_pDriver->GetPapers(), sources = m_pDriver->GetSources();
    // Braces evaluate from left to right, so the paper is drawn before the source and the seed
    // gives the same pages everywhere.
    const auto pickPage = [&] { return PrintedPage{static_cast<SHORT>(pick(papers).value), static_cast<SHORT>(pick(sources).value)}; };
    const auto describe = [&](DeviceMode settings) {
        return std::tuple(GetPrint(settings), SHORT{settings->dmPaperSize}, SHORT{settings->dmDefaultSource}, SHORT{settings->dmDuplex});
    };
    TicketProvider provider(*m_pDriver);
    for (int n = 0; n < 160 && !HasFailure(); ++n) {
        // The rounds come in two halves: the first 80 without a print size, then 80 with it.
        // Storing it only at rounds 0 and 80 is enough, as nothing else in the loop stores
        // settings.
        if (n % 80 == 0) SetOptions({{2, n ? "9" : "0"}});   // then all is printed on A4
        DeviceMode usual = m_pDriver->GetUserSettings();
        MainOf(usual).wPrintSizeScale = pick(ZOOMS);
        // Marks the scale as given in the device mode, next to the zoom in the private block.
        usual->dmFields |= DM_SCALE;
        const PrintedPage first = pickPage(), second = pickPage();
        // Two equal copies. One becomes the ticket that is edited, the other gets the change in
        // its device mode, and both must meet again at the end.
        DeviceMode settings = Print(usual, first), changed = settings;
        const auto& [feature, change] = pick(CHANGES);
        SCOPED_TRACE(testing::Message() << Utf8FromUtf16(feature.szLocal) << ": paper " << first.nPaper << " from " << first.nSource
                                        << ", then " << second.nPaper << " from " << second.nSource);
        change(*changed.Get(), second);
        changed = m_pDriver->Correct(changed);

        const XmlDocumentPtr pTicket = provider.GetTicket(settings), pChanged = provider.GetTicket(changed);
        QzPTXMLHandler ticket, changedTicket;
        // The handlers work on the documents themselves. The edits below are therefore in pTicket
        // when ReadTicket gets it.
        ticket.AttachDocument(pTicket.Get());
        changedTicket.AttachDocument(pChanged.Get());
        // The old feature goes first, since the copy is added under the root and the ticket would
        // otherwise hold it twice. The rest of the ticket still tells of the first page, as if a
        // program had exchanged just this one element.
        ticket.RemoveChild(nullptr, ticket.FindFeature(nullptr, feature).Get());
        changedTicket.CopySubtree(ticket, changedTicket.FindFeature(nullptr, feature).Get(), ticket.GetRootElement());
        // Read with the usual settings, not with those of the first page. What that page asked for
        // has to come out of the ticket and can't be borrowed from the settings.
        EXPECT_EQ(describe(provider.ReadTicket(*pTicket.Get(), usual)), describe(changed));
    }
}

TEST_F(Roads, SizesThatProgramsGiveOrLeaveOut) {
    constexpr DWORD SIZE = DM_PAPERLENGTH | DM_PAPERWIDTH;
    // Both answers pack two numbers, the width in the low word and the length in the high word,
    // and are taken apart again in the last two cases.
    const DWORD dwLeast = m_pDriver->Ask(DC_MINEXTENT), dwMost = m_pDriver->Ask(DC_MAXEXTENT);
    // Each case gives the fields that are marked, the values sent and those expected back. A
    // custom paper with only a length of 1480 takes the missing width from the user's 1500 and
    // gives 1500 by 1480. A4 with 1600 by 2600 stays A4 and loses measures that aren't its own.
    // When only the size is marked, the A4 beside it doesn't count: 9000 by 9000 becomes a custom
    // paper at the printer's limit.
    const struct {
        DWORD dwFields;
        SHORT nPaper, nWidth, nLength;
        SHORT nExpectedPaper, nExpectedWidth, nExpectedLength;
    } cases[] = {
        {DM_COPIES, 0, 0, 0, PAPER_CUSTOM, 1500, 2500},
        {DM_PAPERSIZE, PAPER_CUSTOM, 0, 0, PAPER_CUSTOM, 1500, 2500},
        {DM_PAPERSIZE, PAPER_CUSTOM, 1600, 2600, PAPER_CUSTOM, 1600, 2600},
        {DM_PAPERSIZE | DM_PAPERLENGTH, PAPER_CUSTOM, 0, 1480, PAPER_CUSTOM, 1500, 1480},
        {DM_PAPERSIZE, PAPER_A4, 0, 0, PAPER_A4, 0, 0},
        {DM_PAPERSIZE | SIZE, PAPER_A4, 1600, 2600, PAPER_A4, 0, 0},
        {DM_PAPERSIZE | SIZE, PAPER_A4, 2100, 2970, PAPER_A4, 2100, 2970},
        {DM_PAPERSIZE | SIZE, PAPER_LETTER, 2160, 2794, PAPER_LETTER, 0, 0},
        {DM_PAPERSIZE | DM_PAPERWIDTH, PAPER_A3, 2970, 0, PAPER_A3, 2970, 4200},
        {DM_PAPERSIZE | SIZE, 0, 1600, 2600, PAPER_CUSTOM, 1600, 2600},
        {SIZE, PAPER_A4, 9000, 9000, PAPER_CUSTOM, static_cast<SHORT>(LOWORD(dwMost)), static_cast<SHORT>(HIWORD(dwMost))},
        {SIZE, PAPER_A4, 25, 42, PAPER_CUSTOM, static_cast<SHORT>(LOWORD(dwLeast)), static_cast<SHORT>(HIWORD(dwLeast))},
    };
    DeviceMode usual = m_pDriver->GetUserSettings();
    // The order matters. The second round makes the same settings A3, yet the cases still expect
    // 1500 by 2500 where a custom paper comes without measures, and those are from the first
    // round.
    for (const bool bUsuallyFree : {true, false}) {
        usual->dmPaperSize = bUsuallyFree ? SHORT{PAPER_CUSTOM} : SHORT{PAPER_A3};
        usual->dmPaperWidth = bUsuallyFree ? 1500 : 0;
        usual->dmPaperLength = bUsuallyFree ? 2500 : 0;
        usual = m_pDriver->Correct(usual);
        m_pDriver->StoreUserSettings(usual);
        for (const auto& c : cases) {
            // With only the copies given, the user's own paper comes back. That is A3 in the
            // second round, while the case expects the free one.
            if (!bUsuallyFree && c.dwFields == DM_COPIES) continue;
            SCOPED_TRACE(testing::Message() << &c - cases << (bUsuallyFree ? ", usually free" : ", usually A3"));
            // Just the public part, as from a program that fills in a DEVMODEW by itself. There is
            // no private block, so MainOf works only after Correct has returned the full settings.
            DeviceMode wanted(sizeof(DEVMODEW));
            wanted->dmSpecVersion = DM_SPECVERSION;
            wanted->dmSize = sizeof(DEVMODEW);
            wanted->dmFields = c.dwFields;
            wanted->dmPaperSize = c.nPaper;
            wanted->dmPaperWidth = c.nWidth;
            wanted->dmPaperLength = c.nLength;
            wanted = m_pDriver->Correct(wanted);
            EXPECT_EQ(wanted->dmPaperSize, c.nExpectedPaper);
            EXPECT_EQ(wanted->dmPaperWidth, c.nExpectedWidth);
            EXPECT_EQ(wanted->dmPaperLength, c.nExpectedLength);
            // The measures in the private block must be complete even where dmPaperWidth and
            // dmPaperLength come back as 0, as for plain A4.
            const PAPER_AREA& noted = MainOf(wanted).SourcePaper;   // for the renderer
            const auto size = GetDocumentPaper(Settings(Open().get(), wanted.Get())).size;
            EXPECT_EQ(std::pair(LONG{noted.wPageWidth}, LONG{noted.wPageLength}), std::pair(size.cx, size.cy));
        }
    }
}

// ---- who asks for the measures of a paper is never told those of another ----

class PaperMeasures : public Roads {
protected:
    using Size = std::pair<LONG, LONG>;
    // Widths and lengths in tenths of a millimetre. The stored paper is the one that SetUp adds as
    // 150 by 250 millimetres, hence 1500 by 2500.
    static constexpr std::pair<SHORT, Size> PAPERS[] = {
        {PAPER_A4, {2100, 2970}}, {PAPER_A3, {2970, 4200}}, {PAPER_STORED_CUSTOM, {1500, 2500}}, {PAPER_CUSTOM, {1200, 2000}}};

    void SetUp() override {
        // The base makes the driver that SetOptions needs, so it has to come first.
        Roads::SetUp();
        SetOptions({{16, "Mine,150,250"}});
    }
    // Sets the measures as they are given, even if they belong to another paper. The tests use
    // this to send wrong ones on purpose.
    DeviceMode Choose(DeviceMode settings, SHORT nPaper, Size size) {
        settings->dmPaperSize = nPaper;
        settings->dmPaperWidth = static_cast<SHORT>(size.first);
        settings->dmPaperLength = static_cast<SHORT>(size.second);
        return m_pDriver->Correct(settings);
    }
    static PrinterData OpenWith(DeviceMode settings) {
        PrinterData pPrinterData = Open(COLOUR);
        // EXPECT instead of ASSERT, because ASSERT can only be used in functions that return
        // nothing.
        EXPECT_TRUE(pPrinterData->ProcessDevMode(settings.Get(), nullptr, 0, DM_IN_BUFFER, FALSE));
        return pPrinterData;
    }
    // The record has to be there and to be one of a paper size; neither is checked.
    static Size SizeOf(const MD_RECORD* pPaper) {
        return {LONG{AsRecord<MD_PAPERSIZE>(pPaper)->PageSizeWidth}, LONG{AsRecord<MD_PAPERSIZE>(pPaper)->PageSizeLength}};
    }
    static void ExpectSize(DeviceMode settings, Size size) {
        const Size told = {LONG{settings->dmPaperWidth}, LONG{settings->dmPaperLength}};
        // A named paper may come back with its measures or with none, but never with others. A
        // custom paper has nothing else to tell its size and must name it.
        EXPECT_TRUE(told == size || (settings->dmPaperSize != PAPER_CUSTOM && told == Size())) << testing::PrintToString(told);
        const PAPER_AREA& noted = MainOf(settings).SourcePaper;
        EXPECT_EQ(Size(LONG{noted.wPageWidth}, LONG{noted.wPageLength}), size);
        const PrinterData pPrinterData = OpenWith(settings);
        // The size that was noted must also be the one that printer data finds from the same
        // settings. Source and destination agree here because no print size is chosen in the test
        // that calls this.
        EXPECT_EQ(SizeOf(pPrinterData->GetSourceMediaSize()), size);
        EXPECT_EQ(SizeOf(pPrinterData->GetDestMediaSize()), size);
    }
};

TEST_F(PaperMeasures, AreItsOwnWhateverCameBefore) {
    // Takes every paper after every other and after itself, 16 pairs in all.
    for (const auto& [nFormer, formerSize] : PAPERS) {
        const DeviceMode former = Choose(m_pDriver->GetUserSettings(), nFormer, formerSize);
        for (const auto& [nPaper, size] : PAPERS) {
            SCOPED_TRACE(testing::Message() << "from " << nFormer << " to " << nPaper);
            // A named paper is sent with the measures of the former one, as by a program that
            // changes dmPaperSize alone. From A4 to A3 that is A3 with 2100 by 2970, and 2970 by
            // 4200 must come out. Only the custom paper gets its own, as nothing else could tell
            // them.
            const DeviceMode settings = Choose(former, nPaper, nPaper == PAPER_CUSTOM ? size : formerSize);
            ExpectSize(settings, size);
            ExpectSize(m_pDriver->Correct(SendByTicket(settings)), size);
        }
    }
}

TEST_F(PaperMeasures, AreTheSameForSheetsAndRenderers) {
    const auto sizeOf = [](const SettingPaper& paper) { return Size(paper.size.cx, paper.size.cy); };
    // Without a print size, with a standard one and with the user's stored paper, so that the
    // printed paper is also one that differs from the document's.
    for (const int nPrintSize : {0, int{PAPER_A4}, int{PAPER_STORED_CUSTOM}}) {
        SetOptions({{2, std::to_string(nPrintSize).c_str()}});
        for (const auto& [nPaper, size] : PAPERS) {
            SCOPED_TRACE(testing::Message() << nPaper << " on " << nPrintSize);
            const PrinterData pPrinterData = OpenWith(Choose(m_pDriver->GetUserSettings(), nPaper, size));
            // Made from plain pointers into pPrinterData, which therefore has to outlive it.
            const Settings settings(pPrinterData.get(), pPrinterData->GetDevModeW());
            EXPECT_EQ(sizeOf(GetDocumentPaper(settings)), size);
            // Sheets ask GetDocumentPaper and GetPrintedPaper, renderers ask the printer data.
            // Should the two disagree, a page would be laid out for one size and drawn for
            // another.
            EXPECT_EQ(sizeOf(GetDocumentPaper(settings)), SizeOf(pPrinterData->GetSourceMediaSize()));
            EXPECT_EQ(sizeOf(GetPrintedPaper(settings)), SizeOf(pPrinterData->GetDestMediaSize()));
        }
    }
}

// With what is done to its sheets, however much of the measures a program gives.
TEST_F(PaperMeasures, AreTheSameWhenTheyAreSentOnceMore) {
    std::mt19937 random{20261227};
    // The list must be of one type for Value to be found, which is why the papers below are each
    // written as SHORT.
    const auto pick = [&]<class Value>(std::initializer_list<Value> values) { return values.begin()[random() % values.size()]; };
    const auto describe = [](DeviceMode settings) {
        // The measures count only for a free paper. A named one may keep or drop them on a later
        // pass without being another paper.
        const bool bFree = settings->dmPaperSize == PAPER_CUSTOM;
        const PD_MAIN& main = MainOf(settings);
        return std::vector<LONG>{settings->dmPaperSize,
                                 bFree ? settings->dmPaperWidth : 0,
                                 bFree ? settings->dmPaperLength : 0,
                                 settings->dmDuplex,
                                 main.Staple.bOn,
                                 main.Punch.bOn};
    };
    DeviceMode settings = m_pDriver->GetUserSettings();
    for (int n = 0; n < 40 && !HasFailure(); ++n) {
        // The custom paper is listed three times and so comes in three of seven draws, as it is
        // the one whose measures matter most here.
        const SHORT nPaper = pick({SHORT{PAPER_A4}, SHORT{PAPER_A3}, SHORT{PAPER_DL_ENVELOPE}, SHORT{PAPER_STORED_CUSTOM},
                                   SHORT{PAPER_CUSTOM}, SHORT{PAPER_CUSTOM}, SHORT{PAPER_CUSTOM}});
        // 0 leaves a measure out and 9000 is beyond what the printer takes. Width and length are
        // drawn apart, so often only one of them needs help.
        const Size size = {pick({0, 980, 1100, 2100, 2160, 3200, 9000}), pick({0, 1480, 2200, 2794, 2970, 4500, 9000})};
        SCOPED_TRACE(testing::Message() << n << ": " << nPaper << ", " << testing::PrintToString(size));
        settings->dmDuplex = pick({DMDUP_SIMPLEX, DMDUP_VERTICAL});
        // Staples and holes are switched on without asking whether the paper allows them. The
        // first pass may take them back; what counts is that a second one changes nothing more.
        MainOf(settings).Staple.bOn = pick({0, 1});
        MainOf(settings).Punch.bOn = pick({0, 1});
        settings = Choose(settings, nPaper, size);
        const std::vector<LONG> once = describe(settings);
        EXPECT_EQ(describe(m_pDriver->Correct(settings)), once) << "merged again";
        // The result of the ticket is also the start of the next round, so small changes would add
        // up over the rounds.
        settings = SendByTicket(settings);
        EXPECT_EQ(describe(settings), once) << "by ticket";
    }
}

// ---- users without rights on the printer may have papers of their own, and send their letters to others ----

class Letters : public Roads {
protected:
    struct User {
        const WCHAR* szName;
        const char* szPaper;   // that he adds, if any
    };
    // Become compares the address of this array and not its text. The entry in USERS therefore has
    // to use this very name; another literal with the same letters would make an ordinary user.
    static constexpr char16_t ADMINISTRATOR[] = u"user";
    static constexpr User USERS[] = {
        {u"anna", "Programme,220,290"}, {ADMINISTRATOR, "Label,120,170"}, {u"bert", nullptr}, {u"carl", "Card,100,150"}};
    using Paper = std::tuple<std::string, LONG, LONG>;

    // Changes the user for all that follows. The driver is made anew as the last step, after the
    // name, the role and the access are set, so that it is opened as this user.
    void Become(const User& user) {
        host::Settings().user = user.szName;
        host::Settings().administrator = user.szName == ADMINISTRATOR;
        if (!host::Settings().administrator) host::SetAccess(COLOUR, user.szName, PRINTER_ACCESS_USE);
        Use(COLOUR);
    }
    std::vector<NamedValue> GetStoredPapers() {
        std::vector<NamedValue> papers = m_pDriver->GetPapers();
        // Stored papers have the numbers from PAPER_STORED_CUSTOM upwards; what lies below is none
        // of the user's making.
        std::erase_if(papers, [](const NamedValue& paper) { return paper.value < PAPER_STORED_CUSTOM; });
        return papers;
    }
    DeviceMode Choose(DeviceMode letter, const NamedValue& paper) {
        letter->dmPaperSize = static_cast<SHORT>(paper.value);
        // Without measures the size can come only from the paper that is stored under this number,
        // not from the letter as it was.
        letter->dmPaperWidth = letter->dmPaperLength = 0;
        return m_pDriver->Correct(letter);
    }
    // Looks the paper up as the present user, so the same letter may have a name for one and none
    // for another.
    static Paper GetPaper(DeviceMode letter) {
        const PrinterData pPrinter = Open();
        const SettingPaper paper = GetDocumentPaper(Settings(pPrinter.get(), letter.Get()));
        return {Utf8FromUtf16(paper.name), paper.size.cx, paper.size.cy};
    }
};

TEST_F(Letters, KeepTheirPaperAndTakeThoseThatTheirReaderIsOffered) {
    std::vector<std::tuple<std::string, DeviceMode, Paper>> letters;
    // Notes the paper while the writer is still the user. Later it would be looked up with the
    // reader's papers.
    const auto write = [&](const DeviceMode& letter) { letters.emplace_back(ToUtf8(host::Settings().user), letter, GetPaper(letter)); };
    // Everyone writes before anyone reads. A reader thus meets letters on papers that were added
    // after their own, and on those of users they know nothing of.
    for (const User& user : USERS) {
        Become(user);
        write(m_pDriver->GetUserSettings());
        if (user.szPaper) SetOptions({{16, user.szPaper}});
        for (const NamedValue& paper : GetStoredPapers()) write(Choose(m_pDriver->GetUserSettings(), paper));
    }
    for (const User& user : USERS) {
        Become(user);
        const std::vector<NamedValue> offered = GetStoredPapers();
        for (const auto& [writer, letter, paper] : letters) {
            const auto& [name, lWidth, lLength] = paper;
            SCOPED_TRACE(ToUtf8(user.szName) + " reads " + writer + "'s letter on \"" + name + "\"");
            const DeviceMode read = m_pDriver->Correct(letter);
            // Papers are matched by name, not by number, since two users may have different papers
            // under the same one.
            const bool bOffered = std::ranges::find(offered, name, &NamedValue::name) != offered.end();
            // The size stays in either case. The name stays only if the reader is offered such a
            // paper; otherwise the letter is on a nameless size.
            EXPECT_EQ(GetPaper(read), Paper(bOffered ? name : "", lWidth, lLength));
            // Having read a stranger's letter, the reader must still be able to put it on each of
            // their own papers, and a ticket must keep that.
            for (const NamedValue& other : offered) {
                const DeviceMode changed = Choose(read, other);
                EXPECT_EQ(std::get<std::string>(GetPaper(changed)), other.name);
                EXPECT_EQ(GetPaper(SendByTicket(changed)), GetPaper(changed));
            }
        }
    }
}

TEST_F(Roads, StoredPapersThatAreGoneLeaveTheirSizeAtMost) {
    for (const bool bSized : {false, true}) {
        DeviceMode settings = m_pDriver->GetUserSettings();
        // No paper was stored in this test, so the number names nothing. With measures it becomes
        // a custom paper of 1500 by 2500; without them nothing is left to go by and Letter takes
        // its place.
        settings->dmPaperSize = PAPER_STORED_CUSTOM;
        settings->dmPaperWidth = bSized ? 1500 : 0;
        settings->dmPaperLength = bSized ? 2500 : 0;
        settings = m_pDriver->Correct(settings);
        EXPECT_EQ(settings->dmPaperSize, bSized ? PAPER_CUSTOM : PAPER_LETTER);
        EXPECT_EQ(settings->dmPaperWidth, bSized ? 1500 : 0);
        EXPECT_EQ(MainOf(settings).wPaperSizeIndex, 0);
    }
}

TEST_F(Roads, TheScaleOfAProgramStays) {
    DeviceMode settings = m_pDriver->GetUserSettings();
    settings->dmFields |= DM_SCALE;
    settings->dmScale = 50;
    for (const char* szRoad : {"merged", "merged again"}) {
        settings = m_pDriver->Correct(settings);
        EXPECT_EQ(settings->dmScale, 50) << szRoad;
        // The mark has to stay along with the value. A scale that isn't marked as given may be
        // passed over in the next merge.
        EXPECT_TRUE(settings->dmFields & DM_SCALE) << szRoad;
    }
    settings = SendByTicket(settings);
    EXPECT_EQ(settings->dmScale, 50);
}

TEST_F(Roads, BetterQualitiesAreNeverCoarser) {
    for (const WCHAR* szPrinter : {COLOUR, MONO}) {
        Use(szPrinter);
        std::vector<SHORT> dots;
        for (const SHORT nQuality : {DMRES_DRAFT, DMRES_LOW, DMRES_MEDIUM, DMRES_HIGH}) {
            DeviceMode settings = m_pDriver->GetUserSettings();
            settings->dmPrintQuality = nQuality;
            // Leaves the quality as the only wish. What comes back in dmPrintQuality are dots per
            // inch.
            settings->dmYResolution = 0;
            dots.push_back(m_pDriver->Correct(settings)->dmPrintQuality);
        }
        // Neighbours may be equal, as a printer can have fewer steps than names, but the ends must
        // differ. The names themselves are -1 to -4 from draft to high, so values left as they
        // came would run downwards and fail.
        EXPECT_TRUE(std::ranges::is_sorted(dots)) << testing::PrintToString(dots);
        EXPECT_LT(dots.front(), dots.back());
    }
}

TEST_F(Roads, AnOwnQualityIsPrintedWhicheverWasChosenBefore) {
    for (const char* szBefore : {"0", "1", "2"})
        for (const auto& [szOwn, bFine] : {std::pair<const char*, bool>{"3,1,0,0", true}, {"3,2,0,0", false}}) {
            // Both go to the same option, a ready quality first and the own one after it. Fine
            // mode must follow the own one, whatever the first has set.
            SetOptions({{40, szBefore}, {40, szOwn}});
            DeviceMode settings = m_pDriver->GetUserSettings();
            EXPECT_EQ(MainOf(settings).Fine.bFineMode, bFine) << szBefore << ' ' << szOwn;
            settings = SendByTicket(settings);
            EXPECT_EQ(MainOf(settings).Fine.bFineMode, bFine) << szBefore << ' ' << szOwn;
        }
}

TEST_F(Roads, LocksHoldThePrintersDefaultWhicheverWaySettingsCome) {
    // 30 is 2 + 4 + 8 + 16, one bit for each lock. Option 22 comes first, so that both sides are
    // already the default when the lock closes on it.
    SetOptions({{22, "2"}, {3107, "30"}});   // colour, toner, both sides and pages per sheet
    DeviceMode settings = m_pDriver->GetUserSettings();
    // Wishes against each lock, in the public fields and in the private block, since either could
    // be the one that gets through. The rights are added as if the sender could unlock the printer
    // by themselves.
    const auto choose = [&] {
        settings->dmDuplex = DMDUP_SIMPLEX;
        settings->dmColor = DMCOLOR_COLOR;
        MainOf(settings).Color.nColorMode = COLORMODE_FULL;
        MainOf(settings).DuplexFlags.bDuplex = 0;
        SetPagesPerSheet(MainOf(settings), 4);
        NoteRights(MainOf(settings));
    };
    const auto expectDefault = [](DeviceMode held, const char* szRoad) {
        EXPECT_EQ(held->dmDuplex, DMDUP_VERTICAL) << szRoad;
        EXPECT_EQ(held->dmColor, DMCOLOR_MONOCHROME) << szRoad;
        EXPECT_EQ(MainOf(held).wPagesPerSheet, 1) << szRoad;
        EXPECT_FALSE(HasRights(MainOf(held))) << szRoad;
    };
    // Repeated before each road, so that each starts from the same wishes.
    choose();
    expectDefault(m_pDriver->Correct(settings), "merged");
    choose();
    expectDefault(SendByTicket(settings), "by ticket");
    choose();
    expectDefault(m_pDriver->Convert(settings), "converted");
    choose();
    // Here the wishes go into the store themselves. It is enough that they are gone when the
    // settings are read again.
    m_pDriver->StoreUserSettings(settings);
    expectDefault(m_pDriver->GetUserSettings(), "stored");
}

TEST_F(Roads, LockedBookletsCanBeStapledInTheirTray) {
    constexpr WORD FOLDING_UNIT = 4;
    SetOptions({{23, "1"}});
    // These are single bits of the same option. A booklet needs both sides and several pages on
    // one, so either lock touches it while it is the default itself.
    for (const char* szLocks : {"8", "16"}) {   // both sides, pages per sheet
        SetOptions({{3107, szLocks}});
        DeviceMode settings = m_pDriver->GetUserSettings();
        MainOf(settings).wOutputBinIndex = FOLDING_UNIT;
        for (const bool bTicket : {false, true}) {
            // The ticket is made from the merged settings of the first pass, so the tray and the
            // staples have to hold through both.
            settings = bTicket ? SendByTicket(settings) : m_pDriver->Correct(settings);
            EXPECT_TRUE(IsBookletMade(MainOf(settings)) && IsStapledInFold(MainOf(settings))) << szLocks << bTicket;
            EXPECT_EQ(MainOf(settings).wOutputBinIndex, FOLDING_UNIT) << szLocks << bTicket;
        }
    }
}

TEST_F(Roads, OnlyThePrintersDefaultAllowsColour) {
    SetOptions({{3104, "1"}});
    for (const bool bAllowed : {false, true}) {
        DeviceMode usual = m_pDriver->GetUserSettings();
        // Fills in the rest of what only the driver may write, then sets the one right that this
        // test varies.
        NoteRights(MainOf(usual));
        MainOf(usual).bColorAllowed = bAllowed;
        // Level 8 is the printer's default for all users. It is written through the system and not
        // by the driver, so the rights get there as they are.
        PRINTER_INFO_8W info = {usual.Get()};
        EXPECT_TRUE(SetPrinterW(OpenPrinterByName(COLOUR, PRINTER_ALL_ACCESS).get(), 8, reinterpret_cast<BYTE*>(&info), 0));
        DeviceMode settings = m_pDriver->GetUserSettings();
        // The document claims the right for itself. That must have no effect: colour stays only if
        // the default has it.
        MainOf(settings).bColorAllowed = 1;
        MainOf(settings).Color.nColorMode = COLORMODE_FULL;
        settings->dmColor = DMCOLOR_COLOR;
        settings = m_pDriver->Correct(settings);
        EXPECT_EQ(settings->dmColor, bAllowed ? DMCOLOR_COLOR : DMCOLOR_MONOCHROME);
        EXPECT_EQ(MainOf(settings).bColorAllowed, bAllowed);

        SetOptions({{3, "2"}});   // saves the default
        // The forced settings and the policy must have gone when the default was saved, while the
        // right to colour stays. With it, HasRights is true by that member alone; without it,
        // nothing may be left.
        EXPECT_EQ(HasRights(MainOf(usual = m_pDriver->GetUserSettings())), bAllowed) << "what an older driver left there is gone";
    }
}

TEST_F(Roads, NothingUsesDevicesThatAreGone) {
    constexpr WORD CASSETTE3 = 3, FINISHER = 2;
    DeviceMode settings = m_pDriver->GetUserSettings();
    settings->dmDefaultSource = SOURCE_CASSETTE3;
    PD_MAIN& main = MainOf(settings);
    main.wPaperSourceIndex = CASSETTE3;
    main.wOutputBinIndex = FINISHER;
    main.Staple.bOn = main.Staple.bAllowed = main.Punch.bOn = main.Punch.bAllowed = main.Fold.bBiFold = 1;
    // The devices go only after the settings were made, so these still ask for the third cassette,
    // the finisher's tray, staples, holes and a fold. Settings taken later might not name them at
    // all.
    SetOptions({{3005, "0"}});
    for (const bool bTicket : {false, true}) {
        // Both rounds start from the same old settings, not from each other, so the ticket road
        // has to drop the devices by itself.
        DeviceMode corrected = bTicket ? SendByTicket(settings) : m_pDriver->Correct(settings);
        const PD_MAIN& result = MainOf(corrected);
        EXPECT_EQ(corrected->dmDefaultSource, SOURCE_AUTO);
        EXPECT_EQ(result.wOutputBinIndex, 0);
        EXPECT_FALSE(result.Staple.bOn || result.Punch.bOn || result.Fold.bBiFold);
    }
}

TEST_F(Roads, OptionsKnowWhatWasJustRemoved) {
    constexpr char FINISHER_BIN[] = "29";
    // The bin is accepted at first, which shows that the refusal below comes from the change in
    // between.
    SetOptions({{61, FINISHER_BIN}});
    // One list means one PrinterOptions. It has to notice that its own second change took the bin
    // away, although it was opened when the bin was still there.
    EXPECT_THROW(SetOptions({{61, "0"}, {3005, "1"}, {61, FINISHER_BIN}}), std::runtime_error);
}

TEST_F(Roads, ReassignedSourcesAreToldByTheirNewIds) {
    constexpr SHORT NEW_ID = 302;
    // Pairs of a source's index and its new id. 2,302 gives the second source the id 302, so both
    // the new id and the former SOURCE_CASSETTE2 must lead to index 2 and be told as 302.
    SetOptions({{3404, "0,7;1,301;2,302;3,303;4,304;5,4"}});
    for (const SHORT nChosen : {NEW_ID, SHORT{SOURCE_CASSETTE2}})   // the latter before it got its new id
        for (const bool bTicket : {false, true}) {
            DeviceMode settings = m_pDriver->GetUserSettings();
            settings->dmDefaultSource = nChosen;
            settings = bTicket ? SendByTicket(settings) : m_pDriver->Correct(settings);
            EXPECT_EQ(settings->dmDefaultSource, NEW_ID) << nChosen << bTicket;
            EXPECT_EQ(MainOf(settings).wPaperSourceIndex, 2) << nChosen << bTicket;
        }
}

// Staples in the fold make a booklet, in a tray that stitches all of them.
TEST_F(Roads, StitchedBookletsCanBeLeftAgain) {
    constexpr auto SADDLE = "1,1";
    // Two ways out: taking the staples away or ending the booklet. Since each needs the other in
    // this tray, either must end both and free the tray.
    for (const auto& [dwOption, szOff] : {std::pair<DWORD, const char*>{64, "0,0"}, {23, "0"}}) {
        SetOptions({{64, SADDLE}});
        DeviceMode settings = m_pDriver->GetUserSettings();
        EXPECT_TRUE(MainOf(settings).Staple.bOn && MainOf(settings).Booklet.bBooklet) << dwOption;
        SetOptions({{dwOption, szOff}});
        settings = m_pDriver->GetUserSettings();
        EXPECT_FALSE(MainOf(settings).Staple.bOn) << dwOption;
        EXPECT_EQ(MainOf(settings).wOutputBinIndex, 0) << dwOption;
    }
    EXPECT_EQ(m_pDriver->GetUserSettings()->dmDuplex, DMDUP_SIMPLEX);   // nobody has wished for more
}

// A cover, single sheets or a booklet can need another number of pages on a side. Once that is
// given up, the user's own number has to be back, with no booklet left over.
TEST_F(Roads, PagesPerSheetComeBackWithoutWhatNeededOthers) {
    constexpr std::pair<std::pair<DWORD, const char*>, std::pair<DWORD, const char*>> CHOICES[] = {
        {{8, "1,0,1"}, {8, "0"}}, {{9, "1,2 5,0,1"}, {9, "0"}}, {{64, "1,1"}, {64, "1,2"}}};
    for (const char* szOwn : {"1,0,12", "2,0,12", "6,0,12"})
        for (const auto& [begin, end] : CHOICES) {
            SetOptions({{20, szOwn}});
            DeviceMode settings = m_pDriver->GetUserSettings();
            // The number is read back from the settings and not taken from the string, so the test
            // compares only before and after.
            const WORD wOwn = MainOf(settings).wPagesPerSheet;
            SetOptions({begin, end});
            settings = m_pDriver->GetUserSettings();
            EXPECT_EQ(MainOf(settings).wPagesPerSheet, wOwn) << begin.first;
            EXPECT_FALSE(MainOf(settings).Booklet.bBooklet);
        }
}

// Options choose, and a print window that works with tickets takes one thing back.
TEST_F(Roads, AWindowEndsOnlyWhatIsGivenUpThere) {
    constexpr XmlName BINDING = Psk(u"JobBindAllDocuments"), STAPLES = Psk(u"JobStapleAllDocuments"), BIN = Psk(u"PageOutputBin");
    struct Layout {
        bool bBooklet;
        WORD wPages, wBin;
        bool operator==(const Layout&) const = default;
    };
    constexpr WORD INNER = 1, FINISHER = 2, FOLDING_UNIT = 4;
    // Each case runs its options, then sets one feature in the ticket. With four pages per sheet
    // and then a booklet, ending the binding must bring back 4. If 2 was chosen after the booklet,
    // it is 2. Staples in the fold alone take their booklet with them, but one that was also
    // chosen by option 23 stays with 2 pages.
    const struct {
        std::vector<std::pair<DWORD, const char*>> options;
        XmlName feature, option;
        Layout left;
    } cases[] = {
        {{{20, "2,0,12"}, {23, "1"}}, BINDING, Psk(u"None"), {false, 2, 0}},
        {{{20, "4,0,12"}, {23, "1"}}, BINDING, Psk(u"None"), {false, 4, 0}},
        {{{20, "4,0,12"}, {23, "1"}, {20, "2,0,12"}}, BINDING, Psk(u"None"), {false, 2, 0}},
        {{{64, "1,1"}}, STAPLES, Psk(u"None"), {false, 1, 0}},
        {{{64, "1,1"}, {23, "1"}}, STAPLES, Psk(u"None"), {true, 2, 0}},
        {{{64, "1,1"}}, STAPLES, Psk(u"StapleTopLeft"), {false, 1, FINISHER}},
        {{{20, "4,0,12"}, {23, "1"}, {64, "1,1"}}, STAPLES, Psk(u"StapleTopLeft"), {false, 4, FINISHER}},
        {{{64, "1,2"}}, STAPLES, Psk(u"SaddleStitch"), {true, 2, FOLDING_UNIT}},
        {{{64, "1,2"}, {64, "0,0"}}, STAPLES, Psk(u"SaddleStitch"), {true, 2, FOLDING_UNIT}},
        {{{65, "1,2"}}, STAPLES, Psk(u"SaddleStitch"), {true, 2, FOLDING_UNIT}},
        {{{64, "1,1"}}, BIN, Priv(u"DestInnerTray"), {true, 2, INNER}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        // Options outlast a case, so the next one would start with what the last has left. This
        // puts staples, holes, tray, booklet and pages back to nothing.
        SetOptions({{64, "0,0"}, {65, "0,2"}, {60, "0"}, {23, "0"}, {20, "1,0,12"}});
        // One call for each option, and so a new PrinterOptions each time. What was chosen before
        // a booklet must be known from the stored settings alone.
        for (const auto& option : each.options) SetOptions({option});
        DeviceMode settings = m_pDriver->GetUserSettings();
        TicketProvider provider(*m_pDriver);
        const XmlDocumentPtr pTicket = provider.GetTicket(settings);
        QzPTXMLHandler ticket;
        ticket.AttachDocument(pTicket.Get());
        ElementPtr pFeature, pOption;
        // ASSERT, because the following steps use the element that this one hands out.
        ASSERT_EQ(ticket.WriteFeature(nullptr, each.feature, pFeature.Out()), S_OK);
        ASSERT_EQ(ticket.CreateOption(pFeature.Get(), each.option, pOption.Out()), S_OK);
        // The settings still hold the old layout. What the ticket gives up has to win over them,
        // and what it doesn't mention must stay.
        settings = provider.ReadTicket(*pTicket.Get(), settings);
        const PD_MAIN& main = MainOf(settings);
        // The extra brackets keep the macro from taking the commas in the braces for its own.
        EXPECT_EQ((Layout{main.Booklet.bBooklet != 0, main.wPagesPerSheet, main.wOutputBinIndex}), each.left);
    }
}

// ---- a document's own settings count, whatever the printer has for others ----

class Documents : public Roads {
protected:
    bool PrintsPostersAndWatermarks() const override { return true; }
};

TEST_F(Documents, ReachTheEdgeOfTheSheetWhenOthersArePosters) {
    SetOptions({{26, "1"}});
    // Taken while printing to the edge is on, and kept while the user's settings change to a
    // poster below.
    DeviceMode document = m_pDriver->GetUserSettings();
    SetOptions({{26, "0"}, {25, "2,2,3,0,0"}});
    DeviceMode poster = m_pDriver->GetUserSettings(), merged = m_pDriver->Correct(document), converted = m_pDriver->Convert(document);
    // Shows that the user's settings have really lost it. Without this the two checks below could
    // pass by taking it from there.
    EXPECT_FALSE(MainOf(poster).FullBleed.bFullBleed);
    EXPECT_TRUE(MainOf(merged).FullBleed.bFullBleed);
    EXPECT_TRUE(MainOf(converted).FullBleed.bFullBleed);
}

// Who usually makes PDF files, which can be neither kept nor stapled, may print one on paper.
TEST_F(Roads, DocumentsHaveWhatTheirOwnLanguageCanDo) {
    constexpr BYTE LANGUAGES[] = {PDL_PCLXL, PDL_PCL5C, PDL_VPDL, PDL_PDF, PDL_XPS};
    // Starts from the stored settings, changes the language and then asks for storing and
    // stapling. The wishes come after the language, so that only Correct decides what this
    // language can do.
    const auto print = [this](BYTE bPdlID) {
        DeviceMode settings = m_pDriver->GetUserSettings();
        EXPECT_TRUE(ChangePdlSetting(*Open(), *settings, [=](PRINTER_SETUP& setup) { setup.bPdlID = bPdlID; }));
        PD_MAIN& main = MainOf(settings);
        main.JobStorage.bJobRetention = main.Staple.bOn = 1;
        main.JobStorage.wJobRetentionMode = STORAGE_PRIVATE_PRINT;
        return m_pDriver->Correct(settings);
    };
    const auto describe = [](DeviceMode settings) {
        const PD_MAIN& main = MainOf(settings);
        return std::tuple(DWORD{main.JobStorage.bJobRetention}, DWORD{main.JobStorage.wJobRetentionMode}, DWORD{main.Staple.bOn});
    };
    const DeviceMode usual = m_pDriver->GetUserSettings();
    for (const BYTE bUsual : LANGUAGES) {
        m_pDriver->StoreUserSettings(usual);
        // print starts from what is stored, so the usual settings were put back a line earlier.
        // Otherwise each round would build on the language of the one before.
        m_pDriver->StoreUserSettings(print(bUsual));
        for (const BYTE bChosen : LANGUAGES) {
            const DeviceMode document = print(bChosen);
            // Only the document's own language decides: with PDF both wishes go, with the others
            // both stay, even if the user usually makes PDF. The mode is kept in either case. The
            // plus prints the byte as a number.
            EXPECT_EQ(describe(document), (std::tuple(bChosen != PDL_PDF, STORAGE_PRIVATE_PRINT, bChosen != PDL_PDF))) << +bChosen;
            EXPECT_EQ(describe(SendByTicket(document)), describe(document)) << +bUsual << ", document " << +bChosen;
        }
    }
}

// PDF has no booklets; they come back with another language.
TEST_F(Roads, BookletsHaveTwoPagesOnASide) {
    for (const bool bLanguage : {true, false}) {
        SetOptions({{23, "1"}});
        // Goes to PDF, where the booklet can't be, and back again. The other round leaves the
        // language alone and asks for one page on a side, which a booklet must not take over.
        for (const char* szLanguage : {"7", "0"})
            if (bLanguage) SetOptions({{3300, szLanguage}});
        if (!bLanguage) SetOptions({{20, "1"}});
        DeviceMode settings = m_pDriver->GetUserSettings();
        EXPECT_TRUE(IsBookletMade(MainOf(settings))) << bLanguage;
        EXPECT_EQ(MainOf(settings).wPagesPerSheet, 2) << bLanguage;
    }
}

TEST_F(Roads, OptionsRefuseWhatTheRulesTakeBack) {
    SetOptions({{7, "2"}});   // transparencies
    // Transparencies can be neither stapled nor punched in this way. The option has to throw, as
    // whoever set it would otherwise believe that it was taken.
    for (const auto& [dwOption, szValue] : {std::pair<DWORD, const char*>{64, "1,2"}, {65, "1,2"}})
        EXPECT_THROW(SetOptions({{dwOption, szValue}}), std::runtime_error) << dwOption;
}

}   // namespace
