/*
 * Asks for the code with which a stored job is fetched and adds it to the printer data's list of
 * private prints or of stored jobs. The model decides, once in the constructor, between a name of
 * 4 to 32 letters and digits and a number of exactly four digits; each has its own field, and the
 * other one is hidden and disabled. OnCommand and AcceptCode keep the text in m_code, and
 * OnDestroy stores it only after an accepted OK.
 */
#include "prompts/JobCodeDlg.h"
#include <algorithm>
#include "common/TypedText.h"
#include "dialogs/CommonTexts.h"
#include "lists/JobLists.h"
#include "modeldata/ModelTests.h"

namespace {

enum Control { LABEL = 1014, DIGITS = 1017, NAME = 1030 };
enum Text : WORD {
    TEXT_CODE = 468,
    TEXT_COMPLAINT_CAPTION = 478,
    TEXT_BAD_DIGITS = 1100,
    TEXT_PASSWORD = 3405,
    TEXT_JOB_STORAGE = 4691,
    TEXT_PRIVATE_PRINT = 7032,
    TEXT_BAD_NAME = 9094
};
constexpr SIZE_T DIGIT_COUNT = 4, SHORTEST_NAME = 4, LONGEST_NAME = 32;
constexpr BYTE FROM_PROMPT = 1;

bool IsNameCharacter(WCHAR ch) { return (ch >= u'0' && ch <= u'9') || (ch >= u'A' && ch <= u'Z') || (ch >= u'a' && ch <= u'z'); }

}   // namespace

JobCodeDlg::JobCodeDlg(CApiPrinterData& printerData, JobStorageMode eMode)
    : BaseDlg(printerData), m_eMode(eMode), m_bNames(m_pModel && m_pModel->Flags7.Job_Storage_AlphaNumeric) {}

WORD JobCodeDlg::GetTemplateID() const {
    static constexpr Templates TEMPLATES{171, 169, 169, 169, 169, 170, 169};
    return ChooseByLanguage(TEMPLATES);
}

int JobCodeDlg::GetField() const { return m_bNames ? NAME : DIGITS; }

void JobCodeDlg::OnInitDialog() {
    SetDialogTexts({{IDOK, TEXT_OK}, {IDCANCEL, TEXT_CANCEL}, {LABEL, m_bNames ? TEXT_PASSWORD : TEXT_CODE}});
    SetCaption(IsPrivate() ? TEXT_PRIVATE_PRINT : TEXT_JOB_STORAGE);
    LimitText(NAME, LONGEST_NAME);
    LimitText(DIGITS, DIGIT_COUNT);
    Show({DIGITS}, !m_bNames);
    EnableControl(DIGITS, !m_bNames);
    Show({NAME}, m_bNames);
    EnableControl(NAME, m_bNames);
    AdjustLayout();
    ShowDialog(GetField());
}

// Widens the label at the expense of the field. With 25, 25, 25 the field starts 25 further right
// and is 25 narrower, so its right edge stays where it was.
void JobCodeDlg::AdjustLayout() {
    const auto makeRoom = [this](int nLabelWider, int nFieldRight, int nFieldNarrower) {
        ResizeControl(LABEL, nLabelWider);
        Move({GetField()}, nFieldRight, 0);
        ResizeControl(GetField(), -nFieldNarrower);
    };
    // Must come before the test for LANG_PORTUGUESE below, which covers Brazil too and would give
    // it the other layout.
    if (GetLanguage() == PORTUGUESE_BRAZIL) return makeRoom(25, 25, 25);
    if (IsLanguageAmong({LANG_GREEK, LANG_ITALIAN})) return makeRoom(30, 30, 30);
    if (!IsLanguageAmong({LANG_SPANISH, LANG_PORTUGUESE})) return;
    Move({LABEL}, -15, 0);
    ResizeControl(LABEL, 0, 10);
    makeRoom(25, 20, 18);
}

void JobCodeDlg::OnCommand(int nControl, UINT uNotification) {
    if (nControl == IDCANCEL) return End(IDCANCEL);
    if (nControl == NAME && uNotification == EN_CHANGE) {
        SecretString name(GetText(NAME, LONGEST_NAME));
        // m_code still holds the last text that passed, and RejectTyping needs it: the new text
        // may replace it only after this check.
        if (!std::ranges::all_of(name.Get(), IsNameCharacter)) return RejectTyping(NAME, m_code.Get());
        m_code = std::move(name);
    }
    if (nControl != IDOK || !AcceptCode()) return;
    m_bAccepted = true;
    End(IDOK);
}

bool JobCodeDlg::AcceptCode() {
    m_code = SecretString(GetText(GetField(), m_bNames ? LONGEST_NAME : DIGIT_COUNT));
    const SIZE_T cch = m_code.Get().size();
    // Only a private print on such a model may go without a code; OnDestroy then adds an empty
    // one.
    if (cch == 0 && IsPrivate() && IsEmptyCodeModel(m_pModel)) return true;
    // The characters of a name aren't tested again, because OnCommand has turned away others at
    // each change.
    const bool bGood = m_bNames ? cch >= SHORTEST_NAME : cch == DIGIT_COUNT && IsDigitsOnly(m_code.Get());
    if (!bGood) Complain(m_bNames ? TEXT_BAD_NAME : TEXT_BAD_DIGITS, TEXT_COMPLAINT_CAPTION, GetField());
    return bGood;
}

void JobCodeDlg::OnDestroy() {
    if (!m_bAccepted) return;
    SecretText<char, LONGEST_NAME + 1> code;
    // Only letters and digits get this far, so one byte holds each of them.
    std::ranges::transform(m_code.Get(), static_cast<char*>(code), [](WCHAR ch) { return static_cast<char>(ch); });
    const auto add = [&](auto& jobs) {
        const char* const szCode = code;
        return m_bNames ? jobs.AddSecond(szCode, FROM_PROMPT) : jobs.Add(szCode, FROM_PROMPT);
    };
    IsPrivate() ? RememberForJobs(m_printerData, PRIVATE_PRINTS, add) : RememberForJobs(m_printerData, STORED_JOBS, add);
}
