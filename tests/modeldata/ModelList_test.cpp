#include "modeldata/ModelList.h"
#include "common/Files.h"
#include "tests/HostTest.h"

namespace {
constexpr WCHAR LIST[] = u"C:\\models.dat";

class ModelList : public HostTest {
protected:
    void WriteList(std::string_view text) {
        std::filesystem::create_directories(m_folder / "C");
        ASSERT_TRUE(ReplaceFileBytes(LIST, {{reinterpret_cast<const BYTE*>(text.data()), text.size()}}));
    }
};
}

TEST_F(ModelList, FindsModelLinesByTheirWholeName) {
    WriteList("T,Other,Mono\r\nS,ABC 123,Colour,,QV,ID.x,ABC123.MDX\r\n s,DEF\r\nS,Twice,1\r\nS,Twice,2\r\nS,,Third\r\n");
    using Fields = std::vector<std::string>;
    EXPECT_EQ(FindListedModel(LIST, "ABC 123"), (Fields{"S", "ABC 123", "Colour", "QV", "ID.x", "ABC123.MDX"}));
    EXPECT_EQ(FindListedModel(LIST, "Twice").back(), "1");
    EXPECT_TRUE(IsModelListed(LIST, "Third"));
    for (const char* absent : {"Other", "abc 123", "ABC 12", "ABC 1234", "DEF", ""})
        EXPECT_FALSE(IsModelListed(LIST, absent)) << absent;
    EXPECT_FALSE(IsModelListed(u"C:\\missing.dat", "ABC 123"));
}

TEST_F(ModelList, LinesEndAsTheEditorOfTheListEndsThem) {
    using Fields = std::vector<std::string>;
    for (const char* lineEnd : {"\r\n", "\n"}) {
        WriteList(std::string("S,First,Color,QV,A.MDL,A.MDX") + lineEnd + lineEnd + "S,Last,Mono,QV,B.MDL,B.MDX");
        EXPECT_EQ(FindListedModel(LIST, "First"), (Fields{"S", "First", "Color", "QV", "A.MDL", "A.MDX"}));
        EXPECT_EQ(FindListedModel(LIST, "Last"), (Fields{"S", "Last", "Mono", "QV", "B.MDL", "B.MDX"}));
    }
}

TEST_F(ModelList, ALineOf256BytesEndsTheList) {
    const std::string longest = "S," + std::string(251, 'x') + "\r\n", tooLong = "S," + std::string(252, 'y') + "\r\n";
    WriteList(longest + "S,A\r\n" + tooLong + "S,B\r\n");
    EXPECT_TRUE(IsModelListed(LIST, std::string(251, 'x').c_str()));
    EXPECT_TRUE(IsModelListed(LIST, "A"));
    EXPECT_FALSE(IsModelListed(LIST, "B"));
}
