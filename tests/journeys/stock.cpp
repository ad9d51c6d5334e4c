// Checks the quantities and the value of the stock, after documents that a user types in the windows of the module
// Stock, and after random documents of all kinds.
#include "messages/Stock.h"
#include "blocks/CostAccBlock.h"
#include "blocks/CostModelBlock.h"
#include "blocks/PostingBlock.h"
#include "blocks/StockBlock.h"
#include "ledger/books/balances.h"
#include "ledger/records/actionnumbers.h"
#include "ledger/records/newrows.h"
#include "ledger/stock/quantities.h"
#include "ledger/stock/recipes.h"
#include "ledger/stock/stockcost.h"
#include "ledger/stock/stockvalue.h"
#include "messages/Jobs.h"
#include "messages/Reports.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/invoices.h"
#include "output/runs.h"
#include "registers/FifoVc.h"
#include "registers/ItemSupplierVc.h"
#include "registers/LocationVc.h"
#include "registers/PriceFormulaVc.h"
#include "registers/PriceListVc.h"
#include "registers/PriceVc.h"
#include "registers/SerialStatusVc.h"
#include "registers/SupplierVc.h"
#include "support/books.h"
#include "support/journey.h"
#include "support/typing.h"
#include "texts/SalesDocuments.h"
#include "values/CostPriceMode.h"
#include "values/ItemKind.h"
#include "values/SerialMode.h"
#include "windows/frame/shell.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"
#include "windows/window/windowrecord.h"

#include <gmock/gmock.h>

#include <random>
#include <set>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A new company with a second location, SHOP, which has the stock account 1465. A SET is made of two POLE and a LAMP.
class StockJourney : public Journey {
protected:
  // Sets up the company, items, recipe and settings for both kinds of test. The serial mode
  // applies to LAMP and SET only; a POLE never has serial numbers, so tests can enter several in
  // one row.
  void makeStock(std::int16_t serialMode, bool costPerLocation) {
    screen.machine.setClock(2026, 3, 2);
    makeCompany();
    Books::addAccount("1465");
    enter(Record(LocationVc{.Code = "SHOP", .StockAcc = "1465"}));
    enter(Record(CustVc{.Code = "BERG", .PayDeal = "30"}));
    for (const std::string_view code : {"POLE", "LAMP", "SET"})
      enter(Record(ItemVc{.Code = code,
                          .Name = code,
                          .ItemType = ItemKind::stocked,
                          .Group = "GOODS",
                          .SerialMode = code == "POLE" ? SerialMode::none : serialMode,
                          .CostPriceMode = code == "POLE" ? CostPriceMode::averageCost : CostPriceMode::lastCost}));
    Record<RecipeVc> recipe(RecipeVc{.Code = "SET", .ProdQty = 1});
    AddRow(*recipe, {.ItemCode = "POLE", .UseQty = 2, .MakeQty = Blank});
    AddRow(*recipe, {.ItemCode = "LAMP", .UseQty = 1, .MakeQty = Blank});
    // The product is a row of the recipe like its parts, but with a MakeQty in place of a UseQty.
    // A production made from the recipe therefore has the pole in row 0, the lamp in row 1 and the
    // set in row 2.
    AddRow(*recipe, {.ItemCode = "SET", .UseQty = Blank, .MakeQty = 1});
    enter(recipe);
    RememberedSettings<CostAccBlock>().CostPerLocation = costPerLocation;
    // With this setting, a document that takes out more than there is gets refused when it is
    // approved. The random tests count on such refusals.
    RememberedSettings<StockBlock>().CheckStockOnApproval = 1;
  }
  template <class T> static void enter(Record<T> record) { EXPECT_EQ(InsertRecord(record), 0); }

  // Returns an invoice, or a credit note if comesBack is set, that is already marked as approved
  // but not yet stored. Callers can still change the row or the date before they insert it.
  static Record<InvoiceVc> sale(std::string_view location, std::string_view item, int quantity,
                                bool comesBack = false) {
    auto invoice = NewRecord<InvoiceVc>();
    invoice->CustCode = "BERG", invoice->Location = location, invoice->OKFlag = 1;
    if (comesBack) invoice->InvType = InvoiceKind::credit;
    InvoiceVc::Row row;
    InitRegisterRow(row, SalesRow::item);
    row.ArtCode = item, row.Quant = quantity, row.Price = 400, row.VATCode = "1";
    row.Recipe = Find<ItemVc>(item)->Recipe;
    SetSum(row);
    AddRow(*invoice, row);
    return invoice;
  }
  // Debit less credit, so credit balances are negative. The date lies after the last day of the
  // random tests, so their postings are all included.
  static m4val balance(std::string_view account) { return AccountSums({account}).upTo(D(2027, 12, 31)).net(); }
};

