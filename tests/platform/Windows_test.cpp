/*
 * Checks the order in which windows get their messages, and the rules for focus, window classes,
 * leaks and sending between threads. Windows of the class Noting write what they receive to
 * g_seen, which a test clears after its preparations and then compares with the expected list. The
 * class Sending serves the test in which two threads call each other's windows, and counts its
 * calls in g_depth.
 */
#include "platform/windows.h"
#include <atomic>
#include <thread>
#include <vector>
#include "platform/windows/Window.h"
#include "tests/HostTest.h"

namespace {

struct Seen {
    HWND hwnd;
    UINT uMessage;
    friend bool operator==(const Seen&, const Seen&) = default;
};
// There is no lock, so windows of the class Noting may receive messages in one thread at a time.
std::vector<Seen> g_seen;

LRESULT NoteMessage(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    // Noted before it is handled, so a message sent from within the handling stands behind the one
    // that caused it.
    g_seen.push_back({hwnd, uMessage});
    return DefWindowProcW(hwnd, uMessage, wParam, lParam);
}

class WindowsTest : public HostTest {
protected:
    void SetUp() override {
        HostTest::SetUp();
        WNDCLASSEXW noting = {};
        noting.cbSize = sizeof noting;
        noting.lpfnWndProc = NoteMessage;
        noting.lpszClassName = u"Noting";
        ASSERT_NE(RegisterClassExW(&noting), 0);
        g_seen.clear();
    }

