// Options that hold for a printer as a whole.
#include "api/ModelIds.h"
#include "common/TextConvert.h"
#include "lists/JobLogin.h"
#include "tests/options/OptionTest.h"

namespace {

// A list in memory of exactly its size: head, then items.
template<class Item, class Head = COUNTED_LIST>
class ListBuffer {
public:
    // Delegates to the constructor below, which sets the count, and then copies the items behind
    // the head. An empty vector may give a null data(), which memcpy must not get, so the copy is
    // skipped for it.
    explicit ListBuffer(const std::vector<Item>& items) : ListBuffer(items.size()) {
        if (!items.empty()) std::memcpy(m_bytes.data() + sizeof(Head), items.data(), items.size() * sizeof(Item));
    }
    // The vector zeroes its bytes, so a list made with room alone starts with empty items. dwCount
    // tells how many items follow when a list is set, and how many fit when it is read.
    explicit ListBuffer(SIZE_T nRoom) : m_bytes(sizeof(Head) + nRoom * sizeof(Item)) { GetHead()->dwCount = static_cast<DWORD>(nRoom); }

    Head* GetHead() { return reinterpret_cast<Head*>(m_bytes.data()); }
    Item* GetItems() { return reinterpret_cast<Item*>(m_bytes.data() + sizeof(Head)); }

private:
    // Owns the memory behind GetHead() and GetItems(), so their pointers hold as long as the
    // buffer does. With two items it takes sizeof(Head) + 2 * sizeof(Item) bytes and nothing more.
    std::vector<BYTE> m_bytes;
};

class PrinterOptions : public OptionTest {
protected:
    // Hands the caller's pointer on as it is, for lists and texts whose length isn't known from
    // their type. The memory has to last until the call returns. Gives 0, or the code of the
    // error.
    DWORD SetPointer(DWORD dwID, void* pValue) {
        return Run([&] { return m_pControl->SetOption(dwID, pValue); });
    }
    DWORD GetPointer(DWORD dwID, void* pValue) {
        return Run([&] { return m_pControl->GetOption(dwID, pValue); });
    }
    // Reads a list in two calls: the first offers no room and learns the count, the second offers
    // exactly that much. Head must have a dwCount, and its size must be the offset of the first
    // item.
    template<class Item, class Head = COUNTED_LIST>
    std::vector<Item> GetItems(DWORD dwID) {
        // The result of this call isn't checked, since a list that has items doesn't fit into room
        // for none. What matters is the count that it leaves in the head.
        ListBuffer<Item, Head> none(0);
        GetPointer(dwID, none.GetHead());
        const DWORD dwCount = none.GetHead()->dwCount;
        ListBuffer<Item, Head> list(dwCount);
        // An empty list needs no second call: the new buffer's count is 0 already, so the check
        // below holds and an empty vector is returned.
        if (dwCount) { EXPECT_EQ(GetPointer(dwID, list.GetHead()), 0U) << dwID; }
        EXPECT_EQ(list.GetHead()->dwCount, dwCount);
        return {list.GetItems(), list.GetItems() + dwCount};
    }
    template<class Character>
    static std::basic_string<Character> Text(const void* pField, SIZE_T cch) {
        return StoredText<Character>(pField, cch);
    }

