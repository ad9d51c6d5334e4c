// The rules that run around each store of a record, and the numbers that new records get.
#include "support/company.h"

#include "messages/Common.h"
#include "messages/Records.h"
#include "registers/AccountVc.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/TransactionVc.h"
#include "registers/WorkOrderVc.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The rules that ran, in this order. In these tests the rules of invoices do nothing but add their names here.
std::vector<std::string> ran;
// What `validate` below answers: 0 lets the record pass, while the 7 or -1 that a test sets
// refuses it and becomes the result of the store.
int refusal = 0;

// `validate` and `beforeUpdate` add the customer of the stored record, which shows that they get
// the old values beside the edited ones. `afterInsert` adds a question mark unless the invoice can
// already be found and has an id. `keep` copies `StatDone` from the stored invoice, so an edit
// cannot change it.
const RegisterRules Recorded[] = {Rules<InvoiceVc>{
    .validate =
        [](InvoiceVc &, const InvoiceVc *stored, Occasion) {
          ran.push_back(stored ? "validate " + stored->CustCode.str() : "validate");
          return refusal;
        },
    .beforeInsert = [](InvoiceVc &) { ran.push_back("before insert"); },
    .afterInsert = [](InvoiceVc &, Recid id) { ran.push_back(Exists<InvoiceVc>(1) && id > 0 ? "after insert" : "?"); },
    .keep = [](const InvoiceVc &stored, InvoiceVc &invoice) { invoice.StatDone = stored.StatDone; },
    .beforeUpdate = [](InvoiceVc &, const InvoiceVc &stored,
                       Recid) { ran.push_back("update " + stored.CustCode.str()); },
    .afterUpdate = [](InvoiceVc &, const InvoiceVc &, Recid) { ran.push_back("after update"); },
    .actionsAfterInsert = [](InvoiceVc &, Recid) { ran.push_back("actions"); },
    .actionsAfterUpdate = [](InvoiceVc &, const InvoiceVc &, Recid) { ran.push_back("update actions"); },
    .mayDelete = [](const InvoiceVc &invoice, bool) { return !invoice.OKFlag; },
    .onDelete = [](const InvoiceVc &) { ran.push_back("delete"); },
    .defaults = [](InvoiceVc &invoice) { invoice.SerNr = -1; },
    .prepareImport = [](InvoiceVc &) { ran.push_back("prepare"); },
    .afterImport = [](InvoiceVc &, Recid) { ran.push_back("imported"); },
}};

class RulesAroundStores : public testing::Test {
protected:
  // `ran` and `refusal` outlive a test, so each test has to start with them cleared.
  RulesAroundStores() {
    AddRules(Recorded);
    ran.clear();
    refusal = 0;
    invoice->SerNr = 1;
    invoice->CustCode = "ACME";
  }
  // Hands out the list and leaves it empty, so that each check sees only the rules that ran since
  // the last one.
  static std::vector<std::string> Ran() { return std::exchange(ran, {}); }

  Company company;
  Record<InvoiceVc> invoice;
};

TEST_F(RulesAroundStores, RunInTheirOrder) {
  EXPECT_EQ(InsertRecord(invoice), 0);
  EXPECT_THAT(Ran(), ElementsAre("validate", "before insert", "after insert", "actions"));

  invoice->CustCode = "BETA";
  invoice->StatDone = 1; // only rules may change this field
  EXPECT_EQ(UpdateRecord(invoice), 0);
  EXPECT_THAT(Ran(), ElementsAre("validate ACME", "update ACME", "after update", "update actions"));
  EXPECT_EQ(Find<InvoiceVc>(1)->StatDone, 0);
  EXPECT_EQ(Find<InvoiceVc>(1)->CustCode, "BETA");

  DeleteRecord(InvoiceVc::number, invoice.buffer(), invoice.id);
  EXPECT_THAT(Ran(), ElementsAre("delete"));
  // No other invoice is left to show in its place, so the id is cleared.
  EXPECT_EQ(invoice.id, NoRecord);
  EXPECT_EQ(NewRecord<InvoiceVc>()->SerNr, -1);
}

