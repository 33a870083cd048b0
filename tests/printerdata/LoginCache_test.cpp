/*
 * Checks the cache that lets a user sign in again without the server. UpdateTPHCachedInfo takes
 * name, password and policies from a client, here one with fixed answers, and keeps them in the
 * user's registry. LoadTPHCachedInfoFromRegistry compares them with what the dialog left there and
 * fills the main settings. Load plays both the dialog and the reader, so a test must call the
 * update first, and the simulated clock decides whether the entry has expired.
 */
#include "printerdata/LoginCache.h"
#include <map>
#include "tests/printerdata/PrinterTest.h"

namespace {
// The clock counts in steps of 100 nanoseconds: 3600 seconds times 10,000,000.
constexpr ULONGLONG HOUR = 36'000'000'000;
constexpr WORD NO_CACHED_LOGIN = 9052, WRONG_LOGIN = 9053;

// A server that answers from tables.
class Client final : public QvpmClient {
public:
    // 11 is the user's name and 19 the password that are compared later; 12 is the text that ends
    // up in the main settings. A code not listed answers with an empty text.
    std::map<DWORD, host::Text> values{{11, u"Anna"}, {19, u"s3cret password"}, {12, u"s3cret \x65E5"}, {16, u"s3cret without"}};
    // 31 allows caching and 32 is its lifetime in hours. Codes not listed answer 0.
    std::map<DWORD, DWORD> policies{{31, 1}, {32, 24}};

    void Delete(DWORD) override {}
    BYTE GetValue(DWORD dwCode, void* pValue, DWORD* pcbValue) override {
        const host::Text& value = values[dwCode];
        const DWORD cbValue = static_cast<DWORD>((value.size() + 1) * sizeof(WCHAR));
        // The size includes the null. A buffer that is too small stays untouched.
        if (cbValue > *pcbValue) return FALSE;
        std::memcpy(pValue, value.c_str(), cbValue);
        return TRUE;
    }
    void SetValue(DWORD, const void*) override {}
    BYTE Login(HWND, const WCHAR*, const WCHAR*, const WCHAR*, const WCHAR*, const WCHAR*, BYTE, const char*, DWORD) override {
        return TRUE;
    }
    void GetPolicy(DWORD dwCode, void* pAnswer, DWORD) override { std::memcpy(pAnswer, &policies[dwCode], sizeof(DWORD)); }
    void Close() override {}
    BYTE LoginWithoutCredentials(HWND, const WCHAR*, const WCHAR*, const WCHAR*, BYTE, const char*, DWORD) override { return TRUE; }
};
}

class LoginCache : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        // Far enough from zero for a test to turn the clock back.
        host::Settings().clock = 1000 * HOUR;
        m_pPrinter = Open();
    }
    void TearDown() override {
        // The printer has to go before the base class takes down what it was opened on.
        m_pPrinter.reset();
        PrinterTest::TearDown();
    }

    // What the client's dialog leaves behind.
    static constexpr char16_t CLIENT_KEY[] = u"SOFTWARE\\Velmora Drun\\Sample Colour\\PolicyManager";
    static void Leave(const WCHAR* szValueName, DWORD dwType, const void* pData, SIZE_T cbData) {
        const RegKey hKey = CreateRegKey(HKEY_CURRENT_USER, CLIENT_KEY);
        RegSetValueExW(hKey.get(), szValueName, 0, dwType, static_cast<const BYTE*>(pData), static_cast<DWORD>(cbData));
    }
    static void Type(const host::Text& id, const host::Text& password) {
        // Registry sizes are in bytes and include the null: "Anna" takes 10.
        Leave(u"QzQvpmIDInput_Temp", REG_SZ, id.c_str(), (id.size() + 1) * 2);
        Leave(u"QzQvpmPassInput_Temp", REG_SZ, password.c_str(), (password.size() + 1) * 2);
    }
    static bool IsAnythingLeft() {
        const RegKey hKey = OpenRegKey(HKEY_CURRENT_USER, CLIENT_KEY, KEY_READ);
        for (const WCHAR* szValueName : {u"QzQvpmIDInput_Temp", u"QzQvpmPassInput_Temp", u"IsLoginCanceled"})
            if (RegQueryValueExW(hKey.get(), szValueName, nullptr, nullptr, nullptr, nullptr) == ERROR_SUCCESS) return true;
        return false;
    }

    // TRUE without a message, or the number of the one shown.
    int Load(const host::Text& id, const host::Text& password, BYTE bMode = 0) {
        Type(id, password);
        host::TakeMessages();
        const BOOL bLoaded = LoadTPHCachedInfoFromRegistry(m_pPrinter.get(), &m_main, bMode);
        // Whatever the outcome, the typed name and password and the mark for cancelling must be
        // gone from the registry after loading.
        EXPECT_FALSE(IsAnythingLeft());
        const std::vector<host::Message> messages = host::TakeMessages();
        EXPECT_LE(messages.size(), bLoaded ? 0u : 1u);
        if (messages.empty()) return bLoaded;
        // Messages carry only their text, so the number is found by comparing it with the driver's
        // own strings. A text that fits neither gives -1, which no test expects.
        for (WORD wText : {NO_CACHED_LOGIN, WRONG_LOGIN}) {
            WCHAR szText[400];
            m_pPrinter->GetString(wText, szText, 400, nullptr, FALSE, 0);
            if (messages[0].text == szText) return wText;
        }
        return -1;
    }

    PrinterData m_pPrinter;
    Client m_client;
    PD_MAIN m_main{};
};

