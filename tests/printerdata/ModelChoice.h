// Makes a printer's loaded model another one, for what depends on family and number.
#pragma once
#include "printerdata/CPrinterData.h"

inline void SetModel(CPrinterData& printer, DWORD dwFamily, WORD wNumber) {
    MD_BASE* pModel = printer.GetModelHeader();
    pModel->Flags2.ThreeDDataType = dwFamily;
    pModel->Flags3.ExtGroupIDFlag = TRUE;
    pModel->ThreeDDataNumber = wNumber;
}