TEST_F(RulesAroundStores, FollowUpActionsAreLeftToTheClient) {
  Session client{.id = 5, .served = true, .user = "ANNA"};
  {
    // Until the end of the block, the calls run for the client. The rules `actionsAfterInsert` and
    // `actionsAfterUpdate` are then missing from the list.
    const ServeSession serve(client);
    EXPECT_EQ(InsertRecord(invoice), 0);
    EXPECT_EQ(UpdateRecord(invoice), 0);
  }
  EXPECT_THAT(Ran(),
              ElementsAre("validate", "before insert", "after insert", "validate ACME", "update ACME", "after update"));
}

TEST_F(RulesAroundStores, ARefusedStoreChangesNothing) {
  refusal = 7;
  EXPECT_EQ(InsertRecord(invoice), 7);
  EXPECT_THAT(Ran(), ElementsAre("validate"));
  EXPECT_FALSE(invoice);
  EXPECT_EQ(CountRecords(InvoiceVc::number), 0);

  refusal = 0;
  InsertRecord(invoice);
  Ran();
  // The copy has the number 1 as well. An insert looks for the number before it runs a rule, so
  // `ran` stays empty. The result 1 tells a taken number from a refusal by `validate`, which gave
  // 7 above.
  Record<InvoiceVc> second = invoice;
  EXPECT_EQ(InsertRecord(second), 1) << "the number is taken";
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::RecordExists}));
  EXPECT_THAT(Ran(), IsEmpty());

  refusal = -1;
  invoice->CustCode = "BETA";
  EXPECT_EQ(UpdateRecord(invoice), -1);
  EXPECT_EQ(Find<InvoiceVc>(1)->CustCode, "ACME");
}

TEST_F(RulesAroundStores, ARecordCannotTakeTheNumberOfAnother) {
  InsertRecord(invoice);
  invoice->SerNr = 2;
  InsertRecord(invoice);
  Ran();
  invoice->SerNr = 1;
  EXPECT_EQ(UpdateRecord(invoice), 1);
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::RecordExists}));
  // An update runs `validate` before it refuses a taken number, but it does not get as far as
  // `beforeUpdate`.
  EXPECT_THAT(Ran(), ElementsAre("validate ACME"));
  invoice->SerNr = 3;
  EXPECT_EQ(UpdateRecord(invoice), 0);
}

TEST_F(RulesAroundStores, ARecordDeletedMeanwhileIsNotStoredAgain) {
  InsertRecord(invoice);
  DeleteRecordById(invoice);
  Ran();
  // The update finds no stored record under the id. It does not fall back on an insert, which
  // would bring the deleted invoice back.
  EXPECT_EQ(UpdateRecord(invoice), -1);
  EXPECT_THAT(Ran(), IsEmpty());
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::RecordDeleted}));
  EXPECT_EQ(CountRecords(InvoiceVc::number), 0);
}

// What may be deleted depends on the stored record: the window may show an older one.
TEST_F(RulesAroundStores, AnApprovedRecordStays) {
  invoice->OKFlag = 1;
  StoreRecord(invoice);
  // Now the buffer says that the invoice is not approved, but `mayDelete` gets the stored one and
  // refuses. The stored record is then read into the buffer, so `OKFlag` is 1 again.
  invoice->OKFlag = 0;
  DeleteRecord(InvoiceVc::number, invoice.buffer(), invoice.id);
  EXPECT_THAT(Ran(), IsEmpty());
  EXPECT_EQ(invoice->OKFlag, 1);
  EXPECT_TRUE(Exists<InvoiceVc>(1));
}

TEST_F(RulesAroundStores, DeletingShowsTheRecordThatTookThePlace) {
  for (int number : {1, 2, 3}) {
    Record<InvoiceVc> next;
    next->SerNr = number;
    InsertRecord(next);
  }
  invoice = Find<InvoiceVc>(2);
  // After 2 is deleted, 3 has its place and is shown. After 3, the last one, there is none ahead,
  // so the buffer gets 1.
  DeleteRecord(InvoiceVc::number, invoice.buffer(), invoice.id);
  EXPECT_EQ(invoice->SerNr, 3);
  DeleteRecord(InvoiceVc::number, invoice.buffer(), invoice.id);
  EXPECT_EQ(invoice->SerNr, 1);
  EXPECT_EQ(invoice.id, Find<InvoiceVc>(1).id);
}

