#include "prompts/CUserDriver.h"
#include <algorithm>
#include <cstdlib>
#include "api/ModelIds.h"
#include "common/HostInfo.h"
#include "common/PrintingUser.h"
#include "common/TypedText.h"
#include "dialogs/CommonTexts.h"
#include "lists/JobLists.h"
#include "platform/graphics.h"
#include "prompts/PromptTexts.h"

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

constexpr WORD CAPTION = 7102, LARGEST_NUMBER = 1000;
constexpr SIZE_T NUMBER_LENGTH = 4, NAME_LENGTH = 32, PASSWORD_LENGTH = sizeof(USER_BOX_ENTRY::szBoxPassword) - 1;

WORD ToNumber(const std::u16string& digits) {
    WORD wNumber = 0;
    for (const WCHAR ch : digits) wNumber = static_cast<WORD>(wNumber * 10 + (ch - u'0'));
    return wNumber;
}

}   // namespace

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
    if (wMode != BOX_LIST && wMode != BOX_OF_USER) return Form::Number;
    m_list = m_boxes.Load(m_printer);
    const auto owned = m_boxes.FindOwned(m_user, m_bUserLogin);
    if (wMode == BOX_OF_USER && owned.empty()) return Form::NewBox;
    for (const USER_BOX_ENTRY& box : m_boxes.GetEntries()) {
        const bool bOwned = std::ranges::find(owned, &box) != owned.end();
        const bool bOthersToo = m_bUserLogin && (wMode == BOX_LIST || (owned.size() > 1 && box.bRegistered));
        if (bOwned ? wMode == BOX_OF_USER || m_bUserLogin || box.bRegistered : bOthersToo || (wMode == BOX_LIST && box.bRegistered))
            m_offered.push_back(&box);
    }
    return Form::List;
}

WORD CUserDriver::ChooseTemplate() const {
    static constexpr Templates TEMPLATES[] = {
        // by form
        {0, 126, 127, 128, 129, 154, 125},
        {0, 132, 134, 135, 136, 156, 133},
        {0, 138, 140, 142, 141, 155, 139},
    };
    return ChooseByLanguage(TEMPLATES[static_cast<int>(m_form)]);
}

// ---- opening ----------------------------------------------------------------------------------------------------------------------

void CUserDriver::OnInitDialog() {
    MirrorLayout();
    SetTexts({{IDOK, TEXT_OK},
              {IDCANCEL, TEXT_CANCEL},
              {REGISTER, 7021},
              {NUMBER_LABEL, 7004},
              {PASSWORD_LABEL, 7005},
              {NAME_LABEL, 7002},
              {OWNER_LABEL, 7003},
              {LIST_LABEL, 7017},
              {NEEDS_PASSWORD, 7006}});
    SetCaption(CAPTION);
    if (IsLanguageAmong({17, 192, 193}))
        if (const HFONT hFont = GetDialogFont())
            SendDlgItemMessageW(GetWindow(), PASSWORD, WM_SETFONT, reinterpret_cast<WPARAM>(hFont), FALSE);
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
        BYTE bLanguage;
        int nWider;
    };
    constexpr Change CHANGES[] = {{25, 100}, {39, 30}, {22, 10}, {8, 20}};
    constexpr BYTE PORTUGUESE = 22, GREEK = 8, KOREAN = 18;
    for (const auto& [bLanguage, nWider] : CHANGES) {
        if (GetPrimaryLanguage() != bLanguage || (bLanguage == PORTUGUESE && !IsWindowsVistaOrLater())) continue;
        const int nLine = bLanguage == GREEK ? nWider / 2 : nWider;
        Widen(REGISTER, nWider);
        Widen(LINE, -nLine);
        Move({LINE}, nLine, 0);
    }
    if (GetPrimaryLanguage() == KOREAN)
        for (const int nControl : {REGISTER, NEEDS_PASSWORD}) Widen(nControl, 25, 5);
}

void CUserDriver::OpenNewBoxForm() {
    SetText(NAME, m_user.substr(0, NAME_LENGTH));
    SetText(OWNER, m_user);
    // Without logins nobody could find an unregistered box again.
    Enable(REGISTER, m_bUserLogin);
    CheckDlgButton(GetWindow(), REGISTER, m_bUserLogin ? BST_UNCHECKED : BST_CHECKED);
    Enable(NEEDS_PASSWORD, !m_bUserLogin);
    EnablePassword(false);
}

