// A small company that uses settings which most companies leave at their defaults. Many journeys use it.
//
// Its goods are posted to the accounts of their item groups, have different VAT codes, and are sold by tens, by packs
// and as kits. Its customers have terms unlike those of their category, prices with VAT, discounts by quantity,
// delivery addresses of one line, and currencies whose rates change every month.
#pragma once

#include "ledger/money/rowsums.h"
#include "ledger/records/newrows.h"
#include "modules/purchase/supplierpayments.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/invoiceparts.h"
#include "modules/sales/receipts.h"
#include "registers/CustCatVc.h"
#include "registers/DiscMatrixVc.h"
#include "registers/ExchRateVc.h"
#include "registers/GoodsInVc.h"
#include "registers/ItemGroupVc.h"
#include "registers/ObjectVc.h"
#include "registers/PriceListVc.h"
#include "registers/PriceVc.h"
#include "registers/QtyLevelVc.h"
#include "registers/SupplierVc.h"
#include "registers/UserVc.h"
#include "support/books.h"
#include "support/journey.h"
#include "values/PostedCost.h"
#include "values/QuantityBasis.h"
#include "values/SalesKind.h"
#include "windows/needs.h"

class UnusualCompany : public Journey {
protected:
  void makeUnusualCompany() {
    makeCompany();
    for (const char *account : {"1461", "1462", "1512"}) Books::addAccount(account);
    Books::addAccount("2421", "", AccountKind::liability);
    for (const char *account : {"4011", "4012"}) Books::addAccount(account, "", AccountKind::cost);
    for (const char *object : {"SHOP", "TOOLS"}) enter(Record(ObjectVc{.Code = object}));
    for (int month = 1; month <= 12; month++) // a euro costs 10.10 in January, and 11.20 in December
      for (const auto &[currency, rate] : {std::pair("EUR", m4val(1000 + 10 * month)), {"USD", "950.55"_m - 7 * month}})
        enter(Record(ExchRateVc{.CurncyCode = currency, .TransDate = D(2026, month, 2), .ExchRate = rate}));
    addItems();
    addCustomers();
    enter(Record(
        SupplierVc{.Code = "MILL", .PayTerm = "30", .PurchAcc = "2445", .CurncyCode = "EUR", .Objects = "SHOP"}));
  }

  // ---- documents ----

  template <class T> Record<T> enter(Record<T> record) {
    EXPECT_EQ(InsertRecord(record), 0) << T::number << lastError();
    return record;
  }
  template <class T> void approve(Record<T> document) {
    if constexpr (requires { document->ApprovedFlag; }) document->ApprovedFlag = 1;
    document->OKFlag = 1;
    EXPECT_EQ(document ? UpdateRecord(document) : InsertRecord(document), 0) << T::number << lastError();
  }
  template <class T> static Record<T> madeFrom(CreateFrom::Kind kind, Recid source) {
    Record<T> document;
    document.id = CreateRecordFrom(kind, source);
    if (document) ReadRecordById(T::number, document.id, document.buffer());
    return document;
  }
  template <class T> static Record<T> last() {
    Record<T> record;
    ReadNthRecord(T::number, CountRecords(T::number), record.buffer(), &record.id);
    return record;
  }

  template <class T> static Record<T> newFor(std::string_view customer) {
    auto document = NewRecord<T>();
    TakeCustomer(*Find<CustVc>(customer), *document);
    return document;
  }
  // Adds a row with the item, at the price that the row would get in a window.
  template <class T> static void add(T &document, std::string_view item, const m4val &quantity) {
    auto terms = NewRecord<InvoiceVc>();
    TakeHeader(document, *terms);
    terms->VATCode = VatCodeOfAllRows(document);
    typename T::Row row;
    if constexpr (std::is_same_v<T, InvoiceVc>) InitRegisterRow(row, SalesRow::item);
    TakeRow(RowOfItem(*terms, item, quantity), row);
    AddRow(document, row);
  }

  // Enters a receipt from the customer, for an invoice, or on account when `invoice` is NoInvoice.
  void receive(std::int32_t invoice, const Str<20> &customer, const Str<5> &currency, const m4val &amount) {
    receive(invoice, customer, currency, {{ReceiptRow::payment, amount}});
  }
  using ReceivedRows = std::initializer_list<std::pair<int, m4val>>; // kind and amount
  void receive(std::int32_t invoice, const Str<20> &customer, const Str<5> &currency, ReceivedRows rows) {
    auto receipt = NewRecord<ReceiptVc>();
    receipt->CurncyCode = currency, receipt->ExchRate = GetExchangeRate(currency, Today());
    for (const auto &[kind, amount] : rows)
      AddRow(*receipt, {.RowKind = static_cast<std::int16_t>(kind),
                        .InvNr = invoice,
                        .PaidDate = Today(),
                        .CustCode = customer,
                        .RecVal = amount});
    SumRows(*receipt);
    approve(receipt);
  }
  void pay(std::int32_t invoice, const Str<20> &supplier, const Str<5> &currency, const m4val &amount,
           const Str<60> &objects = {}) {
    auto payment = NewRecord<SuppPayVc>();
    payment->TransDate = Today(), payment->PayMode = "B";
    payment->CurncyCode = currency, payment->ExchRate = GetExchangeRate(currency, Today());
    AddRow(
        *payment,
        {.RowKind = PaymentRow::payment, .InvSerNr = invoice, .Sum = amount, .VECode = supplier, .Objects = objects});
    approve(payment);
  }

private:
  std::string lastError() const { return screen.dialogs.errors.empty() ? "" : " " + screen.dialogs.errors.back(); }

