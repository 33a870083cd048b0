// The printers that the user keeps at hand, as a tree with folders.
#pragma once
#include "universal/dialogs/FavouriteDrag.h"
#include "universal/dialogs/FavouriteTree.h"
#include "universal/dialogs/UniversalPage.h"
#include "universal/search/FavouritePrinters.h"

class CUPDFavoritesPage : public UniversalPage {
public:
    CUPDFavoritesPage(CPrinterData& printer, HMODULE hResource);

    void AddFavoritePrinter(const NamedDevice& printer);   // from the other pages; under a name that is still free
    void SaveFavoriteTree();                               // once, after OK or Cancel
    void Apply() override;

private:
    WORD GetTemplateID() const override { return ChooseByVersion({IDD_FAVOURITES_RIGHT_TO_LEFT, IDD_FAVOURITES, IDD_FAVOURITES_OLDER}); }
    void OnInitDialog() override;
    void OnShow() override { SetFocus(m_tree.GetWindow()); }
    void OnCommand(int nControl, UINT uNotification) override;
    void OnNotify(NMHDR& notification) override;
    INT_PTR OnOther(UINT uMessage, WPARAM wParam, LPARAM lParam) override;
    void OnDestroy() override { m_pDrag.reset(); }
    bool IsPrinterChosen() const override { return m_tree.FindDevice(m_tree.GetSelected()); }

    void OnSelected();
    void OnKey(WORD wKey);
    void DeleteSelected() { m_tree.Delete(m_tree.GetSelected()); }
    void MakeFolder();

    // ---- typing a label ----
    void EditLabel(HTREEITEM hItem);
    void OnEditBegins();
    void OnEditEnds(const TVITEMW& typed);
    void TakeLabel(HTREEITEM hItem, const std::u16string& typed);
    void LeaveLabel();   // by the Tab key

    // ---- dragging a printer ----
    void StartDrag(HTREEITEM hItem);
    void Drop();

    Font m_hTreeFont;
    ImageList m_hImages;
    FavouritePrinters m_favourites;   // as they are stored
    FavouriteTree m_tree;
    std::unique_ptr<KeyAction> m_pTabKey;   // of the label that was typed last
    std::unique_ptr<FavouriteDrag> m_pDrag;
};
