#include "common/TextConvert.h"
#include <algorithm>
#include <limits>
#include <type_traits>

namespace {
constexpr UINT CONVERTED_PAGES[] = {932, 936, 949, 950, 1256, 1255, 1250, 1254, 874, 1253, 1251};

int RunConversion(UINT uCodePage, const char* szSource, WCHAR* szTarget, int cchTarget) {
    return MultiByteToWideChar(uCodePage, 0, szSource, -1, szTarget, cchTarget);
}
int RunConversion(UINT uCodePage, const WCHAR* szSource, char* szTarget, int cbTarget) {
    return WideCharToMultiByte(uCodePage, 0, szSource, -1, szTarget, cbTarget, nullptr, nullptr);
}

template<class Target, class Source>
BOOL Convert(Target* szTarget, SIZE_T cchTarget, const Source* szSource, UINT uCodePage, Conversion conversion) {
    if (!szTarget || cchTarget == 0) return FALSE;
    szTarget[0] = 0;
    if (!szSource) return FALSE;
    if (uCodePage == 0 && conversion == Conversion::ByCodePage) {
        SIZE_T i = 0;
        for (; i < cchTarget - 1 && szSource[i]; ++i) szTarget[i] = static_cast<std::make_unsigned_t<Source>>(szSource[i]);
        szTarget[i] = 0;
        return TRUE;
    }
    const int cch = static_cast<int>(std::min<SIZE_T>(cchTarget, std::numeric_limits<int>::max()));
    if (RunConversion(uCodePage, szSource, szTarget, cch) > 0) return TRUE;
    szTarget[0] = 0;
    return FALSE;
}
}

UINT GetTextCodePage() {
    const UINT uCodePage = GetACP();
    return std::ranges::find(CONVERTED_PAGES, uCodePage) != std::end(CONVERTED_PAGES) ? uCodePage : 0;
}

BOOL ConvertText(WCHAR* szTarget, SIZE_T cchTarget, const char* szSource, UINT uCodePage, Conversion conversion) {
    return Convert(szTarget, cchTarget, szSource, uCodePage, conversion);
}
BOOL ConvertText(char* szTarget, SIZE_T cbTarget, const WCHAR* szSource, UINT uCodePage, Conversion conversion) {
    return Convert(szTarget, cbTarget, szSource, uCodePage, conversion);
}

std::u16string WidenName(std::string_view name) {
    std::u16string wide(name.size(), u'\0');
    std::ranges::transform(name, wide.begin(), [](char c) { return static_cast<BYTE>(c); });
    return wide;
}
std::string NarrowName(std::u16string_view name) {
    std::string narrow(name.size(), '\0');
    std::ranges::transform(name, narrow.begin(), [](WCHAR c) { return static_cast<char>(c); });
    return narrow;
}
