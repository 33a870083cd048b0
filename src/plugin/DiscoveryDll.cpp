#include "plugin/DiscoveryDll.h"
#include <cstring>

DiscoveryDll::DiscoveryDll(const std::u16string& driverFolder)
    : m_hModule(LoadLibraryW((driverFolder + u"qvDiscover.dll").c_str())),
      m_pfnGetSnmpRequest(FindExport<PFN_GETSNMPREQUEST>(m_hModule, "GetSnmpRequest")),
      m_pfnGetSnmpRequestV3(FindExport<PFN_GETSNMPREQUESTV3>(m_hModule, "GetSnmpRequestV3")) {}

std::string DiscoveryDll::Ask(const char* szAddress, const char* szOID, const SNMP_QUESTION_KIND& kind, const char* szReadCommunity,
                              const char* szWriteCommunity) const {
    char szAnswer[260] = {};
    if (m_pfnGetSnmpRequest)
        m_pfnGetSnmpRequest(szAddress, szOID, szAnswer, sizeof szAnswer, kind.nMode, kind.nValue1, kind.nValue2, szReadCommunity,
                            szWriteCommunity);
    return {szAnswer, strnlen(szAnswer, sizeof szAnswer)};
}

std::string DiscoveryDll::AskAsUser(const char* szAddress, const char* szOID, const SNMP_USER& user) const {
    char szAnswer[260] = {};
    if (m_pfnGetSnmpRequestV3)
        m_pfnGetSnmpRequestV3(szAddress, szOID, szAnswer, sizeof szAnswer, 2, 5, 1, user.szName, user.bAuthentication,
                              user.szAuthenticationPassword, user.bPrivacy, user.szPrivacyPassword, user.szAuthenticationProtocol,
                              user.szPrivacyProtocol);
    return {szAnswer, strnlen(szAnswer, sizeof szAnswer)};
}
