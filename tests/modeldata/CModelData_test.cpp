/*
 * Compiles model texts into a binary cache file and checks the records in it, as well as when the
 * cache is rewritten and when a text is refused. Each test works with three files: a driver file,
 * the UTF-16 text and the compiled result. Compile writes the text, runs the update and returns a
 * view of the block behind the 16-byte head; Get then looks up typed records in it. The bytes stay
 * in the fixture, so the view and the records taken from it last only until the next Compile.
 */
#include "modeldata/CModelData.h"
#include "common/Bytes.h"
#include "common/Files.h"
#include "modeldata/ModelBlock.h"
#include "tests/HostTest.h"

namespace {
class CModelDataTest : public HostTest {
protected:
    void SetUp() override {
        HostTest::SetUp();
        // The driver must exist before the first update, since its write time helps to decide
        // whether the cache is still current.
        WriteDriver("driver");
    }
    static void WriteDriver(std::string_view text) {
        ASSERT_TRUE(ReplaceFileBytes(u"C:\\driver.dll", {{reinterpret_cast<const BYTE*>(text.data()), text.size()}}));
    }
    static void WriteText(std::u16string_view text) {
        const WCHAR chMark = 0xFEFF;
        // The byte-order mark goes first because a text without it is refused. The length is
        // doubled since a UTF-16 unit has two bytes.
        ASSERT_TRUE(ReplaceFileBytes(u"C:\\model.mds", {AsBytes(chMark), {reinterpret_cast<const BYTE*>(text.data()), text.size() * 2}}));
    }
    BOOL Update() { return m_model.UpdateCacheFile("C:\\driver.dll", "C:\\model.mds", "C:\\model.mdx"); }

    ModelBlock Compile(std::u16string_view text) {
        WriteText(text);
        EXPECT_TRUE(Update()) << m_model.GetError();
        m_file.clear();
        ReadFileBytes(u"C:\\model.mdx", &m_file);
        ModelBlock block{std::span(m_file).subspan(16)};
        EXPECT_TRUE(block.IsWhole());
        return block;
    }
    template<class Record>
    const Record& Get(const ModelBlock& block, WORD wKind, WORD wIndex = 0) {
        // A failed lookup is reported and then answered with a zeroed record, so the caller's next
        // field access doesn't follow a null pointer.
        static const Record missing{};
        const MD_RECORD* pRecord = block.Find(wKind, wIndex);
        EXPECT_TRUE(pRecord) << wKind << ' ' << wIndex;
        return pRecord ? *reinterpret_cast<const Record*>(pRecord) : missing;
    }

    CModelData m_model;
    std::vector<BYTE> m_file;
};
}

TEST_F(CModelDataTest, KeysBecomeFieldsAndMissingOnesDefaults) {
    // Section and key names are matched without regard to case, and a heading inside a comment
    // opens no section. Numbers may be hexadecimal or binary and end at the first character that
    // doesn't fit, so 0b101x is 5. A value of -1 ends up as 65535 in a WORD.
    const ModelBlock block = Compile(
        u"// [RESOLUTION 0] in a comment\r\n"
        u"[resolution 0]\r\nstringid\t=0x1F\r\n Resolution = 1,1\r\nDitherCOThresh = -1\r\nDitherDOThresh = 0b101x\r\nColorFormat = "
        u"none\r\n"
        u"[RESOLUTION 1]\r\nResolution = 600, 1200 // dpi\r\nColorFormat=2\r\n"
        u"[RESOLUTION 3]\r\n"
        u"[MEDIA_TYPE 0]\r\nStaple = 50\r\nFold=7\r\n"
        u"[DEFAULT_RESOLUTION 0]\r\nNumRes = 12\r\nRangeRes = 0,1\r\n");
    const auto& first = Get<MD_RESOLUTION>(block, MD_KIND_RESOLUTION);
    EXPECT_EQ(first.StringID, 31);
    EXPECT_EQ(first.ResolutionX, 300);   // an indented key is none
    EXPECT_EQ(first.DitherCOThresh, 65535);
    EXPECT_EQ(first.DitherDOThresh, 5);
    EXPECT_EQ(first.ErrorDiffTransfer, 65535);
    EXPECT_EQ(first.ColorFormat, 1);
    const auto& second = Get<MD_RESOLUTION>(block, MD_KIND_RESOLUTION, 1);
    EXPECT_EQ(second.ResolutionX, 600);
    EXPECT_EQ(second.ResolutionY, 1200);
    EXPECT_EQ(second.ColorFormat, 2);
    // Section 2 is absent, so section 3 yields no record.
    EXPECT_FALSE(block.Find(MD_KIND_RESOLUTION, 3));
    // The 50 given for Staple is stored as 1, whereas Fold keeps its 7.
    EXPECT_EQ(Get<MD_MEDIATYPE>(block, MD_KIND_MEDIATYPE).Staple, 1);
    EXPECT_EQ(Get<MD_MEDIATYPE>(block, MD_KIND_MEDIATYPE).Fold, 7);
    const auto& offered = Get<MD_PDLRESOLUTION>(block, MD_KIND_PDLRESOLUTION);
    // A count of 12 is cut to the eight places of the array. Places that the text doesn't fill,
    // such as the last, hold 2.
    EXPECT_EQ(offered.NumRes, 8);
    EXPECT_EQ(offered.RangeRes[1], 1);
    EXPECT_EQ(offered.RangeRes[7], 2);
}

