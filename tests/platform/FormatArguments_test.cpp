#include <gtest/gtest.h>
#include <cstdarg>
#include <cstdio>
#include <random>
#include "platform/host.h"

namespace {

std::string FormattedA(const char* format, auto... args) {
    char text[200];
    const int length = FormatA(text, sizeof text, format, args...);
    EXPECT_EQ(text[length], 0);
    return {text, static_cast<std::size_t>(length)};
}

std::u16string FormattedW(const WCHAR* format, auto... args) {
    WCHAR text[200];
    const int length = FormatW(text, std::size(text), format, args...);
    EXPECT_EQ(text[length], 0);
    return {text, static_cast<std::size_t>(length)};
}

TEST(FormatArguments, KnowsTheRealTypeOfEachArgument) {
    const char* missing = nullptr;
    EXPECT_EQ(FormattedA("%s %S %ls %ws %hs|%s", "a", u"b", u"c", "d", u"\u00E9", missing), "a b c d \xE9|(null)");
    EXPECT_EQ(FormattedW(u"%s %S %hs %s", u"a", "b", "\xE9", nullptr), u"a b \u00E9 (null)");
    EXPECT_EQ(FormattedA("%c%c", 'x', u'\u20AC'), "x\x80");
    EXPECT_EQ(FormattedA("%d %x %ld %u", 0x1FFFFFFFFll, -1ll, -5, -1), "-1 ffffffff -5 4294967295");
    EXPECT_EQ(FormattedA("%I64d %I64X %I64u", -7ll, 0xABCDEF0123ull, ~0ull), "-7 ABCDEF0123 18446744073709551615");
    EXPECT_EQ(FormattedW(u"%p %x", reinterpret_cast<void*>(0xAB12), reinterpret_cast<void*>(0xAB12)), u"000000000000AB12 ab12");
    EXPECT_EQ(FormattedA("%.4X %.2f %f", 0xAB, 2.5, 3), "00AB 2.50 3.000000");
}

TEST(FormatArguments, CopiesWhatItDoesNotKnow) {
    EXPECT_EQ(FormattedA("100%% %q %5", 1), "100% %q %5");
    EXPECT_EQ(FormattedA("<%d|%s|%5d>", 1), "<1||>");
    EXPECT_EQ(FormattedA("%"), "%");
}

TEST(FormatArguments, CutsAtTheCapacityAndTerminates) {
    for (const char* format : {"%s", "%8s", "%-8s", "%08d", "%.8d", "%2147483647d", "%.999999999999d", "%.99999f"}) {
        char text[6] = "#####";
        EXPECT_EQ(FormatA(text, 5, format, format[strlen(format) - 1] == 's' ? FormatArgument("abcdefgh") : FormatArgument(12345678)), 4);
        EXPECT_EQ(text[4], 0) << format;
        EXPECT_EQ(text[5], 0) << format;
    }
    char untouched = '#';
    EXPECT_EQ(FormatA(&untouched, 0, "%d", 1), 0);
    EXPECT_EQ(untouched, '#');
    const char unterminated[] = {'a', 'b', 'c'};
    EXPECT_EQ(FormattedA("%.3s", unterminated), "abc");
}

TEST(FormatArguments, AgreesWithTheSystemsOwnPrintf) {
    std::mt19937_64 random(2024);
    const auto pick = [&](int count) { return static_cast<int>(random() % count); };
    for (int round = 0; round < 50000; ++round) {
        std::string flags;
        for (char flag : {'-', '+', ' ', '#', '0'})
            if (pick(4) == 0) flags += flag;
        if (pick(2)) flags += std::to_string(1 + pick(25));
        if (pick(3) == 0) flags += "." + std::to_string(pick(20));

        char expected[24], found[24];
        const std::size_t capacity = 1 + pick(sizeof expected);
        const auto check = [&](const std::string& format, const std::string& reference, auto value) {
            std::snprintf(expected, capacity, reference.c_str(), value);
            const int length = FormatA(found, capacity, format.c_str(), value);
            ASSERT_STREQ(found, expected) << format << " " << value;
            ASSERT_EQ(static_cast<std::size_t>(length), strlen(expected)) << format;
        };
        const long long number = static_cast<long long>(random()) >> pick(64);
        const char integer = "diuxX"[pick(5)];
        check("<%" + flags + integer + ">", "<%" + flags + integer + ">", static_cast<int>(number));
        check("%" + flags + "I64" + integer, "%" + flags + "ll" + integer, number);
        check("%" + flags + "f", "%" + flags + "f", static_cast<double>(number) / (1 + pick(1000)));
        if (flags.find('0') != 0 && flags.find_first_of("+ #0") == std::string::npos)
            check("%" + flags + "s", "%" + flags + "s", "some text");
    }
}

}   // namespace
