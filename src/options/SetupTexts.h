// Options that are one text of the printer's setup.
#pragma once
#include "options/OptionTable.h"
#include "options/OptionTexts.h"

inline BYTE* GetSetupField(const OptionCall& call, SIZE_T nOffset) { return reinterpret_cast<BYTE*>(&call.setup) + nOffset; }

template<class Character>
SIZE_T GetTextLength(const Character* szText, SIZE_T cchMost) {   // cchMost: it is longer, or as long
    SIZE_T cch = 0;
    while (cch < cchMost && szText[cch]) ++cch;
    return cch;
}

template<class Character, SIZE_T OFFSET, SIZE_T SIZE>
OptionResult SetSetupText(const OptionCall& call, const Character* szText) {
    constexpr SIZE_T LENGTH = SIZE / sizeof(Character);
    const SIZE_T cch = GetTextLength(szText, LENGTH);
    if (cch == LENGTH) return OPTERR_ARGUMENT;
    std::memset(GetSetupField(call, OFFSET), 0, SIZE);
    std::memcpy(GetSetupField(call, OFFSET), szText, cch * sizeof(Character));
    return DONE;
}
template<class Character, SIZE_T OFFSET, SIZE_T SIZE>
OptionResult GetSetupText(const OptionCall& call, Character* szText) {
    const auto text = StoredText<Character>(GetSetupField(call, OFFSET), SIZE / sizeof(Character) - 1);
    std::memcpy(szText, text.c_str(), (text.size() + 1) * sizeof(Character));
    return DONE;
}

#define SETUP_PLACE(member) offsetof(PRINTER_SETUP, member), sizeof(PRINTER_SETUP::member)
#define SETUP_TEXT_OPTION(id, name, Character, member)                                                     \
    OwnOption<SetSetupText<Character, SETUP_PLACE(member)>, GetSetupText<Character, SETUP_PLACE(member)>>( \
        id, name, sizeof(Character) == 1 ? OptionForm::Text : OptionForm::WideText)
