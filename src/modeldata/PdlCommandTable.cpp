#include "modeldata/PdlCommandTable.h"

#include <cstring>
#include "modeldata/ModelText.h"

void PdlCommandTable::Add(std::u16string_view command) {
    MD_COMMANDENTRY entry{.CommandID = NextNumber(&command), .Value = 0};
    const SIZE_T nQuote = command.find(u'"');
    if (nQuote == command.npos) {
        entry.Value = static_cast<DWORD>(NextNumber(&command)) & ~MD_COMMAND_IS_TEXT;
    } else {
        entry.Value = static_cast<DWORD>(m_texts.size()) | MD_COMMAND_IS_TEXT;
        command.remove_prefix(nQuote);
        for (const WCHAR ch : NextToken(&command)) m_texts += static_cast<char>(ch);   // printers take bytes
        m_texts += '\0';
    }
    m_commands.push_back(entry);
}

void PdlCommandTable::AppendTo(ModelRecordArray* pRecords, WORD wIndex, WORD wPdlID, WORD wTypeID) const {
    const SIZE_T cbCommands = m_commands.size() * sizeof(MD_COMMANDENTRY);
    const SIZE_T cbRecord = RoundUpToMultiple(sizeof(MD_PDLCOMMAND) + cbCommands + m_texts.size(), 4);
    auto* pTable = pRecords->Add<MD_PDLCOMMAND>(MD_KIND_PDLCOMMAND, wIndex, cbRecord - sizeof(MD_PDLCOMMAND));
    pTable->PdlID = wPdlID;
    pTable->TypeID = wTypeID;
    pTable->CommandCount = static_cast<WORD>(m_commands.size());
    MD_COMMANDENTRY* pCommand = reinterpret_cast<MD_COMMANDENTRY*>(pTable + 1);
    for (MD_COMMANDENTRY command : m_commands) {
        if (command.Value & MD_COMMAND_IS_TEXT) command.Value += static_cast<DWORD>(sizeof(MD_PDLCOMMAND) + cbCommands);
        *pCommand++ = command;
    }
    std::memcpy(pCommand, m_texts.data(), m_texts.size());
}
