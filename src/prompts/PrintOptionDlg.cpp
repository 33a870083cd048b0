#include "prompts/PrintOptionDlg.h"
#include <algorithm>
#include "api/ModelIds.h"
#include "common/CPasswordScrambler.h"
#include "common/DebugLog.h"
#include "common/PrintingUser.h"
#include "common/TextConvert.h"
#include "common/TypedText.h"
#include "dialogs/CommonTexts.h"
#include "lists/LoginIDFormat.h"
#include "modeldata/ModelTests.h"
#include "prompts/JobEmail.h"
#include "prompts/LoginText.h"

namespace {

enum Control {
    EXPLANATION = 1000,
    CODE_LABEL = 1001,
    CODE_CHOICE = 1002,   // its top is where the forms begin
    CODE = 1003,
    LOGIN_HEADING = 1005,
    ID_LABEL = 1006,
    PASSWORD_LABEL = 1007,
    ID = 1008,
    PASSWORD = 1009,
    DESCRIPTION_LABEL = 1010,
    CODE_HEADING = 1025,
    ADDRESS_LABEL = 1032,
    ADDRESS = 1033,
    CODE_LIST = 1910
};

constexpr BYTE JAPANESE = 17, SIMPLIFIED_CHINESE = 192, TRADITIONAL_CHINESE = 193;
constexpr WORD CAPTION = 959;

bool IsDigitModel(const MD_BASE* pModel) { return !pModel || pModel->ExtUserLogin == LOGIN_DIGITS; }

bool IsMonochrome(CPrinterData& printer) {
    constexpr WORD MONOCHROME = 2;
    const PD_MAIN* const pMain = printer.GetMainPrivateData();
    const DEVMODEW* const pDevMode = printer.GetDevModeW();
    return (pMain && pMain->Color.nColorMode == MONOCHROME) || (pDevMode && pDevMode->dmColor == DMCOLOR_MONOCHROME);
}

}   // namespace

struct PrintOptionDlg::Traits {
    SIZE_T cchCode;
    bool bAnyCodeLength;   // else 4 or 7 digits
    WORD wBadCode;
    WORD wRightToLeftList;   // template
    int anColumnWidths[3];
    SIZE_T cNumberLogins, cTextLogins;   // most that the printer registers
    bool bMonochromeLogin, bTrimID, bWidens, bPlainPasswords, bKeepsDomainLogins;
};
const PrintOptionDlg::Traits PrintOptionDlg::FIRST = {
    7, false, 974, 115, {80, 110, 200}, CUserIDList::MOST_ENTRIES, CUserIDList::MOST_ENTRIES, false, false, false, false, false};
const PrintOptionDlg::Traits PrintOptionDlg::SECOND = {8,    true, 988,  168, {102, 120, 260}, 100, CUserIDList::MOST_ENTRIES, true,
                                                       true, true, true, true};

// ---- opening ----------------------------------------------------------------------------------------------------------------------

PrintOptionDlg::PrintOptionDlg(CApiPrinterData& printerData, Ask ask)
    : BaseDlg(printerData),
      m_printer(*ToPrinterData(&printerData)),
      m_traits(m_pModel && m_pModel->Flags3.JobAccountCodeSupport ? SECOND : FIRST),
      m_form(ask == Ask::Login ? Form::Login : Form::Code) {
    if (m_pSetup) LoadLists(ask);
}

void PrintOptionDlg::LoadLists(Ask ask) {
    if (ask == Ask::Login) {
        if (m_pSetup->bLoginList) m_loginList = m_logins.Load(m_printer);
        return;
    }
    if (m_pSetup->bAccountList || m_pSetup->JobFlags.bCodeByUserName) m_codeList = m_codes.Load(m_printer);
    m_bCheckCode = m_pSetup->bAccountList && m_codeList == StoredList::Loaded;   // without the list any code counts
    if (m_bCheckCode && !m_pSetup->JobFlags.bAskAccountCode) m_form = Form::List;
}

