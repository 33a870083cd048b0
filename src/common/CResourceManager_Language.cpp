#include "common/CResourceManager.h"
#include "common/DebugLog.h"
#include "platform/graphics.h"
#include "platform/windows.h"

namespace {
constexpr LANGID ENGLISH = 9, ENGLISH_US = 0x0409, CATALAN = 0x0403;
constexpr LANGID SIMPLIFIED_CHINESE = 192, TRADITIONAL_CHINESE = 193;   // the driver's own codes

constexpr struct DialogFont {
    BYTE bLanguage, bCharSet;
    const WCHAR* szFaceName;
} DIALOG_FONTS[] = {
    {17, 128, u"Ms UI Gothic"},
    {18, 129, u"Gulim"},
    {SIMPLIFIED_CHINESE, 134, u"Simsun"},
    {TRADITIONAL_CHINESE, 136, u"PMingliu"},
};

LANGID ReadLocaleLanguage(LCID lcid, DWORD dwType) {
    char szDigits[16];
    return GetLocaleInfoA(lcid, dwType, szDigits, sizeof szDigits) ? static_cast<LANGID>(_strtoul(szDigits, nullptr, 16)) : 0;
}

int FontFoundProc(const LOGFONTW*, const TEXTMETRICW*, DWORD, LPARAM lParam) {
    *reinterpret_cast<bool*>(lParam) = true;
    return 0;   // one is enough
}

bool IsFontInstalled(HDC hdc, BYTE bCharSet, const WCHAR* szFaceName) {
    LOGFONTW wanted{};
    wanted.lfCharSet = bCharSet;
    StringCchCopyW(wanted.lfFaceName, std::size(wanted.lfFaceName), szFaceName);
    bool bFound = false;
    EnumFontFamiliesExW(hdc, &wanted, FontFoundProc, reinterpret_cast<LPARAM>(&bFound), 0);
    return bFound;
}

bool IsDialogFontInstalled(HDC hdc, const DialogFont& font) {
    if (IsFontInstalled(hdc, font.bCharSet, font.szFaceName)) {
        DebugLogPrint("Font is Foound!!!!\n");
        return true;
    }
    DebugLogPrint("Font is NOT Foound!!!!\n");
    const bool bFound = IsFontInstalled(hdc, font.bCharSet, u"");
    DebugLogPrint("Next try, Font is %s!!!!\n", bFound ? "Found" : "NOT Found");
    return bFound;
}
}

LANGID CResourceManager::FindUILanguage() {
    const LANGID wDefault = ReadLocaleLanguage(LOCALE_USER_DEFAULT, LOCALE_IDEFAULTLANGUAGE);
    return wDefault ? CheckUILanguageFont(ApplyCatalanLanguage(MapChineseLanguage(wDefault))) : ENGLISH_US;
}

LANGID CResourceManager::GetSystemDefaultLanguage() {
    const LANGID wDefault = ReadLocaleLanguage(LOCALE_SYSTEM_DEFAULT, LOCALE_IDEFAULTLANGUAGE);
    return wDefault ? MapChineseLanguage(wDefault) : ENGLISH_US;
}

LANGID CResourceManager::MapChineseLanguage(LANGID wLanguage) {
    switch (wLanguage) {
        case 0x0804:   // China
        case 0x1004:   // Singapore
            return SIMPLIFIED_CHINESE;
        case 0x0404:   // Taiwan
        case 0x0C04:   // Hong Kong
        case 0x1404:   // Macao
            return TRADITIONAL_CHINESE;
    }
    return wLanguage;
}

LANGID CResourceManager::ApplyCatalanLanguage(LANGID wLanguage) {
    return ReadLocaleLanguage(LOCALE_USER_DEFAULT, LOCALE_ILANGUAGE) == CATALAN ? CATALAN : wLanguage;
}

// East Asian texts need a font of their character set; without one the interface speaks English.
LANGID CResourceManager::CheckUILanguageFont(LANGID wLanguage) {
    for (const DialogFont& font : DIALOG_FONTS) {
        if (font.bLanguage != static_cast<BYTE>(wLanguage)) continue;
        const HWND hwndDesktop = GetDesktopWindow();
        const HDC hdc = GetDC(hwndDesktop);
        const bool bFound = hdc && IsDialogFontInstalled(hdc, font);
        if (hdc) ReleaseDC(hwndDesktop, hdc);
        return bFound ? wLanguage : ENGLISH;
    }
    return wLanguage;
}
