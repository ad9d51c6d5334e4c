// Invoices: what they are refused for, how they are approved, and how they come from text files.
#include "blocks/ControlAccBlock.h"
#include "blocks/CreditLimitBlock.h"
#include "blocks/DownPaymentBlock.h"
#include "blocks/InterestBlock.h"
#include "blocks/LockDatesBlock.h"
#include "blocks/ObjTypeCheckBlock.h"
#include "definitions/passwords.h"
#include "ledger/money/vat.h"
#include "ledger/stock/quantities.h"
#include "messages/Common.h"
#include "messages/Import.h"
#include "messages/Ledger.h"
#include "messages/Posting.h"
#include "messages/Sales.h"
#include "messages/Stock.h"
#include "modules/sales/receipts.h"
#include "modules/sales/statistics.h"
#include "modules/selling.h"
#include "registers/CustHistVc.h"
#include "registers/InvSourceVc.h"
#include "registers/ObjectVc.h"
#include "registers/PayTermsVc.h"
#include "registers/UserVc.h"
#include "texts/SalesDocuments.h"
#include "values/PaymentTermsKind.h"
#include "values/SerialMode.h"

#include <random>

using testing::Contains;
using testing::ElementsAre;
using testing::FieldsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

// Tests of sales invoices share these shortcuts. Several of them name documents by plain numbers
// such as 1 or 2, so they rely on numbering that starts at 1 and on refused invoices taking no
// number. An invoice stored earlier in such a test shifts the numbers after it.
class Invoices : public Selling {
protected:
  // The period is March 2005. A document dated outside it is missing from these figures, so a test
  // that moves a date has to ask for another period.
  static CustomerFigures ofCustomer(std::string_view code) {
    return StatisticsOfCustomer(code, D(2005, 3, 1), D(2005, 3, 31));
  }
  // An empty customer is the default and gives the item's figures without naming one.
  // CountForWhoOrderedAndWhoPays passes a code to look at one customer's share.
  static ItemFigures ofItem(std::string_view code, std::string_view customer = {}) {
    return StatisticsOfItem(code, D(2005, 3, 1), D(2005, 3, 31), customer);
  }
  // The action gets the id and works on the stored record, so the caller's copy does not show the
  // result. Read the invoice again with Find before checking what the approval has filled in.
  static bool approve(const Record<InvoiceVc> &invoice) {
    return RunRecordAction(RecordActions::approveInvoice, InvoiceVc::number, invoice.id);
  }
};

// ---- checks of invoices ---------------------------------------------------------------------------------------------

TEST_F(Invoices, OnCreditWaitForACustomerWhoOwesTooMuch) {
  Change<CreditLimitBlock>([](auto &checks) { checks.CreditLimitOnInv = 1; });
  Change<SalesAccBlock>([](auto &accounts) { accounts.OnAccAcc = "2440"; });
  Change<CustVc>("ACME", [](auto &customer) { customer.CreditLimit = 5000, customer.OnAccount = 1; });
  // This debt of 10000 is twice the limit of 5000. The invoices tried below are tiny, so it is the
  // old debt that decides about them.
  stored(invoiceOf({sold("WORK", 1, 10000, "0")}));
  const auto refusalOfKind = [](std::int16_t kind) {
    auto invoice =
        kind == InvoiceKind::credit ? creditNoteOf(1, {sold("WORK", 1, 10)}) : invoiceOf({sold("WORK", 1, 10)});
    // The type is set after the document is built, as invoiceOf serves for three of the four
    // kinds. Credit notes need their own builder because their rows have to lead to invoice 1.
    invoice->InvType = kind;
    return refusalOf(invoice);
  };
  EXPECT_EQ(refusalOfKind(InvoiceKind::invoice), msg::OverCreditLimit);
  for (const auto kind : {InvoiceKind::credit, InvoiceKind::cash, InvoiceKind::interest})
    EXPECT_EQ(refusalOfKind(kind), 0) << "what he owes does not grow by new sales";

  // The payment names no invoice, so invoice 1 stays open with 10000. The check has to set the
  // 20000 against it, which leaves the customer 10000 in credit and lets the last invoice pass.
  auto receipt = NewRecord<ReceiptVc>();
  receipt->OKFlag = 1;
  AddRow(*receipt, {.RowKind = ReceiptRow::payment,
                    .InvNr = NoInvoice,
                    .PaidDate = receipt->TransDate,
                    .CustCode = "ACME",
                    .RecVal = 20000});
  ASSERT_EQ(InsertRecord(receipt), 0);
  EXPECT_EQ(refusalOfKind(InvoiceKind::invoice), 0) << "he has paid without naming his invoice";
}

TEST_F(Invoices, PaidAtOnceAreCreditedUpToTheirTotal) {
  auto cash = invoiceOf({sold("WORK", 1, 100, "0")});
  cash->InvType = InvoiceKind::cash;
  stored(cash);
  // A credit note that is not refused stays stored and counts for the next call. Of 100, the first
  // 60 leave 40, so another 60 is refused and 40 still fits. The order of the three calls matters.
  const auto refusalToCredit = [](int amount) { return refusalOf(creditNoteOf(1, {sold("WORK", 1, amount, "0")})); };
  EXPECT_EQ(refusalToCredit(60), 0);
  EXPECT_EQ(refusalToCredit(60), texts::SalesDocuments::CreditedAlready);
  EXPECT_EQ(refusalToCredit(40), 0);

  // With VAT, two cost 46.25 together, and 23.13 each. Both can be credited one by one, although that is a cent more.
  auto pair = invoiceOf({sold("WORK", 2, "18.50"_m)});
  pair->InvType = InvoiceKind::cash;
  const std::int32_t ofBoth = stored(pair)->SerNr;
  // Two credits of 23.13 make 46.26 against a total of 46.25, and the second must still pass. The
  // third finds nothing left. The unary plus makes the message number an int like the zeros, as a
  // braced list in a loop needs one element type.
  for (const int refusal : {0, 0, +texts::SalesDocuments::CreditedAlready})
    EXPECT_EQ(refusalOf(creditNoteOf(ofBoth, {sold("WORK", 1, "18.50"_m)})), refusal);

  // Totals are rounded to whole units here: 109 for two, and 55 for each that is credited.
  RememberedSettings<RoundOffBlock>().TotalRounding = 0;
  // The sum of 109.34 becomes 109, while 54.67 becomes 55, so two credits reach 110. The tolerance
  // must therefore grow with the rounding of totals, as a cent would not be enough here.
  auto rounded = invoiceOf({sold("WORK", 2, "54.67"_m, "0")});
  rounded->InvType = InvoiceKind::cash;
  const std::int32_t number = stored(rounded)->SerNr;
  for (const int refusal : {0, 0, +texts::SalesDocuments::CreditedAlready})
    EXPECT_EQ(refusalOf(creditNoteOf(number, {sold("WORK", 1, "54.67"_m, "0")})), refusal);

  // Document 2 is the credit note of 60, and together with the one of 40 it has used up invoice 1.
  // When it is posted again, its own amount must not be counted a second time, as 60 + 60 + 40
  // would exceed the 100. The unapproved copy stands in for the state before the approval.
  auto posted = Find<InvoiceVc>(2);
  auto draft = posted;
  draft->OKFlag = 0;
  DeleteRecordById(Find<TransactionVc>(SourceType::invoice, 2));
  EXPECT_EQ(ValidateRecord(InvoiceVc::number, posted.buffer(), draft.buffer(), Occasion::postedAgain), 0);
}

