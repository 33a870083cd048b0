#include "universal/dialogs/CUPDOptionsPage.h"
#include "common/ComPtr.h"
#include "universal/dialogs/SnmpSettings.h"

namespace {

constexpr int APPLY = 1072, NETWORK_SETTINGS = 1017;
constexpr int PROMPT_ALWAYS = 1057, PROMPT_WHEN_MISSING = 1058;
constexpr int SEARCH_KNOWN = 1059, SEARCH_ALL = 1060;

constexpr char SEARCH_VALUE[] = "QzUpdOptionsSearch", PROMPT_VALUE[] = "QzUpdOptionsPrompt";
enum Search : DWORD { KnownPrinters = 0, AllPrinters = 1 };
enum Prompt : DWORD { Always = 0, WhenMissing = 1, Third = 2 };   // no control stands for the third one

ComPtr<ISnmpSettings> CreateSnmpSettings() {
    void* pSettings = nullptr;
    if (FAILED(CoCreateInstance(CLSID_SnmpSettings, nullptr, CLSCTX_INPROC_SERVER, IID_ISnmpSettings, &pSettings))) return {};
    return ComPtr(static_cast<ISnmpSettings*>(pSettings));
}

bool HasSnmpSettings() {
    const ComScope com;
    return com && CreateSnmpSettings();
}

}   // namespace

CUPDOptionsPage::CUPDOptionsPage(CPrinterData& printer, HMODULE hResource) : UniversalPage(printer, hResource, UniversalHelp::Options) {}

void CUPDOptionsPage::OnInitDialog() {
    SetTexts({{1084, 8437},
              {PROMPT_ALWAYS, 8438},
              {PROMPT_WHEN_MISSING, 8439},
              {1085, 8455},
              {SEARCH_KNOWN, 8441},
              {SEARCH_ALL, 8442},
              {APPLY, 919},
              {1061, 8480},
              {NETWORK_SETTINGS, 8478}});
    const auto read = [&](const char* szName, DWORD& dwOption) {
        DWORD cbOption = sizeof dwOption;
        return m_printer.GetPrinterRegData(szName, &dwOption, &cbOption) && cbOption;
    };
    if (!read(SEARCH_VALUE, m_dwSearch)) m_dwSearch = KnownPrinters;
    if (!read(PROMPT_VALUE, m_dwPrompt)) {
        m_dwPrompt = WhenMissing;
        m_printer.SetPrinterRegData(PROMPT_VALUE, REG_DWORD, &m_dwPrompt, sizeof m_dwPrompt);
    }
    const auto check = [&](int nControl) { SendDlgItemMessageW(GetWindow(), nControl, BM_SETCHECK, BST_CHECKED, 0); };
    check(m_dwSearch == KnownPrinters ? SEARCH_KNOWN : SEARCH_ALL);
    if (m_dwPrompt != Third) check(m_dwPrompt == WhenMissing ? PROMPT_WHEN_MISSING : PROMPT_ALWAYS);
    Enable(APPLY, false);
    Enable(NETWORK_SETTINGS, HasSnmpSettings());
    AddToolTips({{APPLY, 8471}, {NETWORK_SETTINGS, 8472}});
    AdjustLayout(832);
}

void CUPDOptionsPage::OnCommand(int nControl, UINT) {
    switch (nControl) {
        case PROMPT_ALWAYS:
            return Choose(m_dwPrompt, Always);
        case PROMPT_WHEN_MISSING:
            return Choose(m_dwPrompt, WhenMissing);
        case SEARCH_KNOWN:
            return Choose(m_dwSearch, KnownPrinters);
        case SEARCH_ALL:
            return Choose(m_dwSearch, AllPrinters);
        case APPLY:
            return Store();
        case NETWORK_SETTINGS:
            return OpenNetworkSettings();
    }
}

void CUPDOptionsPage::Choose(DWORD& dwOption, DWORD dwChoice) {
    if (dwOption != dwChoice) Enable(APPLY, true);
    dwOption = dwChoice;
}

void CUPDOptionsPage::Store() {
    const bool bStored = m_printer.SetPrinterRegData(SEARCH_VALUE, REG_DWORD, &m_dwSearch, sizeof m_dwSearch) &&
                         m_printer.SetPrinterRegData(PROMPT_VALUE, REG_DWORD, &m_dwPrompt, sizeof m_dwPrompt);
    Enable(APPLY, !bStored);
}

void CUPDOptionsPage::OpenNetworkSettings() {
    const ComScope com;
    if (!com) return;
    const ComPtr<ISnmpSettings> settings = CreateSnmpSettings();
    if (!settings) return Tell(8902, 972);
    settings->SetDriverName(BStr(m_printer.GetDriverName()).Get());
    settings->SetLanguage(GetLanguage());
    settings->ShowSettings();
}
