// Asks for the code with which a job is fetched at the printer: a private print, or a job that stays on its storage.
#pragma once
#include "api/ModelIds.h"
#include "common/Secrets.h"
#include "dialogs/BaseDlg.h"

class JobCodeDlg : public BaseDlg {
public:
    JobCodeDlg(CApiPrinterData& printerData, JobStorageMode eMode);   // STORAGE_PRIVATE_PRINT or STORAGE_JOB_STORAGE

private:
    WORD GetTemplateID() const override;
    const char* GetHelpTopic(int) const override { return IsPrivate() ? "10682.html" : "10694.html"; }
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
    void OnDestroy() override;

    bool IsPrivate() const { return m_eMode == STORAGE_PRIVATE_PRINT; }
    int GetField() const;
    void AdjustLayout();
    bool AcceptCode();

    const JobStorageMode m_eMode;
    const bool m_bNames;   // letters and digits in place of four digits
    bool m_bAccepted = false;
    SecretString m_code;
};
