// What was read of files or folders, kept as long as they don't change.
#pragma once
#include <sys/stat.h>
#include <ctime>
#include <map>
#include <memory>
#include <mutex>
#include <string>

namespace platform {

template<class Content>
class FileMemory {
public:
    // Null when there is no such file. "read" takes its name.
    template<class Read>
    std::shared_ptr<const Content> Get(const std::string& file, Read read) {
        timespec now;
        clock_gettime(CLOCK_REALTIME_COARSE, &now);   // the clock that file times come from
        struct stat status;
        if (stat(file.c_str(), &status) != 0) return nullptr;
        const State state = {status.st_dev, status.st_ino, status.st_size, Nanoseconds(status.st_ctim)};
        {
            const std::lock_guard guard(m_lock);
            const auto known = m_known.find(file);
            if (known != m_known.end() && known->second.state == state) return known->second.content;
        }
        auto content = std::make_shared<const Content>(read(file));
        // A file that has only just changed may change again without another time.
        if (Nanoseconds(now) - state.changed < SETTLED_AFTER) return content;
        const std::lock_guard guard(m_lock);
        if (m_known.size() >= MOST_KNOWN) m_known.clear();
        m_known[file] = {state, content};
        return content;
    }

private:
    static constexpr std::int64_t SETTLED_AFTER = 50'000'000;
    static constexpr std::size_t MOST_KNOWN = 256;

    struct State {
        dev_t device;
        ino_t number;
        off_t size;
        std::int64_t changed;
        bool operator==(const State&) const = default;
    };
    struct Known {
        State state;
        std::shared_ptr<const Content> content;
    };
    static std::int64_t Nanoseconds(const timespec& time) { return std::int64_t{time.tv_sec} * 1'000'000'000 + time.tv_nsec; }

    std::mutex m_lock;
    std::map<std::string, Known> m_known;
};

}   // namespace platform