TEST_F(LoginCache, LetsTheSameUserGoOnWithThePoliciesOfTheServer) {
    m_client.policies.insert({{2, 1}, {5, 9}, {8, 4}, {4, 1}, {3, 2}, {6, 5}, {20, 1}});
    m_pPrinter->UpdateTPHCachedInfo(&m_client, 0);
    m_main.Qvpm.dwForceFlags = 0x80000201;
    ASSERT_EQ(Load(u"Anna", u"s3cret password"), TRUE);
    // Of the earlier flags 0x80000000 and 0x200 stay and the lowest bit goes; the policies add
    // bits 1, 2, 3, 6 and 8, which makes 0x8000034E.
    EXPECT_EQ(m_main.Qvpm.dwForceFlags, 0x80000200 | 1u << 1 | 1u << 2 | 1u << 3 | 1u << 6 | 1u << 8);
    // The 9 comes from policy 5, and the 4 below from policy 8.
    EXPECT_EQ(m_main.Qvpm.wPrintSize, 9);
    EXPECT_EQ(m_main.Qvpm.bForcedPagesPerSheet, 4);
    WCHAR szCredential[65];
    std::memcpy(szCredential, &m_main.Qvpm.abData, sizeof szCredential);
    EXPECT_EQ(host::Text(szCredential), u"s3cret \x65E5");

    // Upper and lower case count in both the name and the password.
    EXPECT_EQ(Load(u"anna", u"s3cret password"), WRONG_LOGIN);
    EXPECT_EQ(Load(u"Anna", u"S3cret password"), WRONG_LOGIN);
}

// It keeps passwords in the system's code page. Letters that are missing there would all be the same.
TEST_F(LoginCache, TakesNoPasswordThatItCantKeep) {
    m_client.values[19] = u"s3cret Юля";
    m_pPrinter->UpdateTPHCachedInfo(&m_client, 0);
    EXPECT_EQ(Load(u"Anna", u"s3cret ???"), NO_CACHED_LOGIN);
    m_client.values[19] = u"s3cret ???";
    m_pPrinter->UpdateTPHCachedInfo(&m_client, 0);
    // Turned into the code page, the typed letters would become the very question marks that are
    // stored, so they have to be refused before the comparison.
    EXPECT_EQ(Load(u"Anna", u"s3cret Юля"), WRONG_LOGIN);
    EXPECT_EQ(Load(u"Anna", u"s3cret ???"), TRUE);
}

TEST_F(LoginCache, HoldsNoPasswordInTheClear) {
    m_pPrinter->UpdateTPHCachedInfo(&m_client, 0);
    TPH_CACHED_INFO info;
    DWORD cbInfo = sizeof info;
    ASSERT_TRUE(m_pPrinter->GetUserReg("TernPrintHubCachedInfo", &info, &cbInfo));
    const std::string_view bytes(reinterpret_cast<const char*>(&info), sizeof info);
    EXPECT_EQ(bytes.find("s3c"), bytes.npos);
    // The same three letters as UTF-16, with a zero byte between them. The escape has three octal
    // digits so that the 3 behind it stays a letter.
    EXPECT_EQ(bytes.find(std::string_view("s\0003\0c", 5)), bytes.npos);
}

TEST_F(LoginCache, Expires) {
    m_pPrinter->UpdateTPHCachedInfo(&m_client, 0);
    host::Settings().clock += 24 * HOUR;
    EXPECT_EQ(Load(u"Anna", u"s3cret password"), TRUE);
    // After exactly 24 hours the entry still holds; one step of the clock later it doesn't.
    host::Settings().clock += 1;
    EXPECT_EQ(Load(u"Anna", u"s3cret password"), NO_CACHED_LOGIN);
    m_client.policies[31] = 0;
    m_pPrinter->UpdateTPHCachedInfo(&m_client, 0);
    // Makes the first entry only one step old again. If the update with caching forbidden had left
    // it in place, it would load here.
    host::Settings().clock -= 24 * HOUR;
    EXPECT_EQ(Load(u"Anna", u"s3cret password"), NO_CACHED_LOGIN);
}

TEST_F(LoginCache, IsForOneWayOfSigningIn) {
    m_pPrinter->UpdateTPHCachedInfo(&m_client, 1);
    // Entries made in mode 1 load with any password, but don't serve mode 0.
    EXPECT_EQ(Load(u"Anna", u"anything", 1), TRUE);
    EXPECT_EQ(Load(u"Anna", u"s3cret password", 0), NO_CACHED_LOGIN);
    constexpr DWORD CANCELED = 1;
    Leave(u"IsLoginCanceled", REG_DWORD, &CANCELED, sizeof CANCELED);
    // Cancelling is no error, so there is no message.
    EXPECT_EQ(Load(u"Anna", u"s3cret password", 0), FALSE);
}

// Scrambled by another installation, the password can't be read. It must not count as an empty one.
TEST_F(LoginCache, RefusesWhatItCannotRead) {
    m_pPrinter->UpdateTPHCachedInfo(&m_client, 0);
    RegDeleteKeyW(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Velmora\\DuRerevo");
    // The typed password is empty too, so a failed unscrambling that gave an empty text would let
    // the user in.
    EXPECT_EQ(Load(u"Anna", u""), NO_CACHED_LOGIN);
    // Five bytes are no whole TPH_CACHED_INFO; this is refused without a message.
    m_pPrinter->SetUserReg("TernPrintHubCachedInfo", "short", REG_BINARY, 5);
    EXPECT_EQ(Load(u"Anna", u""), FALSE);
}
