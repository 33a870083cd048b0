/*
 * Follows jobs from BeginJob to EndJob by the printer handle they were begun with, also across
 * threads. The jobs are shared pointers, so ending or replacing one takes it from FindJob but
 * leaves it usable for whoever still holds it.
 */
#include "printerdata/PrintJob.h"
#include <thread>
#include "tests/printerdata/PrinterTest.h"

namespace {

class PrintJobs : public PrinterTest {
protected:
    void TearDown() override {
        // Must come before the base class frees the driver and looks for leaks.
        EndAllJobs();
        PrinterTest::TearDown();
    }
};

TEST_F(PrintJobs, AreFoundFromEveryThreadByTheirPrintersHandleUntilTheyEnd) {
    const PrinterHandle hFirst = OpenPrinterByName(COLOUR), hSecond = OpenPrinterByName(COLOUR);
    EXPECT_EQ(FindJob(hFirst.get()), nullptr);
    const PrintJobPtr pFirst = BeginJob(hFirst.get()), pSecond = BeginJob(hSecond.get());
    EXPECT_EQ(host::Text(pFirst->printer.GetFullPrinterName()), COLOUR);
    EXPECT_NE(pFirst, pSecond);
    std::thread([&] {
        EXPECT_EQ(FindJob(hFirst.get()), pFirst);
        EXPECT_EQ(FindJob(hSecond.get()), pSecond);
        EndJob(hFirst.get());
    }).join();
    EXPECT_EQ(FindJob(hFirst.get()), nullptr);
    EXPECT_EQ(FindJob(hSecond.get()), pSecond);
    EXPECT_TRUE(pFirst->printer.GetPrinterSetup()) << "somebody still works on it";
}

TEST_F(PrintJobs, TakeThePlaceOfOneThatWasLeftBehind) {
    const PrinterHandle hPrinter = OpenPrinterByName(COLOUR);
    const PrintJobPtr pLeft = BeginJob(hPrinter.get());
    pLeft->settings = PrintJob::Settings{.nColorMode = 2};
    EXPECT_FALSE(BeginJob(hPrinter.get())->settings);
    EXPECT_NE(FindJob(hPrinter.get()), pLeft);
    // The new job pushed this one out, so the test's own pointer is the last.
    EXPECT_EQ(pLeft.use_count(), 1);
}

}   // namespace
