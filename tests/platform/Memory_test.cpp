/*
 * Checks global memory blocks through their handles and addresses, the report of blocks that are
 * never freed, and the rounding of MulDiv. A moveable block has a handle apart from its address,
 * while for a fixed block the two are the same.
 */
#include <thread>
#include "tests/HostTest.h"

namespace {

TEST(Memory, AMoveableBlockIsFoundAgainFromItsAddress) {
    const HGLOBAL handle = GlobalAlloc(GMEM_MOVEABLE | GMEM_ZEROINIT, 100);
    char* bytes = static_cast<char*>(GlobalLock(handle));
    EXPECT_NE(static_cast<void*>(bytes), handle);
    EXPECT_EQ(std::string(bytes, 100), std::string(100, 0));
    EXPECT_EQ(GlobalLock(handle), bytes);
    // Two locks need two unlocks. The first returns TRUE because the block is still locked; the
    // second returns FALSE, and ERROR_SUCCESS tells that this is the last unlock and not a
    // failure.
    EXPECT_TRUE(GlobalUnlock(handle));
    EXPECT_FALSE(GlobalUnlock(handle));
    EXPECT_EQ(GetLastError(), ERROR_SUCCESS);

    EXPECT_EQ(GlobalHandle(bytes), handle);
    // Only the start of the block leads back to its handle.
    EXPECT_EQ(GlobalHandle(bytes + 1), nullptr);
    GlobalLock(handle);
    // A lock does not prevent freeing. Null means success, and a refusal returns the handle.
    EXPECT_EQ(GlobalFree(handle), nullptr);
    EXPECT_EQ(GlobalFree(handle), handle);   // twice: refused, not freed again
    EXPECT_EQ(GlobalLock(handle), nullptr);
}

TEST(Memory, AFixedBlockIsItsAddress) {
    // Even a block of 0 bytes has an address of its own.
    const HGLOBAL handle = GlobalAlloc(GMEM_FIXED, 0);
    EXPECT_EQ(GlobalLock(handle), handle);
    EXPECT_EQ(GlobalHandle(handle), handle);
    EXPECT_EQ(GlobalFree(handle), nullptr);
}

TEST_F(HostTest, MemoryThatIsLeftIsReported) {
    std::vector<std::jthread> threads;
    for (int thread = 0; thread < 8; ++thread)
        threads.emplace_back([] {
            for (int round = 0; round < 1000; ++round) GlobalFree(GlobalAlloc(round % 2 ? GMEM_MOVEABLE : GMEM_FIXED, 10));
        });
    // Joins the threads, so their 8000 blocks are all freed before the one that is meant to be
    // left.
    threads.clear();
    GlobalAlloc(GMEM_MOVEABLE, 77);
    host::Stop();
    EXPECT_EQ(host::Leaks(), std::vector<std::string>{"GlobalAlloc: a block of 77 bytes"});
}

TEST(MulDiv, RoundsHalvesAwayFromZero) {
    struct Case {
        int number, numerator, denominator, expected;
    };
    // 5 * 1 / 2 is 2.5 and becomes 3, and -2.5 becomes -3. The product may exceed 32 bits as long
    // as the quotient fits; a quotient that does not fit gives -1, and so does a denominator of 0.
    for (const Case& c : {Case{5, 1, 2, 3}, Case{-5, 1, 2, -3}, Case{5, 1, -2, -3}, Case{1000000, 1000000, 1000001, 999999},
                          Case{7, 1, 0, -1}, Case{INT32_MAX, 2, 1, -1}, Case{INT32_MIN, INT32_MIN, INT32_MIN, INT32_MIN}, Case{4, 1, 3, 1}})
        EXPECT_EQ(MulDiv(c.number, c.numerator, c.denominator), c.expected) << c.number << " " << c.denominator;
}

}   // namespace
