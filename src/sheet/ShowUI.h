// The property sheets: printing preferences and printer properties.
#pragma once
#include "platform/driver.h"

// Every call of the common user interface about one sheet. Exactly one of the headers is given, and tells which sheet it is.
LONG ShowUI(PROPSHEETUI_INFO* pInfo, DOCUMENTPROPERTYHEADER* pDocument, DEVICEPROPERTYHEADER* pDevice, LPARAM lParam);
