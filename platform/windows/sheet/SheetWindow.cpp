/*
 * Runs a property sheet: a dialog with a tab control, a child dialog for each page shown, and a
 * row of buttons. The constructor copies the page templates before it makes the window, since
 * WM_INITDIALOG already builds the tabs and the layout from them. Run then serves messages until
 * m_outcome is no longer Open. Clicks on tabs and buttons come in through Procedure and lead to
 * Activate, Apply, Cancel or a help notification. The pages are told with PSN_ codes, and their
 * answers can hold up a change of page or an OK.
 */
#include "platform/windows/sheet/SheetWindow.h"
#include <algorithm>
#include "platform/host.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/Person.h"
#include "platform/windows/SystemTexts.h"
#include "platform/windows/WindowObject.h"
#include "platform/windows/controls/Painter.h"
#include "platform/windows/sheet/SheetScript.h"

namespace platform {

namespace {

constexpr int ID_TABS = 12320, ID_APPLY = 12321, ID_HELP = 9;
constexpr int MARGIN = 7, BUTTON_WIDTH = 75, BUTTON_HEIGHT = 23, BUTTON_GAP = 6;   // at 96 dpi

struct Button {
    int id;
    const WCHAR* text;
    DWORD style;
};
// From left to right as they appear. OnCommand knows the sheet's own commands by these ids, and
// the number of rows sets the least width in GetPageSize. Apply stays disabled until PSM_CHANGED
// arrives.
constexpr Button BUTTONS[] = {
    {IDOK, u"OK", BS_DEFPUSHBUTTON}, {IDCANCEL, u"Cancel", 0}, {ID_APPLY, u"&Apply", WS_DISABLED}, {ID_HELP, u"Help", 0}};

struct SheetLink {
    SheetWindow* sheet = nullptr;
};

RECT GetPlace(HWND parent, HWND child) {
    RECT place;
    GetWindowRect(child, &place);
    POINT corner = {place.left, place.top};
    ScreenToClient(parent, &corner);
    return {corner.x, corner.y, corner.x + place.right - place.left, corner.y + place.bottom - place.top};
}

void Move(HWND hwnd, const RECT& place) {
    MoveWindow(hwnd, place.left, place.top, place.right - place.left, place.bottom - place.top, TRUE);
}

// Climbs from part through its parents. True also when both are the same window, and false for a
// null hwnd, because the climb then ends at null.
bool Contains(HWND hwnd, HWND part) {
    while (part && part != hwnd) part = GetParent(part);
    return part;
}

}   // namespace

SheetWindow::SheetWindow(const COMPROPSHEETUI& pages, const std::u16string& caption, HWND owner, Applied applied)
    : m_records(pages), m_applied(std::move(applied)) {
    for (int n = 0; n < pages.cDlgPage; ++n) {
        const DLGPAGE& record = pages.pDlgPage[n];
        std::optional<DialogTemplate> dialog = DialogTemplate::Load(pages.hInstCaller, MakeIntResourceW(record.DlgTemplateID));
        // One missing template leaves m_hwnd null, so IsMade() is false and no window appears.
        if (!dialog) return;
        Page& page = m_pages.emplace_back(&record, std::move(*dialog));
        page.start.dwSize = sizeof page.start;
        page.start.hInstance = pages.hInstCaller;
        page.start.pszTemplate = MakeIntResourceW(record.DlgTemplateID);
        page.start.pszTitle = record.pTabName;
        page.start.pfnDlgProc = record.DlgProc;
        page.start.lParam = static_cast<LPARAM>(pages.UserData);
    }
    DialogTemplate sheet;
    sheet.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;
    sheet.caption = caption;
    // WM_INITDIALOG reaches Procedure during this call, which sets m_hwnd and makes the controls;
    // m_pages must be complete by then.
    MakeDialog(nullptr, sheet, owner, Procedure, reinterpret_cast<LPARAM>(this));
}

SheetWindow::~SheetWindow() {
    for (const Page& page : m_pages)
        if (IsWindow(page.hwnd)) DestroyWindow(page.hwnd);
    if (IsWindow(m_hwnd)) DestroyWindow(m_hwnd);
}

INT_PTR SheetWindow::Procedure(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    SheetWindow*& sheet = ControlState<SheetLink>(hwnd).sheet;
    if (uMessage == WM_INITDIALOG) {
        sheet = reinterpret_cast<SheetWindow*>(lParam);
        sheet->m_hwnd = hwnd;
        ControlState<DialogState>(hwnd).turnPage = [sheet = sheet](bool isBackwards) { sheet->TurnPage(isBackwards); };
        sheet->MakeControls();
        return FALSE;
    }
    const std::optional<LRESULT> result = sheet ? sheet->OnMessage(uMessage, wParam, lParam) : std::nullopt;
    // A dialog procedure returns only whether it handled the message; the sender gets the value
    // stored here.
    if (result) SetWindowLongPtrW(hwnd, DWLP_MSGRESULT, *result);
    return result.has_value();
}

std::optional<LRESULT> SheetWindow::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    switch (uMessage) {
        case WM_COMMAND:
            OnCommand(wParam, lParam);
            return 0;
        case WM_NOTIFY:
            return OnNotify(*reinterpret_cast<const NMHDR*>(lParam));
        case PSM_CHANGED:
            EnableWindow(GetDlgItem(m_hwnd, ID_APPLY), TRUE);
            return 0;
        case PSM_GETTABCONTROL:
            return reinterpret_cast<LRESULT>(m_tabs);
        case PSM_GETCURRENTPAGEHWND:
            return reinterpret_cast<LRESULT>(GetActive().hwnd);
        case PSM_RECALCPAGESIZES:
            Arrange();
            return TRUE;
        default:
            return {};
    }
}

