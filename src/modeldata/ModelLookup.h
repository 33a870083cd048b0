// The records of a printer's model by their type, position and id.
#pragma once
#include <optional>
#include "api/CApiPrinterData.h"

template<class Record>
inline constexpr ModelRecordKind KIND_OF = {};
template<>
inline constexpr ModelRecordKind KIND_OF<MD_BASE> = MD_KIND_BASE;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_DEVICEOPTION> = MD_KIND_DEVICEOPTION;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_PAPERSIZE> = MD_KIND_PAPERSIZE;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_MEDIATYPE> = MD_KIND_MEDIATYPE;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_PAPERSOURCE> = MD_KIND_PAPERSOURCE;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_OUTPUTBIN> = MD_KIND_OUTPUTBIN;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_RESOLUTION> = MD_KIND_RESOLUTION;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_ENTRYCODE> = MD_KIND_ENTRYCODE;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_DRIVERFONT> = MD_KIND_DRIVERFONT;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_PDLCOMMAND> = MD_KIND_PDLCOMMAND;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_MEMORY> = MD_KIND_MEMORY;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_FINISHING> = MD_KIND_FINISHING;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_PDLRESOLUTION> = MD_KIND_PDLRESOLUTION;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_HELPFILE> = MD_KIND_HELPFILE;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_PAPERAREA> = MD_KIND_PAPERAREA;

// Of whoever knows its kind; the papers that the driver makes itself have an empty header.
template<class Record>
const Record* AsRecord(const MD_RECORD* pRecord) {
    static_assert(KIND_OF<Record> != 0);
    return reinterpret_cast<const Record*>(pRecord);
}
template<class Record>
Record* AsRecord(MD_RECORD* pRecord) {
    return const_cast<Record*>(AsRecord<Record>(static_cast<const MD_RECORD*>(pRecord)));
}

template<class Record>
const Record* GetRecord(CApiPrinterData& printer, DWORD dwIndex) {   // null when the model has no such record
    return dwIndex <= 0xFFFF ? AsRecord<Record>(printer.GetModelRecord(KIND_OF<Record>, static_cast<WORD>(dwIndex))) : nullptr;
}

template<class Record, class Test>
std::optional<WORD> FindRecord(CApiPrinterData& printer, Test test) {
    const DWORD dwCount = printer.GetModelRecordCount(KIND_OF<Record>);
    for (WORD wIndex = 0; wIndex < dwCount; ++wIndex) {
        const Record* pRecord = GetRecord<Record>(printer, wIndex);
        if (pRecord && test(*pRecord)) return wIndex;
    }
    return {};
}

template<class Record>
std::optional<WORD> FindRecordById(CApiPrinterData& printer, DWORD dwValueID) {
    return FindRecord<Record>(printer, [=](const Record& record) { return record.ValueID == dwValueID; });
}
