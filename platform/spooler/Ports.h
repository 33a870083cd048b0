// Ports: those of the TCP/IP monitor lie in the registry, all others belong to the host.
#pragma once
#include <string_view>
#include "platform/registry/Key.h"

namespace platform {

bool HasPort(KeyReader& store, std::u16string_view name);
bool HasMonitor(KeyReader& store, std::u16string_view name);

}   // namespace platform