void SheetWindow::OnCommand(WPARAM wParam, LPARAM lParam) {
    const int id = LOWORD(wParam);
    // A command without a control has lParam 0. A control of the driver may share an id with a
    // button, say 9, so the handle has to match as well.
    const bool isOwn = !lParam || reinterpret_cast<HWND>(lParam) == GetDlgItem(m_hwnd, id);
    const bool isButton = std::ranges::any_of(BUTTONS, [=](const Button& button) { return button.id == id; });
    if (!isOwn || !isButton) {   // the driver adds controls of its own
        SendMessageW(GetActive().hwnd, WM_COMMAND, wParam, lParam);
    } else if (id == IDCANCEL) {
        Cancel();
    } else if (id == ID_HELP) {
        Notify(GetActive(), PSN_HELP);
    } else {
        Apply(id == IDOK);
    }
}

LRESULT SheetWindow::OnNotify(const NMHDR& notification) {
    if (notification.hwndFrom != m_tabs) return 0;
    if (notification.code == TCN_SELCHANGING) return !CanLeavePage();
    // A selection of -1 becomes a huge index, which Activate ignores.
    if (notification.code == TCN_SELCHANGE) Activate(static_cast<std::size_t>(SendMessageW(m_tabs, TCM_GETCURSEL, 0, 0)));
    return 0;
}

HWND SheetWindow::MakeControl(const WCHAR* szClass, const WCHAR* szText, int id, DWORD style) {
    const HWND control = CreateWindowExW(0, szClass, szText, style | WS_CHILD | WS_VISIBLE | WS_TABSTOP, 0, 0, 0, 0, m_hwnd,
                                         reinterpret_cast<HANDLE>(static_cast<std::intptr_t>(id)), nullptr, nullptr);
    SendMessageW(control, WM_SETFONT, static_cast<WPARAM>(SendMessageW(m_hwnd, WM_GETFONT, 0, 0)), FALSE);
    return control;
}

