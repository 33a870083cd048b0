// The client of a print-management server, with the server in it: its users and policies are values of the computer's registry.
//   users      one value for each user: its name, and the password as text
//   policies   the answer to question N in the value "N"; a missing one is 0
// Without the key of the policies the server can't be reached.
#include <cstring>
#include <map>
#include <memory>
#include <string>
#include "api/QvpmClient.h"
#include "platform/registry.h"

namespace {

constexpr WCHAR USERS[] = u"SOFTWARE\\Velmora\\Print Server\\Users", POLICIES[] = u"SOFTWARE\\Velmora\\Print Server\\Policies";
constexpr DWORD USER_NAME = 11, PASSWORD = 12, JOB_CREDENTIAL = 16, LOGIN_PASSWORD = 19;
constexpr DWORD QUESTION_LIMIT = 23, QUESTION_USED = 24;   // answered with fractions

struct KeyCloser {
    void operator()(HKEY hKey) const { RegCloseKey(hKey); }
};
using Key = std::unique_ptr<HKEY__, KeyCloser>;

Key Open(const WCHAR* szPath) {
    HKEY hKey = nullptr;
    RegOpenKeyExW(HKEY_LOCAL_MACHINE, szPath, 0, KEY_READ, &hKey);
    return Key(hKey);
}

class Client final : public QvpmClient {
public:
    void Delete(DWORD) override { delete this; }

    BYTE GetValue(DWORD dwCode, void* pValue, DWORD* pcbValue) override {
        const auto text = m_texts.find(dwCode);
        if (text == m_texts.end() || !pcbValue) return FALSE;
        const DWORD cbText = static_cast<DWORD>((text->second.size() + 1) * sizeof(WCHAR));
        if (pValue) std::memcpy(pValue, text->second.c_str(), std::min(cbText, *pcbValue));
        *pcbValue = cbText;
        return TRUE;
    }
    void SetValue(DWORD, const void*) override {}   // this server treats all programs alike

    BYTE Login(HWND, const WCHAR*, const WCHAR*, const WCHAR* szLoginID, const WCHAR* szPassword, const WCHAR*, BYTE, const char*,
               DWORD) override {
        WCHAR szExpected[260] = {};
        DWORD cbExpected = sizeof szExpected - sizeof(WCHAR);
        const Key hUsers = Open(USERS);
        const bool bKnown =
            Open(POLICIES) && hUsers && *szLoginID &&
            RegQueryValueExW(hUsers.get(), szLoginID, nullptr, nullptr, reinterpret_cast<BYTE*>(szExpected), &cbExpected) == ERROR_SUCCESS;
        if (!bKnown || wcscmp(szExpected, szPassword) != 0) return FALSE;
        m_texts = {{USER_NAME, szLoginID}, {PASSWORD, szPassword}, {JOB_CREDENTIAL, szLoginID}, {LOGIN_PASSWORD, szPassword}};
        return TRUE;
    }
    BYTE LoginWithoutCredentials(HWND, const WCHAR*, const WCHAR*, const WCHAR*, BYTE, const char*, DWORD) override {
        return Open(POLICIES) != nullptr;
    }

    void GetPolicy(DWORD dwCode, void* pAnswer, DWORD) override {
        const Key hPolicies = Open(POLICIES);
        const std::string name = std::to_string(dwCode);
        const std::u16string wideName(name.begin(), name.end());
        DWORD dwValue = 0, cbValue = sizeof dwValue;
        if (hPolicies) RegQueryValueExW(hPolicies.get(), wideName.c_str(), nullptr, nullptr, reinterpret_cast<BYTE*>(&dwValue), &cbValue);
        if (dwCode == QUESTION_USED || dwCode == QUESTION_LIMIT) {
            const double dValue = dwValue;
            std::memcpy(pAnswer, &dValue, sizeof dValue);
        } else {
            std::memcpy(pAnswer, &dwValue, sizeof dwValue);
        }
    }
    void Close() override { m_texts.clear(); }

private:
    std::map<DWORD, std::u16string> m_texts;   // of who is signed in
};

}   // namespace

EXPORTED QvpmClient* GetClass(const WCHAR*) { return new Client; }
