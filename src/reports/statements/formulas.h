// Lists of formulas, as key figures and the boxes of the VAT report are. They ask for the balances of the current run:
// its period, objects and currency.
#pragma once

#include "blocks/KeyFiguresBlock.h"
#include "output/report.h"

#include <set>
#include <span>
#include <string>
#include <vector>

using Formula = KeyFiguresBlock; // all lists look alike

std::vector<Formula> FormulasOf(int block);
std::size_t FindFormula(std::span<const Formula> formulas,
                        std::string_view code); // the first one; their count for none

struct FormulaValue {
  m4val amount = m4val::blank(); // blank without a formula, and when it divides by zero
  bool mistaken = false;         // the user has been told what is wrong
};
// An account as a formula counts it: whole, or only what is under a VAT code.
struct CountedAccount {
  std::string account, code = {};

  auto operator<=>(const CountedAccount &) const = default;
};
using CountedAccounts = std::set<CountedAccount>;
// One for each, worked out from the top, so that KeyFigure() finds those further up. `counted` gets the accounts in them.
std::vector<FormulaValue> WorkOutFormulas(std::span<const Formula> formulas, CountedAccounts *counted = nullptr);

// A line for each, from `first` on. Those before it are worked out too, as the others may use them.
CountedAccounts PrintFormulas(Report &report, std::span<const Formula> formulas, std::size_t first = 0);
