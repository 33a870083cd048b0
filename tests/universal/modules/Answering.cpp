/*
 * Lets a test play the network: it answers the questions put to devices and reports the devices
 * found. The test hands in its functions through SetAnswer() and SetDiscovery(), which keep them
 * in globals. Both request functions write the way of asking into one text and pass it through
 * Answer() to the test. SetAnswer() must come before the first request, while a search without
 * SetDiscovery() finds nothing.
 */
#include "tests/universal/modules/Answering.h"
#include "api/DiscoveryAnswer.h"
#include "platform/kernel.h"
#include "platform/windows.h"

#define EXPORTED extern "C" __attribute__((visibility("default")))

static AnswerQuestion g_pfnAnswer = nullptr;
static Discovery g_discovery{[](bool, const ReportDevice&) {}, nullptr};   // finds none

static std::string Narrow(const WCHAR* szText) { return {szText, szText + std::char_traits<WCHAR>::length(szText)}; }

static INT Answer(const char* szHost, const char* szObjectId, char* szAnswer, INT cbAnswer, const std::string& manner) {
    constexpr INT ANYTHING = 77;
    const std::optional<std::string> answer = g_pfnAnswer(szHost, szObjectId, manner);
    // A longer answer is cut to cbAnswer, final null included. Without an answer the buffer stays
    // untouched.
    if (answer) StringCchCopyA(szAnswer, cbAnswer, answer->c_str());
    return answer ? ANYTHING : DEVICE_IS_SILENT;
}

EXPORTED void SetAnswer(AnswerQuestion pfnAnswer) { g_pfnAnswer = pfnAnswer; }

EXPORTED void SetDiscovery(const Discovery* pDiscovery) { g_discovery = *pDiscovery; }

EXPORTED void DiscoverDevicesByOID(HWND hwnd, UINT uMessage, INT, INT nIPv6, const WCHAR*, void*, const WCHAR*, const WCHAR*) {
    g_discovery.pfnDiscover(nIPv6, [=](const char* szAddress, const char* szDescription) {
        // SendMessageW returns only when the window has dealt with the message, so both texts need
        // to live no longer than this call.
        SendMessageW(hwnd, uMessage, reinterpret_cast<WPARAM>(szAddress), reinterpret_cast<LPARAM>(szDescription));
    });
}
EXPORTED void StopDiscoverSnmp() {
    if (g_discovery.pfnStop) g_discovery.pfnStop();
}
EXPORTED BYTE IsIPv6Supported() { return TRUE; }

EXPORTED INT GetSnmpRequest(const char* szHost, const char* szObjectId, char* szAnswer, INT cbAnswer, INT nMode, INT, INT,
                            const char* szRead, const char* szWrite) {
    const std::string manner = std::to_string(nMode) + " " + szRead + " " + szWrite;
    return Answer(szHost, szObjectId, szAnswer, cbAnswer, manner);
}

EXPORTED INT GetSnmpRequestV3(const char* szHost, const char* szObjectId, char* szAnswer, INT cbAnswer, INT, INT, INT, const WCHAR* szUser,
                              BYTE bAuthentication, const WCHAR* szAuthenticationPassword, BYTE bPrivacy, const WCHAR* szPrivacyPassword,
                              const WCHAR* szAuthenticationProtocol, const WCHAR* szPrivacyProtocol) {
    // User "eva" with "SHA" and password "a", but no privacy and an empty password, gives "eva
    // SHA:a -".
    const std::string manner = Narrow(szUser) + " " + (bAuthentication ? Narrow(szAuthenticationProtocol) + ":" : "-") +
                               Narrow(szAuthenticationPassword) + " " + (bPrivacy ? Narrow(szPrivacyProtocol) + ":" : "-") +
                               Narrow(szPrivacyPassword);
    return Answer(szHost, szObjectId, szAnswer, cbAnswer, manner);
}
