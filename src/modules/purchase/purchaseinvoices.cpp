// Purchase invoices.
#include "blocks/LastNumbersBlock.h"
#include "blocks/PurchAccBlock.h"
#include "ledger/money/terms.h"
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "modules/purchase/door.h"
#include "registers/PurchInvVc.h"
#include "registers/SuppHistVc.h"
#include "values/PurchaseInvoiceKind.h"

namespace {

// A pile of invoices is mostly of one day.
void BeginPurchaseInvoice(PurchInvVc &invoice) {
  const tLongDate &last = Settings<LastNumbersBlock>().LastPurchDate;
  BlankAmounts(invoice);
  invoice.RegDate = Today();
  invoice.InvDate = invoice.TransDate = last.empty() ? CurrentDate : last;
  invoice.InvType = PurchaseInvoiceKind::invoice;
  invoice.CredInv = -1;
  invoice.CredAccount = Settings<PurchAccBlock>().CredAcc;
  TakeNumberAway(invoice);
}

void CopyPurchaseInvoice(PurchInvVc &invoice) {
  invoice.RegDate = Today();
  invoice.InvoiceNr.clear();
  invoice.OKFlag = invoice.PrelFlag = invoice.OpenRegistered = 0;
  invoice.RestVal = m4val::blank();
  invoice.Settled = 1; // nothing is owed before it is approved
  TakeNumberAway(invoice);
  ApplyPurchaseInvoiceTerms(invoice);
}

void KeepPurchaseInvoice(const PurchInvVc &stored, PurchInvVc &invoice) {
  Keep(stored, invoice, &PurchInvVc::RestVal, &PurchInvVc::OpenRegistered);
  KeepSet(stored, invoice, &PurchInvVc::OKFlag, &PurchInvVc::PrelFlag);
}

bool HasPurchaseInvoiceKey(const PurchInvVc &invoice, std::string_view key) {
  const bool ofOpenInvoices = key == "DueDate" || key == "RebDate" || key.starts_with("AP");
  return !invoice.Settled || !ofOpenInvoices;
}

// Once it is posted it stays until it is paid, and the company deletes the days of the invoice and of its last payment.
bool MayDeletePurchaseInvoice(const PurchInvVc &invoice, bool show) {
  if (!invoice.OKFlag && !invoice.PrelFlag) return true;
  const tLongDate lastEntry = FindLast(SuppHistVc::By::VIKey, invoice.SerNr)->TransDate;
  const bool isDone = invoice.RestVal.isZero() && MayDeleteByDate(std::max(invoice.TransDate, lastEntry));
  return MayDeleteUnless(!isDone, show);
}

} // namespace

std::span<const RegisterRules> PurchaseInvoiceRules() {
  static const RegisterRules rules[] = {
      Rules<PurchInvVc>{
          .beforeInsert =
              [](PurchInvVc &invoice) { RememberedSettings<LastNumbersBlock>().LastPurchDate = invoice.InvDate; },
          .keep = KeepPurchaseInvoice,
          .mayDelete = MayDeletePurchaseInvoice,
          .defaults = BeginPurchaseInvoice,
          .resetDuplicate = CopyPurchaseInvoice,
          .hasKey = HasPurchaseInvoiceKey,
      },
  };
  return rules;
}
