#include "prompts/PrintOptionDlg.h"
#include <algorithm>
#include "api/ModelIds.h"
#include "common/CPasswordScrambler.h"
#include "common/DebugLog.h"
#include "common/PrintingUser.h"
#include "common/TextConvert.h"
#include "common/TypedText.h"
#include "dialogs/CommonTexts.h"
#include "dialogs/ListRows.h"
#include "lists/LoginIDFormat.h"
#include "modeldata/ModelTests.h"
#include "printerdata/OwnLogin.h"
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

enum Text : WORD {
    TEXT_ACCOUNT = 925,
    TEXT_DESCRIPTION = 926,
    TEXT_UNKNOWN_ACCOUNT = 941,
    TEXT_EXPLANATION = 958,
    TEXT_CAPTION = 959,
    TEXT_ACCOUNTING = 968,
    TEXT_JAPANESE_ACCOUNT = 970,
    TEXT_ACCOUNT_NEEDS_4_OR_7_DIGITS = 974,
    TEXT_ACCOUNT_CAPTION = 975,
    TEXT_ACCOUNT_NEEDS_8_DIGITS = 988,
    TEXT_ID_CAPTION = 3402,
    TEXT_PASSWORD = 3405,
    TEXT_LOGIN = 3412,
    TEXT_USER_ID = 3414,
    TEXT_BAD_ID = 3419,
    TEXT_PASSWORD_CAPTION = 3420,
    TEXT_LONG_PASSWORD = 3421,
    TEXT_UNKNOWN_ID = 3423,
    TEXT_WRONG_PASSWORD = 3424,
    TEXT_ID_IS_TAKEN = 3428,
    TEXT_LOGIN_CAPTION = 3432,
    TEXT_USER_NAME = 3442,
    TEXT_BAD_NAME = 3447,
    TEXT_BAD_LENGTH = 3449,
    TEXT_MALFORMED_ID = 3452,
    TEXT_UNKNOWN_NAME = 3471,
    TEXT_NAME_IS_TAKEN = 3475,
    TEXT_ADDRESS = 8594,
    TEXT_USERS = 9034,
    TEXT_ACCOUNT_IS_TAKEN = 9037
};

std::u16string JoinUsers(const MANAGE_LIST_ENTRY& entry) {   // as many as a column of the list can show
    constexpr SIZE_T LONGEST = 259;
    std::u16string users;
    for (const std::u16string& user : GetAccountUsers(entry)) {
        const std::u16string more = (users.empty() ? u"" : u", ") + user;
        if (users.size() + more.size() <= LONGEST) users += more;
    }
    return users;
}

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
const PrintOptionDlg::Traits PrintOptionDlg::FIRST = {.cchCode = 7,
                                                      .bAnyCodeLength = false,
                                                      .wBadCode = TEXT_ACCOUNT_NEEDS_4_OR_7_DIGITS,
                                                      .wRightToLeftList = 115,
                                                      .anColumnWidths = {80, 110, 200},
                                                      .cNumberLogins = CUserIDList::MOST_ENTRIES,
                                                      .cTextLogins = CUserIDList::MOST_ENTRIES,
                                                      .bMonochromeLogin = false,
                                                      .bTrimID = false,
                                                      .bWidens = false,
                                                      .bPlainPasswords = false,
                                                      .bKeepsDomainLogins = false};
const PrintOptionDlg::Traits PrintOptionDlg::SECOND = {.cchCode = 8,
                                                       .bAnyCodeLength = true,
                                                       .wBadCode = TEXT_ACCOUNT_NEEDS_8_DIGITS,
                                                       .wRightToLeftList = 168,
                                                       .anColumnWidths = {102, 120, 260},
                                                       .cNumberLogins = 100,
                                                       .cTextLogins = CUserIDList::MOST_ENTRIES,
                                                       .bMonochromeLogin = true,
                                                       .bTrimID = true,
                                                       .bWidens = true,
                                                       .bPlainPasswords = true,
                                                       .bKeepsDomainLogins = true};

// ---- opening ----------------------------------------------------------------------------------------------------------------------

PrintOptionDlg::PrintOptionDlg(CApiPrinterData& printerData, Ask ask, bool bEmailToo)
    : BaseDlg(printerData),
      m_printer(*ToPrinterData(&printerData)),
      m_traits(m_pModel && m_pModel->Flags3.JobAccountCodeSupport ? SECOND : FIRST),
      m_bEmailToo(bEmailToo),
      m_form(ask == Ask::Login ? Form::Login : Form::Code) {
    if (m_pSetup) LoadLists(ask);
}

