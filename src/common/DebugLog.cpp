#include "common/DebugLog.h"
#include <algorithm>
#include <atomic>
#include <cstring>
#include "common/DriverKey.h"

namespace {
constexpr SIZE_T LINE_SIZE = 512;

std::atomic<LONG> TraceDepth = 0;   // open scopes of all threads together

// A log line under construction; what doesn't fit is cut.
class Line {
public:
    Line& Add(const char* szText) {
        StringCchCatA(m_szText, LINE_SIZE, szText);
        return *this;
    }
    Line& AddBlanks(LONG nCount) {
        const SIZE_T cch = std::strlen(m_szText);
        const SIZE_T cchBlanks = std::min<SIZE_T>(std::max(nCount, 0), LINE_SIZE - 1 - cch);
        std::memset(m_szText + cch, ' ', cchBlanks);
        m_szText[cch + cchBlanks] = 0;
        return *this;
    }
    Line& AddFormatted(const char* szFormat, std::span<const FormatArgument> arguments) {
        const SIZE_T cch = std::strlen(m_szText);
        FormatArgumentsA(m_szText + cch, LINE_SIZE - cch, szFormat, arguments);
        return *this;
    }
    void Write() const { OutputDebugStringA(m_szText); }

private:
    char m_szText[LINE_SIZE] = "";
};
}

bool IsDebugLogEnabled() {
    static const DWORD dwDebug = ReadDriverNumber("Debug").value_or(0);
    return dwDebug == 1;
}

void debuglog::Write(const char* szPrefix, const char* szFormat, std::span<const FormatArgument> arguments) {
    Line().Add(szPrefix).AddFormatted(szFormat, arguments).Write();
}

void debuglog::WriteW(const WCHAR* szFormat, std::span<const FormatArgument> arguments) {
    WCHAR szLine[LINE_SIZE];
    const int cchPrefix = FormatW(szLine, LINE_SIZE, TEXT("%S"), PREFIX);
    FormatArgumentsW(szLine + cchPrefix, LINE_SIZE - cchPrefix, szFormat, arguments);
    OutputDebugStringW(szLine);
}

void CTraceScope::Enter(const char* szName, const char* szFormat, std::span<const FormatArgument> arguments) {
    const LONG nDepth = TraceDepth++;
    if (!szName) return;
    FormatA(m_szName, sizeof m_szName - 1, "%s", szName);
    StringCchCatA(m_szName, sizeof m_szName, " ");
    Line line;
    line.Add(debuglog::PREFIX).Add("Enter").AddBlanks(nDepth).Add(" -->> ").Add(m_szName).Add(" ");
    if (szFormat) line.AddFormatted(szFormat, arguments);
    line.Add("\n").Write();
}

void CTraceScope::Leave() {
    const LONG nDepth = --TraceDepth;
    if (m_szName[0]) Line().Add(debuglog::PREFIX).Add("Leave").AddBlanks(nDepth + 1).Add("<<-- ").Add(m_szName).Add("\n").Write();
}

void CTraceScope::WriteMessage(const char* szFormat, std::span<const FormatArgument> arguments) {
    const LONG nDepth = TraceDepth;
    Line().Add(debuglog::PREFIX).Add("  Msg").AddBlanks(nDepth + 2).Add(" #### ").AddFormatted(szFormat, arguments).Add("\n").Write();
}
