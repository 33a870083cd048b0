// The store lives as long as the host.
#include "platform/base/HostParts.h"
#include "platform/registry/KeyTable.h"

namespace platform {
namespace {

std::unique_ptr<Store> store;
std::vector<std::string> leaks;

std::string Explain(const StoreError& error) {
    const std::string file = "The store file \"" + StoreFile() + "\" ";
    switch (error.SqliteResult()) {
        case SQLITE_NOTADB:
        case SQLITE_CORRUPT:
            return file + "is damaged.";
        case SQLITE_CANTOPEN:
        case SQLITE_PERM:
        case SQLITE_READONLY:
            return file + "cannot be written.";
        case SQLITE_BUSY:
            return file + "is in use by another program.";
        default:
            return file + "cannot be used: " + error.what() + ".";
    }
}

void Start() {
    try {
        // Assigned only once the constructor has finished, so a failed start leaves store null.
        store = std::make_unique<Store>(StoreFile());
    } catch (const StoreError& error) { throw std::runtime_error(Explain(error)); }
}

void Stop() {
    // Comes before the reset, because the lines hold key paths that are read from the store. They
    // are kept in leaks, so ListLeaks can still give them once the store is gone.
    leaks = RemoveAllKeys();
    store.reset();
}

void ListLeaks(std::vector<std::string>& lines) { lines.insert(lines.end(), leaks.begin(), leaks.end()); }

const RegisterPart part({"registry", 10, Start, Stop, ListLeaks});

}   // namespace

Store& CurrentStore() {
    // Also the case after Stop: a late call gets an exception instead of a null reference.
    if (!store) throw StoreError("the host isn't running", SQLITE_MISUSE);
    return *store;
}

}   // namespace platform
