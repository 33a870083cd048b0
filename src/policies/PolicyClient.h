// The print-management client: a module of the maker's that signs the user in at a server and tells what he may print. It is loaded
// for one sign-in.
#pragma once
#include "api/QvpmClient.h"
#include "common/ModuleHandle.h"
#include "lists/JobLogin.h"
#include "policies/ForcedSettings.h"
#include "settings/JobRules.h"

namespace policies {

enum ClientText : DWORD { CLIENT_USER_NAME = 11, CLIENT_PASSWORD = 12, CLIENT_CREDENTIAL = 16, CLIENT_CREDENTIAL_PASSWORD = 19 };

class PolicyClient {
public:
    PolicyClient(CPrinterData& printerData, const PRINTER_SETUP& setup);
    ~PolicyClient();
    PolicyClient(const PolicyClient&) = delete;
    PolicyClient& operator=(const PolicyClient&) = delete;
    explicit operator bool() const { return m_pClient != nullptr; }
    QvpmClient* Get() const { return m_pClient; }

    // Who has no login of his own gets the setup's. Whether the client asks the user is its own business.
    bool LogIn(HWND hwndOwner, const JobLogin* pLogin, BYTE bUsualUser);
    BYTE GetLoginMode() const { return m_bLoginMode; }   // 0 with a password, 1 without
    // Without the server: by what the user signed in with before, when that is allowed. The policies of that time are in the main block.
    bool LogInOffline(PD_MAIN* pMain);

    void ApplyPolicies(DEVMODEW& devMode, PD_MAIN& main, Occasion occasion) const;
    std::u16string GetText(ClientText which, SIZE_T cbMost) const;
    DWORD Ask(DWORD dwCode) const;
    void Close() const { m_pClient->Close(); }

private:
    void TellSettings(BYTE bUsualUser) const;
    DWORD IsOfflineAllowed() const;

    CPrinterData& m_printerData;
    const PRINTER_SETUP& m_setup;
    const MD_BASE* const m_pModel;
    ModuleHandle m_hModule;
    QvpmClient* m_pClient = nullptr;
    BYTE m_bLoginMode = 0;
};

// Where the client keeps its own values for this user and printer.
std::u16string GetPolicyManagerKeyPath(CPrinterData& printerData);

// For jobs that start later in another process.
BOOL SetUseQvpmClientValue(CPrinterData& printerData);

// ---- when preferences open: TRUE when the user may see them with the policies applied ------------------------------------------------
BOOL LoadQvpmClient(CPrinterData& printerData, DEVMODEW* pDevMode);

}   // namespace policies
