#include <algorithm>
#include <bit>
#include <cstring>
#include <stdexcept>
#include "modeldata/CXMLParser.h"
#include "modeldata/EntryCodes.h"
#include "modeldata/ModelText.h"
#include "modeldata/PdlCommandTable.h"

static std::u16string NumberedName(const WCHAR* szFormat, SIZE_T nNumber) {
    WCHAR szName[32];
    FormatW(szName, std::size(szName), szFormat, nNumber);
    return szName;
}

// ---- device options -------------------------------------------------------------------------------------------------
void CXMLParser::CompileDeviceOptions() {
    static constexpr ModelField<MD_DEVICEOPTION> FIELDS[] = {
        NUMBER(StringID), NUMBER(Description), NUMBER(Path), NUMBER(Confliction), NUMBER(Requirement),
    };
    CompileItems(TEXT("Device_Options"), MD_KIND_DEVICEOPTION, FIELDS);
}

void CXMLParser::CompileEntryCodes() {
    const auto readAll = [this](const WCHAR* szSection, std::u16string_view element) {
        std::vector<DWORD> numbers;
        for (const ModelNode& item : GetSection(szSection).children) numbers.push_back(static_cast<DWORD>(ReadChildNumber(item, element)));
        return numbers;
    };
    const std::vector<DWORD> attributes = readAll(TEXT("Device_Options"), u"DeviceAttr");
    AddEntryCodes(std::vector<BYTE>(attributes.begin(), attributes.end()), readAll(TEXT("Input_Entry_Code"), u"MediaSource"),
                  readAll(TEXT("Output_Entry_Code"), u"OutputBin"), &m_records);
}

// ---- finishing ------------------------------------------------------------------------------------------------------
void CXMLParser::CompileFinishing() {
    static constexpr ModelField<MD_FINISHING> FIELDS[] = {
        YES_NO(Staple),      YES_NO(Collate),      YES_NO(Sort),         NUMBER(Punch),  YES_NO(BookletStitch),
        NUMBER(Direction),   NUMBER(MediaSize_FD), NUMBER(MediaSize_FU), YES_NO(Offset), YES_NO(BulkMailbox),
        YES_NO(StapleCount), NUMBER(MAXStapleA),   NUMBER(MAXStapleB),
    };
    CompileItems(TEXT("Finisher"), MD_KIND_FINISHING, FIELDS);
}

void CXMLParser::CompileMailBox() {
    static constexpr ModelField<MD_MAILBOX> FIELDS[] = {NUMBER(StringID), NUMBER(ValueID)};
    const auto isMailbox = [](const ModelNode& bin) { return static_cast<WORD>(ReadChildNumber(bin, u"Mailbox")) != 0; };
    if (std::ranges::any_of(GetSection(TEXT("Output")).children, isMailbox)) CompileItems(TEXT("Mail_Box"), MD_KIND_MAILBOX, FIELDS);
}

// ---- memory ---------------------------------------------------------------------------------------------------------
static WORD ReadSize(const ModelNode& item) {
    std::u16string_view text = item.text;
    return static_cast<WORD>(NextNumber(&text));
}

void CXMLParser::CompileSizes(const ModelNode& section, WORD wKind) {
    const std::vector<ModelNode>& items = section.children;
    auto* pSizes = m_records.Add<MD_MEMORY>(wKind, 0, items.size() * sizeof(MD_WORD));
    pSizes->SizeCount = static_cast<WORD>(items.size());
    std::ranges::transform(items, reinterpret_cast<MD_WORD*>(pSizes + 1), [](const ModelNode& item) { return MD_WORD{ReadSize(item)}; });
}

void CXMLParser::CompileMemory() {
    const ModelNode& section = GetSection(TEXT("Memory"));
    if (section.children.empty()) throw std::runtime_error("the section \"Memory\" has no sizes");
    CompileSizes(section, MD_KIND_MEMORY);
}

void CXMLParser::CompileRAMDisk() {
    static constexpr WORD SIZE_BY_MEMORY = 999;   // the entry at the position of the installed memory's size holds
    const ModelNode& section = GetSection(TEXT("RAM_Disk_Size_Deducted"));
    if (section.children.empty()) return;
    CompileSizes(section, MD_KIND_RAMDISK);
    m_records.GetBase()->RAMDiskSizeDeducted = section.children.size() == 1 ? ReadSize(section.children[0]) : SIZE_BY_MEMORY;
}

