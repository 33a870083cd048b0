#include "modeldata/UdmDatabase.h"
#include <bit>
#include <cstring>
#include "common/Files.h"

namespace {
using Bytes = std::span<const BYTE>;

Bytes SubSpan(Bytes bytes, ULONGLONG ullStart) { return ullStart <= bytes.size() ? bytes.subspan(ullStart) : Bytes(); }

template<class T>
const T* ReadAt(Bytes bytes, ULONGLONG ullStart) {
    const Bytes rest = SubSpan(bytes, ullStart);
    return rest.size() >= sizeof(T) ? reinterpret_cast<const T*>(rest.data()) : nullptr;
}

// The size of a record: a fixed part, and as many units as a count in the record says.
struct RecordShape {
    DWORD dwSection, cbFixed;
    SIZE_T offCount = 0, cbCount = 0;
    DWORD cbUnit = 0;
    bool bAligned = false;   // records of the section start at multiples of 4
};

template<class Record>
constexpr DWORD BODY = sizeof(Record) - sizeof(MD_RECORD);

constexpr RecordShape SHAPES[] = {
    {MD_KIND_BASE, sizeof(UDM_BASE), offsetof(UDM_BASE, PDLCount), sizeof(WORD), sizeof(WORD)},
    {MD_KIND_DEVICEOPTION, sizeof(UDM_DEVICEOPTION)},
    {MD_KIND_PAPERSIZE, sizeof(UDM_PAPERSIZE), offsetof(UDM_PAPERSIZE, AreaCount), sizeof(WORD), sizeof(UDM_AREANUMBER), true},
    {MD_KIND_MEDIATYPE, offsetof(MD_MEDIATYPE, FoldZ) - sizeof(MD_RECORD)},
    {MD_KIND_PAPERSOURCE, sizeof(UDM_PAPERSOURCE)},
    {MD_KIND_OUTPUTBIN, BODY<MD_OUTPUTBIN>},
    {MD_KIND_RESOLUTION, BODY<MD_RESOLUTION>},
    {MD_KIND_ENTRYCODE, BODY<MD_ENTRYCODE>},
    {MD_KIND_STRINGTABLE, 0, offsetof(UDM_STRINGTABLE, Size), sizeof(DWORD), 1},
    {MD_KIND_DRIVERFONT, 0, offsetof(UDM_DRIVERFONT, Size), sizeof(DWORD), 1},
    {MD_KIND_BINARYTABLE, sizeof(UDM_BINARYTABLE), offsetof(UDM_BINARYTABLE, DataSize), sizeof(DWORD), 1, true},
    {MD_KIND_PDLCOMMAND, 0, offsetof(UDM_PDLCOMMAND, Size), sizeof(DWORD), 1},
    {MD_KIND_COMMANDORDER, sizeof(UDM_COMMANDORDER), offsetof(UDM_COMMANDORDER, EntryCount), sizeof(WORD), sizeof(WORD), true},
    {MD_KIND_MEMORY, sizeof(WORD), 0, sizeof(WORD), sizeof(WORD), true},
    {MD_KIND_FINISHING, sizeof(UDM_FINISHING)},
    {MD_KIND_MAILBOX, BODY<MD_MAILBOX>},
    {MD_KIND_OPTIONTABLE, BODY<MD_OPTIONTABLE>},
    {MD_KIND_PDLRESOLUTION, BODY<MD_PDLRESOLUTION>},
    {MD_KIND_HELPFILE, BODY<MD_HELPFILE>},
    {MD_KIND_RAMDISK, sizeof(WORD), 0, sizeof(WORD), sizeof(WORD), true},
    {UDM_INPUT_CODES, sizeof(UDM_CODE)},
    {UDM_OUTPUT_CODES, sizeof(UDM_CODE)},
};

// 0 when the record does not lie inside the bytes.
SIZE_T GetRecordSize(const RecordShape& shape, Bytes bytes) {
    DWORD dwCount = 0;
    if (bytes.empty() || bytes.size() < shape.offCount + shape.cbCount) return 0;
    std::memcpy(&dwCount, bytes.data() + shape.offCount, shape.cbCount);
    const ULONGLONG cbRecord = shape.cbFixed + ULONGLONG{dwCount} * shape.cbUnit;
    return cbRecord <= bytes.size() ? cbRecord : 0;
}

template<class Head>
const Head* GetSignedHead(Bytes file) {
    const Head* pHead = ReadAt<Head>(file, 0);
    return pHead && std::memcmp(pHead->Signature, UDM_SIGNATURE, sizeof UDM_SIGNATURE) == 0 ? pHead : nullptr;
}
}

