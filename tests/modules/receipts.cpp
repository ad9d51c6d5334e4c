// Receipts: why they are refused, what they post to the ledger, and what they leave open.
#include "modules/sales/receipts.h"

#include "blocks/CurrencyBlock.h"
#include "blocks/LockDatesBlock.h"
#include "blocks/PayModesBlock.h"
#include "blocks/PostingBlock.h"
#include "blocks/SalesAccBlock.h"
#include "ledger/money/rowsums.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "messages/Payments.h"
#include "messages/Sales.h"
#include "modules/sales/door.h"
#include "modules/sales/openinvoices.h"
#include "modules/sales/receivables.h"
#include "modules/sales/setoff.h"
#include "modules/sales/statistics.h"
#include "output/questions.h"
#include "output/runs.h"
#include "registers/CustHistVc.h"
#include "registers/CustVc.h"
#include "registers/ExchRateVc.h"
#include "support/books.h"
#include "texts/Program.h"
#include "values/InvoiceKind.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;
using Row = ReceiptVc::Row;

namespace {

class Receipts : public testing::Test {
protected:
  Receipts() {
    AddRules(ReceiptRules());
    AddActions(ReceiptActions());
    for (const auto &[number, name] : {std::pair("2420", "Paid on account"),
                                       {"3730", "Cash discounts"},
                                       {"3740", "Rounding"},
                                       {"6070", "Written off"},
                                       {"6570", "Bank fees"},
                                       {"3960", "Exchange gains"},
                                       {"7960", "Exchange losses"}})
      Books::addAccount(number, name);
    SalesAccBlock accounts;
    accounts.ARAcc = "1510", accounts.OnAccAcc = "2420", accounts.DiscAcc = "3730", accounts.RecRoundAcc = "3740";
    accounts.WriteOffAcc = "6070", accounts.FeeAcc = "6570", accounts.GainAcc = "3960", accounts.LossAcc = "7960";
    accounts.DiscVATAcc = "2610";
    StoreSettings(accounts);
    PayModesBlock modes[] = {{.PMCode = "B", .PMAccount = "1910", .PMText = "Bank"}};
    StoreBlock(PayModesBlock::number, modes, sizeof modes);
    CurrencyBlock currencies[] = {{.CurrencyCode = "USD"}};
    StoreBlock(CurrencyBlock::number, currencies, sizeof currencies);
    PostingBlock posting{.PostReceipt = 1};
    StoreSettings(posting);
    for (const auto &[code, currency] : {std::pair("ACME", ""), {"OILCO", "USD"}, {"OTHER", ""}}) {
      Record<CustVc> customer;
      customer->Code = code, customer->CurncyCode = currency;
      customer->OnAccount = customer->Code != "OTHER";
      StoreRecord(customer);
    }
  }

  struct Sale {
    int number;
    m4val total;
    const char *customer = "ACME";
    m4val rate = Blank;
    std::int16_t kind = InvoiceKind::invoice;
  };
  static void sell(const Sale &sale) {
    Record<InvoiceVc> invoice;
    invoice->SerNr = sale.number, invoice->InvType = sale.kind, invoice->CustCode = sale.customer;
    invoice->Total = sale.total, invoice->VATSum = sale.total / 5;
    invoice->InvDate = D(2005, 3, 1), invoice->PayDate = D(2005, 3, 31);
    invoice->CredInv = invoice->CashDiscDays = -1;
    invoice->ExchRate = sale.rate, invoice->CurncyCode = sale.rate.isBlank() ? "" : "USD";
    invoice->ARAcc = "1510", invoice->OKFlag = 1;
    EnterOpenInvoice(*invoice);
    StoreRecord(invoice);
  }

