// A test with one settings object of the sample colour printer.
#pragma once
#include "tests/printerdata/PrinterTest.h"

class OpenPrinterTest : public PrinterTest {
protected:
    void SetUp() override {
        PrinterTest::SetUp();
        m_pPrinter = Open();
    }
    void TearDown() override {
        m_pPrinter.reset();
        PrinterTest::TearDown();
    }

    PrinterData m_pPrinter;
};
