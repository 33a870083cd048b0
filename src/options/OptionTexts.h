// Texts between the caller's form and the stored one.
#pragma once
#include <string>
#include "api/StoredRecords.h"
#include "common/TextConvert.h"

inline constexpr UINT ANSI = 0;

// A text's place in a record, at any address: as two parameters, the second in bytes.
#define TEXT_FIELD(member) &(member), sizeof(member)

template<class Character>
void StoreText(void* pField, SIZE_T cbField, const std::basic_string<Character>& text) {   // it must fit; zeros behind it
    std::memset(pField, 0, cbField);
    std::memcpy(pField, text.data(), text.size() * sizeof(Character));
}
