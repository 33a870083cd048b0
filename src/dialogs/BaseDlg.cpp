#include "dialogs/BaseDlg.h"
#include <algorithm>
#include "common/AccessKeys.h"
#include "common/HostInfo.h"
#include "common/TextConvert.h"
#include "dialogs/DialogFont.h"
#include "platform/shell.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/PrinterTexts.h"

namespace {

LANGID FindLanguage(CApiPrinterData& printerData, const PRINTER_SETUP* pSetup) {
    return pSetup && pSetup->bLanguageOverride ? static_cast<LANGID>(pSetup->dwLanguageID) : printerData.GetUILanguage();
}

}   // namespace

BaseDlg::BaseDlg(CApiPrinterData& printerData)
    : m_printerData(printerData),
      m_pSetup(printerData.ViewPrinterSetup()),
      m_pModel(printerData.GetModelHeader()),
      m_wLanguage(FindLanguage(printerData, m_pSetup)),
      m_uCodePage(GetLanguageCodePage(m_wLanguage)) {}

INT_PTR BaseDlg::Run(HWND hwndOwner, HMODULE hResource) {
    const INT_PTR nResult =
        DialogBoxParamW(hResource, MakeIntResourceW(GetTemplateID()), hwndOwner, DialogProc, reinterpret_cast<LPARAM>(this));
    m_hwnd = nullptr;
    return nResult;
}

bool BaseDlg::Create(HWND hwndParent, HMODULE hResource) {
    return CreateDialogParamW(hResource, MakeIntResourceW(GetTemplateID()), hwndParent, DialogProc, reinterpret_cast<LPARAM>(this));
}

WORD BaseDlg::ChooseByLanguage(const Templates& templates) const {
    const WORD wOthers = IsWindowsVistaOrLater() && IsSegoeUILanguage(m_wLanguage) ? templates.wSegoe : templates.wOthers;
    switch (GetPrimaryLanguage()) {
        case LANG_ARABIC:
        case LANG_HEBREW:
        case LANG_FARSI:
            return templates.wRightToLeft ? templates.wRightToLeft : wOthers;
        case LANG_JAPANESE:
            return templates.wJapanese;
        case LANG_KOREAN:
            return templates.wKorean;
        case LANG_CHINESE_SIMPLIFIED:
            return templates.wSimplifiedChinese;
        case LANG_CHINESE_TRADITIONAL:
            return templates.wTraditionalChinese;
        default:
            return wOthers;
    }
}

// ---- messages --------------------------------------------------------------------------------------------------------------------

INT_PTR BaseDlg::DialogProc(HWND hwnd, UINT uMessage, WPARAM wParam, LPARAM lParam) {
    if (uMessage == WM_INITDIALOG) {
        SetWindowLongPtrW(hwnd, GWLP_USERDATA, lParam);
        reinterpret_cast<BaseDlg*>(lParam)->m_hwnd = hwnd;
    }
    auto* const pDialog = reinterpret_cast<BaseDlg*>(GetWindowLongPtrW(hwnd, GWLP_USERDATA));
    return pDialog ? pDialog->HandleMessage(uMessage, wParam, lParam) : FALSE;
}

INT_PTR BaseDlg::HandleMessage(UINT uMessage, WPARAM wParam, LPARAM lParam) {
    switch (uMessage) {
        case WM_INITDIALOG:
            OnInitDialog();
            m_bReady = true;
            break;   // the prompt has set the focus itself
        case WM_COMMAND:
            if (m_bReady) OnCommand(LOWORD(wParam), HIWORD(wParam));
            break;
        case WM_NOTIFY:
            OnNotify(*reinterpret_cast<NMHDR*>(lParam));
            break;
        case WM_PAINT:
            return OnPaint();
        case WM_DESTROY:
            OnDestroy();
            break;
        case WM_HELP:
            OpenHelpTopic(GetHelpTopic(reinterpret_cast<const HELPINFO*>(lParam)->iCtrlId));
            return TRUE;
        case WM_CONTEXTMENU:
            ShowContextHelp(reinterpret_cast<HWND>(wParam));
            return TRUE;
        default:
            return OnOther(uMessage, wParam, lParam);
    }
    return FALSE;
}

// ---- texts -------------------------------------------------------------------------------------------------------------------------

bool BaseDlg::IsLanguageAmong(std::initializer_list<Language> languages) const {
    return std::ranges::find(languages, GetPrimaryLanguage()) != languages.end();
}

std::u16string BaseDlg::GetString(WORD wStringID) const { return GetPrinterText(m_printerData, wStringID); }
std::u16string BaseDlg::GetPlainString(WORD wStringID) const { return RemoveAccessKeyMarker(GetString(wStringID), m_wLanguage); }

// A text that is missing leaves the template's own.
void BaseDlg::SetDialogTexts(std::initializer_list<ControlText> texts) {
    for (const auto& [nControl, wStringID] : texts)
        if (const std::u16string text = GetString(wStringID); !text.empty()) SetText(nControl, text);
}
void BaseDlg::SetCaption(WORD wStringID) {
    if (const std::u16string text = GetPlainString(wStringID); !text.empty()) SetWindowTextW(m_hwnd, text.c_str());
}

// ---- controls ------------------------------------------------------------------------------------------------------------------------