void PrintOptionDlg::LoadLists(Ask ask) {
    if (ask == Ask::Login) {
        if (m_pSetup->bLoginList) m_logins.Load(m_printer);
        return;
    }
    if (m_pSetup->bAccountList || m_pSetup->JobFlags.bCodeByUserName) m_codes.Load(m_printer);
    m_codes.Remove(u"");   // nobody can print on an account without a code
    m_bCheckCode = m_pSetup->bAccountList && !m_codes.GetEntries().empty();   // without the list any code counts
    if (m_bCheckCode && !m_pSetup->JobFlags.bAskAccountCode) m_form = Form::List;
}

WORD PrintOptionDlg::GetTemplateID() const {
    static constexpr Templates CODES{105, 106, 107, 108, 109, 153, 110};
    const Templates list{m_traits.wRightToLeftList, 121, 122, 124, 123, 157, 120};
    return ChooseByLanguage(m_form == Form::List ? list : CODES);
}

const char* PrintOptionDlg::GetHelpTopic(int nControl) const {
    if (nControl == ADDRESS_LABEL || nControl == ADDRESS) return "98536.html";
    return m_form == Form::Login ? "74378.html" : "74427.html";
}

INT_PTR PrintOptionDlg::Run(HWND hwndOwner, HMODULE hResource) {
    if (TakeMonochromeLogin()) return IDOK;
    const INT_PTR nResult = BaseDlg::Run(hwndOwner, hResource);
    if (nResult == -1) DebugLogPrint("PrintOptionDlg::Run() dialog returned an error = %d\n", GetLastError());
    return nResult;
}

// Such jobs may have a login of their own, which the printer keeps for a user called "Mono".
bool PrintOptionDlg::TakeMonochromeLogin() {
    const bool bListed = m_form == Form::Login && m_pSetup && m_pSetup->bLoginList && m_pSetup->bAskLogin;
    if (!bListed || !m_traits.bMonochromeLogin || !IsMonochrome(m_printer)) return false;
    const USER_ID_ENTRY* const pEntry = m_logins.FindUser(u"Mono");
    const bool bTaken = pEntry && UseJobLogin(m_printer, GetLoginID(*pEntry), GetLoginPassword(*pEntry).Get());
    m_printer.LayOverPrinterSetup([=](PRINTER_SETUP& setup) { setup.StateFlags.bMonoPresetLogin = bTaken; });
    return bTaken;
}

void PrintOptionDlg::SetControlTexts() {
    SetDialogTexts({{IDOK, TEXT_OK},
                    {IDCANCEL, TEXT_CANCEL},
                    {EXPLANATION, TEXT_EXPLANATION},
                    {CODE_HEADING, TEXT_ACCOUNTING},
                    {DESCRIPTION_LABEL, TEXT_DESCRIPTION},
                    {CODE_LABEL, GetAccountText()},
                    {LOGIN_HEADING, TEXT_LOGIN},
                    {ID_LABEL, HasTextLogins(m_pModel) ? TEXT_USER_NAME : TEXT_USER_ID},
                    {PASSWORD_LABEL, TEXT_PASSWORD},
                    {ADDRESS_LABEL, TEXT_ADDRESS}});
    SetCaption(TEXT_CAPTION);
    SetPasswordFont(PASSWORD);
}

WORD PrintOptionDlg::GetAccountText() const { return GetPrimaryLanguage() == LANG_JAPANESE ? TEXT_JAPANESE_ACCOUNT : TEXT_ACCOUNT; }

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

// Not when the user is one of the printer's list.
bool PrintOptionDlg::HasEmailField(const PRINTER_SETUP& setup, Ask ask) {
    if (ask == Ask::Login) return !setup.bLoginList;
    return setup.JobFlags.bJobAccounting && !setup.JobFlags.bCodeByUserName && !setup.bAccountList;
}

// The rows that a form needs move up by what lies free above them; those below follow.
void PrintOptionDlg::CloseGaps(std::initializer_list<int> rows, int nUp) {
    Move(rows, 0, nUp);
    int nButtonsUp = nUp;
    if (m_bEmailToo) {
        Move({ADDRESS_LABEL, ADDRESS}, 0, nUp);
    } else {
        Hide({ADDRESS_LABEL, ADDRESS});
        nButtonsUp += GetDistance(ADDRESS, IDOK) > 0 ? GetDistance(IDOK, ADDRESS) : 0;
    }
    Move({IDOK, IDCANCEL}, 0, nButtonsUp);
    ResizeWindow(0, nButtonsUp);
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
    if (!IsLanguageAmong(ARABIC_HEBREW_FARSI) && !m_bEmailToo) ShrinkDialog();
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
    EnableControl(IDOK, false);
    CloseGaps({}, GetDistance(ADDRESS, ID));
}

