// Compares the database with SQLite. Both store the same invoices of three rows, with the same keys, on the same disk.
//
// SQLite has its default settings: every store is on the disk when it ends, and every search is a transaction of its
// own. Its table has the bytes of each record, and columns for the keys. Each key has an index, except the main key,
// which is the rowid.
//
// Finding is measured twice. The first searches read parts of the file that the program has not read before. The later
// ones find much of it in memory, and their time depends mostly on the processor's caches. So two more figures are
// printed: the depth of the trees, and the sectors read for one search.
//
// With default settings SQLite spends much of a search on locking the file. "tuned" gives it the same conditions as
// Ovrin: one lock for the whole time, and a cache of 64 MB.
//
//   bench_database [largest number of invoices [tuned]]
#include "database/engine/engine.h"
#include "definitions/languagefile.h"
#include "registers/InvoiceVc.h"
#include "support/bench.h"
#include "support/folder.h"
#include "support/paths.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <random>
#include <sqlite3.h>

namespace {

void Need(bool right, const char *what) {
  if (right) return;
  std::fprintf(stderr, "bench_database: %s failed\n", what);
  std::exit(1);
}

// ---- what is stored ---------------------------------------------------------------------------------------------

int CustomerOf(int number) { return static_cast<int>(number * 2654435761u % 5000); }
std::string Customer(int number) { return "C" + std::to_string(10000 + CustomerOf(number)); }
std::string Reference(int number) { return "RF" + std::to_string(100000000 + number); }

// All invoices share one buffer, as only the storing is to be measured.
const Record<InvoiceVc> &Invoice(int number) {
  static Record<InvoiceVc> invoice = [] {
    Record<InvoiceVc> first;
    first->Addr1 = "1 High Street";
    for (int row = 0; row < 3; row++) {
      InvoiceVc::Row line;
      line.ArtCode = "A" + std::to_string(row);
      line.Spec = "An article that is sold by the piece";
      line.Quant = row + 1;
      line.Price = line.Sum = 100;
      AddRow(*first, line);
    }
    return first;
  }();
  invoice->SerNr = number;
  invoice->InvDate = invoice->TransDate = {std::int16_t(1 + number / 400 % 28), std::int16_t(1 + number / 11200 % 12),
                                           std::int16_t(1997 + number / 134400)};
  invoice->CustCode = Customer(number);
  invoice->Addr0 = invoice->CustCode;
  invoice->OrderNr = number / 2;
  invoice->SalesMan = "S" + std::to_string(number % 9);
  invoice->RefStr = Reference(number);
  return invoice;
}

// ---- the two databases ----------------------------------------------------------------------------------------------

class Ours {
public:
  explicit Ours(const std::filesystem::path &file) { Need(D4CreateDatabase(file) == 0, "D4CreateDatabase"); }
  ~Ours() { D4CloseDatabase(); }

