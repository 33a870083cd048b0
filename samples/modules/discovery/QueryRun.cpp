#include "QueryRun.h"
#include <poll.h>
#include <algorithm>
#include <atomic>

namespace {

constexpr int LONGEST_WAIT = 10;   // milliseconds, until time limits and a wish to end are looked at again

std::atomic<unsigned> g_nEndings = 0;

// Moves queries from the waiting to the running ones while there are sockets for them.
void StartWaiting(Queries& waiting, Queries& running) {
    while (!waiting.empty() && waiting.back()->Start()) {
        running.push_back(std::move(waiting.back()));
        waiting.pop_back();
    }
}

void ContinueRunning(const Queries& running) {
    std::vector<pollfd> sockets;
    for (const auto& pQuery : running) sockets.push_back({pQuery->GetSocket(), POLLIN, 0});
    const bool hasResult = std::ranges::any_of(running, &Query::IsFinished, &std::unique_ptr<Query>::operator*);
    poll(sockets.data(), sockets.size(), hasResult ? 0 : LONGEST_WAIT);
    for (size_t n = 0; n < running.size(); ++n)
        if (!running[n]->IsFinished()) running[n]->Continue(sockets[n].revents != 0);
}

}   // namespace

void AskAll(Queries queries, const std::function<void(const Query&)>& onAnswer) {
    const unsigned nEndings = g_nEndings;
    std::ranges::reverse(queries);   // the last one starts first
    Queries running;
    while (g_nEndings == nEndings && (!queries.empty() || !running.empty())) {
        StartWaiting(queries, running);
        ContinueRunning(running);
        for (const auto& pQuery : running) {
            if (g_nEndings != nEndings) return;
            if (pQuery->IsFinished() && pQuery->GetAnswer()) onAnswer(*pQuery);
        }
        std::erase_if(running, [](const auto& pQuery) { return pQuery->IsFinished(); });
    }
}

void EndAll() { ++g_nEndings; }
