// Prints open orders and open purchase orders. The user's settings for these reports:
// - RepVariant: the layout
// - Opt11: quantities instead of values
// - SelCode2: only orders with this item
// - SelText3: only orders with at least one item of these groups
// - Opt83: in these orders, leaves out the rows with items of other groups
#pragma once

#include "registers/RcVc.h"
#include "reports/table.h"
#include "reports/wholedocument.h"

struct OpenRow {
  std::string_view item, text;
  m4val ordered, delivered, invoiced, toInvoice;
  // The open quantity, with its price, value and margin. In each report, "open" is something else: not invoiced,
  // delivered but not invoiced, or not received.
  m4val open, price, discount, value, margin = m4val::blank();
};

struct OpenOrder {
  DocumentHead head;
  std::string_view planned, objects, currency;
  std::vector<OpenRow> rows = {};
};

class Backlog {
public:
  struct Layout {
    int title, partner, delivered, open; // numbers of language texts
    bool invoiced = true;                // whether the report has a column for the invoiced quantity
    bool objects = false, margin = false;
    // Leave out rows with nothing open: onlyOpenInBlocks in the detailed layout, onlyOpenInList in the layout with one
    // line for each row.
    bool onlyOpenInBlocks = false, onlyOpenInList = false;
  };
  Backlog(const RcVc &spec, const Layout &layout);

  void add(OpenOrder order); // skips orders without items of the selected groups
  void total();

private:
  void printLine(const OpenOrder &order);
  void printValues(const OpenOrder &order);
  void printQuantities(const OpenOrder &order);
  void printRows(const OpenOrder &order);

  const RcVc &spec_;
  const Layout layout_;
  Report report_;
  Table table_;
};

bool IsOfGroups(std::string_view item, std::string_view groups); // true for every item when `groups` is empty
// Checks an order against the three check boxes in the window of the report "Order status" (Opt3 to Opt5).
bool HasAskedStatus(const OrderVc &order, const RcVc &spec);
