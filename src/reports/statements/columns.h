// The columns with amounts of a financial statement, and how the amounts are worked out.
#pragma once

#include "ledger/records/periods.h"
#include "registers/RcVc.h"
#include "reports/table.h"

// The amounts of a row, debits minus credits. What the three amounts are depends on the statement:
//
//   balance sheet                             opening balance, change, closing balance
//   balance sheet and a budget                opening balance, closing balance, opening balance plus budget
//   balance sheet and an earlier period       not used, closing balance, closing balance of the earlier period
//   income statement                          not used, amount of the period, amount since the start of the year
//   income statement and an earlier period    amount of the earlier period, amount of the period, not used
//   income statement and a budget             budget, amount of the period, not used
struct StatementAmounts {
  m4val first, second, third;

  StatementAmounts &operator+=(const StatementAmounts &more);
  StatementAmounts &operator-=(const StatementAmounts &less) { return *this += -less; }
  StatementAmounts operator-() const { return {0 - first, 0 - second, 0 - third}; }
  bool isZero() const { return first.isZero() && second.isZero() && third.isZero(); }
};

class StatementColumns {
public:
  // If `divisor` is not 0, all amounts are shown divided by it.
  StatementColumns(const RcVc &spec, bool ofBalances, const m4val &divisor);

  // `side` is the ValueKind of a row: it may show only debits or only credits.
  StatementAmounts amountsOf(std::string_view account, std::string_view objects, int side) const;
  bool mayHaveAmounts(std::string_view account, std::string_view object) const; // a quick check before amountsOf()

  // Returns the closing balance (balance sheet) or the amount of the period (income statement).
  const m4val &decisive(const StatementAmounts &amounts) const;

  // The columns with amounts, such as opening balance, change and closing balance. Unused ones are hidden.
  std::array<col::Column, 3> columns() const;
  std::array<m4val, 3> shown(const StatementAmounts &amounts) const; // what these columns print for the amounts

private:
  bool isAgainstBudget() const;
  bool isAgainstPeriod() const;
  bool showsTwoPeriods() const;
  m4val budgetOf(std::string_view account, std::string_view objects) const;

  const RcVc &spec_;
  const bool ofBalances_;
  const m4val divisor_;
  const DateRange period_, earlier_;
  // The start of the fiscal year, if the statement shows the year to date besides the period. Otherwise empty.
  const tLongDate yearStart_;
};
