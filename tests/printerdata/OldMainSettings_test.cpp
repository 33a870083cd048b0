/*
 * Checks how the main settings of former drivers get into today's PD_MAIN. Their blocks had one of
 * two layouts, and each parameterised test runs for both. It makes a cleared old block, sets
 * values at the offsets of its layout and has CarryOldMainSettings bring them into m_current. What
 * m_current held before matters, as settings the old block can't express must survive, and it
 * lasts through several calls within a test.
 */
#include "printerdata/OldMainSettings.h"
#include <gtest/gtest.h>
#include <algorithm>
#include <array>
#include "api/ModelIds.h"
#include "tests/printerdata/DevModes.h"

namespace {

constexpr DWORD SIZE_A = 4652, SIZE_B = 5656;

class OldMainSettings : public testing::TestWithParam<OldMainLayout> {
protected:
    bool IsA() const { return GetParam() == OldMainLayout::A; }
    Bytes MakeOldBlock() const { return MakeOldBlock(IsA() ? SIZE_A : SIZE_B); }
    // Both layouts get the version 346 here, so only the size tells GetOldMainLayout which one it
    // is.
    static Bytes MakeOldBlock(DWORD cbBlock) {
        Bytes block = MakeBlock({PD_ID_MAIN}, cbBlock, 346);
        // Clears what MakeBlock filled in, so that a test sees only the values it sets.
        std::fill(block.begin() + sizeof(PD_HEADER), block.end(), 0);
        return block;
    }

    // Where a value lay in either layout.
    template<class Value>
    void Set(Bytes& block, DWORD dwOffsetA, DWORD dwOffsetB, Value value) const {
        // Asks for the value's last byte, so at() throws if any of it lies outside the block, and
        // then steps back to the first. A DWORD at 4648 in layout A checks 4651, the last of 4652
        // bytes. The copy also allows offsets that aren't aligned.
        std::memcpy(&block.at((IsA() ? dwOffsetA : dwOffsetB) + sizeof value - 1) - sizeof value + 1, &value, sizeof value);
    }

    void Carry(const Bytes& block, bool bFeedingEdgeModel = true) {
        const auto& old = *reinterpret_cast<const PD_HEADER*>(block.data());
        CarryOldMainSettings(old, GetOldMainLayout(old), bFeedingEdgeModel, m_current);
    }

