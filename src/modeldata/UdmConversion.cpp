#include "modeldata/UdmConversion.h"
#include <algorithm>
#include <cstring>
#include <stdexcept>
#include "common/DebugLog.h"
#include "modeldata/EntryCodes.h"

namespace {
using Bytes = std::span<const BYTE>;
using RecordNumbers = std::span<const UDM_RECORDNUMBER>;

// Where a run of fields begins that is copied in one piece.
#define FIELDS_FROM(pRecord, member) (reinterpret_cast<BYTE*>(pRecord) + offsetof(std::remove_pointer_t<decltype(pRecord)>, member))

// Answers whether a zero-terminated text begins at an offset of a record.
template<class Character>
class TextPlaces {
public:
    explicit TextPlaces(Bytes record) {
        Character ch;
        for (SIZE_T n = 0; n + sizeof ch <= record.size(); ++n) {
            std::memcpy(&ch, &record[n], sizeof ch);
            if (!ch) m_nEnds[n % sizeof ch] = n + 1;
        }
    }
    bool HasText(DWORD dwOffset) const { return dwOffset < m_nEnds[dwOffset % sizeof(Character)]; }

private:
    SIZE_T m_nEnds[sizeof(Character)] = {};   // behind the last terminator that texts at even, or odd, offsets can have
};

// A table's texts move together with its entries, which find them by their offsets.
bool MoveText(const TextPlaces<WCHAR>& texts, DWORD dwDistance, MD_TEXTENTRY* pEntry) {
    const bool bFound = texts.HasText(pEntry->Offset);
    pEntry->Offset += dwDistance;
    return bFound;
}

bool MoveText(const TextPlaces<char>& texts, DWORD dwDistance, MD_COMMANDENTRY* pEntry) {
    if (!(pEntry->Value & MD_COMMAND_IS_TEXT)) return true;
    const bool bFound = texts.HasText(pEntry->Value & ~MD_COMMAND_IS_TEXT);
    pEntry->Value += dwDistance;
    return bFound;
}

class Conversion {
public:
    Conversion(const UdmRecordFile& records, const UdmModelIndex& models, UdmModelBlock* pBlock)
        : m_records(records), m_models(models), m_block(*pBlock) {}
    void Run();

private:
    void ConvertHeader();
    void ConvertDeviceOptions();
    void ConvertEntryCodes();
    void ConvertPaperSizes();
    void ConvertPaperAreas();
    void ConvertPaperSources();
    void ConvertFinishing();
    void ConvertBinaryTables();
    void ConvertCommandOrders();

    template<class Handle>
    void ForEachRecord(DWORD dwSection, Handle handle) const;   // of the model's: its position and its bytes, none when unreadable
    template<class Record>
    Record* Add(WORD wKind, SIZE_T nIndex, SIZE_T cbBehind = 0) {
        return m_block.Records.Add<Record>(wKind, static_cast<WORD>(nIndex), cbBehind);
    }

    // Records that stand in the database as they do behind their header.
    template<class Record>
    void CopyRecords(
        WORD wKind, void (*pfnFinish)(Record*) = [](Record*) {});
    // Records that differ; an unreadable one counts as zeros, so that the others keep their positions.
    template<class Source, class Record, class Convert>
    void ConvertRecords(WORD wKind, Convert convert);
    // Records with entries and texts. Unreadable ones are left out.
    template<class Source, class Record, class Entry, class Character, class Convert>
    void ConvertTables(WORD wKind, SIZE_T cbAlign, Convert convert);

    std::vector<DWORD> GetCodes(DWORD dwSection) const;
    void ConvertSizes(WORD wKind);

