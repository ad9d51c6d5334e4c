#include "modules/purchase/supplierpayments.h"

#include "database/records/imports.h"
#include "ledger/books/ledgerchecks.h"
#include "ledger/money/assumedrates.h"
#include "ledger/money/homecurrency.h"
#include "ledger/money/paymentreferences.h"
#include "ledger/money/terms.h"
#include "ledger/records/deleting.h"
#include "messages/Common.h"
#include "messages/Payments.h"
#include "modules/purchase/door.h"
#include "modules/purchase/payables.h"
#include "modules/purchase/payments.h"
#include "modules/purchase/purchaseinvoices.h"
#include "modules/purchase/supplierstatistics.h"
#include "registers/SuppHistVc.h"
#include "values/Country.h"

#include <algorithm>
#include <set>
#include <utility>

namespace {

using Row = SuppPayVc::Row;

// ---- the check ------------------------------------------------------------------------------------------------------

// `isStoppable`: the bank does not have the payment yet. Once the bank has it, it is not refused because of a stopped
// invoice.
int CheckPaidInvoice(const SuppPayVc &payment, int place, Row &row, bool isStoppable) {
  const auto refuse = [&](int message, std::string_view text = {}) {
    return SetCellError<SuppPayVc>(message, place, &Row::InvSerNr, text);
  };
  const auto invoice = Find<PurchInvVc>(row.InvSerNr);
  if (!invoice) return refuse(msg::PurchaseInvoiceMissing);
  if (!IsSameCurrency(invoice->CurncyCode, payment.CurncyCode)) return refuse(msg::WrongCurrency);
  if (!invoice->OKFlag) return refuse(msg::InvoiceNotApproved);
  if (isStoppable && invoice->PayStop) return refuse(msg::InvoiceStopped);
  // A payment that the bank does not have yet must go to the supplier who has sent the invoice.
  if (isStoppable && !row.VECode.empty() && row.VECode != invoice->VECode)
    return refuse(msg::InvoiceOfOtherSupplier, invoice->VECode);
  row.VECode = invoice->VECode;
  return 0;
}

int CheckOnAccount(const SuppPayVc &payment, int place, const Row &row) {
  const auto supplier = Find<SupplierVc>(row.VECode);
  if (!supplier) return SetCellError<SuppPayVc>(msg::UnknownCode, place, &Row::VECode, row.VECode);
  if (!supplier->OnAccount) return SetCellError<SuppPayVc>(msg::OnAccountNotAllowed, place, &Row::InvSerNr);
  if (!IsSameCurrency(supplier->CurncyCode, payment.CurncyCode))
    return SetCellError<SuppPayVc>(msg::WrongCurrency, place, &Row::VECode);
  return 0;
}

// Whether the row is refused because it pays nothing. A row of 0 is accepted if a cash discount pays the whole invoice.
bool PaysNothing(const SuppPayVc &payment, const Row &row) {
  return row.Sum.isZero() && (IsOnAccount(row) || SumPaidOn(payment, row.InvSerNr).isZero());
}

int CheckRow(SuppPayVc &payment, const SuppPayVc *stored, int place, Occasion occasion) {
  Row &row = RowsOf(payment)[place];
  if (!Counts(row)) return 0;
  if (row.RowKind != PaymentRow::payment || !IsOnAccount(row)) {
    const bool isStoppable = occasion == Occasion::store && !(stored && stored->ApprovedFlag && stored->SentFlag);
    if (const int error = CheckPaidInvoice(payment, place, row, isStoppable)) return error;
  } else if (const int error = occasion == Occasion::store ? CheckOnAccount(payment, place, row) : 0) {
    return error;
  }
  const bool isApproval = occasion == Occasion::store && payment.ApprovedFlag;
  const bool lacksAmount = row.Sum.isBlank() || (isApproval && PaysNothing(payment, row));
  return lacksAmount ? SetCellError<SuppPayVc>(msg::EnterPaymentAmount, place, &Row::Sum) : 0;
}

int ValidateSupplierPayment(SuppPayVc &payment, const SuppPayVc *stored, Occasion occasion) {
  if (stored && stored->OKFlag) return 0;
  if (const int error = CheckNumberAndApproval(payment, stored)) return error;
  if (payment.PayMode.empty()) return SetFieldError(msg::EnterModeOfPayment, &SuppPayVc::PayMode);
  if (RowsOf(payment).empty()) return SetCellError<SuppPayVc>(msg::EnterRow, 0, &Row::InvSerNr);
  if (const int error = CheckCurrency(payment)) return error;
  if (const int error = occasion == Occasion::store && payment.OKFlag ? CheckRate(payment) : 0) return error;
  for (int place = 0; place < std::ssize(RowsOf(payment)); place++)
    if (const int error = CheckRow(payment, stored, place, occasion)) return error;
  if (const int error = occasion == Occasion::store ? CheckBeforePosting(payment) : 0) return error;
  if (occasion == Occasion::store) SumRowsAsTold(payment, stored);
  if (const int error = occasion == Occasion::store ? CheckModeToPay(payment, stored) : 0) return error;
  return payment.OKFlag ? PreparePosting<SuppPayVc>(PostingOf(payment)) : 0;
}

// ---- open amounts, statistics and history ---------------------------------------------------------------------------
// Storing a payment lowers the open amounts of its invoices, and adds an entry for each invoice to the supplier's
// history. Changing the payment undoes both first.

SuppHistVc HistoryOf(const SuppPayVc &payment, const Row &row) {
  return {.VECode = row.VECode,
          .HistKind = PurchaseHistory::payment,
          .SerNr = payment.SerNr,
          .InvSerNr = row.InvSerNr,
          .TransDate = payment.TransDate};
}

// Subtracts the amount from the open amount of the row's invoice. Returns false if the invoice does not exist.
bool Pay(const SuppPayVc &payment, const Row &row, const m4val &amount) {
  if (IsOnAccount(row)) {
    AddSupplierStatistics(row.VECode, payment.TransDate,
                          {.paid = -amount, .payables = -MultiplyByRate(amount, payment.ExchRate)});
    return true;
  }
  auto invoice = Find<PurchInvVc>(row.InvSerNr);
  if (!invoice) return false;
  AddSupplierStatistics(invoice->VECode, payment.TransDate,
                        {.paid = -amount, .payables = ChangeOpenAmount(*invoice, -amount)});
  StoreRecord(invoice);
  return true;
}

void Enter(SuppPayVc &payment) {
  for (const Row &row : RowsOf(payment))
    if (Counts(row) && Pay(payment, row, row.Sum)) AddToHistory(HistoryOf(payment, row));
  payment.HistoryDone = 1;
}

void TakeBack(const SuppPayVc &payment) {
  // Undoes the payment. Rows that are not in the history were never subtracted from an invoice.
  for (const Row &row : RowsOf(payment))
    if (Counts(row) && IsInHistory(HistoryOf(payment, row))) Pay(payment, row, -row.Sum);
  for (const Row &row : RowsOf(payment)) RemoveFromHistory(HistoryOf(payment, row));
}

void EnterAndPost(SuppPayVc &payment) {
  Enter(payment);
  StorePreparedPosting(SourceType::supplierPayment, payment.SerNr);
}

void EnterChanged(SuppPayVc &payment, const SuppPayVc &stored, Recid) {
  if (stored.OKFlag) return;
  TakeBack(stored);
  EnterAndPost(payment);
}

// An approved payment may be deleted after its invoices were deleted. A payment on account (without an invoice) must be
// kept.
bool MayDeleteSupplierPayment(const SuppPayVc &payment, bool show) {
  if (!payment.ApprovedFlag && !payment.OKFlag) return true;
  const auto isNeeded = [](const Row &row) {
    return !row.Excluded && (IsOnAccount(row) || Exists<PurchInvVc>(row.InvSerNr));
  };
  return MayDeleteUnless(!MayDeleteByDate(payment.TransDate) || std::ranges::any_of(RowsOf(payment), isNeeded), show);
}

// ---- from text files ------------------------------------------------------------------------------------------------

bool IsUnentered(const SuppPayVc &payment) { return !payment.HistoryDone; }

// Sets the supplier of each row to the supplier of its invoice: otherwise another supplier's bank account would get the
// money. A payment that was already sent or posted keeps the suppliers that it names.
void NameSuppliers(SuppPayVc &payment) {
  for (Row &row : RowsOf(payment)) {
    const auto invoice = Find<PurchInvVc>(row.InvSerNr);
    if (!invoice || row.VECode == invoice->VECode) continue;
    const bool isOpen = !payment.SentFlag && !payment.OKFlag && !restoringBackup;
    if (!row.VECode.empty() && !isOpen) continue;
    if (!row.VECode.empty()) row.BankAccount = AccountToPay(payment, *invoice);
    row.VECode = invoice->VECode;
  }
}

ActionResult Approve(SuppPayVc &payment, Recid id) {
  const ActionResult result = ApproveAndStore<SuppPayVc, &SuppPayVc::ApprovedFlag>(payment, id);
  if (result == ActionResult::changed) TellOverpayments(InvoicesPaidBy(payment));
  return result;
}

ActionResult EnterLater(SuppPayVc &payment, Recid) {
  NameSuppliers(payment);
  Enter(payment);
  return ActionResult::changed;
}

void EnterAtImportEnd(std::int32_t number) {
  auto payment = Find<SuppPayVc>(number);
  if (!payment || !IsUnentered(*payment)) return;
  EnterLater(*payment, payment.id);
  StoreRecord(payment);
}

// ---- payments that were imported before their invoices, from another file -------------------------------------------
// When an invoice is imported, earlier payments of it are subtracted from its open amount.

std::set<std::int32_t> invoicesOfImport; // numbers of the invoices that were imported so far

void EnterEarlierPayments() {
  const std::set<std::int32_t> invoices = std::exchange(invoicesOfImport, {});
  for (auto &payment : Walk<SuppPayVc>()) {
    const auto isLate = [&](const Row &row) {
      // If the suppliers differ, the payment was for another invoice, which had this number before.
      return Counts(row) && invoices.contains(row.InvSerNr) && row.VECode == Find<PurchInvVc>(row.InvSerNr)->VECode &&
             !IsInHistory(HistoryOf(*payment, row));
    };
    if (IsUnentered(*payment) || std::ranges::none_of(payment.rows(), isLate)) continue;
    Record<SuppPayVc> late(*payment);
    for (int row = static_cast<int>(late.rows().size()); row-- > 0;)
      if (!isLate(late.rows()[row])) RemoveRow(*late, row);
    Enter(*late);
  }
}

void ExpectEarlierPayments(PurchInvVc &invoice, Recid) {
  if (!textImportRuns || restoringBackup || numberedHere) return;
  if (invoicesOfImport.empty()) AtImportEnd(EnterEarlierPayments);
  invoicesOfImport.insert(invoice.SerNr);
}

// A payment that was approved in another program may lack its exchange rate and totals.
void CompleteImported(SuppPayVc &payment) {
  if (!payment.ApprovedFlag && !payment.OKFlag) return;
  GiveRowsAKind(payment);
  CompleteRate(payment, TakeRate);
  if (payment.CurPayVal.isZero() || payment.BasePayVal.isZero()) SumRows(payment);
}

// A file that was saved from a damaged database may have several copies of a payment. The last one replaces the others.
void EnterImported(SuppPayVc &payment) {
  if (const auto replaced = Find<SuppPayVc>(payment.SerNr)) TakeBack(*replaced);
  if (payment.OKFlag) payment.ApprovedFlag = 1;
  NameSuppliers(payment);
  payment.HistoryDone = 0;
  const auto lacksInvoice = [](const Row &row) {
    return Counts(row) && !IsOnAccount(row) && !Exists<PurchInvVc>(row.InvSerNr);
  };
  if (textImportRuns && std::ranges::any_of(RowsOf(payment), lacksInvoice))
    return AtImportEnd([number = payment.SerNr] { EnterAtImportEnd(number); });
  Enter(payment);
}

// ---- cash discounts -------------------------------------------------------------------------------------------------

// The invoice's cash discount. If a part of the invoice was credited, the discount is lowered in proportion.
m4val DiscountAfterCredits(const PurchInvVc &invoice, std::span<const Settlement> settlements) {
  m4val left = invoice.InvTotal;
  for (const Settlement &settlement : settlements)
    if (!settlement.isReceipt) left -= settlement.amount;
  return left == invoice.InvTotal ? invoice.DiscSum : M4ValRound(invoice.DiscSum * left / invoice.InvTotal, 2);
}

// The cash discount that the payment takes on an invoice. Below 0 if the payment reverses an earlier one.
m4val DiscountTaken(const SuppPayVc &payment, std::int32_t invoice) {
  m4val sum;
  for (const Row &row : RowsOf(payment))
    if (!row.Excluded && row.RowKind == PaymentRow::discount && row.InvSerNr == invoice) sum += row.Sum;
  return sum;
}

} // namespace

