/*
 * Keeps the handles of the threads it starts, and at the end stops their questions and waits for
 * them, while messages sent to the waiting thread get through.
 */
#include "universal/search/AskingThreads.h"
#include "common/ModuleThread.h"

static bool HasEnded(const SystemHandle& hThread) { return WaitForSingleObject(hThread.get(), 0) == WAIT_OBJECT_0; }

bool AskingThreads::Start(std::function<void()> work) {
    std::erase_if(m_threads, HasEnded);
    SystemHandle hThread = StartModuleThread(std::move(work));
    if (!hThread) return false;
    m_threads.push_back(std::move(hThread));
    return true;
}

void AskingThreads::End(const DeviceQueries& queries) {
    // One allowance for all threads together, and only steps that time out count towards it.
    constexpr DWORD LONGEST_WAIT = 10'000, STEP = 50;   // milliseconds
    DWORD dwWaited = 0;
    queries.GiveUp();
    for (const SystemHandle& hThread : m_threads) {
        while (dwWaited < LONGEST_WAIT && !HasEnded(hThread)) {
            queries.Stop();   // again: the thread may just have started a question
            const HANDLE hWaited = hThread.get();
            if (MsgWaitForMultipleObjects(1, &hWaited, FALSE, STEP, QS_SENDMESSAGE) == WAIT_TIMEOUT) dwWaited += STEP;
            MSG message;
            // This removes nothing, but it lets sent messages in: a thread that waits in
            // SendMessage for this one couldn't end otherwise.
            PeekMessageW(&message, nullptr, 0, 0, PM_NOREMOVE);
        }
    }
    m_threads.clear();
}
