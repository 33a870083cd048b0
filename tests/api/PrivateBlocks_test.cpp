#include <gtest/gtest.h>
#include "tests/printerdata/DevModes.h"

namespace {
TEST(PrivateBlocks, FindsTheFirstBlockWithTheIds) {
    TestDevModeW devMode({MakeBlock({1}, 100), MakeBlock({60001, 7}, 41), MakeBlock({60001, 8}, 50), MakeBlock({60001, 8}, 60)});
    const PrivateBlockChain chain(devMode.Get());
    EXPECT_EQ(chain.Find(60001), devMode.At(100));
    EXPECT_EQ(chain.Find(60001, 8), devMode.At(141));
    EXPECT_EQ(FindPrivateBlockInArea(devMode.GetArea(), devMode->dmDriverExtra, 60001, 8), devMode.At(141));
    EXPECT_EQ(chain.Find(60001, 0), nullptr);
    EXPECT_EQ(chain.GetUsedSize(), 251u);
    EXPECT_FALSE(chain.IsDamaged());
}

TEST(PrivateBlocks, EndsAtTheFirstBrokenHeader) {
    struct Case {
        DWORD dwSignature, dwSize;
        bool bFound, bDamaged;
    };
    constexpr DWORD ROOM = 200;   // behind the first block
    const Case cases[] = {
        {PD_SIGNATURE, ROOM - 1, true, false},   {PD_SIGNATURE, ROOM, false, false},   // reaches the last byte
        {PD_SIGNATURE, ROOM + 1, false, true},   {PD_SIGNATURE, 16, true, true},       // its former body is no header
        {PD_SIGNATURE, 15, false, true},         {PD_SIGNATURE, 0, false, true},
        {PD_SIGNATURE, 0xFFFFFFF0, false, true},   // would step back
        {PD_SIGNATURE + 1, 50, false, true},     {0, 0, false, false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << std::hex << c.dwSignature << " size " << c.dwSize);
        TestDevModeW devMode({MakeBlock({1}, 100), MakeBlock({2}, 50)}, 100 + ROOM);
        devMode.At(100)->dwSignature = c.dwSignature;
        devMode.At(100)->dwSize = c.dwSize;
        const PrivateBlockChain chain(devMode.Get());
        EXPECT_EQ(chain.Find(1), devMode.At(0));
        EXPECT_EQ(chain.Find(2) != nullptr, c.bFound);
        EXPECT_EQ(chain.IsDamaged(), c.bDamaged);
    }
}

TEST(PrivateBlocks, NeedsRoomForAHeader) {
    for (WORD cbArea : {0, 1, 15, 16}) EXPECT_EQ(PrivateBlockChain(TestDevModeW({}, cbArea).Get()).Find(0), nullptr);
    EXPECT_EQ(PrivateBlockChain(static_cast<DEVMODEW*>(nullptr)).Find(1), nullptr);
    EXPECT_EQ(FindPrivateBlockInArea(nullptr, 1000, 1, 0), nullptr);
}

TEST(PrivateBlocks, TakesNoShortBlockForARecord) {
    Bytes whole = MakeBlock({PD_ID_MAIN}, sizeof(PD_MAIN)), old = MakeBlock({PD_ID_MAIN}, 4650, 300);
    EXPECT_NE(AsWholeBlock<PD_MAIN>(reinterpret_cast<PD_HEADER*>(whole.data())), nullptr);
    EXPECT_EQ(AsWholeBlock<PD_MAIN>(reinterpret_cast<PD_HEADER*>(old.data())), nullptr);
    EXPECT_EQ(AsWholeBlock<PD_MAIN>(nullptr), nullptr);
}
}
