// The property sheets: printing preferences and printer properties.
#pragma once
#include "platform/driver.h"

// One of the headers is given. 0: no sheet can be shown, as long as there are no pages to put on one.
LONG ShowUI(PROPSHEETUI_INFO* pInfo, DOCUMENTPROPERTYHEADER* pDocument, DEVICEPROPERTYHEADER* pDevice, LPARAM lParam);
