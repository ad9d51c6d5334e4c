// The file is put together first, then written, and only when it lies whole on the disk are its payments marked as sent.
#include "exchange/bank/payments.h"

#include "blocks/PayModesBlock.h"
#include "core/userbreak.h"
#include "exchange/bank/door.h"
#include "exchange/text/fieldlines.h"
#include "modules/purchase/supplierpayments.h"
#include "output/textfile.h"
#include "values/Country.h"
#include "values/PurchaseInvoiceKind.h"

namespace bank {

bool Transfer::isCredit() const {
  if (!row.Sum.isZero()) return row.Sum < 0;
  return invoice->InvType == PurchaseInvoiceKind::credit || invoice->InvTotal < 0;
}

// The text that a payment took from its mode cannot be changed once it is approved. The mode may have got the number since.
static std::string PayingAccountOf(const SuppPayVc &payment) {
  if (payment.Comment.empty() || !Digits(payment.Comment).empty()) return Digits(payment.Comment);
  const PayModesBlock *mode = FindSettings(&PayModesBlock::PMCode, payment.PayMode);
  return mode ? Digits(mode->PMText) : "";
}

PaymentOrder::PaymentOrder(const SuppPayVc &payment) : payment(payment), payingAccount(PayingAccountOf(payment)) {
  for (int place = -1; const SuppPayVc::Row &row : RowsOf(payment)) {
    place++;
    if (row.RowKind != PaymentRow::payment || row.Excluded) continue;
    auto invoice = IsOnAccount(row) ? Record<PurchInvVc>() : Find<PurchInvVc>(row.InvSerNr);
    auto supplier = Find<SupplierVc>(invoice ? invoice->VECode : row.VECode);
    transfers.push_back({place, row, std::move(invoice), std::move(supplier)});
  }
}

m4val PaymentOrder::sum() const {
  m4val sum;
  for (const Transfer &transfer : transfers) sum += transfer.row.Sum;
  return sum;
}

// Nobody misses a row without an amount.
void PaymentOrder::leaveOut(int reason, const std::function<bool(const Transfer &)> &which) {
  std::erase_if(transfers, [&](const Transfer &transfer) {
    if (!which(transfer)) return false;
    if (transfer.row.Sum < 0) creditsLeftOut_.push_back(transfer.row.VECode.str());
    if (!transfer.row.Sum.isZero()) rows_.add(reason, payment.SerNr, transfer.place);
    return true;
  });
}

void PaymentOrder::needInvoices() {
  leaveOut(why::NoInvoice, [](const Transfer &transfer) { return !transfer.invoice; });
}

bool PaymentOrder::settle(LeftOut &leftOut) const {
  const auto wouldGetTooMuch = [&](const Transfer &transfer) {
    return std::ranges::count(creditsLeftOut_, transfer.row.VECode.str()) > 0;
  };
  int reason = refusal_;
  if (!reason && std::ranges::any_of(transfers, wouldGetTooMuch)) reason = why::CreditLeftOut;
  if (!reason && transfers.empty() && rows_.empty()) reason = why::NothingToPay;
  if (!reason && !transfers.empty() && !records.fit()) reason = why::DoesNotFit;
  reason ? leftOut.add(reason, payment.SerNr) : leftOut.add(rows_);
  return !reason && !transfers.empty();
}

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

// What is posted without having been sent has been paid in another way.
void ForAskedPayments(const RcVc &spec, const std::function<void(const SuppPayVc &)> &take) {
  const IntRange numbers = ParseIntRange(spec.SelText1);
  const bool sentOnesToo = spec.SelMode;
  if (sentOnesToo) {
    for (auto &payment : Walk<SuppPayVc>().within(numbers).breakable())
      if (payment->ApprovedFlag) take(*payment);
  } else {
    for (auto &payment : Walk(SuppPayVc::By::SentFlag, std::int16_t{0}).within(numbers).breakable())
      if (payment->ApprovedFlag && !payment->OKFlag) take(*payment);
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

void ExportBankPaymentFile(const RcVc &spec) {
  using namespace bank;
  const auto format = FormatFor(spec);
  if (!format) return FailRun(msg::NoBankFileFormat);
  convertFileCodes = spec.RepVariant == 1 || format->inCodePage;

  Records file;
  m4val sum;
  std::vector<std::int32_t> written;
  LeftOut leftOut;
  ForAskedPayments(spec, [&](const SuppPayVc &payment) {
    PaymentOrder order(payment);
    format->write(order);
    if (!order.settle(leftOut)) return;
    file.add(order.records);
    sum += order.sum();
    written.push_back(payment.SerNr);
    ShowExported(payment.SerNr);
  });
  if (userBreak) return;
  if (written.empty()) return leftOut.tellWithoutFile(msg::PaymentsLeftOut);

  std::optional<BankFileBlock> settings;
  if (format->frame) file = format->frame(file, sum, settings.emplace(Settings<BankFileBlock>()));
  if (!file.fit()) return FailRun(msg::BankSettingsDoNotFit);
  if (!file.write(format->form)) return;
  MarkAsSent(written, settings) ? leftOut.tell(msg::PaymentsLeftOut) : FailRun(msg::PaymentsNotMarked);
}
