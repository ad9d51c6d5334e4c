// Reports 19 and 37 to 41: lists of formulas with their values.
#include "texts/KeyFigures.h"
#include "blocks/KeyFigures1Block.h"
#include "reports/statements/door.h"
#include "reports/statements/formulas.h"
#include "reports/table.h"

#include <algorithm>

CountedAccounts PrintFormulas(Report &report, std::span<const Formula> formulas, std::size_t first) {
  CountedAccounts counted;
  const std::vector<FormulaValue> values = WorkOutFormulas(formulas, &counted);
  Table table(report, {col::Text(0, 0), col::Name(0, 50, 400), col::Figure(0, 480)});
  for (std::size_t i = first; i < formulas.size(); i++)
    table.line({formulas[i].Code, formulas[i].Name,
                values[i].mistaken ? Table::Cell(formulas[i].Formula) : Table::Cell(values[i].amount)});
  report.line();
  return counted;
}

// If the user typed a range of codes such as A:C, prints the key figures from A down to C in the order of the settings.
// This order need not be alphabetical.
void KeyFigures(const RcVc &spec) {
  const auto [from, to] = SplitRange(spec.SelText1);
  const auto all = FormulasOf(KeyFiguresBlock::number);
  const std::span formulas = all;
  const std::size_t first = from.empty() ? 0 : FindFormula(formulas, from);
  const std::size_t last = to.empty() ? all.size() : first + FindFormula(formulas.subspan(first), to);

  Report report(texts::KeyFigures::Title);
  PrintFormulas(report, formulas.first(std::min(last + 1, all.size())), first);
}

void OwnKeyFigures(const RcVc &spec) {
  Report report(TitleOf(spec));
  PrintFormulas(report, FormulasOf(KeyFigures1Block::number + spec.rn - firstOwnKeyFigures));
}
