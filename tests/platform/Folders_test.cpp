#include "platform/kernel.h"
#include "platform/shell.h"
#include "tests/HostTest.h"

namespace {

const HANDLE DEFAULT_USER = reinterpret_cast<HANDLE>(std::intptr_t{-1});

using FoldersTest = HostTest;

TEST_F(FoldersTest, ApplicationDataBelongToTheUserOrToAll) {
    WCHAR path[MAX_PATH] = u"#";
    EXPECT_EQ(SHGetFolderPathW(nullptr, CSIDL_LOCAL_APPDATA, DEFAULT_USER, 0, path), S_OK);
    EXPECT_EQ(host::Text(path), u"C:\\Users\\Default\\AppData\\Local");

    host::Settings().user = u"Zo\u00EB";
    EXPECT_TRUE(FAILED(SHGetFolderPathW(nullptr, CSIDL_LOCAL_APPDATA, nullptr, 0, path)));
    EXPECT_EQ(path[0], 0);
    EXPECT_EQ(SHGetFolderPathW(nullptr, CSIDL_LOCAL_APPDATA | CSIDL_FLAG_DONT_VERIFY, nullptr, 0, path), S_OK);
    EXPECT_EQ(host::Text(path), u"C:\\Users\\Zo\u00EB\\AppData\\Local");
    EXPECT_FALSE(std::filesystem::exists(PlatformPath(path)));
    EXPECT_EQ(SHGetFolderPathW(nullptr, CSIDL_LOCAL_APPDATA | CSIDL_FLAG_CREATE, nullptr, 0, path), S_OK);
    EXPECT_EQ(host::Text(path), u"C:\\Users\\Zo\u00EB\\AppData\\Local");
    EXPECT_TRUE(std::filesystem::is_directory(PlatformPath(path)));
}

TEST_F(FoldersTest, APathThatCannotBeMadeIsAFailure) {
    std::filesystem::remove_all(m_folder / "C/Users");
    std::FILE* file = std::fopen((m_folder / "C/Users").c_str(), "w");
    ASSERT_TRUE(file);
    std::fclose(file);
    WCHAR path[MAX_PATH] = u"#";
    EXPECT_TRUE(FAILED(SHGetFolderPathW(nullptr, CSIDL_LOCAL_APPDATA | CSIDL_FLAG_CREATE, nullptr, 0, path)));
    EXPECT_EQ(path[0], 0);
}

TEST(PathAppend, PutsOneBackslashBetween) {
    for (const WCHAR* folder : {u"C:\\a", u"C:\\a\\"})
        for (const WCHAR* name : {u"b", u"\\b"}) {
            WCHAR path[MAX_PATH];
            StringCchCopyW(path, MAX_PATH, folder);
            EXPECT_TRUE(PathAppendW(path, name));
            EXPECT_EQ(host::Text(path), u"C:\\a\\b");
        }
    WCHAR path[MAX_PATH] = u"C:\\";
    EXPECT_FALSE(PathAppendW(path, host::Text(257, u'x').c_str()));
    EXPECT_EQ(host::Text(path), u"C:\\");
    EXPECT_TRUE(PathAppendW(path, host::Text(256, u'x').c_str()));
}

}   // namespace
