#include "settings/CPTPCSupport.h"
#include <algorithm>
#include <new>
#include "common/DebugLog.h"
#include "common/Handles.h"
#include "common/SharedSettings.h"
#include "common/TextConvert.h"
#include "platform/surrogates.h"

PD_HEADER* CPTPCSupport::FindPrivateBlock(DEVMODEW* pDevMode, WORD wMainID, WORD wSubID) {
    return PrivateBlockChain(pDevMode).Find(wMainID, wSubID);
}

LANGID CPTPCSupport::GetUILanguage() {
    char szDigits[16];
    if (!GetLocaleInfoA(LOCALE_USER_DEFAULT, LOCALE_IDEFAULTLANGUAGE, szDigits, sizeof szDigits)) return 0x0409;
    return static_cast<LANGID>(_strtoul(szDigits, nullptr, 16));
}

std::u16string CPTPCSupport::Widen(std::string_view text, UINT uCodePage) {
    std::u16string wide(text.size(), u'\0');   // no code page makes more units than there were bytes
    const int cch = text.empty() ? 0
                                 : MultiByteToWideChar(uCodePage, 0, text.data(), static_cast<int>(text.size()), wide.data(),
                                                       static_cast<int>(wide.size()));
    if (cch <= 0 && !text.empty()) {   // a document without it would say that there is none
        DebugLogPrint("CPTPCSupport::Widen(): Error - Could not convert the string!\n");
        throw std::bad_alloc();
    }
    wide.resize(static_cast<SIZE_T>(cch));
    return wide;
}

std::u16string CPTPCSupport::WidenUserText(std::string_view text) { return Widen(text, GetLanguageCodePage(GetUILanguage())); }

bool CPTPCSupport::ReadRegValueA(HKEY hRoot, const char* szSubKey, const char* szValueName, void* pData, DWORD* pcbData) {
    const RegKey hKey = OpenRegKey(hRoot, WidenName(szSubKey).c_str(), KEY_READ);
    return hKey && RegQueryValueExA(hKey.get(), szValueName, nullptr, nullptr, static_cast<BYTE*>(pData), pcbData) == ERROR_SUCCESS;
}

bool CPTPCSupport::IsPJLSafeText(std::string_view text) {
    return std::ranges::none_of(text, [](char c) { return static_cast<BYTE>(c) < ' ' || c == '"'; });
}

bool CPTPCSupport::IsUnicodeModel() { return ReadSharedSetting(u"IsUnicodeModel").value_or(TRUE) != 0; }

void SetWideFieldText(void* pField, SIZE_T cbField, std::u16string_view text) {
    SIZE_T cchText = std::min(text.size(), cbField / sizeof(WCHAR) - 1);
    if (cchText < text.size() && cchText && IsFirstHalf(text[cchText - 1])) --cchText;
    std::memset(pField, 0, cbField);
    std::memcpy(pField, text.data(), cchText * sizeof(WCHAR));
}
