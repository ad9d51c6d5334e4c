// At its end, a job names all records that it has skipped in one message, and shows none when it has skipped nothing.
// The test runs alone, and as the client of a server.
#include "leftout.h"

#include "blocks/CompanyBlock.h"
#include "ledger/money/rowsums.h"
#include "ledger/money/terms.h"
#include "messages/BankFiles.h"
#include "messages/Payroll.h"
#include "messages/Purchases.h"
#include "modules/purchase/purchaseinvoices.h"
#include "modules/purchase/supplierpayments.h"
#include "registers/POVc.h"
#include "registers/PersonVc.h"
#include "registers/SupplierVc.h"
#include "support/values.h"
#include "texts/PurchaseOrders.h"
#include "values/PurchaseInvoiceKind.h"
#include "windows/jobs/jobs.h"
#include "windows/needs.h"

namespace {

class LeftOut : public LeftOutJourney {
protected:
  LeftOut() {
    screen.machine.setClock(2026, 12, 21);
    makeDemo();
    for (const char *code : {"YARD", "TWIN"})
      entered(Record(SupplierVc{.Code = code, .PayTerm = "30", .VATKind = 2, .PurchAcc = "5410"}));
    entered(Record(SupplierVc{.Code = "ZURICH", .PayTerm = "30", .VATKind = 2, .CurncyCode = "EUR"}));
    auto order = NewRecord<POVc>();
    order->VECode = "YARD", order->SalesKind = 1;
    AddRow(*order, {.RowKind = 1, .Comment = "Planks", .Sum = 775, .VATCode = "0"});
    order_ = entered(order).id;
  }

  static std::int32_t invoice(std::string_view supplier, bool isCredit = false) {
    auto invoice = NewRecord<PurchInvVc>();
    TakeSupplier(*invoice, *Find<SupplierVc>(supplier));
    invoice->InvDate = invoice->TransDate = Today();
    invoice->InvTotal = 500, invoice->OKFlag = 1;
    if (isCredit) invoice->InvType = PurchaseInvoiceKind::credit, invoice->PayTerm = "CR";
    AddRow(*invoice, {.RowKind = PurchaseRow::cost, .Account = "5410", .Sum = 500, .Qty = Blank});
    ApplyPurchaseInvoiceTerms(*invoice);
    return entered(invoice)->SerNr;
  }
  static std::string draftOfPayment(int) {
    auto payment = NewRecord<SuppPayVc>();
    payment->TransDate = Today(), payment->PayMode = "B";
    AddRow(*payment, {.RowKind = PaymentRow::payment, .InvSerNr = invoice("YARD"), .Sum = 500});
    return std::to_string(entered(payment)->SerNr);
  }

  static void proposePayments() {
    currentRun = {.SelText1 = "YARD:ZURICH", .SelDate3 = Today()};
    RunBatchJob(BatchJob::paymentProposal);
  }
  void writePaymentFile() {
    screen.dialogs.files = {"PAY.TXT"};
    StartExport({.Media = Medium::textFile, .rn = 142});
  }

  Recid order_;
};
IN_BOTH_WAYS(LeftOut);

TEST_P(LeftOut, IsNamedAtTheEndOfTheJob) {
  const auto paySlips = [] { StartMaintenance({.rn = 17, .sStartDate = D(2026, 12, 23)}); };
  const auto invoiceOrder = [&] { CreateRecordFrom(CreateFrom::purchaseInvoiceFromPurchaseOrder, order_); };
  const JobThatLeavesOut cases[] = {
      {"a payment that nobody has approved", proposePayments, draftOfPayment, msg::EarlierDrafts},
      {"the same, when others go to the bank", [&] { writePaymentFile(); }, draftOfPayment, msg::DraftsLeftOut},
      {"a credit note that names no invoice", proposePayments,
       [](int) { return std::to_string(invoice("YARD", true)); }, msg::CreditNotesLeft},
      {"an invoice in euros", proposePayments, [](int) { return invoice("ZURICH"), std::string("EUR"); },
       msg::CurrenciesLeft},
      {"an employee without a place in the pay matrix", paySlips,
       [](int n) {
         const std::string code = std::to_string(400 + n);
         entered(Record(PersonVc{.PerCode = code, .PerName = "Nils Holgersson of Vemmenhog", .PayType = "MONTH"}));
         return code + " Nils Holgersson of Vemmenhog";
       },
       msg::NoPlaceInMatrix},
      {"the invoice that a sister firm has sent", invoiceOrder,
       [](int) {
         auto invoice = FindUpTo(PurchInvVc::By::main, std::numeric_limits<std::int32_t>::max());
         invoice->VECode = "TWIN";
         return std::to_string(entered(invoice)->SerNr);
       },
       texts::PurchaseOrders::FromOtherSuppliers},
  };
  work({[&] { logIn("demo", "demo"); },
        [&] {
          expectNamed(cases, [] {
            for (auto &payment : Walk<SuppPayVc>())
              if (!payment->ApprovedFlag) DeleteRecord(SuppPayVc::number, payment.buffer(), payment.id);
          });
        }});
}

} // namespace
