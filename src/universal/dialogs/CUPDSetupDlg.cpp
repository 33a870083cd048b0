#include "universal/dialogs/CUPDSetupDlg.h"

CUPDSetupDlg::CUPDSetupDlg(CPrinterData& printer, HMODULE hResource, UniversalHelp page, NewPrinter proposed)
    : UniversalDlg(printer, hResource, page), m_proposed(std::move(proposed)) {}

bool CUPDSetupDlg::AddPrinter(HWND hwndPage) { return Run(hwndPage, m_hResource) == IDOK; }
WORD CUPDSetupDlg::ChooseTemplate() const { return ChooseByVersion({1148, 834, 837}); }
void CUPDSetupDlg::OnInitDialog() {}
void CUPDSetupDlg::OnCommand(int nControl, UINT) {
    if (nControl == IDOK || nControl == IDCANCEL) End(nControl);
}
