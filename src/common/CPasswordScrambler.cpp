#include "common/CPasswordScrambler.h"
#include <algorithm>
#include <cstring>
#include <numeric>
#include <utility>

namespace {
void ApplyPad(BYTE* pData, LONG cbData, const BYTE* pPad) {
    for (LONG i = 0; i < cbData; ++i) pData[i] ^= pPad[i % SCRAMBLER_PAD.cbSecret];
}
}

CPasswordScrambler::~CPasswordScrambler() { WipeMemory(this, sizeof *this); }

LONG CPasswordScrambler::ScramblePassword(void* pImage, const char* szText, LONG cbImage) {
    if (!pImage || !szText || cbImage <= 0) return -1;
    const SIZE_T cbText = strnlen(szText, cbImage);
    if (cbText >= static_cast<SIZE_T>(cbImage)) return -1;
    SecretBytes pad;
    if (const LONG lFailure = ReadInstalledSecrets(pad)) return lFailure;
    BYTE* const pBytes = static_cast<BYTE*>(pImage);
    std::memmove(pBytes, szText, cbText);
    std::fill(pBytes + cbText, pBytes + cbImage, BYTE{0});
    ApplyPad(pBytes, cbImage, pad);
    Rc4Crypt(pBytes, cbImage);
    return cbImage;
}

LONG CPasswordScrambler::UnscramblePassword(char* szText, const void* pImage, LONG cbImage) {
    if (!szText || !pImage || cbImage <= 0) return -1;
    BYTE* const pBytes = reinterpret_cast<BYTE*>(szText);
    SecretBytes pad;
    const LONG lFailure = ReadInstalledSecrets(pad);
    if (!lFailure) {
        std::memmove(pBytes, pImage, cbImage);
        Rc4Crypt(pBytes, cbImage);
        ApplyPad(pBytes, cbImage, pad);
        const LONG cbText = static_cast<LONG>(strnlen(szText, cbImage));
        if (cbText < cbImage) return cbText;
    }
    std::fill_n(szText, cbImage, '\0');
    return lFailure ? lFailure : -1;
}

bool CPasswordScrambler::HasData(const void* pImage, LONG cbImage) {
    const BYTE* const pBytes = static_cast<const BYTE*>(pImage);
    return pBytes && std::any_of(pBytes, pBytes + std::max(cbImage, 0), [](BYTE b) { return b != 0; });
}

LONG CPasswordScrambler::ReadInstalledSecrets(SecretBytes& pad) {
    SecretBytes key;
    LONG lResult = ReadInstallationSecret(SCRAMBLER_PAD, pad);
    if (lResult == ERROR_SUCCESS) lResult = ReadInstallationSecret(SCRAMBLER_KEY, key);
    if (lResult != ERROR_SUCCESS) return lResult == ERROR_FILE_NOT_FOUND || lResult == ERROR_INVALID_DATA ? -1 : UNREADY;
    Rc4SetKey(key, SCRAMBLER_KEY.cbSecret);
    return 0;
}

void CPasswordScrambler::Rc4SetKey(const BYTE* pKey, DWORD cbKey) {
    std::iota(std::begin(m_abState), std::end(m_abState), BYTE{0});
    BYTE bOther = 0;
    for (DWORD i = 0; i < std::size(m_abState); ++i) {
        bOther += m_abState[i] + pKey[i % cbKey];
        std::swap(m_abState[i], m_abState[bOther]);
    }
    m_bFirst = m_bSecond = 0;
}

void CPasswordScrambler::Rc4Crypt(BYTE* pData, DWORD cbData) {
    for (DWORD i = 0; i < cbData; ++i) {
        m_bSecond += m_abState[++m_bFirst];
        std::swap(m_abState[m_bFirst], m_abState[m_bSecond]);
        pData[i] ^= m_abState[static_cast<BYTE>(m_abState[m_bFirst] + m_abState[m_bSecond])];
    }
}