// ---- through the windows --------------------------------------------------------------------------------------------

class GoodsOnTheirWay : public StockJourney {
protected:
  void begin(std::string_view list) {
    screen.choose("Stock");
    screen.choose(list);
    screen.type("n", true);
  }
  // A row number and a column address a cell, and a field alone addresses the heading. The text
  // goes to the window that is current at the time of the call.
  void type(const auto &...what) { TypeInto(screen, shell.current, what...); }
  // Ticks the box and saves. The title ends with View only after the record was accepted, so a
  // refused document fails here and not in some later figure.
  void approve(std::string_view box = "Approved") {
    screen.clickText(screen.windows.current(), box);
    screen.press(desk::Key::enter, true);
    EXPECT_TRUE(top().ends_with(": View")) << top();
  }
};
IN_BOTH_WAYS(GoodsOnTheirWay);

TEST_P(GoodsOnTheirWay, AreBoughtMovedBuiltIssuedSoldAndReturned) {
  // Lamps and sets need a serial number for each unit, and each location keeps its own costs. That
  // is why the poles in SHOP can cost 13.00 while those in MAIN cost 15.00.
  makeStock(SerialMode::oneForEachUnit, true);
  enter(Record(PriceFormulaVc{.Code = "DOUBL", .Percent = 200}));
  Record<PriceListVc> list(PriceListVc{.Code = "DOUBL"});
  AddRow(*list, {.Items = "GOODS", .PriceFormula = "DOUBL"});
  enter(list);
  work({
      [&] {
        using Row = GoodsInVc::Row;
        begin("Goods receipts");
        type(0, &Row::ItemCode, "pole"), type(0, &Row::Qty, "4"), type(0, &Row::Price, "10");
        approve();
        screen.type("n", true);
        type(0, &Row::ItemCode, "pole"), type(0, &Row::Qty, "6"), type(0, &Row::Price, "15");
        type(1, &Row::ItemCode, "lamp"), type(1, &Row::Qty, "1"), type(1, &Row::Price, "100");
        type(1, &Row::SerialNr, "L1");
        approve();
        screen.choose("Update prices...");
        screen.press(desk::Key::enter, true);
        EXPECT_EQ(Find<ItemVc>("POLE")->CostPrice, 15);
        // The price list takes 200 percent of the cost price: twice 15 is 30.
        EXPECT_EQ(Find<PriceVc>("DOUBL", "POLE")->Price, 30);
      },
      // Four of the five poles have cost 10.00, and one 15.00: that is 11.00 each. The movement adds 2.00 to each.
      [&] {
        using Row = StockMovVc::Row;
        begin("Stock movements");
        type(&StockMovVc::FrLocation, "main"), type(&StockMovVc::ToLocation, "shop");
        type(0, &Row::ItemCode, "pole"), type(0, &Row::Qty, "5"), type(0, &Row::AddOn, "2");
        type(1, &Row::ItemCode, "lamp"), type(1, &Row::Qty, "1"), type(1, &Row::SerialNr, "L1");
        approve();
      },
      // The set costs two poles of 13.00 and a lamp of 100.00.
      [&] {
        begin("Productions");
        // The recipe comes first, because it fills the rows into which the serial numbers of the
        // lamp and the set are typed.
        type(&ProdVc::Recipe, "set"), type(&ProdVc::Location, "shop");
        type(1, &ProdVc::Row::SerialNr, "L1"), type(2, &ProdVc::Row::SerialNr, "S1");
        screen.choose("Work out costs");
        approve("Finished");
      },
      [&] {
        begin("Stock issues");
        type(&StockOutVc::Account, "5910"), type(&StockOutVc::Location, "shop");
        type(0, &StockOutVc::Row::ItemCode, "pole"), type(0, &StockOutVc::Row::Qty, "1");
        approve();
      },
      // Two poles of 15.00 are sold. The set is sold and credited again.
      [&] {
        // This invoice gets the number 1001, so the sale of the set is 1002 and its credit note
        // 1003. The loop below relies on that when it adds comesBack to 1002.
        enter(sale("MAIN", "POLE", 2));
        for (const bool comesBack : {false, true}) {
          auto invoice = sale("SHOP", "SET", 1, comesBack);
          invoice.rows()[0].SerialNr = "S1";
          enter(invoice);
          // The credit note must take the set back at the cost at which it left, 2 times 13 plus
          // 100, or account 1465 would not return to its former balance.
          EXPECT_EQ(Find<InvoiceVc>(1002 + comesBack).rows()[0].FIFOCost, 126);
        }
      },
      [&] {
        const Recid pole = Find<ItemVc>("POLE").id;
        RunListOperation(RecordActions::reportItem, ItemVc::number, {&pole, 1});
      },
      [&] { EXPECT_TRUE(screen.windows.surface(screen.windows.current()).shows("SHOP")) << top(); },
  });
  EXPECT_THAT(screen.dialogs.errors, IsEmpty());
  EXPECT_EQ(screen.machine.beeps, 0);

  // MAIN keeps 3 of its 5 remaining poles at 15. SHOP got 5 poles at 13, used 2 in the set and
  // issued 1 to account 5910, which leaves 2 poles and the set of 126. Account 4010 has only the 2
  // poles sold from MAIN, as the sale and the return of the set cancel out. Account 4990 is
  // credited with the 2.00 added to each of the 5 moved poles.
  EXPECT_THAT((std::array{balance("1460"), balance("1465"), balance("4010"), balance("4990"), balance("5910")}),
              ElementsAre(3 * 15, 2 * 13 + 126, 2 * 15, -5 * 2, 13));
  EXPECT_THAT((std::array{ValueOfStock("POLE").value, ValueOfStock("LAMP").value, ValueOfStock("SET").value}),
              ElementsAre(3 * 15 + 2 * 13, 0, 126));
  // The lamp L1 went into the set, so S1 is the only unit left with a quantity.
  std::vector<std::string> units;
  for (auto &unit : Walk<SerialStatusVc>())
    if (!unit->SerialQty.isZero()) units.push_back(unit->SerialNo.str() + " " + unit->SerialLocation.str());
  EXPECT_THAT(units, ElementsAre("S1 SHOP"));
}

