/*
 * Converts models from a binary database of two files into compiled model files and checks the
 * records and result codes. The fixture keeps the database as raw record bytes by section, and
 * Convert lays out both files anew on each call, runs the conversion and reads the compiled block
 * back. Tests therefore edit the sections or the base record and convert again. Records returned
 * by Find point into that block and end with the next Convert. The last test deals with an XML
 * list of models and doesn't use Convert.
 */
#include "modeldata/CUdmFile.h"
#include <cstring>
#include "api/UdmRecords.h"
#include "common/Files.h"
#include "modeldata/ModelBlock.h"
#include "modeldata/ModelCache.h"
#include "tests/HostTest.h"

namespace {
using Bytes = std::vector<BYTE>;

// Appends the memory of each argument as it is. Arrays keep their full size because they are taken
// by reference, so a string brings its terminator. A vector must not be passed: its own object
// would be copied, not its elements.
template<class... Parts>
Bytes Join(const Parts&... parts) {
    Bytes bytes;
    (bytes.insert(bytes.end(), reinterpret_cast<const BYTE*>(&parts), reinterpret_cast<const BYTE*>(&parts) + sizeof parts), ...);
    return bytes;
}

// A database written record by record, with one model that has them all.
class CUdmFileTest : public HostTest {
protected:
    void SetUp() override {
        HostTest::SetUp();
        // Indexing the map creates these sections without records. They may be empty but not
        // absent, as the conversion fails once one is erased.
        for (const DWORD required : {MD_KIND_DEVICEOPTION, MD_KIND_PAPERSIZE, MD_KIND_MEDIATYPE, MD_KIND_PAPERSOURCE}) m_sections[required];
        m_base.Flags[2] = 1 << 30;   // ExtGroupIDFlag
    }
    // The version lies four bytes into a reserved field and is therefore copied bytewise.
    void SetVersion(WORD wVersion) { std::memcpy(m_base.FromReserved12 + 4, &wVersion, sizeof wVersion); }

    LONG Convert(const char* szModel = "MODEL", const char* szFile = "C:\\model.mdx") {
        // The base section is set before anything is counted, since the mask and the offsets below
        // depend on the number of sections.
        m_sections[MD_KIND_BASE] = {Join(m_base)};
        // The mask has one bit for each section: five sections give 0b11111.
        Bytes heads = Join(UDM_FILE{{'U', 'D', 'M', 'V'}, (1u << m_sections.size()) - 1, 0}), data, lists;
        for (const auto& [id, records] : m_sections) {
            // The position counts from the start of the file: file head, the heads of all
            // sections, then the data gathered so far. It has to be taken before this section's
            // own records are appended.
            const DWORD start = sizeof(UDM_FILE) + m_sections.size() * sizeof(UDM_SECTION) + data.size();
            const Bytes head = Join(UDM_SECTION{id, static_cast<WORD>(records.size()), 0, 0, start, 0});
            heads.insert(heads.end(), head.begin(), head.end());
            const Bytes list = Join(UDM_LIST{id, static_cast<WORD>(records.size()), 0});
            lists.insert(lists.end(), list.begin(), list.end());
            // The model's list names the records 0 to n-1 of the section, so the one model uses
            // them all.
            for (DWORD n = 0; n < records.size(); ++n) {
                data.insert(data.end(), records[n].begin(), records[n].end());
                const Bytes number = Join(n);
                lists.insert(lists.end(), number.begin(), number.end());
            }
        }
        const Bytes index =
            Join(UDM_INDEX{{'U', 'D', 'M', 'V'}, 1}, UDM_MODEL{"MODEL", static_cast<DWORD>(sizeof(UDM_MODEL) + lists.size())});
        EXPECT_TRUE(ReplaceFileBytes(u"C:\\models.mdu", {heads, data}));
        EXPECT_TRUE(ReplaceFileBytes(u"C:\\models.bin", {index, lists}));
        const LONG lResult = CUdmFile("C:\\models.mdu", "C:\\models.bin").CreateModelData(szModel, szFile);
        // Read from the usual path even if szFile names another or none, so after a refused
        // conversion this shows what the earlier one left.
        m_block = ReadCompiledModel(u"C:\\model.mdx");
        return lResult;
    }
    template<class Record>
    const Record* Find(WORD wKind, WORD wIndex = 0) {
        // The ModelBlock is a temporary view; the returned record lies in m_block and outlives it.
        return reinterpret_cast<const Record*>(ModelBlock(m_block).Find(wKind, wIndex));
    }

