#include "api/ModelIds.h"
#include "tests/options/OptionTest.h"

namespace {

class PageOptions : public OptionTest {
protected:
    void ExpectEach(DWORD dwID, std::initializer_list<DWORD> good, std::initializer_list<DWORD> bad, DWORD dwRefusal) {
        for (const DWORD dwValue : good) {
            EXPECT_EQ(Set(dwID, dwValue), 0U) << dwID << "=" << dwValue;
            EXPECT_EQ(Get(dwID), dwValue) << dwID;
        }
        const std::optional<DWORD> before = Get(dwID);
        for (const DWORD dwValue : bad) EXPECT_EQ(Set(dwID, dwValue), dwRefusal) << dwID << "=" << dwValue;
        EXPECT_EQ(Get(dwID), before) << dwID;
    }
};

TEST_F(PageOptions, NumbersAreReadBackAndThoseOutsideRefused) {
    ExpectEach(3, {1, 999}, {0, 1000, 0xFFFFFFFF}, OPTERR_VALUE);
    ExpectEach(4, {1, 2}, {0, 3}, SILENT);
    ExpectEach(5, {1, 0}, {}, SILENT);
    ExpectEach(21, {20, 141, 500}, {19, 501}, SILENT);
    ExpectEach(22, {2, 3, 1}, {0, 4}, SILENT);
    ExpectEach(21, {100}, {}, SILENT);
    ExpectEach(26, {1, 2, 3, 0}, {4}, OPTERR_ARGUMENT);
    ExpectEach(23, {1, 2, 0}, {3}, SILENT);
    ExpectEach(7, {MEDIA_TRANSPARENCY, MEDIA_PLAIN}, {9999}, SILENT);
}

TEST_F(PageOptions, AreTheNextProcessesDefaultWhenSaved) {
    Set(3, 7);
    Set(22, DWORD{DMDUP_HORIZONTAL});
    Set(20, NUP_OPTION{4, 1, 5});
    SaveAndReopen();
    EXPECT_EQ(Get(3), 7U);
    EXPECT_EQ(Get(22), DWORD{DMDUP_HORIZONTAL});
    const auto nup = Get<NUP_OPTION>(20);
    ASSERT_TRUE(nup);
    EXPECT_EQ(nup->dwPagesPerSheet, 4U);
    EXPECT_EQ(nup->bBorder, 1U);
    EXPECT_EQ(nup->dwPageOrder, 5U);
}

TEST_F(PageOptions, PapersOfAnySizeNeedBothMeasures) {
    EXPECT_EQ(Set(1, PAGE_SIZE_OPTION{PAPER_CUSTOM, 2000, 0}), SILENT);
    EXPECT_EQ(Set(1, PAGE_SIZE_OPTION{PAPER_STORED_CUSTOM, 0, 0}), SILENT);
    EXPECT_EQ(Set(1, PAGE_SIZE_OPTION{PAPER_CUSTOM, 2000, 1000}), 0U);
    const auto size = Get<PAGE_SIZE_OPTION>(1);
    ASSERT_TRUE(size);
    EXPECT_EQ(size->lLength, 2000);
    EXPECT_EQ(size->lWidth, 1000);
}

TEST_F(PageOptions, InsertedSheetsNeedPagesInOrderAndGoWithDuplex) {
    PAGE_INSERT_OPTION insert = {1, {3, 3}, 0, MEDIA_PLAIN};
    EXPECT_EQ(Set(9, insert), SILENT);
    insert.wPages[1] = 0, insert.wPages[2] = 5;
    EXPECT_EQ(Set(9, insert), SILENT);
    insert.wPages[1] = 2;
    EXPECT_EQ(Set(9, insert), 0U);
    EXPECT_EQ(Get<PAGE_INSERT_OPTION>(9)->wPages[2], 5);
    EXPECT_EQ(Set(22, DWORD{DMDUP_VERTICAL}), 0U);
    EXPECT_EQ(Get<PAGE_INSERT_OPTION>(9)->dwFlags, 0U);
}

TEST_F(PageOptions, GuttersKeepTheirLimitAndGiveWayToBooklets) {
    const float notANumber = std::numeric_limits<float>::quiet_NaN();
    EXPECT_EQ(Set(24, GUTTER_OPTION{0.80315F, 0, 1}), 0U);
    EXPECT_EQ(Set(24, GUTTER_OPTION{0.8032F, 0, 1}), SILENT);
    EXPECT_EQ(Set(24, GUTTER_OPTION{notANumber, 0, 1}), SILENT);
    EXPECT_EQ(Set(23, 1), 0U);
    EXPECT_EQ(Get<GUTTER_OPTION>(24)->fGutter, 0);
    EXPECT_EQ(Set(24, GUTTER_OPTION{0.1F, 0, 1}), SILENT);
}

TEST_F(PageOptions, FullBleedNeedsPlainPages) {
    Set(20, NUP_OPTION{2, 0, 0});
    EXPECT_EQ(Set(26, 1), OPTERR_CONFLICT);
    Set(20, NUP_OPTION{1, 0, 0});
    EXPECT_EQ(Set(25, POSTER_OPTION{2, 2, 3, 0, 0}), 0U);
    EXPECT_EQ(Set(26, 1), OPTERR_CONFLICT);
    EXPECT_EQ(Get(26), 0U);
}

}   // namespace
