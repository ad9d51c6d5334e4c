// What the company buys, and what it pays for it.
#include "demo.h"
#include "ledger/books/references.h"
#include "ledger/money/amounts.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
#include "ledger/records/newrecords.h"
#include "registers/GoodsInVc.h"
#include "registers/POVc.h"
#include "registers/PurchInvVc.h"
#include "registers/SuppPayVc.h"

#include <map>

static std::map<tLongDate, std::vector<SuppPayVc::Row>> paymentsToSuppliers;

void TakePurchaseInvoice(const Supplier &supplier, const tLongDate &day, const SumsByVatCode &sums, const char *text) {
  Record<PurchInvVc> invoice;
  invoice->SerNr = Number<PurchInvVc>();
  invoice->InvDate = invoice->RegDate = invoice->TransDate = day;
  invoice->InvoiceNr = std::to_string(Roll(10000, 99999));
  invoice->VECode = supplier.code;
  invoice->VEName = In(supplier.name);
  invoice->PayTerm = supplier.terms;
  invoice->DueDate = DateAddDays(day, std::atoi(supplier.terms));
  invoice->InvType = 1;
  invoice->OKFlag = 1;
  invoice->Attest = "DEMO";
  invoice->CredInv = -1;
  invoice->VATKind = static_cast<std::int16_t>(supplier.vatKind);
  invoice->VATCode = supplier.vatKind ? "R" : "1";
  m4val net, tax;
  for (const auto &[code, sum] : sums) {
    net += sum;
    tax += M4ValRound(CalcVatAmount(code, sum, false), 2);
  }
  invoice->CalcVATVal = tax;
  invoice->InvTotal = invoice->RestVal = supplier.vatKind ? net : net + tax;
  invoice->DiscSum = invoice->VATVal = invoice->ExchRate = m4val::blank();
  PurchInvVc::Row row;
  InitRegisterRow(row, 1);
  row.Account = supplier.costAccount;
  row.Comment = text;
  for (const auto &[code, sum] : sums) {
    row.Sum = sum;
    row.VATCode = code;
    AddRow(*invoice, row);
  }
  StoreRecord(invoice);
  PostDocument(SourceType::purchaseInvoice, invoice->SerNr, day, invoice->VEName,
               {{"2440", -invoice->InvTotal},
                {supplier.costAccount, net},
                {supplier.vatKind ? "2645" : "2641", tax},
                {"2614", supplier.vatKind ? -tax : 0},
                {"4515", supplier.vatKind ? net : 0}, // the VAT return asks for it
                {"4598", supplier.vatKind ? -net : 0}});
  const tLongDate due = Workday(invoice->DueDate);
  if (due > today) return;
  SuppPayVc::Row payment;
  InitRegisterRow(payment, 1);
  payment.InvSerNr = invoice->SerNr;
  payment.VECode = supplier.code;
  payment.Comment = invoice->VEName;
  payment.BankAccount = supplier.account;
  payment.Sum = invoice->InvTotal;
  paymentsToSuppliers[due].push_back(payment);
}

// What the shops will ask for in the next weeks.
void FillUpStock(const Supplier &supplier, const tLongDate &day) {
  Record<POVc> order;
  Record<GoodsInVc> receipt;
  order->SerNr = Number<POVc>(1001);
  order->TransDate = day;
  const tLongDate arrival = After(day, 5, 9);
  receipt->SerNr = Number<GoodsInVc>();
  receipt->RegDate = receipt->TransDate = arrival;
  receipt->PONr = order->SerNr;
  order->VECode = receipt->VECode = supplier.code;
  order->VEName = receipt->VEName = In(supplier.name);
  order->Addr1 = In(supplier.street);
  order->Addr3 = In(supplier.town);
  order->SalesOrderNr = -1;
  order->PayTerm = supplier.terms;
  order->OKFlag = receipt->OKFlag = 1;
  order->ExchRate = order->AddOnBase = receipt->ExchRate = m4val::blank();
  SumsByVatCode sums;
  for (const Item &item : items) {
    const int missing = 4 * item.perOrder - InStock(item.code);
    if (std::string_view(item.supplier) != supplier.code || missing <= item.perOrder) continue;
    POVc::Row ordered;
    InitRegisterRow(ordered, 1);
    ordered.ItemCode = item.code;
    ordered.Comment = In(item.name);
    ordered.Qty = ordered.StockQty = missing;
    ordered.Price = Money(item.cost);
    ordered.VATCode = supplier.vatKind ? "R" : *item.vat ? item.vat : "1";
    ordered.Sum = ordered.Price * ordered.Qty;
    GoodsInVc::Row received;
    received.PORow = MatRowCount(POVc::number, order.buffer());
    received.ItemCode = item.code;
    received.Spec = In(item.name);
    received.Qty = missing;
    received.Price = received.UnitCost = Money(item.cost);
    AddRow(*order, ordered);
    sums[ordered.VATCode.str()] += ordered.Sum;
    AddRow(*receipt, received);
    InStock(item.code) += missing;
  }
  if (order.rows().empty()) return;
  order->SalesKind = static_cast<std::int16_t>(supplier.vatKind);
  SumTotals(*order);
  Enter(order);
  Enter(receipt);
  TakePurchaseInvoice(supplier, After(arrival, 0, 4), sums, "Goods");
}

void StorePaymentsToSuppliers() {
  for (const auto &[day, rows] : paymentsToSuppliers) {
    Record<SuppPayVc> payment;
    payment->SerNr = Number<SuppPayVc>();
    payment->EntryDate = payment->TransDate = payment->RegDate = day;
    payment->PayMode = "B";
    payment->Comment = "Bankgiro";
    payment->Sign = "DEMO";
    payment->ApprovedFlag = payment->SentFlag = payment->OKFlag = 1;
    payment->ExchRate = payment->BankFee = m4val::blank();
    for (const SuppPayVc::Row &row : rows) {
      AddRow(*payment, row);
      payment->CurPayVal += row.Sum;
    }
    payment->BasePayVal = payment->CurPayVal;
    StoreRecord(payment);
    PostDocument(SourceType::supplierPayment, payment->SerNr, day, payment->Comment,
                 {{"2440", payment->BasePayVal}, {"1930", -payment->BasePayVal}});
  }
}
