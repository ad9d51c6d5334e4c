// A table in a report. Its columns are defined once, for the headings, the lines, the sums of groups and the total:
//
//   Table table(report, {col::Text(Code, 0), col::Name(Name, 60, 380), col::Sum(Balance, 480)});
//   table.headings();
//   for (auto &customer : Walk(CustVc::By::Group).breakable()) {
//     table.group({.key = customer->CustCat});
//     table.line({customer->Code, customer->Name, customer->Balance});
//   }
//   table.total();
//
// A total is the sum of the amounts as they are printed, and never stands alone on a page. In a text file every line
// has a field for every column, so a sum stands in the same column as its amounts.
#pragma once

#include "output/report.h"

#include <span>
#include <vector>

// A heading or a label: either a string, or the ID of a translated text such as texts::ReportWords::Total. ID 0 means
// no text.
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

using Figures = std::span<const m4val>; // the amounts of a line or a total, by column from 0

struct Column {
  enum Kind { text, name, currency, figure, sum, worked } kind;
  Wording heading;
  int place, lastPlace = -1;
  FieldType type = ftAmount;
  m4val (*work)(Figures) = nullptr;
  bool shown = true;

  // Leaves the column out when `wanted` is false. Lines still pass a value for it.
  Column only(bool wanted) const;
};

// Left-aligned columns: the text begins at `place`.
Column Text(Wording heading, int place);                // also for codes, numbers and dates
Column Name(Wording heading, int place, int lastPlace); // in print, a text that is too long goes on in a second line
// Right-aligned columns: the value ends at `place`. `type` is the format of the amounts.
Column Figure(Wording heading, int place, FieldType type = ftAmount); // not added up: a price, a rate, a balance
Column Sum(Wording heading, int place, FieldType type = ftAmount);    // added up in the totals
Column Currency(Wording heading, int place);                          // with it, totals have a line for each currency
// Calculated from the other amounts of the line or total, such as a percentage:
//   col::Worked(Percent, 480, [](col::Figures of) { return PercentOf(of[3], of[2]); }, ftDec1)
// Calls of Table::line() pass {} as the value of this column.
Column Worked(Wording heading, int place, m4val (*work)(Figures), FieldType type = ftAmount);

} // namespace col

m4val PercentOf(const m4val &part, const m4val &whole); // one decimal; blank when `whole` is 0

class Table {
public:
  // A line is printed only where the page has room for 4 lines: so the total fits below the last one.
  static constexpr int roomForLine = 4;

  // The value of one column in a line: `invoice->SerNr`, `{order->SerNr, {Link::order, order.id}}`, or `{}` for
  // nothing. It may hold a string_view, so it must not outlive the call that it is passed to.
  struct Cell {
    Cell() : value("") {}
    Cell(const m4val &amount, Link link = {}) : value(""), amount(amount), link(link) {}
    template <class T>
    requires std::convertible_to<const T &, FieldValue> Cell(const T &value, Link link = {})
        : value(value), link(link) {}

    FieldValue value;
    std::optional<m4val> amount; // formatted by the column's `type`
    Link link;
  };
  // The values of a line, from left to right. The last ones may be left out.
  struct Cells : std::span<const Cell> {
    Cells(std::initializer_list<Cell> cells) : span(cells.begin(), cells.size()) {}
    Cells(const std::vector<Cell> &cells) : span(cells) {}
  };

  Table(Report &report, std::vector<col::Column> columns); // from left to right

  // Prints the headings, with a line across the page below them if `ruled`. When the headings of two tables stand below
  // each other, pass false for the upper table.
  void headings(bool ruled = true);

  void line(Cells cells);
  void struck(Cells cells);    // struck through, and not added to the sums
  void uncounted(Cells cells); // prints a line that is not added to the sums, such as an opening balance
  void count(Cells cells);     // added to the sums, but not printed

  // Call group() before each line(), and name the group that the line belongs to. If the key differs from that of the
  // line before, the sum of the old group and the heading of the new one are printed.
  struct Group {
    std::string_view key, name = {};
    int level = 0; // groups of level 1 are inside those of level 0
    bool headed = true, summed = true;
  };
  void group(const Group &group);
  void endGroups(std::size_t level = 0); // prints the sums of the open groups; total() calls it, too
  // Prints only one line for each group: the key, the name and the sums.
  void groupsOnly(bool only = true);

  // Prints the sum of the lines since the last subtotal, such as the rows of one document. The total still includes
  // these lines.
  void subtotal(const Wording &label = {});
  // Ends the open groups and prints the sum of all lines. Without `Sum` columns it only draws a line across the page.
  void total();
  void total(const Wording &label);
  m4val sum(std::size_t column) const; // of all lines so far

private:
  struct Sums {
    Str<7> currency;
    std::vector<m4val> figures;
  };
  using Totals = std::vector<Sums>; // one for each currency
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
  Sums line_; // the amounts of the current line
  Totals all_, sinceSubtotal_;
  std::vector<OpenGroup> groups_;
};
