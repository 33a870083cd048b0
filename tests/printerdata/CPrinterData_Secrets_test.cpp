/*
 * Tests how a printer object protects job passwords and how it reads scrambled ids and passwords
 * back. The secrets are written to the driver's registry key, the object works with them, and the
 * openssl command line tool plays the printer that deciphers the result. Before each test the
 * fixture stores a passphrase of sufficient length and sets a model; the tests then vary the
 * passphrase, the model, the random generator or the stored image, and look at what the object
 * answers.
 */
#include <openssl/rand.h>
#include <cstdio>
#include <cstdlib>
#include "common/CPasswordScrambler.h"
#include "common/TextConvert.h"
#include "tests/printerdata/ModelChoice.h"
#include "tests/printerdata/OpenPrinterTest.h"

namespace {
constexpr char PASSPHRASE[] = "s3cret passphrase, 29 letters";
static_assert(sizeof PASSPHRASE == 30);

// Stores exactly the bytes of the view. For REG_SZ this leaves out the terminating zero, so a
// reader has to end the text itself.
void WriteSecret(const char* szValueName, DWORD dwType, std::string_view secret) {
    HKEY hKey;
    RegOpenKeyExA(HKEY_LOCAL_MACHINE, DRIVER_KEY, 0, KEY_ALL_ACCESS, &hKey);
    RegSetValueExA(hKey, szValueName, 0, dwType, reinterpret_cast<const BYTE*>(secret.data()), static_cast<DWORD>(secret.size()));
    RegCloseKey(hKey);
}
void WritePassphrase(const char* szPassphrase) { WriteSecret("JobPasswordPassphrase", REG_SZ, szPassphrase); }

// What a printer does with it.
std::string Decipher(const std::string& text) {
    setenv("PASSPHRASE", PASSPHRASE, 1);
    // Base64 has no quote character, so the text cannot end the quoted argument. The option -A
    // expects it on a single line, and printf adds no line end.
    const std::string command = "printf %s '" + text + "' | openssl enc -d -aes-256-cbc -md sha256 -a -A -pass env:PASSPHRASE 2>/dev/null";
    FILE* pOutput = popen(command.c_str(), "r");
    std::string result;
    for (int ch; (ch = fgetc(pOutput)) != EOF;) result += static_cast<char>(ch);
    // When openssl gives up, the answer is a sentence that equals none of the passwords, so the
    // comparison fails with a readable message.
    return pclose(pOutput) == 0 ? result : "openssl could not read it";
}

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"   // still the way to a generator that fails
// While an object of this type lives, OpenSSL's generator fails for the whole process, as its
// bytes function returns 0. Passing null on destruction brings back the default method.
struct NoRandomBytes {
    NoRandomBytes() { RAND_set_rand_method(&METHOD); }
    ~NoRandomBytes() { RAND_set_rand_method(nullptr); }
    static constexpr RAND_METHOD METHOD{nullptr, [](unsigned char*, int) { return 0; }, nullptr, nullptr, nullptr, nullptr};
};
#pragma GCC diagnostic pop
}

class PrinterSecrets : public OpenPrinterTest {
protected:
    void SetUp() override {
        OpenPrinterTest::SetUp();
        WritePassphrase(PASSPHRASE);
        // Both numbers matter: with 50 as the second, the job password is passed on as it is, and
        // with 2 as the first, a null text is counted as 0xFFFFFFFF.
        SetModel(*m_pPrinter, 3, 88);
    }
};

TEST_F(PrinterSecrets, PrintersWithThePassphraseReadTheJobPassword) {
    // openssl puts 16 bytes of mark and salt in front and pads to the next multiple of 16, adding
    // a whole block if the length already is one. So 15 bytes give 16 + 16 = 32, in base64 44
    // characters, and 16 bytes give 48, or 64 characters. 1503 bytes give 1520, or 2028; one more
    // would give 2048 characters and is answered with an empty text.
    for (const auto& [cbPassword, cchText] : {std::pair<SIZE_T, SIZE_T>{1, 44}, {15, 44}, {16, 64}, {1503, 2028}}) {
        const std::string password(cbPassword, 'p');
        const std::string text = m_pPrinter->EncryptJobPassword(password.c_str());
        EXPECT_EQ(text.size(), cchText);
        EXPECT_EQ(Decipher(text), password);
        // The salt is new for each call, so the same password gives another text. The first one is
        // held in a string of its own and stays as it was.
        EXPECT_NE(text, m_pPrinter->EncryptJobPassword(password.c_str()));
    }
    EXPECT_STREQ(m_pPrinter->EncryptJobPassword(""), "");
    EXPECT_STREQ(m_pPrinter->EncryptJobPassword(std::string(1504, 'p').c_str()), "");
    const char szPassword[] = "s3cret";
    SetModel(*m_pPrinter, 3, 50);
    EXPECT_EQ(m_pPrinter->EncryptJobPassword(szPassword), szPassword);
}

