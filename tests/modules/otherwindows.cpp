// What the windows of stock, projects, the cash register and settings fill in and check while a user types.
#include "support/windows.h"

#include "blocks/CurrencyBlock.h"
#include "blocks/VATCodesBlock.h"
#include "classes/cash.h"
#include "classes/contracts.h"
#include "classes/orders.h"
#include "classes/projects.h"
#include "classes/sales.h"
#include "classes/settings.h"
#include "classes/stock.h"
#include "ledger/door.h"
#include "messages/Editing.h"
#include "messages/Projects.h"
#include "messages/Sales.h"
#include "modules/cashregister/door.h"
#include "modules/contracts/door.h"
#include "modules/projects/door.h"
#include "modules/sales/door.h"
#include "modules/stock/door.h"
#include "registers/ActivityVc.h"
#include "registers/CashInVc.h"
#include "registers/ContractVc.h"
#include "registers/CounterVc.h"
#include "registers/CustVc.h"
#include "registers/EmplTypeVc.h"
#include "registers/GoodsInVc.h"
#include "registers/ItemVc.h"
#include "registers/ProjTransVc.h"
#include "registers/ProjectVc.h"
#include "registers/ShipVc.h"
#include "registers/TimeSheetVc.h"
#include "registers/UserVc.h"
#include "support/typing.h"
#include "support/values.h"
#include "values/ItemKind.h"
#include "values/Rounding.h"
#include "windows/frame/commands.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/records/records.h"
#include "windows/records/typing.h"
#include "windows/window/windowrecord.h"

#include <gtest/gtest.h>

namespace {

// Types into windows as a user would and checks which fields are filled in, recalculated or
// refused. A test adds the rules it needs, stores the records those rules look up, opens a window
// and types. It then reads the shown record through the reference that open gave it, so the same
// variable shows each later change. The two items stored by the constructor are the base for the
// sums and codes in the tests.
class OtherWindows : public testing::Test {
protected:
  OtherWindows() {
    for (const auto rules : {GoodsReceiptWindowRules, StockWindowRules, TimeSheetWindowRules}) AddWindowRules(rules());
    for (const auto commands : {StockCommands, ProjectCommands}) AddRecordCommands(commands());
    store(ItemVc{.Code = "BOLT", .Name = "Bolt", .ItemType = ItemKind::stocked, .CostPrice = 10});
    store(ItemVc{.Code = "ADVICE", .Name = "Advice", .ItemType = ItemKind::time});
  }

  template <class T> static void store(const T &fields) {
    Record<T> record(fields);
    StoreRecord(record);
  }
  // An id of 0 opens the window with a new record, any other id shows a stored one. It also sets
  // the window that type() uses, and settles pending work before it hands out the reference.
  template <class T> T &open(int windowClass, Recid id = 0) {
    window = OpenWindowOfClass(windowClass, {.record = id});
    if (id == 0) NewRecordInWindow(window);
    windows.settle();
    return Shown<T>(window);
  }
  void type(const auto &...what) { TypeInto(windows.screen, window, what...); }
  // Gives the number of the last message, or 0 if there was none, and empties the list. Each check
  // thus sees only what was said since the one before.
  int told() { return shownMessages.empty() ? 0 : std::exchange(shownMessages, {}).back().number; }

  OpenWindows windows;
  Window window = 0;
};

} // namespace

TEST_F(OtherWindows, ACurrencyBeginsWithCents) {
  AddWindowRules(SettingsWindowRules());
  CurrencyBlock stored[] = {{.CurrencyCode = "JPY", .Name = "Yen"}};
  StoreBlock(CurrencyBlock::number, stored, sizeof stored);
  window = OpenWindowOfClass(CurrenciesClass);
  // Row 0 was stored without a rounding and keeps whole units though its code is retyped. Only the
  // new row 1 is given two decimals.
  type(0, &CurrencyBlock::CurrencyCode, "yen");
  type(1, &CurrencyBlock::CurrencyCode, "nok");
  const auto shown = ShownRows<CurrencyBlock>(window);
  EXPECT_EQ(shown[0].CurrencyRounding, Rounding::wholeUnits);
  EXPECT_EQ(shown[1].CurrencyRounding, Rounding::twoDecimals);
}

