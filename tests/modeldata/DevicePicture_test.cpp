/*
 * Checks how a picture's flag word and finisher level follow from a model and its options and
 * paper sources. Two helpers turn short lists of numbers into records and entries that point at
 * them, then return the word. The tests compare whole words, so a bit too many fails just like one
 * too few.
 */
#include "modeldata/DevicePicture.h"
#include <gtest/gtest.h>

namespace {
struct Option {
    WORD wType, wStringID = 0;
};

DWORD OptionFlags(MODEL_ID model, std::initializer_list<Option> installed) {
    // Sized once, because the entries keep pointers into it and growth would move the records. The
    // extra last record is for the option that isn't installed.
    std::vector<MD_DEVICEOPTION> records(installed.size() + 1);
    std::vector<MODEL_OPTION_ENTRY> options{{&records.back(), 0, 0, 0}};   // one that isn't installed
    records.back().Description = OPT_FOLD_UNIT;
    SIZE_T n = 0;
    for (const Option& option : installed) {
        records[n].Description = option.wType, records[n].StringID = option.wStringID;
        options.push_back({&records[n++], 1, 0, 0});
    }
    return GetPictureOptionFlags(model, options, false);
}

// The model's two numbers go into the header record here instead of a MODEL_ID. dwFlags is the
// word so far, which sources may add to or clear bits from.
DWORD SourceFlags(DWORD dwFamily, DWORD dwNumber, std::initializer_list<WORD> installed, DWORD dwFlags = 0) {
    MD_BASE base{};
    base.Flags2.ThreeDDataType = dwFamily;
    base.Flags3.ExtGroupIDFlag = 1;
    base.ThreeDDataNumber = dwNumber;
    std::vector<MD_PAPERSOURCE> records(installed.size());
    std::vector<MODEL_FLAG_ENTRY> sources;
    SIZE_T n = 0;
    for (const WORD wSource : installed) {
        records[n].ValueID = wSource;
        sources.push_back({&records[n++].Header, 1, 0});
    }
    return AddPictureSourceFlags(&base, sources, dwFlags);
}
}

TEST(DevicePicture, OptionsChangeTheWordByModel) {
    EXPECT_EQ(GetPictureOptionFlags({2, 16}, {}, false), 0u);
    // The list holds just the option that isn't installed, yet the result differs from that of the
    // empty list above.
    EXPECT_EQ(OptionFlags({2, 16}, {}), 0x80000u);
    EXPECT_EQ(OptionFlags({2, 16}, {{25}}), 0x300000u);
    EXPECT_EQ(OptionFlags({2, 39}, {{13}}), 0x120000u);
    EXPECT_EQ(OptionFlags({3, 88}, {{13}}), 0x130000u);
    EXPECT_EQ(OptionFlags({3, 88}, {{31}}), 0x8090000u);
    EXPECT_EQ(OptionFlags({3, 79}, {{42}}), 0x8020000u);
    EXPECT_EQ(OptionFlags({2, 37}, {{31}}), 0x1020000u);
    EXPECT_EQ(OptionFlags({0, 0}, {{14}}), 0x400000u);
    // The same type 14 as above, but its string ID leads to another bit.
    EXPECT_EQ(OptionFlags({0, 0}, {{14, 6817}}), 0x80000u);
    EXPECT_EQ(OptionFlags({0, 0}, {{2}, {27}}), 0x800000u);
    EXPECT_EQ(OptionFlags({0, 0}, {{3}, {4}, {6}}), 0u);
}

TEST(DevicePicture, CheckedOptionsCountByTheirState) {
    MD_DEVICEOPTION punch{}, fold{};
    punch.Description = OPT_PUNCH_UNIT, fold.Description = OPT_FOLD_UNIT;
    const MODEL_OPTION_ENTRY options[] = {{&punch, 1, 0, 3}, {&fold, 0, 0, 5}};
    EXPECT_EQ(GetPictureOptionFlags({0, 0}, options, false), 0x100000u);
    // With true the last field decides, not the second: 5 counts the fold unit though it isn't
    // installed, and 3 leaves the installed punch unit out.
    EXPECT_EQ(GetPictureOptionFlags({0, 0}, options, true), 0x80u);
}

TEST(DevicePicture, SourcesChangeTheWordByModel) {
    EXPECT_EQ(SourceFlags(0, 0, {14, 3, 2, 257}), 0xFu);
    EXPECT_EQ(SourceFlags(2, 38, {3, 2}), 0x2400006u);   // cassette 3 takes the place of cassette 2
    EXPECT_EQ(SourceFlags(1, 18, {3, 2, 257}), 0u);
    EXPECT_EQ(SourceFlags(1, 46, {257}), 0u);
    EXPECT_EQ(SourceFlags(1, 1, {4}), 0x800u);
    // Source 258 clears bit 4 of the given word, adds 0x1000000 and 2, and leaves 0x100000 alone.
    EXPECT_EQ(SourceFlags(1, 18, {258}, 0x100004), 0x1100002u);
    EXPECT_EQ(SourceFlags(0, 0, {266}, 0x1000004), 2u);
    EXPECT_EQ(SourceFlags(4, 11, {}), 0x4000000u);
}

TEST(DevicePicture, TheLastFinisherDecidesTheLevel) {
    MD_DEVICEOPTION inner{}, simple{};
    inner.Description = OPT_INTERNAL_FINISHER_2, simple.Description = OPT_SIMPLE_FINISHER_31;
    const MODEL_OPTION_ENTRY options[] = {{&simple, 1, 0, 0}, {&inner, 1, 0, 0}, {&simple, 0, 0, 0}};
    EXPECT_EQ(GetPictureFinisherLevel({2, 93}, options), 2u);
    // The inner finisher comes after the simple one and wins. The last entry isn't installed, so
    // it must not bring the level back to 1.
    EXPECT_EQ(GetPictureFinisherLevel({2, 94}, options), 3u);
    EXPECT_EQ(GetPictureFinisherLevel({2, 94}, std::span(options).first(1)), 1u);
}
