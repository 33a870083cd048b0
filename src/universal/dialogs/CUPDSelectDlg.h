// Lets the user choose the device that a universal printer prints to.
#pragma once
#include "universal/dialogs/UniversalDlg.h"

class CUPDSelectDlg : public UniversalDlg {
public:
    CUPDSelectDlg(CPrinterData& printer, HMODULE hResource);

    // The printer is set to the chosen device before it returns. False: the user cancelled, and nothing was changed.
    // A dialog that can't be shown counts as a choice.
    bool Choose();

private:
    WORD ChooseTemplate() const override { return ChooseByVersion({1144, 829, 835}); }
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
};
