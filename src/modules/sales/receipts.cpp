#include "modules/sales/receipts.h"

#include "database/records/imports.h"
#include "ledger/books/ledgerchecks.h"
#include "ledger/money/amounts.h"
#include "ledger/money/assumedrates.h"
#include "ledger/money/homecurrency.h"
#include "ledger/money/rowsums.h"
#include "ledger/money/terms.h"
#include "ledger/records/approving.h"
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/numbers.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "messages/Moving.h"
#include "messages/Payments.h"
#include "messages/Sales.h"
#include "modules/sales/door.h"
#include "modules/sales/invoices.h"
#include "modules/sales/openinvoices.h"
#include "modules/sales/statistics.h"
#include "registers/CustHistVc.h"
#include "registers/CustVc.h"

#include <algorithm>
#include <set>
#include <utility>

namespace {

using Row = ReceiptVc::Row;

// ---- new receipts ---------------------------------------------------------------------------------------------------

void BeginWithoutHistory(ReceiptVc &receipt) {
  receipt.RecDate = receipt.TransDate = Today();
  receipt.OKFlag = receipt.HistDone = receipt.RecStatus = 0;
  TakeNumberAway(receipt);
}

void BeginReceipt(ReceiptVc &receipt) {
  BlankAmounts(receipt);
  if (const auto modes = SettingsRows<PayModesBlock>(); !modes.empty()) {
    receipt.PayMode = modes[0].PMCode;
    receipt.Comment = modes[0].PMText;
  }
  BeginWithoutHistory(receipt);
}

// ---- the check ------------------------------------------------------------------------------------------------------

int CheckPaidInvoice(const ReceiptVc &receipt, int number, const Row &row) {
  const auto refuse = [&](int message) { return SetCellError<ReceiptVc>(message, number, &Row::InvNr); };
  const auto invoice = Find<InvoiceVc>(row.InvNr);
  if (!invoice) return refuse(msg::InvoiceMissing);
  if (!IsSameCurrency(invoice->CurncyCode, receipt.CurncyCode)) return refuse(msg::WrongCurrency);
  if (invoice->CustCode != row.CustCode) return refuse(msg::OtherCustomer);
  if (receipt.OKFlag && !invoice->OKFlag) return refuse(msg::InvoiceNotApproved); // a draft can still change
  if (row.PaidDate.empty()) return SetCellError<ReceiptVc>(msg::EnterReceiptDate, number, &Row::PaidDate);
  return 0;
}

int CheckRow(const ReceiptVc &receipt, int number, Row &row) {
  if (!Counts(row)) return 0;
  const auto customer = Find<CustVc>(row.CustCode);
  if (!customer) return SetCellError<ReceiptVc>(msg::UnknownCode, number, &Row::CustCode, row.CustCode);
  if (row.RowKind != ReceiptRow::payment) row.PaidDate = receipt.TransDate;
  if (row.RowKind != ReceiptRow::payment || row.InvNr != NoInvoice) return CheckPaidInvoice(receipt, number, row);
  if (!customer->OnAccount) return SetCellError<ReceiptVc>(msg::OnAccountNotAllowed, number, &Row::InvNr);
  if (!IsSameCurrency(customer->CurncyCode, receipt.CurncyCode))
    return SetCellError<ReceiptVc>(msg::WrongCurrency, number, &Row::CustCode);
  return 0;
}

// Refuses a receipt without amounts, as it could not be changed after its approval.
int CheckAmounts(const ReceiptVc &receipt) {
  const auto rows = RowsOf(receipt);
  if (std::ranges::none_of(rows, [](const Row &row) { return Counts(row); }))
    return SetCellError<ReceiptVc>(msg::EnterRow, 0, &Row::InvNr);
  for (int number = 0; const Row &row : rows) {
    const auto settles = [&](const Row &other) {
      return Counts(other) && other.InvNr == row.InvNr && other.CustCode == row.CustCode && !other.RecVal.isZero();
    };
    // A payment of 0 is accepted if another row settles the invoice, such as a write-off.
    if (Counts(row) && std::ranges::none_of(rows, settles))
      return SetCellError<ReceiptVc>(msg::EnterPaymentAmount, number, &Row::RecVal);
    // Refuses an amount in a row of unknown kind (RowKind), as it would not be posted.
    if (!Counts(row) && !row.RowOff && !row.RecVal.isZero())
      return SetCellError<ReceiptVc>(msg::RowWithoutKind, number, &Row::RecVal);
    number++;
  }
  return 0;
}

int CheckReceipt(ReceiptVc &receipt, const ReceiptVc *stored, Occasion occasion) {
  if (stored && stored->OKFlag) return 0;
  if (const int error = CheckNumberAndDate(receipt, stored, msg::ReceiptNumberInUse)) return error;
  if (receipt.PayMode.empty()) return SetFieldError(msg::EnterPaymentMode, &ReceiptVc::PayMode);
  if (const int error = occasion == Occasion::store ? CheckPaymentMode(receipt) : 0) return error;
  if (const int error = CheckCurrency(receipt)) return error;
  if (const int error = occasion == Occasion::store && receipt.OKFlag ? CheckRate(receipt) : 0) return error;
  const auto rows = RowsOf(receipt);
  for (int i = 0; i < static_cast<int>(rows.size()); i++)
    if (const int error = CheckRow(receipt, i, rows[i])) return error;
  if (const int error = occasion == Occasion::store && receipt.OKFlag ? CheckAmounts(receipt) : 0) return error;
  if (occasion == Occasion::store || receipt.BankSum.isBlank())
    SumRowsAsTold(receipt, stored); // adds up the rows, and fills in a missing BankSum
  return receipt.OKFlag ? PreparePosting<ReceiptVc>(PostingOf(receipt)) : 0;
}

// ---- what an approval brings about --------------------------------------------------------------------------------------

enum class Effect { enter, takeBack };

m4val Signed(const m4val &amount, Effect effect) { return effect == Effect::enter ? amount : -amount; }

void ChangeOpenInvoices(const ReceiptVc &receipt, Effect effect) {
  for (const Row &row : RowsOf(receipt))
    if (Counts(row)) ChangeOpenInvoice(row.InvNr, -Signed(row.RecVal, effect), receipt.ExchRate);
}

// The history has one entry for each invoice and day, even if the receipt has several rows for them.
void ChangeHistory(const ReceiptVc &receipt, const Row &row, const InvoiceVc *invoice, Effect effect) {
  Record<CustHistVc> entry;
  entry->DocNr = receipt.SerNr;
  entry->IVNr = row.InvNr;
  entry->DocDate = row.PaidDate.empty() ? receipt.TransDate : row.PaidDate;
  entry->EntryKind = HistoryEntry::receipt;
  entry->TransDate = receipt.TransDate;
  entry->CustCode = row.CustCode;
  entry->ARAcc = invoice ? AccountOfPayments(*invoice) : ReceivablesAccount(Find<CustVc>(row.CustCode)->CustCat);
  Recid there;
  const bool exists = RecordExists(CustHistVc::number, entry.buffer(), &there);
  if (effect == Effect::enter && !exists) StoreRecord(entry);
  if (effect == Effect::takeBack && exists) DeleteRecordById(CustHistVc::number, entry.buffer(), there);
}

// Adds the receipt to the customers' statistics and history, or takes it back.
void Count(const ReceiptVc &receipt, Effect effect) {
  for (const Row &row : RowsOf(receipt)) {
    if (!Counts(row)) continue;
    const bool onAccount = row.InvNr == NoInvoice;
    const auto invoice = onAccount ? Record<InvoiceVc>() : Find<InvoiceVc>(row.InvNr);
    if (!onAccount && !invoice) continue;
    const m4val paid = Signed(row.RecVal, effect);
    AddCustomerStatistics(
        row.CustCode, receipt.TransDate,
        {.paid = paid, .receivables = -MultiplyByRate(paid, invoice ? invoice->ExchRate : receipt.ExchRate)});
    if (row.RowKind == ReceiptRow::payment || !HasPayment(receipt, row.InvNr))
      ChangeHistory(receipt, row, invoice ? &*invoice : nullptr, effect);
  }
}

void TellDaysLate(ReceiptVc &receipt) {
  for (Row &row : RowsOf(receipt)) {
    if (!Counts(row)) continue;
    const auto invoice = row.InvNr == NoInvoice ? Record<InvoiceVc>() : Find<InvoiceVc>(row.InvNr);
    row.DaysLate = invoice ? DaysLate(row.PaidDate, invoice->PayDate) : -1;
  }
}

// When the receipt is approved, updates open amounts, ledger, statistics and history.
void EnterReceipt(ReceiptVc &receipt, const ReceiptVc *stored = nullptr) {
  receipt.RecStatus = receipt.OKFlag ? TickInLists : 0;
  if (!IsApprovedNow(receipt, stored)) return;
  ChangeOpenInvoices(receipt, Effect::enter);
  StorePreparedPosting(SourceType::receipt, receipt.SerNr);
  Count(receipt, Effect::enter);
  receipt.HistDone = 1;
}

void EnterNew(ReceiptVc &receipt) {
  TellDaysLate(receipt);
  EnterReceipt(receipt);
}
void EnterChanged(ReceiptVc &receipt, const ReceiptVc &stored, Recid) {
  if (!stored.OKFlag) TellDaysLate(receipt);
  EnterReceipt(receipt, &stored);
}

// ---- changing and deleting ----------------------------------------------------------------------------------------------

void KeepReceipt(const ReceiptVc &stored, ReceiptVc &receipt) { Keep(stored, receipt, &ReceiptVc::HistDone); }

// An approved receipt may be deleted once all invoices that it pays were deleted. With a payment on account, it must be
// kept.
bool MayDeleteReceipt(const ReceiptVc &receipt, bool show) {
  const bool isDone = MayDeleteByDate(receipt.TransDate) && std::ranges::all_of(RowsOf(receipt), [](const Row &row) {
                        return row.InvNr != NoInvoice && !Exists<InvoiceVc>(row.InvNr);
                      });
  return MayDeleteUnless(receipt.OKFlag && !isDone, show);
}

// ---- from text files ----------------------------------------------------------------------------------------------------

void CompleteImported(ReceiptVc &receipt) {
  if (!receipt.OKFlag) return;
  CompleteRate(receipt, TakeRate);
  if (receipt.CurSum.isBlank()) SumRowsAsTold(receipt, nullptr);
}

// ---- payments that were imported before their invoices, perhaps from another file -----------------------------------

std::set<std::int32_t> invoicesOfImport; // numbers of the invoices that were imported so far

// Whether the receipt has already lowered the open amount of the invoice. If so, the history has an entry for it.
bool HasCountedFor(const ReceiptVc &receipt, std::int32_t invoice) {
  for (auto &entry : Walk(CustHistVc::By::IVKey, invoice, HistoryEntry::receipt))
    if (entry->DocNr == receipt.SerNr) return true;
  return false;
}

// Subtracts payments from the open amounts of invoices that were imported after them.
void EnterEarlierPayments() {
  const std::set<std::int32_t> invoices = std::exchange(invoicesOfImport, {});
  // The company's earlier program may have used the same invoice number for another customer. So the customer has to
  // match, too.
  const auto isOfCustomer = [](const Row &row) {
    return row.CustCode.empty() || row.CustCode == Find<InvoiceVc>(row.InvNr)->CustCode;
  };
  for (auto &receipt : Walk<ReceiptVc>()) {
    const auto isLate = [&](const Row &row) {
      return invoices.contains(row.InvNr) && isOfCustomer(row) && !HasCountedFor(*receipt, row.InvNr);
    };
    if (!receipt->OKFlag || std::ranges::none_of(receipt.rows(), isLate)) continue;
    Record<ReceiptVc> late(*receipt);
    for (int row = static_cast<int>(late.rows().size()); row-- > 0;)
      if (!isLate(late.rows()[row])) RemoveRow(*late, row);
    ChangeOpenInvoices(*late, Effect::enter);
    Count(*late, Effect::enter);
  }
}

void ExpectEarlierPayments(InvoiceVc &invoice, Recid) {
  if (!textImportRuns || restoringBackup || numberedHere) return;
  if (invoicesOfImport.empty()) AtImportEnd(EnterEarlierPayments);
  invoicesOfImport.insert(invoice.SerNr);
}

void NameMissingInvoices(const ReceiptVc &receipt) {
  if (!receipt.OKFlag || !textImportRuns || restoringBackup) return;
  for (const Row &row : RowsOf(receipt)) {
    if (!Counts(row) || row.InvNr == NoInvoice || Exists<InvoiceVc>(row.InvNr)) continue;
    AtImportEnd([receipt = receipt.SerNr, invoice = row.InvNr] {
      if (!Exists<InvoiceVc>(invoice))
        TellAtImportEnd(msg::ReceiptsBeforeInvoices, std::to_string(receipt) + " (" + std::to_string(invoice) + ")");
    });
  }
}

// A file that was saved from a damaged database may have several copies of a receipt. The last one replaces the others.
void EnterImported(ReceiptVc &receipt) {
  NameMissingInvoices(receipt);
  Record<ReceiptVc> replaced = Find<ReceiptVc>(receipt.SerNr);
  if (replaced && replaced->OKFlag) {
    ChangeOpenInvoices(*replaced, Effect::takeBack);
    Count(*replaced, Effect::takeBack);
  }
  EnterReceipt(receipt);
}

// ---- actions ------------------------------------------------------------------------------------------------------------

bool IsUncounted(const ReceiptVc &receipt) { return receipt.OKFlag && !receipt.HistDone; }
ActionResult Approve(ReceiptVc &receipt, Recid id) {
  const auto invoices = InvoicesPaidBy(receipt);
  const ActionResult result = ApproveAndStore(receipt, id);
  if (result == ActionResult::changed) TellOverpayments(invoices);
  return result;
}
ActionResult CountLater(ReceiptVc &receipt, Recid) {
  Count(receipt, Effect::enter);
  receipt.HistDone = 1;
  return ActionResult::changed;
}

} // namespace