void SheetWindow::MakeControls() {
    const int count = static_cast<int>(std::size(BUTTONS));
    for (int n = 0; n < count; ++n) {
        // m_corner is still (0, 0), so the buttons stand at negative coordinates until Arrange
        // moves them. At 96 dpi the last one ends at -7 and the first at -7 - 3 * 81 = -250.
        const int right = -Scale(MARGIN) - (count - 1 - n) * Scale(BUTTON_WIDTH + BUTTON_GAP);
        const RECT place = {right - Scale(BUTTON_WIDTH), -Scale(MARGIN + BUTTON_HEIGHT), right, -Scale(MARGIN)};
        Move(MakeControl(u"BUTTON", InUserLanguage(BUTTONS[n].text), BUTTONS[n].id, BUTTONS[n].style), place);
    }
    m_tabs = MakeControl(WC_TABCONTROL, u"", ID_TABS, 0);
    for (std::size_t n = 0; n < m_pages.size(); ++n) {
        TCITEMW item = {};
        item.mask = TCIF_TEXT;
        item.pszText = m_pages[n].record->pTabName;
        SendMessageW(m_tabs, TCM_INSERTITEMW, n, reinterpret_cast<LPARAM>(&item));
    }
    Arrange();
}

SIZE SheetWindow::GetPageSize() const {
    SIZE size = {static_cast<LONG>(std::size(BUTTONS)) * Scale(BUTTON_WIDTH + BUTTON_GAP), 0};   // room for the buttons below
    for (const Page& page : m_pages) {
        const SIZE own = FromDialogUnits(page.dialog.place.cx, page.dialog.place.cy);
        size = {std::max(size.cx, own.cx), std::max(size.cy, own.cy)};
    }
    return size;
}

void SheetWindow::Arrange() {
    // What the tabs take of any area, they take of this one.
    constexpr LONG LARGE = 10000;
    // If the tab control answers {4, 24, 9996, 9996}, its frame takes 4, 24, 4 and 4. At 96 dpi a
    // page of 400 x 300 then gets {11, 31, 411, 331}, the tabs {7, 7, 415, 335}, and the corner
    // lies at (422, 372).
    RECT inner = {0, 0, LARGE, LARGE};
    SendMessageW(m_tabs, TCM_ADJUSTRECT, FALSE, reinterpret_cast<LPARAM>(&inner));
    const SIZE page = GetPageSize();
    const int margin = Scale(MARGIN), left = margin + inner.left, top = margin + inner.top;
    m_pageArea = {left, top, left + page.cx, top + page.cy};
    const RECT tabs = {margin, margin, m_pageArea.right + LARGE - inner.right, m_pageArea.bottom + LARGE - inner.bottom};
    Move(m_tabs, tabs);
    for (const Page& made : m_pages)
        if (made.hwnd) Move(made.hwnd, m_pageArea);
    MoveCorner({tabs.right + margin, tabs.bottom + 2 * margin + Scale(BUTTON_HEIGHT)});
}

// The buttons keep their distance, as the driver may have put them in other places.
void SheetWindow::MoveCorner(POINT corner) {
    // Only the difference from the former corner counts, so a second call with the same corner
    // moves no button.
    const LONG x = corner.x - m_corner.x, y = corner.y - m_corner.y;
    for (const Button& button : BUTTONS) {
        const HWND hwnd = GetDlgItem(m_hwnd, button.id);
        const RECT place = GetPlace(m_hwnd, hwnd);
        Move(hwnd, {place.left + x, place.top + y, place.right + x, place.bottom + y});
    }
    m_corner = corner;
    RECT frame, client;
    GetWindowRect(m_hwnd, &frame);
    GetClientRect(m_hwnd, &client);
    SetWindowPos(m_hwnd, nullptr, 0, 0, corner.x + frame.right - frame.left - client.right,
                 corner.y + frame.bottom - frame.top - client.bottom, SWP_NOMOVE | SWP_NOZORDER);
}

void SheetWindow::MakePage(Page& page) {
    DialogTemplate dialog = page.dialog;
    // The template may describe a window with a title of its own, which a child can't keep.
    // Without WS_VISIBLE the page stays hidden until Activate has sent it PSN_SETACTIVE.
    dialog.style = (dialog.style & ~(WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_VISIBLE)) | WS_CHILD;
    // Lets the Tab key reach the controls inside the page.
    dialog.exStyle |= WS_EX_CONTROLPARENT;
    // The address of page.start stays valid as long as the sheet, because m_pages doesn't grow
    // after the constructor.
    page.hwnd = MakeDialog(m_records.hInstCaller, dialog, m_hwnd, page.record->DlgProc, reinterpret_cast<LPARAM>(&page.start),
                           page.record->DlgTemplateID);
    if (page.hwnd) Move(page.hwnd, m_pageArea);
}

