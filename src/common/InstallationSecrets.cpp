#include "common/InstallationSecrets.h"
#include <algorithm>
#include <random>
#include "common/CPasswordScrambler.h"

namespace {
struct ByteRange {
    BYTE bFirst, bLast;
};
ByteRange GetAllowedBytes(const InstallationSecret& secret) { return secret.dwType == REG_SZ ? ByteRange{' ', '~'} : ByteRange{1, 0xFF}; }

void MakeRandom(const InstallationSecret& secret, BYTE* pSecret) {
    const auto [bFirst, bLast] = GetAllowedBytes(secret);
    std::random_device random;
    std::uniform_int_distribution<int> bytes(bFirst, bLast);
    std::generate_n(pSecret, secret.cbSecret, [&] { return static_cast<BYTE>(bytes(random)); });
}

// Readers take a stored image that begins with 0 for "no password". With a control character in front of an empty
// text's image, no text gives such an image.
bool KeepsImagesFromLookingEmpty(const BYTE* pPad, const BYTE* pKey) {
    BYTE bFirst = pPad[0];
    CPasswordScrambler scrambler;
    scrambler.Rc4SetKey({pKey, SCRAMBLER_KEY.cbSecret});
    scrambler.Rc4Crypt({&bFirst, 1});
    return bFirst > 0 && bFirst < ' ';
}

LONG Write(const InstallationSecret& secret, const BYTE* pSecret) {
    HKEY hKey = nullptr;
    LONG lResult = RegCreateKeyExA(HKEY_LOCAL_MACHINE, DRIVER_KEY, 0, nullptr, 0, KEY_SET_VALUE, nullptr, &hKey, nullptr);
    if (lResult != ERROR_SUCCESS) return lResult;
    lResult = RegSetValueExA(hKey, secret.szValueName, 0, secret.dwType, pSecret, secret.cbSecret + (secret.dwType == REG_SZ));
    RegCloseKey(hKey);
    return lResult;
}
}

LONG ReadInstallationSecret(const InstallationSecret& secret, SecretBytes& bytes) {
    BYTE* const pSecret = bytes;
    DWORD cbSecret = SecretBytes::GetCapacity();
    const LONG lResult = ReadDriverValue(secret.szValueName, pSecret, &cbSecret);
    if (lResult == ERROR_MORE_DATA) return ERROR_INVALID_DATA;
    if (lResult != ERROR_SUCCESS) return lResult;
    if (secret.dwType == REG_SZ && cbSecret > 0 && pSecret[cbSecret - 1] == 0) --cbSecret;
    const auto [bFirst, bLast] = GetAllowedBytes(secret);
    const bool bValid =
        cbSecret == secret.cbSecret && std::all_of(pSecret, pSecret + cbSecret, [=](BYTE b) { return b >= bFirst && b <= bLast; });
    return bValid ? ERROR_SUCCESS : ERROR_INVALID_DATA;
}

LONG CreateInstallationSecrets() {
    SecretBytes pad, key, passphrase;
    const LONG lPad = ReadInstallationSecret(SCRAMBLER_PAD, pad);
    const LONG lKey = ReadInstallationSecret(SCRAMBLER_KEY, key);
    const LONG lPassphrase = ReadInstallationSecret(JOB_PASSWORD_PASSPHRASE, passphrase);
    for (LONG lResult : {lPad, lKey, lPassphrase})
        if (lResult != ERROR_SUCCESS && lResult != ERROR_FILE_NOT_FOUND) return lResult;

    const bool bScramblerIsComplete = !lPad && !lKey;
    while (!bScramblerIsComplete) {
        if (lPad) MakeRandom(SCRAMBLER_PAD, pad);
        if (lKey) MakeRandom(SCRAMBLER_KEY, key);
        if (KeepsImagesFromLookingEmpty(pad, key)) break;
    }
    if (lPassphrase) MakeRandom(JOB_PASSWORD_PASSPHRASE, passphrase);

    LONG lResult = ERROR_SUCCESS;
    if (lPad) lResult = Write(SCRAMBLER_PAD, pad);
    if (lKey && !lResult) lResult = Write(SCRAMBLER_KEY, key);
    if (lPassphrase && !lResult) lResult = Write(JOB_PASSWORD_PASSPHRASE, passphrase);
    return lResult;
}
