#include "modules/purchase/purchaseinvoices.h"

#include "blocks/LastNumbersBlock.h"
#include "blocks/PurchAccBlock.h"
#include "database/records/session.h"
#include "ledger/money/terms.h"
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "messages/Common.h"
#include "messages/Purchases.h"
#include "modules/purchase/documents.h"
#include "modules/purchase/door.h"
#include "modules/purchase/payables.h"
#include "modules/purchase/supplierstatistics.h"
#include "registers/POVc.h"
#include "registers/SuppCatVc.h"
#include "registers/SuppHistVc.h"
#include "registers/SuppPayVc.h"
#include "values/Country.h"
#include "values/PurchaseVATKind.h"

#include <algorithm>
#include <tuple>

namespace {

// ---- new invoices and copies ----------------------------------------------------------------------------------------

void OweNothing(PurchInvVc &invoice) {
  invoice.RestVal = m4val::blank();
  invoice.Settled = 1;
  invoice.OpenRegistered = 0;
}

// Proposes the date of the last invoice that was entered, as users often enter several invoices of one day.
void BeginPurchaseInvoice(PurchInvVc &invoice) {
  const tLongDate &last = Settings<LastNumbersBlock>().LastPurchDate;
  BlankAmounts(invoice);
  OweNothing(invoice);
  invoice.RegDate = Today();
  invoice.InvDate = invoice.TransDate = last.empty() ? CurrentDate : last;
  invoice.InvType = PurchaseInvoiceKind::invoice;
  invoice.CredInv = invoice.PONr = -1;
  invoice.CredAccount = Settings<PurchAccBlock>().CredAcc;
  TakeNumberAway(invoice);
}

// A copy is a new draft, without the supplier's invoice number and payment reference. It belongs to the purchase order
// of the original only if the original was credited in full, as the copy then replaces it.
void CopyPurchaseInvoice(PurchInvVc &invoice) {
  if (!IsCreditedWhole(invoice)) invoice.PONr = -1;
  OweNothing(invoice);
  invoice.RegDate = Today();
  invoice.InvoiceNr.clear();
  invoice.PayRef.clear();
  invoice.Attest.clear();
  invoice.OKFlag = invoice.PrelFlag = invoice.PayStop = 0;
  invoice.PayByDate = {};
  invoice.CredInv = -1;
  for (int row = static_cast<int>(RowsOf(invoice).size()) - 1; row >= 0; row--)
    if (RowsOf(invoice)[row].RowKind == PurchaseRow::credited) RemoveRow(invoice, row);
  TakeNumberAway(invoice);
  TakeRate(invoice);
  ApplyPurchaseInvoiceTerms(invoice);
}

// ---- the preliminary posting ----------------------------------------------------------------------------------------

bool IsPreliminaryNow(const PurchInvVc &invoice, const PurchInvVc *stored) {
  return invoice.PrelFlag && !(stored && stored->PrelFlag);
}

m4val DebtOf(const PurchInvVc &invoice) {
  return MultiplyByRate(IsCreditNote(invoice) ? -invoice.InvTotal : invoice.InvTotal, invoice.ExchRate);
}

// An invoice can be posted as preliminary before it is approved. If the user has changed its total after that, returns
// the old ledger transaction, which has to be replaced. Otherwise returns an empty record.
Record<TransactionVc> OutdatedPosting(const PurchInvVc &invoice, const PurchInvVc *stored) {
  if (!stored || !stored->PrelFlag || invoice.OKFlag || DebtOf(invoice) == DebtOf(*stored)) return {};
  return Find<TransactionVc>(SourceType::preliminaryPurchaseInvoice, invoice.SerNr);
}

bool ArePostedAlike(const PurchInvVc &one, const PurchInvVc &other) {
  const auto amountOf = [](const TransactionVc::Row &row) {
    return std::tuple(row.Account, row.Objects, row.Debit - row.Credit);
  };
  const Posting ofOne = PreliminaryPostingOf(one), ofOther = PreliminaryPostingOf(other);
  return one.TransDate == other.TransDate &&
         std::ranges::equal(RowsOf(ofOne.transaction()), RowsOf(ofOther.transaction()), {}, amountOf, amountOf);
}

// The user has changed an invoice that was already posted as preliminary. Returns an error if this posting cannot be
// corrected, such as because it was deleted with other old ledger transactions.
int CheckPostingAnew(const PurchInvVc &invoice, const PurchInvVc *stored) {
  // If the preliminary posting was deleted, the approval reverses it by the amounts in the invoice. So they must stay.
  if (stored && HasClearedPreliminary(*stored) && !ArePostedAlike(invoice, *stored))
    return SetFieldError(msg::DateLocked, &PurchInvVc::TransDate);
  const auto outdated = OutdatedPosting(invoice, stored);
  if (!outdated) return 0;
  if (IsDateLocked(outdated->TransDate, PurchInvVc::number))
    return SetFieldError(msg::DateLocked, &PurchInvVc::InvTotal);
  return TellRefusal(PurchInvVc::number, PreliminaryPostingOf(invoice).refusal());
}

void PostAnew(const PurchInvVc &invoice, const PurchInvVc &stored) {
  const auto outdated = OutdatedPosting(invoice, &stored);
  if (!outdated) return;
  DeleteRecordById(outdated);
  PreliminaryPostingOf(invoice).store();
}

// ---- before an invoice is stored ------------------------------------------------------------------------------------

// Stores the payables account in the invoice. The payment then uses the same account, even if the settings change.
void RememberAccount(PurchInvVc &invoice) {
  const auto credited = CreditedInvoice(invoice);
  invoice.CredAccount = PayablesAccount(credited ? *credited : invoice);
}

int ValidatePurchaseInvoice(PurchInvVc &invoice, const PurchInvVc *stored, Occasion occasion) {
  if (stored && stored->OKFlag) return invoice.PayRef == stored->PayRef ? 0 : CheckPaymentReference(invoice);
  if (const int error = CheckPurchaseInvoice(invoice, stored, occasion)) return error;
  if (IsPreliminaryNow(invoice, stored)) {
    if (invoice.OKFlag) return SetFieldError(msg::PreliminaryAndFinal, &PurchInvVc::SerNr);
    return PreparePosting<PurchInvVc>(PreliminaryPostingOf(invoice));
  }
  return invoice.OKFlag ? PreparePosting<PurchInvVc>(PostingOf(invoice)) : CheckPostingAnew(invoice, stored);
}

// ---- what an approval brings about ----------------------------------------------------------------------------------

SuppHistVc HistoryOf(const PurchInvVc &invoice) {
  return {.VECode = invoice.VECode,
          .HistKind = PurchaseHistory::invoice,
          .SerNr = invoice.SerNr,
          .InvSerNr = NamesCreditedInvoice(invoice) ? invoice.CredInv : invoice.SerNr,
          .TransDate = invoice.TransDate};
}

// If the credited invoice is missing in a backup, it was settled and then deleted. So the credit note is used up.
bool WasUsedUp(const PurchInvVc &invoice) {
  return restoringBackup && NamesCreditedInvoice(invoice) && MayDeleteByDate(invoice.TransDate) &&
         !Exists<PurchInvVc>(invoice.CredInv);
}

// Opens an approved invoice for payment. Its total becomes RestVal, or lowers RestVal of the invoice that it credits.
// Also updates the supplier's statistics and history.
void Open(PurchInvVc &invoice) {
  const auto withSign = [&](const m4val &amount) { return IsCreditNote(invoice) ? 0 - amount : amount; };
  auto credited = CreditedInvoice(invoice);
  const m4val total = withSign(invoice.InvTotal), net = withSign(invoice.InvTotal - VatInTotal(invoice));
  SupplierFigures figures = {.invoiced = total,
                             .purchases = MultiplyByRate(net, credited ? credited->ExchRate : invoice.ExchRate)};
  if (invoice.InvType == PurchaseInvoiceKind::cash) {
    figures.paid = -total;
  } else if (credited) {
    figures.payables = ChangeOpenAmount(*credited, total);
    StoreRecord(credited);
    ChangeOpenAmount(invoice, 0);
  } else if (!total.isZero() && !WasUsedUp(invoice)) {
    figures.payables = ChangeOpenAmount(invoice, total);
  }
  invoice.PayByDate = PayByDateOf(invoice);
  AddSupplierStatistics(invoice.VECode, invoice.TransDate, figures);
  AddToHistory(HistoryOf(invoice));
  invoice.OpenRegistered = 1;
}

void Enter(PurchInvVc &invoice, const PurchInvVc *stored) {
  if (IsPreliminaryNow(invoice, stored)) StorePreparedPosting(SourceType::preliminaryPurchaseInvoice, invoice.SerNr);
  if (!IsApprovedNow(invoice, stored)) return;
  StorePreparedPosting(SourceType::purchaseInvoice, invoice.SerNr);
  RememberAccount(invoice);
  Open(invoice);
}

void EnterNew(PurchInvVc &invoice) {
  RememberedSettings<LastNumbersBlock>().LastPurchDate = invoice.InvDate;
  OweNothing(invoice);
  Enter(invoice, nullptr);
}

void EnterChanged(PurchInvVc &invoice, const PurchInvVc &stored, Recid) {
  if (!CurrentSession().user.empty()) invoice.UserCode = CurrentSession().user;
  invoice.Settled = invoice.RestVal.isZero();
  if (stored.OKFlag) invoice.PayByDate = PayByDateOf(invoice);
  PostAnew(invoice, stored);
  Enter(invoice, &stored);
}

// ---- changing and deleting ------------------------------------------------------------------------------------------

// Restores the fields that a user cannot change, such as the open amount. After a preliminary posting SerNr is one of
// them, as the posting is found by that number.
void KeepPurchaseInvoice(const PurchInvVc &stored, PurchInvVc &invoice) {
  using T = PurchInvVc;
  Keep(stored, invoice, &T::RestVal, &T::Settled, &T::OpenRegistered, &T::PONr);
  if (stored.PrelFlag) Keep(stored, invoice, &T::SerNr, &T::PrelFlag);
}

// The fields that can be changed after the approval, as they are neither in the ledger nor in the statistics.
Approval ApprovalOfPurchaseInvoice() {
  using T = PurchInvVc;
  // InvoiceNr and PayRef can be corrected after the approval, as they go to the bank with the payment.
  return {&T::OKFlag, {&T::InvoiceNr, &T::PayRef, &T::DueDate, &T::DiscDate, &T::Comment, &T::RepCode, &T::PayStop}};
}

bool HasPurchaseInvoiceKey(const PurchInvVc &invoice, std::string_view key) {
  const bool ofOpenInvoices = key == "DueDate" || key == "RebDate" || key.starts_with("AP");
  return !invoice.Settled || !ofOpenInvoices;
}

// Whether a payment of the invoice is stored, but not posted yet. Its posting will need the invoice, although nothing
// is left to pay.
bool HasUnpostedPayment(const PurchInvVc &invoice) {
  return std::ranges::any_of(SettlementsOf(invoice), [](const Settlement &settlement) {
    const auto payment = settlement.isReceipt ? Find<SuppPayVc>(settlement.number) : Record<SuppPayVc>();
    return payment && !payment->OKFlag;
  });
}

// Of 10 ordered pieces, 6 have come and were invoiced. The next invoice bills the other 4. But if the first invoice
// were deleted by then, the next one would bill all 10. So returns true, which keeps the first invoice.
bool WaitsForTheRest(const Record<POVc> &order) {
  // OpenFlag means that goods are still expected. It is not reliable in a company that enters no goods receipts.
  const auto hasCome = [](const POVc::Row &row) { return !row.ReceivedQty.isZero(); };
  return order->OpenFlag && std::ranges::any_of(order.rows(), hasCome);
}

// A draft may be deleted unless it was posted as preliminary. An approved invoice may be deleted once it is paid and
// old enough.
bool MayDeletePurchaseInvoice(const PurchInvVc &invoice, bool show) {
  if (!invoice.OKFlag) return MayDeleteUnless(invoice.PrelFlag || !invoice.RestVal.isZero(), show);
  const tLongDate lastEntry = FindLast(SuppHistVc::By::VIKey, invoice.SerNr)->TransDate;
  // A credit note must be kept until the invoice that it credits is deleted.
  const bool isOpen = !invoice.RestVal.isZero() || CreditedInvoice(invoice) || HasUnpostedPayment(invoice) ||
                      WaitsForTheRest(Find<POVc>(invoice.PONr));
  return MayDeleteUnless(isOpen || !MayDeleteByDate(std::max(invoice.TransDate, lastEntry)), show);
}

// ---- from text files ------------------------------------------------------------------------------------------------
// Imported invoices are not posted here, as their ledger transactions are imported as well. They are only added to the
// open invoices.

bool IsUnopened(const PurchInvVc &invoice) { return invoice.OKFlag && !invoice.OpenRegistered; }

void OpenLateCreditNote(std::int32_t number) {
  auto creditNote = Find<PurchInvVc>(number);
  if (!creditNote || !IsUnopened(*creditNote)) return;
  Open(*creditNote);
  StoreRecord(creditNote);
}

// An invoice that was approved in another program may lack values that can be worked out here.
void CompleteImported(PurchInvVc &invoice) {
  if (!invoice.OKFlag) return;
  if (invoice.VEName.empty()) invoice.VEName = Find<SupplierVc>(invoice.VECode)->Name;
  CompleteRate(invoice, TakeRate);
  GiveDueDate(invoice);
  if (invoice.CalcVATVal.isBlank()) RecalcPurchaseInvoiceVat(invoice);
}

// A file that was saved from a damaged database may have several copies of an invoice, older and newer ones. Once an
// approved copy is stored, the others do not approve the invoice again.
void EnterImported(PurchInvVc &invoice) {
  const auto stored = Find<PurchInvVc>(invoice.SerNr);
  if (invoice.InvType == 0) invoice.InvType = PurchaseInvoiceKind::invoice;
  OweNothing(invoice);
  if (stored) KeepPurchaseInvoice(*stored, invoice);
  if (!IsApprovedNow(invoice, stored ? &*stored : nullptr)) return;
  if (textImportRuns && NamesCreditedInvoice(invoice) && !Exists<PurchInvVc>(invoice.CredInv))
    return AtImportEnd([number = invoice.SerNr] { OpenLateCreditNote(number); });
  Open(invoice);
}

// ---- actions --------------------------------------------------------------------------------------------------------

ActionResult OpenLater(PurchInvVc &invoice, Recid) {
  Open(invoice);
  return ActionResult::changed;
}

} // namespace

