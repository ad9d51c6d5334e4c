// What is open of purchase invoices.
//
// Credit notes and payments lower RestVal of the invoice, and with it the supplier's balance. A payment does so as soon as
// it is stored, so that nothing is paid twice; the payables account follows when it is posted.
//
// In home currency an invoice stays at its own rate (ChangeOpen in ledger/money/amounts.h).
#pragma once

#include "registers/PurchInvVc.h"
#include "registers/TransactionVc.h"

// Adds to RestVal. The answer is what that adds in home currency.
m4val ChangeOpenAmount(PurchInvVc &invoice, const m4val &amount);

// The account that it is owed on.
Str<10> PayablesAccount(const PurchInvVc &invoice);

// What is owed on an invoice according to the ledger, as a posting takes parts of it away.
class PostedDebt {
public:
  // As it is without that transaction, which may be one that is made again.
  PostedDebt(const PurchInvVc &invoice, const TransactionVc &transaction);
  m4val take(const m4val &amount); // the answer is in home currency

private:
  m4val rate_, left_;
};
