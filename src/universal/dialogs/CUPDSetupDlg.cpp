#include "universal/dialogs/CUPDSetupDlg.h"
#include "common/TypedText.h"
#include "dialogs/CommonTexts.h"

namespace {

constexpr int NEW_NAME = 1065, HEADING = 1068, RENAME = 1069, NAME = 1070;
constexpr WORD NAME_LABEL = 8446, INVALID_NAME = 8453, CAPTION = 8454, NOT_ADDED = 8489;
constexpr SIZE_T LONGEST_NAME = 128;

}   // namespace

CUPDSetupDlg::CUPDSetupDlg(CPrinterData& printer, HMODULE hResource, UniversalHelp page, NewPrinter proposed)
    : UniversalDlg(printer, hResource, page), m_proposed(std::move(proposed)) {
    m_proposed.name = GetDefaultPrinterName(printer, m_proposed.model);
}

bool CUPDSetupDlg::AddPrinter(HWND hwndPage) {
    m_hwndPage = hwndPage;
    return Run(hwndPage, m_hResource) == IDOK;
}

WORD CUPDSetupDlg::ChooseTemplate() const {
    constexpr WORD MIRRORED = 1148;
    return IsMirrored() ? MIRRORED : ChooseByVersion({MIRRORED, 834, 837});
}

void CUPDSetupDlg::OnInitDialog() {
    SetTexts({{HEADING, 8417}, {RENAME, 8447}, {IDOK, TEXT_OK}, {IDCANCEL, TEXT_CANCEL}});
    SetCaption(CAPTION);
    const std::u16string label = GetPlainString(NAME_LABEL);
    SetText(NAME, IsMirrored() ? m_proposed.name + u" :" + label : label + u": " + m_proposed.name);
    SendMessageW(GetControl(NAME), WM_SETFONT, reinterpret_cast<WPARAM>(GetControlFont()), TRUE);
    LimitText(NEW_NAME, LONGEST_NAME);
    Enable(NEW_NAME, false);
    Enable(IDOK, !GetNewName().empty());
    AdjustLayout(834);
    CentreOver(GetParent(m_hwndPage));
    SetFocus(GetControl(RENAME));
}

void CUPDSetupDlg::OnCommand(int nControl, UINT) {
    switch (nControl) {
        case RENAME:
            return OnRename();
        case NEW_NAME:
            return Enable(IDOK, !GetNewName().empty());
        case IDOK:
            return OnOK();
        case IDCANCEL:
            return End(IDCANCEL);
    }
}

void CUPDSetupDlg::OnRename() {
    const bool bRename = IsDlgButtonChecked(GetWindow(), RENAME);
    Enable(NEW_NAME, bRename);
    if (bRename) SelectField(NEW_NAME);
    Enable(IDOK, !GetNewName().empty());
}

std::u16string CUPDSetupDlg::GetNewName() const {
    if (!IsDlgButtonChecked(GetWindow(), RENAME)) return m_proposed.name;
    return TrimSpaces(GetText(NEW_NAME, LONGEST_NAME), Spaces::Plain);
}

// The dialog stays after a failure: another name may help.
void CUPDSetupDlg::OnOK() {
    NewPrinter printer = m_proposed;
    printer.name = GetNewName();
    if (printer.name.empty()) return;
    if (!IsPrinterNameValid(printer.name)) return Complain(INVALID_NAME, CAPTION, NEW_NAME);
    const bool bAdded = [&] {
        const WaitCursor wait;
        return !AddPrinterForDevice(m_printer, printer).empty();
    }();
    if (bAdded) return End(IDOK);
    Tell(NOT_ADDED, CAPTION);
}
