#include "plugin/DeviceAnswers.h"
#include <chrono>
#include <map>
#include <mutex>
#include "common/Reachability.h"

namespace {

using Clock = std::chrono::steady_clock;

constexpr std::chrono::minutes LATELY(5);   // long enough to choose among the devices that a search has found

std::mutex g_csAnswers;
std::map<std::string, Clock::time_point> g_lastAnswers;   // by address

}   // namespace

void NoteAnswer(const std::string& host) {
    const std::string address = FindHostAddress(host);
    const std::lock_guard guard(g_csAnswers);
    g_lastAnswers[address] = Clock::now();
}

bool HasAnsweredLately(const std::string& host) {
    const std::string address = FindHostAddress(host);
    const std::lock_guard guard(g_csAnswers);
    const auto last = g_lastAnswers.find(address);
    return last != g_lastAnswers.end() && Clock::now() - last->second < LATELY;
}
