#include "tests/printerdata/DevModes.h"
#include "tests/printerdata/PrinterTest.h"

namespace {
using Ids = std::vector<BlockIds>;

PD_HEADER* HeaderOf(Bytes& block) { return reinterpret_cast<PD_HEADER*>(block.data()); }

class PrivateBlocksOfPrinter : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        m_pData = Open();
    }
    void TearDown() override {
        m_pData.reset();
        PrinterTest::TearDown();
    }

    BOOL Put(TestDevModeW& devMode, Bytes block) { return m_pData->PutPrivateBlock(HeaderOf(block), devMode.Get()); }

    PrinterData m_pData;
};

TEST_F(PrivateBlocksOfPrinter, PutReplacesABlockOfTheSameIds) {
    TestDevModeW devMode({MakeBlock({1}, 100), MakeBlock({20000}, 60), MakeBlock({60001, 7}, 40)});
    Bytes block = MakeBlock({20000}, 60);
    block.back() = 99;
    EXPECT_TRUE(Put(devMode, block));
    EXPECT_EQ(GetBlockIds(devMode.Get()), (Ids{{1}, {20000}, {60001, 7}}));
    EXPECT_EQ(devMode.GetArea()[159], 99);

    EXPECT_TRUE(Put(devMode, MakeBlock({20000}, 61)));   // of another size: now the last one
    EXPECT_EQ(GetBlockIds(devMode.Get()), (Ids{{1}, {60001, 7}, {20000}}));
    EXPECT_EQ(m_pData->GetPrivateBlocksSize(devMode.Get()), 201u);

    EXPECT_TRUE(Put(devMode, MakeBlock({20000}, 20)));
    EXPECT_TRUE(std::all_of(devMode.GetArea() + 160, devMode.GetArea() + PD_AREA_SIZE, [](BYTE b) { return b == 0; }));
}

TEST_F(PrivateBlocksOfPrinter, PutChangesNothingWhenTheBlockDoesNotFit) {
    struct Case {
        WORD cbArea, wMainID;
        DWORD cbBlock;
        BOOL bFits;
    };
    const Case cases[] = {
        {PD_AREA_SIZE, 3, 171, TRUE},  {PD_AREA_SIZE, 3, 172, FALSE}, {PD_AREA_SIZE, 2, 271, TRUE},   // with the room of the old one
        {PD_AREA_SIZE, 2, 272, FALSE}, {12000, 3, 172, FALSE},        {10100, 3, 99, TRUE},
        {10100, 3, 100, FALSE},        {PD_AREA_SIZE, 3, 9, FALSE},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << c.cbBlock << " bytes, id " << c.wMainID << ", area " << c.cbArea);
        TestDevModeW devMode({MakeBlock({1}, 9900), MakeBlock({2}, 100)}, c.cbArea);
        const Bytes before = devMode.GetBytes();
        Bytes block = MakeBlock({c.wMainID}, std::max<DWORD>(c.cbBlock, sizeof(PD_HEADER)));
        HeaderOf(block)->dwSize = c.cbBlock;
        EXPECT_EQ(Put(devMode, block), c.bFits);
        EXPECT_EQ(m_pData->FindPrivateBlock(devMode.Get(), c.wMainID) != nullptr, c.bFits || c.wMainID == 2);
        EXPECT_EQ(devMode.GetBytes() != before, c.bFits);
    }
}

TEST_F(PrivateBlocksOfPrinter, ReplacesTheTabInsertBlockOfTheCurrentDevMode) {
    m_pData->SetCurrentDevMode(TestDevModeW({MakeBlock({20000}, 60)}).Get());
    ASSERT_NE(m_pData->GetDevModeA(), nullptr);
    const Bytes data(100, 5);
    for (DWORD cbData : {50, 100}) m_pData->SetTabInsertBlock(data.data(), cbData);
    const PD_HEADER* pBlock = m_pData->GetPrivateBlock(PD_ID_TABINSERT, 0);
    ASSERT_NE(pBlock, nullptr);
    EXPECT_EQ(pBlock->dwSize, 116u);
    EXPECT_EQ(std::memcmp(pBlock + 1, data.data(), data.size()), 0);
    EXPECT_TRUE(m_pData->IsDevModeChanged());
    EXPECT_EQ(GetBlockIds(m_pData->GetDevModeA()), (Ids{{20000}, {PD_ID_TABINSERT}}));

    m_pData->SetTabInsertBlock(Bytes(PD_AREA_SIZE).data(), PD_AREA_SIZE);   // too much: the old one stays
    EXPECT_EQ(m_pData->GetPrivateBlock(PD_ID_TABINSERT, 0)->dwSize, 116u);
}

TEST_F(PrivateBlocksOfPrinter, AreAddedAndRemovedOnlyDuringAReplacement) {
    m_pData->SetCurrentDevMode(TestDevModeW({MakeBlock({20000}, 60)}).Get());
    Bytes block = MakeBlock({3}, 50);
    EXPECT_FALSE(m_pData->AppendPrivateBlock(HeaderOf(block)));
    EXPECT_FALSE(m_pData->RemovePrivateBlock(20000, 0));
    EXPECT_EQ(GetBlockIds(m_pData->GetDevModeW()), (Ids{{20000}}));
}

