// A window with controls on it, which notes what they tell it.
#pragma once
#include <functional>
#include <string>
#include <utility>
#include <vector>
#include "platform/controls.h"
#include "tests/HostTest.h"

class ControlTest : public HostTest {
protected:
    struct Told {
        int id;
        int code;
        friend bool operator==(const Told&, const Told&) = default;
    };

    void SetUp() override {
        HostTest::SetUp();
        WNDCLASSEXW windowClass = {};
        windowClass.cbSize = sizeof windowClass;
        windowClass.lpfnWndProc = Procedure;
        windowClass.lpszClassName = u"ControlTest";
        RegisterClassExW(&windowClass);
        m_window = CreateWindowExW(0, u"ControlTest", u"", WS_POPUP | WS_VISIBLE, 0, 0, 600, 400, nullptr, nullptr, nullptr, nullptr);
        // Set only after the window is made: for messages during creation Procedure finds no test
        // and leaves them to DefWindowProcW.
        SetWindowLongPtrW(m_window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    }
    void TearDown() override {
        // A test may have destroyed the window itself. It has to go before the host does, and
        // leaks are looked for last.
        if (IsWindow(m_window)) DestroyWindow(m_window);
        HostTest::TearDown();
        EXPECT_EQ(host::Leaks(), std::vector<std::string>());
    }

    // The id travels in the menu argument and comes back in WM_COMMAND and NMHDR. The default
    // place is 200 by 100 pixels, which coordinates in the tests rely on.
    HWND Make(const WCHAR* szClass, DWORD style, int id = 1, const WCHAR* szText = u"", RECT place = {10, 10, 210, 110}) {
        return CreateWindowExW(0, szClass, szText, style | WS_CHILD | WS_VISIBLE, place.left, place.top, place.right - place.left,
                               place.bottom - place.top, m_window, reinterpret_cast<HANDLE>(static_cast<INT_PTR>(id)), nullptr, nullptr);
    }
    // Goes straight to the window, whatever lies above it. The release carries the keys without
    // MK_LBUTTON, as the button is up by then.
    static void ClickAt(HWND hwnd, int x, int y, WPARAM keys = 0) {
        const LPARAM place = MAKELONG(static_cast<WORD>(x), static_cast<WORD>(y));
        SendMessageW(hwnd, WM_LBUTTONDOWN, keys | MK_LBUTTON, place);
        SendMessageW(hwnd, WM_LBUTTONUP, keys, place);
    }
    static void PressKey(HWND hwnd, WORD key) {
        SendMessageW(hwnd, WM_KEYDOWN, key, 0);
        SendMessageW(hwnd, WM_KEYUP, key, 0);
    }
    // Sends one message per UTF-16 unit, so a character outside the basic plane arrives as two
    // halves. No key messages are sent.
    static void TypeText(HWND hwnd, const std::u16string& text) {
        for (const WCHAR character : text) SendMessageW(hwnd, WM_CHAR, character, 0);
    }
    // Cuts off after 259 characters.
    static std::u16string TextOf(HWND hwnd) {
        WCHAR text[260] = {};
        GetWindowTextW(hwnd, text, 260);
        return text;
    }
    // Empties the list, so that each check sees only what was told since the last one.
    std::vector<Told> TakeTold() { return std::exchange(m_told, {}); }

    HWND m_window = nullptr;
    std::vector<Told> m_told;                             // WM_COMMAND and WM_NOTIFY
    std::function<LRESULT(NMHDR*)> m_answer;              // to WM_NOTIFY
    std::function<void(const DRAWITEMSTRUCT&)> m_drawn;   // WM_DRAWITEM

private:
    static LRESULT Procedure(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
        auto* const test = reinterpret_cast<ControlTest*>(GetWindowLongPtrW(hwnd, GWLP_USERDATA));
        if (test && uMessage == WM_COMMAND) test->m_told.push_back({LOWORD(wParam), HIWORD(wParam)});
        if (test && uMessage == WM_DRAWITEM && test->m_drawn) test->m_drawn(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam));
        if (test && uMessage == WM_NOTIFY) {
            auto* const notification = reinterpret_cast<NMHDR*>(lParam);
            test->m_told.push_back({static_cast<int>(notification->idFrom), static_cast<int>(notification->code)});
            // Noted first, then answered. Without an answer set, 0 goes back, which for
            // TCN_SELCHANGING allows the change.
            return test->m_answer ? test->m_answer(notification) : 0;
        }
        return DefWindowProcW(hwnd, uMessage, wParam, lParam);
    }
};
