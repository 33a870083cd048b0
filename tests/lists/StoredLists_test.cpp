// The lists that printing prompts keep with a printer: account codes and logins.
#include "api/ModelIds.h"
#include "common/PrintingUser.h"
#include "common/TextConvert.h"
#include "lists/CManageList.h"
#include "lists/CUserBoxList.h"
#include "lists/CUserIDList.h"
#include "lists/JobLists.h"
#include "lists/LoginIDFormat.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

// Given to faults that a save or load has to report as failed. ERROR_INSUFFICIENT_BUFFER, used for
// the boxes, is different: there the save still succeeds, with two values.
constexpr DWORD SERVER_GONE = 1722;

class StoredLists : public PrinterTest {
protected:
    // Reads the lowest byte alone, which is enough for numbers below 256 such as 120. A missing
    // value gives 0 and can't be told from a stored 0.
    static DWORD ReadNumber(const char* szValueName) {
        const host::Bytes data = ReadValue(szValueName);
        return data.empty() ? 0 : data[0];
    }
};

// Users are found without regard to case, codes only as a whole: "123456" is not "1234567".
// Reading goes through a newly opened printer, so that the answer comes from what was stored and
// not from the list in memory.
TEST_F(StoredLists, KeepAccountCodesWithTheirUsers) {
    const PrinterData pPrinter = Open();
    CManageList list;
    EXPECT_EQ(list.Load(*pPrinter), StoredList::Empty);
    list.Add(u"1234567", u"Sales", u"jürgen");
    list.Add(u"4321", u"", u"anna");
    EXPECT_TRUE(list.Save(*pPrinter));
    CManageList stored;
    ASSERT_EQ(stored.Load(*Open()), StoredList::Loaded);
    ASSERT_TRUE(stored.FindUser(u"ANNA"));
    EXPECT_EQ(GetAccountCode(*stored.FindUser(u"ANNA")), u"4321");
    EXPECT_EQ(GetAccountDescription(*stored.FindCode(u"1234567")), u"Sales");
    EXPECT_FALSE(stored.FindCode(u"123456"));
    stored.Remove(u"4321");
    stored.Remove(u"1234567");
    EXPECT_TRUE(stored.Save(*pPrinter));
    // A list saved without entries reads like one that was never stored.
    EXPECT_EQ(list.Load(*pPrinter), StoredList::Empty);
}

// Switches the model's flag there and back, adding one code each time. A code lost in changing
// from one form to the other would show in the final count of three.
TEST_F(StoredLists, HaveOneFormWhateverModelThePrinterHad) {
    const PrinterData pPrinter = Open();
    CManageList codes;
    for (const auto& [szCode, bLongCodes] : {std::pair{u"1111", false}, {u"2222", true}, {u"3333", false}}) {
        pPrinter->GetModelHeader()->Flags3.JobAccountCodeSupport = bLongCodes;
        codes.Load(*pPrinter);
        codes.Add(szCode, u"", u"");
        ASSERT_TRUE(codes.Save(*pPrinter));
        // Exactly one of the two values may hold data. If both did, a reader could meet an
        // outdated list.
        EXPECT_NE(ReadValue("ZqManageListW").empty(), ReadValue("ZqManageList2W").empty()) << bLongCodes;
    }
    codes.Load(*pPrinter);
    EXPECT_EQ(codes.GetEntries().size(), 3u);
}

// Whichever write is refused, the next reader finds the list as it was.
TEST_F(StoredLists, SurviveEveryFailingWrite) {
    // One code is stored and a second one is only in memory. Both refused saves must leave the
    // stored list with its single entry, although codes itself keeps two.
    const PrinterData pPrinter = Open();
    CManageList codes;
    codes.Add(u"1111", u"", u"anna");
    ASSERT_TRUE(codes.Save(*pPrinter));
    codes.Add(u"2222", u"", u"bert");
    for (const int nSkip : {0, 1}) {   // the codes, their number
        host::Fail("SetPrinterDataW", SERVER_GONE, nSkip);
        EXPECT_FALSE(codes.Save(*pPrinter));
        CManageList stored;
        ASSERT_EQ(stored.Load(*Open()), StoredList::Loaded);
        EXPECT_EQ(stored.GetEntries().size(), 1u);
    }
}

