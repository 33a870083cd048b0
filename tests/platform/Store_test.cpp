/*
 * Runs the registry store on a real file in the test's folder, partly through the Windows calls of
 * a started host and partly on platform::Store and platform::Change directly. Share() puts the
 * host on that file, and calling it again closes and reopens the store, so that later reads show
 * what the file kept. Tests with several processes start this same program with a role in its
 * environment; the constructor of a global object sees the role, does the work and exits before
 * main. The parent then judges the other process by its wait status and by what can be read from
 * the store. Replaced allocation functions let one test run out of memory at a chosen point.
 */
#include "platform/registry/Store.h"
#include <fcntl.h>
#include <grp.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>
#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <fstream>
#include <functional>
#include <new>
#include <random>
#include <thread>
#include "platform/kernel.h"
#include "platform/registry.h"
#include "platform/spooler.h"
#include "tests/HostTest.h"

namespace fs = std::filesystem;

// Kept per thread, so that a test starves only itself.
static thread_local int s_allocationsLeft = -1;   // before memory runs out; -1: it doesn't

// The counter drops before it is tested, so a count of 3 lets two allocations pass and fails the
// third. At 0 it stays, and everything fails until the test sets -1 again.
void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    if (s_allocationsLeft > 0) --s_allocationsLeft;
    return s_allocationsLeft ? std::malloc(size) : nullptr;
}
// Goes through the form above, so that both kinds of new share one count.
void* operator new(std::size_t size) {
    if (void* const memory = operator new(size, std::nothrow)) return memory;
    throw std::bad_alloc();
}
// The memory comes from malloc, so every form of delete has to hand it to free.
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
void operator delete(void* memory, const std::nothrow_t&) noexcept { std::free(memory); }

namespace {

struct StoreTest : HostTest {
    const fs::path m_store = m_folder / "store";

