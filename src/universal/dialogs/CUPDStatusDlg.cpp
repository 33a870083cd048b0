/*
 * Shows a blinking message in a dialog that runs on a thread of its own, so that the caller can go
 * on working. Open collects the texts and starts the thread, OnInitDialog puts them into the
 * window and hands that to m_thread, and a timer then does the blinking. TellFailure needs none of
 * this and can be called without the dialog.
 */
#include "universal/dialogs/CUPDStatusDlg.h"
#include "common/SpoolerPorts.h"
#include "universal/UniversalTexts.h"

namespace {

constexpr UINT_PTR BLINKING = 4097;
constexpr UINT SHOWN_FOR = 1000, HIDDEN_FOR = 300;   // milliseconds

}   // namespace

void CUPDStatusDlg::Open() {
    m_caption = m_printer.GetDriverName();
    m_portLabel = GetPlainString(TEXT_PORT);
    m_portName = GetPortName(m_printer.GetPrinterHandle());
    m_status = GetPlainString(TEXT_ASKING);
    m_thread.Open([this] { Run(nullptr, m_hResource); });
}

void CUPDStatusDlg::TellFailure(CVSACT::Outcome outcome) const {
    const bool bKnownDevice = m_printer.GetUniversalVelmoraDevice() && m_printer.GetUniversalSupportedDevice();
    // Another model takes precedence over the rest; the printer is called silent only if both
    // device values are set, otherwise its options are just unknown.
    const WORD wText = outcome == CVSACT::Outcome::OtherModel ? TEXT_OTHER_MODEL
                       : bKnownDevice                         ? TEXT_PRINTER_SILENT
                                                              : TEXT_OPTIONS_UNKNOWN;
    Tell(GetPlainString(wText), m_printer.GetDriverName(), MB_ICONEXCLAMATION | MB_SETFOREGROUND);
}

void CUPDStatusDlg::ShowLine(int nControl, const std::u16string& text) {
    SetText(nControl, text);
    if (!IsRightToLeft()) SetFont(nControl, GetTextFont());
}

void CUPDStatusDlg::OnInitDialog() {
    const HWND hwnd = GetWindow();
    SetWindowTextW(hwnd, m_caption.c_str());
    // Without the system menu the title bar has no close button; IDCANCEL still ends the dialog.
    SetWindowLongPtrW(hwnd, GWL_STYLE, GetWindowLongPtrW(hwnd, GWL_STYLE) & ~LONG_PTR{WS_SYSMENU});
    ShowLine(IDC_ASKED_PORT_LABEL, m_portLabel);
    ShowLine(IDC_ASKED_PORT, m_portName);
    ShowLine(IDC_ASKING, m_status);
    ShowWindow(hwnd, SW_SHOW);
    UpdateWindow(hwnd);
    SetForegroundWindow(hwnd);
    SetTimer(hwnd, BLINKING, SHOWN_FOR, nullptr);
    m_thread.SetWindow(hwnd);
}

void CUPDStatusDlg::OnCommand(int nControl, UINT) {
    if (nControl == IDCANCEL) End(IDCANCEL);
}

INT_PTR CUPDStatusDlg::OnOther(UINT uMessage, WPARAM, LPARAM) {
    if (uMessage != WM_TIMER) return FALSE;
    m_bStatusShown = !m_bStatusShown;
    SetText(IDC_ASKING, m_bStatusShown ? m_status : u"");
    // Setting a timer with the same number replaces it, so the interval alternates: 1000 ms with
    // the text, 300 ms without, a cycle of 1300 ms.
    SetTimer(GetWindow(), BLINKING, m_bStatusShown ? SHOWN_FOR : HIDDEN_FOR, nullptr);
    return FALSE;
}
