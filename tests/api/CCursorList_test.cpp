#include "api/CCursorList.h"
#include <gtest/gtest.h>
#include <string>
#include <vector>

namespace {
using IDList = CCursorList<JobAccountingIDNode>;

std::u16string TextOf(const JobAccountingIDNode& node) {
    WCHAR szID[260];
    GetFields(node, szID);
    return szID;
}

// The way the stored lists are written: one image a node.
std::vector<std::u16string> Walk(IDList& list) {
    std::vector<std::u16string> texts;
    JobAccountingIDNode node;
    if (list.IsEmpty()) return texts;
    list.MoveFirst();
    do {
        EXPECT_TRUE(list.GetCurrent(&node));
        texts.push_back(TextOf(node));
    } while (list.MoveNext());
    return texts;
}
using Texts = std::vector<std::u16string>;
}

TEST(CursorList, AddsBehindTheCursorAndRemovesAtBothEnds) {
    IDList list;
    for (const WCHAR* szID : {u"a", u"b", u"c", u"d"}) EXPECT_TRUE(list.Add(szID));
    EXPECT_EQ(Walk(list), (Texts{u"a", u"b", u"c", u"d"}));
    EXPECT_TRUE(list.RemoveTail());
    EXPECT_TRUE(list.Add(u"e"));
    EXPECT_TRUE(list.RemoveHead());
    EXPECT_EQ(Walk(list), (Texts{u"b", u"c", u"e"}));
    list.MoveFirst();
    list.Add(u"x");
    EXPECT_EQ(Walk(list), (Texts{u"b", u"x", u"c", u"e"}));
    EXPECT_EQ(list.GetCount(), 4u);
}

TEST(CursorList, AnEmptyListAnswersEveryCall) {
    IDList list;
    list.Add(u"only");
    EXPECT_TRUE(list.IsLast());
    EXPECT_FALSE(list.MoveNext());
    EXPECT_TRUE(list.RemoveTail());
    JobAccountingIDNode node;
    WCHAR szID[260];
    EXPECT_TRUE(list.IsEmpty() && list.IsLast());
    EXPECT_EQ(list.GetCount(), 0u);
    EXPECT_TRUE(list.RemoveTail());
    EXPECT_FALSE(list.RemoveHead());
    EXPECT_FALSE(list.MoveNext());
    EXPECT_FALSE(list.GetCurrent(&node));
    EXPECT_FALSE(list.GetHead(szID));
}

TEST(CursorList, CutsTextsToTheirFieldsAndToTheBuffer) {
    IDList ids;
    ids.Add(std::u16string(300, u'7').c_str());
    WCHAR szID[300], szShort[4];
    ASSERT_TRUE(ids.GetHead(szID));
    EXPECT_EQ(szID, std::u16string(259, u'7'));
    ASSERT_TRUE(ids.GetHead(szShort));
    EXPECT_EQ(szShort, std::u16string(u"777"));

    CCursorList<UserBoxNode> boxes;
    boxes.Add(WORD{300}, "12345678901234567890", BYTE{1});
    WORD wBox;
    char szPassword[18];
    BYTE bMarker;
    ASSERT_TRUE(boxes.GetHead(&wBox, szPassword, &bMarker));
    EXPECT_EQ(wBox, 300);
    EXPECT_STREQ(szPassword, "12345678901234567");
    EXPECT_EQ(bMarker, 1);
}

template<class Node>
class JobIDList : public testing::Test {};
using JobIDNodes = testing::Types<PrivatePrintNode, JobStorageNode>;
TYPED_TEST_SUITE(JobIDList, JobIDNodes);

TYPED_TEST(JobIDList, KeepsTheLongestNameBesideItsMarker) {
    const std::string name(33, 'n');
    CCursorList<TypeParam> names, codes;
    names.AddSecond((name + "cut").c_str(), BYTE{1});
    codes.Add("123456", BYTE{1});
    char szText[34];
    BYTE bMarker = 0;
    ASSERT_TRUE(names.GetHeadSecond(szText, &bMarker));
    EXPECT_EQ(szText, name);
    EXPECT_EQ(bMarker, 1);
    ASSERT_TRUE(codes.GetHead(szText, &bMarker));
    EXPECT_STREQ(szText, "12345");
}

TEST(CursorList, LoginsAndAddressesComeBackWhole) {
    CCursorList<UserLoginNode> logins;
    const std::u16string password(4099, u'\x4E2D');
    logins.Add(u"user", password.c_str());
    WCHAR szUser[1040];
    SecretText<WCHAR, 4100> szPassword;
    ASSERT_TRUE(logins.GetHead(szUser, szPassword));
    EXPECT_EQ(szUser, std::u16string(u"user"));
    EXPECT_EQ(static_cast<WCHAR*>(szPassword), password);

    CCursorList<JobEmailNode> addresses;
    const std::u16string address(258, u'@');
    addresses.AddSecond(address.c_str());
    WCHAR szAddress[259];
    ASSERT_TRUE(addresses.GetHeadSecond(szAddress));
    EXPECT_EQ(szAddress, address);
    ASSERT_TRUE(addresses.GetHead(szAddress));
    EXPECT_EQ(szAddress[0], 0);
}
