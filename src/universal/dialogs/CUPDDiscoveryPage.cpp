#include "universal/dialogs/CUPDDiscoveryPage.h"

CUPDDiscoveryPage::CUPDDiscoveryPage(CPrinterData& printer, HMODULE hResource, CUPDFavoritesPage& favourites)
    : UniversalPage(printer, hResource, UniversalHelp::Search), m_favourites(favourites) {}

void CUPDDiscoveryPage::Stop() {}
bool CUPDDiscoveryPage::Check() { return true; }
void CUPDDiscoveryPage::Apply() {}
void CUPDDiscoveryPage::OnInitDialog() {}
void CUPDDiscoveryPage::OnCommand(int, UINT) {}
bool CUPDDiscoveryPage::IsPrinterChosen() const { return false; }
