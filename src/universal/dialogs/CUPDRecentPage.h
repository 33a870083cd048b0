// The device that the printer prints to, and those that it was set to before, the latest first.
#pragma once
#include "universal/dialogs/CUPDFavoritesPage.h"
#include "universal/search/DeviceList.h"
#include "universal/setup/DeviceContact.h"

class CUPDRecentPage : public UniversalPage {
public:
    CUPDRecentPage(CPrinterData& printer, HMODULE hResource, CUPDFavoritesPage& favourites, DeviceContact& contact);

    bool HasRecentPrinters() const { return !m_recent.Get().empty(); }
    void Apply() override;

private:
    WORD GetTemplateID() const override { return ChooseByVersion({IDD_RECENT_RIGHT_TO_LEFT, IDD_RECENT, IDD_RECENT_OLDER}); }
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
    bool IsPrinterChosen() const override { return HasRecentPrinters(); }

    void OnSave();
    void OnAddFavorite();
    void OnClearAll();
    void OnUpdate();

    void BeginWithOwnDevice();   // however the printer was set to it: OK leaves it there
    std::u16string FindLastKnownName(const std::u16string& port) const;
    void RefreshDevices();
    void OnSelChange();
    const NetworkDevice* FindSelected() const;
    const NetworkDevice* FindSelectedWithModel();   // new printers and favourites are called after it

    struct State {
        bool bSilent = false;
        std::u16string status = {};   // empty until the device was asked
    };

    CUPDFavoritesPage& m_favourites;
    DeviceContact& m_contact;
    DeviceList m_recent;
    std::vector<State> m_states;   // of these
    ImageList m_hPictures;
};
