// Asks for the name under which the printer shall run the job.
#pragma once
#include "dialogs/BaseDlg.h"

class UserNameDlg : public BaseDlg {
public:
    UserNameDlg(CApiPrinterData& printerData, std::u16string& name);   // which stays as it is without an answer

private:
    WORD GetTemplateID() const override;
    const char* GetHelpTopic(int) const override { return "88847.html"; }
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
    bool CheckName(const std::u16string& name);   // complains about a name that the printer doesn't take

    const bool m_bDigits;   // the model's logins are numbers
    const SIZE_T m_cchMost;
    std::u16string& m_name;
};