    // The host must be stopped first, since the test may already have it running, with or without
    // the file.
    void Share() {
        host::Stop();
        host::Start(m_folder, m_store);
    }
    // Gives the text of the error that starting on this store throws, or an empty string if the
    // start succeeds, in which case the host is left running. Other kinds of exceptions pass
    // through and fail the test.
    std::string StartError(const fs::path& store) {
        host::Stop();
        try {
            host::Start(m_folder, store);
        } catch (const std::runtime_error& error) { return error.what(); }
        return "";
    }
    // Opening the mutex is what brings its lock file into being, so the folder is searched only
    // afterwards. With bOwn the mutex is also taken and released once. The path is empty if no
    // lock file is found.
    fs::path UseLock(BOOL bOwn = FALSE) {   // answers its file
        const HANDLE hMutex = CreateMutexW(nullptr, bOwn, u"Global\\Printers");
        if (bOwn) ReleaseMutex(hMutex);
        if (hMutex) CloseHandle(hMutex);
        for (const auto& file : fs::directory_iterator(m_folder))
            if (file.path().string().starts_with(m_store.string() + "-mutex-")) return file;
        return {};
    }
};

TEST_F(StoreTest, SharesItsLocksWithAllWhoMayUseIt) {
    if (geteuid() != 0) GTEST_SKIP() << "only root can be other users, too";
    constexpr uid_t OWNER = 61001, MEMBER = 61002;
    constexpr gid_t GROUP = 61003;
    Share();
    // The two other users must be able to make files in this folder.
    fs::permissions(m_folder, fs::perms::all);
    fs::permissions(m_store, fs::perms{0660});
    ASSERT_EQ(chown(m_store.c_str(), OWNER, GROUP), 0);
    // The first call only counts the groups. They are kept because setgroups changes the whole
    // process, and later tests need the old ones back.
    std::vector<gid_t> groups(getgroups(0, nullptr));
    getgroups(groups.size(), groups.data());
    // MEMBER doesn't own the store and reaches it only by the group part of 0660. The group has to
    // be set while the process is still root.
    ASSERT_EQ(setgroups(1, &GROUP), 0);
    for (const uid_t maker : {uid_t{0}, OWNER, MEMBER}) {
        // Only the effective user changes. The real one stays root, which is why the process can
        // return to 0 afterwards.
        ASSERT_EQ(seteuid(maker), 0);
        const fs::path file = UseLock();
        ASSERT_EQ(seteuid(0), 0);
        struct stat lock = {};
        EXPECT_EQ(stat(file.c_str(), &lock), 0);
        // A lock made by root must be given to the store's owner, who could not open it otherwise.
        // The other two makers keep their own.
        EXPECT_EQ(lock.st_uid, maker ? maker : OWNER);
        EXPECT_EQ(lock.st_gid, GROUP) << maker;
        // The mode holds the file type too, so this asks for a regular file with exactly these
        // permissions.
        EXPECT_EQ(lock.st_mode, S_IFREG | 0660u) << maker;
        // Otherwise the next maker would find this lock instead of making one.
        fs::remove(file);
    }
    setgroups(groups.size(), groups.data());
}

TEST_F(StoreTest, LeavesFilesAloneToWhichALinkInPlaceOfALockLeads) {
    Share();
    const fs::path file = UseLock(), other = m_folder / "other";
    std::ofstream(other) << "precious";
    fs::permissions(other, fs::perms{0644});
    for (const bool isHard : {false, true}) {
        // Removing a link takes away only the name, so the other file survives for the second
        // round.
        fs::remove(file);
        isHard ? fs::create_hard_link(other, file) : fs::create_symlink(other, file);
        // The link is met twice: by a starting host, and by a mutex that is opened and taken.
        Share();
        UseLock(TRUE);
        // The 8 bytes of "precious" and the mode 0644 show that the file behind the link was
        // neither emptied, written nor given a lock's permissions.
        EXPECT_EQ(fs::file_size(other), 8u) << isHard;
        EXPECT_EQ(fs::status(other).permissions(), fs::perms{0644}) << isHard;
    }
}

TEST_F(StoreTest, CanBeReadByItsOwnerOnly) {
    // With an empty mask nothing is taken from the permissions asked for, so what the files get is
    // the code's own choice.
    const mode_t former = umask(0);
    Share();
    const auto lock = [] { CloseHandle(CreateMutexW(nullptr, FALSE, u"Global\\Printers")); };
    lock();
    umask(former);
    const auto isLock = [&](const fs::path& file) { return file.string().starts_with(m_store.string() + "-mutex-"); };
    SIZE_T cLocks = 0;
    for (const auto& file : fs::directory_iterator(m_folder)) {
        // The prefix takes in the store itself, its locks and whatever SQLite keeps beside it.
        if (!file.path().string().starts_with(m_store.string())) continue;
        EXPECT_EQ(file.status().permissions(), fs::perms::owner_read | fs::perms::owner_write) << file;
        if (!isLock(file)) continue;
        ++cLocks;
        fs::permissions(file, fs::perms::all);   // as it was made before
        // Opening the mutex again must narrow a lock file that already exists, not just a new one.
        lock();
        EXPECT_EQ(fs::status(file).permissions(), fs::perms::owner_read | fs::perms::owner_write) << file;
    }
    // Without this count the test would also pass if no lock file had been found at all.
    EXPECT_EQ(cLocks, 1u);

    const fs::path unused = m_store.string() + "-mutex-0";   // by anybody since
    std::ofstream{unused};
    fs::permissions(unused, fs::perms::all);
    // No mutex is opened here, so the start alone has to narrow the leftover file.
    Share();
    EXPECT_EQ(fs::status(unused).permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

// Holds the printer "Shared" open for as long as it lives. The queue must have been added before,
// and a copy would close the same handle twice.
struct OpenedPrinter {
    HANDLE handle = nullptr;

    OpenedPrinter() {
        PRINTER_DEFAULTSW defaults{nullptr, nullptr, PRINTER_ALL_ACCESS};
        WCHAR name[] = u"Shared";
        OpenPrinterW(name, &handle, &defaults);
    }
    ~OpenedPrinter() { ClosePrinter(handle); }

    bool Write(std::u16string name, DWORD number) const {
        return SetPrinterDataW(handle, name.data(), REG_DWORD, reinterpret_cast<BYTE*>(&number), sizeof(number)) == 0;
    }
    // The result of the call is ignored: a value that can't be read leaves the preset 0xFFFFFFFF,
    // which the tests take as "not there". No test may therefore write that number.
    DWORD Read(std::u16string name) const {
        DWORD number = 0xFFFFFFFF, needed = 0;
        GetPrinterDataW(handle, name.data(), nullptr, reinterpret_cast<BYTE*>(&number), sizeof(number), &needed);
        return number;
    }
};

// Numbered("own", 7) is u"own7".
std::u16string Numbered(const std::string& writer, int number) { return Utf16FromUtf8(writer + std::to_string(number)); }

// The writer's name begins each value's name, so writers running at once never touch the same
// value. Each number is read back at once, and the first failure ends the run.
bool WriteMany(const std::string& writer, int count) {
    const OpenedPrinter printer;
    for (int i = 0; i < count; i++) {
        if (!printer.Write(Numbered(writer, i), i) || printer.Read(Numbered(writer, i)) != DWORD(i)) return false;
    }
    return true;
}

// One process makes every odd number of a value, the other one every even one.
bool PlayBall(DWORD first) {
    const OpenedPrinter printer;
    // One deadline for the whole game, so that a change that is never seen fails the test instead
    // of hanging it.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    // PlayBall(0) writes 1 without waiting, then waits for 2 and writes 3, up to 199. PlayBall(1)
    // waits for 1 and writes 2, up to 200. Neither writes before it has seen the other's last
    // number, so no number can be skipped, and one missed change stops both.
    for (DWORD ball = first; ball < first + 200; ball += 2) {
        while (ball && printer.Read(u"ball") != ball) {
            if (std::chrono::steady_clock::now() > end) return false;
            std::this_thread::yield();
        }
        if (!printer.Write(u"ball", ball + 1)) return false;
    }
    return true;
}

// Answers true whenever it returns. An exception would leave the constructor below and end the
// process abnormally, which the parent sees in the status.
bool AddOnePort() {
    host::AddPort({u"Port", u"Local Port", u"Local Port"});
    return true;
}

// Started with a role in its environment, this program does that on the store it inherits, instead of testing.
const char* const ROLE = "STORE_TEST_ROLE";
// Being global, it is constructed before main and so before any test runs. Without a role it does
// nothing.
const struct OtherProcess {
    OtherProcess() {
        if (!std::getenv(ROLE)) return;
        const std::string role = std::getenv(ROLE);
        host::Start("");
        // Any role other than "write" and "play" adds the port.
        const bool done = role == "write" ? WriteMany("other", 300) : role == "play" ? PlayBall(1) : AddOnePort();
        // std::exit doesn't destroy local objects, so the host is stopped explicitly while
        // everything it uses still exists.
        host::Stop();
        std::exit(done ? 0 : 1);
    }
} otherProcess;

// The exec after the fork gives the child fresh memory, so it shares nothing with the parent but
// files and environment. The role is set in the child alone; the parent must never carry it.
pid_t StartOther(const char* role) {
    const pid_t process = fork();
    if (process == 0) {
        setenv(ROLE, role, 1);
        // This path names the running program itself, whatever the working directory is.
        execl("/proc/self/exe", "platform_tests", nullptr);
        // Reached only if the exec failed. The child must not return into the test, nor run the
        // parent's exit handlers.
        _exit(127);
    }
    return process;
}

// Answers the raw status: 0 for exit code 0, 256 for exit code 1, and the bare signal number for a
// process killed without a core dump. It stays -1 if there was nothing to wait for.
int WaitFor(pid_t process) {
    int status = -1;
    waitpid(process, &status, 0);
    return status;
}

TEST_F(StoreTest, TwoProcessesWriteAtOnceAndNothingIsLost) {
    Share();
    // The other process opens this printer as soon as it runs, so the queue has to be in the store
    // before it starts.
    host::AddQueue({u"Shared", u"Driver", u"Port", u""});
    const pid_t other = StartOther("write");
    EXPECT_TRUE(WriteMany("own", 300));
    // Reading starts only after the other writer has ended; then all 600 values must be there.
    ASSERT_EQ(WaitFor(other), 0);
    const OpenedPrinter printer;
    for (const char* writer : {"own", "other"}) {
        for (int i = 0; i < 300; i++) EXPECT_EQ(printer.Read(Numbered(writer, i)), DWORD(i)) << writer;
    }
}

TEST_F(StoreTest, ChangesOfAnotherProcessAreSeenAtOnce) {
    Share();
    host::AddQueue({u"Shared", u"Driver", u"Port", u""});
    const pid_t other = StartOther("play");
    // This side serves with 1 and the other process answers with 2, so each number crosses the
    // file between them.
    EXPECT_TRUE(PlayBall(0));
    EXPECT_EQ(WaitFor(other), 0);
}

TEST_F(StoreTest, AnEventTellsOfTheNextChangeOfAnyProcess) {
    const auto watch = [] {
        // A manual-reset event, so that waiting on it doesn't clear it and what is seen is the
        // notification alone. Each registration serves for one change, hence a new watch per
        // round.
        const HANDLE hEvent = CreateEventW(nullptr, TRUE, FALSE, nullptr);
        EXPECT_EQ(RegNotifyChangeKeyValue(HKEY_LOCAL_MACHINE, TRUE, REG_NOTIFY_CHANGE_LAST_SET, hEvent, TRUE), ERROR_SUCCESS);
        EXPECT_EQ(WaitForSingleObject(hEvent, 0), WAIT_TIMEOUT);
        return hEvent;
    };
    // First with the store the fixture starts with, then with the file.
    for (const bool bShared : {false, true}) {
        if (bShared) Share();
        host::AddQueue({u"Shared", u"Driver", u"Port", u""});
        const HANDLE hEvent = watch();
        const OpenedPrinter printer;
        EXPECT_EQ(printer.Read(u"value"), 0xFFFFFFFF);
        EXPECT_EQ(WaitForSingleObject(hEvent, 0), WAIT_TIMEOUT) << "reading changes nothing";
        EXPECT_TRUE(printer.Write(u"value", 1));
        EXPECT_EQ(WaitForSingleObject(hEvent, 0), WAIT_OBJECT_0);
        CloseHandle(hEvent);
    }
    const HANDLE hEvent = watch();
    // The host is still on the file here. The other process has ended before the event is looked
    // at, so the zero wait allows no delay.
    EXPECT_EQ(WaitFor(StartOther("add")), 0);
    EXPECT_EQ(WaitForSingleObject(hEvent, 0), WAIT_OBJECT_0);
    CloseHandle(hEvent);
}

TEST_F(StoreTest, ProcessesMayMakeTheStoreTogether) {
    // No process may have the store open or have made it, since the six are to compete for making
    // it.
    host::Stop();
    setenv("PLATFORM_ROOT", m_folder.c_str(), 1);
    setenv("PLATFORM_STORE", m_store.c_str(), 1);
    std::vector<pid_t> others;
    // All are started before the first is waited for, so that their starts overlap.
    for (int i = 0; i < 6; i++) others.push_back(StartOther("add"));
    for (const pid_t other : others) EXPECT_EQ(WaitFor(other), 0);
}

// A store as earlier versions made it: the values of all keys in one order.
constexpr int FORMER_KEYS = 20, FORMER_VALUES = 100;
constexpr std::size_t FORMER_SIZE = 4000;   // more in all than SQLite keeps in memory, so that a change shows in the file before its end

// The largest byte is 19 * 7 + 99 = 232, so nothing wraps, and neighbouring keys and values
// differ.
std::vector<BYTE> FormerData(int key, int value) { return std::vector<BYTE>(FORMER_SIZE, static_cast<BYTE>(key * 7 + value)); }
int FormerType(int value) { return value % 5; }

// Writes the tables with plain SQL instead of going through Store, whose layout differs. SQLite
// takes the encoding only before the first table exists and can't change to a log inside a
// transaction, so both come before the begin.
void MakeFormerStore(const fs::path& file) {
    platform::Database database(file);
    database.Execute(R"(
        pragma encoding = 'UTF-16le';
        pragma journal_mode = wal;
        begin;
        create table keys(id integer primary key autoincrement, parent integer not null, name blob not null, fold blob not null,
                          unique(parent, fold));
        create table vals(ord integer primary key, key integer not null, name blob not null, fold blob not null, type integer not null,
                          data blob not null, unique(key, fold));
        pragma application_id = 0x5053544F;)");
    platform::Statement addKey(database, "insert into keys(id, parent, name, fold) values(?, ?, ?, ?)");
    // The folded name stands beside the real one and is what the unique constraints compare, so
    // names differing only in case collide.
    const auto add = [&](int id, int parent, std::u16string_view name) { addKey.With(id, parent, name, FoldName(name)).Run(); };
    add(1, 0, u"HKEY_LOCAL_MACHINE"), add(2, 0, u"HKEY_USERS"), add(3, 0, u"HOST"), add(4, 2, u".Default");
    // The keys get the ids 10 to 29 below HKEY_LOCAL_MACHINE; "Key5" is 15.
    for (int key = 0; key < FORMER_KEYS; key++) add(10 + key, 1, Numbered("Key", key));
    platform::Statement addValue(database, "insert into vals(key, name, fold, type, data) values(?, ?, ?, ?, ?)");
    // The values run outside and the keys inside, so the rows of one key lie 20 apart: rows 1 to
    // 20 are "Value99" of all keys, rows 21 to 40 "Value98". A takeover has to gather them by key
    // and keep their order.
    for (int value = FORMER_VALUES; value-- > 0;) {
        const std::u16string name = Numbered("Value", value);
        for (int key = 0; key < FORMER_KEYS; key++)
            addValue.With(10 + key, name, FoldName(name), FormerType(value), std::span<const BYTE>(FormerData(key, value))).Run();
    }
    database.Execute("commit");
}

// Looks the keys up in capitals, though they were stored as "Key0" and so on, so finding them by
// folded name is checked along the way.
void ExpectFormerValues(platform::KeyReader& store) {
    for (int number = 0; number < FORMER_KEYS; number++) {
        const platform::KeyPointer key = store.Get(platform::MACHINE_ROOT, Numbered("KEY", number));
        ASSERT_TRUE(key);
        ASSERT_EQ(key->values.size(), FORMER_VALUES);
        // Counts down from 100 as it goes: the first value found must be "Value99", the last
        // "Value0", just as they were inserted.
        for (int value = FORMER_VALUES; const platform::Value& found : key->values) {
            EXPECT_EQ(found.name, Numbered("Value", --value));
            EXPECT_EQ(found.type, FormerType(value));
            EXPECT_EQ(found.data, FormerData(number, value));
        }
    }
}

TEST_F(StoreTest, StoresOfEarlierVersionsKeepAllThatIsInThem) {
    MakeFormerStore(m_store);
    {
        platform::Store store(m_store);
        ExpectFormerValues(store);
        platform::Change change(store);
        const platform::KeyId id = change.Find(platform::MACHINE_ROOT, u"Key5");
        // Writes over the existing "Value99", which must keep its place at the front, while "New"
        // is added behind all others.
        change.SetNumber(id, u"VALUE99", 1);
        change.SetNumber(id, u"New", 2);
        change.SetNumber(change.Make(platform::MACHINE_ROOT, u"New"), u"New", 3);
        change.Commit();
    }
    // The first store is closed by now, so this one shows what reached the file: 101 values in
    // "Key5".
    platform::Store store(m_store);
    EXPECT_EQ(store.Get(platform::MACHINE_ROOT, u"New")->values.size(), 1u);
    const platform::KeyPointer key = store.Get(platform::MACHINE_ROOT, u"Key5");
    EXPECT_EQ(key->values.size(), FORMER_VALUES + 1);
    EXPECT_EQ(key->values.front().Number(), 1u);
    EXPECT_EQ(key->values.back().Number(), 2u);
}

TEST_F(StoreTest, ProcessesMayTakeOverAnEarlierVersionsStoreTogetherAlsoAfterOneWasKilled) {
    host::Stop();
    MakeFormerStore(m_store);
    setenv("PLATFORM_ROOT", m_folder.c_str(), 1);
    setenv("PLATFORM_STORE", m_store.c_str(), 1);
    const fs::path log = m_store.string() + "-wal";
    const pid_t killed = StartOther("add");
    // A log of 1,000,000 bytes shows the takeover well under way, with 8,000,000 bytes of data to
    // move. Existence is asked first because file_size answers the largest number for a missing
    // file, which would end the wait at once.
    for (std::error_code error; !fs::exists(log, error) || fs::file_size(log, error) < 1'000'000;) std::this_thread::yield();
    kill(killed, SIGKILL);
    // The status of a killed process proves that it hadn't finished by itself.
    EXPECT_EQ(WaitFor(killed), SIGKILL);

    std::vector<pid_t> others;
    // The four find the half-done work of the killed process and compete to take the store over;
    // no value may be lost or doubled.
    for (int i = 0; i < 4; i++) others.push_back(StartOther("add"));
    for (const pid_t other : others) EXPECT_EQ(WaitFor(other), 0);
    platform::Store store(m_store);
    ExpectFormerValues(store);
}

// Some programs make backups so. The copy is made while the store is open, and both are used side by side.
TEST_F(StoreTest, ALinkedCopyOfTheFolderChangesApartFromTheOriginal) {
    const fs::path backup = m_folder / "backup";
    fs::create_directory(backup);
    Share();
    host::AddQueue({u"Shared", u"Driver", u"Port", u""});
    ASSERT_TRUE(WriteMany("before", 50));
    // Links whatever lies beside the store too, while the host has it open. The backup folder
    // itself is no regular file and is passed over.
    for (const auto& file : fs::directory_iterator(m_folder))
        if (file.is_regular_file()) fs::create_hard_link(file, backup / file.path().filename());
    const auto use = [&](const fs::path& store) {
        host::Stop();
        host::Start(m_folder, store);
    };
    // The other process takes the store that is in use when it starts. So the host goes to the
    // copy first, and back to the original once the process has started.
    use(backup / "store");
    const pid_t other = StartOther("write");
    use(m_store);
    EXPECT_TRUE(WriteMany("own", 300));
    EXPECT_EQ(WaitFor(other), 0);
    // Each entry names a store, the writer whose values it must hold and the one whose values must
    // not have reached it.
    const std::tuple original(m_store, "own", "other"), copy(backup / "store", "other", "own");
    for (const auto& [store, writer, absent] : {original, copy, original}) {   // whoever closes it last writes its log into it
        use(store);
        const OpenedPrinter printer;
        EXPECT_EQ(printer.Read(Numbered("before", 49)), 49u) << store;
        EXPECT_EQ(printer.Read(Numbered(writer, 299)), 299u) << store;
        EXPECT_NE(printer.Read(Numbered(absent, 299)), 299u) << store;
    }
}

// Who opens the store by a symbolic link holds no lock on its folder.
TEST_F(StoreTest, LinkedFilesStayTheSameForWhoHasThemOpen) {
    Share();
    host::AddQueue({u"Shared", u"Driver", u"Port", u""});
    host::Stop();
    // Gives the store's file a second name, as a linked backup would.
    fs::create_hard_link(m_store, m_folder / "backup");
    const fs::path link = m_folder / "links" / "store", index = m_store.string() + "-shm";
    fs::create_directory(link.parent_path());
    fs::create_symlink(m_store, link);
    setenv("PLATFORM_ROOT", m_folder.c_str(), 1);
    setenv("PLATFORM_STORE", link.c_str(), 1);
    const pid_t other = StartOther("play");
    // Waits for SQLite's shared index to appear, which shows that the other process has the store
    // open through the link.
    for (std::error_code error; !fs::exists(index, error) || fs::file_size(index, error) < 4096;) std::this_thread::yield();
    // The first round opens the store beside the other process; the second closes and reopens it.
    // The other one waits for ball 1 all the while and would never see it if the files had been
    // exchanged under it.
    for (int time = 0; time < 2; time++) Share();   // whoever closes a store takes its log along, unless it is others', too
    EXPECT_TRUE(PlayBall(0));
    EXPECT_EQ(WaitFor(other), 0);
}

// Whoever may list a folder can lock it, and for as long as he likes.
TEST_F(StoreTest, NobodyWaitsLongForALockedFolder) {
    const platform::Descriptor folder(open(m_folder.c_str(), O_RDONLY | O_CLOEXEC));
    // Such a lock belongs to this one opening of the folder, so it also keeps out other openings
    // in the same process. No second process is needed.
    ASSERT_EQ(flock(folder, LOCK_EX), 0);
    for (const bool isLinked : {false, true}) {
        // The first round has made the store, so it can be linked now; a linked store is given
        // more time.
        if (isLinked) fs::create_hard_link(m_store, m_folder / "backup");
        const auto start = std::chrono::steady_clock::now();
        Share();
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(isLinked ? 20 : 5));
    }
}

TEST_F(StoreTest, ValuesOutliveTheHostByteForByte) {
    Share();
    std::mt19937 random(7);
    std::vector<std::vector<BYTE>> values;
    // Empty and odd sizes can't be whole strings of two-byte units, so they must survive even
    // under the string types.
    for (const std::size_t size : {0, 1, 2, 3, 7972, 70001}) {
        std::vector<BYTE> bytes(size);
        std::ranges::generate(bytes, random);
        values.push_back(bytes);
    }
    const DWORD types[] = {0, REG_SZ, REG_EXPAND_SZ, REG_BINARY, REG_DWORD, REG_MULTI_SZ, 11, 0xFFFFFFFF};
    const std::u16string odd = std::u16string(u"\uFEFF") + u'\xD800' + u"\u00DF";   // neither a byte-order mark nor half a pair gets lost

    HKEY key;
    ASSERT_EQ(RegCreateKeyExW(HKEY_LOCAL_MACHINE, u"Software\\Bytes", 0, nullptr, 0, KEY_ALL_ACCESS, nullptr, &key, nullptr), 0);
    // Gives each pair its own name: type 11 with value 3 is 113, and 0xFFFFFFFF, which leaves 95,
    // with value 3 is 953.
    const auto name = [&](DWORD type, std::size_t value) { return odd + Numbered("value", type % 100 * 10 + value); };
    for (const DWORD type : types) {
        for (std::size_t i = 0; i < values.size(); i++)
            ASSERT_EQ(RegSetValueExW(key, name(type, i).c_str(), 0, type, values[i].data(), values[i].size()), 0);
    }
    RegCloseKey(key);
    Share();

    ASSERT_EQ(RegOpenKeyExW(HKEY_LOCAL_MACHINE, u"SOFTWARE\\BYTES", 0, KEY_READ, &key), 0);
    for (const DWORD type : types) {
        for (std::size_t i = 0; i < values.size(); i++) {
            // One byte more than needed, filled with a mark: the mark must survive, so nothing is
            // written past the value. It also gives the empty value a buffer.
            std::vector<BYTE> bytes(values[i].size() + 1, 0xA5);
            DWORD storedType = 1234, size = bytes.size();
            ASSERT_EQ(RegQueryValueExW(key, name(type, i).c_str(), nullptr, &storedType, bytes.data(), &size), 0);
            EXPECT_EQ(storedType, type);
            EXPECT_EQ(bytes.back(), 0xA5);
            // Cut to the size the call told, so that a wrong size fails the comparison as well.
            bytes.resize(size);
            EXPECT_EQ(bytes, values[i]);
        }
    }
    RegCloseKey(key);
}

TEST_F(StoreTest, DamagedFileIsToldInOneSentence) {
    const std::string damaged = "The store file \"" + m_store.string() + "\" is damaged.";
    host::Stop();
    // Not even the beginning is that of a database.
    std::ofstream(m_store) << std::string(5000, 'x');
    EXPECT_EQ(StartError(m_store), damaged);
    fs::remove(m_store);

    Share();
    // Fills the file far enough for the damage below to hit used pages.
    for (int i = 0; i < 100; i++) host::AddPort({Numbered("port", i), u"Local Port", u""});
    host::Stop();
    std::fstream file(m_store, std::ios::in | std::ios::out);
    // Overwrites bytes 12,288 to 20,479. SQLite's header at the start stays whole, so the damage
    // can't be told from the header alone.
    file.seekp(4096 * 3);
    file << std::string(4096 * 2, 'x');
    file.close();
    EXPECT_EQ(StartError(m_store), damaged);
}

TEST_F(StoreTest, ReadOnlyFolderIsToldInOneSentence) {
    const fs::path folder = m_folder / "read only";
    fs::create_directory(folder);
    fs::permissions(folder, fs::perms::all & ~(fs::perms::owner_write | fs::perms::group_write | fs::perms::others_write));
    // The other user has to get through these folders to reach the read-only one, or the start
    // would fail for another reason.
    fs::permissions(m_folder, fs::perms::all);
    fs::permissions(m_folder / "C", fs::perms::all);
    const bool isRoot = geteuid() == 0;   // nothing is read-only for root
    if (isRoot) { ASSERT_EQ(seteuid(65534), 0); }
    const std::string error = StartError(folder / "store");
    // Goes back before the check, so that a failure doesn't leave the following tests without
    // root's rights.
    if (isRoot) { ASSERT_EQ(seteuid(0), 0); }
    EXPECT_EQ(error, "The store file \"" + (folder / "store").string() + "\" cannot be written.");
}

TEST_F(StoreTest, AnUncommittedChangeLeavesNothing) {
    platform::Store store(m_store);
    {
        platform::Change change(store);
        change.SetNumber(change.Make(platform::USERS_ROOT, u"a\\b"), u"n", 1);
        // Within the change its own new keys are visible; they vanish when it is destroyed without
        // a commit. "a" was made only on the way to "b" and must go too.
        EXPECT_NE(change.Get(platform::USERS_ROOT, u"a\\b"), nullptr);
    }
    EXPECT_EQ(store.Get(platform::USERS_ROOT, u"a"), nullptr);
}

TEST_F(StoreTest, AnUncommittedChangeLeavesWhatWasReadBefore) {
    using platform::Change, platform::KeyId;
    platform::Store store(m_store);
    KeyId id;
    {
        Change change(store);
        id = change.Make(platform::USERS_ROOT, u"a");
        change.SetNumber(id, u"n", 1);
        change.Commit();
    }
    const platform::KeyPointer before = store.Read(id);
    { EXPECT_FALSE(Change(store).Remove(id, u"none")); }
    // Compares the pointers, not the contents: a change that altered nothing must leave the key
    // already read in use.
    EXPECT_EQ(store.Read(id), before) << "read again for nothing";

    const std::function<void(Change&)> edits[] = {
        [=](Change& change) { change.SetNumber(id, u"n", 2); }, [=](Change& change) { change.Remove(id, u"n"); },
        [=](Change& change) { change.Make(id, u"b"); }, [=](Change& change) { change.Delete(id); }};
    for (const auto& edit : edits) {
        {
            Change change(store);
            edit(change);
            // Reads the key in its changed state, which must not be what the store shows once the
            // change is undone.
            change.Read(id);
        }
        const platform::KeyPointer key = store.Read(id);
        ASSERT_TRUE(key);
        // One check for all four edits: value still 1, value still there, no subkey, key still
        // there. The number printed is the index of the edit.
        EXPECT_TRUE(key->FindValue(u"n") && key->FindValue(u"n")->Number() == 1 && key->subKeys.empty()) << &edit - edits;
    }
}

TEST_F(StoreTest, AChangeIsUndoneAlsoWithoutMemory) {
    platform::Store store(m_store);
    {
        platform::Change change(store);
        change.SetNumber(change.Make(platform::MACHINE_ROOT, u"a"), u"n", 1);
        // Set last, so that the end of the block has to undo the change while SQLite can get no
        // memory. The limit holds for the whole process and must be lifted again.
        sqlite3_hard_heap_limit64(1);
    }
    sqlite3_hard_heap_limit64(0);
    // A transaction left open would keep this change from beginning.
    EXPECT_NO_THROW(platform::Change(store).Commit());
    EXPECT_EQ(store.Get(platform::MACHINE_ROOT, u"a"), nullptr);
}

// Wherever it breaks off: a read that stayed open would go on showing the file as it was, and no change could begin.
TEST_F(StoreTest, AReadThatRunsOutOfMemoryHoldsUpNothing) {
    // Two stores on one file: the other one changes it, and this one has to notice.
    platform::Store store(m_store), other(m_store);
    const auto write = [](platform::Store& writer, const WCHAR* key, DWORD number) {
        platform::Change change(writer);
        change.SetNumber(change.Make(platform::MACHINE_ROOT, key), u"Value", number);
        change.Commit();
    };
    const auto read = [&](const WCHAR* key) { return store.Get(platform::MACHINE_ROOT, key)->FindValue(u"Value")->Number(); };
    // True if the read ran out of memory. Both ways out set the counter back to -1 first, or the
    // checks that follow would fail for lack of memory too.
    const auto breaksOff = [&](const WCHAR* key, int allocations) {
        s_allocationsLeft = allocations;
        try {
            read(key);
        } catch (const std::bad_alloc&) { return s_allocationsLeft = -1, true; }
        return s_allocationsLeft = -1, false;
    };
    write(other, u"Read", 0);
    int allocations = 0;
    // Each round lets the read get one allocation further than the last: 0 and 1 fail the first, 2
    // the second, and so on. Once the read succeeds the count returns to 0 and the loop ends. The
    // first round is let in by its number, as its count is 0 as well.
    for (DWORD number = 1; number == 1 || allocations; number += 2) {
        write(other, u"Known", number);
        EXPECT_EQ(read(u"Known"), number);
        allocations = breaksOff(u"Read", allocations) ? allocations + 1 : 0;
        // A read left open would make the next line see the former number.
        write(other, u"Known", number + 1);
        EXPECT_EQ(read(u"Known"), number + 1) << allocations;
        // Puts a new number into "Read" each round, and shows that this store can still begin a
        // change of its own.
        EXPECT_NO_THROW(write(store, u"Read", number)) << allocations;
    }
}

TEST_F(StoreTest, EightThreadsUseOneStore) {
    Share();
    host::AddQueue({u"Shared", u"Driver", u"Port", u""});
    std::atomic<int> done = 0;
    std::vector<std::thread> threads;
    for (int number = 0; number < 8; number++) {
        // The thread's number is captured by value, as the loop goes on counting. Each success
        // adds 1 to the shared atomic.
        threads.emplace_back([&, number] { done += WriteMany("thread" + std::to_string(number) + "-", 50); });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(done, 8);

    const OpenedPrinter printer;
    DWORD nameSize, count = 0;
    // Asks for one index after another until the call fails; the 400 found mean that no value was
    // lost or listed twice.
    for (WCHAR name[64]; EnumPrinterDataW(printer.handle, count, name, sizeof(name), &nameSize, nullptr, nullptr, 0, nullptr) == 0;)
        count++;
    EXPECT_EQ(count, 8u * 50);
}

}   // namespace