m4val SumPaidOn(const SuppPayVc &payment, std::int32_t invoice) {
  m4val sum;
  for (const Row &row : RowsOf(payment))
    if (Counts(row) && row.InvSerNr == invoice) sum += row.Sum;
  return sum;
}

m4val LeftToPay(const SuppPayVc &payment, const PurchInvVc &invoice) {
  // A payment that was not stored yet is not looked up: another payment may have got its number by now.
  const auto stored = payment.HistoryDone ? Find<SuppPayVc>(payment.SerNr) : Record<SuppPayVc>();
  return invoice.RestVal + SumPaidOn(*stored, invoice.SerNr) - SumPaidOn(payment, invoice.SerNr);
}

std::vector<PaidInvoice> InvoicesPaidBy(const SuppPayVc &payment) {
  std::vector<PaidInvoice> invoices;
  for (const Row &row : RowsOf(payment)) {
    if (!Counts(row) || IsOnAccount(row)) continue;
    if (std::ranges::find(invoices, row.InvSerNr, &PaidInvoice::number) != invoices.end()) continue;
    const auto invoice = Find<PurchInvVc>(row.InvSerNr);
    const m4val total = IsCreditNote(*invoice) ? -invoice->InvTotal : invoice->InvTotal;
    const m4val paid = SumPaidOn(payment, row.InvSerNr);
    invoices.push_back({row.InvSerNr, total, LeftToPay(payment, *invoice) + paid, paid});
  }
  return invoices;
}