  void addItems() {
    enter(Record(ItemGroupVc{.Code = "WOOD",
                             .CostAcc = "4011",
                             .StockAcc = "1461",
                             .CostMode = PostedCost::stockValue,
                             .SalesAcc = "3002",
                             .VATCode0 = "2",
                             .VATCode1 = "E"}));
    enter(Record(ItemGroupVc{.Code = "TOOL",
                             .CostAcc = "4012",
                             .StockAcc = "1462",
                             .CostMode = PostedCost::stockValue,
                             .VATCode0 = "1",
                             .VATCode1 = "E"}));
    enter(Record(ItemVc{.Code = "PLANK", // ten of them cost 240.00, and they come in packs of six
                        .Price = 240,
                        .ItemType = ItemKind::stocked,
                        .Group = "WOOD",
                        .PriceQty = 10,
                        .UnitFactor = 6}));
    enter(Record(
        ItemVc{.Code = "SAW", .Objects = "TOOLS", .Price = 199, .ItemType = ItemKind::stocked, .Group = "TOOL"}));
    enter(Record(ItemVc{.Code = "WORK", .Price = 600, .ItemType = ItemKind::time, .Group = "SERV"}));
    Record<RecipeVc> recipe(RecipeVc{.Code = "HUT"});
    AddRow(*recipe, {.ItemCode = "PLANK", .UseQty = 20, .MakeQty = Blank});
    AddRow(*recipe, {.ItemCode = "SAW", .UseQty = 1, .MakeQty = Blank});
    enter(recipe);
    enter(Record(
        ItemVc{.Code = "HUT", .Price = 900, .ItemType = ItemKind::madeOfComponents, .Group = "WOOD", .Recipe = "HUT"}));
    auto prepayment = Find<ItemVc>("PREPAY");
    prepayment->SalesAcc = "2421";
    StoreRecord(prepayment);
  }

  void addCustomers() {
    const struct {
      const char *list, *currency;
      std::int16_t inclVat;
      int priceOfSaw;
    } lists[] = {{"SHOPS", "", 0, 150}, {"GROSS", "", 1, 250}, {"EUROS", "EUR", 0, 20}};
    for (const auto &[list, currency, inclVat, price] : lists) {
      enter(Record(PriceListVc{.Code = list, .CurncyCode = currency, .InclVAT = inclVat}));
      enter(Record(PriceVc{.PriceList = list, .ArtCode = "SAW", .Price = price}));
    }
    enter(Record(
        QtyLevelVc{.Code = "MANY", .BaseKind = QuantityBasis::quantity, .Limit1 = 10, .Limit2 = 50, .Limit3 = Blank}));
    enter(Record(DiscMatrixVc{.Code = "MANY", .LevelCode = "MANY", .Disc0 = 0, .Disc1 = 5, .Disc2 = "12.5"_m}));
    enter(Record(CustCatVc{.Code = "SHOP", .PriceList = "SHOPS", .ARAcc = "1512"}));
    enter(Record(CustVc{.Code = "EAST", .Name = "East", .CustCat = "SHOP", .PayDeal = "30"}));
    enter(Record(CustVc{.Code = "WEST",
                        .Name = "West",
                        .Addr3 = "Hill",
                        .ShipAddr3 = "Harbour",
                        .CustCat = "SHOP",
                        .Objects = "SHOP",
                        .PayDeal = "30",
                        .PriceList = "GROSS",
                        .DiscCode = "MANY"}));
    enter(Record(CustVc{.Code = "PARIS", .PayDeal = "30", .CurncyCode = "EUR", .PriceList = "EUROS"}));
    enter(Record(CustVc{.Code = "OHIO",
                        .InvCustCode = "BANK",
                        .PayDeal = "30",
                        .SalesKind = SalesKind::exported,
                        .CurncyCode = "USD",
                        .PriceList = "GROSS",
                        .DiscCode = "MANY"}));
    enter(Record(CustVc{.Code = "BANK", .PayDeal = "30", .SalesKind = SalesKind::exported, .CurncyCode = "USD"}));
  }
};
