#include "platform/registry/StoreFolder.h"
#include <fcntl.h>
#include <sys/file.h>
#include <sys/sendfile.h>
#include <sys/stat.h>
#include <algorithm>
#include <cerrno>
#include <filesystem>

namespace platform {
namespace {

constexpr const char* FILES[] = {"", "-wal"};   // the store and its log
constexpr const char* LOG_INDEX = "-shm";       // which SQLite makes anew

int OpenFolder(const std::string& storeFile) {
    if (storeFile.empty()) return -1;
    return open(std::filesystem::absolute(storeFile).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
}

bool IsLinked(const std::string& file) {
    struct stat status;
    return lstat(file.c_str(), &status) == 0 && S_ISREG(status.st_mode) && status.st_nlink > 1;
}

// Whether anybody has the store open. Who came by a link to it, or may not list its folder, holds no lock on that.
bool IsInUse(const std::string& logIndex) {
    const Descriptor file(open(logIndex.c_str(), O_RDONLY | O_CLOEXEC));
    struct flock lock = {};   // of all of it
    lock.l_type = F_WRLCK;
    return fcntl(file, F_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
}

// Whoever may use the linked file may use the copy, too.
bool CopyWithRights(int file, int copy) {
    struct stat status;
    if (fstat(file, &status) != 0 || fchown(copy, status.st_uid, status.st_gid) != 0 || fchmod(copy, status.st_mode & ALLPERMS) != 0)
        return false;
    ssize_t copied;
    do copied = sendfile(copy, file, nullptr, status.st_size + 1);
    while (copied > 0 || (copied < 0 && errno == EINTR));
    return copied == 0 && fsync(copy) == 0;
}

// Where it can't be copied, it stays linked.
void Separate(const std::string& name) {
    if (!IsLinked(name)) return;
    const std::string copyName = name + ".own";
    unlink(copyName.c_str());   // somebody was stopped at it
    const Descriptor file(open(name.c_str(), O_RDONLY | O_NOFOLLOW | O_CLOEXEC));
    const Descriptor copy(open(copyName.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR));
    if (copy < 0) return;
    if (!CopyWithRights(file, copy) || rename(copyName.c_str(), name.c_str()) != 0) unlink(copyName.c_str());
}

}   // namespace

// The lock is the folder's, as one on a file would count for all its names.
StoreFolder::StoreFolder(const std::string& storeFile) : m_folder(OpenFolder(storeFile)) {
    if (m_folder < 0) return;
    const auto areLinked = [&] { return std::ranges::any_of(FILES, [&](const char* ending) { return IsLinked(storeFile + ending); }); };
    const std::string index = storeFile + LOG_INDEX;
    if (areLinked() && flock(m_folder, LOCK_EX | LOCK_NB) == 0) {
        if (IsLinked(index)) unlink(index.c_str());
        if (!IsInUse(index))
            for (const char* ending : FILES) Separate(storeFile + ending);
    }
    // Another program may just be separating them, or a backup be made. Others may lock the folder for as long as they like.
    constexpr int SHORT_WAIT = 100, LONG_WAIT = 500;   // times 10 ms
    const auto isLocked = [&] { return flock(m_folder, LOCK_SH | LOCK_NB) != 0 && errno == EWOULDBLOCK; };
    for (int n = 0; isLocked() && n < (areLinked() ? LONG_WAIT : SHORT_WAIT); ++n) usleep(10'000);
}

}   // namespace platform
