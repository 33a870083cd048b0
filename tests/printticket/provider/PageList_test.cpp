#include "printticket/provider/PageList.h"
#include <gtest/gtest.h>

namespace {

constexpr PageRange PAGES = {2, 999};

TEST(PageList, ReadsPagesAndRanges) {
    const struct {
        const WCHAR* szText;
        std::vector<WORD> pages;   // none: the list is wrong
    } cases[] = {
        {u"9,2-4,3", {9, 2, 3, 4}},
        {u"7-5", {5, 6, 7}},
        {u" 5 7,,6-", {5, 6}},
        {u"2-3,2-4,5", {2, 3, 4, 5}},
        {u"998\t999", {998, 999}},
        {u"0", {}},
        {u"", {}},
        {u"1000", {}},
        {u"5,1", {}},
        {u"-5", {}},
        {u"-", {}},
        {u"2-3-4", {}},
        {u"x", {}},
        {u"2-6", {}},
        {u"99999999999999999999", {}},
    };
    for (const auto& test : cases) {
        const auto pages = ParsePageList(test.szText, PAGES, 4);
        EXPECT_EQ(pages.value_or(std::vector<WORD>()), test.pages);
        EXPECT_EQ(pages.has_value(), !test.pages.empty());
    }
}

TEST(PageList, WritesWhatCanBeRead) {
    const WORD pages[] = {1, 5, 0, 2, 12, 1000, 999};
    EXPECT_EQ(FormatPageList(pages, PAGES), u"5,2,12,999");
    EXPECT_EQ(FormatPageList(pages, {3, 999}), u"5,12,999");
    EXPECT_EQ(FormatPageList({}, PAGES), u"0");
}

}   // namespace
