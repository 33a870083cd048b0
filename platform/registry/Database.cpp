#include "platform/registry/Database.h"
#include <fcntl.h>
#include <unistd.h>
#include <cerrno>
#include <cstring>

namespace platform {

StoreError::StoreError(const std::string& text, int sqliteResult) : std::runtime_error(text), result(sqliteResult & 0xFF) {}

DWORD StoreError::Code() const {
    switch (result) {
        case SQLITE_NOMEM:
        case SQLITE_TOOBIG:
            return ERROR_NOT_ENOUGH_MEMORY;
        case SQLITE_READONLY:
            return ERROR_ACCESS_DENIED;
        case SQLITE_FULL:
            return ERROR_DISK_FULL;
        default:
            return ERROR_REGISTRY_IO_FAILED;
    }
}

// Of the files beside the store, SQLite tells only that they can't be written.
static StoreError MakeError(sqlite3* connection, int result) {
    if (!connection) return {sqlite3_errstr(result), result};
    const bool isDiskFull = (result & 0xFF) == SQLITE_IOERR && sqlite3_system_errno(connection) == ENOSPC;
    return isDiskFull ? StoreError(sqlite3_errstr(SQLITE_FULL), SQLITE_FULL) : StoreError(sqlite3_errmsg(connection), result);
}

static void Check(sqlite3* connection, int result) {
    if (result != SQLITE_OK) throw MakeError(connection, result);
}

// It holds people's logins. SQLite gives the files beside it the same mode.
static void MakePrivate(const std::string& file) {
    const int created = open(file.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (created >= 0) close(created);   // else it is there already, or SQLite will tell
}

Database::Database(const std::string& file) : connection(nullptr, sqlite3_close) {
    if (!file.empty()) MakePrivate(file);
    sqlite3* opened = nullptr;
    const int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX;   // the store locks for itself
    const int result = sqlite3_open_v2(file.empty() ? ":memory:" : file.c_str(), &opened, flags, nullptr);
    connection.reset(opened);
    Check(opened, result);
}

void Database::Execute(const char* sql) { Check(Handle(), sqlite3_exec(Handle(), sql, nullptr, nullptr, nullptr)); }

Statement::Statement(Database& database, const char* sql) : statement(nullptr, sqlite3_finalize) {
    sqlite3_stmt* prepared = nullptr;
    Check(database.Handle(), sqlite3_prepare_v3(database.Handle(), sql, -1, SQLITE_PREPARE_PERSISTENT, &prepared, nullptr));
    statement.reset(prepared);
}

bool Statement::Next() {
    const int result = sqlite3_step(statement.get());
    if (result == SQLITE_ROW) return true;
    const Freed freed = FreeAtEnd();
    if (result == SQLITE_DONE) return false;
    throw MakeError(sqlite3_db_handle(statement.get()), result);
}

std::span<const BYTE> Statement::Bytes(int column) const {
    const auto* bytes = static_cast<const BYTE*>(sqlite3_column_blob(statement.get(), column));
    return {bytes, static_cast<std::size_t>(sqlite3_column_bytes(statement.get(), column))};
}

std::u16string Statement::Text(int column) const {
    const std::span<const BYTE> bytes = Bytes(column);
    std::u16string text(bytes.size() / sizeof(WCHAR), u'\0');
    if (!text.empty()) std::memcpy(text.data(), bytes.data(), text.size() * sizeof(WCHAR));
    return text;
}

void Statement::Bind(int position, sqlite3_int64 number) {
    Check(sqlite3_db_handle(statement.get()), sqlite3_bind_int64(statement.get(), position, number));
}

void Statement::Bind(int position, std::span<const BYTE> bytes) {
    const void* start = bytes.empty() ? "" : static_cast<const void*>(bytes.data());   // a null pointer would store NULL
    Check(sqlite3_db_handle(statement.get()), sqlite3_bind_blob64(statement.get(), position, start, bytes.size(), SQLITE_STATIC));
}

void Statement::Bind(int position, std::u16string_view text) {
    Bind(position, std::span(reinterpret_cast<const BYTE*>(text.data()), text.size() * sizeof(WCHAR)));
}

}   // namespace platform
