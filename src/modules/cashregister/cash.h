// Cash in and cash out. Each record moves money between the account of its payment mode and the account of its counter
// code (CounterVc).
#pragma once

#include "ledger/books/posting.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"

m4val VatInTakings(const CashInVc &cash);      // VAT included in `Total`; 0 without a VATCode
Str<20> CounterAccount(std::string_view code); // `code` itself if there is no such counter code

Posting PostingOf(const CashInVc &cash);
Posting PostingOf(const CashOutVc &cash);
