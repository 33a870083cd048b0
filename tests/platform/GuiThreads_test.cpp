/*
 * Checks what a program learns about the window in front and about its own threads. The path of
 * the foreground program is reached in steps, from the window to its process id, then to a process
 * handle and the path, so all of these must agree with the host's settings.
 */
#include <thread>
#include "platform/kernel.h"
#include "platform/windows.h"
#include "tests/HostTest.h"

namespace {

class GuiThreadsTest : public HostTest {
protected:
    // The path of the program whose window is in front, asked as a program does that knows windows only.
    host::Text ForegroundPath() {
        GUITHREADINFO info = {};
        // The size must be filled in before the call; with 0 the call fails, as the last test
        // shows.
        info.cbSize = sizeof info;
        // Thread 0 stands for the foreground thread.
        EXPECT_TRUE(GetGUIThreadInfo(0, &info));
        DWORD dwProcessId = 0;
        EXPECT_NE(GetWindowThreadProcessId(info.hwndActive, &dwProcessId), 0u);
        const HANDLE process = OpenProcess(PROCESS_QUERY_INFORMATION | PROCESS_VM_READ, FALSE, dwProcessId);
        WCHAR path[MAX_PATH] = {};
        EXPECT_NE(GetModuleFileNameExW(process, nullptr, path, MAX_PATH), 0u);
        CloseHandle(process);
        return path;
    }
};

TEST_F(GuiThreadsTest, TheForegroundProgramIsWhatTheHostSays) {
    EXPECT_EQ(ForegroundPath(), host::Settings().programPath);
    host::Settings().foregroundProgram = u"C:\\Apps\\Editor.exe";
    EXPECT_EQ(ForegroundPath(), u"C:\\Apps\\Editor.exe");
}

TEST_F(GuiThreadsTest, AThreadBecomesAGuiThreadForItselfAndThisLifeOnly) {
    EXPECT_FALSE(IsGUIThread(FALSE));
    // TRUE turns the calling thread into a GUI thread, while FALSE merely asks, so the order of
    // these three lines matters.
    EXPECT_TRUE(IsGUIThread(TRUE));
    EXPECT_TRUE(IsGUIThread(FALSE));
    // A new thread starts without the mark although its creator has it.
    std::jthread([] { EXPECT_FALSE(IsGUIThread(FALSE)); }).join();
    host::Stop();
    host::Start(m_folder);
    EXPECT_FALSE(IsGUIThread(FALSE));
}

TEST_F(GuiThreadsTest, InformationNeedsTheRightSize) {
    GUITHREADINFO info = {};
    EXPECT_FALSE(GetGUIThreadInfo(0, &info));
    EXPECT_EQ(GetLastError(), ERROR_INVALID_PARAMETER);
}

}   // namespace
