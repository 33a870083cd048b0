#include "prompts/PromptTexts.h"
#include <algorithm>

bool IsDigitsOnly(std::u16string_view text) {
    return std::ranges::all_of(text, [](WCHAR ch) { return ch >= u'0' && ch <= u'9'; });
}

EmailCheck CheckEmailAddress(std::u16string_view address) {
    constexpr WCHAR LAST_ASCII = 127;
    if (address.empty()) return EmailCheck::Empty;
    const SIZE_T nAt = address.find(u'@');
    if (nAt == address.npos) return EmailCheck::Malformed;
    if (address.find(u' ') != address.npos) return EmailCheck::HasSpace;
    if (std::ranges::any_of(address, [](WCHAR ch) { return ch > LAST_ASCII; })) return EmailCheck::HasOtherLetters;
    const std::u16string_view name = address.substr(0, nAt), host = address.substr(nAt + 1);
    const bool bGoodName = !name.empty() && !name.starts_with(u'.') && !name.ends_with(u'.');
    const bool bGoodHost = host.find(u'@') == host.npos && host.find(u'.') != host.npos && !host.ends_with(u'.');
    return bGoodName && bGoodHost && address.find(u"..") == address.npos ? EmailCheck::Good : EmailCheck::Malformed;
}
