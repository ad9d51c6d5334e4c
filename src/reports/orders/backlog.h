// The body of the reports of open orders and purchase orders, and the tests of an order that they share.
//
// All their windows have the same fields for it: RepVariant the layout, Opt11 quantities in place of values, SelText3 item
// groups, SelCode2 an item, and Opt83 for values of those groups only.
#pragma once

#include "registers/RcVc.h"
#include "reports/table.h"
#include "reports/wholedocument.h"

struct OpenRow {
  std::string_view item, text;
  m4val ordered, delivered, invoiced, toInvoice;
  m4val open, price, discount, value, margin = m4val::blank(); // of what the report counts as open
};

struct OpenOrder {
  DocumentHead head;
  std::string_view planned, objects, currency;
  std::vector<OpenRow> rows = {};
};

class Backlog {
public:
  struct Layout {
    int title, partner, delivered, open; // texts of the language
    bool invoiced = true;                // purchase orders do not know
    bool objects = false, margin = false;
    bool onlyOpenInBlocks = false, onlyOpenInList = false; // rows
  };
  Backlog(const RcVc &spec, const Layout &layout);

  void add(OpenOrder order); // unless it has nothing of the groups that were asked for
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

bool IsOfGroups(std::string_view item, std::string_view groups); // any is when none are asked for
// By the three boxes of the order status.
bool HasAskedStatus(const OrderVc &order, const RcVc &spec);
