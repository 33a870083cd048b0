#include "common/TextConvert.h"
#include <algorithm>
#include <limits>
#include <type_traits>
#include "common/Secrets.h"

namespace {
// By the low byte of the language id; 192 and 193 are the driver's own codes for the two written forms of Chinese.
constexpr struct {
    BYTE bLanguage;
    WORD wCodePage;
} CODE_PAGES[] = {{1, 1256},  {2, 1251},  {3, 1252},  {5, 1250},  {6, 1252},  {7, 1252},  {8, 1253}, {9, 1252},
                  {10, 1252}, {11, 1252}, {12, 1252}, {13, 1255}, {14, 1250}, {16, 1252}, {17, 932}, {18, 949},
                  {19, 1252}, {20, 1252}, {21, 1250}, {22, 1252}, {24, 1250}, {25, 1251}, {27, 852}, {29, 1252},
                  {30, 874},  {31, 1254}, {39, 1257}, {41, 1256}, {42, 1258}, {192, 936}, {193, 950}};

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

UINT GetLanguageCodePage(LANGID wLanguage) {
    const auto pPage = std::ranges::find(CODE_PAGES, static_cast<BYTE>(wLanguage), [](const auto& page) { return page.bLanguage; });
    return pPage != std::end(CODE_PAGES) ? pPage->wCodePage : GetACP();
}

BOOL ConvertText(WCHAR* szTarget, SIZE_T cchTarget, const char* szSource, UINT uCodePage, Conversion conversion) {
    return Convert(szTarget, cchTarget, szSource, uCodePage, conversion);
}
BOOL ConvertText(char* szTarget, SIZE_T cbTarget, const WCHAR* szSource, UINT uCodePage, Conversion conversion) {
    return Convert(szTarget, cbTarget, szSource, uCodePage, conversion);
}
BOOL ConvertWhole(char* szTarget, SIZE_T cbTarget, const WCHAR* szSource, UINT uCodePage, Conversion conversion) {
    if (!ConvertText(szTarget, cbTarget, szSource, uCodePage, conversion)) return FALSE;
    const std::u16string_view source = szSource;
    SecretVector<WCHAR> kept(source.size() + 1);
    if (ConvertText(kept.data(), kept.size(), szTarget, uCodePage, conversion) && source == kept.data()) return TRUE;
    szTarget[0] = 0;
    return FALSE;
}

// Nothing when it fails, in whichever of the two calls.
static std::string RunConversion(std::u16string_view text, UINT uCodePage) {
    const auto convert = [&](char* szTarget, int cbTarget) {
        return WideCharToMultiByte(uCodePage, 0, text.data(), static_cast<int>(text.size()), szTarget, cbTarget, nullptr, nullptr);
    };
    std::string result(static_cast<SIZE_T>(convert(nullptr, 0)), 0);
    if (!result.empty() && !convert(result.data(), static_cast<int>(result.size()))) result.clear();
    return result;
}
static std::u16string RunConversion(std::string_view text, UINT uCodePage) {
    const auto convert = [&](WCHAR* szTarget, int cchTarget) {
        return MultiByteToWideChar(uCodePage, 0, text.data(), static_cast<int>(text.size()), szTarget, cchTarget);
    };
    std::u16string result(static_cast<SIZE_T>(convert(nullptr, 0)), 0);
    if (!result.empty() && !convert(result.data(), static_cast<int>(result.size()))) result.clear();
    return result;
}

std::string NarrowText(std::u16string_view text, UINT uCodePage) {
    return uCodePage ? RunConversion(text, uCodePage) : NarrowByValue(text);
}
std::u16string WidenText(std::string_view text, UINT uCodePage) { return uCodePage ? RunConversion(text, uCodePage) : WidenByValue(text); }

bool IsUtf8(std::string_view text) {
    const SecretString wide(RunConversion(text, CP_UTF8));   // passwords are asked about, too
    std::string kept = RunConversion(wide.Get(), CP_UTF8);
    const bool bSame = kept == text;
    WipeMemory(kept.data(), kept.size());
    return bSame;
}

std::string ToAnsi(std::u16string_view text) { return RunConversion(text, CP_ACP); }
std::u16string FromAnsi(std::string_view text) { return RunConversion(text, CP_ACP); }

std::u16string WidenByValue(std::string_view text) {
    std::u16string wide(text.size(), u'\0');
    std::ranges::transform(text, wide.begin(), [](char c) { return static_cast<BYTE>(c); });
    return wide;
}
std::string NarrowByValue(std::u16string_view text) {
    std::string narrow(text.size(), '\0');
    std::ranges::transform(text, narrow.begin(), [](WCHAR c) { return static_cast<char>(c); });
    return narrow;
}

std::u16string WidenName(const char* szName) {
    WCHAR szWide[MAX_PATH];
    return ConvertText(szWide, MAX_PATH, szName, CP_ACP, Conversion::Forced) ? szWide : u"";
}

std::string NarrowName(const WCHAR* szName) {
    char szNarrow[MAX_PATH];
    return ConvertText(szNarrow, MAX_PATH, szName, CP_ACP, Conversion::Forced) ? szNarrow : "";
}
