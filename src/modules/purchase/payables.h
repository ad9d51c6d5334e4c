// What is open of purchase invoices.
//
// Credit notes and payments lower RestVal of the invoice, and with it the supplier's balance. A payment does so as soon as
// it is stored, so that nothing is paid twice; the payables account follows when it is posted.
//
// In home currency an invoice stays at its own rate (ChangeOpen in ledger/money/amounts.h).
#pragma once

#include "ledger/books/objects.h"
#include "ledger/money/settlement.h"
#include "modules/purchase/purchaseinvoices.h"
#include "registers/SuppPayVc.h"
#include "registers/TransactionVc.h"

#include <map>

// Adds to RestVal. The answer is what that adds in home currency.
m4val ChangeOpenAmount(PurchInvVc &invoice, const m4val &amount);

// The account that it is owed on.
Str<10> PayablesAccount(const PurchInvVc &invoice);

// An invoice as it counts for its supplier, whose debt a credit note lowers. One that credits an invoice takes from that, or
// did so before that was deleted; any other stands for itself.
m4val Signed(const m4val &amount, const PurchInvVc &invoice);
bool IsSetOff(const PurchInvVc &invoice);
bool IsCreditedWhole(const PurchInvVc &invoice);
m4val OpenedBy(const PurchInvVc &invoice); // what was open of an approved one, before anything was paid or credited

// What has settled it since, up to that day or until now: the payments that are stored, and the credit notes for it. In the
// order of their days.
std::vector<Settlement> SettlementsOf(const PurchInvVc &invoice, const tLongDate &day = {});

// What is booked about an invoice as a whole, such as an exchange difference, is about the objects on which its rows agree, or
// else its own.
ObjectList ObjectsOfWhole(const PurchInvVc &invoice);

// What is owed on an invoice according to the ledger, as a posting takes parts of it away.
class PostedDebt {
public:
  // As it is without that transaction, which may be one that is made again.
  PostedDebt(const PurchInvVc &invoice, const TransactionVc &transaction);
  m4val take(const m4val &amount); // the answer is in home currency

private:
  m4val rate_, left_;
};

// What a supplier was paid on account and has not been set off yet, by currency: up to that day or until now.
std::map<std::string, PaidOnAccount> PaidAhead(const Str<20> &supplier, const tLongDate &day = {});
// The same according to the ledger, in the currency of that payment and without it.
PaidOnAccount PostedOnAccount(const Str<20> &supplier, const SuppPayVc &payment);
