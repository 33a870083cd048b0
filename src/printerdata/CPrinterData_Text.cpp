#include <algorithm>
#include <cstring>
#include "common/DebugLog.h"
#include "common/TextConvert.h"
#include "printerdata/CPrinterData.h"

namespace {
constexpr DWORD UNTOLD_CAPACITY = 16384;                                       // of the buffers whose size callers can't tell
constexpr DWORD CONVERTED_CAPACITY = 4092;                                     // what ConvertMultiByteToWide writes, without the terminator
constexpr BYTE FIXED_LANGUAGES[] = {17, 18, 192, 193, 30, 42, 25, 8, 1, 13};   // written in scripts of their own

constexpr BYTE CONVERTED_LANGUAGES[] = {3, 27, 42};   // texts need a conversion whatever the system's code page

template<class Target, class Source>
bool AreCopyable(const char* szComplaint, Target* szTarget, DWORD cchTarget, const Source* szSource) {
    if (szTarget && cchTarget && szSource) return true;
    DebugLogPrint(szComplaint, static_cast<const void*>(szTarget), cchTarget, static_cast<const void*>(szSource));
    if (szTarget && cchTarget) szTarget[0] = 0;
    return false;
}

template<class Target, class Source>
Target* CopyConverted(const char* szComplaint, Target* szTarget, DWORD cchTarget, const Source* szSource, UINT uCodePage, BYTE bForce) {
    if (!ConvertText(szTarget, cchTarget, szSource, uCodePage, bForce ? Conversion::Forced : Conversion::ByCodePage))
        DebugLogPrint(szComplaint);
    return szTarget;
}

template<class Character>
Character* CopyBounded(const char* szComplaint, Character* szTarget, DWORD cchTarget, const Character* szSource, auto copy) {
    szTarget[0] = 0;   // a size beyond all reason copies nothing
    if (const HRESULT hr = copy(szTarget, cchTarget, szSource); FAILED(hr)) DebugLogPrint(szComplaint, hr);
    return szTarget;
}
}

// ---- bounded copies ---------------------------------------------------------------------------------------------------------

WCHAR* CPrinterData::CopyStringWA(WCHAR* szDest, DWORD cchDest, const char* szSource, BYTE bForce) {
    constexpr char COMPLAINT[] = "CPrinterData::CopyString(WA): illegal params szWideString(0x%x) dwDestSize(%d) szAsciiString(0x%x)\n";
    constexpr char CONVERSION_ERROR[] = "CPrinterData::CopyString(): MultiByteToWideChar Error - Could not convert the string!\n";
    if (!AreCopyable(COMPLAINT, szDest, cchDest, szSource)) return szDest;
    return CopyConverted(CONVERSION_ERROR, szDest, cchDest, szSource, m_dwCodePage, bForce);
}

char* CPrinterData::CopyStringAW(char* szDest, DWORD cchDest, const WCHAR* szSource, BYTE bForce) {
    constexpr char COMPLAINT[] = "CPrinterData::CopyString(AW): illegal params szAsciiString(0x%x) dwDestSize(%d) szWideString(0x%x)\n";
    constexpr char CONVERSION_ERROR[] = "CPrinterData::CopyString(): WideCharToMultiByte Error - Could not convert the string!\n";
    if (!AreCopyable(COMPLAINT, szDest, cchDest, szSource)) return szDest;
    return CopyConverted(CONVERSION_ERROR, szDest, cchDest, szSource, m_dwCodePage, bForce);
}

WCHAR* CPrinterData::CopyStringWW(WCHAR* szDest, DWORD cchDest, const WCHAR* szSource) {
    constexpr char COMPLAINT[] = "CPrinterData::CopyString(WW): illegal params szDst(0x%x) dwDestSize(%d) szSrc(0x%x)\n";
    if (!AreCopyable(COMPLAINT, szDest, cchDest, szSource)) return szDest;
    return CopyBounded("CPrinterData::CopyString(): StringCchCopyW Error(%d)\n", szDest, cchDest, szSource, StringCchCopyW);
}

char* CPrinterData::CopyStringAA(char* szDest, DWORD cchDest, const char* szSource) {
    constexpr char COMPLAINT[] = "CPrinterData::CopyString(AA): illegal params szDst(0x%x) dwDestSize(%d) szSrc(0x%x)\n";
    if (!AreCopyable(COMPLAINT, szDest, cchDest, szSource)) return szDest;
    return CopyBounded("CPrinterData::CopyString(): StringCchCopyA Error(%d)\n", szDest, cchDest, szSource, StringCchCopyA);
}

// ---- copies for modules that don't tell the size of their buffer: they answer for the room --------------------------------------

char* CPrinterData::StringCopyA(char* szDest, const char* szSource) { return std::strcpy(szDest, szSource); }
WCHAR* CPrinterData::StringCopyW(WCHAR* szDest, const WCHAR* szSource) {
    std::copy_n(szSource, wcslen(szSource) + 1, szDest);
    return szDest;
}

constexpr char UNTOLD_CONVERSION_ERROR[] = "CCoreDriver::CopyString(): Error - Could not convert the string!\n";
WCHAR* CPrinterData::CopyStringNoSizeWA(WCHAR* szDest, const char* szSource, BYTE bForce) {
    return CopyConverted(UNTOLD_CONVERSION_ERROR, szDest, UNTOLD_CAPACITY, szSource, m_dwCodePage, bForce);
}
char* CPrinterData::CopyStringNoSizeAW(char* szDest, const WCHAR* szSource, BYTE bForce) {
    return CopyConverted(UNTOLD_CONVERSION_ERROR, szDest, UNTOLD_CAPACITY, szSource, m_dwCodePage, bForce);
}

// A text that isn't of that code page is carried over by value.
WCHAR* CPrinterData::ConvertMultiByteToWide(WCHAR* szDest, const char* szSource, DWORD dwCodePage) {
    const int cbSource = static_cast<int>(strnlen(szSource, UNTOLD_CAPACITY));
    const int cch = cbSource ? MultiByteToWideChar(dwCodePage, 0, szSource, cbSource, szDest, CONVERTED_CAPACITY) : 0;
    if (cch > 0)
        szDest[cch] = 0;
    else
        ConvertText(szDest, CONVERTED_CAPACITY + 1, szSource, 0);
    return szDest;
}

// ---- the code page of the user's language ----------------------------------------------------------------------------------------

DWORD CPrinterData::GetCodePage() {
    if (m_pPrinterSetup && m_pPrinterSetup->bLanguageOverride &&
        std::ranges::find(FIXED_LANGUAGES, static_cast<BYTE>(GetUILanguage())) != std::end(FIXED_LANGUAGES))
        LayOverPrinterSetup([](PRINTER_SETUP& setup) { setup.bLanguageOverride = FALSE; });   // for this user only
    const BYTE bLanguage = static_cast<BYTE>(GetDialogLanguage());
    const DWORD dwCodePage = GetLanguageCodePage(bLanguage);
    if (std::ranges::find(CONVERTED_LANGUAGES, bLanguage) != std::end(CONVERTED_LANGUAGES)) m_dwCodePage = dwCodePage;
    return dwCodePage;
}
