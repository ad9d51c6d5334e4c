// A user edits a record while a colleague, or a job of his own, changes the same record.
#include "classes/stock.h"
#include "database/network/recordrequests.h"
#include "database/records/rules.h"
#include "documents/marks.h"
#include "ledger/records/actionnumbers.h"
#include "messages/Records.h"
#include "modules/projects/budgets.h"
#include "output/runs.h"
#include "registers/CustVc.h"
#include "registers/GoodsInVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemSupplierVc.h"
#include "registers/ItemVc.h"
#include "registers/ProjectVc.h"
#include "registers/RecipeVc.h"
#include "registers/SupplierVc.h"
#include "support/callers.h"
#include "support/journey.h"
#include "support/values.h"
#include "values/CostPriceMode.h"
#include "values/ItemKind.h"
#include "windows/frame/commands.h"
#include "windows/frame/shell.h"
#include "windows/needs.h"
#include "windows/records/fields.h"

#include <gmock/gmock.h>

namespace {

// The item TUBE has the cost price 205. A goods receipt, not approved yet, brings it in at 500, which then becomes its
// cost price.
class Colleagues : public Journey {
protected:
  void SetUp() override {
    screen.machine.setClock(2026, 3, 20);
    makeCompany();
    enter(CustVc{.Code = "BERG", .Name = "Berg Sport", .PayDeal = "30"});
    enter(SupplierVc{.Code = "MILL", .Name = "Mill"});
    tube = enter(ItemVc{.Code = "TUBE",
                        .Name = "Tube",
                        .ItemType = ItemKind::stocked,
                        .CostPrice = 205,
                        .CostPriceMode = CostPriceMode::lastCost});
    receipt = enter(with(NewRecord<GoodsInVc>(), {.ItemCode = "TUBE", .Qty = 10, .Price = 500, .UnitCost = 500}));
  }

  template <class T> static Record<T> enter(Record<T> record) {
    EXPECT_EQ(InsertRecord(record), 0);
    return record;
  }
  template <class T> static Record<T> enter(const T &fields) { return enter(Record<T>(fields)); }
  template <class T> static Record<T> with(Record<T> record, const typename T::Row &row) {
    AddRow(*record, row);
    return record;
  }

