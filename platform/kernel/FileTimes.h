// Times as the platform counts them: 100 nanoseconds since 1601.
#pragma once
#include <ctime>
#include "platform/base.h"

namespace platform {

inline constexpr ULONGLONG TICKS_PER_SECOND = 10'000'000;

constexpr ULONGLONG TicksFromFileTime(const FILETIME& time) {
    return static_cast<ULONGLONG>(time.dwHighDateTime) << 32 | time.dwLowDateTime;
}
constexpr FILETIME FileTimeFromTicks(ULONGLONG ticks) { return {static_cast<DWORD>(ticks), static_cast<DWORD>(ticks >> 32)}; }

constexpr ULONGLONG TicksFromUnix(const timespec& time) {
    constexpr ULONGLONG SECONDS_1601_TO_1970 = 11'644'473'600;
    return (time.tv_sec + SECONDS_1601_TO_1970) * TICKS_PER_SECOND + time.tv_nsec / 100;
}

}   // namespace platform
