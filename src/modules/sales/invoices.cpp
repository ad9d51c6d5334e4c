#include "modules/sales/invoices.h"

#include "blocks/AutoActionBlock.h"
#include "blocks/InterestBlock.h"
#include "blocks/SalesAccBlock.h"
#include "database/records/session.h"
#include "ledger/money/paymentreferences.h"
#include "ledger/money/terms.h"
#include "ledger/money/totals.h"
#include "ledger/records/actions.h"
#include "ledger/records/approving.h"
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/newrows.h"
#include "ledger/records/periods.h"
#include "ledger/stock/quantities.h"
#include "messages/Projects.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/door.h"
#include "modules/sales/downpayments.h"
#include "modules/sales/invoiceparts.h"
#include "modules/sales/jobs.h"
#include "modules/sales/openinvoices.h"
#include "modules/sales/otherprograms.h"
#include "modules/sales/statistics.h"
#include "modules/stock/shipments.h"
#include "output/documentcount.h"
#include "registers/CustHistVc.h"

namespace {

// ---- new invoices and copies ----------------------------------------------------------------------------------------

Str<10> TodaysInterestRate() { return Str<10>(Field2Str(&Settings<InterestBlock>().InterestPrc, ftDec3)); }

void BeginWithoutHistory(InvoiceVc &invoice) {
  invoice.InvDate = invoice.TransDate = Today();
  invoice.OrderNr = invoice.CredInv = invoice.ReminderNr = -1;
  invoice.PrintFlag = invoice.OKFlag = invoice.StatDone = invoice.InvStatus = 0;
  invoice.LastRemDate = {};
  invoice.RefStr.clear();
  invoice.OurContact = CurrentSession().documentCode;
  TakeUsersLocation(invoice);
  TakeNumberAway(invoice);
}

void BeginInvoice(InvoiceVc &invoice) {
  const auto &settings = Settings<SalesAccBlock>();
  BlankAmounts(invoice);
  invoice.InvType = InvoiceKind::invoice;
  invoice.InclVAT = settings.InclVAT;
  invoice.ARAcc = settings.ARAcc;
  invoice.UpdStock = settings.UpdStock;
  invoice.IntRate = TodaysInterestRate();
  BeginWithoutHistory(invoice);
}

// A copied invoice is a new sale: it takes its own goods out of the stock, and does not invoice deliveries of an order.
void CopyInvoice(InvoiceVc &invoice) {
  // A copied invoice loses its order number, unless it has a down payment for that order.
  const std::int32_t order = HasDownPayment(invoice) ? invoice.OrderNr : -1;
  if (BillsDeliveries(invoice)) invoice.UpdStock = Settings<SalesAccBlock>().UpdStock;
  for (InvoiceVc::Row &row : RowsOf(invoice))
    if (row.RowKind == SalesRow::item) NameInvoiceCopied(invoice, row);
  BeginWithoutHistory(invoice);
  invoice.OrderNr = order;
  ApplyPaymentTerms(invoice);
  TakeRate(invoice);
  SetMargins(invoice);
}

void CopyProForma(ProFormaVc &invoice) {
  invoice.SerNr = -1;
  invoice.InvDate = Today();
  TakeRate(invoice);
  SetMargins(invoice);
}
void BeginProForma(ProFormaVc &invoice) {
  BlankAmounts(invoice);
  CopyProForma(invoice);
}

// ---- before an invoice is stored ------------------------------------------------------------------------------------

// For invoices from other programs, which may have no InvType.
void GiveKind(InvoiceVc &invoice) {
  if (invoice.InvType < InvoiceKind::invoice || invoice.InvType > InvoiceKind::interest)
    invoice.InvType = InvoiceKind::invoice;
}

void CompleteLocation(InvoiceVc &invoice) {
  if (invoice.Location.empty()) TakeUsersLocation(invoice);
}

// Works out fields that depend only on the rows and the settings. Values that a client or another program has sent are
// replaced.
void WorkOut(InvoiceVc &invoice) {
  if (invoice.UpdStock) SetRowCosts(invoice);
  invoice.ARAcc = AccountOfTotal(invoice);
}

// Checks an invoice. Also works out its sums and costs, if it is being stored.
int ValidateInvoice(InvoiceVc &invoice, const InvoiceVc *stored, Occasion occasion) {
  if (stored && stored->OKFlag) return 0;
  if (!stored) CompleteLocation(invoice);
  GiveKind(invoice);
  // The job "Post documents again" does not change sums and costs.
  if (occasion == Occasion::store) WorkOutSums(invoice);
  if (const int error = CheckInvoice(invoice, stored, occasion)) return error;
  if (occasion == Occasion::store) WorkOut(invoice);
  // This can still refuse the invoice, for example if an account does not exist.
  return invoice.OKFlag ? PreparePosting<InvoiceVc>(PostingOf(invoice)) : 0;
}

// ---- what an approval brings about ----------------------------------------------------------------------------------
// The approval of an invoice also changes the stock and the order: ledger/stock/quantityrules.cpp does that.

void ShowStatus(InvoiceVc &invoice) { invoice.InvStatus = invoice.OKFlag ? TickInLists : 0; }

// Fills in what the customer needs to pay the invoice.
void CompleteForPayment(InvoiceVc &invoice) {
  invoice.CredInv = CreditedNumber(invoice);
  if (invoice.RefStr.empty()) invoice.RefStr = PaymentReference(invoice.SerNr, invoice.CustCode);
  // Not ApplyPaymentTerms(): it could change InvType, although the posting is already made.
  GiveDueDate(invoice);
}

// An interest invoice also reminds the customer of his open invoices. Example: a row with ArtCode 1001 and OrdRow 2 is
// the second reminder of invoice 1001.
void CountReminders(InvoiceVc &invoice) {
  if (invoice.InvType != InvoiceKind::interest) return;
  for (InvoiceVc::Row &row : RowsOf(invoice))
    if (row.RowKind == SalesRow::amount && row.OrdRow > 0) row.OrdRow = CountReminder(TextToInt(row.ArtCode));
}

void Count(InvoiceVc &invoice) {
  AddToStatistics(invoice);
  invoice.StatDone = 1;
}

void MarkDeliveriesPosted(const InvoiceVc &invoice) {
  if (!IsPosted(SourceType::invoice, invoice.TransDate)) return;
  for (Record<ShipVc> &delivery : DeliveriesPostedBy(invoice)) {
    delivery->CostInvoice = invoice.SerNr;
    StoreRecord(delivery);
  }
}

void Approve(InvoiceVc &invoice) {
  invoice.PrintFlag = 0;
  if (invoice.InvDate.empty()) invoice.InvDate = Today();
  invoice.IntRate = TodaysInterestRate();
  CompleteForPayment(invoice);
  MarkDeliveriesPosted(invoice);
  StorePreparedPosting(SourceType::invoice, invoice.SerNr);
  EnterOpenInvoice(invoice);
  CountReminders(invoice);
  Count(invoice);
}

void EnterNew(InvoiceVc &invoice) {
  CompleteLocation(invoice);
  ShowStatus(invoice);
  // The job that prints unprinted invoices skips this one until Approve() clears the flag.
  invoice.PrintFlag = 1;
  if (invoice.OKFlag) Approve(invoice);
}

// Approves an invoice that was stored as a draft.
void ApproveChanged(InvoiceVc &invoice, const std::set<std::int32_t> &ordersBefore) {
  // If an order was removed from the invoice, the posting is prepared again, without the cost of that order's goods.
  if (OrdersOnInvoice(invoice) != ordersBefore) PreparePosting<InvoiceVc>(PostingOf(invoice));
  Approve(invoice);
}

void EnterChanged(InvoiceVc &invoice, const InvoiceVc &stored, Recid) {
  ShowStatus(invoice);
  const std::set<std::int32_t> orders = OrdersOnInvoice(stored);
  KeepSourcesInStep(invoice, stored);
  if (IsApprovedNow(invoice, &stored)) ApproveChanged(invoice, orders);
  if (stored.OKFlag && invoice.PayDate != stored.PayDate) MoveDueDate(invoice);
}

// ---- changing and deleting ------------------------------------------------------------------------------------------

void KeepInvoice(const InvoiceVc &stored, InvoiceVc &invoice) {
  Keep(stored, invoice, &InvoiceVc::PrintFlag, &InvoiceVc::StatDone);
}

// The fields that can still be changed after the approval, as they are neither in the ledger nor in the statistics.
Approval ApprovalOfInvoice() {
  using T = InvoiceVc;
  return {&T::OKFlag,
          {&T::PayDate, &T::Comment, &T::SalesMan, &T::ReminderNr, &T::LastRemDate, &T::VATNr, &T::DelTerms,
           &T::DelMode, &T::ShipAddr0, &T::ShipAddr1, &T::ShipAddr2, &T::ShipAddr3}};
}

// The latest date among the invoice itself, its credit notes and its payments.
tLongDate LastEntryOf(const InvoiceVc &invoice) {
  tLongDate last = invoice.TransDate;
  for (const std::int16_t kind : {HistoryEntry::invoice, HistoryEntry::receipt})
    last = std::max(last, FindLast(CustHistVc::By::IVKey, invoice.SerNr, kind)->TransDate);
  return last;
}

// An approved invoice may be deleted once it is settled. Its date and those of its payments must not be after
// DeletionDate.
bool MayDeleteInvoice(const InvoiceVc &invoice, bool show) {
  if (!invoice.OKFlag) return MayDeleteUnless(IsDeductedAlready(invoice), show, msg::PrepaymentDeducted);
  // The invoice for a down payment is kept until a later invoice has deducted the down payment.
  const bool isOpen = Exists<OpenInvVc>(invoice.SerNr) || HasDownPaymentLeft(invoice) ||
                      (IsCreditNote(invoice) && Exists<InvoiceVc>(invoice.CredInv));
  return MayDeleteUnless(isOpen || !MayDeleteByDate(LastEntryOf(invoice)), show);
}

// ---- from text files ------------------------------------------------------------------------------------------------

// Whether the credit note's invoice was settled and deleted before the backup was made.
bool WasUsedUp(const InvoiceVc &creditNote) {
  return restoringBackup && MayDeleteByDate(creditNote.TransDate) && !Exists<InvoiceVc>(creditNote.CredInv);
}

void EnterLateCreditNote(std::int32_t number) {
  auto creditNote = Find<InvoiceVc>(number);
  if (!creditNote) return;
  if (!WasUsedUp(*creditNote)) EnterOpenInvoice(*creditNote);
  Count(*creditNote);
  StoreRecord(creditNote);
}

// Fills in the customer's address if the invoice has none, as reminders are sent to that address.
void GiveAddress(InvoiceVc &invoice) {
  const auto lines = {&InvoiceVc::Addr0, &InvoiceVc::Addr1, &InvoiceVc::Addr2, &InvoiceVc::Addr3};
  const auto customer = Find<CustVc>(invoice.CustCode);
  if (!customer || !std::ranges::all_of(lines, [&](auto line) { return (invoice.*line).empty(); })) return;
  invoice.Addr0 = customer->Name;
  invoice.Addr1 = customer->Addr1;
  invoice.Addr2 = customer->Addr2;
  invoice.Addr3 = customer->Addr3;
}

// Fills in missing fields: in a draft only the minimum, in an approved invoice all that it needs.
void CompleteImported(InvoiceVc &invoice) {
  GiveKind(invoice);
  CompleteFromOtherProgram(invoice);
  if (!invoice.OKFlag) return;
  GiveAddress(invoice);
  CompleteRate(invoice, TakeRate);
  if (invoice.Total.isBlank()) SumTotals(invoice);
  // ApplyPaymentTerms() could turn a credit note into an ordinary invoice.
  if (invoice.PayDate.empty() && invoice.InvType == InvoiceKind::invoice) ApplyPaymentTerms(invoice);
}

// A file saved from a damaged database may contain an invoice twice. Only the first approved copy is added to the
// statistics.
void EnterImported(InvoiceVc &invoice) {
  GiveKind(invoice);
  const auto stored = Find<InvoiceVc>(invoice.SerNr);
  if (stored && stored->OKFlag) {
    const auto printed = invoice.PrintFlag;
    KeepInvoice(*stored, invoice);
    invoice.PrintFlag = printed;
    return EnterChanged(invoice, *stored, stored.id);
  }
  ShowStatus(invoice);
  invoice.StatDone = 0;
  if (sentByOthers) {
    invoice.PrintFlag = 1; // counts as printed, so that print jobs skip it
    invoice.ARAcc = AccountOfTotal(invoice);
  }
  if (!invoice.OKFlag) return;
  // Nothing is posted here: the ledger transaction of an imported invoice is imported, too.
  CompleteForPayment(invoice);
  if (textImportRuns && invoice.CredInv != NoInvoice && !Exists<InvoiceVc>(invoice.CredInv))
    return AtImportEnd([number = invoice.SerNr] { EnterLateCreditNote(number); });
  EnterOpenInvoice(invoice);
  Count(invoice);
}

// ---- actions --------------------------------------------------------------------------------------------------------

bool IsUncounted(const InvoiceVc &invoice) { return invoice.OKFlag && !invoice.StatDone; }
ActionResult CountLater(InvoiceVc &invoice, Recid) {
  Count(invoice);
  return ActionResult::changed;
}

void PrintApproved(const InvoiceVc &invoice, Recid id) {
  if (invoice.OKFlag && Settings<AutoActionBlock>().PrintInvoice == 1)
    RunRecordAction(RecordActions::printInvoice, InvoiceVc::number, id);
}
void PrintChanged(InvoiceVc &invoice, const InvoiceVc &stored, Recid id) {
  if (!stored.OKFlag) PrintApproved(invoice, id);
}

} // namespace

