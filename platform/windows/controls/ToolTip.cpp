// Short texts that appear where the pointer rests on a tool: a control, or a part of a window.
#include "platform/windows/controls/ToolTip.h"
#include <algorithm>
#include <string>
#include <utility>
#include <vector>
#include "platform/host.h"
#include "platform/windows/WindowObject.h"
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/PointerRelay.h"

namespace platform {

namespace {

constexpr UINT_PTR REST_TIMER = 1, WATCH_TIMER = 2;
constexpr UINT WATCH_PERIOD = 100;
constexpr int MAX_TEXT = 400;   // callers say no size when they ask for a text; this is what they have room for
constexpr int CURSOR_HEIGHT = 20;

// A move over a tool reaches OnPointer, which starts the rest timer. When that runs out, Show
// places the window and starts the watch timer, whose ticks hide it again once its time is up or
// the pointer has left. The tool concerned is remembered in m_under, a copy that Find matches with
// the list anew, so that changes to m_tools leave no dangling pointer.
class ToolTip : public Control {
public:
    // Acts as if the rest timer had just run out; without a waiting tool nothing happens, so a
    // visible tip doesn't start its time over.
    void EndWaiting() {
        if (m_isWaiting) OnTimer(REST_TIMER);
    }

protected:
    LRESULT OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) override;
    void Paint(const Painter& painter) override;
    bool TakesFocus() const override { return false; }

private:
    struct Tool {
        TTTOOLINFOW info;
        std::u16string text;
        bool asksOwner = false;

        // Window and id together name a tool, so one window may hold many.
        bool Is(const TTTOOLINFOW& other) const { return info.hwnd == other.hwnd && info.uId == other.uId; }
        // With TTF_IDISHWND the id is itself the handle of the tool's window, and info.hwnd is the
        // owner that gets the questions.
        HWND GetWindow() const { return info.uFlags & TTF_IDISHWND ? reinterpret_cast<HWND>(info.uId) : info.hwnd; }
        void SetText(const WCHAR* szText);
        RECT GetPlace() const;   // on the screen
    };
    Tool* Find(const TTTOOLINFOW& wanted);
    Tool* FindAt(POINT screen);

    LRESULT Add(const TTTOOLINFOW& info);
    LRESULT Get(TTTOOLINFOW& info);
    void SetRect(const TTTOOLINFOW& info);
    void UpdateText(const TTTOOLINFOW& info);
    void SetDelay(WPARAM kind, UINT milliseconds);

    void OnPointer(const MSG& message);
    void OnTimer(UINT_PTR timer);
    void Show();
    void Hide();
    std::u16string AskText(const Tool& tool) const;
    SIZE GetNeededSize(std::u16string_view text) const;
    POINT GetCorner(const Tool& tool, SIZE size) const;

    std::vector<Tool> m_tools;
    TTTOOLINFOW m_under = {};   // the tool that the pointer is on
    // In milliseconds; m_shownFor grows by WATCH_PERIOD with each tick of the watch timer.
    UINT m_initialDelay = 500, m_showTime = 5000, m_shownFor = 0;
    bool m_isWaiting = false;   // for the pointer to rest long enough
    int m_maxWidth = 0;         // 0: lines aren't broken
    RECT m_margin = {3, 2, 3, 2};
    COLORREF m_ground = look::WINDOW, m_textColor = look::TEXT_COLOR;
};

const RegisterControlClass g_class{TOOLTIPS_CLASS, ControlProcedure<ToolTip>};

void ToolTip::Tool::SetText(const WCHAR* szText) {
    // LPSTR_TEXTCALLBACKW is a mark, not the address of a text, and must be recognised before
    // anything is read through the pointer.
    asksOwner = szText == LPSTR_TEXTCALLBACKW;
    text = asksOwner || !szText ? u"" : szText;
}

RECT ToolTip::Tool::GetPlace() const {
    RECT place = info.rect;
    // A tool that is a window covers its whole client area, whatever rectangle came with it; the
    // others use theirs, relative to their window.
    if (info.uFlags & TTF_IDISHWND) GetClientRect(GetWindow(), &place);
    POINT origin = {};
    ClientToScreen(GetWindow(), &origin);
    return {place.left + origin.x, place.top + origin.y, place.right + origin.x, place.bottom + origin.y};
}

LRESULT ToolTip::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    auto* const info = reinterpret_cast<TTTOOLINFOW*>(lParam);
    switch (uMessage) {
        case TTM_ADDTOOLW:
            return Add(*info);
        case TTM_GETTOOLINFOW:
            return Get(*info);
        case TTM_NEWTOOLRECTW:
            return SetRect(*info), 0;
        case TTM_UPDATETIPTEXTW:
            return UpdateText(*info), 0;
        case TTM_SETDELAYTIME:
            return SetDelay(wParam, LOWORD(lParam)), 0;
        case TTM_SETMARGIN:
            m_margin = *reinterpret_cast<const RECT*>(lParam);
            return 0;
        case TTM_SETMAXTIPWIDTH:
            return std::exchange(m_maxWidth, std::max(static_cast<int>(lParam), 0));
        case TTM_SETTIPBKCOLOR:
            m_ground = static_cast<COLORREF>(wParam);
            return 0;
        case TTM_SETTIPTEXTCOLOR:
            m_textColor = static_cast<COLORREF>(wParam);
            return 0;
        case TTM_RELAYEVENT:
            return OnPointer(*reinterpret_cast<const MSG*>(lParam)), 0;
        case WM_TIMER:
            return OnTimer(wParam), 0;
        case WM_NCHITTEST:
            // The tip is never under the pointer for hit testing, so the tool below keeps getting
            // the moves.
            return HTTRANSPARENT;
        case WM_DESTROY:
            // Otherwise the tools' windows would go on relaying to a handle that no longer exists.
            for (const Tool& tool : m_tools) StopRelay(tool.GetWindow(), m_hwnd);
            break;
    }
    return Control::OnMessage(uMessage, wParam, lParam);
}

