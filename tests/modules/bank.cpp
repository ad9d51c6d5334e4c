// Lines of bank statements, and the rows of ledger transactions that refer to them.
#include "blocks/PayModesBlock.h"
#include "classes/ledger.h"
#include "database/records/imports.h"
#include "ledger/books/references.h"
#include "modules/bank/door.h"
#include "registers/ExchRateVc.h"
#include "support/books.h"
#include "support/windows.h"
#include "windows/frame/commands.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/records/records.h"
#include "windows/window/controls.h"
#include "windows/window/windowrecord.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Row = TransactionVc::Row;

class BankLines : public testing::Test {
protected:
  BankLines() {
    JoinBank();
    Record<BankTransVc> statement({.SerNr = -1, .TransDate = D(2005, 3, 1)});
    for (std::int16_t line = 1; line <= 4; line++) { // line 4 is missing in the statement
      if (line < 4) AddRow(*statement, {.Sum = 100 * line});
      Record<BankLineVc> record(
          {.BankTransNr = 1, .Name = "Bank", .BankLineNr = line, .TypeCode = line, .Sum = 100 * line});
      EXPECT_EQ(InsertRecord(record), 0);
    }
    EXPECT_EQ(InsertRecord(statement), 0);
  }

  static Row naming(std::int16_t line) {
    Row row = OnAccount("1910", 100);
    row.BankTransNr = 1;
    row.BankLineNr = line;
    return row;
  }
  // For each row of the stored transaction: the bank line that it refers to, or 0.
  static std::vector<int> named(const Record<TransactionVc> &transaction) {
    std::vector<int> lines;
    const auto stored = Find<TransactionVc>(transaction->SourceType, transaction->Number);
    for (const Row &row : stored.rows()) lines.push_back(row.BankLineNr);
    return lines;
  }
  // For each of the three lines: the transaction that it is linked to. The statement and BankLineVc must agree on it.
  static std::vector<std::string> links() {
    std::vector<std::string> all;
    const auto statement = Find<BankTransVc>(1);
    for (std::int16_t line = 1; line <= 3; line++) {
      const auto record = Find<BankLineVc>(1, line);
      all.push_back(TransactionRefText(*record).str());
      EXPECT_EQ(TransactionRefText(statement.rows()[line - 1]).str(), all.back());
      EXPECT_EQ(record->Linked, !all.back().empty());
    }
    return all;
  }

  OpenWindows windows;
  Books books;
};

TEST_F(BankLines, FollowTheTransactionThatNamesThem) {
  auto transaction = NewTransaction(D(2005, 3, 1), {naming(1), naming(2), OnAccount("3010", -200)});
  ASSERT_EQ(InsertRecord(transaction), 0);
  EXPECT_THAT(links(), ElementsAre("2005.1", "2005.1", ""));

  transaction.rows()[0].BankLineNr = 2;
  transaction.rows()[1].BankLineNr = 3;
  transaction->TransDate = D(2004, 3, 1);
  const TransactionVc::ChangeRow change = {.DateCode = "ME"};
  AddRow(*transaction, RowAs<const Row>(change));
  ASSERT_EQ(UpdateRecord(transaction), 0);
  EXPECT_THAT(links(), ElementsAre("", "2004.1", "2004.1"));

  transaction.rows()[0].Excluded = 1;
  AddRow(*transaction, RowAs<const Row>(change));
  AddRow(*transaction, OnAccount("3010", 100));
  ASSERT_EQ(UpdateRecord(transaction), 0);
  EXPECT_THAT(links(), ElementsAre("", "", "2004.1"));

  Record<TransactionVc> copy = transaction;
  ResetDuplicatedRecord(TransactionVc::number, copy.buffer());
  EXPECT_EQ(copy.rows()[0].BankLineNr, 0);
  DeleteRecordById(transaction);
  EXPECT_THAT(links(), ElementsAre("", "", ""));
  EXPECT_THAT(shownMessages, IsEmpty());
}

TEST_F(BankLines, ThatCannotBeHadAreToldAndNotKept) {
  auto first = NewTransaction(D(2005, 3, 1), {naming(1), OnAccount("3010", -100)});
  ASSERT_EQ(InsertRecord(first), 0);
  // These bank lines are linked already, free, named twice, missing in the statement, and missing altogether.
  auto second =
      NewTransaction(D(2005, 3, 1), {naming(1), naming(2), naming(2), naming(4), naming(9), OnAccount("3010", -500)});
  ASSERT_EQ(InsertRecord(second), 0);
  EXPECT_EQ(shownMessages.size(), 4u);
  EXPECT_THAT(named(second), ElementsAre(0, 2, 0, 0, 0, 0));
  EXPECT_THAT(links(), ElementsAre("2005.1", "2005.2", ""));

  auto statement = Find<BankTransVc>(1);
  statement->Posted = 1;
  statement.rows()[0].RefNumber = 0; // as a client may send it
  ASSERT_EQ(UpdateRecord(statement), 0);
  second.rows()[1].BankLineNr = 3;
  ASSERT_EQ(UpdateRecord(second), 0);
  EXPECT_THAT(links(), ElementsAre("2005.1", "", "")) << "a settled statement only lets go";
}

