// Purchase invoices: what they post, why they are refused, and what can still be changed later.
#include "blocks/CompanyBlock.h"
#include "blocks/ControlAccBlock.h"
#include "blocks/LockDatesBlock.h"
#include "blocks/PurchaseBlock.h"
#include "buying.h"
#include "messages/Common.h"
#include "messages/Ledger.h"
#include "messages/Payments.h"
#include "messages/Projects.h"
#include "messages/Purchases.h"
#include "messages/Sales.h"
#include "output/questions.h"
#include "output/runs.h"
#include "registers/POVc.h"
#include "registers/ProjectVc.h"
#include "registers/PurchInvVc.h"
#include "registers/SuppHistVc.h"
#include "registers/TransactionVc.h"
#include "texts/Program.h"
#include "values/Country.h"
#include "values/PurchaseVATKind.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using PurchaseInvoices = Buying;
using T = PurchInvVc;

TEST_F(PurchaseInvoices, PostCostsVatAndDebt) {
  auto struck = cost(999, "X", "NONE");
  struck.Excluded = 1;
  const auto invoice = stored(with(invoiceOf(1224, {cost(800), struck, cost(200, "2", "5010")}), &T::CalcVATVal, 7));
  EXPECT_THAT(ledger(invoice), ElementsAre("4010 debit 800.00", "5010 debit 200.00", "2640 debit 200.00",
                                           "2642 debit 24.00", "2440 credit 1224.00"));
  EXPECT_EQ(open(1), 1224);
  EXPECT_EQ(invoice->PayByDate, D(2005, 3, 11));
  EXPECT_EQ(figures("BOLT"), (SupplierFigures{1224, 1000, 0, 1224}));
  EXPECT_TRUE(Exists(SuppHistVc::By::VIKey, 1));

  const auto cash = with(with(invoiceOf(125, {cost(100)}), &T::InvType, PurchaseInvoiceKind::cash), &T::PayTerm, "B");
  EXPECT_EQ(ledger(stored(cash)).back(), "1930 credit 125.00");
  EXPECT_EQ(figures("BOLT"), (SupplierFigures{1349, 1100, -125, 1224})) << "it was never owed";
  EXPECT_EQ(CountRecordsByKey(T::number, "DueDate"), 1);
}

TEST_F(PurchaseInvoices, ArePaidByWhatIsCorrectedAfterTheirApproval) {
  auto invoice = stored(with(invoiceOf(125, {cost(100)}), &T::PayRef, "12"));
  invoice->DiscDate = {}, invoice->DueDate = D(2005, 5, 5);
  EXPECT_EQ(stored(invoice)->PayByDate, D(2005, 5, 5));

  RememberedSettings<CompanyBlock>().CountryCode = Country::finland;
  invoice->DueDate = D(2005, 6, 6);
  EXPECT_EQ(refusalOf(invoice), 0) << "its reference is older than the rule";
  EXPECT_EQ(refusalOf(with(invoice, &T::PayRef, "1233")), msg::WrongCheckDigit);
  EXPECT_EQ(refusalOf(with(invoice, &T::PayRef, "1232")), 0);
  EXPECT_EQ(Find<T>(1)->PayRef, "1232");
}

TEST_F(PurchaseInvoices, PostTheVatThatWasTypedAndReverseIt) {
  using namespace PurchaseVATKind;
  const struct {
    std::int16_t kind;
    m4val typed, total, input, reversed;
  } cases[] = {{domestic, 240, 1240, 240, 0},          {domestic, 0, 1000, 0, 0},
               {reverseCharge, Blank, 1000, 250, 250}, {reverseCharge, 240, 1000, 240, 240},
               {reverseCharge, 0, 1000, 0, 0},         {noVAT, Blank, 1000, 0, 0}};
  for (const auto &each : cases) {
    SCOPED_TRACE(&each - cases);
    const m4val input = owedOn("2640"), reversed = owedOn("2614"), purchases = figures("BOLT").purchases;
    auto invoice = invoiceOf(each.total, {cost(1000)});
    invoice->VATKind = each.kind, invoice->VATVal = each.typed, invoice->CalcVATVal = 250;
    stored(invoice);
    EXPECT_EQ(input - owedOn("2640"), each.input);
    EXPECT_EQ(owedOn("2614") - reversed, each.reversed);
    EXPECT_EQ(figures("BOLT").purchases - purchases, 1000);
    EXPECT_EQ(owedOn("3740"), 0);
  }
}

