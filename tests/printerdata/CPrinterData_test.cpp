#include "tests/printerdata/PrinterTest.h"

namespace {

using PrinterObject = PrinterTest;

TEST_F(PrinterObject, CanBeDeletedBeforeItIsBound) {
    const PrinterData pPrinterData = std::make_unique<CPrinterData>();
    EXPECT_EQ(pPrinterData->GetPrinterHandle(), nullptr);
}

}   // namespace
