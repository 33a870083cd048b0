// The printers that the user keeps at hand, as a tree with folders.
#pragma once
#include "universal/dialogs/UniversalPage.h"
#include "universal/search/FavouritePrinters.h"

class CUPDFavoritesPage : public UniversalPage {
public:
    CUPDFavoritesPage(CPrinterData& printer, HMODULE hResource);

    void AddFavoritePrinter(const NamedDevice& printer);   // from the other pages; under a name that is still free
    void SaveFavoriteTree();                               // after OK and after Cancel
    void Apply() override;

private:
    WORD ChooseTemplate() const override { return ChooseByVersion({1145, 833, 840}); }
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
    bool IsPrinterChosen() const override;
};
