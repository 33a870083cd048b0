// The sample models in all forms in which models are delivered: each gives the same block, as far as it can carry it.
#include <cstring>
#include <fstream>
#include <sstream>
#include "api/UdmRecords.h"
#include "common/Files.h"
#include "modeldata/CModelData.h"
#include "modeldata/CUdmFile.h"
#include "modeldata/ModelBlock.h"
#include "modeldata/ModelCache.h"
#include "samples/writers/ModelWriters.h"
#include "tests/Folders.h"
#include "tests/HostTest.h"

namespace {
using Bytes = std::vector<BYTE>;

class SampleModels : public HostTest, public testing::WithParamInterface<const char*> {
protected:
    void SetUp() override {
        HostTest::SetUp();
        for (const char* model : {"SMPC1412", "SMPM1120"})
            std::filesystem::copy_file(MODULE_FOLDER + "/" + std::string(model) + ".XML", m_folder / "C" / (std::string(model) + ".XML"));
        m_description = CompileDescription(GetParam());
        ASSERT_FALSE(m_description.empty());
    }
    static Bytes CompileDescription(std::string model) {
        const std::u16string path = u"C:\\" + std::u16string(model.begin(), model.end()) + u".XML";
        return LoadModelDescription("Test", path.c_str());
    }
    static void Write(const WCHAR* szPath, const Bytes& bytes) { ASSERT_TRUE(ReplaceFileBytes(szPath, {bytes})); }

    Bytes m_description;   // compiled
};

ModelBlock Block(Bytes& bytes) { return ModelBlock(bytes); }

template<class Record>
void ClearFrom(MD_RECORD* pRecord, SIZE_T nOffset) {
    std::memset(reinterpret_cast<BYTE*>(pRecord) + nOffset, 0, sizeof(Record) - nOffset);
}

// Records of the same kinds in the same order, compared one by one so that a difference names its record.
void ExpectEqual(Bytes& left, Bytes& right) {
    auto other = Block(right).begin();
    for (const MD_RECORD* pRecord : Block(left)) {
        ASSERT_NE(other, Block(right).end());
        const MD_RECORD* pOther = *other;
        ++other;
        ASSERT_EQ(pRecord->Size, pOther->Size) << "kind " << pRecord->Kind << ", index " << pRecord->Index;
        const BYTE *pBytes = reinterpret_cast<const BYTE*>(pRecord), *pOtherBytes = reinterpret_cast<const BYTE*>(pOther);
        const SIZE_T nDifferent = std::mismatch(pBytes, pBytes + pRecord->Size, pOtherBytes).first - pBytes;
        EXPECT_EQ(nDifferent, pRecord->Size) << "kind " << pRecord->Kind << ", index " << pRecord->Index << ": first differing byte";
    }
    EXPECT_EQ(left.size(), right.size());
}
}

INSTANTIATE_TEST_SUITE_P(, SampleModels, testing::Values("SMPC1412", "SMPM1120"));

TEST_P(SampleModels, CompileToTheSameBytesEveryTime) {
    const std::u16string path = u"C:\\" + std::u16string(GetParam(), GetParam() + std::strlen(GetParam())) + u".XML";
    ASSERT_TRUE(DeleteModelCache(path.c_str()));
    EXPECT_EQ(CompileDescription(GetParam()), m_description);
}

TEST_P(SampleModels, SectionedTextCarriesItsKinds) {
    Write(u"C:\\driver.dll", {0});
    Write(u"C:\\model.mds", WriteSectionedText(Block(m_description)));
    CModelData text;
    ASSERT_TRUE(text.UpdateCacheFile("C:\\driver.dll", "C:\\model.mds", "C:\\model.mdx")) << text.GetError();
    Bytes compiled = ReadCompiledModel(u"C:\\model.mdx");

    Bytes expected;
    for (MD_RECORD* pRecord : Block(m_description)) {
        switch (pRecord->Kind) {
            case MD_KIND_MEDIATYPE:
                ClearFrom<MD_MEDIATYPE>(pRecord, offsetof(MD_MEDIATYPE, FoldZ));
                break;
            case MD_KIND_OUTPUTBIN:
            case MD_KIND_RESOLUTION:
            case MD_KIND_PDLRESOLUTION:
            case MD_KIND_MEMORY:
            case MD_KIND_RAMDISK:
            case MD_KIND_MAILBOX:
            case MD_KIND_PDLCOMMAND:
                break;
            default:
                continue;
        }
        const BYTE* pBytes = reinterpret_cast<const BYTE*>(pRecord);
        expected.insert(expected.end(), pBytes, pBytes + pRecord->Size);
    }
    ExpectEqual(expected, compiled);
}

