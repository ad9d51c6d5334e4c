// Measures a stock of many items, each with several goods receipts: approving movements and issues of five rows,
// valuing the stock, updating cost prices, and printing lists.
//
//   bench_stock [number of items]
#include "app/wiring.h"
#include "exchange/import/import.h"
#include "ledger/stock/goods.h"
#include "ledger/stock/stockvalue.h"
#include "output/runs.h"
#include "registers/LocationVc.h"
#include "support/bench.h"
#include "support/company.h"
#include "support/values.h"
#include "values/ItemKind.h"

namespace {

// Builds a stock with five receipts for each item, and then times movements, issues, valuation,
// cost prices and two reports on it. EnterForAll stores all three kinds of document: it takes the
// items five at a time, and its caller's `fill` adds one row for each. The order of the
// measurements counts, because the movements and issues stay in the company and the later steps
// work on what they have left.
constexpr int lots = 5, rowsOfDocument = 5;

std::string Item(int number) { return "A" + std::to_string(100000 + number); }

// A refused record ends the program, since the times would otherwise cover less work than they
// claim.
template <class T> void Enter(Record<T> record) {
  if (InsertRecord(record) == 0) return;
  std::fprintf(stderr, "bench_stock: a record of register %d was refused\n", T::number);
  std::exit(1);
}

// Stores approved documents of five rows each, so that every item is in one of them.
template <class T, class Fill> void EnterForAll(int items, const tLongDate &day, Fill fill) {
  // The hold ends with the function, so the times of `move` and `issue` include its commit.
  const DbUpdate together;
  for (int first = 0; first < items; first += rowsOfDocument) {
    auto document = NewRecord<T>();
    document->TransDate = day, document->OKFlag = 1;
    // The last document can be shorter: of 12 items, the third one holds only items 10 and 11.
    for (int item = first; item < std::min(first + rowsOfDocument, items); item++) fill(*document, Item(item));
    Enter(document);
  }
}

void Print(const char *name, double seconds) { std::printf("%-52s %14s\n", name, ShownTime(seconds).c_str()); }

} // namespace

int main(int count, char **arguments) {
  const int items = count > 1 ? std::atoi(arguments[1]) : 10000, documents = items / rowsOfDocument;
  Company company;
  JoinTables();
  ImportTextFile(SourceFile("company/DEFAULT.TXT"));
  {
    const DbUpdate together;
    Enter(Record(LocationVc{.Code = "SHOP"}));
    for (int item = 0; item < items; item++) Enter(Record(ItemVc{.Code = Item(item), .ItemType = ItemKind::stocked}));
  }
  for (int lot = 0; lot < lots; lot++)
    EnterForAll<GoodsInVc>(items, D(2026, 1, 1 + lot), [&](GoodsInVc &receipt, std::string_view item) {
      // Each lot is a day later and dearer than the one before, from 40 to 44. It holds 10 pieces,
      // so the 12 that are moved or issued below cannot come from a single lot.
      AddRow(receipt, {.ItemCode = item, .Qty = 10, .PORow = -1, .UnitCost = 40 + lot});
    });

  const auto move = [&] {
    EnterForAll<StockMovVc>(items, D(2026, 2, 1), [](StockMovVc &movement, std::string_view item) {
      movement.FrLocation = "MAIN", movement.ToLocation = "SHOP";
      AddRow(movement, {.ItemCode = item, .Qty = 12});
    });
  };
  const auto issue = [&] {
    EnterForAll<StockOutVc>(items, D(2026, 2, 2), [](StockOutVc &issue, std::string_view item) {
      issue.Account = "4990";
      AddRow(issue, {.ItemCode = item, .Qty = 12});
    });
  };
  const auto value = [&] {
    // This day is that of the movements and one before the issues, which are already stored when
    // the value is asked for.
    for (int item = 0; item < items; item++) Keep(ValueOfStock(Item(item), {.day = D(2026, 2, 1)}));
  };
  Print("approving a stock movement", Seconds(move) / documents);
  Print("approving a stock issue", Seconds(issue) / documents);
  Print("the value of all items on a day", Seconds(value));
  // `currentRun` is replaced as a whole before each of the three runs, so no option of one reaches
  // the next.
  currentRun = {.rn = 11};
  Print("the cost prices of all items", Seconds(RunMaintenance));
  currentRun = {.Media = textInMemory, .rn = 8};
  Print("the stock list", Seconds(RunReportWithOutput));
  currentRun = {.Media = textInMemory, .rn = 73, .RepVariant = 1, .Opt4 = 1, .Opt5 = 1, .Opt7 = 1};
  Print("the values of all item transactions", Seconds(RunReportWithOutput));
}
