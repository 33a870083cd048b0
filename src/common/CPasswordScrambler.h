// Stored passwords and job ids aren't plain text: they are scrambled with the pad and the key of the installation
// (see InstallationSecrets.h). Without those nothing is scrambled or read back.
#pragma once
#include <span>
#include "common/InstallationSecrets.h"
#include "platform/base.h"

class CPasswordScrambler {
public:
    CPasswordScrambler() = default;
    ~CPasswordScrambler();

    // What both answer when the installation's secrets can't be read just now, which says nothing about text or image.
    static constexpr LONG UNREADY = -2;

    // The image is filled, and must have room for the text's terminator. Answers its length, or less than 0 with nothing written.
    LONG ScramblePassword(std::span<BYTE> image, const char* szText);
    // Writes as many bytes of text as the image has, and answers the text's length; less than 0 with an empty text when the image isn't
    // one of ours.
    LONG UnscramblePassword(char* szText, std::span<const BYTE> image);
    static bool HasData(std::span<const BYTE> image);   // a value that was never written holds only zeros

    void Rc4SetKey(std::span<const BYTE> key);
    void Rc4Crypt(std::span<BYTE> data);

private:
    LONG ReadInstalledSecrets(SecretBytes& pad);   // 0, or what the caller answers

    BYTE m_abState[256];
    BYTE m_bFirst, m_bSecond;   // the two places of the key stream
};
