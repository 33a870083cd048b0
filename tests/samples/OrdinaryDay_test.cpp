// An ordinary day's work in each program that the driver knows: of somebody who may only print, on a printer of this computer and on one
// whose server holds nothing of the driver. It comes out as an administrator's in a program that the driver doesn't know, who prints each
// document by itself.
#include "api/ModelIds.h"
#include "host/PlatformText.h"
#include "host/PrinterOptions.h"
#include "host/SheetPerson.h"
#include "host/TicketProvider.h"
#include "printerdata/PdlSetting.h"
#include "settings/Finishing.h"
#include "settings/PagesPerSheet.h"
#include "tests/StoredValues.h"
#include "tests/docevent/JobTest.h"
#include "tests/printerdata/DevModes.h"

namespace {

struct Program {
    const WCHAR* szPath;
    const WCHAR* szInFront = u"";   // for which it works
    bool bHasUserKey = true;        // else it works for all users
    bool bMayStore = true;          // else its token is restricted
};
constexpr Program UNKNOWN = {u"C:\\Program Files\\Editor\\editor.exe"};

struct Programs {
    const char* szName;
    std::vector<Program> programs;
    // Found by googletest, which then shows the name in its messages in place of the bytes.
    friend void PrintTo(const Programs& programs, std::ostream* pOut) { *pOut << programs.szName; }
};
// Each group is one test. The unknown program has its own, in which a difference can only come
// from the user, the printer or the shared device context, as the program is that of the expected
// work.
const Programs PROGRAMS[] = {
    {"Unknown", {UNKNOWN}},
    {"Desktop",
     {{u"C:\\Windows\\explorer.exe"},
      {u"C:\\Windows\\System32\\printui.exe"},
      {u"C:\\Windows\\System32\\rundll32.exe"},
      {u"C:\\Windows\\System32\\mmc.exe"}}},
    {"Helpers",
     {{u"C:\\Windows\\System32\\spoolsv.exe"},
      {u"C:\\Windows\\System32\\dllhost.exe"},
      {.szPath = u"C:\\Windows\\System32\\printisolationhost.exe", .bHasUserKey = false},
      {u"C:\\Windows\\splwow64.exe", UNKNOWN.szPath},
      {u"C:\\Windows\\splwow64.exe", u"C:\\Program Files (x86)\\Office\\EXCEL.EXE"},
      {u"C:\\Windows\\splwow64.exe", u"C:\\Program Files (x86)\\Office\\POWERPNT.EXE"}}},
    {"Pictures",
     {{u"C:\\Program Files\\Photos\\WindowsPhotoGallery.exe"},
      {u"C:\\Program Files\\Photos\\WLXPhotoGallery.exe"},
      {u"C:\\Program Files\\Office\\OIS.EXE"}}},
    {"Office",
     {{u"C:\\Program Files\\Office\\EXCEL.EXE"},
      {u"C:\\Program Files\\Office\\POWERPNT.EXE"},
      {u"C:\\Program Files\\Office\\OUTLOOK.EXE"},
      {u"C:\\Program Files\\Outlook Express\\msimn.exe"}}},
    {"Readers",
     {{.szPath = u"C:\\Program Files\\Reader\\AcroRd32.exe", .bMayStore = false},
      {.szPath = u"C:\\Program Files\\Browser\\chrome.exe", .bMayStore = false},
      {.szPath = u"C:\\Program Files\\Browser\\msedge.exe", .bMayStore = false},
      {.szPath = u"C:\\Program Files\\Internet Explorer\\iexplore.exe", .bMayStore = false}}},
};

struct Document {
    const char* szName;
    void (*choose)(CPrinterData& printer, DEVMODEW& devMode, PD_MAIN& main);
    // Asked of the settings that a job was made with, after the preferences, so it may also look
    // for what was chosen there, such as the 12 copies of the booklet.
    bool (*isAsChosen)(DEVMODEW& devMode, const PD_MAIN& main);
    std::vector<std::pair<const char*, const char*>> preferences{};   // controls and what is chosen there
};
// The order matters where one device context serves them all: the letter comes after the PDF
// document and checks that the printer language isn't PDF, so a reset mustn't carry over the
// language of the job before.
const Document DOCUMENTS[] = {
    {"card of 130 x 200 mm in black and white, with a watermark",
     [](CPrinterData&, DEVMODEW& devMode, PD_MAIN&) {
         auto* const pWatermark = FindBlock<PD_WATERMARK>(&devMode);
         if (!pWatermark) return;
         pWatermark->bWatermarkOn = 1;
         std::memcpy(&pWatermark->wszText, u"DRAFT", sizeof u"DRAFT");
     },
     [](DEVMODEW& devMode, const PD_MAIN&) {
         const auto* const pWatermark = FindBlock<PD_WATERMARK>(&devMode);
         // The public fields are in tenths of a millimetre, so 130 x 200 mm from the sheet are
         // 1300 x 2000.
         return devMode.dmPaperSize == DMPAPER_USER && devMode.dmPaperWidth == 1300 && devMode.dmPaperLength == 2000 &&
                devMode.dmColor == DMCOLOR_MONOCHROME && pWatermark && pWatermark->bWatermarkOn;
     },
     {{"Paper size", "Custom"}, {"Width (mm)", "130"}, {"Length (mm)", "200"}, {"Colour mode", "Black and white"}}},
    {"handout with four pages a side, turned at the short edge and stapled",
     [](CPrinterData&, DEVMODEW& devMode, PD_MAIN& main) {
         SetPagesPerSheet(main, 4);
         main.DuplexFlags.bDuplex = 1;
         // Contradicts the public field below, which has to win: isAsChosen asks for
         // DMDUP_HORIZONTAL.
         main.Duplex.wDuplex = DMDUP_VERTICAL;
         devMode.dmDuplex = DMDUP_HORIZONTAL;   // programs change only the public field
     },
     [](DEVMODEW& devMode, const PD_MAIN& main) {
         return main.wPagesPerSheet == 4 && devMode.dmDuplex == DMDUP_HORIZONTAL && main.Staple.bOn;
     },
     {{"Staples", "Two staples"}}},
    {"booklet on a stored paper",
     [](CPrinterData&, DEVMODEW& devMode, PD_MAIN& main) {
         devMode.dmPaperSize = PAPER_STORED_CUSTOM;
         main.Booklet.bBooklet = main.Booklet.bBookletAllowed = 1;
     },
     [](DEVMODEW& devMode, const PD_MAIN& main) {
         return devMode.dmPaperSize == PAPER_STORED_CUSTOM && IsBookletMade(main) && devMode.dmCopies == 12;
     },
     {{"Copies", "12"}}},
    {"PDF",
     [](CPrinterData& printer, DEVMODEW& devMode, PD_MAIN& main) {
         main.wPDL = PDL_PDF;
         ChangePdlSetting(printer, devMode, [](PRINTER_SETUP& setup) {
             setup.bPdlID = PDL_PDF;
             setup.PdfSaveFlags.bPdfSaveToFile = 1;
         });
     },
     [](DEVMODEW&, const PD_MAIN& main) { return main.wPDL == PDL_PDF; }},
    {"letter", [](CPrinterData&, DEVMODEW&, PD_MAIN&) {}, [](DEVMODEW&, const PD_MAIN& main) { return main.wPDL != PDL_PDF; }},
};

constexpr struct {
    WORD wIndex;
    // Bytes that an entry takes, in wide characters where it is text: 64 of them for a paper name
    // are 128, and 24 for a bin name 48.
    SIZE_T cbEntry;   // 0: a number
} CAPABILITIES[] = {
    {DC_PAPERS, 2},           {DC_PAPERNAMES, 128},    {DC_PAPERSIZE, 8},    {DC_BINS, 2},      {DC_BINNAMES, 48}, {DC_MEDIATYPES, 4},
    {DC_MEDIATYPENAMES, 128}, {DC_ENUMRESOLUTIONS, 8}, {DC_PERSONALITY, 64}, {DC_FIELDS, 0},    {DC_DUPLEX, 0},    {DC_STAPLE, 0},
    {DC_COLORDEVICE, 0},      {DC_COPIES, 0},          {DC_MINEXTENT, 0},    {DC_MAXEXTENT, 0},
};

// ---- results ------------------------------------------------------------------------------------------------------------------------
struct Result {
    // Names document and step for the message of a failure; it isn't compared.
    std::string step;
    Bytes settings;
    std::string text{};
};
using Results = std::vector<Result>;

// What may differ in the settings.
constexpr void (*DIFFERENCES[])(DEVMODEW& devMode) = {
    // Each printer has its own name.
    [](DEVMODEW& devMode) { std::memset(&devMode.dmDeviceName, 0, sizeof devMode.dmDeviceName); },
    // OK in the desktop's own programs makes the printer language the newest one.
    [](DEVMODEW& devMode) {
        if (auto* const pSetting = FindBlock<PD_PDLSETTING>(&devMode)) pSetting->dwSaveDate = pSetting->dwSaveTime = 0;
    },
    // Papers that a user adds are stored with him where he may not change the printer.
    [](DEVMODEW& devMode) {
        if (auto* const pMain = FindBlock<PD_MAIN>(&devMode)) pMain->bCustomPaperPerUser = 0;
    },
};

// Settings go through here before they are noted, in the expected work as in the compared one, so
// the permitted differences are gone on both sides. Only the copy is cleared; the work goes on
// with the full settings.
Bytes CopyOf(DEVMODEW* pDevMode) {
    Bytes settings = CopyDevMode(pDevMode);
    for (const auto forget : DIFFERENCES) forget(*reinterpret_cast<DEVMODEW*>(settings.data()));
    return settings;
}

// Without the copy of the settings that the driver puts into it.
std::string GetText(IXMLDOMDocument2& ticket) {
    std::string text = IndentXml(ticket);
    // A ticket without the snapshot is returned whole. If the closing tag doesn't follow, nEnd is
    // npos and erase takes the rest of the text.
    const SIZE_T nStart = text.find("PageDevmodeSnapshot"), nEnd = text.find("</psf:ParameterInit>", nStart);
    return nStart == text.npos ? text : text.erase(nStart, nEnd - nStart);
}

// Turns an offset in the bytes into a place that can be looked up. If block 5 starts at byte 220
// and has 100 bytes, byte 230 becomes "block 5 +10"; byte 40 lies in no block and stays "+40".
std::string DescribePlace(Bytes& settings, SIZE_T nOffset) {
    auto* const pDevMode = reinterpret_cast<DEVMODEW*>(settings.data());
    for (const PD_HEADER* pBlock : PrivateBlockChain(pDevMode)) {
        const SIZE_T nStart = reinterpret_cast<const BYTE*>(pBlock) - settings.data();
        if (nOffset >= nStart && nOffset < nStart + pBlock->dwSize)
            return "block " + std::to_string(pBlock->wMainID) + " +" + std::to_string(nOffset - nStart);
    }
    return "+" + std::to_string(nOffset);
}
std::string Describe(Result& result, const Result& expected) {   // empty: they are the same
    constexpr SIZE_T AROUND = 100, ENOUGH = 200;
    std::string places;
    for (const SIZE_T nOffset : GetDifferences(result.settings, expected.settings))
        if (places.size() < ENOUGH) places += " " + DescribePlace(result.settings, nOffset);
    if (result.text == expected.text) return places;
    // Shows the texts from up to 100 characters before the first difference: one at 250 gives a
    // start of 150, one at 30 a start of 0, as min keeps the subtraction from going below zero.
    // nStart is at most the length of the shorter text, so both substr calls are within range.
    const SIZE_T nAt = std::ranges::mismatch(result.text, expected.text).in1 - result.text.begin(), nStart = nAt - std::min(nAt, AROUND);
    return places + " \"" + result.text.substr(nStart, ENOUGH) + "\" in place of \"" + expected.text.substr(nStart, ENOUGH) + "\"";
}

// ---- the work -----------------------------------------------------------------------------------------------------------------------
enum class Contexts { OneForEach, OneForAll };   // device contexts of the documents

// Does a day's work on one printer and notes the outcome of each step. Two days are compared step
// by step, so the steps must come in the same order whatever the program or context. Work moves
// its results out, so a Day is good for one call.
class Day {
public:
    explicit Day(const WCHAR* szPrinter) : m_driver(ToUtf8(szPrinter)), m_usual(m_driver.GetUserSettings()) {}

