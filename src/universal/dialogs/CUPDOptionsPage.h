// When the user is asked for the printer, and which printers a search finds.
#pragma once
#include "universal/dialogs/UniversalPage.h"

class CUPDOptionsPage : public UniversalPage {
public:
    CUPDOptionsPage(CPrinterData& printer, HMODULE hResource);

    DWORD GetSearchOption() const { return m_dwSearchOption; }   // 0: only the printers that the driver knows

private:
    WORD ChooseTemplate() const override { return ChooseByVersion({1146, 832, 839}); }
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
    bool IsPrinterChosen() const override { return false; }   // the page stores its options by itself

    DWORD m_dwSearchOption = 0;
};
