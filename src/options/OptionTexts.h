// Texts between the caller's form and the stored one.
#pragma once
#include <string>
#include "api/StoredRecords.h"
#include "common/TextConvert.h"

inline constexpr UINT ANSI = 0;

// Empty also for a text that the code page can't say.
inline std::u16string WidenText(const std::string& text, UINT uCodePage = ANSI) {
    std::u16string wide(text.size() + 1, u'\0');
    ConvertText(wide.data(), wide.size(), text.c_str(), uCodePage, Conversion::Forced);
    return wide.substr(0, wide.find(u'\0'));
}
inline std::string NarrowText(const std::u16string& text, UINT uCodePage = ANSI) {
    constexpr SIZE_T LONGEST_CHARACTER = 4;
    std::string narrow(text.size() * LONGEST_CHARACTER + 1, '\0');
    ConvertText(narrow.data(), narrow.size(), text.c_str(), uCodePage, Conversion::Forced);
    return narrow.substr(0, narrow.find('\0'));
}

// A text's place in a record, at any address: as the two parameters that these functions take.
#define TEXT_FIELD(member) &(member), sizeof(member)

template<class Character>
void StoreText(void* pField, SIZE_T cbField, const std::basic_string<Character>& text) {   // it must fit; zeros behind it
    std::memset(pField, 0, cbField);
    std::memcpy(pField, text.data(), text.size() * sizeof(Character));
}
template<class Character>
std::basic_string<Character> LoadText(const void* pField, SIZE_T cbField) {
    return cbField ? StoredText<Character>(pField, cbField / sizeof(Character)) : std::basic_string<Character>();
}