void CUserDriver::FillList() {
    constexpr struct {
        WORD wTitle;
        int nWidth;
    } COLUMNS[] = {{7018, 70}, {7019, 105}, {7020, 178}};
    constexpr WORD OTHER_BOX = 5101, REGISTERED_BOX = 5100;
    constexpr int PICTURE_SIZE = 16;
    const HWND hwndList = GetControl(LIST);
    SendMessageW(hwndList, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_FULLROWSELECT | LVS_EX_GRIDLINES);
    for (int i = 0; i < 3; ++i) {
        std::u16string title = GetPlainString(COLUMNS[i].wTitle);
        LVCOLUMNW column{};
        column.mask = LVCF_FMT | LVCF_WIDTH | LVCF_TEXT | LVCF_SUBITEM;
        column.cx = COLUMNS[i].nWidth;
        column.pszText = title.data();
        column.iSubItem = i;
        SendMessageW(hwndList, LVM_INSERTCOLUMNW, i, reinterpret_cast<LPARAM>(&column));
    }
    const HIMAGELIST hPictures = ImageList_Create(PICTURE_SIZE, PICTURE_SIZE, ILC_COLOR4, 2, 0);
    for (const WORD wPicture : {OTHER_BOX, REGISTERED_BOX})
        if (const HBITMAP hPicture = LoadBitmapW(m_printer.GetResourceModule(), MakeIntResourceW(wPicture))) {
            ImageList_Add(hPictures, hPicture, nullptr);
            DeleteObject(hPicture);
        }
    SendMessageW(hwndList, LVM_SETIMAGELIST, LVSIL_SMALL, reinterpret_cast<LPARAM>(hPictures));   // the list view's from now on

    for (int nRow = 0; nRow < std::ssize(m_offered); ++nRow) {
        const USER_BOX_ENTRY& box = *m_offered[nRow];
        WCHAR szNumber[NUMBER_LENGTH + 2];
        FormatW(szNumber, std::size(szNumber), u"%04d", GetBoxNumber(box));
        std::u16string texts[] = {szNumber, GetBoxName(box), GetBoxOwner(box)};
        for (int i = 0; i < 3; ++i) {
            LVITEMW item{};
            item.mask = i ? LVIF_TEXT : LVIF_TEXT | LVIF_IMAGE | LVIF_PARAM;
            item.iItem = nRow;
            item.iSubItem = i;
            item.pszText = texts[i].data();
            item.iImage = box.bRegistered != 0;
            item.lParam = nRow;
            SendMessageW(hwndList, i ? LVM_SETITEMW : LVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&item));
        }
    }
    LVITEMW first{};
    first.state = first.stateMask = LVIS_SELECTED | LVIS_FOCUSED;
    SendMessageW(hwndList, LVM_SETITEMSTATE, 0, reinterpret_cast<LPARAM>(&first));
    FollowSelection();
}

// ---- typing and choosing --------------------------------------------------------------------------------------------------------------

void CUserDriver::EnablePassword(bool bEnable) {
    Enable(PASSWORD_LABEL, bEnable);
    Enable(PASSWORD, bEnable);
}

const USER_BOX_ENTRY* CUserDriver::GetSelectedBox() const {
    const HWND hwndList = GetControl(LIST);
    const auto nRow = SendMessageW(hwndList, LVM_GETNEXTITEM, static_cast<WPARAM>(-1), LVNI_SELECTED);
    WCHAR szNumber[NUMBER_LENGTH + 2] = {};
    LVITEMW item{};
    item.pszText = szNumber;
    item.cchTextMax = std::size(szNumber);
    if (nRow >= 0) SendMessageW(hwndList, LVM_GETITEMTEXTW, nRow, reinterpret_cast<LPARAM>(&item));
    return szNumber[0] ? m_boxes.FindByNumber(ToNumber(szNumber)) : nullptr;
}

void CUserDriver::FollowSelection() {
    const USER_BOX_ENTRY* const pBox = GetSelectedBox();
    SetText(PASSWORD, u"");
    EnablePassword(pBox && pBox->bPasswordRequired);
}