// Sixty logins fill one value with 50 and a second with 10. Removing the first moves all others
// up, so both have to be rewritten, and a refusal between them could lose or double the login at
// the border.
TEST_F(StoredLists, LoseNoLoginWhenOneOfSeveralValuesFails) {
    const PrinterData pPrinter = Open();
    CUserIDList logins;
    // Each login is a single character from U+0100 on, outside ASCII and different for every n.
    for (int n = 0; n < 60; ++n) ASSERT_TRUE(logins.Set(std::u16string(1, static_cast<WCHAR>(0x100 + n)), u"s3cret", u"anna"));
    ASSERT_TRUE(logins.Save(*pPrinter));
    for (int nSkip = 0; nSkip < 4; ++nSkip) {   // two values of records, the support mark, the count
        CUserIDList changed;
        // Loaded anew in each round, which works only if the refused save before it left all sixty
        // in place.
        ASSERT_EQ(changed.Load(*pPrinter), StoredList::Loaded);
        ASSERT_TRUE(changed.Remove(u"\u0100"));
        host::Fail("SetPrinterDataW", SERVER_GONE, nSkip);
        EXPECT_FALSE(changed.Save(*pPrinter)) << nSkip;
        CUserIDList stored;
        ASSERT_EQ(stored.Load(*Open()), StoredList::Loaded) << nSkip;
        EXPECT_EQ(stored.GetEntries().size(), 60u);
        // The login whose removal failed must still be there, not just the right number of
        // entries.
        EXPECT_TRUE(stored.FindLoginID(u"\u0100"));
    }
}

// Its writer changes the list and is ended after some of the values. True when it had written all.
template<class List, class Change>
bool EndInSaving(CPrinterData& printer, const List& before, Change change, int nWritten) {
    // Each attempt starts from the whole former list, whatever the attempt before left in the
    // store.
    EXPECT_TRUE(before.Save(printer));
    List list;
    EXPECT_EQ(list.Load(printer), StoredList::Loaded);
    change(list);
    constexpr int FOR_GOOD = 1000;
    // Lets nWritten writes pass and refuses the following ones, including those with which Save
    // would undo its work. The 1000 has to exceed the writes of one save.
    host::Fail("SetPrinterDataW", SERVER_GONE, nWritten, FOR_GOOD);
    const bool bSaved = list.Save(printer);
    // Must be lifted before returning, or the caller's next attempt could not store its starting
    // list.
    host::Fail("SetPrinterDataW", 0, 0, 0);   // no longer
    return bSaved;
}

// Entries that nobody changed are all there, each once.
template<class List, class Entry>
void ExpectToSurvive(CPrinterData& printer, const List& before, const Entry& added) {
    // Moves the added entry from the end to the front, so 1, 2 becomes 0, 1, 2. With every other
    // entry in a new place, more of what is stored changes than by appending.
    const auto addFirst = [&](List& list) {
        list.Add(added);
        std::ranges::rotate(list.EditEntries(), list.EditEntries().end() - 1);
    };
    // Takes all entries out and adds them again but for the first, so 1, 2 becomes 2. The list
    // needs at least one entry.
    const auto removeFirst = [&](List& list) {
        const List former = std::exchange(list, List());
        for (const Entry& entry : former.GetEntries().subspan(1)) list.Add(entry);
    };
    // Looks at the entries from the second on, as the first is the one that may be gone. With a
    // single entry this leaves just the check that the list is readable, and Empty is allowed
    // because the only entry may have been removed.
    const auto expectOthers = [&](int nWritten) {
        List stored;
        EXPECT_NE(stored.Load(printer), StoredList::Unreadable) << nWritten;
        for (const Entry& entry : before.GetEntries().subspan(1)) {
            // Compares whole records byte by byte, so an entry put together from two others
            // doesn't count as the same.
            const auto isSame = [&](const Entry& read) { return std::memcmp(&read, &entry, sizeof entry) == 0; };
            // Zero would be a lost entry. Two would mean that a shifted entry was read from its
            // old place and from its new one.
            EXPECT_EQ(std::ranges::count_if(stored.GetEntries(), isSame), 1) << nWritten;
        }
    };
    // Tries one more write each time until the save gets through. If it takes three, the list is
    // examined after 0, 1 and 2.
    for (int nWritten = 0; !EndInSaving(printer, before, addFirst, nWritten); ++nWritten) expectOthers(nWritten);
    for (int nWritten = 0; !EndInSaving(printer, before, removeFirst, nWritten); ++nWritten) expectOthers(nWritten);
}

