// What the driver keeps of programs' questions, in a process whose memory may run out.
#include "entry/AskedPrinter.h"
#include <cstdlib>
#include <new>
#include <thread>
#include "platform/windows.h"
#include "tests/printerdata/PrinterTest.h"

// Kept per thread, so that only allocations of the thread that sets it fail.
static thread_local bool s_bMemoryGone = false;

void* operator new(std::size_t cbMemory, const std::nothrow_t&) noexcept { return s_bMemoryGone ? nullptr : std::malloc(cbMemory); }
// Goes through the form above, so one flag makes both fail, each in its own way: by null or by
// bad_alloc.
void* operator new(std::size_t cbMemory) {
    if (void* const pMemory = operator new(cbMemory, std::nothrow)) return pMemory;
    throw std::bad_alloc();
}
// Memory from malloc must go back through free, so the forms of delete are replaced along with
// new. They ignore the flag, since releasing must work without memory.
void operator delete(void* pMemory) noexcept { std::free(pMemory); }
void operator delete(void* pMemory, std::size_t) noexcept { std::free(pMemory); }
void operator delete(void* pMemory, const std::nothrow_t&) noexcept { std::free(pMemory); }

namespace {

class AskedPrinters : public PrinterTest {
protected:
    // Kept printers are dropped while the base fixture still stands.
    void TearDown() override {
        AskedPrinter::ForgetAll();
        PrinterTest::TearDown();
    }
};

TEST_F(AskedPrinters, AreGivenBackWithoutMemory) {
    const PrinterHandle hPrinter = OpenPrinterByName(COLOUR);
    // Memory goes only after the printer was opened. The result is worked out before asked is
    // destroyed, so giving the printer back is what runs without memory. An exception leaving an
    // ordinary destructor would end the process.
    const auto answers = [&](bool bMemoryGoes) {
        const AskedPrinter asked(hPrinter.get(), COLOUR, nullptr);
        s_bMemoryGone = bMemoryGoes;
        return asked.Get() != nullptr;
    };
    EXPECT_TRUE(answers(true));
    s_bMemoryGone = false;
    EXPECT_TRUE(answers(false));
}

// The helper of 32-bit programs asks for whichever is in front, and each may have a profile of its own.
TEST_F(AskedPrinters, AreKeptForTheProgramInFront) {
    constexpr int MOST_TRIES = 30;   // the first one stores what the printer lacks; on a busy computer others get too old
    host::Settings().programPath = u"C:\\Windows\\splwow64.exe";
    const PrinterHandle hPrinter = OpenPrinterByName(COLOUR);
    // Tells by the log whether CPrinterData::Setup() ran for this question. Older lines are thrown
    // away first.
    const auto isRead = [&](const host::Text& program) {
        host::Settings().foregroundProgram = program;
        host::TakeLog();
        const AskedPrinter asked(hPrinter.get(), COLOUR, nullptr);
        EXPECT_EQ(asked.Get()->GetAppPath(), program);
        const std::vector<host::Text> log = host::TakeLog();
        return std::ranges::any_of(log, [](const host::Text& line) { return line.find(u"CPrinterData::Setup()") != line.npos; });
    };
    std::thread([&] {
        IsGUIThread(TRUE);
        // Stops at the first question answered without a new reading; thirty readings in a row
        // count as failure.
        int nTries = 0;
        while (nTries < MOST_TRIES && isRead(u"c:\\letters.exe")) ++nTries;
        EXPECT_LT(nTries, MOST_TRIES);
        EXPECT_TRUE(isRead(u"c:\\sums.exe"));
    }).join();
}

TEST_F(AskedPrinters, MakeRoomForOthersWithoutMemory) {
    constexpr SHORT MORE_THAN_ARE_KEPT = 20;
    const PrinterHandle hPrinter = OpenPrinterByName(COLOUR);
    std::vector<BYTE> settings = CopyDevMode(Open()->GetDevModeW());
    auto* const pDevMode = reinterpret_cast<DEVMODEW*>(settings.data());
    // The field itself counts, so each round asks with different settings and needs an entry of
    // its own.
    for (pDevMode->dmCopies = 1; pDevMode->dmCopies <= MORE_THAN_ARE_KEPT; ++pDevMode->dmCopies) {
        {
            const AskedPrinter asked(hPrinter.get(), COLOUR, pDevMode);
            EXPECT_TRUE(asked.Get());
            // Set just before the brace that destroys asked, and cleared before the next round
            // opens again.
            s_bMemoryGone = true;
        }
        s_bMemoryGone = false;
    }
}

}   // namespace
