/*
 * Turns a sectioned text into a file of binary model records, but only when the compiled file no
 * longer matches its sources. The write times of text and driver are compared with those at the
 * head of the compiled file; if they differ, the text is read, its sections are compiled into
 * m_records one kind after another, and times and records are written together. The section
 * readers depend on a current section in m_text, which has to be found before its keys are read. A
 * reader refuses the text by throwing, which CompileSections turns into the text of m_error.
 */
#include "modeldata/CModelData.h"
#include <algorithm>
#include <cstring>
#include <stdexcept>
#include "api/ModelIds.h"
#include "common/Bytes.h"
#include "common/Files.h"
#include "common/TextConvert.h"
#include "modeldata/ModelBlock.h"
#include "modeldata/PdlCommandTable.h"

namespace {
struct SourceTimes {   // opens a compiled file
    FILETIME Data, Driver;
};
// The struct is written and compared as raw bytes, so it must be just two 8-byte times without
// padding.
static_assert(sizeof(SourceTimes) == 16);

constexpr DWORD MOST_ITEMS = 0xFFFF;   // they are numbered in 16 bits

std::u16string Numbered(const WCHAR* szFormat, DWORD dwNumber) {
    WCHAR szName[64];
    FormatW(szName, std::size(szName), szFormat, dwNumber);
    return szName;
}

// The times must be equal, not merely newer, so a text restored from an older copy is compiled
// too. The size is tested first because memcmp and subspan need at least the 16 bytes.
bool IsCurrent(const WCHAR* szCompiledFile, const SourceTimes& times) {
    std::vector<BYTE> compiled;
    return ReadFileBytes(szCompiledFile, &compiled) && compiled.size() > sizeof times &&   // a header alone was left by a failure
           std::memcmp(compiled.data(), &times, sizeof times) == 0 && ModelBlock(std::span(compiled).subspan(sizeof times)).IsWhole();
}
}

// ---- the compiled file ----------------------------------------------------------------------------------------------------
BOOL CModelData::UpdateCacheFile(const char* szDriverFile, const char* szDataFile, const char* szCompiledFile) {
    const char* const NAMES[] = {szDriverFile, szDataFile, szCompiledFile};
    WCHAR szPaths[3][MAX_PATH];
    for (int n = 0; n < 3; ++n)
        if (!ConvertText(szPaths[n], MAX_PATH, NAMES[n], CP_ACP, Conversion::Forced)) return FALSE;
    const auto& [szDriver, szData, szCompiled] = szPaths;

    SourceTimes times;
    // Set ahead of the steps it describes, so that GetError fits when one of them returns FALSE.
    // After success the text is left over and means nothing.
    m_error = "the text file or the driver file can't be opened";
    if (!GetWriteTime(szData, &times.Data) || !GetWriteTime(szDriver, &times.Driver)) return FALSE;
    if (IsCurrent(szCompiled, times)) return TRUE;

    m_error = "the text file can't be read as UTF-16 text";
    if (!m_text.ReadTextFile(szData) || !CompileSections()) return FALSE;
    std::vector<BYTE> block(m_records.GetSize());
    m_records.Join(block.data());
    m_error = "the compiled file can't be written";
    // The times were taken before the text was read, so a text that changes during compiling no
    // longer matches them and is compiled again on the next call.
    return ReplaceFileBytes(szCompiled, {AsBytes(times), block});
}

