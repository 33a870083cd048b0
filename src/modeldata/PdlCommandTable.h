// The commands of one printer language while their record is made.
#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "modeldata/ModelRecordArray.h"

class PdlCommandTable {
public:
    void Add(std::u16string_view command);   // the command's id and, behind a comma, its number or its quoted text
    SIZE_T GetCount() const { return m_commands.size(); }
    void AppendTo(ModelRecordArray* pRecords, WORD wIndex, WORD wPdlID, WORD wTypeID) const;

private:
    std::vector<MD_COMMANDENTRY> m_commands;   // offsets of texts count from the start of m_texts
    std::string m_texts;
};
