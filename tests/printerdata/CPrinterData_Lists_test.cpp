/*
 * Checks that lists of jobs, logins and boxes survive the way into the user's registry settings
 * and back. A list is kept as two values, a count and one binary value with its nodes side by
 * side, so the tests also cover a pair that does not fit together and a write that fails halfway.
 * Passwords and job names are looked for in the raw bytes, where they must not be readable, and
 * then expected unchanged after loading. Loading replaces what the list held before, and model
 * flags decide which of a node's fields is used.
 */
#include "api/CCursorList.h"
#include "common/TextConvert.h"
#include "tests/printerdata/ModelChoice.h"
#include "tests/printerdata/OpenPrinterTest.h"

namespace {
host::Bytes ReadUserValue(CPrinterData& printer, const char* szValueName) {
    DWORD cbData = 0;
    // The first call asks only for the size and the second fetches the data. A size that stays 0
    // gives an empty result.
    printer.GetUserReg(szValueName, nullptr, &cbData);
    host::Bytes data(cbData);
    if (cbData) printer.GetUserReg(szValueName, data.data(), &cbData);
    return data;
}
bool Contains(const host::Bytes& data, std::string_view text) { return std::ranges::search(data, text).begin() != data.end(); }
// The length is passed along because the bytes contain zeros: u"user" becomes eight bytes, every
// second one 0, and would otherwise end after the first letter.
std::string AsUtf16(std::u16string_view text) { return {reinterpret_cast<const char*>(text.data()), text.size() * 2}; }
}

class StoredLists : public OpenPrinterTest {};

TEST_F(StoredLists, GivesBackWhatWasSavedInItsOrder) {
    CCursorList<JobAccountingIDNode> saved, loaded;
    for (const WCHAR* szID : {u"one", u"two", u"three"}) saved.Add(szID);
    ASSERT_TRUE(m_pPrinter->SaveJobAccountingIDListToReg(&saved));
    EXPECT_EQ(ReadUserValue(*m_pPrinter, "JobAccountingIDListLength"), (host::Bytes{3, 0, 0, 0}));
    // Three nodes of 528 bytes each.
    EXPECT_EQ(ReadUserValue(*m_pPrinter, "JobAccountingIDList").size(), 1584u);
    // This entry must be gone after loading, or it would come out ahead of "one".
    loaded.Add(u"old");
    ASSERT_TRUE(m_pPrinter->LoadJobAccountingIDListFromReg(&loaded));
    for (const WCHAR* szExpected : {u"one", u"two", u"three"}) {
        WCHAR szID[260];
        ASSERT_TRUE(loaded.GetHead(szID));
        EXPECT_EQ(host::Text(szID), szExpected);
        loaded.RemoveHead();
    }
    EXPECT_TRUE(loaded.IsEmpty());

    // The list is empty by now. Saving it returns FALSE, yet it removes the old nodes from the
    // registry.
    EXPECT_FALSE(m_pPrinter->SaveJobAccountingIDListToReg(&loaded));
    EXPECT_TRUE(ReadUserValue(*m_pPrinter, "JobAccountingIDList").empty());
    saved.Add(u"x");
    EXPECT_FALSE(m_pPrinter->LoadJobAccountingIDListFromReg(&saved));
    // A load that finds nothing still empties the list and does not leave "x" in it.
    EXPECT_TRUE(saved.IsEmpty());
}

TEST_F(StoredLists, AFailedWriteKeepsTheOldList) {
    CCursorList<JobAccountingIDNode> list;
    for (const WCHAR* szID : {u"one", u"two"}) list.Add(szID);
    ASSERT_TRUE(m_pPrinter->SaveJobAccountingIDListToReg(&list));
    // The failure hits the first or the second of the two writes. Either way the old pair must be
    // readable afterwards, with two entries and not three.
    for (const int nFailing : {0, 1}) {
        list.Add(u"three");
        host::Fail("RegSetValueExW", ERROR_ACCESS_DENIED, nFailing);
        EXPECT_FALSE(m_pPrinter->SaveJobAccountingIDListToReg(&list));
        // Loading also brings the list back to two entries for the next round.
        EXPECT_TRUE(m_pPrinter->LoadJobAccountingIDListFromReg(&list));
        EXPECT_EQ(list.GetCount(), 2u) << nFailing;
    }
}