bool HasRowFor(const SuppPayVc &payment, std::int32_t invoice, std::int16_t kind) {
  return std::ranges::any_of(
      RowsOf(payment), [&](const Row &row) { return !row.Excluded && row.RowKind == kind && row.InvSerNr == invoice; });
}

m4val CashDiscount(const SuppPayVc &payment, const PurchInvVc &invoice, const m4val &open) {
  const tLongDate &day = payment.TransDate.empty() ? payment.RegDate : payment.TransDate;
  if (invoice.DiscSum <= 0 || open <= 0 || IsCreditNote(invoice) || day > invoice.DiscDate) return 0;
  // The payments may include an older stored copy of this one. It is skipped, as `payment` has the newer rows.
  const std::vector<Settlement> settlements = SettlementsOf(invoice);
  m4val taken = DiscountTaken(payment, invoice.SerNr);
  for (const Settlement &other : settlements)
    if (other.isReceipt && other.number != payment.SerNr)
      taken += DiscountTaken(*Find<SuppPayVc>(other.number), invoice.SerNr);
  return taken.isZero() ? std::clamp(DiscountAfterCredits(invoice, settlements), m4val(), open) : 0;
}

Row DiscountRowFor(const Row &paying, const m4val &discount) {
  Row row = paying;
  row.RowKind = PaymentRow::discount;
  row.Sum = discount;
  return row;
}

