#include "modules/sales/chargedinterest.h"

#include "blocks/InterestBlock.h"
#include "core/storedtexts.h"
#include "ledger/money/totals.h"
#include "modules/sales/invoiceparts.h"
#include "modules/sales/invoices.h"
#include "values/InterestBasis.h"

#include <algorithm>

namespace {

// The amount that was paid late, for which the row charges interest. It is in the text of the row, after the due date:
// `050115, 1000.00`.
m4val AmountCharged(const InvoiceVc::Row &row) {
  const std::string_view text = row.Spec;
  const std::size_t comma = text.rfind(", ");
  return comma == text.npos ? m4val() : StoredAmount(text.substr(comma + 2));
}

// Subtracts from the payments an amount for which interest was already charged: first from the payment of `day` and, if
// that is too small, from the others.
void TakeOut(std::vector<PaymentOfInvoice> &paid, const tLongDate &day, m4val charged) {
  for (const bool anyDay : {false, true})
    for (PaymentOfInvoice &payment : paid) {
      if ((!anyDay && payment.day != day) || payment.amount.isNegative() != charged.isNegative()) continue;
      const m4val both = M4ValAbs(charged) < M4ValAbs(payment.amount) ? charged : payment.amount;
      payment.amount -= both;
      charged -= both;
    }
}

} // namespace

ChargedInterest::ChargedInterest(const CustVc &customer, const tLongDate &first, const tLongDate &last)
    : first_(first), last_(last) {
  for (auto &invoice : Walk(InvoiceVc::By::CustCode, customer.Code)) {
    // Interest that was credited in full can be charged again.
    if (invoice->InvType != InvoiceKind::interest || (invoice->OKFlag && LessCreditNotes(*invoice).total.isZero()))
      continue;
    const auto rows = invoice.rows();
    const bool hasFee = std::ranges::any_of(
        rows, [](const auto &row) { return row.RowKind == SalesRow::item && !row.ArtCode.empty(); });
    bool isOfPeriod = false, hasSameDays = false;
    for (const InvoiceVc::Row &row : rows) {
      if (row.RowKind != SalesRow::amount) {
        // A heading names the period for the charges below it.
        isOfPeriod = TellsPeriod(row, first, last);
        if (isOfPeriod) currencies_.insert(invoice->CurncyCode.str());
        const DateRange period = PeriodOf(row);
        hasSameDays = !isOfPeriod && !period.last.empty() && period.first <= last && period.last >= first;
        continue;
      }
      const std::int32_t charged = TextToInt(row.ArtCode);
      const bool wasPaidLate = !row.Sum.isZero() && row.RowCost.isZero();
      if (!row.Sum.isZero() && !wasPaidLate) daysWhileOpen_[charged] += M4ValToInt(row.Quant);
      if (isOfPeriod)
        rows_.push_back(row);
      else if (wasPaidLate)
        paidInOthers_.push_back(row);
      if (hasSameDays && row.Sum > 0) withSameDays_[charged].insert(invoice->SerNr);
      if (hasFee) withFee_.insert(charged);
    }
  }
}

void ChargedInterest::leaveNew(std::vector<PaymentOfInvoice> &paid, std::int32_t invoice,
                               const tLongDate &since) const {
  for (const InvoiceVc::Row &row : rows_) {
    if (TextToInt(row.ArtCode) != invoice || row.Sum.isZero()) continue;
    // Interest for this period was already charged while the invoice was unpaid. So none is charged now that it is
    // paid.
    const bool wasOpen = !row.RowCost.isZero();
    if (wasOpen) return paid.clear();
    TakeOut(paid, DateAddDays(since, M4ValToInt(row.Quant)), AmountCharged(row));
  }
  // If interest runs from the due date, a late payment is charged once, for its whole delay. So if an interest invoice
  // for another period has already charged it, it is not charged again.
  if (Settings<InterestBlock>().IntBasis != InterestBasis::fromTheDueDate) return;
  for (const InvoiceVc::Row &row : paidInOthers_)
    if (const tLongDate day = DateAddDays(since, M4ValToInt(row.Quant));
        TextToInt(row.ArtCode) == invoice && DateInRange(day, first_, last_))
      TakeOut(paid, day, AmountCharged(row));
}

const std::set<std::int32_t> &ChargedInterest::withSameDays(std::int32_t invoice) const {
  static const std::set<std::int32_t> none;
  const auto found = withSameDays_.find(invoice);
  return found == withSameDays_.end() ? none : found->second;
}

std::int32_t ChargedInterest::daysWhileOpen(std::int32_t invoice) const {
  const auto found = daysWhileOpen_.find(invoice);
  return found == daysWhileOpen_.end() ? 0 : found->second;
}
