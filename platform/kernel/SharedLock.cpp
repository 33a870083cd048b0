#include "platform/kernel/SharedLock.h"
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <cerrno>
#include <thread>

namespace platform {
namespace {

// The file's length tells its state; an owner that dies leaves it as it was.
constexpr off_t FREE = 0;
constexpr off_t HELD = 1;

constexpr mode_t OWNERS_ONLY = S_IRUSR | S_IWUSR;

constexpr auto RETRY_AFTER = std::chrono::milliseconds(1);

}

// Like the store, it is its owner's alone: whoever can open it can hold it.
SharedLock::SharedLock(const std::string& file) : m_descriptor(open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, OWNERS_ONLY)) {
    if (IsOpen()) fchmod(m_descriptor, OWNERS_ONLY);   // older ones were everybody's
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
    return ftruncate(m_descriptor, HELD) == 0 && wasHeld;
}

void SharedLock::Release() {
    [[maybe_unused]] const int marked = ftruncate(m_descriptor, FREE);   // at worst the next owner hears of an abandoned lock
    Abandon();
}

void SharedLock::Abandon() { flock(m_descriptor, LOCK_UN); }

}   // namespace platform
