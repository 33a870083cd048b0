#include "modeldata/ModelText.h"

#include <gtest/gtest.h>
#include "modeldata/ModelBlock.h"
#include "modeldata/PdlCommandTable.h"

TEST(ModelText, ReadsNumbersOfEveryBase) {
    struct {
        std::u16string_view text;
        LONGLONG llNumber;   // -99: none
    } cases[] = {{u"600", 600},     {u" -5x", -5}, {u"0x1F", 31}, {u"0XFFFFFFFFFFFFFFFF", -1}, {u"0b1012", 5}, {u"0B", 0},
                 {u"letters", -99}, {u"", -99},    {u"0xg", -99}};
    for (const auto& each : cases) {
        LONGLONG llNumber = -99;
        EXPECT_EQ(ToNumber(each.text, &llNumber), each.llNumber != -99);
        EXPECT_EQ(llNumber, each.llNumber);
    }
}

TEST(ModelText, PicksThePartOrTheLastOne) {
    EXPECT_EQ(PickPart(u"1, 2,3", 1), u"2,3");
    EXPECT_EQ(PickPart(u"1, 2,3", 5), u"3");
    EXPECT_EQ(PickPart(u"1", 1), u"1");
    EXPECT_EQ(PickPart(u" \t", 0), u"");
}

TEST(ModelText, TakesTokensOneByOne) {
    std::u16string_view text = u"27, \"a,b\" , c ,";
    EXPECT_EQ(NextNumber(&text), 27);
    EXPECT_EQ(NextToken(&text), u"a,b");
    EXPECT_EQ(NextToken(&text), u"c ");
    EXPECT_EQ(NextToken(&text), u"");
    text = u"abc,5";
    EXPECT_EQ(NextNumber(&text), 0);
    EXPECT_EQ(text, u"abc");
    text = u"\"no end";
    EXPECT_EQ(NextToken(&text), u"no end");
    EXPECT_EQ(text, u"");
}

TEST(ModelText, NeverLeavesTheRangeOfAnInteger) {
    EXPECT_EQ(TruncateTo<WORD>(-5.f), 0);
    EXPECT_EQ(TruncateTo<WORD>(104.99f), 104);
    EXPECT_EQ(TruncateTo<DWORD>(1e30f), 0xFFFFFFFF);
    EXPECT_EQ(TruncateTo<LONG>(-1e30f), -0x7FFFFFFF - 1);
    EXPECT_EQ(TruncateTo<LONG>(0.f / 0.f), 0);
}

TEST(PdlCommandTable, KeepsNumbersAndTexts) {
    PdlCommandTable table;
    for (const auto* szCommand : {u"27, 5", u"28, \"AB\"", u"29,\"C\"", u"30"}) table.Add(szCommand);
    ModelRecordArray records;
    table.AppendTo(&records, 2, 3, 4);
    ASSERT_EQ(records.GetSize(), 56u);   // 18, four entries, five bytes of text, rounded up
    std::vector<BYTE> block(records.GetSize());
    records.Join(block.data());
    const auto* pTable = reinterpret_cast<const MD_PDLCOMMAND*>(block.data());
    const auto commands = GetCommands(pTable);
    ASSERT_EQ(commands.size(), 4u);
    EXPECT_EQ(DWORD{commands[0].Value}, 5u);
    EXPECT_EQ(DWORD{commands[1].Value}, MD_COMMAND_IS_TEXT | 50);
    EXPECT_EQ(GetRecordTextA(&pTable->Header, commands[2].Value & ~MD_COMMAND_IS_TEXT), "C");
    EXPECT_EQ(LONG{commands[3].CommandID}, 30);
    EXPECT_EQ(DWORD{commands[3].Value}, 0u);
}
