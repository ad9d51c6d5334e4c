// The columns of a report, told once. They print the headings, the lines, the sums of groups and the total:
//
//   Table table(report, {col::Text(Code, 0), col::Name(Name, 60, 380), col::Sum(Balance, 480)});
//   table.headings();
//   for (auto &customer : Walk(CustVc::By::Group).breakable()) {
//     table.group({.key = customer->CustCat});
//     table.line({customer->Code, customer->Name, customer->Balance});
//   }
//   table.total();
//
// A total is the sum of what is printed above it, and never stands alone on a page. Every line has a field for every
// column, so in a text file, too, a sum stands below its amounts.
#pragma once

#include "output/report.h"

#include <span>
#include <vector>

// A text of the language by its name in texts/, or one that is put together. 0 is none.
class Wording {
public:
  Wording(int languageText = 0) : number_(languageText) {}
  template <std::convertible_to<std::string_view> Text> Wording(const Text &text) : text_(std::string_view(text)) {}

  bool empty() const { return number_ == 0 && text_.empty(); }
  void print(ReportLine &line, int place, bool right = false) const;

private:
  int number_ = 0;
  std::string text_;
};

namespace col {

using Figures = std::span<const m4val>; // of a line or a total, one for each column, counted from 0

struct Column {
  enum Kind { text, name, currency, figure, sum, worked } kind;
  Wording heading;
  int place, lastPlace = -1;
  FieldType type = ftAmount;
  m4val (*work)(Figures) = nullptr;
  bool shown = true;

  // Otherwise the column is left out. Lines give it a value all the same.
  Column only(bool wanted) const;
};

// They begin at their place.
Column Text(Wording heading, int place);                // codes, numbers and dates, too
Column Name(Wording heading, int place, int lastPlace); // on paper a long one goes on below
// They end at theirs. The type is how amounts are shown.
Column Figure(Wording heading, int place, FieldType type = ftAmount); // a price, a rate, a balance so far, a mark
Column Sum(Wording heading, int place, FieldType type = ftAmount);    // is added up
Column Currency(Wording heading, int place);                          // gives every total a line for each currency
// Follows from the other figures of its line, also in totals, and lines give it no value but {}:
//   col::Worked(Percent, 480, [](col::Figures of) { return PercentOf(of[3], of[2]); }, ftDec1)
Column Worked(Wording heading, int place, m4val (*work)(Figures), FieldType type = ftAmount);

} // namespace col

m4val PercentOf(const m4val &part, const m4val &whole); // to one decimal; blank of nothing

class Table {
public:
  // What every line asks for besides itself: a second line of its name, and the total that may follow.
  static constexpr int roomForLine = 4;

  // What stands in a column: `invoice->SerNr`, `{order->SerNr, {Link::order, order.id}}`, or `{}` for nothing. Like a
  // FieldValue it only refers to a text, number or date, so it is good for one call.
  struct Cell {
    Cell() : value("") {}
    Cell(const m4val &amount, Link link = {}) : value(""), amount(amount), link(link) {}
    template <class T>
    requires std::convertible_to<const T &, FieldValue> Cell(const T &value, Link link = {})
        : value(value), link(link) {}

    FieldValue value;
    std::optional<m4val> amount; // is shown as the column says
    Link link;
  };
  // Columns at the end may be left out.
  struct Cells : std::span<const Cell> {
    Cells(std::initializer_list<Cell> cells) : span(cells.begin(), cells.size()) {}
    Cells(const std::vector<Cell> &cells) : span(cells) {}
  };

  Table(Report &report, std::vector<col::Column> columns); // from left to right

  void headings(bool ruled = true); // of two tables above each other only the second is ruled

  void line(Cells cells);
  void struck(Cells cells);    // with a line through it, and in no sum
  void uncounted(Cells cells); // such as an opening balance, or what the line above consists of
  void count(Cells cells);     // enters the sums without being printed

  // Before each line: which group it belongs to. When the key changes, the group before is summed and the new one headed.
  struct Group {
    std::string_view key, name = {};
    int level = 0; // groups of level 1 lie within those of level 0, and are named after them
    bool headed = true, summed = true;
  };
  void group(const Group &group);
  void endGroups(std::size_t level = 0); // where no total follows the last of them
  void groupsOnly(bool only = true); // lines are only counted, and each group is one line with its key, name and sums

  // Of the lines since the last subtotal, such as the rows of one document. They still count in the total.
  void subtotal(const Wording &label = {});
  // Of all lines, after the groups that are open. Without columns that are summed it is only the closing rule.
  void total();
  void total(const Wording &label);
  m4val sum(std::size_t column) const; // of all lines so far

private:
  struct Sums {
    Str<7> currency;
    std::vector<m4val> figures;
  };
  using Totals = std::vector<Sums>; // in the order in which the currencies came
  struct OpenGroup {
    std::string key, name, heading;
    bool summed;
    Totals totals;
  };

  void read(Cells cells);
  void work(std::vector<m4val> &figures) const;
  void add();
  void print(Cells cells, bool struck);
  void printSums(const Totals &totals, const Wording &label, std::string_view name = {});
  void ruleOverSums();
  void nameOpenGroups();

  Report &report_;
  std::vector<col::Column> columns_;
  bool hasSums_ = false, groupsOnly_ = false;
  Sums line_; // the one that was read last
  Totals all_, sinceSubtotal_;
  std::vector<OpenGroup> groups_;
};
