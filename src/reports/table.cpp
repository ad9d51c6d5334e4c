/*
 * Turns rows of cells into report lines by a fixed list of columns, and adds up the figures on the
 * way. A row is first read into line_, where amounts are rounded and worked columns computed.
 * Counted rows are then added to the sums of the whole table, of the part since the last subtotal,
 * and of each open group. Groups form a stack: a new one first closes those at its level and
 * deeper, which prints their sums. total() closes the groups still open, then prints the sums of
 * the table. Currencies are summed separately.
 */
#include "reports/table.h"

#include "definitions/language.h"
#include "texts/ReportWords.h"

#include <algorithm>

using col::Column;

void Wording::print(ReportLine &line, int place, bool right) const {
  // A number other than zero is the ID of a translated text; otherwise the text itself is printed.
  if (number_)
    right ? line.labelRight(place, number_) : line.label(place, number_);
  else
    right ? line.right(place, text_) : line.at(place, text_);
}

m4val PercentOf(const m4val &part, const m4val &whole) {
  // 25 of 200 gives 12.5. Without a whole there is no percentage, so the result is blank.
  return whole.isZero() ? m4val::blank() : M4ValRound(M4ValTimes100(part) / whole, 1);
}

// ---- columns --------------------------------------------------------------------------------------------------------

Column Column::only(bool wanted) const {
  // An unwanted column stays in the list, only hidden. So the cells of a row keep their positions,
  // and worked columns can still use its figures.
  Column column = *this;
  column.shown = shown && wanted;
  return column;
}

Column col::Text(Wording heading, int place) { return {Column::text, heading, place}; }
Column col::Name(Wording heading, int place, int lastPlace) { return {Column::name, heading, place, lastPlace}; }
Column col::Figure(Wording heading, int place, FieldType type) { return {Column::figure, heading, place, -1, type}; }
Column col::Sum(Wording heading, int place, FieldType type) { return {Column::sum, heading, place, -1, type}; }
Column col::Currency(Wording heading, int place) { return {Column::currency, heading, place}; }
Column col::Worked(Wording heading, int place, m4val (*work)(Figures), FieldType type) {
  return {Column::worked, heading, place, -1, type, work};
}

namespace {

// A line is printed only where the page also has room for the totals that may follow it. So a total never stands alone
// on a page.
constexpr int roomForTotal = Table::roomForLine, roomForGroupSum = 2;
constexpr int widthOfAmount = 60, groupIndent = 15;

bool EndsAtItsPlace(const Column &column) { return column.kind != Column::text && column.kind != Column::name; }
bool IsTotalled(const Column &column) { return column.kind == Column::sum || column.kind == Column::worked; }

std::vector<m4val> Blanks(std::size_t count) { return std::vector(count, m4val::blank()); }

// Rounds an amount as it is printed, so that a total is the sum of the printed amounts.
m4val AsShown(const m4val &amount, FieldType type) {
  if (amount.isBlank()) return amount;
  // Three amounts of 0.333 are printed as 0.33, so their total has to be 0.99 and not 1.00. Other
  // types are left unrounded.
  return type == ftAmount ? M4ValRound(amount, 2) : type == ftDec0 ? M4ValRound(amount, 0) : amount;
}

} // namespace

Table::Table(Report &report, std::vector<Column> columns) : report_(report), columns_(std::move(columns)) {
  hasSums_ =
      std::ranges::any_of(columns_, [](const Column &column) { return column.shown && column.kind == Column::sum; });
}

void Table::headings(bool ruled) {
  if (ruled && !report_.inHeadings()) report_.headings();
  report_.keepTogether(2 + roomForTotal);
  auto line = report_.line();
  for (const Column &column : columns_)
    if (column.shown) column.heading.print(line, column.place, EndsAtItsPlace(column));
  if (ruled) report_.rule();
}

// ---- lines ----------------------------------------------------------------------------------------------------------

