/*
 * Runs the dialog that finds the box for a job in one of three ways: a typed number, a row of the
 * stored list, or a new box. The constructor loads the list and settles the form, which then
 * decides the template, the controls that are filled and the test behind OK. Typing is checked at
 * every change and kept in m_number and m_password. A listed box puts its own values there, so
 * OnDestroy can remember the result in the same way for each form. It acts only after an accepted
 * OK.
 */
#include "prompts/CUserDriver.h"
#include <algorithm>
#include <cstdlib>
#include "api/ModelIds.h"
#include "common/GdiHandles.h"
#include "common/HostInfo.h"
#include "common/PrintingUser.h"
#include "common/TypedText.h"
#include "dialogs/CommonTexts.h"
#include "dialogs/ListRows.h"
#include "lists/JobLists.h"
#include "platform/graphics.h"

namespace {

enum Control {
    LINE = 1005,
    REGISTER = 1012,
    NUMBER_LABEL = 1013,
    PASSWORD_LABEL = 1014,
    NUMBER = 1015,
    BOX_CHOICE = 1016,
    PASSWORD = 1017,
    NAME_LABEL = 1018,
    NAME = 1019,
    OWNER_LABEL = 1020,
    OWNER = 1021,
    LIST_LABEL = 1022,
    LIST = 1023,
    NEEDS_PASSWORD = 1024
};

enum Text : WORD {
    TEXT_PASSWORD_CAPTION = 3420,
    TEXT_WRONG_PASSWORD = 3424,
    TEXT_BOX_NAME = 7002,
    TEXT_OWNER = 7003,
    TEXT_BOX_NUMBER = 7004,
    TEXT_PASSWORD = 7005,
    TEXT_NEEDS_PASSWORD = 7006,
    TEXT_BOXES = 7017,
    TEXT_NUMBER_COLUMN = 7018,
    TEXT_NAME_COLUMN = 7019,
    TEXT_OWNER_COLUMN = 7020,
    TEXT_REGISTER = 7021,
    TEXT_BAD_NUMBER = 7101,
    TEXT_CAPTION = 7102,
    TEXT_NUMBER_IS_TAKEN = 7107
};
enum ListPicture { OTHER_BOX, REGISTERED_BOX };
// The order must follow the enumeration, because a picture's place in the image list is the number
// given to a row: OTHER_BOX is 0 and takes 5101.
constexpr WORD LIST_PICTURES[] = {5101, 5100};   // by ListPicture
// One less than the field's size leaves room for the terminator.
constexpr SIZE_T NUMBER_LENGTH = 4, NAME_LENGTH = 32, PASSWORD_LENGTH = sizeof(USER_BOX_ENTRY::szBoxPassword) - 1;

// Expects digits only, which CheckNumber sees to. "0042" runs through 0, 0, 4 and 42, and an empty
// text gives 0. Four digits reach 9999 at most, well within a WORD.
WORD ToNumber(const std::u16string& digits) {
    WORD wNumber = 0;
    for (const WCHAR ch : digits) wNumber = static_cast<WORD>(wNumber * 10 + (ch - u'0'));
    return wNumber;
}

}   // namespace

// ChooseForm runs inside the initialiser list and already uses the printer, the login flag and the
// user's name, so they have to be set before m_form.
CUserDriver::CUserDriver(CApiPrinterData& printerData)
    : BaseDlg(printerData),
      m_printer(*ToPrinterData(&printerData)),
      m_bUserLogin(m_pSetup && m_pSetup->bUserLogin),
      m_user(GetPrintingUser()),
      m_form(ChooseForm()) {}