TEST_F(RulesAroundStores, ImportsAreNotValidated) {
  const auto import = [&](std::string_view customer, ImportedRecord how) {
    invoice->CustCode = customer;
    StoreImportedRecord(InvoiceVc::number, invoice.buffer(), how);
    return Find<InvoiceVc>(1)->CustCode.str();
  };
  EXPECT_EQ(import("A", {}), "A");
  EXPECT_THAT(Ran(), ElementsAre("prepare", "imported"));
  // Invoice 1 exists, so without `overwrite` the stored one stays and no rule runs.
  EXPECT_EQ(import("B", {}), "A");
  EXPECT_THAT(Ran(), IsEmpty());
  EXPECT_EQ(import("C", {.overwrite = true}), "C");

  // Versions out of a damaged database come in any order; the newest has to win.
  EXPECT_EQ(import("D", {.sequence = 500}), "D");
  // The higher sequence wins, whatever `overwrite` says: 300 loses to 500 in spite of it, and 501
  // wins without it.
  EXPECT_EQ(import("E", {.overwrite = true, .sequence = 300}), "D");
  EXPECT_EQ(import("F", {.sequence = 501}), "F");
}

// Records that rules store are committed together with the record that the rules belong to, or not at all.
TEST_F(RulesAroundStores, ShareOneHold) {
  // Static, because a lambda without captures can use it then. Such a variable keeps its value, so
  // it is cleared first.
  static Record<CustVc> customer;
  customer = {};
  customer->Code = "ACME";
  const RegisterRules tooBig[] = {Rules<InvoiceVc>{
      .beforeInsert =
          [](InvoiceVc &invoice) {
            StoreRecord(customer);
            RowsOf(invoice); // makes the record too large to store, after `validate` has passed
            for (int i = 0; i < 300; i++) AddRow(invoice, {});
          },
  }};
  AddRules(tooBig);
  // The customer was stored inside `beforeInsert`, but the failure of the invoice takes it back
  // too.
  EXPECT_EQ(InsertRecord(invoice), -1);
  EXPECT_FALSE(Exists<CustVc>("ACME"));
  EXPECT_FALSE(Exists<InvoiceVc>(1));
}

TEST_F(RulesAroundStores, TooManyRowsAreRefusedBeforeAnythingIsPosted) {
  // Changes the number in the record that it checks, as a rule that assigns numbers would. The
  // refusal has to undo this for the caller: `SerNr` is 1 again at the end.
  const RegisterRules numbering[] = {Rules<InvoiceVc>{.validate = [](InvoiceVc &checked, const InvoiceVc *, Occasion) {
    checked.SerNr = 1232;
    return 0;
  }}};
  AddRules(numbering);
  for (int i = 0; i < 300; i++) AddRow(*invoice, {});
  EXPECT_EQ(InsertRecord(invoice), -1);
  EXPECT_THAT(Ran(), ElementsAre("validate"));
  ASSERT_EQ(shownMessages.size(), 1u);
  EXPECT_EQ(shownMessages[0].number, msg::TooManyRows);
  EXPECT_THAT(shownMessages[0].text, testing::EndsWith("283"));
  EXPECT_EQ(invoice->SerNr, 1) << "another invoice gets that number";
}

