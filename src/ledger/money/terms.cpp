/*
 * Works out due dates, cash discounts and invoice kinds from payment terms, and finds the payment
 * mode of a payment. Lookups of terms and modes often fall back to the first record or settings
 * row, so a result doesn't prove that the code exists: the checks compare codes or use the lookups
 * without a fallback. Sales invoices store both a number of days and a due date, and
 * MoveDueDateWithInvoice compares these with the terms at the old date to recognize what was
 * typed.
 */
#include "ledger/money/terms.h"

#include "blocks/SalesAccBlock.h"
#include "ledger/money/amounts.h"
#include "ledger/money/totals.h"
#include "ledger/records/kept.h"
#include "values/InvoiceKind.h"
#include "values/PaymentTermsKind.h"
#include "values/PurchaseInvoiceKind.h"

#include <algorithm>

namespace {

// TermDays may be empty (-1), which means that the invoice is due at once. Some terms count from the end of the month.
std::int32_t DaysToPay(const PayTermsVc &terms, const tLongDate &date) {
  const std::int32_t days = std::max(terms.TermDays, 0);
  if (terms.TermKind != PaymentTermsKind::endOfMonth || date.empty()) return days;
  // Counts the days left in the month, then adds the days of the terms. For 10 March and 30 days,
  // 1 April is 22 days away, less 1 is 21 (31 March), so the result is 51 days: 30 April.
  return days + DateDiffDays(DateAddMonths({1, date.month, date.year}, 1), date) - 1;
}

std::int16_t KindByTerms(const PayTermsVc &terms) {
  switch (terms.TermKind) {
  case PaymentTermsKind::cash: return InvoiceKind::cash;
  case PaymentTermsKind::credit: return InvoiceKind::credit;
  default: return InvoiceKind::invoice;
  }
}
// KindByTerms returns values of InvoiceKind, but TakeNewTerms stores them in purchase invoices,
// too. So these numbers have to be equal.
static_assert(InvoiceKind::cash == PurchaseInvoiceKind::cash && InvoiceKind::credit == PurchaseInvoiceKind::credit);

// A cash discount of 0 percent counts as no discount: clears the percentage and the days.
PayTermsVc WithoutEmptyDiscount(PayTermsVc terms) {
  if (terms.TermDiscPrc.isZero()) {
    // ApplyPurchaseInvoiceTerms tests for a blank percentage, so 0 must not remain here.
    terms.TermDiscPrc = m4val::blank();
    terms.TermDiscDays = -1;
  }
  return terms;
}

PayTermsVc CashTerms(std::string_view code) {
  PayTermsVc terms;
  terms.TermCode = code;
  terms.TermKind = PaymentTermsKind::cash;
  terms.TermDiscPrc = m4val::blank();
  terms.TermDiscDays = -1;
  return terms;
}

PayTermsVc TermsOfInvoice(std::string_view code) {
  const auto terms = ReadPaymentTerm(code);
  // If the code is that of a payment mode, such as a bank card, the invoice becomes a cash invoice.
  if (!code.empty() && terms->TermCode != code && FindPaymentModeByCode(code)) return CashTerms(code);
  return WithoutEmptyDiscount(*terms);
}

// Whether the credit note names the invoice that it credits. If so, that invoice decides whether the goods go back to
// the stock (modules/sales/creditnotes.h).
bool NamesCredited(const InvoiceVc &creditNote) {
  const auto rows = RowsOf(creditNote);
  // Only the first row can name the invoice. An OrdRow of -1 means that it names none.
  return !rows.empty() && rows[0].RowKind == SalesRow::credited && rows[0].OrdRow != -1;
}

const PayModesBlock *ModeOr(const PayModesBlock *mode) {
  const auto modes = SettingsRows<PayModesBlock>();
  return mode || modes.empty() ? mode : &modes.front();
}

} // namespace

Record<PayTermsVc> ReadPaymentTerm(std::string_view code) {
  auto terms = Find<PayTermsVc>(code);
  if (!terms) ReadNthRecord(PayTermsVc::number, 1, terms.buffer(), &terms.id);
  return terms;
}

