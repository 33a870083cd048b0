#include "featureset/CPlugInUtil.h"
#include <cstring>
#include "tests/printerdata/PrinterTest.h"

namespace {

class PlugInUtil : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        m_pPrinter = Open();
        m_pPrinter->GetDevModeW();
    }
    void TearDown() override {
        m_pPrinter.reset();
        PrinterTest::TearDown();
    }
    PrinterData m_pPrinter;
};

TEST_F(PlugInUtil, KeepsAPlugInsDataUnlessTheyDontFit) {
    CPlugInUtil util(*m_pPrinter);
    const auto read = [&]() -> std::string {
        void* pData = nullptr;
        WORD cbData = 0;
        return util.GetPlugInData(7, &pData, &cbData) ? std::string(static_cast<char*>(pData), cbData) : "none";
    };
    EXPECT_EQ(read(), "none");
    for (const std::string data : {"apple", "grape", "watermelon", ""}) {
        EXPECT_EQ(util.SetPlugInData(7, data.data(), static_cast<WORD>(data.size())), 1u);
        EXPECT_EQ(read(), data);
    }
    EXPECT_EQ(util.SetPlugInData(7, "kept", 4), 1u);
    const std::vector<BYTE> large(0xFFFF);
    for (const WORD cbData : {WORD{PD_AREA_SIZE}, WORD{0xFFFF}}) EXPECT_EQ(util.SetPlugInData(7, large.data(), cbData), 0u);
    EXPECT_EQ(read(), "kept");
}

TEST_F(PlugInUtil, TurnsThePaperAsTheLayoutDemands) {
    PD_MAIN& main = *m_pPrinter->GetMainPrivateData();
    CPlugInUtil util(*m_pPrinter);
    const auto isTurned = [&](WORD wPages, bool bTurned, bool bBooklet, WORD nKind) {
        main.wPagesPerSheet = wPages;
        main.Nup.bTurned = bTurned;
        main.Booklet.bBooklet = bBooklet;
        main.Booklet.nBookletKind = nKind;
        const PlugInPaperInfo paper = *util.GetDestPaperInfo();
        return paper.fWidth > paper.fLength;
    };
    EXPECT_FALSE(isTurned(1, true, false, 0));
    EXPECT_FALSE(isTurned(2, false, false, 0));
    EXPECT_FALSE(isTurned(2, true, true, 1));
    EXPECT_TRUE(isTurned(2, true, false, 1));
    for (const WORD nKind : {0, 2, 3}) EXPECT_TRUE(isTurned(2, true, true, nKind));
    m_pPrinter->GetDevModeW()->dmOrientation = DMORIENT_LANDSCAPE;
    EXPECT_FALSE(isTurned(2, true, false, 0));
    const PlugInPaperInfo paper = *util.GetSourcePaperInfo();
    EXPECT_GT(paper.fWidth, paper.fLength);
}

TEST_F(PlugInUtil, ReachesOptionsNamesAndDeviceContexts) {
    CPlugInUtil util(*m_pPrinter);
    DWORD dwDuplex = DMDUP_HORIZONTAL;
    EXPECT_EQ(util.SetOption(22, &dwDuplex), 1u);
    EXPECT_EQ(util.GetDevMode()->dmDuplex, DMDUP_HORIZONTAL);
    EXPECT_EQ(util.GetOption(4444, &dwDuplex), 0u);
    EXPECT_EQ(util.GetOptionLastError(), 0u);
    EXPECT_STREQ(util.GetPrinterNameA(), "Sample Colour");
    EXPECT_STREQ(util.GetDriverNameA(), "Sample Colour");
    const HDC hdc = util.CreatePrinterDC();
    EXPECT_EQ(util.ResetPrinterDC(hdc), hdc);
    DeleteDC(hdc);
    EXPECT_EQ(util.ResetPrinterDC(nullptr), nullptr);
}

}   // namespace
