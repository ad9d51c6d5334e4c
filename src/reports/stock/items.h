// What the reports on items share.
#pragma once

#include "registers/ItemVc.h"
#include "reports/table.h"
#include "reports/walks.h"

// Most of their windows have items in SelText1, groups in SelText3, a department in SelText5 and the order in Opt3.
AskedItems ItemsAskedFor(const RcVc &spec);
AskedItems ItemsAskedFor(const RcVc &spec, bool byGroup);

// Before a line: the group of the item, or the category of customers, that it belongs to.
void InItemGroup(Table &table, std::string_view code, Table::Group how = {});
void InCategory(Table &table, std::string_view code);

// The locations at which the item has any stock on that day, or now. Their quantities end at the place.
void PrintStockByLocation(Report &report, std::string_view item, const tLongDate &day, int place);
