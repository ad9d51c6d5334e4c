// Functions for jobs that make invoices: they make single rows, invoice what orders have delivered, and join several
// invoices into one.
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

// The heading above an order's rows on an invoice: the order number and the customer's reference.
str255 OrderHeading(const OrderVc &order);

using SourceRows = std::vector<InvSourceVc::Row>;
// Returns the objects (such as cost centres) of a sale: those of the item and those of the invoice row, `ofRow`.
ObjectList ObjectsOfSale(std::string_view item, std::string_view ofRow = {});

// The rows that CreateInvoiceFromOrder has taken from the order, for the invoice's list of sources (InvSourceVc).
SourceRows SourceRowsOf(const InvoiceVc &ofOrder);
// Replaces the rows by totals: one row for each account, VAT code and list of objects (such as cost centres). If all
// totals are 0, one row with the heading is left.
void SumUpRows(InvoiceVc &ofOrder, SourceRows &sources, std::string_view heading);

// Links each invoice row to the order rows or the project work that it invoices (`sources`). `rows[i]` is the index of
// the invoice row for `sources[i]`, or -1. Also sorts `sources` by invoice row.
void NameSources(InvoiceVc &invoice, std::span<InvSourceVc::Row> sources, std::span<const int> rows);

// Example: an invoice for order 7 was copied. The copy is a new sale, and not for order 7. So its rows must not refer
// to this order any more. Call this for each of them; `copied` is the original invoice.
void NameInvoiceCopied(const InvoiceVc &copied, InvoiceVc::Row &row);
// Example: a credit note has a row "Order 7" with the total of that order. Returns the single order rows behind this
// total. Also works for copied invoices, and for totals of project work.
SourceRows SourcesBehind(const InvoiceVc &invoice, const InvoiceVc::Row &row);

// InvSourceVc lists the order rows and project work from which an invoice was made. If the user has deleted rows of a
// draft, this removes what belongs to them from the list.
void KeepSourcesInStep(InvoiceVc &invoice, const InvoiceVc &stored);

// ---- several invoices joined into one -------------------------------------------------------------------------------

// An invoice that is joined from several others. It has the header of the first one.
struct CollectiveInvoice {
  Record<InvoiceVc> invoice;
  Record<InvSourceVc> sources;
  bool hasSalespersons = false; // whether each row has the objects (such as cost centres) of its salesperson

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
