#include "options/SettingsPassword.h"
#include "common/CPasswordScrambler.h"

bool SettingsPassword::Read(Text& text) const {
    const std::optional<StoredValue::Bytes> stored = m_staged.ReadRegData(m_szValueName).Take();
    if (!stored) return false;
    const std::vector<BYTE>& image = *stored;
    const SIZE_T cbImage = m_cbImage ? m_cbImage : image.size();
    const bool bComplete = cbImage != 0 && cbImage <= Text::GetCapacity() && cbImage <= image.size();
    if (!bComplete || (m_cbImage && !image[0])) return true;
    const std::span field = std::span(image).first(cbImage);
    return !CPasswordScrambler::HasData(field) || CPasswordScrambler().UnscramblePassword(text, field) != CPasswordScrambler::UNREADY;
}

bool SettingsPassword::CanBeRead() const { return !m_staged.ReadRegData(m_szValueName).IsUnreadable(); }

bool SettingsPassword::IsSet() const {
    Text text;
    return !Read(text) || *static_cast<const char*>(text);
}

bool SettingsPassword::Is(const char* szText) const {
    Text text;
    return Read(text) && std::strcmp(text, szText) == 0;
}

bool SettingsPassword::Fits(const char* szText) const {
    const SIZE_T cbField = m_cbImage ? m_cbImage : Text::GetCapacity();
    return strnlen(szText, cbField) < cbField;
}

std::vector<BYTE> SettingsPassword::Set(const char* szText) {
    std::vector<BYTE> image(m_cbImage ? m_cbImage : std::strlen(szText) + 1);
    if (CPasswordScrambler().ScramblePassword(image, szText) < 0) return {};
    m_staged.WriteRegData(m_szValueName, REG_SZ, image);
    return image;
}

void SettingsPassword::Remove() {
    const std::vector<BYTE> zeros(m_cbImage ? m_cbImage : m_staged.ReadRegData(m_szValueName).Take().value_or(StoredValue::Bytes()).size());
    m_staged.WriteRegData(m_szValueName, REG_SZ, zeros);
}
