#include "common/CResourceManager.h"
#include "tests/Folders.h"
#include "tests/HostTest.h"
#include "tests/StringResources.h"

namespace {
constexpr char STRINGS[] = "Strings";

// A module whose "Strings" resources are these texts, numbered from 1.
class StringModule {
public:
    explicit StringModule(const std::vector<std::string>& texts) {
        static int count = 0;
        const host::Text name = u"C:\\Windows\\System32\\Strings" + host::Text(1, u'A' + count++ % 26) + u".dll";
        const std::filesystem::path file = PlatformPath(name);
        std::filesystem::create_directories(file.parent_path());
        std::filesystem::copy_file(MODULE_FOLDER + "/QVUU60_X.dll", file);
        std::map<WORD, std::string> resources;
        for (const std::string& text : texts) resources.emplace(resources.size() + 1, text);
        StringResources::Write(file, resources);
        m_hModule = LoadLibraryW(name.c_str());
    }
    ~StringModule() { FreeLibrary(m_hModule); }
    operator HMODULE() const { return m_hModule; }

private:
    HMODULE m_hModule = nullptr;
};

host::Text Get(const CResourceManager& strings, LONG nStringID) {
    WCHAR szText[500];
    return strings.GetString(nStringID, szText, std::size(szText)) < 0 ? u"-" : szText;
}
host::Text GetExt(const CResourceManager& strings, LONG nStringID) {
    WCHAR szText[500];
    return strings.GetExtString(nStringID, szText, std::size(szText)) < 0 ? u"-" : szText;
}
}

class ResourceManager : public HostTest {};

TEST_F(ResourceManager, FallsBackToThePrimaryLanguageOnly) {
    const StringModule module({"\n[0009]\n1 \"English\"\n[0407]\n1 \"Deutsch\"\n"});
    CResourceManager strings;
    ASSERT_TRUE(strings.LoadStringTable(module, 1, STRINGS));
    EXPECT_EQ(Get(strings, 1), u"-");
    EXPECT_TRUE(strings.SelectLanguage(0x0409));
    EXPECT_EQ(strings.GetLanguage(), 9);
    EXPECT_FALSE(strings.SelectLanguage(7));
    EXPECT_EQ(Get(strings, 1), u"English");
    EXPECT_TRUE(strings.SelectLanguage(0x0407));
    EXPECT_EQ(Get(strings, 1), u"Deutsch");
}

TEST_F(ResourceManager, TellsTheFormsApartAndKeepsTablesWhenLoadingFails) {
    const StringModule module({"\n[0009]\n1 \"bytes\"\n", Utf16Bytes(u"\xFEFF\n[0011]\n1 \"\x65E5\"\n"), "\xFE\xFF[0009]"});
    CResourceManager strings;
    ASSERT_TRUE(strings.LoadStringTable(module, 1, STRINGS));
    ASSERT_TRUE(strings.LoadStringTable(module, 2, STRINGS));
    for (WORD wMissing : {3, 4}) {
        EXPECT_FALSE(strings.LoadStringTable(module, wMissing, STRINGS));
        EXPECT_FALSE(strings.LoadSubStringTable(module, wMissing, STRINGS));
        EXPECT_FALSE(strings.LoadExtStringTable(module, wMissing, STRINGS));
    }
    WCHAR szText[10];
    BYTE bWide = 9;
    strings.SelectLanguage(9);
    EXPECT_EQ(strings.GetString(1, szText, 10, &bWide), 5);
    EXPECT_EQ(bWide, 0);
    strings.SelectLanguage(0x0411);
    EXPECT_EQ(strings.GetString(1, szText, 10, &bWide), 1);
    EXPECT_EQ(bWide, 1);
    EXPECT_EQ(szText[0], 0x65E5);
}

TEST_F(ResourceManager, CutsMainTextsToFourHundredCharacters) {
    const std::string text(450, 'x');
    const StringModule module({"\n[0009]\n1 \"" + text + "\"\n"});
    CResourceManager strings;
    strings.LoadStringTable(module, 1, STRINGS);
    strings.LoadExtStringTable(module, 1, STRINGS);
    strings.SelectLanguage(9);
    strings.SelectExtLanguage(9);
    EXPECT_EQ(Get(strings, 1).size(), 400u);
    EXPECT_EQ(GetExt(strings, 1).size(), 450u);
}

