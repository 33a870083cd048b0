/*
 * Shows the platform's windows through SDL and leads mouse, keys and typed text back to them.
 * Screen registers Windows::Serve as the platform's idle handler, so the work is done whenever a
 * window waits: Serve finds or makes the ScreenWindow, draws it if something has changed, then
 * takes its events until there are none. Threads share one SDL event queue and one map of windows,
 * both used under LibraryLock. An event for a window of another thread is put into that window's
 * own queue, where its thread finds it.
 */
#include "host/Screen.h"
#include <SDL.h>
#include <algorithm>
#include <cstdlib>
#include <deque>
#include <iostream>
#include <map>
#include <mutex>
#include <stdexcept>
#include <string>
#include <thread>
#include <utility>
#include "host/DesktopDensity.h"
#include "host/PlatformText.h"
#include "platform/host.h"
#include "platform/windows.h"

namespace {

// Keys whose SDL code differs from the platform's number. Left and right Shift, Ctrl and Alt each
// fall together into one key.
constexpr struct {
    SDL_Keycode code;
    WORD key;
} KEYS[] = {
    {SDLK_BACKSPACE, VK_BACK}, {SDLK_TAB, VK_TAB},      {SDLK_RETURN, VK_RETURN}, {SDLK_KP_ENTER, VK_RETURN}, {SDLK_ESCAPE, VK_ESCAPE},
    {SDLK_LSHIFT, VK_SHIFT},   {SDLK_RSHIFT, VK_SHIFT}, {SDLK_LCTRL, VK_CONTROL}, {SDLK_RCTRL, VK_CONTROL},   {SDLK_LALT, VK_MENU},
    {SDLK_RALT, VK_MENU},      {SDLK_PAGEUP, VK_PRIOR}, {SDLK_PAGEDOWN, VK_NEXT}, {SDLK_END, VK_END},         {SDLK_HOME, VK_HOME},
    {SDLK_LEFT, VK_LEFT},      {SDLK_UP, VK_UP},        {SDLK_RIGHT, VK_RIGHT},   {SDLK_DOWN, VK_DOWN},       {SDLK_DELETE, VK_DELETE},
    {SDLK_F1, VK_F1},          {SDLK_F2, VK_F2},        {SDLK_F4, VK_F4},
};

// Stands for keys that ToKey doesn't know and for characters from Type, where the character counts
// and not the key.
constexpr WORD NO_KEY_OF_ITS_OWN = 0xE7;

// SDL names letter keys by their small letters, the platform by capitals: 'a' (97) becomes 'A'
// (65). Space and digits have the same number in both.
WORD ToKey(SDL_Keycode code) {
    if (code >= 'a' && code <= 'z') return static_cast<WORD>(code - 'a' + 'A');
    if (code == ' ' || (code >= '0' && code <= '9')) return static_cast<WORD>(code);
    const auto* key = std::ranges::find(KEYS, code, [](const auto& each) { return each.code; });
    return key == std::end(KEYS) ? NO_KEY_OF_ITS_OWN : key->key;
}

// What the others type follows them as an event of its own.
char16_t GetControlCharacter(SDL_Keycode code) {
    // SDL's codes for these four are the control characters themselves, such as 13 for Return, so
    // a cast is enough.
    const bool isControl = code == SDLK_BACKSPACE || code == SDLK_TAB || code == SDLK_RETURN || code == SDLK_ESCAPE;
    return isControl ? static_cast<char16_t>(code) : u'\0';
}

std::runtime_error DisplayError() { return std::runtime_error(std::string("The display can't be used: ") + SDL_GetError() + "."); }

// Windows may live on several threads, but the library serves one at a time.
std::recursive_mutex& LibraryLock() {
    // Recursive because Draw and Next hold it while they call Refresh, which takes it again.
    static std::recursive_mutex lock;
    return lock;
}

// An SDL event is a union, so the window's number has to be read from the member that belongs to
// the type.
Uint32 GetWindowOf(const SDL_Event& event) {   // 0: it has none
    switch (event.type) {
        case SDL_WINDOWEVENT:
            return event.window.windowID;
        case SDL_MOUSEMOTION:
            return event.motion.windowID;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            return event.button.windowID;
        case SDL_MOUSEWHEEL:
            return event.wheel.windowID;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            return event.key.windowID;
        case SDL_TEXTINPUT:
            return event.text.windowID;
    }
    return 0;
}

bool IsOfKeys(const SDL_Event& event) { return event.type == SDL_KEYDOWN || event.type == SDL_KEYUP || event.type == SDL_TEXTINPUT; }
bool TellsExposure(const SDL_Event& event) { return event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_EXPOSED; }

class ScreenWindow {
public:
    // The window that waits for this one stays behind it, also when somebody clicks there. Null: none waits.
    ScreenWindow(HWND hwnd, const SDL_Rect& desktop, const ScreenWindow* waiting) : m_hwnd(hwnd) {
        WCHAR szTitle[200] = {};
        GetWindowTextW(hwnd, szTitle, std::size(szTitle));
        RECT client = {};
        GetClientRect(hwnd, &client);
        // ClientToScreen adds the window's place to the point given. Starting from the desktop's
        // corner keeps the window clear of bars: with a corner of (0, 30), a client area at (100,
        // 80) opens at (100, 110).
        POINT corner = {desktop.x, desktop.y};
        ClientToScreen(hwnd, &corner);
        // Hidden at first, so that its relation to the waiting window is set before anybody sees
        // it.
        m_window = SDL_CreateWindow(ToUtf8(szTitle).c_str(), corner.x, corner.y, client.right, client.bottom, SDL_WINDOW_HIDDEN);
        if (!m_window) throw DisplayError();
        if (waiting) SDL_SetWindowModalFor(m_window, waiting->m_window);
        SDL_ShowWindow(m_window);
        m_id = SDL_GetWindowID(m_window);
    }
    ~ScreenWindow() { SDL_DestroyWindow(m_window); }
    ScreenWindow(const ScreenWindow&) = delete;

