#include "platform/kernel/SharedLock.h"
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <cerrno>
#include <thread>
#include <utility>
#include "platform/base/HostParts.h"

namespace platform {
namespace {

// The file's length tells its state; an owner that dies leaves it as it was.
constexpr off_t FREE = 0;
constexpr off_t HELD = 1;

constexpr auto RETRY_AFTER = std::chrono::milliseconds(1);

// Whoever can open a lock can hold it: those who may use the store, whoever of them has made it. Root alone can give it away.
void ShareLikeStore(int descriptor, const struct stat& lock) {
    struct stat store;
    if (stat(StoreFile().c_str(), &store) != 0) return;
    const uid_t owner = geteuid() == 0 ? store.st_uid : lock.st_uid;
    const mode_t mode = store.st_mode & DEFFILEMODE;
    if (lock.st_uid == owner && lock.st_gid == store.st_gid && (lock.st_mode & ALLPERMS) == mode) return;
    [[maybe_unused]] const int given = fchown(descriptor, owner, store.st_gid);   // neither succeeds with another user's lock
    fchmod(descriptor, mode);
}

}

// Rights and length of the lock change, so a link that somebody has put in its place must not lead to another file.
SharedLock::SharedLock(const std::string& file)
    : m_descriptor(open(file.c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, S_IRUSR | S_IWUSR)) {
    struct stat lock;
    if (!IsOpen()) return;
    if (fstat(m_descriptor, &lock) == 0 && S_ISREG(lock.st_mode)) {
        m_isOwn = lock.st_nlink == 1;
        if (m_isOwn) ShareLikeStore(m_descriptor, lock);
    } else {
        close(std::exchange(m_descriptor, -1));
        errno = EPERM;
    }
}

SharedLock::~SharedLock() {
    if (IsOpen()) close(m_descriptor);
}

bool SharedLock::Acquire(const Deadline& deadline) {
    if (deadline.IsEndless()) {
        while (flock(m_descriptor, LOCK_EX) != 0) {
            if (errno != EINTR) return false;
        }
        return true;
    }
    while (flock(m_descriptor, LOCK_EX | LOCK_NB) != 0) {
        if (deadline.HasPassed()) return false;
        std::this_thread::sleep_for(RETRY_AFTER);
    }
    return true;
}

bool SharedLock::MarkHeld() {
    const bool wasHeld = lseek(m_descriptor, 0, SEEK_END) == HELD;
    return m_isOwn && ftruncate(m_descriptor, HELD) == 0 && wasHeld;
}

void SharedLock::Release() {
    // At worst the next owner hears of an abandoned lock.
    [[maybe_unused]] const bool isMarked = m_isOwn && ftruncate(m_descriptor, FREE) == 0;
    Abandon();
}

void SharedLock::Abandon() { flock(m_descriptor, LOCK_UN); }

}   // namespace platform
