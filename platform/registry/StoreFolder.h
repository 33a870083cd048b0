// Backups may link a folder's files instead of copying them. SQLite keeps the newest changes beside a store, in a log that goes by its
// name: two folders that use one file would destroy it.
#pragma once
#include <string>
#include "platform/base/Descriptor.h"

namespace platform {

// As long as a store is open. The first one in its folder gives that files of its own, where they are linked and nobody uses them.
class StoreFolder {
public:
    explicit StoreFolder(const std::string& storeFile);   // "": none

private:
    const Descriptor m_folder;
};

}   // namespace platform
