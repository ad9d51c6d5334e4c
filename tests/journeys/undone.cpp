// Random documents are approved and then cancelled as the help says, while days pass and exchange rates change.
// Afterwards, the books have to be as before.
#include "creditnotes.h"
#include "twolives.h"

#include "ledger/money/rowsums.h"
#include "ledger/money/terms.h"
#include "ledger/records/actions.h"
#include "modules/purchase/purchaseinvoices.h"
#include "modules/purchase/purchaseorders.h"
#include "modules/purchase/supplierpayments.h"
#include "modules/sales/creditnotes.h"
#include "modules/sales/receipts.h"
#include "registers/LocationVc.h"
#include "registers/POVc.h"
#include "registers/StockMovVc.h"
#include "registers/StockOutVc.h"

namespace {

class Undone : public TwoLives {
protected:
  using Undo = std::function<void()>;
  struct Thing {
    const char *name;
    Undo (Undone::*make)();
  };

  static const std::vector<Thing> things;
  Dice dice{1};

  void beginRun(int seed) {
    dice = Dice(seed), day_ = D(2026, 2, 1);
    begin([this] {
      makeUnusualCompany();
      for (const char *code : {"MAIN", "DEPOT"})
        if (!Exists<LocationVc>(code)) enter(Record(LocationVc{.Code = code}));
      for (auto &customer : Walk<CustVc>()) customer->OnAccount = 1, StoreRecord(customer);
      for (const char *location : {"", "DEPOT"})
        for (const int price : {50, 70}) {
          auto receipt = NewRecord<GoodsInVc>();
          receipt->Location = location;
          for (const char *item : {"PLANK", "SAW"})
            AddRow(*receipt, {.ItemCode = item, .Qty = 5000, .PORow = -1, .UnitCost = price});
          approve(receipt);
        }
    });
  }
  void later() {
    day_ = DateAddDays(day_, dice.roll(1, 9));
    day(day_.month, day_.day);
  }
  // Returns the books, with exchange gains (3960), exchange losses (7960) and bad debts (6351) as one sum. If a rate
  // changes before a document is cancelled, the difference is left on these accounts.
  Figures booksNow() const {
    const auto isGainOrLoss = [](const std::string &name) {
      return std::ranges::any_of(std::array{"3960", "7960", "6351"}, [&](const char *account) {
        return name.starts_with("account " + std::string(account));
      });
    };
    Figures sums;
    for (const auto &[name, value] : books()) sums[isGainOrLoss(name) ? "exchange rates" : name] += value;
    return sums;
  }

  void writeAnew(const Record<InvoiceVc> &invoice) {
    Record<InvoiceVc> copy(*invoice);
    DuplicateRecord(InvoiceVc::number, copy.buffer());
    approve(copy);
  }

private:
  const char *someCustomer() { return dice.oneOf({"EAST", "WEST", "PARIS", "OHIO"}); }
  const char *someItem() { return dice.oneOf({"PLANK", "SAW", "HUT", "WORK"}); }

  template <class T, m4val T::Row::*Amount> void approveMinus(std::int32_t number) {
    auto back = Find<T>(number);
    DuplicateRecord(T::number, back.buffer());
    back.id = NoRecord;
    for (auto &row : back.rows()) row.*Amount = -(row.*Amount);
    if constexpr (requires { SumRows(*back); }) SumRows(*back);
    approve(back);
  }

  // ---- sales ----

  static Undo crediting(Undone *self, std::int32_t number) {
    return [=] { self->approve(CreditNoteFor(Find<InvoiceVc>(number))); };
  }
  Undo sell(const std::function<void(InvoiceVc &)> &change) {
    auto invoice = newFor<InvoiceVc>(someCustomer());
    change(*invoice);
    ApplyPaymentTerms(*invoice);
    add(*invoice, someItem(), dice.roll(1, 60)), add(*invoice, "SAW", dice.roll(1, 9));
    approve(invoice);
    return crediting(this, last<InvoiceVc>()->SerNr);
  }
  Undo sellPlainly() {
    return sell([](auto &) {});
  }
  Undo sellForCash() {
    return sell([](auto &invoice) { invoice.PayDeal = "C"; });
  }
  Undo sellWhatStays() {
    return sell([](auto &invoice) { invoice.UpdStock = 0; });
  }
  Undo sellFromDepot() {
    return sell([](auto &invoice) { invoice.Location = "DEPOT"; });
  }
  Undo correctAnInvoice() {
    dice.once(2) ? invoiceOrder() : invoiceDeliveries();
    const auto invoice = last<InvoiceVc>();
    crediting(this, invoice->SerNr)();
    writeAnew(invoice);
    return [=, this, order = last<OrderVc>()->SerNr, number = last<InvoiceVc>()->SerNr] {
      crediting(this, number)();
      takeBack(order);
    };
  }

