// Exports and imports 100,000 transactions as a SIE file, and compares the time with their text backup and its restore.
//
//   bench_sie [number of transactions]
#include "app/wiring.h"
#include "exchange/import/import.h"
#include "ledger/books/transactions.h"
#include "support/bench.h"
#include "support/books.h"

#include <cstdlib>

namespace {

// Stores a year of sales transactions, exports them as SIE and as a text backup, and reads each
// file into a new company. Export and Import both steer their job through `currentRun` and return
// only the time of the job itself. Import ends the program unless the expected number of
// transactions has arrived. The exporting company is gone at the end of its block in main, before
// Import makes another, while `files` outlives them all.
void StoreTransactions(int count) {
  const DbUpdate hold;
  for (int i = 0; i < count; i++) {
    // Every net amount ends in .40, so a quarter of it comes out in whole cents: 0.40 gives rows
    // of 0.50, -0.40 and -0.10, which add up to 0.
    const m4val net = m4val(i % 1000) + "0.40"_m;
    auto transaction =
        NewTransaction(DateAddDays(D(2005, 1, 1), static_cast<int>(365L * i / count)),
                       {OnAccount("1510", net + net / 4), OnAccount("3010", -net), OnAccount("2610", -net / 4)});
    transaction->TransText = "Sale to customer " + std::to_string(i % 5000);
    for (TransactionVc::Row &row : transaction.rows()) row.RowText = "The name of the account";
    StoreLedgerTransaction(transaction);
  }
}

double Export(Company &company, RcVc spec, const std::filesystem::path &file) {
  company.screen.dialogs.files = {file.string()};
  currentRun = spec;
  // The assignment above replaces all of `currentRun`, so the medium and the period come after it.
  // The period covers every date that StoreTransactions gives.
  currentRun.Media = Medium::textFile;
  currentRun.sStartDate = D(2005, 1, 1), currentRun.sEndDate = D(2005, 12, 31);
  return Seconds(RunExportJob);
}

double Import(std::int16_t number, const std::filesystem::path &file, int transactions) {
  Company company;
  Books books;
  currentRun = {.rn = number};
  const double seconds = Seconds([&] { ImportTextFile(file); });
  if (CountRecords(TransactionVc::number) == transactions) return seconds;
  std::fprintf(stderr, "bench_sie: import %d failed\n", number);
  std::exit(1);
}

} // namespace

int main(int count, char **arguments) {
  const int transactions = count > 1 ? std::atoi(arguments[1]) : 100'000;
  TestFolder files;
  double sie, backup;
  {
    Company company;
    JoinTables();
    ForgetRules(); // Books adds the rules that it needs
    Books books;
    StoreTransactions(transactions);
    sie = Export(company, {.rn = 148, .RepVariant = 4}, files / "YEAR.SE");
    backup = Export(company, {.rn = 127}, files / "BACKUP.TXT");
  }
  sie += Import(2, files / "YEAR.SE", transactions);
  backup += Import(0, files / "BACKUP.TXT", transactions);
  PrintComparison("a transaction out and in as SIE / as text backup", sie / transactions, backup / transactions);
}