void Table::line(Cells cells) {
  count(cells);
  print(cells, false);
}
// Struck rows are printed but not added to any sum. They still have to be read, because print()
// takes the figures from line_.
void Table::struck(Cells cells) {
  read(cells);
  print(cells, true);
}
void Table::uncounted(Cells cells) {
  read(cells);
  print(cells, false);
}
void Table::count(Cells cells) {
  read(cells);
  add();
}

void Table::read(Cells cells) {
  line_.currency.clear();
  line_.figures.assign(columns_.size(), m4val::blank());
  // Missing cells leave their figures blank, and cells beyond the last column are ignored.
  for (std::size_t i = 0; i < std::min(cells.size(), columns_.size()); i++) {
    const Column &column = columns_[i];
    // If the currency column is hidden, the currency stays empty and all rows share one line of
    // sums.
    if (column.kind == Column::currency && column.shown) line_.currency = cells[i].value.shown();
    if (cells[i].amount) line_.figures[i] = AsShown(*cells[i].amount, column.type);
  }
  // Comes last, since worked columns need the figures of the whole row.
  work(line_.figures);
}

void Table::work(std::vector<m4val> &figures) const {
  // Goes from left to right, so a worked column can use worked columns before it. Sums pass
  // through here too: rows of 10 of 100 and 90 of 300 show 10 and 30 percent, and their total of
  // 100 of 400 shows 25, not 40.
  for (std::size_t i = 0; i < columns_.size(); i++)
    if (columns_[i].work) figures[i] = AsShown(columns_[i].work(figures), columns_[i].type);
}

void Table::add() {
  const auto addTo = [&](Totals &totals) {
    auto sums = std::ranges::find(totals, line_.currency, &Sums::currency);
    // A new currency is added at the end, so sums are printed in the order in which the currencies
    // first appeared.
    if (sums == totals.end()) sums = totals.insert(sums, {line_.currency, Blanks(columns_.size())});
    for (std::size_t i = 0; i < columns_.size(); i++)
      if (columns_[i].kind == Column::sum && !line_.figures[i].isBlank()) sums->figures[i] += line_.figures[i];
  };
  addTo(all_);
  addTo(sinceSubtotal_);
  for (OpenGroup &group : groups_) addTo(group.totals);
}

void Table::print(Cells cells, bool struck) {
  // The rows have already been counted, so the sums of the groups are right without them.
  if (groupsOnly_) return;
  // Each open group may print its sums directly after this line, so each needs room of its own.
  if (hasSums_) report_.keepTogether(roomForTotal + roomForGroupSum * static_cast<int>(groups_.size()));
  auto line = report_.line();
  line.struck(struck);
  const Cell nothing;
  for (std::size_t i = 0; i < columns_.size(); i++) {
    const Column &column = columns_[i];
    if (!column.shown) continue;
    const Cell &cell = i < cells.size() ? cells[i] : nothing;
    // Prints the rounded figure from line_ instead of the amount in the cell, so that the lines
    // agree with their sums.
    const FieldValue value = cell.amount || column.work ? FieldValue(line_.figures[i], column.type) : cell.value;
    if (EndsAtItsPlace(column))
      line.right(column.place, value, cell.link);
    else
      line.between(column.place, column.lastPlace, value, cell.link);
  }
}

// ---- sums -----------------------------------------------------------------------------------------------------------

// Prints one line of sums for each currency. `label` is printed in the first column that has no sum, `name` in the
// second.
void Table::printSums(const Totals &totals, const Wording &label, std::string_view name) {
  // Without any rows, one line is still printed, with blank figures.
  const Totals none = {{.figures = Blanks(columns_.size())}};
  // Works on a copy, so that worked figures are not stored among the sums.
  for (Sums sums : totals.empty() ? none : totals) {
    work(sums.figures);
    auto line = report_.line();
    int free = 0;
    for (std::size_t i = 0; i < columns_.size(); i++) {
      const Column &column = columns_[i];
      if (!column.shown) continue;
      if (IsTotalled(column))
        line.right(column.place, {sums.figures[i], column.type});
      else if (column.kind == Column::currency)
        line.right(column.place, sums.currency);
      else if (++free == 1)
        label.print(line, column.place, EndsAtItsPlace(column));
      else if (free == 2 && !EndsAtItsPlace(column))
        line.between(column.place, column.lastPlace, name);
      else
        line.at(column.place, "");
    }
  }
}

