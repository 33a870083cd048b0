/*
 * Shows the settings of a page as rows of lists, number fields and check boxes, and turns what a
 * person does there into choices. MakeControls builds one Row per setting, and the row's index
 * plus FIRST_ID is the control's id, by which OnMessage and DrawChoice find the row again. Refresh
 * carries values from the settings to the controls; OnCommand carries them the other way through
 * the module, which refreshes the parts in turn. Rows must therefore keep their order while the
 * controls exist, and m_bRefreshing keeps the two directions from feeding each other.
 */
#include "CSettingsPart.h"
#include <algorithm>
#include <iterator>
#include "CMainControlSets.h"
#include "SheetTexts.h"
#include "api/CApiUIManager.h"
#include "platform/controls.h"
#include "platform/graphics.h"

namespace {

// The two ranges stay apart for up to 100 rows; the row after that would get the id of the first
// label.
constexpr int FIRST_ID = 100, FIRST_LABEL_ID = 200;
constexpr LONG MARGIN = 14, ROW = 30, CONTROL = 23, LABEL = 150, FIELD = 230, NUMBER = 60;   // at 96 dots per inch
constexpr LONG LIST = 300;                                                                   // its height when it is open
// Seven digits make at most 9999999, so ReadNumber can't overflow a LONG.
constexpr SIZE_T MOST_DIGITS = 7;
constexpr COLORREF IMPOSSIBLE = RGB(150, 150, 150);

RECT GetPlace(int nRow, LONG nLeft, LONG nWidth, LONG nHeight = CONTROL) {
    // Row 2 starts at 14 + 2 * 30 = 74 and ends at 97, before scaling.
    const LONG nTop = MARGIN + nRow * ROW;
    return {ScaleX(nLeft), ScaleY(nTop), ScaleX(nLeft + nWidth), ScaleY(nTop + nHeight)};
}

}   // namespace

// ---- controls ----------------------------------------------------------------------------------------------------------------
SIZE* CSettingsPart::GetLayoutSize(SIZE* pSize) {
    const Settings settings = GetSettings();
    const auto nRows = static_cast<LONG>(settings.pModel ? m_page.getRows(settings).size() : 0);
    *pSize = {ScaleX(MARGIN + LABEL + FIELD), ScaleY(MARGIN + nRows * ROW)};
    return pSize;
}

void CSettingsPart::MakeControls() {
    m_rows.clear();
    const Settings settings = GetSettings();
    if (!settings.pModel || !settings.pDevMode || !settings.pSetup) return;
    for (const SettingRow& setting : m_page.getRows(settings)) MakeRow(setting, static_cast<int>(m_rows.size()));
}

HWND CSettingsPart::MakeControl(const WCHAR* szClass, const std::u16string& text, int id, DWORD dwStyle, const RECT& place) const {
    // For a child window the menu argument is its id, which comes back in WM_COMMAND and
    // WM_DRAWITEM.
    const HWND hwnd =
        CreateWindowExW(0, szClass, text.c_str(), dwStyle | WS_CHILD | WS_VISIBLE, place.left, place.top, place.right - place.left,
                        place.bottom - place.top, GetWindow(), reinterpret_cast<HANDLE>(static_cast<std::intptr_t>(id)), nullptr, nullptr);
    SendMessageW(hwnd, WM_SETFONT, reinterpret_cast<WPARAM>(GetFont()), FALSE);
    return hwnd;
}

void CSettingsPart::MakeRow(SettingRow setting, int nRow) {
    constexpr DWORD LIST_STYLE = CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_HASSTRINGS | WS_VSCROLL | WS_TABSTOP;
    constexpr DWORD NUMBER_STYLE = ES_NUMBER | ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP;
    // The reference holds only until the next row is added, which may move the rows in memory.
    Row& row = m_rows.emplace_back(setting);
    const std::u16string label = GetText(*m_Module.GetPrinterData(), setting.wLabel);
    const int id = FIRST_ID + nRow;
    if (!row.IsList() && !row.IsNumber()) {
        row.hwndControl = MakeControl(u"BUTTON", label, id, BS_AUTOCHECKBOX | WS_TABSTOP, GetPlace(nRow, MARGIN, LABEL + FIELD));
        return;
    }
    row.hwndLabel = MakeControl(u"STATIC", label, FIRST_LABEL_ID + nRow, SS_LEFT, GetPlace(nRow, MARGIN, LABEL));
    if (row.IsNumber()) {
        row.hwndControl = MakeControl(u"EDIT", u"", id, NUMBER_STYLE, GetPlace(nRow, MARGIN + LABEL, NUMBER));
        SendMessageW(row.hwndControl, EM_SETLIMITTEXT, MOST_DIGITS, 0);
        return;
    }
    // The height given to a combo box includes its open list; with the usual height of a control
    // the list would have no room to drop down.
    row.hwndControl = MakeControl(u"COMBOBOX", u"", id, LIST_STYLE, GetPlace(nRow, MARGIN + LABEL, FIELD, LIST));
}

