// Records of the printer's model by their type, position and id.
#pragma once
#include <optional>
#include "api/CApiPrinterData.h"

// Ties a record type to its kind number. A type that has no specialization still compiles and asks
// for kind zero, so add one along with each new type.
template<class Record>
inline constexpr ModelRecordKind KIND_OF = {};
template<>
inline constexpr ModelRecordKind KIND_OF<MD_PAPERSIZE> = MD_KIND_PAPERSIZE;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_MEDIATYPE> = MD_KIND_MEDIATYPE;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_PAPERSOURCE> = MD_KIND_PAPERSOURCE;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_RESOLUTION> = MD_KIND_RESOLUTION;
template<>
inline constexpr ModelRecordKind KIND_OF<MD_PDLRESOLUTION> = MD_KIND_PDLRESOLUTION;

// The cast holds only when KIND_OF names the kind that really has this layout. Callers must be
// ready for null.
template<class Record>
const Record* GetRecord(CApiPrinterData& printer, WORD wIndex) {
    return reinterpret_cast<const Record*>(printer.GetModelRecord(KIND_OF<Record>, wIndex));
}

// Gives the position of the first record that passes the test, or nothing. Records that can't be
// read are passed over, so the test always gets a real one.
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