    PD_MAIN m_current = {};
};
INSTANTIATE_TEST_SUITE_P(Layouts, OldMainSettings, testing::Values(OldMainLayout::A, OldMainLayout::B),
                         [](const auto& info) { return info.param == OldMainLayout::A ? "A" : "B"; });

TEST_P(OldMainSettings, FindsMovedSettings) {
    Bytes old = MakeOldBlock();
    // No single shift turns one layout into the other: the distance is 0 here, 4 at 678, 8 at 824,
    // 1000 at 1038 and 998 at 4636.
    Set(old, 408, 408, WORD{2});
    Set(old, 500, 500, WORD{4});
    Set(old, 678, 682, WORD{3});
    Set(old, 612, 616, DWORD{2});
    Set(old, 648, 652, WORD{1 << 10 | 2 << 11});
    Set(old, 824, 832, 0.25);
    Set(old, 832, 840, 0.5);
    Set(old, 1038, 2038, WORD{3});
    // One DWORD held both settings: bit 20 says that jobs are retained, and the lower bits hold
    // the mode.
    Set(old, 240, 240, DWORD{1 << 20 | STORAGE_PRIVATE_PRINT});
    Set(old, 2012, 3012, WORD{1});
    Set(old, 2020, 3020, WORD{4});
    Set(old, 2662, 3662, WORD{1});
    Set(old, 4636, 5634, BYTE{1});
    Set(old, 4638, 5636, BYTE{1});
    Set(old, 4640, 5638, WORD{1});
    Set(old, 4648, 5648, DWORD{4});
    Carry(old);
    EXPECT_EQ(m_current.Color.nColorMode, 2);
    EXPECT_EQ(m_current.wPagesPerSheet, 4);
    EXPECT_EQ(m_current.wColorCorrectStyle, 3);
    EXPECT_EQ(m_current.dwColorAdjustID, 2u);
    EXPECT_EQ(m_current.wImageFlags, 1 << 10 | 2 << 11);
    EXPECT_EQ(m_current.dGutter, 0.25);
    EXPECT_EQ(m_current.dGutterY, 0.5);
    EXPECT_EQ(m_current.ThinLine.nValue, 3);
    EXPECT_EQ(m_current.JobStorage.bJobRetention, 1u);
    EXPECT_EQ(m_current.JobStorage.wJobRetentionMode, STORAGE_PRIVATE_PRINT);
    EXPECT_EQ(m_current.PrivatePrint.bAskCode, 1);
    EXPECT_EQ(m_current.Notify.bAskJobStorageId, 1);
    EXPECT_EQ(m_current.wOverPrint, 1);
    EXPECT_EQ(m_current.bCustomPaperPerUser, 1);
    EXPECT_EQ(m_current.bUsePaperPreference, 1);
    EXPECT_EQ(m_current.wNoPoster, 1);
    EXPECT_EQ(m_current.Fold2.bEngineeringFold, 1u);
}

TEST_P(OldMainSettings, APrintSizeOfItsOwnIsOneThatDiffersFromThePaper) {
    for (const WORD wPrintSize : {2, 5}) {
        Bytes old = MakeOldBlock();
        Set(old, 372, 372, WORD{2});
        Set(old, 376, 376, wPrintSize);
        Set(old, 384, 384, WORD{70});
        // Set again in each round because m_current keeps the result of the last one.
        m_current.PrintSize.bPrintSizeIsPaperSize = 1;
        m_current.wFitScale = 100;
        Carry(old);
        EXPECT_EQ(m_current.wPrintSizeIndex, wPrintSize);
        EXPECT_EQ(m_current.PrintSize.bPrintSizeIsPaperSize, wPrintSize == 2);
        // The scale of 70 is taken only with the print size 5, which differs from the paper 2.
        // With equal sizes the current 100 stays.
        EXPECT_EQ(m_current.wFitScale, wPrintSize == 2 ? 100 : 70);
    }
}

TEST_P(OldMainSettings, GuttersOnlyCountWhereTheFeedingEdgeCanBeChosen) {
    Bytes old = MakeOldBlock();
    Set(old, 832, 840, 0.5);
    // Has to come first: afterwards m_current holds the 0.5 and a gutter wrongly taken would not
    // show.
    Carry(old, false);
    EXPECT_EQ(m_current.dGutterY, 0);
    Carry(old, true);
    EXPECT_EQ(m_current.dGutterY, 0.5);
}

TEST_P(OldMainSettings, KeepsWhatNeverMoved) {
    Bytes old = MakeOldBlock();
    // Sets old values through today's structure, which works only for members that lie at the same
    // offset in both and within the shorter block.
    PD_MAIN& main = *reinterpret_cast<PD_MAIN*>(old.data());
    main.PrintFlags.bReversePageOrder = main.PrintFlags.bEdgeSmoothing = main.PrintFlags.bFaceUp = 1;
    main.PrintFlags.nTonerlite = 2;
    main.ColorOptions.bGloss = main.ColorOptions.bMonoMarker = 1;
    main.JobName.bCustomJobName = 1;
    std::strcpy(main.szCustomJobName, "Report");
    main.wPrintSizeScale = 70;
    // The old block has this bit at zero, and that zero has to replace the current value.
    m_current.PrintFlags.bCollate = 1;
    Carry(old);
    EXPECT_EQ(m_current.PrintFlags.bCollate, 0);
    EXPECT_EQ(m_current.PrintFlags.bReversePageOrder, 1);
    EXPECT_EQ(m_current.PrintFlags.bEdgeSmoothing, 1);
    EXPECT_EQ(m_current.PrintFlags.nTonerlite, 2);
    // Set in the old block but not carried over, like bMonoMarker below.
    EXPECT_EQ(m_current.PrintFlags.bFaceUp, 0);
    EXPECT_EQ(m_current.ColorOptions.bGloss, 1);
    EXPECT_EQ(m_current.ColorOptions.bMonoMarker, 0);
    EXPECT_STREQ(m_current.szCustomJobName, "Report");
    EXPECT_EQ(m_current.wPrintSizeScale, 70);
}

// Settings beside the ones that moved aren't mistaken for them.
TEST_P(OldMainSettings, ReadsNoOtherSettingsInstead) {
    Bytes old = MakeOldBlock();
    // Ends right before the image flags, which FindsMovedSettings has at 648 or 652, so reading a
    // few bytes too early would pick up these bits.
    Set(old, 644, 648, DWORD{22});   // gamma: its bits would print negative and mirrored
    Carry(old);
    EXPECT_EQ(m_current.wImageFlags, 0);
}

TEST_P(OldMainSettings, KeepsWhatAnOldBlockCannotSay) {
    Bytes old = MakeOldBlock();
    Set(old, 408, 408, WORD{3});   // a colour mode that is gone
    // 77 is no known position, so the current one stays while stapling itself is still switched
    // on.
    Set(old, 430, 430, WORD{1 << 8 | 1 << 9 | 77});
    Set(old, 2328, 3328, DWORD{4});   // tab texts: font style
    Set(old, 2459, 3459, BYTE{1});    // tab insert on
    m_current.Color.nColorMode = 5;
    m_current.Staple.nPosition = STAPLE_TOP_LEFT;
    m_current.Tab.dwTabKind = 6;
    m_current.Tab.szFaceName[0] = 'F';
    // The old block has no name and no kind for tabs, so these two stay, while the font style and
    // the switch are taken.
    Carry(old);
    EXPECT_EQ(m_current.Color.nColorMode, 5);
    EXPECT_EQ(m_current.Staple.nPosition, STAPLE_TOP_LEFT);
    EXPECT_EQ(m_current.Staple.bOn, 1);
    EXPECT_EQ(m_current.Tab.dwFontStyle, 4u);
    EXPECT_EQ(m_current.Tab.bTabInsertOn, 1);
    EXPECT_EQ(m_current.Tab.dwTabKind, 6u);
    EXPECT_EQ(m_current.Tab.szFaceName[0], 'F');

    Set(old, 2296, 3296, std::array<char, 2>{'G', 0});
    Set(old, 2452, 3452, DWORD{9});   // the kind of tab paper
    Carry(old);
    EXPECT_EQ(m_current.Tab.dwTabKind, 9u);
    EXPECT_STREQ(std::string(m_current.Tab.szFaceName).c_str(), "G");
}

TEST_P(OldMainSettings, TakesPageListsUpToTheirEnd) {
    Bytes old = MakeOldBlock();
    Set(old, 128, 128, DWORD{3});
    // The two lowest bits say whether a media type is selected and the ID starts above them, so
    // this is ID 7.
    Set(old, 144, 144, WORD{2 | 7 << 2});
    // The list ends at the first zero; the nines behind it are leftovers and must not be carried.
    Set(old, 2196, 3196, std::array<WORD, 5>{2, 4, 0, 9, 9});
    Set(old, 2704, 3704, DWORD{1});
    Set(old, 2708, 3708, std::array<WORD, 5>{1, 3, 5, 0, 9});
    // Fills the list with numbers other than zero, so that entries left behind the new end would
    // show.
    std::memset(m_current.wChapterPages, 1, sizeof m_current.wChapterPages);
    m_current.PageInsertSource.bSelected = 1;
    Carry(old);
    EXPECT_EQ(m_current.wPageInsertPages[1], 4);
    EXPECT_EQ(m_current.wPageInsertPages[3], 0);
    EXPECT_EQ(m_current.PageInsertMediaType.bSelected, 1);
    EXPECT_EQ(m_current.PageInsertMediaType.wId, 7);
    EXPECT_EQ(m_current.PageInsertSource.bSelected, 0);
    EXPECT_EQ(m_current.wChapterPages[2], 5);
    EXPECT_EQ(m_current.wChapterPages[3], 0);
    EXPECT_EQ(m_current.wChapterPages[99], 0);
}

TEST_P(OldMainSettings, SecondCopiesStayInTheirTable) {
    Bytes old = MakeOldBlock();
    Set(old, 2908, 3908, BYTE{1});
    // More copies than the table has room for; the count must be cut to the table's size.
    Set(old, 2912, 3912, DWORD{20});
    // Without a null in the old texts, carrying them has to set one in the last place of each
    // field.
    std::fill_n(old.begin() + (IsA() ? 2916 : 3916), 1440, BYTE{'x'});   // texts without an end
    // Stands for other settings of the block, which must not be overwritten by too many copies.
    m_current.szCustomJobNameLong[0] = 'J';
    Carry(old);
    EXPECT_EQ(m_current.dwSecondCopyCount, std::size(PD_MAIN{}.SecondCopies));
    EXPECT_EQ(m_current.wszSecondCopyText[259], 0);
    EXPECT_EQ(m_current.SecondCopies[9].wszName[40], 0);
    EXPECT_EQ(m_current.szCustomJobNameLong[0], 'J');
}

// Blocks of every size in buffers of just that size; a group that doesn't lie in the block stays whole.
TEST(OldMainBlock, MayBeShort) {
    // Each buffer is exactly as long as its block, so reading beyond the block also leaves the
    // buffer, where a memory checker can notice it.
    for (DWORD cbBlock = sizeof(PD_HEADER); cbBlock <= sizeof(PD_MAIN); ++cbBlock) {
        const Bytes block = MakeBlock({PD_ID_MAIN}, cbBlock, 300);
        const auto& old = *reinterpret_cast<const PD_HEADER*>(block.data());
        PD_MAIN current = {};
        CarryOldMainSettings(old, GetOldMainLayout(old), true, current);
        // MakeBlock's filling isn't zero, so a value other than zero shows that its group was
        // carried. The bin needs 406 bytes: at 405 it must stay 0 as a whole, not take half a
        // value.
        ASSERT_EQ(current.wOutputBinIndex != 0, cbBlock >= 406) << cbBlock;
        ASSERT_EQ(current.dwWatermarkWidth != 0, cbBlock >= 952) << cbBlock;
        ASSERT_EQ(current.bPrintSizeLocked != 0, cbBlock >= SIZE_B) << cbBlock;
    }
}

}   // namespace