std::int32_t CreditedNumber(const InvoiceVc &invoice) {
  const auto rows = RowsOf(invoice);
  return IsCreditNote(invoice) && !rows.empty() && rows[0].RowKind == SalesRow::credited ? rows[0].OrdRow : NoInvoice;
}

Record<InvoiceVc> CreditedInvoice(const InvoiceVc &invoice) {
  const std::int32_t number = CreditedNumber(invoice);
  return number == NoInvoice ? Record<InvoiceVc>() : Find<InvoiceVc>(number);
}

bool BillsDeliveries(const InvoiceVc &invoice) {
  const auto isOfOrder = [](const auto &row) { return row.RowKind == SalesRow::item && row.OrdRow >= 0; };
  return std::ranges::any_of(RowsOf(invoice), isOfOrder) && (invoice.OrderNr != -1 || SourcesOf(invoice));
}

bool IsPaidAtOnce(const InvoiceVc &invoice) {
  return invoice.InvType == InvoiceKind::cash || CreditedInvoice(invoice)->InvType == InvoiceKind::cash;
}

m4val RateOfReceivable(const InvoiceVc &invoice) {
  const auto credited = CreditedInvoice(invoice);
  return credited && credited->InvType != InvoiceKind::cash ? credited->ExchRate : invoice.ExchRate;
}

