// SQLite, which the benches compare Ovrin with. It has its default settings, and prepares every statement only once.
//
//   sqlite.run("INSERT INTO Stock VALUES(?, ?)", row.ArtCode, row.Quant);
#pragma once

#include "core/date.h"
#include "core/handle.h"
#include "core/m4val.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <sqlite3.h>
#include <unordered_map>

class Sqlite {
public:
  Sqlite(const std::filesystem::path &file, const char *tables) {
    need(sqlite3_open(file.c_str(), &database_) == SQLITE_OK);
    need(sqlite3_exec(database_, tables, nullptr, nullptr, nullptr) == SQLITE_OK);
  }
  ~Sqlite() {
    for (const auto &[text, statement] : statements_) sqlite3_finalize(statement);
    sqlite3_close(database_);
  }
  Sqlite(const Sqlite &) = delete;

  // Runs a statement, and returns how many rows it has read. `text` must be a string literal, as the prepared statement
  // is found by the address of its text.
  template <class... Values> int run(const char *text, const Values &...values) {
    return read(
        text, [](sqlite3_stmt *) {}, values...);
  }
  // Runs a statement like run(), and calls `take` for each row.
  template <class Take, class... Values> int read(const char *text, Take take, const Values &...values) {
    sqlite3_stmt *&statement = statements_[text];
    if (!statement) need(sqlite3_prepare_v2(database_, text, -1, &statement, nullptr) == SQLITE_OK);
    [[maybe_unused]] int place = 0;
    (bind(statement, ++place, values), ...);
    int rows = 0;
    for (; sqlite3_step(statement) == SQLITE_ROW; rows++) take(statement);
    need(sqlite3_reset(statement) == SQLITE_OK);
    return rows;
  }
  std::int64_t lastId() const { return sqlite3_last_insert_rowid(database_); }

private:
  static void bind(sqlite3_stmt *to, int place, std::integral auto number) { sqlite3_bind_int64(to, place, number); }
  static void bind(sqlite3_stmt *to, int place, const tLongDate &day) { bind(to, place, DateToDayNumber(day)); }
  static void bind(sqlite3_stmt *to, int place, const m4val &sum) { bind(to, place, M4ValToInt(M4ValTimes100(sum))); }
  static void bind(sqlite3_stmt *to, int place, std::string_view text) {
    sqlite3_bind_text(to, place, text.data(), static_cast<int>(text.size()), SQLITE_STATIC);
  }
  static void bind(sqlite3_stmt *to, int place, const OwnedHandle &bytes) {
    sqlite3_bind_blob(to, place, M4HandleData(bytes.get()), M4GetHandleSize(bytes.get()), SQLITE_STATIC);
  }

  void need(bool right) const {
    if (right) return;
    std::fprintf(stderr, "SQLite: %s\n", sqlite3_errmsg(database_));
    std::exit(1);
  }

  sqlite3 *database_ = nullptr;
  std::unordered_map<const char *, sqlite3_stmt *> statements_;
};
