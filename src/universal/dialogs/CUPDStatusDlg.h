// Tells that a printer is being asked for its options, beside the thread that asks it, and how that ended when it failed.
#pragma once
#include "dialogs/WindowThread.h"
#include "universal/dialogs/UniversalDlg.h"
#include "universal/setup/CVSACT.h"

class CUPDStatusDlg final : public UniversalDlg {
public:
    CUPDStatusDlg(CPrinterData& printer, HMODULE hResource) : UniversalDlg(printer, hResource, UniversalHelp::Options) {}

    void Open();   // returns at once
    void Close() { m_thread.Close(); }
    void TellFailure(CVSACT::Outcome outcome) const;   // without the dialog

private:
    WORD GetTemplateID() const override { return ChooseByVersion({IDD_ASKING_RIGHT_TO_LEFT, IDD_ASKING, IDD_ASKING_OLDER}); }
    const char* GetHelpTopic(int) const override { return nullptr; }
    void OnInitDialog() override;
    void OnCommand(int nControl, UINT uNotification) override;
    bool OnPaint() override { return PaintLogo(); }
    INT_PTR OnOther(UINT uMessage, WPARAM wParam, LPARAM lParam) override;

    void ShowLine(int nControl, const std::u16string& text);

    // Read before the dialog's thread starts: the other one changes the printer's data meanwhile.
    std::u16string m_caption, m_portLabel, m_portName, m_status;

    bool m_bStatusShown = true;   // it blinks
    WindowThread m_thread;        // the last member: it uses the others until it has ended
};
