// What jobs need to make invoices: single rows, rows for what orders have delivered, and several invoices joined into
// one.
//
// An invoice for several orders, or for work on projects, has a list of its sources (InvSourceVc): what it invoices of
// each order or project.
#pragma once

#include "database/records/records.h"
#include "ledger/books/objects.h"
#include "ledger/records/periods.h"
#include "registers/InvSourceVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"

#include <span>
#include <vector>

InvoiceVc::Row TextRow(std::string_view text = " "); // a row without any text would be ignored
InvoiceVc::Row PeriodRow(const tLongDate &first, const tLongDate &last);
bool TellsPeriod(const InvoiceVc::Row &row, const tLongDate &first, const tLongDate &last);
DateRange PeriodOf(const InvoiceVc::Row &row); // the period of a PeriodRow; empty dates for other rows
// If `payer` is given, the invoice goes to that customer. Its sales still count for the customer who has ordered.
void TakePayer(InvoiceVc &invoice, std::string_view payer);
// A row for that quantity of the item, with the price and account that the item has on this invoice.
InvoiceVc::Row RowOfItem(const InvoiceVc &invoice, std::string_view item, const m4val &quantity);

// ---- what orders have delivered ---------------------------------------------------------------------------------------

// Fills a new invoice with what the order has delivered and not invoiced yet, deducts down payments and adds the
// freight. Returns false if there is nothing to invoice.
bool CreateInvoiceFromOrder(InvoiceVc &invoice, const OrderVc &order);

str255 OrderHeading(const OrderVc &order); // its number and the customer's reference

using SourceRows = std::vector<InvSourceVc::Row>;
// The objects (such as cost centres) of a row together with those of its item. A row that adds up several sales has no
// item, so the objects of the sold items have to be in the row.
ObjectList ObjectsOfSale(std::string_view item, std::string_view ofRow = {});

// The rows that CreateInvoiceFromOrder has taken from the order, for the invoice's list of sources (InvSourceVc).
SourceRows SourceRowsOf(const InvoiceVc &ofOrder);
// Replaces the rows by totals: one row for each account, VAT code and list of objects (such as cost centres). If all
// totals are 0, one row with the heading is left.
void SumUpRows(InvoiceVc &ofOrder, SourceRows &sources, std::string_view heading);

// Connects invoice rows with the orders and work that they invoice (`sources`). `rows` has the index of the invoice row
// for each source, or -1 if it has none. Sorts `sources` by row, and stores in OrdRow of each row which source is its
// first.
void NameSources(InvoiceVc &invoice, std::span<InvSourceVc::Row> sources, std::span<const int> rows);

// A copy of an invoice has no list of sources of its own, as it must not invoice the same orders and work again. So a
// row that stands for several sources refers to the list of the copied invoice.
void NameInvoiceCopied(const InvoiceVc &copied, InvoiceVc::Row &row);
// For a row of a copy or of a credit note: returns what the row of the original invoice has invoiced of orders and
// projects. Empty for a row with an item.
SourceRows SourcesBehind(const InvoiceVc &invoice, const InvoiceVc::Row &row);

// Called before a changed draft is stored. Removes the orders and work of deleted rows from the draft's list of
// sources. If the draft gets another number, the list is copied to that number, and ledger/stock/quantityrules.cpp
// deletes the old one.
void KeepSourcesInStep(InvoiceVc &invoice, const InvoiceVc &stored);

// ---- several invoices joined into one -------------------------------------------------------------------------------

// An invoice that is joined from several others, its parts. It has the header of the first part. If the parts have
// different objects (such as cost centres), these are moved from the header into the rows. So are the objects of their
// salespersons.
struct CollectiveInvoice {
  Record<InvoiceVc> invoice;
  Record<InvSourceVc> sources;
  bool hasSalespersons = false; // the objects of the salespersons are in the rows

  bool empty() const { return invoice.rows().empty(); }
  // Whether the part can be added: it needs the same payer, kind, currency, exchange rate and VAT.
  bool suits(const InvoiceVc &part) const;
  bool hasRoomFor(std::size_t rows, std::size_t sourceRows) const;
  void add(const InvoiceVc &part, const SourceRows &ofPart = {});
};

// The invoice to which `part` is added: the last one that suits it. If there is none, or if that invoice is full, a new
// invoice is added to `invoices`.
template <class Collective>
Collective &InvoiceFor(std::vector<Collective> &invoices, const InvoiceVc &part, std::size_t rows,
                       std::size_t sourceRows = 0) {
  const auto last = std::find_if(invoices.rbegin(), invoices.rend(), [&](auto &one) { return one.suits(part); });
  return last != invoices.rend() && last->hasRoomFor(rows, sourceRows) ? *last : invoices.emplace_back();
}
