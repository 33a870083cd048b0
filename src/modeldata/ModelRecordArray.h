// The records of a block while it is made. Each stays at its address until the array is cleared, so that a later step can
// still complete an earlier record.
#pragma once
#include <memory>
#include <vector>
#include "modeldata/ModelRecords.h"

class ModelRecordArray {
public:
    // A zero-filled record with its header written; cbBehind: room for what follows the fixed part.
    template<class Record>
    Record* Add(WORD wKind, WORD wIndex, DWORD cbBehind = 0) {
        return reinterpret_cast<Record*>(AddBytes(wKind, wIndex, sizeof(Record) + cbBehind));
    }
    void Clear() { m_records.clear(); }
    MD_BASE* GetBase() const;   // the model header, or null
    SIZE_T GetSize() const;     // of the whole block
    void Join(BYTE* pBlock) const;

private:
    MD_RECORD* AddBytes(WORD wKind, WORD wIndex, DWORD cbRecord);

    std::vector<std::unique_ptr<BYTE[]>> m_records;
};