TEST_F(Invoices, AreRefusedAtTheFieldThatIsWrong) {
  Put(CustVc{.Code = "OTHER"});
  Put(CustVc{.Code = "BRANCH", .InvCustCode = "ACME"});
  Change<AccountVc>("3020", [](auto &account) { account.VATCode = "2"; });
  Change<SalesAccBlock>([](auto &settings) { settings.CheckRowAccountVat = 1; });
  stored(invoiceOf({sold("WORK", 1, 100)}));
  stored(creditNoteOf(1, {sold("WORK", 1, 20)}));
  // A draft with the number 0, as its OKFlag is not set. The case that credits invoice 0 needs it
  // to get "not approved" instead of "missing".
  Put(InvoiceVc{.SerNr = 0, .CustCode = "ACME"});
  Change<LockDatesBlock>([](auto &dates) { dates.SubLedgerLockDate = D(2005, 1, 31); });
  Change<CreditLimitBlock>([](auto &checks) { checks.CreditLimitOnInv = 1; });

  // Both helpers give a pair of offset and row, where the row -1 means a field outside the rows.
  // The loop brings errorPosition into the same form before it compares.
  const auto field = [](auto field) { return std::tuple(OffsetOf(field), -1); };
  const auto cell = [](int row, auto column) { return std::tuple(OffsetOf(column), row); };
  // Makes a credit note of the invoice by replacing its first row with one that names the credited
  // invoice in OrdRow. That is why these cases expect the fault in row 0, while the cases with a
  // wrong sales row spoil row 1 and prove that the row is reported correctly.
  const auto credits = [](InvoiceVc &invoice, int number) {
    invoice.InvType = InvoiceKind::credit;
    RowsOf(invoice)[0] = {.RowKind = SalesRow::credited, .OrdRow = number};
  };
  // Each case spoils one thing in an otherwise valid invoice. The last one has to stay last,
  // because it lowers the credit limit of the stored customer and not just of the invoice. ACME
  // then owes 125 from invoice 1 less 25 from credit note 2, which is 100 and one cent over 99.99.
  // The invoice itself names BRANCH, whose invoices go to ACME.
  const struct {
    int message;
    std::tuple<int, int> place;
    std::function<void(InvoiceVc &)> spoil;
  } cases[] = {
      {msg::DateLocked, field(&InvoiceVc::TransDate), [](auto &i) { i.TransDate = D(2005, 1, 31); }},
      {msg::EnterCustomer, field(&InvoiceVc::CustCode), [](auto &i) { i.CustCode = ""; }},
      {msg::UnknownCode, field(&InvoiceVc::CustCode), [](auto &i) { i.CustCode = "NOBODY"; }},
      {msg::CurrencyNotValid, field(&InvoiceVc::CurncyCode), [](auto &i) { i.CurncyCode = "XXX"; }},
      {msg::CurrencyNotValid, field(&InvoiceVc::ExchRate), [](auto &i) { i.ExchRate = 900; }},
      {msg::CreditedInvoiceMissing, cell(0, &Row::OrdRow), [&](auto &i) { credits(i, 77); }},
      {msg::CreditNoteCannotBeCredited, cell(0, &Row::OrdRow), [&](auto &i) { credits(i, 2); }},
      {msg::InvoiceNotApproved, cell(0, &Row::OrdRow), [&](auto &i) { credits(i, 0); }},
      {msg::OtherCustomer, cell(0, &Row::OrdRow), [&](auto &i) { credits(i, 1), i.CustCode = "OTHER"; }},
      {msg::WrongCurrency, cell(0, &Row::OrdRow), [&](auto &i) { credits(i, 1), i.CurncyCode = "USD"; }},
      {msg::UnknownCode, cell(1, &Row::ArtCode), [](auto &i) { RowsOf(i)[1].ArtCode = "NOTHING"; }},
      {msg::EnterVATCode, cell(1, &Row::VATCode), [](auto &i) { RowsOf(i)[1].VATCode = ""; }},
      {msg::UnknownObjects, cell(1, &Row::Objects), [](auto &i) { RowsOf(i)[1].Objects = "NOWHERE"; }},
      {msg::VATCodeOfAccountDiffers, cell(1, &Row::VATCode), [](auto &i) { RowsOf(i)[1].SalesAcc = "3020"; }},
      {msg::UnknownAccount, cell(1, &Row::SalesAcc), [](auto &i) { RowsOf(i)[1].SalesAcc = "3999"; }},
      {msg::OverCreditLimit, field(&InvoiceVc::CustCode),
       [](auto &i) { i.CustCode = "BRANCH", Change<CustVc>("ACME", [](auto &c) { c.CreditLimit = "99.99"_m; }); }},
  };
  for (const auto &[message, place, spoil] : cases) {
    SCOPED_TRACE(message);
    auto invoice = invoiceOf({sold("WORK", 1, 100), sold("WORK", 1, 100)});
    spoil(*invoice);
    shownMessages.clear();
    EXPECT_EQ(InsertRecord(invoice), -1);
    // ElementsAre demands exactly one message, so a fault must not set off others in its wake.
    EXPECT_THAT(shownMessages, ElementsAre(testing::Field(&ShownMessage::number, message)));
    const bool inRow = errorPosition.field == OffsetOf(&InvoiceVc::Rows);
    // The plus signs turn the members into int values, so that both branches have the same tuple
    // type.
    EXPECT_EQ(inRow ? std::tuple(+errorPosition.column, +errorPosition.row) : std::tuple(+errorPosition.field, -1),
              place);
    EXPECT_EQ(invoice->SerNr, -1);
  }
  // These are the postings of invoice 1 and credit note 2. None of the refused invoices has left
  // one behind.
  EXPECT_EQ(CountRecords(TransactionVc::number), 2);

  // With an order number, the invoice passes although ACME is still over the limit from the last
  // case. Its number 3 follows directly on 2, after sixteen refusals.
  auto delivered = invoiceOf({sold("WORK", 1, 100)});
  delivered->OrderNr = 5;
  EXPECT_EQ(stored(delivered)->SerNr, 3) << "also over the limit, and no number was lost";
}