// ---- at random ------------------------------------------------------------------------------------------------------

// Each day, a random document is entered. Documents that need more than the stock has are refused, and drafts are
// approved on a later day. Poles are bought in packs of ten. Rows that sell a KIT do not name its recipe.
class Stocktaking : public StockJourney {
protected:
  using Counts = std::map<std::string, m4val>; // by item and location

  // Both ends are included: roll(0, 2) gives 0, 1 or 2, and is therefore true in about two of
  // three cases. High must not be below low, as the remainder would then be taken by zero or by a
  // wrong range.
  int roll(int low, int high) { return low + static_cast<int>(dice() % static_cast<unsigned>(high - low + 1)); }
  const char *someLocation() { return roll(0, 2) ? "MAIN" : "SHOP"; }
  const char *somePart() { return roll(0, 2) ? "POLE" : "LAMP"; }
  // About half of the items are poles, a quarter lamps, an eighth sets and an eighth kits.
  const char *someItem() { return roll(0, 3) ? somePart() : roll(0, 1) ? "SET" : "KIT"; }
  // Lets the program create a document from another one and reads it back. If none was created,
  // the record has no id and counts as not stored.
  template <class T> static Record<T> madeFrom(CreateFrom::Kind kind, Recid source) {
    Record<T> document;
    document.id = CreateRecordFrom(kind, source);
    if (document) ReadRecordById(T::number, document.id, document.buffer());
    return document;
  }
  template <class T> Record<T> some() {
    Record<T> record;
    // The lower limit of 1 keeps the range valid while the register is empty. The result is then
    // an empty record, so callers look at the record or its OKFlag before they use it.
    ReadNthRecord(T::number, roll(1, std::max(1, CountRecords(T::number))), record.buffer(), &record.id);
    return record;
  }
  // Dates the document with the current day, so a draft is posted on the day of its approval. The
  // field for the date differs between the types and is chosen at compile time.
  template <class T> void approve(Record<T> document) {
    if constexpr (requires { document->ShipDate; })
      document->ShipDate = day;
    else
      document->TransDate = day;
    if constexpr (std::is_same_v<T, ProdVc>) WorkOutRecord(CreateFrom::productionCosts, document.buffer());
    document->OKFlag = 1;
    // A stored draft is updated and a new document inserted. The result is not checked, since a
    // refusal for lack of stock is an expected outcome here; workAndCount collects the messages.
    document ? UpdateRecord(document) : InsertRecord(document);
  }
  // Approves the document at once, or stores it as a draft and approves a random draft.
  template <class T> void approveOrKeep(Record<T> document) {
    if (roll(0, 2)) return approve(document);
    if (!document) InsertRecord(document);
    // The draft drawn may be an older one or the one just stored. If the draw hits an approved
    // document, nothing is approved this time.
    if (const auto draft = some<T>(); draft && !draft->OKFlag) approve(draft);
  }