TEST_P(SampleModels, BinaryDatabaseCarriesAllButNewerFields) {
    UdmWriter writer;
    for (const char* model : {"SMPC1412", "SMPM1120"}) {
        Bytes block = CompileDescription(model);
        writer.AddModel(model, Block(block));
    }
    Write(u"C:\\models.mdu", writer.GetRecordFile());
    Write(u"C:\\models.bin", writer.GetModelIndex());
    ASSERT_EQ(CUdmFile("C:\\models.mdu", "C:\\models.bin").CreateModelData(GetParam(), "C:\\model.mdx"), CUdmFile::RESULT_WRITTEN);
    Bytes converted = ReadCompiledModel(u"C:\\model.mdx");

    for (MD_RECORD* pRecord : Block(m_description)) {
        if (pRecord->Kind == MD_KIND_MEDIATYPE) ClearFrom<MD_MEDIATYPE>(pRecord, offsetof(MD_MEDIATYPE, FoldZ));
        if (pRecord->Kind == MD_KIND_PAPERSIZE) ClearFrom<MD_PAPERSIZE>(pRecord, offsetof(MD_PAPERSIZE, FoldZ));
        if (pRecord->Kind != MD_KIND_BASE) continue;
        auto& base = *reinterpret_cast<MD_BASE*>(pRecord);
        base.DatabaseVersion = UDM_VERSION_CODE_TABLES;
        base.Flags7.Chapter_page_insert = base.Flags7.TwoColorDevice = 0;
        const DWORD dwMoire = base.Flags8.Moire_Prevention, dwNewImaging = base.Flags8.New_Imaging;
        base.dwFlags8 = base.dwFlags9 = 0;
        base.Flags8.Moire_Prevention = dwMoire, base.Flags8.New_Imaging = dwNewImaging;
        ClearFrom<MD_BASE>(pRecord, offsetof(MD_BASE, ExtDummy));
    }
    ExpectEqual(m_description, converted);
}

TEST_P(SampleModels, ListOfAllModelsGivesBackEachDescription) {
    std::string list = "<?xml version=\"1.0\"?>\n<list>";
    for (const char* model : {"SMPC1412", "SMPM1120"}) {
        std::stringstream text;
        text << std::ifstream(m_folder / "C" / (std::string(model) + ".XML")).rdbuf();
        const std::string description = text.str();
        const std::size_t start = description.find("<model "), name = description.find("name=\"", start) + 6;
        std::string element = description.substr(start, description.find("</models>") - start);
        element.replace(name - start, description.find('"', name) - name, model);
        list += element;
    }
    list += "</list>";
    Write(u"C:\\models.xmu", Bytes(list.begin(), list.end()));
    ASSERT_EQ(CUdmFile("C:\\models.xmu").WriteModelListXml(GetParam(), "C:\\exported.xml"), CUdmFile::RESULT_WRITTEN);

    Bytes exported;
    ASSERT_TRUE(ReadFileBytes(u"C:\\exported.xml", &exported));
    std::u16string text(exported.size() / 2, u'\0');
    std::memcpy(text.data(), exported.data(), exported.size());
    EXPECT_TRUE(text.starts_with(u"\uFEFF<?xml version=\"1.0\" encoding=\"UTF-16\" standalone=\"yes\"?>\r\n<models><model "));
    EXPECT_TRUE(text.ends_with(u"</model>\r\n</models>"));
    EXPECT_EQ(CompileDescription("exported"), m_description);
}
