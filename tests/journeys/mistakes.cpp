// The tests approve documents with mistakes, and correct them as the help says (language/help/mistakes.html).
// Afterwards, the books have to be as before the mistake. Each test runs alone, and as the client of a server.
#include "creditnotes.h"

#include "blocks/LockDatesBlock.h"
#include "classes/ledger.h"
#include "ledger/books/balances.h"
#include "ledger/money/rowsums.h"
#include "ledger/money/terms.h"
#include "ledger/records/newrows.h"
#include "ledger/stock/quantities.h"
#include "ledger/stock/stockvalue.h"
#include "modules/purchase/purchaseinvoices.h"
#include "modules/purchase/supplierpayments.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/receipts.h"
#include "registers/OpenInvVc.h"
#include "support/books.h"
#include "support/journey.h"
#include "windows/frame/commands.h"
#include "windows/frame/shell.h"
#include "windows/needs.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"

#include <gmock/gmock.h>

namespace {

// The company has four tents of 1790.00 and 40 of 1850.50. Tents have 25 percent of VAT, guidebooks 6 percent.
class Mistakes : public Journey {
protected:
  void SetUp() override {
    screen.machine.setClock(2026, 3, 2);
    makeCompany();
    put(CustVc{.Code = "BERG", .PayDeal = "D", .OnAccount = 1}); // 2 percent discount within 10 days
    put(CustVc{.Code = "FJORD", .PayDeal = "30", .CurncyCode = "EUR"});
    put(SupplierVc{.Code = "NORD", .PayTerm = "D", .PurchAcc = "5410"});
    put(ItemVc{.Code = "TENT", .ItemType = ItemKind::stocked, .Group = "GOODS"});
    put(ItemVc{.Code = "GUIDE", .SalesAcc = "3003", .Group = "SERV", .VATCode = "3"});
    receive(4, 1790);
    receive(40, "1850.50"_m);
  }
  template <class T> static void put(const T &fields) {
    Record<T> record(fields);
    EXPECT_EQ(InsertRecord(record), 0);
  }

  // ---- what the user does ----

  template <class T> static void approve(Record<T> document) {
    if constexpr (requires { document->ApprovedFlag; }) document->ApprovedFlag = 1;
    document->OKFlag = 1;
    EXPECT_EQ(document ? UpdateRecord(document) : InsertRecord(document), 0);
  }
  template <class T> static Record<T> last() {
    Record<T> record;
    EXPECT_TRUE(ReadNthRecord(T::number, CountRecords(T::number), record.buffer(), &record.id));
    return record;
  }
  template <class T> static Record<T> copyOf(const Record<T> &document) {
    Record<T> copy(*document);
    DuplicateRecord(T::number, copy.buffer());
    return copy;
  }
  // Duplicates the last document of a register, makes its amounts or quantities negative, and approves the copy.
  template <class T, m4val T::Row::*Amount> static void takeBack() {
    auto back = copyOf(last<T>());
    for (auto &row : back.rows()) row.*Amount = -(row.*Amount);
    approve(back);
  }
  template <class T> static Record<T> madeFrom(CreateFrom::Kind kind, Recid source) {
    Record<T> document;
    document.id = CreateRecordFrom(kind, source);
    EXPECT_TRUE(document && ReadRecordById(T::number, document.id, document.buffer()));
    return document;
  }

