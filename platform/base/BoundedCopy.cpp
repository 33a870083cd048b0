#include <algorithm>
#include "platform/base.h"

namespace {

constexpr SIZE_T MAX_CAPACITY = 0x7FFFFFFF;

template<class Character>
HRESULT CopyBehind(Character* szTarget, SIZE_T cchTarget, SIZE_T cchKept, const Character* szSource) {
    SIZE_T place = cchKept;
    while (place < cchTarget - 1 && *szSource) szTarget[place++] = *szSource++;
    szTarget[place] = 0;
    return *szSource ? STRSAFE_E_INSUFFICIENT_BUFFER : S_OK;
}

template<class Character>
HRESULT Copy(Character* szTarget, SIZE_T cchTarget, const Character* szSource) {
    if (cchTarget == 0 || cchTarget > MAX_CAPACITY) return STRSAFE_E_INVALID_PARAMETER;
    return CopyBehind(szTarget, cchTarget, 0, szSource);
}

template<class Character>
HRESULT Append(Character* szTarget, SIZE_T cchTarget, const Character* szSource) {
    if (cchTarget == 0 || cchTarget > MAX_CAPACITY) return STRSAFE_E_INVALID_PARAMETER;
    const Character* end = std::find(szTarget, szTarget + cchTarget, Character{0});
    if (end == szTarget + cchTarget) return STRSAFE_E_INVALID_PARAMETER;
    return CopyBehind(szTarget, cchTarget, end - szTarget, szSource);
}

}   // namespace

HRESULT StringCchCopyW(WCHAR* szTarget, SIZE_T cchTarget, const WCHAR* szSource) { return Copy(szTarget, cchTarget, szSource); }
HRESULT StringCchCatW(WCHAR* szTarget, SIZE_T cchTarget, const WCHAR* szSource) { return Append(szTarget, cchTarget, szSource); }
HRESULT StringCchCopyA(char* szTarget, SIZE_T cchTarget, const char* szSource) { return Copy(szTarget, cchTarget, szSource); }
HRESULT StringCchCatA(char* szTarget, SIZE_T cchTarget, const char* szSource) { return Append(szTarget, cchTarget, szSource); }
