/*
 * Checks which system code pages call for a conversion, how code page 0 carries characters by
 * value, and what is left in the buffer after a failure.
 */
#include "common/TextConvert.h"
#include "tests/HostTest.h"

class TextConvert : public HostTest {};

TEST_F(TextConvert, OnlySomeCodePagesNeedAConversion) {
    constexpr struct { UINT uSystem, uExpected; } CASES[] = {{1252, 0}, {1251, 1251}, {932, 932}, {874, 874}, {65001, 0}};
    for (const auto& c : CASES) {
        host::Settings().ansiCodePage = c.uSystem;
        EXPECT_EQ(GetTextCodePage(), c.uExpected);
    }
}

TEST_F(TextConvert, CarriesCharactersByValueUnlessForced) {
    host::Settings().ansiCodePage = 1252;
    WCHAR szWide[4];
    char szBytes[4];
    EXPECT_TRUE(ConvertText(szWide, 4, "\xE9\x80zzz", 0));
    EXPECT_EQ(szWide, host::Text(u"\xE9\x80z"));
    // Forced converts by the system's page 1252, where byte 0x80 is the euro sign U+20AC; unforced
    // it stayed U+0080.
    EXPECT_TRUE(ConvertText(szWide, 4, "\xE9\x80", 0, Conversion::Forced));
    EXPECT_EQ(szWide, host::Text(u"\xE9\x20AC"));
    // By value only the low byte is kept, so U+4E2D becomes 0x2D.
    EXPECT_TRUE(ConvertText(szBytes, 4, u"\x4E2D", 0));
    EXPECT_STREQ(szBytes, "\x2D");
    EXPECT_TRUE(ConvertText(szBytes, 4, u"\x20AC", 0, Conversion::Forced));
    EXPECT_STREQ(szBytes, "\x80");
}

TEST_F(TextConvert, AFailureLeavesAnEmptyText) {
    char szBytes[4] = "old";
    WCHAR szWide[4] = u"old";
    // Eight characters don't fit; unlike the copy by value above, this one fails instead of being
    // cut.
    EXPECT_FALSE(ConvertText(szBytes, 4, u"too long", 1251));
    EXPECT_STREQ(szBytes, "");
    EXPECT_FALSE(ConvertText(szWide, 4, nullptr, 0));
    EXPECT_EQ(szWide[0], 0);
    EXPECT_FALSE(ConvertText(szWide, 0, "x", 0));
    EXPECT_FALSE(ConvertText(static_cast<char*>(nullptr), 4, u"x", 0));
}
