// Imports invoices from files of older program versions: customer invoices that are to be approved, the dates of their
// reminders, and purchase invoices whose rows are in a section of their own.
#include "database/engine/engine.h"
#include "database/records/messagesto.h"
#include "exchange/codes.h"
#include "exchange/import/import.h"
#include "exchange/older/sections.h"
#include "exchange/text/form.h"
#include "ledger/records/actions.h"
#include "ledger/records/newrows.h"
#include "messages/Common.h"
#include "messages/Import.h"
#include "registers/InvoiceVc.h"

namespace {

// Approves imported drafts. Those that cannot be approved are listed in one message, without the reasons: the user sees
// the reason when he approves such a draft himself.
void Approve(const std::vector<std::int32_t> &numbers) {
  Mentions drafts;
  for (const std::int32_t number : numbers) {
    const MessagesTo nobody;
    RunRecordAction(RecordActions::approveInvoice, InvoiceVc::number, Find<InvoiceVc>(number).id);
    if (!Find<InvoiceVc>(number)->OKFlag) drafts.add(number);
  }
  drafts.tell(msg::ImportedAsDrafts);
}

// Reads the rest of the line into `invoice`.
void ReadRowOf(PurchInvVc &invoice) {
  constexpr int creditedRow = 3; // has only the number of the credited invoice
  const RowDesc &desc = *DescribeRecord(PurchInvVc::number).rows;
  const int kind = TextToInt(importFile.field()) == creditedRow ? creditedRow : 1;
  PurchInvVc::Row row;
  InitRegisterRow(row, kind);
  row.Excluded = TextToInt(importFile.field()) == 1;
  if (kind == creditedRow) {
    const std::int32_t credited = TextToInt(importFile.field());
    invoice.CredInv = credited > 0 ? credited : -1;
  } else {
    const auto columns = ParseColumns("Account Objects Comment Sum ItemCode Qty PRCode VATCode",
                                      [&](std::string_view name) { return desc.find(name, 1); });
    ReadColumns(importFile, columns.front(), &row);
    if (TranslatesCodes()) row.Account = TranslatedCode(row.Account);
  }
  if ((RowsOf(invoice).size() + 1) * sizeof row > LargestRowData) return TellAtImportEnd(msg::TooManyRows);
  AddRow(invoice, row);
}

} // namespace

// ---- customer invoices --------------------------------------------------------------------------------------------------

// Reads invoices and stores them. Those that are not approved yet are approved at the end of the import, when all the
// data that is needed for posting them has been read.
void OlderSections::readInvoicesToApprove() {
  const TextForm form(InvoiceVc::number);
  std::vector<std::int32_t> drafts;
  while (importFile.nextRecord()) {
    Record<InvoiceVc> invoice;
    if (!incoming_.read(form, InvoiceVc::number, invoice.buffer())) continue;
    if (Exists<InvoiceVc>(invoice->SerNr)) {
      importCounts.existing++;
    } else {
      StoreImportedRecord(InvoiceVc::number, invoice.buffer(), {});
      if (!invoice->OKFlag) drafts.push_back(invoice->SerNr);
    }
    ShowImported(IntToText(invoice->SerNr));
  }
  AtImportEnd([drafts] { Approve(drafts); });
}

// Reads how often and when the customer was reminded of each invoice. If the company has sent a later reminder, the
// line is ignored.
void ReadReminderStates() {
  const TextLine columns = ParseLine(DescribeRecord(InvoiceVc::number), "SerNr ReminderNr - LastRemDate");
  while (importFile.nextRecord()) {
    InvoiceVc said{};
    ReadColumns(importFile, columns, &said);
    auto invoice = Find<InvoiceVc>(said.SerNr);
    if (!invoice || invoice->LastRemDate > said.LastRemDate) continue;
    invoice->ReminderNr = said.ReminderNr;
    invoice->LastRemDate = said.LastRemDate;
    StoreRecord(invoice);
  }
}

// ---- purchase invoices --------------------------------------------------------------------------------------------------
// The open amount of an approved invoice depends on its rows, so the heads are stored after their rows have been read.

void OlderSections::readPurchaseInvoiceHeads() {
  constexpr int headOnly = 99;
  const TextForm form(PurchInvVc::number, headOnly);
  while (importFile.nextRecord()) {
    Record<PurchInvVc> invoice;
    if (!incoming_.read(form, PurchInvVc::number, invoice.buffer())) continue;
    incoming_.stored(PurchInvVc::number, invoice.buffer());
    const std::int32_t number = invoice->SerNr;
    if (number == -1)
      headsWithoutNumber_.push_back(std::move(invoice));
    else if (Exists<PurchInvVc>(number) || !heads_.emplace(number, std::move(invoice)).second)
      importCounts.existing++;
    ShowImported(IntToText(number));
  }
}

void OlderSections::storePurchaseInvoiceHeads() {
  for (auto &[number, invoice] : std::exchange(heads_, {})) {
    StoreImportedRecord(PurchInvVc::number, invoice.buffer(), {});
    newPurchaseInvoices_.insert(number);
  }
  // Invoices without a number get the next free ones. They are stored last, so that they do not take the number of
  // another invoice in the file.
  for (auto &invoice : std::exchange(headsWithoutNumber_, {}))
    StoreImportedRecord(PurchInvVc::number, invoice.buffer(), {});
}

// Rows are added only to invoices that come from this file. Invoices that the company had before have their rows
// already, and may be posted.
void OlderSections::readPurchaseInvoiceRows() {
  while (importFile.nextRecord()) {
    const std::int32_t number = TextToInt(importFile.field());
    if (const auto head = heads_.find(number); head != heads_.end()) {
      ReadRowOf(*head->second);
    } else if (auto invoice = Find<PurchInvVc>(number); invoice && newPurchaseInvoices_.contains(number)) {
      ReadRowOf(*invoice);
      StoreRecord(invoice);
    } else {
      rowsWithoutInvoice_++;
    }
  }
}