Str<10> AccountOfPayments(const InvoiceVc &invoice) {
  // ARAcc is the account to which the total was posted. For a cash invoice, it is an account for cash.
  return invoice.ARAcc.empty() || IsPaidAtOnce(invoice) ? ReceivablesAccount(invoice.CustCat) : invoice.ARAcc;
}

InvoiceVc::Row FreightRow(const InvoiceVc &invoice) {
  InvoiceVc::Row row;
  InitRegisterRow(row, SalesRow::item);
  row.ArtCode = invoice.FrItem;
  row.Quant = 1;
  row.Price = row.Sum = invoice.FrPrice;
  row.SalesAcc = invoice.FrAcc;
  row.VATCode = invoice.FrVATCode;
  row.RowCost = invoice.FrCost;
  row.Margin = invoice.FrCostSum;
  return row;
}

std::int32_t CountReminder(std::int32_t number) {
  auto invoice = Find<InvoiceVc>(number);
  if (!invoice) return 0;
  invoice->ReminderNr = NextReminder(*invoice);
  invoice->LastRemDate = Today();
  StoreRecord(invoice);
  return invoice->ReminderNr;
}

// The job that approves many invoices. If an invoice is refused, it stays a draft, and the job goes on with the next
// one. Printing comes last, so that a printer that fails stops no approval.
void ApproveInvoices(const RcVc &spec) {
  std::vector<Recid> approved;
  ActionOnMany approval(RecordActions::approveInvoice, InvoiceVc::number, &approved);
  std::size_t drafts = 0;
  for (auto &invoice : Walk<InvoiceVc>().within(ParseIntRange(spec.SelText1)).breakable())
    if (!invoice->OKFlag) drafts++, approval.run(invoice.id);
  approval.tell();
  if (approved.size() < drafts) runFailed = true;
  CountDocuments(static_cast<int>(approved.size()));
  FollowAction(RecordActions::approveInvoice, InvoiceVc::number, approved);
}

