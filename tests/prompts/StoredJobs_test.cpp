// Where jobs go when they aren't printed at once, and the envelopes that have to be put in: the prompts behind the login.
#include <fstream>
#include "api/CCursorList.h"
#include "api/ModelIds.h"
#include "common/Handles.h"
#include "common/ModuleState.h"
#include "lists/CUserBoxList.h"
#include "printerdata/PdlSetting.h"
#include "printerdata/SaveStamp.h"
#include "settings/JobTexts.h"
#include "tests/prompts/PromptTest.h"

namespace {

// Checks where a job goes that isn't printed at once: into a box, under a code, into mailboxes or
// into a file, and what its prompts do with wrong answers. A test sets the driver's answers or the
// job's settings, registers handlers that play the user, calls Start and then looks at the result,
// the messages and what was stored or written. StoredJobs provides a printer with a hard disk,
// PdfJobs turns its jobs into files, and PreparedJobs sends settings along with the document.
// Handlers must be registered before Start, as they run during it.
constexpr WORD BOX_DIALOG = 154, NEW_BOX_DIALOG = 155, BOX_LIST_DIALOG = 156, CODE_DIALOG = 170, ENVELOPE_DIALOG = 163,
               MAILBOX_DIALOG = 132;
enum Control { MAILBOXES = 1008, NUMBER = 1015, PASSWORD = 1017, LISTED_BOXES = 1023, PICTURE = 1026, JOB_CODE = 1030 };

class StoredJobs : public PromptTest {
protected:
    StoredJobs() : PromptTest(u"anna") {}