Record<PurchInvVc> CreditedInvoice(const PurchInvVc &invoice) {
  if (!NamesCreditedInvoice(invoice) || invoice.CredInv == invoice.SerNr) return {};
  return Find<PurchInvVc>(invoice.CredInv);
}

VatTotals CostsByVatCode(const PurchInvVc &invoice) {
  VatTotals totals = NewVatTotals();
  for (const PurchInvVc::Row &row : RowsOf(invoice))
    if (Counts(row) && !row.VATCode.empty()) AddToVatTotals(totals, row.VATCode, row.Sum);
  return totals;
}

void RecalcPurchaseInvoiceVat(PurchInvVc &invoice) {
  invoice.CalcVATVal =
      invoice.VATKind == PurchaseVATKind::noVAT ? m4val::blank() : SumVatByCode(CostsByVatCode(invoice), false).vat;
}

void TakeRate(PurchInvVc &invoice) {
  const auto credited = CreditedInvoice(invoice);
  invoice.ExchRate = credited && credited->CurncyCode == invoice.CurncyCode
                         ? credited->ExchRate
                         : GetExchangeRate(invoice.CurncyCode, invoice.TransDate);
}

Str<2> VatCodeFor(const PurchInvVc &invoice, const Str<2> &ofAccount) {
  if (!invoice.VATCode.empty()) return invoice.VATCode;
  if (!ofAccount.empty()) return ofAccount;
  const auto &settings = Settings<PurchAccBlock>();
  switch (invoice.VATKind) {
  case PurchaseVATKind::reverseCharge: return settings.VATCode1;
  case PurchaseVATKind::noVAT: return settings.VATCode2;
  default: return settings.VATCode0;
  }
}

