// The print-management client of the maker's module. Whatever it throws becomes a ClientFailure: it ends the sign-in, but never comes
// out of the module, and the driver's own faults aren't taken for it. What only ends the client's work may fail.
#pragma once
#include <type_traits>
#include "api/QvpmClient.h"
#include "plugin/ModuleCall.h"

struct ClientFailure {};

class CGuardedClient final : public QvpmClient {
public:
    explicit CGuardedClient(QvpmClient& client) : m_client(client) {}

    void Delete(DWORD dwOne) override {
        CallModule([&] { m_client.Delete(dwOne); });
    }
    BYTE GetValue(DWORD dwCode, void* pValue, DWORD* pcbValue) override { return Ask(&QvpmClient::GetValue, dwCode, pValue, pcbValue); }
    void SetValue(DWORD dwCode, const void* pValue) override { Ask(&QvpmClient::SetValue, dwCode, pValue); }
    BYTE Login(HWND hwndOwner, const WCHAR* szServer, const WCHAR* szPort, const WCHAR* szLoginID, const WCHAR* szPassword,
               const WCHAR* szPolicyKey, BYTE bSetupByte, const char* szHelpFile, DWORD dwOffline) override {
        return Ask(&QvpmClient::Login, hwndOwner, szServer, szPort, szLoginID, szPassword, szPolicyKey, bSetupByte, szHelpFile, dwOffline);
    }
    void GetPolicy(DWORD dwCode, void* pAnswer, DWORD dwZero) override { Ask(&QvpmClient::GetPolicy, dwCode, pAnswer, dwZero); }
    void Close() override {
        CallModule([&] { m_client.Close(); });
    }
    BYTE LoginWithoutCredentials(HWND hwndOwner, const WCHAR* szServer, const WCHAR* szPort, const WCHAR* szPolicyKey, BYTE bSetupByte,
                                 const char* szHelpFile, DWORD dwOffline) override {
        return Ask(&QvpmClient::LoginWithoutCredentials, hwndOwner, szServer, szPort, szPolicyKey, bSetupByte, szHelpFile, dwOffline);
    }

private:
    template<class Result, class... Parameters>
    Result Ask(Result (QvpmClient::*pfn)(Parameters...), std::type_identity_t<Parameters>... parameters) {
        if constexpr (std::is_void_v<Result>) {
            if (!CallModule([&] { (m_client.*pfn)(parameters...); })) throw ClientFailure();
        } else {
            Result result{};
            if (!CallModule([&] { result = (m_client.*pfn)(parameters...); })) throw ClientFailure();
            return result;
        }
    }

    QvpmClient& m_client;
};