// ---- record file --------------------------------------------------------------------------------------------------------
bool UdmRecordFile::OpenDatabase(const WCHAR* szPath) {
    m_sections.clear();
    if (!ReadFileBytes(szPath, &m_file)) return false;
    const UDM_FILE* pHead = GetSignedHead<UDM_FILE>(m_file);
    if (!pHead) return false;
    for (int n = 0; n < std::popcount(DWORD{pHead->SectionMask}); ++n) {
        const UDM_SECTION* pSection = ReadAt<UDM_SECTION>(m_file, sizeof(UDM_FILE) + n * sizeof(UDM_SECTION));
        if (!pSection) break;
        CollectRecords(&m_sections.emplace_back(Section{*pSection, {}}));
    }
    return true;
}

void UdmRecordFile::CollectRecords(Section* pSection) const {
    const UDM_SECTION& head = pSection->Head;
    for (const RecordShape& shape : SHAPES) {
        if (shape.dwSection != head.ID || !head.DataOffset) continue;
        ULONGLONG ullStart = head.DataOffset;
        while (pSection->records.size() < head.RecordCount) {
            const Bytes rest = SubSpan(m_file, ullStart);
            const SIZE_T cbRecord = GetRecordSize(shape, rest);
            if (!cbRecord) return;
            pSection->records.push_back(rest.first(cbRecord));
            ullStart += cbRecord;
            if (shape.bAligned) ullStart += (head.DataOffset - ullStart) % 4;
        }
    }
}

const UdmRecordFile::Section* UdmRecordFile::FindSection(DWORD dwSection) const {
    for (const Section& section : m_sections)
        if (section.Head.ID == dwSection) return &section;
    return nullptr;
}

std::span<const BYTE> UdmRecordFile::ReadRecord(DWORD dwSection, WORD wRecord) const {
    const Section* pSection = FindSection(dwSection);
    return pSection && wRecord < pSection->records.size() ? pSection->records[wRecord] : Bytes();
}

const UDM_PAPERAREA* UdmRecordFile::ReadPaperGeometry(DWORD dwNumber) const {
    const Section* pPapers = FindSection(MD_KIND_PAPERSIZE);
    if (!pPapers || !pPapers->Head.DataOffset) return nullptr;
    const ULONGLONG ullStart = pPapers->Head.AreasStart + ULONGLONG{dwNumber} * sizeof(UDM_PAPERAREA);
    if (ullStart + sizeof(UDM_PAPERAREA) > pPapers->Head.AreasEnd) return nullptr;
    return ReadAt<UDM_PAPERAREA>(m_file, pPapers->Head.DataOffset + ullStart);
}

// ---- model index file -----------------------------------------------------------------------------------------------------
bool UdmModelIndex::OpenModelIndex(const WCHAR* szPath) {
    m_lists = {};
    if (!ReadFileBytes(szPath, &m_file)) return false;
    const UDM_INDEX* pHead = GetSignedHead<UDM_INDEX>(m_file);
    return pHead && pHead->ModelCount;
}

bool UdmModelIndex::ReadModelEntry(const char* szModel) {
    m_lists = {};
    Bytes rest = SubSpan(m_file, sizeof(UDM_INDEX));
    const UDM_INDEX* pHead = GetSignedHead<UDM_INDEX>(m_file);
    for (DWORD dwLeft = pHead ? pHead->ModelCount : 0; dwLeft; --dwLeft) {
        const UDM_MODEL* pModel = ReadAt<UDM_MODEL>(rest, 0);
        if (!pModel || pModel->Size < sizeof *pModel || pModel->Size > rest.size()) return false;
        if (std::strncmp(pModel->Name, szModel, sizeof pModel->Name - 1) == 0) {
            m_lists = rest.subspan(sizeof *pModel, pModel->Size - sizeof *pModel);
            return true;
        }
        rest = rest.subspan(pModel->Size);
    }
    return false;
}

std::span<const UDM_RECORDNUMBER> UdmModelIndex::FindModelList(DWORD dwSection) const {
    for (Bytes rest = m_lists; const UDM_LIST* pList = ReadAt<UDM_LIST>(rest, 0);) {
        const Bytes numbers = SubSpan(rest, sizeof *pList);
        const SIZE_T cbNumbers = pList->RecordCount * sizeof(UDM_RECORDNUMBER);
        if (cbNumbers > numbers.size()) break;
        if (pList->SectionID == dwSection) return {reinterpret_cast<const UDM_RECORDNUMBER*>(numbers.data()), pList->RecordCount};
        rest = numbers.subspan(cbNumbers);
    }
    return {};
}
