// Payments to suppliers. Each pays invoices, or on account, on one day, in one currency and from one account.
//
// Whatever is stored counts: the invoices of a payment are no longer open, though it has not been approved yet. Changing or
// deleting it opens them again.
//
//   supplierpayments.cpp        the check, and what a payment does to its invoices
//   supplierpaymenttyping.cpp   what follows from its fields
//   supplierpaymentposting.cpp  what goes on which account
//   paymentproposal.cpp         payments for what falls due
#pragma once

#include "database/records/rules.h"
#include "ledger/books/posting.h"
#include "ledger/money/overpayments.h"
#include "registers/PurchInvVc.h"
#include "registers/SuppPayVc.h"

namespace PaymentRow {
constexpr std::int16_t payment = 1;
constexpr std::int16_t discount = 5;
constexpr std::int16_t other = 6; // of text files: it counts as paid, though no money leaves
} // namespace PaymentRow

inline bool Counts(const SuppPayVc::Row &row) {
  return !row.Excluded && (row.RowKind == PaymentRow::payment || row.RowKind == PaymentRow::discount ||
                           row.RowKind == PaymentRow::other);
}
inline bool IsOnAccount(const SuppPayVc::Row &row) { return row.InvSerNr == -1; }

m4val SumPaidOn(const SuppPayVc &payment, std::int32_t invoice); // with its discount
// What it leaves open of the invoice. The payment counts as it is given, and no longer as it may be stored.
m4val LeftToPay(const SuppPayVc &payment, const PurchInvVc &invoice);
std::vector<PaidInvoice> InvoicesPaidBy(const SuppPayVc &payment);
bool HasRowFor(const SuppPayVc &payment, std::int32_t invoice, std::int16_t kind);

// What the payment may keep of the amount that is open. An invoice has its discount once, and only when it is paid in time.
m4val CashDiscount(const SuppPayVc &payment, const PurchInvVc &invoice, const m4val &open);
// The row that takes it, below the one that pays.
SuppPayVc::Row DiscountRowFor(const SuppPayVc::Row &paying, const m4val &discount);

// The invoices whose discount is taken, though its last day is before that one.
std::vector<std::int32_t> LapsedDiscounts(const SuppPayVc &payment, const tLongDate &day);

const Str<20> &PayeeOf(const PurchInvVc &invoice); // "Pay to" before its supplier
// The account at the bank that gets the money: the one on the invoice, in Sweden else the supplier's for the payment mode.
Str<30> AccountToPay(const SuppPayVc &payment, const PurchInvVc &invoice);
Str<30> AccountToPay(const SuppPayVc &payment, std::string_view supplier);
// People write an account with blanks, points and dashes in different places, or as IBAN.
bool IsSameAccount(std::string_view one, std::string_view other);
// Whether the payee's record has got another one since. The supplier is the one who has sent the invoice.
bool HasAnotherAccountNow(const SuppPayVc &payment, std::string_view payee, const Str<20> &supplier,
                          std::string_view account);

// Whether banks of the company's country take payments in a file (exchange/bank/payments.h).
bool HasBankPaymentFile();

RegisterRules SupplierPaymentTyping(); // what follows from its fields

Posting PostingOf(const SuppPayVc &payment);
