// A user of version 3, with the keys that are made of the passwords. That takes some milliseconds: once for all devices that are asked
// together. The keys are wiped with the object, and those that the library makes of them for a device when nobody asks it any more.
#pragma once
#include <span>
#include <string>
#include "common/Secrets.h"

struct snmp_session;

struct SnmpUser {   // as callers name him
    const WCHAR* szName;
    bool isAuthenticated;
    const WCHAR* szAuthPassword;
    bool isEncrypted;
    const WCHAR* szPrivacyPassword;
    const WCHAR *szAuthProtocol, *szPrivacyProtocol;   // "MD5", "SHA1", "SHA-2(256)" ...; "DES", "AES"
};

class UserLogin {
public:
    explicit UserLogin(const SnmpUser& user);

    bool IsPossible() const { return m_isPossible; }   // false: no device would let the user in
    const std::string& GetName() const { return m_name; }

    // Under the library's lock, once the session knows its device's engine.
    bool LogIn(snmp_session& session) const;
    static void LogOut(const snmp_session& session);   // once for each login

private:
    struct Key {
        std::span<const unsigned long> protocol;   // its object id
        SecretVector<unsigned char> bytes;         // empty: the user has none
    };

    const std::string m_name;
    Key m_auth, m_privacy;
    bool m_isPossible;
};
