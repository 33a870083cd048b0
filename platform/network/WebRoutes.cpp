#include "platform/network/WebRoutes.h"
#include <map>
#include <mutex>
#include "platform/base/HostParts.h"
#include "platform/host.h"

namespace {

struct Routes {
    std::mutex lock;
    std::map<std::pair<std::string, int>, platform::WebRoute> byServer;
};

Routes& AllRoutes() {
    static Routes& routes = *new Routes;
    return routes;
}

void ForgetRoutes() {
    const std::lock_guard guard(AllRoutes().lock);
    AllRoutes().byServer.clear();
}

const platform::RegisterPart part({"web routes", 40, nullptr, ForgetRoutes, nullptr});

}   // namespace

std::optional<platform::WebRoute> platform::FindWebRoute(const std::string& server, int port) {
    const std::lock_guard guard(AllRoutes().lock);
    const auto route = AllRoutes().byServer.find({server, port});
    return route == AllRoutes().byServer.end() ? std::nullopt : std::optional(route->second);
}

void host::RouteHttp(const std::string& server, int port, int localPort, const std::string& caFile) {
    const std::lock_guard guard(AllRoutes().lock);
    AllRoutes().byServer[{server, port}] = {localPort, caFile};
}
