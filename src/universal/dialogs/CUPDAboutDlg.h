// Who made the driver, and which version it is: texts on a picture.
#pragma once
#include "universal/dialogs/UniversalDlg.h"

class CUPDAboutDlg : public UniversalDlg {
public:
    CUPDAboutDlg(CPrinterData& printer, HMODULE hResource) : UniversalDlg(printer, hResource, UniversalHelp::About) {}

    void ShowOver(HWND hwndOwner);

private:
    WORD GetTemplateID() const override { return IDD_ABOUT; }
    const char* GetHelpTopic(int) const override { return FindHelpTopic(UniversalHelp::About, 0); }   // of its one button, too
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
    bool OnPaint() override;

    WORD ChoosePicture() const;
    bool IsPreRelease() const;
    std::string GetVersionSetting(const char* szName) const;   // of the driver's settings file
    bool IsSettingOfThisModule() const;

    void DrawTexts(HDC hdc, SIZE size) const;
    void DrawVersion(HDC hdc, SIZE size) const;
    void DrawEdition(HDC hdc, SIZE size) const;
    void DrawNotices(HDC hdc, SIZE size) const;

    HWND m_hwndOwner = nullptr;
    Bitmap m_hPicture;
};