m4val VatInTotal(const PurchInvVc &invoice) {
  if (invoice.VATKind == PurchaseVATKind::reverseCharge) return 0;
  return invoice.VATVal.isBlank() ? invoice.CalcVATVal : invoice.VATVal;
}

void TakeSupplier(PurchInvVc &invoice, const SupplierVc &supplier) {
  const auto &settings = Settings<PurchAccBlock>();
  invoice.VECode = supplier.Code;
  invoice.VEName = supplier.Name;
  invoice.PayToCode = supplier.PayToCode;
  invoice.PayTerm = supplier.PayTerm;
  invoice.CurncyCode = supplier.CurncyCode;
  invoice.VATCode = supplier.VATCode;
  invoice.VATKind = supplier.VATKind;
  invoice.CredAccount = settings.CredAcc;
  if (settings.SupObjects) invoice.Objects = supplier.Objects;
  TakePayee(invoice);
}

// In Sweden the bank account is not set here: it depends on the payment mode.
void TakePayee(PurchInvVc &invoice) {
  const auto payee = Find<SupplierVc>(invoice.PayToCode.empty() ? invoice.VECode : invoice.PayToCode);
  if (!payee) return;
  if (GetCountryCode() != Country::sweden) {
    invoice.BankAccount = payee->BankAccount;
    invoice.PayAccount = payee->PayAccount;
  }
  const Str<10> account =
      payee->CredAccount.empty() ? Find<SuppCatVc>(payee->SuppCat)->CredAccount : payee->CredAccount;
  if (!account.empty()) invoice.CredAccount = account;
}

