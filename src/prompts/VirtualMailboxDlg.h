// Asks which of the printer's virtual mailboxes get a job.
#pragma once
#include "api/StoredRecords.h"
#include "dialogs/BaseDlg.h"

class VirtualMailboxDlg : public BaseDlg {
public:
    explicit VirtualMailboxDlg(CApiPrinterData& printerData);

private:
    WORD GetTemplateID() const override;
    const char* GetHelpTopic(int) const override { return "21845.html"; }
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
    void OnDestroy() override;
    void ShowContextHelp(HWND hwndControl) override;
    void AdjustLayout();

    const std::vector<VMB_ENTRY> m_mailboxes;   // as many as the settings have room for
    bool m_bEnded = false;
};
