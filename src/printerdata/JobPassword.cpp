/*
 * Enciphers a password under a key made from the installation's passphrase and a random salt, and
 * returns it as Base64 text. The bytes are a header with the salt, followed by the enciphered
 * text. As the salt is new for each call, the same password gives a different text each time.
 */
#include "printerdata/JobPassword.h"
#include <cstdio>
#include <cstring>
#include <vector>
#include "common/CryptoLib.h"
#include "common/InstallationSecrets.h"

namespace {
constexpr SIZE_T SALT_SIZE = 8;
// These 16 bytes go out as they are: the mark has no terminator, and the reader takes the salt
// from behind it to make the same key.
struct Header {
    char szMark[8] = {'S', 'a', 'l', 't', 'e', 'd', '_', '_'};
    BYTE abSalt[SALT_SIZE] = {};
};

struct CipherKey {
    SecretText<BYTE, EVP_MAX_KEY_LENGTH> key;
    SecretText<BYTE, EVP_MAX_IV_LENGTH> vector;
};

bool MakeKey(const BYTE* pSalt, CipherKey* pKey) {
    // Part of the format, like the SHA-256: another count gives a key that the reader doesn't
    // arrive at.
    constexpr int ROUNDS = 1;
    SecretBytes passphrase;
    return ReadInstallationSecret(JOB_PASSWORD_PASSPHRASE, passphrase) == ERROR_SUCCESS &&
           EVP_BytesToKey(EVP_aes_256_cbc(), EVP_sha256(), pSalt, passphrase, JOB_PASSWORD_PASSPHRASE.cbSecret, ROUNDS, pKey->key,
                          pKey->vector);
}

// Appends the enciphered text.
bool Encrypt(CipherKey& key, const char* szText, std::vector<BYTE>* pBytes) {
    const CipherContext context(EVP_CIPHER_CTX_new());
    const int cbText = static_cast<int>(strlen(szText));
    const SIZE_T cbBefore = pBytes->size();
    int cbBody = 0, cbEnd = 0;
    // Padding adds 1 to 16 bytes. pBody is taken only afterwards, because resizing may move the
    // data.
    pBytes->resize(cbBefore + cbText + EVP_MAX_BLOCK_LENGTH);
    BYTE* const pBody = pBytes->data() + cbBefore;
    if (!context || !EVP_EncryptInit_ex(context.get(), EVP_aes_256_cbc(), nullptr, key.key, key.vector) ||
        !EVP_EncryptUpdate(context.get(), pBody, &cbBody, reinterpret_cast<const BYTE*>(szText), cbText) ||
        !EVP_EncryptFinal_ex(context.get(), pBody + cbBody, &cbEnd)) {
        ERR_print_errors_fp(stderr);
        return false;
    }
    pBytes->resize(cbBefore + cbBody + cbEnd);
    return true;
}
}

std::optional<std::string> EncryptJobPasswordText(const char* szPassword) {
    Header header;
    CipherKey key;
    if (RAND_bytes(header.abSalt, SALT_SIZE) != 1 || !MakeKey(header.abSalt, &key)) return {};
    const BYTE* const pHeader = reinterpret_cast<const BYTE*>(&header);
    std::vector<BYTE> bytes(pHeader, pHeader + sizeof header);
    if (!Encrypt(key, szPassword, &bytes)) return {};
    // Each 3 bytes begun become 4 characters: a password of 8 characters makes 16 + 16 bytes and
    // so 44 characters. The encoder's result leaves out the terminator, and the text is cut to it.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');   // and the terminator that the encoder writes
    text.resize(EVP_EncodeBlock(reinterpret_cast<BYTE*>(text.data()), bytes.data(), static_cast<int>(bytes.size())));
    return text;
}
