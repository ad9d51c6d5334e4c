// Stock issues: goods that are taken out of the stock against an account, because they are used up, broken or missing.
#pragma once

#include "ledger/books/posting.h"
#include "registers/StockOutVc.h"

// Posts the goods from the stock accounts to the accounts in the issue, at the costs in its rows.
Posting PostingOf(const StockOutVc &issue);