// ---- compiling ----------------------------------------------------------------------------------------------------------------
bool CModelData::CompileSections() {
    static constexpr ModelField<MD_MEDIATYPE> MEDIA_TYPE[] = {NUMBER(StringID), NUMBER(ValueID), YES_NO(Staple),
                                                              YES_NO(Duplex),   YES_NO(Punch),   NUMBER(Fold)};
    static constexpr ModelField<MD_OUTPUTBIN> OUTPUT_BIN[] = {NUMBER(StringID),  NUMBER(ValueID), NUMBER(Finisher),
                                                              NUMBER(Direction), YES_NO(Sorter),  NUMBER(Mailbox)};
    static constexpr WORD NONE = 0xFFFF;
    // Two fields come from the one key Resolution: part 0 goes to ResolutionX and part 1 to
    // ResolutionY, each 300 when absent.
    static constexpr ModelField<MD_RESOLUTION> RESOLUTION[] = {
        NUMBER(StringID),
        {u"Resolution", STORE(ResolutionX), ReadAs::Number, 0, 300},
        {u"Resolution", STORE(ResolutionY), ReadAs::Number, 1, 300},
        {u"DitherCOThresh", STORE(DitherCOThresh), ReadAs::Number, 0, NONE},
        {u"DitherDOThresh", STORE(DitherDOThresh), ReadAs::Number, 0, NONE},
        {u"DitherCOTransfer", STORE(DitherCOTransfer), ReadAs::Number, 0, NONE},
        {u"DitherDOTransfer", STORE(DitherDOTransfer), ReadAs::Number, 0, NONE},
        {u"ErrorDiffTransfer", STORE(ErrorDiffTransfer), ReadAs::Number, 0, NONE},
        {u"ColorFormat", STORE(ColorFormat), ReadAs::Number, 0, 1},
    };
    static constexpr ModelField<MD_MAILBOX> MAILBOX[] = {NUMBER(StringID), NUMBER(ValueID)};
    m_records.Clear();
    try {
        CompileItems(u"MEDIA_TYPE %d", MD_KIND_MEDIATYPE, MEDIA_TYPE);
        CompileItems(u"OUTPUT_BIN %d", MD_KIND_OUTPUTBIN, OUTPUT_BIN);
        CompileItems(u"RESOLUTION %d", MD_KIND_RESOLUTION, RESOLUTION);
        CompileDefaultResolutions();
        CompileSizes(u"MEM_SIZE", MD_KIND_MEMORY);
        CompileSizes(u"MAX_RAM_SIZE", MD_KIND_RAMDISK);
        CompileItems(u"MAILBOX %d", MD_KIND_MAILBOX, MAILBOX);
        CompilePDLCommands();
        CompileCommandOrders();
        return true;
    } catch (const std::exception& refusal) {
        m_error = refusal.what();
        return false;
    }
}

// ---- sections and keys with numbers ---------------------------------------------------------------------------------------------
template<class Handle>
void CModelData::ForEachSection(const WCHAR* szFormat, Handle handle) {
    // The search also makes the section current for handle. A gap ends it: with sections 0, 1 and
    // 3, the last isn't read.
    for (DWORD dwNumber = 0; m_text.FindSection(Numbered(szFormat, dwNumber)); ++dwNumber) {
        if (dwNumber > MOST_ITEMS) throw std::runtime_error("there are too many sections of one kind");
        handle(static_cast<WORD>(dwNumber));
    }
}

DWORD CModelData::CountKeys(const WCHAR* szFormat) const {
    DWORD dwCount = 0;
    // What counts is whether a key has a number, not its value, so an entry of 0 is counted. The
    // highest count that passes is 65535, which still fits the 16-bit counts in the records.
    while (m_text.GetKeyNumber(Numbered(szFormat, dwCount), 0, 0))
        if (++dwCount > MOST_ITEMS) throw std::runtime_error("a list has too many entries");
    return dwCount;
}

template<class Record>
void CModelData::ReadKeys(std::span<const ModelField<Record>> fields, Record* pRecord) const {
    for (const ModelField<Record>& field : fields) {
        const LONGLONG llValue = GetKeyNumber(field.szElement, field.nPart, field.llDefault);
        // A yes/no field is stored as 0 or 1, whatever number the text gives: 5 becomes 1.
        field.pfnStore(pRecord, field.how == ReadAs::YesNo ? llValue != 0 : llValue);
    }
}

// ---- the readers ------------------------------------------------------------------------------------------------------------------
template<class Record, SIZE_T N>
void CModelData::CompileItems(const WCHAR* szSection, WORD wKind, const ModelField<Record> (&fields)[N]) {
    ForEachSection(szSection, [&](WORD wNumber) { ReadKeys<Record>(fields, m_records.Add<Record>(wKind, wNumber)); });
}

