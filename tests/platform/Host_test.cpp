/*
 * Checks how the host starts and stops, and what one life may leave to the next. Settings, planned
 * faults and log records end with Stop, while the root and store reach child programs through
 * environment variables. The fixture has already started the host when a test begins, so tests
 * that need another start must stop it first.
 */
#include <cstdlib>
#include <fstream>
#include <stdexcept>
#include <thread>
#include "platform/base/HostParts.h"
#include "tests/HostTest.h"

namespace fs = std::filesystem;

namespace {

// Gives the message of a failed start, or an empty text if the host started and is now running.
std::string StartError(const std::string& root) {
    try {
        host::Start(root);
    } catch (const std::runtime_error& error) { return error.what(); }
    return "";
}

TEST_F(HostTest, EachLifeStartsAfresh) {
    EXPECT_TRUE(fs::is_directory(m_folder / "C/Windows/System32"));
    // A second start is refused while the host runs.
    EXPECT_NE(StartError(m_folder), "");
    host::Settings().ansiCodePage = 932;
    host::Fail("GetLocaleInfoA", 5);
    OutputDebugStringA("old");
    host::Stop();
    EXPECT_EQ(host::Leaks(), std::vector<std::string>());

    host::Start(m_folder);
    EXPECT_EQ(GetACP(), 1252u);
    EXPECT_TRUE(host::TakeLog().empty());
    DWORD dwError;
    EXPECT_FALSE(platform::TakeFault("GetLocaleInfoA", &dwError));
}

TEST_F(HostTest, ChildProgramsInheritRootAndStore) {
    host::Stop();
    host::Start(m_folder, m_folder / "store");
    // The values are copied because Stop withdraws the variables: the start with an empty root
    // fails after it. Setting them again puts this process in the place of a child program.
    const std::string root = std::getenv("PLATFORM_ROOT"), store = std::getenv("PLATFORM_STORE");
    host::Stop();
    EXPECT_NE(StartError(""), "");

    setenv("PLATFORM_ROOT", root.c_str(), 1);
    setenv("PLATFORM_STORE", store.c_str(), 1);
    host::Start("");
    EXPECT_EQ(platform::RootFolder(), m_folder);
    EXPECT_EQ(platform::StoreFile(), m_folder / "store");
}

TEST_F(HostTest, ReadOnlyRootIsRefusedInOneSentence) {
    host::Stop();
    fs::permissions(m_folder, fs::perms::all);
    // Others may enter and read the folder but not write, so the start gets as far as C and fails
    // there.
    fs::permissions(m_folder / "C", fs::perms::owner_read | fs::perms::owner_exec | fs::perms::others_read | fs::perms::others_exec);
    const bool isRoot = geteuid() == 0;   // nothing is read-only for root
    // Only the effective user changes, so the process can become root again. It must do so before
    // the permissions are restored, which an unprivileged user could not do.
    if (isRoot) { ASSERT_EQ(seteuid(65534), 0); }
    const std::string error = StartError(m_folder);
    if (isRoot) { ASSERT_EQ(seteuid(0), 0); }
    fs::permissions(m_folder / "C", fs::perms::owner_all);
    EXPECT_EQ(error, "The root folder \"" + m_folder.string() + "\" cannot be written: Permission denied.");

    std::ofstream(m_folder / "file") << "x";
    EXPECT_NE(StartError(m_folder / "file"), "");
}

TEST_F(HostTest, FaultsStrikeTheCallsTheyArePlannedFor) {
    // One call passes, the next two fail with error 8, and then calls succeed again, which gives
    // 0, 8, 8, 0, 0.
    host::Fail("MultiByteToWideChar", 8, 1, 2);
    std::vector<DWORD> errors;
    for (int call = 0; call < 5; ++call) {
        SetLastError(0);
        WCHAR text[4];
        // The length -1 includes the terminator, so a success writes 2 characters and 0 can only
        // mean failure.
        const int written = MultiByteToWideChar(CP_ACP, 0, "a", -1, text, 4);
        EXPECT_EQ(written == 0, GetLastError() != 0);
        errors.push_back(GetLastError());
    }
    EXPECT_EQ(errors, (std::vector<DWORD>{0, 8, 8, 0, 0}));
}

TEST_F(HostTest, EveryRecordOfEveryThreadIsLogged) {
    host::Settings().ansiCodePage = 932;
    std::vector<std::jthread> threads;
    for (int thread = 0; thread < 8; ++thread)
        threads.emplace_back([] {
            for (int record = 0; record < 500; ++record) OutputDebugStringA("\x83\x65");
        });
    // Destroying a jthread joins it, so all 8 * 500 = 4000 records are written before the log is
    // taken.
    threads.clear();
    // In code page 932 the bytes 83 65 are the single character U+30C6.
    EXPECT_EQ(host::TakeLog(), std::vector<host::Text>(4000, u"\u30C6"));
    EXPECT_TRUE(host::TakeLog().empty());
}

}   // namespace
