/*
 * Checks the locale calls against the host's settings, where the user's language and locale are
 * separate values. The narrow and the wide call are both used, and their lengths include the
 * terminator.
 */
#include "tests/HostTest.h"

namespace {

TEST_F(HostTest, LocaleFactsComeFromTheHostsSettings) {
    host::Settings().userLanguage = 0x0C0A;
    host::Settings().userLocale = 0x0411;
    char text[5];
    // A size of 0 asks for the length needed: four hexadecimal digits and the terminator.
    EXPECT_EQ(GetLocaleInfoA(LOCALE_USER_DEFAULT, LOCALE_IDEFAULTLANGUAGE, nullptr, 0), 5);
    EXPECT_EQ(GetLocaleInfoA(LOCALE_USER_DEFAULT, LOCALE_IDEFAULTLANGUAGE, text, 5), 5);
    EXPECT_STREQ(text, "0c0a");
    EXPECT_EQ(GetLocaleInfoA(LOCALE_USER_DEFAULT, LOCALE_ILANGUAGE, text, 5), 5);
    EXPECT_STREQ(text, "0411");
    // The system's default does not follow the user's settings.
    EXPECT_EQ(GetLocaleInfoA(LOCALE_SYSTEM_DEFAULT, LOCALE_IDEFAULTLANGUAGE, text, 5), 5);
    EXPECT_STREQ(text, "0409");
    // "M/d/yyyy" needs 9 characters with its terminator and does not fit into 5.
    EXPECT_EQ(GetLocaleInfoA(LOCALE_USER_DEFAULT, LOCALE_SSHORTDATE, text, 5), 0);
    EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
    WCHAR wide[20];
    EXPECT_EQ(GetLocaleInfoW(LOCALE_USER_DEFAULT, LOCALE_SSHORTDATE, wide, 20), 9);
    EXPECT_EQ(std::u16string(wide), u"M/d/yyyy");
    EXPECT_EQ(GetLocaleInfoW(LOCALE_USER_DEFAULT, 0x7777, wide, 20), 0);
}

TEST_F(HostTest, LocalesThatExistAreValid) {
    for (LCID lcid : {1033, 1031, 2070, 1046, 1065, 1063}) EXPECT_TRUE(IsValidLocale(lcid, LCID_INSTALLED)) << lcid;
    // A language without a country, such as 9, is not a locale, and neither is a known one with an
    // unknown sort order, such as 0x10409.
    for (LCID lcid : {0, 9, 0x0811, 0x10409, 0x04FF}) EXPECT_FALSE(IsValidLocale(lcid, LCID_INSTALLED)) << lcid;
}

}   // namespace