    UDM_BASE m_base{};
    std::map<DWORD, std::vector<Bytes>> m_sections;
    Bytes m_block;
};
}

TEST_F(CUdmFileTest, EntryCodesAreCombinedFromDatabaseVersion1000On) {
    // Bit 0 means that the option changes the sources, bit 1 the bins. So options 0 and 2 count
    // for the sources, 1 and 2 for the bins.
    for (const WORD changes : {1, 2, 3}) m_sections[MD_KIND_DEVICEOPTION].push_back(Join(UDM_DEVICEOPTION{0, 0, 0, changes, 0, 0}));
    for (const DWORD code : {10, 11, 12, 13}) {
        m_sections[UDM_INPUT_CODES].push_back(Join(code));
        m_sections[UDM_OUTPUT_CODES].push_back(Join(code + 10));
    }
    m_sections[MD_KIND_ENTRYCODE] = {Join(DWORD{7}, DWORD{8}, DWORD{9})};
    SetVersion(1000);
    ASSERT_EQ(Convert(), 0);
    // Mask 0b101 has options 0 and 2 installed. Both change sources, which gives index 0b11 and
    // code 13. Of the bin changers only the second is there, index 0b10, hence code 22.
    const auto* pCode = Find<MD_ENTRYCODE>(MD_KIND_ENTRYCODE, 0b101);
    ASSERT_TRUE(pCode);
    EXPECT_EQ(pCode->InputEntryCode, 13u);    // the first and the second option that change the sources
    EXPECT_EQ(pCode->OutputEntryCode, 22u);   // the second one of those that change the bins
    EXPECT_FALSE(Find<MD_ENTRYCODE>(MD_KIND_ENTRYCODE, 8));

    // Below version 1000 the stored entry code is taken instead, and the combinations are not
    // made.
    SetVersion(999);
    ASSERT_EQ(Convert(), 0);
    EXPECT_EQ(Find<MD_ENTRYCODE>(MD_KIND_ENTRYCODE)->OptionMask, 7u);
    EXPECT_FALSE(Find<MD_ENTRYCODE>(MD_KIND_ENTRYCODE, 1));

    SetVersion(1000);
    // Seventeen options are too many to combine, so the whole conversion is refused.
    m_sections[MD_KIND_DEVICEOPTION].resize(17, Join(UDM_DEVICEOPTION{}));
    EXPECT_EQ(Convert(), CUdmFile::RESULT_NOT_CONVERTED);
}

TEST_F(CUdmFileTest, TextsMoveWithTheirTables) {
    const WCHAR name[] = u"font.fdf";
    const DWORD size = sizeof(UDM_STRINGTABLE) + sizeof(MD_TEXTENTRY) + sizeof name;
    // The text follows the one entry directly, so its offset is the size less the text. In the
    // next table the offset equals the size and points just past the end; the third claims 100
    // entries but has room for one.
    const Bytes good = Join(UDM_STRINGTABLE{size, 5, 1}, MD_TEXTENTRY{77, size - sizeof name}, name);
    const Bytes outside = Join(UDM_STRINGTABLE{size, 5, 1}, MD_TEXTENTRY{78, size}, name);
    const Bytes tooMany = Join(UDM_STRINGTABLE{size, 5, 100}, MD_TEXTENTRY{79, size - sizeof name}, name);
    m_sections[MD_KIND_STRINGTABLE] = {outside, good, tooMany};
    ASSERT_EQ(Convert(), 0);
    const auto* pTable = Find<MD_STRINGTABLE>(MD_KIND_STRINGTABLE, 1);
    ASSERT_TRUE(pTable);
    // The compiled record is 8 bytes larger than the one in the database, so the text offsets must
    // be shifted too; the lookup of the name below checks that.
    EXPECT_EQ(pTable->Header.Size, size + 8);
    EXPECT_EQ(GetTexts(pTable)[0].Number, 77);
    EXPECT_EQ(GetRecordTextW(&pTable->Header, GetTexts(pTable)[0].Offset), name);
    // Damaged tables are dropped singly, and the good one keeps its index 1.
    EXPECT_FALSE(Find<MD_STRINGTABLE>(MD_KIND_STRINGTABLE, 0));
    EXPECT_FALSE(Find<MD_STRINGTABLE>(MD_KIND_STRINGTABLE, 2));
}

