#include "modeldata/ModelRecordArray.h"

#include <cstring>
#include <stdexcept>

static MD_RECORD* AsRecord(const std::unique_ptr<BYTE[]>& bytes) { return reinterpret_cast<MD_RECORD*>(bytes.get()); }

MD_RECORD* ModelRecordArray::AddBytes(WORD wKind, WORD wIndex, SIZE_T cbRecord) {
    if (cbRecord > MOST_BYTES - m_cbBlock) throw std::length_error("the model data would take more than 16 MB");
    MD_RECORD* pRecord = AsRecord(m_records.emplace_back(std::make_unique<BYTE[]>(cbRecord)));
    *pRecord = {.Kind = wKind, .Index = wIndex, .Size = static_cast<DWORD>(cbRecord), .Signature = MD_SIGNATURE};
    m_cbBlock += cbRecord;
    return pRecord;
}

void ModelRecordArray::Clear() {
    m_records.clear();
    m_cbBlock = 0;
}

MD_BASE* ModelRecordArray::GetBase() const {
    for (const auto& record : m_records)
        if (AsRecord(record)->Kind == MD_KIND_BASE) return reinterpret_cast<MD_BASE*>(record.get());
    return nullptr;
}

void ModelRecordArray::Join(BYTE* pBlock) const {
    for (const auto& record : m_records) {
        std::memcpy(pBlock, record.get(), AsRecord(record)->Size);
        pBlock += AsRecord(record)->Size;
    }
}
