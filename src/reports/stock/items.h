// Shared by the reports on items.
#pragma once

#include "registers/ItemVc.h"
#include "reports/table.h"
#include "reports/walks.h"

// In most reports on items, the user's settings are in the same fields: SelText1 for items, SelText3 item groups,
// SelText5 a department, and Opt3 the sort order.
AskedItems ItemsAskedFor(const RcVc &spec);
AskedItems ItemsAskedFor(const RcVc &spec, bool byGroup);

// Call one of these before each line of the table. When a new group or category begins, they print the sum of the old
// one and a heading.
void InItemGroup(Table &table, std::string_view code, Table::Group how = {});
void InCategory(Table &table, std::string_view code);

// Prints the locations where the item is in stock, with the quantity at the end of `day`, or now if `day` is empty. The
// quantities are aligned right at the position `place` on the page.
void PrintStockByLocation(Report &report, std::string_view item, const tLongDate &day, int place);
