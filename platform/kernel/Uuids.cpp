/*
 * Makes ids from the time and a hash of the computer's name, with NextTime keeping the times
 * within one process distinct.
 */
#include <atomic>
#include "platform/base/TextHash.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/FileTimes.h"

using namespace platform;

namespace {

ULONGLONG NextTime() {
    constexpr ULONGLONG DAYS_BEFORE_FILE_TIMES = 6653;   // these ids count from 15 October 1582
    static std::atomic<ULONGLONG> last = 0;
    FILETIME now;
    GetSystemTimeAsFileTime(&now);
    const ULONGLONG time = TicksFromFileTime(now) + DAYS_BEFORE_FILE_TIMES * 86'400 * TICKS_PER_SECOND;
    ULONGLONG previous = last, next;
    // With 1000 given out last, a clock at 1000 or 990 yields 1001; a lost race reloads previous
    // and computes again.
    do next = time > previous ? time : previous + 1;
    while (!last.compare_exchange_weak(previous, next));
    return next;
}

}   // namespace

LONG UuidCreateSequential(GUID* pUuid) {
    constexpr WORD BY_TIME = 0x1000;
    constexpr BYTE VARIANT = 0x80, NO_ADAPTER = 1;
    // A time of 0x01EF123456789ABC becomes 56789ABC-1234-11EF: low half first, the version in the
    // top four bits of the third part.
    const ULONGLONG time = NextTime();
    ULONGLONG computer = HashText(FoldName(host::Settings().computer));   // in its hardware's place, which nobody sees here
    *pUuid = {static_cast<DWORD>(time), static_cast<WORD>(time >> 32), static_cast<WORD>((time >> 48 & 0xFFF) | BY_TIME), {VARIANT}};
    for (int index = 2; index < 8; ++index, computer >>= 8) pUuid->Data4[index] = static_cast<BYTE>(computer);
    // Must follow the loop, which assigns this byte; the bit marks a group address, so no real
    // adapter's address can be equal.
    pUuid->Data4[2] |= NO_ADAPTER;
    return 0;
}
