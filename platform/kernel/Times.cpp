// The host's clock, and times taken apart.
#include <algorithm>
#include <chrono>
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/kernel/Errors.h"
#include "platform/kernel/FileTimes.h"

using namespace platform;
using namespace std::chrono;

namespace {

// Tick 0 of a FILETIME is the start of this day.
constexpr sys_days FIRST_DAY = year(1601) / 1 / 1;
constexpr int LAST_YEAR = 30827;
constexpr ULONGLONG TICKS_PER_DAY = 86'400 * TICKS_PER_SECOND;

ULONGLONG Now() {
    // A clock in the settings stands still at that value; 0 selects the real one.
    if (const ULONGLONG clock = host::Settings().clock) return clock;
    timespec time;
    clock_gettime(CLOCK_REALTIME, &time);
    return TicksFromUnix(time);
}

// zoneMinutes is what local time is ahead of UTC. A negative product, added to the unsigned ticks,
// wraps around to the smaller number: -60 takes one hour of ticks away.
ULONGLONG ToLocal(ULONGLONG ticks) { return ticks + host::Settings().zoneMinutes * 60LL * static_cast<LONGLONG>(TICKS_PER_SECOND); }

SYSTEMTIME TakeApart(ULONGLONG ticks) {
    const sys_days day = FIRST_DAY + days(ticks / TICKS_PER_DAY);
    const year_month_day date(day);
    // What is finer than a millisecond is dropped. 45,296,789 of them give 12 hours, 754 % 60 = 34
    // minutes, 45,296 % 60 = 56 seconds and 789 milliseconds.
    const ULONGLONG milliseconds = ticks % TICKS_PER_DAY / (TICKS_PER_SECOND / 1000);
    return {static_cast<WORD>(static_cast<int>(date.year())), static_cast<WORD>(static_cast<unsigned>(date.month())),
            static_cast<WORD>(weekday(day).c_encoding()),     static_cast<WORD>(static_cast<unsigned>(date.day())),
            static_cast<WORD>(milliseconds / 3'600'000),      static_cast<WORD>(milliseconds / 60'000 % 60),
            static_cast<WORD>(milliseconds / 1000 % 60),      static_cast<WORD>(milliseconds % 1000)};
}

}

void GetSystemTimeAsFileTime(FILETIME* pTime) { *pTime = FileTimeFromTicks(Now()); }
void GetSystemTime(SYSTEMTIME* pTime) { *pTime = TakeApart(Now()); }
void GetLocalTime(SYSTEMTIME* pTime) { *pTime = TakeApart(ToLocal(Now())); }

BOOL FileTimeToSystemTime(const FILETIME* pFrom, SYSTEMTIME* pTo) {
    const ULONGLONG ticks = TicksFromFileTime(*pFrom);
    // Ticks with the highest bit set are refused before anything is written to pTo.
    if (ticks >> 63) return Fail(ERROR_INVALID_PARAMETER);
    *pTo = TakeApart(ticks);
    return TRUE;
}

BOOL SystemTimeToFileTime(const SYSTEMTIME* pFrom, FILETIME* pTo) {
    const year_month_day date(year(pFrom->wYear), month(pFrom->wMonth), day(pFrom->wDay));
    const bool isTime = pFrom->wHour < 24 && pFrom->wMinute < 60 && pFrom->wSecond < 60 && pFrom->wMilliseconds < 1000;
    // Years before 1601 must be refused here, because the day count below is unsigned. ok()
    // refuses days the calendar lacks, such as 30 February. The weekday is not looked at.
    if (!isTime || pFrom->wYear < 1601 || pFrom->wYear > LAST_YEAR || !date.ok()) return Fail(ERROR_INVALID_PARAMETER);
    const ULONGLONG seconds = pFrom->wHour * 3600ULL + pFrom->wMinute * 60ULL + pFrom->wSecond;
    // For 2 January 1601, 00:00:01, this is 1, and the sum below is 86,401 seconds in ticks.
    const ULONGLONG dayCount = (sys_days(date) - FIRST_DAY).count();
    *pTo = FileTimeFromTicks(dayCount * TICKS_PER_DAY + seconds * TICKS_PER_SECOND + pFrom->wMilliseconds * (TICKS_PER_SECOND / 1000));
    return TRUE;
}

BOOL FileTimeToLocalFileTime(const FILETIME* pFrom, FILETIME* pTo) {
    *pTo = FileTimeFromTicks(ToLocal(TicksFromFileTime(*pFrom)));
    return TRUE;
}

LONG CompareFileTime(const FILETIME* pLeft, const FILETIME* pRight) {
    const ULONGLONG left = TicksFromFileTime(*pLeft), right = TicksFromFileTime(*pRight);
    // The comparison on the right yields 1 or 0, so equal times give 0.
    return left < right ? -1 : left > right;
}
