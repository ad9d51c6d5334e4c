// The landlord in the random year of unusualyear.cpp. He gives a cash discount of 2 percent within ten days, so the
// payment proposal pays his invoices just in time. Some invoices are stopped for a while, and some payments come back.
#pragma once

#include "ledger/money/rowsums.h"
#include "ledger/money/terms.h"
#include "modules/purchase/purchaseinvoices.h"
#include "modules/purchase/supplierpayments.h"
#include "output/runs.h"
#include "registers/PayTermsVc.h"
#include "unusualcompany.h"

#include <random>

class UnusualSuppliers : public UnusualCompany {
protected:
  void rentOffice() {
    enter(Record(PayTermsVc{.TermCode = "2%", .TermDays = 30, .TermDiscPrc = 2, .TermDiscDays = 10}));
    enter(Record(SupplierVc{.Code = "RENT", .PayTerm = "2%", .PurchAcc = "5010"}));
  }
  void dealWithLandlord() {
    const unsigned what = rentDice_() % 3;
    what == 0 ? oweRent() : what == 1 ? payRent() : sendBack();
  }

private:
  void oweRent() {
    auto invoice = NewRecord<PurchInvVc>();
    TakeSupplier(*invoice, *Find<SupplierVc>("RENT"));
    invoice->InvDate = invoice->TransDate = Today();
    for (const char *vatCode : {"1", "2", "1"})
      AddRow(*invoice, {.RowKind = PurchaseRow::cost,
                        .Account = "5010",
                        .Sum = m4val(1 + static_cast<int>(rentDice_() % 99999)) / 100,
                        .Qty = Blank,
                        .VATCode = vatCode});
    RecalcPurchaseInvoiceVat(*invoice);
    invoice->InvTotal = PurchaseInvoiceDifference(*invoice);
    ApplyPurchaseInvoiceTerms(*invoice);
    approve(invoice);
  }

  static m4val discountIn(const SuppPayVc &payment, std::int32_t invoice) {
    m4val sum;
    for (const SuppPayVc::Row &row : RowsOf(payment))
      if (row.RowKind == PaymentRow::discount && row.InvSerNr == invoice) sum += row.Sum;
    return sum;
  }
  static m4val discountOn(std::int32_t invoice) {
    m4val sum;
    for (auto &payment : Walk<SuppPayVc>()) sum += discountIn(*payment, invoice);
    return sum;
  }

  void stop(std::int32_t number, bool stopped) {
    auto invoice = Find<PurchInvVc>(number);
    invoice->PayStop = stopped;
    EXPECT_EQ(UpdateRecord(invoice), 0);
  }

  // Pays the landlord's invoices that are late or due within nine days. One is stopped until the others are paid.
  void payRent() {
    std::vector<std::int32_t> open;
    for (auto &invoice : Walk(PurchInvVc::By::APVECode, Str<20>("RENT"), std::int16_t{0}))
      open.push_back(invoice->SerNr);
    if (open.empty()) return;
    const std::int32_t stopped = open[rentDice_() % open.size()];
    stop(stopped, true);
    RcVc spec{.SelText1 = "RENT:RENT", .SelDate2 = DateAddDays(Today(), 9), .Opt1 = 1, .Opt2 = 1};
    spec.rn = BatchJob::paymentProposal;
    batchJobs.run(spec);
    for (auto &payment : Walk<SuppPayVc>()) {
      if (payment->ApprovedFlag) continue;
      EXPECT_GE(payment->TransDate, Today());
      for (const SuppPayVc::Row &row : payment.rows()) {
        const auto invoice = Find<PurchInvVc>(row.InvSerNr);
        EXPECT_NE(row.InvSerNr, stopped);
        const m4val allowed = std::min(invoice->DiscSum, SumPaidOn(*payment, row.InvSerNr));
        EXPECT_EQ(discountOn(row.InvSerNr), payment->TransDate > invoice->DiscDate ? 0 : allowed);
      }
      proposed_.push_back(payment->SerNr);
      approve(payment);
    }
    stop(stopped, false);
  }

  void sendBack() {
    if (proposed_.empty()) return;
    auto payment = Find<SuppPayVc>(proposed_.back());
    proposed_.pop_back();
    DuplicateRecord(SuppPayVc::number, payment.buffer());
    payment.id = NoRecord;
    payment->TransDate = std::max(payment->TransDate, Today());
    for (SuppPayVc::Row &row : payment.rows()) row.Sum = -row.Sum;
    approve(payment);
  }

  std::vector<std::int32_t> proposed_; // numbers of payments that have not come back
  std::mt19937 rentDice_{1};
};
