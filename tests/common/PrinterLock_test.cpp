/*
 * Checks that a printer's lock is exclusive between threads, can be nested within one, and is
 * independent of another printer's lock.
 */
#include "common/PrinterLock.h"
#include <atomic>
#include <thread>
#include "common/PrinterKeys.h"
#include "tests/HostTest.h"

namespace {

constexpr WCHAR PRINTER[] = u"\\\\server\\Printer";

class PrinterLocks : public HostTest {};

TEST_F(PrinterLocks, AreHeldByOneThreadAndAsOftenAsItLikes) {
    std::atomic<bool> bTaken = false;
    // Lives outside the block, because joining before both locks are released would wait forever.
    std::thread other;
    {
        const PrinterLock outer(PRINTER), inner(PRINTER);
        EXPECT_TRUE(outer && inner);
        other = std::thread([&] { bTaken = static_cast<bool>(PrinterLock(PRINTER)); });
        EXPECT_TRUE(PrinterLock(u"Other printer"));
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        EXPECT_FALSE(bTaken);
    }
    other.join();
    EXPECT_TRUE(bTaken);
}

TEST_F(PrinterLocks, AreFreeAfterTheirHolderDied) {
    // Kept outside the thread, so the mutex outlives the owner that didn't release it and the next
    // wait finds it abandoned.
    SystemHandle hMutex;
    std::thread([&] {
        hMutex.reset(CreateMutexW(nullptr, FALSE, GetPrinterKeyName(PRINTER).c_str()));
        EXPECT_EQ(WaitForSingleObject(hMutex.get(), 0), WAIT_OBJECT_0);
    }).join();
    EXPECT_TRUE(PrinterLock(PRINTER));
}

TEST_F(PrinterLocks, AreNotHeldWithoutAMutex) {
    host::Fail("CreateMutexW", ERROR_ACCESS_DENIED);
    EXPECT_FALSE(PrinterLock(PRINTER));
    EXPECT_FALSE(PrinterLock(u""));
    EXPECT_TRUE(PrinterLock(PRINTER));
}

}