  static void receive(int quantity, const m4val &unitCost) {
    auto receipt = NewRecord<GoodsInVc>();
    AddRow(*receipt, {.ItemCode = "TENT", .Qty = quantity, .PORow = -1, .UnitCost = unitCost});
    approve(receipt);
  }
  // Makes a draft that sells six tents and seven guidebooks.
  template <class T> static Record<T> soldTo(std::string_view customer) {
    auto document = NewRecord<T>();
    TakeCustomer(*Find<CustVc>(customer), *document);
    if (!document->CurncyCode.empty()) document->ExchRate = "1095.37"_m, document->InclVAT = 1;
    for (const auto &[item, quantity, price] : {std::tuple("TENT", 6, "3119.99"_m), {"GUIDE", 7, "145.35"_m}}) {
      InvoiceVc::Row row;
      InitRegisterRow(row, SalesRow::item);
      row.ArtCode = item, row.Quant = quantity, row.Price = price;
      row.SalesAcc = GetItemSalesAccount(item, document->SalesKind);
      row.VATCode = GetItemVatCode(item, document->SalesKind);
      SetSum(row);
      typename T::Row own;
      if constexpr (std::is_same_v<T, InvoiceVc>) InitRegisterRow(own, SalesRow::item);
      TakeRow(row, own);
      AddRow(*document, own);
    }
    SumTotals(*document);
    return document;
  }
  static void sellTo(std::string_view customer, std::string_view otherTerms = {}) {
    auto invoice = soldTo<InvoiceVc>(customer);
    if (!otherTerms.empty()) invoice->PayDeal = otherTerms;
    ApplyPaymentTerms(*invoice);
    approve(invoice);
  }
  static Recid order() {
    auto order = soldTo<OrderVc>("BERG");
    EXPECT_EQ(InsertRecord(order), 0);
    return order.id;
  }
  static void orderTentsOfLast(int quantity) {
    auto order = last<OrderVc>();
    order.rows()[0].Quant = quantity;
    EXPECT_EQ(UpdateRecord(order), 0);
  }
  static void deliver() { approve(madeFrom<ShipVc>(CreateFrom::deliveryFromOrder, last<OrderVc>().id)); }

  static void creditLast() { approve(CreditNoteFor(last<InvoiceVc>())); }
  static void invoiceAgain() { approve(copyOf(CreditedInvoice(*last<InvoiceVc>()))); }

  static void pay(std::int32_t invoice, const m4val &amount, const m4val &discount = Blank) {
    auto receipt = NewRecord<ReceiptVc>();
    ReceiptVc::Row row{
        .RowKind = ReceiptRow::payment, .InvNr = invoice, .PaidDate = receipt->TransDate, .CustCode = "BERG"};
    row.RecVal = amount;
    AddRow(*receipt, row);
    row.RowKind = ReceiptRow::discount, row.RecVal = discount;
    if (!discount.isBlank()) AddRow(*receipt, row);
    SumRows(*receipt);
    approve(receipt);
  }
  static void settle(const Record<InvoiceVc> &invoice, const m4val &paid, const m4val &writtenOff) {
    auto receipt = NewRecord<ReceiptVc>();
    for (const auto &[kind, amount] : {std::pair(ReceiptRow::payment, paid), {ReceiptRow::writeOff, writtenOff}})
      AddRow(*receipt, {.RowKind = kind,
                        .InvNr = invoice->SerNr,
                        .PaidDate = Today(),
                        .CustCode = invoice->CustCode,
                        .RecVal = amount});
    SumRows(*receipt);
    approve(receipt);
  }
  static void payWithDiscount() {
    const auto invoice = last<InvoiceVc>();
    const m4val discount = M4ValPercentOf(2, invoice->Total, 2);
    pay(invoice->SerNr, invoice->Total - discount, discount);
  }

  // Enters a purchase invoice for 800.00 with 25 percent of VAT, and 200.00 with 6 percent.
  static void buy() {
    auto invoice = NewRecord<PurchInvVc>();
    TakeSupplier(*invoice, *Find<SupplierVc>("NORD"));
    invoice->InvTotal = 1212;
    for (const auto &[sum, vatCode] : {std::pair(800, "1"), {200, "3"}})
      AddRow(*invoice, {.RowKind = PurchaseRow::cost, .Account = "5410", .Sum = sum, .Qty = Blank, .VATCode = vatCode});
    ApplyPurchaseInvoiceTerms(*invoice);
    approve(invoice);
  }
  static void creditPurchase(const Record<PurchInvVc> &invoice, int onlyRow = -1) {
    auto note = copyOf(invoice);
    if (onlyRow >= 0) RemoveRow(*note, 1 - onlyRow), note->InvTotal = onlyRow ? 212 : 1000;
    const Str<2> before = std::exchange(note->PayTerm, "CR");
    TakeNewTerms(*note, before);
    note->CredInv = invoice->SerNr;
    approve(note);
  }
  static void paySupplier() {
    const std::int32_t invoice = last<PurchInvVc>()->SerNr;
    auto payment = NewRecord<SuppPayVc>();
    payment->TransDate = Today(), payment->PayMode = "B";
    AddRow(*payment, {.RowKind = PaymentRow::payment, .InvSerNr = invoice, .Sum = "1187.76"_m});
    AddRow(*payment, {.RowKind = PaymentRow::discount, .InvSerNr = invoice, .Sum = "24.24"_m});
    approve(payment);
  }

