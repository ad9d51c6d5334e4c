/*
 * Fills the demo company with a year of linked documents, computed from running numbers and
 * without random choices. Customers, suppliers and items come first, then side documents and the
 * opening purchases; after that, one pass over the sales makes an order, a shipment, an invoice
 * and, for most, a row of a receipt. Codes derive from a number and the count of records, so a
 * document can name its customer or item without keeping a list. The current day is shared state:
 * a trade sets it, and the documents made afterwards take their dates from it.
 */
#include "business.h"

#include "ledger/money/rowsums.h"
#include "ledger/money/terms.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
#include "ledger/records/newrows.h"
#include "modules/purchase/purchaseinvoices.h"
#include "modules/purchase/supplierpayments.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/receipts.h"
#include "registers/ActivityVc.h"
#include "registers/AssetVc.h"
#include "registers/ContractVc.h"
#include "registers/CustVc.h"
#include "registers/GoodsInVc.h"
#include "registers/ItemSupplierVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/ProjectVc.h"
#include "registers/QTVc.h"
#include "registers/RecipeVc.h"
#include "registers/ShipVc.h"
#include "registers/TimeSheetVc.h"
#include "support/messages.h"
#include "support/values.h"
#include "values/ItemKind.h"

#include <cstdio>
#include <cstdlib>
#include <map>

namespace {

constexpr int rowsOfSale = 3, rowsOfPurchase = 10, rowsOfPayment = 10;
// With 1000 invoices there are 100 items, so an item is bought again after 100 trades. Their
// invoiced sales take it once in each of the three rows: 1 + 2 + 3 = 6 pieces.
constexpr int piecesBought = 30; // enough for all sales until the next purchase, even if one goods receipt is missing
const tLongDate firstDay = D(2026, 1, 1), lastDay = D(2026, 12, 31);

// Ends the whole program when InsertRecord returns anything but 0, so callers can rely on the
// record being entered. The number of the last shown message goes to stderr, or 0 if there was
// none.
template <class T> void Enter(Record<T> &record) {
  if (InsertRecord(record) == 0) return;
  std::fprintf(stderr, "bench_growth: a record of register %d was refused, message %d\n", T::number,
               shownMessages.empty() ? 0 : shownMessages.back().number);
  std::exit(1);
}

class Business {
public:
  // 1000 invoices give 100 items, 50 customers and 6 suppliers. At least 100 invoices are needed:
  // below 10 items, items_ / rowsOfPurchase is zero, and buy takes a remainder by it.
  explicit Business(int invoices)
      : invoices_(invoices), items_(invoices / 10), customers_(invoices / 20), suppliers_(invoices / 200 + 1) {}

  // The order matters: items name suppliers, side documents need customers and items, and
  // purchases and trades look up records that must already exist.
  void run() {
    inHolds(customers_, &Business::addCustomer);
    inHolds(suppliers_, &Business::addSupplier);
    inHolds(items_, &Business::addItem);
    inHolds(invoices_ / 100, &Business::addSideLines);
    inHolds(items_ / rowsOfPurchase, &Business::buy); // buys every item once before the first sale
    inHolds(invoices_, &Business::trade);
  }

private:
  // Runs step for 0 to count - 1 with one DbUpdate for up to 200 calls: 450 calls become groups of
  // 200, 200 and 50. The inner loop advances done, so the outer loop has no step of its own.
  void inHolds(int count, void (Business::*step)(int)) {
    for (int done = 0; done < count;) {
      const DbUpdate together;
      for (const int end = std::min(done + 200, count); done < end; done++) (this->*step)(done);
    }
  }

  // Number 7 of kind 'C' becomes "C100007". The added 100000 keeps codes equally long, so they
  // sort by number.
  static std::string code(char kind, int number) { return kind + std::to_string(100000 + number); }
  // The remainder makes every number usable: with 50 customers, 53 gives C100003.
  std::string customer(int number) const { return code('C', number % customers_); }
  std::string supplier(int number) const { return code('S', number % suppliers_); }
  std::string item(int number) const { return code('I', number % items_); }

  // ---- registers ----