    void SetUp() override {
        PromptTest::SetUp();
        JobSetup().DeviceFlags.bHardDisk = 1;
    }
    void StoreAs(JobStorageMode eMode, UserBoxMode eBox = BOX_PROMPT) {
        CUSTOM_BOX_INFO info{};
        info.bJobRetention = 1;
        info.wJobRetentionMode = eMode;
        info.wUserBoxMode = eBox;
        Answer(QZ_CUSTOMBOXINFO_ESC, info);
    }
    // Loads a list of its own and reads the head, so the stored list stays as it is. Number 0 is
    // no box, so an untouched wNumber can't pass for one.
    WORD GetBoxOfJob() {
        CCursorList<UserBoxNode> boxes;
        EXPECT_TRUE(Printer().LoadUserBoxListFromReg(&boxes));
        WORD wNumber = 0;
        char szPassword[17] = {};
        BYTE bMarker = 0;
        boxes.GetHead(&wNumber, szPassword, &bMarker);
        return wNumber;
    }
};

TEST_F(StoredJobs, GoIntoTheBoxThatTheUserNames) {
    StoreAs(STORAGE_USER_BOX);
    int nAsked = 0;
    host::OnDialog(BOX_DIALOG, [&](HWND hwnd) {
        const WCHAR* const NUMBERS[] = {u"0", u"1001", u"4711", u"12"};   // there are no boxes but 1 to 1000
        // Each prompt uses up one number: 0, 1001 and 4711 are refused with a message each, which
        // makes three messages, and 12 is taken at the fourth prompt.
        Fill(hwnd, {{NUMBER, NUMBERS[nAsked++]}, {PASSWORD, u"s3cret"}});
    });
    EXPECT_EQ(m_job->Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(nAsked, 4);
    EXPECT_EQ(host::TakeMessages().size(), 3u);
    EXPECT_EQ(GetBoxOfJob(), 12);
}

// The password belongs to the row that is selected, not to one that was selected before.
TEST_F(StoredJobs, OpenListedBoxesWithTheirOwnPasswords) {
    CUserBoxList boxes;
    for (const auto& [wNumber, szPassword] : {std::pair{WORD{3}, u"s3cret3"}, std::pair{WORD{4}, u"s3cret4"}}) {
        USER_BOX_ENTRY box{};
        box.bRegistered = box.bPasswordRequired = 1;
        ASSERT_TRUE(SetBox(box, wNumber, u"Box", u"anna", szPassword));
        boxes.Add(box);
    }
    ASSERT_TRUE(boxes.Save(Printer()));
    StoreAs(STORAGE_USER_BOX, BOX_LIST);
    const WCHAR* const PASSWORDS[] = {u"s3cret3", u"s3cret4"};
    int nAsked = 0;
    host::OnDialog(BOX_LIST_DIALOG, [&](HWND hwnd) {
        // Rows count from 0, so row 1 is box 4. The first password belongs to box 3 in row 0 and
        // must be refused, though it fits a box of the list.
        host::Choose(GetDlgItem(hwnd, LISTED_BOXES), 1);
        Fill(hwnd, {{PASSWORD, PASSWORDS[nAsked++]}});
    });
    EXPECT_EQ(m_job->Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(nAsked, 2);
    EXPECT_EQ(host::TakeMessages().size(), 1u);
    EXPECT_EQ(GetBoxOfJob(), 4);
}

TEST_F(StoredJobs, ANewBoxJoinsThoseThatOthersAddMeanwhile) {
    const auto addBox = [&](WORD wNumber) {
        CUserBoxList boxes;
        USER_BOX_ENTRY box{};
        boxes.Load(Printer());
        ASSERT_TRUE(SetBox(box, wNumber, u"Box", u"bert", u""));
        box.bRegistered = 1;
        boxes.Add(box);
        ASSERT_TRUE(boxes.Save(Printer()));
    };
    addBox(1);
    StoreAs(STORAGE_USER_BOX, BOX_OF_USER);
    // Box 1 has another owner, so the user has none and is asked for a new one.
    host::OnDialog(NEW_BOX_DIALOG, [&](HWND hwnd) {
        // Runs while the prompt is open, when the job may already have read the list with box 1
        // alone. Were that copy saved with box 3 added, box 2 would be lost.
        addBox(2);
        Fill(hwnd, {{NUMBER, u"3"}});
    });
    EXPECT_EQ(m_job->Start(), DOCUMENTEVENT_SUCCESS);
    CUserBoxList boxes;
    boxes.Load(Printer());
    for (const WORD wNumber : {1, 2, 3}) EXPECT_TRUE(boxes.FindBoxByNumber(wNumber)) << wNumber;
}

TEST_F(StoredJobs, AreNotPutIntoABoxWithoutOwnerForNobody) {
    CUserBoxList boxes;
    USER_BOX_ENTRY box{};
    box.bRegistered = 1;
    ASSERT_TRUE(SetBox(box, 7, u"Box", u"", u""));
    boxes.Add(box);
    ASSERT_TRUE(boxes.Save(Printer()));
    StoreAs(STORAGE_USER_BOX, BOX_OF_USER);
    // With an empty user name and an empty owner, plainly comparing the two would find box 7. The
    // job has to ask for a number instead.
    host::Settings().user = u"";
    host::OnDialog(BOX_DIALOG, [&](HWND hwnd) { Fill(hwnd, {{NUMBER, u"12"}}); });
    EXPECT_EQ(m_job->Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(GetBoxOfJob(), 12);
}

TEST_F(StoredJobs, AskForTheSpecificBoxThatNobodyHasNamed) {
    host::OnDialog(BOX_DIALOG, [&](HWND hwnd) { Fill(hwnd, {{NUMBER, u"12"}}); });
    for (const WORD wNamed : {0, 5}) {
        StoreAs(STORAGE_USER_BOX, BOX_SPECIFIC);
        Printer().GetMainPrivateData()->wUserBoxNumber = wNamed;
        EXPECT_EQ(m_job->Start(), DOCUMENTEVENT_SUCCESS);
        // Box 5 must be at the head in the second round, so the entry of the first may not still
        // stand before it.
        EXPECT_EQ(GetBoxOfJob(), wNamed ? wNamed : 12);
    }
}

// The program's own settings, which its tickets are made from, still say that the box is a specific one.
TEST_F(StoredJobs, HaveTicketsWithTheBoxThatTheirUserNamed) {
    host::OnDialog(BOX_DIALOG, [&](HWND hwnd) { Fill(hwnd, {{NUMBER, u"12"}, {PASSWORD, u"s3cret"}}); });
    for (const WORD wNamed : {0, 5}) {
        StoreAs(STORAGE_USER_BOX, BOX_SPECIFIC);
        Printer().GetMainPrivateData()->wUserBoxNumber = wNamed;
        EXPECT_EQ(m_job->Start(), DOCUMENTEVENT_SUCCESS);
        // Built anew from the DEVMODE and then told that the box is a specific one. The number
        // that the user typed reaches it through the record's answers.
        Settings settings(&Printer(), Printer().GetDevModeW());
        settings.pMain->wUserBoxMode = BOX_SPECIFIC;
        settings.pAnswers = &m_job->GetRecord().answers;
        EXPECT_EQ(setting::GetUserBoxNumber(settings), wNamed ? wNamed : 12);
        EXPECT_EQ(setting::GetUserBoxPassword(settings), wNamed ? u"" : u"s3cret");
    }
}

TEST_F(StoredJobs, ReadOnlyWholeBoxLists) {
    CUserBoxList boxes;
    USER_BOX_ENTRY box{};
    ASSERT_TRUE(SetBox(box, 7, u"Box", u"anna", u""));
    boxes.Add(box);
    ASSERT_TRUE(boxes.Save(Printer()));
    const host::Bytes whole = ReadValue("ZqUBOXData");
    const auto count = [&] {
        CUserBoxList stored;
        stored.Load(Printer());
        return stored.GetEntries().size();
    };
    EXPECT_EQ(count(), 1u);
    // One byte short, the entry isn't whole any more and must not be read, although the stored
    // count is untouched.
    WriteValue("ZqUBOXData", {whole.begin(), whole.end() - 1});
    EXPECT_EQ(count(), 0u);
    WriteValue("ZqUBOXData", whole);
    // A count far beyond what the data holds: the one entry that is there must be read, and no
    // more.
    WriteValue("ZqUBOXCount", {0xFF, 0xFF, 0xFF, 0xFF}, REG_DWORD);
    EXPECT_EQ(count(), 1u);
}

TEST_F(StoredJobs, WaitUnderACodeForTheirOwner) {
    StoreAs(STORAGE_PRIVATE_PRINT);
    PRIVATE_PRINT_INFO info{};
    info.bAskCode = 1;
    Answer(QZ_PRIVATEPRINTINFO_ESC, info);
    int nAsked = 0;
    host::OnDialog(CODE_DIALOG, [&](HWND hwnd) {
        host::Type(GetDlgItem(hwnd, JOB_CODE), nAsked++ ? u"an-na2026" : u"abc");
        EXPECT_EQ(host::Read(hwnd, JOB_CODE), nAsked == 2 ? u"anna2026" : u"abc");   // the dash isn't taken
        host::Click(hwnd, IDOK);
    });
    EXPECT_EQ(m_job->Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(nAsked, 2);   // three letters don't do
    EXPECT_EQ(host::TakeMessages().size(), 1u);
    CCursorList<PrivatePrintNode> jobs;
    EXPECT_TRUE(Printer().LoadPrivatePrintListFromReg(&jobs));
    EXPECT_EQ(jobs.GetCount(), 1);

    host::OnDialog(CODE_DIALOG, [](HWND hwnd) { host::Press(hwnd, VK_ESCAPE); });
    EXPECT_EQ(m_job->Start(), DOCUMENTEVENT_FAILURE);
}

TEST_F(StoredJobs, NeedNoCodeOncePrintManagementHasSwitchedThemOff) {
    SetRegistryNumber(HKEY_LOCAL_MACHINE, "SOFTWARE\\Velmora\\Print Server\\Policies", "1", 0);
    SetRegistryText(HKEY_LOCAL_MACHINE, "SOFTWARE\\Velmora\\Print Server\\Users", "anna", "");
    JobSetup().bPolicyManagerInstalled = JobSetup().bPolicyManagerOn = 1;
    std::memcpy(&JobSetup().wszPolicyManagerUser, u"anna", sizeof u"anna");
    Answer(QZ_PRIVATEPRINTINFO_ESC, PRIVATE_PRINT_INFO{.bAskCode = 1, .abRenderer = {}});
    Answer(QZ_JOBSTORAGEINFO_ESC, JOB_STORAGE_INFO{.bAskId = 1});
    // No handler is set for a dialog here, so a prompt would stay unanswered and fail in TearDown.
    for (const JobStorageMode eMode : {STORAGE_USER_BOX, STORAGE_PRIVATE_PRINT, STORAGE_JOB_STORAGE, STORAGE_VIRTUAL_MAILBOX}) {
        StoreAs(eMode);
        Answer(QZ_MAILBOXINFO_ESC, MAILBOX_INFO{.bListRead = 0, .bAsk = 1, .wJobRetentionMode = eMode});
        Printer().GetMainPrivateData()->JobStorage.bJobRetention = 1;
        EXPECT_EQ(m_job->Start(), DOCUMENTEVENT_SUCCESS) << eMode;
        EXPECT_EQ(host::TakeMessages().size(), 1u) << eMode;
        EXPECT_EQ(Printer().GetMainPrivateData()->JobStorage.bJobRetention, 0u) << eMode;
    }
}

// Nobody can type anything else at the device.
TEST_F(StoredJobs, HaveFourDigitsWhereTheirModelWantsThem) {
    constexpr int DIGITS = 1017;
    Printer().GetModelHeader()->Flags7.Job_Storage_AlphaNumeric = 0;
    StoreAs(STORAGE_PRIVATE_PRINT);
    PRIVATE_PRINT_INFO info{};
    info.bAskCode = 1;
    Answer(QZ_PRIVATEPRINTINFO_ESC, info);
    int nAsked = 0;
    host::OnDialog(CODE_DIALOG, [&](HWND hwnd) {
        // A letter among the digits, then full-width digits, which are digits in Unicode but not
        // the characters 0 to 9, then too few of them: three refusals, three messages. The fourth
        // code is taken.
        const WCHAR* const CODES[] = {u"12a4", u"\uFF11\uFF12\uFF13\uFF14", u"123", u"4711"};
        Fill(hwnd, {{DIGITS, CODES[nAsked++]}});
    });
    EXPECT_EQ(m_job->Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(nAsked, 4);
    EXPECT_EQ(host::TakeMessages().size(), 3u);
}

TEST_F(StoredJobs, GoIntoTheMailboxesThatTheUserChooses) {
    const ModuleHandle driver(LoadLibraryW((host::Text(DRIVER_FOLDER) + DRIVER_MODULE).c_str()));
    g_hModule = driver.get();   // has the dialog
    // The choice is kept as bits in eight dwords, which makes room for 256 mailboxes, so the last
    // 44 of 300 don't fit.
    constexpr DWORD COUNT = 300;
    std::vector<VMB_ENTRY> mailboxes(COUNT);   // more than the settings have room for
    for (DWORD i = 0; i < COUNT; ++i) {
        WCHAR szName[4] = {};
        // Names run from 999 down to 700, so the order by name is the reverse of the order in the
        // data.
        FormatW(szName, std::size(szName), u"%d", 999 - i);
        std::memcpy(&mailboxes[i].wszName, szName, sizeof szName);
    }
    const BYTE* const pBytes = reinterpret_cast<const BYTE*>(mailboxes.data());
    WriteValue("ZqVMBData", {pBytes, pBytes + COUNT * sizeof(VMB_ENTRY)});
    WriteValue("ZqVMBCount", BytesOf(COUNT), REG_DWORD);
    Answer(QZ_MAILBOXINFO_ESC, MAILBOX_INFO{.bListRead = 0, .bAsk = 1, .wJobRetentionMode = STORAGE_VIRTUAL_MAILBOX});
    host::OnDialog(MAILBOX_DIALOG, [](HWND hwnd) {
        host::Choose(GetDlgItem(hwnd, MAILBOXES), 1);   // by name the last but one that fits
        host::Click(hwnd, IDOK);
    });
    EXPECT_EQ(m_job->Start(), DOCUMENTEVENT_SUCCESS);
    const PD_MAIN& main = *Printer().GetMainPrivateData();
    EXPECT_EQ(main.bVirtualMailBoxListRead, 1);
    // The first 256 entries have the names 999 to 744. Sorted by name, row 0 is 744 and row 1 is
    // 745, which is entry 254. As 254 is 7 * 32 + 30, bit 30 of the last dword is set.
    for (DWORD i = 0; i < 8; ++i) EXPECT_EQ(DWORD{main.dwVirtualMailBoxes[i]}, i == 7 ? 1u << 30 : 0) << i;
    // Comes before the end of the test, where driver frees the library.
    g_hModule = nullptr;
}

TEST_F(StoredJobs, ShowWhereTheEnvelopesGo) {
    constexpr COLORREF MARKED = RGB(98, 151, 193);
    Answer(QZ_MEDIAINFO_ESC, MEDIA_INFO{.wMediaTypeIndex = 0, .wReserved2 = 0, .dwMediaType = 264});
    Printer().GetDevModeW()->dmDefaultSource = SOURCE_CASSETTE1;
    bool bMarked = false;
    host::OnDialog(ENVELOPE_DIALOG, [&](HWND hwnd) {
        RECT place;
        GetWindowRect(GetDlgItem(hwnd, PICTURE), &place);
        // A RECT is two points in a row, left with top and right with bottom, so each half can be
        // converted in place.
        for (LONG* const pCorner : {&place.left, &place.right}) ScreenToClient(hwnd, reinterpret_cast<POINT*>(pCorner));
        // Has the window painted at once, as the pixels are read right after.
        UpdateWindow(hwnd);
        const HDC hdc = GetDC(hwnd);
        // Looks down a single column, a third of the way across the picture and 4 pixels on: with
        // left 30 and right 120 that is 64. One pixel in the marked colour will do.
        for (int y = place.top; y < place.bottom; ++y) bMarked |= GetPixel(hdc, (place.left * 2 + place.right) / 3 + 4, y) == MARKED;
        ReleaseDC(hwnd, hdc);
        host::Press(hwnd, VK_ESCAPE);
    });
    EXPECT_EQ(m_job->Start(), DOCUMENTEVENT_FAILURE);
    EXPECT_TRUE(bMarked);
}

// ---- jobs that become files ----

class PdfJobs : public StoredJobs {
protected:
    void SetUp() override {
        StoredJobs::SetUp();
        Prepare();
    }
    // Stands apart from SetUp because it changes the current job's settings, and a test that puts
    // another job in its place has to call it again.
    void Prepare() {
        JobSetup().bPdlID = PDL_PDF;
        JobSetup().PdfSaveFlags.bPdfSaveToFile = 1;
        SetSaveStamp(JobSetup(), ~0ull);   // newer than what the settings carry
    }
    // The stream is a temporary that closes the file at the end of the statement, so it isn't open
    // any more when the job meets it.
    static void Write(const host::Text& path) { std::ofstream(PlatformPath(path)) << "letter"; }
};

TEST_F(PdfJobs, AskForAnotherFileBeforeTheyReplaceOne) {
    const host::Text taken = u"C:\\Windows\\taken.pdf", free = u"C:\\Windows\\free.pdf";
    Write(taken);
    std::vector<host::Text> proposed;
    host::OnSaveAs([&](const host::Text& name) {
        proposed.push_back(name);
        return proposed.size() == 1 ? taken : free;
    });
    // Refuses to replace the file, so the job has to ask for another name. The second one is free
    // and brings no message.
    host::OnMessage([](const host::Message&) { return IDCANCEL; });
    EXPECT_EQ(m_job->Start(u"Microsoft Word - a/b.docx"), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(proposed.size(), 2u);
    // The program's name in front and the extension are cut off, the slash, which no file name can
    // hold, becomes an underscore, and .pdf is added.
    EXPECT_EQ(proposed[0], u"a_b.pdf");
    EXPECT_EQ(host::TakeMessages().size(), 1u);

    host::OnSaveAs([](const host::Text&) { return host::Text(); });
    EXPECT_EQ(m_job->Start(), DOCUMENTEVENT_FAILURE);
}

TEST_F(StoredJobs, HaveTicketsWithTheFileOfTheirOwn) {
    TestJob other(COLOUR);
    const auto save = [](TestJob& job, const host::Text& path) {
        PRINTER_SETUP& setup = *job.GetPrinter().GetPrinterSetup();
        setup.bPdlID = PDL_XPS;
        setup.SaveFlags.bSaveToFile = 1;
        SetSaveStamp(setup, ~0ull);
        host::OnSaveAs([&](const host::Text&) { return path; });
        return job.Start();
    };
    const auto getFile = [](TestJob& job) {
        Settings settings(&job.GetPrinter(), job.GetPrinter().GetDevModeW());
        settings.pAnswers = &job.GetRecord().answers;
        return setting::GetSavePath(settings);
    };
    EXPECT_EQ(save(*m_job, u"C:\\Windows\\first.xps"), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(save(other, u"C:\\Windows\\second.xps"), DOCUMENTEVENT_SUCCESS);
    // Asked after both jobs have started, so a path kept in one place for both would give the
    // second file here.
    EXPECT_EQ(getFile(*m_job), u"C:\\Windows\\first.xps");
    EXPECT_EQ(getFile(other), u"C:\\Windows\\second.xps");
    EXPECT_EQ(save(*m_job, u""), DOCUMENTEVENT_FAILURE);
    EXPECT_EQ(getFile(*m_job), u"");
}

TEST_F(PdfJobs, NeverTakeWhatCannotBeReplaced) {
    const host::Text open = u"C:\\Windows\\open.pdf", locked = u"C:\\Windows\\locked.pdf", free = u"C:\\Windows\\free.pdf";
    Write(open);
    Write(locked);
    // Opened with a share mode of 0, so nobody else can open the file while hOpen lives.
    const SystemHandle hOpen(CreateFileW(open.c_str(), GENERIC_READ, 0, nullptr, OPEN_EXISTING, 0, nullptr));
    std::vector<host::Text> chosen;
    host::OnSaveAs([&](const host::Text&) {
        chosen.push_back(chosen.empty() ? open : chosen.size() == 1 ? locked : free);
        if (chosen.back() == locked) host::Fail("CreateFileW", ERROR_ACCESS_DENIED, 1);   // it can be read
        return chosen.back();
    });
    EXPECT_EQ(m_job->Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(chosen.size(), 3u);
    EXPECT_EQ(host::TakeMessages().size(), 2u);   // one is in use; whether to replace the other
}

TEST_F(PdfJobs, GoIntoTheirFolderOrNowhere) {
    PRINTER_SETUP& setup = JobSetup();
    setup.PdfFolderFlags.bPdfFixedFolder = 1;
    setup.bPdfAppendDateTime = 0;
    const auto start = [&](const host::Text& folder) {
        // Clears the former folder first, as the copy brings no terminating zero and a shorter
        // folder would keep the end of a longer one.
        std::memset(&setup.wszPdfFolder, 0, sizeof setup.wszPdfFolder);
        std::memcpy(&setup.wszPdfFolder, folder.data(), folder.size() * sizeof(WCHAR));
        return m_job->Start();
    };
    EXPECT_EQ(start(u"C:\\Windows\\scans\\today"), DOCUMENTEVENT_SUCCESS);
    EXPECT_TRUE(std::filesystem::is_directory(PlatformPath(u"C:\\Windows\\scans\\today")));
    const host::Text letter = u"C:\\Windows\\scans\\today\\Letter.pdf";
    Write(letter);
    const SystemHandle hOpen(CreateFileW(letter.c_str(), GENERIC_READ, 0, nullptr, OPEN_EXISTING, 0, nullptr));
    EXPECT_EQ(start(u"C:\\Windows\\scans\\today\\"), DOCUMENTEVENT_SUCCESS);   // the user is told, and the job goes on
    EXPECT_EQ(host::TakeMessages().size(), 1u);
    Write(u"C:\\Windows\\file");
    EXPECT_EQ(start(u"C:\\Windows\\file"), DOCUMENTEVENT_FAILURE);
    EXPECT_EQ(start(u"C:\\Windows\\file\\today"), DOCUMENTEVENT_FAILURE);
    // The folder has 11 + 245 = 256 characters. MAX_PATH is 260 with the terminating zero, and the
    // backslash with Letter.pdf needs 11 more.
    EXPECT_EQ(start(u"C:\\Windows\\" + host::Text(245, u'x')), DOCUMENTEVENT_FAILURE);   // leaves no room for a file
    EXPECT_EQ(host::TakeMessages().size(), 3u);
}

void SaveInto(PRINTER_SETUP& setup, const host::Text& folder) {
    setup.bPdlID = PDL_PDF;
    setup.PdfSaveFlags.bPdfSaveToFile = setup.PdfFolderFlags.bPdfFixedFolder = 1;
    std::memset(&setup.wszPdfFolder, 0, sizeof setup.wszPdfFolder);
    std::memcpy(&setup.wszPdfFolder, folder.data(), folder.size() * sizeof(WCHAR));
}

class PreparedJobs : public StoredJobs {
protected:
    void SetUp() override {
        StoredJobs::SetUp();
        // Both shares exist, so a folder could be created on either; that none appears under
        // FOREIGN is then the job's own doing.
        for (const WCHAR* szShare : {u"\\\\server\\share", u"\\\\attacker\\share"})
            std::filesystem::create_directories(PlatformPath(szShare));
        const PrinterData pPrinter = Open();
        SaveInto(*pPrinter->GetPrinterSetup(), OWN);
        host::Settings().administrator = true;
        ASSERT_TRUE(pPrinter->SavePrinterSetup());
        host::OnSaveAs([this](const host::Text& name) {
            m_proposed.push_back(name);
            return host::Text(u"C:\\Windows\\mine.pdf");
        });
    }
    // Puts the folder into a copy of the DEVMODE, which goes with the document, and leaves the
    // printer's stored setting alone. The vector must live until Create has read it.
    INT Print(const host::Text& folder, const WCHAR* szPrinter = COLOUR) {
        const PrinterData pPrinter = Open(szPrinter);
        std::vector<BYTE> settings = CopyDevMode(pPrinter->GetDevModeW());
        auto* const pDevMode = reinterpret_cast<DEVMODEW*>(settings.data());
        EXPECT_TRUE(ChangePdlSetting(*pPrinter, *pDevMode, [&](PRINTER_SETUP& setup) { SaveInto(setup, folder); }));
        OpenJob(szPrinter);
        EXPECT_FALSE(m_job->Create(pDevMode).empty());
        // Drops what Create sent, so that IsRendererToldToForgetTheFolder sees the escapes of
        // Start alone.
        host::TakeEscapes();
        return m_job->Start();
    }
    static bool IsRendererToldToForgetTheFolder() {
        // Takes the escapes away, so it can be asked once for each Print. Without a DEVMODE among
        // them the result is false too.
        std::vector<host::Escape> escapes = host::TakeEscapes();
        const auto told = std::ranges::find(escapes, int{QZ_DEVMODE_ESC}, &host::Escape::code);
        if (told == escapes.end()) return false;
        const auto* const pSetting = FindBlock<PD_PDLSETTING>(reinterpret_cast<DEVMODEW*>(told->in.data()));
        PRINTER_SETUP_PdfFolderFlags flags;
        // abSetup492 begins with bPdfSaveMode, so the flags' place in it is the distance between
        // the two members of PRINTER_SETUP. The copy takes their one byte.
        std::memcpy(&flags, &pSetting->abSetup492[offsetof(PRINTER_SETUP, bPdfFolderFlags) - offsetof(PRINTER_SETUP, bPdfSaveMode)], 1);
        return !flags.bPdfFixedFolder;
    }

    const host::Text OWN = u"\\\\server\\share\\scans", FOREIGN = u"\\\\attacker\\share\\loot";
    std::vector<host::Text> m_proposed;
};

TEST_F(PreparedJobs, AskBeforeTheyGoToAComputerThatOnlyTheDocumentNames) {
    EXPECT_EQ(Print(OWN), DOCUMENTEVENT_SUCCESS);
    EXPECT_TRUE(m_proposed.empty());
    EXPECT_TRUE(std::filesystem::is_directory(PlatformPath(OWN)));

    EXPECT_EQ(Print(FOREIGN), DOCUMENTEVENT_SUCCESS);
    // The folder survives as part of the proposed name, but the user picks another file, so
    // nothing may be created there.
    EXPECT_EQ(m_proposed, std::vector<host::Text>{FOREIGN + u"\\Letter.pdf"});
    EXPECT_FALSE(std::filesystem::exists(PlatformPath(FOREIGN)));
    EXPECT_TRUE(IsRendererToldToForgetTheFolder());
}

TEST_F(PreparedJobs, DoNotGoThereEitherWhereNobodyIsAsked) {
    EXPECT_EQ(Print(FOREIGN, CONNECTION), DOCUMENTEVENT_SUCCESS);
    EXPECT_TRUE(IsRendererToldToForgetTheFolder());

    // Print has left a job of the connection behind, and the user's wish has to be stored for the
    // printer that is used next.
    OpenJob();
    const BYTE bWish = 0;
    ASSERT_TRUE(Printer().SetUserReg("QzPDFSaveToFile", &bWish, REG_BINARY, sizeof bWish));
    EXPECT_EQ(Print(FOREIGN), DOCUMENTEVENT_SUCCESS);
    EXPECT_TRUE(IsRendererToldToForgetTheFolder());
    EXPECT_EQ(Print(OWN), DOCUMENTEVENT_SUCCESS);
    EXPECT_FALSE(IsRendererToldToForgetTheFolder());
    EXPECT_TRUE(m_proposed.empty());
}

TEST_F(PreparedJobs, GoIntoTheFoldersOfStoredProfiles) {
    const PrinterData pPrinter = Open();
    for (const bool bOfUser : {false, true}) {
        // Differs in each round, so the user's profile can't pass by the folder of the printer's
        // profile.
        const host::Text folder = bOfUser ? u"\\\\server\\share\\mine" : u"\\\\server\\share\\office";
        std::vector<BYTE> profile = CopyDevMode(pPrinter->GetDevModeW());
        ASSERT_TRUE(ChangePdlSetting(*pPrinter, *reinterpret_cast<DEVMODEW*>(profile.data()),
                                     [&](PRINTER_SETUP& setup) { SaveInto(setup, folder); }));
        constexpr char NAME[] = "QZP_0024_Default DevMode";
        if (bOfUser)
            pPrinter->SetUserReg(NAME, profile.data(), REG_BINARY, static_cast<DWORD>(profile.size()));
        else
            WriteValue(NAME, profile);
        EXPECT_EQ(Print(folder), DOCUMENTEVENT_SUCCESS);
        EXPECT_EQ(m_proposed, std::vector<host::Text>());
        EXPECT_FALSE(IsRendererToldToForgetTheFolder());
    }
}

TEST_F(PdfJobs, NeedNoFileWhereThePortWritesOne) {
    const host::Text port = u"C:pdf\\qzpdf.pdf";
    host::AddPort({.name = port, .monitor = u"Local Port", .description = u"File"});
    host::AddQueue({.name = COLOUR, .driver = COLOUR, .port = port, .server = u""});
    // The job from SetUp was opened before the port was added, so it gives way to one that is
    // opened on the new queue.
    m_job.reset();
    m_job = std::make_unique<TestJob>(COLOUR);
    Prepare();
    PRINTER_SETUP& setup = JobSetup();
    setup.PdfFolderFlags.bPdfFixedFolder = 1;
    std::memcpy(&setup.wszPdfFolder, u"c:\\PDF", sizeof u"c:\\PDF");
    EXPECT_EQ(m_job->Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_FALSE(std::filesystem::exists(PlatformPath(u"C:\\PDF")));
}

}   // namespace
