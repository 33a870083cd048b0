// The web servers that exist for callers: names and ports that the host leads to servers on this machine.
#pragma once
#include <optional>
#include <string>

namespace platform {

struct WebRoute {
    int localPort;
    std::string caFile;   // PEM file with the certificates that secure servers are checked by
};
std::optional<WebRoute> FindWebRoute(const std::string& server, int port);

}   // namespace platform
