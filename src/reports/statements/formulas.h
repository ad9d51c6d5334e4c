// Lists of formulas, as key figures and the boxes of the VAT report are. They ask for the balances of the current run:
// its period, objects and currency.
#pragma once

#include "blocks/KeyFiguresBlock.h"

#include <span>
#include <vector>

using Formula = KeyFiguresBlock; // all lists look alike

std::vector<Formula> FormulasOf(int block);
std::size_t FindFormula(std::span<const Formula> formulas,
                        std::string_view code); // the first one; their count for none

struct FormulaValue {
  m4val amount = m4val::blank(); // blank without a formula, and when it divides by zero
  bool mistaken = false;         // the user has been told what is wrong
};
// One for each, worked out from the top, so that KeyFigure() finds those further up.
std::vector<FormulaValue> WorkOutFormulas(std::span<const Formula> formulas);