TEST_F(RulesAroundStores, SeveralRoomsHaveTheirSay) {
  // These rules are added to `Recorded` and do not replace it. Each `validate` has to pass: the
  // first returns 0 here, and the second still refuses an empty customer with 3.
  const RegisterRules more[] = {Rules<InvoiceVc>{
      .taken = [](InvoiceVc &invoice) { return invoice.SerNr == 13; },
      .validate = [](InvoiceVc &invoice, const InvoiceVc *, Occasion) { return invoice.CustCode.empty() ? 3 : 0; },
      .hasKey = [](const InvoiceVc &invoice, std::string_view key) { return key != "CustCode" || !invoice.OKFlag; },
  }};
  AddRules(more);
  invoice->CustCode = "";
  EXPECT_EQ(InsertRecord(invoice), 3);
  invoice->CustCode = "ACME";
  EXPECT_EQ(InsertRecord(invoice), 0);
  EXPECT_TRUE(Exists(InvoiceVc::By::CustCode, "ACME"));
  // `hasKey` now says no for `CustCode` alone, so the update takes the invoice out of that key,
  // but it is still found by its number.
  invoice->OKFlag = 1;
  EXPECT_EQ(UpdateRecord(invoice), 0);
  EXPECT_FALSE(Exists(InvoiceVc::By::CustCode, "ACME")) << "it leaves the key";
  EXPECT_TRUE(Exists<InvoiceVc>(1));

  Record<InvoiceVc> unlucky;
  unlucky->SerNr = 13;
  // No invoice 13 is stored, but `taken` claims the number, with the same result as a real
  // duplicate.
  EXPECT_EQ(InsertRecord(unlucky), 1);
}

TEST_F(RulesAroundStores, ErrorsNameTheirPlace) {
  // Both functions return -1, so that a rule can end with them as its refusal. They turn the
  // member pointers into the numbers that `errorPosition` holds.
  EXPECT_EQ(SetFieldError(msg::EnterValue, &InvoiceVc::CustCode), -1);
  EXPECT_EQ(errorPosition.field, 10);
  EXPECT_EQ(SetCellError<InvoiceVc>(msg::EnterValue, 2, &InvoiceVc::Row::Price, "x"), -1);
  EXPECT_EQ(std::tuple(errorPosition.field, errorPosition.row, errorPosition.column), std::tuple(32, 2, 40));
}

// ---- numbers ------------------------------------------------------------------------------------------------------

TEST(Numbering, AutomaticRegistersCountOn) {
  Company company;
  // Returns the number that the record got, or 0 if it was refused.
  const auto insert = [](int number) {
    Record<WorkOrderVc> order;
    order->SerNr = number;
    return InsertRecord(order) == 0 ? order->SerNr : 0;
  };
  EXPECT_EQ(insert(-1), 1);
  EXPECT_EQ(insert(20), 20);
  // Both -1 and 0 ask for a number, which is one above the highest: 21 after 20. The gap from 2 to
  // 19 is not filled, so nothing is left after 9999999.
  EXPECT_EQ(insert(0), 21);
  EXPECT_EQ(insert(9999999), 9999999);
  EXPECT_EQ(insert(-1), 0) << "there is no number left";
}

TEST(Numbering, TheNextNumberOfARange) {
  Company company;
  const auto store = [](std::int16_t type, int number) {
    Record<TransactionVc> transaction;
    transaction->SourceType = type;
    transaction->Number = number;
    StoreRecord(transaction);
  };
  const auto next = [](std::int16_t type, int from, int to) {
    TransactionVc like;
    like.SourceType = type;
    return NextFreeNumber(TransactionVc::number, &like, from, to);
  };
  EXPECT_EQ(next(3, 100, 199), 100);
  for (int number : {120, 140, 500}) store(3, number);
  EXPECT_EQ(next(3, 100, 199), 141); // 121 to 139 stay unused
  EXPECT_EQ(next(4, 100, 199), 100); // each SourceType has numbers of its own
  store(3, 199);
  // The end of the range is taken, so there is no next number, although 100 to 119 are free.
  EXPECT_EQ(next(3, 100, 199), -1);
  EXPECT_EQ(next(3, 200, 299), 200);
}

TEST(Storing, StampsTheUserOnNewRecords) {
  Company company;
  CurrentSession().user = "ANNA";
  Record<TransactionVc> transaction;
  StoreRecord(transaction);
  CurrentSession().user = "BERT";
  // This updates the record that ANNA has made, so her name stays in `Sign`.
  StoreRecord(transaction);
  EXPECT_EQ(Find<TransactionVc>(0)->Sign, "ANNA");
}

} // namespace
