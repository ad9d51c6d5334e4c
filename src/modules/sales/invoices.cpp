// Customer invoices.
#include "blocks/AutoActionBlock.h"
#include "blocks/InterestBlock.h"
#include "blocks/SalesAccBlock.h"
#include "database/records/session.h"
#include "ledger/actions.h"
#include "ledger/kept.h"
#include "ledger/newrecords.h"
#include "ledger/terms.h"
#include "modules/sales/tables.h"
#include "registers/InvoiceVc.h"
#include "values/InvoiceKind.h"

namespace {

void BeginWithoutHistory(InvoiceVc &invoice) {
  invoice.InvDate = invoice.TransDate = Today();
  invoice.OrderNr = invoice.CredInv = invoice.ReminderNr = -1;
  invoice.PrintFlag = invoice.OKFlag = invoice.StatDone = invoice.InvStatus = 0;
  invoice.LastRemDate = {};
  invoice.OurContact = CurrentSession().documentCode;
  invoice.Location = CurrentSession().documentCode2;
  TakeNumberAway(invoice);
}

void BeginInvoice(InvoiceVc &invoice) {
  const auto &settings = Settings<SalesAccBlock>();
  BlankAmounts(invoice);
  invoice.InvType = InvoiceKind::invoice;
  invoice.InclVAT = settings.InclVAT;
  invoice.ARAcc = settings.ARAcc;
  invoice.UpdStock = settings.UpdStock;
  invoice.IntRate = Field2Str(&Settings<InterestBlock>().InterestPrc, ftDec3);
  BeginWithoutHistory(invoice);
}

void CopyInvoice(InvoiceVc &invoice) {
  BeginWithoutHistory(invoice);
  ApplyPaymentTerms(invoice);
  for (InvoiceVc::Row &row : RowsOf(invoice))
    if (row.RowKind == 1) row.OrdRow = -1;
}

void KeepInvoice(const InvoiceVc &stored, InvoiceVc &invoice) {
  Keep(stored, invoice, &InvoiceVc::PrintFlag, &InvoiceVc::StatDone);
  KeepSet(stored, invoice, &InvoiceVc::OKFlag);
}

void PrintApproved(Recid id) {
  if (Settings<AutoActionBlock>().PrintInvoice == 1)
    RunRecordAction(RecordActions::printInvoice, InvoiceVc::number, id);
}
void PrintNewInvoice(InvoiceVc &invoice, Recid id) {
  if (invoice.OKFlag) PrintApproved(id);
}
void PrintChangedInvoice(InvoiceVc &invoice, const InvoiceVc &stored, Recid id) {
  if (IsApprovedNow(invoice, &stored)) PrintApproved(id);
}

} // namespace

std::span<const RegisterRules> InvoiceRules() {
  static const RegisterRules rules[] = {
      Rules<InvoiceVc>{
          .keep = KeepInvoice,
          .actionsAfterInsert = PrintNewInvoice,
          .actionsAfterUpdate = PrintChangedInvoice,
          .defaults = BeginInvoice,
          .resetDuplicate = CopyInvoice,
      },
  };
  return rules;
}