TEST_F(CUdmFileTest, HeaderTellsNumberAndLanguageLevel) {
    m_base.Flags[1] = 9 << 9;   // ThreeDDataShortNumber
    m_base.Flags[2] = 0;
    // With both levels set, the higher one goes into the file's first line.
    m_base.LanguageLevel2 = m_base.LanguageLevel3 = 1;
    ASSERT_EQ(Convert(), 0);
    EXPECT_EQ(Find<MD_BASE>(MD_KIND_BASE)->ThreeDDataNumber, 9);
    Bytes file;
    ASSERT_TRUE(ReadFileBytes(u"C:\\model.mdx", &file));
    EXPECT_STREQ(reinterpret_cast<const char*>(file.data()), "*LanguageLevel: \"3\"\r\n");
    // The line sits in a head of 48 bytes, ended by a zero so that it can be compared as a string.
    EXPECT_EQ(file.size(), 48 + m_block.size());
}

TEST_F(CUdmFileTest, ResultsNameWhatFailedAndKeepTheOldFile) {
    ASSERT_EQ(Convert(), CUdmFile::RESULT_WRITTEN);
    const Bytes old = m_block;
    EXPECT_EQ(Convert("MODEL2"), CUdmFile::RESULT_UNKNOWN_MODEL);
    EXPECT_EQ(Convert(nullptr), CUdmFile::RESULT_NO_MODEL_NAME);
    EXPECT_EQ(Convert("MODEL", nullptr), CUdmFile::RESULT_NO_FILE_NAME);
    EXPECT_EQ(Convert("MODEL", "C:\\missing\\model.mdx"), CUdmFile::RESULT_NOT_WRITTEN);
    m_sections.erase(MD_KIND_DEVICEOPTION);
    EXPECT_EQ(Convert(), CUdmFile::RESULT_NOT_CONVERTED);
    EXPECT_EQ(CUdmFile("C:\\missing", "C:\\models.bin").CreateModelData("MODEL", "C:\\model.mdx"), CUdmFile::RESULT_NO_RECORD_FILE);
    EXPECT_EQ(CUdmFile("C:\\models.mdu", "C:\\missing").CreateModelData("MODEL", "C:\\model.mdx"), CUdmFile::RESULT_NO_MODEL_INDEX);
    // Each Convert above has read the file again, so this compares what the refused ones left with
    // the first result.
    EXPECT_EQ(m_block, old);
}

TEST_F(CUdmFileTest, ListOfModelsAnswersWhatIsMissing) {
    // The search has to pass a comment and a model without a name before it reaches A. Names are
    // compared by case, so "a" is unknown.
    const std::string list = "<list><!-- none --><model/><model name='A'><X>1</X></model></list>";
    ASSERT_TRUE(ReplaceFileBytes(u"C:\\models.xmu", {{reinterpret_cast<const BYTE*>(list.data()), list.size()}}));
    CUdmFile models("C:\\models.xmu");
    EXPECT_EQ(models.WriteModelListXml("A", "C:\\a.xml"), CUdmFile::RESULT_WRITTEN);
    EXPECT_EQ(models.WriteModelListXml("a", "C:\\b.xml"), CUdmFile::RESULT_UNKNOWN_MODEL);
    // An unknown model must not leave an empty file behind.
    EXPECT_FALSE(OpenForReading(u"C:\\b.xml"));
    EXPECT_EQ(models.WriteModelListXml("A", "C:\\missing\\a.xml"), CUdmFile::RESULT_NOT_WRITTEN);
    EXPECT_EQ(CUdmFile("C:\\missing.xmu").WriteModelListXml("A", "C:\\b.xml"), CUdmFile::RESULT_NOT_WRITTEN);
}
