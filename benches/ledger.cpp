// Posting to the ledger beside SQLite: the same transactions of four rows, with the same tables for balances and for the
// account index, in holds of a thousand.
//
// SQLite keeps the record as bytes, next to the columns of its keys. Its balances have a row for each month, which an
// upsert adds to; those of the ledger are running totals, so that any balance is read at once.
//
//   bench_ledger [number of transactions]
#include "definitions/record.h"
#include "ledger/balances.h"
#include "ledger/objects.h"
#include "ledger/periods.h"
#include "ledger/references.h"
#include "ledger/transactions.h"
#include "support/bench.h"
#include "support/books.h"

#include <cstdlib>
#include <sqlite3.h>

namespace {

constexpr int hold = 1000;

void Need(bool right, const char *what) {
  if (right) return;
  std::fprintf(stderr, "bench_ledger: %s failed\n", what);
  std::exit(1);
}

// Sales of a year: cash, two sales accounts with a department each, and VAT.
Record<TransactionVc> Sale(int number, int all) {
  const m4val amount = m4val(number % 977 + 100);
  auto sales = OnAccount("3010", -amount, "D" + std::to_string(number % 10));
  sales.VATCode = "1";
  auto transaction = NewTransaction(DateAddDays(D(2005, 1, 1), static_cast<int>(365LL * number / all)),
                                    {OnAccount("1910", amount * 5 / 2), sales,
                                     OnAccount("30" + std::to_string(20 + number % 20), -amount, "D1"),
                                     OnAccount("2610", -(amount / 2))});
  transaction->SourceType = SourceType::invoice;
  transaction->Number = number;
  return transaction;
}

class Sqlite {
public:
  explicit Sqlite(const std::filesystem::path &file) {
    Need(sqlite3_open(file.c_str(), &database_) == SQLITE_OK, "sqlite3_open");
    run("CREATE TABLE Transactions(Id INTEGER PRIMARY KEY, SourceType INT, Number INT, TransDate INT, Record BLOB);"
        "CREATE UNIQUE INDEX Number ON Transactions(SourceType, Number);"
        "CREATE INDEX TransDate ON Transactions(TransDate, SourceType, Number);"
        "CREATE TABLE AccIndex(Account TEXT, TransDate INT, SourceReg INT, SourceType INT, SourceNr INT, SourceId INT,"
        " PRIMARY KEY(Account, TransDate, SourceReg, SourceType, SourceNr)) WITHOUT ROWID;"
        "CREATE TABLE Balances(Account TEXT, Object TEXT, Month INT, Debit INT, Credit INT,"
        " PRIMARY KEY(Account, Object, Month)) WITHOUT ROWID;");
    transaction_ = prepare("INSERT INTO Transactions VALUES(NULL, ?, ?, ?, ?)");
    entry_ = prepare("INSERT OR IGNORE INTO AccIndex VALUES(?, ?, 11, ?, ?, ?)");
    balance_ = prepare("INSERT INTO Balances VALUES(?, ?, ?, ?, ?) ON CONFLICT DO UPDATE"
                       " SET Debit = Debit + excluded.Debit, Credit = Credit + excluded.Credit");
  }
  ~Sqlite() {
    for (sqlite3_stmt *statement : {transaction_, entry_, balance_}) sqlite3_finalize(statement);
    sqlite3_close(database_);
  }

  void run(const char *statement) {
    Need(sqlite3_exec(database_, statement, nullptr, nullptr, nullptr) == SQLITE_OK, statement);
  }
  void store(const Record<TransactionVc> &transaction) {
    const OwnedHandle image(D4RecordImage(TransactionVc::number, transaction.buffer()));
    const tLongDate &day = transaction->TransDate;
    const int date = day.year * 10000 + day.month * 100 + day.day;
    sqlite3_bind_int(transaction_, 1, transaction->SourceType);
    sqlite3_bind_int(transaction_, 2, transaction->Number);
    sqlite3_bind_int(transaction_, 3, date);
    sqlite3_bind_blob(transaction_, 4, M4HandleData(image.get()), M4GetHandleSize(image.get()), SQLITE_STATIC);
    step(transaction_);
    const sqlite3_int64 id = sqlite3_last_insert_rowid(database_);
    for (const TransactionVc::Row &row : transaction.rows()) {
      bind(entry_, 1, row.Account);
      sqlite3_bind_int(entry_, 2, date);
      sqlite3_bind_int(entry_, 3, transaction->SourceType);
      sqlite3_bind_int(entry_, 4, transaction->Number);
      sqlite3_bind_int64(entry_, 5, id);
      step(entry_);
      add(row, MonthIndex(day), "");
      if (!row.Objects.empty()) add(row, MonthIndex(day), row.Objects);
      if (!row.VATCode.empty()) add(row, MonthIndex(day), "1::");
    }
  }

private:
  void add(const TransactionVc::Row &row, int month, std::string_view object) {
    bind(balance_, 1, row.Account);
    bind(balance_, 2, object);
    sqlite3_bind_int(balance_, 3, month);
    sqlite3_bind_int64(balance_, 4, M4ValToInt(M4ValTimes100(row.Debit)));
    sqlite3_bind_int64(balance_, 5, M4ValToInt(M4ValTimes100(row.Credit)));
    step(balance_);
  }
  sqlite3_stmt *prepare(const char *text) {
    sqlite3_stmt *statement;
    Need(sqlite3_prepare_v2(database_, text, -1, &statement, nullptr) == SQLITE_OK, text);
    return statement;
  }
  static void bind(sqlite3_stmt *statement, int place, std::string_view text) {
    sqlite3_bind_text(statement, place, text.data(), static_cast<int>(text.size()), SQLITE_STATIC);
  }
  static void step(sqlite3_stmt *statement) {
    Need(sqlite3_step(statement) == SQLITE_DONE, "sqlite3_step");
    sqlite3_reset(statement);
  }

  sqlite3 *database_ = nullptr;
  sqlite3_stmt *transaction_, *entry_, *balance_;
};

} // namespace

int main(int argc, char **argv) {
  setenv("TMPDIR", "/var/tmp", 0); // on a disk, not in memory
  const int count = argc > 1 ? std::atoi(argv[1]) : 100'000;
  Company company;
  Books books;
  Sqlite theirs(company.screen.folder / "theirs.db");
  double ourTime = 0, theirTime = 0;
  for (int number = 1; number <= count; number += hold) { // in turns, so that a busy disk is busy for both
    std::vector<Record<TransactionVc>> sales;
    for (int i = 0; i < hold; i++) sales.push_back(Sale(number + i, count));
    theirTime += Seconds([&] {
      theirs.run("BEGIN");
      for (const auto &sale : sales) theirs.store(sale);
      theirs.run("COMMIT");
    });
    ourTime += Seconds([&] {
      const DbUpdate together;
      for (auto &sale : sales) Need(StoreLedgerTransaction(sale) == 0, "StoreLedgerTransaction");
    });
  }
  PrintComparison("ledger transactions of four rows, posted", ourTime / count, theirTime / count);
}
