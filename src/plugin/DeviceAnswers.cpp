#include "plugin/DeviceAnswers.h"
#include <mutex>
#include <set>
#include "common/Reachability.h"

namespace {

std::mutex g_csAnswers;
std::set<std::string> g_answered;   // by address

}   // namespace

void NoteAnswer(const std::string& host) {
    const std::string address = FindHostAddress(host);
    const std::lock_guard guard(g_csAnswers);
    g_answered.insert(address);
}

bool HasAnswered(const std::string& host) {
    const std::string address = FindHostAddress(host);
    const std::lock_guard guard(g_csAnswers);
    return g_answered.contains(address);
}