// A list is offered as long as there is something to choose from.
CUserDriver::Form CUserDriver::ChooseForm() {
    const PD_MAIN* const pMain = m_printer.GetMainPrivateData();
    const WORD wMode = pMain ? pMain->wUserBoxMode : WORD{BOX_PROMPT};
    // The list isn't loaded for a typed number, and m_list stays Empty.
    if (wMode != BOX_LIST && wMode != BOX_OF_USER) return Form::Number;
    m_list = m_boxes.Load(m_printer);
    const auto owned = m_boxes.FindOwned(m_user, m_bUserLogin);
    if (wMode == BOX_OF_USER && owned.empty()) return Form::NewBox;
    for (const USER_BOX_ENTRY& box : m_boxes.GetEntries()) {
        // Found by address and not by content: FindOwned gives pointers to the entries of m_boxes
        // itself.
        const bool bOwned = std::ranges::find(owned, &box) != owned.end();
        const bool bOfferedToOwner = wMode == BOX_OF_USER || m_bUserLogin || box.bRegistered;
        // Boxes of other users. In the BOX_LIST mode a login or a registered box is enough. In
        // BOX_OF_USER it takes a login, a registered box and more than one box of the user's own:
        // with a single one, no foreign box is added.
        const bool bOfferedToOthers =
            wMode == BOX_LIST ? m_bUserLogin || box.bRegistered : m_bUserLogin && owned.size() > 1 && box.bRegistered;
        // The pointers lead into m_boxes, so that list mustn't change while the dialog is open.
        if (bOwned ? bOfferedToOwner : bOfferedToOthers) m_offered.push_back(&box);
    }
    return Form::List;
}

WORD CUserDriver::GetTemplateID() const {
    static constexpr Templates TEMPLATES[] = {
        // by form
        {0, 126, 127, 128, 129, 154, 125},
        {0, 132, 134, 135, 136, 156, 133},
        {0, 138, 140, 142, 141, 155, 139},
    };
    // The form's value is the row: Number 0, List 1, NewBox 2. A new form needs its row in the
    // same place.
    return ChooseByLanguage(TEMPLATES[static_cast<int>(m_form)]);
}

// ---- opening ----------------------------------------------------------------------------------------------------------------------

void CUserDriver::OnInitDialog() {
    MirrorLayout();
    SetDialogTexts({{IDOK, TEXT_OK},
                    {IDCANCEL, TEXT_CANCEL},
                    {REGISTER, TEXT_REGISTER},
                    {NUMBER_LABEL, TEXT_BOX_NUMBER},
                    {PASSWORD_LABEL, TEXT_PASSWORD},
                    {NAME_LABEL, TEXT_BOX_NAME},
                    {OWNER_LABEL, TEXT_OWNER},
                    {LIST_LABEL, TEXT_BOXES},
                    {NEEDS_PASSWORD, TEXT_NEEDS_PASSWORD}});
    SetCaption(TEXT_CAPTION);
    SetPasswordFont(PASSWORD);
    LimitText(NAME, NAME_LENGTH);
    LimitText(NUMBER, NUMBER_LENGTH);
    LimitText(PASSWORD, PASSWORD_LENGTH);
    AdjustLayout();
    if (m_form == Form::List) FillList();
    if (m_form == Form::NewBox) OpenNewBoxForm();
    ShowDialog(m_form == Form::List ? LIST : NUMBER);
}

void CUserDriver::AdjustLayout() {
    struct Change {
        Language language;
        int nWider;
    };
    constexpr Change CHANGES[] = {{LANG_RUSSIAN, 100}, {LANG_LITHUANIAN, 30}, {LANG_PORTUGUESE, 10}, {LANG_GREEK, 20}};
    for (const auto& [language, nWider] : CHANGES) {
        if (GetPrimaryLanguage() != language || (language == LANG_PORTUGUESE && !IsWindowsVistaOrLater())) continue;
        // Russian widens the button by 100, then shortens the line by 100 and shifts it by as
        // much, so that its far end stays where it was. Greek widens the button by 20 but takes
        // just 10 from the line.
        const int nLine = language == LANG_GREEK ? nWider / 2 : nWider;
        ResizeControl(REGISTER, nWider);
        ResizeControl(LINE, -nLine);
        Move({LINE}, nLine, 0);
    }
    if (GetPrimaryLanguage() == LANG_KOREAN)
        for (const int nControl : {REGISTER, NEEDS_PASSWORD}) ResizeControl(nControl, 25, 5);
}