  void begin() { D4DiskHold(); }
  void commit() { Need(D4DiskFlush(), "D4DiskFlush"); }
  void store(const Record<InvoiceVc> &invoice) {
    Need(D4RecordInsert(InvoiceVc::number, invoice.buffer()) != NoRecord, "D4RecordInsert");
  }
  void findNumber(int number) {
    invoice_->SerNr = number;
    find("SerNr", number);
  }
  void findReference(int number) {
    invoice_->RefStr = Reference(number);
    find("RefStr", number);
  }
  void walk(int count) { // reads all invoices, sorted by customer
    for (int n = 1; n <= count; n++)
      Need(D4KeyReadNth(InvoiceVc::number, "CustCode", n, invoice_.buffer()) && invoice_.rows().size() == 3,
           "D4KeyReadNth");
  }

private:
  void find(const char *key, int number) {
    const Found found = D4RecordSearch(InvoiceVc::number, key, invoice_.buffer(), 1, true, Search::forward);
    Need(found.id != NoRecord && invoice_->SerNr == number && invoice_.rows().size() == 3, "D4RecordSearch");
  }
  Record<InvoiceVc> invoice_;
};

bool tuned = false;

class Sqlite {
public:
  explicit Sqlite(const std::filesystem::path &file) {
    Need(sqlite3_open(file.c_str(), &database_) == SQLITE_OK, "sqlite3_open");
    if (tuned) run("PRAGMA locking_mode = EXCLUSIVE; PRAGMA cache_size = -65536");
    run("CREATE TABLE Invoices(SerNr INTEGER PRIMARY KEY, InvDate INT, TransDate INT, CustCode TEXT, OrderNr INT,"
        " SalesMan TEXT, RefStr TEXT, Record BLOB);"
        "CREATE INDEX InvDate ON Invoices(InvDate); CREATE INDEX TransDate ON Invoices(TransDate);"
        "CREATE INDEX CustCode ON Invoices(CustCode); CREATE INDEX OrderNr ON Invoices(OrderNr);"
        "CREATE INDEX SalesMan ON Invoices(SalesMan, InvDate); CREATE INDEX RefStr ON Invoices(RefStr);");
    insert_ = prepare("INSERT INTO Invoices VALUES(?, ?, ?, ?, ?, ?, ?, ?)");
    byNumber_ = prepare("SELECT Record FROM Invoices WHERE SerNr = ?");
    byReference_ = prepare("SELECT Record FROM Invoices WHERE RefStr = ?");
    byCustomer_ = prepare("SELECT Record FROM Invoices ORDER BY CustCode, SerNr");
  }
  ~Sqlite() {
    for (sqlite3_stmt *statement : {insert_, byNumber_, byReference_, byCustomer_}) sqlite3_finalize(statement);
    sqlite3_close(database_);
  }

  void begin() { run("BEGIN"); }
  void commit() { run("COMMIT"); }
  void store(const Record<InvoiceVc> &invoice) {
    const OwnedHandle image(D4RecordImage(InvoiceVc::number, invoice.buffer()));
    const auto date = [](const tLongDate &date) { return date.year * 10000 + date.month * 100 + date.day; };
    sqlite3_bind_int(insert_, 1, invoice->SerNr);
    sqlite3_bind_int(insert_, 2, date(invoice->InvDate));
    sqlite3_bind_int(insert_, 3, date(invoice->TransDate));
    bind(insert_, 4, invoice->CustCode);
    sqlite3_bind_int(insert_, 5, invoice->OrderNr);
    bind(insert_, 6, invoice->SalesMan);
    bind(insert_, 7, invoice->RefStr);
    sqlite3_bind_blob(insert_, 8, M4HandleData(image.get()), M4GetHandleSize(image.get()), SQLITE_STATIC);
    Need(sqlite3_step(insert_) == SQLITE_DONE, "INSERT");
    sqlite3_reset(insert_);
  }
  void findNumber(int number) {
    sqlite3_bind_int(byNumber_, 1, number);
    find(byNumber_, number);
  }
  void findReference(int number) {
    const std::string reference = Reference(number);
    bind(byReference_, 1, reference);
    find(byReference_, number);
  }
  void walk(int count) {
    for (int n = 1; n <= count; n++) read(byCustomer_);
    sqlite3_reset(byCustomer_);
  }

private:
  void run(const char *statement) {
    Need(sqlite3_exec(database_, statement, nullptr, nullptr, nullptr) == SQLITE_OK, statement);
  }
  sqlite3_stmt *prepare(const char *text) {
    sqlite3_stmt *statement;
    Need(sqlite3_prepare_v2(database_, text, -1, &statement, nullptr) == SQLITE_OK, text);
    return statement;
  }
  static void bind(sqlite3_stmt *statement, int place, std::string_view text) {
    sqlite3_bind_text(statement, place, text.data(), static_cast<int>(text.size()), SQLITE_STATIC);
  }
  void read(sqlite3_stmt *statement) {
    Need(sqlite3_step(statement) == SQLITE_ROW, "SELECT");
    const auto *data = static_cast<const char *>(sqlite3_column_blob(statement, 0));
    record_.assign(data, data + sqlite3_column_bytes(statement, 0));
  }
  void find(sqlite3_stmt *statement, int number) {
    read(statement);
    sqlite3_reset(statement);
    Need(reinterpret_cast<const InvoiceVc *>(record_.data())->SerNr == number, "SELECT");
  }