std::vector<std::int32_t> LapsedDiscounts(const SuppPayVc &payment, const tLongDate &day) {
  std::vector<std::int32_t> lapsed;
  for (const Row &row : RowsOf(payment)) {
    if (!Counts(row) || row.RowKind != PaymentRow::discount || row.Sum <= 0) continue;
    const auto invoice = Find<PurchInvVc>(row.InvSerNr);
    if (invoice && !invoice->DiscDate.empty() && day > invoice->DiscDate) lapsed.push_back(row.InvSerNr);
  }
  return lapsed;
}

const Str<20> &PayeeOf(const PurchInvVc &invoice) {
  return invoice.PayToCode.empty() ? invoice.VECode : invoice.PayToCode;
}

Str<30> AccountToPay(const SuppPayVc &payment, const PurchInvVc &invoice) {
  if (!invoice.BankAccount.empty() || GetCountryCode() != Country::sweden) return invoice.BankAccount;
  return AccountToPay(payment, PayeeOf(invoice));
}

Str<30> AccountToPay(const SuppPayVc &payment, std::string_view supplier) {
  const auto found = Find<SupplierVc>(supplier);
  const bool byPostgiro = GetCountryCode() == Country::sweden && payment.PayMode == "P";
  return byPostgiro ? Str<30>(found->PayAccount) : found->BankAccount;
}

