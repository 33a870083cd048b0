#include "common/CPasswordScrambler.h"
#include <algorithm>
#include <numeric>
#include <random>
#include "common/InstallationSecrets.h"
#include "tests/HostTest.h"

namespace {
using Bytes = host::Bytes;

std::string Read(const InstallationSecret& secret) {
    SecretBytes bytes;
    return ReadInstallationSecret(secret, bytes) == ERROR_SUCCESS ? reinterpret_cast<char*>(static_cast<BYTE*>(bytes)) : "";
}

void WriteValue(const InstallationSecret& secret, const std::string& value) {
    SetRegistryValue(HKEY_LOCAL_MACHINE, DRIVER_KEY, secret.szValueName, secret.dwType, value.data(), value.size());
}

// The stored form as other programs know it, written down plainly.
Bytes PlainImage(std::string text, SIZE_T cbImage) {
    const std::string pad = Read(SCRAMBLER_PAD), key = Read(SCRAMBLER_KEY);
    text.resize(cbImage);
    int state[256], i = 0, j = 0;
    std::iota(state, state + 256, 0);
    for (i = 0; i < 256; ++i) {
        j = (j + state[i] + key[i % key.size()]) % 256;
        std::swap(state[i], state[j]);
    }
    Bytes image;
    i = j = 0;
    for (SIZE_T n = 0; n < cbImage; ++n) {
        i = (i + 1) % 256;
        j = (j + state[i]) % 256;
        std::swap(state[i], state[j]);
        image.push_back(static_cast<BYTE>(text[n] ^ pad[n % 32] ^ state[(state[i] + state[j]) % 256]));
    }
    return image;
}
}

class PasswordScrambler : public HostTest {
protected:
    LONG Scramble(const std::string& text, Bytes& image) { return CPasswordScrambler().ScramblePassword(image, text.c_str()); }
    LONG Unscramble(const Bytes& image, std::string& text) {
        text.assign(image.size(), '?');
        return CPasswordScrambler().UnscramblePassword(text.data(), image);
    }
};

TEST_F(PasswordScrambler, RandomTextsAgreeWithThePlainFormAndComeBack) {
    ASSERT_EQ(CreateInstallationSecrets(), 0);
    std::mt19937 random(7);
    for (int round = 0; round < 500; ++round) {
        Bytes image(1 + random() % 100);
        std::string text(random() % image.size(), ' ');
        for (char& ch : text) ch = static_cast<char>(1 + random() % 255);
        ASSERT_EQ(Scramble(text, image), static_cast<LONG>(image.size()));
        ASSERT_EQ(image, PlainImage(text, image.size()));
        std::string back;
        ASSERT_EQ(Unscramble(image, back), static_cast<LONG>(text.size()));
        ASSERT_EQ(back.c_str(), text);
    }
}

TEST_F(PasswordScrambler, RefusesATextThatCouldNotBeReadBack) {
    ASSERT_EQ(CreateInstallationSecrets(), 0);
    Bytes image(5, 0xEE);
    EXPECT_EQ(Scramble("12345", image), -1);
    EXPECT_EQ(Scramble("123456", image), -1);
    EXPECT_EQ(CPasswordScrambler().ScramblePassword(image, nullptr), -1);
    EXPECT_EQ(CPasswordScrambler().ScramblePassword({}, ""), -1);
    EXPECT_EQ(image, Bytes(5, 0xEE));
    std::string text;
    EXPECT_EQ(Unscramble(PlainImage("12345", 5), text), -1);
    EXPECT_EQ(text, std::string(5, '\0'));
}

TEST_F(PasswordScrambler, NoImageOfATextLooksLikeNoPassword) {
    for (int installation = 0; installation < 20; ++installation) {
        host::Stop();
        host::Start(m_folder);
        ASSERT_EQ(CreateInstallationSecrets(), 0);
        for (int ch = ' '; ch < 256; ++ch) {
            Bytes image(2);
            Scramble(std::string(1, static_cast<char>(ch)), image);
            EXPECT_NE(image[0], 0);
        }
    }
}

TEST_F(PasswordScrambler, StoresNothingWithoutTheInstallationsSecrets) {
    Bytes image(9, 0xEE);
    std::string text;
    EXPECT_EQ(Scramble("secret", image), -1);
    EXPECT_EQ(image, Bytes(9, 0xEE));
    EXPECT_EQ(Unscramble(image, text), -1);
    EXPECT_EQ(text, std::string(9, '\0'));
    EXPECT_TRUE(CPasswordScrambler::HasData(image));
    EXPECT_FALSE(CPasswordScrambler::HasData(Bytes(9)));
    EXPECT_FALSE(CPasswordScrambler::HasData({}));
}

class InstallationSecretsTest : public HostTest {};

TEST_F(InstallationSecretsTest, AreMadeOnceAndKept) {
    WriteValue(JOB_PASSWORD_PASSPHRASE, "twenty-nine letters it needs.");
    ASSERT_EQ(CreateInstallationSecrets(), 0);
    const std::string pad = Read(SCRAMBLER_PAD), key = Read(SCRAMBLER_KEY);
    EXPECT_EQ(pad.size(), 32u);
    EXPECT_EQ(key.size(), 14u);
    ASSERT_EQ(CreateInstallationSecrets(), 0);
    EXPECT_EQ(Read(SCRAMBLER_PAD), pad);
    EXPECT_EQ(Read(SCRAMBLER_KEY), key);
    EXPECT_EQ(Read(JOB_PASSWORD_PASSPHRASE), "twenty-nine letters it needs.");
}

TEST_F(InstallationSecretsTest, AnotherFormIsReportedNotReplaced) {
    for (const std::string& key : {std::string("too short"), std::string(40, 'x'), std::string("fourteen\x01 char")}) {
        WriteValue(SCRAMBLER_KEY, key);
        EXPECT_EQ(CreateInstallationSecrets(), static_cast<LONG>(ERROR_INVALID_DATA));
        EXPECT_EQ(Read(SCRAMBLER_PAD), "");
    }
    host::Settings().administrator = false;
    EXPECT_NE(CreateInstallationSecrets(), 0);
}
