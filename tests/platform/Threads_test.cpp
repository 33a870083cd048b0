/*
 * Checks the Win32 calls for threads, thread-local slots, critical sections, mutexes and
 * semaphores against the host platform. Tests on the Threads fixture stay within one process, with
 * std::thread or CreateThread as the second party. Those on MutexesOfProcesses fork children that
 * each start a platform on a common store, so a named mutex has to work between them. There the
 * order matters: fork first, host::Start after it, and a pipe or waitpid tells the parent how far
 * the children are.
 */
#include <signal.h>
#include <sys/wait.h>
#include <array>
#include <atomic>
#include <set>
#include <thread>
#include "tests/HostTest.h"

namespace fs = std::filesystem;

namespace {

class Threads : public HostTest {};

TEST_F(Threads, SlotsStartEmptyForEveryNewUser) {
    const DWORD dwSlot = TlsAlloc();
    int value = 0;
    EXPECT_TRUE(TlsSetValue(dwSlot, &value));
    std::thread([&] { EXPECT_EQ(TlsGetValue(dwSlot), nullptr); }).join();
    EXPECT_EQ(TlsGetValue(dwSlot), &value);
    EXPECT_TRUE(TlsFree(dwSlot));
    EXPECT_FALSE(TlsFree(dwSlot));
    EXPECT_FALSE(TlsSetValue(dwSlot, &value));

    // The first slot is free again by now. If the loop gets it once more, it must read as null
    // although &value was stored in it.
    std::set<DWORD> slots;
    for (DWORD dwNext = TlsAlloc(); dwNext != TLS_OUT_OF_INDEXES; dwNext = TlsAlloc()) {
        EXPECT_EQ(TlsGetValue(dwNext), nullptr);
        slots.insert(dwNext);
    }
    EXPECT_EQ(slots.size(), 1088u);
    for (const DWORD dwUsed : slots) TlsFree(dwUsed);
}

// Kept is destroyed after useIt has returned, and its destructor takes 50 ms before it sets
// isCleared. A wait that ended with the function would still see false, so it has to last until
// the thread-local destructors are through.
TEST_F(Threads, NothingIsLeftOfAThreadThatWasWaitedFor) {
    static std::atomic<bool> isCleared;
    struct Kept {
        bool isUsed = false;
        ~Kept() {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            isCleared = true;
        }
    };
    const auto useIt = [](void*) -> DWORD {
        thread_local Kept kept;
        kept.isUsed = true;
        return 0;
    };
    const HANDLE hThread = CreateThread(nullptr, 0, useIt, nullptr, 0, nullptr);
    EXPECT_EQ(WaitForSingleObject(hThread, INFINITE), DWORD{WAIT_OBJECT_0});
    EXPECT_TRUE(isCleared);
    CloseHandle(hThread);
}

// Each pass enters twice, so the section must stay closed until the second leave. The counter is a
// plain int: 2 threads times 10,000 passes make 20,000 only if no increment is lost.
TEST_F(Threads, CriticalSectionsAreReentrantAndExclusive) {
    CRITICAL_SECTION section;
    InitializeCriticalSectionAndSpinCount(&section, 1024);
    int count = 0;
    const auto raise = [&] {
        for (int i = 0; i < 10'000; ++i) {
            EnterCriticalSection(&section);
            EnterCriticalSection(&section);
            ++count;
            LeaveCriticalSection(&section);
            LeaveCriticalSection(&section);
        }
    };
    std::thread other(raise);
    raise();
    other.join();
    EXPECT_EQ(count, 20'000);
    DeleteCriticalSection(&section);
}

// The creator owns the mutex once through TRUE and again through the wait, so two releases succeed
// and the third fails. This must hold without a name and with one.
TEST_F(Threads, MutexesKnowTheirOwner) {
    for (const char16_t* name : {static_cast<const char16_t*>(nullptr), u"Some Mutex"}) {
        HANDLE hMutex = CreateMutexW(nullptr, TRUE, name);
        EXPECT_EQ(WaitForSingleObject(hMutex, 0), DWORD{WAIT_OBJECT_0});
        std::thread([&] {
            EXPECT_EQ(WaitForSingleObject(hMutex, 5), DWORD{WAIT_TIMEOUT});
            EXPECT_FALSE(ReleaseMutex(hMutex));
            EXPECT_EQ(GetLastError(), ERROR_NOT_OWNER);
        }).join();
        EXPECT_TRUE(ReleaseMutex(hMutex));
        EXPECT_TRUE(ReleaseMutex(hMutex));
        EXPECT_FALSE(ReleaseMutex(hMutex));
        // This thread ends while it owns the mutex. The next wait still obtains it but reports
        // WAIT_ABANDONED, and does so once: the wait after the release is an ordinary one.
        std::thread([&] { EXPECT_EQ(WaitForSingleObject(hMutex, INFINITE), DWORD{WAIT_OBJECT_0}); }).join();
        EXPECT_EQ(WaitForSingleObject(hMutex, INFINITE), DWORD{WAIT_ABANDONED});
        EXPECT_TRUE(ReleaseMutex(hMutex));
        EXPECT_EQ(WaitForSingleObject(hMutex, 0), DWORD{WAIT_OBJECT_0});
        EXPECT_TRUE(ReleaseMutex(hMutex));
        CloseHandle(hMutex);
    }
}

// Case counts in names, so hFirst and hSecond are one mutex and hOther is another. The main thread
// became the owner through hFirst, which is why it can release through hSecond.
TEST_F(Threads, OneNameIsOneMutex) {
    HANDLE hFirst = CreateMutexW(nullptr, TRUE, u"Name"), hSecond = CreateMutexW(nullptr, FALSE, u"Name"),
           hOther = CreateMutexW(nullptr, FALSE, u"name");
    std::thread([&] {
        EXPECT_EQ(WaitForSingleObject(hSecond, 0), DWORD{WAIT_TIMEOUT});
        EXPECT_EQ(WaitForSingleObject(hOther, 0), DWORD{WAIT_OBJECT_0});
        ReleaseMutex(hOther);
    }).join();
    EXPECT_TRUE(ReleaseMutex(hSecond));
    for (HANDLE hMutex : {hFirst, hSecond, hOther}) CloseHandle(hMutex);
}

// The other processes are forked while no platform runs, so each starts its own on the same store.
class MutexesOfProcesses : public testing::Test {
protected:
    // Returns the child's id to the parent; the child doesn't return. It leaves with _exit, which
    // runs no destructors, so its copy of m_folder isn't destroyed while the parent still uses the
    // folder.
    template<class Work>
    pid_t InAnotherProcess(Work work) {
        const pid_t process = fork();
        if (process) return process;
        host::Start(m_root, m_store);
        work(CreateMutexW(nullptr, FALSE, u"Shared Mutex"));
        _exit(0);
    }
    void SetUp() override { ASSERT_EQ(pipe(m_pipe.data()), 0); }
    void TearDown() override {
        host::Stop();
        for (const int end : m_pipe) close(end);
    }

    TemporaryFolder m_folder;
    const std::string m_root = m_folder.GetPath() / "root", m_store = m_folder.GetPath() / "store";
    std::array<int, 2> m_pipe{};
};

// The parent blocks in read until the child reports that it holds the mutex, so the 20 ms wait
// can't win it first. waitpid comes last, so the owner's death must be noticed before this test
// has reaped it.
TEST_F(MutexesOfProcesses, HoldAgainstEachOtherAndSurviveTheOwnersDeath) {
    const pid_t owner = InAnotherProcess([&](HANDLE hMutex) {
        const char state = WaitForSingleObject(hMutex, 0) == WAIT_OBJECT_0 ? 'h' : 'f';
        if (write(m_pipe[1], &state, 1) == 1) pause();
    });
    char state = 0;
    ASSERT_EQ(read(m_pipe[0], &state, 1), 1);
    ASSERT_EQ(state, 'h');
    host::Start(m_root, m_store);
    HANDLE hMutex = CreateMutexW(nullptr, FALSE, u"Shared Mutex");
    EXPECT_EQ(WaitForSingleObject(hMutex, 20), DWORD{WAIT_TIMEOUT});
    kill(owner, SIGKILL);
    EXPECT_EQ(WaitForSingleObject(hMutex, INFINITE), DWORD{WAIT_ABANDONED});
    ReleaseMutex(hMutex);
    EXPECT_EQ(WaitForSingleObject(hMutex, 1000), DWORD{WAIT_OBJECT_0});
    ReleaseMutex(hMutex);
    CloseHandle(hMutex);
    waitpid(owner, nullptr, 0);
}

TEST_F(MutexesOfProcesses, LoseNothingOfACountInAFile) {
    const std::string file = m_folder.GetPath() / "count";
    // Without exclusion two processes could read the same number and a step would be lost. Both
    // streams are temporaries that close with their statements, so the new number is written
    // before ReleaseMutex. Odd passes wait without limit and even ones up to 60 s, which tries
    // both kinds of wait.
    const auto raise = [&](HANDLE hMutex) {
        for (int i = 0; i < 200; ++i) {
            WaitForSingleObject(hMutex, i % 2 ? INFINITE : 60'000);
            int count = 0;
            std::ifstream(file) >> count;
            std::ofstream(file) << count + 1;
            ReleaseMutex(hMutex);
        }
    };
    const auto countTogether = [&] {
        std::ofstream(file) << 0;
        const std::array processes{InAnotherProcess(raise), InAnotherProcess(raise), InAnotherProcess(raise)};
        for (const pid_t process : processes) waitpid(process, nullptr, 0);
        int count = 0;
        std::ifstream(file) >> count;
        return count;
    };
    EXPECT_EQ(countTogether(), 600);

    const fs::path backup = m_folder.GetPath() / "backup";   // of linked files, as some programs make them
    fs::create_directory(backup);
    // Gives the regular files directly in the folder, the count file among them, a second link.
    // The mutex and the count have to work on them as before.
    for (const auto& entry : fs::directory_iterator(m_folder.GetPath()))
        if (entry.is_regular_file()) fs::create_hard_link(entry, backup / entry.path().filename());
    EXPECT_EQ(countTogether(), 600);
}

TEST_F(Threads, WaitsRunOnTheHostsTimeScale) {
    // At this scale the 600,000 ms of Sleep last about 60 ms and the wait of 1000 ms about 0.1 ms,
    // so the first wait times out. Unscaled, the sleep would take ten minutes and break the limit
    // of 30 real seconds.
    host::Settings().timeScale = 0.0001;
    const auto start = std::chrono::steady_clock::now();
    HANDLE hThread = CreateThread(
        nullptr, 0,
        [](void*) -> DWORD {
            Sleep(600'000);
            return 0;
        },
        nullptr, 0, nullptr);
    EXPECT_EQ(WaitForSingleObject(hThread, 1000), DWORD{WAIT_TIMEOUT});
    EXPECT_EQ(WaitForSingleObject(hThread, INFINITE), DWORD{WAIT_OBJECT_0});
    EXPECT_EQ(WaitForSingleObject(hThread, 0), DWORD{WAIT_OBJECT_0});
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(30));
    CloseHandle(hThread);
    EXPECT_EQ(WaitForSingleObject(hThread, 0), WAIT_FAILED);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_HANDLE);
}

TEST_F(Threads, SemaphoresLetThroughAsManyAsWereReleased) {
    HANDLE hSemaphore = CreateSemaphoreW(nullptr, 1, 100, nullptr);
    LONG lPrevious = 0;
    EXPECT_TRUE(ReleaseSemaphore(hSemaphore, 2, &lPrevious));
    EXPECT_EQ(lPrevious, 1);
    // The count is 3 here, and 3 + 98 would exceed the maximum of 100. The call must fail without
    // adding a part.
    EXPECT_FALSE(ReleaseSemaphore(hSemaphore, 98, nullptr));
    EXPECT_EQ(GetLastError(), 298u);
    std::atomic<int> passed = 0;
    std::array<std::thread, 4> threads;
    for (std::thread& thread : threads)
        thread = std::thread([&] {
            while (WaitForSingleObject(hSemaphore, 500) == WAIT_OBJECT_0) ++passed;
        });
    // Even if no thread had taken anything yet, the count would reach 3 + 60 = 63, below the
    // maximum. Each unit lets one wait through, and a thread stops after 500 ms without one.
    for (int count = 0; count < 60; ++count) EXPECT_TRUE(ReleaseSemaphore(hSemaphore, 1, nullptr));
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(passed, 63);
    CloseHandle(hSemaphore);
}

TEST_F(Threads, AThreadKnowsTheIdThatItsMakerWasTold) {
    DWORD dwTold = 0, dwOwn = 0;
    HANDLE hThread = CreateThread(
        nullptr, 0,
        [](void* pdwOwn) -> DWORD {
            *static_cast<DWORD*>(pdwOwn) = GetCurrentThreadId();
            return 0;
        },
        &dwOwn, 0, &dwTold);
    WaitForSingleObject(hThread, INFINITE);
    CloseHandle(hThread);
    EXPECT_EQ(dwTold, dwOwn);
    EXPECT_NE(dwTold, GetCurrentThreadId());
}

}