TEST_F(StoredLists, StoresNoSecretAsItIs) {
    // This character takes three bytes in UTF-8, so 4099 of them need 12297 bytes, more than a
    // whole node of 10288.
    const host::Text longPassword(4099, u'\x65E5');   // too long for its field as UTF-8
    CCursorList<UserLoginNode> logins;
    logins.Add(u"user", u"s3cret \x65E5");
    logins.Add(u"other", longPassword.c_str());
    ASSERT_TRUE(m_pPrinter->SaveUserLoginListToReg(&logins));
    const host::Bytes stored = ReadUserValue(*m_pPrinter, "UserLoginList");
    EXPECT_EQ(stored.size(), 2 * 10288u);
    EXPECT_TRUE(Contains(stored, AsUtf16(u"user")));
    // Looks for the password in both text widths and for a piece of the long one. The user name
    // above, by contrast, is stored readably.
    EXPECT_FALSE(Contains(stored, AsUtf16(u"s3cret")) || Contains(stored, "s3cret") || Contains(stored, AsUtf16(u"\x65E5\x65E5")));
    ASSERT_TRUE(m_pPrinter->LoadUserLoginListFromReg(&logins));
    WCHAR szID[1040], szPassword[4100];
    logins.GetHead(szID, szPassword);
    EXPECT_EQ(host::Text(szPassword), u"s3cret \x65E5");
    logins.RemoveHead();
    logins.GetHead(szID, szPassword);
    EXPECT_EQ(host::Text(szID), u"other");
    // A password that does not fit is dropped as a whole, not cut short, while its login stays in
    // the list.
    EXPECT_EQ(host::Text(szPassword), u"");

    CCursorList<UserBoxNode> boxes;
    boxes.Add(WORD{7}, "", BYTE{1});
    // Sixteen characters are the longest password that the 17-byte buffer below can take with its
    // terminating zero.
    boxes.Add(WORD{0x1234}, "s3cretpassword16", BYTE{0});
    ASSERT_TRUE(m_pPrinter->SaveUserBoxListToReg(&boxes));
    const host::Bytes storedBoxes = ReadUserValue(*m_pPrinter, "UserBoxList");
    ASSERT_EQ(storedBoxes.size(), 64u);
    // Nodes have 32 bytes, so this is the start of the second one: the low byte of 0x1234, stored
    // as it is.
    EXPECT_EQ(storedBoxes[32], 0x34);
    EXPECT_FALSE(Contains(storedBoxes, "s3cret"));
    ASSERT_TRUE(m_pPrinter->LoadUserBoxListFromReg(&boxes));
    boxes.RemoveHead();
    WORD wNumber;
    BYTE bMarker;
    char szBoxPassword[17];
    boxes.GetHead(&wNumber, szBoxPassword, &bMarker);
    EXPECT_EQ(wNumber, 0x1234);
    EXPECT_STREQ(szBoxPassword, "s3cretpassword16");
}

TEST_F(StoredLists, TheModelSaysWhichFieldsAreUsed) {
    CCursorList<PrivatePrintNode> codes, names;
    codes.Add("12345", BYTE{1});
    names.AddSecond("s3cret job", BYTE{1});
    char szID[40];
    BYTE bMarker = 0;
    // With the flag off the first field of a node is stored and read, and with it on the second.
    // That is why the two lists are filled through different methods.
    m_pPrinter->GetModelHeader()->Flags7.Job_Storage_AlphaNumeric = FALSE;
    ASSERT_TRUE(m_pPrinter->SavePrivatePrintListToReg(&codes) && m_pPrinter->LoadPrivatePrintListFromReg(&codes));
    codes.GetHead(szID, &bMarker);
    EXPECT_STREQ(szID, "12345");
    EXPECT_EQ(bMarker, 1);
    m_pPrinter->GetModelHeader()->Flags7.Job_Storage_AlphaNumeric = TRUE;
    ASSERT_TRUE(m_pPrinter->SavePrivatePrintListToReg(&names));
    // The search is for the first three letters only, so that even a readable beginning would be
    // noticed.
    EXPECT_FALSE(Contains(ReadUserValue(*m_pPrinter, "PrivatePrintList"), "s3c"));
    ASSERT_TRUE(m_pPrinter->LoadPrivatePrintListFromReg(&names));
    names.GetHeadSecond(szID, &bMarker);
    EXPECT_STREQ(szID, "s3cret job");

    CCursorList<JobEmailNode> addresses;
    WCHAR szAddress[260];
    const host::Text longAddress(258, u'a');
    SetModel(*m_pPrinter, 3, 36);
    addresses.AddSecond(longAddress.c_str());
    ASSERT_TRUE(m_pPrinter->SaveJobEmailListToReg(&addresses) && m_pPrinter->LoadJobEmailListFromReg(&addresses));
    addresses.GetHeadSecond(szAddress);
    EXPECT_EQ(szAddress, longAddress);
    // The stored value is the same, but this model reads the first address field, which was left
    // empty.
    SetModel(*m_pPrinter, 3, 35);
    ASSERT_TRUE(m_pPrinter->LoadJobEmailListFromReg(&addresses));
    addresses.GetHead(szAddress);
    EXPECT_EQ(host::Text(szAddress), u"");
}

// Their writer may have ended between the two: whole nodes count then.
TEST_F(StoredLists, BelievesNoCountThatDoesNotGoWithTheValue) {
    constexpr struct {
        DWORD dwCount, cbImages, cNodes;
    } CASES[] = {{0, 48, 0},  {1, 0, 0},           {2, 48, 2},          {2, 47, 0}, {1, 49, 0},
                 {48, 48, 1}, {0xFFFFFFFF, 48, 1}, {0x05555556, 32, 0}, {3, 144, 3}};   // times 48 it would be 32 in 32 bits
    for (const auto& c : CASES) {
        const host::Bytes images(c.cbImages, 0xAA);
        m_pPrinter->SetUserReg("JobStorageListLength", &c.dwCount, REG_DWORD, sizeof c.dwCount);
        m_pPrinter->SetUserReg("JobStorageList", images.data(), REG_BINARY, c.cbImages);
        CCursorList<JobStorageNode> list;
        // Loading reports success exactly when at least one node came out of it.
        EXPECT_EQ(m_pPrinter->LoadJobStorageListFromReg(&list), c.cNodes > 0) << c.dwCount << " " << c.cbImages;
        EXPECT_EQ(list.GetCount(), c.cNodes);
    }
}

TEST_F(StoredLists, WithoutTheInstallationsSecretsPasswordsAreLostNotBared) {
    // Removes the key that holds the installation's secrets, so the password cannot be encrypted
    // as usual. Saving must still succeed, without falling back to plain text.
    RegDeleteKeyW(HKEY_LOCAL_MACHINE, WidenName(DRIVER_KEY).c_str());
    CCursorList<UserBoxNode> boxes;
    boxes.Add(WORD{1}, "s3cret", BYTE{0});
    ASSERT_TRUE(m_pPrinter->SaveUserBoxListToReg(&boxes));
    EXPECT_FALSE(Contains(ReadUserValue(*m_pPrinter, "UserBoxList"), "s3c"));
}
