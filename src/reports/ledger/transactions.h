// What the reports that list whole transactions share.
#pragma once

#include "output/report.h"
#include "registers/RcVc.h"
#include "registers/TransactionVc.h"

#include <functional>

// Those of the period that have the numbers typed in SelText1, such as 2005.10:2005.20, until the user breaks off.
enum class TransactionOrder { byNumber, byDate };
void ForAskedTransactions(const RcVc &spec, TransactionOrder order,
                          const std::function<void(const TransactionVc &, Recid)> &take);

// The columns of journals.
namespace journal {
constexpr int account = 20, objects = 60, name = 160, quantity = 315, debit = 380, credit = 455, vatCode = 1;
}

// A row of any kind.
void PrintJournalRow(Report &report, const TransactionVc &transaction, const TransactionVc::Row &row,
                     bool withQuantity = false);
// Below an account row, what it is in another currency, if it has one.
void PrintCurrencyLine(Report &report, const TransactionVc::Row &row, int creditColumn, bool withQuantity = false);

// Who changed the transaction on which day, and the date that it had before, in the words of the report.
struct ChangeWords {
  int changed, by, was;
};
void PrintChangeNote(Report &report, const TransactionVc &transaction, const TransactionVc::Row &row,
                     const ChangeWords &words);