TEST_F(PurchaseInvoices, OweTheVatOnImportsOnAnAccountOfItsOwn) {
  for (const char *account : {"2611", "2615", "2645"}) Books::addAccount(account);
  VATCodesBlock codes[] = {
      {.VATCode = "1", .NetPrc = 25, .GrossPrc = Blank, .OutputVATAcc = "2611", .InputVATAcc = "2640"},
      {.VATCode = "R", .NetPrc = 25, .GrossPrc = Blank, .InputVATAcc = "2645"},
      {.VATCode = "I", .NetPrc = 25, .GrossPrc = Blank, .OutputVATAcc = "2615", .InputVATAcc = "2645"}};
  StoreBlock(VATCodesBlock::number, codes, sizeof codes);
  auto invoice = invoiceOf(700, {cost(400), cost(200, "R"), cost(100, "I")});
  invoice->VATKind = PurchaseVATKind::reverseCharge;
  EXPECT_THAT(ledger(stored(invoice)),
              ElementsAre("4010 debit 400.00", "4010 debit 200.00", "4010 debit 100.00", "2640 debit 100.00",
                          "2645 debit 75.00", "2614 credit 150.00", "2615 credit 25.00", "2440 credit 700.00"));
}

TEST_F(PurchaseInvoices, AreRefused) {
  put(ProjectVc{.Code = "DONE", .Closed = 1});
  auto closed = Find<AccountVc>("6570");
  closed->Closed = 1;
  StoreRecord(closed);
  const auto good = [] { return invoiceOf(125, {cost(100)}); };
  const auto row = [&](auto field, const char *value) {
    auto invoice = good();
    invoice.rows()[0].*field = value;
    return invoice;
  };
  stored(good());
  stored(with(good(), &T::OKFlag, 0));
  stored(crediting(-1, good()));
  stored(inDollars(100, 1000));
  const std::pair<Record<T>, int> cases[] = {
      {with(good(), &T::VECode, ""), msg::EnterSupplier},
      {with(good(), &T::VECode, "WHO"), msg::UnknownCode},
      {with(good(), &T::CurncyCode, "USD"), msg::WrongCurrency},
      {with(good(), &T::ExchRate, 900), msg::CurrencyNotValid},
      {with(good(), &T::InvTotal, 120), msg::RowsDoNotBalance},
      {with(good(), &T::PrelFlag, 1), msg::PreliminaryAndFinal},
      {with(good(), &T::CredAccount, "NONE"), texts::Program::PleaseNote},
      {with(invoiceOf(125, {cost(100, "")}), &T::VATVal, 25), msg::EnterVATCode},
      {row(&T::Row::Account, ""), msg::EnterAccount},
      {row(&T::Row::Account, "NONE"), msg::UnknownAccount},
      {row(&T::Row::Account, "6570"), msg::ClosedAccountOrObject},
      {row(&T::Row::VATCode, "X"), msg::UnknownCode},
      {row(&T::Row::ItemCode, "NUT"), msg::EnterValue},
      {row(&T::Row::PRCode, "NONE"), msg::ProjectMissing},
      {row(&T::Row::PRCode, "DONE"), msg::ProjectClosed},
      {crediting(9, good()), msg::CreditedInvoiceMissing},
      {crediting(2, good()), msg::InvoiceNotApproved},
      {crediting(3, good()), msg::CreditNoteCannotBeCredited},
      {crediting(4, good()), msg::InvoiceOfOtherSupplier},
  };
  for (const auto &each : cases) EXPECT_EQ(refusalOf(Record<T>(each.first)), each.second) << "case " << &each - cases;
  EXPECT_EQ(CountRecords(TransactionVc::number), 3);
  EXPECT_EQ(refusalOf(crediting(1, row(&T::Row::Account, "6570"))), 0) << "it was open then";

  ControlAccBlock control[] = {{.Kind = 2, .AccNumber = "5010"}};
  StoreBlock(ControlAccBlock::number, control, sizeof control);
  RememberedSettings<PurchAccBlock>().CtrlClosed = 1;
  EXPECT_EQ(refusalOf(row(&T::Row::Account, "5010")), msg::ControlAccount);

  RememberedSettings<PurchaseBlock>().NeedAttest = 1;
  EXPECT_FALSE(act(RecordActions::approvePurchaseInvoice, Find<T>(2)));
  EXPECT_EQ(shownMessages.at(0).number, msg::EnterApprover);
  EXPECT_EQ(Find<T>(2)->Settled, 1) << "a draft is not open";

  PurchAccBlock accounts = Settings<PurchAccBlock>();
  accounts.DiscAcc = "NONE";
  EXPECT_NE(StoreSettings(accounts), 0);
}

