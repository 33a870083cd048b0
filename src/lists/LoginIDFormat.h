// Whether a text can be a login on a printer that takes them from several domains: a name, or a name with "@" and its domain.
#pragma once
#include <string_view>
#include "platform/types.h"

enum LoginIDCheck {
    LOGIN_ID_GOOD = 1,
    LOGIN_ID_BAD_LENGTH = -1,        // empty or too long
    LOGIN_ID_LONG_LOCAL_PART = -2,   // what stands before the "@"
    LOGIN_ID_MALFORMED = -3
};

// A longest one of 0 takes everything but an empty text; so below.
LoginIDCheck CheckUserName(std::u16string_view name, SIZE_T cchMost, SIZE_T cchMostLocal);

// The longest login and the kind of logins are the model's.
LoginIDCheck CheckUserIDFormatA(const char* szLoginID, WORD wMaxLength, WORD wIDKind);
// Also wants a dot behind the "@". wMaxLocalPart 0: the usual length.
LoginIDCheck CheckUserIDFormatW(const WCHAR* szLoginID, WORD wMaxLength, WORD wIDKind, WORD wMaxLocalPart);
