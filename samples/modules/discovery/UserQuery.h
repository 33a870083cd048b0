// A question by version 3. The device is first asked for its engine's id, which the user's keys are made for.
#pragma once
#include "SnmpQuery.h"
#include "UserLogin.h"

class UserQuery : public SnmpQuery {
public:
    UserQuery(const std::string& address, const std::string& agent, std::string objectId, const SnmpPatience& patience,
              std::shared_ptr<const UserLogin> pLogin);
    ~UserQuery() override;

private:
    void Begin() override;
    void OnInput() override;
    void OnReport(snmp_pdu& pdu) override;
    void AskForEngine();

    const std::shared_ptr<const UserLogin> m_pLogin;
    bool m_isEngineKnown = false, m_isLoggedIn = false;
};
