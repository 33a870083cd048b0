#include "printerdata/SnmpSettings.h"
#include <gtest/gtest.h>

TEST(SnmpSettings, GivesTheTextOfAnElement) {
    const std::u16string settings = u"<SNMPVersion>v3</SNMPVersion><ReadCommunity>office</ReadCommunity></Pass><Pass>x";
    EXPECT_EQ(ReadSnmpElement(settings, u"ReadCommunity"), u"office");
    for (const char16_t* szMissing : {u"Read", u"WriteCommunity", u"Pass"}) EXPECT_EQ(ReadSnmpElement(settings, szMissing), u"");
    EXPECT_EQ(ReadSnmpElement(u"<Pass>" + std::u16string(400, u'x') + u"</Pass>", u"Pass").size(), 259u);
}