TEST_F(Invoices, AreApprovedOnlyWithWhatExistsAndWithQuantities) {
  // Rows of item A without a quantity. The cases take away the sum as well, and then either the
  // price or the link to an order row, to find out when the quantity is really demanded: only the
  // row that keeps its price and has no order row is refused.
  const auto scanned = with(sold("A", 1, 100), &Row::Quant, Blank);
  const struct {
    int message;
    Row row;
  } cases[] = {
      {texts::SalesDocuments::EnterQuantity, with(scanned, &Row::Sum, Blank)},
      {0, with(with(scanned, &Row::Sum, Blank), &Row::Price, Blank)},
      {0, with(with(scanned, &Row::Sum, Blank), &Row::OrdRow, 3)},
      {msg::UnknownCode, sold("WORK", 1, 100, "9")},
      {0, sold("WORK", 1, 100, "2")},
  };
  // Nothing has been received here, so rows with A could otherwise be refused for lack of stock
  // instead of for the fault under test.
  Change<StockBlock>([](auto &stock) { stock.CheckStockOnApproval = 0; });
  for (const auto &[message, row] : cases) {
    auto invoice = invoiceOf({row});
    EXPECT_EQ(refusalOf(invoice), message);
    // The same rows are tried again as a draft. Even an unknown VAT code may wait there until the
    // approval.
    invoice->OKFlag = 0;
    EXPECT_EQ(refusalOf(invoice), 0) << "a draft may lack it";
  }
  // Storing no rows empties the whole list of VAT codes. The code 9, refused a moment ago, passes
  // now.
  StoreBlockHandle(VATCodesBlock::number, {});
  EXPECT_EQ(refusalOf(invoiceOf({sold("WORK", 1, 100, "9")})), 0) << "without VAT codes none is unknown";

  const Row row = sold("WORK", 1, 100);
  // The sales account of the row becomes a control account. That alone refuses nothing. The
  // invoice is refused once CtrlClosed is set, so the two settings work only together.
  ControlAccBlock control[] = {{.Kind = 1, .AccNumber = row.SalesAcc}};
  StoreBlock(ControlAccBlock::number, control, sizeof control);
  EXPECT_EQ(refusalOf(invoiceOf({row})), 0);
  Change<SalesAccBlock>([](auto &settings) { settings.CtrlClosed = 1; });
  EXPECT_EQ(refusalOf(invoiceOf({row})), msg::ControlAccount);
}

TEST_F(Invoices, NeedTheObjectTypesOfTheirAccounts) {
  // Sales on accounts from 3000 to 3999 need an object of the type DEP. The object may come from
  // the row, the document or the item, and the steps below add these sources one after the other.
  // Each step builds on the records changed before it.
  ObjTypeCheckBlock rules[] = {{.OTCode = "DEP", .Accounts = "3000:3999"}};
  StoreBlock(ObjTypeCheckBlock::number, rules, sizeof rules);
  Put(ObjectVc{.Code = "D1", .OTCode = "DEP"});
  Put(ObjectVc{.Code = "D2", .OTCode = "DEP"});
  const auto invoice = invoiceOf({sold("WORK", 1, 100)});
  EXPECT_EQ(refusalOf(invoice), msg::AccountNeedsObjectType);
  auto own = invoice;
  own.rows()[0].Objects = "D1";
  EXPECT_EQ(refusalOf(own), 0);
  auto ofDocument = invoice;
  ofDocument->Objects = "D1";
  EXPECT_EQ(refusalOf(ofDocument), 0);
  // From here on the item brings D2 by itself. The document with D1 then has two objects of the
  // type DEP, which is accepted because they come from different lists.
  Change<ItemVc>("WORK", [](auto &item) { item.Objects = "D2"; });
  EXPECT_EQ(refusalOf(invoice), 0) << "that of the item";
  EXPECT_EQ(refusalOf(ofDocument), 0) << "several are no fault";
  ofDocument->Objects = "D1,D2";
  EXPECT_EQ(refusalOf(ofDocument), msg::ObjectsOfSameType) << "unless they stand in one list";
  EXPECT_EQ(shownMessages[0].text, "");
  // The document still has the same list D1,D2, but now the customer has it too. The message then
  // names the customer, so that the user looks in the right record.
  Change<CustVc>("ACME", [](auto &customer) { customer.Objects = "D1,D2"; });
  EXPECT_EQ(refusalOf(ofDocument), msg::ObjectsOfSameType);
  EXPECT_EQ(shownMessages[0].text, " (ACME: D1,D2)") << "nobody has typed them";
  // The row and the item have the same list here, so the item is named. ACME keeps its own list
  // from the step before, which must not be blamed for this row.
  own.rows()[0].Objects = "D2,D1";
  Change<ItemVc>("WORK", [](auto &item) { item.Objects = "D2,D1"; });
  EXPECT_EQ(refusalOf(own), msg::ObjectsOfSameType);
  EXPECT_EQ(shownMessages[0].text, " (WORK: D2,D1)");
}

// The rate of a VAT code cannot be changed when an approved invoice has the code, as the invoice is printed and
// credited with that rate.
TEST_F(Invoices, KeepTheRatesOfTheirVatCodes) {
  AddRules(VatCodeRules());
  stored(invoiceOf({sold("WORK", 1, 100, "2")}));
  // Codes are stored as one block, so a new rate means copying all rows, changing one and storing
  // the whole list. The callers judge the result by the messages and by the rate that is valid
  // afterwards.
  const auto changed = [](std::string_view code, const m4val &rate) {
    const auto stored = SettingsRows<VATCodesBlock>();
    std::vector<VATCodesBlock> codes(stored.begin(), stored.end());
    for (VATCodesBlock &one : codes)
      if (one.VATCode == code) one.NetPrc = rate;
    shownMessages.clear();
    return StoreBlock(VATCodesBlock::number, codes.data(), static_cast<int>(codes.size() * sizeof codes[0]));
  };
  changed("2", 13);
  ASSERT_EQ(shownMessages.size(), 1u);
  EXPECT_EQ(shownMessages[0].number, texts::SalesDocuments::VATCodeInUse);
  EXPECT_EQ(GetVatRate("2", false), 12);
  changed("1", 24);
  EXPECT_EQ(GetVatRate("1", false), 24) << "nothing was approved with it";
  for (const int impossible : {250, -25}) {
    changed("1", impossible);
    EXPECT_EQ(shownMessages.at(0).number, texts::SalesDocuments::NoVATPercentage);
  }
}

