/*
 * Gathers any number of models and writes them as a record file and an index. AddModel converts
 * each record to the database's layout, Store files it in its section and answers its number
 * there, and the model keeps only lists of such numbers. GetRecordFile writes the sections,
 * GetModelIndex the lists. The numbers in the index are places in the record file, so both files
 * must be taken after the same AddModel calls.
 */
#include <algorithm>
#include <bit>
#include <cstring>
#include <span>
#include "api/UdmRecords.h"
#include "modeldata/ModelBlock.h"
#include "samples/writers/ModelWriters.h"

namespace {
// Copies the object's bytes as they lie in memory, so T has to be plain data without pointers.
template<class T>
void Append(FileBytes* pFile, const T& object) {
    const BYTE* pBytes = reinterpret_cast<const BYTE*>(&object);
    pFile->insert(pFile->end(), pBytes, pBytes + sizeof object);
}

// The cast checks nothing: look at the record's Kind first.
template<class Record>
const Record& As(const MD_RECORD* pRecord) {
    return *reinterpret_cast<const Record*>(pRecord);
}

// What stands in a record from one of its fields on.
#define COPY_FROM(record, member, target) \
    std::memcpy(target, reinterpret_cast<const BYTE*>(&(record)) + offsetof(std::remove_cvref_t<decltype(record)>, member), sizeof(target))

FileBytes GetBody(const MD_RECORD* pRecord, SIZE_T cbSkip = sizeof(MD_RECORD)) {
    const BYTE* pBytes = reinterpret_cast<const BYTE*>(pRecord);
    // Size counts the record with its header, so the end is measured from the record's start and
    // not from the skipped part.
    return FileBytes(pBytes + cbSkip, pBytes + pRecord->Size);
}

// ---- records with a layout of their own ------------------------------------------------------------------------------------
FileBytes MakeHeader(const MD_BASE& base) {
    UDM_BASE header{};
    header.PDLCount = base.PDLCount;
    // COPY_FROM takes as many bytes as the target holds, so the size of each array in UDM_BASE
    // decides where a run of fields ends.
    COPY_FROM(base, Reserved12, header.FromReserved12);
    COPY_FROM(base, ChromaRed, header.FromChromaRed);
    COPY_FROM(base, Max_Copy, header.FromMax_Copy);
    COPY_FROM(base, Max_Sheet_Booklet, header.FromMax_Sheet_Booklet);
    // Has to come after the copy of the first run, which contains this field and would overwrite
    // the version.
    std::memcpy(header.FromReserved12 + offsetof(MD_BASE, DatabaseVersion) - offsetof(MD_BASE, Reserved12), &UDM_VERSION_CODE_TABLES,
                sizeof UDM_VERSION_CODE_TABLES);
    DWORD adwFlags[9];
    // Takes nine consecutive flag fields from dwFlags1 on.
    COPY_FROM(base, dwFlags1, adwFlags);
    // The table's "source" is the field written here and its "target" the one read. With 3 bits,
    // target bit 4 and source bit 10 the mask is 7, and bits 4 to 6 of the model's flags become
    // bits 10 to 12 of the header's. A row needs 1 to 32 bits, since a shift by 32 isn't defined.
    for (const UDM_FLAGS& flags : UDM_FLAG_TABLE) {
        const DWORD dwMask = ~DWORD{0} >> (32 - flags.cBits);
        header.Flags[flags.nSource] |= (adwFlags[flags.nTarget] >> flags.nTargetBit & dwMask) << flags.nSourceBit;
    }
    FileBytes record;
    Append(&record, header);
    for (const MD_WORD& pdl : GetPDLList(&base)) Append(&record, pdl);
    return record;
}

FileBytes MakeOption(const MD_DEVICEOPTION& option) {
    constexpr WORD CHANGES_BOTH = 3;   // then the codes are numbered like the sets of installed options
    FileBytes record;
    Append(&record,
           UDM_DEVICEOPTION{option.Description, option.StringID, option.Path, CHANGES_BOTH, option.Confliction, option.Requirement});
    return record;
}

FileBytes MakeSource(const MD_PAPERSOURCE& source) {
    UDM_PAPERSOURCE made{source.StringID, source.ValueID, 0, {}, 0};
    COPY_FROM(source, MediaSize, made.FromMediaSize);
    FileBytes record;
    Append(&record, made);
    return record;
}

FileBytes MakeFinishing(const MD_FINISHING& finishing) {
    UDM_FINISHING made{};
    COPY_FROM(finishing, Sort, made.FromSort);
    made.MediaSize_FD = finishing.MediaSize_FD;
    made.MediaSize_FU = finishing.MediaSize_FU;
    made.StapleCount = finishing.StapleCount;
    made.MAXStapleA = finishing.MAXStapleA;
    made.MAXStapleB = finishing.MAXStapleB;
    FileBytes record;
    Append(&record, made);
    return record;
}

FileBytes MakeBinaryTable(const MD_BINARYTABLE& table) {
    FileBytes record;
    Append(&record, UDM_BINARYTABLE{table.Columns, table.Rows, table.ByteSize, 0, table.UsedEntries, table.DataSize});
    const std::span<const BYTE> data = GetTableData(&table);
    record.insert(record.end(), data.begin(), data.end());
    return record;
}

// Replaces the fixed part of a record by a shorter head and keeps the entries and texts behind it.
// Text places count from the record's start, so they all move: if the head shrinks from 24 to 16
// bytes, a text at 100 is then found at 92.
template<class Head, class Record>
FileBytes MakeTable(Head head, const Record& table) {   // its texts' offsets shrink with its head
    const FileBytes rest = GetBody(&table.Header, sizeof table);
    // Filled in here because only now the length is known; callers pass 0.
    head.Size = static_cast<DWORD>(sizeof head + rest.size());
    FileBytes record;
    Append(&record, head);
    record.insert(record.end(), rest.begin(), rest.end());
    constexpr DWORD SHRUNK = sizeof(Record) - sizeof(Head);
    if constexpr (std::is_same_v<Record, MD_PDLCOMMAND>) {
        auto* pCommand = reinterpret_cast<MD_COMMANDENTRY*>(record.data() + sizeof head);
        // Only values with the text bit are places. Plain numbers must stay, and the bit itself
        // survives, since a text's place is never below the size of the old head.
        for (DWORD n = 0; n < head.CommandCount; ++n)
            if (pCommand[n].Value & MD_COMMAND_IS_TEXT) pCommand[n].Value -= SHRUNK;
    } else {
        auto* pText = reinterpret_cast<MD_TEXTENTRY*>(record.data() + sizeof head);
        for (DWORD n = 0; n < head.EntryCount; ++n) pText[n].Offset -= SHRUNK;
    }
    return record;
}

FileBytes MakeRecord(const MD_RECORD* pRecord) {
    switch (pRecord->Kind) {
        case MD_KIND_BASE:
            return MakeHeader(As<MD_BASE>(pRecord));
        case MD_KIND_DEVICEOPTION:
            return MakeOption(As<MD_DEVICEOPTION>(pRecord));
        case MD_KIND_MEDIATYPE: {
            FileBytes record = GetBody(pRecord);
            // The database's record ends before FoldZ. The body has already lost its header, so
            // the header's size is taken off the field's offset.
            record.resize(offsetof(MD_MEDIATYPE, FoldZ) - sizeof(MD_RECORD));
            return record;
        }
        case MD_KIND_PAPERSOURCE:
            return MakeSource(As<MD_PAPERSOURCE>(pRecord));
        case MD_KIND_FINISHING:
            return MakeFinishing(As<MD_FINISHING>(pRecord));
        case MD_KIND_BINARYTABLE:
            return MakeBinaryTable(As<MD_BINARYTABLE>(pRecord));
        case MD_KIND_DRIVERFONT: {
            const auto& fonts = As<MD_DRIVERFONT>(pRecord);
            return MakeTable(UDM_DRIVERFONT{0, fonts.EntryCount, 0}, fonts);
        }
        case MD_KIND_PDLCOMMAND: {
            const auto& commands = As<MD_PDLCOMMAND>(pRecord);
            return MakeTable(UDM_PDLCOMMAND{0, commands.PdlID, commands.TypeID, commands.CommandCount}, commands);
        }
        default:
            return GetBody(pRecord);   // output bins, resolutions, mailboxes, sizes
    }
}

// Sections whose records each begin at a multiple of 4, counted from the section's start.
bool IsAligned(DWORD dwSection) {
    return dwSection == MD_KIND_PAPERSIZE || dwSection == MD_KIND_BINARYTABLE || dwSection == MD_KIND_MEMORY ||
           dwSection == MD_KIND_RAMDISK;
}
}