  void buy() {
    auto order = NewRecord<POVc>();
    order->VECode = "MAKER", order->Location = someLocation();
    for (int rows = roll(1, 3); rows--;) {
      const std::string_view item = somePart();
      // Qty counts single poles, but Price is for a pack, and UnitFactor links the two: 12 poles
      // at a price of 300 with a factor of 10 cost 30 each.
      const int pack = item == "POLE" ? 10 : 1;
      AddRow(*order, {.RowKind = 1,
                      .ItemCode = item,
                      .Qty = roll(5, 20),
                      .Price = roll(5, 90) * pack,
                      .VATCode = "1",
                      .UnitFactor = pack});
    }
    ASSERT_EQ(InsertRecord(order), 0);
    auto receipt = madeFrom<GoodsInVc>(CreateFrom::goodsReceiptFromPurchaseOrder, order.id);
    // The first row may arrive up to 3 short, which leaves a rest on order. Ordered quantities
    // start at 5, so at least 2 are received.
    receipt.rows()[0].Qty -= roll(0, 3);
    if (roll(0, 1))
      for (GoodsInVc::Row &row : receipt.rows())
        row.ExtraAmount = "0.25"_m, row.AddOn2 = "0.125", row.UnitCost = Blank; // worked out by the rules
    approveOrKeep(receipt);
    // Closes a random order in one of four cases. What is still missing from it then no longer
    // counts as coming.
    if (auto closed = some<POVc>(); !roll(0, 3)) closed->Closed = 1, UpdateRecord(closed);
  }
  // Sends goods back to the supplier, sometimes at a unit cost that they never had.
  void giveBack() {
    const auto receipt = some<GoodsInVc>();
    // Passes over drafts, returns and the empty record that some() gives when there is no receipt
    // yet.
    if (!receipt->OKFlag || receipt.rows()[0].Qty < 0) return;
    // Takes over the contents without the id, so that the return is stored as a new document.
    Record<GoodsInVc> back(*receipt);
    ResetDuplicatedRecord(GoodsInVc::number, back.buffer());
    for (GoodsInVc::Row &row : back.rows()) {
      // No row returns more than it received: of 7 received, a roll of 9 still gives back 7.
      row.Qty = -std::min(row.Qty, m4val(roll(1, 9)));
      if (!roll(0, 2)) row.UnitCost = roll(5, 90);
    }
    approveOrKeep(back);
  }
  void move() {
    auto movement = NewRecord<StockMovVc>();
    // Both locations may turn out the same. The movement then takes out and puts in at one place,
    // and the count must still agree.
    movement->FrLocation = someLocation(), movement->ToLocation = someLocation();
    if (!roll(0, 3)) movement->CurncyCode = "EUR", movement->ExchRate = 1095;
    for (int rows = roll(1, 3); rows--;)
      AddRow(*movement, {.ItemCode = somePart(), .Qty = roll(1, 6), .AddOn = CostsPerLocation() ? "5%" : ""});
    if (roll(0, 1)) WorkOutRecord(CreateFrom::stockMovementCosts, movement.buffer());
    approveOrKeep(movement);
  }
  void build() {
    auto production = NewRecord<ProdVc>();
    production->Location = someLocation(), production->ProdQty = roll(1, 3);
    for (int rows = roll(1, 3); rows--;) AddRow(*production, {.ItemCode = somePart(), .UseQty = roll(1, 2)});
    AddRow(*production, {.ItemCode = "SET", .MakeQty = roll(1, 3)});
    // In one of three cases, a second row makes another set at a fixed unit cost of 5.
    if (!roll(0, 2)) AddRow(*production, {.ItemCode = "SET", .MakeQty = 1, .UnitCost = 5, .ProposedCost = 5});
    approveOrKeep(production);
  }
  // Reverses a production. Some of the sets that it made may be sold already.
  void takeApart() {
    const auto production = some<ProdVc>();
    if (!production->OKFlag || production->ProdQty < 0) return;
    Record<ProdVc> back(*production);
    ResetDuplicatedRecord(ProdVc::number, back.buffer());
    // The quantities in the rows are multiplied by ProdQty, so its sign alone reverses them all: 2
    // poles used with a ProdQty of -3 bring 6 poles back.
    back->ProdQty = -back->ProdQty;
    approve(back);
  }
  void issue() {
    auto issue = NewRecord<StockOutVc>();
    issue->Account = "5910", issue->Location = someLocation();
    for (int rows = roll(1, 2); rows--;) {
      const std::string_view item = someItem();
      // The row has a location of its own, which may differ from the heading's. The count goes by
      // the row.
      AddRow(*issue, {.ItemCode = item, .Qty = roll(1, 3), .Location = someLocation()});
    }
    approveOrKeep(issue);
  }
  void sell() {
    const std::string_view location = someLocation(), item = someItem();
    // Takes back 2 only where at least 2 were sold from the same location and not yet returned, so
    // returns never exceed sales.
    const bool comesBack = sold[keyOf(item, location)] >= 2 && !roll(0, 2);
    auto invoice = sale(location, item, 2, comesBack);
    invoice.rows()[0].Recipe.clear();
    invoice->TransDate = day;
    // Refused invoices must not count as sold, or goods could come back that never left.
    if (InsertRecord(invoice) == 0) sold[keyOf(item, location)] += comesBack ? -2 : 2;
  }
  void deliver() {
    auto order = NewRecord<OrderVc>();
    order->CustCode = "BERG", order->Location = someLocation();
    AddRow(*order, {});
    TakeRow(sale("", someItem(), roll(1, 5)).rows()[0], order.rows()[0]);
    order.rows()[0].Recipe.clear();
    ASSERT_EQ(InsertRecord(order), 0);
    // Delivers a random order that is not yet shipped, not necessarily the new one, so some orders
    // wait for a long time.
    if (const auto waiting = some<OrderVc>(); !waiting->ShipFlag)
      approveOrKeep(madeFrom<ShipVc>(CreateFrom::deliveryFromOrder, waiting.id));
    if (invoicesOrders) invoiceDeliveries();
  }
  // Invoices all deliveries. Afterwards, the company may change the setting CostAtShipment, which says whether the
  // delivery or the invoice posts the cost of the goods.
  void invoiceDeliveries() {
    for (auto &order : Walk<OrderVc>()) {
      if (order->DelivState != DelivState::toInvoice) continue;
      const auto invoice = madeFrom<InvoiceVc>(CreateFrom::invoiceFromOrder, order.id);
      approve(invoice);
      if (!roll(0, 2)) takeBack(*invoice);
    }
    // Changes only after the loop. If a delivery were posted under one value and invoiced under
    // the other, its cost could be booked twice or not at all.
    RememberedSettings<PostingBlock>().CostAtShipment = static_cast<std::int16_t>(roll(0, 1));
  }
  // Makes a credit note that brings some of the invoice's goods back into the stock.
  void takeBack(const InvoiceVc &invoice) {
    const InvoiceVc::Row &row = RowsOf(invoice)[0], credited{.RowKind = SalesRow::credited, .OrdRow = invoice.SerNr};
    // Brings back between one unit and the whole invoiced quantity, possibly to another location
    // than the one it left.
    auto creditNote = sale(someLocation(), row.ArtCode, roll(1, M4ValToInt(row.Quant)), true);
    // The row that names the credited invoice goes in front of the goods. Its OrdRow holds the
    // invoice number, so countTheShelves does not take it for goods.
    MatRowInsert(InvoiceVc::number, creditNote.buffer(), 0, &credited);
    creditNote->TransDate = day;
    enter(creditNote);
  }