// For 25 percent VAT, `NetPrc` is 25 and `GrossPrc` has to be 20, the share of VAT in a price that includes it. With 25
// in both, a price of 3,430 would include 857.50 VAT instead of 686.
TEST_F(Invoices, HaveTheSameVatInPricesWithIt) {
  // Stored before there was a check.
  std::vector<VATCodesBlock> codes = {{.VATCode = "1", .NetPrc = 25, .GrossPrc = 25}};
  const auto store = [&] {
    shownMessages.clear();
    StoreBlock(VATCodesBlock::number, codes.data(), static_cast<int>(codes.size() * sizeof codes[0]));
    return shownMessages.empty() ? 0 : shownMessages.back().number;
  };
  // This has to come before AddRules. With the rules in place, the share of 25 for a rate of 25
  // would be refused and the test would have no old code to start from.
  store();
  AddRules(VatCodeRules());
  // The right share for 12 percent is 12 / 112, or 10.71 when rounded. A blank share is accepted
  // as not entered, but a zero is a value: it is right for a rate of 0 and wrong for 12.
  const struct {
    m4val net, gross;
    int message;
  } added[] = {{12, "10.71"_m, 0},
               {12, Blank, 0},
               {0, 0, 0},
               {12, "10.5"_m, texts::SalesDocuments::WrongShareOfGross},
               {12, 0, texts::SalesDocuments::WrongShareOfGross}};
  for (const auto &[net, gross, message] : added) {
    // Cutting the list to one row drops the code of the previous case and keeps the old wrong one,
    // which must not stand in the way while nobody changes it.
    codes.resize(1), codes.push_back({.VATCode = "2", .NetPrc = net, .GrossPrc = gross});
    EXPECT_EQ(store(), message) << "the old code holds up nothing";
  }
  // Once the old code itself is changed, it is checked like a new one. For 24 percent the share
  // would be 24 / 124, about 19.35, and not 25.
  codes = {{.VATCode = "1", .NetPrc = 24, .GrossPrc = 25}};
  EXPECT_EQ(store(), texts::SalesDocuments::WrongShareOfGross);
}

// A VAT code cannot be deleted while documents have it. A draft would otherwise be approved with the VAT of another
// code.
TEST_F(Invoices, AndOthersKeepTheVatCodesThatTheyName) {
  AddRules(VatCodeRules());
  const auto stored = SettingsRows<VATCodesBlock>();
  const std::vector<VATCodesBlock> codes(stored.begin(), stored.end());
  // Tries to store the list without the code and then looks whether the code is still there. If it
  // has gone, the full list is stored again, so that each call starts with the same codes. After a
  // refusal there is nothing to restore.
  const auto mayRemove = [&](std::string_view removed) {
    std::vector<VATCodesBlock> others = codes;
    std::erase_if(others, [&](const VATCodesBlock &code) { return code.VATCode == removed; });
    shownMessages.clear();
    StoreBlock(VATCodesBlock::number, others.data(), static_cast<int>(others.size() * sizeof others[0]));
    if (VatCodeExists(removed)) return false;
    StoreBlock(VATCodesBlock::number, const_cast<VATCodesBlock *>(codes.data()),
               static_cast<int>(codes.size() * sizeof codes[0]));
    return true;
  };
  ASSERT_TRUE(mayRemove("2"));
  Record<ProFormaVc> proForma;
  AddRow(*proForma, {.VATCode = "2"});
  StoreRecord(proForma);
  EXPECT_FALSE(mayRemove("2"));
  EXPECT_THAT(shownMessages.at(0).text, HasSubstr("2, Pro forma"));
  // The pro forma has to go first. Otherwise it would hold the code by itself, and the refusal
  // below would prove nothing about the order.
  DeleteRecordById(proForma);
  Record<POVc> order;
  AddRow(*order, {.VATCode = "2"});
  StoreRecord(order);
  EXPECT_FALSE(mayRemove("2"));
}

TEST_F(Invoices, FreightWithoutACodeHasTheVatThatIsPosted) {
  // The default codes for the two kinds of sale differ, and for kind 0 the default is also not the
  // code of the row. Freight that took its VAT from the wrong place would thus be noticed.
  Change<SalesAccBlock>([](auto &accounts) { accounts.VATCode0 = "2", accounts.VATCode1 = "0"; });
  for (const std::int16_t salesKind : {0, 1}) {
    auto invoice = invoiceOf({sold("WORK", 1, 100, salesKind ? "0" : "1")});
    invoice->InclVAT = 1;
    invoice->SalesKind = salesKind;
    invoice->FrPrice = 50;
    invoice->FrAcc = "3020";
    // 3740 is the rounding account, which takes what is left when total and postings disagree. A
    // price of 50 contains 5.36 VAT at 12 percent but 10 at 25 percent, so working with one rate
    // and posting with the other would leave 4.64 there.
    EXPECT_THAT(ledger(stored(invoice)), Not(Contains(HasSubstr("3740")))) << salesKind;
  }
}

TEST_F(Invoices, SellOnlyWhatIsInStock) {
  Change<StockBlock>([](auto &stock) { stock.CheckStockOnApproval = 1; });
  receive("A", 5, 30);
  receive("B", 5, 7);
  // A kit consists of two A and one B, and five of each are in stock. Three kits need six A. Two
  // kits need four, so two more A are one too many. The quantities add up over the rows, and the
  // row that goes beyond the stock is the one reported: in the second case 3 + 3 fails at row 2,
  // not at row 0.
  const struct {
    std::vector<Row> rows;
    int refusedRow;
  } cases[] = {
      {{sold("A", 6, 1)}, 0},
      {{sold("A", 3, 1), sold("B", 5, 1), sold("A", 3, 1)}, 2},
      {{sold("KIT", 3, 1)}, 0},
      {{sold("KIT", 2, 1), sold("A", 2, 1)}, 1},
  };
  for (const auto &[rows, refusedRow] : cases) {
    EXPECT_EQ(refusalOf(invoiceOf(rows)), msg::NotEnoughInStock);
    EXPECT_EQ(errorPosition.row, refusedRow);
  }
  // Two kits and one A use up exactly five A. The 99 hours of work need no stock, and the 99 A
  // with an order row are not taken from it again.
  stored(invoiceOf({sold("KIT", 2, 1), sold("A", 1, 1), sold("WORK", 99, 1), with(sold("A", 99, 1), &Row::OrdRow, 0)}));
  EXPECT_EQ(GetStockLevel("A").InStock, 0);
  stored(creditNoteOf(1, {sold("A", 2, 1), sold("A", 1, 1)}));
  EXPECT_EQ(GetStockLevel("A").InStock, 3);
}

