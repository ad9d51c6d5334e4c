// The account index: for every account the days on which ledger records have rows on it, and which records those are.
#pragma once

#include "core/date.h"
#include "database/records/records.h"
#include "ledger/books/entries.h"

#include <functional>

// Enters a stored record. Entries stay when it changes or goes: whoever reads them looks whether the record still has the
// day. So a transaction whose date was changed keeps its place under the old one, too, as its date rows tell.
// `isNew` saves looking for entries that it has already.
void IndexRecord(const TransactionVc &transaction, Recid id, bool isNew = false);
void IndexRecord(const SimulationVc &simulation, Recid id, bool isNew = false);
void IndexRecord(const AccAmountVc &amounts, Recid id, bool isNew = false);
void IndexRecord(const PaySlipVc &slip, Recid id, bool isNew = false);

// What there is on an account between two days, in the order of the dates, until the user breaks off.
using EntryReader = std::function<void(const LedgerSource &source, const AccountEntry &entry)>;
// Struck are rows that were corrected, and those of a transaction under a date that it no longer has.
enum class Struck { leftOut, read };
void ReadAccount(std::string_view account, const tLongDate &first, const tLongDate &last, const EntryReader &read,
                 Struck struck = Struck::leftOut);
