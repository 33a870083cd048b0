/*
 * Checks the text functions on two-byte characters, which stand in for the C library's wide ones,
 * along with name folding and number parsing. Expected results are written out, except for real
 * numbers, which are compared with the system's own strtod on random text.
 */
#include "platform/text.h"
#include <gtest/gtest.h>
#include <cstdlib>
#include <random>
#include "platform/base.h"

namespace {

TEST(Text, ComparesAndSearchesByCodeUnit) {
    EXPECT_LT(wcscmp(u"a", u"\uFFFD"), 0);
    EXPECT_GT(wcscmp(u"ab", u"a"), 0);
    EXPECT_EQ(wcsncmp(u"abc", u"abd", 2), 0);
    // The terminator ends the comparison, though 9 units are allowed.
    EXPECT_EQ(wcsncmp(u"ab\0x", u"ab\0y", 9), 0);
    const WCHAR* text = u"a-b-c";
    EXPECT_EQ(wcschr(text, u'-'), text + 1);
    EXPECT_EQ(wcsrchr(text, u'-'), text + 3);
    EXPECT_EQ(wcschr(text, 0), text + 5);
    EXPECT_EQ(wcsrchr(text, u'x'), nullptr);
    EXPECT_EQ(wcsstr(text, u"b-c"), text + 2);
    EXPECT_EQ(wcsstr(text, u"b-d"), nullptr);
}

TEST(Text, FoldsOnlyPlainLettersButNamesWhole) {
    EXPECT_EQ(_wcsicmp(u"Ab\u00E9", u"aB\u00E9"), 0);
    EXPECT_NE(_wcsicmp(u"\u00E9", u"\u00C9"), 0);
    EXPECT_EQ(_wcsnicmp(u"PrinterX", u"printery", 7), 0);
    // Letters are compared in lower case: '_' (95) comes before 'b' (98), but would come after 'B'
    // (66).
    EXPECT_LT(_stricmp("a_", "AB"), 0);
    // Bytes count as unsigned: 233 against 122.
    EXPECT_GT(_stricmp("\xE9", "z"), 0);
    EXPECT_EQ(FoldName(u"a\u00E9\u00FF\u0101\u0431\u03C9\u00DF\u65E5"), u"A\u00C9\u0178\u0100\u0411\u03A9\u00DF\u65E5");
}

TEST(Text, BoundedCopiesAlwaysTerminate) {
    WCHAR text[6] = u"#####";
    // The capacity includes the terminator, so 4 leaves room for "abc".
    EXPECT_EQ(StringCchCopyW(text, 4, u"abcd"), STRSAFE_E_INSUFFICIENT_BUFFER);
    EXPECT_STREQ(Utf8FromUtf16(text).c_str(), "abc");
    EXPECT_EQ(StringCchCopyW(text, 4, u"abc"), S_OK);
    EXPECT_EQ(StringCchCatW(text, 6, u"de"), S_OK);
    EXPECT_EQ(StringCchCatW(text, 6, u"f"), STRSAFE_E_INSUFFICIENT_BUFFER);
    EXPECT_EQ(std::u16string(text), u"abcde");
    EXPECT_EQ(StringCchCatW(text, 3, u""), STRSAFE_E_INVALID_PARAMETER);   // not terminated within its capacity
    EXPECT_EQ(StringCchCopyW(text, 0, u""), STRSAFE_E_INVALID_PARAMETER);
    EXPECT_EQ(StringCchCopyW(text, 0x80000000, u""), STRSAFE_E_INVALID_PARAMETER);
}

TEST(Text, NumbersTakeTheLongestValidPrefix) {
    struct Case {
        const WCHAR* text;
        int base;
        LONG value;
        // How many units were read, leading blanks and sign included; 0 if no number was found.
        int used;
    };
    for (const Case& c :
         {Case{u" \t-12x", 10, -12, 5}, Case{u"0x1Fg", 16, 31, 4}, Case{u"0x1F", 0, 31, 4}, Case{u"010", 0, 8, 3}, Case{u"0xg", 16, 0, 1},
          Case{u"4294967295", 10, -1, 10}, Case{u"  -", 10, 0, 0}, Case{u"", 10, 0, 0}, Case{u"zz", 36, 1295, 2}, Case{u"12", 1, 0, 0}}) {
        WCHAR* end;
        // LONG has 32 bits here, so 4294967295 comes out as -1. "0xg" is just the "0", hence one
        // unit.
        EXPECT_EQ(wcstol(c.text, &end, c.base), c.value) << Utf8FromUtf16(c.text);
        EXPECT_EQ(end - c.text, c.used) << Utf8FromUtf16(c.text);
    }
    // The 64-bit forms stop at their limits instead of wrapping.
    EXPECT_EQ(_wcstoi64(u"99999999999999999999", nullptr, 10), INT64_MAX);
    EXPECT_EQ(_wcstoi64(u"-9223372036854775808", nullptr, 10), INT64_MIN);
    EXPECT_EQ(_strtoui64("18446744073709551616", nullptr, 10), UINT64_MAX);
}

TEST(Text, RealNumbersAgreeWithTheSystems) {
    std::mt19937 random(7);
    // No letters but e and E, so "nan" can't arise, which would never equal itself.
    const std::string characters = "0123456789..eE+- ";
    for (int round = 0; round < 50000; ++round) {
        std::string text;
        for (int length = random() % 12; length > 0; --length) text += characters[random() % characters.size()];
        char *end, *expectedEnd;
        const double expected = std::strtod(text.c_str(), &expectedEnd);
        ASSERT_EQ(_strtod(text.c_str(), &end), expected) << text;
        // Both must also stop at the same character.
        ASSERT_EQ(end, expectedEnd) << text;
    }
    EXPECT_EQ(wcstod(u"1.5,", nullptr), 1.5);
}

}   // namespace
