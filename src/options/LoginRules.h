// What can be a login, a password or an account code, whichever option brings it.
#pragma once
#include <string_view>
#include "common/Secrets.h"
#include "common/TextConvert.h"
#include "common/TypedText.h"
#include "lists/LoginIDFormat.h"

inline constexpr SIZE_T LONGEST_LOGIN_ID = 321, LONGEST_PASSWORD = 1024;

inline SecretString WidenSecret(const char* szUtf8) {
    SecretText<WCHAR, LONGEST_PASSWORD + 1> wide;
    ConvertText(wide, wide.GetCapacity(), szUtf8, CP_UTF8);
    return std::u16string(static_cast<const WCHAR*>(wide));
}

// Anything but UTF-8 would be changed when it is stored, and might become somebody else's.
inline bool isValid_UserLoginList_UserID(const MD_BASE& model, const char* szID) {
    return CheckUserIDFormatA(szID, model.UserLoginDomains, model.ExtUserLogin) == LOGIN_ID_GOOD && IsUtf8(szID);
}
inline bool isValid_UserLoginList_Password(const MD_BASE& model, const char* szPassword) {
    constexpr SIZE_T USUAL = 16;
    const SIZE_T cchMost = model.ExtUserLogin == 1 ? LONGEST_PASSWORD : USUAL;
    return strnlen(szPassword, cchMost + 1) <= cchMost && IsUtf8(szPassword);
}
inline bool IsAccountCode(std::string_view code) {   // there may be none
    return code.size() <= 8 && IsDigitsOnly(WidenByValue(code));
}
