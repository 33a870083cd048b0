/*
 * Walks a block of records that follow one another by their own sizes, and reads what lies behind
 * a record's fixed part. IsRecordValid decides whether the walk can go on, IsRecordUsable whether
 * a record is handed out, by the shape that GetRecordShape gives for its kind;
 * Iterator::SkipUnusable joins the two. The getters at the end measure against the record's size
 * once more and accept null. Except for GetRecordTextW they return views, which live no longer
 * than the block.
 */
#include "modeldata/ModelBlock.h"

#include <algorithm>
#include <cstring>

namespace {
// What a kind needs at least: its fixed part, and behind it as many entries as the record's own count says.
struct RecordShape {
    DWORD cbFixed = sizeof(MD_RECORD);
    // A kind without a count keeps cbCount at 0; then no byte is read as a count and the fixed
    // part alone is required.
    SIZE_T cbCount = 0, offCount = 0;
    DWORD cbEntry = 0;
};

// Older files hold a narrower set of paper sizes.
constexpr DWORD OLD_PAPERSOURCE_SIZE = sizeof(MD_PAPERSOURCE) - sizeof(DWORD);

// A kind that isn't listed needs no more than the header, so its records are handed out, not
// dropped. A new kind with a struct of its own needs a case here before its records may be cast.
RecordShape GetRecordShape(WORD wKind) {
    switch (wKind) {
        case MD_KIND_BASE:
            return {sizeof(MD_BASE), sizeof(WORD), offsetof(MD_BASE, PDLCount), sizeof(WORD)};
        case MD_KIND_DEVICEOPTION:
            return {sizeof(MD_DEVICEOPTION)};
        case MD_KIND_PAPERSIZE:
            return {sizeof(MD_PAPERSIZE)};
        case MD_KIND_MEDIATYPE:
            return {sizeof(MD_MEDIATYPE)};
        case MD_KIND_PAPERSOURCE:
            return {OLD_PAPERSOURCE_SIZE};
        case MD_KIND_OUTPUTBIN:
            return {sizeof(MD_OUTPUTBIN)};
        case MD_KIND_RESOLUTION:
            return {sizeof(MD_RESOLUTION)};
        case MD_KIND_ENTRYCODE:
            return {sizeof(MD_ENTRYCODE)};
        case MD_KIND_STRINGTABLE:
            return {sizeof(MD_STRINGTABLE), sizeof(WORD), offsetof(MD_STRINGTABLE, EntryCount), sizeof(MD_TEXTENTRY)};
        case MD_KIND_DRIVERFONT:
            return {sizeof(MD_DRIVERFONT), sizeof(WORD), offsetof(MD_DRIVERFONT, EntryCount), sizeof(MD_TEXTENTRY)};
        case MD_KIND_BINARYTABLE:
            return {sizeof(MD_BINARYTABLE), sizeof(DWORD), offsetof(MD_BINARYTABLE, DataSize), sizeof(BYTE)};
        case MD_KIND_PDLCOMMAND:
            return {sizeof(MD_PDLCOMMAND), sizeof(WORD), offsetof(MD_PDLCOMMAND, CommandCount), sizeof(MD_COMMANDENTRY)};
        case MD_KIND_COMMANDORDER:
            return {sizeof(MD_COMMANDORDER), sizeof(WORD), offsetof(MD_COMMANDORDER, EntryCount), sizeof(WORD)};
        case MD_KIND_MEMORY:
        case MD_KIND_RAMDISK:
            return {sizeof(MD_MEMORY), sizeof(WORD), offsetof(MD_MEMORY, SizeCount), sizeof(WORD)};
        case MD_KIND_FINISHING:
            return {sizeof(MD_FINISHING)};
        case MD_KIND_MAILBOX:
            return {sizeof(MD_MAILBOX)};
        case MD_KIND_OPTIONTABLE:
            return {sizeof(MD_OPTIONTABLE)};
        case MD_KIND_PDLRESOLUTION:
            return {sizeof(MD_PDLRESOLUTION)};
        case MD_KIND_HELPFILE:
            return {sizeof(MD_HELPFILE)};
        case MD_KIND_PAPERAREA:
            return {sizeof(MD_PAPERAREA)};
        default:
            return {};
    }
}

// Call it after IsRecordValid, for it reads the header. The fixed size is tested before the count
// is read, since the count lies in that part.
bool IsRecordUsable(const BYTE* pRecord) {
    const MD_RECORD* pHeader = reinterpret_cast<const MD_RECORD*>(pRecord);
    const RecordShape shape = GetRecordShape(pHeader->Kind);
    if (pHeader->Size < shape.cbFixed) return false;
    DWORD dwCount = 0;
    // A WORD count fills the low half of the zeroed dwCount, which relies on little-endian order.
    std::memcpy(&dwCount, pRecord + shape.offCount, shape.cbCount);
    // Reckoned in 64 bits, so that a DataSize of 0xFFFFFFFF can't wrap round to a small size and
    // pass.
    return pHeader->Size >= shape.cbFixed + ULONGLONG{dwCount} * shape.cbEntry;
}

// The lower limit on the size also keeps the walk moving: a size of 0 would hold it at the same
// record for ever.
bool IsRecordValid(const BYTE* pRecord, SIZE_T cbLeft) {
    if (cbLeft < sizeof(MD_RECORD)) return false;
    const MD_RECORD* pHeader = reinterpret_cast<const MD_RECORD*>(pRecord);
    return pHeader->Signature == MD_SIGNATURE && pHeader->Size >= sizeof(MD_RECORD) && pHeader->Size <= cbLeft;
}

template<class Entry, class Record>
std::span<const Entry> GetEntries(const Record* pRecord, DWORD dwCount) {
    // Without this test the subtraction below would wrap for a short record. The count is then cut
    // to what fits: with 2-byte entries, a count of 5 and 7 bytes behind the struct give 3.
    if (!pRecord || pRecord->Header.Size < sizeof(Record)) return {};
    const SIZE_T cMost = (pRecord->Header.Size - sizeof(Record)) / sizeof(Entry);
    return {reinterpret_cast<const Entry*>(pRecord + 1), std::min<SIZE_T>(dwCount, cMost)};
}
}

