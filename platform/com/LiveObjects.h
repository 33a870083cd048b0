// How many COM objects and strings are alive; the host asks for what is left over at its end.
#pragma once
#include <atomic>

namespace platform {

struct LiveObjects {
    std::atomic<long> strings{0}, taskBlocks{0}, documents{0}, namespaceManagers{0}, discoveries{0};
};
inline LiveObjects g_liveObjects;

}   // namespace platform
