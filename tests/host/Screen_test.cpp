/*
 * Feeds a screen through SDL's event queue: tests push wheel or text events, then run a modal
 * dialog whose procedure looks at the window messages and ends the dialog. The fixture's
 * environment variables are set before a test makes its screen, so SDL finds its dummy video
 * driver. Events are pushed before the dialog exists and wait in the queue until its message loop
 * runs.
 */
#include "host/Screen.h"
#include <SDL.h>
#include <ctime>
#include <optional>
#include "platform/windows.h"
#include "tests/HostTest.h"

namespace {

INT_PTR RunDialog(DLGPROC pfnDialog) {
    // A template without controls; the three zero words after the header mean no menu, the default
    // class and no title.
    constexpr struct {
        DWORD style, exStyle;
        WORD items;
        SHORT x, y, cx, cy;
        WORD menu, windowClass, title;
    } EMPTY{WS_POPUP | WS_VISIBLE, 0, 0, 0, 0, 600, 400, 0, 0, 0};
    return DialogBoxIndirectParamW(nullptr, reinterpret_cast<const DLGTEMPLATE*>(&EMPTY), nullptr, pfnDialog, 0);
}

// Ends with the wheel's turn.
INT_PTR AwaitWheel(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM) {
    // The wheel's distance is signed: a turn back has the high word 0xFF88, which the cast makes
    // -120 instead of 65416.
    if (uMessage == WM_MOUSEWHEEL) return EndDialog(hwnd, static_cast<SHORT>(HIWORD(wParam)));
    return uMessage == WM_INITDIALOG;
}

class EnvironmentValue {   // until the end of the scope
public:
    EnvironmentValue(const char* szName, const char* szValue) : m_szName(szName) {
        if (const char* const szFormer = getenv(szName)) m_former = szFormer;
        setenv(szName, szValue, 1);
    }
    ~EnvironmentValue() { m_former ? setenv(m_szName, m_former->c_str(), 1) : unsetenv(m_szName); }
    EnvironmentValue(const EnvironmentValue&) = delete;

private:
    const char* const m_szName;
    std::optional<std::string> m_former;
};

class ScreenTest : public HostTest {
    const EnvironmentValue m_driver{"SDL_VIDEODRIVER", "dummy"}, m_display{"DISPLAY", "dummy"};   // nobody sees it
    const EnvironmentValue m_bus{"DBUS_SESSION_BUS_ADDRESS", "disabled:"};                        // its library leaks
};

void TurnWheel(int steps, Uint32 window = 0) {
    SDL_Event event{};
    event.type = SDL_MOUSEWHEEL;
    event.wheel.y = steps;
    event.wheel.windowID = window;
    SDL_PushEvent(&event);
}

TEST_F(ScreenTest, TheWheelTurnsBothWays) {
    const Screen screen;
    for (const int steps : {1, -1}) {
        TurnWheel(steps);
        EXPECT_EQ(RunDialog(AwaitWheel), steps * 120);
    }
}

TEST_F(ScreenTest, ThePointerReachesOnlyTheWindowBelowIt) {
    constexpr Uint32 ANOTHER = 4711;
    const Screen screen;
    TurnWheel(1, ANOTHER);
    TurnWheel(-1);
    // Had the first event got through, the dialog would have ended with 120.
    EXPECT_EQ(RunDialog(AwaitWheel), -120);
}

// As an input method does it, and keys that a keyboard doesn't have.
TEST_F(ScreenTest, TextComesWithoutKeys) {
    static std::u16string s_typed;
    const Screen screen;
    SDL_Event event{};
    event.type = SDL_TEXTINPUT;
    SDL_strlcpy(event.text.text, "Ren\u00E9 \U0001F600", sizeof event.text.text);
    SDL_PushEvent(&event);
    const auto collect = [](HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM) -> INT_PTR {
        if (uMessage == WM_CHAR) s_typed += static_cast<char16_t>(wParam);
        if (uMessage == WM_INITDIALOG) SetTimer(hwnd, 1, 5000, nullptr);
        // Seven units: five for the name and the space, two surrogates for the emoji. The timer
        // ends the wait if some don't come.
        return (uMessage == WM_TIMER || s_typed.size() == 7) && EndDialog(hwnd, IDOK);
    };
    RunDialog(collect);
    EXPECT_EQ(s_typed, u"Ren\u00E9 \U0001F600");
}

// Drawing it anew all the time would take a good part of a core.
TEST_F(ScreenTest, AWindowThatStaysTheSameCostsNothing) {
    const Screen screen;
    const auto endLater = [](HWND hwnd, UINT uMessage, WPARAM, LPARAM) -> INT_PTR {
        if (uMessage == WM_INITDIALOG) SetTimer(hwnd, 1, 1000, nullptr);
        return uMessage == WM_TIMER && EndDialog(hwnd, IDOK);
    };
    // std::clock counts processor time, so the second of waiting itself adds nothing.
    const std::clock_t before = std::clock();
    EXPECT_EQ(RunDialog(endLater), IDOK);
    EXPECT_LT(static_cast<double>(std::clock() - before) / CLOCKS_PER_SEC, 0.2);
}

}   // namespace
