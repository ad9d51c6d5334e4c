// Checks the books of a new company as an auditor does, after random sales, purchases and payments of unusual kinds.
#include "recount.h"

#include "blocks/RoundOffBlock.h"
#include "exchange/text/form.h"
#include "ledger/door.h"
#include "ledger/money/rowsums.h"
#include "ledger/records/newrows.h"
#include "ledger/stock/quantities.h"
#include "modules/purchase/purchaseorders.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/invoices.h"
#include "modules/sales/receipts.h"
#include "modules/sales/receivables.h"
#include "output/questions.h"
#include "registers/ExchRateVc.h"
#include "registers/OpenInvVc.h"
#include "registers/PriceListVc.h"
#include "support/books.h"
#include "support/journey.h"

#include <gmock/gmock.h>

#include <random>

namespace {

class Audit : public Journey {
protected:
  void SetUp() override {
    screen.machine.setClock(2026, 11, 2);
    makeCompany();
    enter(Record(CustVc{.Code = "HOME", .OnAccount = 1}));
    enter(Record(ItemVc{.Code = "TENT", .ItemType = ItemKind::stocked, .Group = "GOODS"}));
    auto receipt = NewRecord<GoodsInVc>();
    receipt->TransDate = D(2026, 1, 2), receipt->OKFlag = 1;
    AddRow(*receipt, {.ItemCode = "TENT", .Qty = 5000, .PORow = -1, .UnitCost = 70});
    enter(receipt);
  }
  template <class T> static void enter(Record<T> record) { ASSERT_EQ(InsertRecord(record), 0); }

  int roll(int low, int high) { return low + static_cast<int>(dice() % static_cast<unsigned>(high - low + 1)); }
  bool sometimes() { return roll(1, 4) == 1; }
  m4val someAmount() { return M4ValDiv100(roll(1, 99999)); }
  tLongDate someDay() { return DateAddDays(D(2026, 11, 1), roll(0, 120)); } // in 2026 or 2027
  Record<InvoiceVc> someInvoice() { return Find<InvoiceVc>(1000 + roll(1, CountRecords(InvoiceVc::number))); }
  template <class T> void takeCurrency(T &document, std::string_view currency) {
    document.CurncyCode = currency;
    document.ExchRate = currency.empty() ? Blank : M4ValDiv100(roll(100000, 120000));
  }

  void sell(const Record<InvoiceVc> &credited = {}) {
    if (IsCreditNote(*credited)) return;
    auto invoice = NewRecord<InvoiceVc>();
    invoice->CustCode = "HOME", invoice->OKFlag = 1;
    invoice->InvDate = invoice->TransDate = someDay();
    invoice->InvType = credited ? InvoiceKind::credit : sometimes() ? InvoiceKind::cash : InvoiceKind::invoice;
    invoice->InclVAT = sometimes();
    invoice->SalesKind = sometimes();
    takeCurrency(*invoice, credited ? credited->CurncyCode.view() : sometimes() ? "EUR" : "");
    if (credited) AddRow(*invoice, {.RowKind = SalesRow::credited, .OrdRow = credited->SerNr});
    for (int rows = roll(1, 3); rows--;) {
      InvoiceVc::Row row;
      InitRegisterRow(row, SalesRow::item);
      row.ArtCode = "TENT", row.Quant = roll(-2, 9), row.Price = someAmount();
      row.VATCode = std::to_string(roll(1, 3));
      if (sometimes()) row.PriceUnit = 12;
      if (sometimes()) row.vRebate = "12.5"_m;
      SetSum(row);
      AddRow(*invoice, row);
    }
    SumTotals(*invoice);
    if (credited->InvType == InvoiceKind::cash && invoice->Total > LessCreditNotes(*credited).total) return;
    enter(invoice);
  }