TEST_F(OtherWindows, FreightIsSpreadOverTheGoodsThatCame) {
  AddRules(GoodsReceiptRules());
  using Row = GoodsInVc::Row;
  auto &receipt = open<GoodsInVc>(GoodsInClass);
  // Three rows of 3 bolts at 10 each make the total of 90.
  for (int row = 0; row < 3; row++) type(row, &Row::ItemCode, "bolt"), type(row, &Row::Qty, "3");
  FocusField(window, CellNumber(window, 3, &Row::ItemCode)); // an empty row, as Enter leaves one
  EXPECT_EQ(RowsOf(receipt)[0].Spec, "Bolt");
  EXPECT_EQ(receipt.Total, m4val(90));

  // 100 over 9 bolts is 11.11111 each, so a bolt costs 21.11111. Nine such shares make only
  // 99.99999, yet the typed 100 must stay as it is, and the empty fourth row must take no share.
  type(&GoodsInVc::ExtraCost1, "100");
  EXPECT_EQ(RowsOf(receipt)[1].ExtraAmount, "11.11111"_m);
  EXPECT_EQ(RowsOf(receipt)[2].UnitCost, "21.11111"_m);
  EXPECT_EQ(receipt.ExtraCost1, m4val(100));
  EXPECT_FALSE(IsMatrixRowFilled(window, 3));

  type(&GoodsInVc::ExtraCost1, "90");
  // Freight is now 10 a bolt. The 10% is taken of the price of 10 without freight: 10 + 10 + 1 =
  // 21. Backwards, a cost of 22.5 leaves 2.5 over, which is 25% of 10.
  type(0, &Row::AddOn1, "10%");
  EXPECT_EQ(RowsOf(receipt)[0].UnitCost, m4val(21));
  type(0, &Row::UnitCost, "22.5");
  EXPECT_EQ(RowsOf(receipt)[0].AddOn1, "25%");
  // The rate doubles the price to 20 but leaves the freight at 10. The 25% follows the new price:
  // 20 + 10 + 5 = 35, and 20 + 10 = 30 in the other rows.
  type(&GoodsInVc::ExchRate, "200");
  EXPECT_EQ(RowsOf(receipt)[0].UnitCost, m4val(35));
  EXPECT_EQ(receipt.Total, m4val(3 * (35 + 30 + 30)));
}

TEST_F(OtherWindows, ADeliveryWarnsOfMoreThanIsOrdered) {
  AddRules(ShipmentRules());
  Record<ShipVc> stored;
  AddRow(*stored, {.ItemCode = "BOLT", .ToShipQty = 5, .InStock = 7, .Qty = 5});
  StoreRecord(stored);
  auto &shipment = open<ShipVc>(ShipmentClass, stored.id);
  type(0, &ShipVc::Row::Location, "yard");
  EXPECT_EQ(RowsOf(shipment)[0].Qty, m4val(0)) << "nothing is in stock there";
  // 6 is more than the 5 ordered, which brings a message but does not undo the typing. From then
  // on the quantity is the user's, and another location no longer changes it.
  type(0, &ShipVc::Row::Qty, "6");
  EXPECT_EQ(told(), msg::QuantityAboveOrder);
  type(0, &ShipVc::Row::Location, "");
  EXPECT_EQ(RowsOf(shipment)[0].Qty, m4val(6)) << "as it was typed";
}

