// A payment to suppliers pays invoices, or pays on account (without an invoice). It has one date, one currency and one
// bank account.
//
// A payment lowers the open amounts of its invoices as soon as it is stored, even before its approval. Changing or
// deleting the payment restores them.
//
//   supplierpayments.cpp        the checks, and what a payment does to its invoices
//   supplierpaymenttyping.cpp   the rules that run when a field is typed
//   supplierpaymentposting.cpp  the ledger transaction
//   paymentproposal.cpp         the job that makes payments for invoices that fall due
#pragma once

#include "database/records/rules.h"
#include "ledger/books/posting.h"
#include "ledger/money/overpayments.h"
#include "registers/PurchInvVc.h"
#include "registers/SuppPayVc.h"

namespace PaymentRow {
constexpr std::int16_t payment = 1;
constexpr std::int16_t discount = 5;
constexpr std::int16_t other = 6; // only from text files: counts as paid, though no money leaves the bank
} // namespace PaymentRow

inline bool Counts(const SuppPayVc::Row &row) {
  return !row.Excluded && (row.RowKind == PaymentRow::payment || row.RowKind == PaymentRow::discount ||
                           row.RowKind == PaymentRow::other);
}
inline bool IsOnAccount(const SuppPayVc::Row &row) { return row.InvSerNr == -1; }

m4val SumPaidOn(const SuppPayVc &payment, std::int32_t invoice); // with the cash discount
// What is left to pay on the invoice after this payment. If a user is changing the payment, its new amount counts
// instead of the stored one.
m4val LeftToPay(const SuppPayVc &payment, const PurchInvVc &invoice);
std::vector<PaidInvoice> InvoicesPaidBy(const SuppPayVc &payment);
bool HasRowFor(const SuppPayVc &payment, std::int32_t invoice, std::int16_t kind);

// The cash discount that the payment may deduct from the open amount. An invoice gives its discount only once, and only
// if it is paid in time.
m4val CashDiscount(const SuppPayVc &payment, const PurchInvVc &invoice, const m4val &open);
// The row for the discount, which goes below the row that pays the invoice.
SuppPayVc::Row DiscountRowFor(const SuppPayVc::Row &paying, const m4val &discount);

// The invoices for which the payment takes a cash discount, although the last day for it was before `day`.
std::vector<std::int32_t> LapsedDiscounts(const SuppPayVc &payment, const tLongDate &day);

const Str<20> &PayeeOf(const PurchInvVc &invoice); // PayToCode, else the supplier
// The bank account on the invoice. Only in Sweden, an empty one is replaced by the account in the payee's record.
Str<30> AccountToPay(const SuppPayVc &payment, const PurchInvVc &invoice);
// The bank account in the supplier's record. In Sweden, this depends on the payment mode.
Str<30> AccountToPay(const SuppPayVc &payment, std::string_view supplier);
// Compares only the digits and letters of two accounts, as people write blanks, points and dashes in different places.
// An IBAN can also equal the older form of the account number.
bool IsSameAccount(std::string_view one, std::string_view other);
// Whether the payee now has another bank account than `account`. The payee can be another company than the supplier of
// the invoice.
bool HasAnotherAccountNow(const SuppPayVc &payment, std::string_view payee, const Str<20> &supplier,
                          std::string_view account);

// Whether banks of the company's country take payments in a file (exchange/bank/payments.h).
bool HasBankPaymentFile();

RegisterRules SupplierPaymentTyping(); // the rules that run when a field is typed

Posting PostingOf(const SuppPayVc &payment);
