// Purchase orders, goods receipts, purchase invoices, expenses, and the payments for them.
#include "demo.h"
#include "ledger/money/amounts.h"
#include "ledger/money/terms.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
#include "ledger/records/newrows.h"
#include "modules/purchase/expenses.h"
#include "modules/purchase/purchaseinvoices.h"
#include "modules/purchase/supplierpayments.h"
#include "registers/GoodsInVc.h"
#include "registers/POVc.h"
#include "registers/UserVc.h"

#include <map>

// Buys goods and services and pays for them. FillUpStock orders and receives goods and passes
// their cost to TakePurchaseInvoice, which also takes the invoices for running costs. That
// function sorts each invoice by due date into one of the two lists here, or into neither.
// StorePaymentsToSuppliers turns the lists into payments, so it has to run after the last purchase
// of the year. Expenses are paid directly in StoreExpenses and do not use the lists.
static std::map<tLongDate, std::vector<std::int32_t>> invoicesToPay; // by payment date
// Gets invoices that fall due after today, from suppliers whose code begins with 6. Others due
// after today are in neither list and stay unpaid.
static std::vector<std::int32_t> invoicesForTheBank;                 // for a payment that is not sent yet

// Makes one cost row for each VAT code in sums. project must not be null: it is tested by its
// first character, and an empty text means no project.
void TakePurchaseInvoice(const Supplier &supplier, const tLongDate &day, const SumsByVatCode &sums, const char *text,
                         const char *project) {
  auto invoice = NewRecord<PurchInvVc>();
  TakeSupplier(*invoice, *Find<SupplierVc>(supplier.code));
  invoice->SerNr = Number<PurchInvVc>();
  invoice->InvDate = invoice->RegDate = invoice->TransDate = day;
  invoice->InvoiceNr = std::to_string(Roll(10000, 99999));
  invoice->OKFlag = 1;
  invoice->Attest = "DEMO";
  // A project row needs an item and a quantity, so it gets one HAUL; other rows leave both blank.
  const auto add = [&](const char *account, const m4val &sum, std::string_view vatCode, std::string_view comment) {
    AddRow(*invoice, {.RowKind = PurchaseRow::cost,
                      .Account = account,
                      .Comment = comment,
                      .Sum = sum,
                      .ItemCode = *project ? "HAUL" : "",
                      .Qty = *project ? 1 : m4val::blank(),
                      .PRCode = project,
                      .VATCode = vatCode});
  };
  m4val net;
  for (const auto &[code, sum] : sums) {
    add(supplier.costAccount, sum, code, text);
    net += sum;
  }
  // The order matters: VAT is worked out from the finished rows, the total needs the VAT, and the
  // terms have to be applied before DueDate is read below.
  RecalcPurchaseInvoiceVat(*invoice);
  invoice->InvTotal = net + VatInTotal(*invoice);
  ApplyPurchaseInvoiceTerms(*invoice);
  Enter(invoice);
  // A due date on a weekend moves to Monday before it is compared with today, and invoices due on
  // one day share a payment.
  if (const tLongDate due = Workday(invoice->DueDate); due <= today)
    invoicesToPay[due].push_back(invoice->SerNr);
  else if (supplier.code[0] == '6') // suppliers of rent, electricity and other running costs
    invoicesForTheBank.push_back(invoice->SerNr);
}

// Orders and receives the goods that are needed for the sales of the next weeks.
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
    // Aims at four times the usual order and buys when more than one is missing. With perOrder 10,
    // a stock of 25 lacks 15 and is filled up, while a stock of 30 lacks 10 and waits.
    const int missing = 4 * item.perOrder - InStock(item.code);
    if (std::string_view(item.supplier) != supplier.code || missing <= item.perOrder) continue;
    POVc::Row ordered;
    InitRegisterRow(ordered, 1);
    ordered.ItemCode = item.code;
    ordered.Comment = In(item.name);
    ordered.Qty = ordered.StockQty = missing;
    ordered.Price = Money(item.cost);
    // A supplier with a VAT kind other than 0 gets R whatever the item says. Otherwise the item's
    // own code counts, or 1 if it has none.
    ordered.VATCode = supplier.vatKind ? "R" : *item.vat ? item.vat : "1";
    ordered.Sum = ordered.Price * ordered.Qty;
    GoodsInVc::Row received;
    // The number of rows so far is the position, from 0, that the ordered row is about to get. It
    // has to be read before that row is added.
    received.PORow = MatRowCount(POVc::number, order.buffer());
    received.ItemCode = item.code;
    received.Spec = In(item.name);
    received.Qty = missing;
    received.Price = received.UnitCost = Money(item.cost);
    AddRow(*order, ordered);
    // Sums are kept by VAT code, because the invoice gets one row for each.
    sums[ordered.VATCode.str()] += ordered.Sum;
    AddRow(*receipt, received);
    // Counted at once, so that the sales of this month can draw on it and the next call does not
    // order it again.
    InStock(item.code) += missing;
  }
  // With nothing to buy, neither order, receipt nor invoice is stored.
  if (order.rows().empty()) return;
  order->SalesKind = static_cast<std::int16_t>(supplier.vatKind);
  SumTotals(*order);
  Enter(order);
  Enter(receipt);
  TakePurchaseInvoice(supplier, After(arrival, 0, 4), sums, "Goods");
}