    Results Work(Contexts contexts) {
        Note("usual settings", CopyOf(m_usual.Get()));
        AskForCapabilities();
        TicketProvider tickets(m_driver);
        Note("print capabilities", {}, IndentXml(*tickets.GetCapabilities().Get()));
        std::optional<TestJob> job;
        for (const Document& document : DOCUMENTS) {
            m_document = document.szName;
            DeviceMode settings = Choose(document);
            if (!document.preferences.empty()) UsePreferences(settings, document);
            UseTicket(tickets, settings);
            // With OneForAll the first document creates the job and the later ones reset it; with
            // OneForEach emplace replaces it for each document.
            const bool bReset = job && contexts == Contexts::OneForAll;
            if (!bReset) job.emplace(m_driver.GetName().c_str(), m_driver.GetModule().Find<PFN_DRVDOCUMENTEVENT>("DrvDocumentEvent"));
            Print(*job, settings, bReset, document);
        }
        return std::move(m_results);
    }

private:
    void Note(const std::string& step, Bytes settings, std::string text = "") {
        m_results.push_back({m_document + ", " + step, std::move(settings), std::move(text)});
    }

    void AskForCapabilities() {
        for (const auto& [wIndex, cbEntry] : CAPABILITIES) {
            // Asked twice where the answer is a list: first for the number of entries, then to
            // fill the buffer. 5 papers of 2 bytes make 10. The raw bytes go into the text, which
            // may therefore hold nulls.
            const DWORD dwAnswer = m_driver.Ask(wIndex);
            std::string list(dwAnswer * cbEntry, '\0');
            if (cbEntry) m_driver.Ask(wIndex, list.data());
            Note("capability " + std::to_string(wIndex), {}, std::to_string(dwAnswer) + list);
        }
    }

