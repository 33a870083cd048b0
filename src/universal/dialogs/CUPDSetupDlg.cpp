/*
 * Asks for a printer's name and adds the printer. GetNewName alone decides which name counts, the
 * proposed one or the typed one, and OK is enabled only while that isn't empty. AddPrinter keeps
 * the page's window before it runs the dialog, because OnInitDialog centres over that window's
 * parent.
 */
#include "universal/dialogs/CUPDSetupDlg.h"
#include "common/TypedText.h"
#include "dialogs/CommonTexts.h"
#include "universal/UniversalTexts.h"

namespace {

constexpr SIZE_T LONGEST_NAME = 128;

}   // namespace

CUPDSetupDlg::CUPDSetupDlg(CPrinterData& printer, HMODULE hResource, UniversalHelp page, NewPrinter proposed)
    : UniversalDlg(printer, hResource, page), m_proposed(std::move(proposed)) {
    // Reads the model from the member, as the parameter has already been moved from.
    m_proposed.name = GetDefaultPrinterName(printer, m_proposed.model);
}

bool CUPDSetupDlg::AddPrinter(HWND hwndPage) {
    m_hwndPage = hwndPage;
    return Run(hwndPage, m_hResource) == IDOK;
}

// Arabic, Hebrew and Farsi get the right-to-left template whatever ChooseByVersion would pick.
WORD CUPDSetupDlg::GetTemplateID() const {
    return IsMirrored() ? IDD_SETUP_RIGHT_TO_LEFT : ChooseByVersion({IDD_SETUP_RIGHT_TO_LEFT, IDD_SETUP, IDD_SETUP_OLDER});
}

void CUPDSetupDlg::OnInitDialog() {
    SetDialogTexts({{IDC_SETUP_HEADING, TEXT_SETUP_HEADING}, {IDC_RENAME, TEXT_RENAME}, {IDOK, TEXT_OK}, {IDCANCEL, TEXT_CANCEL}});
    SetCaption(TEXT_SETUP_CAPTION);
    const std::u16string label = GetPlainString(TEXT_PRINTER_NAME);
    // With the label "Name" and the printer "Office" this gives "Name: Office", or "Office :Name"
    // when mirrored.
    SetText(IDC_PROPOSED_NAME, IsMirrored() ? m_proposed.name + u" :" + label : label + u": " + m_proposed.name);
    SetFont(IDC_PROPOSED_NAME, GetControlFont());
    LimitText(IDC_NEW_NAME, LONGEST_NAME);
    EnableControl(IDC_NEW_NAME, false);
    EnableControl(IDOK, !GetNewName().empty());
    AdjustLayout(IDD_SETUP);
    CentreOver(GetParent(m_hwndPage));
    SetFocus(GetControl(IDC_RENAME));
}

void CUPDSetupDlg::OnCommand(int nControl, UINT) {
    switch (nControl) {
        case IDC_RENAME:
            return OnRename();
        case IDC_NEW_NAME:
            return EnableControl(IDOK, !GetNewName().empty());
        case IDOK:
            return OnOK();
        case IDCANCEL:
            return End(IDCANCEL);
    }
}

void CUPDSetupDlg::OnRename() {
    const bool bRename = IsDlgButtonChecked(GetWindow(), IDC_RENAME);
    EnableControl(IDC_NEW_NAME, bRename);
    if (bRename) SelectField(IDC_NEW_NAME);
    EnableControl(IDOK, !GetNewName().empty());
}

std::u16string CUPDSetupDlg::GetNewName() const {
    if (!IsDlgButtonChecked(GetWindow(), IDC_RENAME)) return m_proposed.name;
    // A name of nothing but spaces becomes empty here, which keeps OK disabled.
    return TrimSpaces(GetText(IDC_NEW_NAME, LONGEST_NAME), Spaces::Plain);
}

// The dialog stays after a failure: another name may help.
void CUPDSetupDlg::OnOK() {
    // Works on a copy, so that the proposed name is still there if adding fails and the user
    // clears the rename box.
    NewPrinter printer = m_proposed;
    printer.name = GetNewName();
    if (printer.name.empty()) return;
    if (!IsValidPrinterName(printer.name)) return Complain(TEXT_INVALID_PRINTER_NAME, TEXT_SETUP_CAPTION, IDC_NEW_NAME);
    // The lambda confines the wait cursor to the adding, so it is gone before a failure is told.
    // An empty result means that no printer was added.
    const bool bAdded = [&] {
        const WaitCursor wait;
        return !AddPrinterForDevice(m_printer, printer).empty();
    }();
    if (bAdded) return End(IDOK);
    Tell(TEXT_PRINTER_NOT_ADDED, TEXT_SETUP_CAPTION);
}
