/*
 * Plays a printing program against the driver's document events and checks what ends up in the
 * job's record and in the settings handed back. A test usually prepares the renderer's answers or
 * a refused system call, makes the device context with Create, perhaps resets it, and then starts
 * a document. The record found by the printer's handle links these steps, so what one event stores
 * shows at a later one. Several tests repeat a step while a different system call is refused each
 * time.
 */
#include <thread>
#include "api/ModelIds.h"
#include "platform/base/HostParts.h"
#include "sheet/ShowUI.h"
#include "tests/docevent/JobTest.h"

namespace {

using DocumentEvents = JobTest;

// An answer with a user, a forced paper size, an account and a policy. Fields not named here are
// zero. The account's eight characters are copied without a closing zero, so whoever reads them
// back must give the length.
QVPM_INFO MakeManagedUser() {
    QVPM_INFO info{};
    info.Header = MakeVescHeader(QZ_QVPM_GET_ESC);
    std::memcpy(&info.wszUsernameQvpm, u"anna", sizeof u"anna");
    info.Force.bForcePrintSize = 1;
    info.wPrintSize = DMPAPER_A4;
    std::copy_n("12345678", 8, info.szAccountText);
    info.AccountFlags.bFlag0 = info.AccountFlags.bColorRule = 1;
    info.dAccountLimit = 42;
    info.Policy.wOutlookCount = 7;
    return info;
}

TEST_F(DocumentEvents, AskTheRendererInOrderThroughAWholeJob) {
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create().empty());
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    for (const INT nEvent :
         {DOCUMENTEVENT_STARTDOCPOST, DOCUMENTEVENT_STARTPAGE, DOCUMENTEVENT_ENDPAGE, DOCUMENTEVENT_ENDDOC, DOCUMENTEVENT_ENDDOCPOST})
        EXPECT_EQ(job.Tell(nEvent), DOCUMENTEVENT_SUCCESS) << nEvent;
    // The codes are taken once, at the end, so the list runs from the making of the context to the
    // last event. QZ_QVPM_SET_ESC comes twice, the second time as the very last.
    const std::vector<int> expected = {QZ_QVPM_GET_ESC,      QZ_DUPLEXINFO_ESC,       QZ_BOOKLETINFO_ESC,    QZ_QVPM_SET_ESC,
                                       QZ_CUSTOMBOXINFO_ESC, QZ_PRIVATEPRINTINFO_ESC, QZ_JOBSTORAGEINFO_ESC, QZ_MAILBOXINFO_ESC,
                                       QZ_MEDIAINFO_ESC,     QZ_QVPM_SET_ESC};
    EXPECT_EQ(TakeEscapeCodes(), expected);
}

TEST_F(DocumentEvents, CarryWhatPrintManagementSays) {
    TestJob job(COLOUR);
    QVPM_INFO info = MakeManagedUser();
    host::Bytes answer = BytesOf(info);
    // The second byte holds bits 8 to 15, and 0xFE sets 9 to 15. The shift by 9 further down must
    // give 0, so the driver has to clear these and keep the known bits below.
    answer[offsetof(QVPM_INFO, Force) + 1] = 0xFE;   // flags that nobody knows
    m_answers[QZ_QVPM_GET_ESC] = answer;
    std::vector<BYTE> settings = job.Create();
    ASSERT_FALSE(settings.empty());
    const PD_MAIN& main = MainOf(job.GetPrinter(), settings);
    // Ten bytes are the four letters and the closing zero, two bytes each.
    EXPECT_EQ(std::memcmp(&main.Qvpm.wszUsernameQvpm, u"anna", 10), 0);
    EXPECT_EQ(main.Qvpm.Force.bForcePrintSize, 1u);
    EXPECT_EQ(main.Qvpm.dwForceFlags >> 9, 0u);
    EXPECT_EQ(std::string(main.Account.szText, 8), "12345678");
    EXPECT_EQ(main.Account.dwAccountState, 1u);
    EXPECT_EQ(main.AccountFlags.bColorRule, 1u);
    // The braces make a copy, so the check's reference binds to that and not to the field in the
    // structure.
    EXPECT_EQ(double{main.dAccountLimit}, 42);
    EXPECT_EQ(main.Policy.wOutlookCount, 7);
}

