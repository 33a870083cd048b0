// Users who may not change the printer's data have logins and an account code of their own in place of its fixed ones.
#pragma once
#include "common/StoredValue.h"
#include "printerdata/CPrinterData.h"

inline constexpr char OWN_LOGIN_ID[] = "QzUserLoginIDClient", OWN_PASSWORD[] = "QzUserLoginPassClient", OWN_CODE[] = "QzJobAccountClient";
// For the print-management server; in a key of their own.
inline constexpr WCHAR OWN_SERVER_USER[] = u"QzQvpmIDClient", OWN_SERVER_PASSWORD[] = u"QzQvpmPassClient";

bool LayOwnLoginOver(CPrinterData& printer);   // over the setup in use. False: there may be one that can't be read

// Into memory as wide as the field. False: there is none, and the memory stays as it is.
bool CopyStoredText(StoredValue value, char* szText, SIZE_T cbField);
bool CopyStoredPassword(StoredValue value, char* szText, SIZE_T cbField);