  Record<ItemVc> tube;
  Record<GoodsInVc> receipt;
};
IN_BOTH_WAYS(Colleagues);

// While the user edits the item, he approves the goods receipt in another window. Both changes must be stored.
TEST_P(Colleagues, AreAlsoTwoWindowsOfOnePerson) {
  work({
      [&] { OpenWindowOfClass(ItemClass, {.record = tube.id}); },
      [&] {
        FocusField(shell.current, FieldNumber(shell.current, &ItemVc::Name));
        screen.type("Steel tube\r");
        RunListOperation(RecordActions::approveGoodsReceipt, GoodsInVc::number, std::array{receipt.id});
        EXPECT_EQ(Find<ItemVc>("TUBE")->CostPrice, 500);
        screen.press(desk::Key::enter, true);
        EXPECT_EQ(top(), "Item: View");
      },
  });
  EXPECT_EQ(Find<ItemVc>("TUBE")->Name, "Steel tube");
  EXPECT_EQ(Find<ItemVc>("TUBE")->CostPrice, 500);
}

// ---- two clients ----------------------------------------------------------------------------------------------------

struct Case {
  const char *what;
  Register number;
  Recid id;
  std::function<void(WireCaller &)> job; // what the colleague does while the record is edited
  std::string_view edited, typed;        // the user's field and its value; `Row.` is the first row
  std::string_view follows, now;         // the field that the job changes, and its new value
};

str255 Get(Register number, const void *record, std::string_view field) {
  if (!field.starts_with("Row.")) return F3Get(number, record, field);
  std::vector<std::byte> row(MatRowSize(number));
  EXPECT_TRUE(MatRowGet(number, record, 0, row.data()));
  return RowF3Get(number, row.data(), field.substr(4));
}
void Set(Register number, void *record, std::string_view field, std::string_view text) {
  if (!field.starts_with("Row.")) return F3Set(number, record, field, text);
  std::vector<std::byte> row(MatRowSize(number));
  EXPECT_TRUE(MatRowGet(number, record, 0, row.data()));
  RowF3Set(number, row.data(), field.substr(4), text);
  MatRowPut(number, record, 0, row.data());
}

auto Maintenance(const RcVc &spec) {
  return [spec](WireCaller &bert) { EXPECT_EQ(bert.ask(RequestCode::maintenance, spec).result, ReplyStatus::served); };
}

class TwoClients : public Colleagues {};
INSTANTIATE_TEST_SUITE_P(, TwoClients, testing::Values(JourneyWay::asClient), testing::PrintToStringParamName());

TEST_P(TwoClients, KeepWhatTheOtherHasChanged) {
  enter(ItemVc{.Code = "WORK", .Name = "Fitting", .Price = 900, .ItemType = ItemKind::time});
  enter(ItemVc{.Code = "CAP", .Name = "Cap", .CostPrice = 7});
  for (const char *project : {"HALL", "YARD"}) {
    enter(ProjectVc{.Code = project, .CustCode = "BERG"});
    enter(with(Record(ProjBudgetVc{.PRCode = project}), {.ArtCode = "WORK", .Sum = 5000, .RateMode = 2}));
    Record work(ProjTransVc{.SourceNr = -1, .SourceKind = 1, .ArtCode = "WORK", .PRCode = project});
    work->InvQty = 2, work->InvNr = -1, work->PriceKind = 3;
    StoreRecord(work);
  }
  RcVc invoicing{.rn = 9};
  maintenances.run(invoicing);
  const auto recipe =
      enter(with(Record(RecipeVc{.Code = "BENCH", .ProdQty = 1}), {.ItemCode = "CAP", .UseQty = 4, .UnitCost = 3}));
  const auto source = enter(ItemSupplierVc{.ItemCode = "CAP", .VECode = "MILL", .PurchPrice = 3});
  auto sold = NewRecord<InvoiceVc>();
  sold->CustCode = "BERG", sold->OKFlag = 1;
  sold = enter(with(sold, {.RowKind = 1, .Quant = 1, .Price = 100, .Sum = 100, .SalesAcc = "3001", .VATCode = "1"}));

  const auto deleteDraft = [](std::int32_t number) {
    return [draft = Find<InvoiceVc>(number)](WireCaller &bert) mutable {
      request::Remove call{{InvoiceVc::number, draft.buffer()}, draft.id};
      EXPECT_EQ(bert.perform(call).message, ReplyStatus::noMessage);
    };
  };
  const auto approveReceipt = [&](WireCaller &bert) {
    EXPECT_EQ(bert.ask(RequestCode::actionOnList, std::int16_t{GoodsInVc::number},
                       std::int16_t{RecordActions::approveGoodsReceipt}, 4, receipt.id)
                  .message,
              ReplyStatus::noMessage);
  };
  const auto remind = [&](WireCaller &bert) {
    bert.ask(RequestCode::markPrinted, static_cast<std::int16_t>(PrintMark::reminder), sold->SerNr);
  };
  const Case cases[] = {
      {"a fixed price that is free again", ProjBudgetVc::number, Find<ProjBudgetVc>("HALL").id, deleteDraft(1001),
       "Row.RowText", "Doors", "Row.RowInvNr", ""},
      {"work that is free again", ProjTransVc::number, Find<ProjTransVc>("YARD").id, deleteDraft(1002), "TransText",
       "Doors", "InvNr", ""},
      {"an item that comes in", ItemVc::number, tube.id, approveReceipt, "Name", "Steel tube", "CostPrice", "500,00"},
      {"an invoice that is reminded of", InvoiceVc::number, sold.id, remind, "Comment", "Call him", "ReminderNr", "1"},
      {"a row of a recipe", RecipeVc::number, recipe.id, Maintenance({.rn = 23}), "Row.UseQty", "5", "UseSum", "35,00"},
      {"what a supplier asks", ItemSupplierVc::number, source.id, Maintenance({.rn = 24, .Opt2 = 1}), "Comment",
       "Call him", "PurchPrice", "7,00"},
  };
  CloseAllWindowsAndDb();
  ForgetRules(); // the server process adds all rules itself
  server.emplace(database, screen.machine.now());
  WireCaller anna(server->port()), bert(server->port());
  for (const Case &each : cases) {
    SCOPED_TRACE(each.what);
    request::LockAndRead lock{{each.number}, each.id};
    anna.perform(lock);
    ASSERT_TRUE(lock.locked);
    each.job(bert);
    Set(each.number, lock.buffer(), each.edited, each.typed);
    request::Update store{{each.number, lock.buffer()}, each.id};
    EXPECT_EQ(anna.perform(store).message, ReplyStatus::noMessage);
    EXPECT_EQ(store.result, 0);
    request::ReadById read{{each.number}, each.id};
    bert.perform(read);
    EXPECT_EQ(Get(each.number, read.buffer(), each.edited).view(), each.typed);
    EXPECT_EQ(Get(each.number, read.buffer(), each.follows).view(), each.now);
  }
}

} // namespace