ToolTip::Tool* ToolTip::Find(const TTTOOLINFOW& wanted) {
    const auto found = std::find_if(m_tools.begin(), m_tools.end(), [&](const Tool& tool) { return tool.Is(wanted); });
    return found == m_tools.end() ? nullptr : &*found;
}

ToolTip::Tool* ToolTip::FindAt(POINT screen) {
    // Where tools overlap, the one added first wins.
    const auto found = std::find_if(m_tools.begin(), m_tools.end(), [&](const Tool& tool) { return Contains(tool.GetPlace(), screen); });
    return found == m_tools.end() ? nullptr : &*found;
}

LRESULT ToolTip::Add(const TTTOOLINFOW& info) {
    Tool tool = {info, {}};
    tool.SetText(info.lpszText);
    // Adding a known tool again replaces it in its place, so window and id stay unique in the
    // list.
    if (Tool* const known = Find(info))
        *known = tool;
    else
        m_tools.push_back(tool);
    // Without TTF_SUBCLASS nothing is hooked, and the moves arrive only if somebody sends
    // TTM_RELAYEVENT.
    if (info.uFlags & TTF_SUBCLASS) StartRelay(tool.GetWindow(), m_hwnd);
    return TRUE;
}

LRESULT ToolTip::Get(TTTOOLINFOW& info) {
    const Tool* const tool = Find(info);
    if (!tool) return FALSE;
    // The caller's buffer is noted first, because the next line overwrites the whole structure,
    // the pointer included.
    WCHAR* const szText = info.lpszText;
    info = tool->info;
    info.lpszText = tool->asksOwner ? LPSTR_TEXTCALLBACKW : szText;
    if (szText && !tool->asksOwner) StringCchCopyW(szText, MAX_TEXT, tool->text.c_str());
    return TRUE;
}

void ToolTip::SetRect(const TTTOOLINFOW& info) {
    if (Tool* const tool = Find(info)) tool->info.rect = info.rect;
}

void ToolTip::UpdateText(const TTTOOLINFOW& info) {
    Tool* const tool = Find(info);
    if (!tool) return;
    tool->SetText(info.lpszText);
    // Shows the tip afresh, as the new text may need another size; its time starts over, and an
    // empty text hides it.
    if (IsWindowVisible(m_hwnd) && tool->Is(m_under)) Show();
}

void ToolTip::SetDelay(WPARAM kind, UINT milliseconds) {
    if (kind == TTDT_INITIAL) m_initialDelay = milliseconds;
    if (kind == TTDT_AUTOPOP) m_showTime = milliseconds;
}

void ToolTip::OnPointer(const MSG& message) {
    // A button pressed or released sends the tip away, and it takes another move to start a new
    // wait.
    if (message.message != WM_MOUSEMOVE) return Hide();
    // The position counts from the client area of the window that got the message, while FindAt
    // compares on the screen.
    POINT screen = PointFrom(message.lParam);
    ClientToScreen(message.hwnd, &screen);
    const Tool* const tool = FindAt(screen);
    // Moves within a tool leave its visible tip alone. While none is visible, each move starts the
    // wait again: with a delay of 500, moves at 0 and 300 show the tip at 800.
    if (tool && tool->Is(m_under) && IsWindowVisible(m_hwnd)) return;
    // Has to precede the next lines, since it clears m_isWaiting and stops the rest timer that
    // they set.
    Hide();
    m_under = tool ? tool->info : TTTOOLINFOW{};
    m_isWaiting = tool != nullptr;
    if (tool) SetTimer(m_hwnd, REST_TIMER, m_initialDelay, nullptr);
}

void ToolTip::OnTimer(UINT_PTR timer) {
    // Timers repeat until they are killed, but the wait must end just once.
    KillTimer(m_hwnd, REST_TIMER);
    m_isWaiting = false;
    if (timer == REST_TIMER) return Show();
    // No moves arrive once the pointer has left the tool's window, so its position is asked for at
    // each tick. With the initial values the tip also goes after 50 ticks, 5000 by steps of 100.
    POINT pointer = {};
    GetCursorPos(&pointer);
    const Tool* const tool = Find(m_under);
    m_shownFor += WATCH_PERIOD;
    if (m_shownFor >= m_showTime || !tool || !Contains(tool->GetPlace(), pointer)) Hide();
}

