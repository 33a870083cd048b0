// Whether a text can be a login on a printer that takes them from several domains: a name, or a name with "@" and its domain.
#pragma once
#include "platform/types.h"

// 1: it can. -1: empty or too long. -2: what stands before the "@" is too long. -3: not well formed.
// The longest login and the kind of logins are the model's; a longest one of 0 takes everything but an empty text.
LONG CheckUserIDFormatA(const char* szLoginID, WORD wMaxLength, WORD wIDKind);
// Also wants a dot behind the "@". wMaxLocalPart 0: the usual length.
LONG CheckUserIDFormatW(const WCHAR* szLoginID, WORD wMaxLength, WORD wIDKind, WORD wMaxLocalPart);
