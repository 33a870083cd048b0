// The passwords that guard a printer's settings. They are stored scrambled; a removed one leaves zeros.
#pragma once
#include <vector>
#include "options/StagedSettings.h"

class SettingsPassword {
public:
    static SettingsPassword Administrator(StagedSettings& staged) { return {staged, "Password", 0}; }
    static SettingsPassword GuiLock(StagedSettings& staged) { return {staged, "ZUDPassword", GUI_LOCK_SIZE}; }
    static constexpr SIZE_T GUI_LOCK_SIZE = 32, LONGEST = 259;

    bool CanBeRead() const;
    bool IsSet() const;                  // or may be: it protects what it protected as long as it can't be read
    bool Is(const char* szText) const;   // compared with case; an empty text is right when there is none
    bool Fits(const char* szText) const;
    std::vector<BYTE> Set(const char* szText);   // answers what was staged; empty when it couldn't be scrambled
    void Remove();

private:
    SettingsPassword(StagedSettings& staged, const char* szValueName, SIZE_T cbImage)
        : m_staged(staged), m_szValueName(szValueName), m_cbImage(cbImage) {}
    using Text = SecretText<char, LONGEST + 1>;
    bool Read(Text& text) const;   // false when it can't be read

    StagedSettings& m_staged;
    const char* m_szValueName;
    SIZE_T m_cbImage;   // 0: as long as the text with its terminator
};
