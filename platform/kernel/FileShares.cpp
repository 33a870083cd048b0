#include "platform/kernel/FileShares.h"
#include <algorithm>
#include <string>
#include "platform/kernel.h"

namespace platform {

FileShares& FileShares::Get() {
    static FileShares& shares = *new FileShares;   // handles may be closed until the very end
    return shares;
}

bool FileShares::Clashes(const File& file, const Open& open) const {
    const auto [first, last] = m_open.equal_range(file);
    return std::any_of(first, last, [&](const auto& entry) {
        const Open& other = entry.second;
        if (!open.dwUse || !other.dwUse) return false;   // one of them only asks for facts
        return (open.dwUse & ~other.dwShare) || (other.dwUse & ~open.dwShare);
    });
}

bool FileShares::Enter(const File& file, const Open& open) {
    std::lock_guard guard(m_lock);
    if (Clashes(file, open)) return false;
    m_open.emplace(file, open);
    return true;
}

void FileShares::Leave(const File& file, const Open& open) {
    std::lock_guard guard(m_lock);
    const auto [first, last] = m_open.equal_range(file);
    const auto found = std::find_if(
        first, last, [&](const auto& entry) { return entry.second.dwUse == open.dwUse && entry.second.dwShare == open.dwShare; });
    if (found != last) m_open.erase(found);
}

bool FileShares::MayMoveOrDelete(const std::string& file) {
    struct stat status;
    if (stat(file.c_str(), &status) != 0) return true;
    std::lock_guard guard(m_lock);
    return !Clashes({status.st_dev, status.st_ino}, {FILE_SHARE_DELETE, FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE});
}

}   // namespace platform