    DeviceMode Choose(const Document& document) {
        // A copy, so that no document starts from the choices of another.
        DeviceMode settings = m_usual;
        PD_MAIN* const pMain = FindBlock<PD_MAIN>(settings.Get());
        if (!pMain) throw std::runtime_error("The settings lack the driver's own.");
        document.choose(*m_driver.OpenSettings(), *settings, *pMain);
        settings = m_driver.Correct(settings);
        Note("merged", CopyOf(settings.Get()));
        return settings;
    }

    void UsePreferences(DeviceMode& settings, const Document& document) {
        constexpr DWORD PREFERENCES = DM_IN_BUFFER | DM_OUT_BUFFER | DM_PROMPT | DM_USER_DEFAULT;
        // Set up before the sheet is opened, because the controls have to be set and OK clicked
        // before OpenSheet can return with what was chosen.
        host::OnSheet([&](HWND hwndSheet) {
            for (const auto& [szControl, szValue] : document.preferences) SheetPerson(hwndSheet).Set(szControl, szValue);
            host::Click(hwndSheet, IDOK);
        });
        DeviceMode chosen = settings;
        const HMODULE hModule = m_driver.GetModule().GetHandle();
        const LONG lResult = host::OpenSheet(hModule, nullptr, m_driver.GetName(), settings.Get(), chosen.Get(), PREFERENCES);
        Note("preferences", CopyOf(chosen.Get()), std::to_string(lResult));
        m_driver.StoreUserSettings(chosen);
        // From here on the document has what was stored and read back, not what the sheet
        // returned.
        settings = m_driver.GetUserSettings();
        Note("stored", CopyOf(settings.Get()));
        // Puts the user's settings back, since what is stored outlasts this document.
        m_driver.StoreUserSettings(m_usual);
        Note("converted", CopyOf(m_driver.Convert(settings).Get()));
    }

