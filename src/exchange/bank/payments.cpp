// Exports payments in three steps: puts the file together, writes it, and marks its payments as sent. They are marked
// only when the complete file is on the disk.
#include "exchange/bank/payments.h"

#include "blocks/PayModesBlock.h"
#include "core/userbreak.h"
#include "exchange/bank/door.h"
#include "exchange/text/fieldlines.h"
#include "ledger/money/homecurrency.h"
#include "ledger/money/paymentreferences.h"
#include "messages/BankFiles.h"
#include "messages/Payments.h"
#include "modules/purchase/payables.h"
#include "modules/purchase/supplierpayments.h"
#include "output/textfile.h"
#include "registers/BankVc.h"
#include "texts/DocumentBatches.h"
#include "values/Country.h"
#include "values/PurchaseInvoiceKind.h"

namespace bank {

// ---- one payment ----------------------------------------------------------------------------------------------------

bool Transfer::isCredit() const {
  if (!row.Sum.isZero()) return row.Sum < 0;
  return invoice->InvType == PurchaseInvoiceKind::credit || invoice->InvTotal < 0;
}

bool Transfer::hasSamePayee(const Transfer &other) const {
  return row.VECode == other.row.VECode && IsSameAccount(account, other.account);
}

std::string_view Transfer::payeeName() const {
  return payee && payee->Code != invoice->VECode ? payee->Name.view() : invoice->VEName.view();
}

std::string AsTyped(std::string_view account) { return std::string(account); }

// Returns the account that a payment mode pays from: the IBAN in its text, or else the digits in that text.
static std::string AccountOfMode(std::string_view code) {
  const PayModesBlock *mode = FindSettings(&PayModesBlock::PMCode, code);
  if (!mode) return {};
  const std::string iban = IbanIn(mode->PMText);
  return iban.empty() ? Digits(mode->PMText) : iban;
}

PaymentOrder::PaymentOrder(const SuppPayVc &payment) : payment(payment), payingAccount(AccountOfMode(payment.PayMode)) {
  for (int place = -1; const SuppPayVc::Row &row : RowsOf(payment)) {
    place++;
    if (row.RowKind != PaymentRow::payment || row.Excluded) continue;
    auto invoice = IsOnAccount(row) ? Record<PurchInvVc>() : Find<PurchInvVc>(row.InvSerNr);
    auto payee = Find<SupplierVc>(invoice ? PayeeOf(*invoice) : row.VECode);
    transfers.push_back({place, row, std::move(invoice), std::move(payee), row.BankAccount.str()});
  }
}

m4val PaymentOrder::sum() const {
  m4val sum;
  for (const Transfer &transfer : transfers) sum += transfer.row.Sum;
  return sum;
}

tLongDate PaymentOrder::day() const { return std::max(payment.TransDate, Today()); }

// Leaves out the rows for which `which` is true. The user gets the reason, but not for a row with the amount 0.
void PaymentOrder::refuseRows(int reason, const std::function<bool(const Transfer &)> &which) {
  std::erase_if(transfers, [&](const Transfer &transfer) {
    if (!which(transfer)) return false;
    if (!transfer.row.Sum.isZero()) refusals_.add(reason, payment.SerNr, transfer.place);
    return true;
  });
}

void PaymentOrder::needPayingAccount() {
  if (payingAccount.empty()) refuse(why::NoPayingAccount, payment.PayMode);
}

// Refuses rows whose invoice must not be paid: users can stop an invoice after its payment was approved.
void PaymentOrder::refuseStopped() {
  refuseRows(why::InvoiceStopped,
             [](const Transfer &transfer) { return transfer.invoice && transfer.invoice->PayStop; });
}

// Refuses a row that pays too much because a credit note for the invoice was entered after the payment.
void PaymentOrder::refuseCredited() {
  refuseRows(why::CreditedSince, [](const Transfer &transfer) {
    if (!transfer.invoice || transfer.row.Sum <= 0 || transfer.invoice->RestVal >= 0) return false;
    const auto isCreditNote = [](const Settlement &settlement) { return !settlement.isReceipt; };
    return !IsCreditNote(*transfer.invoice) && std::ranges::any_of(SettlementsOf(*transfer.invoice), isCreditNote);
  });
}

// Deducts what a supplier was paid in advance (a negative row) from his invoices in this payment, as a bank's file
// cannot have negative rows.
void PaymentOrder::takeOffPaidAhead() {
  for (Transfer &ahead : transfers) {
    if (!IsOnAccount(ahead.row) || !ahead.row.Sum.isNegative()) continue;
    for (Transfer &due : transfers) {
      if (!due.invoice || due.row.Sum <= 0 || due.row.VECode != ahead.row.VECode) continue;
      const m4val taken = std::min(due.row.Sum, -ahead.row.Sum);
      due.row.Sum -= taken;
      ahead.row.Sum += taken;
    }
  }
  std::erase_if(transfers, [&](const Transfer &transfer) {
    return transfer.row.Sum.isZero() && !RowsOf(payment)[transfer.place].Sum.isZero();
  });
}

void PaymentOrder::needInvoices() {
  refuseRows(why::NoInvoice, [](const Transfer &transfer) { return !transfer.invoice; });
}

// Refuses rows without a payee: the supplier in "Pay to" may have a wrong code, or may have been deleted.
void PaymentOrder::needPayees() {
  refuseRows(why::NoSupplier, [](const Transfer &transfer) { return !transfer.payee; });
}

void PaymentOrder::payTo(std::string (*written)(std::string_view account)) {
  for (Transfer &transfer : transfers) {
    if (HasAnotherAccountNow(payment, transfer.payee->Code, transfer.row.VECode, transfer.account))
      transfer.remark = msg::OtherAccounts;
    transfer.account = written(transfer.account);
  }
  refuseRows(why::NoAccount, [](const Transfer &transfer) { return transfer.account.empty(); });
}

// Suppliers abroad can have their account number in the register of banks (`BankVc`). Then the money goes to that
// account.
void PaymentOrder::payToAccountsAmongBanks() {
  for (Transfer &transfer : transfers) {
    const auto bank = Find<BankVc>(transfer.payee->ForeignBank.view());
    if (!bank || bank->BankAccount.empty()) continue;
    const auto isOfRow = [&](std::string_view account) { return IsSameAccount(transfer.row.BankAccount, account); };
    const bool isExpected = isOfRow(bank->BankAccount) || isOfRow(AccountToPay(payment, transfer.payee->Code));
    // Does not replace an account that the user has entered in the payment row himself.
    if (!isExpected && !isOfRow(AccountToPay(payment, *transfer.invoice))) continue;
    transfer.remark = isExpected ? 0 : msg::PaidAmongBanks;
    transfer.account = bank->BankAccount.str();
  }
}

// Deducts each credit from the largest row to the same payee. The largest credit is deducted first, while the rows are
// still large enough for it.
void PaymentOrder::setOffCredits() {
  std::vector<Transfer *> credits;
  for (Transfer &transfer : transfers)
    if (transfer.row.Sum < 0) credits.push_back(&transfer);
  std::ranges::stable_sort(credits, {}, [](const Transfer *credit) { return credit->row.Sum; });
  for (Transfer *credit : credits) {
    Transfer *largest = credit;
    for (Transfer &transfer : transfers)
      if (transfer.hasSamePayee(*credit) && transfer.row.Sum > largest->row.Sum) largest = &transfer;
    if (largest->row.Sum + credit->row.Sum < 0) continue;
    largest->row.Sum += credit->row.Sum;
    credit->row.Sum = 0;
  }
  refuseRows(why::CreditAlone, [](const Transfer &transfer) { return transfer.row.Sum <= 0; });
}

// Reports no second error if `records` already has a text that is too long.
void PaymentOrder::add(const Transfer &transfer, const Records &more) {
  if (more.fit())
    records.add(more);
  else if (records.fit())
    refusals_.add(why::DoesNotFit, payment.SerNr, transfer.place, more.tooLong());
}

bool PaymentOrder::settle(LeftOut &leftOut) {
  if (refusals_.empty() && transfers.empty()) refuse(why::NothingToPay);
  if (refusals_.empty() && !records.fit()) refuse(why::DoesNotFit, records.tooLong());
  leftOut.add(refusals_);
  return refusals_.empty();
}

void PaymentOrder::tellChanges(LeftOut &leftOut) const {
  for (const std::int32_t invoice : LapsedDiscounts(payment, day()))
    leftOut.remark(msg::DiscountsLapsed, std::to_string(invoice));
  for (const Transfer &transfer : transfers)
    if (transfer.remark)
      leftOut.remark(transfer.remark,
                     transfer.invoice ? std::to_string(transfer.row.InvSerNr) : transfer.row.VECode.str());
}

// ---- the file -------------------------------------------------------------------------------------------------------

namespace {

std::optional<PaymentFormat> FormatFor(const RcVc &spec) {
  switch (GetCountryCode()) {
  case Country::sweden: return SwedishPayments(spec);
  case Country::norway: return NorwegianPayments();
  case Country::finland: return FinnishPayments(spec);
  case Country::estonia: return EstonianPayments(spec);
  default: return {};
  }
}

// Calls `take` for each payment that the user has chosen, including drafts.
void ForAskedPayments(const RcVc &spec, const std::function<void(const SuppPayVc &)> &take) {
  const IntRange numbers = ParseIntRange(spec.SelText1);
  const bool sentOnesToo = spec.SelMode;
  if (sentOnesToo) {
    for (auto &payment : Walk<SuppPayVc>().within(numbers).breakable()) take(*payment);
  } else {
    for (auto &payment : Walk(SuppPayVc::By::SentFlag, std::int16_t{0}).within(numbers).breakable())
      // A payment that was posted without being sent has been paid in another way, such as in cash.
      if (!payment->OKFlag) take(*payment);
  }
}

bool MarkAsSent(std::span<const std::int32_t> numbers, std::optional<BankFileBlock> settings) {
  BeginDbUpdate();
  for (const std::int32_t number : numbers)
    if (auto payment = Find<SuppPayVc>(number); payment && !payment->SentFlag) {
      payment->SentFlag = 1;
      StoreRecord(payment);
    }
  if (settings) StoreSettings(*settings);
  return EndDbUpdate();
}

} // namespace
} // namespace bank

