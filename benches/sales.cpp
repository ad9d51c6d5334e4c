// Approves invoices of five rows in a new company. That includes the check, FIFO cost, ledger transaction, balances,
// account index, open item, stock, stock queue, three statistics and the history.
//
// SQLite stores the same records with the same keys, and reads the customer, items and lots that a program would need.
// It checks and calculates nothing: it gets the invoice and its transaction as Ovrin's rules have made them.
//
//   bench_sales [number of invoices]
#include "app/wiring.h"
#include "exchange/import/import.h"
#include "ledger/books/references.h"
#include "ledger/money/terms.h"
#include "ledger/money/totals.h"
#include "ledger/records/actions.h"
#include "ledger/records/newrows.h"
#include "ledger/records/periods.h"
#include "modules/purchase/purchaseinvoices.h"
#include "registers/CustVc.h"
#include "registers/GoodsInVc.h"
#include "registers/ItemVc.h"
#include "support/bench.h"
#include "support/company.h"
#include "support/sqlite.h"
#include "support/values.h"
#include "values/ItemKind.h"

#include <optional>

namespace {

// Fills a company and an SQLite database with the same customers, items and draft invoices, and
// lets the two approve the invoices in turns. ApproveInTurns times RunActionOnList on a slice of
// the drafts, reads the approved invoices and their transactions back outside the measured time,
// and hands them to Approve, which writes them to SQLite. Ovrin therefore has to go first in each
// turn. ApprovePurchases leaves SQLite out and compares purchase invoices with sales invoices in
// one company.
constexpr int customers = 500, items = 200, lots = 3, rowsOfInvoice = 5;

// Ends the program with status 1 when a step fails, so that no time is printed for work that was
// not done.
void Need(bool right, const char *what) {
  if (right) return;
  std::fprintf(stderr, "bench_sales: %s failed\n", what);
  std::exit(1);
}

// The calls below pass the result as a temporary, which lives until sqlite.run has returned.
template <class T> OwnedHandle Bytes(const Record<T> &record) {
  return OwnedHandle(D4RecordImage(T::number, record.buffer()));
}

// ---- the company ----------------------------------------------------------------------------------------------------

std::string Customer(int number) { return std::to_string(1000 + number % customers); }
// Numbers go round here as in Customer: Item(203) is "A1003". Callers can thus pass any number
// from 0 up and get a code that StoreCustomersAndGoods has stored.
std::string Item(int number) { return "A" + std::to_string(1000 + number % items); }

void StoreCustomersAndGoods(int invoices) {
  for (int number = 0; number < customers; number++) {
    Record<CustVc> customer(CustVc{.Code = Customer(number)});
    Need(InsertRecord(customer) == 0, "a customer");
  }
  for (int number = 0; number < items; number++) {
    Record<ItemVc> item(ItemVc{.Code = Item(number), .ItemType = ItemKind::stocked, .Group = "GOODS"});
    Need(InsertRecord(item) == 0, "an item");
    for (int lot = 0; lot < lots; lot++) {
      auto receipt = NewRecord<GoodsInVc>();
      // Gives every receipt a number of its own without gaps: item 2 with lot 1 gets 1 + 2 * 3 + 1
      // = 8.
      receipt->SerNr = 1 + number * lots + lot, receipt->TransDate = D(2026, 1, 1), receipt->OKFlag = 1;
      GoodsInVc::Row row;
      // The stock grows with the number of invoices. For 10,000 invoices a lot holds 410 pieces
      // and an item 1,230, while the invoices take 15 pieces each, on average 750 of an item. The
      // cost differs by lot, from 40 to 42, so it matters which lot a sale is taken from.
      row.ItemCode = item->Code, row.Qty = 10 + invoices / 25, row.UnitCost = 40 + lot;
      AddRow(*receipt, row);
      Need(InsertRecord(receipt) == 0, "a goods receipt");
    }
  }
}

// Makes a draft invoice. The dates of all drafts are spread over a year.
Record<InvoiceVc> Draft(int number, int all) {
  auto invoice = NewRecord<InvoiceVc>();
  // Draft 5,000 of 10,000 is dated 182 days after 1 January, and the last one 364 days after it,
  // still in 2026. The product is a long long, since 365 * number leaves the range of int at about
  // 5.9 million.
  invoice->InvDate = invoice->TransDate = DateAddDays(D(2026, 1, 1), static_cast<int>(365LL * number / all));
  // 37 and 500 have no common factor, so 500 drafts in a row go to 500 different customers.
  invoice->CustCode = Customer(number * 37);
  invoice->PayDeal = "30";
  ApplyPaymentTerms(*invoice);
  for (int place = 0; place < rowsOfInvoice; place++) {
    InvoiceVc::Row row;
    InitRegisterRow(row, SalesRow::item);
    // Steps of 41 give the five rows five different items. Without number / customers, draft 1000
    // would repeat both the customer and the items of draft 0; with it, the items are two further
    // on.
    row.ArtCode = Item(number * 7 + number / customers + place * 41);
    row.Spec = "An article that is sold by the piece";
    // Quantities run from 1 to 5 within an invoice, and prices from 99.50 to 109.26 between
    // invoices.
    row.Quant = 1 + place, row.Price = m4val(9950 + number % 977) / 100;
    // PriceOf gets the row itself, so the price has to be filled in before this.
    row.Sum = row.Margin = PriceOf(row.Quant, row);
    row.VATCode = place % 2 ? "2" : "1", row.SalesAcc = place % 2 ? "3002" : "3001";
    AddRow(*invoice, row);
  }
  Need(InsertRecord(invoice) == 0, "a draft");
  return invoice;
}

// ---- the same in SQLite ---------------------------------------------------------------------------------------------

constexpr const char *tables = R"(
  CREATE TABLE Customers(Code TEXT PRIMARY KEY, Record BLOB);
  CREATE TABLE Items(Code TEXT PRIMARY KEY, Record BLOB);
  CREATE TABLE Invoices(Nr INTEGER PRIMARY KEY, Day INT, Customer TEXT, Reference TEXT, OrderNr INT, SalesMan TEXT, Record BLOB);
    CREATE INDEX I1 ON Invoices(Day); CREATE INDEX I2 ON Invoices(Day); CREATE INDEX I3 ON Invoices(Customer);
    CREATE INDEX I4 ON Invoices(OrderNr); CREATE INDEX I5 ON Invoices(SalesMan, Day); CREATE INDEX I6 ON Invoices(Reference);
  CREATE TABLE Transactions(Nr INTEGER PRIMARY KEY, Day INT, Record BLOB);
    CREATE INDEX T1 ON Transactions(Day);
  CREATE TABLE AccIndex(Account TEXT, Day INT, Nr INT, PRIMARY KEY(Account, Day, Nr)) WITHOUT ROWID;
  CREATE TABLE Open(Nr INTEGER PRIMARY KEY, Customer TEXT, Due INT, DiscountDay INT, Amount INT);
    CREATE INDEX O1 ON Open(Customer); CREATE INDEX O2 ON Open(Due); CREATE INDEX O3 ON Open(DiscountDay);
  CREATE TABLE History(Nr INT, Customer TEXT, Day INT, Account TEXT);
    CREATE INDEX H1 ON History(Customer, Day, Nr); CREATE INDEX H2 ON History(Nr, Day, Customer);
    CREATE INDEX H3 ON History(Nr, Customer, Day); CREATE INDEX H4 ON History(Customer, Day, Nr);
    CREATE INDEX H5 ON History(Account, Day, Customer); CREATE INDEX H6 ON History(Day, Customer);
  CREATE TABLE Stock(Item TEXT PRIMARY KEY, Quantity INT) WITHOUT ROWID;
  CREATE TABLE Queue(Item TEXT, Incoming INT, Day INT, Nr INT, Quantity INT);
    CREATE INDEX Q1 ON Queue(Item, Day); CREATE INDEX Q2 ON Queue(Item, Incoming, Day);
  CREATE TABLE Months(Kind TEXT, Code TEXT, Code2 TEXT, Month INT, A INT, B INT, PRIMARY KEY(Kind, Code, Code2, Month))
    WITHOUT ROWID;
)";

