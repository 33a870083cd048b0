/*
 * Writes a model as a text file in UTF-16 with sections such as "[MAILBOX 2]" and lines of the
 * form "key = value". WriteSections goes through the model once for each kind of record, and the
 * Write overload for the record's type adds its keys. TextWriter gathers the text in single bytes
 * and widens it only in GetFile.
 */
#include <span>
#include "api/ModelIds.h"
#include "modeldata/ModelBlock.h"
#include "samples/writers/ModelWriters.h"

namespace {
class TextWriter {
public:
    // Sections that occur without a number, such as MEM_SIZE, have no %d in their format and leave
    // dwNumber unused.
    void Section(const char* szFormat, DWORD dwNumber = 0) { Add("\r\n["), Add(szFormat, dwNumber), Add("]\r\n"); }
    void Key(const char* szName, LONGLONG llValue) { Add("%s = %d\r\n", szName, llValue); }
    template<class... Args>
    void Add(const char* szFormat, const Args&... args) {
        // The text of one call has to fit in here with its closing zero.
        char szText[256];
        FormatA(szText, sizeof szText, szFormat, args...);
        m_text += szText;
    }
    // For texts from the model: they may be longer than Add's buffer, and a percent sign in them
    // must not be read as a format.
    void AddText(std::string_view text) { m_text += text; }
    FileBytes GetFile() const {
        FileBytes file{0xFF, 0xFE};   // byte-order mark
        // Low byte first, as the mark says: "A" becomes 41 00. A byte above 7F keeps its number as
        // well, so E9 becomes E9 00.
        for (const char ch : m_text) file.push_back(static_cast<BYTE>(ch)), file.push_back(0);
        return file;
    }

private:
    std::string m_text;
};

// The member's name is also the key in the file, so renaming a member changes what is written.
// Expects variables called text and record.
#define KEY(member) text.Key(#member, record.member)

void Write(TextWriter& text, const MD_MEDIATYPE& record) { KEY(StringID), KEY(ValueID), KEY(Staple), KEY(Duplex), KEY(Punch), KEY(Fold); }
void Write(TextWriter& text, const MD_OUTPUTBIN& record) {
    KEY(StringID), KEY(ValueID), KEY(Finisher), KEY(Direction), KEY(Sorter), KEY(Mailbox);
}
void Write(TextWriter& text, const MD_RESOLUTION& record) {
    KEY(StringID), text.Add("Resolution = %d,%d\r\n", record.ResolutionX, record.ResolutionY);
    KEY(DitherCOThresh), KEY(DitherDOThresh), KEY(DitherCOTransfer), KEY(DitherDOTransfer), KEY(ErrorDiffTransfer), KEY(ColorFormat);
}
void Write(TextWriter& text, const MD_PDLRESOLUTION& record) {
    KEY(PDLID), KEY(NumRes), text.Add("RangeRes = ");
    // Two resolutions, 300 and 600, give "RangeRes = 300,600".
    for (int n = 0; n < record.NumRes; ++n) text.Add(n ? ",%d" : "%d", record.RangeRes[n]);
    text.Add("\r\n");
    KEY(MaskPrintQua), KEY(MaskRes), KEY(DefPrintQua), KEY(DefResHighQua), KEY(DefResProof), KEY(DefResDraft), KEY(DefResCustom);
}
void Write(TextWriter& text, const MD_MAILBOX& record) { KEY(StringID), KEY(ValueID); }
void Write(TextWriter& text, const MD_MEMORY& record) {
    int n = 0;
    // The keys count from zero in the order of the record: Size0, Size1 and so on.
    for (const MD_WORD& size : GetSizes(&record)) text.Add("Size%d = %d\r\n", n++, size.Value);
}
void Write(TextWriter& text, const MD_PDLCOMMAND& record) {
    KEY(PdlID), KEY(TypeID);
    int n = 0;
    for (const MD_COMMANDENTRY& command : GetCommands(&record)) {
        text.Add("command%d = %d,", n++, command.CommandID);
        // With this bit set, the rest of the value is the place of a text in the record, which is
        // written in quotes; otherwise the value itself is the number to write.
        if (command.Value & MD_COMMAND_IS_TEXT) {
            text.Add("\"");
            text.AddText(GetRecordTextA(&record.Header, command.Value & ~MD_COMMAND_IS_TEXT));
            text.Add("\"\r\n");
        } else {
            text.Add("%d\r\n", command.Value);
        }
    }
}
void Write(TextWriter& text, const MD_COMMANDORDER& record) {
    int n = 0;
    // The low 15 bits and the top bit are written apart: 0x8005 as the first entry gives "C0 =
    // 5,1".
    for (const MD_WORD& entry : GetOrder(&record)) text.Add("C%d = %d,%d\r\n", n++, entry.Value & 0x7FFF, entry.Value >> 15);
}

// Record selects the Write overload and wKind the records. The cast doesn't check that they belong
// together, so each call has to pair them rightly.
template<class Record>
void WriteSections(TextWriter& text, const ModelBlock& model, WORD wKind, const char* szSection) {
    for (const MD_RECORD* pRecord : model) {
        if (pRecord->Kind != wKind) continue;
        text.Section(szSection, pRecord->Index);
        Write(text, *reinterpret_cast<const Record*>(pRecord));
    }
}
}

FileBytes WriteSectionedText(const ModelBlock& model) {
    TextWriter text;
    text.Add("// Written from the model's description; change that one.\r\n");
    // The order of these calls is the order of the sections in the file; within a kind the model's
    // own order stays.
    WriteSections<MD_MEDIATYPE>(text, model, MD_KIND_MEDIATYPE, "MEDIA_TYPE %d");
    WriteSections<MD_OUTPUTBIN>(text, model, MD_KIND_OUTPUTBIN, "OUTPUT_BIN %d");
    WriteSections<MD_RESOLUTION>(text, model, MD_KIND_RESOLUTION, "RESOLUTION %d");
    WriteSections<MD_PDLRESOLUTION>(text, model, MD_KIND_PDLRESOLUTION, "DEFAULT_RESOLUTION %d");
    WriteSections<MD_MEMORY>(text, model, MD_KIND_MEMORY, "MEM_SIZE");
    // RAM disk records have the layout of memory records, so they share a Write overload and
    // differ only in the section's name.
    WriteSections<MD_MEMORY>(text, model, MD_KIND_RAMDISK, "MAX_RAM_SIZE");
    WriteSections<MD_MAILBOX>(text, model, MD_KIND_MAILBOX, "MAILBOX %d");
    WriteSections<MD_PDLCOMMAND>(text, model, MD_KIND_PDLCOMMAND, "PDL_COMMAND %d");
    WriteSections<MD_COMMANDORDER>(text, model, MD_KIND_COMMANDORDER, "COMMAND_ORDER %d");
    return text.GetFile();
}
