// Reading a compiled model description.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include "api/ModelRecords.h"

// The usable records of a block, in their order:
//     for (MD_RECORD* pRecord : ModelBlock(bytes)) ...
// The walk ends at the first record without signature or with a size that can't be. A record too small for what its kind
// and its own count say is passed over, so a record from here may be cast to the struct of its kind. One exception: an
// MD_PAPERSOURCE of an older file is shorter: see DecodePaperSource.
class ModelBlock {
public:
    class Iterator {
    public:
        Iterator(BYTE* pRecord, BYTE* pEnd) : m_pRecord(pRecord), m_pEnd(pEnd) { SkipUnusable(); }
        MD_RECORD* operator*() const { return reinterpret_cast<MD_RECORD*>(m_pRecord); }
        Iterator& operator++();
        bool operator==(const Iterator& other) const { return m_pRecord == other.m_pRecord; }

    private:
        void SkipUnusable();

        BYTE *m_pRecord, *m_pEnd;
    };

    ModelBlock() = default;
    explicit ModelBlock(std::span<BYTE> block) : m_block(block) {}

    Iterator begin() const { return {m_block.data(), GetEnd()}; }
    Iterator end() const { return {GetEnd(), GetEnd()}; }

    ModelBlock From(MD_RECORD* pRecord) const;                             // the rest of the block from a record that a walk gave
    bool IsWhole() const;                                                  // signed records up to the last byte; an empty block is whole
    void GetKindStarts(MD_RECORD** apKindStart /*MD_KIND_COUNT*/) const;   // the last record with index 0 of each kind, or null
    MD_RECORD* Find(WORD wKind, WORD wIndex) const;                        // the first such record, or null

private:
    BYTE* GetEnd() const { return m_block.data() + m_block.size(); }

    std::span<BYTE> m_block;
};

// ---- what stands behind the fixed part of a record, never more than the record holds --------------------------------
std::span<const MD_WORD> GetPDLList(const MD_BASE* pBase);
std::span<const MD_WORD> GetSizes(const MD_MEMORY* pMemory);   // also of the RAM-disk record
std::span<const MD_WORD> GetOrder(const MD_COMMANDORDER* pOrder);
std::span<const MD_TEXTENTRY> GetTexts(const MD_STRINGTABLE* pTable);
std::span<const MD_TEXTENTRY> GetTexts(const MD_DRIVERFONT* pFonts);
std::span<const MD_COMMANDENTRY> GetCommands(const MD_PDLCOMMAND* pCommands);
std::span<const BYTE> GetTableData(const MD_BINARYTABLE* pTable);

// The text at an offset from the record's start. Empty when the offset lies outside or the text has no end in the record.
std::string_view GetRecordTextA(const MD_RECORD* pRecord, DWORD dwOffset);
std::u16string GetRecordTextW(const MD_RECORD* pRecord, DWORD dwOffset);