// Has to run while the invoices are still drafts, because Approve later updates these rows as
// Ovrin has updated its own. One SQLite transaction holds the whole copy.
void CopyCompany(Sqlite &sqlite) {
  sqlite.run("BEGIN");
  for (auto &customer : Walk<CustVc>())
    sqlite.run("INSERT INTO Customers VALUES(?, ?)", customer->Code, Bytes(customer));
  for (auto &item : Walk<ItemVc>()) {
    sqlite.run("INSERT INTO Items VALUES(?, ?)", item->Code, Bytes(item));
    // The stock of 0 and the lots of 100 are not the quantities of the receipts. Approve reads or
    // changes these rows but decides nothing by them, so only their number counts.
    sqlite.run("INSERT INTO Stock VALUES(?, 0)", item->Code);
    for (int lot = 0; lot < lots; lot++) sqlite.run("INSERT INTO Queue VALUES(?, 1, 0, ?, 100)", item->Code, lot);
  }
  for (auto &invoice : Walk<InvoiceVc>())
    sqlite.run("INSERT INTO Invoices VALUES(?, ?, ?, '', -1, '', ?)", invoice->SerNr, invoice->InvDate,
               invoice->CustCode, Bytes(invoice));
  sqlite.run("COMMIT");
}

// An invoice as it is stored after approval, with the ledger transaction that came of it. Approve
// takes the values that it writes from these two.
struct Approved {
  Record<InvoiceVc> invoice;
  Record<TransactionVc> transaction;
};