TEST_F(Invoices, FollowSerialNumbers) {
  Change<ItemVc>("A", [](auto &item) { item.SerialMode = SerialMode::oneForEachUnit; });
  receive("A", 1, 30, "X1");
  // The quantity can be given because a number that stands for one unit must be refused with two.
  const auto unit = [](const char *number, int quantity = 1) {
    return with(sold("A", quantity, 100), &Row::SerialNr, number);
  };
  EXPECT_EQ(refusalOf(invoiceOf({unit("")})), msg::EnterSerialNumber);
  EXPECT_EQ(refusalOf(invoiceOf({unit("X2")})), msg::SerialNumberNotInStock);
  EXPECT_EQ(refusalOf(invoiceOf({unit("X1", 2)})), msg::SerialNumberQuantity);
  // A credit note would bring X1 in, but X1 has not been sold yet and is still in stock.
  EXPECT_EQ(refusalOf(creditNoteOf(NoInvoice, {unit("X1")})), msg::SerialNumberTaken);
  stored(invoiceOf({unit("X1")}));
  EXPECT_EQ(refusalOf(invoiceOf({unit("X1")})), msg::SerialNumberNotInStock);
  // The credited unit is in stock again and can be sold once more, but not twice in one invoice.
  // The second row has to see what the first one takes, so the fault is at row 1.
  stored(creditNoteOf(1, {unit("X1")}));
  EXPECT_EQ(refusalOf(invoiceOf({unit("X1"), unit("X1")})), msg::SerialNumberNotInStock) << "it was scanned twice";
  EXPECT_EQ(errorPosition.row, 1);
  stored(invoiceOf({unit("X1")}));

  Change<ItemVc>("B", [](auto &item) { item.SerialMode = SerialMode::oneForABatch; });
  receive("B", 10, 7, "MARCH");
  receive("B", 10, 7, "APRIL");
  const auto ofBatch = [](const char *number, int quantity) {
    return with(sold("B", quantity, 9), &Row::SerialNr, number);
  };
  // A batch may be sold in parts, up to what was received of it. 6 + 6 is more than the 10 of
  // MARCH, and the 10 of APRIL do not help. 6 + 4 is just enough.
  EXPECT_EQ(refusalOf(invoiceOf({ofBatch("MARCH", 6), ofBatch("MARCH", 6)})), msg::SerialNumberNotInStock);
  stored(invoiceOf({ofBatch("MARCH", 6), ofBatch("MARCH", 4), ofBatch("APRIL", 6)}));
}

TEST_F(Invoices, SettingsNameOnlyWhatExists) {
  AddRules(SalesSettingsRules());
  AddRules(VatCodeRules());
  // The argument is evaluated first, so the settings have been stored, or refused, by the time the
  // last message is read. An answer of 0 gives an empty message to compare with.
  const auto refusal = [](int answer) { return answer ? shownMessages.back() : ShownMessage(); };
  SalesAccBlock settings = Settings<SalesAccBlock>();
  EXPECT_EQ(StoreSettings(settings), 0) << "some accounts are empty";
  settings.VATCode2 = "9";
  EXPECT_THAT(refusal(StoreSettings(settings)), FieldsAre(msg::UnknownCode, "9"));
  // The unknown VAT code 9 is still in the settings, so two things are wrong now. The expected
  // message and position belong to the account.
  settings.OnAccAcc = "2999";
  EXPECT_THAT(refusal(StoreSettings(settings)), FieldsAre(msg::UnknownAccount, "2999"));
  EXPECT_EQ(errorPosition.field, OffsetOf(&SalesAccBlock::OnAccAcc));

  Put(PayTermsVc{.TermCode = "30"}), Put(PayTermsVc{.TermCode = "CR", .TermKind = PaymentTermsKind::credit});
  for (const char *terms : {"", "30", "CR"}) {
    // The comparison goes through Str because terms is a plain pointer, and comparing it with a
    // literal directly would compare addresses.
    const ShownMessage expected = Str<2>(terms) == "CR" ? ShownMessage{msg::TermsForCreditNotes, "CR"} : ShownMessage();
    DownPaymentBlock prepayments{.PayDeal = terms};
    EXPECT_EQ(refusal(StoreSettings(prepayments)), expected);
    InterestBlock interest{.IntPayDeal = terms};
    EXPECT_EQ(refusal(StoreSettings(interest)), expected);
  }

  // Two faults at once: the code 1 stands in rows 0 and 2, and row 1 names an unknown account. The
  // repeated code is reported at its second place. The account comes to light when the third code
  // is changed.
  VATCodesBlock codes[] = {{.VATCode = "1"}, {.VATCode = "2", .ExtraAcc = "2999"}, {.VATCode = "1"}};
  EXPECT_THAT(refusal(StoreBlock(VATCodesBlock::number, codes, sizeof codes)), FieldsAre(msg::CodeInUse, "1"));
  EXPECT_EQ(errorPosition.row, 2);
  codes[2].VATCode = "3";
  EXPECT_THAT(refusal(StoreBlock(VATCodesBlock::number, codes, sizeof codes)), FieldsAre(msg::UnknownAccount, "2999"));
  EXPECT_EQ(errorPosition.row, 1);
}

// ---- the approval ---------------------------------------------------------------------------------------------------