  Record<OrderVc> order() {
    auto order = newFor<OrderVc>(someCustomer());
    add(*order, "SAW", dice.roll(2, 40)), add(*order, someItem(), dice.roll(2, 40));
    SumUpRecord(OrderVc::number, order.buffer());
    return enter(order);
  }
  // Takes an order back. Goods that no credit note has brought back come back with a negative delivery. Then the
  // quantities in the order are set to 0, so that nothing is delivered any more.
  void takeBack(std::int32_t number) {
    auto order = Find<OrderVc>(number);
    if (LeftWithCustomer(number, "SAW") > 0) {
      auto delivery = madeFrom<ShipVc>(CreateFrom::deliveryFromOrder, order.id);
      for (ShipVc::Row &row : delivery.rows()) row.Qty = -order.rows()[row.OrdRow].ShipOKQty;
      approve(delivery);
    }
    order = Find<OrderVc>(number);
    if (order->OpenFlag) {
      for (OrderVc::Row &row : order.rows()) row.Quant = row.Sum = 0;
      EXPECT_EQ(UpdateRecord(order), 0);
    }
    EXPECT_FALSE(Find<OrderVc>(number)->OpenFlag);
  }
  std::int32_t delivered() {
    const auto ordered = order();
    approve(madeFrom<ShipVc>(CreateFrom::deliveryFromOrder, ordered.id));
    return ordered->SerNr;
  }
  Undo deliver() {
    return [=, this, order = delivered()] { takeBack(order); };
  }
  // Returns the way to cancel an order with its invoice. The goods come back with the credit note, or with a negative
  // delivery before it.
  Undo undoing(std::int32_t order, std::int32_t invoice) {
    return [=, this, deliveryFirst = dice.once(2)] {
      if (deliveryFirst) takeBack(order), later();
      crediting(this, invoice)();
      takeBack(order);
    };
  }
  Undo invoiceOrder() {
    const std::int32_t order = delivered();
    approve(madeFrom<InvoiceVc>(CreateFrom::invoiceFromOrder, Find<OrderVc>(order).id));
    return undoing(order, last<InvoiceVc>()->SerNr);
  }
  Undo invoiceDeliveries() {
    const std::int32_t order = delivered();
    RcVc spec{.rn = 13};
    spec.RepVariant = static_cast<std::int16_t>(dice.roll(0, 1));
    StartMaintenance(spec);
    approve(last<InvoiceVc>());
    return undoing(order, last<InvoiceVc>()->SerNr);
  }
  Undo payDown() {
    const auto ordered = order();
    approve(madeFrom<InvoiceVc>(CreateFrom::prepaymentFromOrder, ordered.id));
    return [=, this, number = ordered->SerNr, invoice = last<InvoiceVc>(), namesOrder = dice.once(2)] {
      auto note = CreditNoteFor(invoice);
      if (!namesOrder) note->OrderNr = -1;
      approve(note);
      takeBack(number);
    };
  }

  // ---- money of customers ----

  Undo receive(std::int32_t invoice, const Str<20> &customer, ReceivedRows rows) {
    UnusualCompany::receive(invoice, customer, Find<CustVc>(customer)->CurncyCode, rows);
    return [this, number = last<ReceiptVc>()->SerNr] { approveMinus<ReceiptVc, &ReceiptVc::Row::RecVal>(number); };
  }
  Undo beingPaid() {
    const auto credit = sellPlainly();
    const auto invoice = last<InvoiceVc>();
    const auto back = receive(invoice->SerNr, invoice->CustCode, {{ReceiptRow::payment, dice.roll(1, 5000)}});
    return [=] { back(), credit(); };
  }
  Undo beingPaidAhead() { return receive(NoInvoice, someCustomer(), {{ReceiptRow::payment, dice.roll(1, 500)}}); }
  // Writes an invoice off as a bad debt. To undo that, the customer pays after all, gets his money back, and the
  // invoice is credited.
  Undo writeOff() {
    const auto credit = sellPlainly();
    const auto invoice = last<InvoiceVc>();
    receive(invoice->SerNr, invoice->CustCode, {{ReceiptRow::writeOff, invoice->Total}});
    return [=, this] {
      const auto back = receive(invoice->SerNr, invoice->CustCode,
                                {{ReceiptRow::payment, invoice->Total}, {ReceiptRow::writeOff, -invoice->Total}});
      receive(invoice->SerNr, invoice->CustCode, {{ReceiptRow::payment, -invoice->Total}});
      credit();
    };
  }