  static Row pay(int invoice, const m4val &amount, std::int16_t kind = ReceiptRow::payment,
                 const char *customer = "ACME") {
    return {.RowKind = kind, .InvNr = invoice, .PaidDate = D(2005, 3, 9), .CustCode = customer, .RecVal = amount};
  }
  static Record<ReceiptVc> receipt(std::initializer_list<Row> rows, bool approved = true, const m4val &rate = Blank) {
    auto receipt = NewRecord<ReceiptVc>();
    receipt->TransDate = D(2005, 3, 10);
    receipt->OKFlag = approved;
    if (!rate.isBlank()) receipt->CurncyCode = "USD", receipt->ExchRate = rate;
    for (const Row &row : rows) AddRow(*receipt, row);
    SumRows(*receipt);
    return receipt;
  }
  static std::vector<std::string> ledger(int number) {
    return RowsAsText(*Find<TransactionVc>(SourceType::receipt, number));
  }
  static m4val open(int invoice) { return Find<OpenInvVc>(invoice)->OpenVal; }
  static CustomerFigures statistics(const char *customer) {
    return StatisticsOfCustomer(customer, D(2005, 3, 1), D(2005, 3, 31));
  }

  Company company;
  Books books;
};

TEST_F(Receipts, TakeFromInvoicesAndCustomers) {
  sell({1, 1250});
  sell({2, 100});
  auto first = receipt({pay(1, 500)});
  ASSERT_EQ(InsertRecord(first), 0);
  EXPECT_THAT(ledger(1), ElementsAre("1510 credit 500.00", "1910 debit 500.00"));
  EXPECT_EQ(open(1), 750);

  // The rest with 2 percent discount: 15.00, of which a fifth was VAT.
  auto second = receipt({pay(1, 735), pay(1, 15, ReceiptRow::discount), pay(2, 90), pay(2, 10, ReceiptRow::writeOff)});
  ASSERT_EQ(InsertRecord(second), 0);
  EXPECT_THAT(ledger(2), ElementsAre("1510 credit 750.00", "3730 debit 12.00", "2610 debit 3.00", "1510 credit 100.00",
                                     "6070 debit 10.00", "1910 debit 825.00"));
  EXPECT_EQ(CountRecords(OpenInvVc::number), 0);
  EXPECT_EQ(statistics("ACME").paid, 1350);
  EXPECT_EQ(statistics("ACME").receivables, -1350);
  EXPECT_EQ(CountRecords(CustHistVc::number), 3) << "two receipts for one invoice, and one for the other";
}

TEST_F(Receipts, TakeNoVatBackFromASaleAbroad) {
  sell({1, 100});
  auto invoice = Find<InvoiceVc>(1);
  invoice->SalesKind = 1; // abroad: VATSum is the VAT in the prices, which nobody paid
  StoreRecord(invoice);
  auto paid = receipt({pay(1, 90), pay(1, 10, ReceiptRow::discount)});
  ASSERT_EQ(InsertRecord(paid), 0);
  EXPECT_THAT(ledger(1), ElementsAre("1510 credit 100.00", "3730 debit 10.00", "1910 debit 90.00"));
}

TEST_F(Receipts, HaveTheRateOfTheirDay) {
  sell({1, 100, "OILCO", 900});
  sell({2, 50, "OILCO", 1000});
  auto both = receipt({pay(1, 100, ReceiptRow::payment, "OILCO"), pay(2, 50, ReceiptRow::payment, "OILCO"),
                       pay(-1, 10, ReceiptRow::payment, "OILCO")},
                      true, 950);
  both->BankFee = 20;
  SumRows(*both);
  EXPECT_EQ(both->BankSum, 1500);
  ASSERT_EQ(InsertRecord(both), 0);
  // 100 at 9.00 and 50 at 10.00 were owed, each was paid at 9.50.
  EXPECT_THAT(ledger(1), ElementsAre("1510 USD -100.00 credit 900.00", "1510 USD -50.00 credit 500.00",
                                     "2420 USD -10.00 credit 95.00", "3960 credit 50.00", "7960 debit 25.00",
                                     "6570 debit 20.00", "1910 USD 160.00 debit 1520.00", "1910 credit 20.00"));
  EXPECT_EQ(Find<TransactionVc>(SourceType::receipt, 1)->TransText, "USD 950.0000 Bank");
  EXPECT_EQ(statistics("OILCO").receivables, -1495);
}

// Money on account is used at the exchange rate at which it was received, whatever the rate is now, and in whatever
// order the receipts are approved.
TEST_F(Receipts, UseMoneyOnAccountAtTheRateAtWhichItCame) {
  sell({1, 1000, "OILCO", 1110});
  const auto enter = [](int day, const m4val &rate, std::initializer_list<Row> rows) {
    auto entered = receipt(rows, true, rate);
    entered->TransDate = D(2005, 3, day);
    ASSERT_EQ(InsertRecord(entered), 0);
  };
  const auto onAccount = [](const m4val &amount) { return pay(-1, amount, ReceiptRow::payment, "OILCO"); };
  enter(1, "1128.5"_m, {onAccount(1000)});
  enter(7, "1117.8"_m, {onAccount(-1000), pay(1, 1000, ReceiptRow::payment, "OILCO")});
  EXPECT_THAT(ledger(2), ElementsAre("2420 USD 1000.00 debit 11285.00", "1510 USD -1000.00 credit 11100.00",
                                     "3960 credit 185.00"));
  enter(9, 1000, {onAccount(400)});
  enter(5, 1300, {onAccount(100)}); // entered late
  EXPECT_EQ(MoneyOnAccountOf("OILCO").at(0).home, MoneyOnAccountOf("OILCO", D(2005, 3, 8)).at(0).home + 4000);
  enter(10, 900, {onAccount(-200), onAccount(-300)});
  EXPECT_TRUE(MoneyOnAccountOf("OILCO").empty());
  m4val left;
  for (auto &transaction : Walk<TransactionVc>())
    for (const auto &row : transaction.rows())
      if (row.Account == "2420") left += row.Credit - row.Debit;
  EXPECT_EQ(left + 0, 0);
  EXPECT_EQ(RowsAsText(PostingOf(*Find<ReceiptVc>(1)).transaction()), ledger(1)) << "later ones are not known to it";
}

TEST_F(Receipts, AreCheckedBeforeTheyAreStored) {
  sell({1, 100});
  sell({2, 100, "OILCO", 900});
  const struct {
    int message;
    void (*spoil)(ReceiptVc &receipt, Row &row);
  } cases[] = {
      {0, [](ReceiptVc &, Row &) {}},
      {msg::RecordExists, [](ReceiptVc &receipt, Row &) { receipt.SerNr = 1; }},
      {msg::EnterDate, [](ReceiptVc &receipt, Row &) { receipt.TransDate = {}; }},
      {msg::EnterPaymentMode, [](ReceiptVc &receipt, Row &) { receipt.PayMode.clear(); }},
      {msg::CurrencyNotValid, [](ReceiptVc &receipt, Row &) { receipt.ExchRate = 900; }},
      {msg::CurrencyNotValid, [](ReceiptVc &receipt, Row &) { receipt.CurncyCode = "XXX"; }},
      {msg::WrongCurrency, [](ReceiptVc &receipt, Row &) { receipt.CurncyCode = "USD"; }},
      {msg::UnknownCode, [](ReceiptVc &, Row &row) { row.CustCode = "NOBODY"; }},
      {msg::OtherCustomer, [](ReceiptVc &, Row &row) { row.CustCode = "OILCO"; }},
      {msg::InvoiceMissing, [](ReceiptVc &, Row &row) { row.InvNr = 3; }},
      {msg::InvoiceMissing, [](ReceiptVc &, Row &row) { row.InvNr = -1, row.RowKind = ReceiptRow::writeOff; }},
      {msg::EnterReceiptDate, [](ReceiptVc &, Row &row) { row.PaidDate = {}; }},
      {msg::OnAccountNotAllowed, [](ReceiptVc &, Row &row) { row.InvNr = -1, row.CustCode = "OTHER"; }},
      {msg::WrongCurrency, [](ReceiptVc &, Row &row) { row.InvNr = -1, row.CustCode = "OILCO"; }},
      {0, [](ReceiptVc &, Row &row) { row.CustCode = "NOBODY", row.RowOff = 1; }},
  };
  for (const auto &[message, spoil] : cases) {
    shownMessages.clear();
    auto spoilt = receipt({pay(1, 10)}, false);
    spoil(*spoilt, spoilt.rows()[0]);
    const int number = spoilt->SerNr;
    EXPECT_EQ(InsertRecord(spoilt) != 0, message != 0);
    EXPECT_EQ(shownMessages.empty() ? 0 : shownMessages[0].number, message);
    EXPECT_EQ(spoilt->SerNr == number, message != 0);
  }

  Record draftInvoice(InvoiceVc{.SerNr = 3, .CustCode = "ACME"});
  StoreRecord(draftInvoice);
  auto early = receipt({pay(3, 10)});
  EXPECT_EQ(InsertRecord(early), -1);
  EXPECT_EQ(shownMessages.back().number, msg::InvoiceNotApproved);

  // A receipt with an empty or zero payment is refused. A payment of 0 is allowed if the invoice is written off with
  // it.
  const std::pair<Record<ReceiptVc>, int> approved[] = {
      {receipt({}), msg::EnterRow},
      {receipt({pay(1, 10), pay(-1, 0)}), msg::EnterPaymentAmount},
      {receipt({pay(1, Blank)}), msg::EnterPaymentAmount},
      {receipt({pay(1, 10), pay(1, 5, 7)}), msg::RowWithoutKind},
      {receipt({pay(1, 0), pay(1, 5, ReceiptRow::writeOff)}), 0},
  };
  for (const auto &[one, message] : approved) {
    shownMessages.clear();
    auto entered = one;
    EXPECT_EQ(InsertRecord(entered) != 0, message != 0);
    EXPECT_EQ(shownMessages.empty() ? 0 : shownMessages[0].number, message);
  }
  auto takenBack = receipt({pay(1, -5, ReceiptRow::writeOff)});
  ASSERT_EQ(InsertRecord(takenBack), 0);

  // What cannot be posted is not approved.
  auto accounts = Settings<SalesAccBlock>();
  accounts.WriteOffAcc = "6099";
  StoreSettings(accounts);
  auto draft = receipt({pay(1, 10, ReceiptRow::writeOff)}, false);
  ASSERT_EQ(InsertRecord(draft), 0);
  draft->OKFlag = 1;
  EXPECT_EQ(UpdateRecord(draft), -1);
  EXPECT_EQ(shownMessages.back().number, texts::Program::PleaseNote);
  EXPECT_FALSE(RunRecordAction(RecordActions::approveReceipt, ReceiptVc::number, draft.id));
  EXPECT_EQ(open(1), 100);
}

// Whatever happens to receipts, open amounts and statistics are those of the approved ones.
TEST_F(Receipts, LeaveWhatARecountGives) {
  sell({1, 100});
  auto draft = receipt({pay(1, 30)}, false);
  ASSERT_EQ(InsertRecord(draft), 0);
  draft.rows()[0].RecVal = 40;
  ASSERT_EQ(UpdateRecord(draft), 0);
  EXPECT_EQ(open(1), 100);
  EXPECT_TRUE(RunRecordAction(RecordActions::approveReceipt, ReceiptVc::number, draft.id));
  EXPECT_TRUE(RunRecordAction(RecordActions::approveReceipt, ReceiptVc::number, draft.id));
  EXPECT_EQ(open(1), 60);

  auto approved = Find<ReceiptVc>(draft->SerNr);
  EXPECT_TRUE(approved->HistDone && approved->RecStatus);
  approved.rows()[0].RecVal = 99;
  approved->Comment = "Thanks";
  approved->OKFlag = 0;
  ASSERT_EQ(UpdateRecord(approved), 0);
  approved = Find<ReceiptVc>(draft->SerNr);
  EXPECT_EQ(approved->Comment, "Thanks");
  EXPECT_TRUE(approved->OKFlag && approved.rows()[0].RecVal == 40) << "it is in the ledger";
  DeleteRecord(ReceiptVc::number, approved.buffer(), approved.id);
  EXPECT_EQ(shownMessages.back().number, msg::RecordNeeded);

  auto other = receipt({pay(1, 10), {.RowKind = 1, .RowOff = 1, .InvNr = 1, .CustCode = "ACME", .RecVal = 50}});
  ASSERT_EQ(InsertRecord(other), 0);
  EXPECT_EQ(open(1), 50) << "the row that was struck out does not count";
  EXPECT_EQ(statistics("ACME").paid, 50);

  auto unwanted = receipt({pay(1, 10)}, false);
  ASSERT_EQ(InsertRecord(unwanted), 0);
  const int stored = CountRecords(ReceiptVc::number);
  DeleteRecord(ReceiptVc::number, unwanted.buffer(), unwanted.id);
  EXPECT_EQ(CountRecords(ReceiptVc::number), stored - 1);
  EXPECT_EQ(open(1), 50);

  // When a damaged company is recovered, two versions of a receipt may be imported, in any order. The newest one
  // counts.
  for (const auto &[amount, sequence] : {std::pair(20, 7), {25, 9}, {99, 8}}) {
    auto version = receipt({pay(1, amount)});
    version->SerNr = 100;
    StoreImportedRecord(ReceiptVc::number, version.buffer(), {.sequence = sequence});
    EXPECT_EQ(open(1), sequence == 7 ? 30 : 25);
  }
  EXPECT_EQ(statistics("ACME").paid, 75);
  EXPECT_EQ(CountRecords(CustHistVc::number), 3);

  // Once the invoice is gone, an old receipt may go, too.
  LockDatesBlock dates{.DeletionDate = D(2005, 3, 10)};
  StoreSettings(dates);
  EXPECT_FALSE(MayDeleteRecord(ReceiptVc::number, approved.buffer(), false));
  DeleteRecordById(Find<InvoiceVc>(1));
  EXPECT_TRUE(MayDeleteRecord(ReceiptVc::number, approved.buffer(), false));
}

TEST_F(Receipts, FromOtherProgramsGetTheirTotals) {
  sell({1, 100});
  auto sent = receipt({pay(1, 60), pay(1, 5, ReceiptRow::discount)});
  sent->SerNr = 7, sent->CurSum = sent->BankSum = Blank;
  StoreImportedRecord(ReceiptVc::number, sent.buffer(), {});
  EXPECT_EQ(Find<ReceiptVc>(7)->BankSum, 60);
  EXPECT_EQ(open(1), 35);

  sent = Find<ReceiptVc>(7);
  sent->BankSum = Blank; // old backups do not have it
  StoreRecord(sent);
  RcVc spec{.Opt1 = ReceiptVc::number};
  currentRun.*HasAgreed = 1;
  PostingMaintenances()[0].body(spec);
  currentRun = {};
  EXPECT_THAT(ledger(7), ElementsAre("1510 credit 65.00", "3730 debit 4.00", "2610 debit 1.00", "1910 debit 60.00"));
}

// ---- spreading a payment --------------------------------------------------------------------------------------------

std::vector<std::string> Amounts(const ReceiptVc &receipt) {
  std::vector<std::string> texts;
  for (const Row &row : RowsOf(receipt))
    texts.push_back(std::to_string(row.InvNr) + ": " + M4ValToText(row.RecVal, 2).str());
  return texts;
}

TEST_F(Receipts, MayLeaveTheHomeCurrencyOutThatTheCustomerHas) {
  Record home(ExchRateVc{.CurncyCode = "USD", .TransDate = D(2005, 1, 1), .ExchRate = 100});
  StoreRecord(home);
  sell({1, 100, "OILCO", 100});
  auto fromBank = receipt({pay(NoInvoice, 100, ReceiptRow::payment, "OILCO")});
  SpreadPayments(*fromBank);
  EXPECT_EQ(fromBank.rows()[0].InvNr, 1);
  AddRow(*fromBank, pay(NoInvoice, 30, ReceiptRow::payment, "OILCO"));
  EXPECT_EQ(InsertRecord(fromBank), 0);
  EXPECT_FALSE(Exists<OpenInvVc>(1));
  auto back = receipt({pay(NoInvoice, -30, ReceiptRow::payment, "OILCO")}, true, 100);
  EXPECT_EQ(InsertRecord(back), 0);
  EXPECT_TRUE(MoneyOnAccountOf("OILCO").empty());
}

TEST_F(Receipts, KnowWhenTheMoneyCameThatTheyMove) {
  for (const int number : {1, 2, 3}) sell({number, 100});
  sell({4, 50, "ACME", Blank, InvoiceKind::credit}); // on 1 March
  const auto on = [](int day, Row row) {
    row.PaidDate = D(2005, 3, day);
    return row;
  };
  for (const auto &row : {on(2, pay(1, 80)), on(4, pay(1, 70)), on(3, pay(-1, 100)), on(6, pay(-1, 100))}) {
    auto money = receipt({row});
    ASSERT_EQ(InsertRecord(money), 0);
  }
  const struct {
    const char *what;
    std::vector<Row> rows;
    std::vector<int> days;
  } cases[] = {
      {"too much was paid with the second part", {pay(1, -50), pay(2, 50)}, {10, 4}},
      {"it was all meant for another one", {pay(1, -150), pay(2, 100), pay(3, 50)}, {10, 4, 4}},
      {"on account, for one month after the other", {pay(-1, -200), pay(2, 100), pay(3, 100)}, {10, 3, 6}},
      {"credited", {pay(4, -50), pay(2, 50)}, {10, 1}},
      {"some of it comes now", {pay(-1, -100), pay(2, 150)}, {10, 10}},
      {"it never came", {pay(2, -50), pay(3, 50)}, {10, 10}},
  };
  for (const auto &[what, rows, expected] : cases) {
    auto moving = receipt({});
    for (const Row &row : rows) AddRow(*moving, row);
    std::vector<int> days;
    for (const tLongDate &day : DaysOfMoney(*moving)) days.push_back(day.day);
    EXPECT_EQ(days, expected) << what;
  }
}

TEST_F(Receipts, SpreadPaymentsOverWhatIsOpen) {
  sell({1, 100});
  sell({2, 50});
  sell({3, 20, "ACME", Blank, InvoiceKind::interest});
  sell({4, 70, "ACME", 900}); // in another currency
  const auto spread = [&](std::initializer_list<Row> rows) {
    auto payment = receipt(rows, false);
    SpreadPayments(*payment);
    return Amounts(*payment);
  };
  EXPECT_THAT(spread({pay(-1, 120)}), ElementsAre("3: 20.00", "1: 100.00"));
  EXPECT_THAT(spread({pay(-1, 200)}), ElementsAre("3: 20.00", "1: 100.00", "2: 50.00", "2: 30.00"));
  EXPECT_THAT(spread({pay(-1, 30), pay(1, 90), pay(-1, 30)}),
              ElementsAre("3: 20.00", "1: 10.00", "1: 90.00", "2: 30.00"));
  EXPECT_THAT(spread({pay(-1, 30, ReceiptRow::payment, "OTHER")}), ElementsAre("-1: 30.00"));
  sell({5, 40, "ACME", Blank, InvoiceKind::credit});
  EXPECT_THAT(spread({pay(-1, 100)}), ElementsAre("5: -40.00", "3: 20.00", "1: 100.00", "2: 20.00"));
}

} // namespace
