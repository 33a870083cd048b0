// Finds printers in the network, or one by its address.
#pragma once
#include "universal/dialogs/CUPDFavoritesPage.h"
#include "universal/dialogs/DeviceTable.h"
#include "universal/dialogs/FieldPrompt.h"
#include "universal/search/DeviceInquiry.h"
#include "universal/search/DeviceSearch.h"

class CUPDDiscoveryPage : public UniversalPage {
public:
    CUPDDiscoveryPage(CPrinterData& printer, HMODULE hResource, CUPDFavoritesPage& favourites);

    void ShowAllModels(bool bAll) { m_bAllModels = bAll; }   // also those that the driver doesn't know; before the page is shown
    void Stop() override;
    bool Check() override;
    void Apply() override;

private:
    WORD GetTemplateID() const override { return ChooseByVersion({IDD_SEARCH_RIGHT_TO_LEFT, IDD_SEARCH, IDD_SEARCH_OLDER}); }
    void OnInitDialog() override;
    void OnShow() override;
    void OnCommand(int nControl, UINT uNotification) override;
    void OnNotify(NMHDR& notification) override;
    INT_PTR OnOther(UINT uMessage, WPARAM wParam, LPARAM lParam) override;
    void OnDestroy() override { Stop(); }
    bool IsPrinterChosen() const override { return m_bChosen; }

    // ---- the two ways to a printer ----
    enum class Way { Search, Address };
    void Take(Way way);
    void OnAddressTyped();
    void SetChosen(bool bChosen);
    void EnableButtons(bool bEnable);   // for the device that is shown

    // ---- the search ----
    void Refresh();
    void ToggleUseHostName();
    void ShowProgress(bool bRunning);
    void OnDiscoveryResult(const FoundDevice& found);
    void OnSelected();

    // ---- an address ----
    std::u16string GetTypedAddress() const;   // empty while the field still says what belongs there
    void CheckConnection();
    std::optional<std::u16string> AskDescription(const std::u16string& address) const;   // nothing: nobody is there; empty: without SNMP
    void Reject(WORD wText);
    bool TakeTypedAddress();   // false: the user was told what is wrong with it

    // ---- the device that is shown ----
    void ShowDeviceDetails(const NetworkDevice& device);   // its details as soon as it has told them
    void TakeDetails(std::chrono::milliseconds longestWait);
    void AwaitDetails();
    void ForgetDevice();
    void SaveDevice();
    void AddToFavorites();
    void KeepDevice();

    UINT GetDeviceCodePage() const;
    std::u16string Widen(const std::string& text) const { return WidenDeviceText(text, GetDeviceCodePage()); }

    CUPDFavoritesPage& m_favourites;
    bool m_bAllModels = false;
    Way m_way = Way::Search;
    bool m_bSearched = false, m_bHostNames = false, m_bChosen = false, m_bMayAddPrinters = false;
    FieldPrompt m_prompt;   // in the address field
    DeviceTable m_table;
    NetworkDevice m_device;
    DeviceSearch m_search;
    DeviceInquiry m_inquiry;
};