// Serves payments to suppliers and to employees, which share these fields. PayMode is set before
// ApplyPaymentMode, which works from the payment it is given. The payment comes back approved,
// sent and booked, without rows and not yet stored.
template <class T> static Record<T> PaymentOn(const tLongDate &day) {
  auto payment = NewRecord<T>();
  payment->SerNr = Number<T>();
  payment->EntryDate = payment->TransDate = payment->RegDate = day;
  payment->PayMode = "B";
  ApplyPaymentMode(*payment);
  payment->ApprovedFlag = payment->SentFlag = payment->OKFlag = 1;
  return payment;
}

// One payment covers several invoices. Each is looked up again, so that the row pays what remains
// of it in the database.
static Record<SuppPayVc> PaymentOf(std::span<const std::int32_t> invoices, const tLongDate &day) {
  auto payment = PaymentOn<SuppPayVc>(day);
  for (const std::int32_t number : invoices) {
    const auto invoice = Find<PurchInvVc>(number);
    AddRow(*payment, {.RowKind = PaymentRow::payment,
                      .InvSerNr = number,
                      .BankAccount = AccountToPay(*payment, *invoice),
                      .Comment = invoice->InvoiceNr.str() + ", " + invoice->VEName.str(),
                      .Sum = invoice->RestVal});
  }
  return payment;
}

// The last payment is approved but not sent to the bank, so that users of the demo can write a payment file.
void StorePaymentsToSuppliers() {
  // The map is sorted by date, so payment numbers rise with the dates.
  for (const auto &[day, numbers] : invoicesToPay) {
    auto payment = PaymentOf(numbers, day);
    Enter(payment);
  }
  auto waiting = PaymentOf(invoicesForTheBank, today);
  // Takes back two of the flags from PaymentOn and leaves the approval.
  waiting->SentFlag = waiting->OKFlag = 0;
  Enter(waiting);
}

// The company pays expenses back after ten days. The last one is still unpaid.
void StoreExpenses() {
  struct Outlay {
    const char *account, *text;
    int sum;
  };
  const struct {
    const char *person, *what;
    tLongDate day;
    std::vector<Outlay> outlays;
    const char *project = "";
  } expenses[] = {
      {"SALES", "Outdoor fair in Stockholm", Day(3, 9), {{"5810", "Train", 1484}, {"5831", "Hotel, two nights", 2688}}},
      {"DEMO", "For the office", Day(5, 18), {{"6110", "Paper and toner", 1245}}},
      {"SALES", "Work on the new shop", Day(9, 14), {{"5611", "Fuel", 1630}, {"5831", "Hotel", 1232}}, "P1"},
      {"SALES", "Visit to the shop in Kalmar", Day(12, 14), {{"5810", "Train", 1802}}},
  };
  for (const auto &[code, what, day, outlays, project] : expenses) {
    const auto person = Find<UserVc>(code);
    auto expense = NewRecord<ExpenseVc>();
    expense->SerNr = Number<ExpenseVc>();
    expense->TransDate = day;
    expense->PersonCode = code;
    expense->PersonName = person->UserName;
    expense->Comment = what;
    expense->OKFlag = 1;
    for (const auto &[account, text, sum] : outlays) {
      // The VAT code comes from the account, so the accounts named in the table must exist.
      const Str<2> vatCode = Find<AccountVc>(account)->VATCode;
      // Outlays for a project are booked as one TRAVEL, an item that StoreProjects has stored
      // earlier.
      AddRow(*expense, {.RowKind = 1,
                        .Account = account,
                        .Comment = text,
                        .Sum = sum,
                        .ItemCode = *project ? "TRAVEL" : "",
                        .Qty = *project ? 1 : m4val::blank(),
                        .PRCode = project,
                        .VATCode = vatCode,
                        .VATVal = CalcVatAmount(vatCode, sum, true)});
    }
    Enter(expense);
    const tLongDate payday = Workday(DateAddDays(day, 10));
    // The outlay of 14 December would be paid on the 24th; a date after today leaves the expense
    // stored without a payment.
    if (payday > today) continue;
    auto payment = PaymentOn<PersPayVc>(payday);
    AddRow(*payment, {.RowKind = 1,
                      .PersonCode = code,
                      .BankAccount = person->BankAccount,
                      .PersonName = person->UserName,
                      .Sum = expense->TotalVal});
    Enter(payment);
  }
}