WORD PrintOptionDlg::ChooseTemplate() const {
    static constexpr Templates CODES{105, 106, 107, 108, 109, 153, 110};
    static constexpr Templates FIRST_LIST{115, 121, 122, 124, 123, 157, 120}, SECOND_LIST{168, 121, 122, 124, 123, 157, 120};
    if (m_form != Form::List) return ChooseByLanguage(CODES);
    return ChooseByLanguage(m_traits.wRightToLeftList == SECOND_LIST.wRightToLeft ? SECOND_LIST : FIRST_LIST);
}

const char* PrintOptionDlg::GetHelpTopic(int nControl) const {
    if (nControl == ADDRESS_LABEL || nControl == ADDRESS) return "98536.html";
    return m_form == Form::Login ? "74378.html" : "74427.html";
}

INT_PTR PrintOptionDlg::Run(HWND hwndOwner, HMODULE hResource) {
    if (TakeMonochromeLogin()) return IDOK;
    const INT_PTR nResult = BaseDlg::Run(hwndOwner, hResource);
    if (nResult != -1 || !m_traits.bMonochromeLogin) return nResult;
    DebugLogPrint("PrintOptionDlg2::Run() dialog returned an error = %d\n", GetLastError());
    return IDCANCEL;
}

// Such jobs may have a login of their own, which the printer keeps for a user called "Mono".
bool PrintOptionDlg::TakeMonochromeLogin() {
    const bool bListed = m_form == Form::Login && m_pSetup && m_pSetup->bLoginList && m_pSetup->bAskLogin;
    if (!bListed || !m_traits.bMonochromeLogin || !IsMonochrome(m_printer)) return false;
    const USER_ID_ENTRY* const pEntry = m_logins.FindUser(u"Mono");
    m_pSetup->StateFlags.bMonoPresetLogin =
        pEntry && SetJobLogin(*m_pSetup, m_pModel, GetLoginID(*pEntry), GetLoginPassword(*pEntry).Get());
    return m_pSetup->StateFlags.bMonoPresetLogin;
}

void PrintOptionDlg::SetControlTexts() {
    const bool bNames = HasTextLogins(m_pModel);
    const bool bJapanese = GetPrimaryLanguage() == JAPANESE;
    SetTexts({{IDOK, TEXT_OK},
              {IDCANCEL, TEXT_CANCEL},
              {EXPLANATION, 958},
              {CODE_HEADING, 968},
              {DESCRIPTION_LABEL, 926},
              {CODE_LABEL, static_cast<WORD>(bJapanese ? 970 : 925)},
              {LOGIN_HEADING, 3412},
              {ID_LABEL, static_cast<WORD>(bNames ? 3442 : 3414)},
              {PASSWORD_LABEL, 3405},
              {ADDRESS_LABEL, 8594}});
    SetCaption(CAPTION);
    if (IsLanguageAmong({JAPANESE, SIMPLIFIED_CHINESE, TRADITIONAL_CHINESE}))
        if (const HFONT hFont = GetDialogFont())
            SendDlgItemMessageW(GetWindow(), PASSWORD, WM_SETFONT, reinterpret_cast<WPARAM>(hFont), FALSE);
}

void PrintOptionDlg::OnInitDialog() {
    SetControlTexts();
    LimitText(ADDRESS, IsLongEmailModel(m_pModel) ? LONG_ADDRESS : SHORT_ADDRESS);
    switch (m_form) {
        case Form::Login:
            OpenLoginForm();
            break;
        case Form::Code:
            OpenCodeForm();
            break;
        case Form::List:
            OpenListForm();
            break;
    }
    if (m_traits.bWidens) WidenForLanguage();
    constexpr int FIRST_FIELDS[] = {ID, CODE, CODE_LIST};   // by form
    ShowDialog(FIRST_FIELDS[static_cast<int>(m_form)]);
}

// The address for a message stands in the same dialog, unless the user is one of the printer's list.
bool PrintOptionDlg::IsEmailAsked() const {
    if (!m_pSetup || !m_pSetup->bEmailNotify || !m_pSetup->bEmailAskAddress) return false;
    if (m_form == Form::Login) return !m_pSetup->bLoginList;
    return m_pSetup->JobFlags.bJobAccounting && !m_pSetup->JobFlags.bCodeByUserName && !m_pSetup->bAccountList;
}

