// The columns that ledger transactions, simulations, account amounts, budgets, pay slips and rows of balance sheets
// have in text files.
#include "blocks/CompanyBlock.h"
#include "exchange/text/layouts.h"
#include "ledger/books/budgets.h"
#include "ledger/books/entries.h"
#include "ledger/books/objects.h"
#include "ledger/books/transactions.h"
#include "ledger/records/numbers.h"
#include "ledger/records/periods.h"
#include "registers/AccAmountVc.h"
#include "registers/BFVc.h"
#include "registers/BalRow1Vc.h"
#include "registers/BalRow2Vc.h"
#include "registers/BalRow3Vc.h"
#include "registers/BalRow4Vc.h"
#include "registers/BalRow5Vc.h"
#include "registers/BalRowVc.h"
#include "registers/PaySlipVc.h"
#include "registers/ResRow1Vc.h"
#include "registers/ResRow2Vc.h"
#include "registers/ResRow3Vc.h"
#include "registers/ResRow4Vc.h"
#include "registers/ResRow5Vc.h"
#include "registers/ResRowVc.h"
#include "registers/SimulationVc.h"
#include "registers/TransactionVc.h"

namespace {

// A file may have a signed amount in place of debit and credit.
template <class T> bool TakeSignedAmount(T &, void *data, std::string_view, std::string_view text) {
  const m4val amount = TextToM4Val(text);
  if (!data || amount.isBlank()) return true;
  auto &row = *static_cast<typename T::Row *>(data);
  if (amount.isNegative())
    row.Credit -= amount;
  else
    row.Debit += amount;
  return true;
}

// Whether a transaction with this number is already stored.
bool NamesStored(const TransactionVc &transaction) {
  // During an import, the same number does not mean the same transaction: the file may come from another company.
  return !textImportRuns && transaction.SourceType > NoFiscalYear &&
         Exists<TransactionVc>(transaction.SourceType, transaction.Number);
}

void CompleteTransaction(TransactionVc &transaction) {
  if (transaction.TransDate.empty()) transaction.TransDate = transaction.RegDate;
  if (!NamesStored(transaction)) TakeFiscalYear(transaction);
  for (TransactionVc::Row &row : RowsOf(transaction))
    if (row.RowKind == TransactionRow::change)
      if (auto &change = RowAs<TransactionVc::ChangeRow>(row); change.IndexDate.empty())
        change.IndexDate = transaction.TransDate;
}

// ---- budgets --------------------------------------------------------------------------------------------------------
// Older versions wrote a budget on a single line, which ends with an amount for each month of the fiscal year. In the
// same way, they wrote the weights by which a budget is divided among the months.

bool TakeWeight(BFVc &distribution, void *, std::string_view, std::string_view text) {
  if (RowsOf(distribution).size() < mostPeriods) AddRow(distribution, {.Weight = M4ValRound(TextToM4Val(text), 2)});
  return true;
}

// Removes the first row without a weight, and all rows after it.
void CompleteWeights(BFVc &distribution) {
  int count = 0;
  while (count < std::ssize(RowsOf(distribution)) && !RowsOf(distribution)[count].Weight.isBlank()) count++;
  while (count < std::ssize(RowsOf(distribution))) RemoveRow(distribution, count);
}

// Called if an old file has 0 in a column such as `UsesSum`: clears the amount that the budget does not use.
void SwitchOff(BudgetVc &budget, std::string_view column) {
  if (column == "UsesSecondSum") budget.SecondSum = m4val::blank();
  if (column != "UsesSum") return;
  budget.YearSum = m4val::blank();
  budget.BFCode.clear();
}
void SwitchOff(RevBudgetVc &budget, std::string_view) { budget.Percent = m4val::blank(); }

template <class T> bool TakeFromOldBudget(T &budget, void *, std::string_view column, std::string_view text) {
  const auto hasRoom = [&] { return RowsOf(budget).size() < mostPeriods; };
  // If an old file has a 0 in the column UsesMonths, the months after it must be ignored. To do this, the budget is
  // filled with empty months: those in the file then find no room.
  if (column == "Month") {
    if (hasRoom()) AddRow(budget, {.Adjust = text});
  } else if (TextToInt(text) == 0) {
    if (column != "UsesMonths")
      SwitchOff(budget, column);
    else
      while (hasRoom()) AddRow(budget, {});
  }
  return true;
}

// Reports look for budgets by the sorted list of objects.
template <class T> void PutObjectsInOrder(T &budget) { budget.Objects = SortObjectList(budget.Objects); }

template <class T> void GiveMonthsOfOldYear(T &budget) {
  PutObjectsInOrder(budget);
  // In older versions, a company had only one fiscal year, with its first day in these settings.
  tLongDate first = Settings<CompanyBlock>().YearStart;
  if (first.empty()) first = GetFiscalYearDates(Today()).first;
  GiveMonths(budget, first.empty() ? tLongDate{1, 1, Today().year} : first);
  for (typename T::Row &period : RowsOf(budget))
    if (period.StartDate.empty()) period.Adjust.clear();
}

// Without a distribution (`BFCode`), the yearly amount of an old budget was only a note: it is not spread over the
// months.
void CompleteOldBudget(BudgetVc &budget) {
  GiveMonthsOfOldYear(budget);
  const m4val noted = budget.YearSum;
  if (budget.BFCode.empty()) budget.YearSum = m4val::blank();
  SpreadBudgetRows(budget);
  budget.YearSum = noted;
}
void CompleteOldRevisedBudget(RevBudgetVc &budget) {
  GiveMonthsOfOldYear(budget);
  budget.StartDate = RowsOf(budget)[0].StartDate;
  SpreadBudgetOverPeriods(budget);
}

// ---- statements -----------------------------------------------------------------------------------------------------

// In a text file, the rows of all balance sheets and income statements are in one list. Its first column is the number
// of the register to which the row belongs.
template <class T> Layout<T> StatementRows() {
  return {.version = 2,
          .current = true,
          .header = "?Register Kind SerNr Accounts RowText SignClass ValueKind SignFilter Accounts2 Accounts3",
          .give = [](const T &, const void *, std::string_view) { return IntToText(T::number); }};
}

} // namespace

