// Documents of every kind: the values of new ones, what a copy does not take over, and what an update cannot change.
#include "app/wiring.h"
#include "blocks/AutoActionBlock.h"
#include "blocks/CompanyBlock.h"
#include "blocks/LockDatesBlock.h"
#include "blocks/PayModesBlock.h"
#include "blocks/PostingBlock.h"
#include "ledger/books/transactions.h"
#include "ledger/records/actions.h"
#include "ledger/records/documentkinds.h"
#include "messages/Common.h"
#include "messages/Ledger.h"
#include "messages/Sales.h"
#include "registers/AccountVc.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemStatusVc.h"
#include "registers/ItemVc.h"
#include "registers/OrderVc.h"
#include "registers/ProjectVc.h"
#include "registers/ReceiptVc.h"
#include "registers/ShipVc.h"
#include "registers/SuppPayVc.h"
#include "registers/SupplierVc.h"
#include "registers/TimeSheetVc.h"
#include "registers/TransactionVc.h"
#include "support/company.h"
#include "support/values.h"
#include "values/Country.h"

#include <gmock/gmock.h>

namespace {

class Documents : public testing::Test {
protected:
  Documents() {
    JoinTables();
    Record<CustVc> customer(CustVc{.Code = "ACME"});
    StoreRecord(customer);
  }

