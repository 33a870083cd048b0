// The maker's discovery module of a driver folder: it asks devices by SNMP.
#pragma once
#include <string>
#include "common/ModuleHandle.h"

struct SNMP_QUESTION_KIND {
    INT nMode, nValue1, nValue2;
};
inline constexpr SNMP_QUESTION_KIND SNMP_INSTALLED_OPTION{4, 5, 1};
inline constexpr SNMP_QUESTION_KIND SNMP_PORT_TEST{4, 1, 1};

struct SNMP_USER {   // of a device that answers by SNMPv3
    const WCHAR* szName;
    BYTE bAuthentication, bPrivacy;
    const WCHAR *szAuthenticationPassword, *szPrivacyPassword, *szAuthenticationProtocol, *szPrivacyProtocol;
};

class DiscoveryDll {
public:
    explicit DiscoveryDll(const std::u16string& driverFolder);

    explicit operator bool() const { return m_pfnGetSnmpRequest; }

    // Empty without an answer. A number may be answered as text or as one raw byte.
    std::string Ask(const char* szAddress, const char* szOID, const SNMP_QUESTION_KIND& kind, const char* szReadCommunity,
                    const char* szWriteCommunity) const;
    std::string AskAsUser(const char* szAddress, const char* szOID, const SNMP_USER& user) const;

private:
    using PFN_GETSNMPREQUEST = void (*)(const char* szHost, const char* szOID, char* szAnswer, INT cbAnswer, INT nMode, INT nValue1,
                                        INT nValue2, const char* szReadCommunity, const char* szWriteCommunity);

    using PFN_GETSNMPREQUESTV3 = void (*)(const char* szHost, const char* szOID, char* szAnswer, INT cbAnswer, INT nMode, INT nValue1,
                                          INT nValue2, const WCHAR* szUser, BYTE bAuthentication, const WCHAR* szAuthenticationPassword,
                                          BYTE bPrivacy, const WCHAR* szPrivacyPassword, const WCHAR* szAuthenticationProtocol,
                                          const WCHAR* szPrivacyProtocol);

    ModuleHandle m_hModule;
    PFN_GETSNMPREQUEST m_pfnGetSnmpRequest;
    PFN_GETSNMPREQUESTV3 m_pfnGetSnmpRequestV3;
};
