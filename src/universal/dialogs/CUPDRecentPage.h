// The devices that the printer was set to, the latest first.
#pragma once
#include "universal/dialogs/CUPDFavoritesPage.h"

class CUPDRecentPage : public UniversalPage {
public:
    CUPDRecentPage(CPrinterData& printer, HMODULE hResource, CUPDFavoritesPage& favourites);

    bool HasRecentPrinters() const;
    void Apply() override;

private:
    WORD ChooseTemplate() const override { return ChooseByVersion({1147, 831, 838}); }
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
    bool IsPrinterChosen() const override;

    CUPDFavoritesPage& m_favourites;
};
