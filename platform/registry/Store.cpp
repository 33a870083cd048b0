#include "platform/registry/Store.h"
#include <algorithm>
#include <chrono>
#include <mutex>
#include <thread>
#include "platform/base/HostParts.h"
#include "platform/base/SameName.h"
#include "platform/registry.h"

namespace platform {
namespace {

constexpr int BUSY_MILLISECONDS = 5000;
constexpr std::size_t USUAL_VALUES = 8;
constexpr int INDEX_PAGE = 32768;   // the unit in which SQLite maps the index of its write-ahead log

// What a key holds lies side by side, for it is read together: a place is the key's id above a number of 32 bits. At number 0 is the key
// itself, with its parent's id as data; then come its values in the order of their making, and from FIRST_SUB_KEY on its sub-keys by id.
// To read names with the sqlite3 tool: select place >> 32, cast(name as text) from entries.
constexpr const char* SCHEMA = R"(
    create table entries(place integer primary key, name blob not null, type integer not null, data not null);
    pragma application_id = 0x5053544F;)";
constexpr sqlite3_int64 APPLICATION = 0x5053544F;
constexpr std::int64_t KEY_SIZE = std::int64_t{1} << 32, FIRST_SUB_KEY = KEY_SIZE / 2;

constexpr std::int64_t PlaceOf(KeyId key, std::int64_t number = 0) { return key * KEY_SIZE + number; }

// The newest key's id lies before all keys.
constexpr const char* ROOTS = R"(
    insert into entries values
        (-1, '', 0, 4),
        (1 << 32, cast('HKEY_LOCAL_MACHINE' as blob), 0, 0),
        (2 << 32, cast('HKEY_USERS' as blob), 0, 0),
        (3 << 32, cast('HOST' as blob), 0, 0),
        (4 << 32, cast('.Default' as blob), 0, 2),   -- the local system account
        ((2 << 32) + (1 << 31) + 4, cast('.Default' as blob), 0, 0);)";

// Earlier versions had keys and values in tables of their own.
constexpr const char* TAKE_OVER = R"(
    insert into entries select -1, '', 0, seq from sqlite_sequence where name = 'keys';
    insert into entries select id << 32, name, 0, parent from keys;
    insert into entries select (parent << 32) + (1 << 31) + id, name, 0, 0 from keys where parent != 0;
    insert into entries select (key << 32) + ord, name, type, data from vals;
    drop table vals;
    drop table keys;)";

