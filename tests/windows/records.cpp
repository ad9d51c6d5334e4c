// Records in windows as users work with them: by keyboard, with rules that refuse a record, and with other users who
// change the same record.
#include "support/windows.h"

#include "blocks/AccConvBlock.h"
#include "messages/Common.h"
#include "messages/Editing.h"
#include "registers/CustVc.h"
#include "registers/ReceiptVc.h"
#include "windows/frame/commands.h"
#include "windows/records/editor.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/records/records.h"
#include "windows/window/events.h"
#include "windows/window/pages.h"
#include "windows/window/windowrecord.h"

#include <gmock/gmock.h>

using desk::Answer;
using testing::ElementsAre;
using testing::IsEmpty;
using Row = ReceiptVc::Row;

namespace {

// A customer needs a name, and the customers on a receipt have to exist.
const RegisterRules rules[] = {
    Rules<CustVc>{
        .validate = [](CustVc &customer, const CustVc *,
                       Occasion) { return customer.Name.empty() ? SetFieldError(msg::EnterValue, &CustVc::Name) : 0; }},
    Rules<ReceiptVc>{.validate = [](ReceiptVc &receipt, const ReceiptVc *, Occasion) -> int {
      for (int row = 0; row < static_cast<int>(RowsOf(receipt).size()); row++) {
        const Row &paid = RowsOf(receipt)[row];
        if (paid.PaidDate.empty()) return SetCellError<ReceiptVc>(msg::EnterValue, row, &Row::PaidDate);
        if (!Exists<CustVc>(paid.CustCode)) return SetCellError<ReceiptVc>(msg::EnterValue, row, &Row::CustCode);
      }
      return 0;
    }}};

class Records : public testing::Test {
protected:
  Records() { AddRules(rules); }

  Recid store(std::string_view code, std::string_view name) {
    Record<CustVc> customer;
    customer->Code = code, customer->Name = name;
    EXPECT_EQ(InsertRecord(customer), 0);
    return customer.id;
  }
  Window open(int windowClass, const WindowToOpen &how) {
    const Window window = OpenWindowOfClass(windowClass, how);
    windows.settle();
    return window;
  }
  Window openNew(int windowClass, Window owner = 0) {
    const Window window = open(windowClass, {.another = true, .owner = owner});
    NewRecordCommand(window);
    return window;
  }
  // Types in a window, after bringing it to the front: the current window gets the keys.
  void type(Window window, std::string_view keys) {
    BringWindowForward(window);
    windows.settle();
    windows.screen.type(keys);
  }
  void press(desk::Key key, bool shift = false) { windows.screen.press(key, shift); }
  std::vector<int> told() {
    std::vector<int> numbers;
    for (const ShownMessage &message : std::exchange(shownMessages, {})) numbers.push_back(message.number);
    return numbers;
  }
  // The customer's name in the database.
  std::string stored(std::string_view code) {
    const auto customer = Find<CustVc>(code);
    return customer ? customer->Name.str() : "none";
  }
  template <class Field> bool focusIsOn(Window window, Field field) {
    return FieldAt(window, WindowFocusField(window)) == field && HasEditor(window);
  }

  OpenWindows windows;
};

} // namespace

TEST_F(Records, ACustomerIsEnteredByKeyboardAlone) {
  const Window window = openNew(test::customer);
  EXPECT_EQ(windows.title(window), "Customer: New");
  type(window, "acme\r");
  EXPECT_EQ(stored("ACME"), "none");
  type(window, "Acme Ltd\r");
  type(window, "1 High Street\r30\r"); // on the pages that follow
  type(window, "555\r");               // the last field: Enter stores
  EXPECT_EQ(windows.title(window), "Customer: View");
  EXPECT_EQ(stored("ACME"), "Acme Ltd");
  EXPECT_EQ(Find<CustVc>("ACME")->Phone, "555");
  EXPECT_THAT(told(), IsEmpty());
}

