/*
 * Takes apart the names that callers open and finds out whether a queue, a monitor or a port is
 * meant. Queues of other computers get a key name that includes the server.
 */
#include "platform/spooler/Names.h"
#include <algorithm>
#include "platform/base/SameName.h"
#include "platform/host.h"

namespace platform {

std::u16string KeyName(std::u16string_view name) {
    std::u16string keyName(name);
    std::ranges::replace(keyName, u'\\', u',');
    return keyName;
}

// With "\\srv\Laser" the server is "srv" and the object "Laser". If srv is this computer, the
// queue is "Laser", else ",,srv,Laser". For monitors and ports the server is dropped.
ObjectName ParseName(std::u16string_view text) {
    std::u16string_view object = text;
    if (object.starts_with(u"\\\\")) object.remove_prefix(2);
    const std::size_t serverSize = std::min(object.find(u'\\'), object.size());
    // Without a backslash after it, the text is all object and names no server.
    const std::u16string_view server = serverSize < object.size() ? object.substr(0, serverSize) : std::u16string_view();
    if (!server.empty()) object.remove_prefix(serverSize + 1);

    constexpr struct {
        std::u16string_view prefix;
        Target target;
    } PREFIXES[] = {{u",XCVMONITOR ", Target::Monitor}, {u",XCVPORT ", Target::Port}};
    for (const auto& [prefix, target] : PREFIXES) {
        // substr stops at the end of a shorter text, which then simply doesn't match.
        if (IsSameName(object.substr(0, prefix.size()), prefix)) return {target, std::u16string(object.substr(prefix.size()))};
    }
    if (server.empty() || IsSameName(server, host::Settings().computer)) return {Target::Queue, std::u16string(object)};
    return {Target::Queue, KeyName(u"\\\\" + std::u16string(server) + u"\\" + std::u16string(object))};
}

}   // namespace platform
