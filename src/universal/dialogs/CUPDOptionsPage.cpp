#include "universal/dialogs/CUPDOptionsPage.h"
#include "common/ComPtr.h"
#include "universal/UniversalTexts.h"
#include "universal/dialogs/SnmpSettings.h"

namespace {

constexpr char SEARCH_VALUE[] = "QzUpdOptionsSearch", PROMPT_VALUE[] = "QzUpdOptionsPrompt";
enum Search : DWORD { KnownPrinters = 0, AllPrinters = 1 };
enum Prompt : DWORD { Always = 0, WhenMissing = 1, Third = 2 };   // no control stands for the third one

ComPtr<IQzSnmpSettings> CreateSnmpSettings() {
    void* pSettings = nullptr;
    if (FAILED(CoCreateInstance(CLSID_SnmpSettings, nullptr, CLSCTX_INPROC_SERVER, IID_IQzSnmpSettings, &pSettings))) return {};
    return ComPtr(static_cast<IQzSnmpSettings*>(pSettings));
}

bool HasSnmpSettings() {
    const ComScope com;
    return com && CreateSnmpSettings();
}

}   // namespace

CUPDOptionsPage::CUPDOptionsPage(CPrinterData& printer, HMODULE hResource) : UniversalPage(printer, hResource, UniversalHelp::Options) {}

void CUPDOptionsPage::OnInitDialog() {
    SetDialogTexts({{IDC_PROMPT_HEADING, TEXT_PROMPT_HEADING},
                    {IDC_PROMPT_ALWAYS, TEXT_PROMPT_ALWAYS},
                    {IDC_PROMPT_WHEN_MISSING, TEXT_PROMPT_WHEN_MISSING},
                    {IDC_FIND_HEADING, TEXT_FIND_HEADING},
                    {IDC_FIND_KNOWN, TEXT_FIND_KNOWN},
                    {IDC_FIND_ALL, TEXT_FIND_ALL},
                    {IDC_APPLY, TEXT_APPLY},
                    {IDC_NETWORK_FRAME, TEXT_NETWORK_FRAME},
                    {IDC_NETWORK_SETTINGS, TEXT_NETWORK_SETTINGS}});
    m_dwSearch = m_printer.ReadPrinterValue(SEARCH_VALUE).Get<DWORD>(KnownPrinters).value_or(KnownPrinters);
    const StoredValue prompt = m_printer.ReadPrinterValue(PROMPT_VALUE);
    m_dwPrompt = prompt.Get<DWORD>(WhenMissing).value_or(WhenMissing);
    if (prompt.IsAbsent()) m_printer.WritePrinterNumber(PROMPT_VALUE, m_dwPrompt);
    const auto check = [&](int nControl) { SendDlgItemMessageW(GetWindow(), nControl, BM_SETCHECK, BST_CHECKED, 0); };
    check(m_dwSearch == KnownPrinters ? IDC_FIND_KNOWN : IDC_FIND_ALL);
    if (m_dwPrompt != Third) check(m_dwPrompt == WhenMissing ? IDC_PROMPT_WHEN_MISSING : IDC_PROMPT_ALWAYS);
    EnableControl(IDC_APPLY, false);
    EnableControl(IDC_NETWORK_SETTINGS, HasSnmpSettings());
    CreateToolTips({{IDC_APPLY, TEXT_APPLY_TIP}, {IDC_NETWORK_SETTINGS, TEXT_NETWORK_SETTINGS_TIP}});
    AdjustLayout(IDD_OPTIONS);
}

void CUPDOptionsPage::OnCommand(int nControl, UINT) {
    switch (nControl) {
        case IDC_PROMPT_ALWAYS:
            return Choose(m_dwPrompt, Always);
        case IDC_PROMPT_WHEN_MISSING:
            return Choose(m_dwPrompt, WhenMissing);
        case IDC_FIND_KNOWN:
            return Choose(m_dwSearch, KnownPrinters);
        case IDC_FIND_ALL:
            return Choose(m_dwSearch, AllPrinters);
        case IDC_APPLY:
            return Store();
        case IDC_NETWORK_SETTINGS:
            return OpenNetworkSettings();
    }
}

void CUPDOptionsPage::Choose(DWORD& dwOption, DWORD dwChoice) {
    if (dwOption != dwChoice) EnableControl(IDC_APPLY, true);
    dwOption = dwChoice;
}

void CUPDOptionsPage::Store() {
    const bool bStored = m_printer.WritePrinterNumber(SEARCH_VALUE, m_dwSearch) && m_printer.WritePrinterNumber(PROMPT_VALUE, m_dwPrompt);
    EnableControl(IDC_APPLY, !bStored);
}

void CUPDOptionsPage::OpenNetworkSettings() {
    const ComScope com;
    if (!com) return;
    const ComPtr<IQzSnmpSettings> settings = CreateSnmpSettings();
    if (!settings) return Tell(TEXT_NETWORK_SETTINGS_MISSING, TEXT_NETWORK_SETTINGS_CAPTION);
    settings->SetDriverName(BStr(m_printer.GetDriverName()).Get());
    settings->SetLanguage(GetLanguage());
    settings->ShowSettings();
}
