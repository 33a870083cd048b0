/*
 * Checks message boxes as real windows, opened and closed by hooks, messages or the host's
 * handlers, and the waits of a thread that owns a window. ShowBox runs on a thread of its own,
 * because MessageBoxW returns only when the box is closed. Its hook publishes the window in g_box,
 * Open waits until that window is visible, and Join collects the answer.
 */
#include <atomic>
#include <thread>
#include "platform/windows.h"
#include "tests/HostTest.h"

namespace {

// Written by the box's thread and polled by the test's thread, hence atomic.
std::atomic<HWND> g_box = nullptr;
std::vector<int> g_asked;

LRESULT NameButton(int nCode, WPARAM wParam, LPARAM lParam) {
    if (nCode != HCBT_ACTIVATE) return CallNextHookEx(nullptr, nCode, wParam, lParam);
    const HWND hwnd = reinterpret_cast<HWND>(wParam);
    // Activation comes before the box is shown, so the button has its new label before anyone can
    // see it.
    EXPECT_FALSE(IsWindowVisible(hwnd));
    SetDlgItemTextW(hwnd, IDOK, u"Stop");
    // Set after the label, so whoever finds the window here also finds the label changed.
    g_box = hwnd;
    return 0;
}

LRESULT NoteFirst(int nCode, WPARAM wParam, LPARAM lParam) {
    g_asked.push_back(1);
    return CallNextHookEx(nullptr, nCode, wParam, lParam);
}
LRESULT NoteSecond(int nCode, WPARAM wParam, LPARAM lParam) {
    g_asked.push_back(2);
    return CallNextHookEx(nullptr, nCode, wParam, lParam);
}

DWORD ShowBox(void* pType) {
    // The hook applies to one thread, so it has to be set on the thread that shows the box.
    const HHOOK hHook = SetWindowsHookExW(WH_CBT, NameButton, nullptr, GetCurrentThreadId());
    const int nAnswer = MessageBoxW(nullptr, u"Working & waiting", u"Printer", static_cast<UINT>(reinterpret_cast<std::uintptr_t>(pType)));
    EXPECT_TRUE(UnhookWindowsHookEx(hHook));
    EXPECT_FALSE(UnhookWindowsHookEx(hHook));
    return static_cast<DWORD>(nAnswer);
}

class MessageWindows : public HostTest {
protected:
    void SetUp() override {
        HostTest::SetUp();
        // Otherwise Open could take the window of an earlier test for the new one.
        g_box = nullptr;
    }
    void TearDown() override {
        HostTest::TearDown();
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }
    static HANDLE Open(UINT uType) {
        // The type travels in the pointer's value itself, so nothing has to outlive this call.
        const HANDLE hThread = CreateThread(nullptr, 0, ShowBox, reinterpret_cast<void*>(std::uintptr_t{uType}), 0, nullptr);
        while (!g_box || !IsWindowVisible(g_box)) Sleep(1);
        return hThread;
    }
    static int Join(HANDLE hThread) {
        EXPECT_EQ(WaitForSingleObject(hThread, 20'000), DWORD{WAIT_OBJECT_0});
        CloseHandle(hThread);
        const auto messages = host::TakeMessages();
        // Gives -1 unless exactly one box was recorded.
        return messages.size() == 1 ? messages[0].answer : -1;
    }
};

TEST_F(MessageWindows, StayOpenUntilAMessageClosesThem) {
    // The handler fails the test if it is asked: with a hook on its thread, the box opens as a
    // window instead.
    host::OnMessage([](const host::Message&) -> int { return ADD_FAILURE(), IDOK; });
    const HANDLE hThread = Open(MB_OK);
    EXPECT_EQ(WaitForSingleObject(hThread, 50), DWORD{WAIT_TIMEOUT});
    WCHAR text[20];
    GetDlgItemTextW(g_box, IDOK, text, 20);
    EXPECT_EQ(text, std::u16string(u"Stop"));
    // OK is the only button, so closing the box counts as pressing it.
    PostMessageW(g_box, WM_CLOSE, 0, 0);
    EXPECT_EQ(Join(hThread), IDOK);
    EXPECT_TRUE(host::Unanswered().empty());
}

TEST_F(MessageWindows, AQuestionWithoutCancelCannotBeClosed) {
    const HANDLE hThread = Open(MB_YESNO);
    // SendMessageW returns after the box has handled the message, so the wait below shows that it
    // was ignored and not merely late.
    SendMessageW(g_box, WM_CLOSE, 0, 0);
    EXPECT_EQ(WaitForSingleObject(hThread, 50), DWORD{WAIT_TIMEOUT});
    PostMessageW(g_box, WM_COMMAND, IDNO, 0);
    EXPECT_EQ(Join(hThread), IDNO);
}

TEST_F(MessageWindows, APersonPressesTheButton) {
    host::OnDialog(0, [](HWND hwnd) {
        RECT inside, button;
        GetWindowRect(hwnd, &inside);
        GetWindowRect(GetDlgItem(hwnd, IDCANCEL), &button);
        EXPECT_TRUE(button.left > inside.left && button.right < inside.right && button.bottom < inside.bottom);
        host::Click(hwnd, IDCANCEL);
    });
    // Open is not used here, because the handler may close the box before Open sees it visible,
    // and Open would then wait without end.
    const HANDLE hThread = CreateThread(nullptr, 0, ShowBox, reinterpret_cast<void*>(std::uintptr_t{MB_OKCANCEL}), 0, nullptr);
    EXPECT_EQ(Join(hThread), IDCANCEL);
}

TEST_F(MessageWindows, AScreenShowsThem) {
    // The comma lets the handler press the button first and then return true.
    host::OnIdle([](HWND hwnd) { return host::Click(hwnd, IDNO), true; });
    EXPECT_EQ(MessageBoxW(nullptr, u"Shall it go on?", u"Printer", MB_YESNO), IDNO);
    EXPECT_TRUE(host::TakeMessages().at(0).asked);
}

TEST_F(MessageWindows, HooksOfOneThreadAreAskedNewestFirst) {
    g_asked.clear();
    const HHOOK hFirst = SetWindowsHookExW(WH_CBT, NoteFirst, nullptr, GetCurrentThreadId());
    const HHOOK hSecond = SetWindowsHookExW(WH_CBT, NoteSecond, nullptr, GetCurrentThreadId());
    // This thread has no hook, so its box is answered at once and the hooks of the test's thread
    // are not asked.
    std::thread([] { EXPECT_EQ(MessageBoxW(nullptr, u"a", u"b", MB_OK), IDOK); }).join();   // without a hook: answered at once
    EXPECT_TRUE(g_asked.empty());
    host::OnDialog(0, [](HWND hwnd) { host::Press(hwnd, VK_ESCAPE); });
    EXPECT_EQ(MessageBoxW(nullptr, u"a", u"b", MB_OK), IDOK);
    // The newer hook runs first and passes the call on. Without its CallNextHookEx the older one
    // would not be reached.
    EXPECT_EQ(g_asked, (std::vector<int>{2, 1}));
    UnhookWindowsHookEx(hFirst);
    UnhookWindowsHookEx(hSecond);
}

// A window's thread joins one that still reports to the window.
TEST_F(MessageWindows, SentMessagesEndAWait) {
    const HWND hwnd = CreateWindowExW(0, u"STATIC", u"", WS_POPUP, 0, 0, 10, 10, nullptr, nullptr, nullptr, nullptr);
    const HANDLE hThread = CreateThread(
        nullptr, 0,
        [](void* hwndReceiver) -> DWORD {
            // Setting the text from another thread sends a message and blocks until the window's
            // own thread handles it. If that thread waited for the handle alone, both would stand
            // still.
            for (int count = 0; count < 50; ++count) SetWindowTextW(static_cast<HWND>(hwndReceiver), u"found");
            return 0;
        },
        hwnd, 0, nullptr);
    int served = 0;
    DWORD dwResult;
    // With one handle, WAIT_OBJECT_0 + 1 means that a sent message is waiting, and WAIT_OBJECT_0
    // that the thread has ended.
    while ((dwResult = MsgWaitForMultipleObjects(1, &hThread, FALSE, 20'000, QS_SENDMESSAGE)) == WAIT_OBJECT_0 + 1) {
        MSG message;
        // Sent messages are delivered inside this call, even though it removes nothing from the
        // queue.
        PeekMessageW(&message, nullptr, 0, 0, PM_NOREMOVE);
        ++served;
    }
    EXPECT_EQ(dwResult, DWORD{WAIT_OBJECT_0});
    // One peek may deliver several messages, so the number of rounds is not fixed.
    EXPECT_GT(served, 0);
    CloseHandle(hThread);
    // A semaphore that starts at 0 and is never released can end the wait only by its timeout.
    const HANDLE hNever = CreateSemaphoreW(nullptr, 0, 1, nullptr);
    EXPECT_EQ(MsgWaitForMultipleObjects(1, &hNever, FALSE, 5, QS_SENDMESSAGE), DWORD{WAIT_TIMEOUT});
    CloseHandle(hNever);
    DestroyWindow(hwnd);
}

}   // namespace
