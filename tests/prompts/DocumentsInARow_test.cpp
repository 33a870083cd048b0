// A program prints documents of several kinds in one device context, and turns pages in between: each must come out as in a context of
// its own.
#include <random>
#include <sstream>
#include "api/ModelIds.h"
#include "constraint/SettingsGate.h"
#include "printerdata/PdlSetting.h"
#include "prompts/CPrintOption.h"
#include "settings/JobFields.h"
#include "tests/prompts/PromptTest.h"

namespace {

constexpr WORD LOGIN_DIALOG = 153, CODE_DIALOG = 170;
enum Control { CODE = 1003, JOB_CODE = 1030 };
constexpr char POLICIES[] = "SOFTWARE\\Velmora\\Print Server\\Policies", USERS[] = "SOFTWARE\\Velmora\\Print Server\\Users";
constexpr WCHAR FOREIGN[] = u"\\\\attacker\\share\\loot";

using Bytes = std::vector<BYTE>;
DEVMODEW* DevModeOf(Bytes& settings) { return reinterpret_cast<DEVMODEW*>(settings.data()); }

void SaveAsPdf(PRINTER_SETUP& setup) {
    setup.bPdlID = PDL_PDF;
    setup.PdfSaveFlags.bPdfSaveToFile = 1;
}
void SaveAsXps(PRINTER_SETUP& setup) {
    setup.bPdlID = PDL_XPS;
    setup.SaveFlags.bSaveToFile = 1;
}
// The size of FOREIGN includes its closing zero, so the folder is a complete string whatever the
// field held before.
void SaveInForeignFolder(PRINTER_SETUP& setup) {
    SaveAsPdf(setup);
    setup.PdfFolderFlags.bPdfFixedFolder = 1;
    std::memcpy(&setup.wszPdfFolder, FOREIGN, sizeof FOREIGN);
}

// Plays renderer, user and print-management data for jobs that run side by side. What a job tells
// the renderer is kept by device context in m_told, and what its user sees goes into m_story as
// text, so that two jobs can be compared with a plain equality check.
class DocumentsInARow : public JobTest {
protected:
    // MakeSettings uses the value as an index into LANGUAGES, so a new kind needs its entry at the
    // same position there, and KIND_COUNT has to stay last.
    enum Kind { LETTER, BOOKLET, PRIVATE, PDF, XPS, PREPARED, KIND_COUNT };

    void SetUp() override {
        JobTest::SetUp();
        host::Settings().user = u"anna";
        host::Settings().clock = 134'000'000'000'000'000;   // stands still: settings have the time in them
        // Remembers the management data and settings sent by escape, and hands the former back on
        // request. With m_bRendererAnswers off it still remembers them, but returns 0 to the
        // query, so the driver has to manage without the answer.
        host::SetRenderer([this](HDC hdc, int nEscape, std::span<const BYTE> in, std::span<BYTE> out) {
            Told& told = m_told[hdc];
            if (nEscape == QZ_QVPM_SET_ESC) std::memcpy(&told.management, in.data(), in.size());
            if (nEscape == QZ_DEVMODE_ESC && !in.empty()) told.settings.assign(in.begin(), in.end());
            if (nEscape != QZ_QVPM_GET_ESC || !m_bRendererAnswers) return 0;
            std::memcpy(out.data(), &told.management, out.size());
            return 1;
        });
        host::OnSaveAs([this](const host::Text& name) {
            m_story << " file " << Utf8FromUtf16(name);
            return host::Text(u"C:\\Windows\\mine.pdf");
        });
        host::OnDialog(LOGIN_DIALOG, [this](HWND hwnd) {
            m_story << " account";
            host::Type(GetDlgItem(hwnd, CODE), m_account);
            host::Click(hwnd, IDOK);
        });
        host::OnDialog(CODE_DIALOG, [this](HWND hwnd) {
            m_story << " code";
            host::Type(GetDlgItem(hwnd, JOB_CODE), u"anna2026");
            host::Click(hwnd, IDOK);
        });
    }

