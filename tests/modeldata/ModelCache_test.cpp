/*
 * Checks when a compiled model may be taken from its cache file and when it must be compiled
 * again. The tests write a description with a certain Max_Copy, load it through CMDXData and read
 * the number back, which tells whose data was used. Between loads they change content, times,
 * folder or the cache itself. The numbers have one digit each, so the descriptions don't differ in
 * size.
 */
#include "modeldata/ModelCache.h"
#include "common/Files.h"
#include "modeldata/CMDXData.h"
#include "modeldata/ModelBlock.h"
#include "tests/modeldata/ModelDescription.h"

namespace {
// The dots in the folder and in the name matter: only the last extension is replaced for the
// cache's name. The folder isn't part of that name.
constexpr WCHAR DESCRIPTION[] = u"C:\\folder.1\\Own.Model.xml";
constexpr WCHAR CACHE[] = u"C:\\Users\\Default\\AppData\\Local\\Velmora\\OWN.MODEL.bin";

class ModelCache : public HostTest {
protected:
    void SetUp() override {
        HostTest::SetUp();
        std::filesystem::create_directories(m_folder / "C/folder.1");
    }
    // The member hides the free function of the same name, hence the leading colons.
    static void Describe(int copies) { Write(::Describe({{"Max_Copy", std::to_string(copies)}})); }
    static void Write(const std::string& text) {
        ASSERT_TRUE(ReplaceFileBytes(DESCRIPTION, {{reinterpret_cast<const BYTE*>(text.data()), text.size()}}));
    }
    static int LoadCopies(const WCHAR* szDescription = DESCRIPTION) {
        CMDXData model;
        return model.LoadModelFileW(szDescription) ? model.GetHeaderRecord()->Max_Copy : -1;
    }
    // A negative number of seconds makes the file newer. The file must exist, else last_write_time
    // throws.
    void Age(const char* file, int seconds) {
        const auto path = m_folder / "C" / file;
        std::filesystem::last_write_time(path, std::filesystem::last_write_time(path) - std::chrono::seconds(seconds));
    }
    // As in a process that has read no model yet.
    int LoadCopiesAnew() {
        Age("Users/Default/AppData/Local/Velmora/OWN.MODEL.bin", 1);
        return LoadCopies();
    }
    // Only a description that is older than the system's clock ticks counts as known by its times.
    bool IsKnownByItsTimes() {
        LoadCopiesAnew();
        const HANDLE hFile = host::HoldFile(DESCRIPTION);   // nobody can read it
        const bool bKnown = LoadCopiesAnew() > 0;
        CloseHandle(hFile);
        return bKnown;
    }
    void AgeDescription() { Age("folder.1/Own.Model.xml", 100); }
};
}

TEST_F(ModelCache, HoldsTheBlockBehindItsSize) {
    Describe(7);
    EXPECT_EQ(LoadCopies(), 7);
    std::vector<BYTE> cache;
    ASSERT_TRUE(ReadFileBytes(CACHE, &cache));
    // The first four bytes hold the size of what follows them.
    EXPECT_EQ(*reinterpret_cast<const DWORD*>(cache.data()), cache.size() - 4);
    EXPECT_TRUE(ModelBlock(std::span(cache).subspan(4)).IsWhole());
}

TEST_F(ModelCache, CountsOnlyForTheDescriptionThatItWasMadeFrom) {
    Describe(7);
    EXPECT_EQ(LoadCopies(), 7);
    const auto written = std::filesystem::last_write_time(PlatformPath(CACHE));
    Age("folder.1/Own.Model.xml", -100);   // newer, yet the same
    EXPECT_EQ(LoadCopies(), 7);
    EXPECT_EQ(std::filesystem::last_write_time(PlatformPath(CACHE)), written) << "it was made again";

    // The content is new but the date is older than the cache, so comparing which file is newer
    // isn't enough.
    Describe(8);
    AgeDescription();   // copied with its date
    EXPECT_EQ(LoadCopies(), 8);

    std::filesystem::create_directories(m_folder / "C/folder.2");
    // The copy is taken while the description says 8. Both descriptions share one cache file, so
    // each load has to notice when it holds the other's model.
    std::filesystem::copy(PlatformPath(DESCRIPTION), m_folder / "C/folder.2");
    Describe(9);
    EXPECT_EQ(LoadCopies(), 9);
    EXPECT_EQ(LoadCopies(u"C:\\folder.2\\Own.Model.xml"), 8);
    EXPECT_EQ(LoadCopies(), 9);
}

TEST_F(ModelCache, ADescriptionOfTheSameSizeAndDateIsAnother) {
    Describe(7);
    EXPECT_EQ(LoadCopies(), 7);
    const auto path = PlatformPath(DESCRIPTION);
    const auto written = std::filesystem::last_write_time(path);
    // Waits until times alone are enough to know the description. Only then do the edits below put
    // that shortcut to the test.
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    while (!IsKnownByItsTimes()) ASSERT_LT(std::chrono::steady_clock::now(), deadline);
    EXPECT_EQ(LoadCopies(), 7);

    Describe(8);
    // Size and write time are now as before, so something else has to tell the two apart.
    std::filesystem::last_write_time(path, written);
    EXPECT_EQ(LoadCopies(), 8);
    Describe(9);
    std::filesystem::last_write_time(path, written);
    EXPECT_EQ(LoadCopiesAnew(), 9);
}

TEST_F(ModelCache, AnEmptyShortOrLongOneCountsAsAbsent) {
    Describe(7);
    LoadCopies();
    std::vector<BYTE> good;
    ASSERT_TRUE(ReadFileBytes(CACHE, &good));
    Describe(8);
    AgeDescription();
    // The four zeros of none are a correct size for an empty block, so emptiness must be refused
    // too. In other, the size says 0 but 96 bytes follow.
    const std::vector<BYTE> shorter(good.begin(), good.end() - 1), nothing, none(4), other(100);
    for (const std::vector<BYTE>& bad : {shorter, nothing, none, other}) {
        ASSERT_TRUE(ReplaceFileBytes(CACHE, {bad}));
        EXPECT_EQ(LoadCopies(), 8) << bad.size();
    }
}

TEST_F(ModelCache, AFailedCompileLeavesNone) {
    Write(::Describe({{"Memory", "missing"}}));
    EXPECT_EQ(LoadCopies(), -1);
    EXPECT_FALSE(OpenForReading(CACHE));
    Describe(9);
    // Set after the description is written, so that only the load meets the failure.
    host::Fail("MoveFileExW", ERROR_ACCESS_DENIED);
    EXPECT_EQ(LoadCopies(), 9);   // a cache that can't be written is no reason to fail
    EXPECT_FALSE(OpenForReading(CACHE));
}