// ---- from the settings to the controls -------------------------------------------------------------------------------------------
void CSettingsPart::Refresh() {
    const Settings settings = GetSettings();
    if (!GetWindow() || !settings.pDevMode || m_bRefreshing) return;
    // Setting the text of a number field sends EN_CHANGE at once. Without this flag OnMessage
    // would take it for typing and make a choice out of it.
    m_bRefreshing = true;
    for (Row& row : m_rows) {
        row.lShown = static_cast<LONG>(row.setting.field.get(settings));
        row.IsList() ? ShowList(row) : row.IsNumber() ? ShowNumber(settings, row) : ShowCheck(row);
    }
    const bool bForEverybody = m_page.dwSheetKinds == DEVICE_SHEET;
    // This has to follow the loop, since the Show methods enable controls again.
    if (bForEverybody && (!settings.pPrinterData->IsSaveAllowed() || settings.pPrinterData->IsThisClient())) DisableRows();
    m_bRefreshing = false;
}

void CSettingsPart::DisableRows() const {
    for (const Row& row : m_rows)
        for (const HWND hwnd : {row.hwndLabel, row.hwndControl})
            if (hwnd) EnableWindow(hwnd, FALSE);
}

void CSettingsPart::FillList(Row& row) const {
    row.choices.clear();
    SendMessageW(row.hwndControl, CB_RESETCONTENT, 0, 0);
    // The list isn't sorted, so an item's index is also its index in row.choices. DrawChoice,
    // ShowList and OnChoice rely on that. The text must be added before the choice is moved away.
    for (Choice& choice : row.setting.getChoices(GetSettings())) {
        SendMessageW(row.hwndControl, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(choice.text.c_str()));
        row.choices.push_back({std::move(choice)});
    }
}

void CSettingsPart::ShowList(Row& row) {
    const auto findShown = [&] { return std::ranges::find(row.choices, row.lShown, &ShownChoice::lValue); };
    if (findShown() == row.choices.end()) FillList(row);   // another row's choice may have brought it
    // The value that is set counts as possible without asking. A list is enabled only if there is
    // at least one other to go to.
    for (ShownChoice& choice : row.choices) choice.bPossible = choice.lValue == row.lShown || CanChoose(row, choice.lValue);
    // If the value is missing even after filling, the index is one past the last item, and the
    // combo box then shows no selection.
    SendMessageW(row.hwndControl, CB_SETCURSEL, static_cast<WPARAM>(findShown() - row.choices.begin()), 0);
    const bool bChoice = std::ranges::count(row.choices, true, &ShownChoice::bPossible) > 1;
    EnableWindow(row.hwndControl, bChoice);
    EnableWindow(row.hwndLabel, bChoice);
}

void CSettingsPart::ShowNumber(const Settings& settings, Row& row) {
    const bool bInUse = row.setting.field.exists(settings);
    EnableWindow(row.hwndControl, bInUse);
    EnableWindow(row.hwndLabel, bInUse);
    // An unfinished entry stays as long as the field is in use; once it is out of use, the number
    // from the settings replaces it. A finished entry is rewritten only if its value differs, so
    // "007" stays for 7 and the caret doesn't jump.
    if (row.bUnfinished ? bInUse : ReadNumber(row) == row.lShown) return;   // being typed
    row.bUnfinished = false;
    WCHAR szNumber[16];
    FormatW(szNumber, std::size(szNumber), u"%d", row.lShown);
    SetWindowTextW(row.hwndControl, szNumber);
}

void CSettingsPart::ShowCheck(const Row& row) {
    SendMessageW(row.hwndControl, BM_SETCHECK, row.lShown != 0, 0);
    // A check box has just one other value, so it is enabled if the opposite of the present one
    // can be chosen.
    EnableWindow(row.hwndControl, CanChoose(row, !row.lShown));
}

// The list has painted the ground and chosen the colour; what can't be chosen is grey.
void CSettingsPart::DrawChoice(const DRAWITEMSTRUCT& item) const {
    // An id below FIRST_ID wraps round to a huge number and fails the check below. So does the
    // item number -1, which an empty combo box sends.
    const SIZE_T nRow = item.CtlID - FIRST_ID;
    if (nRow >= m_rows.size() || item.itemID >= m_rows[nRow].choices.size()) return;
    const ShownChoice& choice = m_rows[nRow].choices[item.itemID];
    if (!choice.bPossible) SetTextColor(item.hDC, IMPOSSIBLE);
    SetBkMode(item.hDC, TRANSPARENT);
    const HGDIOBJ hPrevious = SelectObject(item.hDC, GetFont());
    RECT place = item.rcItem;
    DrawTextW(item.hDC, choice.text.c_str(), static_cast<int>(choice.text.size()), &place, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    SelectObject(item.hDC, hPrevious);
}

// ---- from the controls to the settings --------------------------------------------------------------------------------------------
std::optional<LRESULT> CSettingsPart::OnMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    if (uMessage == WM_DRAWITEM) return DrawChoice(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam)), TRUE;
    // ControlChoice knows a control by its handle, and Windows may give the same handle to a later
    // window.
    if (uMessage == WM_DESTROY) m_Module.ForgetChoice();
    if (uMessage != WM_COMMAND || m_bRefreshing) return {};
    const SIZE_T nRow = LOWORD(wParam) - FIRST_ID;
    if (nRow < m_rows.size()) OnCommand(m_rows[nRow], HIWORD(wParam));
    return 0;
}

