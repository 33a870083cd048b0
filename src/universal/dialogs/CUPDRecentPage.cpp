#include "universal/dialogs/CUPDRecentPage.h"

CUPDRecentPage::CUPDRecentPage(CPrinterData& printer, HMODULE hResource, CUPDFavoritesPage& favourites)
    : UniversalPage(printer, hResource, UniversalHelp::RecentPrinters), m_favourites(favourites) {}

bool CUPDRecentPage::HasRecentPrinters() const { return false; }
void CUPDRecentPage::Apply() {}
void CUPDRecentPage::OnInitDialog() {}
void CUPDRecentPage::OnCommand(int, UINT) {}
bool CUPDRecentPage::IsPrinterChosen() const { return false; }