TEST_F(PrinterSecrets, SendsNoJobPasswordThatIsNotProtected) {
    {
        // The block ends the failure before the next expectation, which needs random bytes again.
        // Null means that no protected text could be made, unlike the empty text for an empty or
        // overlong password.
        const NoRandomBytes noRandomBytes;
        EXPECT_EQ(m_pPrinter->EncryptJobPassword("s3cret"), nullptr);
    }
    EXPECT_NE(m_pPrinter->EncryptJobPassword("s3cret"), nullptr);
    // The same object has just encrypted with the longer passphrase, so the null below also shows
    // that it looks the value up again.
    WritePassphrase("too short");
    EXPECT_EQ(m_pPrinter->EncryptJobPassword("s3cret"), nullptr);
}

TEST_F(PrinterSecrets, CountsCharactersAsThePrintersDo) {
    EXPECT_EQ(m_pPrinter->GetTextCharCount(nullptr), 0u);
    // The character in the middle takes two UTF-16 units and counts once, so four units give 3.
    // Counting stops at 257, however long the text is.
    EXPECT_EQ(m_pPrinter->GetTextCharCount(u"a\U0001F600b"), 3u);
    EXPECT_EQ(m_pPrinter->GetTextCharCount(host::Text(300, u'x').c_str()), 257u);
    SetModel(*m_pPrinter, 2, 88);
    EXPECT_EQ(m_pPrinter->GetTextCharCount(nullptr), 0xFFFFFFFFu);
}

TEST_F(PrinterSecrets, ReadsJobIdsOfAnyStoredLength) {
    const auto scramble = [](const std::string& text, SIZE_T cbImage) {
        host::Bytes image(cbImage);
        EXPECT_GT(CPasswordScrambler().ScramblePassword(image, text.c_str()), 0);
        return image;
    };
    // The call is not told the size of the buffer, which therefore has to hold the longest id, 32
    // characters and the terminator.
    const std::unique_ptr<char[]> szText(new char[33]);
    for (const auto& [image, expected] :
         std::vector<std::pair<host::Bytes, std::string>>{{scramble("1234", 5), "1234"},
                                                          {scramble("12345", 6), "12345"},
                                                          {scramble(std::string(32, 'x'), 33), std::string(32, 'x')},
                                                          {scramble("s3cret", 33), "s3cret"},
                                                          {host::Bytes(5), ""}}) {
        WriteValue("JobId", image);
        ASSERT_TRUE(m_pPrinter->GetScrambledRegData("JobId", szText.get()));
        EXPECT_EQ(szText.get(), expected);
    }
    EXPECT_FALSE(m_pPrinter->GetScrambledRegData("JobJSId", szText.get()));
}

TEST_F(PrinterSecrets, TakesScrambledPasswordsOutOfSettings) {
    // With other secrets the image might hold bytes that no text can carry.
    WriteSecret("ScramblerPad", REG_BINARY, std::string(32, 'C'));
    WriteSecret("ScramblerKey", REG_SZ, "fourteen chars");
    BYTE image[12] = {};
    WCHAR szElement[12];
    // Six characters and their terminator are scrambled into seven bytes. The zeros behind them
    // end the image as a string, so strlen gives 7 only if no scrambled byte is zero.
    ASSERT_EQ(CPasswordScrambler().ScramblePassword(std::span(image).first(7), "s3cret"), 7);
    const char* const szImage = reinterpret_cast<const char*>(image);
    ASSERT_EQ(strlen(szImage), 7u);
    ASSERT_TRUE(ConvertText(szElement, std::size(szElement), szImage, CP_ACP, Conversion::Forced));
    const host::Text element = szElement;
    const host::Text settings = u"<a>1</a><Pass>" + element + u"</Pass>";
    EXPECT_EQ(m_pPrinter->GetUnscrambledElementText(settings.c_str(), u"<Pass>", u"</Pass>"), host::Text(u"s3cret"));
    // In turn: no text at all, no end tag, no start tag, the tags in the wrong order, nothing
    // between them, and too much between them.
    for (const host::Text& damaged : {host::Text(), u"<Pass>" + element, element + u"</Pass>", u"</Pass>" + element + u"<Pass>",
                                      host::Text(u"<Pass></Pass>"), u"<Pass>" + host::Text(260, u'x') + u"</Pass>"})
        EXPECT_EQ(host::Text(m_pPrinter->GetUnscrambledElementText(damaged.c_str(), u"<Pass>", u"</Pass>")), u"");
}
