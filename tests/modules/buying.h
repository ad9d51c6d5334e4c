// Fixture: a company that buys. Today is 1 March 2005.
//
// Its suppliers are BOLT, and OHIO, which is paid in dollars. The user ANN pays expenses for the company. VAT code 1 is
// 25 percent, 2 is 12 percent, and 0 is none. The payment terms D give 2 percent discount within ten days, and K makes
// a credit note.
#pragma once

#include "blocks/CurrencyBlock.h"
#include "blocks/PayModesBlock.h"
#include "blocks/PostingBlock.h"
#include "blocks/PurchAccBlock.h"
#include "blocks/RoundOffBlock.h"
#include "blocks/SalesAccBlock.h"
#include "ledger/books/balances.h"
#include "ledger/money/rowsums.h"
#include "ledger/money/terms.h"
#include "modules/purchase/door.h"
#include "modules/purchase/purchaseinvoices.h"
#include "modules/purchase/supplierpayments.h"
#include "modules/purchase/supplierstatistics.h"
#include "registers/UserVc.h"
#include "support/books.h"
#include "support/windows.h"

#include <gmock/gmock.h>

class Buying : public testing::Test {
protected:
  Buying() {
    windows.screen.machine.setClock(2005, 3, 1);
    JoinPurchase();
    AddRules(QuantityRules());
    for (const char *account : {"1480", "1930", "2441", "2442", "2614", "2640", "2642", "2890", "3740", "3741", "3960",
                                "4730", "4731", "5010", "6570", "7960"})
      Books::addAccount(account, std::string("Account ") + account);
    VATCodesBlock codes[] = {{.VATCode = "1", .NetPrc = 25, .GrossPrc = Blank, .InputVATAcc = "2640"},
                             {.VATCode = "2", .NetPrc = 12, .GrossPrc = Blank, .InputVATAcc = "2642"},
                             {.VATCode = "0", .GrossPrc = Blank}};
    StoreBlock(VATCodesBlock::number, codes, sizeof codes);
    CurrencyBlock currencies[] = {{.CurrencyCode = "USD", .CurrencyRounding = 2}};
    StoreBlock(CurrencyBlock::number, currencies, sizeof currencies);
    PayModesBlock modes[] = {{.PMCode = "B", .PMAccount = "1930", .PMText = "Bank"},
                             {.PMCode = "CA", .PMAccount = "1910"}};
    StoreBlock(PayModesBlock::number, modes, sizeof modes);
    RememberedSettings<PurchAccBlock>() = {.CredAcc = "2440",
                                           .DiscAcc = "4730",
                                           .DiscVATAcc = "4731",
                                           .CashAcc = "1910",
                                           .InVATAcc = "2640",
                                           .FeeAcc = "6570",
                                           .GainAcc = "3960",
                                           .LossAcc = "7960",
                                           .RoundAcc = "3741",
                                           .RevVATAcc = "2614",
                                           .PrepayAcc = "1480",
                                           .VATCode0 = "1",
                                           .PrelCredAcc = "2441"};
    RememberedSettings<SalesAccBlock>() = {.RoundAcc = "3740", .VATCode0 = "1"};
    RememberedSettings<PostingBlock>() = {.PostPurchInv = 1, .PostSuppPay = 1};
    RememberedSettings<RoundOffBlock>() = {.TotalRounding = 2, .VATRounding = 2};

    put(PayTermsVc{.TermCode = "30", .TermDays = 30, .TermDiscPrc = Blank, .TermDiscDays = -1});
    put(PayTermsVc{.TermCode = "D", .TermDays = 30, .TermDiscPrc = 2, .TermDiscDays = 10});
    put(PayTermsVc{.TermCode = "K", .TermKind = 3, .TermDiscPrc = Blank, .TermDiscDays = -1});
    put(SupplierVc{.Code = "BOLT", .Name = "Bolt Works", .PayTerm = "D", .BankAccount = "555-1", .PurchAcc = "4010"});
    put(SupplierVc{.Code = "OHIO",
                   .Name = "Ohio Tools",
                   .PayTerm = "30",
                   .VATKind = 1,
                   .PurchAcc = "4010",
                   .OnAccount = 1,
                   .CurncyCode = "USD"});
    put(UserVc{.UserCode = "ANN", .UserName = "Ann Berg", .AccNumber = "2890", .BankAccount = "777-1"});
  }

