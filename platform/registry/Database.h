// SQLite for the store: a connection, its prepared statements, and one kind of error.
#pragma once
#include <sqlite3.h>
#include <memory>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include "platform/base.h"

namespace platform {

// A call that the store couldn't serve, with the code that the caller of the platform gets.
class StoreError : public std::runtime_error {
public:
    StoreError(const std::string& text, int sqliteResult);
    int SqliteResult() const { return result; }
    DWORD Code() const;

private:
    int result;
};

class Database {
public:
    explicit Database(const std::string& file);   // "": in memory
    void Execute(const char* sql);
    sqlite3* Handle() const { return connection.get(); }

private:
    std::unique_ptr<sqlite3, int (*)(sqlite3*)> connection;
};

// Texts are kept as blobs of UTF-16 units, so that any name comes back as it was.
class Statement {
public:
    Statement(Database& database, const char* sql);

    // Binds the arguments in order and starts over. They must live until the last Next.
    template<class... Arguments>
    Statement& With(const Arguments&... arguments) {
        sqlite3_reset(statement.get());
        int position = 0;
        (Bind(++position, arguments), ...);
        return *this;
    }
    bool Next();   // false after the last row; the statement is free again then

    // As long as rows are left, the file is read as it was at the first one. This frees the statement however its scope is left.
    using Freed = std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)>;
    [[nodiscard]] Freed FreeAtEnd() const { return {statement.get(), sqlite3_reset}; }

    void Run() {
        while (Next()) {}
    }
    void TryRun() noexcept {   // for one without arguments, where nobody could be told of a failure
        sqlite3_step(statement.get());
        sqlite3_reset(statement.get());
    }
    sqlite3_int64 Ask() {   // for a statement that answers one number
        Next();
        const sqlite3_int64 number = Number(0);
        Run();
        return number;
    }

    sqlite3_int64 Number(int column) const { return sqlite3_column_int64(statement.get(), column); }
    std::span<const BYTE> Bytes(int column) const;
    std::u16string Text(int column) const;

private:
    void Bind(int position, sqlite3_int64 number);
    void Bind(int position, std::span<const BYTE> bytes);
    void Bind(int position, std::u16string_view text);

    std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> statement;
};

}   // namespace platform