// ---- collecting ------------------------------------------------------------------------------------------------------------------
DWORD UdmWriter::Store(DWORD dwSection, const FileBytes& record) {
    // A record is compared by its bytes within its section. Storing A, B and A again answers 0, 1
    // and 0, and A is kept once. The number offered is the count so far, so it always equals the
    // record's place in the vector.
    Section& section = m_sections[dwSection];
    const auto [entry, bNew] = section.numbers.try_emplace(record, static_cast<DWORD>(section.records.size()));
    if (bNew) section.records.push_back(record);
    return entry->second;
}

void UdmWriter::AddModel(std::string_view name, const ModelBlock& model) {
    // A name that was added before goes on with its lists, and the new numbers are appended.
    Lists& lists = m_models[std::string(name)];
    // Naming a list creates it, so these four sections appear in the model's index entry even with
    // no records.
    for (const DWORD dwRequired : {MD_KIND_DEVICEOPTION, MD_KIND_PAPERSIZE, MD_KIND_MEDIATYPE, MD_KIND_PAPERSOURCE}) lists[dwRequired];
    AddPapers(model, &lists);
    AddCodes(model, &lists);
    for (const MD_RECORD* pRecord : model) {
        // Papers and entry codes were stored by the two calls above, and areas are reached only
        // through their papers.
        if (pRecord->Kind == MD_KIND_PAPERSIZE || pRecord->Kind == MD_KIND_PAPERAREA || pRecord->Kind == MD_KIND_ENTRYCODE) continue;
        lists[pRecord->Kind].push_back(Store(pRecord->Kind, MakeRecord(pRecord)));
    }
}