void OpenBankPaymentFile(const RcVc &spec) {
  // A missing format is no error yet: ExportBankPaymentFile reports it afterwards.
  const auto format = bank::FormatFor(spec).value_or(bank::PaymentFormat());
  format.outbox ? OpenOutboxFile(*format.outbox) : OpenChosenFile(format.fileName);
}

void ExportBankPaymentFile(const RcVc &spec) {
  using namespace bank;
  const auto format = FormatFor(spec);
  if (!format) return FailRun(msg::NoBankFileFormat);
  if (spec.SelMode && spec.SelText1.empty()) return FailRun(texts::DocumentBatches::EnterNumbers);
  convertFileCodes = spec.RepVariant == 1 || format->inCodePage;

  Records file;
  m4val sum;
  std::vector<std::int32_t> written;
  LeftOut leftOut;
  ForAskedPayments(spec, [&](const SuppPayVc &payment) {
    if (!payment.ApprovedFlag) return leftOut.addDraft(payment.SerNr);
    PaymentOrder order(payment);
    if (payment.CurncyCode.empty() && !IsKeptInCurrencyOfCountry()) order.refuse(why::OtherHomeCurrency);
    order.refuseStopped();
    order.refuseCredited();
    order.takeOffPaidAhead();
    format->write(order);
    if (!order.settle(leftOut)) return;
    order.tellChanges(leftOut);
    file.add(order.records);
    sum += order.sum();
    written.push_back(payment.SerNr);
    ShowExported(payment.SerNr);
  });
  if (userBreak) return;
  if (written.empty()) return leftOut.tellWithoutFile(msg::PaymentsLeftOut);

  std::optional<BankFileBlock> settings;
  if (format->frame) file = format->frame(file, sum, settings.emplace(Settings<BankFileBlock>()));
  if (!file.fit()) return FailRun(msg::BankSettingsDoNotFit, file.tooLong());
  if (!file.write(format->form)) return;
  MarkAsSent(written, settings) ? leftOut.tell(msg::PaymentsLeftOut) : FailRun(msg::PaymentsNotMarked);
}
