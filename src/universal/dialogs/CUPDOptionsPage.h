// When the user is asked for the printer, and which printers a search finds.
#pragma once
#include "universal/dialogs/UniversalPage.h"

class CUPDOptionsPage : public UniversalPage {
public:
    CUPDOptionsPage(CPrinterData& printer, HMODULE hResource);

    DWORD GetSearchOption() const { return m_dwSearch; }   // 0: only the printers that the driver knows

private:
    WORD GetTemplateID() const override { return ChooseByVersion({IDD_OPTIONS_RIGHT_TO_LEFT, IDD_OPTIONS, IDD_OPTIONS_OLDER}); }
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
    bool IsPrinterChosen() const override { return false; }   // the page stores its options by itself

    void Choose(DWORD& dwOption, DWORD dwChoice);
    void Store();
    void OpenNetworkSettings();

    DWORD m_dwSearch = 0, m_dwPrompt = 0;   // as the page shows them
};
