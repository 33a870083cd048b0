/*
 * Copies texts into callers' buffers under two conventions, each for wide and narrow units.
 * GiveCut builds on Give, handing it a text already shortened to fit.
 */
#include "platform/kernel/TextResults.h"
#include <algorithm>

namespace platform {
namespace {

template<class Unit>
DWORD Give(std::basic_string_view<Unit> text, Unit* szOut, DWORD cchOut) {
    // The terminator needs room too: "abc" with capacity 3 answers 4 and writes nothing; with
    // capacity 4 it answers 3.
    if (!szOut || text.size() >= cchOut) return static_cast<DWORD>(text.size()) + 1;
    std::copy(text.begin(), text.end(), szOut);
    szOut[text.size()] = 0;
    return static_cast<DWORD>(text.size());
}

template<class Unit>
DWORD GiveCut(std::basic_string_view<Unit> text, Unit* szOut, DWORD cchOut) {
    if (text.size() < cchOut) return Give(text, szOut, cchOut);
    // With capacity 0 the subtraction would wrap, so nothing is written. Capacity 3 turns "abc"
    // into "ab".
    if (cchOut) Give(text.substr(0, cchOut - 1), szOut, cchOut);
    SetLastError(ERROR_INSUFFICIENT_BUFFER);
    return cchOut;
}

}

DWORD GiveText(std::u16string_view text, WCHAR* szOut, DWORD cchOut) { return Give(text, szOut, cchOut); }
DWORD GiveText(std::string_view text, char* szOut, DWORD cchOut) { return Give(text, szOut, cchOut); }
DWORD GiveCutText(std::u16string_view text, WCHAR* szOut, DWORD cchOut) { return GiveCut(text, szOut, cchOut); }
DWORD GiveCutText(std::string_view text, char* szOut, DWORD cchOut) { return GiveCut(text, szOut, cchOut); }

}   // namespace platform