void ApplyPaymentTerms(InvoiceVc &invoice) {
  const PayTermsVc terms = TermsOfInvoice(invoice.PayDeal);
  // An unknown code is replaced by that of the first terms here. The code of a payment mode stays,
  // because CashTerms copies it.
  invoice.PayDeal = terms.TermCode;
  invoice.CashDiscPrc = terms.TermDiscPrc;
  invoice.CashDiscDays = terms.TermDiscDays;
  invoice.PayText.clear();

  const std::int16_t kind = KindByTerms(terms);
  // An interest invoice keeps its kind, unless the terms are for credit notes.
  if (invoice.InvType != InvoiceKind::interest || kind == InvoiceKind::credit) invoice.InvType = kind;
  // Cleared first, so that an invoice that is no longer a credit note loses its mark.
  invoice.CreditMark.clear();
  if (invoice.InvType == InvoiceKind::credit) {
    invoice.CreditMark = "K";
    if (!NamesCredited(invoice)) invoice.UpdStock = Settings<SalesAccBlock>().UpdStockCred;
  }
  invoice.PayDays = DaysToPay(terms, invoice.InvDate);
  invoice.PayDate = DateAddDays(invoice.InvDate, invoice.PayDays);
}

void GiveDueDate(InvoiceVc &invoice) {
  if (!invoice.PayDate.empty()) return;
  const InvoiceVc before = invoice;
  ApplyPaymentTerms(invoice);
  // ApplyPaymentTerms sets more than the due date. The kind and what depends on it are put back,
  // but PayDeal and the cash discount still follow the terms.
  Keep(before, invoice, &InvoiceVc::InvType, &InvoiceVc::CreditMark, &InvoiceVc::UpdStock);
}

void MoveDueDateWithInvoice(InvoiceVc &invoice, const tLongDate &dateBefore) {
  const PayTermsVc terms = TermsOfInvoice(invoice.PayDeal);
  const auto dueAfter = [&](int days) { return DateAddDays(invoice.InvDate, days); };
  // Calculated for the old date, since terms that count from the end of the month give a different
  // number of days for each date.
  const std::int32_t daysBefore = DaysToPay(terms, dateBefore);
  // Another number of days than the terms give was typed. With 14 typed instead of 30, an invoice
  // moved to 10 May is due on 24 May.
  if (!dateBefore.empty() && std::max(invoice.PayDays, 0) != daysBefore) {
    invoice.PayDate = dueAfter(std::max(invoice.PayDays, 0));
    return;
  }
  const bool wasTyped =
      !dateBefore.empty() && !invoice.PayDate.empty() && invoice.PayDate != DateAddDays(dateBefore, daysBefore);
  // Example with 30 days: an invoice of 1 May would be due on 31 May, but 15 June was typed. Moved
  // to 10 May, it keeps 15 June. Moved to 20 June, it is due on 20 July.
  if (wasTyped && invoice.PayDate >= invoice.InvDate) return;
  invoice.PayDays = DaysToPay(terms, invoice.InvDate);
  invoice.PayDate = dueAfter(invoice.PayDays);
}

void ApplyPurchaseInvoiceTerms(PurchInvVc &invoice) {
  const PayTermsVc terms = WithoutEmptyDiscount(*ReadPaymentTerm(invoice.PayTerm));
  const bool discount = !terms.TermDiscPrc.isBlank();
  invoice.DiscSum = discount ? M4ValPercentOf(terms.TermDiscPrc, invoice.InvTotal) : m4val::blank();
  invoice.DiscDate = {};
  // Without a number of days, DiscSum is set but DiscDate stays empty, and PayByDateOf returns the
  // due date.
  if (discount && terms.TermDiscDays != -1) invoice.DiscDate = DateAddDays(invoice.InvDate, terms.TermDiscDays);
  invoice.DueDate = DateAddDays(invoice.InvDate, DaysToPay(terms, invoice.InvDate));
}

