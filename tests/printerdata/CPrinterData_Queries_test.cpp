#include "modeldata/ModelTests.h"
#include "printerdata/PrivateBlocks.h"
#include "printerdata/SystemInfo.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

using host::Text;

class PrinterQueries : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        m_pPrinterData = Open();
    }
    void TearDown() override {
        m_pPrinterData.reset();
        PrinterTest::TearDown();
    }

    PrinterData m_pPrinterData;
};

TEST_F(PrinterQueries, TheScreenIsMeasured) {
    const struct {
        int dpi;
        bool isMedium, isHigh;
    } cases[] = {{96, false, false}, {119, false, false}, {120, true, false}, {143, true, false}, {144, false, true}};
    for (const auto& [dpi, isMedium, isHigh] : cases) {
        host::Settings().dpi = dpi;
        EXPECT_EQ(m_pPrinterData->IsMediumDPI(), isMedium) << dpi;
        EXPECT_EQ(m_pPrinterData->IsHighDPI(), isHigh) << dpi;
    }
    host::Settings().desktopWidth = 1024;
    host::Settings().desktopHeight = 768;
    EXPECT_EQ(m_pPrinterData->GetScreenWidth(), 1024u);
    EXPECT_EQ(m_pPrinterData->GetScreenHeight(), 768u);
}

}   // namespace
