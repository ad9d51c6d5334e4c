// The account index: for every account the days on which ledger records have rows on it, and which records those are.
#pragma once

#include "core/date.h"
#include "database/records/records.h"
#include "ledger/books/entries.h"

#include <functional>

// Adds a stored record to the account index. Its entries stay when the record is changed or deleted: readers of the
// index check whether the record still has the date of the entry. So a transaction whose date was corrected is also
// listed under its old date, with the rows that it had then. `isNew` saves the search for entries that exist already.
void IndexRecord(const TransactionVc &transaction, Recid id, bool isNew = false);
void IndexRecord(const SimulationVc &simulation, Recid id, bool isNew = false);
void IndexRecord(const AccAmountVc &amounts, Recid id, bool isNew = false);
void IndexRecord(const PaySlipVc &slip, Recid id, bool isNew = false);

// Calls `read` for each amount on an account between two days, in the order of the dates, until the user breaks off.
using EntryReader = std::function<void(const LedgerSource &source, const AccountEntry &entry)>;
// The index also lists a transaction under the dates that it had before a correction. Its amounts there count as
// struck, as do the amounts of rows that were struck out.
enum class Struck { leftOut, read };
void ReadAccount(std::string_view account, const tLongDate &first, const tLongDate &last, const EntryReader &read,
                 Struck struck = Struck::leftOut);
