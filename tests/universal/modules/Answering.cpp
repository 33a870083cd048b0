#include "tests/universal/modules/Answering.h"
#include "platform/kernel.h"

#define EXPORTED extern "C" __attribute__((visibility("default")))

static AnswerQuestion g_pfnAnswer = nullptr;

static std::string Narrow(const WCHAR* szText) { return {szText, szText + std::char_traits<WCHAR>::length(szText)}; }

EXPORTED void SetAnswer(AnswerQuestion pfnAnswer) { g_pfnAnswer = pfnAnswer; }

EXPORTED void GetSnmpRequest(const char* szHost, const char* szObjectId, char* szAnswer, INT cbAnswer, INT nMode, INT, INT,
                             const char* szRead, const char* szWrite) {
    const std::string manner = std::to_string(nMode) + " " + szRead + " " + szWrite;
    StringCchCopyA(szAnswer, cbAnswer, g_pfnAnswer(szHost, szObjectId, manner).c_str());
}

EXPORTED void GetSnmpRequestV3(const char* szHost, const char* szObjectId, char* szAnswer, INT cbAnswer, INT, INT, INT, const WCHAR* szUser,
                               BYTE bAuthentication, const WCHAR* szAuthenticationPassword, BYTE bPrivacy, const WCHAR* szPrivacyPassword,
                               const WCHAR* szAuthenticationProtocol, const WCHAR* szPrivacyProtocol) {
    const std::string manner = Narrow(szUser) + " " + (bAuthentication ? Narrow(szAuthenticationProtocol) + ":" : "-") +
                               Narrow(szAuthenticationPassword) + " " + (bPrivacy ? Narrow(szPrivacyProtocol) + ":" : "-") +
                               Narrow(szPrivacyPassword);
    StringCchCopyA(szAnswer, cbAnswer, g_pfnAnswer(szHost, szObjectId, manner).c_str());
}
