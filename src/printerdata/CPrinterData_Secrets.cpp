#include <algorithm>
#include <cstring>
#include <string_view>
#include "common/Bytes.h"
#include "common/CPasswordScrambler.h"
#include "common/TextConvert.h"
#include "modeldata/ModelTests.h"
#include "platform/surrogates.h"
#include "printerdata/CPrinterData.h"
#include "printerdata/JobPassword.h"

namespace {
constexpr SIZE_T LONGEST_JOB_PASSWORD = 1503;
constexpr DWORD UNCOUNTED = 0xFFFFFFFF, MOST_COUNTED = 257;
constexpr SIZE_T JOB_ID_SIZE = 33;
}

// ---- what some models want with a job ------------------------------------------------------------------------------------------------

const char* CPrinterData::EncryptJobPassword(const char* szPassword) {
    if (!*szPassword) return "";
    if (!IsJobPasswordModel(GetModelHeader())) return szPassword;
    if (strlen(szPassword) > LONGEST_JOB_PASSWORD) return "";
    const std::optional<std::string> encrypted = EncryptJobPasswordText(szPassword);
    if (!encrypted) return nullptr;
    m_encryptedJobPassword = *encrypted;
    return m_encryptedJobPassword.c_str();
}

// A character of two units counts once. Nobody needs to know by how much a text is too long.
DWORD CPrinterData::GetTextCharCount(const WCHAR* szText) {
    if (!IsJobPasswordModel(GetModelHeader())) return UNCOUNTED;
    DWORD cch = 0;
    for (; szText && *szText && cch < MOST_COUNTED; ++szText) {
        if (!IsFirstHalf(szText[0]) || !IsSecondHalf(szText[1])) ++cch;
    }
    return cch;
}

// ---- scrambled values -----------------------------------------------------------------------------------------------

BOOL CPrinterData::GetScrambledRegData(const char* szValueName, char* szText) {
    if (!szText) return FALSE;
    StoredValue stored = StoredValue::Absent();
    if (!IsPrintServer() || IsThisClient()) stored = ReadUserValue(szValueName);
    if (stored.IsAbsent() && !(IsPrintServer() && IsThisClient())) stored = ReadPrinterValue(szValueName);
    const Bytes image = std::move(stored).Take().value_or(Bytes());
    if (image.empty()) return FALSE;
    const std::span field = std::span(image).first(std::min(image.size(), JOB_ID_SIZE));
    szText[0] = 0;
    if (CPasswordScrambler::HasData(field)) CPasswordScrambler().UnscramblePassword(szText, field);
    return TRUE;
}

// The scrambled bytes stand in the settings as text of the system's code page.
const WCHAR* CPrinterData::GetUnscrambledElementText(const WCHAR* szSettings, const WCHAR* szStartTag, const WCHAR* szEndTag) {
    constexpr SIZE_T LONGEST_TEXT = 259, SIZE = 2 * (LONGEST_TEXT + 1);
    WipeMemory(m_szElementText, LONGEST_TEXT * sizeof(WCHAR));
    const std::u16string_view settings = szSettings ? szSettings : u"";
    const SIZE_T nStart = settings.find(szStartTag), nEnd = settings.find(szEndTag);
    const SIZE_T nText = nStart + wcslen(szStartTag);
    if (nStart == settings.npos || nEnd == settings.npos || nEnd <= nText || nEnd - nText > LONGEST_TEXT) return m_szElementText;

    char image[SIZE] = {};
    SecretText<char, SIZE> text;
    if (!ConvertText(image, SIZE, std::u16string(settings.substr(nText, nEnd - nText)).c_str(), CP_ACP, Conversion::Forced))
        return m_szElementText;
    if (CPasswordScrambler().UnscramblePassword(text, AsBytes(image).first(strlen(image) + 1)) > 0)
        ConvertText(m_szElementText, LONGEST_TEXT + 1, text, CP_ACP, Conversion::Forced);
    return m_szElementText;
}
