// Cash in and cash out. Each record moves money between two accounts: that of its payment mode, such as the cash
// account, and the opposite account, which the user chooses by a code (CounterCode, from the register CounterVc).
#pragma once

#include "ledger/books/posting.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"

m4val VatInTakings(const CashInVc &cash);      // VAT included in `Total`; 0 without a VATCode
Str<20> CounterAccount(std::string_view code); // the account for this CounterCode; `code` itself if it is unknown

Posting PostingOf(const CashInVc &cash);
Posting PostingOf(const CashOutVc &cash);