// Suggests the user's name for the box, cut to 32 characters, and sets the boxes to match the
// login mode. With logins, registering is a free choice and starts unticked, so the password
// question is off. Without them it is ticked and fixed, and a password may be asked for at once.
void CUserDriver::OpenNewBoxForm() {
    SetText(NAME, m_user.substr(0, NAME_LENGTH));
    SetText(OWNER, m_user);
    // Without logins nobody could find an unregistered box again.
    EnableControl(REGISTER, m_bUserLogin);
    CheckDlgButton(GetWindow(), REGISTER, m_bUserLogin ? BST_UNCHECKED : BST_CHECKED);
    EnableControl(NEEDS_PASSWORD, !m_bUserLogin);
    EnablePassword(false);
}

void CUserDriver::FillList() {
    constexpr struct {
        WORD wTitle;
        int nWidth;
    } COLUMNS[] = {{TEXT_NUMBER_COLUMN, 70}, {TEXT_NAME_COLUMN, 105}, {TEXT_OWNER_COLUMN, 178}};
    const HWND hwndList = GetControl(LIST);
    SendMessageW(hwndList, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_FULLROWSELECT | LVS_EX_GRIDLINES);
    for (int i = 0; i < std::ssize(COLUMNS); ++i) AddListColumn(hwndList, i, GetPlainString(COLUMNS[i].wTitle), COLUMNS[i].nWidth);
    SetListPictures();
    for (int nRow = 0; nRow < std::ssize(m_offered); ++nRow) {
        const USER_BOX_ENTRY& box = *m_offered[nRow];
        // Six places: five digits and the terminator.
        WCHAR szNumber[NUMBER_LENGTH + 2];
        FormatW(szNumber, std::size(szNumber), u"%04d", GetBoxNumber(box));
        std::u16string texts[] = {szNumber, GetBoxName(box), GetBoxOwner(box)};
        // The row number goes in twice, as the position and as the row's own value. SortList gets
        // that value back and uses it as an index into m_offered, also after rows have moved.
        AddListRow(hwndList, nRow, texts, nRow, box.bRegistered ? REGISTERED_BOX : OTHER_BOX);
    }
    LVITEMW first{};
    // The first row starts selected, so OK has a box to work with unless the list is empty.
    first.state = first.stateMask = LVIS_SELECTED | LVIS_FOCUSED;
    SendMessageW(hwndList, LVM_SETITEMSTATE, 0, reinterpret_cast<LPARAM>(&first));
    FollowSelection();
}

void CUserDriver::SetListPictures() {
    constexpr int SIDE = 16;
    // Pictures are added in the order of LIST_PICTURES, which gives them the indices that FillList
    // hands to the rows.
    const HIMAGELIST hPictures = ImageList_Create(SIDE, SIDE, ILC_COLOR4, std::size(LIST_PICTURES), 0);
    for (const WORD wPicture : LIST_PICTURES)
        if (const Bitmap hPicture{LoadBitmapW(m_printer.GetResourceModule(), MakeIntResourceW(wPicture))})
            ImageList_Add(hPictures, hPicture.get(), nullptr);
    SendDlgItemMessageW(GetWindow(), LIST, LVM_SETIMAGELIST, LVSIL_SMALL, reinterpret_cast<LPARAM>(hPictures));   // its own from now on
}

// ---- typing and choosing --------------------------------------------------------------------------------------------------------------

void CUserDriver::EnablePassword(bool bEnable) {
    EnableControl(PASSWORD_LABEL, bEnable);
    EnableControl(PASSWORD, bEnable);
}

// Reads the box number from the selected row's first column and looks that up, so the result
// doesn't depend on how the rows are sorted. With no selection the buffer stays empty and the
// answer is null.
const USER_BOX_ENTRY* CUserDriver::GetSelectedBox() const {
    const HWND hwndList = GetControl(LIST);
    const auto nRow = SendMessageW(hwndList, LVM_GETNEXTITEM, static_cast<WPARAM>(-1), LVNI_SELECTED);
    WCHAR szNumber[NUMBER_LENGTH + 2] = {};
    LVITEMW item{};
    item.pszText = szNumber;
    item.cchTextMax = std::size(szNumber);
    if (nRow >= 0) SendMessageW(hwndList, LVM_GETITEMTEXTW, nRow, reinterpret_cast<LPARAM>(&item));
    return szNumber[0] ? m_boxes.FindBoxByNumber(ToNumber(szNumber)) : nullptr;
}

