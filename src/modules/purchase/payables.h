// What is still to be paid of purchase invoices.
//
// Credit notes and payments lower RestVal of the invoice, and with it the supplier's balance. A payment does so as soon
// as it is stored, so that nothing is paid twice. The payables account follows when the payment is posted.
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

// Signed() gives the amounts of a credit note a minus, as it lowers the debt to the supplier. IsSetOff() is true for a
// credit note that has lowered RestVal of the invoice that it credits, even if that invoice was deleted since. A credit
// note that names no invoice has an open amount of its own.
m4val Signed(const m4val &amount, const PurchInvVc &invoice);
bool IsSetOff(const PurchInvVc &invoice);
bool IsCreditedWhole(const PurchInvVc &invoice);
m4val OpenedBy(const PurchInvVc &invoice); // what was open when the invoice was approved

// The payments and credit notes that have lowered the open amount of the invoice up to `day`, or until now if `day` is
// empty, sorted by date. Payments count as soon as they are stored.
std::vector<Settlement> SettlementsOf(const PurchInvVc &invoice, const tLongDate &day = {});

// The objects for postings that concern the invoice as a whole, such as an exchange gain or loss: the objects that all
// its rows have in common, and for the other object types, those in its header.
ObjectList ObjectsOfWhole(const PurchInvVc &invoice);

// What is still owed on an invoice according to the ledger, where a payment counts only once it is posted. A posting
// calls take() for the value in home currency that it has to take off the payables account.
class PostedDebt {
public:
  // Leaves out `transaction` itself, as it may be a posting that is made again.
  PostedDebt(const PurchInvVc &invoice, const TransactionVc &transaction);
  m4val take(const m4val &amount); // returns home currency

private:
  m4val rate_, left_;
};

// What a supplier was paid on account and was not set off against invoices yet, by currency. Counts payments up to
// `day`, or until now if `day` is empty.
std::map<std::string, PaidOnAccount> PaidAhead(const Str<20> &supplier, const tLongDate &day = {});
// What a supplier was paid on account and was not set off yet, according to the ledger. Only in the currency of
// `payment`, and without `payment` itself.
PaidOnAccount PostedOnAccount(const Str<20> &supplier, const SuppPayVc &payment);