    void UseTicket(TicketProvider& tickets, DeviceMode& settings) {
        const XmlDocumentPtr pTicket = tickets.GetTicket(settings);
        Note("ticket", {}, GetText(*pTicket.Get()));
        Note("read ticket", CopyOf(tickets.ReadTicket(*pTicket.Get(), settings).Get()));
    }

    void Print(TestJob& job, DeviceMode& settings, bool bReset, const Document& document) {
        // Both give the settings that the job really has, which may differ from those asked for;
        // empty bytes mean a refusal.
        Bytes made = bReset ? job.Reset(settings.Get()) : job.Create(settings.Get());
        if (made.empty()) throw std::runtime_error("The job is refused.");
        auto* const pMade = reinterpret_cast<DEVMODEW*>(made.data());
        EXPECT_TRUE(document.isAsChosen(*pMade, *FindBlock<PD_MAIN>(pMade))) << document.szName;
        Note("job", CopyOf(pMade));
        EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS) << document.szName;
        // One page, in the order in which a program reports it: the page begins and ends, then the
        // document.
        for (const int nEvent : {DOCUMENTEVENT_STARTPAGE, DOCUMENTEVENT_ENDPAGE, DOCUMENTEVENT_ENDDOC, DOCUMENTEVENT_ENDDOCPOST})
            job.Tell(nEvent);
    }

