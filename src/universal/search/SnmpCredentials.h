// What a printer's device wants to know before it answers questions.
#pragma once
#include <string>
#include "common/Secrets.h"
#include "printerdata/CPrinterData.h"

struct SnmpCredentials {
    static SnmpCredentials Read(CPrinterData& printer);   // as they are stored with the printer

    bool bVersion3 = false;   // then the user counts, else the communities
    std::string readCommunity = "public", writeCommunity = "public";
    std::u16string userName;
    bool bAuthentication = false, bPrivacy = false;
    SecretString authenticationPassword, privacyPassword;
    std::u16string authenticationProtocol, privacyProtocol;
};
