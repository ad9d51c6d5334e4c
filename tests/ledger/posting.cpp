// Documents that become ledger transactions.
#include "ledger/books/posting.h"

#include "blocks/PostingBlock.h"
#include "messages/Common.h"
#include "messages/Ledger.h"
#include "registers/CashInVc.h"
#include "support/books.h"
#include "texts/Program.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

class PostingTest : public testing::Test {
protected:
  PostingTest() {
    PostingBlock settings;
    settings.PostReceipt = settings.PostInvoice = 1;
    settings.InvoiceFrom = D(2005, 1, 1);
    StoreSettings(settings);
  }
  static Posting receipt(int number, const tLongDate &date = D(2005, 3, 1)) {
    Posting posting(SourceType::receipt, number, date, "Receipt");
    posting.debit("1910", 100);
    posting.credit("1510", 100);
    return posting;
  }
  static int stored() { return CountRecords(TransactionVc::number); }
  Company company;
  Books books;
};

TEST_F(PostingTest, JoinsRowsThatAreAlike) {
  Posting posting(SourceType::invoice, 1, D(2005, 3, 1));
  posting.debit("1510", 100);
  posting.debit("1510", 100);
  posting.credit("1510", 30);
  EXPECT_THAT(RowsAsText(posting.transaction()), ElementsAre("1510 debit 170.00"));
  EXPECT_EQ(RowsOf(posting.transaction())[0].RowText, "Receivables");
  posting.credit("1510", 200);
  EXPECT_THAT(RowsAsText(posting.transaction()), ElementsAre("1510 credit 30.00"));
  posting.debit("1510", 30);
  EXPECT_THAT(RowsAsText(posting.transaction()), ElementsAre("1510 debit 0.00")) << "it stays";

  posting.credit("3010", 5, {.objects = "B,A,A"});
  posting.credit("3010", 5, {.objects = "A,B"});
  posting.credit("3010", 5, {.objects = "A"});
  posting.credit("3010", 5, {.objects = "A", .ownRow = true});
  posting.credit("3010", 5, {.objects = "A", .vatCode = "1"});
  posting.credit("3010", 1);
  posting.debit("3010", 0);
  EXPECT_THAT(RowsAsText(posting.transaction()),
              ElementsAre("1510 debit 0.00", "3010/A,B credit 10.00", "3010/A credit 5.00", "3010/A credit 6.00",
                          "3010/A credit 5.00"));
  posting.balanceOn("1910");
  EXPECT_EQ(posting.difference(), 0);
}

TEST_F(PostingTest, KeepsTheCurrencyApart) {
  Posting posting(SourceType::invoice, 1, D(2005, 3, 1));
  posting.turnSides(); // a credit note
  posting.debit("1510", 90, {.inCurrency = 10, .currency = "USD", .rate = 900});
  posting.debit("1510", 9, {.inCurrency = 1, .currency = "USD", .rate = 900});
  posting.debit("1510", 95, {.inCurrency = 10, .currency = "USD", .rate = 950});
  EXPECT_THAT(RowsAsText(posting.transaction()),
              ElementsAre("1510 USD -11.00 credit 99.00", "1510 USD -10.00 credit 95.00"));
  EXPECT_EQ(posting.difference(), 194);

  Posting final(SourceType::invoice, 2, D(2005, 3, 1));
  final.credit("1510", 90, {.inCurrency = 10, .currency = "USD", .rate = 950});
  final.reverse(posting.transaction());
  EXPECT_THAT(RowsAsText(final.transaction()), ElementsAre("1510 USD 0.00 debit 5.00", "1510 USD 11.00 debit 99.00"));
}

TEST_F(PostingTest, RefusesWhatCannotBePosted) {
  Posting posting = receipt(1);
  posting.credit("3099", 0);
  posting.credit("3099", 5);
  EXPECT_EQ(posting.prepare().message, texts::Program::PleaseNote) << "there is no such account";
  EXPECT_EQ(posting.prepare().text, "Unknown account 3099: 5.00");
  Posting expense = receipt(1);
  expense.requireAccount("", "ANN");
  EXPECT_EQ(expense.prepare().text, "There is no account for ANN");
  EXPECT_EQ(receipt(1).store().message, 0);
  EXPECT_EQ(receipt(1).store().message, msg::TransactionExists);
  EXPECT_EQ(receipt(2, D(2016, 12, 27)).store().message, msg::DateOutsideFiscalYears) << "a mistyped year";
  EXPECT_EQ(stored(), 1);

  Posting early(SourceType::invoice, 1, D(2004, 12, 31)), off(SourceType::shipment, 1, D(2005, 1, 1));
  early.debit("3099", 5);
  off.debit("3099", 5);
  EXPECT_FALSE(early.store()) << "before invoices are posted";
  EXPECT_FALSE(off.prepare());
  EXPECT_EQ(stored(), 1);
}

// A posting is stored only with the document that it was made for: not with the next one when the document was refused,
// and not with another one that its rules store.
TEST_F(PostingTest, BelongsToItsDocumentAndStore) {
  static int error;
  const RegisterRules rules[] = {Rules<CashInVc>{.validate =
                                                     [](CashInVc &document, const CashInVc *, Occasion) {
                                                       if (document.OKFlag && receipt(document.SerNr).prepare())
                                                         return 1;
                                                       return error;
                                                     },
                                                 .beforeInsert =
                                                     [](CashInVc &document) {
                                                       Record<CashInVc> other; // stored by the first document's rules
                                                       other->SerNr = document.SerNr + 1000;
                                                       other->OKFlag = document.OKFlag;
                                                       if (document.SerNr < 1000) InsertRecord(other);
                                                       StorePreparedPosting(SourceType::receipt, document.SerNr);
                                                     }}};
  AddRules(rules);
  const auto insert = [](int number, bool approved, int answer) {
    error = answer;
    Record<CashInVc> document;
    document->SerNr = number;
    document->OKFlag = approved;
    return InsertRecord(document);
  };
  EXPECT_EQ(insert(7, true, 5), 5) << "refused after its posting was made";
  EXPECT_EQ(insert(7, false, 0), 0);
  EXPECT_EQ(stored(), 0) << "the posting of the refused approval was stored";
  EXPECT_EQ(insert(8, true, 0), 0);
  EXPECT_TRUE(Exists<TransactionVc>(SourceType::receipt, 8) && Exists<TransactionVc>(SourceType::receipt, 1008));
  EXPECT_EQ(stored(), 2);
}

} // namespace