    // Must stay before m_usual, which the constructor fills from it.
    PrinterDriver m_driver;
    DeviceMode m_usual;
    std::string m_document = "morning";
    Results m_results;
};

class OrdinaryDay : public JobTest, public testing::WithParamInterface<Programs> {
protected:
    bool PrintsPostersAndWatermarks() const override { return true; }
    void SetUp() override {
        JobTest::SetUp();
        host::Settings().clock = 0x01DB000000000000;   // stamps tell the time
        host::OnSaveAs([](const host::Text&) { return u"C:\\Users\\Public\\Minutes.pdf"; });
    }

    static void Start(const Program& program) {
        host::Settings().programPath = program.szPath;
        host::Settings().foregroundProgram = program.szInFront;
        host::Settings().currentUserKey = program.bHasUserKey;
        constexpr int ALWAYS = 1'000'000;
        // Both calls are set up anew for each program, with a count of 0 for one that may store,
        // so that the refusals meant for a restricted program don't stay on for the next.
        for (const char* szStore : {"RegCreateKeyExW", "RegSetValueExW"})
            host::Fail(szStore, ERROR_ACCESS_DENIED, 0, program.bMayStore ? 0 : ALWAYS);
    }
    static void StorePaper(const WCHAR* szPrinter) {
        PrinterDriver driver(ToUtf8(szPrinter));
        PrinterOptions(driver, ToUtf8(szPrinter)).Change(*FindOption(16), "", "Programme,220,290");
    }
    // The try block takes in the whole function, so a refused job or missing settings fail this
    // printer's check and the test goes on with the next.
    static void ExpectSameWork(const WCHAR* szPrinter, const Results& expected) try {
        Results results = Day(szPrinter).Work(Contexts::OneForAll);
        ASSERT_EQ(results.size(), expected.size());
        for (SIZE_T n = 0; n < expected.size(); ++n) EXPECT_EQ(Describe(results[n], expected[n]), "") << expected[n].step;
    } catch (const std::runtime_error& error) { ADD_FAILURE() << error.what(); }
};

TEST_P(OrdinaryDay, IsThatOfAnAdministrator) {
    Start(UNKNOWN);
    PrinterDriver(ToUtf8(COLOUR)).Tell(PRINTER_EVENT_INITIALIZE);
    StorePaper(COLOUR);
    // The expected work has to be done before BecomeClient, while the user still is an
    // administrator, and with a device context for each document.
    const Results expected = Day(COLOUR).Work(Contexts::OneForEach);
    BecomeClient();
    EXPECT_TRUE(PrinterDriver(ToUtf8(CONNECTION)).Tell(PRINTER_EVENT_ADD_CONNECTION));
    StorePaper(CONNECTION);
    // Taken after the printers and their papers are prepared, so that Restore brings each program
    // back to the same start.
    const StoredValues morning = StoredValues::ReadAll();
    for (const Program& program : GetParam().programs) {
        Start(program);
        for (const WCHAR* szPrinter : {COLOUR, CONNECTION}) {
            SCOPED_TRACE(ToUtf8(program.szPath) + " " + ToUtf8(program.szInFront) + ": " + ToUtf8(szPrinter));
            ExpectSameWork(szPrinter, expected);
        }
        // First back to the unknown program, so that a restricted one's refusals are over when the
        // stored values are written back.
        Start(UNKNOWN);
        morning.Restore();
    }
}
INSTANTIATE_TEST_SUITE_P(, OrdinaryDay, testing::ValuesIn(PROGRAMS), [](const auto& info) { return info.param.szName; });

}   // namespace
