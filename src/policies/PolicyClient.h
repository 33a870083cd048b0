// The print-management client: a module of the maker's that signs the user in at a server and tells what he may print. It is loaded
// for one sign-in.
#pragma once
#include <optional>
#include "common/ModuleHandle.h"
#include "lists/JobLogin.h"
#include "policies/CGuardedClient.h"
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
    explicit operator bool() const { return m_client.has_value(); }

    // A sign-in with all that is asked after it. `failed`: what it comes to when the client breaks down on the way.
    template<class SignIn, class Result>
    Result Use(const SignIn& signIn, Result failed) try {
        const Result result = signIn();
        m_client->Close();
        return result;
    } catch (const ClientFailure&) { return failed; }

    // Who has no login of his own gets the setup's. Whether the client asks the user is its own business.
    bool LogIn(HWND hwndOwner, const JobLogin* pLogin, BYTE bUsualUser);
    void KeepForOffline();   // what the server has said
    // Without the server: by what the user signed in with before, when that is allowed. The policies of that time are in the main block.
    bool LogInOffline(PD_MAIN* pMain);

    void ApplyPolicies(DEVMODEW& devMode, PD_MAIN& main, Occasion occasion) const;
    std::u16string GetText(ClientText which, SIZE_T cbMost) const;
    template<class Answer = DWORD>
    Answer Ask(DWORD dwCode) const {
        Answer answer = 0;
        m_client->GetPolicy(dwCode, &answer, 0);
        return answer;
    }

private:
    void TellSettings(BYTE bUsualUser) const;
    DWORD IsOfflineAllowed() const;

    CPrinterData& m_printerData;
    const PRINTER_SETUP& m_setup;
    const MD_BASE* const m_pModel;
    ModuleHandle m_hModule;
    mutable std::optional<CGuardedClient> m_client;
    BYTE m_bLoginMode = 0;   // 0 with a password, 1 without
};

// Where the client keeps its own values for this user and printer.
std::u16string GetPolicyManagerKeyPath(CPrinterData& printerData);

// For jobs that start later in another process.
BOOL SetUseQvpmClientValue(CPrinterData& printerData);

// ---- when preferences open: TRUE when the user may see them with the policies applied ------------------------------------------------
BOOL LoadQvpmClient(CPrinterData& printerData, DEVMODEW* pDevMode);

}   // namespace policies
