#pragma once

#include <sqlite3.h>

#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <variant>

namespace hearthvale {

// A connection to an SQLite file. All errors of SQLite are thrown as WorldError.
class Database {
public:
    using Key = std::variant<std::int64_t, std::string>;

    // Creates the file if it is missing.
    explicit Database(const std::filesystem::path& file);

    // Runs one or more statements.
    void run_all(const std::string& statements);

    // Runs one statement, with the arguments in place of the question marks. Returns the first column of the first row,
    // or nullopt when there is no row or the column is NULL. `sql` must be a string literal, since the prepared
    // statement is kept under its address for the next time.
    template <class... Arguments>
    std::optional<std::string> run(const char* sql, const Arguments&... arguments) {
        sqlite3_stmt* statement = prepared(sql);
        int place = 0;
        (check(bind(statement, ++place, arguments)), ...);
        return first(statement);
    }

    // Lets closing merge SQLite's write-ahead log into the file. Until this is called, closing leaves both exactly as
    // they are.
    void merge_log_on_close();

private:
    sqlite3_stmt* prepared(const char* sql);
    std::optional<std::string> first(sqlite3_stmt* statement);
    void check(int result) const;

    // SQLite needn't copy the arguments, since they exist until the statement has run.
    static int bind(sqlite3_stmt* s, int place, std::int64_t number) { return sqlite3_bind_int64(s, place, number); }
    static int bind(sqlite3_stmt* s, int place, const std::string& text) {
        return sqlite3_bind_text64(s, place, text.data(), text.size(), SQLITE_STATIC, SQLITE_UTF8);
    }
    static int bind(sqlite3_stmt* s, int place, std::span<const char> bytes) {
        return sqlite3_bind_blob64(s, place, bytes.data(), bytes.size(), SQLITE_STATIC);
    }

    static int bind(sqlite3_stmt* s, int place, const std::optional<std::string>& bytes) {
        return bytes ? bind(s, place, std::span<const char>(*bytes)) : sqlite3_bind_null(s, place);
    }
    static int bind(sqlite3_stmt* s, int place, const Key& key) {
        return std::visit([&](const auto& value) { return bind(s, place, value); }, key);
    }

    struct Close {
        void operator()(sqlite3* sqlite) const { sqlite3_close(sqlite); }
        void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
    };
    std::string file_;
    std::unique_ptr<sqlite3, Close> sqlite_;
    std::map<const char*, std::unique_ptr<sqlite3_stmt, Close>> statements_;
};

}  // namespace hearthvale