std::span<const RecordLayout> LedgerLayouts() {
  static const RecordLayout layouts[] = {
      Layout<TransactionVc>{
          .version = 4,
          .current = true,
          .header = "Number RegDate TransText TransDate Sign Reference SourceType",
          .rows = {{2, "FirstDate DateCode IndexDate"},
                   {3, "RefNumber RefDate RefSourceType"},
                   {4, "RefNumber RefSourceType"},
                   {0, "Account Objects RowText ?Sum Excluded VATCode Qty Debit Credit CurDebit CurCredit ExchRate "
                       "CurncyCode"}},
          .kindAfterFirst = true,
          .take = TakeSignedAmount<TransactionVc>,
          .complete = CompleteTransaction,
      },
      Layout<SimulationVc>{.version = 1, .current = true, .take = TakeSignedAmount<SimulationVc>},
      Layout<AccAmountVc>{.version = 1, .current = true, .take = TakeSignedAmount<AccAmountVc>},
      Layout<PaySlipVc>{
          .version = 1,
          .current = true,
          .header = "SerNr RegDate TransDate Comment Reference PerCode DepCode",
          .rows = {{0, "Account Objects Comment Sum"}},
      },
      Layout<BudgetVc>{.version = 3, .current = true, .complete = PutObjectsInOrder<BudgetVc>},
      Layout<RevBudgetVc>{.version = 3, .current = true, .complete = PutObjectsInOrder<RevBudgetVc>},
      StatementRows<BalRowVc>(),
      StatementRows<ResRowVc>(),
      StatementRows<BalRow1Vc>(),
      StatementRows<BalRow2Vc>(),
      StatementRows<BalRow3Vc>(),
      StatementRows<BalRow4Vc>(),
      StatementRows<BalRow5Vc>(),
      StatementRows<ResRow1Vc>(),
      StatementRows<ResRow2Vc>(),
      StatementRows<ResRow3Vc>(),
      StatementRows<ResRow4Vc>(),
      StatementRows<ResRow5Vc>(),

      // ---- written by older versions
      Layout<BFVc>{.version = 1, .header = "Code Name ?Weight*", .take = TakeWeight, .complete = CompleteWeights},
      Layout<BudgetVc>{
          .version = 1,
          .header = "Account Objects YearSum ?Month*",
          .take = TakeFromOldBudget<BudgetVc>,
          .complete = CompleteOldBudget,
      },
      Layout<BudgetVc>{
          .version = 2,
          .header = "Account Objects Comment ?UsesSum ?UsesMonths ?UsesSecondSum BFCode YearSum - SecondSum ?Month*",
          .take = TakeFromOldBudget<BudgetVc>,
          .complete = CompleteOldBudget,
      },
      Layout<RevBudgetVc>{
          .version = 2,
          .header = "Account Objects Comment ?UsesPercent ?UsesMonths Percent - ?Month*",
          .take = TakeFromOldBudget<RevBudgetVc>,
          .complete = CompleteOldRevisedBudget,
      },
  };
  return layouts;
}