// Media that a duplex unit can't turn are the user's to turn.
TEST_F(DocumentEvents, LeaveTwoSidedWhatTheUserTurns) {
    constexpr DWORD VELLUM = 259;
    const host::Text description = DRIVER_FOLDER + host::Text(u"SMPC1412.XML");
    const std::string unit = "<Duplex_Unit>STANDARD";
    std::string model = Content(description);
    // Empties the entry for the duplex unit, so the printer has none. Were the text not in the
    // file, replace would throw, and the test couldn't pass unnoticed with an unchanged model.
    model.replace(model.find(unit), unit.size(), "<Duplex_Unit>");
    Put(description, model);
    for (const bool bManaged : {false, true}) {
        // An answer of zeros names no user. The manual duplex must come out the same as with no
        // answer at all.
        if (bManaged) Answer(QZ_QVPM_GET_ESC, QVPM_INFO{});
        std::vector<BYTE> given = CopyDevMode(Open()->GetDevModeW());
        DEVMODEW& devMode = *reinterpret_cast<DEVMODEW*>(given.data());
        devMode.dmMediaType = VELLUM;
        devMode.dmDefaultSource = SOURCE_CASSETTE1;
        devMode.dmDuplex = DMDUP_VERTICAL;
        TestJob job(COLOUR);
        std::vector<BYTE> settings = job.Create(&devMode);
        ASSERT_FALSE(settings.empty());
        EXPECT_EQ(MainOf(job.GetPrinter(), settings).DuplexFlags.bManualDuplex, 1u) << bManaged;
        EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
        // Checked again after the start, because the renderer is asked once more there and could
        // have changed the record.
        EXPECT_EQ(job.GetPrinter().GetMainPrivateData()->DuplexFlags.bManualDuplex, 1u) << bManaged;
    }
}

// Makes the job's device context while one such call is refused. False: there weren't so many.
bool CreateWithRefusedCall(TestJob& job, const char* szCall, int nCall) {
    // Refuses one call, counted from 0, and expects the context to be made in spite of it. A fault
    // that can still be taken afterwards was never met, which tells the caller that it has tried
    // each position. The last Fail clears the fault, so the start that follows runs undisturbed.
    host::Fail(szCall, ERROR_NOT_ENOUGH_MEMORY, nCall);
    EXPECT_FALSE(job.Create().empty()) << szCall << " " << nCall;
    DWORD dwError = 0;
    const bool bRefused = !platform::TakeFault(szCall, &dwError);
    host::Fail(szCall, 0, 0, 0);
    return bRefused;
}

// Whichever it is while the device context is made.
TEST_F(DocumentEvents, StartADocumentAfterOneRefusedCall) {
    for (const char* szCall : {"GetPrinterDataW", "LoadLibraryW"}) {
        bool bRefused = true;
        // If Create makes three such calls, rounds 0 to 2 refuse one each. Round 3 meets no
        // refusal and ends the loop, after its document has started as well. Each round has a new
        // job, so nothing carries over in a record.
        for (int nCall = 0; bRefused; ++nCall) {
            TestJob job(COLOUR);
            bRefused = CreateWithRefusedCall(job, szCall, nCall);
            EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS) << szCall << " " << nCall;
        }
    }
}