  static void orderTents() {
    auto order = NewRecord<POVc>();
    order->VECode = "NORD", order->OKFlag = 1;
    AddRow(*order, {.RowKind = 1, .ItemCode = "TENT", .Qty = 10, .Price = 1900, .VATCode = "1"});
    EXPECT_EQ(InsertRecord(order), 0);
  }
  static void receiveOrdered(int quantity) {
    auto receipt = madeFrom<GoodsInVc>(CreateFrom::goodsReceiptFromPurchaseOrder, last<POVc>().id);
    receipt.rows()[0].Qty = quantity;
    approve(receipt);
  }

  // ---- the books ----

  static std::string line(std::string what, std::initializer_list<m4val> figures) {
    for (const m4val &figure : figures) what += " " + M4ValToText(figure + 0, 2).str();
    return what;
  }
  static std::vector<std::string> books() {
    std::vector<std::string> lines;
    for (auto &account : Walk<AccountVc>())
      for (const char *vatCode : {"", "1", "3"})
        if (const m4val net = AccountSums({.account = account->AccNumber, .code = vatCode}).upTo(D(2026, 12, 31)).net();
            !(net + 0).isZero())
          lines.push_back(line(account->AccNumber.str() + " " + vatCode, {net}));
    for (auto &open : Walk<OpenInvVc>())
      lines.push_back(line("owed by " + open->CustCode.str(), {open->OpenVal, open->BaseOpenVal, open->VATVal}));
    for (auto &invoice : Walk<PurchInvVc>())
      if (!invoice->Settled) lines.push_back(line("owed to " + invoice->VECode.str(), {invoice->RestVal}));
    for (auto &order : Walk<OrderVc>())
      lines.push_back(line("order", {order->DownPayInv - order->DownPayDed, order.rows()[0].ShipOKQty}));
    const ItemStatusVc tents = GetStockLevel("TENT");
    lines.push_back(line("tents", {tents.InStock, tents.Reserved, tents.OnPurchase, ValueOfStock("TENT").value}));
    return lines;
  }
};
IN_BOTH_WAYS(Mistakes);

TEST_P(Mistakes, LeaveNothingBehind) {
  const auto nothing = [] {};
  const auto takeReceiptBack = takeBack<ReceiptVc, &ReceiptVc::Row::RecVal>;
  const auto takePaymentBack = takeBack<SuppPayVc, &SuppPayVc::Row::Sum>;
  const struct {
    const char *what;
    std::function<void()> before, mistake, remedy;
  } mistakes[] = {
      {"an invoice", nothing, [] { sellTo("BERG"); }, creditLast},
      {"one in euros, with VAT in its prices", nothing, [] { sellTo("FJORD"); }, creditLast},
      {"one that was paid by card", nothing, [] { sellTo("BERG", "K"); }, creditLast},
      {"one that was paid, credited in two parts", nothing, [] { sellTo("BERG"), payWithDiscount(); },
       [&] {
         const auto invoice = last<InvoiceVc>();
         approve(CreditNoteFor(invoice, 1));
         takeReceiptBack();
         approve(CreditNoteFor(invoice, 0));
       }},
      {"a receipt with a cash discount", [] { sellTo("BERG"); }, payWithDiscount, takeReceiptBack},
      {"a receipt that was entered twice", [] { sellTo("BERG"), payWithDiscount(); },
       [] { approve(copyOf(last<ReceiptVc>())); }, takeReceiptBack},
      {"a bad debt that is paid after all", [] { sellTo("BERG"), payWithDiscount(); },
       [&] { takeReceiptBack(), settle(last<InvoiceVc>(), 0, last<InvoiceVc>()->Total); },
       [] {
         const auto invoice = last<InvoiceVc>();
         const m4val discount = M4ValPercentOf(2, invoice->Total, 2);
         settle(invoice, invoice->Total, -invoice->Total), pay(invoice->SerNr, -discount, discount);
       }},
      {"a customer who paid twice", nothing, [] { pay(NoInvoice, 1000); }, takeReceiptBack},

      {"a delivery", [] { order(); }, deliver,
       [] {
         auto delivery = madeFrom<ShipVc>(CreateFrom::deliveryFromOrder, last<OrderVc>().id);
         EXPECT_EQ(delivery.rows()[0].Qty, 0);
         delivery.rows()[0].Qty = -6, delivery.rows()[1].Qty = -7;
         approve(delivery);
       }},
      {"a delivery of an order that waits for more", [] { order(); },
       [] {
         auto delivery = madeFrom<ShipVc>(CreateFrom::deliveryFromOrder, last<OrderVc>().id);
         delivery.rows()[1].Qty = 0;
         approve(delivery);
       },
       [] {
         orderTentsOfLast(7);
         auto delivery = madeFrom<ShipVc>(CreateFrom::deliveryFromOrder, last<OrderVc>().id);
         delivery.rows()[0].Qty = -6;
         RemoveRow(*delivery, 1);
         approve(delivery);
         orderTentsOfLast(6);
       }},
      {"a credit note for the invoice of an order",
       [] { deliver(), approve(madeFrom<InvoiceVc>(CreateFrom::invoiceFromOrder, last<OrderVc>().id)); }, creditLast,
       invoiceAgain},
      {"a credit note for a down payment",
       [] { approve(madeFrom<InvoiceVc>(CreateFrom::prepaymentFromOrder, order())); }, creditLast, invoiceAgain},

      {"a purchase invoice", nothing, buy, [] { creditPurchase(last<PurchInvVc>()); }},
      {"one that was paid, credited in two parts", nothing, [] { buy(), paySupplier(); },
       [&] {
         const auto invoice = last<PurchInvVc>();
         creditPurchase(invoice, 0);
         takePaymentBack();
         creditPurchase(invoice, 1);
       }},
      {"a payment that came back", buy, paySupplier, takePaymentBack},
      {"goods at ten times their price", nothing, [] { receive(10, 18505); },
       takeBack<GoodsInVc, &GoodsInVc::Row::Qty>},
      {"more goods than were ordered", [] { orderTents(), receiveOrdered(10); }, [] { receiveOrdered(2); },
       [] { receiveOrdered(-2); }},
  };
  work({[&] {
    for (const auto &each : mistakes) {
      SCOPED_TRACE(each.what);
      each.before();
      const auto asItShouldBe = books();
      each.mistake();
      EXPECT_NE(books(), asItShouldBe);
      each.remedy();
      EXPECT_EQ(books(), asItShouldBe);
      EXPECT_THAT(std::exchange(screen.dialogs.errors, {}), testing::IsEmpty());
    }
  }});
  EXPECT_EQ(AccountSums({"1460"}).upTo(D(2026, 12, 31)).net(), ValueOfStock("TENT").value);
}

TEST_P(Mistakes, OfTheLedgerAreStruckOutOrTurnedRound) {
  work({[&] {
    screen.choose("General ledger");
    const auto asItShouldBe = books();
    for (const bool isLocked : {false, true}) {
      NewRecordCommand(OpenWindowOfClass(TransactionClass));
      screen.type("2026-02-05\r\rMistyped\r\r6110\r\r100\r1910\r\r\r100\r");
      screen.press(desk::Key::enter, true);
      EXPECT_NE(books(), asItShouldBe);
      if (isLocked) {
        LockDatesBlock dates = Settings<LockDatesBlock>();
        dates.LedgerLockDate = D(2026, 2, 28);
        EXPECT_EQ(StoreSettings(dates), 0);
        screen.choose("Duplicate");
        screen.choose("Swap debit and credit");
        FocusField(shell.current, FieldNumber(shell.current, &TransactionVc::TransDate));
        screen.type("2026-03-02\r");
      } else {
        screen.choose("Add date row");
        screen.type("ann\r");
        CommitFieldEdit(shell.current);
        for (const int row : {0, 1}) {
          MarkMatrixRow(shell.current, row);
          screen.backspace();
        }
      }
      screen.press(desk::Key::enter, true);
      EXPECT_EQ(books(), asItShouldBe);
      EXPECT_THAT(screen.dialogs.errors, testing::IsEmpty());
      screen.closeWindow(screen.windows.current());
    }
  }});
}

} // namespace
