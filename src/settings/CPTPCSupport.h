// Texts as the settings hold them, and what else the converters of tickets need of the device mode and of the system.
#pragma once
#include <cstring>
#include <string>
#include "api/PrivateBlocks.h"
#include "platform/registry.h"
#include "platform/text.h"

class CPTPCSupport {
public:
    static PD_HEADER* FindPrivateBlock(DEVMODEW* pDevMode, WORD wMainID, WORD wSubID = 0);

    static LANGID GetUILanguage();   // the user's, as a whole language id
    static std::u16string Widen(std::string_view text, UINT uCodePage);
    static std::u16string WidenUserText(std::string_view text);   // stored in the code page of the user's language
    static bool ReadRegValueA(HKEY hRoot, const char* szSubKey, const char* szValueName, void* pData, DWORD* pcbData);
    static bool IsPJLSafeText(std::string_view text);   // between the double quotes of a PJL command
    static bool IsUnicodeModel();                       // does this machine send names to printers in Unicode?
};

// A text field of a stored record: it ends with its terminator or with the field.
template<SIZE_T cchField>
std::string_view FieldText(const char (&field)[cchField]) {
    return {field, strnlen(field, cchField)};
}

// Fills a field of UTF-16, which may lie at any address. Texts that are too long are cut, but never within a character.
void SetWideFieldText(void* pField, SIZE_T cbField, std::u16string_view text);