    // The item is zeroed first, so whatever follows the copied characters ends the text. Lengths
    // aren't checked here: a code may have 8 characters, as GetCodes reads a field of 9, and the
    // name must fit its field too.
    static JOB_ACCOUNTING_ITEM MakeAccount(const std::u16string& code, const std::u16string& name) {
        JOB_ACCOUNTING_ITEM item = {};
        std::memcpy(&item.wszCode, code.data(), code.size() * sizeof(WCHAR));
        std::memcpy(&item.wszName, name.data(), name.size() * sizeof(WCHAR));
        return item;
    }
    // Reads the whole list through option 3115 and keeps its order, so that one comparison checks
    // which accounts there are and where they stand.
    std::vector<std::string> GetCodes() {
        std::vector<std::string> codes;
        for (const JOB_ACCOUNTING_ITEM& item : GetItems<JOB_ACCOUNTING_ITEM>(3115))
            codes.push_back(Utf8FromUtf16(Text<WCHAR>(&item.wszCode, 9)));
        return codes;
    }
};

TEST_F(PrinterOptions, AccountsAreKeptInOrderWithTheirUsers) {
    using Codes = std::vector<std::string>;
    // The names differ, but the code is the same: it is the code that must be unique.
    ListBuffer<JOB_ACCOUNTING_ITEM> twice({MakeAccount(u"1", u"A"), MakeAccount(u"1", u"B")});
    EXPECT_EQ(SetPointer(3115, twice.GetHead()), OPTERR_DUPLICATE);
    ListBuffer<JOB_ACCOUNTING_ITEM> accounts({MakeAccount(u"10", u"A"), MakeAccount(u"20", u"B"), MakeAccount(u"30", u"C")});
    EXPECT_EQ(SetPointer(3115, accounts.GetHead()), 0U);
    // The first number is the place for the new account. In 10, 20, 30 place 1 lies before 20, so
    // 15 comes between 10 and 20. Place 0 appends, as 40 shows next.
    EXPECT_EQ(Set(3117, JOB_ACCOUNTING_ITEM_REQUEST{1, 0, MakeAccount(u"15", u"Between")}), 0U);
    EXPECT_EQ(Set(3117, JOB_ACCOUNTING_ITEM_REQUEST{0, 0, MakeAccount(u"40", u"Last")}), 0U);
    EXPECT_EQ(Set(3117, JOB_ACCOUNTING_ITEM_REQUEST{0, 0, MakeAccount(u"4x", u"")}), OPTERR_ACCOUNT);
    EXPECT_EQ(GetCodes(), (Codes{"10", "15", "20", "30", "40"}));
    // The changes are seen through the control at once, but nothing is stored before the save.
    EXPECT_TRUE(ReadValue("ZqManageListCount").empty());
    SaveAndReopen();

    // The names follow their head without a gap, so the struct has to be packed. There is room for
    // two names of up to 127 characters and their end.
    struct PACKED Users {
        JOB_ACCOUNTING_USER_NAMES head;
        WCHAR wszNames[2][128];
    };
    EXPECT_EQ(Set(3137, Users{{u"20", 2}, {u"anna", u"bert"}}), 0U);
    EXPECT_EQ(Set(3138, Users{{u"20", 1}, {u"carl", u""}}), 0U);
    EXPECT_EQ(Set(3137, Users{{u"99", 2}, {u"anna", u"bert"}}), OPTERR_ACCOUNT_NOT_FOUND);
    // The head claims 101 names where the struct has two, so the number has to be refused before
    // the names are read.
    EXPECT_EQ(Set(3137, Users{{u"20", 101}, {}}), OPTERR_USER_NAMES);
    SaveAndReopen();
    EXPECT_EQ(GetCodes(), (Codes{"10", "15", "20", "30", "40"}));
    Users users = {{u"20", 2}, {}};
    // Option 3137 gave the account two names and 3138 brought one more, so room for two isn't
    // enough. The error thereby also shows that the users outlived the save.
    EXPECT_EQ(GetPointer(3137, &users), OPTERR_USER_NAMES);

    // A whole list replaces the former one and brings its own order. Accounts that it leaves out
    // are gone, but 20, which is in both, keeps its users.
    ListBuffer<JOB_ACCOUNTING_ITEM> fewer({MakeAccount(u"30", u"C"), MakeAccount(u"20", u"B")});
    EXPECT_EQ(SetPointer(3115, fewer.GetHead()), 0U);
    EXPECT_EQ(GetCodes(), (Codes{"30", "20"}));
    EXPECT_EQ(GetPointer(3137, &users), OPTERR_USER_NAMES);   // still there
    // Without a code the account is removed by its place, counted from 0: the first of 30, 20 goes
    // and 20 stays. Place 5 in a list of one is an error.
    EXPECT_EQ(Set(3119, JOB_ACCOUNTING_ITEM_REQUEST{0, 0, {}}), 0U);
    EXPECT_EQ(GetCodes(), (Codes{"20"}));
    EXPECT_EQ(Set(3119, JOB_ACCOUNTING_ITEM_REQUEST{5, 0, {}}), OPTERR_ACCOUNT_NOT_FOUND);
    // A head with count 0 empties the list. The temporary buffer lives until the end of the full
    // expression, so its pointer holds throughout the call.
    EXPECT_EQ(SetPointer(3115, ListBuffer<JOB_ACCOUNTING_ITEM>(SIZE_T{0}).GetHead()), 0U);
    SaveAndReopen();
    EXPECT_EQ(GetCodes(), Codes());
}

// Other programs may have stored one twice.
TEST_F(PrinterOptions, AnAccountThatIsStoredTwiceStaysOnceWithAllItsUsers) {
    const auto pPrinter = Open();
    CManageList list;
    // Stores the list directly, past the options, since option 3115 would refuse the same code
    // twice. ASSERT stops here if a step fails, because the rest would then prove nothing.
    ASSERT_TRUE(list.Add(u"10", u"", u"anna") && list.Add(u"10", u"", u"bert") && list.Save(*pPrinter));
    ListBuffer<JOB_ACCOUNTING_ITEM> once({MakeAccount(u"10", u"Sales")});
    EXPECT_EQ(SetPointer(3115, once.GetHead()), 0U);
    SaveAndReopen();
    // One entry is left where two were stored, and it has the users of both, in the order of the
    // entries. Setting an account by its code must not cost it the users stored with it.
    ASSERT_EQ(list.Load(*pPrinter), StoredList::Loaded);
    ASSERT_EQ(list.GetEntries().size(), 1U);
    EXPECT_EQ(GetAccountUsers(list.GetEntries()[0]), (std::vector<std::u16string>{u"anna", u"bert"}));
}

// Two programs with changes that wait for Save.
TEST_F(PrinterOptions, ListsKeepWhatOthersAddBeforeTheSave) {
    EXPECT_EQ(Set(3117, JOB_ACCOUNTING_ITEM_REQUEST{0, 0, MakeAccount(u"10", u"Sales")}), 0U);
    SaveAndReopen();
    // The first control goes on as pOther and a second one for the same printer takes its place.
    // Both start from a stored list that holds 10 alone.
    const auto pOther = std::exchange(m_pControl, CDriverControl::Open(COLOUR));
    JOB_ACCOUNTING_ITEM_REQUEST own = {0, 0, MakeAccount(u"20", u"Support")}, others = {0, 0, MakeAccount(u"30", u"Service")};
    // Both changes are made before either control saves, so neither can know of the other's
    // account.
    EXPECT_TRUE(m_pControl->SetOption(3117, &own) && pOther->SetOption(3117, &others));
    EXPECT_TRUE(pOther->SaveSettingsAsDefault());
    SaveAndReopen();
    // The other control saved first, so 30 is stored next to 10. The save of this one has to add
    // 20 to what is stored by then; writing the list it had read would lose 30.
    EXPECT_EQ(GetCodes(), (std::vector<std::string>{"10", "30", "20"}));
}

// Another program's writer has ended before it was whole.
TEST_F(PrinterOptions, ABrokenListCanOnlyBeReplaced) {
    const USER_LOGIN_ITEM anna = {"anna", "s3cret", "Anna"}, bert = {"bert", "s3cret", "Bert"};
    // The count is 60 in little-endian order, but the entries below are just 10, so the list can't
    // be read as a whole.
    WriteValue("ZqManageUserIDListCount", {60, 0, 0, 0}, REG_DWORD);
    WriteValue("ZqManageUserIDListB", host::Bytes(10 * sizeof(USER_ID_ENTRY), 'x'));
    // A single login can neither be added to nor removed from a list that can't be read, as the
    // save would then store a list without the unreadable entries. Setting a whole list needs
    // nothing of the old one and is allowed.
    EXPECT_EQ(Set(3118, USER_LOGIN_ITEM_REQUEST{0, 0, anna}), OPTERR_NO_ACCOUNTS);
    EXPECT_EQ(Set(3120, USER_LOGIN_ITEM_REQUEST{0, 0, anna}), OPTERR_NO_LOGINS);
    ListBuffer<USER_LOGIN_ITEM> logins({anna});
    EXPECT_EQ(SetPointer(3116, logins.GetHead()), 0U);
    EXPECT_EQ(Set(3118, USER_LOGIN_ITEM_REQUEST{0, 0, bert}), 0U);
    SaveAndReopen();
    EXPECT_EQ(GetItems<USER_LOGIN_ITEM>(3116).size(), 2U);
    // The entries of the broken list must not stay behind as a leftover beside the new ones.
    EXPECT_TRUE(ReadValue("ZqManageUserIDListB").empty());

    constexpr DWORD SERVER_GONE = 1722;
    // Every read fails from now on, the first included. A list that can't be reached may be in
    // order, so even a whole new list is refused here, unlike for the broken one above.
    host::Fail("GetPrinterDataW", SERVER_GONE, 0, 1000);   // not broken
    EXPECT_NE(SetPointer(3116, logins.GetHead()), 0U);
    host::Fail("GetPrinterDataW", 0, 0, 0);
}

// Whichever read fails, once.
TEST_F(PrinterOptions, WhatCantBeReadIsNeitherLostNorUnlocked) {
    constexpr DWORD SERVER_GONE = 1722;
    USER_LOGIN_ITEM_REQUEST login = {0, 0, {"anna", "s3cret", "Anna"}};
    BOX_ITEM_OPTION box = {0, {}};
    std::memcpy(box.Box.szBoxNumber, "0012", 5);
    CUSTOM_PAPER_REQUEST paper = {"Card", "100", "150"};
    EXPECT_EQ(Set(3117, JOB_ACCOUNTING_ITEM_REQUEST{0, 0, MakeAccount(u"10", u"Sales")}), 0U);
    EXPECT_EQ(Set(3118, login), 0U);
    EXPECT_EQ(Set(3007, box), 0U);
    EXPECT_EQ(Set(16, paper), 0U);
    EXPECT_EQ(SetText(3105, "s3cret"), 0U);
    SaveAndReopen();

    // The changed keys make these new entries beside the stored ones: "anna" becomes "bnna", box
    // "0012" becomes "0013" and paper "Card" becomes "Bard". With the same keys they would replace
    // what the checks below look for.
    login.Item.szLoginID[0] = 'b';
    box.Box.szBoxNumber[3] = '3';
    paper.szName[0] = 'B';
    JOB_ACCOUNTING_ITEM_REQUEST account = {0, 0, MakeAccount(u"20", u"Support")};
    char szOther[] = "s3cret, too";
    // The pointers lead to the requests above, which therefore have to outlive the loops.
    const struct {
        DWORD dwID;
        void* pValue;
    } ROADS[] = {{3117, &account}, {3118, &login}, {3007, &box}, {16, &paper}, {3105, szOther}};
    // Taken before the loops as the bytes that are stored, so that a later change of the password
    // shows whatever form it is stored in.
    const host::Bytes password = ReadValue("Password");
    // Tries 5 options with 12 positions of the failure, 60 runs in all. With nSkip 3, say, three
    // reads succeed and the fourth fails, be it during the set or during the save.
    for (const auto& [dwID, pValue] : ROADS)
        for (int nSkip = 0; nSkip < 12; ++nSkip) {
            SCOPED_TRACE(testing::Message() << dwID << " " << nSkip);
            Reopen();
            // The other options are unlocked by the password first. For 3105 this is left out: its
            // new password must not be taken in any run, even if the read of the old one fails.
            if (dwID != 3105) m_pControl->SetOption(3131, const_cast<char*>("s3cret"));
            host::Fail("GetPrinterDataW", SERVER_GONE, nSkip);
            // The results aren't checked, as it depends on nSkip whether the set, the save or
            // nothing at all fails. What counts is what is stored afterwards.
            m_pControl->SetOption(dwID, pValue);
            m_pControl->SaveSettingsAsDefault();
            // Ends the failure before the checks, which read the same values and would otherwise
            // run into it.
            host::Fail("GetPrinterDataW", 0, 0, 0);

            const auto pPrinter = Open();
            CManageList codes;
            CUserIDList logins;
            CUserBoxList boxes;
            for (const StoredList eState : {codes.Load(*pPrinter), logins.Load(*pPrinter), boxes.Load(*pPrinter)})
                EXPECT_EQ(eState, StoredList::Loaded);
            // The entries from before the loops must still be there, whether the new ones were
            // stored or not. The box was set as "0012" and is looked up as the number 12.
            EXPECT_TRUE(codes.FindCode(u"10") && logins.FindLoginID(u"anna") && boxes.FindBoxByNumber(12));
            EXPECT_STREQ(std::string(pPrinter->ReadCustomPapers().at(0).szName).c_str(), "Card");
            EXPECT_EQ(ReadValue("Password"), password);
        }
    // If it can't be read whether there is a password, the option counts as locked. Taking a
    // failed read for "no password" would open it to everybody.
    for (const char* szRead : {"GetPrinterDataW", "RegQueryValueExA"}) {   // the password, then the secrets of the installation
        Reopen();
        host::Fail(szRead, SERVER_GONE);
        EXPECT_EQ(Set(3123, 1), OPTERR_ADMIN_LOCKED) << szRead;
        host::Fail(szRead, 0, 0, 0);
    }
}

TEST_F(PrinterOptions, LoginsThatArentUtf8AreRefused) {
    // The byte FC alone is no valid UTF-8, while the second text has the same letter as two bytes.
    const std::string foreign = "J\xFCrgen", good = "Jürgen";
    // The members are references, so the cases must name strings that live on, as the two above
    // do. One field at a time is foreign, so that the code tells which one was refused; the last
    // case shows that the good text passes.
    const struct {
        const std::string &id, &password, &user;
        DWORD dwCode;
    } CASES[] = {{foreign, good, good, OPTERR_LOGIN_ID},
                 {good, foreign, good, OPTERR_LOGIN_PASSWORD},
                 {good, good, foreign, OPTERR_LOGIN_USER},
                 {good, good, good, 0}};
    for (const auto& [id, password, user, dwCode] : CASES) {
        // The request is zeroed because std::string::copy adds no terminator.
        USER_LOGIN_ITEM_REQUEST login = {};
        id.copy(login.Item.szLoginID, id.size());
        password.copy(login.Item.szPassword, password.size());
        user.copy(login.Item.szUserName, user.size());
        EXPECT_EQ(Set(3118, login), dwCode);
        // The same login as a list of one must give the same code, so that neither way in is less
        // strict than the other.
        ListBuffer<USER_LOGIN_ITEM> list({login.Item});
        EXPECT_EQ(SetPointer(3116, list.GetHead()), dwCode);
    }
    EXPECT_EQ(SetText(3128, foreign.c_str()), OPTERR_LOGIN_ID);
    EXPECT_EQ(SetText(3129, foreign.c_str()), OPTERR_LOGIN_PASSWORD);
}

TEST_F(PrinterOptions, LoginsKeepTheirPasswords) {
    USER_LOGIN_ITEM_REQUEST login = {0, 0, {"anna", "s3cret", "Anna"}};
    ASSERT_EQ(Set(3118, login), 0U);
    EXPECT_EQ(Set(3100, USER_LOGIN_OPTION{3}), 0U);
    SaveAndReopen();
    EXPECT_EQ(Get(3100), 3U);
    // The request goes in and comes back with the answer. With the password wiped first, the
    // "s3cret" checked below can come from the printer alone.
    std::memset(login.Item.szPassword, 0, sizeof login.Item.szPassword);
    const auto read = Get(3118, login);
    ASSERT_TRUE(read);
    EXPECT_STREQ(std::string(read->Item.szPassword).c_str(), "s3cret");
    // Fills the field to its last byte, so that no terminator is left. Such an ID has to be
    // refused, not read on into the password.
    std::memset(login.Item.szLoginID, 'x', sizeof login.Item.szLoginID);
    EXPECT_EQ(Set(3118, login), OPTERR_LOGIN_ID);
    login.Item = {"anna", "", ""};
    // This takes away the last login, which also changes option 3100 from 3 to 2. A second removal
    // finds no logins.
    EXPECT_EQ(Set(3120, login), 0U);
    EXPECT_EQ(Get(3100), 2U);   // else nobody could print
    EXPECT_EQ(Set(3120, login), OPTERR_NO_LOGINS);
    // Setting 3 without logins reports success and still leaves 2, so callers have to read the
    // option back to know what holds.
    EXPECT_EQ(Set(3100, USER_LOGIN_OPTION{3}), 0U);
    EXPECT_EQ(Get(3100), 2U);   // nothing to check logins by
}

TEST_F(PrinterOptions, FixedLoginsAndCodesFitTheirFields) {
    struct PACKED FixedLogin {
        DWORD dwMode;
        char text[32];
    };
    FixedLogin login = {1, {}};
    // Copies 13 bytes: "anna" and its end, one byte that is skipped, then "s3cret" and its end.
    // The password thus starts at text[6], two behind the ID's last letter.
    std::memcpy(login.text, "anna\0?s3cret", 13);
    ASSERT_EQ(Set(3111, login), 0U);
    EXPECT_EQ(Get(3100), 1U);
    char szText[1347] = {};
    EXPECT_EQ(GetPointer(3128, szText), 0U);
    EXPECT_STREQ(szText, "anna");
    EXPECT_EQ(GetPointer(3129, szText), 0U);
    EXPECT_STREQ(szText, "s3cret");
    EXPECT_EQ(GetPointer(3110, szText), OPTERR_NOT_READY);   // in a job only
    EXPECT_EQ(SetText(3128, "bert"), 0U);
    EXPECT_EQ(GetPointer(3128, szText), 0U);
    EXPECT_STREQ(szText, "bert");

    EXPECT_EQ(Set(3109, JOB_ACCOUNTING_OPTION{6, 0}), OPTERR_ARGUMENT);
    // A bare DWORD has nothing behind it, so the number must not be read in this mode.
    EXPECT_EQ(Set(3109, DWORD{2}), 0U);   // only a fixed code has a number
    // Mode 1 comes last, so that the fixed code 1234 is in use for the checks that follow.
    for (const DWORD dwMode : {0, 2, 3, 4, 5, 1}) {
        EXPECT_EQ(Set(3109, JOB_ACCOUNTING_OPTION{dwMode, 1234}), 0U);
        EXPECT_EQ(Get(3109), dwMode);
    }
    // A negative number is let through without an error, but the code stays 1234.
    EXPECT_EQ(Set(3109, JOB_ACCOUNTING_OPTION{1, -5}), 0U);
    EXPECT_EQ(GetPointer(3130, szText), 0U);
    EXPECT_STREQ(szText, "1234");
    // Nine characters are one more than a code may have.
    EXPECT_EQ(SetText(3130, "123456789"), OPTERR_ACCOUNT);
    EXPECT_EQ(SetText(3130, "77"), 0U);
    EXPECT_EQ(GetPointer(3130, szText), 0U);
    EXPECT_STREQ(szText, "77");
}

// The field holds more than callers have room for.
TEST_F(PrinterOptions, LoginsThatDontFitTheCallersBufferAreRefused) {
    constexpr SIZE_T ROOM = 65;   // by the model
    const auto pPrinter = Open();
    // The control works on the printer object of this test, so that it sees the login that
    // SetJobLogin puts straight into the setup, without a save.
    m_pControl = CDriverControl::CreateDriverControl(pPrinter->GetPrinterHandle(), pPrinter.get());
    // The letter takes two bytes in UTF-8. 32 of them make 64 bytes and fit into 65 with their
    // end; 33 make 66 and don't.
    for (const SIZE_T cch : {1, 32, 33, 41}) {
        ASSERT_TRUE(SetJobLogin(*pPrinter->GetPrinterSetup(), pPrinter->GetModelHeader(), std::u16string(cch, u'Ю'), u""));
        // The buffer has exactly the room allowed and starts zeroed. A refused login has to leave
        // it as an empty text, not one that is cut off.
        const auto pText = std::make_unique<char[]>(ROOM);
        const bool bFits = 2 * cch < ROOM;
        EXPECT_EQ(GetPointer(3128, pText.get()), bFits ? 0U : OPTERR_ARGUMENT) << cch;
        EXPECT_EQ(std::strlen(pText.get()), bFits ? 2 * cch : 0) << cch;
    }
    // The control uses pPrinter, which goes at the end of this test, while m_pControl is a member
    // and would outlive it.
    m_pControl.reset();
}

// They stand in the settings, for jobs, and in values of their own, for other programs.
TEST_F(PrinterOptions, FixedLoginsAndCodesAreTheSameInBothTheirPlaces) {
    // Saves, then compares three views of the same login and code: the setup that jobs use, the
    // separate values and the options.
    const auto expect = [&](const char* szLogin, const char* szCode) {
        EXPECT_TRUE(ReadValue("QzUserLoginIDClient").empty() || *szLogin);   // nothing before the settings are saved
        SaveAndReopen();
        const auto pPrinter = Open();
        const PRINTER_SETUP& setup = *pPrinter->GetPrinterSetup();
        EXPECT_EQ(GetJobLogin(setup, pPrinter->GetModelHeader()).id, WidenName(szLogin));
        EXPECT_STREQ(reinterpret_cast<const char*>(ReadValue("QzUserLoginIDClient").data()), szLogin);
        EXPECT_STREQ(std::string(setup.szAccountCode).c_str(), szCode);
        EXPECT_STREQ(reinterpret_cast<const char*>(ReadValue("QzJobAccountClient").data()), szCode);
        char szText[1347] = {};
        EXPECT_EQ(GetPointer(3128, szText), 0U);
        EXPECT_STREQ(szText, szLogin);
        EXPECT_EQ(GetPointer(3130, szText), 0U);
        EXPECT_STREQ(szText, szCode);
    };
    struct PACKED FixedLogin {
        DWORD dwMode;
        char text[32];
    };
    EXPECT_EQ(SetText(3128, "bert"), 0U);
    EXPECT_EQ(SetText(3130, "77"), 0U);
    expect("bert", "77");
    // The second round sets both by the options that take a mode as well. They must overwrite what
    // the text options stored in either place.
    EXPECT_EQ(Set(3111, FixedLogin{1, "anna"}), 0U);
    EXPECT_EQ(Set(3109, JOB_ACCOUNTING_OPTION{1, 1234}), 0U);
    expect("anna", "1234");
}

// Jobs and their tickets take both from the setup in use.
TEST_F(PrinterOptions, UsersWithoutRightsHaveTheirOwnLogin) {
    const auto expect = [&](const char* szLogin, const char* szPassword, const char* szCode) {
        const auto pPrinter = Open();
        const PRINTER_SETUP& setup = *pPrinter->GetPrinterSetup();
        const JobLogin login = GetJobLogin(setup, pPrinter->GetModelHeader());
        EXPECT_EQ(login.id, WidenName(szLogin));
        EXPECT_EQ(login.password.Get(), WidenName(szPassword));
        EXPECT_STREQ(std::string(setup.szAccountCode).c_str(), szCode);
        char szText[1347] = {};
        // The first pair is spelled out to give the list its type; the braced ones can't be
        // deduced by themselves.
        for (const auto& [dwOption, szExpected] : {std::pair(3128, szLogin), {3129, szPassword}, {3130, szCode}}) {
            EXPECT_EQ(GetPointer(dwOption, szText), 0U);
            EXPECT_STREQ(szText, szExpected);
        }
    };
    struct PACKED FixedLogin {
        DWORD dwMode;
        char text[32];
    } everybodys = {1, "common?1234"};
    // Ends the ID after "common". Of "1234" the first character is the skipped byte, so the
    // password is "234". Written as \01234 in the literal, the zero would be read as the octal
    // escape \012.
    everybodys.text[6] = 0;
    Set(3109, JOB_ACCOUNTING_OPTION{1, 1234});
    SaveAndReopen();
    BecomeClient();
    Reopen();
    // A user without rights may have a code of their own here but not yet a login. The same call
    // succeeds further down, once an administrator has set a common login.
    EXPECT_EQ(SetText(3130, "55"), 0U);
    EXPECT_EQ(SetText(3128, "anna"), OPTERR_NO_RIGHT);
    SaveAndReopen();
    expect("", "", "55");

    host::Settings().administrator = true;
    host::Settings().user = u"user";
    Reopen();
    EXPECT_EQ(Set(3111, everybodys), 0U);
    SaveAndReopen();
    expect("common", "234", "1234");
    BecomeClient();
    Reopen();
    // The user's own code survives the administrator's change, while the common login shows
    // because the user has none yet.
    expect("common", "234", "55");
    EXPECT_EQ(SetText(3128, "anna"), 0U);
    EXPECT_EQ(SetText(3129, "s3cret"), 0U);
    EXPECT_EQ(SetText(3129, "Юля"), OPTERR_LOGIN_PASSWORD);   // the client of print management can't have it
    SaveAndReopen();
    // The refused password has left the former one in place.
    expect("anna", "s3cret", "55");
    // Another user without rights gets the common values: what the first one has set is that
    // user's alone.
    host::Settings().user = u"bert";
    host::SetAccess(COLOUR, u"bert", PRINTER_ACCESS_USE);
    Reopen();
    expect("common", "234", "1234");
}

TEST_F(PrinterOptions, SnmpSettingsCannotBringOthersAlong) {
    // A community that contains a closing tag could end its element early and add settings behind
    // it, so it is refused.
    SNMP_SETTINGS settings = {1, u"public", u"</ReadCommunity>", {}, {}, 0, 0};
    EXPECT_EQ(Set(3106, settings), OPTERR_ARGUMENT);
    EXPECT_EQ(Set(3106, SNMP_SETTINGS{2, {}, {}, u"admin", u"s3cret", 2, 2}), OPTERR_ARGUMENT);   // too short
    EXPECT_EQ(Set(3106, SNMP_SETTINGS{2, {}, {}, u"admin", u"s3cret s3cret", 0, 2}), 0U);
    SaveAndReopen();
    const auto read = Get<SNMP_SETTINGS>(3106);
    // Reading may fail, but only with this error, and then there is nothing to compare.
    if (!read) {
        EXPECT_EQ(m_pControl->GetLastError(), DWORD{OPTERR_SNMP});
        return;
    }
    EXPECT_EQ(read->dwVersion, 2U);
    EXPECT_EQ(Text<WCHAR>(&read->wszPassword, 33), u"s3cret s3cret");
    EXPECT_EQ(read->dwPrivacy, 0U);
}

TEST_F(PrinterOptions, BoxesAreReplacedByTheirNumber) {
    BOX_ITEM_OPTION box = {0, {}};
    std::memcpy(box.Box.szBoxNumber, "0012", 5);
    std::memcpy(box.Box.szBoxPassword, "s3cret", 7);
    // There is no list yet, which has an error of its own, other than a box that isn't found in
    // one.
    EXPECT_EQ(Set(3008, box), OPTERR_NO_BOXES);
    EXPECT_EQ(Set(3007, box), 0U);
    box.Box.bRegistered = 1;
    // The same number again replaces the box. The list still has one entry, now registered.
    EXPECT_EQ(Set(3007, box), 0U);
    SaveAndReopen();
    const std::vector<USER_BOX_ENTRY> boxes = GetItems<USER_BOX_ENTRY>(3006);
    ASSERT_EQ(boxes.size(), 1U);
    EXPECT_EQ(boxes[0].bRegistered, 1);
    std::memcpy(box.Box.szBoxNumber, "0013", 5);
    EXPECT_EQ(GetPointer(3007, &box), OPTERR_BOX_NOT_FOUND);
}

TEST_F(PrinterOptions, ABoxWithoutANumberIsBoxZero) {
    USER_BOX_ENTRY box = {};
    std::memcpy(&box.wszBoxName, u"Sales", sizeof u"Sales");
    std::memcpy(box.szBoxNumber, "0000", 5);
    EXPECT_EQ(SetPointer(3006, ListBuffer<USER_BOX_ENTRY>({box}).GetHead()), 0U);
    // An empty number means the same as "0000". Two such boxes are therefore duplicates, and one
    // of them replaces the box stored above and is read back as "0000".
    std::memset(box.szBoxNumber, 0, sizeof box.szBoxNumber);
    std::memcpy(&box.wszBoxName, u"Other", sizeof u"Other");
    EXPECT_EQ(SetPointer(3006, ListBuffer<USER_BOX_ENTRY>({box, box}).GetHead()), OPTERR_DUPLICATE);
    EXPECT_EQ(SetPointer(3006, ListBuffer<USER_BOX_ENTRY>({box}).GetHead()), 0U);
    const std::vector<USER_BOX_ENTRY> boxes = GetItems<USER_BOX_ENTRY>(3006);
    ASSERT_EQ(boxes.size(), 1U);
    EXPECT_EQ(GetBoxName(boxes[0]), u"Other");
    EXPECT_STREQ(std::string(boxes[0].szBoxNumber).c_str(), "0000");
}

TEST_F(PrinterOptions, DevicesExcludeEachOther) {
    for (const WCHAR* szPrinter : {COLOUR, MONO}) {
        Reopen(szPrinter);
        const DWORD dwDevices = Get(3002).value_or(0);
        ASSERT_GT(dwDevices, 0U);
        for (DWORD n = 0; n < dwDevices; ++n) {
            // Kept so that each device is tried from the same state; it is set again at the end of
            // the round.
            const DWORD dwBefore = *Get(3005);
            // Switches device n over: it is installed if it wasn't, and removed if it was. Others
            // may have to go along with it.
            EXPECT_EQ(Set(3012, n), 0U);
            const auto states = GetItems<DEVICE_STATE_OPTION, DEVICE_TABLE_OPTION>(3013);
            ASSERT_EQ(states.size(), dwDevices);
            const DWORD dwInstalled = *Get(3005);
            for (DWORD i = 0; i < dwDevices; ++i) {
                // Bit i stands for device i, and the shift binds before the &. With 5, which is
                // binary 101, devices 0 and 2 are installed.
                const bool bInstalled = dwInstalled >> i & 1;
                EXPECT_EQ(states[i].dwState == 2 || states[i].dwState == 5, bInstalled) << n << " " << i;
                if (!bInstalled) continue;
                // No installed device may conflict with another one that is installed, whichever
                // was switched last.
                EXPECT_EQ(Get(3003, DEVICE_INFO_OPTION{i, {}})->Info.dwConfliction & dwInstalled, 0U) << n << " " << i;
            }
            EXPECT_EQ(Set(3005, dwBefore), 0U);
        }
        // Devices count from 0, so their number itself is the first index that is refused.
        EXPECT_EQ(Set(3012, dwDevices), OPTERR_ARGUMENT);
        EXPECT_EQ(Get<DEVICE_INFO_OPTION>(3003, {dwDevices, {}}), std::nullopt);
    }
}

TEST_F(PrinterOptions, MemoryIsOneOfTheModelsSizes) {
    const std::vector<WORD> sizes = GetItems<WORD>(3014);
    // With fewer than two sizes there is nothing to choose, and setting the memory is an error.
    if (sizes.size() < 2) {
        EXPECT_EQ(Set(3000, 64), OPTERR_MEMORY_SIZE);
        return;
    }
    // Sizes outside the model's aren't refused but moved to the nearest end: 0 gives the smallest
    // and 0x7FFFFFFF the largest.
    EXPECT_EQ(Set(3000, 0), 0U);
    EXPECT_EQ(Get(3000), DWORD{sizes.front()});
    EXPECT_EQ(Set(3000, 0x7FFFFFFF), 0U);
    EXPECT_EQ(Get(3000), DWORD{sizes.back()});
    for (const WORD wSize : GetItems<WORD>(3015)) EXPECT_LE(wSize, sizes.back());
}

// Models that take more for themselves than some printers have.
TEST_F(PrinterOptions, RamDisksGetWhatTheMemoryLeaves) {
    const auto pPrinter = Open();
    m_pControl = CDriverControl::CreateDriverControl(pPrinter->GetPrinterHandle(), pPrinter.get());
    PRINTER_SETUP& setup = *pPrinter->GetPrinterSetup();
    MD_BASE& model = *pPrinter->GetModelHeader();
    setup.DeviceFlags.bRamDisk = 1;
    setup.dwMemorySize = 2048;
    model.RAMDiskSizeDeducted = 2000;
    // Of 2048 the model takes 2000, so the 1000 asked for become the 48 that are left.
    EXPECT_EQ(Set(3001, 1000), 0U);
    EXPECT_EQ(Get(3001), 48U);
    model.RAMDiskSizeDeducted = 2500;
    // 2500 is more than the 2048 there are. An unsigned difference would wrap to a huge size, so
    // this has to be an error, and the former 48 stays.
    EXPECT_EQ(Set(3001, 1000), OPTERR_MEMORY_SIZE);
    EXPECT_EQ(Get(3001), 48U);
    // With 2500 deducted, 3072 leaves 572 and 4096 leaves 1596. Nothing falls below 0.
    EXPECT_EQ(GetItems<WORD>(3015), (std::vector<WORD>{0, 572, 1596}));
    setup.dwInstalledOptions = 1 << 1;   // the finisher
    EXPECT_EQ(Set(10031, 3), 0U);
    EXPECT_EQ(WORD{setup.wPunchUnit}, 3);
    m_pControl.reset();
}

TEST_F(PrinterOptions, HolesAreThoseOfTheInstalledPunchUnit) {
    constexpr DWORD PUNCH_UNIT = 2;   // of the sample: two and three holes
    // Tries all three hole codes and expects those in the list to be accepted and the others
    // refused. Punching is switched off at the end, so that a call leaves nothing on for the next.
    const auto expectHoles = [&](std::initializer_list<DWORD> codes) {
        for (const DWORD dwCode : {PUNCH_TWO, PUNCH_THREE, PUNCH_FOUR})
            EXPECT_EQ(Set(65, SWITCH_OPTION{1, dwCode}) == 0, std::ranges::count(codes, dwCode) == 1) << dwCode;
        Set(65, SWITCH_OPTION{0, 0});
    };
    expectHoles({PUNCH_TWO, PUNCH_THREE});
    {
        const auto pFormer = Open();   // as printers were set up until now
        pFormer->GetPrinterSetup()->wPunchUnit = PUNCHUNIT_TWO;
        ASSERT_TRUE(pFormer->SavePrinterSetup());
    }
    SaveAndReopen();
    // The unit stored in the setup doesn't narrow the choice by itself: two and three holes
    // remain. Setting the very same value by option 10031 does, as the next step shows.
    expectHoles({PUNCH_TWO, PUNCH_THREE});
    EXPECT_EQ(Set(10031, DWORD{PUNCHUNIT_TWO}), 0U);
    expectHoles({PUNCH_TWO});
    EXPECT_EQ(Set(10031, DWORD{PUNCHUNIT_TWO_FOUR}), 0U);
    expectHoles({PUNCH_TWO, PUNCH_FOUR});
    SaveAndReopen();
    expectHoles({PUNCH_TWO, PUNCH_FOUR});
    // Option 3012 switches over, so this removes the unit and its holes. The second call installs
    // it again, and the earlier choice of two and four holes is forgotten.
    EXPECT_EQ(Set(3012, PUNCH_UNIT), 0U);
    expectHoles({});
    EXPECT_EQ(Set(3012, PUNCH_UNIT), 0U);   // somebody installs it by hand
    expectHoles({PUNCH_TWO, PUNCH_THREE});

    const DWORD dwInstalled = *Get(3005);
    EXPECT_EQ(Set(10031, DWORD{PUNCHUNIT_TWO_FOUR}), 0U);
    // Setting the same devices again is no new installation, so the chosen unit stays. Taking bit
    // 2 out and putting it back, as below, brings the sample's own holes again.
    EXPECT_EQ(Set(3005, dwInstalled), 0U);
    expectHoles({PUNCH_TWO, PUNCH_FOUR});
    EXPECT_EQ(Set(3005, dwInstalled & ~(1 << PUNCH_UNIT)), 0U);
    EXPECT_EQ(Set(3005, dwInstalled), 0U);
    expectHoles({PUNCH_TWO, PUNCH_THREE});
}

TEST_F(PrinterOptions, FoldsAreThoseOfTheModel) {
    const auto pPrinter = Open();
    m_pControl = CDriverControl::CreateDriverControl(pPrinter->GetPrinterHandle(), pPrinter.get());
    MD_BASE& model = *pPrinter->GetModelHeader();
    for (const bool bTriFold : {false, true}) {
        // Exactly one of the two folds exists in each round. The option of the missing one has to
        // report that there is no device.
        model.Flags7.Fold2 = !bTriFold;
        model.Flags7.Fold3 = bTriFold;
        EXPECT_EQ(Set(67, FOLD_OPTION{1, 1, 0}) == OPTERR_NO_DEVICE, bTriFold);
        EXPECT_EQ(Get<FOLD_OPTION>(67)->bOn != 0, !bTriFold);
        EXPECT_EQ(Set(68, TRIFOLD_OPTION{1, 1, 0, 0}) == OPTERR_NO_DEVICE, !bTriFold);
        // Unfolds, so that the next round doesn't start with a fold on. The result isn't checked,
        // as the option is refused when the model has no such fold.
        Set(67, FOLD_OPTION{0, 0, 0});
    }
    m_pControl.reset();
}

TEST_F(PrinterOptions, ModelTablesFitTheirCounts) {
    const struct {
        DWORD dwCountID, dwTableID;
        SIZE_T cbEntry;
    } tables[] = {{1001, 1002, 12}, {1001, 1010, 16}, {1003, 1004, 16}, {1003, 1009, 20}, {1012, 1013, 48}};
    for (const auto& [dwCountID, dwTableID, cbEntry] : tables) {
        const DWORD dwCount = *Get(dwCountID);
        // Has room for exactly the count times the size of an entry. With a count of 3 and entries
        // of 12 bytes that is 36, and one entry too many would be written past the end.
        std::vector<BYTE> table(dwCount * cbEntry, 0xEE);
        EXPECT_EQ(GetPointer(dwTableID, table.data()), 0U) << dwTableID;
    }
    EXPECT_EQ(Get(1006), DWORD{sizeof(MD_BASE)});
    EXPECT_TRUE(Get<MD_BASE>(1007));
    EXPECT_STREQ(std::string(Get<DEVICE_CAPS_BLOCK>(1000)->szPrinterName).c_str(), "Sample Colour");
    EXPECT_FALSE(GetItems<PDL_LIST_ENTRY>(1011).empty());
    EXPECT_FALSE(GetItems<LANGUAGE_LIST_ENTRY>(1014).empty());
    struct PACKED Text {
        LOCALIZED_STRING_OPTION head;
        WCHAR wszText[100];
    };
    // An unknown text has to be an error and not an empty text.
    EXPECT_EQ((Get(1008, Text{{0xFFFF, 999999, 100}, {}})), std::nullopt);
    for (const DWORD dwLanguage : {0xFFFF, 1031, 1041}) {   // a notice that is the same in all of them
        const auto notice = Get(1008, Text{{dwLanguage, 2050, 100}, {}});
        EXPECT_TRUE(notice && notice->wszText[0]) << dwLanguage;
    }
}

// Which of them are registered is read from the printer.
TEST_F(PrinterOptions, APrinterLanguageThatCantBeSetIsNotToldAsSet) {
    constexpr DWORD SERVER_GONE = 1722;
    const std::optional<DWORD> former = Get(3300);
    host::Fail("GetPrinterDataW", SERVER_GONE, 0, 1000);
    // While nothing can be read it isn't known whether the language is registered, so the set must
    // fail with an error.
    EXPECT_EQ(Set(3300, DWORD{PDL_PCL5C}), OPTERR_READ);
    host::Fail("GetPrinterDataW", 0, 0, 0);
    // If the language had been set before, the comparison below would hold even after a wrong
    // change.
    EXPECT_NE(former, DWORD{PDL_PCL5C});
    EXPECT_EQ(Get(3300), former);
}

TEST_F(PrinterOptions, PrinterLanguagesBringTheirOptions) {
    // 12 is no language at all, while 5 is one that can't be used here, and the codes tell these
    // apart.
    EXPECT_EQ(Set(3300, 12), OPTERR_ARGUMENT);
    EXPECT_EQ(Set(3300, 5), OPTERR_PDL);
    EXPECT_EQ(Set(3300, DWORD{PDL_PCLXL}), 0U);
    EXPECT_EQ(Set(3301, 1), 0U);
    struct PACKED Switches {
        PDL_OPTIONS head;
        PDL_SWITCHES body;
    };
    // The head gives the size of what follows. Three DWORDs need 12 bytes, so 11 is refused before
    // a part of them is taken.
    EXPECT_EQ(Set(3302, Switches{{PDL_PCLXL, 11}, {1, 1, 1}}), OPTERR_ARGUMENT);
    EXPECT_EQ(Set(3302, Switches{{PDL_PCLXL, 12}, {1, 0, 1}}), 0U);
    // Option 3301 was set to 1 above. The switches write over it, so that both ways show the same
    // value.
    EXPECT_EQ(Get(3301), 0U);
    const auto read = Get(3302, Switches{{PDL_PCLXL, 12}, {}});
    ASSERT_TRUE(read);
    EXPECT_EQ(read->body.dwOptionA, 1U);
    EXPECT_EQ(read->body.dwOptionB, 0U);
    EXPECT_EQ(GetError(3403), OPTERR_UNSUPPORTED);

    EXPECT_EQ(Set(3202, 1), OPTERR_VALUE);
    EXPECT_EQ(Set(3202, 2), 0U);
    EXPECT_EQ(Get(3202), 2U);
    const std::vector<BIN_REASSIGN_ENTRY> sources = GetItems<BIN_REASSIGN_ENTRY>(3404);
    ASSERT_GT(sources.size(), 1U);
    // Two sources must not lead to the same bin: 7 twice is refused, 9 and 7 are accepted.
    ListBuffer<BIN_REASSIGN_ENTRY> twice({{0, 7}, {1, 7}}), other({{0, 9}, {1, 7}});
    EXPECT_EQ(SetPointer(3404, twice.GetHead()), OPTERR_DUPLICATE);
    EXPECT_EQ(SetPointer(3404, other.GetHead()), 0U);
    SaveAndReopen();
    EXPECT_EQ(GetItems<BIN_REASSIGN_ENTRY>(3404)[0].wBinID, 9);
}

TEST_F(PrinterOptions, FlagsAndTextsAreKeptWithTheSetup) {
    const DWORD flags[] = {3103, 3108, 3112, 3113, 3133, 3139, 3303, 3400, 3401, 3402, 10020, 3121, 3122, 3124, 3125, 3126, 3127, 3140};
    // 0x100 is true but has a low byte of 0. Cut down to a byte it would be lost, so any value
    // other than 0 has to be stored as 1.
    for (const DWORD dwID : flags) EXPECT_EQ(Set(dwID, 0x100), 0U) << dwID;
    EXPECT_EQ(SetText(3200, std::string(260, 'x').c_str()), OPTERR_ARGUMENT);
    EXPECT_EQ(SetText(3200, std::string(259, 'x').c_str()), 0U);
    EXPECT_EQ(Set(3102, 6), 0U);
    SaveAndReopen();
    for (const DWORD dwID : flags) EXPECT_EQ(Get(dwID), 1U) << dwID;
    EXPECT_EQ(Get(3102), 6U);
    // Filled with 'y' up to the end, so that a missing terminator would show in the length below.
    std::vector<char> name(260, 'y');
    EXPECT_EQ(GetPointer(3200, name.data()), 0U);
    EXPECT_EQ(std::string(name.data()).size(), 259U);
}

TEST_F(PrinterOptions, PrintManagementWaitsForItsClient) {
    // Takes the text by value, because the options need a pointer to memory that isn't const.
    const auto set = [&](DWORD dwID, std::u16string text) { return SetPointer(dwID, text.data()); };
    // The set is accepted but has no effect until option 10002 is on, after which the same call
    // holds.
    EXPECT_EQ(Set(10003, 1), 0U);
    EXPECT_EQ(Get(10003), 0U);
    EXPECT_EQ(Set(10002, 1), 0U);
    EXPECT_EQ(Set(10003, 1), 0U);
    EXPECT_EQ(Get(10003), 1U);
    EXPECT_EQ(set(10004, std::u16string(322, u'x')), OPTERR_ARGUMENT);
    EXPECT_EQ(set(10005, std::u16string(65, u'x')), OPTERR_TOO_LONG);
    EXPECT_EQ(set(10005, u"s3cret"), 0U);
    // This text may have digits only, and 16 of them at most.
    EXPECT_EQ(set(10007, u"91a0"), OPTERR_ARGUMENT);
    EXPECT_EQ(set(10007, u"9100"), 0U);
    EXPECT_EQ(set(10007, std::u16string(17, u'1')), OPTERR_ARGUMENT);
    EXPECT_EQ(set(10006, std::u16string(261, u'x')), OPTERR_ARGUMENT);
    WCHAR szPort[17];
    EXPECT_EQ(GetPointer(10007, szPort), 0U);
    EXPECT_EQ(std::u16string(szPort), u"9100");
    for (const DWORD dwKind : {1, 2, 3}) {
        EXPECT_EQ(Set(10009, dwKind), 0U);
        EXPECT_EQ(Get(10009), dwKind);
    }
    EXPECT_EQ(GetError(10005), OPTERR_UNSUPPORTED);
}

// Texts of every length lie in memory of exactly their size, and are read into no more than an option may need.
TEST_F(PrinterOptions, TextsFitOrAreRefused) {
    // The last parameter gives the character type and nothing else. Tries one character, the
    // longest length, one more and 100000; after a refusal the former text must still be read.
    const auto tryTexts = [&]<class Character>(DWORD dwID, SIZE_T cchLongest, SIZE_T cchRoom, Character) {
        std::basic_string<Character> former;
        for (const SIZE_T cch : {SIZE_T{1}, cchLongest, cchLongest + 1, SIZE_T{100000}}) {
            // The digits suit options that take no letters as well. The buffer starts full of
            // another digit, so that text which wasn't written can't pass for the right one.
            std::vector<Character> text(cch + 1, Character{'1'}), read(cchRoom, Character{'9'});
            text.back() = 0;
            const bool bSet = SetPointer(dwID, text.data()) == 0;
            EXPECT_EQ(bSet, cch <= cchLongest) << dwID << " " << cch;
            if (bSet) former = text.data();
            EXPECT_EQ(GetPointer(dwID, read.data()), 0U) << dwID;
            EXPECT_EQ(StoredText<Character>(read.data(), read.size()), former) << dwID << " " << cch;
        }
    };
    Set(81, 2);
    // Without this the print management options tried below wouldn't take effect.
    Set(10002, 1);
    tryTexts(83, 79, 80, char{});
    tryTexts(3128, 64, 65, char{});
    tryTexts(3129, 1024, 1025, char{});
    tryTexts(3130, 8, 10, char{});
    tryTexts(3200, 259, 260, char{});
    tryTexts(3201, 259, 260, char{});
    tryTexts(3135, 128, 129, WCHAR{});
    tryTexts(10004, 64, 322, WCHAR{});
    tryTexts(10006, 260, 261, WCHAR{});
    tryTexts(10007, 16, 17, WCHAR{});
}

TEST_F(PrinterOptions, ListsFillTheirCallersRoomOrTellWhatTheyNeed) {
    for (const auto* szCode : {u"10", u"20", u"30"}) {
        EXPECT_EQ(Set(3117, JOB_ACCOUNTING_ITEM_REQUEST{0, 0, MakeAccount(szCode, u"Sales")}), 0U);
        USER_LOGIN_ITEM_REQUEST login = {0, 0, {"", "s3cret", "Anna"}};
        BOX_ITEM_OPTION box = {0, {}};
        // Narrows the characters one by one, which is right for digits.
        std::copy_n(szCode, 2, login.Item.szLoginID);
        std::copy_n(szCode, 2, box.Box.szBoxNumber);
        EXPECT_EQ(Set(3118, login), 0U);
        EXPECT_EQ(Set(3007, box), 0U);
    }
    const struct {
        DWORD dwID;
        SIZE_T cbHead, cbItem;   // the number of items stands at the head's end
    } lists[] = {{1011, 4, 8}, {1014, 4, 8}, {3004, 8, 20}, {3006, 4, 414},  {3013, 8, 12},
                 {3014, 4, 2}, {3015, 4, 2}, {3115, 4, 96}, {3116, 4, 1488}, {3404, 4, 4}};
    for (const auto& [dwID, cbHead, cbItem] : lists) {
        // Offers room for dwRoom items in memory of exactly that size. It starts zeroed, so any
        // other byte behind the head was written by the option.
        const auto get = [&](DWORD dwRoom) {   // the number told, and whether there are items
            std::vector<BYTE> list(cbHead + dwRoom * cbItem);
            // The count is the last DWORD of the head: at offset 0 in a head of 4 bytes, at offset
            // 4 in one of 8.
            DWORD* const pdwCount = reinterpret_cast<DWORD*>(list.data() + cbHead) - 1;
            *pdwCount = dwRoom;
            GetPointer(dwID, list.data());
            const DWORD dwCount = *pdwCount;
            return std::pair(dwCount, std::any_of(list.begin() + cbHead, list.end(), [](BYTE b) { return b != 0; }));
        };
        // Option 3004 isn't asked with too little room; its count comes from 3002 instead.
        const DWORD dwCount = dwID == 3004 ? *Get(3002) : get(0).first;
        ASSERT_GT(dwCount, 1U) << dwID;
        // With one place too few the full count is told, but no items are written, not even those
        // that would fit.
        if (dwID != 3004) { EXPECT_EQ(get(dwCount - 1), std::pair(dwCount, false)) << dwID; }
        for (const DWORD dwRoom : {dwCount, dwCount + 2}) EXPECT_TRUE(get(dwRoom).second) << dwID;
    }
    for (const DWORD dwID : {3006, 3115, 3116, 3404}) {
        // Just the four bytes of the count are passed. The number has to be refused before an item
        // is read, and a size computed from it could overflow. A count of 0 is a valid empty list.
        EXPECT_EQ(Set(dwID, 0xFFFFFFFF), OPTERR_ARGUMENT) << dwID;   // there is nothing behind it
        EXPECT_EQ(Set(dwID, 0), 0U) << dwID;
    }
}

TEST_F(PrinterOptions, UsersWithoutRightsSignInAtTheServerByTheirOwnLogin) {
    // Opens the printer anew for whoever is the user at the time, so it shows the setup that this
    // user would print with.
    const auto expect = [](const WCHAR* szUser, const WCHAR* szPassword) {
        const PrinterData pPrinter = Open();
        const PRINTER_SETUP& setup = *pPrinter->GetPrinterSetup();
        EXPECT_EQ(STORED_TEXT(setup.wszPolicyManagerUser), szUser);
        EXPECT_EQ(STORED_TEXT(setup.wszPolicyManagerPassword), szPassword);
    };
    const auto set = [&](std::u16string user, std::u16string password) {
        EXPECT_EQ(SetPointer(10004, user.data()), 0U);
        EXPECT_EQ(SetPointer(10005, password.data()), 0U);
        SaveAndReopen();
    };
    // Done with rights first, so that there is a common login for the user to start from.
    EXPECT_EQ(Set(10002, 1), 0U);
    set(u"common", u"pw");
    BecomeClient();
    Reopen();
    expect(u"common", u"pw");
    set(u"anna", u"s3cret Jürgen");
    expect(u"anna", u"s3cret Jürgen");
    EXPECT_EQ(SetPointer(10005, std::u16string(u"s3cret Юля").data()), OPTERR_ARGUMENT) << "letters that can't be kept";
    expect(u"anna", u"s3cret Jürgen");
    // Back as the administrator the common login is unchanged: the user's own one was stored apart
    // from it.
    host::Settings().user = u"user";
    host::Settings().administrator = true;
    expect(u"common", u"pw");
}

TEST_F(PrinterOptions, LongUserNamesOfPrintManagementComeBackWhole) {
    constexpr SIZE_T LONGEST = 321;
    BecomeClient();   // it has names of its own
    const auto pPrinter = Open();
    m_pControl = CDriverControl::CreateDriverControl(pPrinter->GetPrinterHandle(), pPrinter.get());
    // Both are set in the open setup and model directly, so that they hold for this control
    // without being saved.
    pPrinter->GetPrinterSetup()->bPolicyManagerInstalled = 1;
    pPrinter->GetModelHeader()->UserLoginDomains = 0;   // no limit but the field
    // Tries an empty name, one of middle length and the longest. The buffer has one more character
    // for the end and starts full of 'y', so a name that is cut off or not ended shows.
    for (const SIZE_T cch : {SIZE_T{0}, SIZE_T{161}, LONGEST}) {
        std::u16string name(cch, u'x');
        EXPECT_EQ(SetPointer(10004, name.data()), 0U);
        std::vector<WCHAR> read(LONGEST + 1, u'y');
        EXPECT_EQ(GetPointer(10004, read.data()), 0U);
        EXPECT_EQ(std::u16string(read.data()), name);
    }
    m_pControl.reset();
}

}   // namespace
