#include "common/Base64.h"
#include <gtest/gtest.h>

namespace {

std::span<const BYTE> Bytes(std::string_view text) { return {reinterpret_cast<const BYTE*>(text.data()), text.size()}; }

TEST(Base64Test, EncodesAndDecodesEveryLength) {
    const struct {
        std::string_view bytes;
        std::u16string_view text;
    } cases[] = {{"", u""}, {"f", u"Zg=="}, {"fo", u"Zm8="}, {"foo", u"Zm9v"}, {"foob", u"Zm9vYg=="}, {"\xFF\xEF\xBE", u"/+++"}};
    for (const auto& test : cases) {
        EXPECT_EQ(EncodeBase64(Bytes(test.bytes)), test.text);
        EXPECT_EQ(DecodeBase64(test.text), std::vector<BYTE>(Bytes(test.bytes).begin(), Bytes(test.bytes).end()));
    }
}

TEST(Base64Test, PassesOverForeignCharacters) {
    EXPECT_EQ(DecodeBase64(u"Z m\r\n9\u2028v-"), (std::vector<BYTE>{'f', 'o', 'o'}));
    EXPECT_TRUE(DecodeBase64(u"Z").empty());
}

}   // namespace