TEST_F(StoredLists, AreReadableWhereverTheirWriterEnded) {
    const PrinterData pPrinter = Open();
    // The list comes by value and empty, and is filled with the entries 1 to nEntries. Number 0
    // stays free for the one that is added.
    const auto expect = [&]<class List>(int nEntries, List before, auto makeEntry) {
        SCOPED_TRACE(nEntries);
        for (int n = 1; n <= nEntries; ++n) before.Add(makeEntry(n));
        ExpectToSurvive(*pPrinter, before, makeEntry(0));
    };
    for (const int nEntries : {1, 2}) {
        // An entry is taken from a throwaway list, so that it looks just as the list itself makes
        // it.
        expect(nEntries, CManageList(), [](int n) {
            CManageList codes;
            EXPECT_TRUE(codes.Add(WidenByValue(std::to_string(n)), u"", u"anna"));
            return codes.GetEntries()[0];
        });
        expect(nEntries, CUserBoxList(), [](int n) {
            USER_BOX_ENTRY box{};
            EXPECT_TRUE(SetBox(box, static_cast<WORD>(n), u"Box", u"anna", u""));
            return box;
        });
    }
    // The sizes sit at the borders of the groups of fifty: 50 and one more begins a second value,
    // 51 less one gives it up, 100 and one more begins a third.
    for (const int nEntries : {1, 50, 51, 100})   // in one to three values
        expect(nEntries, CUserIDList(), [](int n) {
            CUserIDList logins;
            EXPECT_TRUE(logins.Set(WidenByValue(std::to_string(n)), u"s3cret", u"anna"));
            return logins.GetEntries()[0];
        });
}

// 120 logins make groups of 50, 50 and 20, so the third value holds 20 records. The login set a
// second time replaces its entry: the count stays 120, and only the new password is accepted.
TEST_F(StoredLists, KeepLoginsInGroupsOfFifty) {
    const PrinterData pPrinter = Open();
    CUserIDList list;
    for (int n = 0; n < 120; ++n) ASSERT_TRUE(list.Set(std::u16string(1, static_cast<WCHAR>(0x100 + n)), u"s3cret", u"zoë"));
    ASSERT_TRUE(list.Set(u"\u0100", u"s3cret new", u"Zoë"));   // the same login again
    ASSERT_TRUE(list.Save(*pPrinter));
    EXPECT_EQ(ReadNumber("ZqManageUserIDListCount"), 120u);
    EXPECT_EQ(ReadValue("ZqManageUserIDListC").size(), 20 * sizeof(USER_ID_ENTRY));
    CUserIDList stored;
    ASSERT_EQ(stored.Load(*Open()), StoredList::Loaded);
    ASSERT_TRUE(stored.FindUser(u"ZOë"));
    EXPECT_TRUE(CUserIDList::CheckPassword(*stored.FindLoginID(u"\u0100"), u"s3cret new"));
    EXPECT_FALSE(CUserIDList::CheckPassword(*stored.FindLoginID(u"\u0100"), u"s3cret"));
    EXPECT_FALSE(stored.Set(std::u16string(644, u'x'), u"", u""));   // a cut login would be somebody else's
}

// Stores a record as raw bytes, past the list's own Save, and expects Load to convert it. The
// three texts take 65, 65 and 142 bytes, 272 together, the record size that the older logins in
// BrokenOffChanges_test.cpp have too.
TEST_F(StoredLists, ReadLoginsInTheCodePageOfFormerDrivers) {
    struct FormerEntry {
        char szLoginID[65], szPassword[65], szUserName[142];
    };
    for (const UINT uCodePage : {1252u, 1251u, CP_UTF8}) {
        // In the last round the record is UTF-8 while the system's code page is 1252. Going by
        // that setting alone would turn the ü of the name into two characters.
        host::Settings().ansiCodePage = uCodePage == CP_UTF8 ? 1252 : uCodePage;
        const host::Text name = uCodePage == 1251 ? u"Юля" : u"Jürgen", password = name + u" 1";
        FormerEntry entry{};
        StringCchCopyA(entry.szLoginID, sizeof entry.szLoginID, NarrowText(name, uCodePage).c_str());
        StringCchCopyA(entry.szPassword, sizeof entry.szPassword, NarrowText(password, uCodePage).c_str());
        StringCchCopyA(entry.szUserName, sizeof entry.szUserName, NarrowText(name, uCodePage).c_str());
        const PrinterData pPrinter = Open();
        const DWORD dwCount = 1;
        ASSERT_TRUE(pPrinter->SetPrinterRegData("ZqManageUserIDListCount", REG_DWORD, &dwCount, sizeof dwCount));
        ASSERT_TRUE(pPrinter->SetPrinterRegData("ZqManageUserIDListA", REG_BINARY, &entry, sizeof entry));
        CUserIDList list;
        ASSERT_EQ(list.Load(*pPrinter), StoredList::Loaded);
        ASSERT_TRUE(list.FindUser(name)) << uCodePage;
        // Login and user name are the same text here, so both searches must end at the same entry.
        ASSERT_EQ(list.FindUser(name), list.FindLoginID(name)) << uCodePage;
        EXPECT_TRUE(CUserIDList::CheckPassword(*list.FindUser(name), password));
    }
}

