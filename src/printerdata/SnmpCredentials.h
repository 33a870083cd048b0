// What a printer's device wants to know before it answers questions.
#pragma once
#include <string>
#include "common/Secrets.h"
#include "plugin/DiscoveryDll.h"
#include "printerdata/CPrinterData.h"

struct SnmpCredentials {
    static SnmpCredentials Read(CPrinterData& printer);   // as they are stored with the printer

    // As DiscoveryDll answers. A host whose name the module can't be told is silent.
    std::optional<std::string> Ask(const DiscoveryDll& discovery, const std::u16string& host, const char* szOID,
                                   const SNMP_QUESTION_KIND& kind) const;
    SNMP_USER GetUser() const;   // for as long as this object stays

    bool bVersion3 = false;   // then the user counts, else the communities
    std::string readCommunity = "public", writeCommunity = "public";
    std::u16string userName;
    bool bAuthentication = false, bPrivacy = false;
    SecretString authenticationPassword, privacyPassword;
    std::u16string authenticationProtocol, privacyProtocol;
};