// An IBAN ends with the national account number. In a Finnish IBAN, this number is padded with zeros to 14 digits.
static bool IsIbanOf(std::string_view account, std::string_view older) {
  const std::string iban = IbanIn(account), digits = PStrDigitsOnly(older).str();
  return !iban.empty() && !digits.empty() &&
         (iban.ends_with(digits) || iban.ends_with(BankAccountTo14Digits(older).view()));
}

bool IsSameAccount(std::string_view one, std::string_view other) {
  const auto plain = [](std::string_view typed) {
    std::string account(typed);
    std::erase_if(account, [](unsigned char character) { return !std::isalnum(character); });
    return account;
  };
  return plain(one) == plain(other) || IsIbanOf(one, other) || IsIbanOf(other, one);
}

// The supplier's record has another bank account than this payment. This is no mistake if he is paid sometimes to one
// and sometimes to the other: returns true if earlier payments show this.
static bool ArePaidInTurns(const SuppPayVc &payment, const Str<20> &supplier, std::string_view account,
                           std::string_view ofRecord) {
  bool wasOther = false;
  std::int32_t last = 0;
  for (const auto &entry : Walk(SuppHistVc::By::VETransKey, supplier)) {
    if (entry->HistKind != PurchaseHistory::payment || entry->SerNr == payment.SerNr || entry->SerNr == last) continue;
    const auto earlier = Find<SuppPayVc>(last = entry->SerNr);
    const auto went = [&](std::string_view to) {
      return (earlier->SentFlag || earlier->OKFlag) && std::ranges::any_of(earlier.rows(), [&](const Row &row) {
               return Counts(row) && row.VECode == supplier && IsSameAccount(row.BankAccount, to);
             });
    };
    // The order matters: a supplier who was paid to `account` first, and then to `ofRecord`, has changed his account.
    if (wasOther && went(account)) return true;
    wasOther = wasOther || went(ofRecord);
  }
  return false;
}

bool HasAnotherAccountNow(const SuppPayVc &payment, std::string_view payee, const Str<20> &supplier,
                          std::string_view account) {
  const Str<30> ofRecord = AccountToPay(payment, payee);
  return !account.empty() && !ofRecord.empty() && !IsSameAccount(account, ofRecord) &&
         !ArePaidInTurns(payment, supplier, account, ofRecord);
}

bool HasBankPaymentFile() {
  constexpr std::array countries = {Country::sweden, Country::norway, Country::finland, Country::estonia};
  return std::ranges::find(countries, GetCountryCode()) != countries.end();
}

std::span<const RegisterRules> SupplierPaymentRules() {
  using T = SuppPayVc;
  static const RegisterRules rules[] = {
      Rules<SuppPayVc>{
          .validate = ValidateSupplierPayment,
          .beforeInsert = EnterAndPost,
          .keep = KeepPayment,
          .approvals = {{.tick = &T::ApprovedFlag,
                         .open = {&T::TransDate, &T::ExchRate, &T::BasePayVal, &T::BankFee, &T::OKFlag},
                         .untyped = {&T::CurPayVal, &Row::Excluded}},
                        {&T::OKFlag}},
          .beforeUpdate = EnterChanged,
          .mayDelete = MayDeleteSupplierPayment,
          .onDelete = TakeBack,
          .defaults = BeginPayment,
          .resetDuplicate = CopyPayment,
          .completeImport = CompleteImported,
          .prepareImport = EnterImported,
      },
      Rules<PurchInvVc>{.afterImport = ExpectEarlierPayments},
      SupplierPaymentTyping(),
  };
  return rules;
}

std::span<const RecordAction> SupplierPaymentActions() {
  using T = SuppPayVc;
  static const RecordAction actions[] = {
      Action<T>{.number = RecordActions::approveSupplierPayment, .run = Approve},
      Action<T>{.number = RecordActions::postSupplierPayment, .run = ApproveAndStore<T>},
      Action<T>{.number = RecordActions::countSupplierPayment, .mayRun = IsUnentered, .run = EnterLater},
  };
  return actions;
}