std::span<const RegisterRules> PurchaseInvoiceRules() {
  using T = PurchInvVc;
  static const RegisterRules rules[] = {
      Rules<PurchInvVc>{
          .validate = ValidatePurchaseInvoice,
          .beforeInsert = EnterNew,
          .keep = KeepPurchaseInvoice,
          .approvals = {ApprovalOfPurchaseInvoice()},
          .beforeUpdate = EnterChanged,
          .mayDelete = MayDeletePurchaseInvoice,
          .onDelete = [](const PurchInvVc &invoice) { RemoveFromHistory(HistoryOf(invoice)); },
          .defaults = BeginPurchaseInvoice,
          .resetDuplicate = CopyPurchaseInvoice,
          .completeImport = CompleteImported,
          .prepareImport = EnterImported,
          .hasKey = HasPurchaseInvoiceKey,
      },
      PurchaseInvoiceTyping(),
  };
  return rules;
}

std::span<const RecordAction> PurchaseInvoiceActions() {
  static const RecordAction actions[] = {
      Action<PurchInvVc>{.number = RecordActions::approvePurchaseInvoice, .run = ApproveAndStore<PurchInvVc>},
      Action<PurchInvVc>{.number = RecordActions::openPurchaseInvoice, .mayRun = IsUnopened, .run = OpenLater},
  };
  return actions;
}