// When the store finds the list too long, Save divides it: of three boxes, two go to the second
// value. The next save fits into one value again and has to remove that second one, or its boxes
// would be read twice.
TEST_F(StoredLists, ReadBoxesWholeThatWereTooLongForOneValue) {
    const PrinterData pPrinter = Open();
    CUserBoxList boxes;
    // Not in order of number, so that the check of the last box shows that the order of adding is
    // kept.
    for (const WORD wNumber : {3, 1, 2}) {
        USER_BOX_ENTRY box{};
        ASSERT_TRUE(SetBox(box, wNumber, u"Box", u"zoë", u""));
        boxes.Add(box);
    }
    for (const bool bTooLong : {true, false}) {
        if (bTooLong) host::Fail("SetPrinterDataW", ERROR_INSUFFICIENT_BUFFER);
        ASSERT_TRUE(boxes.Save(*pPrinter));
        EXPECT_EQ(ReadValue("ZqUBOXData2").size(), bTooLong ? 2 * sizeof(USER_BOX_ENTRY) : 0);   // no half is left behind
        CUserBoxList stored;
        ASSERT_EQ(stored.Load(*Open()), StoredList::Loaded);
        ASSERT_EQ(stored.GetEntries().size(), 3u);
        EXPECT_EQ(GetBoxNumber(stored.GetEntries()[2]), 2);
    }
}

// A list exists, but reading it is refused. Were the answer Empty, a caller could go on to save
// over the entries it never saw.
TEST_F(StoredLists, TellAListThatCannotBeReadFromNone) {
    const PrinterData pPrinter = Open();
    CManageList codes;
    codes.Add(u"1111", u"", u"anna");
    ASSERT_TRUE(codes.Save(*pPrinter));
    host::Fail("GetPrinterDataW", SERVER_GONE);
    EXPECT_EQ(codes.Load(*pPrinter), StoredList::Unreadable);
}

