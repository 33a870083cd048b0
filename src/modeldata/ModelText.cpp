#include "modeldata/ModelText.h"

static std::u16string_view AfterComma(std::u16string_view text) {
    const SIZE_T nComma = text.find(u',');
    return nComma == text.npos ? std::u16string_view() : text.substr(nComma + 1);
}

static DWORD ReadBinary(std::u16string_view digits) {
    DWORD dwNumber = 0;
    for (const WCHAR ch : digits.substr(0, digits.find_first_not_of(u"01"))) dwNumber = dwNumber * 2 + (ch - u'0');
    return dwNumber;
}

bool ToNumber(std::u16string_view text, LONGLONG* pllNumber) {
    const WCHAR chBase = text.size() > 1 && text[0] == u'0' ? towlower(text[1]) : u'\0';
    if (chBase == u'b') {
        *pllNumber = ReadBinary(text.substr(2));
        return true;
    }
    const std::u16string digits(chBase == u'x' ? text.substr(2) : text);
    WCHAR* pEnd = nullptr;
    const LONGLONG llNumber =
        chBase == u'x' ? static_cast<LONGLONG>(_wcstoui64(digits.c_str(), &pEnd, 16)) : _wcstoi64(digits.c_str(), &pEnd, 10);
    if (pEnd == digits.c_str()) return false;
    *pllNumber = llNumber;
    return true;
}

std::u16string_view PickPart(std::u16string_view text, int nPart) {
    for (SIZE_T nComma; nPart > 0 && (nComma = text.find(u',')) != text.npos; --nPart) text.remove_prefix(nComma + 1);
    return text.substr(std::min(text.find_first_not_of(u" \t"), text.size()));
}

std::u16string_view TrimBlanks(std::u16string_view text) {
    const SIZE_T nFirst = text.find_first_not_of(u" \t");
    return nFirst == text.npos ? std::u16string_view() : text.substr(nFirst, text.find_last_not_of(u" \t") + 1 - nFirst);
}

LONG NextNumber(std::u16string_view* pText) {
    const std::u16string part(pText->substr(0, pText->find(u',')));
    WCHAR* pEnd = nullptr;
    const LONG lNumber = wcstol(part.c_str(), &pEnd, 10);
    *pText = pEnd == part.c_str() ? pText->substr(0, part.size()) : AfterComma(*pText);
    return lNumber;
}

std::u16string_view NextToken(std::u16string_view* pText) {
    std::u16string_view text = TrimBlanks(*pText);
    const bool bQuoted = text.starts_with(u'"');
    if (bQuoted) text.remove_prefix(1);
    const SIZE_T cchToken = std::min(text.find(bQuoted ? u'"' : u','), text.size());
    *pText = AfterComma(text.substr(cchToken));
    return text.substr(0, cchToken);
}

std::u16string Condense(std::u16string_view text, std::u16string_view unwanted) {
    std::u16string condensed;
    for (const WCHAR ch : text)
        if (unwanted.find(ch) == unwanted.npos) condensed += towupper(ch);
    return condensed;
}
