// COM's share in the host's life: registered classes and devices go at its end, and what is still alive then is listed.
#include "platform/base/HostParts.h"
#include "platform/com/ClassTable.h"
#include "platform/com/FunctionDiscovery.h"
#include "platform/com/LiveObjects.h"

namespace platform {
namespace {

struct Counter {
    const char* name;
    std::atomic<long>& live;
    long before;   // what an earlier host left behind isn't this one's leak
};
Counter g_counters[]{
    {"BSTR", g_liveObjects.strings, 0},
    {"CoTaskMemAlloc block", g_liveObjects.taskBlocks, 0},
    {"XML document with its nodes", g_liveObjects.documents, 0},
    {"XML namespace manager", g_liveObjects.namespaceManagers, 0},
    {"object of Function Discovery", g_liveObjects.discoveries, 0},
};

void Start() {
    for (Counter& counter : g_counters) counter.before = counter.live;
}

void Stop() {
    ForgetHostClasses();
    ForgetDiscoveredDevices();
}

void ListLeaks(std::vector<std::string>& leaks) {
    for (const Counter& counter : g_counters) {
        const long left = counter.live - counter.before;
        if (left > 0) leaks.push_back(std::string(counter.name) + ": " + std::to_string(left) + " not released");
    }
}

const RegisterPart g_part({"com", 50, Start, Stop, ListLeaks});

}   // namespace
}   // namespace platform
