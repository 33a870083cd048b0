/*
 * Passes SNMP questions and device discovery on to functions of qvDiscover.dll, which the
 * constructor loads and looks up by name. Both kinds of question run through AskModule, which
 * turns the module's buffer and result into an optional text and notes the host as one that has
 * answered; AskTwice relies on that note when it decides whether to ask again. Discovery gives its
 * results to a window by message instead. Nothing in the object changes after construction, and
 * each function pointer is tested before it is called.
 */
#include "plugin/DiscoveryDll.h"
#include <cstring>
#include "api/DiscoveryAnswer.h"
#include "common/DebugLog.h"
#include "common/TextConvert.h"
#include "plugin/DeviceObjects.h"

namespace {

constexpr INT LONGEST_DISCOVERY = 5000;   // milliseconds

// The two question functions share their first four parameters; whatever follows those is passed
// through in the caller's order.
template<class Function, class... Arguments>
std::optional<std::string> AskModule(Function* pfnAsk, const char* szAddress, const char* szOID, Arguments... manner) {
    // Zeroed, so that a module which writes nothing leaves an empty text.
    char szAnswer[260] = {};
    if (!pfnAsk) return {};
    const INT nResult = pfnAsk(szAddress, szOID, szAnswer, sizeof szAnswer, manner...);
    // Silence takes both signs: an empty buffer and DEVICE_IS_SILENT. An empty buffer with another
    // result is an answer and comes back as an empty string; a text counts whatever the result
    // says.
    if (!*szAnswer && nResult == DEVICE_IS_SILENT) return {};
    NoteAnswer(szAddress);
    // The bound matters when the module fills all 260 bytes and leaves no terminating zero.
    return std::string(szAnswer, strnlen(szAnswer, sizeof szAnswer));
}

}   // namespace

// The name is appended as it is, so the folder must end in a separator. The module handle has to
// stay the first field, because fields are initialized in the order of their declaration and the
// lookups need it.
DiscoveryDll::DiscoveryDll(const std::u16string& driverFolder)
    : m_hModule(LoadLibraryW((driverFolder + u"qvDiscover.dll").c_str())),
      m_pfnGetSnmpRequest(FindExport<PFN_GETSNMPREQUEST>(m_hModule, "GetSnmpRequest")),
      m_pfnGetSnmpRequestV3(FindExport<PFN_GETSNMPREQUESTV3>(m_hModule, "GetSnmpRequestV3")),
      m_pfnDiscoverDevicesByOID(FindExport<PFN_DISCOVERDEVICESBYOID>(m_hModule, "DiscoverDevicesByOID")),
      m_pfnDiscoverSnmpV3(FindExport<PFN_DISCOVERSNMPV3>(m_hModule, "DiscoverSnmpV3")) {}

std::optional<std::string> DiscoveryDll::Ask(const char* szAddress, const char* szOID, const SNMP_QUESTION_KIND& kind,
                                             const char* szReadCommunity, const char* szWriteCommunity) const {
    return AskModule(m_pfnGetSnmpRequest, szAddress, szOID, kind.nMode, kind.nValue1, kind.nValue2, szReadCommunity, szWriteCommunity);
}

std::optional<std::string> DiscoveryDll::AskAsUser(const char* szAddress, const char* szOID, const SNMP_USER& user) const {
    // The numbers 2, 5 and 1 take the places that nMode, nValue1 and nValue2 have in Ask.
    return AskModule(m_pfnGetSnmpRequestV3, szAddress, szOID, 2, 5, 1, user.szName, user.bAuthentication, user.szAuthenticationPassword,
                     user.bPrivacy, user.szPrivacyPassword, user.szAuthenticationProtocol, user.szPrivacyProtocol);
}

void DiscoveryDll::Discover(HWND hwnd, UINT uMessage, bool bIPv6, const WCHAR* szReadCommunity, const WCHAR* szWriteCommunity) const {
    // The work buffer and the widened object id live just as long as this call, so the module must
    // be done with them when it returns.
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

// A module without this export counts as one that can't do it.
bool DiscoveryDll::CanDiscoverIPv6() const {
    const auto pfnIsSupported = FindExport<BYTE (*)()>(m_hModule, "IsIPv6Supported");
    return pfnIsSupported && pfnIsSupported();
}

// Without the export nothing is interrupted, and a running call goes on to its own end.
void DiscoveryDll::Stop() const {
    if (const auto pfnStop = FindExport<void (*)()>(m_hModule, "StopDiscoverSnmp")) pfnStop();
}
