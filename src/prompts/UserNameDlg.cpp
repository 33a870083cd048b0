#include "prompts/UserNameDlg.h"
#include "api/ModelIds.h"
#include "common/TypedText.h"
#include "dialogs/CommonTexts.h"
#include "lists/JobLists.h"

namespace {

// The prompt borrows the dialog of the login and keeps its first field.
enum Control {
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

constexpr BYTE JAPANESE = 17;
constexpr SIZE_T LONGEST_NUMBER = 16, LONGEST_NAME = 64;

enum class NameCheck { Good, BadLength, LongLocalPart, Malformed };

// Names may be addresses: then the part before the "@" has a length of its own.
NameCheck CheckUserName(std::u16string_view name, SIZE_T cchMost, bool bDigits) {
    if (name.empty()) return NameCheck::BadLength;
    if (!cchMost) return NameCheck::Good;
    if (name.size() > cchMost) return NameCheck::BadLength;
    const SIZE_T nAt = name.find(u'@');
    const std::u16string_view local = name.substr(0, nAt);
    const bool bOneInner = nAt == name.npos || (nAt > 0 && nAt + 1 < name.size() && name.find(u'@', nAt + 1) == name.npos);
    if (!bOneInner || (nAt != name.npos && local.ends_with(u'.'))) return NameCheck::Malformed;
    return local.size() > (bDigits ? LONGEST_NUMBER : LONGEST_NAME) ? NameCheck::LongLocalPart : NameCheck::Good;
}

}   // namespace

UserNameDlg::UserNameDlg(CApiPrinterData& printerData)
    : BaseDlg(printerData),
      m_bDigits(!m_pModel || m_pModel->ExtUserLogin == LOGIN_DIGITS),
      m_cchMost(m_pModel && m_pModel->UserLoginDomains ? m_pModel->UserLoginDomains
                : m_bDigits                            ? LONGEST_NUMBER
                                                       : LONGEST_NAME) {}

WORD UserNameDlg::ChooseTemplate() const {
    static constexpr Templates TEMPLATES{105, 106, 107, 108, 109, 153, 110};
    return ChooseByLanguage(TEMPLATES);
}

void UserNameDlg::OnInitDialog() {
    constexpr WORD NAME_TEXT = 3442, JAPANESE_NAME_TEXT = 3400;
    SetTexts({{IDOK, TEXT_OK},
              {IDCANCEL, TEXT_CANCEL},
              {1000, 958},
              {LOGIN_HEADING, 3412},
              {NAME_LABEL, GetPrimaryLanguage() == JAPANESE ? JAPANESE_NAME_TEXT : NAME_TEXT}});
    SetCaption(959);
    LimitText(NAME, m_cchMost);
    Hide({CODE_LABEL, CODE_CHOICE, CODE, CODE_HEADING, PASSWORD_LABEL, PASSWORD, ADDRESS_LABEL, ADDRESS});
    const int nUp = GetDistance(NAME, CODE_CHOICE);
    Move({NAME_LABEL, NAME, PASSWORD_LABEL, PASSWORD, IDOK, IDCANCEL}, 0, nUp);
    const int nButtonsUp = GetDistance(IDOK, PASSWORD);
    Move({IDOK, IDCANCEL}, 0, nButtonsUp);
    GrowDialog(0, nUp + nButtonsUp);
    ShowDialog(NAME);
}

bool UserNameDlg::CheckName(const std::u16string& name) {
    constexpr WORD BAD_NUMBER = 3419, BAD_NAME = 3447, MALFORMED = 3452, CAPTION_ID = 3402, CAPTION_LOGIN = 3432;
    const SIZE_T cchModel = m_pModel ? m_pModel->UserLoginDomains : 0;
    if (!cchModel && m_bDigits && (name.empty() || name.size() > LONGEST_NUMBER)) {
        Complain(BAD_NUMBER, CAPTION_ID, NAME, {});
        return false;
    }
    const NameCheck check = CheckUserName(name, cchModel, m_bDigits);
    if (check == NameCheck::Good) return true;
    const WORD wLength = check == NameCheck::LongLocalPart && m_bDigits ? BAD_NUMBER : BAD_NAME;
    Complain(check == NameCheck::Malformed ? MALFORMED : wLength, CAPTION_LOGIN, NAME);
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

void UserNameDlg::OnDestroy() {
    if (m_name.empty()) return;
    RememberForJobs(m_printerData, JOB_LOGINS, [&](CCursorList<UserLoginNode>& logins) {
        const WCHAR* const szName = m_name.c_str();
        return logins.Add(szName, u"");
    });
}