TEST_F(Invoices, AreApprovedOnceAndThenFinal) {
  Put(PayTermsVc{.TermCode = "20", .TermDays = 20});
  Put(CustVc{.Code = "567"});
  auto draft = invoiceOf({sold("A", 2, 100)});
  // The payment date is emptied so that the terms have to supply it: 20 days from 1 March give 21
  // March. The code 567 consists of digits because it becomes part of the payment reference.
  draft->SerNr = 1234, draft->CustCode = "567", draft->PayDeal = "20", draft->PayDate = {}, draft->OKFlag = 0;
  draft = stored(draft);
  EXPECT_EQ(CountRecords(TransactionVc::number) + CountRecords(OpenInvVc::number), 0);

  // Without a rounding account the approval is refused, even for this total of 250 that needs no
  // rounding. The draft must survive this, as the same one is approved next.
  Change<SalesAccBlock>([](auto &settings) { settings.RoundAcc = ""; });
  EXPECT_FALSE(approve(draft));
  EXPECT_EQ(shownMessages.back().number, msg::RoundingAccountMissing);
  Change<SalesAccBlock>([](auto &settings) { settings.RoundAcc = "3740"; });
  EXPECT_TRUE(approve(draft));
  // A second approval reports success but must change nothing. The ledger and the sales of 200
  // further down would show a double posting.
  EXPECT_TRUE(approve(draft));
  EXPECT_FALSE(RunRecordAction(RecordActions::countInvoice, InvoiceVc::number, draft.id));

  auto invoice = Find<InvoiceVc>(1234);
  EXPECT_EQ(invoice->PayDate, D(2005, 3, 21));
  // The reference contains the invoice number 1234, the customer code 567 filled up with zeros,
  // and one more digit at the end.
  EXPECT_EQ(invoice->RefStr, "123 40000 05676");
  EXPECT_EQ(invoice->InvStatus, TickInLists);
  EXPECT_EQ(invoice->PrintFlag, 0);

  // The lock covers the date of the invoice. The comment and the payment date can still be
  // changed, while the other changes are dropped without an error: the update returns 0, and the
  // stored invoice keeps its total, customer and rows. The new payment date must also reach the
  // open invoice, or the due date there would be outdated.
  Change<LockDatesBlock>([](auto &dates) { dates.SubLedgerLockDate = D(2005, 3, 31); });
  invoice->PayDate = D(2005, 4, 30), invoice->Comment = "Pays later";
  invoice->OKFlag = 0, invoice->Total = 1, invoice->CustCode = "NOBODY", invoice.rows()[0].Quant = 9;
  ASSERT_EQ(UpdateRecord(invoice), 0);
  invoice = Find<InvoiceVc>(1234);
  EXPECT_EQ(invoice->Comment, "Pays later");
  EXPECT_EQ(invoice->Total, 250);
  EXPECT_EQ(Find<OpenInvVc>(1234)->DueDate, D(2005, 4, 30));
  EXPECT_EQ(open(1234), 250);
  EXPECT_THAT(ledger(invoice), ElementsAre("1510 debit 250.00", "3010 credit 200.00", "2610 credit 50.00"));
  // Nothing was received in this test, so selling two leaves a negative stock. One approval gives
  // -2, and two postings would have given -4.
  EXPECT_EQ(GetStockLevel("A").InStock, -2);
  EXPECT_EQ(ofCustomer("567").sales, 200);

  invoice->Location = "SHOP";
  DuplicateRecord(InvoiceVc::number, invoice.buffer());
  EXPECT_EQ(invoice->RefStr, "") << "or the copy would be paid in the name of the original";
  EXPECT_EQ(invoice->Location, "SHOP") << "or a credit note would bring the goods somewhere else";
  // The session's own code takes precedence over the location of the copied invoice. Without one,
  // as in the copy before, the location stays.
  CurrentSession().documentCode2 = "YARD";
  DuplicateRecord(InvoiceVc::number, invoice.buffer());
  EXPECT_EQ(invoice->Location, "YARD");
}

TEST_F(Invoices, CountForWhoOrderedAndWhoPays) {
  // BRANCH has ordered and gets the sales of 200 + 50 + 30 = 280 and the margin of 140 + 20 + 12 =
  // 172. ACME pays and gets the 350 with 25 percent VAT. The freight counts as one unit of the
  // item in FrItem.
  auto invoice = invoiceOf({with(sold("A", 2, 100), &Row::Margin, 140), with(sold("A", 1, 50), &Row::Margin, 20)});
  invoice->AltCustCode = "BRANCH";
  invoice->FrItem = "WORK", invoice->FrPrice = 30, invoice->FrCostSum = 12, invoice->FrVATCode = "1";
  stored(invoice);
  EXPECT_THAT(ofCustomer("BRANCH"), FieldsAre(280, 0, 0, 172, 0));
  EXPECT_THAT(ofCustomer("ACME"), FieldsAre(0, 350, 0, 0, 350));
  EXPECT_THAT(ofItem("A"), FieldsAre(3, 250, 160));
  EXPECT_THAT(ofItem("WORK", "ACME"), FieldsAre(1, 30, 12));

  // These rows must be stored before the invoice, because it is counted when it is stored. The
  // statistics then take the four B from here and ignore the row with A, which therefore stays at
  // 3.
  Record<InvSourceVc> sources; // invoice 2 only sums up deliveries, which are listed here
  sources->DocKind = InvoiceVc::number, sources->DocNr = 2;
  AddRow(*sources, {.ArtCode = "B", .Quant = 4, .Margin = 32, .Sum = 60});
  StoreRecord(sources);
  stored(invoiceOf({sold("A", 1, 60)}));
  EXPECT_THAT(ofItem("B"), FieldsAre(4, 60, 32));
  EXPECT_EQ(ofItem("A").quantity, 3);
}

// ---- imports from text files ----------------------------------------------------------------------------------------

class ImportedInvoices : public Invoices {
protected:
  // The flag is global and would otherwise reach the tests that run later. The destructor also
  // resets it when an assertion ends a test early.
  ~ImportedInvoices() { restoringBackup = false; }

  // Works like an import of a text file: first all records are stored, replacing those with the
  // same number, and then DoWorkOfImport deals with them together. So a credit note may come
  // before its invoice. The invoices are taken by value because their totals are filled in here.
  static void import(std::vector<Record<InvoiceVc>> invoices) {
    textImportRuns = true;
    for (auto &invoice : invoices) {
      SumTotals(*invoice);
      StoreImportedRecord(InvoiceVc::number, invoice.buffer(), {.overwrite = true});
    }
    DoWorkOfImport();
    textImportRuns = false;
    ShowMessagesOfImport(true);
  }
  // Imported invoices bring their own number and may be approved already, so both are set directly
  // and no approval is run.
  static Record<InvoiceVc> numbered(int number, Record<InvoiceVc> invoice, bool approved = true) {
    invoice->SerNr = number, invoice->OKFlag = approved;
    return invoice;
  }
};