  sqlite3 *database_ = nullptr;
  sqlite3_stmt *insert_, *byNumber_, *byReference_, *byCustomer_;
  std::vector<char> record_;
};

// ---- measuring ------------------------------------------------------------------------------------------------------

struct Times {
  double ours = 0, theirs = 0; // seconds for one invoice
};

std::string Grouped(int number) {
  std::string text = std::to_string(number);
  for (int place = static_cast<int>(text.size()) - 3; place > 0; place -= 3) text.insert(place, ",");
  return text;
}

template <class Find> void FindSome(int count, int finds, unsigned seed, Find find) {
  std::mt19937 random(seed);
  for (int i = 0; i < finds; i++) find(static_cast<int>(random() % count) + 1);
}

template <class Find> void PrintWork(const char *key, int count, Find find) {
  constexpr int finds = 1000;
  const std::int64_t before = D4SectorsRead();
  FindSome(count, finds, 0, find);
  std::printf("  by %s: the trees are %d levels deep, a find reads %.1f sectors\n", key,
              D4KeyDepth(InvoiceVc::number, key), static_cast<double>(D4SectorsRead() - before) / finds);
}

std::map<std::string, Times> MeasureWith(int count) {
  const TestFolder folder;
  Ours ours(folder / "ours.odb");
  Sqlite theirs(folder / "theirs.db");
  std::map<std::string, Times> all;
  const auto measure = [&](const char *name, int operations, int rounds, auto work) {
    Times &times = all[name];
    for (int round = 0; round < rounds; round++) { // measures both in turns, so that a busy disk slows down both
      times.ours += Seconds([&] { work(ours, round); }) / operations / rounds;
      times.theirs += Seconds([&] { work(theirs, round); }) / operations / rounds;
    }
    PrintComparison(Grouped(count) + " invoices: " + name, times.ours, times.theirs);
  };

  measure("loaded in one hold", count, 1, [&](auto &database, int) {
    database.begin();
    for (int number = 1; number <= count; number++) database.store(Invoice(number));
    database.commit();
  });
  constexpr int stores = 20;
  measure("stored one by one", stores, 10, [&](auto &database, int round) {
    for (int i = 1; i <= stores; i++) database.store(Invoice(count + round * stores + i));
  });
  constexpr int finds = 20000;
  measure("first found by number", finds, 3, [&](auto &database, int round) {
    FindSome(count, finds, 10 + round, [&](int number) { database.findNumber(number); });
  });
  const int steps = std::min(count, 200000);
  measure("read in the order of customers", steps, 2, [&](auto &database, int) { database.walk(steps); });
  measure("found by number", finds, 3, [&](auto &database, int round) {
    FindSome(count, finds, 20 + round, [&](int number) { database.findNumber(number); });
  });
  measure("found by reference", finds, 3, [&](auto &database, int round) {
    FindSome(count, finds, 30 + round, [&](int number) { database.findReference(number); });
  });
  PrintWork("SerNr", count, [&](int number) { ours.findNumber(number); });
  PrintWork("RefStr", count, [&](int number) { ours.findReference(number); });
  return all;
}

} // namespace

int main(int argc, char **argv) {
  setenv("TMPDIR", "/var/tmp", 0); // the database is on a disk, not in memory
  Need(LoadDefinitions(FindLanguageFile(BuiltFile(""))).empty(), "LoadDefinitions");
  const int largest = argc > 1 ? std::atoi(argv[1]) : 1'000'000;
  tuned = argc > 2 && std::string_view(argv[2]) == "tuned";
  std::map<std::string, Times> before;
  for (int count = 1000; count <= largest; count *= 10) {
    std::map<std::string, Times> times = MeasureWith(count);
    if (!before.empty()) std::printf("  %-50s %14s %14s\n", "among ten times as many, one takes", "ours", "SQLite");
    for (const auto &[name, smaller] : before) {
      const double ours = times[name].ours / smaller.ours, theirs = times[name].theirs / smaller.theirs;
      std::printf("    %-48s %8.2f times %8.2f times\n", name.c_str(), ours, theirs);
    }
    before = std::move(times);
  }
}
