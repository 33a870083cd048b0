/*
 * Collects the debug output of programs in one queue, which host::TakeLog empties. Both forms of
 * OutputDebugString make a UTF-16 record, echo it to stderr if PLATFORM_LOG is "1" and then store
 * it under a lock. When the platform stops, the registered part throws away the records that
 * nobody took.
 */
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <iterator>
#include <mutex>
#include <new>
#include <string_view>
#include "platform/base/CodePages.h"
#include "platform/base/HostParts.h"
#include "platform/host.h"

namespace {

constexpr std::size_t MAX_RECORDS = 65536;   // a host that never reads its log keeps the newest ones

struct Log {
    std::mutex lock;
    std::deque<host::Text> records;
};

Log& CurrentLog() {
    static Log& log = *new Log;
    return log;
}

void Echo(const host::Text& record) {
    const char* wanted = std::getenv("PLATFORM_LOG");
    if (!wanted || std::string_view(wanted) != "1") return;
    std::string line = Utf8FromUtf16(record);
    if (!line.ends_with('\n')) line += '\n';
    std::fputs(line.c_str(), stderr);
}

void AddRecord(host::Text record) {
    // Echoed before the lock is taken, so writing to stderr does not block the queue. Two threads
    // may thus be echoed in another order than they are stored.
    Echo(record);
    Log& log = CurrentLog();
    const std::lock_guard guard(log.lock);
    if (log.records.size() == MAX_RECORDS) log.records.pop_front();
    log.records.push_back(std::move(record));
}

const platform::RegisterPart g_part({"log", 0, nullptr, [] { host::TakeLog(); }, nullptr});

}   // namespace

// Programs log while they clean up, too: without memory a record is lost, and nothing else.
void OutputDebugStringW(const WCHAR* szText) try { AddRecord(szText ? szText : u""); } catch (const std::bad_alloc&) {
}
void OutputDebugStringA(const char* szText) try { AddRecord(platform::FromAnsi(szText ? szText : "")); } catch (const std::bad_alloc&) {
}

std::vector<host::Text> host::TakeLog() {
    Log& log = CurrentLog();
    std::deque<Text> records;
    {
        // Only the swap needs the lock; the records move into the vector after it is released.
        const std::lock_guard guard(log.lock);
        records.swap(log.records);
    }
    return {std::make_move_iterator(records.begin()), std::make_move_iterator(records.end())};
}