    static HWND Make(DWORD dwStyle, HWND hwndParent = nullptr, int nId = 0) {
        // The class was registered as u"Noting", so this relies on class names ignoring case. For
        // a child the menu parameter carries the id by which GetDlgItem finds it.
        return CreateWindowExW(0, u"noting", u"A text", dwStyle, 10, 20, 300, 200, hwndParent,
                               reinterpret_cast<HANDLE>(static_cast<LONG_PTR>(nId)), nullptr, nullptr);
    }
};

TEST_F(WindowsTest, InAParentsDestructionAllChildrenStillLive) {
    const HWND parent = Make(WS_POPUP), child = Make(WS_CHILD, parent, 1), grandchild = Make(WS_CHILD, child, 2);
    EXPECT_EQ(GetDlgItem(parent, 1), child);
    g_seen.clear();
    EXPECT_TRUE(DestroyWindow(parent));
    // A parent hears WM_DESTROY before its children do and WM_NCDESTROY after them, so it can
    // still reach them while it handles the first.
    const std::vector<Seen> expected = {{parent, WM_DESTROY},       {child, WM_DESTROY},   {grandchild, WM_DESTROY},
                                        {grandchild, WM_NCDESTROY}, {child, WM_NCDESTROY}, {parent, WM_NCDESTROY}};
    EXPECT_EQ(g_seen, expected);
    EXPECT_FALSE(IsWindow(grandchild));
}

TEST_F(WindowsTest, PostedMessagesComeBeforeInputThenPaintingThenTimers) {
    const HWND hwnd = Make(WS_POPUP | WS_VISIBLE);
    SetTimer(hwnd, 1, 1, nullptr);
    // Makes the timer due before anything else happens, and the key is moved before the messages
    // are posted. The expected order is thus not that of arrival.
    Sleep(20);
    host::MoveKey(hwnd, 'A', true, u'a');
    PostMessageW(hwnd, WM_APP, 1, 0);
    PostMessageW(hwnd, WM_DESTROY, 0, 0);   // destroys nothing
    PostMessageW(hwnd, WM_APP, 2, 0);
    std::vector<UINT> order;
    MSG message;
    while (order.size() < 6 && GetMessageW(&message, nullptr, 0, 0)) {
        order.push_back(message.message);
        DispatchMessageW(&message);
    }
    EXPECT_EQ(order, (std::vector<UINT>{WM_APP, WM_DESTROY, WM_APP, WM_KEYDOWN, WM_PAINT, WM_TIMER}));
    EXPECT_TRUE(IsWindow(hwnd));
    DestroyWindow(hwnd);
}

TEST_F(WindowsTest, PaintingErasesFirstAndHappensOnce) {
    const HWND hwnd = Make(WS_POPUP | WS_VISIBLE), hidden = Make(WS_POPUP);
    // Uses up the painting that is due since the creation, so that g_seen then shows the effect of
    // InvalidateRect alone.
    UpdateWindow(hwnd);
    g_seen.clear();
    InvalidateRect(hwnd, nullptr, TRUE);
    RECT area = {};
    EXPECT_TRUE(GetUpdateRect(hwnd, &area, FALSE));
    EXPECT_EQ(area.right, 300);
    UpdateWindow(hwnd);
    UpdateWindow(hwnd);
    InvalidateRect(hidden, nullptr, TRUE);
    UpdateWindow(hidden);
    // Erasing stands first, so it isn't sent from within the handling of WM_PAINT, which would
    // then have been noted earlier.
    EXPECT_EQ(g_seen, (std::vector<Seen>{{hwnd, WM_ERASEBKGND}, {hwnd, WM_PAINT}}));
    EXPECT_FALSE(GetUpdateRect(hwnd, nullptr, FALSE));
    DestroyWindow(hwnd);
    DestroyWindow(hidden);
}

TEST_F(WindowsTest, TheFocusLeavesBeforeItArrives) {
    const HWND parent = Make(WS_POPUP | WS_VISIBLE);
    const HWND first = Make(WS_CHILD | WS_VISIBLE, parent), second = Make(WS_CHILD | WS_VISIBLE, parent);
    const HWND hidden = Make(WS_CHILD, parent), disabled = Make(WS_CHILD | WS_VISIBLE | WS_DISABLED, parent);
    SetFocus(first);
    g_seen.clear();
    EXPECT_EQ(SetFocus(second), first);
    EXPECT_EQ(g_seen, (std::vector<Seen>{{first, WM_KILLFOCUS}, {second, WM_SETFOCUS}}));
    SetFocus(hidden);
    SetFocus(disabled);
    EXPECT_EQ(GetFocus(), second);
    EnableWindow(second, FALSE);
    EXPECT_EQ(GetFocus(), nullptr);
    DestroyWindow(parent);
}

TEST_F(WindowsTest, ClassesAreKnownOnceAndStayWhileInUse) {
    WNDCLASSEXW again = {};
    again.cbSize = sizeof again;
    again.lpfnWndProc = DefWindowProcW;
    again.lpszClassName = u"NOTING";
    EXPECT_EQ(RegisterClassExW(&again), 0);
    EXPECT_EQ(GetLastError(), ERROR_CLASS_ALREADY_EXISTS);
    const HWND hwnd = Make(WS_POPUP);
    EXPECT_FALSE(UnregisterClassW(u"Noting", nullptr));
    EXPECT_EQ(GetLastError(), ERROR_CLASS_HAS_WINDOWS);
    DestroyWindow(hwnd);
    EXPECT_TRUE(UnregisterClassW(u"Noting", nullptr));
    EXPECT_EQ(Make(WS_POPUP), nullptr);
}

TEST_F(WindowsTest, WindowsThatAreLeftAreListed) {
    Make(WS_POPUP);
    host::Stop();
    // The class is listed as it was registered, not as Make spells it.
    EXPECT_EQ(host::Leaks(), std::vector<std::string>{"window: Noting \"A text\""});
}

// Two threads that send to each other at the same time: each serves the other while it waits.
HWND g_other[2];
std::atomic<int> g_depth = 0;

LRESULT SendBack(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    if (uMessage != WM_APP) return DefWindowProcW(hwnd, uMessage, wParam, lParam);
    EXPECT_EQ(GetWindowThreadProcessId(hwnd, nullptr), GetCurrentThreadId());
    ++g_depth;
    // From wParam 5 the windows call each other down to 0, so six calls nest and the outermost
    // answers 6. The comparison used as an index is 1 for the window in g_other[0] and 0 for the
    // one in g_other[1], so it picks the opposite one.
    return wParam == 0 ? 1 : 1 + SendMessageW(g_other[hwnd == g_other[0]], WM_APP, wParam - 1, 0);
}

TEST_F(WindowsTest, ThreadsServeEachOtherWhileTheyWait) {
    constexpr int ROUNDS = 50, DEPTH = 5;
    WNDCLASSEXW sending = {};
    sending.cbSize = sizeof sending;
    sending.lpfnWndProc = SendBack;
    sending.lpszClassName = u"Sending";
    ASSERT_NE(RegisterClassExW(&sending), 0);
    g_depth = 0;
    std::atomic<int> ready = 0, done = 0;
    const auto run = [&](int index) {
        g_other[index] = CreateWindowExW(0, u"Sending", nullptr, WS_POPUP, 0, 0, 10, 10, nullptr, nullptr, nullptr, nullptr);
        // Each thread fills its own place in g_other, so neither may send before both are ready.
        for (++ready; ready < 2;) std::this_thread::yield();
        for (int round = 0; round < ROUNDS; ++round) EXPECT_EQ(SendMessageW(g_other[1 - index], WM_APP, DEPTH, 0), DEPTH + 1);
        // The other thread may still be sending to this window. PeekMessageW goes on serving it
        // until both are done, as its SendMessageW needs this thread for an answer.
        ++done;
        MSG message;
        while (done < 2) PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);
        DestroyWindow(g_other[index]);
    };
    std::jthread other(run, 0);
    run(1);
    other.join();
    // 2 threads times 50 rounds times 6 calls make 600.
    EXPECT_EQ(g_depth, 2 * ROUNDS * (DEPTH + 1));
}

TEST_F(WindowsTest, AThreadThatHasEndedAnswersNothing) {
    HWND hwnd = nullptr;
    std::jthread([&] { hwnd = Make(WS_POPUP); }).join();
    // A living window would answer 6, the length of "A text". The 0 shows that the call returns
    // without an answer instead of waiting for the ended thread.
    EXPECT_EQ(SendMessageW(hwnd, WM_GETTEXTLENGTH, 0, 0), 0);
    EXPECT_FALSE(PostMessageW(hwnd, WM_APP, 0, 0));
}

}   // namespace
