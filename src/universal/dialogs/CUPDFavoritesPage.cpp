#include "universal/dialogs/CUPDFavoritesPage.h"

CUPDFavoritesPage::CUPDFavoritesPage(CPrinterData& printer, HMODULE hResource)
    : UniversalPage(printer, hResource, UniversalHelp::Favourites) {}

void CUPDFavoritesPage::AddFavoritePrinter(const NamedDevice&) {}
void CUPDFavoritesPage::SaveFavoriteTree() {}
void CUPDFavoritesPage::Apply() {}
void CUPDFavoritesPage::OnInitDialog() {}
void CUPDFavoritesPage::OnCommand(int, UINT) {}
bool CUPDFavoritesPage::IsPrinterChosen() const { return false; }
