// Payments to suppliers and to persons, and expenses.
#include "blocks/LockDatesBlock.h"
#include "buying.h"
#include "ledger/money/amounts.h"
#include "messages/Common.h"
#include "messages/Payments.h"
#include "registers/ExchRateVc.h"
#include "registers/ObjectVc.h"
#include "registers/PersHistVc.h"
#include "registers/PurchInvVc.h"
#include "registers/SuppHistVc.h"
#include "registers/SuppPayVc.h"
#include "registers/TransactionVc.h"
#include "texts/Program.h"
#include "values/PurchaseVATKind.h"

#include <random>

using testing::ElementsAre;

namespace {

using SupplierPayments = Buying;
using T = SuppPayVc;

// Exchange rates here are the price of 100 units of a currency, so 1000 dollars at a rate of 1000
// are 10000.00 in home currency. Three cases follow: a payment at home with discount and fee, one
// in dollars at another rate than its invoice, and invoices without deductible VAT.
TEST_F(SupplierPayments, PostDiscountsFeesAndExchangeRates) {
  put(ObjectVc{.Code = "OSLO"});
  stored(invoiceOf(125, {cost(100)}));
  // The discount of 20.00 includes 25 % VAT, that is 20 * 25 / 125 = 4.00, hence the entry from
  // 2640 to 4731. Together, 105 and 20 cover the whole 125, so the invoice counts as settled
  // although less money left the bank.
  auto atHome = with(paymentOf({paying(1, 105), paying(1, 20, PaymentRow::discount)}), &T::BankFee, 3);
  // Both rows get the object, but the fee belongs to no row. That is why 1930 is credited twice:
  // 105.00 with the object and 3.00 without it.
  for (T::Row &row : atHome.rows()) row.Objects = "OSLO";
  EXPECT_THAT(ledger(posted(atHome)),
              ElementsAre("2440 debit 105.00", "1930/OSLO credit 105.00", "2440 debit 20.00", "4730 credit 20.00",
                          "4731 debit 4.00", "2640 credit 4.00", "6570 debit 3.00", "1930 credit 3.00"));
  EXPECT_EQ(Find<PurchInvVc>(1)->Settled, 1);

  stored(inDollars(1000, 1000));
  // The debt leaves 2440 at the rate of the invoice (980 * 10 = 9800), while the bank pays 980 * 9
  // = 8820. That is a gain of 980. The discount adds a gain of 20, from 200 against 180, which
  // makes the 1000.00 on 3960. The 10 dollars on account have no invoice and are booked at 9, as
  // 90.00.
  auto abroad = paymentOf({paying(2, 980), paying(2, 20, PaymentRow::discount), paying(-1, 10)}, 900);
  // The total in home currency must be there before it is raised: 980 + 10 dollars at 900 are
  // 8910.00, and the discount is no money that the bank pays. What the bank reports beyond that,
  // 0.05, goes to 7960.
  SumRows(*abroad);
  abroad->BasePayVal += "0.05"_m; // the amount that the bank reports
  EXPECT_THAT(ledger(posted(abroad)),
              ElementsAre("2440 USD 980.00 debit 9800.00", "3960 credit 1000.00", "2440 USD 20.00 debit 200.00",
                          "4730 credit 180.00", "1480 USD 10.00 debit 90.00", "1930 credit 8910.05",
                          "7960 debit 0.05"));
  // The invoice of 1000 dollars was 10000 in home currency. Paid are 980 + 20 + 10 = 1010 dollars,
  // discount included. The 10 on account leave the supplier owing 90.
  EXPECT_EQ(figures("OHIO"), (SupplierFigures{1000, 10000, -1010, -90}));

  // An imported invoice may have a VAT amount although its VAT is not deductible. A discount must not take back VAT
  // from such an invoice.
  for (const std::int32_t kind : {PurchaseVATKind::reverseCharge, PurchaseVATKind::noVAT}) {
    // VAT code 0 yields no VAT, so the 25 is put into the invoice by hand. The numbers are 100 and
    // more to keep these invoices apart from 1 and 2 above, and from each other.
    auto sent = with(invoiceOf(125, {cost(125, "0")}), &PurchInvVc::VATKind, kind);
    sent->SerNr = 100 + kind, sent->CalcVATVal = 25;
    StoreImportedRecord(PurchInvVc::number, sent.buffer(), {.overwrite = true});
    EXPECT_THAT(ledger(posted(paymentOf({paying(sent->SerNr, 105), paying(sent->SerNr, 20, PaymentRow::discount)}))),
                ElementsAre("2440 debit 105.00", "2440 debit 20.00", "4730 credit 20.00", "1930 credit 105.00"));
  }
}

// The bank account is in dollars, so amounts that leave it are posted in dollars, too, as in receipts. The bank takes
// its fee in home currency.
TEST_F(SupplierPayments, TellAnAccountInTheirCurrencyWhatItLoses) {
  put(ObjectVc{.Code = "OSLO"});
  auto dollars = Find<AccountVc>("1930");
  dollars->CurncyCode = "USD";
  StoreRecord(dollars);
  stored(inDollars(1000, 1000));
  // Payment and invoice have the same rate, so no exchange gain or loss gets among the expected
  // entries. The fee of 50 must come out as an entry of its own without a dollar amount, and not
  // be merged with the 7000.00.
  auto payment = with(paymentOf({paying(1, 300), paying(1, 700)}, 1000), &T::BankFee, 50);
  // With an object on just one of the rows, the credits to the bank cannot be merged into one of
  // 1000 dollars. Each must show its own part in dollars.
  payment.rows()[0].Objects = "OSLO";
  EXPECT_THAT(ledger(posted(payment)),
              ElementsAre("2440 USD 300.00 debit 3000.00", "1930/OSLO USD -300.00 credit 3000.00",
                          "2440 USD 700.00 debit 7000.00", "6570 debit 50.00", "1930 USD -700.00 credit 7000.00",
                          "1930 credit 50.00"));
}

TEST_F(SupplierPayments, OnAccountAreUsedAtTheRateAtWhichTheyWerePaid) {
  // A second supplier with money on account in the same currency. Both share account 1480, so a
  // rate worked out from the balance of the account would mix the two.
  put(SupplierVc{.Code = "UTAH", .VATKind = 1, .OnAccount = 1, .CurncyCode = "USD"});
  stored(inDollars(100, 1000));
  auto others = paying(-1, 60);
  others.VECode = "UTAH";
  // Each of the two gets 60 dollars at 950, which is 570.00, so 1480 holds 1140.00. It is negative
  // here because owedOn counts credits as positive.
  const auto prepaid = posted(paymentOf({others, paying(-1, 60)}, 950));
  EXPECT_EQ(owedOn("1480"), -1140);
  // A negative row on account uses up what was prepaid. The invoice drops by 20 * 10 = 200 and the
  // prepayment by 20 * 9.50 = 190. Measured at today's 9.00, both are worth 180, hence a gain of
  // 20 and a loss of 10. No money moves, so 1930 has no entry.
  EXPECT_THAT(ledger(posted(paymentOf({paying(1, 20), paying(-1, -20)}, 900))),
              ElementsAre("2440 USD 20.00 debit 200.00", "3960 credit 20.00", "1480 USD -20.00 credit 190.00",
                          "7960 debit 10.00"));
  // This uses the other 40 of the first 60 dollars, again at 9.50 and not at 8.00: 1140 - 190 -
  // 380 = 570. The invoice falls to 1000 - 200 - 400 = 400.
  posted(paymentOf({paying(1, 40), paying(-1, -40)}, 800));
  EXPECT_EQ(owedOn("1480"), -570) << "only what the other one has got is left";
  EXPECT_EQ(owedOn("2440"), 400);

  // The earlier prepayment of this supplier is used up, so the new 60 dollars at 7.00 alone set
  // the rate. An average with the other supplier's 60 at 9.50 would be 8.25. After 20 are used, 40
  // * 7 = 280 remain beside the other's 570.
  posted(paymentOf({paying(-1, 60)}, 700));
  posted(paymentOf({paying(1, 20), paying(-1, -20)}, 800));
  EXPECT_EQ(owedOn("1480"), -570 - 40 * 7) << "nor does his rate count";
  // Posting is worked out again for each payment while later ones are already in the register. The
  // first use must still find 9.50, although a prepayment at 7.00 has been added since.
  for (auto &each : Walk<SuppPayVc>())
    EXPECT_EQ(RowsAsText(PostingOf(*each).transaction()), ledger(each)) << "posted again it stays what it was";
}

TEST_F(SupplierPayments, AreRefused) {
  // The cases below rely on these numbers: invoice 1 can be paid, 2 is not approved and 3 is
  // stopped.
  stored(invoiceOf(125, {cost(100)}));
  stored(with(invoiceOf(125, {cost(100)}), &PurchInvVc::OKFlag, 0));
  stored(with(invoiceOf(125, {cost(100)}), &PurchInvVc::PayStop, 1));
  put(ExchRateVc{.CurncyCode = "USD", .ExchRate = 950});
  // A blank rate is filled in from the register of rates when the payment is stored: 10 dollars at
  // 950 are 95.
  EXPECT_EQ(stored(with(paymentOf({paying(-1, 10)}, 1), &T::ExchRate, Blank))->BasePayVal, 95)
      << "at the rate of its day";
  // Each case differs from an acceptable payment in what its message names. Some faults are tested
  // with ApprovedFlag or OKFlag set, because the payment is then approved or posted in the same
  // step. A discount on account is refused for want of an invoice that it could reduce.
  const std::pair<Record<T>, int> cases[] = {
      {with(paymentOf({paying(1, 5)}), &T::OKFlag, 1), msg::ApproveBeforePosting},
      {with(paymentOf({paying(1, 5)}), &T::PayMode, ""), msg::EnterModeOfPayment},
      {with(with(paymentOf({paying(1, 5)}), &T::PayMode, "X"), &T::ApprovedFlag, 1), msg::UnknownCode},
      {paymentOf({}), msg::EnterRow},
      {paymentOf({paying(9, 5)}), msg::PurchaseInvoiceMissing},
      {paymentOf({paying(-1, 5, PaymentRow::discount)}), msg::PurchaseInvoiceMissing},
      {paymentOf({paying(2, 5)}), msg::InvoiceNotApproved},
      {paymentOf({paying(3, 5)}), msg::InvoiceStopped},
      {paymentOf({{.RowKind = 1, .InvSerNr = 1, .Sum = 5, .VECode = "OHIO"}}), msg::InvoiceOfOtherSupplier},
      {paymentOf({paying(1, 5)}, 900), msg::WrongCurrency},
      {paymentOf({paying(-1, 5)}), msg::WrongCurrency},
      {paymentOf({{.RowKind = 1, .InvSerNr = -1, .Sum = 5, .VECode = "BOLT"}}), msg::OnAccountNotAllowed},
      {paymentOf({paying(1, Blank)}), msg::EnterPaymentAmount},
      {with(with(paymentOf({paying(1, 5, 0)}), &T::ApprovedFlag, 1), &T::OKFlag, 1), msg::RowWithoutKind},
  };
  // The cases are constant, so each is copied before it is tried. The distance from the first
  // element gives the number of the failing case.
  for (const auto &each : cases) EXPECT_EQ(refusalOf(Record<T>(each.first)), each.second) << "case " << &each - cases;
  // None of the refused payments may have touched the invoice, even though some of them name it.
  EXPECT_EQ(open(1), 125);

  // A blank amount is refused at once, but zero can be stored and is refused on approval. Beside
  // another row that has an amount, here a discount of 5, a row of zero does not stand in the way.
  const auto nothing = stored(paymentOf({paying(1, 0)}));
  EXPECT_FALSE(act(RecordActions::approveSupplierPayment, nothing));
  EXPECT_EQ(shownMessages.at(0).number, msg::EnterPaymentAmount);
  EXPECT_TRUE(act(RecordActions::approveSupplierPayment,
                  stored(paymentOf({paying(1, 0), paying(1, 5, PaymentRow::discount)}))));
}

TEST_F(SupplierPayments, AreApprovedThenPosted) {
  stored(invoiceOf(125, {cost(100)}));
  stored(invoiceOf(250, {cost(200)}));
  auto payment = stored(paymentOf({paying(1, 125), paying(2, 250)}));
  // A stored payment lowers the open amount of its invoices at once, before it is approved or
  // posted. The ledger follows on posting, see the 375 below.
  EXPECT_EQ(open(2), 0);
  EXPECT_FALSE(act(RecordActions::postSupplierPayment, payment));
  EXPECT_TRUE(act(RecordActions::approveSupplierPayment, payment));

  // The bank paid a month later, and only the first invoice.
  payment = Find<T>(1);
  // Once a payment is approved, its amounts are fixed, so the 1 is ignored and 125 is posted. The
  // date and the exclusion of a row can still change, as the bank decides about them.
  payment->TransDate = D(2005, 4, 5), payment.rows()[0].Sum = 1, payment.rows()[1].Excluded = 1;
  stored(payment);
  EXPECT_EQ(owedOn("2440"), 375);
  EXPECT_TRUE(act(RecordActions::postSupplierPayment, payment));
  EXPECT_THAT(ledger(payment), ElementsAre("2440 debit 125.00", "1930 credit 125.00"));
  // The statistics had counted the payment in March when it was stored. The new date must move it
  // to April, and the excluded row must no longer count: 125 and not 375.
  EXPECT_EQ(figures("BOLT", 3, 3).paid, 0);
  EXPECT_EQ(figures("BOLT", 4, 4).paid, -125);
  EXPECT_EQ(FindLast(SuppHistVc::By::VIKey, 1)->TransDate, D(2005, 4, 5));
  // Two invoices and the one row that was paid. The excluded row must not leave its record behind.
  EXPECT_EQ(CountRecords(SuppHistVc::number), 3);

  // After posting, neither the rows nor the date can change. Storing succeeds but keeps the old
  // values: invoice 1 remains paid and 2 remains open.
  payment.rows()[0].Excluded = 1, payment->TransDate = D(2005, 5, 5);
  stored(payment);
  EXPECT_THAT((std::array{open(1), open(2)}), ElementsAre(0, 250));
  EXPECT_EQ(Find<T>(1)->TransDate, D(2005, 4, 5));
}

TEST_F(SupplierPayments, ThatWereSentArePostedWhateverIsStoppedSince) {
  const auto invoice = stored(invoiceOf(125, {cost(100)}));
  auto payment = stored(with(paymentOf({paying(1, 125)}), &T::ApprovedFlag, 1));
  auto stopped = Find<PurchInvVc>(invoice->SerNr);
  stopped->PayStop = 1;
  StoreRecord(stopped);
  // The flag is set in this copy alone and the attempt is refused, so the payment is read again
  // below before it is marked as sent.
  payment->OKFlag = 1;
  EXPECT_EQ(refusalOf(payment), msg::InvoiceStopped);

  payment = Find<T>(1);
  // Once the payment is sent, the stop on the invoice comes too late, and posting must no longer
  // look at it.
  payment->SentFlag = 1;
  StoreRecord(payment);
  EXPECT_TRUE(act(RecordActions::postSupplierPayment, payment));
}

TEST_F(SupplierPayments, KeepTheirOldInvoiceUntilTheyArePosted) {
  stored(invoiceOf(125, {cost(100)}));
  const auto payment = stored(paymentOf({paying(1, 125)}));
  // The date allows deleting everything of 2005, and the payment has brought the open amount to 0.
  // So it is the unposted payment alone that holds the invoice back, which posting still needs.
  RememberedSettings<LockDatesBlock>().DeletionDate = D(2005, 12, 31);
  EXPECT_FALSE(MayDeleteRecord(PurchInvVc::number, Find<PurchInvVc>(1).buffer(), false));
  posted(payment);
  EXPECT_TRUE(MayDeleteRecord(PurchInvVc::number, Find<PurchInvVc>(1).buffer(), false));
}

// Payments and credit notes are changed at random, at exchange rates that give fractions of cents. After each step, the
// ledger and the statistics must be equal to the sums of all documents.
TEST_F(SupplierPayments, KeepLedgerAndStatisticsTrueWhateverIsDone) {
  // The fixed seed gives the same numbers on each run, so a failing step can be repeated.
  std::mt19937 dice(15);
  // Yields 1 to `most`, both included. Hence amounts run from 0.01 to 99.99 and rates from
  // 900.0001 to 999.9999.
  const auto roll = [&](int most) { return 1 + static_cast<int>(dice() % most); };
  const auto amount = [&] { return m4val(roll(9999)) / 100; };
  const auto rate = [&] { return 900 + m4val(roll(999999)) / 10000; };
  for (int i = 0; i < 4; i++) stored(inDollars(200 + amount(), rate()));
  // One row in five is on account, the others go to one of the four invoices.
  const auto someRow = [&] { return paying(roll(5) == 5 ? -1 : roll(4), amount()); };

  for (int step = 0; step < 120; step++) {
    // The number may belong to no payment. Then, or if the payment is posted already, a new one is
    // entered. An unposted one is deleted, changed or posted, each in a third of the cases, as the
    // second roll halves the two thirds that the first leaves.
    auto payment = Find<T>(roll(20));
    if (roll(10) == 1) {
      stored(crediting(roll(4), inDollars(amount(), rate())));
    } else if (!payment || payment->OKFlag) {
      stored(paymentOf({someRow(), someRow()}, rate()));
    } else if (roll(3) == 1) {
      DeleteRecord(T::number, payment.buffer(), payment.id);
    } else if (roll(2) == 1) {
      payment.rows()[0] = someRow(), payment->ExchRate = rate(), payment->TransDate = D(2005, roll(12), 1);
      stored(payment);
    } else {
      posted(payment);
    }

    m4val inLedger, balance;
    for (const auto &invoice : Walk<PurchInvVc>()) {
      m4val unposted;
      // The open amount of an invoice is reduced by unposted payments, too, but the ledger does
      // not know them yet. They are added back for the ledger and left out of the statistics.
      for (const auto &each : Walk<T>()) unposted += each->OKFlag ? 0 : SumPaidOn(*each, invoice->SerNr);
      // The remainder is converted in one go, at the rate of the invoice. Had each part payment
      // been rounded by itself in the ledger, the cents would add up to a difference here.
      inLedger += MultiplyByRate(invoice->RestVal + unposted, invoice->ExchRate);
      balance += MultiplyByRate(invoice->RestVal, invoice->ExchRate);
    }
    // Money on account reduces what is owed in the statistics at the rate of its own payment,
    // posted or not. In the ledger it stands on 1480, so `inLedger` leaves it out.
    for (const auto &each : Walk<T>())
      for (const T::Row &row : each.rows()) balance -= IsOnAccount(row) ? MultiplyByRate(row.Sum, each->ExchRate) : 0;
    // An error would stay in the sums of all later steps, so the test ends at the first one.
    ASSERT_EQ(owedOn("2440"), inLedger) << "step " << step;
    ASSERT_EQ(figures("OHIO").payables, balance) << "step " << step;
  }
}

TEST_F(SupplierPayments, AndCreditNotesMayStandBeforeTheirInvoicesInAFile) {
  const auto import = [](auto document, std::int32_t number) {
    document->SerNr = number;
    StoreImportedRecord(std::remove_cvref_t<decltype(*document)>::number, document.buffer(), {.overwrite = true});
  };
  {
    // While the flag is set, documents may refer to invoices that have not arrived. DoWorkOfImport
    // catches up on what was put off, so it runs after the last document and within the same
    // update.
    const DbUpdate together;
    textImportRuns = true;
    import(paymentOf({paying(5, 10)}), 1);
    import(paymentOf({paying(5, 30), paying(6, 1)}), 1); // a later version of payment 1
    import(crediting(5, invoiceOf(25, {cost(20)})), 2);
    import(invoiceOf(125, {cost(100)}), 5);
    DoWorkOfImport();
    textImportRuns = false;
  }
  // 125 - 30 - 25 = 70. The first version of payment 1, with its 10, must not count beside the
  // second.
  EXPECT_EQ(open(5), 70);
  EXPECT_EQ(figures("BOLT").payables, 70);
  // Importing documents brings their amounts into the statistics but makes no transactions.
  EXPECT_EQ(CountRecords(TransactionVc::number), 0);

  auto ofAnother = paymentOf({paying(5, 1)});
  // The row names a supplier and a bank account that do not fit invoice 5. On import, the account
  // is replaced by the one that belongs to the invoice.
  ofAnother.rows()[0].VECode = "OHIO", ofAnother.rows()[0].BankAccount = "666-1";
  import(ofAnother, 3);
  EXPECT_EQ(Find<T>(3).rows()[0].BankAccount, "555-1");
  DeleteRecordById(Find<T>(3));

  import(invoiceOf(125, {cost(100)}), 6);
  // Payment 1 gives its 30 back to invoice 5. Its row of 1 for invoice 6 was never subtracted, as
  // that invoice came later. Adding it back would make 126 of 125.
  DeleteRecordById(Find<T>(1));
  EXPECT_THAT((std::array{open(5), open(6)}), ElementsAre(100, 125)) << "only what was entered is taken back";
}

class Expenses : public Buying {
protected:
  static Record<ExpenseVc> expenseOf(std::string_view vatCode = "1") {
    auto expense = NewRecord<ExpenseVc>();
    expense->PersonCode = "ANN";
    // The VAT is left blank to be worked out from the code. The second row is excluded, and its
    // large amounts would show in any total that counted it by mistake.
    AddRow(*expense, {.RowKind = 1, .Account = "5010", .Sum = 125, .VATCode = vatCode, .VATVal = Blank});
    AddRow(*expense, {.RowKind = 1, .Excluded = 1, .Sum = 999, .VATVal = 99});
    return expense;
  }
  static Record<PersPayVc> paymentTo(std::string_view person) {
    auto payment = NewRecord<PersPayVc>();
    payment->TransDate = D(2005, 3, 5), payment->PayMode = "C";
    AddRow(*payment, {.RowKind = 1, .PersonCode = person, .Sum = 50});
    return payment;
  }
};

TEST_F(Expenses, AreOwedToThePersonUntilTheyArePaid) {
  auto expense = expenseOf();
  // At a rate of 50 a dollar is worth 0.50. The 125 include 25 of VAT, so the cost is 100 * 0.50 =
  // 50.00, the VAT 12.50 and the debt 62.50.
  expense->CurncyCode = "USD", expense->ExchRate = 50;
  expense = stored(expense);
  // Unlike a payment to a supplier, an expense does not count for the person until it is approved.
  EXPECT_EQ(CountRecords(PersHistVc::number), 0);
  EXPECT_TRUE(act(RecordActions::approveExpense, expense));
  EXPECT_THAT(ledger(SourceType::expense, 1), ElementsAre("5010 debit 50.00", "2640 debit 12.50", "2890 credit 62.50"));
  // An approved expense keeps its amounts; the change is dropped when it is stored.
  expense.rows()[0].Sum = 1;
  EXPECT_EQ(stored(expense)->TotalVal, 125);

  auto dropped = stored(paymentTo("ANN"));
  DeleteRecord(PersPayVc::number, dropped.buffer(), dropped.id);
  // The payment is stored and then gets another number. Its history must move along: one record
  // for the expense and one for this payment make two, with none left from the old number or from
  // the deleted payment.
  const auto payment = stored(with(stored(with(paymentTo("ANN"), &PersPayVc::BankFee, 2)), &PersPayVc::SerNr, 7));
  EXPECT_EQ(CountRecords(PersHistVc::number), 2);
  EXPECT_TRUE(act(RecordActions::approvePersonPayment, payment) && act(RecordActions::postPersonPayment, payment));
  EXPECT_THAT(ledger(SourceType::personPayment, 7),
              ElementsAre("2890 debit 50.00", "6570 debit 2.00", "1910 credit 52.00"));
  // The 50 are taken off the debt of 62.50. The fee is a cost of its own and does not reduce it.
  EXPECT_EQ(owedOn("2890"), "12.50"_m);
}

// Imported documents without an exchange rate get the rate of their day, as a blank rate would count as 100. When a
// backup is restored, each document stays as it was.
TEST_F(Expenses, AndOthersFromAFileHaveTheRateOfTheirDay) {
  put(ExchRateVc{.CurncyCode = "USD", .TransDate = D(2005, 1, 1), .ExchRate = 700});
  const auto rateOf = [&]<class Document>(Document document) {
    document->CurncyCode = "USD", document->ExchRate = 0, document->OKFlag = 1, document->SerNr = 9;
    // The rate is filled in within the buffer that is passed, so it can be read from the document
    // afterwards.
    StoreImportedRecord(std::remove_cvref_t<decltype(*document)>::number, document.buffer(), {.overwrite = true});
    return document->ExchRate;
  };
  const auto rates = [&] {
    return std::array{rateOf(expenseOf()), rateOf(paymentTo("ANN")), rateOf(paymentOf({paying(-1, 10)})),
                      rateOf(inDollars(100, Blank))};
  };
  restoringBackup = true;
  EXPECT_THAT(rates(), testing::Each(0));
  restoringBackup = false;
  // The second round uses number 9 again and must start without the documents that the first has
  // left with a rate of 0.
  for (const Register number : {ExpenseVc::number, PersPayVc::number, SuppPayVc::number, PurchInvVc::number})
    DeleteAllRecords(number);
  EXPECT_THAT(rates(), testing::Each(700));
}

TEST_F(Expenses, LeaveNothingBehindOnceACurrencyIsSettled) {
  tLongDate day = D(2005, 3, 5);
  // Stores and approves an expense without VAT, so that exactly `sum` is owed. The date comes from
  // `day`, which the stories below change between the calls.
  const auto claim = [&](const m4val &sum, const m4val &rate) {
    auto expense = NewRecord<ExpenseVc>();
    expense->TransDate = day;
    expense->PersonCode = "ANN", expense->CurncyCode = "USD", expense->ExchRate = rate;
    AddRow(*expense, {.RowKind = 1, .Account = "5010", .Sum = sum, .VATCode = "0", .VATVal = 0});
    expense = stored(expense);
    EXPECT_TRUE(act(RecordActions::approveExpense, expense));
  };
  const auto pay = [&](std::initializer_list<m4val> sums, const m4val &rate) {
    auto payment = paymentTo("ANN");
    payment->TransDate = day, payment->CurncyCode = "USD", payment->ExchRate = rate;
    // paymentTo has already made a row of 50, so the first amount replaces it and the others get
    // rows of their own.
    RowsOf(*payment)[0].Sum = *sums.begin();
    for (const m4val &sum : std::span(sums).subspan(1))
      AddRow(*payment, {.RowKind = 1, .PersonCode = "ANN", .Sum = sum});
    payment = stored(payment);
    EXPECT_TRUE(act(RecordActions::approvePersonPayment, payment) && act(RecordActions::postPersonPayment, payment));
  };
  // The debt is 1120. The 40 dollars are booked at the rate of the payment, 452, which leaves 668.
  // The last 60 cost 678, so the account would end at -10. As no dollars are owed any more, that
  // rest moves to 7960 as a loss.
  claim(100, 1120);
  pay({40}, 1130);
  EXPECT_EQ(owedOn("2890"), 668) << "something is still owed";
  pay({30, 30}, 1130);
  EXPECT_EQ(owedOn("2890"), 0);
  EXPECT_EQ(owedOn("7960"), -10);
  // The other way round, the claim settles the account: 550 are paid first, then 555 are claimed,
  // and the rest of 5 is a gain on 3960.
  pay({50}, 1100); // in advance
  claim(50, 1110);
  EXPECT_EQ(owedOn("2890"), 0);
  EXPECT_EQ(owedOn("3960"), 5);

  // The entries are stored in this order, so some of them are late.
  enum { claimed, paid };
  using Entry = std::tuple<int, int, m4val, int>; // day of April, what, amount, rate
  // In dollars each story comes out even, but not in home currency: 2020 are claimed against 2040,
  // 2030 and 3040 paid, with 3020 claimed in the last. The difference must be cleared although an
  // entry with an earlier date arrives after later ones.
  const std::vector<Entry> stories[] = {
      {{1, claimed, 100, 1000}, {10, claimed, 100, 1020}, {5, paid, 100, 1020}, {15, paid, 100, 1020}},
      {{1, claimed, 100, 1000}, {10, claimed, 100, 1020}, {15, paid, 100, 1030}, {5, paid, 100, 1000}},
      {{1, claimed, 100, 1000},
       {10, claimed, 100, 1020},
       {15, paid, 100, 1030},
       {20, claimed, 100, 1000},
       {5, paid, 100, 1010},
       {25, paid, 100, 1000}},
  };
  for (const auto &story : stories) {
    for (const auto &[dayOfApril, what, amount, rate] : story) {
      day = D(2005, 4, dayOfApril);
      if (what == claimed)
        claim(amount, rate);
      else
        pay({amount}, rate);
    }
    // The account is at zero after each story, so the next one starts without a rest.
    EXPECT_EQ(owedOn("2890"), 0) << "story " << &story - stories;
  }
}

TEST_F(Expenses, OweTheVatThatNobodyChargedAbroad) {
  // Code 2 becomes the one for which the buyer owes the VAT himself. It is booked on both sides,
  // 12 % of 1000.00 as debit and credit, and the person gets the bare 1000.00.
  RememberedSettings<PurchAccBlock>().VATCode1 = "2";
  const struct {
    const char *currency;
    m4val rate, sum;
  } cases[] = {{"", Blank, 1000}, {"USD", 1000, 100}};
  // 100 dollars at 1000 are 1000.00, so both cases must give the same entries.
  for (const auto &[currency, rate, sum] : cases) {
    auto expense = expenseOf("2");
    expense->CurncyCode = currency, expense->ExchRate = rate;
    RowsOf(*expense)[0].Sum = sum;
    expense = stored(expense);
    EXPECT_EQ(expense->TotalVATVal, 0);
    EXPECT_TRUE(act(RecordActions::approveExpense, expense));
    EXPECT_THAT(ledger(SourceType::expense, expense->SerNr),
                ElementsAre("5010 debit 1000.00", "2642 debit 120.00", "2614 credit 120.00", "2890 credit 1000.00"));
  }
}

TEST_F(Expenses, AreRefused) {
  // A user with nothing but a code. An expense can name him, but it is refused when it is to be
  // approved.
  put(UserVc{.UserCode = "BOB"});
  EXPECT_EQ(refusalOf(expenseOf("")), msg::EnterVATCode);
  EXPECT_EQ(refusalOf(expenseOf("9")), msg::UnknownCode) << "it would count as the usual VAT";
  EXPECT_EQ(refusalOf(with(expenseOf(), &ExpenseVc::PersonCode, "WHO")), msg::UnknownCode);
  EXPECT_EQ(refusalOf(with(with(expenseOf(), &ExpenseVc::PersonCode, "BOB"), &ExpenseVc::OKFlag, 1)),
            texts::Program::PleaseNote);
  auto ofNoKind = with(expenseOf(), &ExpenseVc::OKFlag, 1);
  RowsOf(*ofNoKind)[0].RowKind = 0;
  EXPECT_EQ(refusalOf(ofNoKind), msg::RowWithoutKind);
  EXPECT_EQ(refusalOf(paymentTo("WHO")), msg::UnknownCode);
  EXPECT_EQ(refusalOf(with(paymentTo("ANN"), &PersPayVc::RegDate, tLongDate())), msg::EnterValue);

  EXPECT_EQ(refusalOf(with(with(paymentTo("ANN"), &PersPayVc::PayMode, "X"), &PersPayVc::ApprovedFlag, 1)),
            msg::UnknownCode);

  // Payments to persons have room for one letter of the payment mode. The first mode here is B2, which would become B,
  // another mode.
  PayModesBlock modes[] = {{.PMCode = "B2", .PMAccount = "1910"}, {.PMCode = "B", .PMAccount = "1930"}};
  StoreBlock(PayModesBlock::number, modes, sizeof modes);
  // An empty mode asks ApplyPaymentMode for the usual one, which is the first. As its code does
  // not fit, the field has to stay empty. Cut to B, it would take the money from 1930 instead of
  // 1910.
  auto payment = with(paymentTo("ANN"), &PersPayVc::PayMode, "");
  ApplyPaymentMode(*payment);
  EXPECT_EQ(refusalOf(payment), msg::EnterModeOfPayment);
}

} // namespace