  void addCustomer(int number) {
    auto record = NewRecord<CustVc>();
    // The factor scatters the names, so that their order differs from that of the codes: customer
    // 13 is named 102947 % 100003 = 2944.
    record->Code = customer(number), record->Name = "Customer " + std::to_string(number * 7919 % 100003);
    record->CustCat = number % 3 ? "TRADE" : "PRIV", record->PayDeal = "30", record->SalesMan = "SALES";
    record->Objects = number % 2 ? "SHOP" : "WHOLE";
    record->InterestFlag = record->RemindFlag = 1;
    Enter(record);
  }

  void addSupplier(int number) {
    auto record = NewRecord<SupplierVc>();
    record->Code = supplier(number), record->Name = "Supplier " + std::to_string(number);
    record->PayTerm = "30", record->BankAccount = "555-1001";
    Enter(record);
  }

  // Every fiftieth item has a recipe: it is made of the two items before it.
  void addItem(int number) {
    auto record = NewRecord<ItemVc>();
    record->Code = item(number), record->Name = "Item " + std::to_string(number * 7919 % 100003);
    record->ItemType = ItemKind::stocked, record->Group = "GOODS";
    // Every twentieth item gets a minimum of 1000. With 1000 invoices, an item is ordered eleven
    // times in the year, at most 330 pieces.
    record->Price = 100, record->CostPrice = 40, record->MinLevel = number % 20 ? 10 : 1000;
    if (number % 50 == 49) {
      // The recipe is stored before the item, so the item's Recipe field names one that exists.
      Record<RecipeVc> recipe(RecipeVc{.Code = record->Code});
      // The part is both the distance back and the quantity: item 49 takes one of item 48 and two
      // of item 47.
      for (const int part : {1, 2}) AddRow(*recipe, {.ItemCode = item(number - part), .UseQty = part});
      AddRow(*recipe, {.ItemCode = record->Code, .MakeQty = 1});
      StoreRecord(recipe);
      record->Recipe = record->Code;
    }
    Enter(record);
    Record<ItemSupplierVc> source;
    // Matches the choice in buy: with 100 items, items 50 to 59 belong to supplier(5), and buy(5)
    // and buy(15) order just these from it.
    source->ItemCode = record->Code, source->VECode = supplier(number / rowsOfPurchase);
    source->PurchPrice = 40, source->DefaultFlag = 1;
    StoreRecord(source);
  }

  // Adds a quotation, a contract, an asset, a call, and a project with a time sheet.
  void addSideLines(int number) {
    // At most 299 days after the first, so even the last row of the time sheet, 19 days later,
    // falls within the year.
    const tLongDate day = DateAddDays(firstDay, number % 300);
    auto quotation = saleOf<QTVc>(number);
    quotation->TransDate = day;
    Enter(quotation);

    auto contract = saleOf<ContractVc>(number);
    contract->TransDate = contract->StartDate = D(2026, 11, 1);
    contract->PerLength = contract->Active = 1;
    Enter(contract);

    Record<AssetVc> asset(AssetVc{.Code = code('A', number), .ATClass = "EQUIP", .AcqDate = day, .AcqVal = 9000});
    AddRow(*asset, {.TransDate = day, .Model1 = "5Y", .NewVal = Blank});
    StoreRecord(asset);

    Record<ActivityVc> call(ActivityVc{.CustCode = customer(number), .TransDate = day, .EMCode = "SALES"});
    StoreRecord(call);

    auto project = NewRecord<ProjectVc>();
    project->Code = code('P', number), project->CustCode = customer(number), project->PRLeader = "DEMO";
    // Entered before the time sheet, whose rows name this project.
    Enter(project);
    auto sheet = NewRecord<TimeSheetVc>();
    sheet->TransDate = day, sheet->OKFlag = 1;
    for (int row = 0; row < 20; row++)
      AddRow(*sheet, {.RowDate = DateAddDays(day, row),
                      .EMCode = "DEMO",
                      .PRCode = project->Code,
                      .ArtCode = "WORK",
                      .Qty = 4,
                      .RowKind = 1,
                      .PriceKind = ItemKind::time});
    Enter(sheet);
  }

  // ---- from order to money ----

