// Turns one model of the binary database into a block of model records.
#pragma once
#include "modeldata/ModelRecordArray.h"
#include "modeldata/UdmDatabase.h"

struct UdmModelBlock {
    ModelRecordArray Records;
    int nLanguageLevel = 0;   // of the printer language VPDL, 2 or 3; 0: not told
};

// For the model that the index has chosen. False when it lacks something that every model must have.
bool BuildModelBlock(const UdmRecordFile& records, const UdmModelIndex& models, UdmModelBlock* pBlock);