// What a damaged chain still holds must stay in reach of the searches that don't repair.
TEST_F(PrivateBlocksOfPrinter, RepairingSearchesCutADamagedChainOnly) {
    m_pData->SetCurrentDevMode(TestDevModeW().Get());
    TestDevModeW sound({MakeBlock({1}, 100)}), damaged({MakeBlock({1}, 100), MakeBlock({2}, 50), MakeBlock({3}, 50)});
    TestDevModeA damagedA({MakeBlock({1}, 100), MakeBlock({2}, 50)});
    damaged.At(100)->dwSize = damagedA.At(100)->dwSize = 0;

    EXPECT_EQ(m_pData->FindPrivateBlockW(sound.Get(), 3, 0), nullptr);
    EXPECT_EQ(sound->dmDriverExtra, PD_AREA_SIZE);
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(m_pData->FindPrivateBlockW(damaged.Get(), 3, 0), nullptr);
        EXPECT_EQ(m_pData->FindPrivateBlockA(damagedA.Get(), 2, 0), nullptr);
        EXPECT_EQ(damaged->dmDriverExtra, 101);
        EXPECT_EQ(damagedA->dmDriverExtra, 101);
    }
    EXPECT_EQ(m_pData->FindPrivateBlock(damaged.Get(), 1), damaged.At(0));
}

TEST_F(PrivateBlocksOfPrinter, CopyTheBodyOfABlock) {
    struct Case {
        WORD wMainID;
        DWORD cbSource, cbTarget;   // 0: no such block
        WORD wVersion;
        DWORD cbResult, cbCopied;   // of the body
    };
    constexpr Case CASES[] = {
        {40000, 0, 0, 351, 0, 0},         {60003, 0, 0, 351, 204, 0},       {20000, 836, 0, 284, 836, 820}, {20000, 836, 0, 283, 836, 0},
        {20000, 836, 800, 351, 800, 784}, {20000, 500, 800, 351, 800, 484}, {20000, 836, 800, 283, 800, 0},
    };
    for (const Case& c : CASES) {
        SCOPED_TRACE(testing::Message() << c.wMainID << " from " << c.cbSource << " to " << c.cbTarget << " version " << c.wVersion);
        TestDevModeW source, target;
        if (c.cbSource) {
            Bytes block = MakeBlock({c.wMainID, 5}, c.cbSource, c.wVersion);
            std::fill(block.begin() + sizeof(PD_HEADER), block.end(), 7);
            source = TestDevModeW({block});
        }
        if (c.cbTarget) target = TestDevModeW({MakeBlock({c.wMainID}, c.cbTarget)});
        m_pData->CopyPrivateBlockData(source.Get(), target.Get(), c.wMainID);

        const PD_HEADER* pResult = m_pData->FindPrivateBlock(target.Get(), c.wMainID);
        ASSERT_EQ(pResult ? DWORD{pResult->dwSize} : 0, c.cbResult);
        if (!pResult) continue;
        EXPECT_EQ(pResult->wSubID, 0);
        EXPECT_EQ(pResult->wVersion, PD_VERSION);
        const BYTE* pBody = reinterpret_cast<const BYTE*>(pResult + 1);
        EXPECT_EQ(std::count(pBody, pBody + c.cbResult - sizeof(PD_HEADER), 7), c.cbCopied);
    }
}

TEST_F(PrivateBlocksOfPrinter, PutTheMainBlockFirst) {
    TestDevModeW devMode({MakeBlock({20000}, 60), MakeBlock({1}, 100), MakeBlock({1001}, 40)});
    TestDevModeW expected({MakeBlock({1}, 100), MakeBlock({20000}, 60), MakeBlock({1001}, 40)});
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(m_pData->MoveMainPrivateBlockFirst(devMode.Get()));
        EXPECT_EQ(devMode.GetBytes(), expected.GetBytes());
    }
}

TEST_F(PrivateBlocksOfPrinter, StayInTheirAreaWhateverItHolds) {
    m_pData->SetCurrentDevMode(TestDevModeW({MakeBlock({1}, 6016)}).Get());
    std::mt19937 random(1);
    for (int i = 0; i < 3000; ++i) {
        SCOPED_TRACE(i);
        Bytes source = MakeDamagedDevMode(random), target = MakeDamagedDevMode(random);
        DEVMODEW *pSource = reinterpret_cast<DEVMODEW*>(source.data()), *pTarget = reinterpret_cast<DEVMODEW*>(target.data());
        const Bytes publicPart(target.begin(), target.begin() + pTarget->dmSize), original = source;
        for (WORD wMainID : {1, 1001, 20000, 60001, 60003, 60004}) {
            m_pData->CopyPrivateBlockData(pSource, pTarget, wMainID);
            m_pData->CopyPrivateBlock(pSource, pTarget, wMainID);
        }
        m_pData->MoveMainPrivateBlockFirst(pTarget);
        if (const PD_MAIN* pMain = m_pData->GetMainPrivateDataFromDevMode(pTarget)) {
            const PD_MAIN whole = *pMain;
            EXPECT_EQ(whole.Header.wMainID, 1);
        }
        EXPECT_EQ(source, original);
        EXPECT_TRUE(std::equal(publicPart.begin(), publicPart.end(), target.begin()));
        m_pData->FindPrivateBlockW(pTarget, 60000, 0);
        EXPECT_LE(DWORD{pTarget->dmSize} + pTarget->dmDriverExtra, target.size());
    }
}
}
