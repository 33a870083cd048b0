#include "sheet/ShowUI.h"
#include "common/DebugLog.h"

LONG ShowUI(PROPSHEETUI_INFO*, DOCUMENTPROPERTYHEADER*, DEVICEPROPERTYHEADER*, LPARAM) {
    DebugLogPrint("ZqNtUI.dll: ShowUI(): not available\n");
    return 0;
}