// The rows that a form needs move up by what lies free above them; those below follow.
void PrintOptionDlg::CloseGaps(std::initializer_list<int> rows, int nUp) {
    Move(rows, 0, nUp);
    int nButtonsUp = nUp;
    if (IsEmailAsked()) {
        Move({ADDRESS_LABEL, ADDRESS}, 0, nUp);
    } else {
        Hide({ADDRESS_LABEL, ADDRESS});
        nButtonsUp += GetDistance(ADDRESS, IDOK) > 0 ? GetDistance(IDOK, ADDRESS) : 0;
    }
    Move({IDOK, IDCANCEL}, 0, nButtonsUp);
    GrowDialog(0, nButtonsUp);
}

void PrintOptionDlg::OpenLoginForm() {
    Hide({CODE_HEADING, CODE_LABEL, CODE_CHOICE, CODE, CODE_LIST});
    const LoginLimits limits = GetLoginLimits(m_pModel);
    LimitText(ID, limits.cchID);
    LimitText(PASSWORD, limits.cchPassword);
    CloseGaps({ID_LABEL, ID, PASSWORD_LABEL, PASSWORD}, GetDistance(ID, CODE_CHOICE));
}

void PrintOptionDlg::OpenCodeForm() {
    Hide({LOGIN_HEADING, ID_LABEL, ID, PASSWORD_LABEL, PASSWORD, CODE_CHOICE, CODE_LIST});
    LimitText(CODE, m_traits.cchCode);
    SendDlgItemMessageW(GetWindow(), CODE, EM_SETPASSWORDCHAR, u'*', 0);
    if (!IsLanguageAmong(ARABIC_HEBREW_FARSI) && !IsEmailAsked()) NarrowCodeForm();
    if (m_pSetup) {
        WCHAR szCode[std::size(PRINTER_SETUP{}.szAccountCode) + 1] = {};
        ConvertText(szCode, std::size(szCode), m_pSetup->szAccountCode, GetCodePage());
        SetText(CODE, szCode);
    }
    CloseGaps({}, GetDistance(ADDRESS, ID));
}

void PrintOptionDlg::OpenListForm() {
    Hide({LOGIN_HEADING, ID_LABEL, ID, PASSWORD_LABEL, PASSWORD, CODE_LABEL, CODE_CHOICE, CODE});
    FillList();
    Enable(IDOK, false);
    CloseGaps({}, GetDistance(ADDRESS, ID));
}

void PrintOptionDlg::NarrowCodeForm() {
    constexpr int NARROWER = 120;
    Widen(CODE, -NARROWER);
    Move({IDOK, IDCANCEL}, -NARROWER, 0);
    GrowDialog(-NARROWER, 0);
}

void PrintOptionDlg::FillList() {
    const HWND hwndList = GetControl(CODE_LIST);
    SendMessageW(hwndList, LVM_SETEXTENDEDLISTVIEWSTYLE, LVS_EX_FULLROWSELECT, LVS_EX_FULLROWSELECT);
    const WORD TITLES[] = {static_cast<WORD>(GetPrimaryLanguage() == JAPANESE ? 970 : 925), 926, 9034};
    for (int i = 0; i < 3; ++i) {
        std::u16string title = GetPlainString(TITLES[i]);
        if (title.ends_with(u':')) title.pop_back();
        LVCOLUMNW column{};
        column.mask = LVCF_FMT | LVCF_WIDTH | LVCF_TEXT | LVCF_SUBITEM;
        column.cx = m_traits.anColumnWidths[i];
        column.pszText = title.data();
        column.iSubItem = i;
        SendMessageW(hwndList, LVM_INSERTCOLUMNW, i, reinterpret_cast<LPARAM>(&column));
    }
    constexpr SIZE_T LONGEST_USERS = 259;
    int nRow = 0;
    for (const MANAGE_LIST_ENTRY& entry : m_codes.GetEntries()) {
        std::u16string users;
        for (const std::u16string& user : GetAccountUsers(entry)) {
            const std::u16string more = (users.empty() ? u"" : u", ") + user;
            if (users.size() + more.size() <= LONGEST_USERS) users += more;
        }
        std::u16string texts[] = {GetAccountCode(entry), GetAccountDescription(entry), users};
        for (int i = 0; i < 3; ++i) {
            LVITEMW item{};
            item.mask = LVIF_TEXT;
            item.iItem = nRow;
            item.iSubItem = i;
            item.pszText = texts[i].data();
            SendMessageW(hwndList, i ? LVM_SETITEMW : LVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&item));
        }
        ++nRow;
    }
}

