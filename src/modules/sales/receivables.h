// What is owed on a customer's invoice according to the ledger, as receipts and credit notes take parts of it away. In home
// currency an invoice stays at its own rate (ChangeOpen in ledger/money/amounts.h).
#pragma once

#include "registers/InvoiceVc.h"
#include "registers/TransactionVc.h"

class PostedClaim {
public:
  // As it is without that transaction, which may be one that is made again.
  PostedClaim(const InvoiceVc &invoice, const TransactionVc &transaction);
  m4val take(const m4val &amount); // the answer is in home currency

private:
  m4val rate_, left_;
};
