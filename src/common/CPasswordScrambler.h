// Stored passwords and job ids aren't plain text: they are scrambled with the pad and the key of the installation
// (see InstallationSecrets.h). Without those nothing is scrambled or read back.
#pragma once
#include "common/InstallationSecrets.h"
#include "platform/base.h"

class CPasswordScrambler {
public:
    CPasswordScrambler() = default;
    ~CPasswordScrambler();

    // What both answer when the installation's secrets can't be read just now, which says nothing about text or image.
    static constexpr LONG UNREADY = -2;

    // The image has exactly the length given, which must have room for the text's terminator. Answers that length, or
    // less than 0 with nothing written.
    LONG ScramblePassword(void* pImage, const char* szText, LONG cbImage);
    // Writes cbImage bytes of text and answers its length; less than 0 with an empty text when the image isn't one of ours.
    LONG UnscramblePassword(char* szText, const void* pImage, LONG cbImage);
    static bool HasData(const void* pImage, LONG cbImage);   // a value that was never written holds only zeros

    void Rc4SetKey(const BYTE* pKey, DWORD cbKey);
    void Rc4Crypt(BYTE* pData, DWORD cbData);

private:
    LONG ReadInstalledSecrets(SecretBytes& pad);   // 0, or what the caller answers

    BYTE m_abState[256];
    BYTE m_bFirst, m_bSecond;   // the two places of the key stream
};