// What a user's earlier jobs used is forgotten with the last of them, and never overwritten when it can't be read.
TEST_F(StoredLists, RememberWhatWaitingJobsUse) {
    // Opens the printer anew for each code, as separate prompts would.
    const auto remember = [](const WCHAR* szCode) {
        return RememberForJobs(*Open(), JOB_ACCOUNTS, [&](auto& accounts) { return accounts.Add(szCode); });
    };
    // Ignores the result of loading, so it counts just the entries that arrived.
    const auto count = [] {
        CCursorList<JobAccountingIDNode> accounts;
        Open()->LoadJobAccountingIDListFromReg(&accounts);
        return accounts.GetCount();
    };
    EXPECT_TRUE(remember(u"1"));
    EXPECT_TRUE(remember(u"2"));
    // No job is waiting, so the second code displaced the first. With a job in the queue, below,
    // the list grows to two instead.
    EXPECT_EQ(count(), 1u);
    host::AddQueue({.name = COLOUR, .driver = COLOUR, .port = PORT, .server = u"", .jobs = 1});
    EXPECT_TRUE(remember(u"3"));
    EXPECT_EQ(count(), 2u);
    const PrinterData pSame = Open();   // asks the spooler each time
    // The same printer object sees the queue empty, busy and empty again. An answer kept from the
    // first time would give wrong counts. The code is the same in all rounds, and still the busy
    // one counts it twice.
    for (const auto& [dwJobs, dwExpected] : {std::pair{0u, 1u}, {1u, 2u}, {0u, 1u}}) {
        host::AddQueue({.name = COLOUR, .driver = COLOUR, .port = PORT, .server = u"", .jobs = dwJobs});
        EXPECT_TRUE(RememberForJobs(*pSame, JOB_ACCOUNTS, [](auto& accounts) { return accounts.Add(u"5"); }));
        EXPECT_EQ(count(), dwExpected);
    }
    const DWORD dwTooMany = 99;
    // The number now claims 99 entries while the list holds one. That one is still taken, and the
    // new code makes it two.
    Open()->SetUserReg(JOB_ACCOUNTS.szCountName, &dwTooMany, REG_DWORD, sizeof dwTooMany);
    host::AddQueue({.name = COLOUR, .driver = COLOUR, .port = PORT, .server = u"", .jobs = 1});
    EXPECT_TRUE(remember(u"4"));   // whoever wrote the number ended before the list
    EXPECT_EQ(count(), 2u);
    // Four bytes are no node of any known size, so nothing can be saved from the list and it
    // begins again with the new code.
    Open()->SetUserReg(JOB_ACCOUNTS.szName, &dwTooMany, REG_BINARY, sizeof dwTooMany);
    EXPECT_TRUE(remember(u"5"));   // it fits no form
    EXPECT_EQ(count(), 1u);
    Open()->DeleteUserReg(JOB_ACCOUNTS.szName);
    EXPECT_TRUE(remember(u"6"));   // its renderer ended between the two deletions
    EXPECT_EQ(count(), 1u);
    // Refuses a later read in each round. A job is waiting, so the list should grow by one if the
    // code was remembered and stay as it was if not; a list taken for empty would shrink it.
    for (int nRead = 0; nRead < 10; ++nRead) {
        const DWORD dwFormer = count();
        host::Fail("RegQueryValueExW", ERROR_ACCESS_DENIED, nRead);
        const bool bRemembered = RememberForJobs(*pSame, JOB_ACCOUNTS, [](auto& accounts) { return accounts.Add(u"7"); });
        // Has to be cleared before count, which reads the same registry values.
        host::Fail("RegQueryValueExW", 0, 0, 0);
        EXPECT_EQ(count(), dwFormer + bRemembered) << nRead;
    }
}

// Runs one table through the narrow and the wide check, which don't agree in all cases. The wide
// one wants a dot in the domain, so "ann@office" passes only the narrow one.
TEST(LoginIDFormat, KnowsNamesAndAddresses) {
    const std::string name70(70, 'n');
    constexpr LoginIDCheck GOOD = LOGIN_ID_GOOD, LENGTH = LOGIN_ID_BAD_LENGTH, LOCAL = LOGIN_ID_LONG_LOCAL_PART, FORM = LOGIN_ID_MALFORMED;
    const struct {
        std::string id;
        WORD wMaxLength, wKind, wMaxLocalPart;
        LoginIDCheck narrow, wide;
    } CASES[] = {
        {"", 0, LOGIN_TEXT, 0, LENGTH, LENGTH},
        {"anything.@", 0, LOGIN_TEXT, 0, GOOD, GOOD},
        {"ann@office", 20, LOGIN_TEXT, 0, GOOD, FORM},
        {"ann@office.de", 20, LOGIN_TEXT, 0, GOOD, GOOD},
        {"@office.de", 20, LOGIN_TEXT, 0, FORM, FORM},
        {"ann@", 20, LOGIN_TEXT, 0, FORM, FORM},
        {"ann.@office.de", 20, LOGIN_TEXT, 0, FORM, FORM},
        {"a@b@c.de", 20, LOGIN_TEXT, 0, FORM, FORM},
        {"ann@office.de", 12, LOGIN_TEXT, 0, LENGTH, LENGTH},
        {name70, 100, LOGIN_TEXT, 0, LOCAL, FORM},
        {name70 + "@abc.def", 100, LOGIN_TEXT, 0, LOCAL, GOOD},
        {"123456789", 20, 2, 8, GOOD, LOCAL},
    };
    for (const auto& [id, wMaxLength, wKind, wMaxLocalPart, narrow, wide] : CASES) {
        EXPECT_EQ(CheckUserIDFormatA(id.c_str(), wMaxLength, wKind), narrow) << id;
        // Widening character by character is enough because the table holds nothing but ASCII.
        const std::u16string wideID(id.begin(), id.end());
        EXPECT_EQ(CheckUserIDFormatW(wideID.c_str(), wMaxLength, wKind, wMaxLocalPart), wide) << id;
    }
}

}   // namespace