void CSettingsPart::OnCommand(Row& row, UINT uCode) {
    if (row.IsList()) {
        if (uCode == CBN_SELCHANGE) OnChoice(row);
    } else if (row.IsNumber()) {
        if (uCode == EN_CHANGE) OnTyped(row);
    } else if (uCode == BN_CLICKED) {
        Choose(row, SendMessageW(row.hwndControl, BM_GETCHECK, 0, 0) == BST_CHECKED);
    }
}

// Keys step over what can't be chosen.
void CSettingsPart::OnChoice(const Row& row) {
    const auto isHeld = [](auto... keys) { return ((GetKeyState(keys) < 0) || ...); };
    // The step goes on in the direction of the key. Home lands on the first item and so has to
    // search downwards, End upwards; Page Up and Page Down also search back from where they land.
    // If items 1 and 2 are impossible, Down from item 0 lands on 1 and ends at 3. With the mouse
    // the step is 0, and an impossible item is refused.
    const LONG lStep = isHeld(VK_DOWN, VK_RIGHT, VK_HOME, VK_PRIOR) ? 1 : isHeld(VK_UP, VK_LEFT, VK_END, VK_NEXT) ? -1 : 0;
    const auto nChoices = static_cast<LONG>(row.choices.size());
    auto nChoice = static_cast<LONG>(SendMessageW(row.hwndControl, CB_GETCURSEL, 0, 0));
    while (lStep && nChoice >= 0 && nChoice < nChoices && !row.choices[nChoice].bPossible) nChoice += lStep;
    const bool bPossible = nChoice >= 0 && nChoice < nChoices && row.choices[nChoice].bPossible;
    // Running off either end, like a refused item, makes Refresh select the value of the settings
    // again.
    bPossible ? Choose(row, row.choices[nChoice].lValue) : Refresh();
}

void CSettingsPart::OnTyped(Row& row) {
    const LONG lNumber = ReadNumber(row);
    // Must be set before Choose, which leads back to ShowNumber while the person is still typing;
    // that reads the flag to leave the text alone.
    row.bUnfinished = !lNumber;
    Choose(row, lNumber ? std::optional(lNumber) : std::nullopt);
}

void CSettingsPart::Choose(const Row& row, std::optional<LONG> value) { m_Module.Choose(row.hwndControl, row.setting.field, value); }

bool CSettingsPart::CanChoose(const Row& row, LONG lValue) const { return m_Module.CanChoose(row.hwndControl, row.setting.field, lValue); }

LONG CSettingsPart::ReadNumber(const Row& row) const {
    WCHAR szNumber[MOST_DIGITS + 1] = {};
    // The size counts the closing null, so all seven digits fit.
    GetWindowTextW(row.hwndControl, szNumber, std::size(szNumber));
    LONG lNumber = 0;
    for (const WCHAR* pDigit = szNumber; *pDigit; ++pDigit) {
        // ES_NUMBER only stops typed characters; pasted text can still hold others.
        if (*pDigit < u'0' || *pDigit > u'9') return 0;
        lNumber = lNumber * 10 + (*pDigit - u'0');
    }
    const NumberRange range = row.setting.getRange(GetSettings());
    // With a range of 1 to 999, "12" gives 12 and "1000" gives 0. An empty field gives 0 too, and
    // so does a typed 0 whatever the range, because 0 stands for no number.
    return lNumber >= range.wLeast && lNumber <= range.wMost ? lNumber : 0;
}

// A number that the printer doesn't take keeps the person on the page.
BYTE CSettingsPart::OnKillActive(DWORD) {
    for (const Row& row : m_rows) {
        // Disabled fields are passed over, as nobody could correct them. The first wrong number
        // ends the search, gets the focus and is selected whole.
        if (!row.IsNumber() || !IsWindowEnabled(row.hwndControl) || ReadNumber(row)) continue;
        WCHAR szMessage[200];
        const Settings settings = GetSettings();
        const NumberRange range = row.setting.getRange(settings);
        FormatW(szMessage, std::size(szMessage), GetText(*settings.pPrinterData, TEXT_WRONG_NUMBER).c_str(), DWORD{range.wLeast},
                DWORD{range.wMost});
        MessageBoxW(GetWindow(), szMessage, settings.pPrinterData->GetFriendlyPrinterName(), MB_OK | MB_ICONWARNING);
        SetFocus(row.hwndControl);
        SendMessageW(row.hwndControl, EM_SETSEL, 0, -1);
        return FALSE;
    }
    return TRUE;
}