// They would tell what its user may do.
TEST_F(DocumentEvents, StartNoDocumentWithoutSettings) {
    // A million refusals from the first call on amount to a lasting failure. Both variants are
    // refused, so the driver can't get round it by the other one.
    host::Fail("LoadLibraryW", ERROR_NOT_ENOUGH_MEMORY, 0, 1'000'000);
    host::Fail("LoadLibraryA", ERROR_NOT_ENOUGH_MEMORY, 0, 1'000'000);
    TestJob job(COLOUR);
    // The result doesn't matter here; what counts is that the start afterwards fails and reports a
    // cancelled job.
    job.Create();
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_FAILURE);
    EXPECT_EQ(GetLastError(), DWORD{ERROR_PRINT_CANCELLED});
    host::Fail("LoadLibraryW", 0, 0, 0);
    host::Fail("LoadLibraryA", 0, 0, 0);
}

// Whichever it is for a user who can't store what the printer lacks.
TEST_F(DocumentEvents, StartAUsersFirstDocumentAfterOneRefusedCall) {
    const host::Text coreModule = DRIVER_FOLDER + host::Text(u"QVFs60_X.dll");
    BecomeClient();
    for (const char* szCall : {"GetPrinterDataW", "LoadLibraryW", "GetFileVersionInfoW"}) {
        bool bRefused = true;
        for (int nCall = 0; bRefused; ++nCall) {
            host::SetFileVersion(coreModule, 3, 6, static_cast<WORD>(nCall), 0);   // a driver of which this process knows nothing yet
            TestJob job(COLOUR);
            bRefused = CreateWithRefusedCall(job, szCall, nCall);
            EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS) << szCall << " " << nCall;
            // A start alone would prove little: the refused call must not leave the job with
            // another printer language either.
            EXPECT_EQ(job.GetPrinter().GetPrinterSetup()->bPdlID, PDL_PCLXL) << szCall << " " << nCall;
        }
    }
}

// As on another system's server, which holds nothing of this driver.
TEST_F(DocumentEvents, StartDocumentsOfUsersOnPrintersThatNobodyHasSetUp) {
    constexpr char POLICIES[] = "SOFTWARE\\Policies\\Velmora Drun\\Print Settings";
    BecomeClient();
    for (const WCHAR* szPrinter : {CONNECTION, COLOUR, MONO})
        for (const DWORD dwForbidden : {0, 1, 0}) {
            SetRegistryNumber(HKEY_CURRENT_USER, POLICIES, "Policy Print", dwForbidden);
            TestJob job(szPrinter);
            EXPECT_FALSE(job.Create().empty());
            EXPECT_EQ(job.Start(), dwForbidden ? DOCUMENTEVENT_FAILURE : DOCUMENTEVENT_SUCCESS) << Utf8FromUtf16(szPrinter);
        }
}

// Without a user the rest of the answer means nothing at a reset, but for the policy's own words.
TEST_F(DocumentEvents, TakeOnlyThePolicyOfNobodyAtAReset) {
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create().empty());
    for (const bool bKnown : {false, true}) {
        QVPM_INFO info = MakeManagedUser();
        // A zero in the first character makes the name empty; the rest of the answer stays filled.
        // The forced size and the limit of 42 must then be ignored, while the policy's count of 7
        // arrives in both rounds.
        if (!bKnown) info.wszUsernameQvpm[0] = 0;
        Answer(QZ_QVPM_GET_ESC, info);
        std::vector<BYTE> settings = job.Reset(job.GetPrinter().GetDevModeW());
        ASSERT_FALSE(settings.empty());
        const PD_MAIN& main = MainOf(job.GetPrinter(), settings);
        EXPECT_EQ(main.Qvpm.Force.bForcePrintSize, bKnown);
        EXPECT_EQ(double{main.dAccountLimit}, bKnown ? 42 : 0);
        EXPECT_EQ(main.Policy.wOutlookCount, 7);
    }
}