    // Saves the setup, from which later calls of Open start; it therefore has to run before
    // MakeSettings and before a TestJob is made. The registry entries are the same in both cases,
    // and bManaged alone decides whether print management is switched on.
    static void SetUpPrinter(bool bManaged) {
        const PrinterData pPrinter = Open();
        PRINTER_SETUP& setup = *pPrinter->GetPrinterSetup();
        setup.DeviceFlags.bHardDisk = 1;
        setup.JobFlags.bJobAccounting = setup.JobFlags.bAskAccountCode = 1;
        setup.bFixedAccountCode = 0;
        setup.bPolicyManagerInstalled = setup.bPolicyManagerOn = bManaged;
        std::memcpy(&setup.wszPolicyManagerUser, u"anna", sizeof u"anna");
        SetRegistryNumber(HKEY_LOCAL_MACHINE, POLICIES, "1", 0);
        SetRegistryText(HKEY_LOCAL_MACHINE, USERS, "anna", "");
        ASSERT_TRUE(pPrinter->SavePrinterSetup());
    }
    static Bytes MakeSettings(Kind eKind) {   // as the user or somebody else has chosen them
        const PrinterData pPrinter = Open();
        Bytes settings = CopyDevMode(pPrinter->GetDevModeW());
        DEVMODEW& devMode = *DevModeOf(settings);
        PD_MAIN& main = *FindBlock<PD_MAIN>(&devMode);
        if (eKind == BOOKLET) main.Booklet.bBooklet = 1;
        if (eKind == PRIVATE) {
            setting::STORAGE.set({pPrinter.get(), &devMode}, STORAGE_PRIVATE_PRINT);
            main.PrivatePrint.bAskCode = 1;
        }
        // The first three kinds have no function, since they don't change the language; the null
        // pointer is tested before the call.
        constexpr void (*LANGUAGES[])(PRINTER_SETUP&) = {nullptr, nullptr, nullptr, SaveAsPdf, SaveAsXps, SaveInForeignFolder};
        EXPECT_TRUE(!LANGUAGES[eKind] || ChangePdlSetting(*pPrinter, devMode, LANGUAGES[eKind]));
        MakeValid(*pPrinter, devMode);
        return settings;
    }
    static Bytes MakeTurned() {   // nothing but a page's orientation
        // The buffer ends with the public part and is zeroed, so it has no private blocks, and
        // dmFields names the orientation alone.
        Bytes settings(sizeof(DEVMODEW));
        DEVMODEW& turned = *DevModeOf(settings);
        turned.dmSpecVersion = DM_SPECVERSION;
        turned.dmSize = sizeof turned;
        turned.dmFields = DM_ORIENTATION;
        turned.dmOrientation = DMORIENT_LANDSCAPE;
        return settings;
    }

    // The settings that the renderer gets.
    Bytes Create(TestJob& job, Bytes settings) {
        // Starts from empty entries, as a handle may have belonged to an earlier context. The flag
        // is set before the job exists, so it is what the renderer reports until the job sends
        // management data of its own.
        Told& told = m_told[job.GetContext()] = {};
        told.management.bForcedPagesPerSheet = 1;
        return told.settings = job.Create(DevModeOf(settings));
    }
    Bytes Reset(TestJob& job, Bytes settings) { return m_told[job.GetContext()].settings = job.Reset(DevModeOf(settings)); }

    // The dialogs write into the same stream while the job starts, so their words come before
    // "printed" or "cancelled". The language, the account and the messages shown follow.
    std::string Start(TestJob& job) {   // what its user is asked, and what becomes of it
        m_story.str("");
        m_story << (job.Start() == DOCUMENTEVENT_SUCCESS ? "printed" : "cancelled");
        const PRINTER_SETUP& setup = *job.GetPrinter().GetPrinterSetup();
        m_story << " in language " << int{setup.bPdlID} << (setup.PdfFolderFlags.bPdfFixedFolder ? " into a folder" : "") << " for "
                << setup.szAccountCode;
        for (const host::Message& message : host::TakeMessages()) m_story << " told " << Utf8FromUtf16(message.text);
        return m_story.str();
    }

