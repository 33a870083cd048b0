/*
 * Checks the list of printer objects that GetPrinterClass keeps for the calling thread. The tests
 * ask for printers by handle and then look at the count and order in RetrievePrinterDataArray.
 * They cover reuse, the limit of twelve, removal when a device context is deleted, and the freeing
 * of lists that belong to other threads.
 */
#include "printerdata/ThreadCache.h"
#include <thread>
#include "docevent/ProcessDocumentEvent.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

class ThreadCache : public PrinterTest {
protected:
    void TearDown() override {
        // The tests expect exact counts, so no object may be left in the list for the next one.
        FreeAllThreadCaches();
        PrinterTest::TearDown();
    }
    static PrinterHandle OpenQueue(const WCHAR* szName) { return OpenPrinterByName(szName); }
    static LONG Count() { return RetrievePrinterDataArray()->GetCount(); }
};

TEST_F(ThreadCache, ServesAPrinterWithOneObjectAndPutsItInFront) {
    // Two handles for the same printer: the list goes by handle, so the second one gets an object
    // of its own further down.
    const PrinterHandle hColour = OpenQueue(COLOUR), hMono = OpenQueue(MONO), hColourAgain = OpenQueue(COLOUR);
    CPrinterData* pColour = GetPrinterClass(hColour.get(), nullptr, TRUE, FALSE);
    ASSERT_TRUE(pColour);
    EXPECT_EQ(host::Text(pColour->GetFullPrinterName()), COLOUR);
    EXPECT_FALSE(pColour->IsSaveAllowed());
    CPrinterData* pMono = GetPrinterClass(hMono.get(), nullptr, TRUE, TRUE);
    // The name differs in case and the object is still found. The last argument, now TRUE, also
    // changes the existing object, which then allows saving.
    EXPECT_EQ(GetPrinterClass(hColour.get(), u"sample COLOUR", TRUE, TRUE), pColour);
    EXPECT_TRUE(pColour->IsSaveAllowed());
    // The colour printer was asked for again after the mono one, so it has moved back to the
    // front.
    EXPECT_EQ((*RetrievePrinterDataArray())[0], pColour);
    EXPECT_EQ((*RetrievePrinterDataArray())[1], pMono);
    EXPECT_NE(GetPrinterClass(hColourAgain.get(), nullptr, TRUE, TRUE), pColour);
    EXPECT_EQ(Count(), 3);
    EXPECT_TRUE(RetrievePrinterDataArray()->Remove(pColour));
    EXPECT_EQ(Count(), 2);
}

TEST_F(ThreadCache, LetsAPrinterGoWithItsDeviceContext) {
    const PrinterHandle hColour = OpenQueue(COLOUR), hMono = OpenQueue(MONO);
    const HDC hdc = CreateCompatibleDC(nullptr);
    const auto tell = [&](INT nEscape) { return ProcessDocumentEvent(hColour.get(), hdc, nEscape, 0, nullptr, 0, nullptr); };
    EXPECT_EQ(tell(DOCUMENTEVENT_DELETEDC), DOCUMENTEVENT_SUCCESS);   // nothing kept yet
    GetPrinterClass(hColour.get(), nullptr, TRUE, TRUE);
    const CPrinterData* pMono = GetPrinterClass(hMono.get(), nullptr, TRUE, TRUE);
    // The end of a document leaves the list alone; DOCUMENTEVENT_DELETEDC below removes the object
    // of hColour and no other.
    EXPECT_EQ(tell(DOCUMENTEVENT_ENDDOC), DOCUMENTEVENT_SUCCESS);
    EXPECT_EQ(Count(), 2);
    EXPECT_EQ(tell(DOCUMENTEVENT_DELETEDC), DOCUMENTEVENT_SUCCESS);
    ASSERT_EQ(Count(), 1);
    EXPECT_EQ((*RetrievePrinterDataArray())[0], pMono);
    DeleteDC(hdc);
}

TEST_F(ThreadCache, LetsTheLeastUsedOfTwelveGo) {
    std::vector<PrinterHandle> handles;
    // Thirteen handles of one printer make thirteen different objects, one more than the list
    // holds.
    for (int i = 0; i < 13; ++i) handles.push_back(OpenQueue(MONO));
    CPrinterData* pSecond = nullptr;
    for (int i = 0; i < 13; ++i) {
        CPrinterData* pPrinterData = GetPrinterClass(handles[i].get(), nullptr, TRUE, TRUE);
        // The thirteenth request pushes out the object of handle 0, so that of handle 1 becomes
        // the oldest and ends up at index 11.
        if (i == 1) pSecond = pPrinterData;
    }
    EXPECT_EQ(Count(), 12);
    EXPECT_EQ((*RetrievePrinterDataArray())[11], pSecond);
}

// Without a handle each call makes a new object, even for the same name, which gives three here.
TEST_F(ThreadCache, NeverFindsAPrinterWithoutAHandle) {
    const CPrinterData* pFirst = GetPrinterClass(nullptr, COLOUR, TRUE, TRUE);
    EXPECT_NE(GetPrinterClass(nullptr, COLOUR, TRUE, TRUE), pFirst);
    EXPECT_TRUE(GetPrinterClass(nullptr, nullptr, TRUE, TRUE));
    EXPECT_EQ(Count(), 3);
}

// A thread may outlive the module that it used; nobody else could free its printers then.
TEST_F(ThreadCache, GoesWithTheModuleWhileItsThreadLivesOn) {
    const PrinterHandle hPrinter = OpenQueue(MONO);
    std::mutex step;
    // Held until the caches are freed, so that the other thread is stopped at its lock_guard,
    // alive and with a filled list, during FreeAllThreadCaches.
    std::unique_lock hold(step);
    std::atomic<bool> isCached = false;
    std::thread user([&] {
        isCached = GetPrinterClass(hPrinter.get(), nullptr, TRUE, TRUE) != nullptr;
        isCached.notify_one();
        const std::lock_guard wait(step);
    });
    // Blocks until the thread has its printer; freeing earlier could find nothing of that thread.
    isCached.wait(false);
    FreeAllThreadCaches();   // the sanitizer tells what it misses
    hold.unlock();
    user.join();
}

}   // namespace