    Uint32 GetId() const { return m_id; }
    bool IsOnThisThread() const { return m_thread == std::this_thread::get_id(); }

    std::deque<SDL_Event> waiting;   // events that came while another thread looked for its own

    // Grows while a list reaches out of the window.
    void Draw() {
        // Read before the picture is made: what is painted in between raises the count again and
        // leads to another drawing next time.
        const ULONGLONG work = host::CountWork(m_hwnd);
        if (std::exchange(m_drawnWork, work) == work) return;
        host::Image image = host::Show(m_hwnd);
        // The width is compared too, since blank pictures of 200 x 100 and 100 x 200 have equal
        // pixels. An empty picture leaves the last one standing.
        if (image.pixels.empty() || (image.pixels == m_shown.pixels && image.width == m_shown.width)) return;
        const std::lock_guard guard(LibraryLock());
        if (image.width != m_shown.width || image.height != m_shown.height) SDL_SetWindowSize(m_window, image.width, image.height);
        m_shown = std::move(image);
        Refresh();
    }
    // Paints the kept picture again without asking the platform for a new one, which is enough
    // when a window has been uncovered.
    void Refresh() {
        if (m_shown.pixels.empty()) return;
        const std::lock_guard guard(LibraryLock());
        // The surface borrows the pixels of m_shown instead of copying them, so it has to be freed
        // before m_shown changes. A row of 300 pixels takes 1200 bytes.
        SDL_Surface* const picture = SDL_CreateRGBSurfaceWithFormatFrom(m_shown.pixels.data(), m_shown.width, m_shown.height, 32,
                                                                        m_shown.width * 4, SDL_PIXELFORMAT_ARGB8888);
        // The window's surface is fetched each time because SDL makes the former one invalid when
        // the size changes.
        SDL_BlitSurface(picture, nullptr, SDL_GetWindowSurface(m_window), nullptr);
        SDL_UpdateWindowSurface(m_window);
        SDL_FreeSurface(picture);
    }

