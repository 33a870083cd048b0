#include "plugin/DeviceAnswers.h"
#include <mutex>
#include <set>
#include "common/Reachability.h"

namespace {

std::mutex g_csAnswers;
std::set<std::string> g_answered;   // by address, and by the name under which they were asked

bool IsNoted(const std::string& host) {
    const std::lock_guard guard(g_csAnswers);
    return g_answered.contains(host);
}

}   // namespace

void NoteAnswer(const std::string& host) {
    if (IsNoted(host)) return;   // looking up a name takes its time
    const std::string address = FindHostAddress(host);
    const std::lock_guard guard(g_csAnswers);
    g_answered.insert({host, address});
}

bool HasAnswered(const std::string& host) { return IsNoted(host) || IsNoted(FindHostAddress(host)); }
