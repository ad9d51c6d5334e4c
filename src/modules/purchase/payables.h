// What is still to be paid of purchase invoices.
//
// Credit notes and payments lower RestVal of the invoice, and with it the supplier's balance. A payment does so as soon
// as it is stored, so that nothing is paid twice. The payables account in the ledger changes only when the payment is
// posted.
//
// The open amount is always converted to home currency at the invoice's own exchange rate (ChangeOpen in
// ledger/money/amounts.h).
#pragma once

#include "ledger/books/objects.h"
#include "ledger/money/settlement.h"
#include "modules/purchase/purchaseinvoices.h"
#include "registers/SuppPayVc.h"
#include "registers/TransactionVc.h"

#include <map>

// Adds `amount` to RestVal. Returns the change in home currency.
m4val ChangeOpenAmount(PurchInvVc &invoice, const m4val &amount);

// The ledger account on which the company owes the invoice.
Str<10> PayablesAccount(const PurchInvVc &invoice);

// Returns the amount of a credit note with a minus, as it lowers the debt to the supplier.
m4val Signed(const m4val &amount, const PurchInvVc &invoice);
// Whether this is a credit note that was subtracted from its invoice. Any other credit note has an open amount of its
// own.
bool IsSetOff(const PurchInvVc &invoice);
bool IsCreditedWhole(const PurchInvVc &invoice);
m4val OpenedBy(const PurchInvVc &invoice); // what was open when the invoice was approved

// The payments and credit notes that have lowered the open amount of the invoice up to `day`, or until now if `day` is
// empty, sorted by date. Payments count as soon as they are stored.
std::vector<Settlement> SettlementsOf(const PurchInvVc &invoice, const tLongDate &day = {});

// The objects (such as cost centres) for postings that concern the whole invoice, such as an exchange gain: those that
// all its rows have in common, and those of its header.
ObjectList ObjectsOfWhole(const PurchInvVc &invoice);

// What is still owed on an invoice according to the ledger. Payments that are not posted yet do not count.
class PostedDebt {
public:
  // An invoice of 100 is being paid with 30, which `transaction` posts. The debt is 100 at first, and 70 after
  // take(30).
  PostedDebt(const PurchInvVc &invoice, const TransactionVc &transaction);
  // Lowers the debt by `amount`. Returns this amount in home currency, for the payables account.
  m4val take(const m4val &amount);

private:
  m4val rate_, left_;
};

// What a supplier was paid on account (without an invoice) and no invoice has used yet, by currency. Includes payments
// up to `day`, or until now if `day` is empty.
std::map<std::string, PaidOnAccount> PaidAhead(const Str<20> &supplier, const tLongDate &day = {});
// What a supplier was paid on account (without an invoice) and no invoice has used yet, according to the ledger. Only
// in the currency of `payment`, and without `payment` itself.
PaidOnAccount PostedOnAccount(const Str<20> &supplier, const SuppPayVc &payment);
