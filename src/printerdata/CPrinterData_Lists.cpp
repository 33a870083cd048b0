#include "printerdata/CPrinterData.h"

BOOL CPrinterData::LoadJobAccountingIDListFromReg(CCursorList<JobAccountingIDNode>*) { return {}; }
BOOL CPrinterData::SaveJobAccountingIDListToReg(CCursorList<JobAccountingIDNode>*) { return {}; }
BOOL CPrinterData::LoadUserLoginListFromReg(CCursorList<UserLoginNode>*) { return {}; }
BOOL CPrinterData::SaveUserLoginListToReg(CCursorList<UserLoginNode>*) { return {}; }
BOOL CPrinterData::LoadPrivatePrintListFromReg(CCursorList<PrivatePrintNode>*) { return {}; }
BOOL CPrinterData::SavePrivatePrintListToReg(CCursorList<PrivatePrintNode>*) { return {}; }
BOOL CPrinterData::LoadJobEmailListFromReg(CCursorList<JobEmailNode>*) { return {}; }
BOOL CPrinterData::SaveJobEmailListToReg(CCursorList<JobEmailNode>*) { return {}; }
BOOL CPrinterData::LoadJobStorageListFromReg(CCursorList<JobStorageNode>*) { return {}; }
BOOL CPrinterData::SaveJobStorageListToReg(CCursorList<JobStorageNode>*) { return {}; }
BOOL CPrinterData::LoadUserBoxListFromReg(CCursorList<UserBoxNode>*) { return {}; }
BOOL CPrinterData::SaveUserBoxListToReg(CCursorList<UserBoxNode>*) { return {}; }
