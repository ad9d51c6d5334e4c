// Shared by the reports that list whole transactions.
#pragma once

#include "output/report.h"
#include "registers/RcVc.h"
#include "registers/TransactionVc.h"

#include <functional>

// Calls `take` for the transactions of the period, until the user presses Esc. SelText1 can limit them by number:
// 2005.10:2005.20 means 10 to 20 of the fiscal year 2005.
enum class TransactionOrder { byNumber, byDate };
void ForAskedTransactions(const RcVc &spec, TransactionOrder order,
                          const std::function<void(const TransactionVc &, Recid)> &take);

// Where the columns of transaction journals are, on a page that is 480 units wide. 1 stands for its right edge.
namespace journal {
constexpr int account = 20, objects = 60, name = 160, quantity = 315, debit = 380, credit = 455, vatCode = 1;
}

// Prints one row of a transaction. That is an account with its amount, a note that the transaction was changed, or the
// number of another transaction to which it refers.
void PrintJournalRow(Report &report, const TransactionVc &transaction, const TransactionVc::Row &row,
                     bool withQuantity = false);
// Prints the amount of an account row in its foreign currency, on a line below the row. Prints nothing if the row has
// no currency.
void PrintCurrencyLine(Report &report, const TransactionVc::Row &row, int creditColumn, bool withQuantity = false);

// The numbers of the language texts for PrintChangeNote. They differ between reports.
struct ChangeWords {
  int changed, by, was;
};
// Prints who changed the transaction and when, and the date that it had before.
void PrintChangeNote(Report &report, const TransactionVc &transaction, const TransactionVc::Row &row,
                     const ChangeWords &words);
