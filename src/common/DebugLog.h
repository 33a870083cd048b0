// The debug log and the function trace. Both are silent unless the machine-wide value "Debug" of the driver is 1;
// it is read once for the life of the process.
#pragma once
#include <array>
#include <span>
#include "platform/base.h"

bool IsDebugLogEnabled();

namespace debuglog {
inline constexpr char PREFIX[] = "Zq User  : ";
inline constexpr char UNKNOWN_PREFIX[] = "Unknown: ";

void Write(const char* szPrefix, const char* szFormat, std::span<const FormatArgument> arguments);
void WriteW(const WCHAR* szFormat, std::span<const FormatArgument> arguments);

template<class... Args>
std::array<FormatArgument, sizeof...(Args)> Pack(const Args&... args) {
    return {FormatArgument(args)...};
}
}

// One call writes one line of at most 511 characters, prefix included. Formats bring their own "\n".
template<class... Args>
void DebugLogPrint(const char* szFormat, const Args&... args) {
    if (IsDebugLogEnabled()) debuglog::Write(debuglog::PREFIX, szFormat, debuglog::Pack(args...));
}
template<class... Args>
void DebugLogPrintW(const WCHAR* szFormat, const Args&... args) {
    if (IsDebugLogEnabled()) debuglog::WriteW(szFormat, debuglog::Pack(args...));
}
// For the stored user-ID list, the WSD address look-up and the PrintTicket provider, which log under another prefix.
template<class... Args>
void DebugLogPrintUnknown(const char* szFormat, const Args&... args) {
    if (IsDebugLogEnabled()) debuglog::Write(debuglog::UNKNOWN_PREFIX, szFormat, debuglog::Pack(args...));
}

// Logs entry and exit of the function that holds it on its stack, indented by the depth of open scopes.
class CTraceScope {
public:
    template<class... Args>
    explicit CTraceScope(const char* szName, const char* szFormat = nullptr, const Args&... args) {
        m_szName[0] = 0;
        if (IsDebugLogEnabled()) Enter(szName, szFormat, debuglog::Pack(args...));
    }
    ~CTraceScope() {
        if (IsDebugLogEnabled()) Leave();
    }
    CTraceScope(const CTraceScope&) = delete;
    CTraceScope& operator=(const CTraceScope&) = delete;

    // A message between the two lines, indented like a scope of its own.
    template<class... Args>
    static void Print(const char* szFormat, const Args&... args) {
        if (IsDebugLogEnabled()) WriteMessage(szFormat, debuglog::Pack(args...));
    }

private:
    void Enter(const char* szName, const char* szFormat, std::span<const FormatArgument> arguments);
    void Leave();
    static void WriteMessage(const char* szFormat, std::span<const FormatArgument> arguments);

    char m_szName[256];   // the name and a blank; empty: nothing is written
};
