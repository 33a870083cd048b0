/*
 * Checks that GetSNMPElementText finds an element by its whole name and returns its text, or an
 * empty text.
 */
#include "printerdata/SnmpSettings.h"
#include <gtest/gtest.h>

TEST(SnmpSettings, GivesTheTextOfAnElement) {
    const std::u16string settings = u"<SNMPVersion>v3</SNMPVersion><ReadCommunity>office</ReadCommunity></Pass><Pass>x";
    EXPECT_EQ(GetSNMPElementText(settings, u"ReadCommunity"), u"office");
    // "Read" merely begins another name, "WriteCommunity" does not occur, and "Pass" has its end
    // tag before its start tag.
    for (const char16_t* szMissing : {u"Read", u"WriteCommunity", u"Pass"}) EXPECT_EQ(GetSNMPElementText(settings, szMissing), u"");
    // Of 400 characters 259 come back: longer texts are cut, not refused.
    EXPECT_EQ(GetSNMPElementText(u"<Pass>" + std::u16string(400, u'x') + u"</Pass>", u"Pass").size(), 259u);
}