  // ---- counting again, from the rows of the documents

  static std::string keyOf(std::string_view item, std::string_view location) {
    return std::string(item) + " " + std::string(location);
  }
  static void add(Counts &counts, std::string_view item, std::string_view location, const m4val &quantity) {
    // A kit has no stock of its own, so it counts as its parts: 3 kits are 6 poles and 3 lamps.
    if (item == "KIT") return add(counts, "POLE", location, quantity * 2), add(counts, "LAMP", location, quantity);
    // Entries that reach zero are removed. Otherwise an item that came and went would differ from
    // one that was never there when two counts are compared.
    if ((counts[keyOf(item, location)] += quantity).isZero()) counts.erase(keyOf(item, location));
  }
  template <class T> static void forRows(bool approved, auto count) {
    for (auto &document : Walk<T>())
      if (bool(document->OKFlag) == approved)
        for (const auto &row : document.rows()) count(*document, row);
  }
  static Counts ofStatus(m4val ItemStatusVc::*which) {
    Counts counts;
    for (auto &status : Walk<ItemStatusVc>()) add(counts, status->ItemCode, status->Location, (*status).*which);
    return counts;
  }

  // Adds up the approved documents and compares the result with two records that the program keeps
  // itself: the stock levels and the queue of FifoVc entries.
  static void countTheShelves() {
    Counts queue, stock;
    for (auto &entry : Walk<FifoVc>())
      if (entry->StockFlag) add(queue, entry->ItemCode, entry->Location, entry->Qty);
    forRows<GoodsInVc>(true, [&](auto &in, auto &row) { add(stock, row.ItemCode, in.Location, row.Qty); });
    forRows<ShipVc>(true, [&](auto &out, auto &row) { add(stock, row.ItemCode, out.Location, -row.Qty); });
    forRows<StockOutVc>(true, [&](auto &, auto &row) { add(stock, row.ItemCode, row.Location, -row.Qty); });
    forRows<StockMovVc>(true, [&](auto &movement, auto &row) {
      add(stock, row.ItemCode, movement.FrLocation, -row.Qty);
      add(stock, row.ItemCode, movement.ToLocation, row.Qty);
    });
    forRows<ProdVc>(true, [&](auto &production, auto &row) {
      // One row can use or make goods. With a ProdQty of 2, a row that uses 2 poles takes out 4,
      // and a row that makes 3 sets brings in 6.
      add(stock, row.ItemCode, production.Location, (row.MakeQty - row.UseQty) * production.ProdQty);
    });
    forRows<InvoiceVc>(true, [&](auto &invoice, auto &row) {
      // Rows without an order row move goods themselves. For rows that come from an order, the
      // delivery has moved them already, and counting both would take them out twice.
      if (row.OrdRow == -1) add(stock, row.ArtCode, invoice.Location, IsCreditNote(invoice) ? row.Quant : -row.Quant);
    });
    EXPECT_EQ(ofStatus(&ItemStatusVc::InStock), stock);
    EXPECT_EQ(queue, stock);
  }
  // Coming are the open purchase orders less what was received for them, and going are the
  // customers' orders less what was delivered. Draft productions add to both: what they will make
  // is coming, and what they will use is reserved. Of 12 poles ordered and 10 received, 2 are
  // still to come.
  static void countWhatIsToComeAndGo() {
    Counts coming, going;
    for (auto &order : Walk<POVc>())
      for (const auto &row : order.rows())
        if (!order->Closed) add(coming, row.ItemCode, StockLocation(order->Location), row.Qty);
    forRows<GoodsInVc>(true, [&](auto &in, auto &row) {
      // The receipts of a closed order are left out as its rows are, or the difference would be
      // negative.
      if (in.PONr != -1 && !Find<POVc>(in.PONr)->Closed) add(coming, row.ItemCode, in.Location, -row.Qty);
    });
    for (auto &order : Walk<OrderVc>())
      for (const auto &row : order.rows()) add(going, row.ArtCode, order->Location, row.Quant);
    forRows<ShipVc>(true, [&](auto &out, auto &row) { add(going, row.ItemCode, out.Location, -row.Qty); });
    forRows<ProdVc>(false, [&](auto &production, auto &row) {
      add(coming, row.ItemCode, production.Location, row.MakeQty * production.ProdQty);
      add(going, row.ItemCode, production.Location, row.UseQty * production.ProdQty);
    });
    EXPECT_EQ(ofStatus(&ItemStatusVc::OnPurchase), coming);
    EXPECT_EQ(ofStatus(&ItemStatusVc::Reserved), going);
  }