TEST_F(DocumentEvents, PutTheRenderersAnswersIntoTheJob) {
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create().empty());
    // The answers are set after Create, so what the checks find was put into the job by the start.
    Answer(QZ_DUPLEXINFO_ESC, DUPLEX_INFO{.bManualDuplex = 1, .bInstruction = 1, .wDuplex = DMDUP_HORIZONTAL});
    Answer(QZ_BOOKLETINFO_ESC, BOOKLET_INFO{.bBooklet = 1, .nEdge = 2});
    Answer(QZ_MAILBOXINFO_ESC, MAILBOX_INFO{.bListRead = 1, .bAsk = 0, .wJobRetentionMode = 7});
    // Index and type differ, so the check for 259 shows that the type goes into the DEVMODE and
    // not the index.
    Answer(QZ_MEDIAINFO_ESC, MEDIA_INFO{.wMediaTypeIndex = 3, .wReserved2 = 0, .dwMediaType = 259});
    EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS);
    const PD_MAIN& main = *job.GetPrinter().GetMainPrivateData();
    EXPECT_TRUE(main.DuplexFlags.bDuplexInstruction);
    EXPECT_FALSE(main.DuplexFlags.bManualDuplex) << "this printer has a duplex unit";
    EXPECT_EQ(main.Duplex.wDuplex, DMDUP_HORIZONTAL);
    EXPECT_EQ(main.Booklet.nBookletEdge, 2);
    EXPECT_EQ(main.JobStorage.wJobRetentionMode, 7u);
    EXPECT_EQ(job.GetPrinter().GetDevModeW()->dmMediaType, 259u);
}

