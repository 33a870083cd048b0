#include "platform/kernel/Paths.h"
#include "tests/HostTest.h"

namespace fs = std::filesystem;

namespace {

class Paths : public HostTest {
protected:
    std::string Root() const { return m_folder.string(); }
};

TEST_F(Paths, OneFileHasManySpellings) {
    Put(u"C:\\Windows\\Temp\\Größe.txt", "x");
    const std::string file = Root() + "/C/Windows/Temp/Größe.txt";
    for (const char16_t* spelling :
         {u"C:\\Windows\\Temp\\Größe.txt", u"c:/WINDOWS/temp/GRÖßE.TXT", u"C:\\\\Windows\\.\\System32\\..\\\\Temp/größe.txt",
          u"\\windows\\temp\\größe.txt", u"..\\Temp\\Größe.txt"}) {
        EXPECT_EQ(PlatformPath(spelling), file) << Utf8FromUtf16(spelling);
        EXPECT_EQ(platform::LocateFile(spelling).name, u"C:\\Windows\\Temp\\Größe.txt");
    }
}

TEST_F(Paths, ExactSpellingComesBeforeTheFirstOfTheOthers) {
    Put(u"C:\\Windows\\Temp\\b.txt", "");
    std::ofstream(Root() + "/C/Windows/Temp/B.txt");
    EXPECT_EQ(PlatformPath(u"C:\\Windows\\Temp\\b.txt"), Root() + "/C/Windows/Temp/b.txt");
    EXPECT_EQ(PlatformPath(u"C:\\Windows\\Temp\\b.TXT"), Root() + "/C/Windows/Temp/B.txt");
}

TEST_F(Paths, NewNamesKeepTheirSpellingInFoldersThatExist) {
    EXPECT_EQ(PlatformPath(u"c:\\windows\\TEMP\\New.Txt"), Root() + "/C/Windows/Temp/New.Txt");
}

TEST_F(Paths, NetworkFoldersLieBesideTheDrives) {
    fs::create_directories(Root() + "/UNC/server/share/sub");
    EXPECT_EQ(PlatformPath(u"\\\\SERVER\\Share\\sub"), Root() + "/UNC/server/share/sub");
    EXPECT_EQ(platform::LocateFile(u"//SERVER/Share/sub").name, u"\\\\server\\share\\sub");
}

TEST_F(Paths, NothingLeadsOutOfTheRoot) {
    for (const char16_t* path : {u"C:\\..\\x", u"C:\\Windows\\..\\..\\..\\etc\\passwd", u"..\\..\\..\\x", u"\\\\server\\share\\..\\other",
                                 u"\\\\..\\..\\C", u"\\\\server", u"", u"C:\\a<b", u"C:\\a:stream", u"C:\\a\nb", u"1:\\x"}) {
        EXPECT_EQ(PlatformPath(path), "") << Utf8FromUtf16(path);
    }
    EXPECT_EQ(PlatformPath(std::u16string_view(u"C:\\a\0b", 6)), "");
}

TEST_F(Paths, FullNamesPointAtTheirFile) {
    const struct {
        const char16_t *szPath, *szFull, *szFile;
    } cases[] = {{u"sub/..\\a.txt", u"C:\\Windows\\System32\\a.txt", u"a.txt"},
                 {u"c:\\x\\\\Y", u"C:\\x\\Y", u"Y"},
                 {u"C:\\x\\", u"C:\\x\\", nullptr},
                 {u"\\", u"C:\\", nullptr}};
    for (const auto& test : cases) {
        WCHAR szFull[MAX_PATH], *szFile = nullptr;
        EXPECT_EQ(GetFullPathNameW(test.szPath, MAX_PATH, szFull, &szFile), wcslen(test.szFull));
        EXPECT_EQ(std::u16string(szFull), test.szFull);
        EXPECT_EQ(szFile != nullptr, test.szFile != nullptr);
        if (szFile) { EXPECT_EQ(std::u16string(szFile), test.szFile); }
    }
    WCHAR szShort[4];
    EXPECT_EQ(GetFullPathNameW(u"C:\\a", 4, szShort, nullptr), 5u);
}

}
