#include "common/PrintingUser.h"
#include <algorithm>
#include "platform/kernel.h"

std::u16string GetPrintingUser() {
    constexpr DWORD LONGEST_NAME = 256;
    WCHAR szUser[LONGEST_NAME + 1] = {};
    DWORD cchUser = LONGEST_NAME + 1;
    return GetUserNameW(szUser, &cchUser) ? szUser : u"";
}

bool IsSameUser(std::u16string_view left, std::u16string_view right) {
    return std::ranges::equal(
        left, right, {}, [](WCHAR ch) { return towupper(ch); }, [](WCHAR ch) { return towupper(ch); });
}