LRESULT SheetWindow::Notify(const Page& page, UINT code, LPARAM lParam) const {
    PSHNOTIFY notification = {{m_hwnd, 0, code}, lParam};
    return SendMessageW(page.hwnd, WM_NOTIFY, 0, reinterpret_cast<LPARAM>(&notification));
}

// More than a question: a page that agrees takes itself for left. After a yes there has to follow
// a PSN_SETACTIVE or the end of the sheet.
bool SheetWindow::CanLeavePage() const { return !Notify(m_pages[m_active], PSN_KILLACTIVE); }

void SheetWindow::Activate(std::size_t index) {
    if (index >= m_pages.size()) return;
    const HWND previous = GetActive().hwnd;
    m_active = index;
    Page& page = GetActive();
    if (!page.hwnd) MakePage(page);
    // TCM_SETCURSEL sends no TCN_SELCHANGE, so this doesn't lead back into Activate.
    SendMessageW(m_tabs, TCM_SETCURSEL, index, 0);
    Notify(page, PSN_SETACTIVE);
    if (previous != page.hwnd) {
        // The focus must leave the page before it is hidden, or keys would still go to a control
        // that can't be seen.
        if (Contains(previous, GetFocus())) SetFocus(m_tabs);
        ShowWindow(previous, SW_HIDE);
    }
    SetWindowPos(page.hwnd, nullptr, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_SHOWWINDOW);   // above the tabs
}

void SheetWindow::TurnPage(bool isBackwards) {
    // Wraps round at both ends: backwards from page 0 of 3 is (0 + 2) % 3 = 2. Adding count - 1
    // keeps the unsigned number from falling below zero.
    const std::size_t count = m_pages.size(), next = (m_active + (isBackwards ? count - 1 : 1)) % count;
    if (next != m_active && CanLeavePage()) Activate(next);
}

void SheetWindow::Apply(bool isLast) {
    if (!CanLeavePage()) return;
    for (std::size_t n = 0; n < m_pages.size(); ++n) {
        // A page that was never shown has nothing to apply. The first refusal ends the round: that
        // page comes to the front, the sheet stays open and m_applied isn't called, though the
        // pages before it have already applied.
        if (!m_pages[n].hwnd || Notify(m_pages[n], PSN_APPLY, isLast) == PSNRET_NOERROR) continue;
        return Activate(n);   // something there is wrong
    }
    m_applied(GetActive().hwnd);
    if (isLast) {
        m_outcome = Outcome::Accepted;
        return;
    }
    EnableWindow(GetDlgItem(m_hwnd, ID_APPLY), FALSE);
    // Makes up for the PSN_KILLACTIVE sent by CanLeavePage, as the page stays in use.
    Notify(GetActive(), PSN_SETACTIVE);
}

void SheetWindow::Cancel() {
    for (const Page& page : m_pages)
        if (page.hwnd) Notify(page, PSN_RESET);
    m_outcome = Outcome::Cancelled;
}

void SheetWindow::ShowInTheMiddle() {
    RECT frame;
    GetWindowRect(m_hwnd, &frame);
    const POINT place = FindPlaceInTheMiddle({frame.right - frame.left, frame.bottom - frame.top});
    SetWindowPos(m_hwnd, nullptr, place.x, place.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    ShowWindow(m_hwnd, SW_SHOW);
}

SheetWindow::Outcome SheetWindow::Run(int startPage) {
    // The page is made and placed before the sheet is shown. A startPage out of range gives page
    // 0.
    Activate(startPage >= 0 && startPage < static_cast<int>(m_pages.size()) ? startPage : 0);
    ShowInTheMiddle();
    ServeUntil([this] { return m_outcome != Outcome::Open || !IsWindow(m_hwnd); }, [this] { AskPerson(m_hwnd, FindSheetScript()); });
    if (m_outcome == Outcome::Open && IsWindow(m_hwnd)) Cancel();   // the thread was told to quit
    // If the window was destroyed in the meantime, the outcome is still Open, which the caller
    // gets as Cancelled.
    return m_outcome == Outcome::Accepted ? m_outcome : Outcome::Cancelled;
}

}   // namespace platform
