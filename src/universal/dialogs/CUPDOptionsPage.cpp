#include "universal/dialogs/CUPDOptionsPage.h"

CUPDOptionsPage::CUPDOptionsPage(CPrinterData& printer, HMODULE hResource) : UniversalPage(printer, hResource, UniversalHelp::Options) {}

void CUPDOptionsPage::OnInitDialog() {}
void CUPDOptionsPage::OnCommand(int, UINT) {}
