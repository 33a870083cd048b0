#include "prompts/UserNameDlg.h"
#include "api/ModelIds.h"
#include "common/TypedText.h"
#include "dialogs/CommonTexts.h"
#include "lists/LoginIDFormat.h"

namespace {

// The prompt borrows the dialog of the login and keeps its first field.
enum Control {
    EXPLANATION = 1000,
    CODE_LABEL = 1001,
    CODE_CHOICE = 1002,
    CODE = 1003,
    LOGIN_HEADING = 1005,
    NAME_LABEL = 1006,
    PASSWORD_LABEL = 1007,
    NAME = 1008,
    PASSWORD = 1009,
    CODE_HEADING = 1025,
    ADDRESS_LABEL = 1032,
    ADDRESS = 1033
};

enum Text : WORD {
    TEXT_EXPLANATION = 958,
    TEXT_CAPTION = 959,
    TEXT_JAPANESE_NAME = 3400,
    TEXT_ID_CAPTION = 3402,
    TEXT_LOGIN = 3412,
    TEXT_BAD_ID = 3419,
    TEXT_LOGIN_CAPTION = 3432,
    TEXT_NAME = 3442,
    TEXT_BAD_NAME = 3447,
    TEXT_MALFORMED = 3452
};
constexpr SIZE_T LONGEST_NUMBER = 16, LONGEST_NAME = 64;

}   // namespace

UserNameDlg::UserNameDlg(CApiPrinterData& printerData, std::u16string& name)
    : BaseDlg(printerData),
      m_bDigits(!m_pModel || m_pModel->ExtUserLogin == LOGIN_DIGITS),
      m_cchMost(m_pModel && m_pModel->UserLoginDomains ? m_pModel->UserLoginDomains
                : m_bDigits                            ? LONGEST_NUMBER
                                                       : LONGEST_NAME),
      m_name(name) {}

WORD UserNameDlg::GetTemplateID() const {
    static constexpr Templates TEMPLATES{105, 106, 107, 108, 109, 153, 110};
    return ChooseByLanguage(TEMPLATES);
}

void UserNameDlg::OnInitDialog() {
    SetDialogTexts({{IDOK, TEXT_OK},
                    {IDCANCEL, TEXT_CANCEL},
                    {EXPLANATION, TEXT_EXPLANATION},
                    {LOGIN_HEADING, TEXT_LOGIN},
                    {NAME_LABEL, GetPrimaryLanguage() == LANG_JAPANESE ? TEXT_JAPANESE_NAME : TEXT_NAME}});
    SetCaption(TEXT_CAPTION);
    LimitText(NAME, m_cchMost);
    Hide({CODE_LABEL, CODE_CHOICE, CODE, CODE_HEADING, PASSWORD_LABEL, PASSWORD, ADDRESS_LABEL, ADDRESS});
    const int nUp = GetDistance(NAME, CODE_CHOICE);
    Move({NAME_LABEL, NAME, PASSWORD_LABEL, PASSWORD, IDOK, IDCANCEL}, 0, nUp);
    const int nButtonsUp = GetDistance(IDOK, PASSWORD);
    Move({IDOK, IDCANCEL}, 0, nButtonsUp);
    ResizeWindow(0, nUp + nButtonsUp);
    ShowDialog(NAME);
}

bool UserNameDlg::CheckName(const std::u16string& name) {
    const SIZE_T cchModel = m_pModel ? m_pModel->UserLoginDomains : 0;
    if (!cchModel && m_bDigits && (name.empty() || name.size() > LONGEST_NUMBER)) {
        Complain(TEXT_BAD_ID, TEXT_ID_CAPTION, NAME, {});
        return false;
    }
    const LoginIDCheck check = CheckUserName(name, cchModel, m_bDigits ? LONGEST_NUMBER : LONGEST_NAME);
    if (check == LOGIN_ID_GOOD) return true;
    const WORD wLength = check == LOGIN_ID_LONG_LOCAL_PART && m_bDigits ? TEXT_BAD_ID : TEXT_BAD_NAME;
    Complain(check == LOGIN_ID_MALFORMED ? WORD{TEXT_MALFORMED} : wLength, TEXT_LOGIN_CAPTION, NAME);
    return false;
}

void UserNameDlg::OnCommand(int nControl, UINT) {
    if (nControl == IDCANCEL) return End(IDCANCEL);
    if (nControl != IDOK) return;
    const std::u16string name = TrimSpaces(GetText(NAME, m_cchMost), Spaces::Ideographic);
    if (!CheckName(name)) return;
    m_name = name;
    End(IDOK);
}