// Translations that are longer than the templates' labels.
void PrintOptionDlg::WidenForLanguage() {
    struct Change {
        std::initializer_list<BYTE> languages;
        int nHeading, nID, nPassword;   // wider
        int nCodeRight;                 // the code's field moves
        int nFieldsRight;               // the login's fields begin later
        bool bTwoLineAddress;
    };
    static const Change CHANGES[] = {
        {{2, 14, 24}, 60, 70, 60, 60, 0, false}, {{5}, 0, 70, 60, 0, 35, true},       {{8, 12}, 70, 70, 70, 0, 0, false},
        {{10}, 80, 90, 90, 80, 0, true},         {{11}, 0, 70, 60, 0, 20, false},     {{19, 20, 29, 30, 31, 39}, 50, 50, 50, 0, 0, false},
        {{21, 42}, 0, 70, 60, 0, 35, false},     {{25}, 100, 120, 120, 100, 0, true},
    };
    constexpr LANGID PORTUGUESE_PORTUGAL = 0x0816;
    static const Change PORTUGUESE = {{22}, 90, 100, 90, 90, 0, false};
    const auto pRow = std::ranges::find_if(CHANGES, [this](const Change& change) { return IsLanguageAmong(change.languages); });
    const Change* const pChange = pRow != std::end(CHANGES) ? pRow : GetLanguage() == PORTUGUESE_PORTUGAL ? &PORTUGUESE : nullptr;
    if (!pChange) return;
    Widen(LOGIN_HEADING, pChange->nHeading);
    Widen(ID_LABEL, pChange->nID);
    Widen(PASSWORD_LABEL, pChange->nPassword);
    Move({CODE_CHOICE}, pChange->nCodeRight, 0);
    for (const int nField : {ID, PASSWORD}) Widen(nField, -pChange->nFieldsRight);
    Move({ID, PASSWORD}, pChange->nFieldsRight, 0);
    if (pChange->bTwoLineAddress) {
        Widen(ADDRESS_LABEL, 0, 15);
        Move({ADDRESS_LABEL}, 0, -7);
    }
}

// ---- typing -------------------------------------------------------------------------------------------------------------------------

void PrintOptionDlg::CheckTyping(int nControl) {
    constexpr DWORD MOST_COUNTED = 256;
    const LoginLimits limits = GetLoginLimits(m_pModel);
    if (nControl == ID) {
        const std::u16string id = GetText(ID, limits.cchID);
        if (CheckLoginText(m_pModel, id) == LoginText::Refused) return RejectTyping(ID, m_id);
        m_id = id;
        return;
    }
    SecretString password(GetText(PASSWORD, limits.cchPassword));
    const LoginText text = CheckLoginText(m_pModel, password.Get());
    const bool bGood = text == LoginText::Usual || (text == LoginText::EastAsian && !m_traits.bPlainPasswords);
    if (!bGood && m_printer.GetTextCharCount(password.Get().c_str()) > MOST_COUNTED) return RejectTyping(PASSWORD, m_password.Get());
    m_password = std::move(password);
}

void PrintOptionDlg::OnCommand(int nControl, UINT uNotification) {
    if ((nControl == ID || nControl == PASSWORD) && uNotification == EN_CHANGE) return CheckTyping(nControl);
    if (nControl == IDCANCEL) return End(IDCANCEL);
    if (nControl != IDOK) return;
    if (m_form == Form::Login ? !AcceptLogin() : !AcceptCode()) return;
    m_bAccepted = true;
    End(IDOK);
}

void PrintOptionDlg::OnNotify(NMHDR& notification) {
    const bool bChosen = notification.code == LVN_ITEMCHANGED || notification.code == NM_CLICK;
    if (m_form != Form::List || notification.idFrom != CODE_LIST || !bChosen) return;
    Enable(IDOK, SendMessageW(GetControl(CODE_LIST), LVM_GETSELECTEDCOUNT, 0, 0) == 1);
}

