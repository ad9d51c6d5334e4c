// Statistics by month: what each customer has bought and paid, what was sold of each item, and what each customer has
// bought of each item. The history of customers is also written here: it lists their invoices and payments.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "registers/InvoiceVc.h"

#include <map>
#include <string_view>
#include <vector>

struct CustomerFigures {
  m4val sales;       // without VAT, in home currency
  m4val invoiced;    // with VAT; amounts in different currencies are added without conversion
  m4val paid;        // amounts in different currencies are added without conversion
  m4val margin;      // in home currency
  m4val receivables; // change of what the customer owes, in home currency
  friend bool operator==(const CustomerFigures &, const CustomerFigures &) = default;
};

struct ItemFigures {
  m4val quantity;
  m4val sales, margin; // without VAT, in home currency
  void operator+=(const ItemFigures &more) { quantity += more.quantity, sales += more.sales, margin += more.margin; }
  friend bool operator==(const ItemFigures &, const ItemFigures &) = default;
};

// The sum of the figures for the months from `first` to `last`. With `customer`, only what this customer has bought.
CustomerFigures StatisticsOfCustomer(std::string_view customer, const tLongDate &first, const tLongDate &last);
ItemFigures StatisticsOfItem(std::string_view item, const tLongDate &first, const tLongDate &last,
                             std::string_view customer = {});

// The sales of items from one date to another. The constructor may read many invoices, so use one object for all items
// of a report.
class ItemSalesInPeriod {
public:
  // An empty date sets no limit. With `orderClass`, only the sales of this order class are counted.
  ItemSalesInPeriod(tLongDate first, tLongDate last, std::string_view orderClass = {});
  ItemFigures of(std::string_view item, std::string_view customer = {}) const; // empty `customer`: all customers

private:
  void readInvoices(const tLongDate &first, const tLongDate &last);

  Str<5> orderClass_;
  tLongDate firstMonth_, lastMonth_;
  // The sales that were read from invoices, by item and customer. Those of whole months come from the statistics.
  std::map<std::pair<std::string, std::string>, ItemFigures> otherDays_;
};

// The sales of an invoice: its total without VAT, in its currency.
m4val NetSales(const InvoiceVc &invoice);

// A sale on an invoice: usually one row. If a row is the total of several sales, there is a `Sold` for each of them.
// The freight is left out. For credit notes, the figures are positive, as in their rows.
struct Sold {
  Str<20> item; // empty: sold without an item
  str255 text;
  ItemFigures figures;
};
std::vector<Sold> SoldOn(const InvoiceVc &invoice);

// Called once for each approved invoice. Adds it to all statistics, and to the history of its customer.
void AddToStatistics(const InvoiceVc &invoice);
// Adds to the figures of the month of `date`. Adds nothing if `date` is empty.
void AddCustomerStatistics(std::string_view customer, const tLongDate &date, const CustomerFigures &figures);

// Values of EntryKind in the history of customers (CustHistVc).
namespace HistoryEntry {
constexpr std::int16_t invoice = 0, receipt = 1;
}

// Whether approved invoices were deleted, such as those of old years. If so, totals in other records may include
// invoices that do not exist any more.
bool InvoicesWereDeleted();
void NoteDeletion(const InvoiceVc &invoice);