TEST_F(OtherWindows, TimeIsTypedByShortCodesAndRepeatedByEnter) {
  AddRules(TimeSheetRules());
  using Row = TimeSheetVc::Row;
  Record<UserVc> person(UserVc{.UserCode = "BO", .EmplType = "CONS"});
  // Short code 1 belongs to the person and stands for a project, while short code A belongs to the
  // employee type and stands for an item. The rules must go from the sheet's person to the type to
  // find the latter.
  AddRow(*person, {.Code = "1", .PRCode = "BRIDGE"});
  StoreRecord(person);
  Record<EmplTypeVc> consultants(EmplTypeVc{.Code = "CONS"});
  AddRow(*consultants, {.Code = "A", .ArtCode = "ADVICE"});
  StoreRecord(consultants);

  auto &sheet = open<TimeSheetVc>(TimeSheetClass);
  FocusField(window, CellNumber(window, 0, &Row::RowDate));
  // The first part fills a whole row. In the second, four Enters on empty fields repeat date,
  // person, project and item from the row above, and only the quantity of 2 is typed: 6 + 2 = 8.
  windows.screen.type("3.4.2005\rbo\r1\ra\r6\r\r"
                      "\r\r\r\r2\r");
  ASSERT_EQ(RowsOf(sheet).size(), 2u);
  EXPECT_EQ(RowsOf(sheet)[1].RowDate, RowsOf(sheet)[0].RowDate);
  EXPECT_EQ(RowsOf(sheet)[1].PRCode, "BRIDGE");
  EXPECT_EQ(RowsOf(sheet)[1].ArtCode, "ADVICE");
  EXPECT_EQ(sheet.TimeQty, m4val(8));

  // Now a project has the same code as the person's short code. Picked from the list, 1 must stay
  // 1 and not turn into BRIDGE.
  store(ProjectVc{.Code = "1"});
  FocusField(window, CellNumber(window, 1, &Row::PRCode));
  windows.retype(window, "1");
  PasteSpecial(window);
  windows.screen.type("\r");
  CommitFieldEdit(window);
  EXPECT_EQ(RowsOf(sheet)[1].PRCode, "1") << "which is no short code in the list of projects";
}

TEST_F(OtherWindows, AnApprovedTimeSheetIsOnlyCorrected) {
  AddRules(TimeSheetRules());
  using Row = TimeSheetVc::Row;
  Record<TimeSheetVc> stored(TimeSheetVc{.SerNr = 7, .OKFlag = 1});
  for (int i = 0; i < 2; i++)
    AddRow(*stored, {.EMCode = "BO", .ArtCode = "ADVICE", .Qty = 4, .RowKind = 1, .PriceKind = 3});
  StoreRecord(stored);
  // Ties row 0 of sheet 7 to an invoice, so that row 1 alone may be taken back.
  store(ProjTransVc{.SourceNr = 7, .SourceKind = 1, .SourceRow = 0, .InvNr = 1001});
  auto &sheet = open<TimeSheetVc>(TimeSheetClass, stored.id);
  type(1, &Row::Qty, "5");
  EXPECT_EQ(told(), msg::FixedOnceStored);
  DeleteOrCloseRow(window, 1);
  EXPECT_EQ(told(), msg::AddDateRow);

  // The same deletion of row 1 that was refused above goes through after this command. Its 4 hours
  // no longer count, so the total is 4 + 5 = 9.
  TellMenuItem(window, 1);
  DeleteOrCloseRow(window, 0);
  EXPECT_EQ(told(), msg::RowIsInvoiced);
  DeleteOrCloseRow(window, 1);
  type(3, &Row::ArtCode, "advice");
  type(3, &Row::Qty, "5");
  EXPECT_EQ(told(), 0);
  EXPECT_EQ(sheet.TimeQty, m4val(9));
}

TEST_F(OtherWindows, GoodsAreTypedBeforeTheirExtraCosts) {
  auto &receipt = open<GoodsInVc>(GoodsInClass);
  FocusField(window, FieldNumber(window, &GoodsInVc::Comment));
  // Enter in the comment goes on to the item code of the first row. If it went to the extra costs,
  // "bolt" would land there.
  windows.screen.type("Half\rbolt\r");
  EXPECT_EQ(RowsOf(receipt)[0].ItemCode, "BOLT");
  EXPECT_TRUE(receipt.ExtraCost1.isZero());
}

TEST_F(OtherWindows, ActivitiesStandInTheOrderOfTheirTimes) {
  AddRules(ActivityRules());
  // Times are brought to the form 08:30 before they are stored, or 14:00 would sort before 8:30.
  // What makes no time, such as 1999 with its 99 minutes, stays as typed and is sorted as text.
  for (const char *time : {"14:00", "8:30", "9", "7.15", "930", "1999", "noon"}) {
    Record<ActivityVc> activity(ActivityVc{.CustCode = "ACME", .StartTime = time});
    EXPECT_EQ(InsertRecord(activity), 0);
  }
  Record<ActivityVc> again(ActivityVc{.CustCode = "ACME", .StartTime = "08:30"});
  EXPECT_NE(InsertRecord(again), 0) << "is there already";
  std::string times;
  for (const auto &activity : Walk<ActivityVc>()) times += activity->StartTime.str() + " ";
  EXPECT_EQ(times, "07:15 08:30 09:00 09:30 14:00 1999 noon ");
}

