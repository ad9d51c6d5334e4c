// Compares the ledger with SQLite, which has the same tables for transactions, balances and the account index.
//
// Posting: both store the same transactions of four rows, a thousand in each hold (stores that are committed together).
// SQLite's table has the bytes of the record and columns for its keys. Its balances have a row for each month, to which
// an upsert adds. The ledger's balances are running totals, so that any balance is read at once; they are stored once
// for each hold.
//
// General ledger of the year, as text in memory: SQLite joins the account index with the transactions, and a simple
// loop writes the same lines. The two texts must be equal.
//
// Balance sheet and income statement of the year: SQLite sums up the rows by account, with an index that has all
// columns it needs.
//
//   bench_ledger [number of transactions]
#include "blocks/FormatsBlock.h"
#include "definitions/record.h"
#include "ledger/books/balances.h"
#include "ledger/books/objects.h"
#include "ledger/books/references.h"
#include "ledger/books/transactions.h"
#include "ledger/records/periods.h"
#include "output/medium.h"
#include "output/runs.h"
#include "registers/BalRowVc.h"
#include "registers/ResRowVc.h"
#include "reports/ledger/door.h"
#include "reports/statements/door.h"
#include "support/bench.h"
#include "support/books.h"
#include "support/sqlite.h"

#include <array>
#include <cstdlib>
#include <sstream>