void GiveDueDate(PurchInvVc &invoice) {
  if (!invoice.DueDate.empty() || invoice.InvDate.empty()) return;
  // The terms are applied to a copy, so that DiscSum and DiscDate of the invoice stay as they are.
  PurchInvVc byTerms = invoice;
  ApplyPurchaseInvoiceTerms(byTerms);
  invoice.DueDate = byTerms.DueDate;
}

tLongDate PayByDateOf(const PurchInvVc &invoice) {
  return invoice.DiscDate.empty() || invoice.DiscSum.isZero() ? invoice.DueDate : invoice.DiscDate;
}

void TakeNewTerms(PurchInvVc &invoice, std::string_view termsBefore) {
  const std::int16_t kind = KindByTerms(*ReadPaymentTerm(invoice.PayTerm));
  const bool hadTerms = !termsBefore.empty();
  // Compares kinds, not codes: changing from 30 to 60 days leaves InvType alone, even if it was
  // set by hand. An invoice that had no terms counts as an ordinary one.
  if (kind != (hadTerms ? KindByTerms(*ReadPaymentTerm(termsBefore)) : PurchaseInvoiceKind::invoice))
    invoice.InvType = kind;
  ApplyPurchaseInvoiceTerms(invoice);
}

// ---- payment modes --------------------------------------------------------------------------------------------------

const PayModesBlock *FindPaymentModeByCode(std::string_view code) { return FindSettings(&PayModesBlock::PMCode, code); }
const PayModesBlock *PaymentModeOrFirst(std::string_view code) { return ModeOr(FindPaymentModeByCode(code)); }
const PayModesBlock *FindPaymentModeByBank(std::string_view bankName) {
  return FindSettings(&PayModesBlock::PMText, bankName);
}

bool HasUnknownPaymentMode(const ReceiptVc &receipt) {
  return !receipt.PayMode.empty() && !FindPaymentModeByCode(receipt.PayMode);
}
bool HasUnknownPaymentMode(const SuppPayVc &payment) {
  return !payment.PayMode.empty() && !FindPaymentModeByCode(payment.PayMode);
}

void ApplyPaymentMode(SuppPayVc &payment) {
  const PayModesBlock *mode = PaymentModeOrFirst(payment.PayMode);
  if (!mode) return;
  payment.Comment = mode->PMText;
  payment.PayModeInfo = mode->PMInfo;
  // An unknown code is not replaced, so HasUnknownPaymentMode can still find it.
  if (payment.PayMode.empty()) payment.PayMode = mode->PMCode;
}

// PersPayVc::PayMode only has room for one character. So a longer code is found by its first character.
static const PayModesBlock *FindPaymentMode(const PersPayVc &payment) {
  // An exact match wins. Otherwise the first mode in the settings with this character is taken:
  // "B" finds "B1" before "B2".
  const PayModesBlock *mode = FindPaymentModeByCode(payment.PayMode);
  for (const PayModesBlock &other : SettingsRows<PayModesBlock>())
    if (!mode && Str<1>(other.PMCode) == payment.PayMode) mode = &other;
  return mode;
}
const PayModesBlock *PaymentModeOf(const PersPayVc &payment) { return ModeOr(FindPaymentMode(payment)); }
bool HasUnknownPaymentMode(const PersPayVc &payment) { return !payment.PayMode.empty() && !FindPaymentMode(payment); }

void ApplyPaymentMode(PersPayVc &payment) {
  const PayModesBlock *mode = PaymentModeOf(payment);
  if (!mode) return;
  // PayMode holds only the first character of a code. It stays empty if this character would mean another payment mode.
  if (payment.PayMode.empty()) payment.PayMode = Str<1>(mode->PMCode);
  // Example: the first mode is "B1", and another one is "B". The shortened code "B" would find the
  // second, so PayMode is cleared again and Comment is not changed.
  if (PaymentModeOf(payment)->PMCode != mode->PMCode) return payment.PayMode.clear();
  payment.Comment = mode->PMText;
}