std::u16string PrintOptionDlg::GetSelectedCode() const {
    const HWND hwndList = GetControl(CODE_LIST);
    const auto nRow = SendMessageW(hwndList, LVM_GETNEXTITEM, static_cast<WPARAM>(-1), LVNI_SELECTED);
    const auto& entries = m_codes.GetEntries();
    return nRow >= 0 && static_cast<SIZE_T>(nRow) < entries.size() ? GetAccountCode(entries[nRow]) : u"";
}

// ---- OK -------------------------------------------------------------------------------------------------------------------------------

bool PrintOptionDlg::AcceptLogin() {
    const auto refuse = [this](WORD wText, WORD wCaption, int nControl, std::initializer_list<BYTE> rightToLeft = ARABIC_HEBREW) {
        Complain(wText, wCaption, nControl, rightToLeft);
        return false;
    };
    constexpr WORD ID_CAPTION = 3402, PASSWORD_CAPTION = 3420, LOGIN_CAPTION = 3432;
    const bool bNames = !IsDigitModel(m_pModel);
    const WORD wListCaption = bNames ? LOGIN_CAPTION : ID_CAPTION;
    const LoginLimits limits = GetLoginLimits(m_pModel);
    std::u16string id = GetText(ID, limits.cchID);
    if (m_traits.bTrimID) id = TrimSpaces(id, Spaces::Ideographic);
    SecretString password(GetText(PASSWORD, limits.cchPassword));

    if (m_pModel && m_pModel->UserLoginDomains) {
        const WORD wMaxLocalPart = m_traits.bTrimID ? m_pModel->JPUserLogin : 0;
        switch (CheckUserIDFormatW(id.c_str(), m_pModel->UserLoginDomains, m_pModel->ExtUserLogin, wMaxLocalPart)) {
            case -1:
                return refuse(3449, LOGIN_CAPTION, ID);
            case -2:
                return refuse(bNames ? 3447 : 3419, LOGIN_CAPTION, ID);
            case -3:
                return refuse(3452, LOGIN_CAPTION, ID);
        }
    } else if (id.empty()) {
        return bNames && m_traits.bTrimID ? refuse(3447, LOGIN_CAPTION, ID) : refuse(3419, ID_CAPTION, ID, {});
    }
    switch (CheckJobLogin(m_pModel, id, password.Get())) {
        case LoginFit::Good:
            break;
        case LoginFit::LongID:
            return refuse(3449, LOGIN_CAPTION, ID);
        case LoginFit::LongPassword:
            return refuse(3421, PASSWORD_CAPTION, PASSWORD);
    }
    const USER_ID_ENTRY* const pKnown = m_logins.FindLoginID(id);
    if (m_pSetup && m_pSetup->bLoginList && m_pSetup->bAskLogin) {
        if (!pKnown) return refuse(bNames ? 3471 : 3423, wListCaption, ID);
        if (!CUserIDList::HasPassword(*pKnown, password.Get())) return refuse(3424, PASSWORD_CAPTION, PASSWORD);
    } else if (m_pSetup && m_pSetup->bLoginList && pKnown) {
        return refuse(bNames ? 3475 : 3428, wListCaption, ID);
    }
    if (!AcceptEmail()) return false;
    m_id = id;
    m_password = std::move(password);
    return true;
}

bool PrintOptionDlg::AcceptCode() {
    constexpr WORD CODE_CAPTION = 975;
    const auto refuse = [this](WORD wText) {
        Complain(wText, CODE_CAPTION, CODE, ARABIC_HEBREW_FARSI);
        return false;
    };
    if (m_form == Form::List) {
        m_code = GetSelectedCode();
        return !m_code.empty();
    }
    const std::u16string code = GetText(CODE, m_traits.cchCode);
    const bool bGoodLength = m_traits.bAnyCodeLength ? !code.empty() : code.size() == 7 || code.size() == 4;
    if (!IsDigitsOnly(code)) SetText(CODE, u"");   // nobody finds the wrong one behind the asterisks
    if (!IsDigitsOnly(code) || !bGoodLength) return refuse(m_traits.wBadCode);
    const bool bKnown = m_codes.FindCode(code) != nullptr;
    if (m_bCheckCode && !bKnown) return refuse(941);
    if (m_pSetup && m_pSetup->JobFlags.bCodeByUserName && !m_bCheckCode && bKnown) return refuse(9037);
    if (!AcceptEmail()) return false;
    m_code = code;
    return true;
}