TEST_F(PurchaseInvoices, PreliminaryOnesWaitOnTheirOwnAccount) {
  auto invoice = stored(with(with(invoiceOf(125, {cost(100)}), &T::OKFlag, 0), &T::PrelFlag, 1));
  EXPECT_EQ(owedOn("2441"), 125);
  EXPECT_FALSE(MayDeleteRecord(T::number, invoice.buffer(), false));

  invoice->SerNr = 77, invoice->PrelFlag = 0;
  invoice->InvTotal = 250, invoice.rows()[0].Sum = 200;
  invoice = stored(invoice);
  EXPECT_EQ(invoice->SerNr, 1);
  EXPECT_EQ(owedOn("2441"), 250);

  invoice.rows()[0].Account = "5010";
  invoice = stored(invoice);
  EXPECT_TRUE(act(RecordActions::approvePurchaseInvoice, invoice));
  EXPECT_THAT(ledger(invoice),
              ElementsAre("5010 debit 200.00", "2440 credit 250.00", "4010 credit 200.00", "2441 debit 250.00"));
  EXPECT_EQ(Find<TransactionVc>(SourceType::purchaseInvoice, 1).rows()[2].VATCode, "1")
      << "or VAT reports would keep it";
  EXPECT_EQ(open(1), 250);
}

TEST_F(PurchaseInvoices, PreliminaryOnesOfAClearedYearChangeOnlyWhenTheyAreApproved) {
  auto invoice = stored(with(with(invoiceOf(125, {cost(100)}), &T::OKFlag, 0), &T::PrelFlag, 1));
  DeleteRecordById(Find<TransactionVc>(SourceType::preliminaryPurchaseInvoice, invoice->SerNr));
  RememberedSettings<LockDatesBlock>().DeletionDate = invoice->TransDate;
  invoice.rows()[0].Account = "5010";
  EXPECT_EQ(refusalOf(invoice), msg::DateLocked);
  invoice->OKFlag = 1, invoice->TransDate = DateAddDays(invoice->TransDate, 1);
  EXPECT_THAT(ledger(stored(invoice)),
              ElementsAre("5010 debit 100.00", "2440 credit 125.00", "4010 credit 100.00", "2441 debit 125.00"));
}

TEST_F(PurchaseInvoices, CreditNotesTakeTheDebtAsItWasPosted) {
  stored(with(inDollars(100, 1000), &T::CredAccount, "2442"));
  const auto creditNote = stored(crediting(1, inDollars(40, 900)));
  EXPECT_THAT(ledger(creditNote), ElementsAre("4010 USD -40.00 credit 360.00", "2640 credit 90.00", "2614 debit 90.00",
                                              "2442 USD 40.00 debit 400.00", "3960 credit 40.00"));
  EXPECT_EQ(open(1), 60);
  EXPECT_EQ(open(2), 0);

  stored(crediting(-1, inDollars(10, 900)));
  EXPECT_EQ(open(3), -10);
  EXPECT_EQ(figures("OHIO").payables, 510);

  RememberedSettings<LockDatesBlock>().DeletionDate = D(2005, 12, 31);
  EXPECT_FALSE(MayDeleteRecord(T::number, creditNote.buffer(), false)) << "a restore would open its invoice again";
}

