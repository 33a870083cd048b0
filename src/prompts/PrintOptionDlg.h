// Asks who prints, or on whose account: a login, an account code, or a choice from the codes that the printer knows. What is asked
// is settled before the dialog opens; only that is checked and kept.
#pragma once
#include <optional>
#include "dialogs/BaseDlg.h"
#include "lists/CManageList.h"
#include "lists/CUserIDList.h"
#include "lists/JobLogin.h"

class PrintOptionDlg : public BaseDlg {
public:
    enum class Ask { Login, AccountCode };
    PrintOptionDlg(CApiPrinterData& printerData, Ask ask, bool bEmailToo);

    static bool HasEmailField(const PRINTER_SETUP& setup, Ask ask);   // for the address of a message about the job
    INT_PTR Run(HWND hwndOwner, HMODULE hResource);                   // IDOK without a dialog when the printer has a login for such jobs

private:
    struct Traits;   // what two generations of models have differently
    static const Traits FIRST, SECOND;
    enum class Form { Login, Code, List };

    // ---- the base's questions ----
    WORD GetTemplateID() const override;
    const char* GetHelpTopic(int nControl) const override;
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
    void OnNotify(NMHDR& notification) override;
    void OnDestroy() override;

    // ---- opening ----
    void LoadLists(Ask ask);
    bool TakeMonochromeLogin();
    void SetControlTexts();
    WORD GetAccountText() const;
    void OpenLoginForm();
    void OpenCodeForm();
    void OpenListForm();
    void FillList();
    void CloseGaps(std::initializer_list<int> rows, int nUp);
    void ShrinkDialog();
    void WidenForLanguage();

    // ---- typing and OK ----
    void CheckTyping(int nControl);
    std::u16string GetSelectedManageCode() const;
    struct Complaint {
        WORD wText, wCaption;
        int nControl;   // where the user goes on
        std::initializer_list<Language> rightToLeft = ARABIC_HEBREW;
    };
    std::optional<Complaint> CheckID(const std::u16string& id) const;
    std::optional<Complaint> CheckFit(const std::u16string& id, const SecretString& password) const;   // into the job's fields
    std::optional<Complaint> CheckList(const std::u16string& id, const SecretString& password) const;
    bool AcceptLogin();
    bool AcceptCode();
    bool AcceptEmail();

    // ---- what an accepted answer leaves ----
    void KeepLogin();
    void RegisterLogin();
    void KeepCode();
    void RegisterCode();

    CPrinterData& m_printer;
    const Traits& m_traits;
    const bool m_bEmailToo;   // the address is asked for as well
    Form m_form;
    CManageList m_codes;
    CUserIDList m_logins;
    bool m_bCheckCode = false;   // it must be one of the printer's

    bool m_bAccepted = false;
    std::u16string m_id, m_code, m_address;
    SecretString m_password;
};