  template <class T> static T &at(void *record, int offset) {
    return *reinterpret_cast<T *>(static_cast<std::byte *>(record) + offset);
  }
  Company company;
};

TEST_F(Documents, BeginTodayWithoutNumberAndApproval) {
  for (const DocumentKind &kind : DocumentKinds()) {
    SCOPED_TRACE(DescribeRecord(kind.number).variable);
    const RecordBuffer buffer(kind.number);
    void *document = buffer.get();
    NewRecord(kind.number, document);
    EXPECT_EQ(at<std::int32_t>(document, kind.serial), -1);
    // These begin without a date. Payments get the date on which they are made, opening balances and bank transactions
    // have a date of their own.
    static const std::set<std::string> undated = {"SuppPayVc", "PersPayVc", "AccAmountVc", "BankTransVc"};
    const bool isDated = !undated.contains(DescribeRecord(kind.number).variable);
    EXPECT_EQ(GetRecordDate(kind.number, document), isDated ? CurrentDate : tLongDate());

    at<std::int32_t>(document, kind.serial) = 7;
    if (kind.approved >= 0) at<std::int16_t>(document, kind.approved) = 1;
    const RecordBuffer stored(kind.number);
    CopyRecordBuffer(kind.number, document, stored.get());
    DuplicateRecord(kind.number, document);
    EXPECT_EQ(at<std::int32_t>(document, kind.serial), -1);
    if (kind.approved < 0) continue;
    EXPECT_EQ(at<std::int16_t>(document, kind.approved), 0) << "a copy is not approved";
    KeepFieldsOnUpdate(kind.number, stored.get(), document);
    EXPECT_EQ(at<std::int16_t>(document, kind.approved), 1) << "an approval cannot be taken back";
  }
}

TEST_F(Documents, LedgerRecordsFollowTheLastTransaction) {
  lastTransactionDate = D(2005, 3, 31);
  EXPECT_EQ(NewRecord<TransactionVc>()->TransDate, D(2005, 3, 31));
  EXPECT_EQ(NewRecord<TransactionVc>()->RegDate, CurrentDate);
  lastTransactionDate = {};
}

TEST_F(Documents, CopiesOfTransactionsHaveItsAccountRows) {
  Record<TransactionVc> transaction;
  for (const auto &[kind, excluded, account] : {std::tuple(1, 0, "1910"), {1, 1, "1920"}, {2, 0, ""}, {1, 0, "3010"}})
    AddRow(*transaction, {.RowKind = static_cast<std::int16_t>(kind),
                          .Excluded = static_cast<std::int16_t>(excluded),
                          .Account = account});
  DuplicateRecord(TransactionVc::number, transaction.buffer());
  ASSERT_EQ(transaction.rows().size(), 2u);
  EXPECT_EQ(transaction.rows()[1].Account, "3010");
}

TEST_F(Documents, OrdersKeepWhatWasDelivered) {
  auto order = NewRecord<OrderVc>();
  order->CustCode = "ACME";
  for (int row = 0; row < 3; row++) AddRow(*order, {.ShipQty = row + 1});
  ASSERT_EQ(InsertRecord(order), 0);
  order.rows()[1].ShipQty = 99;
  AddRow(*order, {.ShipQty = 5});
  ASSERT_EQ(UpdateRecord(order), 0);
  const auto stored = Find<OrderVc>(1);
  EXPECT_EQ(stored.rows()[1].ShipQty, 2);
  EXPECT_EQ(stored.rows()[3].ShipQty, 5) << "a new row";
  DuplicateRecord(OrderVc::number, order.buffer());
  EXPECT_EQ(order.rows()[1].ShipQty, 0);
}

TEST_F(Documents, OrdersGoWhenNothingNeedsThem) {
  const struct {
    int shipped, state, allShipped;
    tLongDate date;
    int message;
  } cases[] = {
      {0, 1, 0, D(2005, 5, 1), 0},
      {1, 2, 1, D(2004, 12, 31), 0},
      {1, 2, 1, D(2005, 1, 1), msg::OrderInUse},
      {1, 0, 1, D(2004, 12, 31), msg::RecordNeeded},
      {1, 2, 0, D(2004, 12, 31), msg::RecordNeeded},
  };
  LockDatesBlock dates{.DeletionDate = D(2004, 12, 31)};
  StoreSettings(dates);
  for (const auto &[shipped, state, allShipped, date, message] : cases) {
    Record<OrderVc> order;
    order->SerNr = 1, order->OrdDate = date;
    order->DelivState = static_cast<std::int16_t>(state), order->ShipFlag = static_cast<std::int16_t>(allShipped);
    AddRow(*order, {.ShipQty = shipped});
    shownMessages.clear();
    EXPECT_EQ(MayDeleteRecord(OrderVc::number, order.buffer(), true), message == 0);
    EXPECT_EQ(shownMessages.empty() ? 0 : shownMessages[0].number, message);
  }
  Record<ShipVc> shipment;
  shipment->SerNr = 1, shipment->OrderNr = 1;
  StoreRecord(shipment);
  EXPECT_FALSE(MayDeleteRecord(OrderVc::number, Record<OrderVc>(OrderVc{.SerNr = 1}).buffer(), false));
}

TEST_F(Documents, ArePrintedAfterAStoreWhenTheCompanyWantsIt) {
  static std::string printed;
  static const RecordAction printing[] = {
      Action<OrderVc>{.number = RecordActions::printOrder,
                      .run = [](OrderVc &, Recid) { return printed += 'O', ActionResult::done; }},
      Action<InvoiceVc>{.number = RecordActions::printInvoice,
                        .run = [](InvoiceVc &, Recid) { return printed += 'I', ActionResult::done; }},
  };
  AddActions(printing);
  Record<CustVc> customer(CustVc{.Code = "ACME"});
  StoreRecord(customer);
  const struct {
    std::int16_t orders, invoices;
    const char *expected;
  } cases[] = {{0, 0, ""}, {1, 1, "OI"}, {2, 0, "OOO"}};
  std::int32_t number = 0;
  for (const auto &[orders, invoices, expected] : cases) {
    AutoActionBlock settings{.PrintOrder = orders, .PrintInvoice = invoices};
    StoreSettings(settings);
    printed.clear();
    auto order = NewRecord<OrderVc>();
    order->SerNr = ++number, order->CustCode = "ACME";
    InsertRecord(order), UpdateRecord(order), UpdateRecord(order);
    Record<InvoiceVc> invoice;
    invoice->SerNr = number, invoice->CustCode = "ACME", invoice->TransDate = D(2005, 3, 1);
    InsertRecord(invoice);
    invoice->OKFlag = 1;
    UpdateRecord(invoice), UpdateRecord(invoice);
    EXPECT_EQ(printed, expected);
  }
  ForgetActions();
}

TEST_F(Documents, CustomersInFinlandHaveShortNumbers) {
  RememberedSettings<CompanyBlock>().CountryCode = Country::finland;
  const std::pair<const char *, int> cases[] = {{"", msg::EnterCustomer},
                                                {"A1", msg::CustomerCodeDigitsOnly},
                                                {"123456789", msg::CustomerCodeTooLong},
                                                {"12345678", 0}};
  for (const auto &[code, message] : cases) {
    Record<CustVc> customer(CustVc{.Code = code});
    EXPECT_EQ(InsertRecord(customer) ? shownMessages.back().number : 0, message) << code;
  }
  Record<CustVc> fromFile(CustVc{.Code = "WEB-7"});
  StoreRecord(fromFile);
  EXPECT_EQ(UpdateRecord(fromFile), 0);
}

TEST_F(Documents, ReceiptsTakeTheFirstPaymentMode) {
  EXPECT_EQ(NewRecord<ReceiptVc>()->PayMode, "");
  PayModesBlock modes[] = {{.PMCode = "B", .PMText = "Bank"}, {.PMCode = "C"}};
  StoreBlockHandle(PayModesBlock::number, {});
  textImportRuns = true; // skips the check of the mode's account
  StoreBlock(PayModesBlock::number, modes, sizeof modes);
  textImportRuns = false;
  EXPECT_EQ(NewRecord<ReceiptVc>()->PayMode, "B");
  EXPECT_EQ(NewRecord<ReceiptVc>()->Comment, "Bank");
}

TEST_F(Documents, CodesCountOn) {
  const auto insert = [](auto record, std::string_view code) {
    record->Code = code;
    EXPECT_EQ(InsertRecord(record), 0);
  };
  insert(NewRecord<CustVc>(), "C009");
  EXPECT_EQ(NewRecord<CustVc>()->Code, "C10");
  insert(NewRecord<SupplierVc>(), "1234");
  EXPECT_EQ(NewRecord<SupplierVc>()->Code, "1235");
  insert(NewRecord<SupplierVc>(), "WOOD");
  EXPECT_EQ(NewRecord<SupplierVc>()->Code, "");
  EXPECT_EQ(NewRecord<ProjectVc>()->Code, "1");
  insert(NewRecord<ProjectVc>(), "P009");
  EXPECT_EQ(NewRecord<ProjectVc>()->Code, "P10");
}

TEST_F(Documents, ClosedRecordsLeaveTheListsOfActiveOnes) {
  auto account = NewRecord<AccountVc>();
  account->AccNumber = "1910";
  ASSERT_EQ(InsertRecord(account), 0);
  EXPECT_EQ(CountRecordsByKey(AccountVc::number, "ActAccNumber"), 1);
  account->Closed = 1;
  ASSERT_EQ(UpdateRecord(account), 0);
  EXPECT_EQ(CountRecordsByKey(AccountVc::number, "ActAccNumber"), 0);
  EXPECT_TRUE(Exists<AccountVc>("1910"));
  for (const auto &[number, message] : {std::pair("12", msg::AccountNumberTooShort),
                                        {"1.2", msg::AccountNumberWithSigns},
                                        {"1910", msg::RecordExists}}) {
    account->AccNumber = number;
    EXPECT_NE(InsertRecord(account), 0);
    EXPECT_EQ(shownMessages.back().number, message);
  }
}

TEST_F(Documents, ItemsHaveStockFromTheStart) {
  auto item = NewRecord<ItemVc>();
  item->Code = "OAK", item->Location = "B1";
  ASSERT_EQ(InsertRecord(item), 0);
  EXPECT_TRUE(Exists<ItemStatusVc>("OAK", "B1"));
  EXPECT_TRUE(Find<ItemVc>("OAK")->PriceDate.empty());
  item->Price = 10;
  ASSERT_EQ(UpdateRecord(item), 0);
  EXPECT_EQ(Find<ItemVc>("OAK")->PriceDate, CurrentDate);
}

} // namespace
