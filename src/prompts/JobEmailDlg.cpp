/*
 * Shows one field for the address and closes with OK only when FindAddressFault finds nothing
 * wrong. The good address waits in m_address until OnDestroy hands it to KeepEmailAddress. After
 * Cancel m_address is still empty, and the printer setup stays as it was.
 */
#include "prompts/JobEmailDlg.h"
#include "dialogs/CommonTexts.h"
#include "modeldata/ModelTests.h"
#include "prompts/JobEmail.h"

namespace {

enum Control { ADDRESS_LABEL = 1032, ADDRESS = 1033 };
enum Text : WORD { TEXT_CAPTION = 959, TEXT_ADDRESS = 8594 };

}   // namespace

JobEmailDlg::JobEmailDlg(CApiPrinterData& printerData) : BaseDlg(printerData), m_bLongAddress(IsLongEmailModel(m_pModel)) {}

WORD JobEmailDlg::GetTemplateID() const {
    static constexpr Templates TEMPLATES{174, 175, 176, 177, 178, 173, 172};
    return ChooseByLanguage(TEMPLATES);
}

void JobEmailDlg::OnInitDialog() {
    MirrorLayout();
    SetDialogTexts({{IDOK, TEXT_OK}, {IDCANCEL, TEXT_CANCEL}, {ADDRESS_LABEL, TEXT_ADDRESS}});
    SetCaption(TEXT_CAPTION);
    // The same limit as in OnCommand, and the length of the field that KeepEmailAddress fills for
    // this model.
    LimitText(ADDRESS, m_bLongAddress ? LONG_ADDRESS : SHORT_ADDRESS);
    AdjustLayout();
    ShowDialog(ADDRESS);
}

// Some languages need two lines for the label.
void JobEmailDlg::AdjustLayout() {
    constexpr int SECOND_LINE = 15, STEP = 5;
    if (IsLanguageAmong({LANG_CATALAN, LANG_CZECH, LANG_SPANISH, LANG_FINNISH, LANG_RUSSIAN})) {
        ResizeControl(ADDRESS_LABEL, 0, SECOND_LINE);
        Move({ADDRESS_LABEL}, 0, -STEP);
    } else if (GetLanguage() == PORTUGUESE_PORTUGAL) {
        // The label grows by 10 and moves 5 to the left, so its right edge gains 5. The address
        // field gives up just these 5 and keeps its own right edge.
        ResizeControl(ADDRESS_LABEL, 2 * STEP, SECOND_LINE);
        Move({ADDRESS_LABEL}, -STEP, -STEP);
        ResizeControl(ADDRESS, -STEP);
        Move({ADDRESS}, STEP, 0);
    }
}

void JobEmailDlg::OnCommand(int nControl, UINT) {
    if (nControl == IDCANCEL) return End(IDCANCEL);
    if (nControl != IDOK) return;
    const std::u16string address = GetText(ADDRESS, m_bLongAddress ? LONG_ADDRESS : SHORT_ADDRESS);
    // Returns without End, so the user can correct the text; m_address stays empty until an
    // address passes.
    if (const WORD wComplaint = FindAddressFault(address)) return Complain(wComplaint, TEXT_CAPTION, ADDRESS);
    m_address = address;
    End(IDOK);
}

void JobEmailDlg::OnDestroy() {
    if (!m_address.empty()) KeepEmailAddress(m_printerData, m_address);
}