// A paper's record is followed by the numbers of its areas, the model's area records with the same
// ValueID. Two areas stored as 7 and 9 give an AreaCount of 2 and then 7 and 9.
void UdmWriter::AddPapers(const ModelBlock& model, Lists* pLists) {
    for (const MD_RECORD* pRecord : model) {
        if (pRecord->Kind != MD_KIND_PAPERSIZE) continue;
        const auto& paper = As<MD_PAPERSIZE>(pRecord);
        UDM_PAPERSIZE made{};
        made.StringID = paper.StringID;
        made.Description = paper.Description;
        made.BitMapID = paper.BitMapID;
        made.Attribute = paper.Attribute;
        made.PageSizeWidth = paper.PageSizeWidth;
        made.PageSizeLength = paper.PageSizeLength;
        made.Duplex = paper.Duplex;
        made.Staple = paper.Staple;
        made.Punch = paper.Punch;
        made.Fold = paper.Fold;
        FileBytes areas;
        for (const MD_RECORD* pOther : model) {
            if (pOther->Kind != MD_KIND_PAPERAREA || As<MD_PAPERAREA>(pOther).ValueID != paper.ValueID) continue;
            // Papers of different models may name the same area, since equal ones get the same
            // number.
            Append(&areas, UDM_AREANUMBER{Store(MD_KIND_PAPERAREA, GetBody(pOther))});
            ++made.AreaCount;
        }
        FileBytes record;
        // Waits until the areas are counted, because AreaCount stands in this fixed part.
        Append(&record, made);
        record.insert(record.end(), areas.begin(), areas.end());
        (*pLists)[MD_KIND_PAPERSIZE].push_back(Store(MD_KIND_PAPERSIZE, record));
    }
}

