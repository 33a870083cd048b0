#include "common/CPasswordScrambler.h"
#include <algorithm>
#include <cstring>
#include <numeric>
#include <utility>

namespace {
void ApplyPad(std::span<BYTE> data, const BYTE* pPad) {
    for (SIZE_T i = 0; i < data.size(); ++i) data[i] ^= pPad[i % SCRAMBLER_PAD.cbSecret];
}
}

CPasswordScrambler::~CPasswordScrambler() { WipeMemory(this, sizeof *this); }

LONG CPasswordScrambler::ScramblePassword(std::span<BYTE> image, const char* szText) {
    if (!szText) return -1;
    const SIZE_T cbText = strnlen(szText, image.size());
    if (cbText >= image.size()) return -1;
    SecretBytes pad;
    if (const LONG lFailure = ReadInstalledSecrets(pad)) return lFailure;
    std::memmove(image.data(), szText, cbText);
    std::ranges::fill(image.subspan(cbText), BYTE{0});
    ApplyPad(image, pad);
    Rc4Crypt(image);
    return static_cast<LONG>(image.size());
}

LONG CPasswordScrambler::UnscramblePassword(char* szText, std::span<const BYTE> image) {
    if (!szText || image.empty()) return -1;
    const std::span text(reinterpret_cast<BYTE*>(szText), image.size());
    SecretBytes pad;
    const LONG lFailure = ReadInstalledSecrets(pad);
    if (!lFailure) {
        std::memmove(text.data(), image.data(), image.size());
        Rc4Crypt(text);
        ApplyPad(text, pad);
        const SIZE_T cbText = strnlen(szText, text.size());
        if (cbText < text.size()) return static_cast<LONG>(cbText);
    }
    std::ranges::fill(text, BYTE{0});
    return lFailure ? lFailure : -1;
}

bool CPasswordScrambler::HasData(std::span<const BYTE> image) {
    return std::ranges::any_of(image, [](BYTE b) { return b != 0; });
}

LONG CPasswordScrambler::ReadInstalledSecrets(SecretBytes& pad) {
    SecretBytes key;
    LONG lResult = ReadInstallationSecret(SCRAMBLER_PAD, pad);
    if (lResult == ERROR_SUCCESS) lResult = ReadInstallationSecret(SCRAMBLER_KEY, key);
    if (lResult != ERROR_SUCCESS) return lResult == ERROR_FILE_NOT_FOUND || lResult == ERROR_INVALID_DATA ? -1 : UNREADY;
    Rc4SetKey(std::span<BYTE>(key).first(SCRAMBLER_KEY.cbSecret));
    return 0;
}

void CPasswordScrambler::Rc4SetKey(std::span<const BYTE> key) {
    std::iota(std::begin(m_abState), std::end(m_abState), BYTE{0});
    BYTE bOther = 0;
    for (DWORD i = 0; i < std::size(m_abState); ++i) {
        bOther += m_abState[i] + key[i % key.size()];
        std::swap(m_abState[i], m_abState[bOther]);
    }
    m_bFirst = m_bSecond = 0;
}

void CPasswordScrambler::Rc4Crypt(std::span<BYTE> data) {
    for (BYTE& b : data) {
        m_bSecond += m_abState[++m_bFirst];
        std::swap(m_abState[m_bFirst], m_abState[m_bSecond]);
        b ^= m_abState[static_cast<BYTE>(m_abState[m_bFirst] + m_abState[m_bSecond])];
    }
}