// ---- fonts ----------------------------------------------------------------------------------------------------------
void CXMLParser::CompileDriverFonts() {
    static constexpr SIZE_T MOST_FONTS = 1024;
    const ModelNode& section = GetSection(TEXT("Driver_Fonts"));
    m_records.GetBase()->Flags7.DriverFontsAbsent = section.children.empty();

    std::vector<MD_TEXTENTRY> fonts;
    std::u16string names;
    const auto addFont = [&](std::u16string_view text) {   // a number and a file name
        if (fonts.size() == MOST_FONTS) throw std::runtime_error("the section \"Driver_Fonts\" has more than 1,024 fonts");
        const WORD wNumber = static_cast<WORD>(NextNumber(&text));
        fonts.push_back({wNumber, static_cast<DWORD>(names.size() * sizeof(WCHAR))});
        names.append(NextToken(&text)).push_back(u'\0');
    };
    for (const ModelNode& item : section.children) {
        if (item.children.empty()) addFont(section.text);
        for (SIZE_T i = 0; i < item.children.size(); ++i)
            if (const ModelNode* pFont = item.FindChildLike(NumberedName(TEXT("FontFile%d"), i))) addFont(pFont->text);
    }

    const SIZE_T cbFonts = fonts.size() * sizeof(MD_TEXTENTRY), cbNames = names.size() * sizeof(WCHAR);
    const SIZE_T cbRecord = RoundUpToMultiple(sizeof(MD_DRIVERFONT) + cbFonts + cbNames, 4);
    auto* pRecord = m_records.Add<MD_DRIVERFONT>(MD_KIND_DRIVERFONT, 0, cbRecord - sizeof(MD_DRIVERFONT));
    pRecord->EntryCount = static_cast<WORD>(fonts.size());
    auto* pFont = reinterpret_cast<MD_TEXTENTRY*>(pRecord + 1);
    for (const MD_TEXTENTRY& font : fonts) *pFont++ = {font.Number, static_cast<DWORD>(font.Offset + sizeof(MD_DRIVERFONT) + cbFonts)};
    std::memcpy(pFont, names.data(), cbNames);
}

// ---- tables of numbers ----------------------------------------------------------------------------------------------
// Row after row, packed, until the used entries are written. A row's last number goes on to its end.
static void FillTable(const ModelNode& item, MD_BINARYTABLE* pTable) {
    BYTE* pEntry = reinterpret_cast<BYTE*>(pTable + 1);
    DWORD dwLeft = pTable->UsedEntries;
    for (DWORD dwRow = 0; dwLeft > 0; ++dwRow) {
        const ModelNode* pRow = item.FindChildLike(NumberedName(TEXT("Row%d"), dwRow));
        std::u16string_view numbers = pRow ? std::u16string_view(pRow->text) : std::u16string_view();
        const DWORD dwInRow = std::min<DWORD>(pTable->Columns, dwLeft);
        for (DWORD i = 0; i < dwInRow; ++i, pEntry += pTable->ByteSize) {
            const LONGLONG llNumber = ReadNumber(numbers, ReadAs::Number, 0, 0);
            std::memcpy(pEntry, &llNumber, pTable->ByteSize);
            numbers.remove_prefix(numbers.find(u',') + 1);   // nothing when there is no comma
        }
        dwLeft -= dwInRow;
    }
}

void CXMLParser::CompileBinaryTable() {
    static constexpr ULONGLONG MOST_ROWS = 4096, MOST_BYTES = 1024 * 1024;
    WORD wIndex = 0;
    for (const ModelNode& item : GetSection(TEXT("Binary_Table")).children) {
        const DWORD cbEntry = static_cast<DWORD>(ReadChildNumber(item, u"ByteSize", ReadAs::Number, 0, 1));
        const DWORD dwColumns = static_cast<DWORD>(ReadChildNumber(item, u"SizeXY", ReadAs::Number, 0, 1));
        const DWORD dwRows = static_cast<DWORD>(ReadChildNumber(item, u"SizeXY", ReadAs::Number, 1, 1));
        const ULONGLONG ullEntries = ULONGLONG{dwColumns} * dwRows;
        if (dwRows > MOST_ROWS || cbEntry > sizeof(DWORD) || ullEntries > MOST_BYTES / sizeof(DWORD))
            throw std::runtime_error("a table of the section \"Binary_Table\" is too large");
        const DWORD cbData = static_cast<DWORD>(ullEntries * cbEntry);
        auto* pTable = m_records.Add<MD_BINARYTABLE>(MD_KIND_BINARYTABLE, wIndex++, RoundUpToMultiple(cbData, 4));
        pTable->Columns = dwColumns;
        pTable->Rows = dwRows;
        pTable->ByteSize = static_cast<WORD>(cbEntry);
        pTable->DataSize = cbData;
        const auto dwUsed = static_cast<DWORD>(ReadChildNumber(item, u"UsedEntries", ReadAs::Number, 0, ullEntries));
        pTable->UsedEntries = std::min<DWORD>(dwUsed, static_cast<DWORD>(ullEntries));
        if (std::has_single_bit(cbEntry)) FillTable(item, pTable);   // numbers of 1, 2 and 4 bytes
    }
}

// ---- printer commands -----------------------------------------------------------------------------------------------
void CXMLParser::CompilePDLCommand() {
    static constexpr SIZE_T MOST_COMMANDS = 1024;
    WORD wIndex = 0;
    for (const ModelNode& item : GetSection(TEXT("PDL_Command")).children) {
        PdlCommandTable table;
        const ModelNode* pCommand;
        while ((pCommand = item.FindChildLike(NumberedName(TEXT("Command%d"), table.GetCount()))) && pCommand->text != u"0") {
            if (table.GetCount() == MOST_COMMANDS)
                throw std::runtime_error("a table of the section \"PDL_Command\" has more than 1,024 commands");
            table.Add(pCommand->text);
        }
        table.AppendTo(&m_records, wIndex++, static_cast<WORD>(ReadChildNumber(item, u"PdlID")),
                       static_cast<WORD>(ReadChildNumber(item, u"TypeID")));
    }
}
