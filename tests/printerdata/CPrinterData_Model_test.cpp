#include "modeldata/ModelIds.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

using ModelData = PrinterTest;

TEST_F(ModelData, IsLoadedWithTheFirstRecordAskedFor) {
    const PrinterData pPrinterData = Open();
    const MD_BASE* pBase = pPrinterData->GetModelHeader();
    ASSERT_TRUE(pBase);
    EXPECT_TRUE(pBase->Flags1.ColorDevice);
    EXPECT_FALSE(Open(MONO)->GetModelHeader()->Flags1.ColorDevice);
    EXPECT_GT(pPrinterData->GetModelRecordCount(MD_KIND_PAPERSIZE), 5u);
}

}   // namespace