std::u16string BaseDlg::GetText(int nControl, SIZE_T cchMost) const {
    std::u16string text(cchMost + 1, 0);
    text.resize(GetDlgItemTextW(m_hwnd, nControl, text.data(), static_cast<int>(text.size())));
    return text;
}
void BaseDlg::SetText(int nControl, const std::u16string& text) { SetDlgItemTextW(m_hwnd, nControl, text.c_str()); }
void BaseDlg::LimitText(int nControl, SIZE_T cchMost) { SendDlgItemMessageW(m_hwnd, nControl, EM_SETLIMITTEXT, cchMost, 0); }

void BaseDlg::RejectTyping(int nControl, const std::u16string& lastGood) {
    DWORD dwStart = 0;
    SendDlgItemMessageW(m_hwnd, nControl, EM_GETSEL, reinterpret_cast<WPARAM>(&dwStart), 0);
    SetText(nControl, lastGood);
    const DWORD dwCaret = dwStart ? dwStart - 1 : 0;
    SendDlgItemMessageW(m_hwnd, nControl, EM_SETSEL, dwCaret, dwCaret);
}

void BaseDlg::Show(std::initializer_list<int> controls, bool bShow) {
    for (const int nControl : controls) ShowWindow(GetControl(nControl), bShow ? SW_SHOW : SW_HIDE);
}
void BaseDlg::EnableControl(int nControl, bool bEnable) { EnableWindow(GetControl(nControl), bEnable); }

RECT BaseDlg::GetPlace(int nControl) const {
    RECT rect{};
    GetWindowRect(GetControl(nControl), &rect);
    POINT topLeft{rect.left, rect.top}, bottomRight{rect.right, rect.bottom};
    ScreenToClient(m_hwnd, &topLeft);
    ScreenToClient(m_hwnd, &bottomRight);
    return {topLeft.x, topLeft.y, bottomRight.x, bottomRight.y};
}
int BaseDlg::GetDistance(int nFrom, int nTo) const { return GetPlace(nTo).top - GetPlace(nFrom).top; }

void BaseDlg::Move(std::initializer_list<int> controls, int dx, int dy) {
    for (const int nControl : controls) {
        if (!GetControl(nControl)) continue;
        const RECT rect = GetPlace(nControl);
        MoveWindow(GetControl(nControl), rect.left + dx, rect.top + dy, rect.right - rect.left, rect.bottom - rect.top, TRUE);
    }
}
void BaseDlg::ResizeControl(int nControl, int dx, int dy) {
    if (!GetControl(nControl)) return;
    const RECT rect = GetPlace(nControl);
    MoveWindow(GetControl(nControl), rect.left, rect.top, rect.right - rect.left + dx, rect.bottom - rect.top + dy, TRUE);
}
void BaseDlg::ResizeWindow(int dx, int dy) {
    RECT rect{};
    GetWindowRect(m_hwnd, &rect);
    MoveWindow(m_hwnd, rect.left, rect.top, rect.right - rect.left + dx, rect.bottom - rect.top + dy, TRUE);
}

void BaseDlg::MirrorLayout() {
    if (IsLanguageAmong(ARABIC_HEBREW)) SetWindowLongPtrW(m_hwnd, GWL_EXSTYLE, GetWindowLongPtrW(m_hwnd, GWL_EXSTYLE) | WS_EX_LAYOUTRTL);
}

void BaseDlg::ShowDialog(int nFirstField) {
    ShowWindow(m_hwnd, SW_SHOW);
    SetWindowPos(m_hwnd, HWND_TOPMOST, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE);
    SetFocus(m_hwnd);
    SelectField(nFirstField);
    SetForegroundWindow(m_hwnd);
}

void BaseDlg::SelectField(int nControl) {
    SetFocus(GetControl(nControl));
    SendDlgItemMessageW(m_hwnd, nControl, EM_SETSEL, 0, -1);
}

void BaseDlg::Complain(WORD wText, WORD wCaption, int nControl, std::initializer_list<Language> rightToLeft) {
    const UINT uReading = IsLanguageAmong(rightToLeft) ? MB_RTLREADING | MB_RIGHT : 0;
    MessageBoxW(m_hwnd, GetPlainString(wText).c_str(), GetPlainString(wCaption).c_str(), MB_ICONEXCLAMATION | uReading);
    SelectField(nControl);
}

HFONT BaseDlg::GetDialogFont() {
    constexpr int REGULAR = 400;
    const DialogFont font = {IsWindowsVistaOrLater() ? u"Segoe UI" : u"Microsoft Sans Serif", 8, DEFAULT_CHARSET};
    if (!m_hFont) m_hFont = font.Create(0, REGULAR, GetDeviceCaps(WindowDC(m_hwnd), LOGPIXELSY));
    return m_hFont.get();
}

void BaseDlg::SetPasswordFont(int nControl) {
    if (!IsLanguageAmong({LANG_JAPANESE, LANG_CHINESE_SIMPLIFIED, LANG_CHINESE_TRADITIONAL})) return;
    if (const HFONT hFont = GetDialogFont()) SendDlgItemMessageW(m_hwnd, nControl, WM_SETFONT, reinterpret_cast<WPARAM>(hFont), FALSE);
}

// On the maker's site, or in the file that lies with the driver.
bool BaseDlg::OpenHelpTopic(const char* szTopic) {
    if (!szTopic) return false;
    char szFile[MAX_PATH] = {};
    ToPrinterData(&m_printerData)->GetLoginHelpFilePath(szFile);
    return m_printerData.ShowWebHelp(m_wLanguage, szTopic, szFile) ||
           HtmlHelpA(nullptr, szFile, HH_DISPLAY_TOPIC, reinterpret_cast<ULONG_PTR>(szTopic));
}
