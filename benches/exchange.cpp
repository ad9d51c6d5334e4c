// Compares the backup and restore of 100,000 invoices as a text file with a dump and restore by SQLite's shell.
//
//   bench_exchange [number of invoices]
#include "app/wiring.h"
#include "database/records/records.h"
#include "exchange/backup/door.h"
#include "exchange/import/door.h"
#include "exchange/import/import.h"
#include "exchange/text/fields.h"
#include "registers/InvoiceVc.h"
#include "support/bench.h"
#include "support/company.h"

#include <cstdlib>
#include <sqlite3.h>

namespace {

void Need(bool right, const char *what) {
  if (right) return;
  std::fprintf(stderr, "bench_exchange: %s failed\n", what);
  std::exit(1);
}

void StoreInvoices(int count) {
  const DbUpdate hold;
  for (int i = 1; i <= count; i++) {
    Record<InvoiceVc> invoice;
    invoice->SerNr = i;
    invoice->InvDate = invoice->TransDate = DateAddDays({1, 1, 2020}, i / 100);
    invoice->PayDate = DateAddDays(invoice->InvDate, 30);
    invoice->CustCode = "C" + std::to_string(1000 + i * 7919 % 5000);
    invoice->Addr0 = "Customer " + invoice->CustCode.str();
    invoice->Addr1 = "High Street " + std::to_string(i % 200);
    invoice->Addr2 = "831 40 Littletown";
    invoice->PayDeal = "30";
    invoice->SalesMan = "S" + std::to_string(i % 9);
    invoice->OrderNr = i / 2;
    invoice->OKFlag = invoice->InvType = 1;
    for (int row = 0; row < 3; row++) {
      InvoiceVc::Row line;
      line.RowKind = 1;
      line.ArtCode = "A" + std::to_string(i * 31 % 2000 + row);
      line.Spec = "An article that is sold by the piece";
      line.Quant = row + 1;
      line.Price = m4val(i % 1000) + m4val("0.50");
      line.Sum = line.Price * line.Quant;
      line.VATCode = "1";
      invoice->NetSum += line.Sum;
      AddRow(*invoice, line);
    }
    invoice->VATSum = M4ValRound(invoice->NetSum / 4, 2);
    invoice->Total = invoice->NetSum + invoice->VATSum;
    StoreRecord(invoice);
  }
}

// ---- SQLite ---------------------------------------------------------------------------------------------------------

std::vector<const FieldDesc *> Columns(const std::vector<FieldDesc> &fields) {
  std::vector<const FieldDesc *> columns;
  for (const FieldDesc &field : fields)
    if (!IsHandleType(field.type)) columns.push_back(&field);
  return columns;
}

bool IsNumber(const FieldDesc &field) { return !IsTextType(field.type) && field.type != ftDate; }

// A table for invoices and one for their rows, with a column for each field and an index for each key.
class Sqlite {
public:
  explicit Sqlite(const std::filesystem::path &file) {
    Need(sqlite3_open(file.c_str(), &database_) == SQLITE_OK, "sqlite3_open");
    const RecordDesc &desc = DescribeRecord(InvoiceVc::number);
    invoice_ = create("Invoices", "SerNr", Columns(desc.fields), {});
    row_ = create("InvoiceRows", "", Columns(desc.rows->fields), "Invoice INT, ");
    for (const KeyDesc &key : desc.keys) {
      std::string columns;
      for (const KeySegment &segment : key.segments)
        columns += (columns.empty() ? "" : ", ") + desc.fields[segment.field].name;
      if (!key.main) run("CREATE INDEX I" + key.name + " ON Invoices(" + columns + ")");
    }
    run("CREATE INDEX Invoice ON InvoiceRows(Invoice)");
  }
  ~Sqlite() {
    sqlite3_finalize(invoice_);
    sqlite3_finalize(row_);
    sqlite3_close(database_);
  }

  void copy() {
    const RecordDesc &desc = DescribeRecord(InvoiceVc::number);
    const FileFormats formats;
    run("BEGIN");
    for (auto &invoice : Walk<InvoiceVc>()) {
      insert(invoice_, 1, Columns(desc.fields), invoice.buffer());
      for (InvoiceVc::Row &row : invoice.rows()) {
        sqlite3_bind_int(row_, 1, invoice->SerNr);
        insert(row_, 2, Columns(desc.rows->fields), &row);
      }
    }
    run("COMMIT");
  }

private:
  void run(const std::string &sql) {
    Need(sqlite3_exec(database_, sql.c_str(), nullptr, nullptr, nullptr) == SQLITE_OK, sql.c_str());
  }
  sqlite3_stmt *create(const std::string &name, const std::string &key, const std::vector<const FieldDesc *> &columns,
                       const std::string &first) {
    std::string sql = first, places = first.empty() ? "" : "?, ";
    for (const FieldDesc *column : columns) {
      const bool last = column == columns.back();
      sql += column->name +
             (column->name == key ? " INTEGER PRIMARY KEY"
              : IsNumber(*column) ? " NUMERIC"
                                  : " TEXT") +
             (last ? "" : ", ");
      places += last ? "?" : "?, ";
    }
    run("CREATE TABLE " + name + "(" + sql + ")");
    sqlite3_stmt *statement = nullptr;
    Need(sqlite3_prepare_v2(database_, ("INSERT INTO " + name + " VALUES(" + places + ")").c_str(), -1, &statement,
                            nullptr) == SQLITE_OK,
         "prepare");
    return statement;
  }
  static void insert(sqlite3_stmt *statement, int first, const std::vector<const FieldDesc *> &columns,
                     const void *data) {
    for (const FieldDesc *column : columns) {
      const str255 text = FieldToFile(*column, static_cast<const std::byte *>(data) + column->offset);
      sqlite3_bind_text(statement, first++, text.view().data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
    }
    Need(sqlite3_step(statement) == SQLITE_DONE, "INSERT");
    sqlite3_reset(statement);
  }

  sqlite3 *database_ = nullptr;
  sqlite3_stmt *invoice_ = nullptr, *row_ = nullptr;
};

void Shell(const std::string &command) { Need(std::system(command.c_str()) == 0, command.c_str()); }

} // namespace

int main(int count, char **arguments) {
  const int invoices = count > 1 ? std::atoi(arguments[1]) : 100'000;
  exports.add(SectionExports());
  TestFolder files;
  const std::string folder = files.path().string() + "/";
  double backup, restore;
  {
    Company company;
    StoreInvoices(invoices);
    Sqlite(folder + "a.db").copy();
    company.screen.dialogs.files = {folder + "BACKUP.TXT"};
    currentRun = {.Media = Medium::textFile, .rn = 127};
    backup = Seconds(RunExportJob);
  }
  {
    Company company;
    JoinTables(); // adds the rules, so that the import also works out open items, statistics and stock
    currentRun = {};
    restore = Seconds([&] { Need(ImportTextFile(folder + "BACKUP.TXT"), "ImportTextFile"); });
    Need(CountRecords(InvoiceVc::number) == invoices, "restore");
  }
  PrintComparison("text backup of an invoice / SQLite's shell", backup / invoices,
                  Seconds([&] { Shell("sqlite3 " + folder + "a.db .dump > " + folder + "a.sql"); }) / invoices);
  PrintComparison("restore of an invoice / SQLite's shell", restore / invoices,
                  Seconds([&] { Shell("sqlite3 " + folder + "b.db < " + folder + "a.sql"); }) / invoices);
}