  // ---- purchases and stock ----

  Undo buy() {
    auto order = NewRecord<POVc>();
    TakeSupplier(*order, *Find<SupplierVc>("MILL"));
    order->OKFlag = 1;
    POVc::Row row;
    row.RowKind = 1;
    TakeItem(row, *order, *Find<ItemVc>("SAW"));
    row.Qty = dice.roll(10, 900), row.Price = dice.roll(5, 30);
    WorkOutRow(row);
    AddRow(*order, row);
    order = enter(order);
    approve(madeFrom<GoodsInVc>(CreateFrom::goodsReceiptFromPurchaseOrder, order.id));
    const std::int32_t goods = last<GoodsInVc>()->SerNr;
    later();
    approve(madeFrom<PurchInvVc>(CreateFrom::purchaseInvoiceFromPurchaseOrder, order.id));
    return [=, this, invoice = last<PurchInvVc>()->SerNr] {
      creditPurchase(invoice);
      approveMinus<GoodsInVc, &GoodsInVc::Row::Qty>(goods);
    };
  }
  void creditPurchase(std::int32_t number) {
    auto note = Find<PurchInvVc>(number);
    DuplicateRecord(PurchInvVc::number, note.buffer());
    note.id = NoRecord;
    const Record<PurchInvVc> before(*note);
    note->PayTerm = "CR", note->InvType = PurchaseInvoiceKind::credit, note->CredInv = number;
    FollowTyped(PurchInvVc::number, note.buffer(), before.buffer(), {.offset = OffsetOf(&PurchInvVc::CredInv)});
    approve(note);
  }
  Undo issue() {
    auto issue = NewRecord<StockOutVc>();
    issue->Account = "4990";
    AddRow(*issue, {.ItemCode = "SAW", .Qty = dice.roll(1, 50)});
    approve(issue);
    return [this, number = last<StockOutVc>()->SerNr] { approveMinus<StockOutVc, &StockOutVc::Row::Qty>(number); };
  }

  tLongDate day_;
};
ALONE(Undone);

const std::vector<Undone::Thing> Undone::things = {
    {"an invoice", &Undone::sellPlainly},
    {"a cash invoice", &Undone::sellForCash},
    {"an invoice without goods", &Undone::sellWhatStays},
    {"an invoice from the depot", &Undone::sellFromDepot},
    {"an invoice that was corrected", &Undone::correctAnInvoice},
    {"a delivery", &Undone::deliver},
    {"the invoice of an order", &Undone::invoiceOrder},
    {"the job's invoice of deliveries", &Undone::invoiceDeliveries},
    {"a down payment", &Undone::payDown},
    {"a receipt", &Undone::beingPaid},
    {"money on account", &Undone::beingPaidAhead},
    {"a bad debt", &Undone::writeOff},
    {"a purchase", &Undone::buy},
    {"a stock issue", &Undone::issue},
};

TEST_P(Undone, LeavesNothing) {
  for (int run = 1; run <= 100; run++) {
    beginRun(run);
    const Figures before = booksNow();
    std::vector<std::pair<const char *, Undo>> done;
    std::string names;
    for (int left = dice.roll(1, 5); left; left--, later()) {
      const Thing &thing = things[dice.roll(0, static_cast<int>(things.size()) - 1)];
      names += std::string(names.empty() ? "" : ", ") + thing.name;
      done.emplace_back(thing.name, (this->*thing.make)());
    }
    SCOPED_TRACE("run " + std::to_string(run) + ": " + names);
    for (; !done.empty(); done.pop_back(), later()) done.back().second();
    EXPECT_EQ(Differences(before, booksNow()), "");
  }
}

// An invoice is credited, and the same invoice is entered again. The books have to be as after the first invoice.
TEST_P(Undone, AndWrittenAnewIsAsBefore) {
  for (const Thing &invoiced : std::span(things).first(4)) { // without an order
    SCOPED_TRACE(invoiced.name);
    beginRun(1);
    const Undo credit = (this->*invoiced.make)();
    const auto invoice = last<InvoiceVc>();
    const Figures before = booksNow();
    credit();
    writeAnew(invoice);
    EXPECT_EQ(Differences(before, booksNow()), "");
  }
}

} // namespace
