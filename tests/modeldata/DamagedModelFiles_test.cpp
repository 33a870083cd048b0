// Model files as a failing disk, a broken download or an attacker may leave them: refused or read in part, never harmful.
#include <cstring>
#include <random>
#include "common/Files.h"
#include "modeldata/CMDXData.h"
#include "modeldata/CModelData.h"
#include "modeldata/CUdmFile.h"
#include "modeldata/ModelBlock.h"
#include "modeldata/ModelCache.h"
#include "samples/writers/ModelWriters.h"
#include "tests/Folders.h"
#include "tests/HostTest.h"

namespace {
using Bytes = std::vector<BYTE>;

// Compiles one good description for each test. The tests then damage copies of its block or of
// files made from it.
class DamagedModelFiles : public HostTest {
protected:
    // The base comes first, as m_folder is used right after it. Loading the description also
    // leaves a cache file behind, and the Caches test relies on that: it reads this file before it
    // writes one.
    void SetUp() override {
        HostTest::SetUp();
        std::filesystem::copy_file(MODULE_FOLDER + "/SMPM1120.XML", m_folder / "C" / "model.XML");
        m_block = LoadModelDescription("Test", u"C:\\model.XML");
        ASSERT_FALSE(m_block.empty());
    }

    // Works on a copy, so the good original serves every round. One of four kinds of damage is
    // picked with equal chance. The input needs at least 6 bytes, else a limit handed to below can
    // drop to zero or wrap round.
    Bytes Damage(Bytes file) {
        const auto below = [this](SIZE_T limit) { return std::uniform_int_distribution<SIZE_T>(0, limit - 1)(m_random); };
        switch (below(4)) {
            case 0:
                file.resize(below(file.size()));
                break;
            case 1:
                // One to eight flips. Two may hit the same bit and cancel out, so a file can come
                // back unharmed.
                for (SIZE_T n = below(8) + 1; n; --n) file[below(file.size())] ^= 1 << below(8);
                break;
            case 2:   // counts, sizes and offsets at their limits
                for (SIZE_T n = below(4) + 1; n; --n) {
                    const DWORD values[] = {0, 1, 0xFFFF, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF, static_cast<DWORD>(file.size())};
                    // Even offsets only. With 100 bytes, below(48) times 2 gives at most 94, so
                    // the four bytes end at 98, still inside the file.
                    std::memcpy(&file[below(file.size() / 2 - 2) * 2], &values[below(std::size(values))], sizeof(DWORD));
                }
                break;
            case 3:
                for (SIZE_T n = below(file.size()); n < file.size(); ++n) file[n] = static_cast<BYTE>(m_random());
                break;
        }
        return file;
    }
    // A failed assertion leaves only this function, not the test that called it.
    static void Write(const WCHAR* szPath, const Bytes& bytes) {
        DeleteFileW(szPath);   // replacing a file waits for the disk, writing a new one doesn't
        ASSERT_TRUE(ReplaceFileBytes(szPath, {bytes}));
    }

    // The fixed seed gives a test the same damage on every run, so a failure can be repeated.
    std::mt19937 m_random{1120};
    Bytes m_block;
};

// The vector has room for exactly the records of this kind, so the fill must write and report that
// many entries, even when there are none.
template<class Entry, class Fill>
void FillTable(const CMDXData& model, ModelRecordKind nKind, Fill fill) {
    std::vector<Entry> entries(model.GetRecords(nKind).size());
    EXPECT_EQ((model.*fill)(entries.data()), entries.size());
}

// Runs after failed loads too: such a model still has to answer, with tables that match its
// records and no header copied if it has none.
void AskEverything(const CMDXData& model) {
    FillTable<MEDIA_TABLE_ENTRY>(model, MD_KIND_PAPERSIZE, &CMDXData::GetPaperSizeTable);
    FillTable<MEDIA_TABLE_ENTRY_EX>(model, MD_KIND_PAPERSIZE, &CMDXData::GetPaperSizeTableEx);
    FillTable<OUTPUTBIN_TABLE_ENTRY>(model, MD_KIND_OUTPUTBIN, &CMDXData::GetOutputBinTable);
    FillTable<MEDIASOURCE_TABLE_ENTRY>(model, MD_KIND_PAPERSOURCE, &CMDXData::GetMediaSourceTable);
    FillTable<DEVICE_OPTION_INFO>(model, MD_KIND_DEVICEOPTION, &CMDXData::GetDeviceOptionTable);
    DWORD sum = 0;
    for (const MD_WORD& size : model.GetMemorySizes()) sum += size.Value;
    for (WORD pdl = 0; pdl < 12; ++pdl) model.IsPDLResolutionSupported(pdl, 99);
    BYTE header[sizeof(MD_BASE)];
    EXPECT_EQ(model.CopyHeaderRecord(header), model.GetHeaderRecord() != nullptr);
}
}

