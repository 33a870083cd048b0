// How the elements of a model description become the fields of a record: one row of a table for each field.
#pragma once
#include <span>
#include "modeldata/ModelNode.h"
#include "platform/base.h"

enum class ReadAs {
    Number,
    YesNo,            // 1 for every number but 0
    Tenths,           // a decimal number, stored times 10
    TenThousandths,   // with its sign, stored times 10,000
    Flag,             // a word or a number: see ReadFlag
    StarredFlag,      // of the words ON and OFF the one with the star decides
};

template<class Record>
struct ModelField {
    const WCHAR* szElement;
    void (*pfnStore)(Record* pRecord, LONGLONG llValue);   // a field takes as many low bits as it has
    ReadAs how = ReadAs::Number;
    int nPart = 0;            // which of the values between commas
    LONGLONG llDefault = 0;   // as it is stored
};

#define STORE(member) [](auto* pRecord, LONGLONG llValue) { pRecord->member = llValue; }
#define NUMBER(member) \
    { TEXT(#member), STORE(member) }
#define YES_NO(member) \
    { TEXT(#member), STORE(member), ReadAs::YesNo }

LONGLONG ReadNumber(std::u16string_view text, ReadAs how, int nPart, LONGLONG llDefault);

// The number of the first child whose name contains the given one. There, "0" means the default.
LONGLONG ReadChildNumber(const ModelNode& item, std::u16string_view name, ReadAs how = ReadAs::Number, int nPart = 0,
                         LONGLONG llDefault = 0);

template<class Record>
void ReadFields(const ModelNode& item, std::span<const ModelField<Record>> fields, Record* pRecord) {
    for (const ModelField<Record>& field : fields)
        field.pfnStore(pRecord, ReadChildNumber(item, field.szElement, field.how, field.nPart, field.llDefault));
}