  void pay(const InvoiceVc &invoice) {
    auto receipt = NewRecord<ReceiptVc>();
    receipt->TransDate = someDay(), receipt->OKFlag = 1;
    takeCurrency(*receipt, invoice.CurncyCode);
    const auto add = [&](std::int16_t kind, std::int32_t number, const m4val &amount) {
      if (amount.isZero()) return;
      AddRow(*receipt,
             {.RowKind = kind, .InvNr = number, .PaidDate = receipt->TransDate, .CustCode = "HOME", .RecVal = amount});
    };
    if (sometimes()) add(ReceiptRow::discount, invoice.SerNr, someAmount());
    if (sometimes()) add(ReceiptRow::writeOff, invoice.SerNr, someAmount());
    add(ReceiptRow::payment, invoice.SerNr, sometimes() ? someAmount() : AmountLeftOpen(*receipt, invoice.SerNr));
    if (sometimes() && invoice.CurncyCode.empty()) add(ReceiptRow::payment, NoInvoice, someAmount());
    if (sometimes()) receipt->BankFee = 15;
    SumRows(*receipt);
    if (!receipt.rows().empty()) enter(receipt);
  }

  static m4val openItems(const tLongDate &day) {
    m4val sum;
    for (const OpenItem &item : OpenItemsOf("HOME", day)) sum += item.home;
    return sum;
  }

