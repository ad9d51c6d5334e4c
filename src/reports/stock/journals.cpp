// Report 53 lists goods receipts, report 96 lists stock movements.
#include "ledger/money/rowsums.h"
#include "registers/ItemVc.h"
#include "registers/StockMovVc.h"
#include "reports/links.h"
#include "reports/stock/door.h"
#include "reports/table.h"
#include "reports/walks.h"
#include "texts/GoodsReceipts.h"
#include "texts/ItemReports.h"
#include "texts/ReportWords.h"
#include "texts/StockList.h"
#include "texts/StockMovements.h"

namespace words = texts::ItemReports;

namespace {

// Prints two journals of stock documents: goods receipts, either one line each or with their rows
// and sums, and stock movements with their rows. ForGoodsReceipts applies the user's selection for
// both layouts of the receipts. Where rows are shown, several tables with different columns write
// to the same report in turns, one for the heads of the documents and one for their rows. RateOf
// fills the column for the exchange rate in both journals and leaves it empty if the document has
// no currency.
std::string RateOf(std::string_view currency, const m4val &rate) {
  return currency.empty() ? "" : std::string(currency) + " " + FieldValue(rate, ftDec4).shown().str();
}

// Walks the receipts by date and passes on those that meet all conditions: purchase order,
// supplier and approval.
void ForGoodsReceipts(const RcVc &spec, const std::function<void(const GoodsInVc &)> &take) {
  const std::string_view supplier = spec.SelText2, purchaseOrders = spec.SelRange2;
  ForDocuments(spec, GoodsInVc::By::TransDate, [&](Record<GoodsInVc> &receipt) {
    // A receipt without a purchase order has -1 here. It is left out as soon as a range of orders
    // is selected, and the test for -1 comes first so that the range is never asked about it.
    const bool isOfOrder = purchaseOrders.empty() || (receipt->PONr != -1 && IsInRange(receipt->PONr, purchaseOrders));
    if (isOfOrder && IsAsked(receipt->VECode, supplier) && IsApprovalAsked(receipt->OKFlag, spec)) take(*receipt);
  });
}

// In the rows, prices and costs are for one unit, and prices are in the currency of the goods receipt. The line with
// the sums is for all units, in home currency.
void PrintReceiptsInDetail(Report &report, const RcVc &spec) {
  using namespace texts::GoodsReceipts;
  Table heads(report, {col::Text(No, 0), col::Text(Date, 40), col::Text(Supplier, 95), col::Name(Name, 140, 265),
                       col::Name(Text, 270, 355), col::Text(0, 360), col::Figure(PurchaseOrder, 480)});
  Table rows(report,
             {col::Text(words::Item, 15), col::Figure(texts::StockList::Quantity, 110, ftDec3), col::Name(0, 115, 195),
              col::Text(SerialNo, 200), col::Figure(Price, 295, ftDec5), col::Figure(Extra, 338, ftDec3),
              col::Figure(AddOn2, 381), col::Figure(AddOn1, 424), col::Figure(UnitCost, 480, ftDec5)});
  // Has no headings of its own, so its columns must end at the same positions as those of `rows`:
  // 110, 295, 338, 381, 424 and 480. If a column moves in one table, it must move in the other.
  // The columns are sums so that the last line of the report can add up all receipts.
  Table sums(report, {col::Text(0, 15), col::Sum(0, 110, ftDec3), col::Sum(0, 295), col::Sum(0, 338), col::Sum(0, 381),
                      col::Sum(0, 424), col::Sum(0, 480)});
  heads.headings(false);
  rows.headings();
  ForGoodsReceipts(spec, [&](const GoodsInVc &receipt) {
    report.keepTogether(7);
    heads.line({{receipt.SerNr, LinkOf(receipt)},
                receipt.TransDate,
                {receipt.VECode, links::supplier},
                receipt.VEName,
                receipt.Comment,
                RateOf(receipt.CurncyCode, receipt.ExchRate),
                receipt.PONr});
    report.goesOn(std::to_string(receipt.SerNr) + "  " + receipt.VEName.str());
    // Starts at zero for each receipt.
    m4val prices;
    for (const GoodsInVc::Row &row : RowsOf(receipt)) {
      report.keepTogether(2 + Table::roomForLine); // room for this row and the sums, in case it is the last row
      rows.line({{row.ItemCode, links::item},
                 row.Qty,
                 row.Spec,
                 row.SerialNr,
                 row.Price,
                 row.ExtraAmount,
                 row.AddOn2,
                 row.AddOn1,
                 row.UnitCost});
      // The row shows the price of one unit, while the sum needs all units: 10 pieces at a net
      // price of 4.50 add 45.
      prices += row.Qty * NetPriceOf(receipt, row);
    }
    report.rule(240, 480);
    // Only the prices are added up here; the other figures are stored in the receipt. The cells
    // are matched by position: ExtraCost1 stands under ExtraAmount, ExtraCost2 under AddOn2 and
    // ExtraCost3 under AddOn1.
    sums.line({{}, receipt.TotQty, prices, receipt.ExtraCost1, receipt.ExtraCost2, receipt.ExtraCost3, receipt.Total});
    report.endsHere();
    report.line(10);
  });
  // The totals of all receipts, from the sum lines above.
  sums.total();
}

} // namespace

