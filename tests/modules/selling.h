// Fixture: a company that writes invoices. Today is 5 March 2005.
//
// Its customer is ACME. It sells WORK, the stocked items A and B, and a KIT of two A and one B. VAT code 1 is 25
// percent, 2 is 12 percent, and 0 is none.
#pragma once

#include "blocks/CurrencyBlock.h"
#include "blocks/PayModesBlock.h"
#include "blocks/PostingBlock.h"
#include "blocks/RoundOffBlock.h"
#include "blocks/SalesAccBlock.h"
#include "blocks/StockBlock.h"
#include "ledger/money/rowsums.h"
#include "ledger/money/totals.h"
#include "ledger/records/newrows.h"
#include "modules/sales/door.h"
#include "modules/sales/invoices.h"
#include "registers/CustVc.h"
#include "registers/GoodsInVc.h"
#include "registers/ItemGroupVc.h"
#include "registers/OpenInvVc.h"
#include "registers/RecipeVc.h"
#include "support/books.h"
#include "support/windows.h"
#include "values/ItemKind.h"

#include <gmock/gmock.h>

template <class T> void Put(const T &fields) {
  Record<T> record(fields);
  StoreRecord(record);
}
// Changes settings without their checks: Change<SalesAccBlock>([](auto &accounts) { accounts.RoundAcc = ""; })
template <class Block> void Change(auto change) { change(RememberedSettings<Block>()); }
template <class T> void Change(std::string_view code, auto change) {
  auto record = Find<T>(code);
  change(*record);
  StoreRecord(record);
}

class Selling : public testing::Test {
protected:
  using Row = InvoiceVc::Row;

  Selling() {
    for (const auto rules : {InvoiceRules, ReceiptRules, QuantityRules}) AddRules(rules());
    for (const auto actions : {InvoiceActions, ReceiptActions}) AddActions(actions());
    for (const char *account : {"1460", "1520", "1580", "2620", "3020", "3108", "3730", "3740", "3990", "6070"})
      Books::addAccount(account);
    VATCodesBlock codes[] = {{.VATCode = "1", .NetPrc = 25, .GrossPrc = Blank, .OutputVATAcc = "2610"},
                             {.VATCode = "2", .NetPrc = 12, .GrossPrc = Blank, .OutputVATAcc = "2620"},
                             {.VATCode = "0", .GrossPrc = Blank}};
    StoreBlock(VATCodesBlock::number, codes, sizeof codes);
    CurrencyBlock currencies[] = {{.CurrencyCode = "USD", .CurrencyRounding = 2}};
    StoreBlock(CurrencyBlock::number, currencies, sizeof currencies);
    PayModesBlock modes[] = {{.PMCode = "B", .PMAccount = "1910"}, {.PMCode = "K", .PMAccount = "1580"}};
    StoreBlock(PayModesBlock::number, modes, sizeof modes);
    RememberedSettings<SalesAccBlock>() = {.ARAcc = "1510",
                                           .RoundAcc = "3740",
                                           .WriteOffAcc = "6070",
                                           .DiscAcc = "3730",
                                           .CashAcc = "1910",
                                           .UpdStock = 1,
                                           .StockAcc = "1460",
                                           .CostAcc = "4010",
                                           .SalesAcc0 = "3010",
                                           .SalesAcc1 = "3108",
                                           .StockDiffAcc = "6070"};
    RememberedSettings<PostingBlock>() = {.PostInvoice = 1, .PostReceipt = 1};
    RememberedSettings<RoundOffBlock>() = {.TotalRounding = 2, .VATRounding = 2};
    RememberedSettings<StockBlock>() = {.Location = "MAIN"};

    Put(CustVc{.Code = "ACME"});
    Put(ItemGroupVc{.Code = "GOODS", .CostAcc = "4010", .StockAcc = "1460"});
    Put(ItemVc{.Code = "WORK"});
    Put(ItemVc{.Code = "A", .ItemType = ItemKind::stocked, .Group = "GOODS", .CostPrice = 30});
    Put(ItemVc{.Code = "B", .ItemType = ItemKind::stocked, .Group = "GOODS", .CostPrice = 7});
    Put(ItemVc{.Code = "KIT", .ItemType = ItemKind::madeOfComponents, .Group = "GOODS", .Recipe = "KIT"});
    Record<RecipeVc> recipe;
    recipe->Code = "KIT";
    AddRow(*recipe, {.ItemCode = "A", .UseQty = 2});
    AddRow(*recipe, {.ItemCode = "B", .UseQty = 1});
    StoreRecord(recipe);
  }

  static void receive(std::string_view item, int quantity, const m4val &unitCost, std::string_view serialNumber = {}) {
    Record<GoodsInVc> receipt;
    receipt->SerNr = CountRecords(GoodsInVc::number) + 1;
    receipt->TransDate = D(2005, 2, receipt->SerNr);
    receipt->PONr = -1;
    receipt->OKFlag = 1;
    GoodsInVc::Row row;
    row.ItemCode = item, row.Qty = quantity, row.UnitCost = unitCost, row.SerialNr = serialNumber;
    AddRow(*receipt, row);
    ASSERT_EQ(InsertRecord(receipt), 0);
  }

  static Row sold(std::string_view item, const m4val &quantity, const m4val &price, std::string_view vatCode = "1") {
    Row row;
    InitRegisterRow(row, SalesRow::item);
    row.ArtCode = item, row.Quant = quantity, row.Price = price, row.VATCode = vatCode;
    row.Sum = PriceOf(quantity, row);
    if (item == "KIT") row.Recipe = item;
    return row;
  }
  static auto with(auto row, auto field, const auto &value) {
    row.*field = value;
    return row;
  }

  // An approved invoice that is not stored yet.
  static Record<InvoiceVc> invoiceOf(const std::vector<Row> &rows) {
    auto invoice = NewRecord<InvoiceVc>();
    invoice->CustCode = "ACME";
    invoice->InvDate = invoice->TransDate = D(2005, 3, 1);
    invoice->PayDate = D(2005, 3, 31);
    invoice->CashDiscDays = -1;
    invoice->OKFlag = 1;
    for (const Row &row : rows) AddRow(*invoice, row);
    return invoice;
  }
  static Record<InvoiceVc> creditNoteOf(std::int32_t credited, std::vector<Row> rows) {
    rows.insert(rows.begin(), {.RowKind = SalesRow::credited, .OrdRow = credited});
    auto creditNote = invoiceOf(rows);
    creditNote->InvType = InvoiceKind::credit;
    return creditNote;
  }
  static Record<InvoiceVc> stored(Record<InvoiceVc> invoice) {
    EXPECT_EQ(InsertRecord(invoice), 0) << (shownMessages.empty() ? 0 : shownMessages.back().number);
    return invoice;
  }
  // Tries to store the invoice. Returns the message that refuses it, or 0.
  static int refusalOf(Record<InvoiceVc> invoice) {
    shownMessages.clear();
    return InsertRecord(invoice) ? shownMessages.at(0).number : 0;
  }

  static std::vector<std::string> ledger(const Record<InvoiceVc> &invoice) {
    return RowsAsText(*Find<TransactionVc>(SourceType::invoice, invoice->SerNr));
  }
  static m4val open(std::int32_t invoice) { return Find<OpenInvVc>(invoice)->OpenVal; }

  OpenWindows windows;
  Company &company = windows.company;
  Books books;
};
