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
constexpr int INDEX_PAGE = 32768;   // the unit in which SQLite maps the index of its write-ahead log

// To read names with the sqlite3 tool: select cast(name as text) from keys.
constexpr const char* SCHEMA = R"(
    create table keys(id integer primary key autoincrement, parent integer not null, name blob not null, fold blob not null,
                      unique(parent, fold));
    pragma application_id = 0x5053544F;)";
constexpr sqlite3_int64 APPLICATION = 0x5053544F;

// The values of a key lie side by side in the order of their making: a place is the key's id above a number of 32 bits.
constexpr const char* VALUE_TABLE =
    "create table if not exists entries(place integer primary key, name blob not null, type integer not null, data blob not null)";
constexpr int PLACE_BITS = 32;

// Earlier versions numbered the values of all keys together and found them by an index.
constexpr const char* TAKE_OVER_VALUES = R"(
    insert into entries select key << 32 | ord, name, type, data from vals order by key, ord;
    drop table vals;)";

// All of a key in one statement, so that other processes' changes can't come between its parts.
enum KeyPart { ITSELF, SUB_KEY, VALUE };
constexpr const char* SELECT_KEY = R"(
    select 0, parent, name, null, null from keys where id = ?1 union all
    select 1, id, name, null, null from keys where parent = ?1 union all
    select 2, place, name, type, data from entries where place between ?1 << 32 and (?1 + 1 << 32) - 1)";

sqlite3_int64 AskNumber(Database& database, const char* sql) {
    Statement statement(database, sql);
    return statement.Next() ? statement.Number(0) : 0;
}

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
    if (AskNumber(database, "select count(*) from sqlite_master") == 0) {
        database.Execute(SCHEMA);
        Statement insert(database, "insert into keys(id, parent, name, fold) values(?, ?, ?, ?)");
        const auto add = [&](KeyId id, KeyId parent, std::u16string_view name) { insert.With(id, parent, name, FoldName(name)).Run(); };
        add(MACHINE_ROOT, 0, u"HKEY_LOCAL_MACHINE");
        add(USERS_ROOT, 0, u"HKEY_USERS");
        add(HOST_ROOT, 0, u"HOST");
        add(HOST_ROOT + 1, USERS_ROOT, u".Default");   // the local system account
    }
    if (AskNumber(database, "pragma application_id") != APPLICATION) throw StoreError("not a store of printers", SQLITE_NOTADB);
    database.Execute(VALUE_TABLE);
    if (AskNumber(database, "select count(*) from sqlite_master where name = 'vals'") != 0) database.Execute(TAKE_OVER_VALUES);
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
    : database(OpenDatabase(file)),
      begin(database, "begin immediate"),
      commit(database, "commit"),
      dataVersion(database, "pragma data_version"),
      selectKey(database, SELECT_KEY),
      insertKey(database, "insert into keys(parent, name, fold) values(?, ?, ?)"),
      deleteKey(database, "delete from keys where id = ?"),
      putValue(database, "insert into entries values(?, ?, ?, ?) on conflict do update set type = excluded.type, data = excluded.data"),
      deleteValue(database, "delete from entries where place = ?") {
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
// changes, which drop the keys they touch.
void Store::DropStaleKeys() {
    if (indexHeader) seenHeader = CurrentHeader();
    dataVersion.With().Next();
    const sqlite3_int64 version = dataVersion.Number(0);
    dataVersion.Run();
    if (version != seenVersion) cache.clear();
    seenVersion = version;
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
    bool exists = false;
    for (selectKey.With(id); selectKey.Next();) {
        const sqlite3_int64 part = selectKey.Number(0), number = selectKey.Number(1);
        std::u16string name = selectKey.Text(2);
        if (part == ITSELF) {
            exists = true;
            key->parent = number;
            key->name = std::move(name);
        } else if (part == SUB_KEY) {
            std::u16string fold = FoldName(name);
            key->subKeys.push_back({std::move(name), std::move(fold), number});
        } else {
            const std::span<const BYTE> data = selectKey.Bytes(4);
            key->values.push_back({number, std::move(name), static_cast<DWORD>(selectKey.Number(3)), {data.begin(), data.end()}});
        }
    }
    std::ranges::sort(key->subKeys, {}, &SubKey::fold);
    return cache[id] = exists ? key : nullptr;   // the roots have a parent that doesn't
}

Change::Change(Store& owner, std::unique_lock<std::shared_mutex> ownersLock) : store(owner), guard(std::move(ownersLock)) {}

// By way of the other constructor, so that the destructor tidies up when anything fails here.
Change::Change(Store& owner) : Change(owner, std::unique_lock(owner.lock)) {
    store.begin.With().Run();
    store.DropStaleKeys();
}

Change::~Change() {
    if (committed) return;
    if (!sqlite3_get_autocommit(store.database.Handle())) sqlite3_exec(store.database.Handle(), "rollback", nullptr, nullptr, nullptr);
    store.cache.clear();   // it may hold what was undone
}

KeyPointer Change::Read(KeyId id) { return store.Load(id); }

// Who has read the key before keeps it as it was.
std::vector<Value>& Change::EditValues(KeyId id, const Key& key) {
    const auto edited = std::make_shared<Key>(key);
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
        store.insertKey.With(id, name, FoldName(name)).Run();
        store.cache.erase(id);
        id = sqlite3_last_insert_rowid(store.database.Handle());
    }
    return id;
}

void Change::Delete(KeyId id) {
    const KeyPointer key = Read(id);
    if (!key) return;
    for (const Value& value : key->values) store.deleteValue.With(value.place).Run();
    store.deleteKey.With(id).Run();
    store.cache.erase(id);
    store.cache.erase(key->parent);
}

void Change::Set(KeyId id, std::u16string_view name, DWORD type, std::span<const BYTE> data) {
    const KeyPointer key = Read(id);
    if (!key) return;
    std::vector<Value>& values = EditValues(id, *key);
    auto value = std::ranges::find_if(values, [&](const Value& known) { return IsSameName(known.name, name); });
    if (value == values.end()) {
        const std::int64_t place = values.empty() ? id << PLACE_BITS : values.back().place + 1;
        value = values.insert(value, {place, std::u16string(name), type, {}});
    }
    value->type = type;
    value->data.assign(data.begin(), data.end());
    store.putValue.With(value->place, value->name, type, data).Run();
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
    store.deleteValue.With(value->place).Run();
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