  template <class T> static void put(const T &fields) {
    Record<T> record(fields);
    StoreRecord(record);
  }
  template <class T, class Field, class Value>
  static Record<T> with(Record<T> record, Field T::*field, const Value &value) {
    (*record).*field = value;
    return record;
  }
  template <class T> static Record<T> stored(Record<T> document) {
    EXPECT_EQ(refusalOf(document), 0);
    return document;
  }
  // Stores the document, new or changed. Returns the message that refuses it, or 0.
  template <class Document> static int refusalOf(Document &&document) {
    shownMessages.clear();
    return (document ? UpdateRecord(document) : InsertRecord(document)) ? shownMessages.at(0).number : 0;
  }
  template <class T> static bool act(int action, const Record<T> &document) {
    shownMessages.clear();
    return RunRecordAction(action, T::number, document.id);
  }

  // ---- documents, not stored yet ----

  static PurchInvVc::Row cost(const m4val &sum, std::string_view vatCode = "1", std::string_view account = "4010") {
    return {.RowKind = PurchaseRow::cost, .Account = account, .Sum = sum, .Qty = Blank, .VATCode = vatCode};
  }
  // An approved invoice from BOLT, not stored yet.
  static Record<PurchInvVc> invoiceOf(const m4val &total, const std::vector<PurchInvVc::Row> &rows) {
    auto invoice = NewRecord<PurchInvVc>();
    TakeSupplier(*invoice, *Find<SupplierVc>("BOLT"));
    invoice->InvTotal = total;
    invoice->OKFlag = 1;
    ApplyPurchaseInvoiceTerms(*invoice);
    for (const auto &row : rows) AddRow(*invoice, row);
    return invoice;
  }
  // An approved invoice in dollars from OHIO, with reverse charge VAT.
  static Record<PurchInvVc> inDollars(const m4val &total, const m4val &rate) {
    auto invoice = invoiceOf(total, {cost(total)});
    TakeSupplier(*invoice, *Find<SupplierVc>("OHIO"));
    invoice->ExchRate = rate;
    return invoice;
  }
  static Record<PurchInvVc> crediting(std::int32_t credited, Record<PurchInvVc> invoice) {
    invoice->InvType = PurchaseInvoiceKind::credit;
    invoice->CredInv = credited;
    return invoice;
  }

  static SuppPayVc::Row paying(std::int32_t invoice, const m4val &sum, std::int16_t kind = PaymentRow::payment) {
    return {.RowKind = kind, .InvSerNr = invoice, .Sum = sum, .VECode = invoice == -1 ? "OHIO" : ""};
  }
  // A payment of 5 March that is not approved yet. It is in dollars if a rate is given.
  static Record<SuppPayVc> paymentOf(const std::vector<SuppPayVc::Row> &rows, const m4val &rate = Blank) {
    auto payment = NewRecord<SuppPayVc>();
    payment->TransDate = D(2005, 3, 5);
    payment->PayMode = "B";
    payment->CurncyCode = rate.isBlank() ? "" : "USD";
    payment->ExchRate = rate;
    for (const auto &row : rows) AddRow(*payment, row);
    return payment;
  }
  template <class T> static Record<T> posted(Record<T> payment) {
    payment->ApprovedFlag = payment->OKFlag = 1;
    return stored(payment);
  }

  // ---- the books ----

  static std::vector<std::string> ledger(std::int16_t source, std::int32_t number) {
    return RowsAsText(*Find<TransactionVc>(source, number));
  }
  static auto ledger(const Record<PurchInvVc> &invoice) { return ledger(SourceType::purchaseInvoice, invoice->SerNr); }
  static auto ledger(const Record<SuppPayVc> &payment) { return ledger(SourceType::supplierPayment, payment->SerNr); }
  static m4val owedOn(const char *account) { return 0 - AccountSums({account}).upTo(D(2005, 12, 31)).net(); }
  static m4val open(std::int32_t invoice) { return Find<PurchInvVc>(invoice)->RestVal; }
  static SupplierFigures figures(std::string_view supplier, int firstMonth = 1, int lastMonth = 12) {
    return StatisticsOfSupplier(supplier, D(2005, firstMonth, 1), D(2005, lastMonth, 1));
  }

  OpenWindows windows;
  Books books;
};