  template <class T> Record<T> saleOf(int number) {
    // The result depends only on the number, apart from what NewRecord and the customer supply.
    // Two calls with the same number therefore give the same customer and rows, which bill relies
    // on.
    auto document = NewRecord<T>();
    // The factor spreads neighbouring sales over the customers: with 50 of them, sales 0, 1 and 2
    // go to customers 0, 37 and 24.
    TakeCustomer(*Find<CustVc>(customer(number * 37)), *document);
    for (int place = 0; place < rowsOfSale; place++) {
      typename T::Row row;
      row.RowKind = SalesRow::item, row.vRebate = row.PriceUnit = Blank;
      row.ArtCode = item(number * rowsOfSale + place), row.Spec = "An article that is sold by the piece";
      row.Quant = 1 + place, row.Price = 100, row.RowCost = 40;
      // The 60 is price less cost, 100 - 40, and must change with them. The three rows give sums
      // of 100, 200 and 300 and margins of 60, 120 and 180.
      row.Sum = row.Quant * row.Price, row.Margin = row.Quant * 60;
      row.VATCode = "1", row.SalesAcc = "3001";
      AddRow(*document, row);
    }
    SumTotals(*document);
    return document;
  }

  void trade(int number) {
    // As number is below invoices_, the offset is 0 to 364 and the day never goes back. Of 1000
    // invoices, number 500 gets offset 182, which is 2 July. The long long keeps the product from
    // overflowing.
    today_ = DateAddDays(firstDay, static_cast<int>(365LL * number / invoices_));
    if (number % 10 == 0) buy(number / 10);
    if (number % 30 == 0) order(number + 1); // an order that is never delivered
    const auto ordered = order(number);
    deliver(*ordered);
    const auto invoice = bill(*ordered, number);
    // Invoice 40 stays unpaid, 21 is paid after 45 days and 22 after 25.
    if (number % 20) receive(*invoice, number % 7 ? 25 : 45);
    if (number % 50 == 0) deliver(*order(number + 2)); // a delivery that is never invoiced
  }

  Record<OrderVc> order(int number) {
    auto order = saleOf<OrderVc>(number);
    order->OrdDate = today_;
    Enter(order);
    return order;
  }

  void deliver(const OrderVc &order) {
    auto shipment = NewRecord<ShipVc>();
    shipment->OrderNr = order.SerNr, shipment->ShipDate = today_, shipment->OKFlag = 1;
    shipment->CustCode = order.CustCode, shipment->Addr0 = order.Addr0;
    // OrdRow is the position of the order row, counted from 0; the shipment takes each row in
    // full.
    for (std::int32_t place = 0; const OrderVc::Row &from : RowsOf(order)) {
      ShipVc::Row row;
      InitRegisterRow(row);
      row.OrdRow = place++, row.ItemCode = from.ArtCode, row.Spec = from.Spec;
      row.ToShipQty = row.Qty = from.Quant, row.UnitCost = from.RowCost;
      AddRow(*shipment, row);
    }
    Enter(shipment);
  }

  // The number must be the one the order was made with. Only then do the rows made anew by saleOf
  // agree with those of the order, and OrdRow points to the right ones.
  Record<InvoiceVc> bill(const OrderVc &order, int number) {
    auto invoice = saleOf<InvoiceVc>(number);
    invoice->InvDate = invoice->TransDate = today_;
    invoice->OrderNr = order.SerNr, invoice->UpdStock = 0, invoice->OKFlag = 1;
    ApplyPaymentTerms(*invoice);
    for (std::int32_t place = 0; InvoiceVc::Row & row : invoice.rows()) row.OrdRow = place++;
    Enter(invoice);
    return invoice;
  }

