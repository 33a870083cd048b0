// Wherever the writer of a stored list ends, and whichever of its writes is refused: everybody finds the former list or the new one.
#include <atomic>
#include <functional>
#include <thread>
#include "common/TextConvert.h"
#include "lists/CManageList.h"
#include "lists/CUserBoxList.h"
#include "lists/CUserIDList.h"
#include "lists/JobLists.h"
#include "tests/StoredValues.h"
#include "tests/printerdata/PrinterTest.h"

namespace {

using Keys = std::vector<std::string>;   // of a list's entries

// One kind of stored list behind plain functions, so that the tests can run over printer-wide and
// per-user lists alike. save replaces the whole list by the given number of entries; load returns
// one key for each entry it finds. counts is a small and a large size, and storeInOlderForm writes
// a list in the layout that load must still understand.
struct Kind {
    const char* szName;
    std::function<bool(CPrinterData&, int)> save;   // so many entries
    std::function<Keys(CPrinterData&)> load;
    std::pair<int, int> counts;
    std::function<void()> storeInOlderForm;
};

// Stands for a list that load could not read. An absent or empty list gives no keys at all, so a
// failed read can't pass for one.
Keys UNREADABLE{"unreadable"};

// List and Entry are named by the caller. With nothing left to deduce, lambdas convert to the two
// function pointers, which is why add and getKey must capture nothing.
template<class List, class Entry>
Kind OfPrinter(const char* szName, std::pair<int, int> counts, void (*add)(List&, int), std::u16string (*getKey)(const Entry&),
               std::function<void()> storeInOlderForm) {
    return {szName,
            [=](CPrinterData& printer, int nEntries) {
                return ChangeStoredList<List>(printer, [=](List& list) {
                    list.RemoveAll();
                    // Lists of different sizes share no key: 2 entries are 20 and 21, 5 entries
                    // are 50 to 54. A mixture of the former list and the new one therefore equals
                    // neither of them.
                    for (int n = 0; n < nEntries; ++n) add(list, nEntries * 10 + n);
                    return true;
                });
            },
            [=](CPrinterData& printer) {
                List list;
                if (!IsKnown(list.Load(printer))) return UNREADABLE;
                Keys keys;
                for (const Entry& entry : list.GetEntries()) keys.push_back(NarrowByValue(getKey(entry)));
                return keys;
            },
            counts, storeInOlderForm};
}

// The lists here are chains of nodes, saved and loaded through the member pointers in JobList.
// Each Field function turns the entry's number into one argument of Add. The lambdas capture by
// value, so they hold their own copy of the JobList and may outlive the call.
template<class Node, class... Field>
Kind OfUser(const JobList<Node>& list, SIZE_T cbOldNode, Field... field) {
    const auto save = [=](CPrinterData& printer, int nEntries) {
        CCursorList<Node> entries;
        for (int n = 0; n < nEntries; ++n) entries.Add(field(nEntries * 10 + n)...);
        // Saving no entries counts as success whatever pfnSave answers, so callers learn nothing
        // from the result in that case.
        return (printer.*list.pfnSave)(&entries) || !nEntries;
    };
    const auto load = [=](CPrinterData& printer) {
        CCursorList<Node> entries;
        // Only a missing value means that there is no list; another error is reported as
        // unreadable. The error has to be asked for right after the load, before another call can
        // change it.
        if (!(printer.*list.pfnLoad)(&entries)) return GetLastError() == ERROR_FILE_NOT_FOUND ? Keys() : UNREADABLE;
        Keys keys;
        for (; !entries.IsEmpty(); entries.RemoveHead()) {
            Node node{};
            entries.MoveFirst();
            entries.GetCurrent(&node);
            const BYTE* const pNode = reinterpret_cast<const BYTE*>(&node);
            // The key is the node's bytes up to pNext. The pointer itself differs from one load to
            // the next and would make equal lists look different.
            keys.emplace_back(pNode, pNode + offsetof(Node, pNext));
        }
        return keys;
    };
    // Saves four entries as nodes of today, then keeps the first cbOldNode bytes of each: for 44
    // that makes a value of 176 bytes. This relies on the stored value being the nodes one behind
    // the other from its first byte, and on the older node being a beginning of today's.
    const auto storeInOlderForm = [=] {   // the nodes were shorter
        CPrinterData printer;
        EXPECT_TRUE(printer.Setup(nullptr, u"Sample Colour", 2, TRUE, TRUE, nullptr));
        EXPECT_TRUE(save(printer, 4));
        const std::vector<BYTE> today = *printer.ReadUserValue(list.szName).Take();
        std::vector<BYTE> images;
        for (SIZE_T n = 0; n < 4; ++n) images.insert(images.end(), &today[n * sizeof(Node)], &today[n * sizeof(Node)] + cbOldNode);
        EXPECT_TRUE(printer.SetUserReg(list.szName, images.data(), REG_BINARY, static_cast<DWORD>(images.size())));
    };
    // Three and five lie on both sides of the four entries in older form, so replacing that list
    // is tried with a shorter and with a longer one.
    return {list.szName, save, load, {3, 5}, storeInOlderForm};
}

class BrokenOffChanges : public PrinterTest {
protected:
    // Builds records of an older layout and writes the record's number as text at each given
    // offset. With 56 bytes and offsets 0 and 9, record 2 has "5002" at 112 and at 121. Numbers
    // from 5000 on can't be mistaken for the keys that save makes.
    static host::Bytes MakeRecords(int nRecords, SIZE_T cbRecord, std::initializer_list<SIZE_T> texts) {
        host::Bytes data(static_cast<SIZE_T>(nRecords) * cbRecord);
        for (int n = 0; n < nRecords; ++n)
            for (const SIZE_T nOffset : texts)
                FormatA(reinterpret_cast<char*>(&data[static_cast<SIZE_T>(n) * cbRecord + nOffset]), 8, "%d", 5000 + n);
        return data;
    }
    // The count is spelled out as the four bytes of a little-endian DWORD, so it can't exceed 255.
    static void StoreCount(const char* szName, BYTE bCount) { WriteValue(szName, {bCount, 0, 0, 0}, REG_DWORD); }