TEST_F(Records, ARefusedStoreFocusesThePlace) {
  store("ACME", "Acme");
  const Window window = openNew(test::receipt);
  ReceiptVc &receipt = Shown<ReceiptVc>(window);
  AddRow(receipt, {.RowKind = 1, .CustCode = "ACME"});
  AddRow(receipt, {.RowKind = 1, .PaidDate = {5, 3, 2005}, .CustCode = "NOBODY"});
  DefaultWindowAction(window);
  EXPECT_TRUE(focusIsOn(window, &Row::PaidDate)); // the field is on the other tab
  EXPECT_EQ(WindowAt(window).tab, 2);
  EXPECT_EQ(WindowRecordState(window), RecordState::newRecord);
  type(window, "5.3.05\r");
  DefaultWindowAction(window);
  EXPECT_TRUE(focusIsOn(window, &Row::CustCode));
  EXPECT_EQ(WindowCurrentRow(window), 1);
  type(window, "acme");
  DefaultWindowAction(window);
  EXPECT_EQ(WindowRecordState(window), RecordState::view);
  EXPECT_THAT(told(), ElementsAre(msg::EnterValue, msg::EnterValue));
  EXPECT_EQ(CountRecords(ReceiptVc::number), 1);
}

TEST_F(Records, EmptyRowsAreDroppedAtTheEndOnly) {
  store("ACME", "Acme");
  const Window window = openNew(test::receipt);
  ReceiptVc &receipt = Shown<ReceiptVc>(window);
  const Row filled{.RowKind = 1, .PaidDate = {5, 3, 2005}, .CustCode = "ACME"};
  Row empty{.RowKind = 1, .InvNr = -1, .RecVal = m4val::blank(), .DaysLate = -1};
  for (const Row &row : {filled, empty, filled, empty}) AddRow(receipt, row);
  DefaultWindowAction(window);
  EXPECT_THAT(told(), ElementsAre(msg::EmptyRowBetween));
  EXPECT_EQ(WindowCurrentRow(window), 1);
  EXPECT_EQ(MatrixRowCount(window), 3);
  SelectFocusRow(window);
  press(desk::Key::character); // this key does nothing here
  DeleteCommand(window);
  DefaultWindowAction(window);
  EXPECT_EQ(WindowRecordState(window), RecordState::view);
  EXPECT_EQ(MatrixRowCount(window), 2);
}

TEST_F(Records, OneRecordInTwoWindows) {
  const Recid id = store("ACME", "Acme");
  const Window first = open(test::customer, {.record = id, .another = true});
  const Window second = open(test::customer, {.record = id, .another = true});
  FocusField(first, FieldNumber(first, &CustVc::Name));
  type(first, "Acme Ltd");
  EXPECT_EQ(windows.title(first), "Customer: Edit");

  FocusField(second, FieldNumber(second, &CustVc::Name));
  type(second, "Lost");
  EXPECT_EQ(told().front(), msg::BeingEdited);
  EXPECT_EQ(windows.editorText(second), "Acme");
  DeleteWindowRecord(second);
  EXPECT_THAT(told(), ElementsAre(msg::BeingEdited));

  DefaultWindowAction(first);
  EXPECT_EQ(stored("ACME"), "Acme Ltd");
  EXPECT_EQ(windows.editorText(second), "Acme Ltd");
  Record<CustVc> byOther = Find<CustVc>("ACME");
  byOther->Name = "Acme Group";
  UpdateRecord(byOther);
  type(second, "!"); // first shows the new version
  EXPECT_THAT(told(), ElementsAre(msg::ChangedByOther));
  EXPECT_EQ(windows.title(second), "Customer: Edit");
  EXPECT_EQ(Shown<CustVc>(second).Name, "Acme Group");
  EXPECT_EQ(windows.editorText(second), "Acme Group"); // the key is ignored: it was typed for the old text
  RevertCommand(second);
  EXPECT_EQ(Shown<CustVc>(second).Name, "Acme Group");
  type(first, "Acme"); // the record is no longer locked
  EXPECT_EQ(WindowRecordState(first), RecordState::edit);
}