// Writes one invoice without a BEGIN or COMMIT of its own. The caller decides how many invoices
// share a transaction, and CopyCompany must have stored the draft.
void Approve(Sqlite &sqlite, const Approved &approved) {
  const auto &[invoice, transaction] = approved;
  const std::int32_t number = invoice->SerNr;
  const tLongDate day = invoice->TransDate;
  // The first amount for a kind, its codes and a month inserts a row. A later one meets the
  // primary key and is added instead: 100 and then 20 leave 120 in A.
  const auto addToMonth = [&](std::string_view kind, std::string_view code, std::string_view code2, const m4val &a,
                              const m4val &b) { // adds to a balance or statistic
    sqlite.run(
        "INSERT INTO Months VALUES(?, ?, ?, ?, ?, ?) ON CONFLICT DO UPDATE SET A = A + excluded.A, B = B + excluded.B",
        kind, code, code2, MonthIndex(day), a, b);
  };
  // This is the only SELECT here whose result is checked: without the draft, the UPDATE at the end
  // would change no row.
  Need(sqlite.run("SELECT Record FROM Invoices WHERE Nr = ?", number) == 1, "SQLite's draft");
  sqlite.run("SELECT Record FROM Customers WHERE Code = ?", invoice->CustCode);
  for (const InvoiceVc::Row &row : invoice.rows()) {
    sqlite.run("SELECT Record FROM Items WHERE Code = ?", row.ArtCode);
    sqlite.run("SELECT Quantity FROM Queue WHERE Item = ? AND Incoming = 1 ORDER BY Day DESC", row.ArtCode);
    sqlite.run("UPDATE Stock SET Quantity = Quantity - ? WHERE Item = ?", row.Quant, row.ArtCode);
    sqlite.run("INSERT INTO Queue VALUES(?, 0, ?, ?, ?)", row.ArtCode, day, number, row.Quant);
    addToMonth("item", row.ArtCode, "", row.Quant, row.Sum);
    addToMonth("bought", invoice->CustCode, row.ArtCode, row.Quant, row.Sum);
  }
  sqlite.run("INSERT INTO Transactions VALUES(?, ?, ?)", number, day, Bytes(transaction));
  for (const TransactionVc::Row &row : transaction.rows()) {
    // Several rows of a transaction can have the same account, and so the same key. The index
    // needs that key once, so a repeated one is ignored.
    sqlite.run("INSERT OR IGNORE INTO AccIndex VALUES(?, ?, ?)", row.Account, day, number);
    addToMonth("account", row.Account, "", row.Debit, row.Credit);
    // A row with a VAT code counts twice: in the account's total, where Code2 is empty, and under
    // the code itself.
    if (!row.VATCode.empty()) addToMonth("account", row.Account, row.VATCode, row.Debit, row.Credit);
  }
  // Four values fill five columns: ?3, the payment date, serves as both Due and DiscountDay.
  sqlite.run("INSERT INTO Open VALUES(?1, ?2, ?3, ?3, ?4)", number, invoice->CustCode, invoice->PayDate,
             invoice->Total);
  sqlite.run("INSERT INTO History VALUES(?, ?, ?, ?)", number, invoice->CustCode, day, invoice->ARAcc);
  addToMonth("customer", invoice->CustCode, "", invoice->NetSum, invoice->Total);
  // The reference was empty in the draft, so this also moves the invoice's entry in index I6.
  sqlite.run("UPDATE Invoices SET Reference = ?, Record = ? WHERE Nr = ?", invoice->RefStr, Bytes(invoice), number);
}

// ---- comparing both -------------------------------------------------------------------------------------------------