TEST_F(ResourceManager, LooksUpTheDefaultTableAndReturns) {
    const StringModule module({"\n[0009]\n1 \"one\"\n2 \"two\"\n", "\n[0007]\n1 \"eins\"\n"});
    CResourceManager strings;
    strings.LoadStringTable(module, 1, STRINGS);
    strings.SaveSection();
    strings.LoadStringTable(module, 2, STRINGS);
    strings.SelectLanguage(7);
    EXPECT_EQ(Get(strings, 2), u"-");
    strings.RestoreSection();
    EXPECT_TRUE(strings.SelectLanguage(9));
    EXPECT_EQ(Get(strings, 2), u"two");
    strings.ResetSection();
    EXPECT_TRUE(strings.SelectLanguage(7));
    EXPECT_EQ(Get(strings, 1), u"eins");
}

TEST_F(ResourceManager, AWideThirdTableNeedsAWideMainTable) {
    const StringModule module(
        {"\n[0009]\n1 \"main\"\n", Utf16Bytes(u"\xFEFF\n[0009]\n1 \"wide\"\n"), Utf16Bytes(u" \n[0009]\n1 \"third\"\n")});
    for (const auto& [wMain, expected] : {std::pair<WORD, host::Text>{1, u"-"}, {2, u"third"}}) {
        CResourceManager strings;
        ASSERT_TRUE(strings.LoadStringTable(module, wMain, STRINGS));
        ASSERT_TRUE(strings.LoadExtStringTableW(module, MakeIntResourceW(3), u"Strings"));
        ASSERT_TRUE(strings.SelectLanguage(9) && strings.SelectExtLanguage(9));
        EXPECT_EQ(GetExt(strings, 1), expected);
    }
}

TEST_F(ResourceManager, TheSubTableIsOneText) {
    const StringModule module({"0123456789", Utf16Bytes(u"\xFEFFwide")});
    CResourceManager strings;
    WCHAR szText[20] = u"?";
    ASSERT_TRUE(strings.LoadSubStringTable(module, 2, STRINGS));
    EXPECT_EQ(strings.GetSubText(2050, szText, 20), -1);
    EXPECT_EQ(szText[0], 0);
    ASSERT_TRUE(strings.LoadSubStringTable(module, 1, STRINGS));
    EXPECT_EQ(strings.GetSubText(2050, szText, 20), 9);
    EXPECT_EQ(szText, host::Text(u"01234567"));
    EXPECT_EQ(strings.GetSubText(2050, szText, 4), 4);
    EXPECT_EQ(szText, host::Text(u"012"));
}

TEST_F(ResourceManager, SpeaksALanguageThatItsFontsCanShow) {
    constexpr BYTE GB2312 = 134, BIG5 = 136, SHIFT_JIS = 128, WESTERN = 0;
    constexpr struct {
        LANGID wUserLanguage, wUserLocale;
        BYTE bCharSet;
        LANGID wExpected;
    } CASES[] = {
        {0x0409, 0x0409, WESTERN, 0x0409},  {0x0407, 0x0407, WESTERN, 0x0407}, {0x0409, 0x0403, WESTERN, 0x0403},
        {0x0804, 0x0804, GB2312, 192},      {0x0804, 0x0804, BIG5, 9},         {0x1004, 0x1004, GB2312, 192},
        {0x0404, 0x0404, BIG5, 193},        {0x0C04, 0x0C04, BIG5, 193},       {0x1404, 0x1404, WESTERN, 9},
        {0x0411, 0x0411, SHIFT_JIS, 0x411}, {0x0412, 0x0412, SHIFT_JIS, 9},    {0x7C04, 0x7C04, WESTERN, 0x7C04},
    };
    for (const auto& c : CASES) {
        host::Stop();
        host::Start(m_folder);
        host::AddFont({.face = u"Test", .file = "", .charsets = {c.bCharSet}});
        host::Settings().userLanguage = c.wUserLanguage;
        host::Settings().userLocale = c.wUserLocale;
        host::Settings().systemLanguage = 0x0804;
        EXPECT_EQ(CResourceManager().GetUILanguage(), c.wExpected) << std::hex << c.wUserLanguage;
        EXPECT_EQ(CResourceManager::GetSystemDefaultLanguage(), 192);
    }
    host::Fail("GetLocaleInfoA", ERROR_INVALID_PARAMETER, 0, 9);
    EXPECT_EQ(CResourceManager().GetUILanguage(), 1033);
    EXPECT_EQ(CResourceManager::GetSystemDefaultLanguage(), 1033);
}
