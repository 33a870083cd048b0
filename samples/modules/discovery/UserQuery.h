// A question by version 3. The device is first asked for its engine's id, which the user's keys are made for.
#pragma once
#include "SnmpQuery.h"

struct SnmpUser {
    std::string name;
    bool isAuthenticated, isEncrypted;
    std::string authPassword, privacyPassword;
    std::string authProtocol, privacyProtocol;   // "MD5", "SHA1", "SHA-2(256)" ...; "DES", "AES"
};

class UserQuery : public SnmpQuery {
public:
    UserQuery(const std::string& address, const std::string& agent, std::string objectId, const SnmpPatience& patience, SnmpUser user);

private:
    void Begin() override;
    void OnInput() override;
    void OnReport(snmp_pdu& pdu) override;
    void AskForEngine();
    bool LogIn();

    SnmpUser m_user;
    bool m_isEngineKnown = false;
};
