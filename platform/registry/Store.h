// The one store behind registry and spooler. Processes share its file; threads share one object.
#pragma once
#include <array>
#include <atomic>
#include <mutex>
#include <shared_mutex>
#include <unordered_map>
#include "platform/registry/Database.h"
#include "platform/registry/Key.h"
#include "platform/registry/StoreFolder.h"

namespace platform {

// Keys are read from memory as long as nobody has changed the file.
class Store : public KeyReader {
public:
    explicit Store(const std::string& file);   // "": in memory, for this process only; throws StoreError
    KeyPointer Read(KeyId id) override;

    // Another one after every change, whichever process made it.
    using Stamp = std::array<std::uint64_t, 7>;
    Stamp GetStamp() const;

private:
    friend class Change;
    using IndexHeader = std::array<std::uint64_t, 6>;

    void MapIndexHeader();
    IndexHeader CurrentHeader() const;
    bool IsFresh() const { return !indexHeader || CurrentHeader() == seenHeader; }
    void DropStaleKeys();
    KeyPointer Load(KeyId id);

    const StoreFolder folder;
    Database database;
    Statement begin, commit, rollback, dataVersion;
    Statement selectEntries, putEntry, deleteEntries, nextKey;

    std::shared_mutex lock;   // shared: look into the cache; exclusive: everything else
    std::unordered_map<KeyId, KeyPointer> cache;
    const std::uint64_t* indexHeader = nullptr;
    IndexHeader seenHeader{};
    sqlite3_int64 seenVersion = 0;
    std::atomic<std::uint64_t> ownChanges = 0;
};

// One transaction. It has the store for itself until its end, and without Commit nothing of it remains.
class Change : public KeyReader {
public:
    explicit Change(Store& owner);
    ~Change();
    Change(const Change&) = delete;
    Change& operator=(const Change&) = delete;
    KeyPointer Read(KeyId id) override;
    KeyId Make(KeyId from, std::u16string_view path);   // with all missing keys on the way
    void Delete(KeyId id);                              // a key without sub-keys
    void Set(KeyId key, std::u16string_view name, DWORD type, std::span<const BYTE> data);
    void SetText(KeyId key, std::u16string_view name, std::u16string_view text);
    void SetNumber(KeyId key, std::u16string_view name, DWORD number);
    bool Remove(KeyId key, std::u16string_view name);   // false: there was no such value
    void Commit();

private:
    Change(Store& owner, std::unique_lock<std::shared_mutex> guard);
    std::vector<Value>& EditValues(KeyId id, const Key& key);
    void Forget(KeyId id);

    Store& store;
    std::unique_lock<std::shared_mutex> guard;
    bool hasEdited = false, committed = false;
};

Store& CurrentStore();   // throws StoreError while the host isn't started

}   // namespace platform
