#include "engine/world/database.h"

#include "engine/base/errors.h"

namespace hearthvale {

Database::Database(const std::filesystem::path& file) : file_(file.string()) {
    sqlite3* sqlite = nullptr;
    const int result = sqlite3_open_v2(file.c_str(), &sqlite,
                                       SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX, nullptr);
    sqlite_.reset(sqlite);
    check(result);
    // SQLite would open it for reading only, and make the files beside it read-only, too. They would stay so when
    // somebody makes this one writable again.
    if (sqlite3_db_readonly(sqlite, "main") == 1) throw WorldError(file_ + " can't be written");
    check(sqlite3_db_config(sqlite, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr));
}

void Database::merge_log_on_close() {
    check(sqlite3_db_config(sqlite_.get(), SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 0, nullptr));
}

void Database::run_all(const std::string& statements) {
    check(sqlite3_exec(sqlite_.get(), statements.c_str(), nullptr, nullptr, nullptr));
}

sqlite3_stmt* Database::prepared(const char* sql) {
    auto& kept = statements_[sql];
    if (!kept) {
        sqlite3_stmt* statement = nullptr;
        check(sqlite3_prepare_v3(sqlite_.get(), sql, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr));
        kept.reset(statement);
    }
    return kept.get();
}

std::optional<std::string> Database::first(sqlite3_stmt* statement) {
    std::optional<std::string> found;
    if (sqlite3_step(statement) == SQLITE_ROW && sqlite3_column_type(statement, 0) != SQLITE_NULL) {
        const auto* bytes = static_cast<const char*>(sqlite3_column_blob(statement, 0));
        found.emplace(bytes, static_cast<std::size_t>(sqlite3_column_bytes(statement, 0)));
    }
    check(sqlite3_reset(statement));  // returns the error of the step, if there was one
    return found;
}

void Database::check(int result) const {
    if (result != SQLITE_OK) throw WorldError(file_ + ": " + sqlite3_errmsg(sqlite_.get()));
}

}  // namespace hearthvale