namespace {

constexpr int hold = 1000;
const tLongDate firstDay = D(2005, 1, 1), lastDay = D(2005, 12, 31);

void Need(bool right, const char *what) {
  if (right) return;
  std::fprintf(stderr, "bench_ledger: %s failed\n", what);
  std::exit(1);
}

// A cash sale: rows for cash, two sales accounts with a department each, and VAT.
Record<TransactionVc> Sale(int number, int all) {
  const m4val amount = m4val(number % 977 + 100);
  auto sales = OnAccount("3010", -amount, "D" + std::to_string(number % 10));
  sales.VATCode = "1";
  auto transaction = NewTransaction(DateAddDays(firstDay, static_cast<int>(365LL * number / all)),
                                    {OnAccount("1910", amount * 5 / 2), sales,
                                     OnAccount("30" + std::to_string(20 + number % 20), -amount, "D1"),
                                     OnAccount("2610", -(amount / 2))});
  transaction->SourceType = SourceType::invoice;
  transaction->Number = number + 1;
  transaction->TransText = "Cash sale";
  return transaction;
}

long long Cents(const m4val &amount) { return M4ValToInt(M4ValTimes100(amount)); }
std::array<char, 32> Amount(long long cents) {
  std::array<char, 32> text;
  std::snprintf(text.data(), text.size(), "%s%lld.%02lld", cents < 0 ? "-" : "", std::abs(cents) / 100,
                std::abs(cents) % 100);
  return text;
}

constexpr const char *tables =
    "PRAGMA cache_size = -65536;" // in KB; the same as Ovrin's cache
    "CREATE TABLE Transactions(Id INTEGER PRIMARY KEY, SourceType INT, Number INT, TransDate INT, Record BLOB);"
    "CREATE UNIQUE INDEX Number ON Transactions(SourceType, Number);"
    "CREATE INDEX TransDate ON Transactions(TransDate, SourceType, Number);"
    "CREATE TABLE AccIndex(Account TEXT, TransDate INT, SourceReg INT, SourceType INT, SourceNr INT, SourceId INT,"
    " PRIMARY KEY(Account, TransDate, SourceReg, SourceType, SourceNr, SourceId)) WITHOUT ROWID;"
    "CREATE TABLE Balances(Account TEXT, Object TEXT, Month INT, Debit INT, Credit INT,"
    " PRIMARY KEY(Account, Object, Month)) WITHOUT ROWID;"
    "CREATE INDEX ObjAccKey ON Balances(Object, Account);"
    "CREATE TABLE Rows(Account TEXT, TransDate INT, Amount INT);"
    "CREATE INDEX ByAccount ON Rows(Account, TransDate, Amount);";

void Post(Sqlite &sqlite, const Record<TransactionVc> &transaction) {
  const OwnedHandle image(D4RecordImage(TransactionVc::number, transaction.buffer()));
  const tLongDate &date = transaction->TransDate;
  sqlite.run("INSERT INTO Transactions VALUES(NULL, ?, ?, ?, ?)", transaction->SourceType, transaction->Number, date,
             image);
  const std::int64_t id = sqlite.lastId();
  for (const TransactionVc::Row &row : transaction.rows()) {
    sqlite.run("INSERT OR IGNORE INTO AccIndex VALUES(?, ?, 11, ?, ?, ?)", row.Account, date, transaction->SourceType,
               transaction->Number, id);
    const auto add = [&](std::string_view object) {
      sqlite.run("INSERT INTO Balances VALUES(?, ?, ?, ?, ?) ON CONFLICT DO UPDATE"
                 " SET Debit = Debit + excluded.Debit, Credit = Credit + excluded.Credit",
                 row.Account, object, MonthIndex(date), row.Debit, row.Credit);
    };
    add("");
    if (!row.Objects.empty()) add(row.Objects);
    if (!row.VATCode.empty()) add("1::");
  }
}

// `image` has the bytes of the record, the length of its rows, and the rows.
void PrintRows(std::string &text, std::string_view account, std::string_view image, long long &balance) {
  TransactionVc transaction;
  std::memcpy(static_cast<void *>(&transaction), image.data(), sizeof transaction);
  const tLongDate &date = transaction.TransDate;
  TransactionVc::Row row;
  for (std::size_t place = sizeof transaction + 4; place < image.size(); place += sizeof row) {
    std::memcpy(static_cast<void *>(&row), &image[place], sizeof row);
    if (row.Account != account) continue;
    balance += Cents(row.Debit) - Cents(row.Credit);
    char line[256];
    text.append(line,
                std::snprintf(line, sizeof line, "INV.%d\t%04d-%02d-%02d\t%s\t%s\t%s\t%s\t%s\t\r", transaction.Number,
                              date.year, date.month, date.day, transaction.TransText.str().c_str(),
                              row.Debit.isBlank() ? "" : Amount(Cents(row.Debit)).data(),
                              row.Credit.isBlank() ? "" : Amount(Cents(row.Credit)).data(), Amount(balance).data(),
                              row.VATCode.str().c_str()));
  }
}

void PrintAccount(Sqlite &sqlite, std::string_view account, std::string &text) {
  long long balance = 0;
  sqlite.read(
      "SELECT sum(Debit - Credit) FROM Balances WHERE Account = ? AND Object = '' AND Month < ?",
      [&](sqlite3_stmt *sum) { balance = sqlite3_column_int64(sum, 0); }, account, MonthIndex(firstDay));
  const auto print = [&](sqlite3_stmt *entry) {
    const auto *image = static_cast<const char *>(sqlite3_column_blob(entry, 0));
    PrintRows(text, account, std::string_view(image, sqlite3_column_bytes(entry, 0)), balance);
  };
  sqlite.read(
      "SELECT Record FROM AccIndex i JOIN Transactions ON Id = SourceId"
      " WHERE Account = ? AND i.TransDate BETWEEN ? AND ? ORDER BY i.TransDate, SourceReg, i.SourceType, SourceNr",
      print, account, firstDay, lastDay);
}

void ComparePosting(Sqlite &theirs, int count) {
  double ourTime = 0, theirTime = 0;
  for (int number = 1; number <= count; number += hold) { // measures both in turns, so that a busy disk slows down both
    std::vector<Record<TransactionVc>> sales;
    for (int i = 0; i < hold; i++) sales.push_back(Sale(number - 1 + i, count));
    theirTime += Seconds([&] {
      theirs.run("BEGIN");
      for (const auto &sale : sales) Post(theirs, sale);
      theirs.run("COMMIT");
    });
    ourTime += Seconds([&] {
      const DbUpdate together;
      for (auto &sale : sales) Need(StoreLedgerTransaction(sale) == 0, "StoreLedgerTransaction");
    });
  }
  PrintComparison("ledger transactions of four rows, posted", ourTime / count, theirTime / count);
}

// The lines of the report that show transactions, without headings and totals.
std::vector<std::string> RowsIn(const std::string &text) {
  std::vector<std::string> rows;
  std::istringstream lines(text);
  for (std::string line; std::getline(lines, line, '\r');)
    if (line.starts_with("INV.")) rows.push_back(line);
  return rows;
}

void CompareLedger(Sqlite &theirs, int count) {
  std::vector<std::string> accounts;
  for (const auto &account : Walk<AccountVc>()) accounts.push_back(account->AccNumber.str());
  const auto printOurs = [&] {
    currentRun = {.Media = textInMemory, .rn = 6};
    currentRun.sStartDate = firstDay;
    currentRun.sEndDate = lastDay;
    RunReportWithOutput();
  };
  std::string theirText;
  const auto printTheirs = [&] {
    theirText.clear();
    for (const std::string &account : accounts) PrintAccount(theirs, account, theirText);
  };
  const std::size_t rows = 4 * count;
  // The first time is shown separately, as both programs also read their files and allocate memory then. After that,
  // each has four more turns, and its shortest time counts.
  double ourTime = Seconds(printOurs), theirTime = Seconds(printTheirs);
  PrintComparison("general ledger of a year, a row, the first time", ourTime / rows, theirTime / rows);
  for (int round = 0; round < 4; round++) {
    ourTime = std::min(ourTime, Seconds(printOurs));
    theirTime = std::min(theirTime, Seconds(printTheirs));
  }
  PrintComparison("general ledger of a year, a row", ourTime / rows, theirTime / rows);
  const auto ours = RowsIn(TextInMemory());
  Need(ours.size() == rows && ours == RowsIn(theirText), "printing the same rows");
}

template <class T> void StoreStatementRow(std::string_view accounts) {
  Record<T> row;
  row->SerNr = row->Kind = 1, row->Accounts = accounts, row->RowText = "All";
  StoreRecord(row);
}

void CompareStatements(Sqlite &theirs) {
  StoreStatementRow<BalRowVc>("1000:9999");
  StoreStatementRow<ResRowVc>("3000:9999");
  theirs.run("BEGIN");
  for (const auto &transaction : Walk<TransactionVc>())
    for (const TransactionVc::Row &row : transaction.rows())
      theirs.run("INSERT INTO Rows VALUES(?, ?, ?)", row.Account, transaction->TransDate, row.Debit - row.Credit);
  theirs.run("COMMIT");

  const auto printOurs = [] {
    for (const std::int16_t report : {21, 22}) {
      currentRun = {.Media = textInMemory, .rn = report, .sStartDate = firstDay, .sEndDate = lastDay};
      RunReportWithOutput();
    }
  };
  long long income = 0;
  const auto sumTheirs = [&] {
    income = 0;
    const auto add = [&](sqlite3_stmt *sum) {
      if (sqlite3_column_text(sum, 0)[0] >= '3') income += sqlite3_column_int64(sum, 1);
    };
    theirs.read("SELECT Account, sum(Amount) FROM Rows WHERE TransDate BETWEEN ? AND ? GROUP BY Account", add, firstDay,
                lastDay);
  };
  Compare("balance sheet and income statement of a year", 1, printOurs, sumTheirs);
  Need(TextInMemory().find(std::string("Total All\t\t") + Amount(income).data()) != std::string::npos, "the same sum");
}

} // namespace

int main(int argc, char **argv) {
  setenv("TMPDIR", "/var/tmp", 0); // the database is on a disk, not in memory
  const int count = argc > 1 ? std::max(std::atoi(argv[1]) / hold, 1) * hold : 100'000;
  Company company;
  Books books;
  for (int account = 3020; account < 3040; account++) Books::addAccount(std::to_string(account), "Sales");
  FormatsBlock format = {
      .DateOrder = 2, .DayWidth = 1, .MonthWidth = 1, .LongYear = 1, .DateSep = "-", .DecimalSep = "."};
  StoreSettings(format);
  JoinLedgerReports();
  JoinStatements();

  Sqlite theirs(company.screen.folder / "theirs.db", tables);
  ComparePosting(theirs, count);
  CompareLedger(theirs, count);
  CompareStatements(theirs);
}
