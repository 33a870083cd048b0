// Adds a printer for one device, under a name that the user may change.
#pragma once
#include "universal/dialogs/UniversalDlg.h"
#include "universal/setup/NewPrinter.h"

class CUPDSetupDlg : public UniversalDlg {
public:
    // For the page that shows the device. The proposed name is the dialog's matter.
    CUPDSetupDlg(CPrinterData& printer, HMODULE hResource, UniversalHelp page, NewPrinter proposed);

    bool AddPrinter(HWND hwndPage);   // true only when it's there

private:
    bool IsMirrored() const { return IsLanguageAmong(ARABIC_HEBREW_FARSI); }
    WORD GetTemplateID() const override;
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
    void OnRename();
    void OnOK();

    std::u16string GetNewName() const;   // the one to be given now

    NewPrinter m_proposed;
    HWND m_hwndPage = nullptr;
};