void CUserDriver::CheckNumber() {
    const std::u16string number = GetText(NUMBER, NUMBER_LENGTH);
    if (!IsDigitsOnly(number)) return RejectTyping(NUMBER, m_number);
    if (ToNumber(number) > LARGEST_NUMBER) return SetText(NUMBER, u"1000");   // which is checked in turn
    m_number = number;
}

// Printers have no other letters on their panels.
void CUserDriver::CheckPassword() {
    constexpr WCHAR LAST_ASCII = 127;
    SecretString password(GetText(PASSWORD, PASSWORD_LENGTH));
    const auto nBad = std::ranges::find_if(password.Get(), [](WCHAR ch) { return ch > LAST_ASCII; }) - password.Get().begin();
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
            Enable(NEEDS_PASSWORD, isChecked(REGISTER));
            EnablePassword(isChecked(REGISTER) && isChecked(NEEDS_PASSWORD));
            break;
        case IDCANCEL:
            End(IDCANCEL);
            break;
        case IDOK:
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
    order = order == Order::Ascending ? Order::Descending : Order::Ascending;
    Sorting sorting{m_offered, nColumn, order == Order::Ascending ? 1 : -1};
    const PFNCOMPARE compare = [](LPARAM lLeft, LPARAM lRight, LPARAM lSorting) {
        const auto& [boxes, nBy, nSign] = *reinterpret_cast<const Sorting*>(lSorting);
        const USER_BOX_ENTRY &left = *boxes[lLeft], &right = *boxes[lRight];
        if (nBy == 0) return nSign * (GetBoxNumber(left) - GetBoxNumber(right));
        return nSign * (nBy == 1 ? GetBoxName(left).compare(GetBoxName(right)) : GetBoxOwner(left).compare(GetBoxOwner(right)));
    };
    SendMessageW(GetControl(LIST), LVM_SORTITEMS, reinterpret_cast<WPARAM>(&sorting), reinterpret_cast<LPARAM>(compare));
}

// ---- OK ---------------------------------------------------------------------------------------------------------------------------------

bool CUserDriver::AcceptTypedBox() {
    const WORD wNumber = ToNumber(m_number);
    if (!wNumber) return Complain(7101, CAPTION, NUMBER), false;
    if (m_form == Form::NewBox && m_boxes.FindByNumber(wNumber)) return Complain(7107, CAPTION, NUMBER), false;
    return true;
}

bool CUserDriver::AcceptListedBox() {
    const USER_BOX_ENTRY* const pBox = GetSelectedBox();
    if (!pBox) return false;
    if (pBox->bPasswordRequired && GetBoxPassword(*pBox).Get() != m_password.Get()) return Complain(3424, 3420, PASSWORD), false;
    WCHAR szNumber[NUMBER_LENGTH + 2];
    FormatW(szNumber, std::size(szNumber), u"%d", GetBoxNumber(*pBox));
    m_number = szNumber;
    m_password = GetBoxPassword(*pBox);
    return true;
}

// The renderer finds the box in the user's list. A new one is also offered to others from now on.
void CUserDriver::OnDestroy() {
    if (!m_bAccepted) return;
    RememberBox(m_printerData, ToNumber(m_number), m_password);
    if (m_form == Form::NewBox && m_list == StoredList::Loaded && m_boxes.GetEntries().size() < CUserBoxList::MOST_ENTRIES) RegisterBox();
}

void CUserDriver::RegisterBox() {
    USER_BOX_ENTRY box{};
    box.bRegistered = IsDlgButtonChecked(GetWindow(), REGISTER) == BST_CHECKED;
    box.bPasswordRequired = box.bRegistered && IsDlgButtonChecked(GetWindow(), NEEDS_PASSWORD) == BST_CHECKED;
    box.bAddedByPrompt = 1;
    const std::u16string name = TrimSpaces(GetText(NAME, NAME_LENGTH), Spaces::Ideographic);
    if (!SetBox(box, ToNumber(m_number), name, m_user, box.bRegistered ? m_password.Get() : u"")) return;
    m_boxes.Add(box);
    m_boxes.Save(m_printer);
    WipeMemory(&box, sizeof box);
}