TEST_F(Records, StepsStoreWhatWasChanged) {
  store("A", "Anna"), store("B", "Bo"), store("C", "Carl");
  const Window window = open(test::customer, {.record = Find<CustVc>("A").id});
  FocusField(window, FieldNumber(window, &CustVc::Name));
  type(window, "Anne");
  press(desk::Key::pageDown);
  EXPECT_EQ(stored("A"), "Anne");
  EXPECT_EQ(Shown<CustVc>(window).Code, "B");
  EXPECT_TRUE(focusIsOn(window, &CustVc::Name));
  press(desk::Key::del); // deletes the selected text
  press(desk::Key::pageDown);
  EXPECT_THAT(told(), ElementsAre(msg::EnterValue));
  EXPECT_EQ(Shown<CustVc>(window).Code, "B");
  RevertCommand(window);
  EXPECT_EQ(Shown<CustVc>(window).Name, "Bo");
  EXPECT_EQ(WindowRecordState(window), RecordState::view);
  press(desk::Key::pageUp);
  EXPECT_EQ(Shown<CustVc>(window).Code, "A");
}

TEST_F(Records, ACopyCanBeGivenUp) {
  const Window window = open(test::customer, {.record = store("A", "Anna")});
  DuplicateCommand(window);
  DefaultWindowAction(window); // the code exists already
  EXPECT_THAT(told(), ElementsAre(msg::RecordExists));
  EXPECT_EQ(WindowRecordState(window), RecordState::newRecord);
  type(window, "b");
  windows.screen.dialogs.answers = {Answer::yes};
  RevertCommand(window);
  EXPECT_EQ(Shown<CustVc>(window).Code, "A");
  DuplicateCommand(window);
  type(window, "b");
  DefaultWindowAction(window);
  EXPECT_EQ(stored("B"), "Anna");
  EXPECT_EQ(CountRecords(CustVc::number), 2);
}

TEST_F(Records, DeletingShowsTheNextRecordAndClosesAfterTheLast) {
  const Recid id = store("A", "Anna");
  store("B", "Bo");
  const Window window = open(test::customer, {.record = id});
  DeleteWindowRecord(window);
  EXPECT_EQ(Shown<CustVc>(window).Name, "Bo");
  EXPECT_EQ(WindowRecordState(window), RecordState::view);
  DeleteWindowRecord(window);
  EXPECT_FALSE(IsWindowOpen(window));
  EXPECT_EQ(CountRecords(CustVc::number), 0);
}

// ---- closing --------------------------------------------------------------------------------------------------------

TEST_F(Records, NothingClosesBeforeAllAgree) {
  const Window receipt = openNew(test::receipt);
  type(receipt, "7\r");
  const Window customer = openNew(test::customer, receipt);
  type(customer, "acme\rAcme");
  windows.screen.dialogs.answers = {Answer::no, Answer::cancel};
  EXPECT_FALSE(CloseWindowAsk(receipt));
  EXPECT_TRUE(IsWindowOpen(customer)); // still open, with the typed text
  windows.screen.dialogs.answers = {Answer::cancel};
  RevertCommand(receipt); // reverting would close the customer window, too
  EXPECT_TRUE(IsWindowOpen(customer));
  windows.screen.dialogs.answers = {Answer::yes, Answer::no};
  EXPECT_TRUE(CloseWindowAsk(receipt));
  EXPECT_FALSE(IsWindowOpen(customer));
  EXPECT_EQ(stored("ACME"), "Acme");
  EXPECT_EQ(CountRecords(ReceiptVc::number), 0);
}