    // Runs after Next has given back the lock, so other threads can use the display while the
    // platform works on the event.
    void Take(const SDL_Event& event) {
        switch (event.type) {
            case SDL_MOUSEMOTION:
                return Move(event.motion.x, event.motion.y, host::Pointer::Move);
            case SDL_MOUSEBUTTONDOWN:
                if (event.button.button == SDL_BUTTON_RIGHT) return Move(event.button.x, event.button.y, host::Pointer::RightDown);
                // SDL counts quick clicks on: the second is the double click, a third is a plain
                // press again.
                return Move(event.button.x, event.button.y,
                            event.button.clicks == 2 ? host::Pointer::DoubleClick : host::Pointer::LeftDown);
            case SDL_MOUSEBUTTONUP:
                return Move(event.button.x, event.button.y,
                            event.button.button == SDL_BUTTON_RIGHT ? host::Pointer::RightUp : host::Pointer::LeftUp);
            case SDL_MOUSEWHEEL:
                return Turn(event.wheel.y);
            case SDL_KEYDOWN:
            case SDL_KEYUP:
                return TakeKey(event.key.keysym, event.type == SDL_KEYDOWN);
            case SDL_TEXTINPUT:
                return Type(ToPlatform(event.text.text));
            case SDL_WINDOWEVENT:
                if (event.window.event == SDL_WINDOWEVENT_CLOSE) return host::Close(m_hwnd);
                if (TellsExposure(event)) Refresh();
        }
    }

private:
    void TakeKey(const SDL_Keysym& key, bool isDown) {
        // Remembered for Type, because a text event doesn't tell which key it came from.
        m_lastKey = key;
        host::MoveKey(m_hwnd, ToKey(key.sym), isDown, isDown ? GetControlCharacter(key.sym) : u'\0');
    }
    void Type(const std::u16string& text) const {
        // The right Alt is AltGr where a key types something else with it, which then is no access key.
        const bool isOfKey = text.size() == 1 && SDL_tolower(text[0]) == m_lastKey.sym;
        const bool isWithAltGr = m_lastKey.mod & KMOD_RALT && !isOfKey;
        // The platform would take the character for an access key while it believes Alt is down.
        // So Alt is let go before the text and pressed again after it, as the person still holds
        // it.
        if (isWithAltGr) host::MoveKey(m_hwnd, VK_MENU, false);
        for (const char16_t character : text) {
            host::MoveKey(m_hwnd, NO_KEY_OF_ITS_OWN, true, character);
            host::MoveKey(m_hwnd, NO_KEY_OF_ITS_OWN, false);
        }
        if (isWithAltGr) host::MoveKey(m_hwnd, VK_MENU, true);
    }
    // The picture may begin left of or above the client area while a list reaches out. With left
    // at -20, a click at 5 in the picture lies at -15 for the window.
    void Move(int x, int y, host::Pointer deed) const { host::MovePointer(m_hwnd, x + m_shown.left, y + m_shown.top, deed); }
    // The place of the pointer is asked from SDL. Each step becomes one turn of its own: -3 gives
    // three times WheelDown.
    void Turn(int steps) const {
        int x = 0, y = 0;
        SDL_GetMouseState(&x, &y);
        for (int n = 0; n < std::abs(steps); ++n) Move(x, y, steps > 0 ? host::Pointer::WheelUp : host::Pointer::WheelDown);
    }

    const HWND m_hwnd;
    const std::thread::id m_thread = std::this_thread::get_id();
    SDL_Window* m_window;
    Uint32 m_id = 0;
    SDL_Keysym m_lastKey{};   // pressed or released
    host::Image m_shown;
    ULONGLONG m_drawnWork = 0;
};

void TellOfHelp() {   // nobody can read it here
    for (const host::Help& help : host::TakeHelp())
        std::cerr << "Help would open " << ToUtf8(help.file) << " at topic "
                  << (help.topic.empty() ? std::to_string(help.data) : ToUtf8(help.topic)) << ".\n";
}

}   // namespace