std::u16string ToolTip::AskText(const Tool& tool) const {
    NMTTDISPINFOW request = {};
    request.hdr = {m_hwnd, tool.info.uId, TTN_GETDISPINFOW};
    // The owner may write into the small buffer in the request or point lpszText at a text of its
    // own. An owner that does neither leaves the zeroed buffer, which reads as an empty text.
    request.lpszText = request.szText;
    request.uFlags = tool.info.uFlags;
    request.lParam = tool.info.lParam;
    SendMessageW(tool.info.hwnd, WM_NOTIFY, tool.info.uId, reinterpret_cast<LPARAM>(&request));
    return request.lpszText ? request.lpszText : u"";
}

void ToolTip::Show() {
    const Tool* const found = Find(m_under);
    if (!found) return;
    const Tool tool = *found;   // the owner may change the tools when it is asked
    const std::u16string text = tool.asksOwner ? AskText(tool) : tool.text;
    if (text.empty()) return Hide();
    // Paint takes the text from the window, so it is set before the window appears.
    SetWindowTextW(m_hwnd, text.c_str());
    const SIZE size = GetNeededSize(text);
    const POINT corner = GetCorner(tool, size);
    SetWindowPos(m_hwnd, nullptr, corner.x, corner.y, size.cx, size.cy, 0);
    // Shown without being activated, so the focus stays where the person is typing.
    ShowWindow(m_hwnd, SW_SHOWNA);
    m_shownFor = 0;
    SetTimer(m_hwnd, WATCH_TIMER, WATCH_PERIOD, nullptr);
}

void ToolTip::Hide() {
    m_isWaiting = false;
    KillTimer(m_hwnd, REST_TIMER);
    KillTimer(m_hwnd, WATCH_TIMER);
    ShowWindow(m_hwnd, SW_HIDE);
}

SIZE ToolTip::GetNeededSize(std::u16string_view text) const {
    const MeasuringPainter painter(GetFont());
    const auto lines = painter->BreakLines(text, m_maxWidth);
    int width = 0;
    for (const std::u16string_view line : lines) width = std::max(width, painter->GetWidth(line));
    // Border and padding on both sides. Paint starts its text at half of this, so the two must
    // change together. Unscaled, it is 6: one line of 80 by 15 with the initial margins needs 92
    // by 25.
    const int frame = 2 * Scale(1) + 2 * Scale(2);
    return {width + m_margin.left + m_margin.right + frame,
            static_cast<LONG>(lines.size()) * painter->GetLineHeight() + m_margin.top + m_margin.bottom + frame};
}

POINT ToolTip::GetCorner(const Tool& tool, SIZE size) const {
    POINT corner = {};
    GetCursorPos(&corner);
    corner.y += Scale(CURSOR_HEIGHT);
    const RECT place = tool.GetPlace();
    // Centred under the tool instead of below the pointer.
    if (tool.info.uFlags & TTF_CENTERTIP) corner = {(place.left + place.right - size.cx) / 2, place.bottom};
    const host::System& screen = host::Settings();
    // A tip that would cross the lower edge goes above the tool: with a desktop 1080 high, a tip
    // of 30 at 1070 and a tool that starts at 1040, it lands at 1010.
    if (corner.y + size.cy > screen.desktopHeight) corner.y = std::min(corner.y, place.top) - size.cy;
    // The inner maximum keeps the clamp's upper bound from falling below 0 when the tip is wider
    // than the desktop; such a tip starts at the left edge.
    return {std::clamp<LONG>(corner.x, 0, std::max<LONG>(screen.desktopWidth - size.cx, 0)), std::max<LONG>(corner.y, 0)};
}

void ToolTip::Paint(const Painter& painter) {
    const RECT client = GetClient();
    painter.Fill(client, m_ground);
    painter.Frame(client, look::BORDER);
    const int frame = Scale(1) + Scale(2);
    RECT line = {frame + m_margin.left, frame + m_margin.top, client.right, 0};
    const std::u16string text = GetText();
    // Broken at the same width as in GetNeededSize, so the lines match the measured height. The
    // parts are views into the text, which must outlive the loop and lets the offset of each be
    // found by subtracting pointers.
    for (const std::u16string_view part : painter.BreakLines(text, m_maxWidth)) {
        line.bottom = line.top + painter.GetLineHeight();
        if (StartsAtRight()) line.left = client.right - frame - m_margin.right - painter.GetWidth(part);
        painter.Clipped(line, part, m_textColor, 0, FindReading(text, part.data() - text.data()));
        line.top = line.bottom;
    }
}

}   // namespace

// Ends the wait of this thread's tooltips at once instead of after the delay. Windows of other
// threads are passed over, and the cast gives null for controls of another kind.
void RestPointer() {
    for (const WindowRef& window : WindowTable::Get().ChildrenOf(nullptr)) {
        if (GetWindowThreadProcessId(window->handle, nullptr) != GetCurrentThreadId()) continue;
        if (auto* const tip = dynamic_cast<ToolTip*>(FindControl(window->handle))) tip->EndWaiting();
    }
}

}   // namespace platform
