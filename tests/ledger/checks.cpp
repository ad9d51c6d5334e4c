// Checks of what may be stored in the ledger, and of what may be deleted.
#include "blocks/AccConvBlock.h"
#include "blocks/CompanyBlock.h"
#include "blocks/ControlAccBlock.h"
#include "blocks/LockDatesBlock.h"
#include "blocks/ObjTypeCheckBlock.h"
#include "blocks/SalesAccBlock.h"
#include "ledger/books/balances.h"
#include "ledger/books/objects.h"
#include "ledger/books/references.h"
#include "ledger/books/transactions.h"
#include "messages/Common.h"
#include "messages/Editing.h"
#include "messages/Ledger.h"
#include "messages/Posting.h"
#include "registers/AccAmountVc.h"
#include "registers/ItemVc.h"
#include "registers/ObjTypeVc.h"
#include "registers/ObjectVc.h"
#include "registers/SupplierVc.h"
#include "support/books.h"
#include "values/Country.h"

#include <gmock/gmock.h>

namespace {

using Row = TransactionVc::Row;

const Row dateRow = [] {
  const TransactionVc::ChangeRow change = {.DateCode = "ME"};
  return RowAs<const Row>(change);
}();

class LedgerChecks : public testing::Test {
protected:
  LedgerChecks() {
    for (const auto &[code, type, closed, companions] : {std::tuple("A", "DEP", 0, "P1"),
                                                         {"B", "DEP", 0, ""},
                                                         {"P1", "", 0, "P2"},
                                                         {"P2", "", 0, "A"},
                                                         {"OLD", "", 1, ""}}) {
      Record<ObjectVc> object;
      object->Code = code;
      object->OTCode = type;
      object->Closed = static_cast<std::int16_t>(closed);
      object->Objects = companions;
      StoreRecord(object);
    }
  }
  // Returns the message that refused the record, or 0 when it was stored.
  template <class T> static int insert(Record<T> record) {
    shownMessages.clear();
    return InsertRecord(record) ? shownMessages.back().number : 0;
  }
  static int insert(const Row &row, const tLongDate &date = D(2005, 3, 1)) {
    return insert(NewTransaction(date, {OnAccount("1910", row.Credit - row.Debit), row}));
  }
  Company company;
  Books books;
};

TEST_F(LedgerChecks, EveryRowOfATransaction) {
  RememberedSettings<CompanyBlock>().CountryCode = Country::finland;
  Record<AccountVc> closed, dollars, euros;
  closed->AccNumber = "1999", closed->Closed = 1;
  dollars->AccNumber = "1920", dollars->CurncyCode = "USD";
  euros->AccNumber = "1930", euros->CurncyCode = "EUR";
  StoreRecord(closed), StoreRecord(dollars), StoreRecord(euros);
  const auto changed = [](auto change) {
    Row row = OnAccount("3010", -80);
    change(row);
    return row;
  };
  const std::tuple<int, int, Row> cases[] = {
      {0, 0, OnAccount("3010", -80, "A,P1")},
      {msg::UnknownAccount, OffsetOf(&Row::Account), OnAccount("3099", -80)},
      {msg::ClosedAccountOrObject, OffsetOf(&Row::Account), OnAccount("1999", -80)},
      {msg::EnterAccount, OffsetOf(&Row::Account), OnAccount("", -80)},
      {msg::UnknownObjects, OffsetOf(&Row::Objects), OnAccount("3010", -80, "X,A,Y")},
      {msg::ClosedAccountOrObject, OffsetOf(&Row::Objects), OnAccount("3010", -80, "X,OLD")},
      {msg::ObjectsOfSameType, OffsetOf(&Row::Objects), OnAccount("3010", -80, "A,B")},
      {0, 0, OnAccount("3010", -80, "A,A")},
      {msg::EnterAmount, OffsetOf(&Row::Debit), changed([](Row &row) { row.Credit = Blank; })},
      {msg::UnknownCode, OffsetOf(&Row::VATCode), changed([](Row &row) { row.VATCode = "9"; })},
      {msg::WrongCurrency, OffsetOf(&Row::CurncyCode), OnAccount("1920", -80)},
      {0, 0, OnAccount("1930", -80)},
      {msg::WrongCurrency, OffsetOf(&Row::CurncyCode),
       changed([](Row &row) { row.Account = "1930", row.CurncyCode = "USD"; })},
      {msg::EnterAmount, OffsetOf(&Row::CurDebit),
       changed([](Row &row) { row.Account = "1920", row.CurncyCode = "USD"; })},
      {msg::ReferredTransactionMissing, OffsetOf(&Row::Account), changed([](Row &row) {
         row = {};
         RowAs<TransactionVc::RefersToRow>(row) = {.RefNumber = 99};
       })},
  };
  for (const auto &[message, column, row] : cases) {
    EXPECT_EQ(insert(row), message) << row.Account.str() << " " << row.Objects.str();
    if (message == 0) continue;
    EXPECT_EQ(errorPosition.row, 1) << message;
    EXPECT_EQ(errorPosition.column, column) << message;
  }
  EXPECT_EQ(insert(OnAccount("3010", -80), D(2006, 1, 1)), msg::DateOutsideFiscalYears);
  EXPECT_EQ(insert(OnAccount("3010", -80), {}), msg::EnterTransactionDate);
  EXPECT_EQ(insert(NewTransaction(D(2005, 3, 1), {})), msg::EnterRow);
  EXPECT_EQ(insert(NewTransaction(D(2005, 3, 1), {OnAccount("1910", "0.01"_m)})), msg::RowsDoNotBalance);
}

TEST_F(LedgerChecks, ControlAccountsAreClosedToNewRows) {
  auto transaction = NewTransaction(D(2005, 3, 1), {OnAccount("1510", 80), OnAccount("3010", -80)});
  ASSERT_EQ(InsertRecord(transaction), 0);
  ControlAccBlock accounts[] = {{.Kind = 1, .AccNumber = "1510"}, {.Kind = 2, .AccNumber = "2440"}};
  StoreBlock(ControlAccBlock::number, accounts, sizeof accounts);
  SalesAccBlock settings;
  settings.CtrlClosed = 1;
  StoreSettings(settings);
  EXPECT_EQ(insert(OnAccount("1510", 80)), msg::ControlAccount);
  EXPECT_EQ(insert(OnAccount("2440", 80)), 0) << "of the other ledger";

  transaction->TransText = "Changed";
  EXPECT_EQ(UpdateRecord(transaction), 0) << "the row was there before";
  AddRow(*transaction, dateRow);
  for (const int amount : {5, -5}) AddRow(*transaction, OnAccount("1510", amount));
  EXPECT_EQ(UpdateRecord(transaction), -1);
  EXPECT_EQ(shownMessages.back().number, msg::ControlAccount);
}

TEST_F(LedgerChecks, AnUpdateKeepsLockedDaysAndWhoEnteredIt) {
  CurrentSession().user = "ME";
  auto transaction = NewTransaction(D(2005, 3, 1), {OnAccount("1910", 5), OnAccount("3010", -5)});
  ASSERT_EQ(InsertRecord(transaction), 0);
  transaction->Sign = "YOU";
  ASSERT_EQ(UpdateRecord(transaction), 0);
  EXPECT_EQ(transaction->Sign, "ME");

  LockDatesBlock dates = {.LedgerLockDate = D(2005, 3, 31)};
  StoreSettings(dates);
  transaction->TransDate = D(2005, 4, 1);
  EXPECT_NE(UpdateRecord(transaction), 0);
  EXPECT_EQ(shownMessages.back().number, msg::DateLocked);
}

// A company may change the length of its fiscal years. A stored transaction keeps the year and the number that it has.
TEST_F(LedgerChecks, AStoredTransactionKeepsItsYearAndNumber) {
  const auto changeYears = [](const tLongDate &end) {
    std::vector<FiscalYearsBlock> years(SettingsRows<FiscalYearsBlock>().begin(),
                                        SettingsRows<FiscalYearsBlock>().end());
    years[0].EndDate = end, years[1].StartDate = DateAddDays(end, 1);
    const int size = static_cast<int>(years.size() * sizeof years[0]);
    shownMessages.clear();
    return StoreBlock(FiscalYearsBlock::number, years.data(), size) ? shownMessages.back().number : 0;
  };
  const auto on = [](const tLongDate &date) {
    auto transaction = NewTransaction(date, {OnAccount("1910", 5), OnAccount("3010", -5)});
    EXPECT_EQ(InsertRecord(transaction), 0);
    return transaction;
  };
  on(D(2004, 12, 1));
  EXPECT_EQ(changeYears(D(2004, 11, 30)), msg::FiscalYearInUse);
  EXPECT_EQ(changeYears(D(2004, 12, 1)), 0) << "on the days that it loses there is nothing";
  auto transaction = on(D(2005, 3, 1));
  EXPECT_EQ(changeYears(D(2005, 3, 1)), msg::FiscalYearInUse) << "of the second year";

  // Older versions allowed a company to extend a fiscal year over transactions of the next one.
  FiscalYearsBlock whole = SettingsRows<FiscalYearsBlock>()[0];
  whole.EndDate = D(2005, 12, 31);
  ForgetRules();
  StoreBlock(FiscalYearsBlock::number, &whole, sizeof whole);
  AddRules(TransactionRules());
  const std::int16_t year = transaction->SourceType;
  transaction->TransText = "Corrected";
  EXPECT_EQ(UpdateRecord(transaction), 0);
  EXPECT_EQ(transaction->SourceType, year);
  Record<TransactionVc> again = transaction; // the same transaction in an import
  TakeFiscalYear(*again);
  EXPECT_EQ(again->SourceType, year);
  transaction->TransDate = D(2005, 3, 2);
  AddRow(*transaction, dateRow);
  EXPECT_EQ(UpdateRecord(transaction), 0);
  EXPECT_EQ(transaction->Number, 2) << "there is a first one in its new year";
}

// A stored transaction can only be corrected. That is checked for every update, not only in its window.
TEST_F(LedgerChecks, StoredTransactionsAreOnlyCorrected) {
  Row wrong = OnAccount("4010", 5);
  wrong.VATCode = "1";
  auto stored = NewTransaction(D(2005, 3, 1), {wrong, OnAccount("1910", -5)});
  ASSERT_EQ(InsertRecord(stored), 0);
  const auto update = [&](const std::function<void(TransactionVc &)> &change) {
    Record<TransactionVc> transaction = stored;
    change(*transaction);
    shownMessages.clear();
    return UpdateRecord(transaction) ? shownMessages.back().number : 0;
  };
  using T = TransactionVc;
  const auto with = [](auto value, auto column) { return [=](T &changed) { RowsOf(changed)[0].*column = value; }; };
  const auto corrected = [](const std::function<void(T &)> &change) {
    return [=](T &changed) {
      AddRow(changed, dateRow);
      change(changed);
    };
  };
  const auto strike = with(std::int16_t{1}, &Row::Excluded);
  const auto addRows = [](T &changed) {
    for (const int amount : {7, -7}) AddRow(changed, OnAccount("1910", amount));
  };
  const std::tuple<const char *, int, std::function<void(T &)>> cases[] = {
      {"account", msg::FixedOnceStored, corrected(with("3010", &Row::Account))},
      {"amount", msg::FixedOnceStored, with(m4val(9), &Row::Debit)},
      {"VAT code", msg::FixedOnceStored, with("", &Row::VATCode)},
      {"a row less", msg::FixedOnceStored, [](T &changed) { RemoveRow(changed, 0); }},
      {"a row struck out", msg::AddDateRow, strike},
      {"rows more", msg::AddDateRow, addRows},
      {"date", msg::AddDateRow, [](T &changed) { changed.TransDate = D(2005, 3, 2); }},
      {"its name", 0, [](T &changed) { changed.Number = 70, changed.SourceType = 201; }},
      {"text and object", 0, [](T &changed) { changed.TransText = "Paper", RowsOf(changed)[0].Objects = "A"; }},
  };
  for (const auto &[what, message, change] : cases) EXPECT_EQ(update(change), message) << what;
  const auto now = Find<T>(stored->SourceType, stored->Number);
  EXPECT_THAT(RowsAsText(*now), testing::ElementsAre("4010/A debit 5.00", "1910 credit 5.00"));

  EXPECT_EQ(update(corrected([&](T &changed) {
              strike(changed);
              AddRow(changed, OnAccount("3010", 5));
            })),
            0);
  ASSERT_TRUE(ReadRecordById(T::number, stored.id, stored.buffer()));
  const auto &change = RowAs<const T::ChangeRow>(stored.rows()[2]);
  EXPECT_TRUE(change.FirstDate == Today() && change.IndexDate == D(2005, 3, 1));
  EXPECT_EQ(update(corrected(with(std::int16_t{0}, &Row::Excluded))), msg::FixedOnceStored) << "it comes back";
}

TEST_F(LedgerChecks, OneThatIsCorrectedToAnotherYearIsTheNextOneThere) {
  const auto on = [](const tLongDate &date, std::int32_t refersTo = 0) {
    auto transaction = NewTransaction(date, {OnAccount("1910", 5), OnAccount("3010", -5)});
    const TransactionVc::RefersToRow reference = {.RefNumber = refersTo};
    if (refersTo) AddRow(*transaction, RowAs<const Row>(reference));
    EXPECT_EQ(InsertRecord(transaction), 0);
    return transaction;
  };
  on(D(2004, 3, 1));
  for (int number = 1; number < 4; number++) on(D(2005, 3, 1));
  on(D(2005, 3, 1), 3);
  auto moved = Find<TransactionVc>(60, 3);
  AddRow(*moved, dateRow);
  moved->TransDate = D(2004, 5, 1);
  ASSERT_EQ(UpdateRecord(moved), 0);
  EXPECT_EQ(TransactionNumberText(*moved), "2004.2");
  EXPECT_EQ(RowReferenceText(Find<TransactionVc>(60, 4).rows()[2]), "2004.2") << "whoever refers to it follows";
  EXPECT_EQ(RowReferenceText(moved.rows()[2]), "2005.4");
  on(D(2005, 3, 2));
  EXPECT_TRUE(Exists<TransactionVc>(60, 5)) << "numbers that were given stay given";
}

// A transaction with the SourceType and number of a document is refused when a user enters it: that document could not
// be posted any more.
TEST_F(LedgerChecks, NobodyEntersThePostingOfADocument) {
  auto transaction = NewTransaction(D(2005, 3, 1), {OnAccount("1910", 5), OnAccount("3010", -5)});
  transaction->SourceType = SourceType::supplierPayment;
  transaction->Number = 94;
  EXPECT_EQ(insert(transaction), msg::PostingOfDocument);
  ASSERT_EQ(StoreLedgerTransaction(transaction), 0) << "but the document";
  auto stored = Find<TransactionVc>(SourceType::supplierPayment, 94);
  stored->TransText = "Changed";
  EXPECT_EQ(UpdateRecord(stored), 0);
}

TEST_F(LedgerChecks, OpeningBalancesThatDoNotBalanceAreTold) {
  const auto insertAmounts = [](std::string_view account, const m4val &debit, std::string_view objects = {}) {
    Record<AccAmountVc> amounts;
    amounts->SerNr = -1, amounts->TransDate = D(2004, 12, 31), amounts->Objects = objects;
    AddRow(*amounts, {.Account = account, .Debit = debit, .Credit = Blank});
    shownMessages.clear();
    EXPECT_EQ(InsertRecord(amounts), 0);
    return shownMessages.empty() ? "" : shownMessages.back().text;
  };
  EXPECT_EQ(insertAmounts("1910", 500), "500.00");
  EXPECT_EQ(insertAmounts("1910", 500, "A"), "") << "a part of it";
  EXPECT_EQ(insertAmounts("2440", -480), "20.00");
  EXPECT_EQ(insertAmounts("2610", -20), "") << "the last record makes up for the others";
}

TEST_F(LedgerChecks, AccountsMayDemandATypeOfObject) {
  ObjTypeCheckBlock rules[] = {{.OTCode = "DEP", .Accounts = "3000:3999"}};
  StoreBlock(ObjTypeCheckBlock::number, rules, sizeof rules);
  EXPECT_EQ(insert(OnAccount("3010", -80, "P1")), msg::AccountNeedsObjectType);
  EXPECT_EQ(insert(OnAccount("3010", -80, "A")), 0);
  EXPECT_EQ(insert(OnAccount("4010", -80)), 0);
}

TEST_F(LedgerChecks, ObjectsBringTheirCompanions) {
  EXPECT_EQ(CombineObjects({"B,A", "A"}), "A,B,P1,P2");
  EXPECT_EQ(CombineObjects({"X..Y,,X"}), "X,Y");
  EXPECT_TRUE(MatchObjectList("A", "B,A"));
  EXPECT_TRUE(MatchObjectList("", ""));
  EXPECT_FALSE(MatchObjectList("A,C", "A,B"));
  EXPECT_FALSE(MatchObjectList(",", "A"));
  const std::string code(20, 'x');
  EXPECT_EQ(CombineObjects({code + "1," + code.substr(1) + "," + code.substr(2) + "," + code.substr(3)}).size(), 59u)
      << "as many as there is room for";
}

TEST_F(LedgerChecks, AnAmountBelongsToOneObjectOfAType) {
  EXPECT_EQ(CombineObjects({"B", "A,OLD"}), "B,OLD") << "the closest list counts";
  EXPECT_EQ(CombineObjects({"P1", "B"}), "A,P1,P2") << "with what it brings along";
  EXPECT_EQ(CombineObjects({"P1,B"}), "B,P1,P2") << "but for what stands there by itself";
}

TEST_F(LedgerChecks, WhatLaterPostingsNeedExists) {
  AddRules(PostingCodeRules());
  AccConvBlock bySalesKind[] = {{.Code = "S", .SalesAcc0 = "3010"}};
  StoreBlock(AccConvBlock::number, bySalesKind, sizeof bySalesKind);
  const auto supplier = [](auto account) { return Record<SupplierVc>({.Code = account, .PurchAcc = account}); };
  const auto item = [](auto account) { return Record<ItemVc>({.Code = account, .SalesAcc = account}); };
  EXPECT_EQ(insert(supplier("4010")), 0);
  EXPECT_EQ(insert(supplier("4099")), msg::UnknownAccount);
  EXPECT_EQ(insert(supplier("S")), msg::UnknownAccount);
  EXPECT_EQ(insert(item("S")), 0);
  EXPECT_EQ(insert(item("3099")), msg::UnknownAccount);
  EXPECT_EQ(insert(Record<ItemVc>({.Code = "CHAIR", .Objects = "A"})), 0);
  EXPECT_EQ(insert(Record<ItemVc>({.Code = "TABLE", .Objects = "NONE"})), msg::UnknownObjects);

  auto imported = supplier("4099"); // imported before its account
  StoreRecord(imported);
  imported->Name = "Changed";
  EXPECT_EQ(UpdateRecord(imported), 0);
  imported->PurchAcc = "4098";
  EXPECT_EQ(UpdateRecord(imported), -1);
}

TEST_F(LedgerChecks, WhatIsInUseStays) {
  auto transaction = NewTransaction(D(2005, 3, 1), {OnAccount("1910", 80, "A"), OnAccount("3010", -80)});
  ASSERT_EQ(InsertRecord(transaction), 0);
  const auto mayDelete = [](auto record) { return MayDeleteRecord(record.number, record.buffer(), false); };
  EXPECT_FALSE(mayDelete(Find<AccountVc>("1910")));
  EXPECT_TRUE(mayDelete(Find<AccountVc>("1510")));
  EXPECT_FALSE(mayDelete(Find<ObjectVc>("A")));
  EXPECT_TRUE(mayDelete(Find<ObjectVc>("B")));
  EXPECT_FALSE(mayDelete(Record<ObjTypeVc>({.Code = "DEP"})));
  EXPECT_FALSE(mayDelete(transaction));
  LockDatesBlock dates;
  dates.DeletionDate = D(2005, 3, 1);
  StoreSettings(dates);
  EXPECT_TRUE(mayDelete(transaction));
}

} // namespace