void CUserDriver::FollowSelection() {
    const USER_BOX_ENTRY* const pBox = GetSelectedBox();
    // What was typed for the box selected before mustn't be tried on this one.
    SetText(PASSWORD, u"");
    EnablePassword(pBox && pBox->bPasswordRequired);
}

void CUserDriver::CheckNumber() {
    const std::u16string number = GetText(NUMBER, NUMBER_LENGTH);
    // The last accepted number is handed over for the field: if "12" becomes "12a", that is "12".
    // m_number itself stays as it was.
    if (!IsDigitsOnly(number)) return RejectTyping(NUMBER, m_number);
    m_number = number;
}

// Printers have no other letters on their panels.
void CUserDriver::CheckPassword() {
    constexpr WCHAR LAST_ASCII = 127;
    SecretString password(GetText(PASSWORD, PASSWORD_LENGTH));
    const auto nBad = std::ranges::find_if(password.Get(), [](WCHAR ch) { return ch > LAST_ASCII; }) - password.Get().begin();
    // Everything before the first bad character is kept: a bad one at index 2 leaves the first two
    // characters.
    if (nBad < std::ssize(password.Get())) return RejectTyping(PASSWORD, password.Get().substr(0, nBad));
    m_password = std::move(password);
}

void CUserDriver::OnCommand(int nControl, UINT uNotification) {
    const auto isChecked = [this](int nBox) { return IsDlgButtonChecked(GetWindow(), nBox) == BST_CHECKED; };
    switch (nControl) {
        case NUMBER:
            if (uNotification == EN_CHANGE) CheckNumber();
            break;
        case PASSWORD:
            if (uNotification == EN_CHANGE) CheckPassword();
            break;
        case REGISTER:
        case NEEDS_PASSWORD:
            // Both ticks are worked out again whichever was clicked. The password can be typed
            // while both are set, so unticking REGISTER closes it even if NEEDS_PASSWORD is still
            // ticked.
            EnableControl(NEEDS_PASSWORD, isChecked(REGISTER));
            EnablePassword(isChecked(REGISTER) && isChecked(NEEDS_PASSWORD));
            break;
        case IDCANCEL:
            End(IDCANCEL);
            break;
        case IDOK:
            // The result is kept for OnDestroy, which has to tell an accepted box from a cancelled
            // dialog. A refused box leaves the dialog open.
            m_bAccepted = m_form == Form::List ? AcceptListedBox() : AcceptTypedBox();
            if (m_bAccepted) End(IDOK);
            break;
    }
}

void CUserDriver::OnNotify(NMHDR& notification) {
    if (notification.idFrom != LIST) return;
    if (notification.code == LVN_ITEMCHANGED) FollowSelection();
    if (notification.code == LVN_COLUMNCLICK) SortList(reinterpret_cast<const NMLISTVIEW&>(notification).iSubItem);
}