std::span<const RegisterRules> InvoiceRules() {
  static const RegisterRules rules[] = {
      Rules<InvoiceVc>{
          .validate = ValidateInvoice,
          .beforeInsert = EnterNew,
          .keep = KeepInvoice,
          .approvals = {ApprovalOfInvoice()},
          .beforeUpdate = EnterChanged,
          .actionsAfterInsert = [](InvoiceVc &invoice, Recid id) { PrintApproved(invoice, id); },
          .actionsAfterUpdate = PrintChanged,
          .mayDelete = MayDeleteInvoice,
          .onDelete = NoteDeletion,
          .defaults = BeginInvoice,
          .resetDuplicate = CopyInvoice,
          .completeImport = CompleteImported,
          .prepareImport = EnterImported,
      },
      Rules<ProFormaVc>{.defaults = BeginProForma, .resetDuplicate = CopyProForma},
  };
  return rules;
}

std::span<const RecordAction> InvoiceActions() {
  static const RecordAction actions[] = {
      Action<InvoiceVc>{
          .number = RecordActions::approveInvoice, .run = ApproveAndStore<InvoiceVc>, .afterStore = PrintApproved},
      Action<InvoiceVc>{.number = RecordActions::countInvoice, .mayRun = IsUncounted, .run = CountLater},
  };
  return actions;
}