TEST_F(CModelDataTest, ListsAndCommands) {
    // Size10 stands between Size0 and Size1 and must not be taken for either. Command 1 continues
    // over the next lines, where its two quoted parts are joined; in command 2 the line break
    // inside the quotes is dropped and the comma kept.
    const ModelBlock block = Compile(
        u"[MEM_SIZE]\r\nSize0=64\r\nSize10=1\r\nSize1=128\r\nSize2=\r\n"
        u"[PDL_COMMAND 0]\r\nPdlID=1\r\nTypeID=2\r\n"
        u"command0 = 27,5\r\n"
        u"command1 = 28,\r\n\t\"AB\"  \r\n  \"CD\"\r\n"
        u"command2 = 29, \"a,\r\nb\"\r\n"
        u"command3 =\r\ncommand4 = 30,1\r\n"
        u"[COMMAND_ORDER 0]\r\n[COMMAND_ORDER 1]\r\nC0=5,1\r\nC1=0xFFFF\r\n");
    const auto sizes = GetSizes(&Get<MD_MEMORY>(block, MD_KIND_MEMORY));
    // The empty Size2 still counts as an entry, unlike an empty command.
    ASSERT_EQ(sizes.size(), 3u);
    EXPECT_EQ(sizes[1].Value, 128);

    const auto& table = Get<MD_PDLCOMMAND>(block, MD_KIND_PDLCOMMAND);
    const auto commands = GetCommands(&table);
    // A command's value is either a number or, with the flag bit set, the offset of its text in
    // the record; the bit has to be cleared before the offset is used.
    const auto text = [&](int n) { return GetRecordTextA(&table.Header, commands[n].Value & ~MD_COMMAND_IS_TEXT); };
    ASSERT_EQ(commands.size(), 3u);   // an empty value ends the list
    EXPECT_EQ(table.TypeID, 2);
    EXPECT_EQ(commands[0].Value, 5u);
    EXPECT_EQ(commands[1].CommandID, 28);
    EXPECT_EQ(text(1), "ABCD");
    EXPECT_EQ(text(2), "a,b");

    const auto order = GetOrder(&Get<MD_COMMANDORDER>(block, MD_KIND_COMMANDORDER, 1));
    ASSERT_EQ(order.size(), 2u);
    // The second number goes into the top bit: 5,1 becomes 0x8005. Without it the top bit is
    // cleared, so 0xFFFF becomes 0x7FFF.
    EXPECT_EQ(order[0].Value, 0x8005);
    EXPECT_EQ(order[1].Value, 0x7FFF);
}

TEST_F(CModelDataTest, IsCompiledAgainOnlyAfterAChange) {
    Compile(u"[MEM_SIZE]\r\nSize0=1\r\n");
    const auto setTime = [this](const char* file, int seconds) {
        std::filesystem::last_write_time(m_folder / "C" / file,
                                         std::filesystem::file_time_type::clock::now() - std::chrono::seconds(seconds));
    };
    FILETIME before, after;
    const auto update = [&] {
        ASSERT_TRUE(GetWriteTime(u"C:\\model.mdx", &before));
        EXPECT_TRUE(Update());
        ASSERT_TRUE(GetWriteTime(u"C:\\model.mdx", &after));
    };
    update();
    // Nothing has changed since the compilation, so the file must not have been written again.
    EXPECT_EQ(CompareFileTime(&before, &after), 0);
    for (const char* file : {"driver.dll", "model.mds"}) {
        // The time is moved into the past, so a check for files newer than the cache would miss
        // it; any different time has to count.
        setTime(file, 100);
        update();
        EXPECT_NE(CompareFileTime(&before, &after), 0) << file;
    }
    const std::vector<BYTE> whole = m_file;
    // Text and driver are unchanged here, so only the file's own length can reveal that it must be
    // rebuilt.
    std::filesystem::resize_file(m_folder / "C" / "model.mdx", whole.size() - 1);   // as a full disk leaves it
    EXPECT_TRUE(Update());
    ASSERT_TRUE(ReadFileBytes(u"C:\\model.mdx", &m_file));
    EXPECT_EQ(m_file.size(), whole.size());
}

TEST_F(CModelDataTest, ARefusedTextKeepsTheOldFile) {
    Compile(u"[MEM_SIZE]\r\nSize0=1\r\n");
    // The first text starts its list at Size1 without a Size0; the second has a command text of
    // 2000 characters.
    for (const std::u16string& text :
         {std::u16string(u"[MEM_SIZE]\r\nSize1=1\r\n"), u"[PDL_COMMAND 0]\r\ncommand0=1,\"" + std::u16string(2000, u'x') + u"\"\r\n"}) {
        WriteText(text);
        EXPECT_FALSE(Update());
        EXPECT_NE(m_model.GetError(), "");
        std::vector<BYTE> file;
        EXPECT_TRUE(ReadFileBytes(u"C:\\model.mdx", &file));
        // A refusal must leave the earlier file as it was, byte for byte.
        EXPECT_EQ(file, m_file);
    }
    ASSERT_TRUE(ReplaceFileBytes(u"C:\\model.mds", {AsBytes("[MEM_SIZE]\r\nSize0=1\r\n")}));   // no byte-order mark
    EXPECT_FALSE(Update());
    ASSERT_TRUE(ReplaceFileBytes(u"C:\\model.mds", {}));
    EXPECT_FALSE(Update());
}