bool HasPayment(const ReceiptVc &receipt, std::int32_t invoice) {
  return std::ranges::any_of(RowsOf(receipt), [&](const Row &row) {
    return Counts(row) && row.RowKind == ReceiptRow::payment && row.InvNr == invoice;
  });
}

m4val OpenAmountOf(std::int32_t invoice) { return Find<OpenInvVc>(invoice)->OpenVal; }

std::vector<PaidInvoice> InvoicesPaidBy(const ReceiptVc &draft) {
  std::vector<PaidInvoice> invoices;
  for (const Row &row : RowsOf(draft)) {
    if (!Counts(row) || row.InvNr == NoInvoice) continue;
    auto paid = std::ranges::find(invoices, row.InvNr, &PaidInvoice::number);
    if (paid == invoices.end()) {
      const auto invoice = Find<InvoiceVc>(row.InvNr);
      paid = invoices.insert(paid, {row.InvNr, Signed(invoice->Total, *invoice), OpenAmountOf(row.InvNr)});
    }
    paid->paid += row.RecVal;
  }
  return invoices;
}

std::span<const RegisterRules> ReceiptRules() {
  static const RegisterRules rules[] = {
      Rules<ReceiptVc>{
          .validate = CheckReceipt,
          .beforeInsert = EnterNew,
          .keep = KeepReceipt,
          .approvals = {{.tick = &ReceiptVc::OKFlag, .untyped = {&ReceiptVc::Comment}}},
          .beforeUpdate = EnterChanged,
          .mayDelete = MayDeleteReceipt,
          .defaults = BeginReceipt,
          .resetDuplicate = BeginWithoutHistory,
          .completeImport = CompleteImported,
          .prepareImport = EnterImported,
      },
      Rules<InvoiceVc>{.afterImport = ExpectEarlierPayments},
      ReceiptTyping(),
  };
  return rules;
}

std::span<const RecordAction> ReceiptActions() {
  static const RecordAction actions[] = {
      Action<ReceiptVc>{.number = RecordActions::approveReceipt, .run = Approve},
      Action<ReceiptVc>{.number = RecordActions::countReceipt, .mayRun = IsUncounted, .run = CountLater},
  };
  return actions;
}
