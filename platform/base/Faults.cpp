#include <algorithm>
#include <atomic>
#include <mutex>
#include <string_view>
#include <utility>
#include "platform/base/HostParts.h"
#include "platform/host.h"

namespace {

struct Fault {
    std::string function;
    DWORD error;
    int skip, times;
};

std::mutex g_lock;
std::vector<Fault> g_faults;
std::string g_failed;
std::atomic<bool> g_planned = false;

void ForgetFaults() {
    const std::lock_guard guard(g_lock);
    g_faults.clear();
    g_failed.clear();
    g_planned = false;
}

// What is given back needs no memory and no server.
bool IsMeant(const Fault& fault, std::string_view function) {
    return fault.function.empty() ? function.find("Close") == function.npos : fault.function == function;
}

const platform::RegisterPart g_part({"faults", 0, nullptr, ForgetFaults, nullptr});

}   // namespace

void host::Fail(const std::string& function, DWORD error, int skip, int times) {
    const std::lock_guard guard(g_lock);
    if (times <= 0) {
        std::erase_if(g_faults, [&](const Fault& fault) { return fault.function == function; });
        g_planned = !g_faults.empty();
        return;
    }
    g_faults.push_back({function, error, skip, times});
    g_planned = true;
}

std::string host::TakeFailed() {
    const std::lock_guard guard(g_lock);
    return std::exchange(g_failed, {});
}

bool platform::TakeFault(const char* function, DWORD* pdwError) {
    if (!g_planned.load(std::memory_order_relaxed)) return false;
    const std::lock_guard guard(g_lock);
    const auto fault = std::find_if(g_faults.begin(), g_faults.end(), [&](const Fault& f) { return IsMeant(f, function); });
    if (fault == g_faults.end()) return false;
    if (fault->skip > 0) {
        --fault->skip;
        return false;
    }
    *pdwError = fault->error;
    g_failed = function;
    if (--fault->times == 0) g_faults.erase(fault);
    g_planned = !g_faults.empty();
    return true;
}

bool platform::FailsAsPlanned(const char* function) {
    DWORD dwError;
    if (!TakeFault(function, &dwError)) return false;
    SetLastError(dwError);
    return true;
}