TEST_F(Records, WhatNobodyTouchedClosesWithoutAQuestion) {
  const Window customer = openNew(test::customer);
  EXPECT_TRUE(CloseWindowAsk(customer));

  store("A", "Anna");
  ReceiptVc values{.SerNr = 5};
  AddRow(values, {.RowKind = 1, .PaidDate = {1, 2, 2005}, .CustCode = "A"});
  const Recid id = [&] {
    Record<ReceiptVc> receipt(values);
    EXPECT_EQ(InsertRecord(receipt), 0);
    return receipt.id;
  }();
  FreeRecordRows(ReceiptVc::number, &values);
  const Window receipt = open(test::receipt, {.record = id});
  ASSERT_TRUE(LockRecordForEdit(receipt));
  FocusField(receipt, CellNumber(receipt, 1, &Row::CustCode)); // moves to a new row
  EXPECT_TRUE(AskSaveChanges(receipt));
  windows.screen.type("A");
  windows.screen.dialogs.answers = {Answer::cancel};
  EXPECT_FALSE(CloseWindowAsk(receipt));
}

TEST_F(Records, ANewRecordBeginsOnItsFirstPage) {
  const Window customer = open(test::customer, {.record = store("A", "Anna")});
  SelectPage(customer, 3);
  EXPECT_EQ(WindowFocusField(customer), FieldNumber(customer, &CustVc::Phone));
  FocusField(customer, FieldNumber(customer, &CustVc::Name));
  SelectPage(customer, 3); // this page is open already
  EXPECT_EQ(WindowFocusField(customer), FieldNumber(customer, &CustVc::Name));
  NewRecordCommand(customer);
  EXPECT_EQ(WindowAt(customer).page, 1);
}

TEST_F(Records, AFieldTakesTheCodeOfTheRecordMadeForIt) {
  const Window receipt = openNew(test::receipt);
  AddRow(Shown<ReceiptVc>(receipt), {.RowKind = 1});
  FocusField(receipt, CellNumber(receipt, 0, &Row::CustCode));
  Window customer = openNew(test::customer, receipt);
  type(customer, "lost\rLost");
  windows.screen.dialogs.answers = {Answer::no};
  CloseWindowAsk(customer);
  EXPECT_EQ(windows.editorText(receipt), ""); // the customer was not stored
  customer = openNew(test::customer, receipt);
  type(customer, "acme\rAcme");
  DefaultWindowAction(customer);
  EXPECT_FALSE(IsWindowOpen(customer));
}

TEST_F(Records, ARefusedStoreKeepsTheWindowOpen) {
  const Window window = openNew(test::customer);
  type(window, "acme");
  windows.screen.dialogs.answers = {Answer::yes};
  EXPECT_FALSE(CloseWindowAsk(window));
  EXPECT_TRUE(focusIsOn(window, &CustVc::Name));
}

// ---- settings -------------------------------------------------------------------------------------------------------

TEST_F(Records, SettingsCloseWhenTheyAreStored) {
  const Window window = open(test::accounts, {});
  const Window other = open(test::accounts, {.another = true});
  type(window, "1\r1200\rHome");
  EXPECT_EQ(WindowRecordState(window), RecordState::edit);
  type(other, "2");
  EXPECT_EQ(told().front(), msg::BeingEdited);
  DefaultWindowAction(window);
  EXPECT_FALSE(IsWindowOpen(window));
  ASSERT_EQ(SettingsRows<AccConvBlock>().size(), 1u);

  type(other, "\t"); // opened before that, so it still shows the old settings
  type(other, "x");
  EXPECT_THAT(told(), ElementsAre(msg::ChangedByOther));
  EXPECT_EQ(ShownRows<AccConvBlock>(other)[0].SalesAcc0, "1200");
  type(other, "x");
  windows.screen.dialogs.answers = {Answer::yes};
  EXPECT_TRUE(CloseWindowAsk(other));
  EXPECT_EQ(SettingsRows<AccConvBlock>()[0].SalesAcc0, "X");
}
