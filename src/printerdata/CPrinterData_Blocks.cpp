#include "printerdata/CPrinterData.h"

PD_HEADER* CPrinterData::GetPrivateBlockFromDevMode(DEVMODEW*, WORD, WORD) { return {}; }
PD_HEADER* CPrinterData::GetPrivateBlock(WORD, WORD) { return {}; }
BOOL CPrinterData::PutPrivateBlock(const PD_HEADER*, DEVMODEW*) { return {}; }
BOOL CPrinterData::AppendPrivateBlock(const PD_HEADER*) { return {}; }
BOOL CPrinterData::RemovePrivateBlock(WORD, WORD) { return {}; }
PD_HEADER* CPrinterData::FindPrivateBlockA(DEVMODEA*, WORD, WORD) { return {}; }
PD_HEADER* CPrinterData::FindPrivateBlockW(DEVMODEW*, WORD, WORD) { return {}; }
PD_MAIN* CPrinterData::GetMainPrivateDataFromDevMode(DEVMODEW*) { return {}; }
PD_MAIN* CPrinterData::GetMainPrivateData() { return {}; }
PD_HEADER* CPrinterData::FindPrivateSubBlock(DEVMODEW*, WORD, WORD) { return {}; }
PD_HEADER* CPrinterData::FindPrivateBlock(DEVMODEW*, WORD) { return {}; }
DWORD CPrinterData::GetPrivateBlocksSize(DEVMODEW*) { return {}; }
void CPrinterData::SetTabInsertBlock(const void*, DWORD) {}
void CPrinterData::CopyPrivateBlock(DEVMODEW*, DEVMODEW*, WORD) {}
BOOL CPrinterData::RemovePrivateBlockFromDevMode(DEVMODEW*, WORD, WORD) { return {}; }
PD_MAIN* CPrinterData::GetMainPrivateDataFromDevModeA(DEVMODEA*) { return {}; }
DWORD CPrinterData::GetPrivateBlockDefaultSize(WORD) { return {}; }
void CPrinterData::CopyPrivateBlockData(DEVMODEW*, DEVMODEW*, WORD) {}
BOOL CPrinterData::MoveMainPrivateBlockFirst(DEVMODEW*) { return {}; }