TEST_F(ImportedInvoices, CountOnceInWhateverOrderTheyCome) {
  const auto invoice = invoiceOf({sold("A", 4, 100)});
  import({numbered(1, creditNoteOf(2, {sold("A", 1, 100)})), numbered(2, invoice, false), numbered(2, invoice),
          numbered(2, invoice), numbered(3, creditNoteOf(99, {sold("WORK", 1, 8)}))});
  // The invoice of 500 less the credit of 125 leaves 375, although the credit note came first and
  // the invoice three times, once as a draft. Credit note 3 finds no invoice and stays open under
  // its own number with -10, which makes receivables of 365.
  EXPECT_EQ(open(2), 375);
  EXPECT_EQ(open(3), -10) << "its invoice is not to be found";
  EXPECT_EQ(CountRecords(OpenInvVc::number), 2);
  EXPECT_EQ(ofCustomer("ACME").receivables, 365);
  EXPECT_EQ(GetStockLevel("A").InStock, -3);
  EXPECT_EQ(Find<InvoiceVc>(1)->StatDone, 1);
  EXPECT_EQ(CountRecords(TransactionVc::number), 0) << "they come by themselves";
}

TEST_F(ImportedInvoices, OfOldYearsAreNotOpenedAgainByABackup) {
  Change<LockDatesBlock>([](auto &dates) { dates.DeletionDate = D(2005, 12, 31); });
  // The credited invoice 1 does not exist, as if it had been deleted with its year. In a normal
  // import the credit note would become open by itself, like number 3 in the test before. Here its
  // date is before the deletion date, so it must stay settled.
  restoringBackup = true;
  import({numbered(2, creditNoteOf(1, {sold("WORK", 1, 8)}))});
  EXPECT_EQ(CountRecords(OpenInvVc::number), 0);
}

TEST_F(ImportedInvoices, BringWhatTheyName) {
  Put(UserVc{.UserCode = "BOSS"});
  auto invoice = numbered(1, invoiceOf({sold("NEW", 1, 10), sold("A", 2, 100)}));
  invoice->CustCode = "WEB", invoice->Addr0 = "Web shop", invoice->SalesMan = "ROBOT";
  import({invoice});
  EXPECT_EQ(Find<CustVc>("WEB")->Name, "Web shop");
  EXPECT_TRUE(Exists<ItemVc>("NEW"));
  // ROBOT is created by the same import, yet the message lists just customers and items.
  EXPECT_THAT(shownMessages, ElementsAre(FieldsAre(msg::CreatedDuringImport, "customers, items")));
  EXPECT_EQ(ofItem("A").margin, 140);
  invoice = numbered(2, invoiceOf({sold("TAXED", 1, 125)}));
  invoice->InclVAT = 1;
  import({invoice});
  // The invoice price of 125 includes 25 percent VAT, which has to be taken out before the price
  // goes into the new item.
  EXPECT_EQ(Find<ItemVc>("TAXED")->Price, 100) << "as items have it";
  const auto salesman = Find<UserVc>("ROBOT");
  // The hash must exist and must not fit an empty password. An empty one fails the test just like
  // one that lets him in without typing anything.
  EXPECT_FALSE(salesman->PassHash.empty() || PasswordMatches("", salesman->PassHash)) << "he cannot log in";
}

// An old invoice stays until the receipts and credit notes that have settled it are old enough to be deleted, too.
// Without the invoice, a credit note of the new year would become open again when a backup is restored.
TEST_F(Invoices, StayAsLongAsWhatHasSettledThem) {
  const auto sale = stored(invoiceOf({sold("WORK", 1, 100)})); // on 1 March
  auto receipt = NewRecord<ReceiptVc>();
  receipt->TransDate = D(2005, 3, 10), receipt->OKFlag = 1;
  AddRow(*receipt, {.RowKind = ReceiptRow::payment,
                    .InvNr = sale->SerNr,
                    .PaidDate = receipt->TransDate,
                    .CustCode = "ACME",
                    .RecVal = 50});
  SumRows(*receipt);
  ASSERT_EQ(InsertRecord(receipt), 0);
  // The credit of 60 is 75 with VAT. Together with the 50 received it settles the 125 in full, but
  // it is dated in April, later than the receipt.
  auto late = creditNoteOf(sale->SerNr, {sold("WORK", 1, 60)});
  late->TransDate = D(2005, 4, 2);
  stored(late);
  ASSERT_EQ(open(sale->SerNr), 0);
  // At the end of March the invoice and the receipt are old enough, but the credit note is not, so
  // the invoice has to stay. The day of the credit note itself is already enough to let it go.
  for (const auto &[day, mayGo] : {std::pair(D(2005, 3, 31), false), {D(2005, 4, 2), true}}) {
    Change<LockDatesBlock>([&](auto &dates) { dates.DeletionDate = day; });
    EXPECT_EQ(MayDeleteRecord(InvoiceVc::number, Find<InvoiceVc>(sale->SerNr).buffer(), false), mayGo);
  }
}

// ---- random changes of all documents --------------------------------------------------------------------------------

// Invoices, credit notes and receipts are stored, changed, approved and deleted at random. After each step, open
// invoices, stock, statistics and balances must be equal to a new count of all documents.
class SalesInAnyOrder : public Invoices {
protected:
  using Counts = std::map<std::string, m4val>; // by names such as "open 3" or "stock A"
  // Small on purpose in relation to the 600 steps: the same numbers come up again and again, so
  // documents are changed, approved twice and deleted instead of just being added.
  static constexpr int numbers = 60;

  // Gives 0 to limit - 1. The limit has to be positive, as it is used as a divisor.
  int below(int limit) { return static_cast<int>(random_() % limit); }

