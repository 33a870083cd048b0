// Which files this process holds open, and what each open allows to others.
#pragma once
#include <sys/stat.h>
#include <map>
#include <mutex>
#include <utility>
#include "platform/base.h"

namespace platform {

class FileShares {
public:
    using File = std::pair<dev_t, ino_t>;   // however it is spelled
    struct Open {
        DWORD dwUse, dwShare;   // FILE_SHARE_*: what the opener does, what others may do
    };

    static FileShares& Get();

    bool Enter(const File& file, const Open& open);   // false when it clashes with an open one
    void Leave(const File& file, const Open& open);
    bool MayMoveOrDelete(const std::string& file);

private:
    bool Clashes(const File& file, const Open& open) const;

    std::mutex m_lock;
    std::multimap<File, Open> m_open;
};

}   // namespace platform