void PrintOptionDlg::ShrinkDialog() {
    constexpr int NARROWER = 120;
    ResizeControl(CODE, -NARROWER);
    Move({IDOK, IDCANCEL}, -NARROWER, 0);
    ResizeWindow(-NARROWER, 0);
}

void PrintOptionDlg::FillList() {
    const HWND hwndList = GetControl(CODE_LIST);
    SendMessageW(hwndList, LVM_SETEXTENDEDLISTVIEWSTYLE, LVS_EX_FULLROWSELECT, LVS_EX_FULLROWSELECT);
    const WORD TITLES[] = {GetAccountText(), TEXT_DESCRIPTION, TEXT_USERS};
    for (int i = 0; i < std::ssize(TITLES); ++i) {
        std::u16string title = GetPlainString(TITLES[i]);
        if (title.ends_with(u':')) title.pop_back();
        AddListColumn(hwndList, i, title, m_traits.anColumnWidths[i]);
    }
    int nRow = 0;
    for (const MANAGE_LIST_ENTRY& entry : m_codes.GetEntries()) {
        std::u16string texts[] = {GetAccountCode(entry), GetAccountDescription(entry), JoinUsers(entry)};
        AddListRow(hwndList, nRow, texts, nRow);
        ++nRow;
    }
}

// Translations that are longer than the templates' labels.
void PrintOptionDlg::WidenForLanguage() {
    struct Change {
        std::initializer_list<Language> languages;
        int nHeading, nID, nPassword;   // wider
        int nCodeRight;                 // the code's field moves
        int nFieldsRight;               // the login's fields begin later
        bool bTwoLineAddress;
    };
    static const Change CHANGES[] = {
        {{LANG_BULGARIAN, LANG_HUNGARIAN, LANG_ROMANIAN}, 60, 70, 60, 60, 0, false},
        {{LANG_CZECH}, 0, 70, 60, 0, 35, true},
        {{LANG_GREEK, LANG_FRENCH}, 70, 70, 70, 0, 0, false},
        {{LANG_SPANISH}, 80, 90, 90, 80, 0, true},
        {{LANG_FINNISH}, 0, 70, 60, 0, 20, false},
        {{LANG_DUTCH, LANG_NORWEGIAN, LANG_SWEDISH, LANG_THAI, LANG_TURKISH, LANG_LITHUANIAN}, 50, 50, 50, 0, 0, false},
        {{LANG_POLISH, LANG_VIETNAMESE}, 0, 70, 60, 0, 35, false},
        {{LANG_RUSSIAN}, 100, 120, 120, 100, 0, true},
    };
    static const Change PORTUGUESE = {{LANG_PORTUGUESE}, 90, 100, 90, 90, 0, false};
    const auto pRow = std::ranges::find_if(CHANGES, [this](const Change& change) { return IsLanguageAmong(change.languages); });
    const Change* const pChange = pRow != std::end(CHANGES) ? pRow : GetLanguage() == PORTUGUESE_PORTUGAL ? &PORTUGUESE : nullptr;
    if (!pChange) return;
    ResizeControl(LOGIN_HEADING, pChange->nHeading);
    ResizeControl(ID_LABEL, pChange->nID);
    ResizeControl(PASSWORD_LABEL, pChange->nPassword);
    Move({CODE_CHOICE}, pChange->nCodeRight, 0);
    for (const int nField : {ID, PASSWORD}) ResizeControl(nField, -pChange->nFieldsRight);
    Move({ID, PASSWORD}, pChange->nFieldsRight, 0);
    if (pChange->bTwoLineAddress) {
        ResizeControl(ADDRESS_LABEL, 0, 15);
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
    EnableControl(IDOK, SendMessageW(GetControl(CODE_LIST), LVM_GETSELECTEDCOUNT, 0, 0) == 1);
}

std::u16string PrintOptionDlg::GetSelectedManageCode() const {
    const HWND hwndList = GetControl(CODE_LIST);
    const auto nRow = SendMessageW(hwndList, LVM_GETNEXTITEM, static_cast<WPARAM>(-1), LVNI_SELECTED);
    const auto& entries = m_codes.GetEntries();
    return nRow >= 0 && static_cast<SIZE_T>(nRow) < entries.size() ? GetAccountCode(entries[nRow]) : u"";
}

// ---- OK -------------------------------------------------------------------------------------------------------------------------------

std::optional<PrintOptionDlg::Complaint> PrintOptionDlg::CheckID(const std::u16string& id) const {
    const bool bNames = !IsDigitModel(m_pModel);
    if (!m_pModel || !m_pModel->UserLoginDomains) {
        if (!id.empty()) return {};
        if (bNames && m_traits.bTrimID) return Complaint{TEXT_BAD_NAME, TEXT_LOGIN_CAPTION, ID};
        return Complaint{TEXT_BAD_ID, TEXT_ID_CAPTION, ID, {}};
    }
    constexpr WORD JAPANESE_ALLOWED = 1;   // more is a limit, too
    const WORD wMaxLocalPart = m_traits.bTrimID && m_pModel->JPUserLogin > JAPANESE_ALLOWED ? m_pModel->JPUserLogin : 0;
    switch (CheckUserIDFormatW(id.c_str(), m_pModel->UserLoginDomains, m_pModel->ExtUserLogin, wMaxLocalPart)) {
        case LOGIN_ID_GOOD:
            return {};
        case LOGIN_ID_BAD_LENGTH:
            return Complaint{TEXT_BAD_LENGTH, TEXT_LOGIN_CAPTION, ID};
        case LOGIN_ID_LONG_LOCAL_PART:
            return Complaint{bNames ? TEXT_BAD_NAME : TEXT_BAD_ID, TEXT_LOGIN_CAPTION, ID};
        case LOGIN_ID_MALFORMED:
            return Complaint{TEXT_MALFORMED_ID, TEXT_LOGIN_CAPTION, ID};
    }
    return {};
}

std::optional<PrintOptionDlg::Complaint> PrintOptionDlg::CheckFit(const std::u16string& id, const SecretString& password) const {
    switch (CheckJobLogin(m_pModel, id, password.Get())) {
        case LoginFit::Good:
            return {};
        case LoginFit::LongID:
            return Complaint{TEXT_BAD_LENGTH, TEXT_LOGIN_CAPTION, ID};
        case LoginFit::LongPassword:
            return Complaint{TEXT_LONG_PASSWORD, TEXT_PASSWORD_CAPTION, PASSWORD};
    }
    return {};
}

// With the printer's list either only its logins are good, or only new ones, which join it.
std::optional<PrintOptionDlg::Complaint> PrintOptionDlg::CheckList(const std::u16string& id, const SecretString& password) const {
    if (!m_pSetup || !m_pSetup->bLoginList) return {};
    const bool bNames = !IsDigitModel(m_pModel);
    const WORD wCaption = bNames ? TEXT_LOGIN_CAPTION : TEXT_ID_CAPTION;
    const USER_ID_ENTRY* const pKnown = m_logins.FindLoginID(id);
    if (!m_pSetup->bAskLogin) {
        if (!pKnown) return {};
        return Complaint{bNames ? TEXT_NAME_IS_TAKEN : TEXT_ID_IS_TAKEN, wCaption, ID};
    }
    if (!pKnown) return Complaint{bNames ? TEXT_UNKNOWN_NAME : TEXT_UNKNOWN_ID, wCaption, ID};
    if (CUserIDList::CheckPassword(*pKnown, password.Get())) return {};
    return Complaint{TEXT_WRONG_PASSWORD, TEXT_PASSWORD_CAPTION, PASSWORD};
}

bool PrintOptionDlg::AcceptLogin() {
    const LoginLimits limits = GetLoginLimits(m_pModel);
    std::u16string id = GetText(ID, limits.cchID);
    if (m_traits.bTrimID) id = TrimSpaces(id, Spaces::Ideographic);
    SecretString password(GetText(PASSWORD, limits.cchPassword));
    std::optional<Complaint> complaint = CheckID(id);
    if (!complaint) complaint = CheckFit(id, password);
    if (!complaint) complaint = CheckList(id, password);
    if (complaint) {
        Complain(complaint->wText, complaint->wCaption, complaint->nControl, complaint->rightToLeft);
        return false;
    }
    if (!AcceptEmail()) return false;
    m_id = id;
    m_password = std::move(password);
    return true;
}

bool PrintOptionDlg::AcceptCode() {
    const auto refuse = [this](WORD wText) {
        Complain(wText, TEXT_ACCOUNT_CAPTION, CODE, ARABIC_HEBREW_FARSI);
        return false;
    };
    if (m_form == Form::List) {
        m_code = GetSelectedManageCode();
        return !m_code.empty();
    }
    const std::u16string code = GetText(CODE, m_traits.cchCode);
    constexpr SIZE_T SHORT_CODE = 4, LONG_CODE = 7;
    const bool bGoodLength = m_traits.bAnyCodeLength ? !code.empty() : code.size() == LONG_CODE || code.size() == SHORT_CODE;
    if (!IsDigitsOnly(code)) SetText(CODE, u"");   // nobody finds the wrong one behind the asterisks
    if (!IsDigitsOnly(code) || !bGoodLength) return refuse(m_traits.wBadCode);
    const bool bKnown = m_codes.FindCode(code) != nullptr;
    if (m_bCheckCode && !bKnown) return refuse(TEXT_UNKNOWN_ACCOUNT);
    if (m_pSetup && m_pSetup->JobFlags.bCodeByUserName && !m_bCheckCode && bKnown) return refuse(TEXT_ACCOUNT_IS_TAKEN);
    if (!AcceptEmail()) return false;
    m_code = code;
    return true;
}

bool PrintOptionDlg::AcceptEmail() {
    if (!m_bEmailToo) return true;
    m_address = GetText(ADDRESS, IsLongEmailModel(m_pModel) ? LONG_ADDRESS : SHORT_ADDRESS);
    const WORD wComplaint = FindAddressFault(m_address);
    if (wComplaint) Complain(wComplaint, TEXT_CAPTION, ADDRESS, ARABIC_HEBREW_FARSI);
    return !wComplaint;
}

// ---- what stays ---------------------------------------------------------------------------------------------------------------------

void PrintOptionDlg::OnDestroy() {
    if (!m_pSetup) return;
    if (!m_bAccepted) {   // nobody else's login goes with whatever happens to the job
        if (m_form == Form::Login) UseJobLogin(m_printer, u"", u"");
        if (m_form != Form::Login && m_pSetup->JobFlags.bCodeByUserName) UseAccountCode(m_printer, u"", GetCodePage());
        return;
    }
    if (m_form == Form::Login) {
        KeepLogin();
        if (m_pSetup->bLoginList && !m_pSetup->bAskLogin) RegisterLogin();
    } else {
        KeepCode();
        if (m_form == Form::Code && m_pSetup->JobFlags.bCodeByUserName) RegisterCode();
    }
    if (m_bEmailToo) KeepEmailAddress(m_printer, m_address);
}

// For programs that ask for the user's last login.
void PrintOptionDlg::KeepLogin() {
    UseJobLogin(m_printer, m_id, m_password.Get());
    if (m_pModel && m_pModel->UserLoginDomains && !m_traits.bKeepsDomainLogins) return;
    const LOGIN_FIELDS fields = GetLoginFields(m_pModel);
    if (!fields.ID.cbText) return;
    m_printer.SetUserReg(OWN_LOGIN_ID, fields.ID.In(m_pSetup), REG_BINARY, fields.ID.cbText);
    std::vector<BYTE> scrambled(fields.Password.cbText);
    if (CPasswordScrambler().ScramblePassword(scrambled, fields.Password.In(m_pSetup)) > 0)
        m_printer.SetUserReg(OWN_PASSWORD, scrambled.data(), REG_BINARY, fields.Password.cbText);
}

// Into the list as it is by now: others may have joined it while the dialog was open. One that can't be read is left alone; the job
// then goes on with its login, unrecorded.
void PrintOptionDlg::RegisterLogin() {
    const std::u16string user = GetPrintingUser();
    const SIZE_T cMost = IsDigitModel(m_pModel) ? m_traits.cNumberLogins : m_traits.cTextLogins;
    if (user.empty() || m_password.Get().empty()) return;
    ChangeStoredList<CUserIDList>(m_printer, [&](CUserIDList& logins) {
        return logins.GetEntries().size() < cMost && !logins.FindLoginID(m_id) && logins.Set(m_id, m_password.Get(), user);
    });
}

void PrintOptionDlg::KeepCode() {
    constexpr DWORD CLIENT_CODE_SIZE = 16;
    char szCode[CLIENT_CODE_SIZE] = {};
    UseAccountCode(m_printer, m_code, GetCodePage());
    std::memcpy(szCode, m_pSetup->szAccountCode, sizeof m_pSetup->szAccountCode);
    m_printer.SetUserReg(OWN_CODE, szCode, REG_BINARY, CLIENT_CODE_SIZE);
}

void PrintOptionDlg::RegisterCode() {
    const std::u16string user = GetPrintingUser();
    if (m_code.empty() || user.empty()) return;
    ChangeStoredList<CManageList>(m_printer, [&](CManageList& codes) {
        const bool bRoom = codes.GetEntries().size() < CManageList::GetMostEntries(m_printer);
        return bRoom && !codes.FindCode(m_code) && codes.Add(m_code, u"", user);
    });
}
