#include "printticket/provider/PageList.h"
#include <algorithm>
#include "platform/text.h"

namespace {

// Runs of separators count as one.
std::vector<std::u16string> Split(std::u16string_view text, std::u16string_view separators) {
    std::vector<std::u16string> parts;
    for (SIZE_T at = 0; (at = text.find_first_not_of(separators, at)) != text.npos;) {
        const SIZE_T end = std::min(text.find_first_of(separators, at), text.size());
        parts.emplace_back(text.substr(at, end - at));
        at = end;
    }
    return parts;
}

// What follows the digits doesn't count.
LONG ReadPage(const std::u16string& text) {
    constexpr double MOST = 0x7FFFFFFF;
    return static_cast<LONG>(std::clamp(wcstod(text.substr(0, text.find_first_not_of(u" +0123456789")).c_str(), nullptr), 0.0, MOST));
}

}   // namespace

std::u16string FormatPageList(std::span<const WORD> pages, PageRange allowed) {
    std::u16string text;
    for (const WORD wPage : pages) {
        if (!allowed.Holds(wPage)) continue;
        WCHAR szPage[8];
        FormatW(szPage, std::size(szPage), text.empty() ? u"%d" : u",%d", wPage);
        text += szPage;
    }
    return text.empty() ? u"0" : text;
}

std::optional<std::vector<WORD>> ParsePageList(std::u16string_view text, PageRange allowed, SIZE_T nMostPages) {
    std::vector<WORD> pages;
    for (const std::u16string& item : Split(text, u",\t\n")) {
        const std::vector<std::u16string> ends = Split(item, u"-");
        if (item.starts_with(u'-') || ends.size() > 2) return {};
        LONG lFirst = ReadPage(ends.front()), lLast = ReadPage(ends.back());
        if (!allowed.Holds(lFirst) || !allowed.Holds(lLast)) return {};
        if (lFirst > lLast) std::swap(lFirst, lLast);
        for (LONG lPage = lFirst; lPage <= lLast; ++lPage) {
            if (std::ranges::find(pages, lPage) != pages.end()) continue;
            if (pages.size() == nMostPages) return {};
            pages.push_back(static_cast<WORD>(lPage));
        }
    }
    if (pages.empty()) return {};
    return pages;
}
