/*
 * Tests what the platform records and answers when a program is started through CreateProcessW,
 * CreateProcessAsUserW or WinExec. A start leaves a record, and host::TakeStarted hands over the
 * records gathered since it was last called, so a test takes them after each start it checks.
 * Functions registered with host::OnStart play the started program, while host::RefuseStart makes
 * starts of a name fail with a given error.
 */
#include "tests/HostTest.h"

namespace {

class ProgramStarts : public HostTest {
protected:
    // The program's process, which the caller closes; null when the start failed.
    static HANDLE Start(host::Text commandLine, const WCHAR* szApplication = nullptr) {
        STARTUPINFOW startup{};
        startup.cb = sizeof(startup);
        PROCESS_INFORMATION process{};
        // The command line has to be a writable buffer, so the text comes in by value and data()
        // points into this function's own copy.
        if (!CreateProcessW(szApplication, commandLine.data(), nullptr, nullptr, FALSE, CREATE_NO_WINDOW, nullptr, nullptr, &startup,
                            &process)) {
            return nullptr;
        }
        CloseHandle(process.hThread);
        return process.hProcess;
    }
};

TEST_F(ProgramStarts, AreRecordedUnderTheProgramsName) {
    std::filesystem::create_directories(PlatformPath(u"C:\\Program Files\\Tool Box"));
    Put(u"C:\\Program Files\\Tool Box\\tool.exe", "#!/bin/false");
    host::OnStart(u"known here.exe", [](const host::Started&, const auto&) { return 0; });
    const struct {
        host::Text commandLine;
        const WCHAR* szApplication;
        host::Text file;
    } cases[] = {{u"\"C:\\a b\\c.exe\" -x \"y\"", nullptr, u"C:\\a b\\c.exe"},
                 {u"c:\\program files\\tool box\\TOOL.exe -x", nullptr, u"c:\\program files\\tool box\\TOOL.exe"},
                 {u"D:\\known here.exe", nullptr, u"D:\\known here.exe"},
                 {u"missing.exe -x", nullptr, u"missing.exe"},
                 {u"ignored -x", u"C:\\app.exe", u"C:\\app.exe"}};
    for (const auto& test : cases) {
        HANDLE hProcess = Start(test.commandLine, test.szApplication);
        EXPECT_EQ(WaitForSingleObject(hProcess, INFINITE), DWORD{WAIT_OBJECT_0});
        CloseHandle(hProcess);
        const auto started = host::TakeStarted();
        ASSERT_EQ(started.size(), 1u);
        EXPECT_EQ(started[0].file, test.file);
        EXPECT_EQ(started[0].commandLine, test.commandLine);
        EXPECT_EQ(started[0].flags, UINT{CREATE_NO_WINDOW});
    }
}

// As a careful program starts another one that it trusts little.
TEST_F(ProgramStarts, ShowTheTrustOfTheTokenTheyAreMadeWith) {
    HANDLE hOwn, hLow;
    void* pSid;
    ASSERT_TRUE(OpenProcessToken(GetCurrentProcess(), TOKEN_DUPLICATE | TOKEN_QUERY, &hOwn));
    // A duplicate is lowered, so hOwn keeps its level for the comparison below.
    ASSERT_TRUE(DuplicateTokenEx(hOwn, TOKEN_QUERY, nullptr, SecurityImpersonation, TokenPrimary, &hLow));
    EXPECT_FALSE(ConvertStringSidToSidW(u"S-1-x", &pSid));
    ASSERT_TRUE(ConvertStringSidToSidW(u"S-1-16-4096", &pSid));
    // A SID has 8 fixed bytes and 4 for each sub-authority; with 4096 as the only one, that makes
    // 12.
    EXPECT_EQ(GetLengthSid(pSid), 12u);
    TOKEN_MANDATORY_LABEL label = {{pSid, SE_GROUP_INTEGRITY | SE_GROUP_INTEGRITY_ENABLED}};
    EXPECT_TRUE(SetTokenInformation(hLow, TokenIntegrityLevel, &label, sizeof label + GetLengthSid(pSid)));
    // The label points at the SID, so it is freed only after the token has been set.
    LocalFree(pSid);
    for (const HANDLE hToken : {hOwn, hLow}) {
        STARTUPINFOW startup = {};
        PROCESS_INFORMATION process = {};
        EXPECT_TRUE(
            CreateProcessAsUserW(hToken, u"C:\\preview.exe", nullptr, nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup, &process));
        EXPECT_EQ(host::TakeStarted().at(0).lowIntegrity, hToken == hLow);
        for (const HANDLE handle : {process.hProcess, process.hThread, hToken}) CloseHandle(handle);
    }
    // WinExec reports success by a value above 31; below, the error code 2 itself is returned.
    EXPECT_EQ(WinExec("C:\\hh.exe help.chm::/a.htm", 1), 33u);
    EXPECT_EQ(host::TakeStarted().at(0).file, u"C:\\hh.exe");
    host::RefuseStart(u"hh.exe", ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(WinExec("C:\\hh.exe", 1), 2u);
    host::Stop();
    EXPECT_EQ(host::Leaks(), std::vector<std::string>());
}

TEST_F(ProgramStarts, CanBeRefusedByName) {
    // Neither case nor folder matters: Monitor.exe also stops C:\x\monitor.EXE.
    host::RefuseStart(u"Monitor.exe", ERROR_ACCESS_DENIED);
    EXPECT_FALSE(Start(u"\"C:\\x\\monitor.EXE\""));
    EXPECT_EQ(GetLastError(), ERROR_ACCESS_DENIED);
    EXPECT_TRUE(host::TakeStarted().empty());
}

TEST_F(ProgramStarts, StandInsRunUntilTheyEndOrTheHostStops) {
    host::OnStart(u"Writer.exe", [](const host::Started& started, const auto&) {
        Put(u"C:\\Windows\\Temp\\out", Utf8FromUtf16(started.commandLine));
        return 0;
    });
    HANDLE hProcess = Start(u"writer.exe 1");
    EXPECT_EQ(WaitForSingleObject(hProcess, INFINITE), DWORD{WAIT_OBJECT_0});
    CloseHandle(hProcess);
    EXPECT_EQ(Content(u"C:\\Windows\\Temp\\out"), "writer.exe 1");

    bool wasStopped = false;
    host::OnStart(u"Endless.exe", [&](const host::Started&, const std::function<bool()>& stopAsked) {
        while (!stopAsked()) Sleep(1);
        wasStopped = true;
        return 0;
    });
    hProcess = Start(u"endless.exe");
    EXPECT_EQ(WaitForSingleObject(hProcess, 5), DWORD{WAIT_TIMEOUT});
    CloseHandle(hProcess);
    host::Stop();
    EXPECT_TRUE(wasStopped);
}

}
