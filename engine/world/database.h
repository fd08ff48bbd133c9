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

// An SQLite file. What SQLite refuses throws WorldError.
class Database {
public:
    using Key = std::variant<std::int64_t, std::string>;

    // Makes the file where it is missing.
    explicit Database(const std::filesystem::path& file);

    // Runs several statements.
    void run_all(const std::string& statements);

    // Runs one statement, with its arguments in place of the question marks, and answers the first
    // column of the first row, or nothing when there is no row or nothing in it. The statement is a literal: it is kept
    // ready for the next time under its address.
    template <class... Arguments>
    std::optional<std::string> run(const char* sql, const Arguments&... arguments) {
        sqlite3_stmt* statement = prepared(sql);
        int place = 0;
        (check(bind(statement, ++place, arguments)), ...);
        return first(statement);
    }

    // Until this is called, closing leaves the file and its log byte for byte as they are.
    void accept();

private:
    sqlite3_stmt* prepared(const char* sql);
    std::optional<std::string> first(sqlite3_stmt* statement);
    void check(int result) const;

    // The arguments outlive the run.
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