TEST_F(BankLines, FindTheirRowsAgainInARestore) {
  auto written = NewTransaction(
      D(2005, 3, 1), {OnAccount("3010", 200), OnAccount("1910", -199), OnAccount("1910", 99), OnAccount("3010", -100)});
  ASSERT_EQ(InsertRecord(written), 0); // as it comes from a backup: without links
  restoringBackup = true;
  for (const auto &[number, ofTransaction] : {std::pair<std::int16_t, int>{1, 1}, {2, 1}, {3, 9}}) {
    auto line = Find<BankLineVc>(1, number);
    line->Linked = 1, line->RefSourceType = written->SourceType, line->RefNumber = ofTransaction;
    StoreImportedRecord(BankLineVc::number, line.buffer(), {.overwrite = true});
  }
  DoWorkOfImport();
  restoringBackup = false;
  EXPECT_THAT(named(written), ElementsAre(0, 2, 1, 0));
  EXPECT_FALSE(Find<BankLineVc>(1, std::int16_t{3})->Linked) << "its transaction is not there";
}

TEST_F(BankLines, FollowImportsAndGoWithTheirStatement) {
  auto transaction = NewTransaction(D(2005, 3, 1), {naming(1), naming(2), OnAccount("3010", -200)});
  ASSERT_EQ(InsertRecord(transaction), 0);
  transaction.rows()[0].BankLineNr = 3;
  StoreImportedRecord(TransactionVc::number, transaction.buffer(), {.overwrite = true});
  EXPECT_THAT(links(), ElementsAre("", "2005.1", "2005.1"));

  DeleteRecordById(Find<BankLineVc>(1, std::int16_t{2}));
  EXPECT_THAT(named(transaction), ElementsAre(3, 0, 0));
  EXPECT_THAT(links(), ElementsAre("", "", "2005.1"));
  DeleteRecordById(Find<BankTransVc>(1));
  EXPECT_THAT(named(transaction), ElementsAre(0, 0, 0));
  EXPECT_EQ(CountRecords(BankLineVc::number), 0);
}

TEST_F(BankLines, FillTheRowIntoWhichTheyAreTyped) {
  AddWindowRules(EntryWindowRules());
  PayModesBlock modes[] = {{.PMCode = "B", .PMAccount = "1910", .PMText = "Bank", .PMRowText = "By bank"}};
  StoreBlock(PayModesBlock::number, modes, sizeof modes);
  const Window window = OpenWindowOfClass(TransactionClass);
  NewRecordInWindow(window);
  for (int i = 0; i < 2; i++) AddRow(Shown<TransactionVc>(window), OnAccount("", 5));
  UseControl(window, std::ranges::find_if(WindowDefinition(window).controls, [](const ControlItem &control) {
                       return control.kind == ControlKind::tabButton && control.value == 2;
                     }) - WindowDefinition(window).controls.begin());
  for (int row = 0; row < 2; row++) {
    ASSERT_TRUE(FocusField(window, CellNumber(window, row, &Row::BankTransNr)));
    windows.retype(window, "1.2");
    CommitFieldEdit(window);
  }
  EXPECT_THAT(RowsAsText(Shown<TransactionVc>(window)), ElementsAre("1910 credit 200.00", " debit 5.00"));
  EXPECT_EQ(ShownRows<Row>(window)[0].RowText, "By bank");
  EXPECT_EQ(ShownRows<Row>(window)[1].BankLineNr, 0);
  EXPECT_EQ(windows.screen.machine.beeps, 1);

  FocusField(window, CellNumber(window, 1, &Row::BankTransNr));
  windows.screen.type("1.3");
  windows.screen.type("\n", true);
  windows.screen.type("\r");
  CommitFieldEdit(window);
  EXPECT_EQ(ShownRows<Row>(window)[1].Credit, m4val(300)) << "picked from the list, where the typed one is found";

  Record<ExchRateVc> rate({.CurncyCode = "SEK", .TransDate = D(2005, 1, 1), .ExchRate = 9});
  StoreRecord(rate);
  auto statement = Find<BankTransVc>(1);
  statement->CurncyCode = "SEK";
  StoreRecord(statement);
  FocusField(window, CellNumber(window, 1, &Row::BankTransNr));
  windows.retype(window, "1.1");
  CommitFieldEdit(window);
  EXPECT_EQ(RowsAsText(Shown<TransactionVc>(window))[1], "1910 SEK 100.00 debit 9.00");
}

} // namespace