    const std::vector<Kind> m_kinds{
        OfPrinter<CManageList, MANAGE_LIST_ENTRY>(
            "accounts", {2, 5}, [](CManageList& list, int n) { list.Add(WidenByValue(std::to_string(n)), u"", u"anna"); }, GetAccountCode,
            [] {
                StoreCount("ManageListCount", 4);
                WriteValue("ZqManageList2A", MakeRecords(4, 56, {0, 9}));
            }),
        OfPrinter<CUserIDList, USER_ID_ENTRY>(
            "logins", {60, 120}, [](CUserIDList& list, int n) { list.Set(WidenByValue(std::to_string(n)), u"s3cret", u"anna"); },
            GetLoginID,
            [] {
                // 130 is the sum of both values below, 100 records and 30.
                StoreCount("ZqManageUserIDListCount", 130);
                WriteValue("ZqManageUserIDListA", MakeRecords(100, 272, {0, 65, 130}));
                // Numbering starts again at 5000, so these 30 logins repeat the first 30 of the
                // value before.
                WriteValue("ZqManageUserIDListB", MakeRecords(30, 272, {0, 65, 130}));
            }),
        OfPrinter<CUserBoxList, USER_BOX_ENTRY>(
            "boxes", {2, 5},
            [](CUserBoxList& list, int n) {
                USER_BOX_ENTRY box{};
                EXPECT_TRUE(SetBox(box, static_cast<WORD>(n), u"Box", u"anna", u"s3cret"));
                list.Add(box);
            },
            [](const USER_BOX_ENTRY& box) { return WidenByValue(std::to_string(GetBoxNumber(box))); },
            [] {
                StoreCount("UBOXCount", 4);
                WriteValue("UBOXData", MakeRecords(4, sizeof(USER_BOX_ENTRY), {offsetof(USER_BOX_ENTRY, szBoxNumber)}));
            }),
        OfUser(JOB_ACCOUNTS, 524, ToText),
        OfUser(JOB_LOGINS, 10284, ToText, ToText),
        OfUser(JOB_EMAILS, 780, ToText),
        OfUser(PRIVATE_PRINTS, 44, ToCode, ToMarker),
        OfUser(STORED_JOBS, 44, ToCode, ToMarker),
        OfUser(
            JOB_BOXES, 28, [](int n) { return static_cast<WORD>(n); }, ToCode, ToMarker)};

private:
    // The buffer outlives the call, but the next call on the same thread overwrites it. The result
    // is for immediate use, as in the call of entries.Add.
    static const WCHAR* ToText(int n) {
        thread_local std::u16string text;
        return (text = WidenByValue(std::to_string(n))).c_str();
    }
    static const char* ToCode(int n) {
        thread_local std::string text;
        return (text = std::to_string(n)).c_str();
    }
    // The same for all entries; their keys differ by the code alone.
    static BYTE ToMarker(int) { return 1; }
};

// Takes the place of a number of entries, and is negative so that it can't be one.
constexpr int IN_OLDER_FORM = -1;

// First does the change undisturbed to learn the former list, the new list and the stored values
// that belong to it. Then it repeats the change from the same start, stopping it after 0, 1, 2 and
// more commits until one run needs no more of them.
TEST_F(BrokenOffChanges, LeaveTheFormerListOrTheNewOne) {
    constexpr DWORD REFUSED = 1722;
    // Refusing for good is like the end of the writer: nothing gets through any more, not even
    // tidying up. Refusing once lets it go on and react.
    constexpr int ONCE = 1, FOR_GOOD = 1'000'000;
    const PrinterData pPrinter = Open();
    const StoredValues empty = StoredValues::ReadAll();
    const auto change = [&](const Kind& kind, int nFormer, int nNew) {
        SCOPED_TRACE(testing::Message() << kind.szName << " " << nFormer << " to " << nNew);
        if (nFormer == IN_OLDER_FORM)
            kind.storeInOlderForm();
        else
            kind.save(*pPrinter, nFormer);
        const StoredValues before = StoredValues::ReadAll();
        const Keys former = kind.load(*pPrinter);
        ASSERT_TRUE(kind.save(*pPrinter, nNew));
        const StoredValues after = StoredValues::ReadAll();
        const Keys whole = kind.load(*pPrinter);
        // Without these conditions the checks below would prove nothing, since equal lists could
        // not be told apart.
        ASSERT_TRUE(former != UNREADABLE && former != whole && whole.size() == static_cast<SIZE_T>(nNew));
        DWORD dwError = 0;
        for (int nWritten = 0; !dwError; ++nWritten)
            for (const int nTimes : {FOR_GOOD, ONCE}) {
                SCOPED_TRACE(testing::Message() << (nTimes == ONCE ? "refused" : "ended") << " after " << nWritten << " writes");
                before.Restore();
                host::Fail("Change::Commit", REFUSED, nWritten, nTimes);
                const bool bSaved = kind.save(*pPrinter, nNew);
                // If the save makes three commits, the fault strikes for nWritten 0, 1 and 2. At 3
                // it is still waiting, TakeFault hands out its error and the loop ends. This must
                // come before the fault is cleared, or dwError would stay 0 for ever.
                if (nTimes == ONCE) platform::TakeFault("Change::Commit", &dwError);   // there were fewer writes
                host::Fail("Change::Commit", 0, 0, 0);
                const Keys found = kind.load(*pPrinter);
                ASSERT_TRUE(found == whole || found == former) << testing::PrintToString(found);
                // Success may be reported exactly when the new list is what a reader finds.
                ASSERT_TRUE(bSaved == (found == whole) || !nNew);
                // The next save has to clear up after the broken one: the stored values must equal
                // those of the undisturbed change.
                ASSERT_TRUE(kind.save(*pPrinter, nNew));
                ASSERT_EQ(StoredValues::ReadAll().GetDifferences(after), std::vector<std::string>());   // nothing is left of it
            }
        empty.Restore();
    };
    for (const Kind& kind : m_kinds) {
        const auto [nSmall, nLarge] = kind.counts;
        // From nothing, growing, shrinking, and from the older form to both sizes. For logins, 120
        // to 60 also means fewer values, as they are kept in groups of fifty.
        for (const auto& [nFormer, nNew] :
             {std::pair{0, nLarge}, {nSmall, nLarge}, {nLarge, nSmall}, {IN_OLDER_FORM, nSmall}, {IN_OLDER_FORM, nLarge}}) {
            change(kind, nFormer, nNew);
            // An ASSERT leaves only the lambda, so the test itself has to stop here.
            if (HasFatalFailure()) return;
        }
    }
}

// A change breaks off while a job is waiting, then the queue runs empty. The next code must start
// a list of its own: one entry, with neither 1 and 2 nor the unfinished 3 recovered from what the
// broken change left behind.
TEST_F(BrokenOffChanges, DoNotBringBackWhatJobsOfTheFormerQueueUsed) {
    const auto queue = [](DWORD dwJobs) {
        host::AddQueue({.name = COLOUR, .driver = COLOUR, .port = PORT, .server = u"", .jobs = dwJobs});
    };
    const auto remember = [](const WCHAR* szCode) {
        return RememberForJobs(*Open(), JOB_ACCOUNTS, [&](auto& accounts) { return accounts.Add(szCode); });
    };
    queue(1);
    EXPECT_TRUE(remember(u"1") && remember(u"2"));
    constexpr int FORMER_VALUES_COUNT = 5;   // writes, from when on they do
    host::Fail("Change::Commit", ERROR_DISK_FULL, FORMER_VALUES_COUNT, 1000);
    EXPECT_FALSE(remember(u"3"));
    host::Fail("Change::Commit", 0, 0, 0);
    queue(0);
    EXPECT_TRUE(remember(u"4"));
    CCursorList<JobAccountingIDNode> accounts;
    EXPECT_TRUE(Open()->LoadJobAccountingIDListFromReg(&accounts));
    EXPECT_EQ(accounts.GetCount(), 1u);
}

// A second thread loads through its own printer object while this one switches between both sizes.
// The small list is saved before the reader starts, so that finding no entries is an error as
// well.
TEST_F(BrokenOffChanges, ShowNothingBetweenWhileTheyGoOn) {
    for (const Kind& kind : m_kinds) {
        const auto [nSmall, nLarge] = kind.counts;
        std::atomic<bool> bWriting = true;
        const PrinterData pWriter = Open();
        ASSERT_TRUE(kind.save(*pWriter, nSmall));
        std::thread reader([&] {
            const PrinterData pReader = Open();
            while (bWriting) {
                const Keys found = kind.load(*pReader);
                EXPECT_TRUE(found != UNREADABLE && (found.size() == SIZE_T(nSmall) || found.size() == SIZE_T(nLarge))) << kind.szName;
            }
        });
        // EXPECT rather than ASSERT: returning early would destroy a thread that is still running,
        // which ends the program.
        for (int n = 0; n < 5; ++n) EXPECT_TRUE(kind.save(*pWriter, nLarge) && kind.save(*pWriter, nSmall));
        // The flag has to fall before the join, since the reader loops until it does.
        bWriting = false;
        reader.join();
    }
}

}   // namespace