  static void orderWhatLacks() {
    auto pole = Find<ItemVc>("POLE");
    pole->MinLevel = 5000;
    StoreRecord(pole);
    enter(Record(ItemSupplierVc{.ItemCode = "POLE", .VECode = "MAKER", .DefaultFlag = 1}));
    // The first run orders up to the minimum level: with 300 in stock, 100 reserved and 200 on
    // purchase, that takes 4600 more. The second run must find the level reached and order
    // nothing.
    for (int times = 0; times < 2; times++) {
      currentRun = {};
      RunBatchJob(BatchJob::purchaseOrdersFromStock);
      const ItemStatusVc level = GetStockLevel("POLE");
      EXPECT_EQ(level.InStock - level.Reserved + level.OnPurchase, 5000);
    }
  }

  void workAndCount(bool costPerLocation) {
    makeStock(SerialMode::none, costPerLocation);
    RememberedSettings<CostModelBlock>().CostModel = costModel;
    enter(Record(SupplierVc{.Code = "MAKER"}));
    enter(Record(ItemVc{.Code = "KIT", .ItemType = ItemKind::madeOfComponents, .Group = "GOODS", .Recipe = "SET"}));
    std::set<int> refusals;
    // The receiver refers to the local set, so it has to be taken away again before this method
    // returns.
    messageReceiver = [&](int number, std::string_view) { refusals.insert(number); };
    using S = Stocktaking;
    constexpr void (S::*events[])() = {&S::buy,  &S::move,    &S::build,    &S::issue,
                                       &S::sell, &S::deliver, &S::giveBack, &S::takeApart};
    // Stops at the first failure, so the date in the message is the first day on which the
    // accounts and the stock differ.
    for (; day < D(2027, 9, 1) && !HasFailure(); day = DateAddDays(day, 1)) {
      (this->*events[roll(0, std::ssize(events) - 1)])();
      m4val value;
      for (const char *item : {"POLE", "LAMP", "SET"}) value += ValueOfStock(item).value;
      // Both stock accounts together must match the value of the goods. The tolerance is for the
      // whole time and not for each day, so differences must not build up.
      EXPECT_LE(M4ValAbs(balance("1460") + balance("1465") - value), "0.25"_m) << DateToText(day).str();
    }
    // Comes before the counts, so that they include the purchase orders it makes.
    orderWhatLacks();
    countTheShelves();
    countWhatIsToComeAndGo();
    // Each of these messages must have come at least once and no other, which also shows that the
    // random documents did run into the limits of the stock.
    EXPECT_THAT(refusals, testing::UnorderedElementsAre(msg::NotEnoughInStock, msg::NothingToDo, msg::OrdersMadeOrAdded,
                                                        texts::SalesDocuments::EnterQuantity));
    messageReceiver = {};
  }

  // The fixed seed makes a failing day come again in the next run.
  std::mt19937 dice{1};
  tLongDate day = D(2026, 3, 2);
  Counts sold;
  bool invoicesOrders = false;
  std::int16_t costModel = 0;
};
INSTANTIATE_TEST_SUITE_P(, Stocktaking, testing::Values(JourneyWay::alone), testing::PrintToStringParamName());

TEST_P(Stocktaking, AgreesWithDocumentsAndAccounts) { workAndCount(false); }
TEST_P(Stocktaking, AgreesAlsoWhereLocationsHaveTheirOwnCosts) { workAndCount(true); }
TEST_P(Stocktaking, AgreesAlsoWhereInvoicesBookTheCostOfDeliveries) {
  // Set before workAndCount, since deliver() reads it during the run.
  invoicesOrders = true;
  workAndCount(false);
}
TEST_P(Stocktaking, AgreesAlsoAtCostPrices) {
  // The model is likewise stored by workAndCount before the first document, so the whole run uses
  // the same one.
  costModel = FixedCostPrice;
  workAndCount(false);
}

} // namespace
