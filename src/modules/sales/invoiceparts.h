// What jobs put invoices together from: rows, what orders have delivered, and whole invoices that become one.
#pragma once

#include "database/records/records.h"
#include "ledger/books/objects.h"
#include "ledger/records/periods.h"
#include "registers/InvSourceVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"

#include <span>
#include <vector>

InvoiceVc::Row TextRow(std::string_view text = " "); // a row with nothing at all would count as none
InvoiceVc::Row PeriodRow(const tLongDate &first, const tLongDate &last);
bool TellsPeriod(const InvoiceVc::Row &row, const tLongDate &first, const tLongDate &last);
DateRange PeriodOf(const InvoiceVc::Row &row); // that such a row tells; empty dates for another one
// The invoice goes to the one who pays, if he is named; the sales still count for the one who ordered.
void TakePayer(InvoiceVc &invoice, std::string_view payer);
// So many of an item, at the price and on the account that they have for this invoice.
InvoiceVc::Row RowOfItem(const InvoiceVc &invoice, std::string_view item, const m4val &quantity);

// ---- what orders have delivered ---------------------------------------------------------------------------------------

// Fills a new invoice with what is not invoiced yet, less down payments, and with the freight. False: there is nothing.
bool CreateInvoiceFromOrder(InvoiceVc &invoice, const OrderVc &order);

str255 OrderHeading(const OrderVc &order); // its number and the customer's reference

using SourceRows = std::vector<InvSourceVc::Row>;
// A row that sums up sales has to name the objects of their items itself.
ObjectList ObjectsOfSale(std::string_view item, std::string_view ofRow = {});

// For the list of sources: the rows that CreateInvoiceFromOrder has taken from the order.
SourceRows SourceRowsOf(const InvoiceVc &ofOrder);
// Sums the same rows up, with one for each account, VAT code and object. At least one is left.
void SumUpRows(InvoiceVc &ofOrder, SourceRows &sources, std::string_view heading);

// A row that stands for several sources names the first of them by its OrdRow, and the others follow in the list, which is
// put in order for that. `rows` tells the row of each source, -1 where it has none.
void NameSources(InvoiceVc &invoice, std::span<InvSourceVc::Row> sources, std::span<const int> rows);

// A copy has no list, or it would bill its orders and work again. Its rows name the invoice whose list tells what they sum up.
void NameInvoiceCopied(const InvoiceVc &copied, InvoiceVc::Row &row);
// What a row of a copy or credit note stands for, when it was summed up there: none, when it was not.
SourceRows SourcesBehind(const InvoiceVc &invoice, const InvoiceVc::Row &row);

// Before a draft is stored again. Its list follows when rows are changed or deleted, and is copied when the draft gets
// another number; the rules of quantities delete the old one once they have taken it back.
void KeepSourcesInStep(InvoiceVc &invoice, const InvoiceVc &stored);

// ---- several as one ---------------------------------------------------------------------------------------------------

// It has the header of its first part. Where the parts have different objects, these move to their rows, and so do those that
// their salespersons bring.
struct CollectiveInvoice {
  Record<InvoiceVc> invoice;
  Record<InvSourceVc> sources;
  bool hasSalespersons = false; // who bring different ones

  bool empty() const { return invoice.rows().empty(); }
  // The same payer owes it in the same way, and its amounts mean the same.
  bool suits(const InvoiceVc &part) const;
  bool hasRoomFor(std::size_t rows, std::size_t sourceRows) const;
  void add(const InvoiceVc &part, const SourceRows &ofPart = {});
};

// The one that the part goes on: the last that suits it, or a new one when there is none or that is full.
template <class Collective>
Collective &InvoiceFor(std::vector<Collective> &invoices, const InvoiceVc &part, std::size_t rows,
                       std::size_t sourceRows = 0) {
  const auto last = std::find_if(invoices.rbegin(), invoices.rend(), [&](auto &one) { return one.suits(part); });
  return last != invoices.rend() && last->hasRoomFor(rows, sourceRows) ? *last : invoices.emplace_back();
}