// ---- the walk -------------------------------------------------------------------------------------------------------
ModelBlock::Iterator& ModelBlock::Iterator::operator++() {
    m_pRecord += (**this)->Size;
    SkipUnusable();
    return *this;
}

void ModelBlock::Iterator::SkipUnusable() {
    while (IsRecordValid(m_pRecord, m_pEnd - m_pRecord)) {
        if (IsRecordUsable(m_pRecord)) return;
        m_pRecord += (**this)->Size;
    }
    // Bytes left over behind the last valid record are skipped too, so that the iterator equals
    // end() and a loop stops.
    m_pRecord = m_pEnd;
}

ModelBlock ModelBlock::From(MD_RECORD* pRecord) const {
    return pRecord ? ModelBlock({reinterpret_cast<BYTE*>(pRecord), GetEnd()}) : ModelBlock();
}

// Asks for validity alone: a record that the walk passes over as too small for its kind doesn't
// break the block.
bool ModelBlock::IsWhole() const {
    const BYTE* pRecord = m_block.data();
    while (IsRecordValid(pRecord, GetEnd() - pRecord)) pRecord += reinterpret_cast<const MD_RECORD*>(pRecord)->Size;
    return pRecord == GetEnd();
}

void ModelBlock::GetKindStarts(MD_RECORD** apKindStart) const {
    std::fill_n(apKindStart, MD_KIND_COUNT, nullptr);
    for (MD_RECORD* pRecord : *this)
        if (pRecord->Index == 0 && pRecord->Kind < MD_KIND_COUNT) apKindStart[pRecord->Kind] = pRecord;
}

MD_RECORD* ModelBlock::Find(WORD wKind, WORD wIndex) const {
    for (MD_RECORD* pRecord : *this)
        if (pRecord->Kind == wKind && pRecord->Index == wIndex) return pRecord;
    return nullptr;
}

// ---- behind the fixed part ------------------------------------------------------------------------------------------
std::span<const MD_WORD> GetPDLList(const MD_BASE* pBase) { return GetEntries<MD_WORD>(pBase, pBase ? pBase->PDLCount : 0); }
// The null test is needed here as well, because the count is read before GetEntries sees the
// pointer.
std::span<const MD_WORD> GetSizes(const MD_MEMORY* pMemory) { return GetEntries<MD_WORD>(pMemory, pMemory ? pMemory->SizeCount : 0); }
std::span<const MD_WORD> GetOrder(const MD_COMMANDORDER* pOrder) { return GetEntries<MD_WORD>(pOrder, pOrder ? pOrder->EntryCount : 0); }
std::span<const MD_TEXTENTRY> GetTexts(const MD_STRINGTABLE* pTable) {
    return GetEntries<MD_TEXTENTRY>(pTable, pTable ? pTable->EntryCount : 0);
}
std::span<const MD_TEXTENTRY> GetTexts(const MD_DRIVERFONT* pFonts) {
    return GetEntries<MD_TEXTENTRY>(pFonts, pFonts ? pFonts->EntryCount : 0);
}
std::span<const MD_COMMANDENTRY> GetCommands(const MD_PDLCOMMAND* pCommands) {
    return GetEntries<MD_COMMANDENTRY>(pCommands, pCommands ? pCommands->CommandCount : 0);
}
std::span<const BYTE> GetTableData(const MD_BINARYTABLE* pTable) { return GetEntries<BYTE>(pTable, pTable ? pTable->DataSize : 0); }

// With a size of 40 and an offset of 36, the terminating zero has to be among the last 4 bytes.
std::string_view GetRecordTextA(const MD_RECORD* pRecord, DWORD dwOffset) {
    if (!pRecord || dwOffset >= pRecord->Size) return {};
    const std::string_view rest(reinterpret_cast<const char*>(pRecord) + dwOffset, pRecord->Size - dwOffset);
    const SIZE_T cch = rest.find('\0');
    return cch == rest.npos ? std::string_view() : rest.substr(0, cch);
}

std::u16string GetRecordTextW(const MD_RECORD* pRecord, DWORD dwOffset) {
    if (!pRecord || dwOffset >= pRecord->Size) return {};
    // An odd byte at the end is left out: 7 bytes give 3 characters.
    std::u16string text((pRecord->Size - dwOffset) / sizeof(WCHAR), u'\0');   // copied: the place need not be even
    std::memcpy(text.data(), reinterpret_cast<const BYTE*>(pRecord) + dwOffset, text.size() * sizeof(WCHAR));
    const SIZE_T cch = text.find(u'\0');
    text.resize(cch == text.npos ? 0 : cch);
    return text;
}
