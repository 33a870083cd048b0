/*
 * Changes and compares letter case for narrow and wide text through shared templates. Only the
 * letters A to Z are folded, without any locale, so an accented letter equals nothing but itself.
 */
#include "platform/text.h"

namespace {

template<class Character>
Character Lower(Character ch) {
    return ch >= 'A' && ch <= 'Z' ? static_cast<Character>(ch + ('a' - 'A')) : ch;
}

template<class Character>
Character Upper(Character ch) {
    return ch >= 'a' && ch <= 'z' ? static_cast<Character>(ch - ('a' - 'A')) : ch;
}

template<class Character>
int CompareFolded(const Character* szLeft, const Character* szRight, std::size_t cch) {
    using Unit = std::make_unsigned_t<Character>;
    for (; cch > 0; --cch, ++szLeft, ++szRight) {
        // Compared as unsigned units, so a char of 0x80 or more sorts after the ASCII letters even
        // where char is signed.
        const int difference = static_cast<Unit>(Lower(*szLeft)) - static_cast<Unit>(Lower(*szRight));
        // Both units are equal here, so a zero on the left ends both texts. That is why the calls
        // without a length can pass SIZE_MAX.
        if (difference != 0 || !*szLeft) return difference;
    }
    return 0;
}

template<class Character>
Character* Change(Character* szText, Character (*change)(Character)) {
    for (Character* p = szText; *p; ++p) *p = change(*p);
    return szText;
}

}   // namespace

WCHAR towupper(WCHAR ch) { return Upper(ch); }
WCHAR towlower(WCHAR ch) { return Lower(ch); }

int _wcsicmp(const WCHAR* szLeft, const WCHAR* szRight) { return CompareFolded(szLeft, szRight, SIZE_MAX); }
int _wcsnicmp(const WCHAR* szLeft, const WCHAR* szRight, std::size_t cch) { return CompareFolded(szLeft, szRight, cch); }
WCHAR* _wcslwr(WCHAR* szText) { return Change(szText, Lower<WCHAR>); }
WCHAR* _wcsupr(WCHAR* szText) { return Change(szText, Upper<WCHAR>); }

int _stricmp(const char* szLeft, const char* szRight) { return CompareFolded(szLeft, szRight, SIZE_MAX); }
int _strnicmp(const char* szLeft, const char* szRight, std::size_t cch) { return CompareFolded(szLeft, szRight, cch); }
char* _strlwr(char* szText) { return Change(szText, Lower<char>); }
char* _strupr(char* szText) { return Change(szText, Upper<char>); }
