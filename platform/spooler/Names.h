// The names by which callers open printers, monitors and ports.
#pragma once
#include <string>
#include <string_view>

namespace platform {

enum class Target { Queue, Monitor, Port };

struct ObjectName {
    Target target;
    std::u16string name;   // a queue's is the name of its key
};
ObjectName ParseName(std::u16string_view text);   // "queue", "\\server\queue", "server\,XcvPort port" ...

std::u16string KeyName(std::u16string_view name);   // keys can't hold backslashes, so commas take their place

}   // namespace platform