void GoodsReceiptJournal(const RcVc &spec) {
  using namespace texts::GoodsReceipts;
  Report report(Title);
  // Layout 1 shows the rows. Any other layout prints one line for each receipt and adds up their
  // totals.
  if (spec.RepVariant == 1) return PrintReceiptsInDetail(report, spec);
  Table table(report, {col::Text(No, 0), col::Text(Date, 50), col::Name(Supplier, 115, 270), col::Name(Text, 275, 410),
                       col::Sum(texts::ReportWords::Total, 480)});
  table.headings();
  ForGoodsReceipts(spec, [&](const GoodsInVc &receipt) {
    table.line({{receipt.SerNr, LinkOf(receipt)}, receipt.TransDate, receipt.VEName, receipt.Comment, receipt.Total});
  });
  table.total();
}

void StockMovementJournal(const RcVc &spec) {
  using namespace texts::StockMovements;
  Report report(Title);
  Table heads(report, {col::Text(No, 0), col::Text(Date, 40), col::Text(FromLocation, 100), col::Text(ToLocation, 170),
                       col::Name(Text, 235, 360), col::Text(Reference, 365), col::Figure(Rate, 480)});
  // None of the columns in the two tables is a sum, so this journal ends without a total.
  Table rows(report, {col::Text(Item, 15), col::Figure(Quantity, 124, ftDec3), col::Name(Name, 130, 255),
                      col::Text(texts::StockList::SerialNo, 260), col::Figure(UnitCost, 375, ftDec5),
                      col::Figure(AddOn, 420), col::Figure(texts::StockList::Price, 480, ftDec23)});
  heads.headings(false);
  rows.headings();
  // Here SelText1 is a range of document numbers, not of items as in most reports on items. It is
  // the only selection, so the period has no effect.
  for (auto &movement : Walk<StockMovVc>().within(ParseIntRange(spec.SelText1)).breakable()) {
    report.keepTogether(3);
    heads.line({{movement->SerNr, LinkOf(movement)},
                movement->TransDate,
                movement->FrLocation,
                movement->ToLocation,
                movement->Comment,
                movement->Sign,
                RateOf(movement->CurncyCode, movement->ExchRate)});
    // The unit cost is the new cost of the row, or the old one if the new cost is zero. The price
    // comes from the item as it is now, not from the movement.
    for (const StockMovVc::Row &row : movement.rows())
      rows.line({{row.ItemCode, links::item},
                 row.Qty,
                 row.Spec,
                 row.SerialNr,
                 row.NewCost.isZero() ? row.OldCost : row.NewCost,
                 row.AddOn,
                 Find<ItemVc>(row.ItemCode)->Price});
    report.rule();
  }
}