void UdmWriter::AddCodes(const ModelBlock& model, Lists* pLists) {
    const auto add = [&](DWORD dwSection, DWORD dwCode) {
        FileBytes record;
        Append(&record, UDM_CODE{dwCode});
        (*pLists)[dwSection].push_back(Store(dwSection, record));
    };
    // Each record adds one number to both lists, so the input and output code of a pair stand at
    // the same place in them.
    for (const MD_RECORD* pRecord : model) {
        if (pRecord->Kind != MD_KIND_ENTRYCODE) continue;
        add(UDM_INPUT_CODES, As<MD_ENTRYCODE>(pRecord).InputEntryCode);
        add(UDM_OUTPUT_CODES, As<MD_ENTRYCODE>(pRecord).OutputEntryCode);
    }
}

// ---- the files ------------------------------------------------------------------------------------------------------------------------
FileBytes UdmWriter::GetRecordFile() const {
    // The areas have no head of their own, as they are written inside the paper sizes' section.
    const SIZE_T cSections = std::ranges::count_if(m_sections, [](const auto& entry) { return entry.first != MD_KIND_PAPERAREA; });
    FileBytes heads, data;
    // One bit for each section written: three sections give 7. The shift is done in 64 bits so
    // that 32 sections would still work.
    Append(&heads, UDM_FILE{{'U', 'D', 'M', 'V'}, static_cast<DWORD>((ULONGLONG{1} << cSections) - 1), 0});
    // The number of heads is fixed by now, so the places of the data are known before the heads
    // are complete.
    const SIZE_T nDataStart = sizeof(UDM_FILE) + cSections * sizeof(UDM_SECTION);
    for (const auto& [id, section] : m_sections) {
        if (id == MD_KIND_PAPERAREA) continue;
        const SIZE_T nStart = data.size();
        // The start counts from the beginning of the file; the number of records is stored in 16
        // bits.
        UDM_SECTION head{id, static_cast<WORD>(section.records.size()), 0, 0, static_cast<DWORD>(nDataStart + nStart), 0};
        // Padding goes in front of a record and not behind the last: after one of 6 bytes the next
        // begins at 8.
        for (const FileBytes& record : section.records) {
            while (IsAligned(id) && (data.size() - nStart) % 4) data.push_back(0);
            data.insert(data.end(), record.begin(), record.end());
        }
        // The areas follow the last paper size. Their start and end are counted from the section's
        // start, and the end is the first byte behind them; without areas both stay 0.
        if (id == MD_KIND_PAPERSIZE && m_sections.contains(MD_KIND_PAPERAREA)) {
            head.AreasStart = static_cast<DWORD>(data.size() - nStart);
            for (const FileBytes& area : m_sections.at(MD_KIND_PAPERAREA).records) data.insert(data.end(), area.begin(), area.end());
            head.AreasEnd = static_cast<DWORD>(data.size() - nStart);
        }
        // Added only now, when the places of the areas are filled in.
        Append(&heads, head);
    }
    heads.insert(heads.end(), data.begin(), data.end());
    return heads;
}

FileBytes UdmWriter::GetModelIndex() const {
    FileBytes file;
    Append(&file, UDM_INDEX{{'U', 'D', 'M', 'V'}, static_cast<DWORD>(m_models.size())});
    // The map puts the models in the order of their names, whatever the order in which they were
    // added.
    for (const auto& [name, lists] : m_models) {
        FileBytes entry;
        for (const auto& [section, numbers] : lists) {
            Append(&entry, UDM_LIST{section, static_cast<WORD>(numbers.size()), 0});
            for (const DWORD dwNumber : numbers) Append(&entry, dwNumber);
        }
        // The size includes this head, so adding it to the entry's start leads to the next model.
        // It is the reason why the lists are put together first.
        UDM_MODEL model{{}, static_cast<DWORD>(sizeof model + entry.size())};
        // Longer names are cut. copy writes no closing zero, but the last byte is left out and is
        // zero already.
        name.copy(model.Name, sizeof model.Name - 1);
        Append(&file, model);
        file.insert(file.end(), entry.begin(), entry.end());
    }
    return file;
}
