// Lists of formulas, such as the key figures or the boxes of the VAT report. They are calculated for the period, the
// cost objects and the currency that the user chose for the current report.
#pragma once

#include "blocks/KeyFiguresBlock.h"
#include "output/report.h"

#include <set>
#include <span>
#include <string>
#include <vector>

using Formula = KeyFiguresBlock; // the key figures and all other lists of formulas have the same fields

std::vector<Formula> FormulasOf(int block);
std::size_t FindFormula(std::span<const Formula> formulas,
                        std::string_view code); // index of the first match, or formulas.size() if there is none

struct FormulaValue {
  m4val amount = m4val::blank(); // blank if there is no formula, or if it divides by zero
  bool mistaken = false;         // the formula is wrong; the user has seen a message about it
};
// An account whose amounts a formula uses. If `code` is set, it is a VAT code, and the formula uses only the amounts
// with this code.
struct CountedAccount {
  std::string account, code = {};

  auto operator<=>(const CountedAccount &) const = default;
};
using CountedAccounts = std::set<CountedAccount>;
// Returns the value of each formula. They are calculated in their order, because a formula can use the values of
// earlier ones. `counted` receives the accounts that the formulas use.
std::vector<FormulaValue> WorkOutFormulas(std::span<const Formula> formulas, CountedAccounts *counted = nullptr);

// Prints a line for each formula from index `first` on. The formulas before `first` are only calculated, because the
// printed ones may use their values. Returns the accounts that the formulas use.
CountedAccounts PrintFormulas(Report &report, std::span<const Formula> formulas, std::size_t first = 0);