// Approves `turn` invoices at a time: in one hold (committed together), or each in a hold of its own.
void ApproveInTurns(const char *name, int count, int turn, bool inOneHold) {
  Company company;
  JoinTables();
  ImportTextFile(SourceFile("company/DEFAULT.TXT"));
  std::vector<Recid> drafts;
  {
    // The hold ends with this block. The set-up is thus committed before CopyCompany reads it, and
    // the turns below do not run inside its hold.
    const DbUpdate together;
    StoreCustomersAndGoods(count);
    for (int number = 0; number < count; number++) drafts.push_back(Draft(number, count).id);
  }
  Sqlite sqlite(company.screen.folder / "theirs.db", tables);
  CopyCompany(sqlite);

  double ours = 0, theirs = 0;
  for (int first = 0; first < count; first += turn) {
    // The last slice can be shorter: 600 drafts in turns of 250 give 250, 250 and 100.
    const auto ids = std::span(drafts).subspan(first, std::min(turn, count - first));
    ours += Seconds([&] {
      // The hold is opened and closed within the timed function, so its commit is part of the
      // time.
      std::optional<DbUpdate> together;
      if (inOneHold) together.emplace();
      RunActionOnList(RecordActions::approveInvoice, InvoiceVc::number, ids);
    });

    std::vector<Approved> all(ids.size());
    for (std::size_t i = 0; auto &[invoice, transaction] : all) {
      // The draft's id still leads to the invoice, which is read again because the approval has
      // changed the stored record.
      ReadRecordById(InvoiceVc::number, ids[i++], invoice.buffer());
      transaction = Find<TransactionVc>(SourceType::invoice, invoice->SerNr);
      // An invoice without a transaction was not approved, and the two times would then stand for
      // different work.
      Need(bool(transaction), "an approval");
    }
    theirs += Seconds([&] {
      for (const Approved &approved : all) {
        // In one hold, BEGIN comes before the first invoice of the slice and COMMIT after the
        // last, which are told by their addresses. Otherwise each invoice gets its own pair.
        if (!inOneHold || &approved == &all.front()) sqlite.run("BEGIN");
        Approve(sqlite, approved);
        if (!inOneHold || &approved == &all.back()) sqlite.run("COMMIT");
      }
    });
  }
  PrintComparison(name, ours / count, theirs / count);
}

// ---- purchase invoices, which must not take longer than sales invoices ----------------------------------------------

Recid PurchaseDraft(int number, int all) {
  auto invoice = NewRecord<PurchInvVc>();
  // The supplier has the code of a customer. ApprovePurchases must have stored it, because the
  // result of Find is used without a check.
  TakeSupplier(*invoice, *Find<SupplierVc>(Customer(number * 37)));
  invoice->InvDate = invoice->TransDate = DateAddDays(D(2026, 1, 1), static_cast<int>(365LL * number / all));
  for (int place = 0; place < rowsOfInvoice; place++) {
    const m4val sum = m4val(9950 + number % 977 + place) / 100;
    AddRow(*invoice, {.RowKind = PurchaseRow::cost,
                      .Account = place % 2 ? "5831" : "5410",
                      .Sum = sum,
                      .VATCode = place % 2 ? "2" : "1"});
    invoice->InvTotal += sum;
  }
  // The VAT is worked out once all rows are in. Until here InvTotal holds the net sums, 497.60 for
  // draft 0 with its rows from 99.50 to 99.54, and the next line adds the VAT to it.
  RecalcPurchaseInvoiceVat(*invoice);
  invoice->InvTotal += invoice->CalcVATVal;
  ApplyPurchaseInvoiceTerms(*invoice);
  Need(InsertRecord(invoice) == 0, "a purchase invoice");
  return invoice.id;
}

// Both kinds of invoice lie in one company, with the same number of rows and the same spread of
// dates. The sales invoices are approved first, so the purchase invoices meet a ledger that
// already holds those transactions.
void ApprovePurchases(int count) {
  Company company;
  JoinTables();
  ImportTextFile(SourceFile("company/DEFAULT.TXT"));
  std::vector<Recid> sales, purchases;
  {
    const DbUpdate together;
    StoreCustomersAndGoods(count);
    for (int number = 0; number < customers; number++) {
      Record<SupplierVc> supplier(SupplierVc{.Code = Customer(number), .PayTerm = "30"});
      Need(InsertRecord(supplier) == 0, "a supplier");
    }
    for (int number = 0; number < count; number++) {
      sales.push_back(Draft(number, count).id);
      purchases.push_back(PurchaseDraft(number, count));
    }
  }
  const auto approve = [&](int action, Register number, const std::vector<Recid> &ids) {
    const int before = CountRecords(TransactionVc::number);
    const double seconds = Seconds([&] { RunActionOnList(action, number, ids); });
    // Each invoice has to add exactly one transaction. Both counts are taken outside the measured
    // time.
    Need(CountRecords(TransactionVc::number) == before + count, "an approval");
    return seconds / count;
  };
  const double ofSales = approve(RecordActions::approveInvoice, InvoiceVc::number, sales);
  PrintComparison("purchase invoices approved, against sales invoices",
                  approve(RecordActions::approvePurchaseInvoice, PurchInvVc::number, purchases), ofSales);
}

} // namespace

int main(int argc, char **argv) {
  // The last argument, 0, keeps a TMPDIR that is already set.
  setenv("TMPDIR", "/var/tmp", 0); // the database is on a disk, not in memory
  const int count = argc > 1 ? std::atoi(argv[1]) : 10'000;
  // Ovrin and SQLite take turns after 250 invoices, so that a busy disk slows down both.
  ApproveInTurns("invoices of five rows approved, one commit each", count, 250, false);
  // The turn is as long as the list, so Ovrin approves everything in one hold, and then SQLite
  // does in one transaction.
  ApproveInTurns("invoices of five rows approved, in one hold", count, count, true);
  ApprovePurchases(count);
}