  // Collects payments with the same delay until a receipt has ten rows, and enters it then. Fewer
  // than ten left at the end are not entered, so their invoices stay open.
  void receive(const InvoiceVc &invoice, int daysLater) {
    // An invoice of 20 December that is paid 25 days later gets 31 December.
    const tLongDate day = std::min(DateAddDays(today_, daysLater), lastDay);
    Record<ReceiptVc> &receipt = receipts_.try_emplace(daysLater, NewRecord<ReceiptVc>()).first->second;
    AddRow(*receipt, {.RowKind = ReceiptRow::payment, .InvNr = invoice.SerNr});
    ReceiptVc::Row &row = receipt.rows().back();
    row.CustCode = invoice.CustCode, row.RecVal = invoice.Total, row.PaidDate = day, row.DaysLate = -1;
    if (receipt.rows().size() < rowsOfPayment) return;
    // The receipt takes the day of its tenth payment, which is the latest, as days never go back.
    // Each row keeps its own PaidDate.
    receipt->TransDate = receipt->RecDate = day, receipt->PayMode = "B", receipt->OKFlag = 1;
    SumRows(*receipt);
    Enter(receipt);
    // Ends the life of the record that receipt refers to; the next payment with this delay starts
    // a new one.
    receipts_.erase(daysLater);
  }

  // ---- from purchase order to payment ----

  void buy(int number) {
    const auto from = Find<SupplierVc>(supplier(number % (items_ / rowsOfPurchase)));
    auto order = NewRecord<POVc>();
    auto receipt = NewRecord<GoodsInVc>();
    order->TransDate = receipt->TransDate = today_;
    order->VECode = receipt->VECode = from->Code;
    order->PayTerm = "30", order->OKFlag = receipt->OKFlag = 1;
    for (std::int32_t place = 0; place < rowsOfPurchase; place++) {
      POVc::Row ordered;
      InitRegisterRow(ordered, 1);
      GoodsInVc::Row received;
      received.PORow = place;
      ordered.ItemCode = received.ItemCode = item(number * rowsOfPurchase + place);
      ordered.Qty = ordered.StockQty = received.Qty = piecesBought;
      ordered.Price = received.Price = received.UnitCost = 40;
      ordered.Sum = 40 * piecesBought, ordered.VATCode = "1";
      AddRow(*order, ordered);
      AddRow(*receipt, received);
    }
    SumTotals(*order);
    Enter(order);
    // Purchases 30, 61 and 92 stop here, without goods, invoice or payment. The check of the day
    // lets all opening purchases arrive.
    if (number % 31 == 30 && today_ > firstDay) return; // some purchase orders never arrive
    receipt->PONr = order->SerNr;
    Enter(receipt);

    auto invoice = NewRecord<PurchInvVc>();
    TakeSupplier(*invoice, *from);
    invoice->InvDate = invoice->TransDate = today_;
    invoice->InvoiceNr = std::to_string(order->SerNr), invoice->Attest = "DEMO", invoice->OKFlag = 1;
    AddRow(*invoice, {.RowKind = PurchaseRow::cost,
                      .Account = "2445",
                      .Sum = 40 * piecesBought * rowsOfPurchase,
                      .Qty = Blank,
                      .VATCode = "1"});
    RecalcPurchaseInvoiceVat(*invoice);
    // 50 is the price of 40 with 25% VAT: 15000 in all, of which 12000 is the cost row above. It
    // must change with the price and the rate.
    invoice->InvTotal = 50 * piecesBought * rowsOfPurchase; // with VAT
    ApplyPurchaseInvoiceTerms(*invoice);
    Enter(invoice);
    if (number % 20) pay(*invoice);
  }

  void pay(const PurchInvVc &invoice) {
    auto payment = NewRecord<SuppPayVc>();
    // Needs the DueDate that the invoice has after ApplyPurchaseInvoiceTerms.
    payment->EntryDate = payment->TransDate = std::min(invoice.DueDate, lastDay);
    payment->PayMode = "B";
    // PayMode must be set before this call, and AccountToPay below gets the payment after it.
    ApplyPaymentMode(*payment);
    payment->ApprovedFlag = payment->OKFlag = 1;
    AddRow(*payment, {.RowKind = PaymentRow::payment,
                      .InvSerNr = invoice.SerNr,
                      .BankAccount = AccountToPay(*payment, invoice),
                      .Sum = invoice.InvTotal});
    Enter(payment);
  }

  const int invoices_, items_, customers_, suppliers_;
  // Stays at the first day during the opening purchases, until trade moves it.
  tLongDate today_ = firstDay;
  // The receipts that are not full yet. The key is the number of days after which their customers pay.
  std::map<int, Record<ReceiptVc>> receipts_;
};

} // namespace

void DoBusiness(int invoices) { Business(invoices).run(); }
