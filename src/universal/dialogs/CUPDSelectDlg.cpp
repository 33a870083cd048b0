#include "universal/dialogs/CUPDSelectDlg.h"

CUPDSelectDlg::CUPDSelectDlg(CPrinterData& printer, HMODULE hResource) : UniversalDlg(printer, hResource, UniversalHelp::RecentPrinters) {}

bool CUPDSelectDlg::Choose() { return Run(nullptr, m_hResource) != IDCANCEL; }
void CUPDSelectDlg::OnInitDialog() {}
void CUPDSelectDlg::OnCommand(int nControl, UINT) {
    if (nControl == IDOK || nControl == IDCANCEL) End(nControl);
}
