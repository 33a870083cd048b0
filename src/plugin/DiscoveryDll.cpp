#include "plugin/DiscoveryDll.h"
#include <cstring>
#include "common/DebugLog.h"
#include "common/TextConvert.h"
#include "plugin/DeviceObjects.h"

static constexpr INT LONGEST_DISCOVERY = 5000;   // milliseconds

DiscoveryDll::DiscoveryDll(const std::u16string& driverFolder)
    : m_hModule(LoadLibraryW((driverFolder + u"qvDiscover.dll").c_str())),
      m_pfnGetSnmpRequest(FindExport<PFN_GETSNMPREQUEST>(m_hModule, "GetSnmpRequest")),
      m_pfnGetSnmpRequestV3(FindExport<PFN_GETSNMPREQUESTV3>(m_hModule, "GetSnmpRequestV3")),
      m_pfnDiscoverDevicesByOID(FindExport<PFN_DISCOVERDEVICESBYOID>(m_hModule, "DiscoverDevicesByOID")),
      m_pfnDiscoverSnmpV3(FindExport<PFN_DISCOVERSNMPV3>(m_hModule, "DiscoverSnmpV3")) {}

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

void DiscoveryDll::Discover(HWND hwnd, UINT uMessage, bool bIPv6, const WCHAR* szReadCommunity, const WCHAR* szWriteCommunity) const {
    BYTE abWork[520] = {};
    if (!m_pfnDiscoverDevicesByOID) return DebugLogPrint("ADDPORT Fail 0\n");
    m_pfnDiscoverDevicesByOID(hwnd, uMessage, LONGEST_DISCOVERY, bIPv6, WidenName(OID_DESCRIPTION).c_str(), abWork, szReadCommunity,
                              szWriteCommunity);
}

void DiscoveryDll::DiscoverAsUser(HWND hwnd, UINT uMessage, bool bIPv6, const SNMP_USER& user) const {
    if (!m_pfnDiscoverSnmpV3) return DebugLogPrint("ADDPORT Fail 0\n");
    m_pfnDiscoverSnmpV3(hwnd, uMessage, LONGEST_DISCOVERY, bIPv6, user.szName, user.bAuthentication, user.szAuthenticationPassword,
                        user.bPrivacy, user.szPrivacyPassword, user.szAuthenticationProtocol, user.szPrivacyProtocol);
}

bool DiscoveryDll::CanDiscoverIPv6() const {
    const auto pfnIsSupported = FindExport<BYTE (*)()>(m_hModule, "IsIPv6Supported");
    return pfnIsSupported && pfnIsSupported();
}

void DiscoveryDll::Stop() const {
    if (const auto pfnStop = FindExport<void (*)()>(m_hModule, "StopDiscoverSnmp")) pfnStop();
}