// The login of one printer's job must never reach another's.
TEST_F(DocumentEvents, KeepTheSetupsOfInterleavedJobsApart) {
    TestJob colour(COLOUR), mono(MONO);
    // ASSERT_FALSE returns from the function it stands in, so it needs one without a result, as
    // this lambda is.
    const auto create = [](TestJob& job, const char* szCode) {
        ASSERT_FALSE(job.Create().empty());
        StringCchCopyA(job.GetRecord().setup->szAccountCode, 10, szCode);
    };
    const auto getCode = [](TestJob& job) { return std::string(job.GetPrinter().GetPrinterSetup()->szAccountCode); };
    // Both contexts exist before either document starts. A setup shared between jobs would hold
    // "2222" by then, and the first job would print under the second one's code.
    create(colour, "1111");
    create(mono, "2222");
    EXPECT_EQ(colour.Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(mono.Start(), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(getCode(colour), "1111");
    EXPECT_EQ(getCode(mono), "2222");
}

TEST_F(DocumentEvents, KeepTheSettingsOfAJobUntilItEnds) {
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create().empty());
    StringCchCopyA(job.GetRecord().setup->szAccountCode, 10, "1111");
    // Thirteen other jobs on the same printer come and go, each ended by its destructor at the
    // close of the round. None may push out the waiting job's record.
    for (int n = 0; n < 13; ++n) {
        TestJob other(COLOUR);
        EXPECT_FALSE(other.Create().empty());
    }
    PROPSHEETUI_INFO cancelled{};
    cancelled.Reason = PROPSHEETUI_REASON_DESTROY;
    ShowUI(&cancelled, nullptr, nullptr, 0);
    // Starts on another thread than the one that made the context, so the record can't depend on
    // the thread. The join comes before the code is read.
    std::thread([&] { EXPECT_EQ(job.Start(), DOCUMENTEVENT_SUCCESS); }).join();
    EXPECT_STREQ(job.GetPrinter().GetPrinterSetup()->szAccountCode, "1111");
}

TEST_F(DocumentEvents, FollowTheLastResetOfTheDeviceContext) {
    TestJob job(COLOUR);
    ASSERT_FALSE(job.Create().empty());
    // On, then off: the record must also drop what an earlier reset had switched on.
    for (const bool bOn : {true, false}) {
        // Fetched anew in each round, as a reset lies between the two and the old reference may no
        // longer hold.
        PD_MAIN& main = *job.GetPrinter().GetMainPrivateData();
        main.bPrintPreview = main.Booklet.bBooklet = bOn;
        ASSERT_FALSE(job.Reset(job.GetPrinter().GetDevModeW()).empty());
        EXPECT_EQ(job.GetRecord().settings->bPreview, bOn);
        EXPECT_EQ(job.GetRecord().settings->bBooklet, bOn);
    }
}

TEST_F(DocumentEvents, KeepNoRecordOfARefusedDeviceContext) {
    TestJob job(COLOUR);
    DEVMODEW tooShort{};
    // One byte short of the full structure is enough for a refusal, and no record may stay behind.
    tooShort.dmSize = sizeof tooShort - 1;
    EXPECT_TRUE(job.Create(&tooShort).empty());
    EXPECT_EQ(FindJob(job.GetPrinterHandle()), nullptr);

    int nRefused = 0;
    bool bFailed = true;
    // Goes through the allocations of Create one by one, always with the same job. A record left
    // from a round that succeeded must therefore vanish when a later round is refused.
    for (int nCall = 0; bFailed; ++nCall) {
        host::Fail("GlobalAlloc", ERROR_NOT_ENOUGH_MEMORY, nCall);
        const bool bMade = !job.Create().empty();
        // Read at once, before the calls that clear the fault can change it.
        const DWORD dwResult = GetLastError();
        DWORD dwError = 0;
        bFailed = !platform::TakeFault("GlobalAlloc", &dwError);
        host::Fail("GlobalAlloc", 0, 0, 0);
        EXPECT_EQ(FindJob(job.GetPrinterHandle()) != nullptr, bMade) << nCall;
        EXPECT_TRUE(bMade || dwResult == ERROR_INVALID_HANDLE) << nCall << ": " << dwResult;
        nRefused += !bMade;
    }
    // If each refusal had been survived, the checks for a refused context would never have been
    // put to use.
    EXPECT_GT(nRefused, 0);
}

// A program may turn every page.
TEST_F(DocumentEvents, ResetTheDeviceContextWithoutAskingTheSpooler) {
    TestJob job(COLOUR);
    std::vector<BYTE> settings = job.Create();
    ASSERT_FALSE(settings.empty());
    for (const char* szCall : {"GetPrinterW", "GetPrinterDataW", "GetPrinterDriverW", "OpenPrinterW"}) {
        // The fault waits for the next such call. TakeFault finding it still there proves that the
        // reset made none.
        host::Fail(szCall, ERROR_NOT_ENOUGH_MEMORY);
        EXPECT_FALSE(job.Reset(reinterpret_cast<DEVMODEW*>(settings.data())).empty());
        DWORD dwError = 0;
        EXPECT_TRUE(platform::TakeFault(szCall, &dwError)) << szCall;   // nobody has met it
        host::Fail(szCall, 0, 0, 0);
    }
}

TEST_F(DocumentEvents, RefuseWhatTheyCannotServe) {
    TestJob job(COLOUR);
    // Clears the thread's error, so the one read below stems from the event without a handle.
    SetLastError(0);
    EXPECT_EQ(ProcessDocumentEvent(nullptr, nullptr, DOCUMENTEVENT_ESCAPE, 0, nullptr, 0, nullptr), DOCUMENTEVENT_FAILURE);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_HANDLE);
    EXPECT_EQ(job.Tell(DOCUMENTEVENT_QUERYFILTER), DOCUMENTEVENT_UNSUPPORTED);

    DOCEVENT_ESCAPE escape{.iEscape = CHECKJPEGFORMAT, .cjInput = 0, .pvInData = nullptr};
    // The 5 marks an untouched buffer. With one byte too few the event succeeds but writes
    // nothing; with the full size it writes 0.
    DWORD dwAnswer = 5;
    EXPECT_EQ(job.Tell(DOCUMENTEVENT_ESCAPE, &escape, &dwAnswer, sizeof dwAnswer - 1), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(dwAnswer, 5u);
    EXPECT_EQ(job.Tell(DOCUMENTEVENT_ESCAPE, &escape, &dwAnswer, sizeof dwAnswer), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(dwAnswer, 0u);
}

}   // namespace
