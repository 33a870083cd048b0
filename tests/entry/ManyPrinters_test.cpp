// What a spooler does to the driver: many printers, many threads, and the module comes and goes.
#include <atomic>
#include <functional>
#include <thread>
#include "tests/entry/DriverTest.h"

namespace {

// Adds 20 queues and lets 8 threads use them all. Failures travel as short texts, empty when all
// went well, so that a thread can name the step that went wrong.
class ManyPrinters : public DriverTest {
protected:
    static constexpr int PRINTERS = 20, THREADS = 8;
    static bool IsColour(int n) { return n % 2 == 0; }
    // 0 gives "Printer A" and 19 gives "Printer T".
    static host::Text NameOf(int n) { return u"Printer " + host::Text(1, static_cast<WCHAR>(u'A' + n)); }

    void SetUp() override {
        DriverTest::SetUp();
        for (int n = 0; n < PRINTERS; ++n) {
            host::Text name = NameOf(n);
            host::AddQueue({.name = name, .driver = IsColour(n) ? COLOUR : MONO, .port = PORT, .server = u""});
            EXPECT_TRUE(Export<PFN_DRVPRINTEREVENT>("DrvPrinterEvent")(name.data(), PRINTER_EVENT_INITIALIZE, 0, 0));
        }
    }

    // The calling thread's own load of the module, if it has one.
    HMODULE GetDriver() const override { return t_hDriver ? t_hDriver : DriverTest::GetDriver(); }
    std::string LoadAndUse(int n) const {
        const ModuleHandle hModule(LoadLibraryW(DRIVER_PATH));
        if (!hModule) return "load";
        // Export asks GetDriver, so from here on this thread's calls go through its own load. The
        // pointer is reset before hModule ends, as it must not outlive that load.
        t_hDriver = hModule.get();
        const std::string wrong = Use(n);
        t_hDriver = nullptr;
        return wrong;
    }

    // Answers what was wrong.
    std::string Use(int n) const {
        host::Text name = NameOf(n);
        HANDLE hPrinter = nullptr;
        if (!OpenPrinterW(name.data(), &hPrinter, nullptr)) return "open";
        const std::string wrong = Use(hPrinter, name, IsColour(n));
        // A failed close is reported in place of what Use found.
        return ClosePrinter(hPrinter) ? wrong : "close";
    }

    // Every thread uses all printers, each beginning with another one.
    static void ForAllThreadsAndPrinters(const std::function<std::string(int)>& use) {
        std::atomic<int> nUsed = 0;
        std::vector<std::thread> threads;
        for (int t = 0; t < THREADS; ++t)
            threads.emplace_back([&, t] {
                // With 20 printers, thread 1 begins with 3, thread 6 with 18 and thread 7 with 21
                // % 20 = 1.
                for (int n = 0; n < PRINTERS; ++n, ++nUsed) EXPECT_EQ(use((n + t * 3) % PRINTERS), "");
            });
        for (std::thread& thread : threads) thread.join();
        // 8 * 20 = 160 uses; a thread that ended early would leave the count short.
        EXPECT_EQ(nUsed, THREADS * PRINTERS);
    }
    void UnloadDriver() {
        // The member is null afterwards, so LoadDriver must come before the next Export of a
        // thread without its own load.
        FreeLibrary(std::exchange(m_hDriver, nullptr));
        EXPECT_FALSE(GetModuleHandleW(u"QVUU60_X.dll"));
        EXPECT_FALSE(GetModuleHandleW(u"QVFs60_X.dll")) << "a module that the driver loaded";
    }

private:
    // One value for each thread, and static so that the const LoadAndUse may set it.
    inline static thread_local HMODULE t_hDriver = nullptr;

    std::string Use(HANDLE hPrinter, host::Text& name, bool bColour) const {
        const auto pfnAsk = Export<PFN_DRVDEVICECAPABILITIES>("DrvDeviceCapabilities");
        const auto ask = [&](WORD wCapability, void* pOutput = nullptr) {
            return pfnAsk(hPrinter, name.data(), wCapability, pOutput, nullptr);
        };
        if (ask(DC_COLORDEVICE) != bColour) return "colour";
        // Without an output buffer the answer is the number of papers, which sizes the list for
        // the second call.
        std::vector<WORD> papers(ask(DC_PAPERS));
        if (papers.size() != (bColour ? 17u : 12u) || ask(DC_PAPERS, papers.data()) != papers.size() || papers[0] != 1)
            return "papers " + std::to_string(papers.size());

        Bytes settings = Merge({}, DEVMODEW_FULL_SIZE, name.c_str());
        if (settings.empty()) return "settings";
        DevModeOf(settings)->dmCopies = 5;
        // A DEVMODEW field counts only if its bit in dmFields is set.
        DevModeOf(settings)->dmFields |= DM_COPIES;
        Bytes converted = settings;
        LONG cbNeeded = DEVMODEW_FULL_SIZE;
        const auto pfnConvert = Export<PFN_DRVCONVERTDEVMODE>("DrvConvertDevMode");
        if (!pfnConvert(name.data(), DevModeOf(settings), DevModeOf(converted), &cbNeeded, CDM_CONVERT)) return "convert";
        return DevModeOf(converted)->dmCopies == 5 ? "" : "copies";
    }
};

TEST_F(ManyPrinters, AreServedToManyThreadsAgainAndAgain) {
    for (int round = 0; round < 2; ++round) {
        ForAllThreadsAndPrinters([&](int n) { return Use(n); });
        // Unloading between the rounds makes the second one start with a freshly loaded module.
        UnloadDriver();
        LoadDriver();
    }
}

TEST_F(ManyPrinters, AreServedWhileTheModuleComesAndGoesAroundOtherThreads) {
    // Without the fixture's load only the threads' own loads keep the module, so it can go and
    // come back while others are busy.
    UnloadDriver();
    ForAllThreadsAndPrinters([&](int n) { return LoadAndUse(n); });
    LoadDriver();
    UnloadDriver();   // whoever was the last to use it left nothing behind
}

}   // namespace
