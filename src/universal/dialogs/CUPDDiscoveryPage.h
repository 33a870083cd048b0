// Finds printers in the network, or one by its address.
#pragma once
#include "universal/dialogs/CUPDFavoritesPage.h"

class CUPDDiscoveryPage : public UniversalPage {
public:
    CUPDDiscoveryPage(CPrinterData& printer, HMODULE hResource, CUPDFavoritesPage& favourites);

    void ShowAllModels(bool bAll) { m_bAllModels = bAll; }   // also those that the driver doesn't know; before the page is shown
    void Stop() override;
    bool Check() override;
    void Apply() override;

private:
    WORD ChooseTemplate() const override { return ChooseByVersion({1149, 830, 836}); }
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
    bool IsPrinterChosen() const override;

    CUPDFavoritesPage& m_favourites;
    bool m_bAllModels = false;
};