TEST_F(OtherWindows, AnActivityForAContractBeginsWithItsCustomer) {
  AddRules(ActivityRules());
  AddRecordCommands(ContractCommands());
  store(CustVc{.Code = "ACME", .Name = "Acme", .WarnText = "Pays late"});
  store(ContractVc{.CustCode = "ACME", .SerNr = 7});
  open<ContractVc>(ContractClass, Find<ContractVc>(7).id);
  TellMenuItem(window, 2);
  // The activity opens in a window of its own, so it is looked up by class; the fixture's window
  // still is the contract's.
  EXPECT_EQ(Shown<ActivityVc>(FindWindowOfClass(ActDClass)).CustName, "Acme");
  EXPECT_EQ(shownMessages.back().text, "Pays late");
}

TEST_F(OtherWindows, OfMarkupAndSumTheOneThatIsTypedHolds) {
  AddRules(ProjectWorkRules());
  Record<ProjTransVc> stored(ProjTransVc{.Qty = 4, .Price = 100, .InvQty = 4, .UnitCost = 60});
  StoreRecord(stored);
  auto &work = open<ProjTransVc>(ProjTransClass, stored.id);
  // The work comes to 4 * 100 = 400, and 10% on top gives 440. A typed sum of 450 turns the markup
  // into a fixed 50, with a margin of 450 - 4 * 60 = 210. With 2 invoiced, the 50 is added whole:
  // 200 + 50.
  type(&ProjTransVc::MarkupText, "10%");
  EXPECT_EQ(work.Sum, m4val(440));
  type(&ProjTransVc::Sum, "450");
  EXPECT_EQ(work.MarkupText, "50.00");
  EXPECT_EQ(work.Margin, m4val(210));
  type(&ProjTransVc::InvQty, "2");
  EXPECT_EQ(work.Sum, m4val(250)) << "a surcharge is one for all";
}

TEST_F(OtherWindows, WhatIsTakenOffWorkIsAShareOfIt) {
  AddRules(ProjectWorkRules());
  Record<ProjTransVc> stored(ProjTransVc{.Qty = 8, .Price = 100, .InvQty = 8, .UnitCost = 60});
  StoreRecord(stored);
  auto &work = open<ProjTransVc>(ProjTransClass, stored.id);
  // 600 of 800 is three quarters, and that share is kept, not the 200 taken off: 400 gives 300,
  // and 320 at the new price gives 240. It must outlast a quantity of 0, where no share can be
  // worked out from the sum, to give 480 of 640.
  type(&ProjTransVc::Sum, "600");
  type(&ProjTransVc::InvQty, "4");
  EXPECT_EQ(work.Sum, m4val(300));
  type(&ProjTransVc::Price, "80");
  EXPECT_EQ(work.Sum, m4val(240));
  type(&ProjTransVc::InvQty, "0");
  EXPECT_EQ(work.Sum, m4val(0)) << "nobody is paid for work that is not invoiced";
  type(&ProjTransVc::InvQty, "8");
  EXPECT_EQ(work.Sum, m4val(480)) << "what was agreed holds for work that comes back";
}

TEST_F(OtherWindows, CashThatComesInHoldsItsVat) {
  AddRules(CashRules());
  VATCodesBlock code{.VATCode = "1", .NetPrc = 25, .GrossPrc = 20};
  StoreBlock(VATCodesBlock::number, &code, sizeof code);
  auto &cash = open<CashInVc>(CLInDClass);
  // The total includes the VAT: 20% of 250 is 50, the same as 25% on the net 200.
  type(&CashInVc::Total, "250");
  type(&CashInVc::VATCode, "1");
  EXPECT_EQ(cash.VATSum, m4val(50));
  EXPECT_EQ(cash.NetSum, m4val(200));

  for (const char *code : {"SALE", "TIP"}) store(CounterVc{.Code = code, .Name = code});
  // A name that came from the counter is replaced when another counter is chosen; one typed by
  // hand is not.
  for (const char *code : {"SALE", "TIP"}) {
    type(&CashInVc::CounterCode, code);
    EXPECT_EQ(cash.CounterName, code);
  }
  type(&CashInVc::CounterName, "Flea market");
  type(&CashInVc::CounterCode, "SALE");
  EXPECT_EQ(cash.CounterName, "Flea market") << "typed";
}
