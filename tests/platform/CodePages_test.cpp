/*
 * Converts texts between code pages and UTF-16 and back. Wide and Narrow each call the platform
 * twice, once for the size and once for the text, and the tests compare what comes out. They cover
 * round trips, replacements for what can't be converted, targets that are too small, and several
 * threads at once.
 */
#include <gtest/gtest.h>
#include <random>
#include <thread>
#include "platform/host.h"

namespace {

// The length is passed explicitly, so no terminator is counted and the result is as long as the
// text alone.
std::u16string Wide(UINT codePage, const std::string& text) {
    std::u16string wide(MultiByteToWideChar(codePage, 0, text.data(), text.size(), nullptr, 0), 0);
    EXPECT_EQ(MultiByteToWideChar(codePage, 0, text.data(), text.size(), wide.data(), wide.size()), static_cast<int>(wide.size()));
    return wide;
}

std::string Narrow(UINT codePage, const std::u16string& text) {
    std::string narrow(WideCharToMultiByte(codePage, 0, text.data(), text.size(), nullptr, 0, nullptr, nullptr), 0);
    WideCharToMultiByte(codePage, 0, text.data(), text.size(), narrow.data(), narrow.size(), nullptr, nullptr);
    return narrow;
}

TEST(CodePages, TextsComeBackTheSame) {
    const std::pair<UINT, std::u16string> texts[] = {
        {874, u"\u0E01x"},       {932, u"\u65E5\u672C x"}, {936, u"\u4E2D\u6587"}, {949, u"\uD55C\uAE00"},
        {950, u"\u4E2D\u6587"},  {852, u"\u0141x"},        {1250, u"\u0141"},      {1251, u"\u0416"},
        {1252, u"\u20AC\u00E9"}, {1253, u"\u03A9"},        {1254, u"\u011E"},      {1255, u"\u05D0"},
        {1256, u"\u0627"},       {1257, u"\u0100"},        {1258, u"\u0110a"},     {65001, u"\u00E9\u20AC\xD83D\xDE00"}};
    for (const auto& [codePage, text] : texts) EXPECT_EQ(Wide(codePage, Narrow(codePage, text)), text) << codePage;
}

TEST(CodePages, ReplacesWhatHasNoPlace) {
    // The surrogate pair counts as one character, so two question marks come out, not three.
    EXPECT_EQ(Narrow(1252, u"a\u65E5\xD83D\xDE00z"), "a??z");
    EXPECT_EQ(Narrow(1252, u"\xD83D"), "?");
    EXPECT_EQ(Wide(932, "\x83"), u"\uFFFD");
    EXPECT_EQ(Wide(1255, "\xE0\xFF\xE0"), u"\u05D0\uFFFD\u05D0");   // the decoder holds letters back
    // \xC0 and \xAF become one mark each, the cut-off \xE2\x82 a single one, and the encoded
    // surrogate \xED\xA0\x80 three.
    EXPECT_EQ(Wide(CP_UTF8, "a\xC0\xAF\xE2\x82z\xED\xA0\x80"), u"a\uFFFD\uFFFD\uFFFDz\uFFFD\uFFFD\uFFFD");
    EXPECT_EQ(Narrow(CP_UTF8, u"\xDE00x"), "\xEF\xBF\xBDx");
    BOOL used;
    char byte;
    WideCharToMultiByte(1252, 0, u"\u65E5", 1, &byte, 1, "_", &used);
    EXPECT_EQ(byte, '_');
    EXPECT_TRUE(used);
}

TEST(CodePages, TooSmallATargetStaysUntouched) {
    for (const char* text : {"abc", "\xE9\xE9\xE9"}) {
        WCHAR target[] = u"##";
        // Cleared first, to see that asking for the size sets no error. With -1 the terminator
        // counts too, so three letters need 4.
        SetLastError(0);
        EXPECT_EQ(MultiByteToWideChar(1252, 0, text, -1, nullptr, 0), 4);
        EXPECT_EQ(GetLastError(), 0u);
        EXPECT_EQ(MultiByteToWideChar(1252, 0, text, -1, target, 2), 0);
        EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
        EXPECT_EQ(std::u16string(target), u"##");
    }
    EXPECT_EQ(MultiByteToWideChar(1234, 0, "a", -1, nullptr, 0), 0);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_PARAMETER);
}

TEST(CodePages, EightThreadsConvertAtOnce) {
    std::vector<std::jthread> threads;
    for (int thread = 0; thread < 8; ++thread)
        threads.emplace_back([thread] {
            std::mt19937 random(thread);
            for (int round = 0; round < 500; ++round) {
                std::u16string text;
                // Gives up to 1999 characters from U+3041 to U+3090, which both code pages
                // contain. Odd and even threads use different code pages at the same time.
                for (int length = random() % 2000; length > 0; --length) text += static_cast<WCHAR>(0x3041 + random() % 80);
                ASSERT_EQ(Wide(thread % 2 ? 932 : 936, Narrow(thread % 2 ? 932 : 936, text)), text);
            }
        });
}

}   // namespace
