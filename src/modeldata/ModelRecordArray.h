// The records of a block while it is made. Each stays at its address until the array is cleared, so that a later step can
// still complete an earlier record.
#pragma once
#include <memory>
#include <vector>
#include "api/ModelRecords.h"

constexpr SIZE_T RoundUpToMultiple(SIZE_T value, SIZE_T step) { return (value + step - 1) / step * step; }

class ModelRecordArray {
public:
    static constexpr SIZE_T MOST_BYTES = 16 * 1024 * 1024;   // far above any real model: more is a broken or hostile file

    // A zero-filled record with its header written; cbBehind: room for what follows the fixed part.
    // Throws std::length_error when the block would grow beyond MOST_BYTES.
    template<class Record>
    Record* Add(WORD wKind, WORD wIndex, SIZE_T cbBehind = 0) {
        return reinterpret_cast<Record*>(AddBytes(wKind, wIndex, sizeof(Record) + cbBehind));
    }
    void Clear();
    MD_BASE* GetBase() const;   // the model header, or null
    SIZE_T GetSize() const { return m_cbBlock; }
    void Join(BYTE* pBlock) const;

private:
    MD_RECORD* AddBytes(WORD wKind, WORD wIndex, SIZE_T cbRecord);

    std::vector<std::unique_ptr<BYTE[]>> m_records;
    SIZE_T m_cbBlock = 0;
};
