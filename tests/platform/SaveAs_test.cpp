/*
 * Tests GetSaveFileNameW with a function from host::OnSaveAs in the user's place: it receives the
 * proposed name and returns the chosen path. Ask prepares the request anew each time, and the
 * results are read from m_path and m_file.
 */
#include "platform/shell.h"
#include "tests/HostTest.h"

namespace {

class SaveAsTest : public HostTest {
protected:
    bool Ask(DWORD cchFile = MAX_PATH) {
        m_file = {};
        m_file.lStructSize = sizeof m_file;
        m_file.lpstrFile = m_path;
        m_file.nMaxFile = cchFile;
        m_file.lpstrDefExt = u"pdf";
        m_file.Flags = OFN_PATHMUSTEXIST;
        StringCchCopyW(m_path, MAX_PATH, u"Report.pdf");
        return GetSaveFileNameW(&m_file);
    }

    WCHAR m_path[MAX_PATH];
    OPENFILENAMEW m_file;
};

TEST_F(SaveAsTest, ANameWithoutExtensionGetsTheDefaultOne) {
    host::OnSaveAs([](const host::Text& proposed) {
        EXPECT_EQ(proposed, u"Report.pdf");
        // The dot in the folder's name must not pass for an extension, so .pdf is still added.
        return u"C:\\Windows\\Temp\\My.folder\\..\\Mine";
    });
    std::filesystem::create_directory(PlatformPath(u"C:\\Windows\\Temp\\My.folder"));
    EXPECT_TRUE(Ask());
    EXPECT_STREQ(Utf8FromUtf16(m_path).c_str(), "C:\\Windows\\Temp\\My.folder\\..\\Mine.pdf");
    EXPECT_EQ(host::Text(m_path + m_file.nFileOffset), u"Mine.pdf");
    EXPECT_EQ(host::Text(m_path + m_file.nFileExtension), u"pdf");
}

TEST_F(SaveAsTest, CancelIsNoErrorButALongNameIs) {
    EXPECT_FALSE(Ask());   // nobody there
    EXPECT_EQ(host::Unanswered().size(), 1u);
    // An empty answer means cancel, which leaves no extended error.
    host::OnSaveAs([](const host::Text&) { return u""; });
    EXPECT_FALSE(Ask());
    EXPECT_EQ(CommDlgExtendedError(), 0u);
    host::OnSaveAs([](const host::Text&) { return u"C:\\No such folder\\a.pdf"; });
    EXPECT_FALSE(Ask());
    host::OnSaveAs([](const host::Text&) { return u"C:\\Long name.pdf"; });
    // The path has 16 characters and needs 17 with its terminator.
    EXPECT_FALSE(Ask(16));
    EXPECT_NE(CommDlgExtendedError(), 0u);
    EXPECT_TRUE(Ask(17));
}

}   // namespace
