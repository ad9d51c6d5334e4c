// The account index: for every account the days on which ledger records have rows on it, and which records those are.
#pragma once

#include "core/date.h"
#include "database/records/records.h"
#include "ledger/books/entries.h"

#include <functional>

// Adds a stored record to the account index. Entries are never removed, even if the record is changed or deleted. If
// the date of a transaction is corrected, the index lists it under both dates. `isNew`: the record has no entries yet.
void IndexRecord(const TransactionVc &transaction, Recid id, bool isNew = false);
void IndexRecord(const SimulationVc &simulation, Recid id, bool isNew = false);
void IndexRecord(const AccAmountVc &amounts, Recid id, bool isNew = false);
void IndexRecord(const PaySlipVc &slip, Recid id, bool isNew = false);

// Calls `read` for each amount on an account between two days, in the order of the dates, until the user breaks off.
using EntryReader = std::function<void(const LedgerSource &source, const AccountEntry &entry)>;
// With `read`, ReadAccount also reads corrected amounts, which are not part of the balance any more: rows that were
// struck out, and transactions under the date that they had before a correction.
enum class Struck { leftOut, read };
void ReadAccount(std::string_view account, const tLongDate &first, const tLongDate &last, const EntryReader &read,
                 Struck struck = Struck::leftOut);