  // The parameter is there to choose the overload, so that step can ask for a document of its own
  // type. One document in three is a credit note, and a quarter of those name no invoice.
  // Quantities may be 0, and crediting too much happens often, since refusals belong to the test.
  Record<InvoiceVc> some(const Record<InvoiceVc> &) {
    std::vector<Row> rows(1 + below(3));
    for (Row &row : rows)
      row =
          sold(std::array{"A", "B", "KIT", "WORK"}[below(4)], below(5), m4val(below(9999)) / 100, below(2) ? "1" : "2");
    auto invoice = below(3) ? invoiceOf(rows) : creditNoteOf(below(4) ? someApprovedInvoice() : NoInvoice, rows);
    if (!IsCreditNote(*invoice) && below(4) == 0) invoice->InvType = InvoiceKind::cash;
    invoice->InclVAT = below(2), invoice->UpdStock = below(2);
    return invoice;
  }
  Record<ReceiptVc> some(const Record<ReceiptVc> &) {
    auto receipt = NewRecord<ReceiptVc>();
    receipt->TransDate = D(2005, 3, 10);
    for (int rows = 1 + below(3); rows-- > 0;) {
      const std::int32_t invoice = someApprovedInvoice();
      // Invoices paid at once owe nothing, so no payment is made up for them. A receipt may end up
      // with fewer rows than drawn, or with none.
      if (IsPaidAtOnce(*Find<InvoiceVc>(invoice))) continue;
      AddRow(*receipt,
             {.RowKind = std::array{ReceiptRow::payment, ReceiptRow::discount, ReceiptRow::writeOff}[below(3)],
              .RowOff = below(5) == 0,
              .InvNr = invoice,
              .PaidDate = receipt->TransDate,
              .CustCode = "ACME",
              .RecVal = below(2) ? open(invoice) : below(100)});
    }
    SumRows(*receipt);
    return receipt;
  }
  // Draws one number and does not search on. A gap or a draft gives 61, which step never stores,
  // as it draws from 1 to 60. The result may also be an approved credit note.
  std::int32_t someApprovedInvoice() {
    const auto invoice = Find<InvoiceVc>(1 + below(numbers));
    return invoice->OKFlag ? invoice->SerNr : numbers + 1; // no such invoice: refused
  }

  // Does one random thing with one number: it deletes a draft, approves what is there, or stores a
  // new document in its place. Answers are ignored on purpose. A refused step must leave
  // everything as it was, and the comparison afterwards checks that as well.
  template <class T> void step(int approval) {
    const int number = 1 + below(numbers);
    auto old = Find<T>(number);
    if (old && !old->OKFlag && below(3) == 0) return DeleteRecord(T::number, old.buffer(), old.id);
    if (old && below(4) == 0) return void(RunRecordAction(approval, T::number, old.id));
    auto document = some(old); // replaces approved documents, too, as a client might try
    // The id of the old record makes the update meet that record and not another. One document in
    // four is stored as approved, so approval is tested through storing as well as through the
    // action.
    document.id = old.id, document->SerNr = number, document->OKFlag = below(4) == 0;
    old ? UpdateRecord(document) : InsertRecord(document);
  }

  // Collects the figures that the program keeps up to date while documents change. The names must
  // be the same as in recounted, as the two maps are compared as a whole.
  static Counts kept() {
    Counts counts;
    for (auto &open : Walk<OpenInvVc>()) counts["open " + std::to_string(open->InvNr)] = open->OpenVal;
    for (const std::string item : {"A", "B", "KIT", "WORK"}) {
      // The recount has no stock for KIT and WORK, so any stock kept for them is a difference. The
      // same holds for a balance on account 9999.
      counts["stock " + item] = GetStockLevel(item).InStock;
      counts["sold " + item] = ofItem(item).quantity;
    }
    for (auto &transaction : Walk<TransactionVc>())
      for (const auto &row : transaction.rows())
        if (row.Account == "1510" || row.Account == "9999")
          counts["account " + row.Account.str()] += row.Debit - row.Credit;
    counts["receivables"] = ofCustomer("ACME").receivables;
    return WithoutZeros(counts);
  }

  // Counts everything anew from the approved documents, without using open invoices, stock levels
  // or postings. It repeats the rules in a simple form, so a change of these rules has to be made
  // here, too.
  static Counts recounted() {
    Counts counts;
    // What a customer owes shows in three places, which have to move together: the open invoice,
    // the account 1510 and the receivables.
    const auto owes = [&](std::int32_t invoice, const m4val &amount) {
      for (const std::string &name : {"open " + std::to_string(invoice), {"account 1510"}, std::string("receivables")})
        counts[name] += amount;
    };
    for (auto &invoice : Walk<InvoiceVc>()) {
      if (!invoice->OKFlag) continue;
      const int sign = invoice->InvType == InvoiceKind::credit ? -1 : 1;
      const auto credited = Find<InvoiceVc>(sign < 0 ? invoice.rows()[0].OrdRow : NoInvoice);
      // A credit note reduces the invoice that its first row names. Credit note 7 for invoice 3
      // changes "open 3", and without an invoice it stands as a negative "open 7". The type is
      // taken from the same document, so a credit note for a cash invoice is not owed either.
      const InvoiceVc &concerned = credited ? *credited : *invoice;
      if (concerned.InvType != InvoiceKind::cash) owes(concerned.SerNr, invoice->Total * sign);
      for (const Row &row : invoice.rows()) {
        counts["sold " + row.ArtCode.str()] += row.Quant * sign;
        // Sales count even when the invoice leaves the stock alone, so this must come after the
        // line above.
        if (!invoice->UpdStock) continue;
        // The comparisons give 0 or 1 as a factor. Three kits take six A and three B from the
        // stock, while "sold KIT" grows by three and the parts are not counted as sold.
        counts["stock A"] -= row.Quant * sign * (row.ArtCode == "KIT" ? 2 : row.ArtCode == "A");
        counts["stock B"] -= row.Quant * sign * (row.ArtCode == "KIT" || row.ArtCode == "B");
      }
    }
    for (auto &receipt : Walk<ReceiptVc>())
      for (const ReceiptVc::Row &row : receipt.rows())
        if (receipt->OKFlag && !row.RowOff) owes(row.InvNr, -row.RecVal);
    return WithoutZeros(counts);
  }
  // Adding to a map creates entries that may end at zero, for example for an invoice that has been
  // paid. The other side may have no entry at all, and the maps would differ without a real
  // difference.
  static Counts WithoutZeros(Counts counts) {
    std::erase_if(counts, [](const auto &count) { return count.second.isZero(); });
    return counts;
  }

  // The fixed seed repeats the same sequence in each run, so the step number of a failure leads
  // back to the same place.
  std::mt19937 random_{2005};
};

TEST_F(SalesInAnyOrder, GiveWhatARecountGives) {
  const DbUpdate hold;
  for (int steps = 0; steps < 600; steps++) {
    if (below(2))
      step<InvoiceVc>(RecordActions::approveInvoice);
    else
      step<ReceiptVc>(RecordActions::approveReceipt);
    // Stops at the first difference. Later steps would carry it along and hide which one has
    // caused it.
    ASSERT_EQ(kept(), recounted()) << "after step " << steps;
  }
  // Without this, the test would also pass if nearly all steps were refused and both counts stayed
  // almost empty.
  EXPECT_GT(CountRecords(TransactionVc::number), numbers) << "most steps were not refused";
}

} // namespace
