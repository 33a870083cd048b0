// The maker's discovery module of a driver folder: it finds devices in the network and asks them by SNMP. Threads may use it at the same
// time.
#pragma once
#include <optional>
#include <string>
#include "common/ModuleHandle.h"
#include "platform/windows.h"
#include "plugin/DeviceAnswers.h"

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

// An answer may get lost: a question that stays without one is asked once more, unless the device has never answered.
template<class Question>
std::optional<std::string> AskTwice(const std::string& host, Question ask) {
    const std::optional<std::string> answer = ask();
    return answer || !HasAnswered(host) ? answer : ask();
}

class DiscoveryDll {
public:
    explicit DiscoveryDll(const std::u16string& driverFolder);

    explicit operator bool() const { return m_pfnGetSnmpRequest; }

    // Nothing: the device is silent, as far as the module tells that. Empty: it hasn't got that. A number may be answered as text or as
    // one raw byte.
    std::optional<std::string> Ask(const char* szAddress, const char* szOID, const SNMP_QUESTION_KIND& kind, const char* szReadCommunity,
                                   const char* szWriteCommunity) const;
    std::optional<std::string> AskAsUser(const char* szAddress, const char* szOID, const SNMP_USER& user) const;

    // The window is sent the message for each device that answers, with its address and its description: 8-bit texts that only last as
    // long as the message. Returns when no more are expected.
    void Discover(HWND hwnd, UINT uMessage, bool bIPv6, const WCHAR* szReadCommunity, const WCHAR* szWriteCommunity) const;
    void DiscoverAsUser(HWND hwnd, UINT uMessage, bool bIPv6, const SNMP_USER& user) const;
    bool CanDiscoverIPv6() const;
    void Stop() const;   // what runs at this moment, on whatever thread, returns without an answer

private:
    using PFN_GETSNMPREQUEST = INT (*)(const char* szHost, const char* szOID, char* szAnswer, INT cbAnswer, INT nMode, INT nValue1,
                                       INT nValue2, const char* szReadCommunity, const char* szWriteCommunity);

    using PFN_GETSNMPREQUESTV3 = INT (*)(const char* szHost, const char* szOID, char* szAnswer, INT cbAnswer, INT nMode, INT nValue1,
                                         INT nValue2, const WCHAR* szUser, BYTE bAuthentication, const WCHAR* szAuthenticationPassword,
                                         BYTE bPrivacy, const WCHAR* szPrivacyPassword, const WCHAR* szAuthenticationProtocol,
                                         const WCHAR* szPrivacyProtocol);

    using PFN_DISCOVERDEVICESBYOID = void (*)(HWND hwnd, UINT uMessage, INT nTimeout, INT nIPv6, const WCHAR* szOID, void* pWorkBuffer,
                                              const WCHAR* szReadCommunity, const WCHAR* szWriteCommunity);
    using PFN_DISCOVERSNMPV3 = void (*)(HWND hwnd, UINT uMessage, INT nTimeout, INT nIPv6, const WCHAR* szUser, BYTE bAuthentication,
                                        const WCHAR* szAuthenticationPassword, BYTE bPrivacy, const WCHAR* szPrivacyPassword,
                                        const WCHAR* szAuthenticationProtocol, const WCHAR* szPrivacyProtocol);

    ModuleHandle m_hModule;
    PFN_GETSNMPREQUEST m_pfnGetSnmpRequest;
    PFN_GETSNMPREQUESTV3 m_pfnGetSnmpRequestV3;
    PFN_DISCOVERDEVICESBYOID m_pfnDiscoverDevicesByOID;
    PFN_DISCOVERSNMPV3 m_pfnDiscoverSnmpV3;
};
