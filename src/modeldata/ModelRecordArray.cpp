#include "modeldata/ModelRecordArray.h"

#include <cstring>

static MD_RECORD* AsRecord(const std::unique_ptr<BYTE[]>& bytes) { return reinterpret_cast<MD_RECORD*>(bytes.get()); }

MD_RECORD* ModelRecordArray::AddBytes(WORD wKind, WORD wIndex, DWORD cbRecord) {
    MD_RECORD* pRecord = AsRecord(m_records.emplace_back(std::make_unique<BYTE[]>(cbRecord)));
    *pRecord = {.Kind = wKind, .Index = wIndex, .Size = cbRecord, .Signature = MD_SIGNATURE};
    return pRecord;
}

MD_BASE* ModelRecordArray::GetBase() const {
    for (const auto& record : m_records)
        if (AsRecord(record)->Kind == MD_KIND_BASE) return reinterpret_cast<MD_BASE*>(record.get());
    return nullptr;
}

SIZE_T ModelRecordArray::GetSize() const {
    SIZE_T cbBlock = 0;
    for (const auto& record : m_records) cbBlock += AsRecord(record)->Size;
    return cbBlock;
}

void ModelRecordArray::Join(BYTE* pBlock) const {
    for (const auto& record : m_records) {
        std::memcpy(pBlock, record.get(), AsRecord(record)->Size);
        pBlock += AsRecord(record)->Size;
    }
}
