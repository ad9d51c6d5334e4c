// Statistics by month: of customers, of items, and of what each customer has bought of each item. Beside them the history
// of a customer lists his invoices and payments.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "registers/InvoiceVc.h"

#include <map>
#include <string_view>
#include <vector>

struct CustomerFigures {
  m4val sales;       // without VAT, in home currency
  m4val invoiced;    // with VAT, in the currencies of the documents
  m4val paid;        // the same
  m4val margin;      // in home currency
  m4val receivables; // what the customer owes more, in home currency
  friend bool operator==(const CustomerFigures &, const CustomerFigures &) = default;
};

struct ItemFigures {
  m4val quantity;
  m4val sales, margin; // without VAT, in home currency
  void operator+=(const ItemFigures &more) { quantity += more.quantity, sales += more.sales, margin += more.margin; }
  friend bool operator==(const ItemFigures &, const ItemFigures &) = default;
};

// Of the months from the first date to the last. Those of an item may be of one customer only.
CustomerFigures StatisticsOfCustomer(std::string_view customer, const tLongDate &first, const tLongDate &last);
ItemFigures StatisticsOfItem(std::string_view item, const tLongDate &first, const tLongDate &last,
                             std::string_view customer = {});

// What items sold from one day to another; an empty date is open. Whole months come from the statistics, and the invoices
// of the other days are read once, here: keep one for all items of a report.
class ItemSalesInPeriod {
public:
  ItemSalesInPeriod(tLongDate first, tLongDate last, std::string_view orderClass = {}); // only invoices tell that
  ItemFigures of(std::string_view item, std::string_view customer = {}) const;          // empty: to all customers

private:
  void readInvoices(const tLongDate &first, const tLongDate &last);

  Str<5> orderClass_;
  tLongDate firstMonth_, lastMonth_;
  std::map<std::pair<std::string, std::string>, ItemFigures> otherDays_; // by item and customer
};

// What counts as the sales of an invoice: without VAT, in its currency.
m4val NetSales(const InvoiceVc &invoice);

// What was sold on an invoice, without the freight. Where its rows only sum up orders or the work on a project, the list of
// its sources tells. A credit note has its figures above zero, as its rows have them.
struct Sold {
  Str<20> item; // none: sold without one
  str255 text;
  ItemFigures figures;
};
std::vector<Sold> SoldOn(const InvoiceVc &invoice);

// Once for each approved invoice: all three statistics, and the history.
void AddToStatistics(const InvoiceVc &invoice);
// In the month of the date; nothing without a date.
void AddCustomerStatistics(std::string_view customer, const tLongDate &date, const CustomerFigures &figures);

// EntryKind in the history of customers.
namespace HistoryEntry {
constexpr std::int16_t invoice = 0, receipt = 1;
}

// Whether approved invoices are gone, as old ones are that were cleared away. Totals know more than the others, then.
bool InvoicesWereDeleted();
void NoteDeletion(const InvoiceVc &invoice);
