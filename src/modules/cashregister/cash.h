// Money that comes into the cash desk and goes out of it: between the account of a payment mode and that of a counter code.
#pragma once

#include "ledger/books/posting.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"

m4val VatInTakings(const CashInVc &cash);      // by its code; no code is no VAT
Str<20> CounterAccount(std::string_view code); // what a record names as its counter

Posting PostingOf(const CashInVc &cash);
Posting PostingOf(const CashOutVc &cash);