  std::mt19937 dice{1};
};
INSTANTIATE_TEST_SUITE_P(, Audit, testing::Values(JourneyWay::alone), testing::PrintToStringParamName());

TEST_P(Audit, TheLedgerAgreesWithOpenItemsAndStock) {
  for (int round = 0; round < 300; round++) {
    sell();
    if (sometimes()) sell(someInvoice());
    pay(*someInvoice());
  }
  RecountAccounts(); // to the cent, although invoices are paid in parts
  RecountTransactions();
  const m4val cents = "0.50"_m; // for roundings: part payments are not entered in the order of their dates
  for (const tLongDate day : {D(2026, 11, 15), D(2026, 12, 31), D(2027, 12, 31)})
    EXPECT_LE(M4ValAbs(BalanceOf("1510", day) + BalanceOf("2420", day) - openItems(day)), cents);
  EXPECT_EQ(BalanceOf("1460"), GetStockLevel("TENT").InStock * 70);

  for (const std::int16_t source : {SourceType::invoice, SourceType::receipt})
    for (auto &transaction : Walk<TransactionVc>(source)) DeleteRecordById(transaction);
  EXPECT_EQ(BalanceOf("1510"), 0);
  for (const Register number : {InvoiceVc::number, ReceiptVc::number}) {
    RcVc spec{.rn = 10};
    spec.Opt1 = number;
    currentRun.*HasAgreed = 1;
    PostingMaintenances()[0].body(spec);
  }
  currentRun = {};
  EXPECT_EQ(BalanceOf("1510") + BalanceOf("2420"), openItems({})) << "posted again";
}

// A web shop sends invoices with little more than the customer, items and quantities, while the company keeps changing
// its formats for numbers and dates. The test works out the expected totals itself, in whole cents.
TEST_P(Audit, WhatIsSentEmptyIsWorkedOutAsTheCompanySells) {
  const struct {
    const char *code, *vatCode;
    long price, unit, vat; // `price` in cents for `unit` pieces, `vat` in percent
  } items[] = {{"NAIL", "1", 8000, 100, 25}, {"BREAD", "2", 1800, 1, 12}, {"BOOK", "3", 9995, 1, 6}};
  for (const auto &item : items)
    enter(Record(
        ItemVc{.Code = item.code, .Price = M4ValDiv100(item.price), .VATCode = item.vatCode, .PriceQty = item.unit}));
  enter(Record(PriceListVc{.Code = "GROSS", .InclVAT = 1}));
  enter(Record(ExchRateVc{.CurncyCode = "EUR", .TransDate = D(2026, 10, 31), .ExchRate = 1100}));
  enter(Record(CustVc{.Code = "PRIVATE", .PriceList = "GROSS"}));
  enter(Record(CustVc{.Code = "ABROAD", .CurncyCode = "EUR"}));
  RoundOffBlock rounding{.TotalRounding = 2, .VATRounding = 2};
  StoreSettings(rounding);
  const FormatSettings before = formats;
  const auto divided = [](long a, long b) { return (2 * a + b) / (2 * b); }; // rounded

  m4val cash;
  for (int round = 0; round < 200; round++) {
    const bool comma = sometimes(), isCash = sometimes(), givesPrices = sometimes();
    formats.decimalSeparator = comma ? "," : ".";
    formats.thousandsSeparator = comma ? "." : ",";
    formats.dateOrder = static_cast<std::int16_t>(roll(0, 2));
    const std::string customer = std::vector{"HOME", "PRIVATE", "ABROAD"}[roll(0, 2)];
    const bool isGross = customer == "PRIVATE", inEuros = customer == "ABROAD" && !givesPrices;
    std::string text = "\t" + DateToText(D(2026, 11, roll(1, 28))).str() + "\t" + customer + std::string(9, '\t') +
                       (isCash ? "C" : "") + "\r";
    long sums[3] = {};
    for (int rows = roll(1, 3); rows--;) {
      const int which = roll(0, 2);
      const auto &item = items[which];
      long price = item.price, quantity = roll(1, 2000);
      if (isGross) price = divided(price * (100 + item.vat), 100);
      if (inEuros) price = divided(price, 11);
      if (givesPrices) price++;
      text += "1\t" + std::string(item.code) + "\t" + std::to_string(quantity) +
              (givesPrices ? "\t" + M4ValToText(M4ValDiv100(price), 2).str() : "") + "\r";
      sums[which] += divided(quantity * price, item.unit);
    }
    long total = 0;
    for (int which = 0; which < 3; which++)
      total += sums[which] + (isGross ? 0 : divided(sums[which] * items[which].vat, 100));

    ImportReader sent;
    sent.openText(text);
    Record<InvoiceVc> invoice;
    ASSERT_TRUE(sent.nextRecord() && TextForm(InvoiceVc::number, 0).read(sent, invoice.buffer()) &&
                sent.unread.empty());
    invoice->OKFlag = 1;
    enter(invoice);
    EXPECT_EQ(M4ValTimes100(invoice->Total), m4val(total)) << text;
    EXPECT_EQ(invoice->ExchRate.isZero(), !inEuros);
    if (isCash) cash += MultiplyByRate(invoice->Total, invoice->ExchRate);
  }
  formats = before;
  EXPECT_EQ(BalanceOf("1910"), cash);
}

// The goods of a purchase order come with several goods receipts, at the exchange rate and with the extra costs of the
// order. Together they have to cost what was agreed in the order.
TEST_P(Audit, GoodsFromAbroadCostWhatWasAgreed) {
  const m4val before = BalanceOf("1460");
  double agreed = 0;
  int receipts = 0;
  for (int round = 0; round < 60; round++) {
    auto order = NewRecord<POVc>();
    order->TransDate = D(2026, 2, 1), order->OKFlag = 1;
    takeCurrency(*order, sometimes() ? "" : "EUR");
    const int extra = roll(0, 3) * 10;
    const bool isPercentage = sometimes();
    order->AddOn = std::to_string(extra) + (isPercentage ? "%" : "");
    double goods = 0;
    for (int rows = roll(1, 3); rows--;) {
      POVc::Row row = {.RowKind = 1, .ItemCode = "TENT", .Qty = roll(1, 40), .Price = roll(1, 900), .VATCode = "1"};
      WorkOutRow(row);
      AddRow(*order, row);
      goods += M4ValToReal(row.Sum);
    }
    AddRow(*order, {.RowKind = 1, .Comment = "Freight", .Sum = 50, .VATCode = "1"});
    enter(order);
    const double inHome = order->CurncyCode.empty() ? goods : goods * M4ValToReal(order->ExchRate) / 100;
    agreed += inHome + (isPercentage ? inHome * extra / 100 : extra);
    order = FindLast(POVc::By::TransDate, D(2026, 2, 1));
    while (order->OpenFlag) {
      Record<GoodsInVc> receipt;
      receipt.id = CreateRecordFrom(CreateFrom::goodsReceiptFromPurchaseOrder, order.id);
      ASSERT_NE(receipt.id, NoRecord);
      ReadRecordById(GoodsInVc::number, receipt.id, receipt.buffer());
      for (GoodsInVc::Row &row : receipt.rows()) row.Qty = std::min(row.Qty, m4val(roll(1, 40)));
      receipt->OKFlag = 1;
      ASSERT_EQ(UpdateRecord(receipt), 0);
      receipts += static_cast<int>(receipt.rows().size());
      order = Find<POVc>(order->SerNr);
    }
  }
  EXPECT_NEAR(M4ValToReal(BalanceOf("1460") - before), agreed, receipts * 0.01);
}

} // namespace
