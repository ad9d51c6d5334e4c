/*
 * Keeps what customers owe as one record for each invoice that still has an open amount.
 * Approvals, credit notes and payments all end in AddOpenAmount(), which stores the record, or
 * deletes it once nothing is open. A later change to a settled invoice therefore has to rebuild
 * the record from the invoice. Balances are summed from the records that remain.
 */
#include "modules/sales/openinvoices.h"

#include "blocks/InterestBlock.h"
#include "blocks/SalesAccBlock.h"
#include "database/records/records.h"
#include "ledger/money/amounts.h"
#include "modules/sales/receivables.h"
#include "registers/CustCatVc.h"
#include "values/InvoiceKind.h"

namespace {

void TakeDates(OpenInvVc &open, const InvoiceVc &invoice) {
  open.DueDate = open.RebDate = invoice.PayDate.empty() ? Today() : invoice.PayDate;
  // CashDiscDays of -1 means no discount period, so RebDate stays equal to the due date. With 0 it
  // is the invoice date itself.
  if (invoice.CashDiscDays != -1 && invoice.InvType != InvoiceKind::credit)
    open.RebDate = DateAddDays(invoice.InvDate, invoice.CashDiscDays);
}

// The open item of an invoice. If the invoice has none, because it is new or was paid, it gets a new one.
Record<OpenInvVc> OpenRecordOf(const InvoiceVc &invoice, bool isNew) {
  if (auto open = Find<OpenInvVc>(invoice.SerNr)) return open;
  Record<OpenInvVc> open;
  open->InvNr = invoice.SerNr;
  open->InvType = invoice.InvType;
  open->CustCode = invoice.CustCode;
  open->Addr0 = invoice.Addr0;
  open->CurncyCode = invoice.CurncyCode;
  TakeDates(*open, invoice);
  open->IntRate = Field2Str(&Settings<InterestBlock>().InterestPrc, ftDec3);
  // A new invoice starts without values, because AddInvoice() adds them. For a settled one they
  // must be restored here.
  if (!isNew) {
    const Uncredited left = LessCreditNotes(invoice);
    open->InvVal = left.total;
    open->VATVal = left.vat;
  }
  return open;
}

void AddOpenAmount(Record<OpenInvVc> &open, const m4val &amount, const m4val &rate) {
  open->OpenVal += amount;
  open->BaseOpenVal += MultiplyByRate(amount, rate);
  // Tests the amount in the invoice's currency, as payments at other rates can leave a remainder
  // in BaseOpenVal. A record that was never stored needs no deletion.
  if (!open->OpenVal.isZero())
    StoreRecord(open);
  else if (open)
    DeleteRecordById(open);
}

void AddInvoice(const InvoiceVc &invoice, const m4val &total, const m4val &vat, const InvoiceVc &document) {
  if (total.isZero()) return;
  const bool isNew = invoice.SerNr == document.SerNr;
  auto open = OpenRecordOf(invoice, isNew);
  // A record found under this number keeps its old dates unless they are set here.
  if (isNew) TakeDates(*open, invoice);
  open->InvVal += total;
  open->VATVal += vat;
  AddOpenAmount(open, total, document.ExchRate);
}

} // namespace

void EnterOpenInvoice(const InvoiceVc &invoice) {
  if (invoice.InvType == InvoiceKind::cash) return; // already paid
  if (invoice.InvType != InvoiceKind::credit) return AddInvoice(invoice, invoice.Total, invoice.VATSum, invoice);
  const auto credited = Find<InvoiceVc>(invoice.CredInv);
  if (credited && credited->InvType == InvoiceKind::cash) return;
  // The minus turns a credit note of 30 into -30, so 100 open becomes 70. Without a credited
  // invoice, the credit note is passed as its own invoice and counts as new.
  AddInvoice(credited ? *credited : invoice, -invoice.Total, -invoice.VATSum, invoice);
}

void ChangeOpenInvoice(std::int32_t invoice, const m4val &amount, const m4val &rate) {
  if (amount.isZero()) return;
  const auto document = Find<InvoiceVc>(invoice);
  if (!document) return;
  // After full payment, a further -50 creates a record with -50 open.
  auto open = OpenRecordOf(*document, false);
  AddOpenAmount(open, amount, rate);
}

void MoveDueDate(const InvoiceVc &invoice) {
  auto open = Find<OpenInvVc>(invoice.SerNr);
  if (!open) return;
  TakeDates(*open, invoice);
  StoreRecord(open);
}

Str<10> ReceivablesAccount(std::string_view customerCategory) {
  const auto category = Find<CustCatVc>(Str<5>(customerCategory));
  return category && !category->ARAcc.empty() ? category->ARAcc : Settings<SalesAccBlock>().ARAcc;
}

CustomerBalance CustomerOpenBalance(std::string_view customer) {
  CustomerBalance balance;
  for (const auto &open : Walk(OpenInvVc::By::CustCode, Str<20>(customer))) {
    const auto invoice = Find<InvoiceVc>(open->InvNr);
    const m4val amount = invoice ? MultiplyByRate(open->OpenVal, invoice->ExchRate) : open->OpenVal;
    balance.open += amount;
    // An invoice due today is not yet overdue.
    if (open->DueDate < Today()) balance.overdue += amount;
  }
  return balance;
}