    const UdmRecordFile& m_records;
    const UdmModelIndex& m_models;
    UdmModelBlock& m_block;
    std::vector<BYTE> m_optionChanges;   // by option
};

void Conversion::Run() {
    for (const DWORD dwSection : {MD_KIND_DEVICEOPTION, MD_KIND_PAPERSIZE, MD_KIND_MEDIATYPE, MD_KIND_PAPERSOURCE})
        if (!m_models.HasModelList(dwSection)) throw std::runtime_error("it has no list of section " + std::to_string(dwSection));
    ConvertHeader();
    ConvertDeviceOptions();
    ConvertEntryCodes();
    ConvertPaperSizes();
    if (m_block.Records.GetBase()->Flags3.New_PDLPrintArea) ConvertPaperAreas();
    CopyRecords<MD_OPTIONTABLE>(MD_KIND_OPTIONTABLE);
    CopyRecords<MD_MEDIATYPE>(MD_KIND_MEDIATYPE, [](MD_MEDIATYPE* pMedia) { pMedia->Reserved19 = 0; });
    ConvertPaperSources();
    CopyRecords<MD_OUTPUTBIN>(MD_KIND_OUTPUTBIN, [](MD_OUTPUTBIN* pBin) { pBin->Reserved21 = 0; });
    CopyRecords<MD_RESOLUTION>(MD_KIND_RESOLUTION, [](MD_RESOLUTION* pResolution) { pResolution->Reserved29 = 0; });
    CopyRecords<MD_PDLRESOLUTION>(MD_KIND_PDLRESOLUTION, [](MD_PDLRESOLUTION* pResolution) {
        pResolution->NumRes = std::min<WORD>(pResolution->NumRes, std::size(pResolution->RangeRes));
        for (SIZE_T n = pResolution->NumRes; n < std::size(pResolution->RangeRes); ++n) pResolution->RangeRes[n] = 0;
    });
    ConvertSizes(MD_KIND_MEMORY);
    ConvertSizes(MD_KIND_RAMDISK);
    ConvertFinishing();
    CopyRecords<MD_MAILBOX>(MD_KIND_MAILBOX);
    ConvertTables<UDM_STRINGTABLE, MD_STRINGTABLE, MD_TEXTENTRY, WCHAR>(MD_KIND_STRINGTABLE, 1, [](const auto& source, auto* pTable) {
        pTable->Value = source.Value;
        return pTable->EntryCount = source.EntryCount;
    });
    ConvertTables<UDM_DRIVERFONT, MD_DRIVERFONT, MD_TEXTENTRY, WCHAR>(
        MD_KIND_DRIVERFONT, 1, [](const auto& source, auto* pFonts) { return pFonts->EntryCount = source.EntryCount; });
    CopyRecords<MD_HELPFILE>(MD_KIND_HELPFILE);
    ConvertBinaryTables();
    ConvertTables<UDM_PDLCOMMAND, MD_PDLCOMMAND, MD_COMMANDENTRY, char>(MD_KIND_PDLCOMMAND, 4, [](const auto& source, auto* pCommands) {
        pCommands->PdlID = source.PdlID;
        pCommands->TypeID = source.TypeID;
        return pCommands->CommandCount = static_cast<WORD>(source.CommandCount);
    });
    ConvertCommandOrders();
}

// ---- the common patterns ------------------------------------------------------------------------------------------------
template<class Handle>
void Conversion::ForEachRecord(DWORD dwSection, Handle handle) const {
    SIZE_T nPosition = 0;
    for (const UDM_RECORDNUMBER& number : m_models.FindModelList(dwSection))
        handle(nPosition++, m_records.ReadRecord(dwSection, number.Number));
}

template<class Record>
void Conversion::CopyRecords(WORD wKind, void (*pfnFinish)(Record*)) {
    ForEachRecord(wKind, [&](SIZE_T nPosition, Bytes source) {
        auto* pRecord = Add<Record>(wKind, nPosition);
        std::ranges::copy(source, reinterpret_cast<BYTE*>(&pRecord->Header + 1));
        pfnFinish(pRecord);
    });
}

template<class Source, class Record, class Convert>
void Conversion::ConvertRecords(WORD wKind, Convert convert) {
    ForEachRecord(wKind, [&](SIZE_T nPosition, Bytes bytes) {
        Source source{};
        if (bytes.size() >= sizeof source) std::memcpy(&source, bytes.data(), sizeof source);
        convert(source, Add<Record>(wKind, nPosition));
    });
}

template<class Source, class Record, class Entry, class Character, class Convert>
void Conversion::ConvertTables(WORD wKind, SIZE_T cbAlign, Convert convert) {
    ForEachRecord(wKind, [&](SIZE_T nPosition, Bytes bytes) {
        if (bytes.size() < sizeof(Source)) return;
        Record head{};
        const SIZE_T cEntries = convert(*reinterpret_cast<const Source*>(bytes.data()), &head);
        std::vector<BYTE> rest(bytes.begin() + sizeof(Source), bytes.end());
        if (cEntries > rest.size() / sizeof(Entry)) return;

        const TextPlaces<Character> texts(bytes);
        Entry* pEntries = reinterpret_cast<Entry*>(rest.data());
        const auto move = [&](Entry& entry) { return MoveText(texts, sizeof(Record) - sizeof(Source), &entry); };
        if (!std::all_of(pEntries, pEntries + cEntries, move)) return;

        auto* pRecord = Add<Record>(wKind, nPosition, RoundUpToMultiple(sizeof(Record) + rest.size(), cbAlign) - sizeof(Record));
        head.Header = pRecord->Header;
        *pRecord = head;
        std::ranges::copy(rest, reinterpret_cast<BYTE*>(pRecord + 1));
    });
}

// ---- header -------------------------------------------------------------------------------------------------------------------
static void CopyFlags(const UDM_BASE& source, MD_BASE* pBase) {
    DWORD adwFlags[9] = {};
    for (const UDM_FLAGS& flags : UDM_FLAG_TABLE) {
        const DWORD dwMask = ~DWORD{0} >> (32 - flags.cBits);
        adwFlags[flags.nTarget] |= (source.Flags[flags.nSource] >> flags.nSourceBit & dwMask) << flags.nTargetBit;
    }
    std::memcpy(FIELDS_FROM(pBase, dwFlags1), adwFlags, sizeof adwFlags);
}

void Conversion::ConvertHeader() {
    const RecordNumbers headers = m_models.FindModelList(MD_KIND_BASE);
    const Bytes bytes = headers.empty() ? Bytes() : m_records.ReadRecord(MD_KIND_BASE, headers[0].Number);
    if (bytes.empty()) throw std::runtime_error("it has no header");
    const auto& source = *reinterpret_cast<const UDM_BASE*>(bytes.data());

    const Bytes pdls = bytes.subspan(sizeof source);
    MD_BASE* pBase = Add<MD_BASE>(MD_KIND_BASE, 0, pdls.size());
    std::ranges::copy(source.FromReserved12, FIELDS_FROM(pBase, Reserved12));
    std::ranges::copy(source.FromChromaRed, FIELDS_FROM(pBase, ChromaRed));
    std::ranges::copy(source.FromMax_Copy, FIELDS_FROM(pBase, Max_Copy));
    std::ranges::copy(source.FromMax_Sheet_Booklet, FIELDS_FROM(pBase, Max_Sheet_Booklet));
    std::ranges::copy(pdls, reinterpret_cast<BYTE*>(pBase + 1));
    pBase->PDLCount = source.PDLCount;
    CopyFlags(source, pBase);
    if (!pBase->Flags3.ExtGroupIDFlag) pBase->ThreeDDataNumber = pBase->Flags2.ThreeDDataShortNumber;
    m_block.nLanguageLevel = source.LanguageLevel3 ? 3 : source.LanguageLevel2 ? 2 : 0;
}

// ---- options --------------------------------------------------------------------------------------------------------------------
void Conversion::ConvertDeviceOptions() {
    ConvertRecords<UDM_DEVICEOPTION, MD_DEVICEOPTION>(MD_KIND_DEVICEOPTION, [this](const auto& source, auto* pOption) {
        pOption->Description = source.Description;
        pOption->StringID = source.StringID;
        pOption->Path = source.Path;
        pOption->Confliction = source.Confliction;
        pOption->Requirement = source.Requirement;
        m_optionChanges.push_back(static_cast<BYTE>(source.Changes));
    });
}

std::vector<DWORD> Conversion::GetCodes(DWORD dwSection) const {
    std::vector<DWORD> codes;
    ForEachRecord(dwSection,
                  [&](SIZE_T, Bytes bytes) { codes.push_back(bytes.empty() ? 0 : reinterpret_cast<const UDM_CODE*>(bytes.data())->Code); });
    return codes;
}

void Conversion::ConvertEntryCodes() {
    if (m_block.Records.GetBase()->DatabaseVersion < UDM_VERSION_CODE_TABLES) return CopyRecords<MD_ENTRYCODE>(MD_KIND_ENTRYCODE);
    AddEntryCodes(m_optionChanges, GetCodes(UDM_INPUT_CODES), GetCodes(UDM_OUTPUT_CODES), &m_block.Records);
}

// ---- papers ------------------------------------------------------------------------------------------------------------------------
// The area of a paper for one of the model's PDLs, or null.
static const UDM_PAPERAREA* FindArea(const UdmRecordFile& records, Bytes paper, SIZE_T nPDL) {
    const SIZE_T nStart = sizeof(UDM_PAPERSIZE) + nPDL * sizeof(UDM_AREANUMBER);
    if (nStart + sizeof(UDM_AREANUMBER) > paper.size()) return nullptr;
    return records.ReadPaperGeometry(reinterpret_cast<const UDM_AREANUMBER*>(&paper[nStart])->Number);
}

void Conversion::ConvertPaperSizes() {
    ForEachRecord(MD_KIND_PAPERSIZE, [this](SIZE_T nPosition, Bytes bytes) {
        if (bytes.empty()) throw std::runtime_error("a paper size is missing");
        const auto& source = *reinterpret_cast<const UDM_PAPERSIZE*>(bytes.data());
        auto* pPaper = Add<MD_PAPERSIZE>(MD_KIND_PAPERSIZE, nPosition);
        pPaper->StringID = source.StringID;
        pPaper->Description = source.Description;
        pPaper->BitMapID = source.BitMapID;
        pPaper->Attribute = source.Attribute;
        pPaper->PageSizeWidth = source.PageSizeWidth;
        pPaper->PageSizeLength = source.PageSizeLength;
        pPaper->Duplex = source.Duplex;
        pPaper->Staple = source.Staple;
        pPaper->Punch = source.Punch;
        pPaper->Fold = source.Fold;
        if (const UDM_PAPERAREA* pArea = FindArea(m_records, bytes, 0)) {
            pPaper->ValueID = pArea->ValueID;
            std::memcpy(FIELDS_FROM(pPaper, PageOffsetPortX), pArea->Area, sizeof pArea->Area);
        }
    });
}

void Conversion::ConvertPaperAreas() {
    const SIZE_T cPDLs = m_block.Records.GetBase()->PDLCount;
    ForEachRecord(MD_KIND_PAPERSIZE, [&](SIZE_T nPosition, Bytes paper) {
        for (SIZE_T nPDL = 0; nPDL < cPDLs; ++nPDL) {
            const UDM_PAPERAREA* pSource = FindArea(m_records, paper, nPDL);
            if (!pSource) continue;   // the paper's own area holds for this PDL
            auto* pArea = Add<MD_PAPERAREA>(MD_KIND_PAPERAREA, nPosition * cPDLs + nPDL);
            pArea->PDLID = pSource->PDLID;
            pArea->ValueID = pSource->ValueID;
            std::memcpy(FIELDS_FROM(pArea, PageOffsetPortX), pSource->Area, sizeof pSource->Area);
        }
    });
}

void Conversion::ConvertPaperSources() {
    ConvertRecords<UDM_PAPERSOURCE, MD_PAPERSOURCE>(MD_KIND_PAPERSOURCE, [](const auto& source, auto* pSource) {
        pSource->StringID = source.StringID;
        pSource->ValueID = source.ValueID;
        std::ranges::copy(source.FromMediaSize, FIELDS_FROM(pSource, MediaSize));
    });
}

// ---- finishing, memory and tables ------------------------------------------------------------------------------------------------------
void Conversion::ConvertFinishing() {
    ConvertRecords<UDM_FINISHING, MD_FINISHING>(MD_KIND_FINISHING, [](const auto& source, auto* pFinishing) {
        std::ranges::copy(source.FromSort, FIELDS_FROM(pFinishing, Sort));
        pFinishing->MediaSize_FD = source.MediaSize_FD;
        pFinishing->MediaSize_FU = source.MediaSize_FU;
        pFinishing->StapleCount = source.StapleCount;
        pFinishing->MAXStapleA = source.MAXStapleA;
        pFinishing->MAXStapleB = source.MAXStapleB;
    });
}

void Conversion::ConvertSizes(WORD wKind) {
    ForEachRecord(wKind, [&](SIZE_T, Bytes source) {
        if (source.empty()) return;
        auto* pSizes = Add<MD_MEMORY>(wKind, 0, source.size() - sizeof MD_MEMORY::SizeCount);
        std::ranges::copy(source, FIELDS_FROM(pSizes, SizeCount));
    });
}

void Conversion::ConvertBinaryTables() {
    ForEachRecord(MD_KIND_BINARYTABLE, [this](SIZE_T nPosition, Bytes bytes) {
        if (bytes.empty()) return;
        const auto& source = *reinterpret_cast<const UDM_BINARYTABLE*>(bytes.data());
        auto* pTable = Add<MD_BINARYTABLE>(MD_KIND_BINARYTABLE, nPosition, RoundUpToMultiple(source.DataSize, 4));
        pTable->Columns = source.Columns;
        pTable->Rows = source.Rows;
        pTable->ByteSize = source.ByteSize;
        pTable->UsedEntries = source.UsedEntries;
        pTable->DataSize = source.DataSize;
        std::ranges::copy(bytes.subspan(sizeof source), reinterpret_cast<BYTE*>(pTable + 1));
    });
}

void Conversion::ConvertCommandOrders() {
    ForEachRecord(MD_KIND_COMMANDORDER, [this](SIZE_T nPosition, Bytes bytes) {
        if (bytes.empty()) return;
        const Bytes entries = bytes.subspan(sizeof(UDM_COMMANDORDER));
        auto* pOrder = Add<MD_COMMANDORDER>(MD_KIND_COMMANDORDER, nPosition, entries.size());
        pOrder->EntryCount = reinterpret_cast<const UDM_COMMANDORDER*>(bytes.data())->EntryCount;
        std::ranges::copy(entries, reinterpret_cast<BYTE*>(pOrder + 1));
    });
}
}

bool BuildModelBlock(const UdmRecordFile& records, const UdmModelIndex& models, UdmModelBlock* pBlock) {
    try {
        Conversion(records, models, pBlock).Run();
        return true;
    } catch (const std::exception& refusal) {
        DebugLogPrint("BuildModelBlock(): the model can't be converted: %s\n", refusal.what());
        return false;
    }
}