void CModelData::CompileDefaultResolutions() {
    static constexpr ModelField<MD_PDLRESOLUTION> FIELDS[] = {
        NUMBER(PDLID),         NUMBER(NumRes),      NUMBER(MaskPrintQua), NUMBER(MaskRes),      NUMBER(DefPrintQua),
        NUMBER(DefResHighQua), NUMBER(DefResProof), NUMBER(DefResDraft),  NUMBER(DefResCustom),
    };
    ForEachSection(u"DEFAULT_RESOLUTION %d", [this](WORD wNumber) {
        auto* pResolution = m_records.Add<MD_PDLRESOLUTION>(MD_KIND_PDLRESOLUTION, wNumber);
        ReadKeys<MD_PDLRESOLUTION>(FIELDS, pResolution);
        // The count is cut to the size of the array before the loop, which keeps the writes below
        // inside RangeRes.
        pResolution->NumRes = std::min<WORD>(pResolution->NumRes, std::size(pResolution->RangeRes));
        for (int n = 0; n < pResolution->NumRes; ++n) pResolution->RangeRes[n] = static_cast<WORD>(GetKeyNumber(u"RangeRes", n, RES_600));
    });
}

void CModelData::CompileSizes(const WCHAR* szSection, WORD wKind) {
    if (!m_text.FindSection(szSection)) return;
    const DWORD dwCount = CountKeys(u"Size%d");
    // The section may be missing, but one that is there must have Size0, or the whole text is
    // refused.
    if (!dwCount) throw std::runtime_error("a section of memory sizes lists none");
    // The values follow the fixed part directly, so the record is made with room for them: three
    // sizes add 3 * sizeof(MD_WORD) bytes.
    auto* pSizes = m_records.Add<MD_MEMORY>(wKind, 0, dwCount * sizeof(MD_WORD));
    pSizes->SizeCount = static_cast<WORD>(dwCount);
    MD_WORD* pSize = reinterpret_cast<MD_WORD*>(pSizes + 1);
    for (DWORD n = 0; n < dwCount; ++n) pSize[n].Value = static_cast<WORD>(GetKeyNumber(Numbered(u"Size%d", n)));
}

void CModelData::CompilePDLCommands() {
    constexpr SIZE_T LONGEST_COMMAND = 1024;
    ForEachSection(u"PDL_COMMAND %d", [this](WORD wNumber) {
        PdlCommandTable table;
        for (;;) {
            // The number of commands so far is also the number of the next key, so reading stops
            // at the first key that gives no text.
            const std::u16string command = m_text.GetKeyString(Numbered(u"command%d", static_cast<DWORD>(table.GetCount())));
            if (command.empty()) break;
            if (command.size() > LONGEST_COMMAND || table.GetCount() == MOST_ITEMS)
                throw std::runtime_error("a PDL command table is too long");
            table.Add(command);
        }
        table.AppendTo(&m_records, wNumber, static_cast<WORD>(GetKeyNumber(u"PdlID")), static_cast<WORD>(GetKeyNumber(u"TypeID")));
    });
}

void CModelData::CompileCommandOrders() {
    constexpr WORD NUMBER_BITS = 0x7FFF, FLAG_BIT = 0x8000;
    ForEachSection(u"COMMAND_ORDER %d", [this](WORD wNumber) {
        const DWORD dwCount = CountKeys(u"C%d");
        // Unlike a section of memory sizes, an order without C0 is no error: it just gets no
        // record.
        if (!dwCount) return;
        auto* pOrder = m_records.Add<MD_COMMANDORDER>(MD_KIND_COMMANDORDER, wNumber, dwCount * sizeof(MD_WORD));
        pOrder->EntryCount = static_cast<WORD>(dwCount);
        MD_WORD* pEntry = reinterpret_cast<MD_WORD*>(pOrder + 1);
        for (DWORD n = 0; n < dwCount; ++n) {
            const std::u16string key = Numbered(u"C%d", n);
            // Part 0 of the key fills the low 15 bits, and a part 1 other than 0 sets the top bit:
            // 18 with 1 gives 0x0012 | 0x8000 = 0x8012. The mask keeps a larger number from
            // setting the flag by itself.
            pEntry[n].Value = static_cast<WORD>(GetKeyNumber(key) & NUMBER_BITS);
            if (GetKeyNumber(key, 1)) pEntry[n].Value |= FLAG_BIT;
        }
    });
}