// An old purchase invoice stays while its order waits for more goods. Otherwise the next invoice for the order would
// include the same amounts again. In companies without goods receipts no order is ever closed, so orders without any
// receipt do not count.
TEST_F(PurchaseInvoices, OfOldYearsStayWhileTheirOrderWaitsForGoods) {
  put(POVc{.SerNr = 7, .VECode = "BOLT", .OpenFlag = 1});
  auto invoice = stored(with(invoiceOf(125, {cost(100)}), &T::PONr, 7));
  invoice->RestVal = 0; // it is paid
  StoreRecord(invoice);
  RememberedSettings<LockDatesBlock>().DeletionDate = D(2005, 12, 31);
  EXPECT_TRUE(MayDeleteRecord(T::number, invoice.buffer(), false));
  auto order = Find<POVc>(7);
  AddRow(*order, {.RowKind = 1, .Qty = 5, .ReceivedQty = 1});
  StoreRecord(order);
  EXPECT_FALSE(MayDeleteRecord(T::number, invoice.buffer(), false));
  order->OpenFlag = 0;
  StoreRecord(order);
  EXPECT_TRUE(MayDeleteRecord(T::number, invoice.buffer(), false));
}

TEST_F(PurchaseInvoices, ACopyIsANewOne) {
  stored(inDollars(100, 800));
  auto creditNote = crediting(1, inDollars(40, 800));
  creditNote->PayRef = "1234", creditNote->Attest = "ANN", creditNote->InvoiceNr = "A-1", creditNote->PayStop = 1;
  AddRow(*creditNote, {.RowKind = PurchaseRow::credited});
  creditNote = stored(creditNote);
  DuplicateRecord(T::number, creditNote.buffer());
  EXPECT_TRUE(creditNote->PayRef.empty() && creditNote->Attest.empty() && creditNote->InvoiceNr.empty());
  EXPECT_FALSE(creditNote->PayStop);
  EXPECT_TRUE(creditNote->CredInv == -1 && creditNote.rows().size() == 1 && IsCreditNote(*creditNote));
  EXPECT_EQ(creditNote->ExchRate, 100) << "that of its day";
}

TEST_F(PurchaseInvoices, KeepWhatWasPostedAndArePostedAgain) {
  RememberedSettings<PostingBlock>().PostPurchInv = 0;
  auto invoice = stored(with(invoiceOf(125, {cost(100)}), &T::RestVal, 5));
  invoice->InvTotal = invoice->RestVal = invoice.rows()[0].Sum = 1;
  invoice->OKFlag = 0, invoice->InvoiceNr = "A-1", invoice->PayStop = 1;
  stored(invoice);
  invoice = Find<T>(1);
  EXPECT_THAT((std::array{invoice->InvTotal, invoice->RestVal, invoice.rows()[0].Sum}), ElementsAre(125, 125, 100));
  EXPECT_TRUE(invoice->OKFlag && invoice->PayStop && invoice->InvoiceNr == "A-1");
  EXPECT_THAT(ledger(invoice), IsEmpty());

  RememberedSettings<PostingBlock>().PostPurchInv = 1;
  stored(with(invoiceOf(125, {cost(100)}), &T::OKFlag, 0));
  RcVc spec{.Opt1 = T::number};
  PostingMaintenances()[0].body(spec);
  EXPECT_THAT(std::exchange(questionOfRun, {}).str(), testing::EndsWith(" 1")) << "a draft is not asked for";
  currentRun.*HasAgreed = 1;
  for (int time = 0; time < 2; time++) PostingMaintenances()[0].body(spec);
  currentRun = {};
  EXPECT_EQ(owedOn("2440"), 125);
  EXPECT_EQ(figures("BOLT").payables, 125);
}

} // namespace
