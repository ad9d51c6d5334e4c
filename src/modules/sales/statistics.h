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

// The sales of items from one date to another; an empty date sets no limit. Whole months come from the statistics. For
// the days before and after them, the constructor reads all invoices: so use one object for all items of a report.
class ItemSalesInPeriod {
public:
  // With `orderClass`, all figures are read from invoices: the statistics are not divided by order class.
  ItemSalesInPeriod(tLongDate first, tLongDate last, std::string_view orderClass = {});
  ItemFigures of(std::string_view item, std::string_view customer = {}) const; // empty `customer`: all customers

private:
  void readInvoices(const tLongDate &first, const tLongDate &last);

  Str<5> orderClass_;
  tLongDate firstMonth_, lastMonth_;
  std::map<std::pair<std::string, std::string>, ItemFigures> otherDays_; // sales outside whole months
};

// The sales of an invoice: its total without VAT, in its currency.
m4val NetSales(const InvoiceVc &invoice);

// What was sold on an invoice, without the freight. If a row sums up several sales, each of these sales is returned
// (InvSourceVc). The figures of a credit note are positive, as in its rows.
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