bool PrintOptionDlg::AcceptEmail() {
    if (!IsEmailAsked()) return true;
    m_address = GetText(ADDRESS, IsLongEmailModel(m_pModel) ? LONG_ADDRESS : SHORT_ADDRESS);
    const WORD wComplaint = GetComplaint(CheckEmailAddress(m_address));
    if (wComplaint) Complain(wComplaint, CAPTION, ADDRESS, ARABIC_HEBREW_FARSI);
    return !wComplaint;
}

// ---- what stays ---------------------------------------------------------------------------------------------------------------------

void PrintOptionDlg::OnDestroy() {
    if (!m_pSetup) return;
    if (!m_bAccepted) {   // nobody else's login goes with whatever happens to the job
        if (m_form == Form::Login) SetJobLogin(*m_pSetup, m_pModel, u"", u"");
        if (m_form != Form::Login && m_pSetup->JobFlags.bCodeByUserName) m_pSetup->szAccountCode[0] = 0;
        return;
    }
    if (m_form == Form::Login) {
        KeepLogin();
        if (m_pSetup->bLoginList && !m_pSetup->bAskLogin) RegisterLogin();
    } else {
        KeepCode();
        if (m_form == Form::Code && m_pSetup->JobFlags.bCodeByUserName) RegisterCode();
    }
    if (IsEmailAsked()) KeepEmailAddress(m_printer, m_address);
}

// For programs that ask for the user's last login.
void PrintOptionDlg::KeepLogin() {
    SetJobLogin(*m_pSetup, m_pModel, m_id, m_password.Get());
    if (m_pModel && m_pModel->UserLoginDomains && !m_traits.bKeepsDomainLogins) return;
    const LOGIN_FIELDS fields = GetLoginFields(m_pModel);
    if (!fields.ID.cbText) return;
    m_printer.SetUserReg("QzUserLoginIDClient", fields.ID.In(m_pSetup), REG_BINARY, fields.ID.cbText);
    std::vector<BYTE> scrambled(fields.Password.cbText);
    if (CPasswordScrambler().ScramblePassword(scrambled.data(), fields.Password.In(m_pSetup), static_cast<LONG>(scrambled.size())) > 0)
        m_printer.SetUserReg("QzUserLoginPassClient", scrambled.data(), REG_BINARY, fields.Password.cbText);
}

// A list that couldn't be read is left alone: the job goes on with its login, unrecorded.
void PrintOptionDlg::RegisterLogin() {
    const std::u16string user = GetPrintingUser();
    const SIZE_T cMost = IsDigitModel(m_pModel) ? m_traits.cNumberLogins : m_traits.cTextLogins;
    const bool bRoom = m_logins.GetEntries().size() < cMost;
    if (m_loginList == StoredList::Unreadable || user.empty() || m_password.Get().empty() || !bRoom) return;
    if (m_logins.Set(m_id, m_password.Get(), user)) m_logins.Save(m_printer);
}

void PrintOptionDlg::KeepCode() {
    constexpr DWORD CLIENT_CODE_SIZE = 16;
    char szCode[CLIENT_CODE_SIZE] = {};
    ConvertText(szCode, sizeof m_pSetup->szAccountCode, m_code.c_str(), GetCodePage());
    std::memcpy(m_pSetup->szAccountCode, szCode, sizeof m_pSetup->szAccountCode);
    m_printer.SetUserReg("QzJobAccountClient", szCode, REG_BINARY, CLIENT_CODE_SIZE);
}

void PrintOptionDlg::RegisterCode() {
    const std::u16string user = GetPrintingUser();
    const bool bRoom = m_codes.GetEntries().size() < CManageList::GetMostEntries(m_printer);
    if (m_codeList == StoredList::Unreadable || m_code.empty() || user.empty() || !bRoom || m_codes.FindCode(m_code)) return;
    m_codes.Add(m_code, u"", user);
    m_codes.Save(m_printer);
}