void CUserDriver::SortList(int nColumn) {
    struct Sorting {
        const std::vector<const USER_BOX_ENTRY*>& boxes;
        int nColumn, nSign;
    };
    if (nColumn < 0 || nColumn >= std::ssize(m_orders)) return;
    Order& order = m_orders[nColumn];
    // Each column starts as Ascending, so its first click sorts downwards and its second upwards.
    // The other columns keep their own order.
    order = order == Order::Ascending ? Order::Descending : Order::Ascending;
    // May live on the stack, because SendMessageW returns after the sorting is done.
    Sorting sorting{m_offered, nColumn, order == Order::Ascending ? 1 : -1};
    const PFNCOMPARE compare = [](LPARAM lLeft, LPARAM lRight, LPARAM lSorting) {
        const auto& [boxes, nBy, nSign] = *reinterpret_cast<const Sorting*>(lSorting);
        const USER_BOX_ENTRY &left = *boxes[lLeft], &right = *boxes[lRight];
        // The difference serves as the comparison: 12 against 30 gives -18, which puts 12 first
        // when ascending and last when the sign is turned.
        if (nBy == 0) return nSign * (GetBoxNumber(left) - GetBoxNumber(right));
        return nSign * (nBy == 1 ? GetBoxName(left).compare(GetBoxName(right)) : GetBoxOwner(left).compare(GetBoxOwner(right)));
    };
    SendMessageW(GetControl(LIST), LVM_SORTITEMS, reinterpret_cast<WPARAM>(&sorting), reinterpret_cast<LPARAM>(compare));
}

// ---- OK ---------------------------------------------------------------------------------------------------------------------------------

bool CUserDriver::AcceptTypedBox() {
    const WORD wNumber = ToNumber(m_number);
    // An empty field counts as 0 and is refused along with numbers that are too large.
    if (!wNumber || wNumber > LARGEST_BOX_NUMBER) return Complain(TEXT_BAD_NUMBER, TEXT_CAPTION, NUMBER), false;
    // Only a new box must have a free number. In the number form a box known to the list is a
    // proper answer.
    if (m_form == Form::NewBox && m_boxes.FindBoxByNumber(wNumber)) return Complain(TEXT_NUMBER_IS_TAKEN, TEXT_CAPTION, NUMBER), false;
    return true;
}

bool CUserDriver::AcceptListedBox() {
    const USER_BOX_ENTRY* const pBox = GetSelectedBox();
    if (!pBox) return false;
    // m_password holds what was typed since the selection last changed.
    if (pBox->bPasswordRequired && GetBoxPassword(*pBox).Get() != m_password.Get())
        return Complain(TEXT_WRONG_PASSWORD, TEXT_PASSWORD_CAPTION, PASSWORD), false;
    WCHAR szNumber[NUMBER_LENGTH + 2];
    FormatW(szNumber, std::size(szNumber), u"%d", GetBoxNumber(*pBox));
    // From here on the box looks like a typed one to OnDestroy. "7" without leading zeros gives
    // the same number as "0007".
    m_number = szNumber;
    m_password = GetBoxPassword(*pBox);
    return true;
}

// The renderer finds the box in the user's list. A new one is also offered to others from now on.
void CUserDriver::OnDestroy() {
    if (!m_bAccepted) return;
    RememberBox(m_printerData, ToNumber(m_number), m_password);
    // If the list couldn't be loaded, the box serves this job but isn't added to it.
    if (m_form == Form::NewBox && m_list == StoredList::Loaded) RegisterBox();
}

void CUserDriver::RegisterBox() {
    USER_BOX_ENTRY box{};
    box.bRegistered = IsDlgButtonChecked(GetWindow(), REGISTER) == BST_CHECKED;
    // A box that isn't registered can't ask for a password, whatever the second tick says, and is
    // stored with an empty one.
    box.bPasswordRequired = box.bRegistered && IsDlgButtonChecked(GetWindow(), NEEDS_PASSWORD) == BST_CHECKED;
    box.bAddedByPrompt = 1;
    const std::u16string name = TrimSpaces(GetText(NAME, NAME_LENGTH), Spaces::Ideographic);
    if (!SetBox(box, ToNumber(m_number), name, m_user, box.bRegistered ? m_password.Get() : u"")) return;
    ChangeStoredList<CUserBoxList>(m_printer, [&](CUserBoxList& boxes) {   // others may have changed it since it was read
        // Tested on the list as it is now: a full list, or a number taken since the dialog opened,
        // adds nothing.
        if (boxes.GetEntries().size() >= CUserBoxList::MOST_ENTRIES || boxes.FindBoxByNumber(GetBoxNumber(box))) return false;
        boxes.Add(box);
        return true;
    });
    WipeMemory(&box, sizeof box);
}