TEST_F(DamagedModelFiles, CompiledModelData) {
    Bytes file(16);
    file.insert(file.end(), m_block.begin(), m_block.end());
    int loaded = 0;
    testing::internal::CaptureStdout();
    for (int i = 0; i < 500; ++i) {
        Write(u"C:\\damaged.mdx", Damage(file));
        CMDXData model;
        model.SetEntryCode(1);
        loaded += model.LoadModelFileW(u"C:\\damaged.mdx");
        AskEverything(model);
    }
    EXPECT_NE(testing::internal::GetCapturedStdout().find("Invalid MD_SIGNATURE\n"), std::string::npos);
    // Guards against a test that passes because every file was refused: enough damaged files must
    // still load.
    EXPECT_GT(loaded, 30);
}

TEST_F(DamagedModelFiles, SectionedText) {
    const Bytes text = WriteSectionedText(ModelBlock(m_block));
    Write(u"C:\\driver.dll", {0});
    int compiled = 0;
    for (int i = 0; i < 400; ++i) {
        Write(u"C:\\damaged.mds", Damage(text));
        // A file left by an earlier round could otherwise pass for this round's result.
        DeleteFileW(u"C:\\damaged.mdx");
        CModelData model;
        // Refusing the text is fine. Only an accepted one has to give a whole block.
        if (!model.UpdateCacheFile("C:\\driver.dll", "C:\\damaged.mds", "C:\\damaged.mdx")) continue;
        Bytes result = ReadCompiledModel(u"C:\\damaged.mdx");
        EXPECT_TRUE(ModelBlock(result).IsWhole());
        ++compiled;
    }
    EXPECT_GT(compiled, 25);
}

TEST_F(DamagedModelFiles, BinaryDatabase) {
    UdmWriter writer;
    writer.AddModel("MODEL", ModelBlock(m_block));
    const Bytes records = writer.GetRecordFile(), index = writer.GetModelIndex();
    int converted = 0;
    for (int i = 0; i < 500; ++i) {
        // One of the two files is damaged per round: the index when i is 0, 3, 6 and so on, else
        // the records. Bad records thus meet a good index and the other way round.
        Write(u"C:\\damaged.mdu", i % 3 ? Damage(records) : records);
        Write(u"C:\\damaged.bin", i % 3 ? index : Damage(index));
        DeleteFileW(u"C:\\damaged.mdx");
        if (CUdmFile("C:\\damaged.mdu", "C:\\damaged.bin").CreateModelData("MODEL", "C:\\damaged.mdx") != CUdmFile::RESULT_WRITTEN)
            continue;
        Bytes result = ReadCompiledModel(u"C:\\damaged.mdx");
        EXPECT_TRUE(ModelBlock(result).IsWhole());
        ++converted;
    }
    EXPECT_GT(converted, 30);
}

TEST_F(DamagedModelFiles, Caches) {
    constexpr WCHAR CACHE[] = u"C:\\Users\\Default\\AppData\\Local\\Velmora\\MODEL.bin";
    Bytes cache;
    ASSERT_TRUE(ReadFileBytes(CACHE, &cache));
    for (int i = 0; i < 400; ++i) {
        DeleteModelCache(u"C:\\model.XML");   // else the process knows the model already
        Write(CACHE, Damage(cache));
        Bytes read = ReadModelCache("Test", u"C:\\model.XML");
        // A damaged cache either counts as absent or gives a block of the right length. The
        // content isn't compared.
        EXPECT_TRUE(read.empty() || read.size() == m_block.size());
        DeleteModelCache(u"C:\\model.XML");
        // Here the cache is written by the regular function, but around a damaged block. What
        // comes back must be whole, or nothing.
        WriteModelCache("Test", u"C:\\model.XML", Damage(m_block));
        read = ReadModelCache("Test", u"C:\\model.XML");
        EXPECT_TRUE(read.empty() || ModelBlock(read).IsWhole());
    }
}