    struct Told {
        QVPM_INFO management{};
        Bytes settings;
    };
    std::map<HDC, Told> m_told;   // to the renderer
    bool m_bRendererAnswers = true;
    host::Text m_account = u"1111";
    std::ostringstream m_story;
};

TEST_F(DocumentsInARow, AreWhatTheyWouldBeAlone) {
    // A fixed seed gives the same sequence in each run, so a failure can be found again by its
    // trace.
    std::mt19937 random(7);
    for (const bool bManaged : {false, true}) {
        SetUpPrinter(bManaged);
        std::vector<Bytes> chosen;
        for (int nKind = 0; nKind < KIND_COUNT; ++nKind) chosen.push_back(MakeSettings(static_cast<Kind>(nKind)));
        for (const bool bAnswers : {true, false}) {
            m_bRendererAnswers = bAnswers;
            TestJob day(COLOUR);
            ASSERT_FALSE(Create(day, chosen[LETTER]).empty());
            for (int nDocument = 0; nDocument < 20; ++nDocument) {
                const auto nKind = random() % KIND_COUNT;
                SCOPED_TRACE(testing::Message()
                             << "managed " << bManaged << ", answers " << bAnswers << ", document " << nDocument << " of kind " << nKind);
                // Each document has an account of its own, 1003 for number 3 for example, so one
                // left over from the document before shows as a difference.
                m_account = Utf16FromUtf8(std::to_string(1000 + nDocument));
                TestJob alone(COLOUR);
                // The long-lived context is reset while the fresh one is created with the same
                // settings; the renderer must get identical bytes from both.
                ASSERT_EQ(Reset(day, chosen[nKind]), Create(alone, chosen[nKind]));
                if (random() % 2) { ASSERT_EQ(Reset(day, MakeTurned()), Reset(alone, MakeTurned())); }
                // Start clears the story first, so it doesn't matter which of the two calls runs
                // first.
                ASSERT_EQ(Start(day), Start(alone));
                const Bytes& next = chosen[random() % KIND_COUNT];   // the program may be early
                // This reset comes after the start but before the end of the document, so it must
                // not be taken for the start of the next one.
                ASSERT_EQ(Reset(day, next), Reset(alone, next));
                for (TestJob* const pJob : {&day, &alone}) pJob->Tell(DOCUMENTEVENT_ENDDOCPOST);
            }
        }
    }
}

// A program may hand over any settings between two pages.
TEST_F(DocumentsInARow, KeepTheirPlaceAndTheirAccountUntilTheyEnd) {
    SetUpPrinter(false);
    for (const Kind eKind : {LETTER, PDF, XPS, PREPARED}) {
        TestJob job(COLOUR);
        ASSERT_FALSE(Create(job, MakeSettings(eKind)).empty());
        Start(job);
        // Gives the output language part as raw bytes, or zeros where the settings have no such
        // block.
        const auto getPlace = [&](Bytes settings) {
            const auto* const pChosen = FindBlock<PD_PDLSETTING>(DevModeOf(settings));
            const PRINTER_SETUP place = pChosen ? GetPdlPart(*pChosen) : PRINTER_SETUP{};
            return Bytes(reinterpret_cast<const BYTE*>(&place), reinterpret_cast<const BYTE*>(&place + 1));
        };
        const Bytes place = getPlace(CopyDevMode(job.GetPrinter().GetDevModeW()));
        for (const Bytes& settings : {MakeTurned(), MakeSettings(LETTER), MakeSettings(PREPARED), MakeTurned()}) {
            EXPECT_EQ(getPlace(Reset(job, settings)), place) << eKind;
            m_story.str("");
            char szCode[10] = {};
            // The job has its code from the start, so the answer is 0 and "1111" without a prompt;
            // the empty story proves that no dialog came up.
            EXPECT_EQ(CPrintOption().OnManageCodeDlgForCal(job.GetPrinterHandle(), &job.GetPrinter(), szCode), 0u);
            EXPECT_STREQ(szCode, "1111");
            EXPECT_EQ(m_story.str(), "");
        }
        job.Tell(DOCUMENTEVENT_ENDDOCPOST);
        // Once the document has ended, the place comes from the new settings again.
        EXPECT_EQ(getPlace(Reset(job, MakeSettings(LETTER))), getPlace(MakeSettings(LETTER)));
    }
}

// Else the printer would keep a job that nobody can fetch.
TEST_F(DocumentsInARow, HaveACodeWhereTheRendererKeepsThemForTheirUser) {
    for (const bool bManaged : {false, true}) {
        SetUpPrinter(bManaged);
        for (const bool bAnswers : {true, false}) {
            m_bRendererAnswers = bAnswers;
            TestJob job(COLOUR);
            ASSERT_FALSE(Create(job, MakeSettings(LETTER)).empty());
            // The second round shows whether the first document has left something behind in the
            // context.
            for (int nDocument = 0; nDocument < 2; ++nDocument) {
                ASSERT_FALSE(Reset(job, MakeSettings(PRIVATE)).empty());
                const bool bHasCode = Start(job).find("code") != std::string::npos;
                EXPECT_EQ(bHasCode, !bManaged);
                // The renderer may be told to keep the job just when a code was asked for; under
                // print management there is neither.
                EXPECT_EQ(FindBlock<PD_MAIN>(DevModeOf(m_told[job.GetContext()].settings))->JobStorage.bJobRetention, bHasCode) << bAnswers;
                job.Tell(DOCUMENTEVENT_ENDDOCPOST);
            }
        }
    }
}

}   // namespace
