/*
 * Tests the path of tab records from a CTabPrint through compression into the printer's private
 * tab block and back. AddTab takes the records, SaveTabsToDevMode stores them, and a new CTabPrint
 * or LoadTabsFromDevMode reads them again. The second test puts streams into that block itself to
 * see what a bad one yields, and the last two take the streams and ReAllocBuffer on their own.
 */
#include "tabprint/CTabPrint.h"
#include "tabprint/ReAllocBuffer.h"
#include "tests/tabprint/TabTest.h"

namespace {

using Tabs = TabTest;

TEST_F(Tabs, AreStoredWhenEnabledAndCutToTheirFields) {
    CTabPrint tabs(m_pPrinter->GetMainPrivateData(), m_pPrinter.get());
    EXPECT_EQ(tabs.GetTabCount(), 0u);
    EXPECT_EQ(m_pPrinter->GetPrivateBlock(PD_ID_TABINSERT, 0)->dwSize, sizeof(PD_HEADER));   // made empty
    for (const auto& [szText, bEnabled] : {std::pair{u"one", true}, {u"off", false}, {u"two", true}}) {
        TabRecord tab = MakeTab({szText});
        tab.bEnabled = bEnabled;
        std::fill_n(reinterpret_cast<BYTE*>(&tab.wszLine3), sizeof tab.wszLine3, BYTE{'x'});   // no terminator
        // A disabled tab is skipped without counting as a failure: true comes back three times,
        // yet only "one" and "two" are found after loading.
        EXPECT_TRUE(tabs.AddTab(&tab));
    }
    EXPECT_TRUE(tabs.SaveTabsToDevMode(m_pPrinter.get()));
    CTabPrint loaded(nullptr, m_pPrinter.get());
    ASSERT_EQ(loaded.GetTabCount(), 2u);
    EXPECT_EQ(loaded.GetTab(1)->wszLine1[1], u'w');
    // The field was filled with 'x' to its end, so this zero has to come from CTabPrint.
    EXPECT_EQ(loaded.GetTab(1)->wszLine3[260], 0);
    EXPECT_EQ(loaded.GetTab(2), nullptr);
    EXPECT_FALSE(loaded.RemoveTab(2));
    EXPECT_TRUE(loaded.RemoveTab(0));
    EXPECT_EQ(loaded.GetTab(0)->wszLine1[0], u't');
    loaded.ClearTabs();
    EXPECT_TRUE(loaded.SaveTabsToDevMode(m_pPrinter.get()));
    EXPECT_TRUE(CTabPrint::LoadTabsFromDevMode(*m_pPrinter).empty());
    EXPECT_FALSE(loaded.AddTab(nullptr) || loaded.LoadTabs(nullptr) || loaded.SaveTabsToDevMode(nullptr) || loaded.CopyTabs(nullptr));
}

TEST_F(Tabs, OfDamagedBlocksAreNone) {
    const std::vector<BYTE> records(3 * sizeof(TabRecord) + 5, 1);
    const std::vector<BYTE> sound = CTabPrint::Compress(records).value();
    const auto countTabs = [&](const std::vector<BYTE>& stream) {
        m_pPrinter->SetTabInsertBlock(stream.data(), static_cast<DWORD>(stream.size()));
        return CTabPrint::LoadTabsFromDevMode(*m_pPrinter).size();
    };
    EXPECT_EQ(countTabs(sound), 3u);   // the rest is no whole record
    // A stream one byte short yields no tabs at all, not the records that could still be read.
    EXPECT_EQ(countTabs({sound.begin(), sound.end() - 1}), 0u);
    EXPECT_EQ(countTabs({1, 2, 3}), 0u);
    std::vector<BYTE> damaged = sound;
    damaged[5] ^= 0x55;
    EXPECT_EQ(countTabs(damaged), 0u);
    EXPECT_LE(countTabs(CTabPrint::Compress(std::vector<BYTE>(1 << 26)).value()), 64u);   // a small stream that grows without end
}

TEST(ZlibStreams, ComeBackAsTheyWere) {
    for (const DWORD cbData : {0u, 1u, ReAllocBuffer::BLOCK_SIZE, ReAllocBuffer::BLOCK_SIZE + 1, 1'000'000u}) {
        std::vector<BYTE> data(cbData);
        // Squares give long runs at first and quick changes later: n = 11 gives 121 >> 7 = 0, n =
        // 16 gives 256 >> 7 = 2.
        for (DWORD n = 0; n < cbData; ++n) data[n] = static_cast<BYTE>(n * n >> 7);
        const auto stream = CTabPrint::Compress(data);
        ASSERT_TRUE(stream);
        EXPECT_EQ(CTabPrint::Decompress(*stream), data) << cbData;
    }
}

TEST(ReAllocBuffers, CopyOnlyWhatFits) {
    ReAllocBuffer buffer;
    const std::vector<BYTE> block(ReAllocBuffer::BLOCK_SIZE, 7);
    EXPECT_EQ(buffer.WriteToBuffer(nullptr, 5), 0u);
    EXPECT_EQ(buffer.WriteToBuffer(BYTE{1}), 1u);
    EXPECT_EQ(buffer.WriteToBuffer(block.data(), ReAllocBuffer::BLOCK_SIZE), ReAllocBuffer::BLOCK_SIZE);
    std::vector<BYTE> target(ReAllocBuffer::BLOCK_SIZE + 1);
    // One byte and a whole block are stored, one more than the target is said to hold, so GetData
    // copies nothing and returns the size needed.
    EXPECT_EQ(buffer.GetData(target.data(), ReAllocBuffer::BLOCK_SIZE), ReAllocBuffer::BLOCK_SIZE + 1);
    EXPECT_EQ(target[0], 0);
    EXPECT_EQ(buffer.GetData(target.data(), ReAllocBuffer::BLOCK_SIZE + 1), ReAllocBuffer::BLOCK_SIZE + 1);
    EXPECT_TRUE(target[0] == 1 && target.back() == 7);
    buffer.Reset();
    EXPECT_EQ(buffer.GetData(nullptr, 0), 0u);
}

}   // namespace
