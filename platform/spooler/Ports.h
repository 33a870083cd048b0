// Ports: those of the TCP/IP monitor lie in the registry, all others belong to the host.
#pragma once
#include <optional>
#include <string_view>
#include "platform/registry/Store.h"

namespace platform {

inline constexpr std::u16string_view TCP_MONITOR = u"Standard TCP/IP Port";

std::optional<std::u16string> FindPortName(KeyReader& store, std::u16string_view name);   // as the port has it; letter case doesn't count
bool HasMonitor(KeyReader& store, std::u16string_view name);
KeyPointer FindTcpPort(KeyReader& store, std::u16string_view name);   // null: none, or another monitor's
KeyId MakePort(Change& change, std::u16string_view name, std::u16string_view monitor);

}   // namespace platform