// SQLite doesn't wait by itself when two processes switch a new file to the write-ahead log at once.
void ShareFile(Database& database) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(BUSY_MILLISECONDS);
    for (;;) {
        try {
            return database.Execute("pragma journal_mode = wal");
        } catch (const StoreError& error) {
            if (error.SqliteResult() != SQLITE_BUSY || std::chrono::steady_clock::now() > end) throw;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

void MakeTables(Database& database) {
    database.Execute("begin immediate");   // refused for a file that can't be written
    if (Statement(database, "select count(*) from sqlite_master").Ask() == 0) {
        database.Execute(SCHEMA);
        database.Execute(ROOTS);
    }
    if (Statement(database, "pragma application_id").Ask() != APPLICATION) throw StoreError("not a store of printers", SQLITE_NOTADB);
    if (Statement(database, "select count(*) from sqlite_master where name = 'vals'").Ask() != 0) {
        database.Execute(SCHEMA);
        database.Execute(TAKE_OVER);
    }
    database.Execute("commit");
}

void CheckPages(Database& database) {
    Statement check(database, "pragma quick_check(1)");
    if (!check.Next() || check.Text(0) != u"ok") throw StoreError("database disk image is malformed", SQLITE_CORRUPT);
}

}   // namespace

static Database OpenDatabase(const std::string& file) {
    Database database(file);
    sqlite3_busy_timeout(database.Handle(), BUSY_MILLISECONDS);
    database.Execute("pragma encoding = 'UTF-16le'");
    if (!file.empty()) ShareFile(database);
    database.Execute("pragma synchronous = normal");
    MakeTables(database);
    CheckPages(database);
    return database;
}

Store::Store(const std::string& file)
    : folder(file),
      database(OpenDatabase(file)),
      begin(database, "begin immediate"),
      commit(database, "commit"),
      rollback(database, "rollback"),   // ready for when there is no memory to prepare it
      dataVersion(database, "pragma data_version"),
      selectEntries(database, "select place, name, type, data from entries where place between ? and ?"),
      putEntry(database, "insert into entries values(?, ?, ?, ?) on conflict do update set type = excluded.type, data = excluded.data"),
      deleteEntries(database, "delete from entries where place between ? and ?"),
      nextKey(database, "update entries set data = data + 1 where place = -1 returning data") {
    if (!file.empty()) MapIndexHeader();
}

// The index of the write-ahead log is memory that all processes with this file share, and its header changes with every
// commit. Looking at it costs nanoseconds; only when it has changed need SQLite be asked what happened.
void Store::MapIndexHeader() {
    sqlite3_file* file = nullptr;
    sqlite3_file_control(database.Handle(), "main", SQLITE_FCNTL_FILE_POINTER, &file);
    volatile void* memory = nullptr;
    const int result = file->pMethods->xShmMap(file, 0, INDEX_PAGE, 0, &memory);
    if (result != SQLITE_OK || !memory) throw StoreError("no shared memory for the store", SQLITE_IOERR);
    indexHeader = static_cast<const std::uint64_t*>(const_cast<const void*>(memory));
}

Store::IndexHeader Store::CurrentHeader() const {
    IndexHeader header;
    for (std::size_t i = 0; i < header.size(); i++) header[i] = __atomic_load_n(indexHeader + i, __ATOMIC_ACQUIRE);
    return header;
}

Store::Stamp Store::GetStamp() const {
    Stamp stamp{ownChanges};
    if (indexHeader) std::ranges::copy(CurrentHeader(), stamp.begin() + 1);
    return stamp;
}

// What another process changes from here on shows in the header the next time. The version stays the same for this process' own
// changes, which care for the keys they touch.
void Store::DropStaleKeys() {
    const IndexHeader header = indexHeader ? CurrentHeader() : IndexHeader{};
    const sqlite3_int64 version = dataVersion.With().Ask();
    if (version != seenVersion) cache.clear();
    seenVersion = version;
    seenHeader = header;   // last: when this breaks off, the next one asks again
}

KeyPointer Store::Read(KeyId id) {
    {
        const std::shared_lock guard(lock);
        const auto found = cache.find(id);
        if (found != cache.end() && IsFresh()) return found->second;
    }
    const std::unique_lock guard(lock);
    if (!IsFresh()) DropStaleKeys();
    return Load(id);
}

KeyPointer Store::Load(KeyId id) {
    const auto cached = cache.find(id);
    if (cached != cache.end()) return cached->second;

    const auto key = std::make_shared<Key>();
    key->values.reserve(USUAL_VALUES);
    bool exists = false;
    const Statement::Freed freed = selectEntries.With(PlaceOf(id), PlaceOf(id + 1) - 1).FreeAtEnd();
    while (selectEntries.Next()) {
        const std::int64_t place = selectEntries.Number(0), number = place - PlaceOf(id);
        std::u16string name = selectEntries.Text(1);
        if (number == 0) {
            exists = true;
            key->parent = selectEntries.Number(3);
            key->name = std::move(name);
        } else if (number < FIRST_SUB_KEY) {
            const std::span<const BYTE> data = selectEntries.Bytes(3);
            key->values.push_back({place, std::move(name), static_cast<DWORD>(selectEntries.Number(2)), {data.begin(), data.end()}});
        } else {
            std::u16string fold = FoldName(name);
            key->subKeys.push_back({std::move(name), std::move(fold), number - FIRST_SUB_KEY});
        }
    }
    std::ranges::sort(key->subKeys, {}, &SubKey::fold);
    return cache[id] = exists ? key : nullptr;
}

Change::Change(Store& owner, std::unique_lock<std::shared_mutex> ownersLock) : store(owner), guard(std::move(ownersLock)) {}

// By way of the other constructor, so that the destructor tidies up when anything fails here.
Change::Change(Store& owner) : Change(owner, std::unique_lock(owner.lock)) {
    store.begin.With().Run();
    store.DropStaleKeys();
}

Change::~Change() {
    if (committed) return;
    if (!sqlite3_get_autocommit(store.database.Handle())) store.rollback.TryRun();
    if (hasEdited) store.cache.clear();   // it may hold what was undone
}

KeyPointer Change::Read(KeyId id) { return store.Load(id); }

// Its next reader loads it as this change has left it.
void Change::Forget(KeyId id) {
    hasEdited = true;
    store.cache.erase(id);
}

// Who has read the key before keeps it as it was.
std::vector<Value>& Change::EditValues(KeyId id, const Key& key) {
    const auto edited = std::make_shared<Key>(key);
    hasEdited = true;
    store.cache[id] = edited;
    return edited->values;
}

KeyId Change::Make(KeyId from, std::u16string_view path) {
    KeyId id = from;
    for (std::u16string_view name = NextName(path); !name.empty(); name = NextName(path)) {
        const KeyPointer key = Read(id);
        if (!key) return 0;
        if (const SubKey* subKey = key->FindSubKey(name)) {
            id = subKey->id;
            continue;
        }
        const KeyId made = store.nextKey.With().Ask();
        store.putEntry.With(PlaceOf(made), name, 0, id).Run();
        store.putEntry.With(PlaceOf(id, FIRST_SUB_KEY + made), name, 0, 0).Run();
        Forget(id);
        id = made;
    }
    return id;
}

void Change::Delete(KeyId id) {
    const KeyPointer key = Read(id);
    if (!key) return;
    const std::int64_t place = PlaceOf(key->parent, FIRST_SUB_KEY + id);
    store.deleteEntries.With(place, place).Run();
    store.deleteEntries.With(PlaceOf(id), PlaceOf(id + 1) - 1).Run();
    Forget(id);
    Forget(key->parent);
}

void Change::Set(KeyId id, std::u16string_view name, DWORD type, std::span<const BYTE> data) {
    const KeyPointer key = Read(id);
    if (!key) throw StoreError("a value for a key that is gone", SQLITE_NOTFOUND);
    std::vector<Value>& values = EditValues(id, *key);
    auto value = std::ranges::find_if(values, [&](const Value& known) { return IsSameName(known.name, name); });
    if (value == values.end()) {
        const std::int64_t place = 1 + (values.empty() ? PlaceOf(id) : values.back().place);
        value = values.insert(value, {place, std::u16string(name), type, {}});
    }
    value->type = type;
    value->data.assign(data.begin(), data.end());
    store.putEntry.With(value->place, value->name, type, data).Run();
}

void Change::SetText(KeyId key, std::u16string_view name, std::u16string_view text) {
    const std::u16string ended(text);
    Set(key, name, REG_SZ, std::span(reinterpret_cast<const BYTE*>(ended.c_str()), (ended.size() + 1) * sizeof(WCHAR)));
}

void Change::SetNumber(KeyId key, std::u16string_view name, DWORD number) {
    Set(key, name, REG_DWORD, std::span(reinterpret_cast<const BYTE*>(&number), sizeof(number)));
}

bool Change::Remove(KeyId id, std::u16string_view name) {
    const KeyPointer key = Read(id);
    const Value* value = key ? key->FindValue(name) : nullptr;
    if (!value) return false;
    store.deleteEntries.With(value->place, value->place).Run();
    std::erase_if(EditValues(id, *key), [&](const Value& known) { return known.place == value->place; });
    return true;
}

void Change::Commit() {
    if (DWORD dwError; TakeFault("Change::Commit", &dwError)) throw StoreError("refused", SQLITE_FULL);
    store.commit.With().Run();
    committed = true;
    store.ownChanges++;
}

}   // namespace platform
