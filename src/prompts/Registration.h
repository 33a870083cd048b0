// Whether a user whom the printer's lists don't know may be added to them by a prompt.
#pragma once
#include "printerdata/CPrinterData.h"

// False: the user may not change the printer, and was told so. dwAccess is what the list needs of him.
bool MayRegister(CPrinterData& printerData, WORD wCaption, WORD wText, DWORD dwAccess = PRINTER_ALL_ACCESS);
void TellUser(CPrinterData& printerData, WORD wCaption, WORD wText);
WORD GetUnknownUserText(const MD_BASE* pModel);   // for the user of a list of logins or boxes
