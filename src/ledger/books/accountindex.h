// The account index: for every account the days on which ledger records have rows on it, and which records those are.
#pragma once

#include "core/date.h"
#include "database/records/records.h"
#include "ledger/books/entries.h"

#include <functional>

// Adds a stored record to the account index. `isNew`: the record was just created, so it has no entries yet.
void IndexRecord(const TransactionVc &transaction, Recid id, bool isNew = false);
void IndexRecord(const SimulationVc &simulation, Recid id, bool isNew = false);
void IndexRecord(const AccAmountVc &amounts, Recid id, bool isNew = false);
void IndexRecord(const PaySlipVc &slip, Recid id, bool isNew = false);

using EntryReader = std::function<void(const LedgerSource &source, const AccountEntry &entry)>;
// Whether to read amounts that were struck out in a correction. They are not part of the balance any more.
enum class Struck { leftOut, read };
// Reads the amounts on an account between two days, in the order of the dates. Stops if the user presses Esc.
void ReadAccount(std::string_view account, const tLongDate &first, const tLongDate &last, const EntryReader &read,
                 Struck struck = Struck::leftOut);
