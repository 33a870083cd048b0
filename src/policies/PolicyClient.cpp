#include "policies/PolicyClient.h"
#include <algorithm>
#include <cstring>
#include "api/CApiModuleMgr.h"
#include "api/StoredRecords.h"
#include "common/HostInfo.h"
#include "common/PrinterKeys.h"
#include "constraint/SettingsGate.h"
#include "modeldata/ModelTests.h"
#include "platform/windows.h"
#include "plugin/ModuleCall.h"
#include "printerdata/LoginCache.h"
#include "settings/ExtraSheets.h"

namespace policies {
namespace {

using MakeClient = QvpmClient* (*)(const WCHAR* szModuleName);

enum ClientSetting : DWORD {
    SETTING_KEY_PATH = 8,
    SETTING_USUAL_USER = 13,
    SETTING_LANGUAGE = 21,
    SETTING_LOGIN_LIMITS = 22,
    SETTING_CREDENTIAL_MODEL = 30,
    SETTING_PARTNER = 32
};
enum Question : DWORD {
    ASK_RESTRICT = 1,
    ASK_MONO = 2,
    ASK_TONERLITE = 3,
    ASK_DUPLEX = 4,
    ASK_PRINT_SIZE = 5,
    ASK_MAIL_PAGES = 6,
    ASK_QUICK_PRINT = 7,
    ASK_NUP = 8,
    ASK_CARBON_COPY = 20
};

struct PACKED LoginFieldLimits {
    BYTE bDomains;
    BYTE bReserved1;
    WORD wLogin, wLocalPart, wPassword;
    BYTE abReserved8[8];
};
static_assert(sizeof(LoginFieldLimits) == 16);

LoginFieldLimits GetLimits(const MD_BASE* pModel) {
    constexpr WORD LONGEST_NAME = 64, LONGEST_NUMBER = 16;
    const WORD wUsual = HasTextLogins(pModel) ? LONGEST_NAME : LONGEST_NUMBER;
    const WORD wDomains = pModel ? pModel->UserLoginDomains : 0;
    return {.bDomains = wDomains > 0,
            .bReserved1 = 0,
            .wLogin = wDomains ? wDomains : wUsual,
            .wLocalPart = wDomains ? LONGEST_NAME : wUsual,
            .wPassword = wUsual,
            .abReserved8 = {}};
}

}   // namespace

std::u16string GetPolicyManagerKeyPath(CPrinterData& printerData) {
    const std::vector<std::u16string> names = printerData.GetUserKeyNames();
    const std::u16string key = u"SOFTWARE\\Velmora Drun\\" + (names.empty() ? u"" : names.front());
    if (!names.empty() && !CreateRegKey(HKEY_CURRENT_USER, key.c_str())) CreateUserKey(names.front(), "OpenPolicyManagerKey()");
    return u"HKEY_CURRENT_USER\\" + key + POLICY_MANAGER_KEY;
}

BOOL SetUseQvpmClientValue(CPrinterData& printerData) {
    const PRINTER_SETUP* const pSetup = printerData.ViewPrinterSetup();
    if (!pSetup || !IsPolicyManagerUsed(*pSetup) || pSetup->bUserLogin || !printerData.IsThisClient()) return FALSE;
    constexpr DWORD USED = 1;
    printerData.SetUserReg("QzUseQvpmClient", &USED, REG_DWORD, sizeof USED);
    return TRUE;
}

// ---- the module ----------------------------------------------------------------------------------------------------------------------

PolicyClient::PolicyClient(CPrinterData& printerData, const PRINTER_SETUP& setup)
    : m_printerData(printerData), m_setup(setup), m_pModel(printerData.GetModelHeader()) {
    CApiModuleMgr* const pModuleMgr = printerData.GetModuleMgr();
    if (!pModuleMgr || !setup.bPolicyManagerInstalled) return;
    WCHAR szName[MAX_PATH] = {};
    pModuleMgr->GetDLLNameFromEnvRegistryW(u"QVPC60_%s.dll", szName, MAX_PATH);
    if (!szName[0]) return;
    m_hModule.reset(LoadLibraryW((std::u16string(printerData.GetDriverDirectory()) + szName).c_str()));
    QvpmClient* pClient = nullptr;
    if (const auto pfnGetClass = FindExport<MakeClient>(m_hModule, "GetClass")) CallModule([&] { pClient = pfnGetClass(szName); });
    if (pClient) m_client.emplace(*pClient);
}

PolicyClient::~PolicyClient() {
    if (m_client) m_client->Delete(1);
    ForgetTypedLogin(&m_printerData);   // whichever way the sign-in ended
}

void PolicyClient::TellSettings(BYTE bUsualUser) const {
    const DWORD dwLanguage = m_setup.bLanguageOverride ? LOWORD(m_setup.dwLanguageID) : m_printerData.GetUILanguage();
    const std::u16string key = GetPolicyManagerKeyPath(m_printerData);
    const LoginFieldLimits limits = GetLimits(m_pModel);
    const BYTE bPartner = m_pModel && m_pModel->Flags1.OEM_ID && m_pModel->Flags2.OEM_Res_ID != 1;
    const BYTE bCredentialModel = IsQvpmCredentialModel(m_pModel);
    m_client->SetValue(SETTING_LANGUAGE, &dwLanguage);
    m_client->SetValue(SETTING_KEY_PATH, key.c_str());
    m_client->SetValue(SETTING_LOGIN_LIMITS, &limits);
    m_client->SetValue(SETTING_PARTNER, &bPartner);
    m_client->SetValue(SETTING_CREDENTIAL_MODEL, &bCredentialModel);
    const DWORD dwUsualUser = bUsualUser;
    DWORD cbValue = 0;
    if (!m_client->GetValue(SETTING_USUAL_USER, nullptr, &cbValue)) m_client->SetValue(SETTING_USUAL_USER, &dwUsualUser);
}

// ---- signing in ------------------------------------------------------------------------------------------------------------------------

DWORD PolicyClient::IsOfflineAllowed() const { return m_printerData.ReadUserValue("IsOfflineAuthentication").Get<DWORD>().value_or(0); }

bool PolicyClient::LogIn(HWND hwndOwner, const JobLogin* pLogin, BYTE bUsualUser) {
    TellSettings(bUsualUser);
    char szHelpFile[MAX_PATH] = {};
    m_printerData.GetLoginHelpFilePath(szHelpFile);
    const std::u16string server = STORED_TEXT(m_setup.wszPolicyManagerServer), port = STORED_TEXT(m_setup.szPolicyManagerPort);
    const std::u16string key = GetPolicyManagerKeyPath(m_printerData);
    const bool bCredentials = m_setup.dwPolicyAuthMode == 0 || IsQvpmCredentialModel(m_pModel);
    m_bLoginMode = !bCredentials;
    if (!bCredentials)
        return m_client->LoginWithoutCredentials(hwndOwner, server.c_str(), port.c_str(), key.c_str(), m_setup.bAutoDetectSiteServer,
                                                 szHelpFile, IsOfflineAllowed());
    const std::u16string user = pLogin ? pLogin->id : STORED_TEXT(m_setup.wszPolicyManagerUser);
    const SecretString password(pLogin ? pLogin->password.Get() : STORED_TEXT(m_setup.wszPolicyManagerPassword));
    return m_client->Login(hwndOwner, server.c_str(), port.c_str(), user.c_str(), password.Get().c_str(), key.c_str(),
                           m_setup.bAutoDetectSiteServer, szHelpFile, IsOfflineAllowed());
}

bool PolicyClient::LogInOffline(PD_MAIN* pMain) {
    constexpr DWORD FAILED = 1;
    if (!IsOfflineAllowed()) return false;
    constexpr WCHAR ANSWER[] = u"IsMasterServerFail";
    DWORD dwServer = 0, cbServer = sizeof dwServer;
    const bool bRead = m_printerData.GetDeleteRegistryData(ANSWER, &dwServer, &cbServer, FALSE) || GetLastError() == ERROR_FILE_NOT_FOUND;
    m_printerData.GetDeleteRegistryData(ANSWER, nullptr, nullptr, TRUE);   // told for one sign-in
    return bRead && dwServer != FAILED && LoadTPHCachedInfoFromRegistry(&m_printerData, pMain, m_bLoginMode);
}

void PolicyClient::KeepForOffline() { m_printerData.UpdateTPHCachedInfo(&*m_client, m_bLoginMode); }

// ---- answers ----------------------------------------------------------------------------------------------------------------------------

std::u16string PolicyClient::GetText(ClientText which, SIZE_T cbMost) const {
    std::u16string text(cbMost / sizeof(WCHAR) + 1, 0);
    DWORD cbText = static_cast<DWORD>(cbMost);
    m_client->GetValue(which, text.data(), &cbText);
    text.resize(std::min(text.find(u'\0'), text.size()));
    return text;
}

void PolicyClient::ApplyPolicies(DEVMODEW& devMode, PD_MAIN& main, Occasion occasion) const {
    const PRINTER_SETUP* const pSetup = m_printerData.ViewPrinterSetup();
    if (!pSetup) return;
    ForcedSettings settings(m_printerData, *pSetup, devMode, main, occasion, Source::Server);
    const bool bMail = occasion == Occasion::Job && IsHostMailProgram();
    settings.RestrictPrint(Ask(ASK_RESTRICT));
    if (bMail) settings.MailProgram(Ask(ASK_MAIL_PAGES));
    settings.Monochrome(Ask(ASK_MONO));
    settings.PrintSize(Ask(ASK_PRINT_SIZE));
    settings.QuickPrint(Ask(ASK_QUICK_PRINT));
    settings.PagesPerSheet(Ask(ASK_NUP));
    settings.Tonerlite(Ask(ASK_TONERLITE));
    settings.Duplex(Ask(ASK_DUPLEX));
    if (bMail) {
        if (main.Qvpm.Force.bOutlook) main.Qvpm.Changed.bOutlook = 1;
        CountMailPages(main);
    }
    settings.RestrictCopies(Ask(ASK_CARBON_COPY));
    MakeValid(m_printerData, devMode);

    constexpr SIZE_T NAME_SIZE = sizeof(QVPM_AREA::wszUsernameQvpm);
    std::u16string name = GetText(CLIENT_USER_NAME, NAME_SIZE);
    name.resize(NAME_SIZE / sizeof(WCHAR) - 1);
    name.push_back(0);
    std::memcpy(&main.Qvpm.wszUsernameQvpm, name.data(), NAME_SIZE);
    SecretText<char, sizeof(QVPM_AREA::abData)> credential;
    DWORD cbCredential = sizeof(QVPM_AREA::abData);
    m_client->GetValue(CLIENT_CREDENTIAL, static_cast<char*>(credential), &cbCredential);
    std::memcpy(&main.Qvpm.abData, static_cast<const char*>(credential), sizeof main.Qvpm.abData);
}

BOOL LoadQvpmClient(CPrinterData& printerData, DEVMODEW* pDevMode) {
    const bool bWhole = pDevMode && pDevMode->dmDriverExtra == PD_AREA_SIZE;
    PD_MAIN* const pMain = bWhole ? printerData.GetMainPrivateDataFromDevMode(pDevMode) : nullptr;
    const PRINTER_SETUP* const pSetup = printerData.ViewPrinterSetup();
    if (!pMain || !pSetup) return FALSE;
    PolicyClient client(printerData, *pSetup);
    if (!client) return FALSE;
    const auto signIn = [&] {
        if (client.LogIn(GetForegroundWindow(), nullptr, FALSE)) {
            client.ApplyPolicies(*pDevMode, *pMain, Occasion::Preferences);
            client.KeepForOffline();
            return TRUE;
        }
        if (!client.LogInOffline(pMain)) return FALSE;
        ApplyCachedPolicies(printerData, pDevMode);
        MakeValid(printerData, *pDevMode);
        return TRUE;
    };
    return client.Use(signIn, FALSE);
}

}   // namespace policies