void Table::ruleOverSums() {
  int first = 0, last = 0;
  for (const Column &column : columns_) {
    if (!column.shown || !IsTotalled(column)) continue;
    last = column.place;
    if (!first) first = column.place;
  }
  // Places are the right edges of the figures, so the rule starts one amount's width before the
  // first: columns at 300 and 480 give a rule from 240 to 480.
  report_.rule(std::max(first - widthOfAmount, 0), last);
}

void Table::group(const Group &group) {
  // A level deeper than the open groups is brought down to the next free one, so the stack has no
  // gaps.
  const std::size_t level = std::min<std::size_t>(group.level, groups_.size());
  // The same key at the same level continues the group, so callers can pass the group again for
  // each row. Groups inside it stay open.
  if (level < groups_.size() && groups_[level].key == group.key) return;
  endGroups(level);
  groups_.push_back({.key = std::string(group.key), .name = std::string(group.name), .summed = group.summed});
  if (!group.headed || groupsOnly_) return;
  report_.keepTogether(2 + roomForTotal + roomForGroupSum * static_cast<int>(groups_.size()));
  const int indent = groupIndent * static_cast<int>(level);
  const std::string_view between = group.key.empty() || group.name.empty() ? "" : "  ";
  std::string &heading = groups_.back().heading;
  heading = std::string(group.key).append(between).append(group.name);
  report_.line().at(indent, heading);
  report_.rule();
  nameOpenGroups();
}

// When the open groups continue on the next page, their names are repeated at its top.
void Table::nameOpenGroups() {
  std::string all;
  for (const OpenGroup &group : groups_)
    if (!group.heading.empty()) all += (all.empty() ? "" : ", ") + group.heading;
  report_.goesOn(all);
}

void Table::groupsOnly(bool only) { groupsOnly_ = only; }

void Table::endGroups(std::size_t level) {
  while (groups_.size() > level) {
    // The group leaves the stack before anything is printed, so that nameOpenGroups() names only
    // the groups around it. Inner groups are closed before outer ones.
    const OpenGroup group = std::move(groups_.back());
    groups_.pop_back();
    // Here the sums stand in for the rows, so each group becomes one line with its key and name.
    if (groupsOnly_) {
      report_.keepTogether(roomForTotal);
      printSums(group.totals, group.key, group.name);
      continue;
    }
    if (group.summed && hasSums_) {
      ruleOverSums();
      const std::string total = GetLangText(texts::ReportWords::Total).str();
      printSums(group.totals, group.key.empty() ? total : total + " " + group.key);
    }
    if (!group.heading.empty()) nameOpenGroups();
    report_.line(10);
  }
}

void Table::subtotal(const Wording &label) {
  if (hasSums_) {
    ruleOverSums();
    printSums(sinceSubtotal_, label);
  }
  // Cleared even if nothing was printed, so the next subtotal starts from zero. The sums of groups
  // and of the table are not affected.
  sinceSubtotal_.clear();
}

void Table::total() { total(texts::ReportWords::Total); }
void Table::total(const Wording &label) {
  // Has to come first, so that the sums of the last groups stand above the total.
  endGroups(0);
  if (report_.saysItIsEmpty()) return; // there is nothing to sum up
  report_.rule();
  if (hasSums_) printSums(all_, label);
}

m4val Table::sum(std::size_t column) const {
  m4val sum;
  // Adds all currencies together without converting them. Only sum columns are stored in all_, so
  // a worked column has no figure here.
  for (const Sums &sums : all_) sum += sums.figures[column];
  return sum;
}
