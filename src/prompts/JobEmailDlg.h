// Asks where the printer shall write to when the job is done.
#pragma once
#include "dialogs/BaseDlg.h"

class JobEmailDlg : public BaseDlg {
public:
    explicit JobEmailDlg(CApiPrinterData& printerData);

private:
    WORD GetTemplateID() const override;
    const char* GetHelpTopic(int) const override { return "98536.html"; }
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
    void OnDestroy() override;
    void AdjustLayout();

    const bool m_bLongAddress;   // the model takes long ones
    std::u16string m_address;    // once it was found to be good
};