// On each thread only the window in front takes events: the others wait for it.
class Screen::Windows {
public:
    Windows() {
        // Left to itself, the library draws where nobody sees it.
        SDL_SetHint(SDL_HINT_VIDEODRIVER, getenv("WAYLAND_DISPLAY") ? "x11,wayland" : "x11");
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");         // Ctrl-C ends the program, as without windows
        SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");   // its windows could only be closed by the thread that opened them
        // Chooses the video driver, so the hint for it has to be set before.
        if (SDL_Init(SDL_INIT_VIDEO) != 0) throw std::runtime_error("There is no display that can be used.");
        SDL_StartTextInput();
        // The usable part of the first display becomes the platform's whole desktop. Its corner is
        // kept for placing windows.
        SDL_GetDisplayUsableBounds(0, &m_desktop);
        host::Settings().desktopWidth = m_desktop.w;
        host::Settings().desktopHeight = m_desktop.h;
        host::Settings().dpi = ReadDesktopDensity();
    }
    ~Windows() {
        // Members would go after this body, but the windows have to be destroyed while SDL still
        // runs.
        m_windows.clear();
        SDL_Quit();
    }

    bool Serve(HWND hwnd) {
        constexpr Uint32 A_MOMENT = 10;   // milliseconds
        // A shared pointer, because Find may drop a closed window from the map while this call
        // still works with it.
        const std::shared_ptr<ScreenWindow> window = Find(hwnd);
        window->Draw();
        TellOfHelp();
        SDL_Event event;
        // The pause is skipped when events came, so a person's input isn't slowed down.
        bool isIdle = true;
        for (; Next(*window, event); isIdle = false) window->Take(event);
        // The library's own way to wait sends a message to one of its windows, which may have closed: the display then ends the program.
        if (isIdle) SDL_Delay(A_MOMENT);
        return true;
    }

private:
    std::shared_ptr<ScreenWindow> Find(HWND hwnd) {
        const std::lock_guard guard(LibraryLock());
        // Closed windows go first, so that none of them is taken for the one that waits, and a
        // handle used again doesn't find its former window.
        std::erase_if(m_windows, [](const auto& window) { return !IsWindow(window.first); });
        if (const auto known = m_windows.find(hwnd); known != m_windows.end()) return known->second;
        return m_windows.emplace(hwnd, std::make_shared<ScreenWindow>(hwnd, m_desktop, FindNewestOfThisThread())).first->second;
    }
    // SDL numbers its windows upwards, so the highest number on this thread belongs to the one
    // opened last.
    const ScreenWindow* FindNewestOfThisThread() const {
        const ScreenWindow* newest = nullptr;
        for (const auto& [hwnd, window] : m_windows)
            if (window->IsOnThisThread() && (!newest || window->GetId() > newest->GetId())) newest = window.get();
        return newest;
    }

    // Events set aside by other threads come first, as they are older than those still in the
    // queue.
    bool Next(ScreenWindow& window, SDL_Event& event) {
        const std::lock_guard guard(LibraryLock());
        if (!window.waiting.empty()) {
            event = window.waiting.front();
            window.waiting.pop_front();
            return true;
        }
        while (SDL_PollEvent(&event)) {
            const Uint32 id = GetWindowOf(event);
            const auto owner = std::ranges::find_if(m_windows, [=](const auto& each) { return each.second->GetId() == id; });
            // The order of the cases matters. Another thread's event is set aside for it. Keys go
            // to the asking window even when SDL names another of this thread, and so do events
            // without a window, except quit. What is left, such as a click on a window that waits,
            // is dropped, but an uncovered window is still repainted.
            if (owner != m_windows.end() && !owner->second->IsOnThisThread())
                owner->second->waiting.push_back(event);
            else if (id == window.GetId() || IsOfKeys(event) || (id == 0 && event.type != SDL_QUIT))
                return true;
            else if (owner != m_windows.end() && TellsExposure(event))
                owner->second->Refresh();
        }
        return false;
    }

    SDL_Rect m_desktop{};
    std::map<HWND, std::shared_ptr<ScreenWindow>> m_windows;
};

Screen::Screen() : m_windows(std::make_unique<Windows>()) {
    host::OnIdle([windows = m_windows.get()](HWND hwnd) { return windows->Serve(hwnd); });
}
// The handler holds a plain pointer to m_windows, which is destroyed after this body, so it has to
// be taken back first.
Screen::~Screen() { host::OnIdle(nullptr); }
