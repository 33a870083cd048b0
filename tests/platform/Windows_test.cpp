#include "platform/windows.h"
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
std::vector<Seen> g_seen;

LRESULT NoteMessage(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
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
        return CreateWindowExW(0, u"noting", u"A text", dwStyle, 10, 20, 300, 200, hwndParent,
                               reinterpret_cast<HANDLE>(static_cast<LONG_PTR>(nId)), nullptr, nullptr);
    }
};

TEST_F(WindowsTest, InAParentsDestructionAllChildrenStillLive) {
    const HWND parent = Make(WS_POPUP), child = Make(WS_CHILD, parent, 1), grandchild = Make(WS_CHILD, child, 2);
    EXPECT_EQ(GetDlgItem(parent, 1), child);
    g_seen.clear();
    EXPECT_TRUE(DestroyWindow(parent));
    const std::vector<Seen> expected = {{parent, WM_DESTROY},       {child, WM_DESTROY},   {grandchild, WM_DESTROY},
                                        {grandchild, WM_NCDESTROY}, {child, WM_NCDESTROY}, {parent, WM_NCDESTROY}};
    EXPECT_EQ(g_seen, expected);
    EXPECT_FALSE(IsWindow(grandchild));
}

}   // namespace
